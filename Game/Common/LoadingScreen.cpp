/*
 * Covers a change of scene with a picture, in a course that Update drives: Darkening, Fetching,
 * Shown, Leaving, Brightening and back to Idle. LoadSectorGeneric begins it and keeps a callback,
 * whenDark, which normally runs once Show has put the picture up. Somebody then has to call
 * EndLoadingScreen, which takes callbacks for the end. Meanwhile Watch looks for modes that fail
 * or don't get ready, and GoBack leads to the city or the front end. Callbacks may begin another
 * loading screen, so they are taken out of the members before they are called.
 */
#include "Game/Common/LoadingScreen.h"

#include "Console/Machine.h"
#include "Game/Common/CommonWorld.h"
#include "Game/Common/Flow.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/Speech.h"
#include "Game/World/Arrival.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Quessa/Sound/Sample.h"
#include "Quessa/Sound/SoundPatch.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/ModeManager.h"
#include "Veltra/Resources/PackageManager.h"

// The State values index the names, so both need the same order. EndLoadingScreen also compares
// states by order: Leaving and Brightening have to come last.
void CLoadingScreen::SetState(State state) {
    static constexpr const char* Names[] = {"idle", "darkening", "fetching", "shown", "leaving", "brightening"};
    m_eState = state;
    qkPrintf("Loading screen: %s\n", Names[size_t(state)]);
}

void CLoadingScreen::Fade(CFadeTo to, float seconds) {
    m_pxFade = nullptr;  // the fade before isn't waited for any more
    // Reset before the new fade begins, since its callback sets the flag. Without a CScreenFade
    // the flag is set at once, and the next Update goes on.
    m_bFadeIsOver = false;
    CScreenFade* fade = CScreenFade::Find();
    auto end = [this] { m_bFadeIsOver = true; };
    m_pxFade = fade ? fade->FadeWithCallback(to, seconds, end) : nullptr;
    if (!fade) end();
}

// ---- Begin and end

void CLoadingScreen::LoadSectorGeneric(std::function<bool()> whenDark, const Options& options) {
    while (m_eState != State::Idle) Finish();
    // The state is Idle by now. One Finish may not have been enough, because the callbacks it runs
    // can begin another screen. The options are stored before FetchPicture, which reads the
    // picture's name from them.
    m_xOptions = options;
    m_fnWhenDark = std::move(whenDark);
    FetchPicture();
    m_axLocks = {CLock(CLocked::PauseMenu), CLock(CLocked::Phone), CLock(CLocked::Prompts)};
    // Kept apart from the other locks: Leave releases it when the picture goes, Drop releases the
    // rest at the end.
    m_xHelpLock = CLock(CLocked::Help);
    if (CMusicPlayer* music = CMusicPlayer::Find()) music->FadeMasterVolume(0, options.m_fSeconds);
    SetState(State::Darkening);
    Fade(CFadeTo::Black, options.m_fSeconds);
}

void CLoadingScreen::EndLoadingScreen(std::function<void()> whenClear, float seconds) {
    if (m_eState == State::Idle) {
        if (whenClear) whenClear();
        return;
    }
    if (whenClear) m_afnWhenClear.push_back(std::move(whenClear));
    if (m_eState >= State::Leaving) return;
    m_fEndSeconds = seconds;
    constexpr float OneFrame = 1 / 60.0f;
    // With 0.5 seconds the picture fades to black first; with 0.01 it goes at once, as that is
    // less than a frame.
    if (m_eState == State::Shown && seconds >= OneFrame) {
        SetState(State::Leaving);
        Fade(CFadeTo::Black, seconds);
    } else {
        // There is no time for the picture to fade out, or it isn't shown yet.
        auto whenDark = std::exchange(m_fnWhenDark, {});
        // Leave comes first, so that whenDark finds the screen in Brightening and may begin the
        // next one.
        Leave();
        Push(whenDark);
    }
}

// The callback may begin the next loading screen.
bool CLoadingScreen::Push(const std::function<bool()>& whenDark) {
    if (!whenDark) return true;
    CStateStore::Get().Collect();
    return whenDark();
}

// Does at once what the screen still had to do.
void CLoadingScreen::Finish() {
    // Both are taken out before Drop, which would clear them, and run once the state is Idle.
    auto whenDark = std::exchange(m_fnWhenDark, {});
    auto whenClear = std::exchange(m_afnWhenClear, {});
    Drop();
    Push(whenDark);
    for (const auto& call : whenClear) call();
}

void CLoadingScreen::Drop() {
    if (m_eState == State::Idle) return;
    m_fnWhenDark = {};
    m_afnWhenClear.clear();
    m_pxFade = nullptr;
    ShowPicture(false);
    m_pxPicture = nullptr;
    m_axLocks = {};
    m_xHelpLock.Release();
    if (CMusicPlayer* music = CMusicPlayer::Find()) music->FadeMasterVolume(255, 0);
    SetState(State::Idle);
}

// ---- Its course

void CLoadingScreen::Update() {
    switch (m_eState) {
        case State::Idle:
            return;
        case State::Darkening:
            if (!m_bFadeIsOver) return;
            SetState(State::Fetching);
            CRumbleManager::StopAll();
            qsStopAllSounds();
            qsStopAllVoices();
            CStopSpeech();  // its callbacks may begin the next loading screen
            return;
        case State::Fetching:
            if (!m_pxPicture || CHasArrived(*m_pxPicture)) Show();
            return;
        case State::Shown:
            return Watch();
        case State::Leaving:
            if (m_bFadeIsOver) Leave();
            return;
        case State::Brightening:
            if (m_bFadeIsOver) Finish();
            return;
    }
}

void CLoadingScreen::Show() {
    ShowPicture(true);
    SetState(State::Shown);
    // Noted before whenDark runs, so that ListLate can tell the modes it begins from those that
    // were there.
    m_apxModesBefore.clear();
    for (const Ref<CVMode>& mode : CVModeManager::Get().GetStack()) m_apxModesBefore.insert(mode.Get());
    m_fQuietTime = 0;
    m_bWentBack = false;
    Fade(CFadeTo::Clear, m_xOptions.m_fSeconds);
    if (!Push(std::exchange(m_fnWhenDark, {}))) GoBack();
}

void CLoadingScreen::Leave() {
    ShowPicture(false);
    m_xHelpLock.Release();
    SetState(State::Brightening);
    Fade(CFadeTo::Clear, m_fEndSeconds);
    if (CMusicPlayer* music = CMusicPlayer::Find()) music->FadeMasterVolume(255, m_fEndSeconds);
}

// ---- The picture: of the played girl, or of any girl when nobody is played or will be

void CLoadingScreen::FetchPicture() {
    const CGameMode_CommonWorld* common = CGameMode_CommonWorld::Find();
    if (!common) return;
    const bool isQuitting = CFlow::Find() && CFlow::Get().IsQuitting();
    const CGirl played = isQuitting ? CGirl::None : CProgress::Get().m_ePlayed;
    // Bits 7 and 8 of the random number give 0 to 3, one of four girls.
    const size_t girl = played == CGirl::None ? size_t(qkRandom() >> 7 & 3) : size_t(played);
    Name name = Name::FromHash(qkStringCRCNoCase(std::string(" ") + CGirlCodes[girl], m_xOptions.m_xPicture));
    m_pxPicture = common->FindSector(name);
    if (m_pxPicture) m_pxPicture->SetStreamedIn(true);
}

void CLoadingScreen::ShowPicture(bool on) {
    if (!m_pxPicture) return;
    m_pxPicture->m_bActive = m_pxPicture->m_bShown = on;
    for (CVWorldNode* node : m_pxPicture->ListNodes()) node->SetEnabled(on);
    if (!on) m_pxPicture->SetStreamedIn(false);
}

// ---- When the next mode can't be loaded

// The modes that began behind this screen and aren't ready yet.
std::vector<CGameMode_World*> CLoadingScreen::ListLate() const {
    std::vector<CGameMode_World*> late;
    for (const Ref<CVMode>& mode : CVModeManager::Get().GetStack()) {
        auto* world = dynamic_cast<CGameMode_World*>(mode.Get());
        if (world && !m_apxModesBefore.contains(world) && !world->IsWorldReady()) late.push_back(world);
    }
    return late;
}

void CLoadingScreen::Watch() {
    // Removes modes that are gone: a new one may get the same address.
    const auto& stack = CVModeManager::Get().GetStack();
    std::erase_if(m_apxModesBefore,
                  [&](const CVMode* mode) { return std::ranges::find(stack, mode, &Ref<CVMode>::Get) == stack.end(); });

    const CHub* hub = CHub::Find();
    if (m_bWentBack && hub && hub->IsReady()) return EndLoadingScreen();

    // Counts seconds without loading. A busy frame sets it back to 0, so after 9 quiet seconds and
    // one busy frame the full ten are needed again.
    m_fQuietTime = CVPackageManager::Get().IsBusy() ? 0 : m_fQuietTime + g_fFrameTime;
    std::vector<CGameMode_World*> late = ListLate();
    constexpr float Patience = 10;
    // A failed mode is given up at once, the others after ten quiet seconds.
    bool hasFailed = std::ranges::find(late, CVLoadState::Failed, &CVMode_World::GetLoadState) != late.end();
    if (!hasFailed && m_fQuietTime < Patience) return;

    for (CGameMode_World* world : late) {
        qkPrintf("Loading screen: \"%s\" never came\n", world->GetWorldName().c_str());
        world->QueueExit();
    }
    if (late.empty()) qkPrintf("Loading screen: nobody ended it\n");
    GoBack();
}

// To the city, or to the front end when there is none.
void CLoadingScreen::GoBack() {
    // The first call sets the flag and goes on; a second one during the same screen stops the
    // game.
    if (std::exchange(m_bWentBack, true)) Console::Stop("The game has nowhere to go on");
    m_fQuietTime = 0;
    CHub* hub = CHub::Find();
    // A city that began behind this screen may be what failed, so it doesn't count. For an older
    // one the packages are bound again, and Watch ends the screen when it is ready.
    if (hub && m_apxModesBefore.contains(&hub->GetWorld())) return hub->GetWorld().BindSectorPackages();
    CVModeManager& modes = CVModeManager::Get();
    if (modes.FindByName("CGameMode_FrontEnd")) return EndLoadingScreen();
    if (!modes.PushMode("CGameMode_FrontEnd")) Console::Stop("There is no front end");
}
