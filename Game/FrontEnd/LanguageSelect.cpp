/*
 * Lets the player choose between English and French on a screen whose world may hold entries for
 * more languages. Loading hides the others and closes the gap, the pad moves a selector through
 * the table, and Accept sets the language and leads to the warning.
 */
#include "Game/FrontEnd/LanguageSelect.h"

#include "Game/Menus/Overlays.h"
#include "Quessa/Kernel/Language.h"
#include "Veltra/Engine/Engine.h"

struct Language {
    const char* m_sNode;
    int m_iLanguage;
};
// In the order of the rows on the screen, since a push moves the choice by its index here.
static constexpr Language Languages[] = {{"English", 0}, {"French", 1}};

CGameMode_LanguageSelect::CGameMode_LanguageSelect()
    : CBootMode("CGameMode_LanguageSelect", "LanguageSelectWorld", 0.5f), m_xPad(*this, 0) {}

// Screens may list more languages than are spoken, each with a mark for one that is missing.
void CGameMode_LanguageSelect::OnPackagesLoaded() {
    CBootMode::OnPackagesLoaded();
    const auto* second = CFindOverlay(*this, "Danish");
    auto* french = CFindOverlay(*this, "French");
    // French takes the row of the Danish entry, which is hidden below.
    if (second && french) french->FadeY(CGetOverlayY(second));
    for (const char* name : {"Danish", "Italian", "Spanish", "Swedish"}) CShowTree(FindNode(name), false);
    for (const char* name : {"English", "Danish", "French", "Italian", "Spanish", "Swedish"})
        CShowTree(FindNode(std::string(name) + " Lost"), false);
    for (const char* name : {"English", "French", "Selector"}) CShowTree(FindNode(name), true);
    MoveSelector();
}

void CGameMode_LanguageSelect::MoveSelector() {
    auto* selector = CFindOverlay(*this, "Selector");
    const auto* item = CFindOverlay(*this, Languages[m_iLanguage].m_sNode);
    if (selector && item) selector->FadeY(CGetOverlayY(item));
}

void CGameMode_LanguageSelect::UpdateScreen() {
    if (m_xPad.IsPressed(CMenuPad::Accept)) {
        const int language = Languages[m_iLanguage].m_iLanguage;
        CVOptions::Get().Set("language", qkLanguageCode(language));
        CVEngine::SetLanguage(language);
        return PassOver();
    }
    const int step = m_xPad.GetPushY();
    if (step == 0) return;
    // The choice stops at both ends. The sum is made as int because -1 in a size_t would become a
    // huge index.
    m_iLanguage = size_t(std::clamp(int(m_iLanguage) + step, 0, int(std::size(Languages)) - 1));
    MoveSelector();
}

// Also runs when the world is missing; then no language has been set here.
void CGameMode_LanguageSelect::PassOver() {
    LeadTo("CGameMode_GCWarning");
}
