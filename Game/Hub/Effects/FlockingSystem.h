// Small animals that move together in a box, keep their distance from each other and flee from girls who come near.
#pragma once

#include <optional>
#include <vector>

#include "Game/Hub/Effects/FlockRecords.h"
#include "Veltra/Resources/AnimatedActorResource.h"
#include "Veltra/World/Nodes/RefPoint.h"
#include "Veltra/World/Nodes/Triggers.h"

// Where a flock lives, or rests.
struct CFlockBox {
    qmVector m_xCentre, m_xHalfSize;
    qmQuat m_xRotation;

    static std::optional<CFlockBox> Find(const CVWorldNode* trigger);  // nothing: it is no box

    qmVector ToWorld(const qmVector& point) const { return m_xCentre + qmQuatRotateVector(m_xRotation, point); }
    qmVector ToLocal(const qmVector& point) const {
        return qmQuatRotateVector(qmQuatConjugate(m_xRotation), point - m_xCentre);
    }
};

class CFlockingSystem : public CVWorldNodeRefPoint {
public:
    CFlockingSystem();
    void Prepare() override;
    void Unresolve() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

    void BuildFlock(CVWorldNode& group);
    void Scatter(const qmVector& place, float radius);

private:
    struct Kind {
        Ref<CVChannelActorResource> m_pxMoving, m_pxResting;  // the second may be missing
    };
    struct Animal {
        qmVector m_xPlace, m_xHeading;  // in the box
        size_t m_iKind;
        enum State { Flies, Rests, Flees } m_eState;
    };
    struct Flock {
        ECNodeRef m_xGroup;
        CFlockBox m_xBox;
        float m_fAlarmRadius;
        std::vector<Animal> m_axAnimals;
    };

    // Each kind begins its movements at another part, so that not all wings go up at once.
    void AddKind(const CECFlockingSystemDTHeader& row, float phase);
    bool IsNear(const Flock& flock) const;
    void Move(const Flock& flock, Animal& animal) const;
    qmVector Steer(const Flock& flock, const Animal& animal) const;

    std::vector<Kind> m_axKinds;
    std::vector<Flock> m_axFlocks;
};

// The box in which a flock of its system lives.
class CFlockingGroup : public CVWorldNodeTriggerBox {
public:
    void Resolve() override;
};
