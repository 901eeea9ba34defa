/*
 * Adds a face and blended turns to the person from CNPC. The face exists from OnMovementsLoaded to
 * OnMovementsGone. CNPC::UpdateFacing starts a turn and then waits while IsTurning sees its layer.
 */
#include "Game/Characters/People/AnimTreeNPC.h"

#include <algorithm>
#include <cmath>

#include "Veltra/Core/FrameTime.h"

void CAnimTreeNPC::OnMovementsLoaded() {
    if (auto* actor = dynamic_cast<CVNodeActorResource*>(m_pxMesh.Get())) m_xFace.emplace(*actor);
}

void CAnimTreeNPC::OnMovementsGone() {
    m_pxTurn = nullptr;
    m_xFace.reset();
}

void CAnimTreeNPC::Update() {
    CNPC::Update();
    if (m_xFace) m_xFace->Update(g_fFrameTime);
}

// ---- Turning where he stands

// There are movements for a quarter and for half a turn.
bool CAnimTreeNPC::StartTurn(float angle) {
    constexpr float Quarter = qmPi / 2, MostByQuarter = 2.0688f;
    const float size = std::abs(angle);
    const bool isHalf = size > MostByQuarter;
    const Name left = isHalf ? "seg_turn180left" : "seg_turnleft",
               right = isHalf ? "seg_turn180right" : "seg_turnright";
    auto* actor = dynamic_cast<CVNodeActorResource*>(m_pxMesh.Get());
    m_pxTurn =
        actor ? actor->PlayLayerAnimation(nullptr, angle > 0 ? left : right, {.m_iFlags = qaLayerOverlay}) : nullptr;
    if (!m_pxTurn) return false;
    auto end = [this](qaLayerMessage, auto&, auto&) {
        // Without this IsTurning would stay true and he would never leave the turn.
        m_pxTurn = nullptr;
        return false;
    };
    qaSetMotionLayerCallback(*m_pxTurn, end, qaLayerMessageBit(qaLayerMessage::Ended));
    // 45 degrees play the quarter turn at weight 0.5, and 135 degrees the half turn at 0.5 + 0.5 *
    // 0.5 = 0.75.
    const float weight =
        isHalf ? 0.5f + 0.5f * std::min((size - Quarter) / Quarter, 1.0f) : std::min(size / Quarter, 1.0f);
    qaSetMotionLayerWeight(*m_pxTurn, weight, 0);
    return true;
}

void CAnimTreeNPC::StopTurning() {
    // The pointer is cleared before the layer goes, so nothing finds it afterwards.
    if (m_pxTurn) qaRemoveMotionLayer(*m_pxMesh->GetInstance(), *std::exchange(m_pxTurn, nullptr));
}
