// Backstage: the player chooses two girls for the show, a third one joins them, and all three are dressed for it. Then
// the show begins.
#pragma once

#include "Game/Hub/LineUp.h"
#include "Game/Hub/Places/Place.h"
#include "Game/Menus/MenuPad.h"
#include "Game/Tasks/Posing/LentClothes.h"
#include "Game/Tasks/Posing/PosingGameRecords.h"

class CFashionEventMode : public CSwitchedPlace {
public:
    CFashionEventMode() { m_bWantsUpdate = true; }
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

protected:
    const CWorldIconParams* GetIcon() const override;

private:
    enum class Step { Closed, Loading, Choosing, Sure, Dressing, Undressed, Ready };

    const CECFashionEventMode& GetSettings() const { return *GetEntityClass<CECFashionEventMode>(); }
    void SetStep(Step step);
    void Confirm(void (CFashionEventMode::*whenAccepted)(), Step back);
    void Load(
        std::function<void()> change, std::function<void()> then, std::function<void()> whenLoaded = [] {});
    bool IsLoaded() const;
    int GetEventTask() const;
    bool IsShowOn() const;
    void Enter();
    void EndLineUp();
    void GoBack();

    void Choose();
    void AddThirdGirl();
    void Dress();
    void DressGirl(CGirl girl);
    bool IsReadyForShow() const;
    void BeginShow();

    Step m_eStep = Step::Closed;
    bool m_bCovered = false;        // by a menu
    std::vector<CGirl> m_aeChosen;  // the third girl is the last one
    int m_iCursor = 0;              // while choosing: the number of a girl; later: one of the three who were chosen
    std::optional<CMenuPad> m_xPad;
    std::optional<CLineUp> m_xLineUp;
    std::function<void()> m_fnLoaded;  // ends the loading screen
    std::vector<CLock> m_axLocks;      // while it is up
    CLentClothes m_xLent;              // to the third girl
};
