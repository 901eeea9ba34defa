// The base of everything that can have a physical body: girls and what they wear, people, pets, things to use.
#pragma once

#include <optional>

#include "Game/World/ObjectEffects.h"
#include "Game/World/ObjectRecords.h"
#include "Veltra/Physics/SimObject.h"
#include "Veltra/World/Sector.h"

class CVWorldNodeCollisionNode;

constexpr float CSteepestFloor = 0.134f;  // 1 - cosine of 30 degrees; walls are steeper

class CSimulationObject : public CVWorldNodeSimObject {
public:
    CSimulationObject() { m_bSectorEvents = true; }
    void Activate() override;
    void Deactivate() override;
    void Resolve() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;
    void PlaceAtNode(CVWorldNode& other, bool rotation, bool scale) override;
    void OnMoved() override;
    void OnSectorLoaded() override;
    void OnSectorUnloaded() override;

    // ---- Its place

    // Moves it below another parent, or to the top of another sector. With neither it keeps its parent.
    virtual void Teleport(const qmVector& position, const qmQuat& rotation, CVWorldNode* parent = nullptr,
                          CVSector* sector = nullptr);
    void SetPosition(const qmVector& position);  // below its parent; it goes on moving as before
    virtual void SetRotation(const qmQuat& rotation);
    virtual void SaveTransform(bool on = true);  // before a scene moves it; false: it will stay where that leaves it
    virtual void RestoreTransform();             // the saved one, if any
    virtual void ResetMotion();

    struct Place {
        qmVector m_xPosition;
        qmQuat m_xRotation;
        ECNodeRef m_xParent;
        ECSectorRef m_xSector;  // which owns this object
        bool m_bEnabled, m_bVisible;
    };
    Place GetOwnPlace() const;                        // the saved one while a scene has moved it
    const Place& GetHome() const { return m_xHome; }  // at which its world began
    void GoTo(const Place& place);
    bool HasFallenOut() const;  // of the world

    // ---- Its body. Without one it passes through everything.

    void OnBodyMade() override;
    void OnBodyAdded() override;
    void SetActorDriven(bool on);  // the steps of its movements carry the body; only while its mesh is in memory
    void SetSystemState(qcDriveMode state);       // if it has several bodies
    std::optional<int> GetGroundSurface() const;  // nothing: it touches none
    qmVector GetBodyVelocity() const;             // in a second; of several bodies: of the one that stands for them

    // With whom it is looked for what may touch. Without a body it waits for one; the next body begins as the first.
    virtual void SetCollisionGroup(CVWorldNodeCollisionNode& group);

    // Nothing can move a frozen body. It is frozen while its sector isn't loaded, since there is no ground then.
    bool SetFrozen(bool frozen);  // false: it was so before

    // Changes the speed of its body at once. For a figure of several bodies: of the given one, else of the root, or of
    // all when there is no root. The point lies in the world; without one the impulse goes through the middle.
    void AddImpulse(const qmVector& impulse, qcBody* body = nullptr, const qmVector* point = nullptr);

    // Asked when its body meets that of another node; then in each step whether the two go on touching. False: they
    // pass through each other.
    virtual bool HandleContact(CVWorldNode* /*other*/) { return true; }
    virtual bool HandlePair(CVWorldNode* /*other*/) { return true; }

    // ---- What its world's mode gains and loses

    virtual void OnServicesGained(uint32_t /*services*/) {}
    virtual void OnServicesLost(uint32_t /*services*/) {}

    // ---- Its drawing

    virtual void PrepareDraw() {}  // once in each frame for all passes

    // All shadows are drawn before the first node of this priority.
    static constexpr int8_t ShadowPriority = 32;
    virtual void DrawShadow() {}
    void DrawOverShadows();  // so that shadows fall on the ground, but not on its shoes

    // How bright the first light of these groups is that reaches it, up to 254. 0: none does.
    int GetLightLevel(uint32_t lightGroups) const;

    // Replaces the material of its entity class; null brings that back.
    void SetMaterialOverride(const Ref<CVMaterialStages>& material);

protected:
    // ---- Its movements, if it has some: the mesh and its animations are in memory from the first call to the second.

    virtual bool BeginMovements() { return false; }  // false: it can't move, and hears no end
    virtual void EndMovements() {}

    bool m_bHandlesContacts = false, m_bHandlesPairs = false;  // set these before it has a body

    qColour GetAmbientColour() const override;

private:
    void StopMoving();
    void Hold();
    void LinkToAnimation();
    void JoinCollisionGroup();

    bool m_bMoves = false, m_bAnimationDriven = false, m_bFrozen = false;
    const CVSector* m_pxLastSector = nullptr;  // which decided whether it is frozen
    Place m_xHome;
    std::optional<Place> m_xSavedPlace;
    ECNodeRef m_xNextGroup;  // of collision nodes
    CSpin m_xSpin;
    CSurface m_xSurface;
};
