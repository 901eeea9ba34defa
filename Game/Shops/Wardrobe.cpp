/*
 * Shows a prompt to a girl in range of an open wardrobe, and opens the list of lines with the room
 * that a choice leads to. m_bMenuOpen ties the steps together: OpenMenu sets it, and while it
 * holds, GetIcon gives no icon and Update asks for no prompt. OpenMenu takes the settings for
 * granted, because Update has checked them.
 */
#include "Game/Shops/Wardrobe.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Hub/Places/WardrobeList.h"
#include "Game/Menus/PauseMenu.h"

void CWardrobe::Resolve() {
    CSwitchedPlace::Resolve();
    if (const auto* settings = GetEntityClass<CWardrobeSettings>()) KeepOpen(settings->m_bOpen);
}

const CWorldIconParams* CWardrobe::GetIcon() const {
    const auto* settings = GetEntityClass<CWardrobeSettings>();
    return settings && IsOpen() && !m_bMenuOpen ? &settings->m_xIcon : nullptr;
}

void CWardrobe::Update() {
    const auto* settings = GetEntityClass<CWardrobeSettings>();
    if (!IsOpen() || !settings || !CGetPlayedGirl()) return;
    CSwitchedPlace::Update();
    const auto* menu = CGameMode_PauseMenu::Find();
    // This can only clear the flag, and does so before the prompt is updated, so the prompt may
    // return in the same frame.
    m_bMenuOpen &= CLoadingScreen::IsUp() || (menu && menu->IsOpen());  // the room that was chosen comes
    if (m_xPrompt.Update(IsInRange(*settings) && !m_bMenuOpen, settings->m_xPrompt.m_iKey)) OpenMenu();
}

void CWardrobe::OpenMenu() {
    const auto& settings = *GetEntityClass<CWardrobeSettings>();
    const CSubMode room{.m_xMode = settings.m_iMode,
                        .m_sWorld = settings.m_sWorld,
                        .m_xReturnPlace = settings.m_pxTargetNode,
                        .m_bFaceOnReturn = bool(settings.m_bFaceOnReturn),
                        .m_xLoadingScreen = settings.m_iLoadingScreen};
    constexpr ECBitSet HairAndSkates{CWearHair, CWearSkates}, BodyAndCoat{0, 1};
    m_bMenuOpen = COpenWardrobeList(settings.m_xOffered, IsForPet() ? BodyAndCoat : HairAndSkates, room, IsForPet());
}
