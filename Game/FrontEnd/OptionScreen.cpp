#include "Game/FrontEnd/OptionScreen.h"

#include "Game/Common/Sounds.h"
#include "Game/FrontEnd/FrontEnd.h"
#include "Game/Menus/OverlayMenu.h"
#include "Game/Menus/Overlays.h"

using Id = CFrontEndScreenId;

enum { Sound, Speech, Rumble, Subtitles, Accept };

static CSettings& GetSettings() {
    return CProgress::Get().m_xSettings;
}

COptionScreen::COptionScreen(CGameMode_FrontEnd& mode)
    : CFrontEndScreen(mode, "Option Screen", "Option Menu"),
      m_xBefore(GetSettings()),
      m_xSound(mode, "ge_sfx_adjust.wav"),
      m_xSpeech(mode, "ge_speech_adjust.wav") {
    ShowAll(0);
}

void COptionScreen::Undo() {
    GetSettings() = m_xBefore;
    ShowAll(0);
}

// ---- What it shows

// From 102 units left of the bar's middle to 102 right of it.
void COptionScreen::ShowVolume(std::string_view name, int volume, float seconds) const {
    const auto* bar = CFindOverlay(m_xMode, std::string(name) + " Bar");
    auto* slider = CFindOverlay(m_xMode, std::string(name) + " Slider");
    if (!bar || !slider) return;
    float x = bar->m_axChannels[CVOverlayX].Get() - 102 + float(volume) * 0.8f;
    slider->FadeX(x, CVCurve::Linear, seconds);
}

void COptionScreen::ShowSwitch(std::string_view name, bool isOn) const {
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
    CSettings& settings = GetSettings();
    uint8_t& volume = row == Sound ? settings.m_iMusic : settings.m_iSpeech;
    volume = uint8_t(std::clamp(volume + 4 * direction, 0, 255));
    if (row == Sound) settings.m_iEffects = volume;
    (row == Sound ? m_xSound : m_xSpeech).Play(volume);
    ShowAll(0.2f);
}

void COptionScreen::ChangeSwitch(bool& setting, bool on) {
    if (setting == on) return;
    setting = on;
    CPlaySoundEffect(&m_xMode, on ? "fe_menu_toggle_on.wav" : "fe_menu_toggle_off.wav");
    ShowAll(0);
}

Id COptionScreen::Update() {
    if (!m_pxMenu) return Id::MainMenu;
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
            ChangeSwitch(GetSettings().m_bRumble, direction > 0);
            break;
        case Subtitles:
            ChangeSwitch(GetSettings().m_bSubtitles, direction > 0);
            break;
        default:
            break;
    }
    return Id::Option;
}
