// Resources: entries of packages that their module has turned into usable objects, found by the hash of their name.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/Heap.h"
#include "Quessa/Kernel/Name.h"

struct qkPackage;

enum class qkResourceKind : uint8_t {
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
    VertexMesh,
    World,
    SoundBank,
    SoundPatch,
    LightMatrix,
    SimulationData,
    Subtitles,
    Material,
    Builder,
    VertexShader,
    PixelShader,
    Any = 22,  // for look-ups
};
constexpr int qkResourceKindCount = 21;

// The four characters of a kind as one word, such as "TEXR": how a package marks its entries.
uint32_t qkKindCode(qkResourceKind kind);

constexpr uint16_t qkAnyUserTag = 0xffff;
constexpr uint16_t qkNoUserTag = 0xdefa;  // leaves the tag as the resource's own data gave it
constexpr uint32_t qkAllKinds = 0xffffffff;

// Where a resource came from. Its loader needs it to find the others that the data names.
struct qkResourceOrigin {
    qkPackage* m_pxPackage = nullptr;
    uint32_t m_iNameHash = 0;
    uint16_t m_iUserTag = qkNoUserTag;
};

// Each kind is an object of its module's (see qkHeapObject), so that the log tells whose were left at the end.
struct qkResource {
    virtual ~qkResource() = default;

    uint32_t m_iPackageKey = 0;
    uint32_t m_iNameHash = 0;
    uint16_t m_iUserTag = 0;
    qkResourceKind m_eKind = qkResourceKind::Any;
};

// Builds the module's own record from an entry's bytes. Damaged ones throw (see ByteReader); the caller answers null.
using qkResourceLoader = std::unique_ptr<qkResource> (*)(ByteReader data, const qkResourceOrigin& origin);

// Each module names its loaders when it starts.
void qkSetResourceLoader(qkResourceKind kind, qkResourceLoader loader);

// The same step for one entry's bytes, without a package: null and a log line when they are damaged.
std::unique_ptr<qkResource> qkReadResource(qkResourceKind kind, std::span<const uint8_t> data,
                                           const qkResourceOrigin& origin = {});

// For loaders whose data holds further resources: adds one, which is then found by the name and kind given here.
qkResource* qkAddResourceNode(std::unique_ptr<qkResource> resource, qkResourceKind kind,
                              const qkResourceOrigin& origin);

// One entry's resource; null when it is missing or damaged.
qkResource* qkLoadResource(qkPackage& package, Name name, qkResourceKind kind, uint16_t userTag = qkNoUserTag);

// Entries that hold many resources of one kind. They are known by their names and need no tags.
constexpr Name qkStreamArray = "__audiostreamarray__", qkLipSyncArray = "__lipsyncarray__";

// Loads every entry whose kind is in the mask (a bit for each), and that carries the tag unless it is 0. Answers how
// many resources came, with each one of an array.
int qkLoadPackageResources(qkPackage& package, uint32_t kindMask, uint16_t userTag, uint32_t tag = 0);

// The resource of this package first, then one with the user tag, then any; the plain name first, then the one in the
// player's language.
qkResource* qkFindResource(qkResourceKind kind, Name name, const qkPackage* package = nullptr,
                           uint16_t userTag = qkAnyUserTag, bool thisPackageOnly = false);

// The same for whoever may outlive the package.
qkResource* qkFindResource(qkResourceKind kind, Name name, uint32_t packageKey, uint16_t userTag = qkAnyUserTag,
                           bool thisPackageOnly = false);

template <class T>
T* qkFindResource(qkResourceKind kind, Name name, const qkPackage* package = nullptr, uint16_t userTag = qkAnyUserTag,
                  bool thisPackageOnly = false) {
    return dynamic_cast<T*>(qkFindResource(kind, name, package, userTag, thisPackageOnly));
}

void qkFreeResource(qkResource* resource);
void qkFreePackageResources(const qkPackage& package, uint32_t kindMask = qkAllKinds);
void qkFreeResourcesOfKinds(uint32_t kindMask, uint16_t userTag);

bool qkFreeAllResources();  // true when none were left
