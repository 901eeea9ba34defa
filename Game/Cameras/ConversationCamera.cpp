#include "Game/Cameras/ConversationCamera.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "Game/Common/OverPicture.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Random.h"

// A place for the camera, as the speaker sees it.
struct CConversationCamera::View {
    qmVector m_xEye, m_xSeen;
};
// The first two take turns. The others are for speakers whom something hides from these: from the other side, over it,
// and from near by.
using View = CConversationCamera::View;
using From = CConversationCamera::From;
constexpr View Views[] = {{{0, 30, 200}, {0, -8, 0}},  {{100, -10, 150}, {20, 0, 10}}, {{-100, -10, 150}, {-20, 0, 10}},
                          {{100, 50, 150}, {0, 0, 0}}, {{-100, 50, 150}, {0, 0, 0}},   {{35, 22, 112}, {0, 16, 0}},
                          {{20, 60, 112}, {0, 12, 0}}};
constexpr size_t FirstNear = 5;

// The first shows both faces. In the others she looks at the animal, and it may be between her and the camera.
constexpr View SideViews[] = {{{-145, 12, -35}, {0, 0, 10}}, {{145, 12, -35}, {0, 0, 10}},
                              {{165, 20, 15}, {0, 0, 0}},    {{-165, 20, 15}, {0, 0, 0}},
                              {{110, 60, -110}, {0, 0, 0}},  {{-110, 60, -110}, {0, 0, 0}}};

std::span<const View> CConversationCamera::GetViews() const {
    return m_eFrom == From::Side ? std::span<const View>(SideViews) : Views;
}

// The settings are made for a girl. Who is taller or smaller has his face where hers is; animals have their own.
CVTransform CConversationCamera::GetSpeaker() const {
    constexpr float GirlsFace = 114, LowestFace = 60;
    CVTransform place = GetTargetPlace();
    const CVWorldNode* speaker = GetTargetNode();
    bool hasFace = GetTarget().m_xOffset.y > LowestFace && !GetTarget().m_xPart;
    if (speaker && hasFace) place.m_xPosition.y += m_fFace - GirlsFace;
    return place;
}

// Animals have their faces near the ground: the camera looks down on them, over tubs and hedges.
qmVector CConversationCamera::GetEye(size_t view) const {
    constexpr float Lowest = 75;
    CVTransform place = GetSpeaker();
    qmVector eye = place.m_xPosition + qmQuatRotateVector(place.m_xRotation, GetViews()[view].m_xEye);
    if (GetTargetNode()) eye.y = std::max(eye.y, GetTargetNode()->m_pxWorldTransform->m_xPosition.y + Lowest);
    return eye;
}

qmVector CConversationCamera::GetSeen(size_t view) const {
    const CVTransform place = GetSpeaker();
    return place.m_xPosition + qmQuatRotateVector(place.m_xRotation, GetViews()[view].m_xSeen);
}

float CConversationCamera::FindFaceHeight() const {
    const CVWorldNode* speaker = GetTargetNode();
    return speaker ? CFindFace(*speaker).y * speaker->m_pxWorldTransform->m_xScale.y : 0;
}

void CConversationCamera::ChooseView() {
    m_fFace = FindFaceHeight();
    const size_t first = m_eFrom == From::TwoPlaces ? size_t(qkRandom()) % 2 : 0;
    float least = 1e9f;
    for (size_t i = 0; i < GetViews().size() && least > 0; ++i) {
        const size_t view = i < 2 ? (first + i) % 2 : i;
        constexpr float Second = 0.05f, Near = 0.3f, OneFace = 0.3f;
        const bool isBest = i < (m_eFrom == From::Side ? 1 : 2);
        const float unlike = isBest ? 0 : m_eFrom == From::Side ? OneFace : view < FirstNear ? Second : Near;
        const float cost = GetFault(view) + unlike;
        if (cost < least) least = cost, m_iView = view;
    }
}

// Whether a lamp post or a tree would grow out of a head: what is beside it lies farther off.
static bool HasPostBehind(CGameMode_World& world, const qmVector& head, const qmVector& way, const qmVector& right) {
    constexpr float Width = 28, Beside = 75, Reach = 1200, Farther = 0.05f, OverHedges = 40;
    const qcShape sphere{qcGeometryType::Sphere, qcSphereData{{0, 0, 0}, Width}};
    const qmVector beyond = qmVectorNormalise({way.x, 0, way.z}) * Reach;
    auto getFree = [&](const qmVector& start) {
        const auto hits =
            CShapeCast(world, sphere, start + qmVector{0, OverHedges, 0}, beyond, {.m_iExcludedGroups = qcGroupMoving});
        return hits.empty() ? 1 : hits[0].m_fFraction;
    };
    return getFree(head) + Farther < std::min(getFree(head + right * Beside), getFree(head - right * Beside));
}

// How much stands before the speaker, how much fills the picture beside him, and whether a post grows out of his head.
// People don't count: they are left out of the picture.
float CConversationCamera::GetFault(size_t view) const {
    auto* world = GetTargetNode() ? CGetGameWorld(*GetTargetNode()) : nullptr;
    if (!world) return 0;
    const qmVector place = GetSpeaker().m_xPosition, eye = GetEye(view), way = place - eye;
    const float distance = qmVectorLength(way);
    CVTransform look;
    look.m_xPosition = eye;
    look.LookAt(GetSeen(view));
    const qmVector right = qmQuatAxisX(look.m_xRotation), up = qmQuatAxisY(look.m_xRotation),
                   ahead = qmQuatAxisZ(look.m_xRotation);
    auto isBlocked = [&](const qmVector& from, const qmVector& ray) {
        return !CRayCast(*world, from, ray, {.m_pxIgnored = GetTargetNode(), .m_iExcludedGroups = qcGroupMoving})
                    .empty();
    };

    constexpr float Heights[] = {-45, -25, -5, 10}, Sides[] = {-20, -7, 7, 20};
    constexpr float Columns[] = {-0.6f, -0.45f, -0.3f, -0.15f, 0.15f, 0.3f, 0.45f, 0.6f}, Rows[] = {-0.3f, 0, 0.3f},
                    Before = 0.75f;
    float hidden = 0, covered = 0;
    for (float height : Heights) {
        for (float side : Sides) {
            const qmVector from = place + right * side + qmVector{0, height, 0};
            hidden += isBlocked(from, eye - from);
        }
    }
    for (float column : Columns) {
        for (float row : Rows) {
            const qmVector toEye = (ahead + right * column + up * row) * (-Before * distance);
            covered += isBlocked(eye - toEye, toEye);
        }
    }
    constexpr float Body = 3, Edge = 1, Post = 0.4f;
    return Body * hidden / std::size(Heights) / std::size(Sides) +
           Edge * covered / std::size(Columns) / std::size(Rows) +
           (HasPostBehind(*world, place, way, right) ? Post : 0);
}

void CConversationCamera::OnSelected() {
    ChooseView();
    CStaticCamera::OnSelected();
}

void CConversationCamera::Show(const CCameraTarget& target, From from) {
    m_eFrom = from;
    CStaticCamera::SetTarget(target);
    ChooseView();
    Settle();
}

void CConversationCamera::Follow(float step) {
    constexpr float Calm = 0.5f;  // each nod would rock the picture
    m_fFace += (FindFaceHeight() - m_fFace) * std::min(step * Calm, 1.0f);
    SetView(GetEye(m_iView), GetSeen(m_iView));
}

void CConversationCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECConversationCamera>();
    if (!settings || !GetGameCamera()) return;
    Name part = settings->m_xTargetPart.m_iKey;
    GetGameCamera()->SetTarget({settings->m_pxTarget, part, {0, settings->m_fHeight, 0}});
}

constexpr Name GreetingCamera = "Greeting Camera";

// Null: the world has none.
static CConversationCamera* AimGreeting(CVWorldNode& somebody, const qmVector& middle, From from) {
    auto* node = dynamic_cast<CStaticCameraNode*>(somebody.GetWorld().FindNode(GreetingCamera));
    auto* camera = node ? dynamic_cast<CConversationCamera*>(node->GetGameCamera()) : nullptr;
    if (camera) camera->Show({somebody.GetRef(), {}, middle}, from);
    return camera;
}

static CConversationCamera* AimFromSide(CVWorldNode& animal, float ahead) {
    constexpr float Height = 45;
    return AimGreeting(animal, {0, Height, ahead}, From::Side);
}

CHeldCamera CShowFace(CVWorldNode& somebody, float height) {
    if (!AimGreeting(somebody, {0, height, 0}, From::Front)) return {};
    return {somebody.GetWorld(), GreetingCamera};
}

CHeldCamera CShowFromSide(CVWorldNode& animal, float ahead) {
    if (!AimFromSide(animal, ahead)) return {};
    return {animal.GetWorld(), GreetingCamera};
}

bool CIsBetterSideClear(CVWorldNode& animal, float ahead) {
    const CConversationCamera* camera = AimFromSide(animal, ahead);
    return camera && camera->IsFirstViewClear();
}
