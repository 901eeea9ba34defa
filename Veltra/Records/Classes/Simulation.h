// What a simulated node is in the physics: a body of some shape, a system of bodies that its actor drives, or water.
#pragma once

#include "Veltra/Records/EntityClass.h"

// Describes the physics of a node as records that grow by inheritance: a common item, then a body
// or a system, then a shape. The Fields of a derived class calls that of its parent first, so
// m_bDetached comes before all else and the members of a shape come last. The shapes are templates
// over their parent, which lets bodies and water share them. A class that adds no members still
// needs an Info of its own, or Classes::Info would find the parent's and the registry would drop
// it as a second entry of that name.
struct CECSimItem : CECEntityClass {
    static constexpr ECInfo Info{6, "SimItem", "", 0xbc1a28d9};

    uint8_t m_bDetached = 0;  // in no simulation until it is attached

    void Fields(CVFieldList& list) override { LIST(m_bDetached); }
};

// ---- Shapes, which bodies and water have alike

template <class Item>
struct ECSphereShape : Item {
    float m_fRadius = 50;

    void Fields(CVFieldList& list) override {
        // The call names Item, so it is not virtual; a plain call of Fields would come back here
        // without end.
        Item::Fields(list);
        LIST(m_fRadius);
    }
};

template <class Item>
struct ECPlaneShape : Item {
    // An array counts as three Float kinds in the schema. A qmVector would walk the same three
    // numbers, but count as one Vector and so change the schema.
    float m_afNormal[3] = {0, 1, 0};
    uint8_t m_bBounded = 0;
    // Walked whatever m_bBounded says, so a template has both numbers for an unbounded plane too.
    float m_fWidth = 500, m_fDepth = 500;

    void Fields(CVFieldList& list) override {
        Item::Fields(list);
        LIST(m_afNormal, m_bBounded, m_fWidth, m_fDepth);
    }
};

template <class Item>
struct ECRoundShape : Item {
    enum Kind { Cylinder, Capsule, Cone };
    // There is no default constructor, so a class for a round shape has to name its kind. The kind
    // is not in Fields: it comes from the class, not from a template.
    explicit ECRoundShape(Kind kind) : m_eKind(kind) {}

    Kind m_eKind;
    float m_fRadius = 50, m_fLength = 100;
    int32_t m_iUnused3 = 1, m_iUnused4 = 0;

    void Fields(CVFieldList& list) override {
        Item::Fields(list);
        LIST(m_fRadius, m_fLength, m_iUnused3, m_iUnused4);
    }
};

// ---- Bodies

struct CECSimBody : CECSimItem {
    static constexpr ECInfo Info{5, "SimBody", "", 0xe9bc239e};

    // Only x, y and z are walked; the walk itself sets w to 1.
    qmVector m_xOffset, m_xRotation;  // of the shape in its node; degrees
    int32_t m_iMaterial = 0;
    float m_fMass = 1;
    // A byte, which keeps any number up to 255; the bools below keep only the lowest bit, so a 2
    // would be read as false there.
    uint8_t m_bMoving = 1;
    // It is still walked, because its token stands between those of its neighbours: left out of
    // the list, each later member would take the token of the one before it.
    int32_t m_iUnused1 = 0;
    uint8_t m_bUnused2 = 0;
    bool m_bStartAsleep = false;
    bool m_bNoDisable = false, m_bOnlyVerticalDisable = false;  // it never sleeps, or only when nothing falls
    int32_t m_iCollisionMode = 0;                               // 3: none
    ECNodeRef m_pxCollisionNode;                                // whose group it joins; else the nearest one above
    bool m_bNoGravity = false, m_bNoIntegrate = false, m_bNoRotation = false;
    // So 1 is x, 2 is y and 3 is z, unlike m_iFaceAxis of the box, where 1 is z.
    int32_t m_iTurnAxis = 0;  // 0: any, then x, y, z
    bool m_bPinned = false;   // to the world, where it stands
    bool m_bMovingCollisions = false;
    float m_fInertiaScale = 1;
    bool m_bSphericalInertia = false;
    float m_fGravityMultiplier = 1;
    bool m_bClearTypeFlags = false;
    float m_fBodyValue = 0;
    bool m_bExtraPart = false, m_bStreamed = false;

    void Fields(CVFieldList& list) override {
        CECSimItem::Fields(list);
        LIST(m_xOffset, m_xRotation, m_iMaterial, m_fMass, m_bMoving, m_iUnused1, m_bUnused2, m_bStartAsleep,
             m_bNoDisable, m_bOnlyVerticalDisable, m_iCollisionMode, m_pxCollisionNode, m_bNoGravity, m_bNoIntegrate,
             m_bNoRotation, m_iTurnAxis, m_bPinned, m_bMovingCollisions, m_fInertiaScale, m_bSphericalInertia,
             m_fGravityMultiplier, m_bClearTypeFlags, m_fBodyValue, m_bExtraPart, m_bStreamed);
    }
};

struct CECSimBodyBox : CECSimBody {
    static constexpr ECInfo Info{4, "SimBodyBox", "", 0x07d59f2e};

    qmVector m_xSize{100, 100, 100};
    // A whole number and not a bool, so it counts as Int in the schema, not as Flag.
    int32_t m_bOriginAtFace = 0;  // the node is in the middle of a face, not of the box
    int32_t m_iFaceAxis = 0;      // y, z, x

    void Fields(CVFieldList& list) override {
        CECSimBody::Fields(list);
        LIST(m_xSize, m_bOriginAtFace, m_iFaceAxis);
    }
};

struct CECSimBodySphere : ECSphereShape<CECSimBody> {
    static constexpr ECInfo Info{31, "SimBodySphere", "", 0x7b20d32b};
};
struct CECSimBodyPlane : ECPlaneShape<CECSimBody> {
    static constexpr ECInfo Info{26, "SimBodyPlane", "", 0xc8471924};
};
struct CECSimBodyCylinder : ECRoundShape<CECSimBody> {
    static constexpr ECInfo Info{25, "SimBodyCylinder", "", 0xa74d499c};
    CECSimBodyCylinder() : ECRoundShape(Cylinder) {}
};
struct CECSimBodyCapsule : ECRoundShape<CECSimBody> {
    static constexpr ECInfo Info{39, "SimBodyCapsule", "", 0xbbcfb7f7};
    CECSimBodyCapsule() : ECRoundShape(Capsule) {}
};
struct CECSimBodyCone : ECRoundShape<CECSimBody> {
    static constexpr ECInfo Info{27, "SimBodyCone", "", 0x67a22d40};
    CECSimBodyCone() : ECRoundShape(Cone) {}
};

// Their shape is the node's collision mesh.
struct CECSimBodyMesh : CECSimBody {
    // It adds no members, so its schema is that of CECSimBody, as it is for the next class.
    static constexpr ECInfo Info{29, "SimBodyMesh", "", 0xe9bc239e};
};
struct CECSimBodyAnimMesh : CECSimBody {
    static constexpr ECInfo Info{28, "SimBodyAnimMesh", "", 0xe9bc239e};
};

// ---- Systems

struct CECSimSystem : CECSimItem {
    static constexpr ECInfo Info{16, "SimSystem", "", 0x17e1c029};

    int32_t m_iCreateParameter = 0;
    float m_fCreateFactor = 1;
    bool m_bStartAsleep = false, m_bOwnSolver = false;
    int32_t m_iJointDefault = 0;
    ECNodeRef m_pxCollisionNode;  // whose group it joins; else the nearest one above
    ECNodeRef m_pxDriveTarget;
    bool m_bStretchActor = false;
    int32_t m_iSelfCollision = 0;
    // The numbers add up like two bits: 3 is 1 and 2 together.
    int32_t m_iEndBodies = 2;  // 1: those that physics moves, 2: animated ones only meet each other, 3: both
    bool m_bActorBounds = true, m_bSkeleton = true, m_bScaleWithNode = false;
    float m_fJointDamping = 0, m_fJointLength = 0;  // 0: as the joints say
    float m_fSpringA = 1, m_fSpringB = 1, m_fSpringC = 1;
    bool m_bStatic = true, m_bNoDisable = false, m_bNoGravity = false, m_bNoIntegrate = false, m_bNoRotation = false;
    bool m_bMovingCollisions = false;
    float m_fInertiaScale = 1;
    bool m_bSphericalInertia = false;
    float m_fGravityMultiplier = 1;
    bool m_bClearTypeFlags = false;
    float m_fMass = 100;
    qmVector m_xRootOffset, m_xUnused;

    void Fields(CVFieldList& list) override {
        CECSimItem::Fields(list);
        LIST(m_iCreateParameter, m_fCreateFactor, m_bStartAsleep, m_bOwnSolver, m_iJointDefault, m_pxCollisionNode,
             m_pxDriveTarget, m_bStretchActor, m_iSelfCollision, m_iEndBodies, m_bActorBounds, m_bSkeleton,
             m_bScaleWithNode, m_fJointDamping, m_fJointLength, m_fSpringA, m_fSpringB, m_fSpringC, m_bStatic,
             m_bNoDisable, m_bNoGravity, m_bNoIntegrate, m_bNoRotation, m_bMovingCollisions, m_fInertiaScale,
             m_bSphericalInertia, m_fGravityMultiplier, m_bClearTypeFlags, m_fMass, m_xRootOffset, m_xUnused);
    }
};

struct CECSimSystemRagDoll : CECSimSystem {
    static constexpr ECInfo Info{12, "SimSystemRagDoll", "", 0x9e36df2b};

    float m_fRootRadius = 10, m_fRootLength = 15;
    // With the two above these are five floats, as the array is walked item by item.
    // CECSimSystemBuoyancy also adds five floats to the same parent, so both have the schema
    // 0x9e36df2b: equal schemas do not mean equal classes.
    float m_afRootGeometryOffset[3] = {};

    void Fields(CVFieldList& list) override {
        CECSimSystem::Fields(list);
        LIST(m_fRootRadius, m_fRootLength, m_afRootGeometryOffset);
    }
};

// ---- Water

struct CECSimSystemBuoyancy : CECSimSystem {
    static constexpr ECInfo Info{19, "SimSystemBuoyancy", "", 0x9e36df2b};

    float m_fWaterLevel = 0, m_fBuoyancyFactor = 1;
    // That is fresh water at about 25 degrees Celsius.
    float m_fDensity = 997;  // kilograms in a cubic metre
    float m_fViscosity = 1;  // 1: water's
    float m_fBuoyancyValue = 1;

    void Fields(CVFieldList& list) override {
        CECSimSystem::Fields(list);
        LIST(m_fWaterLevel, m_fBuoyancyFactor, m_fDensity, m_fViscosity, m_fBuoyancyValue);
    }
};

struct CECSimSystemBuoyancyBox : CECSimSystemBuoyancy {
    static constexpr ECInfo Info{11, "SimSystemBuoyancyBox", "", 0xa03479fb};

    qmVector m_xSize{100, 100, 100};
    int32_t m_iUnused3 = 0, m_iUnused4 = 0;

    void Fields(CVFieldList& list) override {
        // This goes up through the water and the system to CECSimItem, so the members of all three
        // come before the size of the box.
        CECSimSystemBuoyancy::Fields(list);
        LIST(m_xSize, m_iUnused3, m_iUnused4);
    }
};

struct CECSimSystemBuoyancySphere : ECSphereShape<CECSimSystemBuoyancy> {
    static constexpr ECInfo Info{18, "SimSystemBuoyancySphere", "", 0xdcc135fe};
};
struct CECSimSystemBuoyancyPlane : ECPlaneShape<CECSimSystemBuoyancy> {
    static constexpr ECInfo Info{32, "SimSystemBuoyancyPlane", "", 0x587f113d};
};
struct CECSimSystemBuoyancyCylinder : ECRoundShape<CECSimSystemBuoyancy> {
    static constexpr ECInfo Info{17, "SimSystemBuoyancyCylinder", "", 0x00acaf49};
    // The shape's members follow those of the water here, while in CECSimBodyCylinder they follow
    // those of the body.
    CECSimSystemBuoyancyCylinder() : ECRoundShape(Cylinder) {}
};
struct CECSimSystemBuoyancyCapsule : ECRoundShape<CECSimSystemBuoyancy> {
    static constexpr ECInfo Info{22, "SimSystemBuoyancyCapsule", "", 0x1c2e5122};
    CECSimSystemBuoyancyCapsule() : ECRoundShape(Capsule) {}
};
struct CECSimSystemBuoyancyCone : ECRoundShape<CECSimSystemBuoyancy> {
    static constexpr ECInfo Info{14, "SimSystemBuoyancyCone", "", 0xc043cb95};
    CECSimSystemBuoyancyCone() : ECRoundShape(Cone) {}
};

// No water is made of it.
struct CECSimSystemBuoyancyMesh : CECSimSystemBuoyancy {
    // It adds nothing to the water's members, so it has the same schema.
    static constexpr ECInfo Info{15, "SimSystemBuoyancyMesh", "", 0x9e36df2b};
};
