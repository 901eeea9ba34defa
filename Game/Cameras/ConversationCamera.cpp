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
constexpr View SideViews[] = {{{-125, 12, -85}, {0, 0, 10}}, {{125, 12, -85}, {0, 0, 10}},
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

float CConversationCamera::FindFaceHeight() const {
    const CVWorldNode* speaker = GetTargetNode();
    return speaker ? CFindFace(*speaker).y * speaker->m_pxWorldTransform->m_xScale.y : 0;
}

void CConversationCamera::ChooseView() {
    m_fFace = FindFaceHeight();
    const size_t first = m_eFrom == From::TwoPlaces ? size_t(qkRandom()) % 2 : 0;
    float most = -1;
    for (size_t i = 0; i < GetViews().size() && most < 1; ++i) {
        const size_t view = i < 2 ? (first + i) % 2 : i;
        constexpr float Near = 0.8f;
        const float part = GetClearPart(view) * (m_eFrom == From::Side || view < FirstNear ? 1 : Near);
        if (part > most) most = part, m_iView = view;
    }
}

// The part of the way from the face to the camera that nothing blocks: also no bush or lamp post, which would fade.
float CConversationCamera::GetClearPart(size_t view) const {
    constexpr float Width = 12, WidthOfPicture = 45, Beside = 0.9f, Blocked = 0.5f;
    auto* world = GetTargetNode() ? CGetGameWorld(*GetTargetNode()) : nullptr;
    if (!world) return 1;
    const qmVector face = GetSpeaker().m_xPosition, way = GetEye(view) - face;
    auto cast = [&](float width, float from) {
        qcShape sphere{qcGeometryType::Sphere, qcSphere{{0, 0, 0}, width}};
        std::vector<CHit> hits = CShapeCast(*world, sphere, face + way * from, way * (1 - from),
                                            {.m_pxIgnored = GetTargetNode(), .m_iExcludedGroups = qcGroupMoving});
        return hits.empty() ? 1 : hits[0].m_fFraction;
    };
    const float part = cast(Width, 0);
    if (part < 1) return part * Blocked;
    return cast(WidthOfPicture, 0.5f) < 1 ? Beside : 1;  // a post beside the face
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
    CVTransform place = GetSpeaker();
    SetView(GetEye(m_iView), place.m_xPosition + qmQuatRotateVector(place.m_xRotation, GetViews()[m_iView].m_xSeen));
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
