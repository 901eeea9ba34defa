// What the engine and the game take from packages. A resource is there before its data: its holder requests it, and
// from then on it loads whenever a package with its data comes, and unloads when that package goes.
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

#include "Quessa/Kernel/Name.h"
#include "Quessa/Kernel/Package.h"
#include "Veltra/Core/Ref.h"

class CVMode;
class CVPackage;

// The first 21 are the platform's kinds (qkResourceKind). The numbers stand in world templates.
enum class CVResourceType : uint8_t {
    Texture,
    Actor,
    Sample,
    Font,
    StringTable,
    Splash,
    Set,
    CollisionMesh,
    AudioStream,
    LipSync,
    VeltraMesh,
    VeltraWorld,
    SoundBank,
    SoundPatch,
    LightMatrix,
    SimulationData,
    Subtitle,
    Material,
    Blender,
    VertexShader,
    PixelShader,
    Data,
    AnimData,
    EntityClass,
    SpriteBatches,
    Skybox,
    DecalSystem,
    Sector,
    Custom,
};

// The package that has a resource's data.
constexpr Name CVAnyPackage = Name::FromHash(0xffffffff);  // the first one that has it

enum class CVResourceEvent {
    Loaded,
    Unloading,
    ChildLoaded,     // both the resource and its child have their data now
    ChildUnloading,  // one of the two is about to lose its data
};

class CVResource : public CVCounted {
public:
    CVResource(CVResourceType type, Name package, Name name);
    CVResource(const CVResource&) = delete;
    ~CVResource() override;

    CVResourceType GetType() const { return m_eType; }
    Name GetId() const { return m_xName; }
    Name GetPackage() const { return m_xPackage; }
    CVMode* GetOwner() const { return m_pxOwner; }
    bool IsLoaded() const { return m_bLoaded; }
    bool IsRequested() const { return m_bRequested; }

    // Another one whenever the data changes: holders of something made from it compare.
    uint32_t GetStamp() const { return m_iStamp; }

    // For before the request; afterwards the resource looks for its data anew.
    void SetPackage(Name package);
    void Relocate() { SetPackage(m_bAnyPackage ? CVAnyPackage : m_xPackage); }

    // The resource loads from its own package, but only while this second one is loaded too. 0: none.
    void SetSecondPackage(Name package);

    // Whether waiting is useless: the package is loaded and doesn't hold the resource, or the package cannot be loaded.
    bool IsMissing() const;

    // Linked to this one by the manager: an actor's animations, for instance.
    const std::vector<Ref<CVResource>>& GetChildren() const { return m_apxChildren; }  // the newest last

    // The second resource is the child that an event is about.
    std::function<void(CVResourceEvent, CVResource& resource, CVResource* child)> m_fnEvent;

protected:
    // Takes the data from the package, whose own resources the platform has loaded before. False when it is not there.
    virtual bool Load(const qkPackage& package) = 0;
    virtual void Unload() = 0;

    // Called when both have their data (loaded is true), and when one is about to lose it (false).
    virtual void OnChildLoaded(CVResource& /*child*/, bool /*loaded*/) {}

    void Destroy() override;

    bool m_bLate = false;  // is told of a new package after all other resources

private:
    friend class CVResourceManager;

    void Locate();
    void LoadFromPackage(CVPackage& package);
    void OnPackageUnloading(CVPackage& package);
    bool LoadFrom(const CVPackage& package);
    void LosePackage();
    void Drop();
    void TellOfChild(CVResource& child, bool loaded);

    CVResourceType m_eType;
    Name m_xName, m_xPackage, m_xSecondPackage;
    bool m_bAnyPackage = false, m_bLoaded = false, m_bRequested = false, m_bShareable = false;
    uint32_t m_iStamp;
    CVMode* m_pxOwner = nullptr;
    uint64_t m_iRequestNumber = 0;
    std::vector<Ref<CVResource>> m_apxChildren;
    std::vector<CVResource*> m_apxParents;
};
