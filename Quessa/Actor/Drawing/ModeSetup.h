// The pipe as one slot of an instance wants it, for as long as this lives.
#pragma once

#include "Quessa/Actor/Drawing/ModeKind.h"

class qaModeSetup {
public:
    qaModeSetup(const qaActorInstance& instance, int slot);
    ~qaModeSetup();
    qaModeSetup(const qaModeSetup&) = delete;
    qaModeSetup& operator=(const qaModeSetup&) = delete;

    // Draws a pass of the mesh with these vertices in place of its own.
    void qaDrawMeshBatches(const qaMeshBlock& mesh, std::span<const qdVertex> vertices, qaPass pass) const;

private:
    void qaBeginRenderMode(const qaActorInstance& instance);
    void qaEndRenderMode();
    void BindMaterial(const qaMaterial& material, bool blends) const;
    void Draw(const qaMeshPrimitive& primitive, const qaMeshBlock& mesh, std::span<const qdVertex> vertices) const;

    const int m_iMode;
    const qaModeKind& m_xKind;
    const qaRenderModeParameters& m_xParameters;
    std::deque<qdStateChange> m_axStates;

    // As they were before, to be put back.
    std::array<Console::Colour, 2> m_axAmbient, m_axMaterial;
    qdTexCoordGen m_eGeneration;  // of the first stage: a caller may move the texture over the whole actor
};
