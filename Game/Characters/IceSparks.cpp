/*
 * Clones two world effects for each skating foot, hangs the copies on the girl and runs the pair
 * that fits her speed; Update has nothing to switch until Begin has filled the list, and End
 * destroys the copies.
 */
#include "Game/Characters/IceSparks.h"

#include <utility>

#include "Veltra/Effects/Effect.h"
#include "Veltra/World/WorldMode.h"

void CIceSparks::Begin(CVWorldNodeAdvanced& girl) {
    for (bool isFast : {false, true}) {
        CVWorldNode* effect = girl.GetWorld().FindNode(isFast ? "Ice Skate Boost 01" : "Ice Skate Effect 01");
        for (Name foot : CFeet) {
            auto* copy = effect ? dynamic_cast<CVWorldNodeEffect*>(effect->Clone(*girl.GetSector(), &girl)) : nullptr;
            if (!copy) continue;
            copy->AttachTo(girl, foot, {.m_bScale = false});
            m_axEffects.push_back({copy->GetRef(), isFast});
        }
    }
}

void CIceSparks::Update(float speed) {
    constexpr float Moving = 0.01f, Fast = 0.9f;
    for (const Effect& effect : m_axEffects) {
        auto* node = effect.m_xNode.As<CVWorldNodeEffect>();
        // At 0.5 the slow pair runs, from 0.9 on the fast one, and below 0.01 neither.
        bool isSeen = speed >= Moving && (speed >= Fast) == effect.m_bFast;
        if (node && isSeen) node->Start();
        if (node && !isSeen) node->Stop();
    }
}

void CIceSparks::End() {
    for (const Effect& effect : std::exchange(m_axEffects, {})) {
        if (effect.m_xNode) effect.m_xNode->Destroy();
    }
}
