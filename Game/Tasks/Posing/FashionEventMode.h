// Backstage: the player chooses two girls for the show, a third one joins them, and all three are dressed for it. Then
// the show begins.
#pragma once

#include "Game/Hub/LineUp.h"
#include "Game/Hub/MoveGirl.h"
#include "Game/Hub/Places/Place.h"
#include "Game/Menus/MenuPad.h"
#include "Game/Tasks/Posing/Costumes.h"
#include "Game/Tasks/Posing/PosingGameRecords.h"

class CFashionEventMode : public CSwitchedPlace {
public:
    CFashionEventMode() { m_bWantsUpdate = true; }
    void Join() override;
    void Leave() override;
    void Update() override;

protected:
    const CMarkerIconSettings* GetIcon() const override;

private:
    enum class Step { Closed, Opening, Choosing, Sure, Dressing, Undressed, Ready, Leaving };

    const CECFashionEventMode& GetSettings() const { return *GetEntityClass<CECFashionEventMode>(); }
    void SetStep(Step step);
    void InTheDark(std::function<void()> change, Step then);
    int GetEventTask() const;
    void Enter();
    void GoOut(std::function<void()> change);
    void GoBack();

    void Choose();
    void AddThirdGirl();
    void Dress();
    const CHubPlayer* FindUndressed() const;
    void TellWhatIsMissing();
    void BeginShow();

    Step m_eStep = Step::Closed;
    bool m_bCovered = false;  // by a menu
    std::vector<CGirl> m_aeChosen;
    int m_iCursor = 0;  // while choosing: the number of a girl; later: one of the three who were chosen
    std::optional<CMenuPad> m_xPad;
    std::optional<CLineUp> m_xLineUp;
    std::optional<CMoveGirl> m_xMove;
    CCostumes m_xCostumes;
    CStateStore::Kept m_pxKeptClothes;
};
