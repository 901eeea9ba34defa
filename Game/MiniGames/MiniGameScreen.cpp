/*
 * Runs whichever small game derives from it, frame by frame, and lays the question whether to
 * leave and the end menu over it. Resolve makes the pads and starts a game through NewGame, which
 * clears what lay over the last one and calls the derived Deal. From then on m_eOver decides who
 * gets the frame: the question, the menu, or the derived Play. A derived game ends by calling
 * OpenMenu or GoBack, and the menu's first item leads to NewGame again.
 */
#include "Game/MiniGames/MiniGameScreen.h"

#include <cmath>

#include "Game/Common/Deal.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Hub/EditorMode.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Core/Options.h"
#include "Veltra/Effects/Effect.h"

void CMiniGameScreen::Resolve() {
    CVWorldNodeTextureOverlay::Resolve();
    for (int port = 0; port < 2; ++port) m_axPads[size_t(port)].emplace(GetWorld(), port);
    // Deal runs inside this call, so the pads must be made by now, and a derived Resolve must have
    // read its settings before it calls this one.
    NewGame();
}

void CMiniGameScreen::Unresolve() {
    for (auto& pad : m_axPads) pad.reset();
    CVWorldNodeTextureOverlay::Unresolve();
}

void CMiniGameScreen::NewGame() {
    m_eOver = Over::None;
    m_bMayLeave = false;
    HideMessage();
    Show(GetNodes().m_pxMenuFrame, false);
    Show(GetNodes().m_apxMenuItems, false);
    Show(GetNodes().m_apxPauseTexts, false);
    CBeginDeal();
    Deal();
}

void CMiniGameScreen::Update() {
    CVWorldNodeTextureOverlay::Update();
    // While the screen is dark no button is read here and Play does not run.
    if (CIsScreenDark()) return;
    PulsePortraits();
    if (m_eOver == Over::Question) return UpdateQuitConfirm();
    if (m_eOver == Over::Menu) return UpdateMenu();
    // The return keeps Play from seeing the press that opened the question.
    if (m_bMayLeave && GetPad().IsPressed(CMenuPad::Back)) return Ask(true);
    Play();
}

// ---- Whether to leave

void CMiniGameScreen::Ask(bool ask) {
    m_eOver = ask ? Over::Question : Over::None;
    Show(GetNodes().m_pxMenuFrame, ask);
    Show(GetNodes().m_apxPauseTexts, ask);
    OnAsked(ask);
}

void CMiniGameScreen::GoBack() const {
    if (auto* mode = dynamic_cast<CGameMode_Editor*>(&GetWorld())) mode->ReturnToHub();
}

void CMiniGameScreen::UpdateQuitConfirm() {
    if (GetPad().IsPressed(CMenuPad::Back)) return Ask(false);
    if (GetPad().IsPressed(CMenuPad::Accept)) GoBack();
}

// ---- The menu at the end, for the first player

constexpr float ChosenScale = 1.7f;

void CMiniGameScreen::OpenMenu() {
    m_eOver = Over::Menu;
    m_bMayLeave = false;
    HideMessage();
    Show(GetNodes().m_pxMenuFrame, true);
    Show(GetNodes().m_apxMenuItems, true);
    // Sets back the item left chosen by the last menu, so it must come before m_iMenuItem changes.
    HighlightItem(false, 0);
    m_iMenuItem = 0;
    HighlightItem(true, 0);
}

void CMiniGameScreen::HighlightItem(bool highlight, float time) {
    auto* item = GetNodes().m_apxMenuItems[m_iMenuItem].As<CVWorldNodeOverlay>();
    float scale = highlight ? ChosenScale : 1;
    if (item) item->FadeScale(scale, scale, {}, time);
}

void CMiniGameScreen::UpdateMenu() {
    const size_t items = std::size(GetNodes().m_apxMenuItems);
    if (int step = GetPad(0).GetPushY()) {
        constexpr float Time = 0.25f;
        HighlightItem(false, Time);
        // Adding items first lets a step of -1 wrap in unsigned numbers: from item 0, 0 + 3 - 1
        // gives 2, and from item 2 a step of 1 gives 6 % 3 = 0.
        m_iMenuItem = (m_iMenuItem + items + size_t(step)) % items;
        HighlightItem(true, Time);
        CPlaySoundEffect(&GetWorld(), "ge_menu_move.wav");
    }
    if (!GetPad(0).IsPressed(CMenuPad::Accept)) return;
    CPlaySoundEffect(&GetWorld(), "ge_menu_ok.wav");
    if (m_iMenuItem == 0) return NewGame();
    // A player alone leaves to the same place with item 1 and item 2.
    if (m_iMenuItem == 1 || IsAlone()) return GoBack();
    constexpr int MainMenu = 2;  // where two players come from
    if (auto* mode = dynamic_cast<CGameMode_Editor*>(&GetWorld())) mode->Leave(MainMenu);
}

// ---- What is shown

void CMiniGameScreen::ShowMessageBox(bool show) {
    for (const ECNodeRef* node :
         {&GetNodes().m_pxMessageFrame, &GetNodes().m_pxMessage, &GetNodes().m_pxContinuePrompt}) {
        Show(*node, show);
    }
}

void CMiniGameScreen::ShowPicture(const ECNodeRef& node, const ECTextureRef& picture) {
    auto* overlay = node.As<CVWorldNodeTextureOverlay>();
    if (overlay && picture) overlay->SetTexture(Ref<CVTextureResource>(picture.Get()));
}

void CMiniGameScreen::SetNamedTexture(std::string_view name, const ECTextureRef& picture) const {
    if (CVWorldNode* node = GetWorld().FindNode(name)) ShowPicture(node->GetRef(), picture);
}

void CMiniGameScreen::PointAt(const ECNodeRef& node) {
    const auto* overlay = node.As<CVWorldNodeOverlay>();
    if (overlay) FadePosition(overlay->m_axChannels[CVOverlayX].Get(), overlay->m_axChannels[CVOverlayY].Get());
}

void CMiniGameScreen::RunEffects(std::span<const ECNodeRef> effects, bool run) {
    for (const ECNodeRef& node : effects) {
        auto* effect = node.As<CVWorldNodeEffect>();
        // Asked first whether it runs, so that repeating the call does not start a running effect
        // anew.
        if (effect && effect->IsRunning() != run) run ? effect->Start() : effect->Stop();
    }
}

// The portrait of whose turn it is breathes.
void CMiniGameScreen::PulsePortraits() {
    constexpr float Speed = 3, Round = 6.14f;  // radians: in a second, and until it begins anew
    m_fPulse = std::fmod(m_fPulse + Speed * g_fFrameTime, Round);
    for (int player = 0; player < 2; ++player) {
        auto* portrait = GetNodes().m_apxPlayerPortraits[size_t(player)].As<CVWorldNodeOverlay>();
        // Swings between 1 and 1.5, as the sine goes from -1 to 1; the other portrait is held at
        // 1.
        float scale = player == GetPlayer() ? 1.25f + 0.25f * std::sin(m_fPulse) : 1;
        if (portrait) portrait->FadeScale(scale, scale);
    }
}

void CMiniGameScreen::Say(CGirl girl, Reaction reaction) {
    // None is sorted out before the girl serves as an index.
    const CVWorldNode* list = girl == CGirl::None ? nullptr : GetNodes().m_apxVoiceLists[size_t(girl)].Get();
    if (list) CPlayRandomVoiceLine(list, reaction, {.m_iPriority = CSpeechOptions::Remark, .m_bQueued = true});
}
