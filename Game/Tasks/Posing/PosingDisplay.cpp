/*
 * Turns calls about poses, time and points into textures, texts, fades and moves of overlay nodes.
 * The constructor measures the layout and makes the nodes transparent, so later calls can work
 * through alpha. Update has to run in each frame, as it drives the blinking, the time for which
 * money is shown, and the flight of labels. A label goes through Show, Send and UpdatePointsLabel
 * to Arrive, which hands its points to m_fnArrived, while Drop ends it without telling anybody.
 * The settings and the copy glows are held by reference, so they must outlive the display.
 */
#include "Game/Tasks/Posing/PosingDisplay.h"

#include <algorithm>
#include <cmath>

#include "Game/Common/Sounds.h"
#include "Game/Menus/Overlays.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Overlays/StringOverlay.h"
#include "Veltra/Overlays/TextureOverlay.h"

constexpr float Opaque = 127;

// A node that is missing or is no overlay counts as lying at the origin, so the layout can be
// measured without checks.
static qmVector GetPlace(const ECNodeRef& node) {
    const auto* overlay = node.As<CVWorldNodeOverlay>();
    return overlay ? qmVector{overlay->m_axChannels[CVOverlayX].Get(), overlay->m_axChannels[CVOverlayY].Get(), 0}
                   : qmVector();
}

static void Fade(const ECNodeRef& node, float alpha, float seconds = 0) {
    if (auto* overlay = node.As<CVWorldNodeOverlay>()) overlay->FadeAlpha(alpha, {}, seconds);
}

static void Scale(const ECNodeRef& node, float scale, float seconds = 0) {
    if (auto* overlay = node.As<CVWorldNodeOverlay>()) overlay->FadeScale(scale, scale, {}, seconds);
}

// ---- As a whole

// All nodes are there from now on, and unseen.
CPosingDisplay::CPosingDisplay(const CPosingDisplaySettings& nodes, Bars bars, Icons icons,
                               std::span<const ECNodeRef> copyGlows)
    : m_xNodes(nodes), m_eBars(bars), m_fnIcon(std::move(icons)), m_axCopyGlows(copyGlows) {
    ShowPanel(true);
    // The nodes are switched on but transparent, because the methods below bring them in by alpha
    // alone.
    auto hide = [](const ECNodeRef& node) {
        CShowTree(node.Get(), true);
        Fade(node, 0);
    };
    for (const auto& row : nodes.m_apxRowButtons) std::ranges::for_each(row, hide);
    std::ranges::for_each(nodes.m_apxPressedButtons, hide);
    std::ranges::for_each(nodes.m_apxPressedGlows, hide);
    std::ranges::for_each(copyGlows, hide);
    for (const ECNodeRef* node : {&nodes.m_pxPoseName, &nodes.m_pxHint, &nodes.m_pxMoneyFrame, &nodes.m_pxMoney}) {
        hide(*node);
    }
    // Labels 0 to 2 belong to the rows, and label 3 shows the points of a single pose. Their
    // places are read now, since a flight moves the node and Show has to bring it back.
    for (size_t i = 0; i < m_axLabels.size(); ++i) {
        m_axLabels[i].m_xNode = i < Rows ? nodes.m_apxRowPoints[i] : nodes.m_pxPoints;
        m_axLabels[i].m_xHome = GetPlace(m_axLabels[i].m_xNode);
        hide(m_axLabels[i].m_xNode);
    }
    // The two bars as the world has them add up to the whole length, which UpdateTimer then shares
    // out between them. With widths of 120 and 80, they share 200 from then on.
    for (const ECNodeRef& node : nodes.m_apxTimeBars) {
        const auto* bar = node.As<CVWorldNodeOverlay>();
        if (bar) m_fBarLength += bars == Bars::Across ? bar->m_fWidth : bar->m_fHeight;
    }
    m_fBarTop = GetPlace(nodes.m_apxTimeBars[0]).y;
    m_fFirstSlot = GetPlace(nodes.m_apxPressedButtons[0]).x;
    // Half the way from the first slot to the third: with x at 200 and 400 the spacing is 100.
    // ShowPoseIcons moves the slots, so this can't be measured later.
    m_fSpacing = (GetPlace(nodes.m_apxPressedButtons[2]).x - m_fFirstSlot) / 2;
    ShowTimer(false);
}

void CPosingDisplay::Begin() {
    ShowPanel(true);  // a world may have hidden it
    Fade(m_xNodes.m_pxPoseName, 0, 0.5f);
    SetHintVisible(true);
}

void CPosingDisplay::CloseScreens() {
    ShowPoseRows({}, false);
    ShowCopyTarget({});
    SetHintVisible(false);
    ShowPoseName({});
    ShowPoseIcons({});
    // Dropped, not landed: whoever wants the points that still fly has to call LandPoints before
    // this.
    std::ranges::for_each(m_axLabels, Drop);
    Fade(m_xNodes.m_pxMoneyFrame, 0);
    Fade(m_xNodes.m_pxMoney, 0);
    m_fMoneyTime = 0;
}

// Twice in a second from dark to bright and back.
static float GetBlink(float phase, float middle) {
    // The sine has a period of half a second. With a middle of 64 the result is 64 at phase 0, 128
    // at 0.125 and 0 at 0.375.
    return middle + middle * std::sin(4 * qmPi * phase);
}

void CPosingDisplay::Update(float seconds) {
    for (Label& label : m_axLabels) {
        if (label.m_bFlies) UpdatePointsLabel(label, seconds);
    }
    // Half a second is a full period of GetBlink, so the wrap makes no jump in the brightness.
    m_fBlink = std::fmod(m_fBlink + seconds, 0.5f);
    if (m_bHint) Fade(m_xNodes.m_pxHint, m_bHeld ? 0 : GetBlink(m_fBlink, 64));
    if (m_xCountDown) Fade(m_xNodes.m_pxTimeFlash, GetBlink(m_fBlink, Opaque));
    // The time is reduced only while it is above zero, so the two fades below start once, in the
    // frame in which it runs out.
    if (m_fMoneyTime <= 0 || (m_fMoneyTime -= seconds) > 0) return;
    Fade(m_xNodes.m_pxMoneyFrame, 0, 0.25f);
    Fade(m_xNodes.m_pxMoney, 0, 0.25f);
}

void CPosingDisplay::ShowPanel(bool show) {
    CShowTree(m_xNodes.m_pxFrame.Get(), show);
}

void CPosingDisplay::SetHintVisible(bool visible) {
    m_bHint = visible;
    if (!visible) Fade(m_xNodes.m_pxHint, 0, 0.25f);
}

// ---- Buttons

void CPosingDisplay::ShowButton(const ECNodeRef& node, CPoseButton button, bool glows, float seconds) const {
    if (auto* overlay = node.As<CVWorldNodeTextureOverlay>()) overlay->SetTexture(m_fnIcon(button, glows));
    Fade(node, Opaque, seconds);
}

void CPosingDisplay::ShowPoseButtons(const std::vector<std::vector<CPoseButton>>& rows) {
    for (size_t row = 0; row < Rows; ++row) {
        // Rows that weren't given get an empty span, which fades out what they showed before.
        ShowPoseRow(row, row < rows.size() ? std::span(rows[row]) : std::span<const CPoseButton>());
    }
}

void CPosingDisplay::ShowPoseRows(const std::vector<std::vector<CPoseButton>>& rows, bool withTimer) {
    ShowPoseButtons(rows);
    StopTimer();
    ShowTimer(withTimer);
}

void CPosingDisplay::ShowPoseRow(size_t row, std::span<const CPoseButton> buttons, float seconds) {
    std::span<const ECNodeRef> nodes = m_xNodes.m_apxRowButtons[row];
    // Points resting in this row make way for its buttons. Those already under way keep flying, so
    // a new set of rows can come before they land.
    if (!m_axLabels[row].m_bFlies) Drop(m_axLabels[row]);
    for (size_t i = 0; i < nodes.size(); ++i) {
        if (i < buttons.size()) {
            ShowButton(nodes[i], buttons[i], false, seconds);
        } else {
            Fade(nodes[i], 0, 0.75f);
        }
    }
}

void CPosingDisplay::ShowPoseIcons(std::span<const CPoseButton> buttons, bool glows) {
    constexpr float Top = 170, NameBelow = 130, Small = 0.8f;
    std::span<const ECNodeRef> slots = m_xNodes.m_apxPressedButtons, lights = m_xNodes.m_apxPressedGlows;
    for (size_t i = 0; i < slots.size(); ++i) {
        const bool isShown = i < buttons.size();
        // If the whole sequence goes, it fades slowly. If it just got shorter, the surplus slots
        // vanish at once, as the others are about to move to new places.
        if (!isShown) Fade(slots[i], 0, buttons.empty() ? 0.75f : 0);
        if (!isShown || !glows) Fade(lights[i], 0, buttons.empty() ? 0.4f : 0);
        if (!isShown) continue;
        ShowButton(slots[i], buttons[i], false, 0.75f);
        if (glows) ShowButton(lights[i], buttons[i], true, 1.5f);
        // Centres the buttons within three slots. With the first slot at 200 and a spacing of 100,
        // one button lies at 300, two at 250 and 350, and three at 200, 300 and 400.
        const float x = m_fFirstSlot + m_fSpacing * ((3 - float(buttons.size())) / 2 + float(i));
        for (const ECNodeRef* node : {&slots[i], &lights[i]}) {
            auto* overlay = node->As<CVWorldNodeOverlay>();
            // Without m_bMovesSequence the slots still spread sideways, but keep their height and
            // size.
            if (overlay) overlay->FadePosition(x, m_bMovesSequence ? Top : GetPlace(*node).y);
            if (m_bMovesSequence) Scale(*node, Small);
        }
    }
    auto* name = m_xNodes.m_pxPoseName.As<CVWorldNodeOverlay>();
    if (name && m_bMovesSequence && !buttons.empty()) name->FadeY(NameBelow);
}

void CPosingDisplay::ShowCopyTarget(std::span<const CPoseButton> buttons) {
    constexpr float Large = 1.2f, Grows = 0.1f, Shrinks = 1;
    std::span<const ECNodeRef> nodes = m_xNodes.m_apxRowButtons[0];
    // Without buttons the first row keeps its textures and alpha; just the glows fade and the
    // sizes go back. Removing the row itself is left to ShowPoseRow.
    if (!buttons.empty()) ShowPoseRow(0, buttons, Grows);
    // The index serves both lists, so there must not be more glows than buttons in the first row.
    for (size_t i = 0; i < m_axCopyGlows.size(); ++i) {
        if (i < buttons.size()) {
            ShowButton(m_axCopyGlows[i], buttons[i], true, Grows);
            Scale(m_axCopyGlows[i], Large, Grows);
            Scale(nodes[i], Large, Grows);
        } else {
            Fade(m_axCopyGlows[i], 0, Shrinks);
            Scale(nodes[i], 1, Shrinks);
        }
    }
}

void CPosingDisplay::ShowPoseName(std::u16string_view text) {
    auto* name = m_xNodes.m_pxPoseName.As<CVWorldNodeStringOverlay>();
    // The old text stays in the node while it fades, or the name would vanish at once.
    if (text.empty()) return Fade(m_xNodes.m_pxPoseName, 0, 0.25f);
    if (name) name->SetText(text);
    Fade(m_xNodes.m_pxPoseName, Opaque, 1);
}

// ---- The time

void CPosingDisplay::ShowTimer(bool show) {
    for (const ECNodeRef* node :
         {&m_xNodes.m_apxTimeBars[0], &m_xNodes.m_apxTimeBars[1], &m_xNodes.m_pxTimeMarker, &m_xNodes.m_pxTimeFlash}) {
        CShowTree(node->Get(), show);
    }
    Fade(m_xNodes.m_pxTimeFlash, Opaque);
}

void CPosingDisplay::StopTimer() {
    // The blinking may have left the flash at any alpha, so it is made steady again when the
    // countdown ends.
    if (m_xCountDown) Fade(m_xNodes.m_pxTimeFlash, Opaque);
    m_xCountDown.reset();
}

void CPosingDisplay::UpdateTimer(CVMode& mode, float left, float limit) {
    // Neither bar gets shorter than a tenth of the length. With 15 of 60 seconds left, the rest is
    // 0.1 + 0.8 * 0.25 = 0.3, and the bars take 0.7 and 0.3. The limit must be above zero, as it
    // divides.
    const float rest = 0.1f + 0.8f * left / limit, parts[] = {1 - rest, rest};
    for (size_t i = 0; i < std::size(parts); ++i) {
        auto* bar = m_xNodes.m_apxTimeBars[i].As<CVWorldNodeTextureOverlay>();
        if (!bar) continue;
        (m_eBars == Bars::Across ? bar->m_fWidth : bar->m_fHeight) = m_fBarLength * parts[i];
        // The texture is cut at the same share as the length, so the picture runs on from one bar
        // to the other instead of being squeezed into each.
        if (m_eBars == Bars::Upright) bar->SetTextureRect(0, 1, i * parts[0], i ? 1 : parts[0]);
    }
    // The second bar and the marker sit where the first bar ends, so they move as the shares
    // change.
    if (m_eBars == Bars::Upright) {
        for (const ECNodeRef* node : {&m_xNodes.m_apxTimeBars[1], &m_xNodes.m_pxTimeMarker}) {
            auto* overlay = node->As<CVWorldNodeOverlay>();
            if (overlay) overlay->FadeY(m_fBarTop - m_fBarLength * parts[0]);
        }
    }

    constexpr float LastSeconds = 5, LastBeep = 0.8f;
    // Also reached when time was added: above five seconds the countdown is forgotten, and starts
    // with a beep the next time.
    if (left >= LastSeconds || left <= 0) return StopTimer();
    const bool isFirst = !m_xCountDown;
    if (isFirst) m_xCountDown = 0;
    // The first pass takes nothing off, so it beeps at once. Adding 1 to what is left, instead of
    // setting 1, keeps the overshoot of a frame from delaying later beeps. In the last 0.8 seconds
    // there is no beep, but m_xCountDown stays set and the flash goes on blinking.
    if (left < LastBeep || (*m_xCountDown -= isFirst ? 0 : g_fFrameTime) > 0) return;
    *m_xCountDown += 1;
    CPlaySoundEffect(&mode, "time_count_down.wav");
}

// ---- Points

void CPosingDisplay::ShowMoney(int money) {
    SetMoney(money);
    Fade(m_xNodes.m_pxMoneyFrame, Opaque, 0.25f);
    Fade(m_xNodes.m_pxMoney, Opaque, 0.25f);
    m_fMoneyTime = 3;
}

void CPosingDisplay::SetMoney(int money) {
    if (auto* text = m_xNodes.m_pxMoney.As<CVWorldNodeStringOverlay>()) text->SetInteger(money);
}

void CPosingDisplay::Show(Label& label, int points) {
    // Points still flying with this label are handed over first, or the new number would overwrite
    // them.
    if (label.m_bFlies) Arrive(label);
    // Stored before the node is checked, so the points count even where the world has no label for
    // them.
    label.m_iPoints = points;
    auto* text = label.m_xNode.As<CVWorldNodeStringOverlay>();
    if (!text) return;
    text->SetText(qkSprintfWide(u"%u", uint32_t(points)));
    text->FadePosition(label.m_xHome.x, label.m_xHome.y);
    text->FadeAlpha(Opaque, {}, 0.25f);
}

void CPosingDisplay::Send(Label& label, const qmVector& heading) {
    label.m_bFlies = true;
    label.m_xHeading = heading;
    label.m_xTarget = GetPlace(m_xNodes.m_pxMoney);
    // Without a node nothing can fly, so the points are handed over right away.
    if (!label.m_xNode) Arrive(label);
}

void CPosingDisplay::SendPosePoints(int points) {
    Show(m_axLabels[Rows], points);
    Send(m_axLabels[Rows], {0, 1, 0});
}

void CPosingDisplay::ShowRowPoints(size_t row, int points) {
    ShowPoseRow(row, {});
    Show(m_axLabels[row], points);
}

// Also those of rows that weren't there: they bring nothing, and are heard.
void CPosingDisplay::SendRowPoints() {
    for (size_t row = 0; row < Rows; ++row) Send(m_axLabels[row], {0.707f, 0.707f, 0});
}

void CPosingDisplay::LandPoints() {
    for (Label& label : m_axLabels) {
        if (label.m_bFlies) Arrive(label);
    }
}

void CPosingDisplay::UpdatePointsLabel(Label& label, float seconds) {
    constexpr float Speed = 250, There = 30, Kept = 0.5f;  // of its heading, in each sixtieth of a second
    const qmVector place = GetPlace(label.m_xNode), way = label.m_xTarget - place;
    const float distance = qmVectorLength(way), part = std::pow(Kept, 60 * seconds);
    // This also keeps the division by the distance below away from zero. At sixty frames in a
    // second a step is about 4 units, well within the 30 that count as there.
    if (distance < There) return Arrive(label);
    label.m_xHeading = qmVectorNormalise(label.m_xHeading * (1 - part) + way * (part / distance));
    const qmVector next = place + label.m_xHeading * (Speed * seconds);
    label.m_xNode.As<CVWorldNodeOverlay>()->FadePosition(next.x, next.y);
}

void CPosingDisplay::Arrive(Label& label) {
    // Read before Drop sets them to zero. The label is already free when m_fnArrived is called, so
    // its points can't be handed over twice.
    const int points = label.m_iPoints;
    Drop(label);
    if (m_fnArrived) m_fnArrived(points);
}

void CPosingDisplay::Drop(Label& label) {
    label.m_iPoints = 0;
    label.m_bFlies = false;
    Fade(label.m_xNode, 0);
}
