// The base of everything that stands in a world: props, cameras, lights, overlays, triggers, tables. Nodes form a tree
// below their sector and are found by the hash of their name.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Quessa/Kernel/Heap.h"
#include "Quessa/Kernel/Name.h"
#include "Veltra/Core/Transform.h"
#include "Veltra/Resources/ResourceManager.h"
#include "Veltra/World/NodeRecord.h"

class CVMode_World;
class CVSector;
class CVWorldNodeRoom;
struct CVNodeClass;

// The order in which a sector's nodes are visited. Those up to Room are all CVWorldNodeAdvanced.
enum class CVNodeType : uint8_t {
    SimObject,
    Prop,
    Background,
    Camera,
    RefPoint,
    Effect,
    OverlaySet,
    SpriteBatches,
    DecalSystem,
    Light,
    Portal,
    Spline,
    Group,
    Room,
    Trigger,
    CollisionNode,
    Simulation,
    Condition,
    LightMatrix,
    CellArray,
    SoundEmitter,
    Overlay,
    NavMesh,
    Dummy,
    Node,
    AudioStreamEmitter,
    Joint,
    DataTable,
    Controller
};
constexpr auto CVNodeTypeCount = size_t(CVNodeType::Controller) + 1, CVAdvancedTypeCount = size_t(CVNodeType::Room) + 1;

// Scripts test and change these by number, and the bits that have no name here are theirs alone.
enum CVNodeFlag : uint32_t {
    CVNodeDistanceFromBounds = 0x10,  // the camera's distance counts from the middle of its box
    CVNodeKeepRenderStates = 0x20,    // the node draws with the render states that the one before it left
    CVNodeDrawnInCurrentRoom = 0x40,  // and in no other
    CVNodeBoundsEachCull = 0x80,
    CVNodeMissingClass = 0x100,  // its template names an entity class that there isn't
    CVNodeActive = 0x200,        // Activate has run: the node has requested its resources
    CVNodeTimerRuns = 0x400,
    CVNodeRunsScript = 0x800,
    CVNodeAdvanced = 0x1000,  // the node is a CVWorldNodeAdvanced
    CVNodeFixedBounds = 0x2000,
    CVNodeUpdatesWhileLoaded = 0x4000,  // only while its sector's package is there; the next ones likewise
    CVNodeUpdatesInCurrentSector = 0x8000,
    CVNodeUpdatesInCurrentRoom = 0x10000,
    CVNodeUpdatesInShownSector = 0x20000,
    CVNodeUpdatesInShownRoom = 0x40000,
    CVNodeCrossesPortals = 0x80000,
    CVNodeUpdatesInView = 0x100000,
    CVNodeStatic = 0x200000,
    CVNodeEnabled = 0x400000,
    CVNodeVisible = 0x800000
};

enum class CVResolveStep { Link, Prepare, Resolve, Done };

class CVWorldNode : public qkHeapObject<qkModule::User> {
public:
    // The node's members in a template. A class with more members names its own record here.
    using Record = CVNodeRecord;

    explicit CVWorldNode(CVNodeType type = CVNodeType::Node) : m_eType(type) {}
    CVWorldNode(const CVWorldNode&) = delete;
    virtual ~CVWorldNode();

    // ---- Its life, in this order. Whoever overrides one of these calls the base's first.

    // Name, entity class, parent and sector are set already. The record belongs to this node, which keeps it
    // (GetRecord).
    virtual void Load(CVNodeRecord& record);

    // Loads a node that code creates: from a record of its class's own, or without one from the defaults.
    virtual void SetCreationParams(const Ref<CVNodeRecord>& record);

    // Requests its resources.
    virtual void Activate();

    // It joins the world in three steps, the resolve passes 0 to 2. All nodes take one before the next one begins.
    virtual void Link() {}     // here the node finds others by name
    virtual void Prepare() {}  // here it uses what the others did in Link
    virtual void Resolve() {}  // here all others are ready

    // Called when all packages of the world are loaded.
    virtual void OnWorldLoaded() {}

    virtual void Update();

    virtual void Deactivate();

    // And it goes in two, the unresolve passes 0 and 1.
    virtual void Unresolve() {}  // others are still there
    virtual void Release() {}    // none uses it any more

    // Takes the node and all below it out of the world, at any time. They are deleted only when the frame's passes are
    // over, so a node may destroy itself.
    virtual void Destroy();

    // ---- What happens to it

    // The sector's package was loaded, or is about to go. Only called with m_bSectorEvents.
    virtual void OnSectorLoaded() {}
    virtual void OnSectorUnloaded() {}
    virtual void SetVisible(bool visible) { SetFlag(CVNodeVisible, visible); }
    virtual void SetEnabled(bool enabled) { SetFlag(CVNodeEnabled, enabled); }
    virtual void Reset() {}
    virtual bool UpdateBounds() { return true; }  // false: not known yet
    virtual bool Contains(const qmVector& /*point*/) const { return false; }

    // Call it after a change of the local transform when the world transform must follow at once.
    virtual void TransformChanged();

    // Moves the node with all below it: under another parent, right behind another node, or, with neither, to the end
    // of its sector.
    void SetParent(CVWorldNode* parent, CVWorldNode* previous = nullptr);
    void SetSector(CVSector& sector);  // to the end of its top
    virtual void OnMoved() {}          // called after SetParent or SetSector, of this node or of one above it

    virtual void Move(const qmVector& step);
    virtual void SetVelocity(const qmVector& /*per sixtieth of a second*/) {}

    // Puts the node where the other one stands, in its room and sector.
    virtual void PlaceAtNode(CVWorldNode& other, bool rotation, bool scale);

    // ---- Copies

    // An active copy, "CopyOf" and its name, at the end of the parent's children or of the sector.
    CVWorldNode* Clone(CVSector& sector, CVWorldNode* parent, bool withChildren = false);

    // Gives this node's settings to a new node of the same class. A copy has no script.
    virtual void CopyTo(CVWorldNode& target) const;

    // ---- Who and where it is

    CVNodeType GetType() const { return m_eType; }
    const std::string& GetName() const { return m_sName; }
    Name GetId() const { return m_xName; }

    ECNodeRef GetRef();  // for others, who learn from it whether the node is still there
    CVMode_World& GetWorld() const;
    CVSector* GetSector() const { return m_pxSector; }
    CVWorldNodeRoom* GetRoom() const { return m_pxRoom; }
    CVWorldNode* GetParent() const { return m_pxParent; }
    const std::vector<std::unique_ptr<CVWorldNode>>& GetChildren() const { return m_apxChildren; }

    CECEntityClass* GetEntityClass() const { return m_pxEntityClass.Get(); }
    void SetEntityClass(const Ref<CECEntityClass>& entityClass);

    // The node's entity class, or null when it has none or one of another class.
    template <class T>
    T* GetEntityClass() const {
        return dynamic_cast<T*>(m_pxEntityClass.Get());
    }

    bool Has(uint32_t flags) const { return (m_iFlags & flags) == flags; }
    void SetFlag(uint32_t flag, bool on) { m_iFlags = on ? m_iFlags | flag : m_iFlags & ~flag; }

    // The middle of its box, in the world.
    qmVector GetWorldBoundsCentre() const;

    // For a node that code has created.
    void CreateTransforms();

    uint32_t m_iFlags = 0;       // CVNodeFlag
    uint32_t m_iViewMask = ~0u;  // the views that may show it
    float m_fTimer = 0;          // seconds
    int m_iCounter = 0;          // for scripts
    ECNodeRef m_xTarget;
    CVActionList m_xScript;

    // A static node has one transform in both places. Another moves by its local one, and the world's follows once in
    // each frame.
    Ref<CVTransform> m_pxWorldTransform, m_pxLocalTransform;
    Ref<CECEntityClass> m_pxRenderStates;  // null: its class's own

    qmVector m_xBoundsMinimum, m_xBoundsMaximum;
    float m_fRadius = 1;

    bool m_bWantsUpdate = false;
    bool m_bSectorEvents = false;
    bool m_bInView = true;  // whether the last drawing found the node in view

protected:
    // The node's members as its template gives them. A node that code creates has the defaults of its class, a copy has
    // a copy. What the record names is linked and requested with the node.
    template <class T>
    T& GetRecord() const {
        return static_cast<T&>(*m_pxRecord);
    }

    void AcquireResources(CVRecord& record) const;
    void AcquireResources(const CVActionList& script) const;

    // Requests a resource from the package of the node's world or sector, or from any.
    template <class T>
    Ref<T> Request(const Ref<T>& resource, CVResourceSource source, bool share = false) const {
        return RefCast<T>(RequestResource(resource, source, share));
    }

    // Works the radius out from the node's box and scale.
    void UpdateRadius();

private:
    void LinkOwn();
    void ResolveUpTo(CVResolveStep end);  // takes all steps that are left

    friend class CVMode_World;
    friend class CVSector;
    friend class CVWorldNodeRegistry;
    friend class CVWorldLoader;

    Ref<CVResource> RequestResource(const Ref<CVResource>& resource, CVResourceSource source, bool share) const;
    Name GetSectorPackage() const;  // where it looks for what its sector has for itself
    void LoadTransform(const CVNodeRecord& record);
    void MakeTransformFollow();
    void SetName(std::string_view name);
    void MoveTo(CVSector& sector, CVWorldNode* parent, CVWorldNode* previous);
    std::unique_ptr<CVWorldNode> LeaveParent();
    void FindRoom();
    bool Holds(const CVWorldNode* node) const;  // whether the other node is this one, or stands below it

    CVNodeType m_eType;
    CVResolveStep m_eNextStep = CVResolveStep::Link;
    std::string m_sName;
    Name m_xName;
    const CVNodeClass* m_pxClass = nullptr;  // the class that made this node
    Ref<CVNodeRecord> m_pxRecord;            // null: its class has none
    bool m_bDestroyed = false;
    CVSector* m_pxSector = nullptr;
    Name m_xOriginalPackage;  // a copy looks where its original does, whichever sector it stands in
    CVWorldNodeRoom* m_pxRoom = nullptr;
    CVWorldNode* m_pxParent = nullptr;
    std::vector<std::unique_ptr<CVWorldNode>> m_apxChildren;
    Ref<CECEntityClass> m_pxEntityClass;
    Ref<CVNodeHandle> m_pxHandle;  // null until somebody refers to the node
};
