#include "Game/Tasks/Posing/PosingDisplay.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Game/Characters/Pets/PetPartManager.h"
#include "Game/Common/Music.h"
#include "Game/Common/Sounds.h"
#include "Game/Menus/Overlays.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Overlays/StringOverlay.h"
#include "Veltra/Overlays/TextureOverlay.h"

constexpr float Opaque = 127;

static qmVector GetPlace(const ECNodeRef& node) {
    const auto* overlay = node.As<CVWorldNodeOverlay>();
    return overlay ? qmVector{overlay->m_axChannels[CVOverlayX].Get(), overlay->m_axChannels[CVOverlayY].Get(), 0}
                   : qmVector();
}

static void Fade(const ECNodeRef& node, bool show) {
    auto* overlay = node.As<CVWorldNodeOverlay>();
    if (!overlay) return;
    if (show) CShowTree(overlay, true);
    overlay->FadeAlpha(show ? Opaque : 0, {}, 0.25f);
}

// Hides a node, which will fade in when it is shown again.
static void PutAway(const ECNodeRef& node) {
    CShowTree(node.Get(), false);
    if (auto* overlay = node.As<CVWorldNodeOverlay>()) overlay->FadeAlpha(0);
}

// ---- As a whole

CPosingDisplay::CPosingDisplay(const CPosingDisplaySettings& nodes, std::span<const ECNodeRef> copyGlows)
    : m_xNodes(nodes), m_axCopyGlows(copyGlows) {
    for (size_t i = 0; i < m_axLabels.size(); ++i) {
        m_axLabels[i].m_xNode = i < Rows ? nodes.m_apxRowPoints[i] : nodes.m_pxPoints;
        m_axLabels[i].m_xHome = GetPlace(m_axLabels[i].m_xNode);
    }
    for (size_t i = 0; i < m_afBarHeights.size(); ++i) {
        const auto* bar = nodes.m_apxTimeBars[i].As<CVWorldNodeOverlay>();
        if (bar) m_afBarHeights[i] = bar->m_fHeight;
    }
    m_fBarTop = GetPlace(nodes.m_apxTimeBars[0]).y;
    m_xCard = nodes.m_pxFrame;
    Hide();
}

void CPosingDisplay::Show() {
    ShowPressed({});
    ShowName({});
}

void CPosingDisplay::Hide() {
    for (Label& label : m_axLabels) Drop(label);
    for (const auto& row : m_xNodes.m_apxRowButtons) std::ranges::for_each(row, PutAway);
    std::ranges::for_each(m_xNodes.m_apxPressedButtons, PutAway);
    std::ranges::for_each(m_xNodes.m_apxPressedGlows, PutAway);
    std::ranges::for_each(m_axCopyGlows, PutAway);
    PutAway(m_xCard);
    for (const ECNodeRef* node : {&m_xNodes.m_pxPoseName, &m_xNodes.m_pxMoneyFrame, &m_xNodes.m_pxMoney})
        PutAway(*node);
    CShowTree(m_xNodes.m_pxHint.Get(), false);
    ShowClock(false);
    m_bHints = false;
    m_fMoneyTime = 0;
}

// Twice in a second from dark to bright and back.
static void Blink(const ECNodeRef& node, float phase, float middle, float strength) {
    auto* overlay = node.As<CVWorldNodeOverlay>();
    if (overlay) overlay->FadeAlpha(std::min(middle + strength * std::sin(4 * qmPi * phase), Opaque));
}

void CPosingDisplay::Update(float seconds) {
    for (Label& label : m_axLabels) {
        if (label.m_bFlies) Move(label, seconds);
    }
    Dance();
    m_fBlink = std::fmod(m_fBlink + seconds, 0.5f);
    constexpr float Legible = 0.95f * Opaque;  // at any moment, also over light stone
    if (m_bHints) Blink(m_xNodes.m_pxHint, m_fBlink, m_bWaits ? 0 : Legible, m_bWaits ? 0 : Opaque - Legible);
    if (m_bHurries) Blink(m_xNodes.m_pxTimeFlash, m_fBlink, Opaque, Opaque);
    if (m_fMoneyTime <= 0 || (m_fMoneyTime -= seconds) > 0) return;
    for (const ECNodeRef* node : {&m_xNodes.m_pxMoneyFrame, &m_xNodes.m_pxMoney}) Fade(*node, false);
}

// ---- Buttons

static void ShowButton(const ECNodeRef& node, const CPoseButton* button, bool lit = false) {
    auto* overlay = node.As<CVWorldNodeTextureOverlay>();
    const auto* table = CPetPartManager::Find();
    if (!overlay) return;
    if (button && table) overlay->SetTexture(table->GetButton(*button, lit));
    Fade(node, button);
}

// Each game has its own card, and they share the buttons.
void CPosingDisplay::SetLook(const CPosingLook& look) {
    m_xLook = look;
    auto* card = FindPart("");
    if (!card) return;
    if (card != m_xCard.Get()) PutAway(m_xCard);
    m_xCard = card->GetRef();
    if (auto* heading = dynamic_cast<CVWorldNodeStringOverlay*>(FindPart(" Heading")))
        heading->SetStringId(look.m_xHeading);
    for (size_t row = 0; row < Rows; ++row) {
        CVWorldNodeOverlay* plate = FindPart(" Row " + std::to_string(row + 1));
        if (!plate) continue;
        m_axLabels[row].m_xHome = GetPlace(m_xCard) + GetPlace(plate->GetRef());
        for (const ECNodeRef& button : m_xNodes.m_apxRowButtons[row]) button->SetParent(plate);
        if (row > 0) continue;
        for (const ECNodeRef& glow : m_axCopyGlows) glow->SetParent(plate);
    }
}

CVWorldNodeOverlay* CPosingDisplay::FindPart(const std::string& name) const {
    const CVWorldNode* usual = m_xNodes.m_pxFrame.Get();
    return usual ? CFindOverlay(usual->GetWorld(), std::string(m_xLook.m_sCard) + name) : nullptr;
}

void CPosingDisplay::SetHint(Name text) {
    if (auto* hint = m_xNodes.m_pxHint.As<CVWorldNodeStringOverlay>()) hint->SetStringId(text);
}

void CPosingDisplay::ShowCard(size_t rows) {
    SetHint(rows > 0 ? m_xLook.m_xHint : CPosingLook().m_xHint);
    Fade(m_xCard, rows > 0);
    for (size_t row = rows; row > 0 && row < Rows; ++row) CShowTree(FindPart(" Row " + std::to_string(row + 1)), false);
}

// Side by side around a place.
static void ShowButtons(std::span<const ECNodeRef> nodes, std::span<const CPoseButton> buttons, const qmVector& middle,
                        bool lit = false) {
    constexpr float Step = 42;
    for (size_t i = 0; i < nodes.size(); ++i) {
        ShowButton(nodes[i], i < buttons.size() ? &buttons[i] : nullptr, lit);
        auto* overlay = nodes[i].As<CVWorldNodeOverlay>();
        const float aside = Step * (float(i) - (float(buttons.size()) - 1) / 2);
        if (overlay && i < buttons.size()) overlay->FadePosition(middle.x + aside, middle.y);
    }
}

void CPosingDisplay::ShowRow(size_t row, std::span<const CPoseButton> buttons) {
    if (!m_axLabels[row].m_bFlies) Drop(m_axLabels[row]);
    ShowButtons(m_xNodes.m_apxRowButtons[row], buttons, {});
}

void CPosingDisplay::ShowCopied(std::span<const CPoseButton> buttons) {
    ShowCard(buttons.empty() ? 0 : 1);
    ShowRow(0, buttons);
    ShowButtons(m_axCopyGlows, buttons, {}, true);
}

void CPosingDisplay::ShowPressed(std::span<const CPoseButton> buttons, bool isPose) {
    auto* place = FindPart(" Pressed");
    const qmVector middle = place ? GetPlace(place->GetRef()) : qmVector();
    ShowButtons(m_xNodes.m_apxPressedButtons, buttons, middle);
    ShowButtons(m_xNodes.m_apxPressedGlows, isPose ? buttons : std::span<const CPoseButton>(), middle, true);
}

void CPosingDisplay::MarkRow(size_t row, size_t pressed, bool isWrong) {
    constexpr float Pale = 45;
    for (size_t i = 0; i < std::size(m_xNodes.m_apxRowButtons[row]); ++i) {
        auto* button = m_xNodes.m_apxRowButtons[row][i].As<CVWorldNodeOverlay>();
        if (!button || button->m_axChannels[CVOverlayAlpha].GetAim() == 0) continue;
        button->FadeAlpha(i < pressed && !isWrong ? Pale : Opaque);
        if (i == pressed && isWrong) CLetJump(button, 1.6f);
    }
}

void CPosingDisplay::Answer(std::span<const CPoseButton> pressed) {
    static constexpr std::string_view Letters = "axyb";
    const std::string letter(1, Letters[size_t(pressed.back())]);
    CPlaySoundEffect(nullptr, Name(std::string(m_xLook.m_sTones) + "_" + letter + ".wav"));
    if (pressed.size() > std::size(m_xNodes.m_apxPressedButtons)) return;
    auto* button = m_xNodes.m_apxPressedButtons[pressed.size() - 1].As<CVWorldNodeOverlay>();
    if (button) button->FadeAlpha(Opaque);
    CLetJump(button, 1.4f);
    if (CVWorldNodeOverlay* light = FindPart(" Answer")) {
        CShowTree(light, true);
        light->FadeAlphaBetween(Opaque, 0, {}, CVCycle::Once, 0.35f);
    }
}

// One, two, three; and on the fourth beat everybody claps.
void CPosingDisplay::Dance() {
    constexpr int Bar = 4;
    if (m_xLook.m_fBeat == 0 || !CMusicPlayer::Find()) return;
    const int beat = int(CMusicPlayer::Get().GetPosition() / m_xLook.m_fBeat);
    if (beat == std::exchange(m_iBeat, beat) || beat % Bar == Bar - 1) return;
    for (const auto& row : m_xNodes.m_apxRowButtons) CLetJump(row[beat % Bar].As<CVWorldNodeOverlay>(), 1.4f);
}

// ---- Texts and the time

void CPosingDisplay::ShowName(std::u16string_view text) {
    auto* name = m_xNodes.m_pxPoseName.As<CVWorldNodeStringOverlay>();
    if (name && !text.empty()) name->SetText(text);
    text.empty() ? PutAway(m_xNodes.m_pxPoseName) : Fade(m_xNodes.m_pxPoseName, true);  // it lies where the hint is
    m_bHints = text.empty();
    CShowTree(m_xNodes.m_pxHint.Get(), m_bHints);
}

void CPosingDisplay::ShowClock(bool show) {
    for (const ECNodeRef* node :
         {&m_xNodes.m_apxTimeBars[0], &m_xNodes.m_apxTimeBars[1], &m_xNodes.m_pxTimeMarker, &m_xNodes.m_pxTimeFlash})
        CShowTree(node->Get(), show);
    m_bHurries = false;
}

// Two pieces of one picture: what has passed, and below it what is left.
void CPosingDisplay::ShowTime(float left, float whole) {
    constexpr float LastSeconds = 5;
    auto* flash = m_xNodes.m_pxTimeFlash.As<CVWorldNodeOverlay>();
    m_bHurries = left < LastSeconds;
    if (flash && !m_bHurries) flash->FadeAlpha(Opaque);

    float height = m_afBarHeights[0] + m_afBarHeights[1], passed = 1 - left / whole;
    auto put = [&](const ECNodeRef& node, float from, float to) {
        auto* bar = node.As<CVWorldNodeTextureOverlay>();
        if (!bar) return;
        bar->m_fHeight = height * (to - from);
        bar->SetTextureRect(0, 1, from, to);
        bar->m_axChannels[CVOverlayY].Set(m_fBarTop - height * from);
    };
    put(m_xNodes.m_apxTimeBars[0], 0, passed);
    put(m_xNodes.m_apxTimeBars[1], passed, 1);
    if (auto* marker = m_xNodes.m_pxTimeMarker.As<CVWorldNodeOverlay>())
        marker->m_axChannels[CVOverlayY].Set(m_fBarTop - height * passed);
}

void CPosingDisplay::ShowMoney(int money) {
    if (auto* text = m_xNodes.m_pxMoney.As<CVWorldNodeStringOverlay>()) text->SetInteger(money);
    for (const ECNodeRef* node : {&m_xNodes.m_pxMoneyFrame, &m_xNodes.m_pxMoney}) Fade(*node, true);
    m_fMoneyTime = 3;
}

// ---- Points

void CPosingDisplay::Show(Label& label, int points) {
    if (label.m_bFlies) Arrive(label);
    label.m_iPoints = points;
    auto* text = label.m_xNode.As<CVWorldNodeStringOverlay>();
    if (!text) return;
    text->SetText(qkSprintfWide(u"%u", uint32_t(points)));
    text->FadePosition(label.m_xHome.x, label.m_xHome.y);
    Fade(label.m_xNode, true);
}

void CPosingDisplay::Send(Label& label, const qmVector& heading) {
    label.m_bFlies = true;
    label.m_xHeading = heading;
    if (!label.m_xNode) Arrive(label);
}

void CPosingDisplay::SendPosePoints(int points) {
    Show(m_axLabels[Rows], points);
    Send(m_axLabels[Rows], {0, 1, 0});
}

void CPosingDisplay::ShowRowPoints(size_t row, int points) {
    ShowRow(row, {});
    Show(m_axLabels[row], points);
}

// One after the other: all take the same way.
void CPosingDisplay::SendRowPoints(size_t row) {
    constexpr float Pause = 0.12f;
    m_axLabels[row].m_fDelay = Pause * float(row);
    Send(m_axLabels[row], {0.707f, 0.707f, 0});
}

void CPosingDisplay::LandPoints() {
    for (Label& label : m_axLabels) {
        if (label.m_bFlies) Arrive(label);
    }
}

// Up first and then across: between them are faces. They end beside the money, which stays legible.
void CPosingDisplay::Move(Label& label, float seconds) {
    constexpr float Speed = 520, There = 30, Kept = 0.5f;  // of its heading, in each sixtieth of a second
    constexpr qmVector Beside{-95, 0, 0};
    if ((label.m_fDelay -= seconds) > 0) return;
    qmVector place = GetPlace(label.m_xNode), way = GetPlace(m_xNodes.m_pxMoneyFrame) + Beside - place;
    if (qmVectorLength(way) < There) return Arrive(label);
    if (way.y > There) way.x = 0;
    const float distance = qmVectorLength(way);
    float part = 1 - std::pow(Kept, 60 * seconds);
    label.m_xHeading = qmVectorNormalise(label.m_xHeading * (1 - part) + way * (part / distance));
    place = place + label.m_xHeading * (Speed * seconds);
    label.m_xNode.As<CVWorldNodeOverlay>()->FadePosition(place.x, place.y);
}

void CPosingDisplay::Arrive(Label& label) {
    int points = label.m_iPoints;
    Drop(label);
    if (m_fnArrived) m_fnArrived(points);
}

void CPosingDisplay::Drop(Label& label) {
    label.m_iPoints = 0;
    label.m_bFlies = false;
    label.m_fDelay = 0;
    PutAway(label.m_xNode);
}
