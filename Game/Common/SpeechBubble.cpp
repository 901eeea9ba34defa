#include "Game/Common/SpeechBubble.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "Game/Common/HelpOverlay.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/OverPicture.h"
#include "Game/Common/Speech.h"
#include "Game/World/SimulationObject.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Resources/ActorResource.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/NodeAdvanced.h"
#include "Veltra/World/WorldMode.h"

// Also from the side, and somewhat from behind: who talks turns his head.
static bool ShowsFace(const CVWorldNode& figure) {
    constexpr float Profile = -0.6f;
    const CVCamera* lens = CVCamera::GetCurrent();
    const CVTransform& place = *figure.m_pxWorldTransform;
    if (!lens) return true;
    const qmVector way = lens->GetView().m_xPosition - place.m_xPosition;
    return qmDot(qmQuatNegAxisZ(place.m_xRotation), way) > Profile * std::hypot(way.x, way.z);
}

// Without the hair: the bubble may touch that.
static CVOverlayRectangle FindBareFace(const CVWorldNode& figure) {
    constexpr float Half = 15;
    return CFindOnScreen(figure, CFindFace(figure), Half, Half);
}

static float GetWidth(const CVOverlayRectangle& place) {
    return place.m_fRight - place.m_fLeft;
}

// All faces, and somewhat less the bodies below them, and the arrow over the played girl. Nobody far behind him seems
// to talk in his place.
std::vector<CSpeechBubble::Hidden> CSpeechBubble::ListFigures(const CVWorldNode& speaker) {
    constexpr float Face = 40, Body = 3, HalfWidth = 25, Hair = 130, Arrow = 190, FarBehind = 0.4f;
    std::vector<Hidden> figures{{FindBareFace(speaker), Face}};
    const float leastHead = FarBehind * GetWidth(CFindHead(speaker));
    auto isThere = [&](const CVWorldNode* figure) {
        return figure && &figure->GetWorld() == &speaker.GetWorld() && figure->Has(CVNodeVisible);
    };
    auto addBody = [&](const CVWorldNode& figure, float top) {
        figures.push_back({CFindOnScreen(figure, {0, top / 2, 0}, HalfWidth, top / 2), Body});
    };
    for (const CSpeaker* other : CSpeaker::GetAll()) {
        const auto* figure = dynamic_cast<const CVWorldNode*>(other);
        if (!isThere(figure)) continue;
        if (ShowsFace(*figure)) figures.push_back({FindBareFace(*figure), Face});
        const CVOverlayRectangle head = CFindHead(*figure);
        if (figure != &speaker && GetWidth(head) > leastHead) figures.push_back({head, 0, true});
        addBody(*figure, Hair);
    }
    const CVWorldNode* played = CHub::FindPlayedGirl();
    if (isThere(played)) addBody(*played, Arrow);
    std::erase_if(figures, [](const Hidden& figure) { return CGetSharedArea(figure.m_xPlace, CScreen) == 0; });
    return figures;
}

// ---- The bubble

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
    const CVOverlayRectangle face = FindBareFace(speaker),
                             girl = CFindOnScreen(*played, {0, Chest, 0}, HalfWidth, HalfHeight);
    return getDistance(*played) < getDistance(speaker) &&
           CGetSharedArea(face, girl) > Mostly * CGetSharedArea(face, face);
}

// Not beside the picture, nor so close to the camera that he has faded.
static bool IsSeen(const CVWorldNode& speaker) {
    constexpr float Faint = 0.5f;
    const auto* body = dynamic_cast<const CVWorldNodeAdvanced*>(&speaker);
    const CVActorResource* actor = body ? body->GetActor() : nullptr;
    return CGetSharedArea(CFindHead(speaker), CScreen) > 0 && (!actor || actor->m_fOpacity > Faint);
}

// Beside her on her way nobody stays long enough to be read, and who is hidden or elsewhere has no bubble.
bool CSpeechBubble::GivesWay(const CVWorldNode& speaker) {
    constexpr float Walking = 60;
    const CVWorldNode* played = CHub::FindPlayedGirl();
    const auto* girl = dynamic_cast<const CSimulationObject*>(played);
    const qmVector way = girl && girl->GetBody() ? girl->GetBody()->m_xVelocity : qmVector{0, 0, 0};
    return CLock::IsLocked(CLocked::People) || std::hypot(way.x, way.z) > Walking || !IsSeen(speaker) ||
           IsBehindHer(speaker);
}

// ---- Beside who is seen

static qmVector GetMiddle(const CVOverlayRectangle& place) {
    return {(place.m_fLeft + place.m_fRight) / 2, (place.m_fTop + place.m_fBottom) / 2, 0};
}

static qmVector KeepWithin(const CVOverlayRectangle& room, const qmVector& middle, float halfWidth, float halfHeight) {
    return {std::clamp(middle.x, room.m_fLeft + halfWidth, room.m_fRight - halfWidth),
            std::clamp(middle.y, room.m_fBottom + halfHeight, room.m_fTop - halfHeight), 0};
}

// ---- Each frame

void CSpeechBubble::Update(const CVWorldNode* speaker, bool isNew, bool isInCity) {
    CVWorldNodeOverlay* bubble = Find("Speech Bubble");
    CVWorldNodeStringOverlay* text = FindText();
    if (!bubble || !text) return;
    const qmVector face = speaker ? CFindFace(*speaker) : qmVector();
    constexpr float Calm = 0.5f;  // it doesn't follow each nod
    m_xFace = isNew ? face : qmVectorLerp(m_xFace, face, std::min(Calm * g_fFrameTime, 1.0f));
    const bool isAsked = CGetHidden(COver::Photo, CScreen) > 0;  // then she looks for the answer
    const bool isShown = speaker && !isAsked && (!isInCity || IsSeen(*speaker));
    CSetAllVisible(bubble, isShown);
    isNew |= std::exchange(m_bHidden, !isShown);
    if (!isShown) return;

    // How large the text is turns out when it is drawn, so the bubble is seen later than that.
    constexpr float MarginX = 30, MarginY = 22, OpensIn = 0.15f, Unseen = 1;  // with 0 it isn't drawn
    constexpr float Slim = 170, Broad = 280;
    constexpr size_t Long = 45;  // letters
    text->m_fWidth = isInCity && text->GetText().size() <= Long ? Slim : Broad;
    const CVTextLayout& layout = text->GetLayout();
    const bool opens = std::exchange(m_bUnseen, isNew || layout.m_fWidth == 0) && !m_bUnseen;
    if (m_bUnseen) return bubble->FadeAlpha(Unseen);
    bubble->m_fWidth = layout.m_fWidth + MarginX;
    bubble->m_fHeight = layout.m_fHeight + MarginY;
    constexpr float HalfHead = 27, UpToHair = 20;
    const float upToHat = std::max(UpToHair, speaker->m_xBoundsMaximum.y - m_xFace.y);
    const CVOverlayRectangle head = CFindOnScreen(*speaker, m_xFace, HalfHead, upToHat);
    if (opens && std::exchange(m_pxSpeaker, speaker) != speaker) m_xAside.reset();
    if (!Place(*bubble, head, ListFigures(*speaker), isInCity) && !opens) return;
    bubble->FadeAlpha(Unseen);
    bubble->FadeAlpha(127, {}, OpensIn);
}

// Near his head, where it hides least. There it stays, and so does what he says next, until another place is clearly
// better. The answer is whether it is elsewhere now.
bool CSpeechBubble::Place(CVWorldNodeOverlay& bubble, const CVOverlayRectangle& head, std::vector<Hidden> figures,
                          bool isInCity) {
    constexpr CVOverlayRectangle City{-304, 304, 166, -176}, Shop{-304, 14, 215, -176};  // what signs and cards leave
    constexpr float Hat = 6, Step = 16, Change = 9000, Better = 0.6f;
    const CVOverlayRectangle& room = isInCity ? City : Shop;
    const float halfWidth = bubble.m_fWidth / 2, halfHeight = bubble.m_fHeight / 2;
    const qmVector speaks = GetMiddle(head);
    figures.push_back({head, Hat});
    auto getCost = [&](const qmVector& middle) {
        return GetCost({middle.x - halfWidth, middle.x + halfWidth, middle.y + halfHeight, middle.y - halfHeight}, head,
                       figures);
    };
    qmVector best = KeepWithin(room, speaks + m_xAside.value_or(qmVector()), halfWidth, halfHeight);
    float least = m_xAside ? getCost(best) * Better - Change : getCost(best);
    bool isElsewhere = false;
    for (float x = room.m_fLeft + halfWidth; x <= room.m_fRight - halfWidth; x += Step) {
        for (float y = room.m_fTop - halfHeight; y >= room.m_fBottom + halfHeight; y -= Step) {
            const float cost = getCost({x, y, 0});
            if (cost < least) best = {x, y, 0}, least = cost, isElsewhere = true;
        }
    }
    m_xAside = best - speaks;
    m_xPlace = best;
    bubble.FadePosition(m_xPlace.x, m_xPlace.y);
    PointTo(speaks, halfWidth, halfHeight);
    return isElsewhere;
}

static float GetGap(const CVOverlayRectangle& a, const CVOverlayRectangle& b) {
    return std::hypot(std::max({a.m_fLeft - b.m_fRight, b.m_fLeft - a.m_fRight, 0.0f}),
                      std::max({a.m_fBottom - b.m_fTop, b.m_fBottom - a.m_fTop, 0.0f}));
}

float CSpeechBubble::GetCost(const CVOverlayRectangle& place, const CVOverlayRectangle& head,
                             const std::vector<Hidden>& figures) {
    constexpr float Thing = 30, Away = 25, Tail = 16, LikeShoes = 2500;  // below his chin they seem to talk
    constexpr float LikeOthers = 30000;                                  // nearer to another head, that one does
    const bool isSeen = CGetSharedArea(head, CScreen) > 0;               // else any place does that hides nothing
    const float gap = isSeen ? GetGap(place, head) : Tail;
    float cost = Thing * CGetHidden(COver::Remark, place) + Away * std::abs(gap - Tail);
    if (place.m_fTop < head.m_fBottom) cost += LikeShoes;
    for (const Hidden& figure : figures) {
        cost += figure.m_fWeight * CGetSharedArea(place, figure.m_xPlace);
        if (figure.m_bOther && GetGap(place, figure.m_xPlace) <= gap) cost += LikeOthers;
    }
    return cost;
}

// From the edge that is nearest to him.
void CSpeechBubble::PointTo(const qmVector& head, float halfWidth, float halfHeight) {
    CVWorldNodeOverlay* tail = Find("Speech Bubble Tail");
    if (!tail) return;
    constexpr float Corner = 26, OverEdge = 7;
    const qmVector way = head - m_xPlace;
    const bool isBeside = std::abs(way.x) - halfWidth > std::abs(way.y) - halfHeight;
    auto alongEdge = [](float way, float half) {
        const float farthest = std::max(half - Corner, 0.0f);
        return std::clamp(way, -farthest, farthest);
    };
    if (isBeside) {
        tail->FadePosition(std::copysign(halfWidth + OverEdge, way.x), alongEdge(way.y, halfHeight));
        tail->FadeRotation(std::copysign(90.0f, -way.x));
    } else {
        tail->FadePosition(alongEdge(way.x, halfWidth), std::copysign(halfHeight + OverEdge, way.y));
        tail->FadeRotation(way.y > 0 ? 180 : 0);
    }
}
