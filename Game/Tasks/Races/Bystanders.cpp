/*
 * Halts strolling people and animals for as long as one object lives, and moves those near the
 * course aside. The constructor clears their wander flag and keeps references; the destructor sets
 * the flag again for those that still exist.
 */
#include "Game/Tasks/Races/Bystanders.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "Game/Characters/People/NPC.h"
#include "Quessa/Maths/Geometry.h"

static float GetDistance(const std::vector<qmVector>& way, const CVWorldNode& node) {
    // Stays at the maximum for a way of fewer than two points, so nobody steps aside then.
    float least = std::numeric_limits<float>::max();
    for (size_t i = 1; i < way.size(); ++i) {
        const auto nearest = qmPointSegmentDistance(way[i - 1], way[i], node.m_pxWorldTransform->m_xPosition);
        least = std::min(least, nearest.m_fDistance);
    }
    return least;
}

CBystanders::CBystanders(CVMode_World& world, const std::vector<qmVector>& way) {
    constexpr float Room = 200;
    auto stop = [&](CVWorldNode& node) {
        auto& person = dynamic_cast<CNPC&>(node);
        // Tests and clears the flag at once. Whoever stood still before isn't listed, and so
        // doesn't start to stroll afterwards.
        if (!std::exchange(person.m_bWanders, false)) return;
        m_axStopped.push_back(person.GetRef());
        person.StopMotion();
        auto getDistance = [&](const CVWorldNode& place) { return GetDistance(way, place); };
        if (getDistance(person) < Room) person.StepAside(getDistance);
    };
    for (const ECInfo* kind : {&CECAnimTreeNPC::Info, &CECAnimalNPC::Info}) world.GetNodesOfClass(*kind).ForEach(stop);
}

CBystanders::~CBystanders() {
    for (const ECNodeRef& stopped : m_axStopped) {
        if (auto* person = stopped.As<CNPC>()) person->m_bWanders = true;
    }
}
