/*
 * Lets the player change volumes, rumble and subtitles with left and right. A change goes straight
 * into the progress, and the overlays are then redrawn from there, so they show what is really
 * set. The settings are copied as the screen is made, before anything can change; Back restores
 * that copy through Undo, while the Accept row leaves the changes in place. The rows of the enum
 * must keep the order of the menu's items, since the selection is compared with them.
 */
#include "Game/FrontEnd/OptionScreen.h"

#include "Game/Common/Sounds.h"
#include "Game/FrontEnd/FrontEnd.h"
#include "Game/Menus/OverlayMenu.h"
#include "Game/Menus/Overlays.h"

using Id = CFrontEndScreenId;

enum { Sound, Speech, Rumble, Subtitles, Accept };

static const CSettings& GetSettings() {
    return CProgress::Get().GetSettings();
}

COptionScreen::COptionScreen(CGameMode_FrontEnd& mode)
    : CFrontEndScreen(mode, "Option Screen", "Option Menu"),
      m_xBefore(GetSettings()),
      m_xSound(mode, "ge_sfx_adjust.wav"),
      m_xSpeech(mode, "ge_speech_adjust.wav") {
    ShowAll(0);
}

void COptionScreen::Undo() {
    CProgress::Get().SetSettings(m_xBefore);
    ShowAll(0);
}

// ---- What it shows

// From 102 units left of the bar's middle to 102 right of it.
void COptionScreen::ShowVolume(std::string_view name, int volume, float seconds) const {
    const auto* bar = CFindOverlay(m_xMode, std::string(name) + " Bar");
    auto* slider = CFindOverlay(m_xMode, std::string(name) + " Slider");
    if (!bar || !slider) return;
    // The 256 volumes fit the bar since 255 * 0.8 is 204, its whole width; one step of 4 moves the
    // slider by 3.2 units.
    float x = bar->m_axChannels[CVOverlayX].Get() - 102 + float(volume) * 0.8f;
    slider->FadeX(x, CVCurve::Linear, seconds);
}

void COptionScreen::ShowSwitch(std::string_view name, bool isOn) const {
    // Both overlays are coloured each time, so the one that was lit before loses its highlight.
    for (bool on : {true, false}) {
        auto* node = CFindOverlay(m_xMode, std::string(name) + (on ? " On" : " Off"));
        if (!node) continue;
        on == isOn ? node->FadeColour(128, 0, 0, 128) : node->FadeColour(127, 0, 68, 64);
    }
}

void COptionScreen::ShowAll(float seconds) const {
    ShowVolume("Option Sound", GetSettings().m_iMusic, seconds);
    ShowVolume("Option Speech", GetSettings().m_iSpeech, seconds);
    ShowSwitch("Option Rumble", GetSettings().m_bRumble);
    ShowSwitch("Option Subtitles", GetSettings().m_bSubtitles);
}

// ---- What the player changes

void COptionScreen::ChangeVolume(size_t row, int direction) {
    CProgress& progress = CProgress::Get();
    const int before = row == Sound ? progress.GetMusicVolume() : progress.GetSpeechVolume();
    // Clamped as an int before it is narrowed: one step left from 2 gives -2, which becomes 0 and
    // doesn't wrap round to 254.
    const auto volume = uint8_t(std::clamp(before + 4 * direction, 0, 255));
    if (row == Sound) {
        progress.SetMusicVolume(volume);
        // One row drives both volumes, and its slider shows the music alone, so the two are set
        // together.
        progress.SetEffectsVolume(volume);
    } else {
        progress.SetSpeechVolume(volume);
    }
    (row == Sound ? m_xSound : m_xSpeech).Play(volume);
    ShowAll(0.2f);
}

void COptionScreen::ChangeSwitch(size_t row, bool on) {
    CProgress& progress = CProgress::Get();
    const bool before = row == Rumble ? progress.GetRumbleSetting() : progress.GetSubtitleSetting();
    // A direction that is still held asks for the same value again; without this the toggle sound
    // would play once more.
    if (before == on) return;
    row == Rumble ? progress.SetRumbleSetting(on) : progress.SetSubtitleSetting(on);
    CPlaySoundEffect(&m_xMode, on ? "fe_menu_toggle_on.wav" : "fe_menu_toggle_off.wav");
    ShowAll(0);
}

Id COptionScreen::Update() {
    if (!m_pxMenu) return Id::MainMenu;
    // With no choice the optional is empty and equals no row, so this is false.
    if (TakeChoice() == size_t(Accept)) return Id::MainMenu;
    if (IsBackPressed()) {
        Undo();
        return Id::MainMenu;
    }
    int direction = GetPad().GetHeldX();
    if (direction == 0) return Id::Option;
    switch (m_pxMenu->GetSelection()) {
        case Sound:
        case Speech:
            ChangeVolume(m_pxMenu->GetSelection(), direction);
            break;
        case Rumble:
        case Subtitles:
            ChangeSwitch(m_pxMenu->GetSelection(), direction > 0);
            break;
        default:
            break;
    }
    return Id::Option;
}
