// The tasks that run, one at a time, and the list that some of them have.
#pragma once

#include "Game/Phone/Pages/Page.h"

class CPDATasksPage : public CPDAPage {
public:
    using CPDAPage::CPDAPage;
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;

private:
    int GetTask() const;  // that is shown, or CNoTask
};

class CPDATaskDetailsPage : public CPDAPage {
public:
    using CPDAPage::CPDAPage;
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;
};
