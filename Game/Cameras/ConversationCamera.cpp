#include "Game/Cameras/ConversationCamera.h"

#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Random.h"

// A place for the camera, as the speaker sees it.
struct View {
    qmVector m_xEye, m_xSeen;
};
constexpr View Views[] = {{{0, 30, 200}, {0, 0, 0}}, {{100, -10, 150}, {20, 0, 10}}, {{-100, -10, 150}, {-20, 0, 10}},
                          {{30, 10, 90}, {0, 0, 0}},  {{20, 55, 105}, {0, -5, 0}}};

// The settings are made for a girl. Who is taller or smaller has his face where hers is.
CVTransform CConversationCamera::GetSpeaker() const {
    constexpr float Girl = 126;
    CVTransform place = GetTargetPlace();
    const CVWorldNode* speaker = GetTargetNode();
    bool hasFace = GetTarget().m_xOffset.y > 0 && !GetTarget().m_xPart;
    bool isKnown = speaker && hasFace && speaker->m_xBoundsMaximum.y > 0;
    if (isKnown) place.m_xPosition.y += speaker->m_xBoundsMaximum.y * speaker->m_pxWorldTransform->m_xScale.y - Girl;
    return place;
}

// The first two views are preferred. The others are used when something hides the speaker from these: one from his
// other side, one near him, and one from above.
void CConversationCamera::ChooseView() {
    size_t first = size_t(qkRandom()) % 2;
    for (size_t view : {first, 1 - first, size_t(2), size_t(3), size_t(4), first}) {
        m_iView = view;
        if (IsClear()) return;
    }
}

// Nor may a tree or a hedge hide him, which other cameras look through. People come and go.
bool CConversationCamera::IsClear() const {
    constexpr float Width = 12;
    auto* world = GetTargetNode() ? CGetGameWorld(*GetTargetNode()) : nullptr;
    if (!world) return true;
    CVTransform place = GetSpeaker();
    qcShape sphere{qcGeometryType::Sphere, qcSphere{{0, 0, 0}, Width}};
    return CShapeCast(*world, sphere, place.m_xPosition, qmQuatRotateVector(place.m_xRotation, Views[m_iView].m_xEye),
                      {.m_pxIgnored = GetTargetNode(), .m_iExcludedGroups = qcGroupMoving})
        .empty();
}

void CConversationCamera::OnSelected() {
    ChooseView();
    CStaticCamera::OnSelected();
}

void CConversationCamera::SetTarget(const CCameraTarget& target) {
    CStaticCamera::SetTarget(target);
    ChooseView();
    Settle();
}

void CConversationCamera::Follow(float) {
    CVTransform place = GetSpeaker();
    const View& view = Views[m_iView];
    SetView(place.m_xPosition + qmQuatRotateVector(place.m_xRotation, view.m_xEye),
            place.m_xPosition + qmQuatRotateVector(place.m_xRotation, view.m_xSeen));
}

void CConversationCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECConversationCamera>();
    if (!settings || !GetGameCamera()) return;
    Name part = settings->m_xTargetPart.m_iKey;
    GetGameCamera()->SetTarget({settings->m_pxTarget, part, {0, settings->m_fHeight, 0}});
}
