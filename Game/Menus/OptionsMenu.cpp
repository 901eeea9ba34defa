/*
 * Builds rows from the overlays of a group and lets the player change settings with them. The
 * settings are copied into m_xBefore first; a row takes its starting value from that copy, and a
 * change goes straight to the progress, with a sound and a redraw of the row. B and the cancel row
 * write the copy back, while START and the accept row keep the changes. A row's number picks its
 * setting, so the rows in the group must come in the order of the enum.
 */
#include "Game/Menus/OptionsMenu.h"

#include "Game/Menus/MenuRecords.h"
#include "Game/Menus/OverlayMenu.h"
#include "Game/Menus/PauseMenu.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Overlays/TextureOverlay.h"
#include "Veltra/Resources/ResourceManager.h"

// The rows, from the top.
enum { Sound, Speech, Rumble, Subtitles, AcceptRow, CancelRow };

static float GetSetting(size_t row, const CSettings& settings) {
    switch (row) {
        case Sound:
            return settings.m_iMusic;
        case Speech:
            return settings.m_iSpeech;
        case Rumble:
            return settings.m_bRumble;
        case Subtitles:
            return settings.m_bSubtitles;
        default:
            return 0;
    }
}

static void ApplyOption(size_t row, float value) {
    CProgress* progress = CProgress::Find();
    if (!progress) return;
    switch (row) {
        case Sound:
            // One row sets both volumes, while GetSetting reads the music alone. Undo still
            // restores each of them, as it writes back the whole copy.
            progress->SetMusicVolume(uint8_t(value));
            progress->SetEffectsVolume(uint8_t(value));
            break;
        case Speech:
            progress->SetSpeechVolume(uint8_t(value));
            break;
        case Rumble:
            progress->SetRumbleSetting(value != 0);
            break;
        case Subtitles:
            progress->SetSubtitleSetting(value != 0);
            break;
        default:
            break;
    }
}

COptionsMenu::COptionsMenu(CGameMode_PauseMenu& owner) : CInGameMenu(owner, "Options") {
    if (const CProgress* progress = CProgress::Find()) m_xBefore = progress->GetSettings();
    AddRows();
    for (const Row& row : m_axRows) ShowRow(row);
    HighlightRow(1.2f, 0);
}

COptionsMenu::~COptionsMenu() {
    // The overlays belong to the owner's world and outlast this menu, so the chosen label gets its
    // normal size and alpha back.
    HighlightRow(1, 0);
}

void COptionsMenu::AddRows() {
    const auto* items = dynamic_cast<CVWorldNodeGroup*>(m_xOwner.FindNode("Options Items"));
    if (!items) return;
    auto request = [&](Name name) {
        return CVResourceManager::Get().Request(MakeRef<CVTextureResource>(CVAnyPackage, name), &m_xOwner, true);
    };
    for (const ECNodeRef& member : items->GetMembers()) {
        auto* label = member.As<CVWorldNodeOverlay>();
        const auto* settings = label ? label->GetEntityClass<CECOptionMenuItem>() : nullptr;
        // A member without these settings makes no row and takes no number, so it doesn't shift
        // the settings of the rows after it.
        if (!settings) continue;
        Row row{label, settings};
        row.m_fValue = GetSetting(m_axRows.size(), m_xBefore);
        if (settings->m_iKind == CECOptionMenuItem::Slider) {
            row.m_pxSound = std::make_unique<CVolumeSound>(m_xOwner, settings->m_iSound);
        } else if (settings->m_iKind == CECOptionMenuItem::Toggle) {
            if (settings->m_iOnPicture) row.m_pxOn = request(settings->m_iOnPicture);
            if (settings->m_iOffPicture) row.m_pxOff = request(settings->m_iOffPicture);
        }
        m_axRows.push_back(std::move(row));
    }
}

void COptionsMenu::Undo() {
    if (CProgress* progress = CProgress::Find()) progress->SetSettings(m_xBefore);
}

// ---- What a row shows

static void Colour(const ECNodeRef& node, const qColour& colour) {
    if (auto* overlay = node.As<CVWorldNodeOverlay>()) overlay->FadeColour(colour.r, colour.g, colour.b, colour.a);
}

void COptionsMenu::ShowRow(const Row& row) const {
    const CECOptionMenuItem& settings = *row.m_pxSettings;
    const auto* bar = settings.m_pxBar.As<CVWorldNodeOverlay>();
    auto* knob = settings.m_pxKnob.As<CVWorldNodeOverlay>();
    if (bar && knob) {
        float range = settings.m_fMaximum - settings.m_fMinimum;
        float part = range > 0 ? (row.m_fValue - settings.m_fMinimum) / range : 0;
        // Half a knob is added so that its ends stay on the bar. A bar 200 wide at x 0 with a
        // pivot of 0.5 and a knob 20 wide give -100 + 10 = -90; at the maximum the knob is at -90
        // + 180 = 90.
        float left = bar->m_axChannels[CVOverlayX].Get() - bar->m_fWidth * bar->m_fPivotX + knob->m_fWidth / 2;
        knob->FadeX(left + part * (bar->m_fWidth - knob->m_fWidth));
    }
    if (settings.m_iKind != CECOptionMenuItem::Toggle) return;
    bool isOn = row.m_fValue != 0;
    const Ref<CVTextureResource>& picture = isOn ? row.m_pxOn : row.m_pxOff;
    auto* place = settings.m_pxPicture.As<CVWorldNodeTextureOverlay>();
    if (place && picture) place->SetTexture(picture);
    Colour(settings.m_pxOnLabel, isOn ? settings.m_xChosenColour : settings.m_xOtherColour);
    Colour(settings.m_pxOffLabel, isOn ? settings.m_xOtherColour : settings.m_xChosenColour);
}

void COptionsMenu::HighlightRow(float scale, float seconds) {
    if (m_axRows.empty()) return;
    CVWorldNodeOverlay& label = *m_axRows[m_iRow].m_pxLabel;
    label.FadeScale(scale, scale, CVCurve::Linear, seconds);
    // The pulse in Update touches the chosen label alone, so one that is left in the middle of a
    // pulse needs a fixed alpha.
    if (scale == 1) label.FadeAlpha(128);
}

// ---- A frame

CInGameMenu::Next COptionsMenu::Update() {
    const bool starts = IsPressed(CMenuPad::Start);
    if (starts || IsPressed(CMenuPad::Back)) {
        PlaySound("ge_menu_cancel.wav");
        if (!starts) Undo();
        return Next::Back;
    }
    // Leaving is handled above, so it works even without rows; what follows indexes the list.
    if (m_axRows.empty()) return Next::Stay;
    if (int step = m_xOwner.GetPad().GetStepY()) Move(step);
    m_fTime += g_fFrameTime;
    if (m_fTime > 1) m_fTime -= 1;
    m_axRows[m_iRow].m_pxLabel->FadeAlpha(CGetPulse(m_fTime));
    // Read after the move, so a sideways step in the same frame changes the row just reached.
    const int step = m_xOwner.GetPad().GetStepX();
    switch (m_axRows[m_iRow].m_pxSettings->m_iKind) {
        case CECOptionMenuItem::Slider:
            if (step) Slide(step);
            return Next::Stay;
        case CECOptionMenuItem::Toggle:
            if (step) Switch();
            return Next::Stay;
        default:
            return IsPressed(CMenuPad::Accept) ? PressButton() : Next::Stay;
    }
}

CInGameMenu::Next COptionsMenu::PressButton() {
    PlaySound("ge_menu_ok.wav");
    if (m_iRow == CancelRow) Undo();
    return m_iRow == AcceptRow || m_iRow == CancelRow ? Next::Back : Next::Stay;
}

void COptionsMenu::Move(int step) {
    HighlightRow(1, 0.25f);
    // The size is added so that the first row can step back: with 6 rows, 0 + 6 - 1 = 5, the last
    // one. The unsigned sum wraps around to the same result.
    m_iRow = (m_iRow + m_axRows.size() + size_t(step)) % m_axRows.size();
    HighlightRow(1.2f, 0.25f);
    PlaySound("ge_menu_move.wav");
}

void COptionsMenu::Slide(int step) {
    Row& row = m_axRows[m_iRow];
    const CECOptionMenuItem& settings = *row.m_pxSettings;
    float value = row.m_fValue + float(step) * settings.m_fStep;
    value = std::min(std::max(value, settings.m_fMinimum), settings.m_fMaximum);
    // At the end of the range nothing is applied or played: with a maximum of 10 and a step of 1,
    // 11 is cut back to 10.
    if (value == row.m_fValue) return;
    row.m_fValue = value;
    ApplyOption(m_iRow, value);
    // Update comes here for slider rows alone, and AddRows gave each of those a sound.
    row.m_pxSound->Play(int(value));
    ShowRow(row);
}

void COptionsMenu::Switch() {
    Row& row = m_axRows[m_iRow];
    row.m_fValue = row.m_fValue == 0;
    ApplyOption(m_iRow, row.m_fValue);
    PlaySound(row.m_fValue != 0 ? "ge_menu_toggle_on.wav" : "ge_menu_toggle_off.wav");
    ShowRow(row);
}
