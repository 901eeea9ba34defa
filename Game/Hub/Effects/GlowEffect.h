// Rays that turn, grow and fade around a light. Those of the first layer hide and show parts of the second.
#pragma once

#include <vector>

#include "Game/Hub/Effects/EffectRecords.h"
#include "Quessa/Display/Primitive.h"
#include "Veltra/Effects/Effect.h"

class CGlowEffect : public CVWorldNodeEffect {
public:
    CGlowEffect();
    void Resolve() override;
    void Update() override;
    void Reset() override;
    bool UpdateBounds() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    struct Ray {
        float m_fAngle, m_fSpin, m_fSecondAngle;  // radians; the spin in a second
        bool m_bSecondColour;
        float m_fAge = 0, m_fScale = 1;
    };

    void OnEvent(CVEffectEvent event) override;
    void Spawn(int layer);
    void UpdateLayer(int layer, float turn);
    float GetSize() const;
    float GetFade(float seenSize) const;  // 0 to 1
    qColour GetColour(int layer, const Ray& ray, float fade) const;
    void DrawLayer(int layer, const qmVector (&corners)[4], float fade) const;

    std::vector<Ray> m_axLayers[2];  // oldest first
    float m_afSpinSides[2] = {1, 1};
    bool m_bSecondColour = false;  // of the next ray
    float m_fTurn = 0;             // radians
    qmVector m_xPlace;             // stays behind the node
    bool m_bFadesIn = false;
    float m_fFadeTime = 0;  // since it began to fade
};
