// Backstage: the player chooses two girls for the show, a third one joins them, and all three are dressed for it. Then
// the show begins.
#pragma once

#include "Game/Characters/Outfit.h"
#include "Game/Hub/LineUp.h"
#include "Game/Hub/MoveGirl.h"
#include "Game/Hub/Places/Place.h"
#include "Game/Menus/MenuPad.h"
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
    void AskToEnter();
    void Enter();
    void GoOut(std::function<void()> change);
    void GoBack();

    void Choose();
    void AddThirdGirl();
    void Dress();
    const CHubPlayer* FindUndressed() const;
    void TellWhatIsMissing();
    void BeginShow();

    enum class Costume { OfSeason, Plain, WithWig };
    int FindOnRack(CGirl girl, size_t slot) const;
    void LendCostume(CGirl girl, Costume kind);
    void DressAllWithCostumes();
    void TakeCostumesBack();
    void WriteOwnClothes(ByteWriter& block) const;
    void ReadOwnClothes(ByteReader* block);

    Step m_eStep = Step::Closed;
    bool m_bCovered = false;  // by a menu
    std::vector<CGirl> m_aeChosen;
    int m_iCursor = 0;  // while choosing: the number of a girl; later: one of the three who were chosen
    std::optional<CMenuPad> m_xPad;
    std::optional<CLineUp> m_xLineUp;
    std::optional<CMoveGirl> m_xMove;

    // Of who wears a costume of the show. They come back after it.
    std::vector<COutfit> m_axOwnClothes;
    CStateStore::Kept m_pxKeptClothes;
};
