#include "Game/Common/SpeechBubble.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Game/Common/HelpOverlay.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/World/WorldMode.h"

// Where overlays lie, and how much of the screen each centimetre takes there. Who isn't before the lens is far out on
// his side.
static qmVector FindHead(const CVWorldNode& speaker) {
    const CVCameraContext* cameras = speaker.GetWorld().m_pxCameraContext.Get();
    const CVCamera* lens = cameras ? cameras->GetCamera() : nullptr;
    if (!lens) return {};
    constexpr float AboveFeet = 165, HalfWidth = 320, Nearest = 10;
    const CVTransform view = lens->GetView();
    const qmVector way = speaker.m_pxWorldTransform->m_xPosition + qmVector{0, AboveFeet, 0} - view.m_xPosition;
    const float depth = std::max(qmDot(way, qmQuatAxisZ(view.m_xRotation)), Nearest);
    const float scale = HalfWidth / (depth * std::tan(lens->m_xFieldOfView.GetTarget()[0] / 2 * qmPi / 180));
    return {qmDot(way, qmQuatAxisX(view.m_xRotation)) * scale, qmDot(way, qmQuatAxisY(view.m_xRotation)) * scale,
            scale};
}

CVWorldNodeOverlay* CSpeechBubble::Find(const char* name) const {
    return dynamic_cast<CVWorldNodeOverlay*>(m_xVoices.GetWorld().FindNode(name));
}

CVWorldNodeStringOverlay* CSpeechBubble::FindText() const {
    return dynamic_cast<CVWorldNodeStringOverlay*>(Find("Speech Bubble Text"));
}

void CSpeechBubble::Update(const CVWorldNode* speaker, bool isNew, bool isInCity) {
    CVWorldNodeOverlay *bubble = Find("Speech Bubble"), *tail = Find("Speech Bubble Tail");
    CVWorldNodeStringOverlay* text = FindText();
    if (!bubble || !tail || !text) return;
    constexpr float HalfGirl = 34, Arrow = 56, OutOfSight = 380;  // the first in centimetres
    const qmVector head = speaker ? FindHead(*speaker) : qmVector();
    const bool isShown = speaker && (!isInCity || std::abs(head.x) < OutOfSight);
    CSetAllVisible(bubble, isShown);
    isNew |= std::exchange(m_bHidden, !isShown);
    if (!isShown) return;

    const float middle = isInCity ? std::max(Arrow, HalfGirl * head.z) : -14;  // up to there it may reach
    const bool changesSides = isInCity && m_fSide * head.x < -middle;
    if (isNew || changesSides) m_fSide = head.x < 0 || !isInCity ? -1.0f : 1.0f;

    // How large the text is turns out when it is drawn, so the bubble is seen later than that.
    constexpr float MarginX = 30, MarginY = 22, OpensIn = 0.15f, Unseen = 1;  // with 0 it isn't drawn
    text->m_fWidth = isInCity ? 200 : 280;
    const CVTextLayout& layout = text->GetLayout();
    const bool opens = std::exchange(m_bUnseen, isNew || changesSides || layout.m_fWidth == 0) && !m_bUnseen;
    if (m_bUnseen) bubble->FadeAlpha(Unseen);
    if (opens) bubble->FadeAlpha(127, {}, OpensIn);
    bubble->m_fWidth = layout.m_fWidth + MarginX;
    bubble->m_fHeight = layout.m_fHeight + MarginY;

    // A face that fills the screen isn't covered either: then it stands at the bottom.
    constexpr float Large = 3, AtEdge = 304, Top = 215, BelowTask = 150, BelowPurse = 132, AboveHelp = -176,
                    Lowest = 40, Tail = 16;
    const float width = bubble->m_fWidth / 2, height = bubble->m_fHeight / 2;
    const bool isFaceLarge = !isInCity && head.z > Large && head.y - height < Top;
    const float highest = (!isInCity ? Top : m_fSide < 0 ? BelowTask : BelowPurse) - height;
    const float x = m_fSide * std::min(std::max(m_fSide * head.x, middle + width), AtEdge - width);
    const float y = isFaceLarge ? AboveHelp + height : std::min(std::max(head.y + Tail, Lowest) + height, highest);
    constexpr float EachSecond = 5;
    const float part = opens ? 1 : std::min(g_fFrameTime * EachSecond, 1.0f);
    m_fX += (x - m_fX) * part;
    m_fY += (y - m_fY) * part;
    bubble->FadePosition(m_fX, m_fY);

    constexpr float Corner = 26, OverEdge = 7;
    const float farthest = std::max(width - Corner, 0.0f);
    tail->FadePosition(std::clamp(head.x - m_fX, -farthest, farthest), -height - OverEdge);
    if (isFaceLarge) tail->SetVisible(false);
}
