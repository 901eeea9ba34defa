// What can be seen from a room: the rooms beyond its portals, and beyond theirs.
#pragma once

#include <deque>
#include <vector>

#include "Quessa/Maths/Matrix.h"
#include "Veltra/View/ViewVolume.h"

class CVCamera;
class CVSector;
class CVWorldNodePortal;
class CVWorldNodeRoom;

// A look into a room, through the portals that lead there.
struct CVPortalView {
    CVWorldNodeRoom* m_pxRoom = nullptr;
    CVWorldNodePortal* m_pxPortal = nullptr;  // the last one; null: the camera is in the room
    int m_iWays = 1;  // through portals that lead there; when there is just one, it hides what lies beside it

    // The part of the screen (-1 to 1) in which the room is seen, and the distance at which it begins.
    float m_fLeft = -1, m_fRight = 1, m_fBottom = -1, m_fTop = 1, m_fNear = 0;

    // A portal may lead to somewhere else in the world. Then what is seen there is drawn before the camera.
    bool m_bTransferred = false;
    qmMatrix m_xThere, m_xBack;  // from the camera's place to the one that is seen, and back

    bool m_bLeadsElsewhere = false;  // the last portal joins two sectors, or two places of the world
    bool m_bEnds = false;            // nothing beyond that room is seen
};

class CVPortalWalk {
public:
    // Finds all rooms that are seen from this one, if there is one, and marks them as shown.
    void Begin(CVWorldNodeRoom* room, const CVCamera& camera, const CVViewVolume& volume);

    const std::deque<CVPortalView>& GetViews() const { return m_axViews; }  // good until the next walk
    const std::vector<CVSector*>& GetSectors() const { return m_apxSectors; }

private:
    void AddViews(CVWorldNodeRoom& room, CVPortalView view);
    void LookThrough(CVWorldNodePortal& portal, const CVWorldNodeRoom& room, const CVPortalView& view);
    bool ClipView(CVWorldNodePortal& portal, const CVWorldNodeRoom& room, CVPortalView& view) const;

    const CVViewVolume* m_pxVolume = nullptr;
    qmVector m_xEye, m_xDirection;
    float m_fFar = 0, m_fCosine = 0;  // of half the field of view
    std::deque<CVPortalView> m_axViews;
    std::vector<CVSector*> m_apxSectors;
};
