/*
 * Draws one of two views by chance whenever the camera is selected or gets a target, and keeps it
 * until the next such call. UpdatePosition turns that view's offsets with the speaker.
 */
#include "Game/Cameras/ConversationCamera.h"

#include "Quessa/Kernel/Random.h"

// As the speaker sees them.
struct CSpeakerView {
    qmVector m_xEye, m_xSeen;
};
static constexpr CSpeakerView SpeakerViews[] = {{{0, 30, 200}, {0, 0, 0}}, {{100, -10, 150}, {20, 0, 10}}};

static size_t DrawView() {
    // The remainder keeps the index within the table: 200 shifted by 6 gives 3, and 3 % 2 picks
    // view 1.
    return size_t(qkRandom() >> 6) % std::size(SpeakerViews);
}

void CConversationCamera::OnSelected() {
    m_iView = DrawView();
    CStaticCamera::OnSelected();
}

void CConversationCamera::SetTarget(const CCameraTarget& target) {
    m_iView = DrawView();
    CStaticCamera::SetTarget(target);
}

void CConversationCamera::UpdatePosition(float) {
    const CVTransform speaker = GetTargetPosition();
    auto find = [&](const qmVector& offset) {
        return speaker.m_xPosition + qmQuatRotateVector(speaker.m_xRotation, offset);
    };
    // For an unturned speaker at (10, 0, 0), view 1 looks from (110, -10, 150) to (30, 0, 10).
    SetView(find(SpeakerViews[m_iView].m_xEye), find(SpeakerViews[m_iView].m_xSeen));
}

void CConversationCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECConversationCamera>();
    if (!settings) return;
    GetGameCamera()->SetTarget({settings->m_pxTarget, settings->m_xTargetPart.m_iKey, {0, settings->m_fHeight, 0}});
}
