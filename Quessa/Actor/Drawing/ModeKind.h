// The render modes from within: what each takes of a mesh, and how it begins.
#pragma once

#include <deque>

#include "Quessa/Actor/Drawing/RenderMode.h"
#include "Quessa/Display/Pipe.h"
#include "Quessa/Display/RenderState.h"

// What the beginning of a mode works on. The pipe's stages, shade and registers are put back behind it.
struct qaModeSlot {
    const qaActorInstance& m_xInstance;
    const qaRenderModeParameters& m_xParameters;
    std::deque<qdStateChange>& m_axStates;  // until the end of the mode

    void SetState(qdRenderState state, int value) const { m_axStates.emplace_back(state, value, 0, true); }
    // So that the mesh cannot put its own texture there.
    void CloseStage(int stage) const { m_axStates.emplace_back(QRENDERSTATE_TEXTURESTAGE, stage, 0); }
};

struct qaModeKind {
    int m_iTextures;  // of the mesh's own
    void (*m_fnBegin)(const qaModeSlot&) = nullptr;
    bool m_bLeavesOutSkippable = false;
};

// An unknown number gives the normal mode.
const qaModeKind& qaGetModeKind(int mode);

void qaSetCombinerRegister(const qColour& colour);
