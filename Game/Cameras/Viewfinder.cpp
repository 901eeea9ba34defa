/*
 * Shows or hides frame and label together, and writes the label anew whenever the zoom step
 * changes.
 */
#include "Game/Cameras/Viewfinder.h"

#include "Game/Menus/Overlays.h"

void CViewfinder::Configure(const ECNodeRef& frame, const ECNodeRef& label, int steps) {
    m_xFrame = frame;
    m_xLabel = label;
    m_iSteps = steps;
    ZoomOut();
}

void CViewfinder::Show(bool on) {
    CShowTree(m_xFrame.Get(), on);
    CShowTree(m_xLabel.Get(), on);
    ShowZoom();
}

void CViewfinder::ZoomOn() {
    // With two steps it goes 1x, 2x, 3x and back to 1x; with none it stays at 1x.
    m_iStep = (m_iStep + 1) % (m_iSteps + 1);
    ShowZoom();
}

void CViewfinder::ZoomOut() {
    m_iStep = 0;
    ShowZoom();
}

void CViewfinder::ShowZoom() const {
    if (auto* label = m_xLabel.As<CVWorldNodeStringOverlay>()) label->SetText(qkSprintfWide(u"%dx", GetZoom()));
}
