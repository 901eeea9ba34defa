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

// How far it may reach towards the middle of the screen: up to the girl and the arrow over her, or the card of a shop.
static float GetInnerEdge(const qmVector& head, bool isInCity) {
    constexpr float HalfGirl = 34, Arrow = 56, Card = -14;  // the first in centimetres
    return isInCity ? std::max(Arrow, HalfGirl * head.z) : Card;
}

void CSpeechBubble::Update(const CVWorldNode* speaker, bool isNew, bool isInCity) {
    CVWorldNodeOverlay* bubble = Find("Speech Bubble");
    CVWorldNodeStringOverlay* text = FindText();
    if (!bubble || !text) return;
    constexpr float OutOfSight = 380;
    const qmVector head = speaker ? FindHead(*speaker) : qmVector();
    const bool isShown = speaker && (!isInCity || std::abs(head.x) < OutOfSight);
    CSetAllVisible(bubble, isShown);
    isNew |= std::exchange(m_bHidden, !isShown) || (isInCity && m_fSide * head.x < -GetInnerEdge(head, isInCity));
    if (!isShown) return;
    if (isNew) m_fSide = head.x < 0 || !isInCity ? -1.0f : 1.0f;

    // How large the text is turns out when it is drawn, so the bubble is seen later than that.
    constexpr float MarginX = 30, MarginY = 22, OpensIn = 0.15f, Unseen = 1;  // with 0 it isn't drawn
    text->m_fWidth = isInCity ? 200 : 280;
    const CVTextLayout& layout = text->GetLayout();
    const bool opens = std::exchange(m_bUnseen, isNew || layout.m_fWidth == 0) && !m_bUnseen;
    if (m_bUnseen) bubble->FadeAlpha(Unseen);
    if (opens) bubble->FadeAlpha(127, {}, OpensIn);
    bubble->m_fWidth = layout.m_fWidth + MarginX;
    bubble->m_fHeight = layout.m_fHeight + MarginY;
    Place(*bubble, head, isInCity, opens);
}

void CSpeechBubble::Place(CVWorldNodeOverlay& bubble, const qmVector& head, bool isInCity, bool atOnce) {
    constexpr float AtEdge = 304, Top = 215, BelowSigns = 122, BelowHeadline = 86, Lowest = 40, Tail = 16;
    const float width = bubble.m_fWidth / 2, height = bubble.m_fHeight / 2;
    const auto* help = CContextHelpOverlay::Find();
    const bool isBelowHeadline = help && help->IsHeadlineShown();
    const float highest = (!isInCity ? Top : isBelowHeadline ? BelowHeadline : BelowSigns) - height;
    const float x =
        m_fSide * std::min(std::max(m_fSide * head.x, GetInnerEdge(head, isInCity) + width), AtEdge - width);
    float y = std::min(std::max(head.y + Tail, Lowest) + height, highest);

    // Where there is no room above a face, or no more, it stands at his feet; in shops at the bottom.
    constexpr float Hair = 12, Chin = 45, HalfFace = 14, Tall = 165, AboveHelp = -176;  // the first in centimetres
    const bool hidesFace = y - height < head.y - Hair * head.z && head.y - Chin * head.z < Top &&
                           std::abs(head.x - x) < width + HalfFace * head.z;
    m_bAtFeet = hidesFace || (m_bAtFeet && !atOnce);
    const float feet = isInCity ? head.y - Tall * head.z - Tail - height : AboveHelp;
    if (m_bAtFeet) y = std::max(feet, AboveHelp + height);

    constexpr float EachSecond = 5;
    m_xPlace = qmVectorLerp(m_xPlace, {x, y, 0}, atOnce ? 1 : std::min(g_fFrameTime * EachSecond, 1.0f));
    bubble.FadePosition(m_xPlace.x, m_xPlace.y);

    CVWorldNodeOverlay* tail = Find("Speech Bubble Tail");
    if (!tail) return;
    constexpr float Corner = 26, OverEdge = 7;
    const float farthest = std::max(width - Corner, 0.0f);
    tail->FadePosition(std::clamp(head.x - m_xPlace.x, -farthest, farthest),
                       m_bAtFeet ? height + OverEdge : -height - OverEdge);
    tail->FadeRotation(m_bAtFeet ? 180 : 0);
    if (m_bAtFeet && !isInCity) tail->SetVisible(false);
}
