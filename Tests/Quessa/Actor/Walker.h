// A small actor for tests: "motion" goes 60 units along z in a second and carries a body, which turns half round about
// y and holds an arm 10 units from itself.
#pragma once

#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Actor/Motion/MotionLayer.h"
#include "Quessa/Kernel/NameHash.h"
#include "Tests/Quessa/Maths/Near.h"

struct Walker {
    Walker() {
        AddNode("motion", -1, {});
        AddNode("body", 0, {0, 5, 0});
        AddNode("arm", 1, {10, 0, 0});
        m_xActor.m_axNodes[0].m_iSubtreeSize = 3;
        m_xActor.m_axNodes[1].m_iSubtreeSize = 2;
        m_xActor.m_axNodes[0].m_iFlags = qaPositionKeys;
        m_xActor.m_axNodes[0].m_xPositions = {{0, 60}, {{0, 0, 0}, {0, 0, 60}}};
        m_xActor.m_axNodes[1].m_xOrientations = {{0, 60}, {{}, qmQuatRotationY(qmPi * 0.999f)}};
    }

    void AddNode(const char* name, int parent, const qmVector& position) {
        qaActorNode& node = m_xActor.m_axNodes.emplace_back();
        node.m_iId = qkStringCRCNoCase(name);
        node.m_iParent = parent;
        node.m_xPositions = {{0}, {position}};
    }

    // In whole frames.
    void AddSegment(const char* name, int start, int end, const char* group = "") {
        qaAnimSegment& segment = m_xActor.m_axSegments.emplace_back();
        segment.m_iId = qkStringCRCNoCase(name);
        segment.m_iStart = start * qaFrameUnits;
        segment.m_iEnd = end * qaFrameUnits;
        segment.m_iGroup = qkStringCRCNoCase(group);
        segment.m_pxActor = &m_xActor;
        segment.m_bHasEvents = true;
    }
    const qaAnimSegment* Find(const char* name) const { return qaFindSegment(&m_xActor, name); }

    std::unique_ptr<qaActorInstance> Stand(qaAnimationKind kind = qaAnimationKind::Channels) const {
        return qaCreateActorInstance(m_xActor, kind, 8);
    }

    qaActorData m_xActor;
};
