/*
 * Draws a set cell by cell in the normal mode, and leaves out cells that are empty or out of view.
 */
#include "Quessa/Actor/SetGrid.h"

#include "Quessa/Actor/Drawing/ModeSetup.h"
#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Actor/Motion/MotionLayer.h"
#include "Quessa/Display/Camera.h"

void qaDrawSetGrid(const qaSetGrid& set, qaPass pass) {
    static const qaActorInstance s_xPlain;  // whose first slot has the normal mode
    qaModeSetup mode(s_xPlain, 0);
    for (const qaSetCell& cell : set.m_axCells) {
        if (cell.m_axVertices.empty()) continue;
        // The boxes are in the set's own space, so the object matrix goes into the test.
        auto seen = qdTestVisibility(qdGetView().m_xObjectMatrix, cell.m_xMinimum, cell.m_xMaximum);
        if (seen != qdVisibility::Outside) mode.qaDrawMeshBatches(cell, cell.m_axVertices, pass);
    }
}
