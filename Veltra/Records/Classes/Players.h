// Settings of the engine's own players.
#pragma once

#include "Veltra/Records/ActionList.h"
#include "Veltra/Records/EntityClass.h"

// Holds the settings of two players and of a rolling ball, each as a record whose defaults stand
// until a template gives other values. Fields hands the members to the list in the order of their
// tokens, so that order must not change. Each class names a node class in its Info, by which the
// registry can find it for such a node.
struct CECDefaultVeltraPlayer1stPerson : CECEntityClass {
    static constexpr ECInfo Info{48, "DefaultVeltraPlayer1stPerson", "CVWorldNodePlayer1stPerson", 0x29aa1c82};

    float m_fTurnSpeed = 360;  // degrees in a second
    float m_fMoveSpeed = 100, m_fJumpSpeed = 500;
    CVActionList m_xLandActions, m_xJumpActions;
    ECNodeRef m_pxController;
    ECAmount<int32_t> m_iJumpChannel;

    void Fields(CVFieldList& list) override {
        LIST(m_fTurnSpeed, m_fMoveSpeed, m_fJumpSpeed, m_xLandActions, m_xJumpActions, m_pxController, m_iJumpChannel);
    }
};

struct CECDefaultVeltraPlayer3rdPerson : CECEntityClass {
    static constexpr ECInfo Info{24, "DefaultVeltraPlayer3rdPerson", "CVWorldNodePlayer3rdPerson", 0x3ef87664};

    ECTextRef m_xIdle{.m_iTable = {}}, m_xUnused{.m_iTable = {}};
    ECTextRef m_xWalk{.m_iTable = {}}, m_xRun{.m_iTable = {}};
    float m_fTurnRate = 0.5f, m_fMoveSpeed = 100;
    // As a byte this keeps the whole number that was walked, where a bool would keep only its
    // lowest bit.
    uint8_t m_bCameraRelative = 1;
    ECNodeRef m_pxController;

    void Fields(CVFieldList& list) override {
        LIST(m_xIdle, m_xUnused, m_xWalk, m_xRun, m_fTurnRate, m_fMoveSpeed, m_bCameraRelative, m_pxController);
    }
};

struct CECZeffRollerBall : CECEntityClass {
    static constexpr ECInfo Info{38, "ZeffRollerBall", "CVWorldNodeRollerBall", 0x02d39272};

    float m_fForce = 100;
    ECNodeRef m_pxController;

    void Fields(CVFieldList& list) override { LIST(m_fForce, m_pxController); }
};
