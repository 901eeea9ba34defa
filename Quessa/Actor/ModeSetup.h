// The pipe as one slot of an instance wants it, for as long as this lives.
#pragma once

#include <deque>

#include "Quessa/Actor/RenderMode.h"
#include "Quessa/Display/Pipe.h"
#include "Quessa/Display/RenderState.h"

class qaModeSetup {
public:
    qaModeSetup(const qaActorInstance& instance, int slot);
    ~qaModeSetup();
    qaModeSetup(const qaModeSetup&) = delete;
    qaModeSetup& operator=(const qaModeSetup&) = delete;

    bool Draws(const qaPrimitive& primitive) const;
    bool TakesTexture(int stage) const;
    void Draw(const qaPrimitive& primitive, const qaMesh& mesh, std::span<const qdVertex> vertices) const;

private:
    int m_iMode;
    const qaRenderModeParameters& m_xParameters;
    std::deque<qdStateChange> m_axStates;
    std::array<Console::Colour, 2> m_axAmbient, m_axMaterial;  // as they were
};

// What is mirrored shows as if the camera's own direction were its middle.
void qaResetEnvironmentMap();
