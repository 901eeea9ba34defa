#include "Game/Cameras/ConversationCamera.h"

#include "Quessa/Kernel/Random.h"

// As the one who talks sees it.
struct View {
    qmVector m_xEye, m_xSeen;
};
constexpr View Views[] = {{{0, 30, 200}, {0, 0, 0}}, {{100, -10, 150}, {20, 0, 10}}};

void CConversationCamera::ChooseView() {
    m_iView = size_t(qkRandom()) % std::size(Views);
}

void CConversationCamera::OnSelected() {
    ChooseView();
    CStaticCamera::OnSelected();
}

void CConversationCamera::SetTarget(const CCameraTarget& target) {
    ChooseView();
    CStaticCamera::SetTarget(target);
}

void CConversationCamera::Follow(float) {
    CVTransform place = GetTargetPlace();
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
