// How nodes stand in a world template. A class of nodes whose record is longer derives its own from one of these.
#pragma once

#include "Veltra/Core/Transform.h"
#include "Veltra/Records/ActionList.h"
#include "Veltra/Records/EntityClass.h"

// The defaults leave a node at the origin, unscaled and unrotated: 0, 0, 0, 1 is the quaternion of
// no rotation, with its real part last.
struct CVPlacementRecord {
    qmVector m_xPosition, m_xScale{1, 1, 1};
    float m_afRotation[4] = {0, 0, 0, 1};

    Ref<CVTransform> MakeTransform() const;
    void Fields(CVFieldList& list) { LIST(m_xPosition, m_xScale, m_afRotation); }
};

struct CVSplineRideRecord {
    Name m_iSpline;
    float m_fDistance = 0;

    void Fields(CVFieldList& list) { LIST(m_iSpline, m_fDistance); }
};

struct CVNodeRecord : CVRecord {
    enum Placement { None, Placed, OnSpline };

    // The words stand in the order of the enum above, so a new kind must take the same place in
    // both.
    ECChoice<"none, placed, on spline"> m_iPlacementKind = Placed;
    CVPlacementRecord m_xPlacement;
    CVSplineRideRecord m_xSplineRide;
    bool m_bFixedBounds = false;
    qmVector m_xBoundsMinimum, m_xBoundsMaximum;
    bool m_bEnabled = true, m_bVisible = true, m_bStatic = false, m_bRunsScript = false;
    uint32_t m_iFlags = 0;
    bool m_bTimerRuns = false;
    float m_fTimer = 0;
    int32_t m_iCounter = 0;
    bool m_bCrossesPortals = false;
    ECNodeRef m_pxTarget;
    bool m_bUpdatesInView = false, m_bUpdatesInShownRoom = false, m_bUpdatesInShownSector = false;
    bool m_bUpdatesInCurrentRoom = false, m_bUpdatesInCurrentSector = false, m_bUpdatesWhileLoaded = false;
    CVActionList m_xScript;

    void Fields(CVFieldList& list) override {
        // The kind goes first and by itself, because the two tests below need its value to know
        // which placement follows. With None neither is listed.
        LIST(m_iPlacementKind);
        if (m_iPlacementKind == Placed) LIST(m_xPlacement);
        if (m_iPlacementKind == OnSpline) LIST(m_xSplineRide);
        LIST(m_bFixedBounds, m_xBoundsMinimum, m_xBoundsMaximum, m_bEnabled, m_bVisible, m_bStatic, m_bRunsScript,
             m_iFlags, m_bTimerRuns, m_fTimer, m_iCounter, m_bCrossesPortals, m_pxTarget, m_bUpdatesInView,
             m_bUpdatesInShownRoom, m_bUpdatesInShownSector, m_bUpdatesInCurrentRoom, m_bUpdatesInCurrentSector,
             m_bUpdatesWhileLoaded, m_xScript);
    }
};

// Both names are plain text here; CVWorldNodeAdvanced::Load turns them into hashed names, and Link
// looks the node up.
struct CVAttachmentRecord {
    std::string m_sNode, m_sPart;
    bool m_bPosition = true, m_bRotation = true, m_bScale = true;
    // Without a value the node takes the other's place itself.
    std::optional<CVPlacementRecord> m_xOffset;

    void Fields(CVFieldList& list) { LIST(m_sNode, m_sPart, m_bPosition, m_bRotation, m_bScale, m_xOffset); }
};

struct CVAdvancedNodeRecord : CVNodeRecord {
    // One for each pass, in the order of the CVPass bits. An entry that is not switched on leaves
    // the node's own default.
    ECOverride<int8_t> m_aiPriorities[4];
    uint32_t m_iLightMask = ~0u, m_iViewMask = ~0u;
    // A plain distance, which Load squares for the node: 50 becomes 2500. If it is off, the node
    // keeps its default of 0 and has no limit.
    ECOverride<float> m_xFarDistance;
    ECClassRef m_xRenderStates;
    bool m_bDrawnInCurrentRoom = false;
    std::optional<CVAttachmentRecord> m_xAttachment;

    void Fields(CVFieldList& list) override {
        // The base's fields come first, so each longer record begins like the shorter one.
        CVNodeRecord::Fields(list);
        LIST(m_aiPriorities, m_iLightMask, m_iViewMask, m_xFarDistance, m_xRenderStates, m_bDrawnInCurrentRoom,
             m_xAttachment);
    }
};
