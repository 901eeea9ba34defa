// What the player sees of a camera that takes photos: a frame over the picture, and how many times nearer it looks.
#pragma once

#include "Veltra/Records/NodeRef.h"

class CViewfinder {
public:
    void Configure(const ECNodeRef& frame, const ECNodeRef& label, int steps);
    void Show(bool on);

    void ZoomOn();  // zooms one step nearer; after the last step not at all
    void ZoomOut();
    int GetZoom() const { return m_iStep + 1; }
    bool CanZoom() const { return m_iSteps > 0; }

private:
    void ShowZoom() const;

    ECNodeRef m_xFrame, m_xLabel;
    int m_iSteps = 0, m_iStep = 0;
};
