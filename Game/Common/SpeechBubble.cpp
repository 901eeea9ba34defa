/*
 * Shows what somebody says in a bubble near his head. Each frame Update follows his face, decides
 * whether the bubble can be seen and fits it to its text; Place then finds its position with the
 * help of CBubbleRoom, and PointTo turns the tail to him. GivesWay uses what the last Place found
 * out, so its answer about crowding is from the latest update.
 */
#include "Game/Common/SpeechBubble.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Game/Common/BubbleRoom.h"
#include "Game/Common/HelpOverlay.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/OverPicture.h"
#include "Game/World/SimulationObject.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Resources/ActorResource.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/NodeAdvanced.h"
#include "Veltra/World/WorldMode.h"

CVWorldNodeOverlay* CSpeechBubble::Find(const char* name) const {
    return dynamic_cast<CVWorldNodeOverlay*>(m_xVoices.GetWorld().FindNode(name));
}

CVWorldNodeStringOverlay* CSpeechBubble::FindText() const {
    return dynamic_cast<CVWorldNodeStringOverlay*>(Find("Speech Bubble Text"));
}

static bool IsBehindHer(const CVWorldNode& speaker) {
    constexpr float Chest = 85, HalfWidth = 18, HalfHeight = 45, Mostly = 0.6f;
    const CVWorldNode* played = CHub::FindPlayedGirl();
    const CVCamera* lens = CVCamera::GetCurrent();
    if (!played || played == &speaker || !lens) return false;
    auto getDistance = [&](const CVWorldNode& figure) {
        return qmDistance(figure.m_pxWorldTransform->m_xPosition, lens->GetView().m_xPosition);
    };
    const CVOverlayRectangle face = CFindBareFace(speaker),
                             girl = CFindOnScreen(*played, {0, Chest, 0}, HalfWidth, HalfHeight);
    // She has to be nearer to the camera than the speaker and cover more than 0.6 of his face. The
    // area that the face shares with itself is simply its whole area.
    return getDistance(*played) < getDistance(speaker) &&
           CGetSharedArea(face, girl) > Mostly * CGetSharedArea(face, face);
}

// Not beside the picture, nor so close to the camera that he has faded.
static bool IsSeen(const CVWorldNode& speaker) {
    constexpr float Faint = 0.5f;
    const auto* body = dynamic_cast<const CVWorldNodeAdvanced*>(&speaker);
    const CVActorResource* actor = body ? body->GetActor() : nullptr;
    // Somebody without an actor has no opacity to check and counts as fully visible.
    return CGetSharedArea(CFindHead(speaker), CScreen) > 0 && (!actor || actor->m_fOpacity > Faint);
}

// Beside her on her way nobody stays long enough to be read, and who is hidden or elsewhere has no bubble.
bool CSpeechBubble::GivesWay(const CVWorldNode& speaker) const {
    constexpr float Walking = 60;
    const CVWorldNode* played = CHub::FindPlayedGirl();
    const auto* girl = dynamic_cast<const CSimulationObject*>(played);
    // Without a body she counts as standing still. Height is left out below, so only movement over
    // the ground is walking.
    const qmVector way = girl && girl->GetBody() ? girl->GetBody()->m_xVelocity : qmVector{0, 0, 0};
    return m_bSeemsAnothers || CLock::IsLocked(CLocked::People) || std::hypot(way.x, way.z) > Walking ||
           !IsSeen(speaker) || IsBehindHer(speaker);
}

// ---- Each frame

void CSpeechBubble::Update(const CVWorldNode* speaker, bool isNew, bool isInCity) {
    CVWorldNodeOverlay* bubble = Find("Speech Bubble");
    CVWorldNodeStringOverlay* text = FindText();
    if (!bubble || !text) return;
    const qmVector face = speaker ? CFindFace(*speaker) : qmVector();
    constexpr float Calm = 0.5f;  // it doesn't follow each nod
    // In a frame of 1/60 second this goes 1/120 of the way that is left. The limit of 1 keeps a
    // very long frame from overshooting the face.
    m_xFace = isNew ? face : qmVectorLerp(m_xFace, face, std::min(Calm * g_fFrameTime, 1.0f));
    const bool isAsked = CGetHidden(COver::Photo, CScreen) > 0;  // then she looks for the answer
    const bool isShown = speaker && !isAsked && (!isInCity || IsSeen(*speaker));
    CNodeSetVisibleRecursive(bubble, isShown);
    // Only Place sets this again, so a hidden bubble doesn't keep an old answer that would make
    // GivesWay true.
    m_bSeemsAnothers = false;
    // Coming back after being hidden counts as new, so that the text is measured and the bubble
    // opens once more.
    isNew |= std::exchange(m_bHidden, !isShown);
    if (!isShown) return;

    // How large the text is turns out when it is drawn, so the bubble is seen later than that.
    constexpr float MarginX = 30, MarginY = 22, OpensIn = 0.15f, Unseen = 1;  // with 0 it isn't drawn
    constexpr float Slim = 170, Broad = 280;
    constexpr size_t Long = 45;  // letters
    // In the city 45 letters still get the slim width of 170, and 46 get 280.
    text->m_fWidth = isInCity && text->GetText().size() <= Long ? Slim : Broad;
    const CVTextLayout& layout = text->GetLayout();
    // True in just one frame: the bubble was unseen until now, and its text is neither new nor
    // without a measured width. The exchange has to be evaluated first, since the second half
    // reads the new value.
    const bool opens = std::exchange(m_bUnseen, isNew || layout.m_fWidth == 0) && !m_bUnseen;
    if (m_bUnseen) return bubble->FadeAlpha(Unseen);
    bubble->m_fWidth = layout.m_fWidth + MarginX;
    bubble->m_fHeight = layout.m_fHeight + MarginY;
    constexpr float HalfHead = 27, UpToHair = 20;
    const float upToHat = std::max(UpToHair, speaker->m_xBoundsMaximum.y - m_xFace.y);
    const CVOverlayRectangle head = CFindOnScreen(*speaker, m_xFace, HalfHead, upToHat);
    // Where the bubble stood beside one speaker says nothing about another. The same speaker's
    // next text keeps the offset. The speaker is only exchanged when the bubble opens.
    if (opens && std::exchange(m_pxSpeaker, speaker) != speaker) m_xAside.reset();
    // Place must run in every visible frame, so it stands first. The fade below is for a bubble
    // that opens or has just changed its place; otherwise it only moves along.
    if (!Place(*bubble, {*speaker, head, isInCity}) && !opens) return;
    bubble->FadeAlpha(Unseen);
    bubble->FadeAlpha(127, {}, OpensIn);
}

// There it stays, and so does what he says next, until another place is clearly better. The answer is whether it is
// elsewhere now.
bool CSpeechBubble::Place(CVWorldNodeOverlay& bubble, const CBubbleRoom& room) {
    const float halfWidth = bubble.m_fWidth / 2, halfHeight = bubble.m_fHeight / 2;
    const qmVector speaks = room.GetSpeaker();
    // The last offset is applied to where he is now. Without one the search starts from his head.
    const qmVector same = room.KeepWithin(speaks + m_xAside.value_or(qmVector()), halfWidth, halfHeight);
    const std::optional<qmVector> better = room.FindBetter(same, m_xAside.has_value(), halfWidth, halfHeight);
    m_xPlace = better.value_or(same);
    // Kept relative to him and taken after the limits were applied, so that the next frame starts
    // from where the bubble really is.
    m_xAside = m_xPlace - speaks;
    m_bSeemsAnothers = room.SeemsAnothers(
        {m_xPlace.x - halfWidth, m_xPlace.x + halfWidth, m_xPlace.y + halfHeight, m_xPlace.y - halfHeight});
    bubble.FadePosition(m_xPlace.x, m_xPlace.y);
    PointTo(speaks, halfWidth, halfHeight);
    return better.has_value();
}

// From the edge that is nearest to him.
void CSpeechBubble::PointTo(const qmVector& head, float halfWidth, float halfHeight) {
    CVWorldNodeOverlay* tail = Find("Speech Bubble Tail");
    if (!tail) return;
    constexpr float Corner = 26, OverEdge = 7;
    const qmVector way = head - m_xPlace;
    // Compares how far the head is beyond each pair of edges. With half sizes of 100 and 40, a
    // head 130 to the side and 60 up is 30 and 20 beyond them, so the tail goes to the side.
    const bool isBeside = std::abs(way.x) - halfWidth > std::abs(way.y) - halfHeight;
    auto alongEdge = [](float way, float half) {
        // The tail keeps 26 away from the corners. On an edge whose half is shorter than that, the
        // range becomes 0 and the tail sits in the middle, while the bounds for clamp stay in
        // order.
        const float farthest = std::max(half - Corner, 0.0f);
        return std::clamp(way, -farthest, farthest);
    };
    if (isBeside) {
        // Both the tail's position and the way to the head are measured from the middle of the
        // bubble.
        tail->FadePosition(std::copysign(halfWidth + OverEdge, way.x), alongEdge(way.y, halfHeight));
        tail->FadeRotation(std::copysign(90.0f, -way.x));
    } else {
        tail->FadePosition(alongEdge(way.x, halfWidth), std::copysign(halfHeight + OverEdge, way.y));
        // Unturned, the tail points down to a head below. One above needs 180 degrees, one on the
        // right -90 and one on the left 90.
        tail->FadeRotation(way.y > 0 ? 180 : 0);
    }
}
