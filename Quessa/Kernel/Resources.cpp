/*
 * Turns the bytes of package entries into resources, through one loader for each kind, and keeps
 * them in a table by name hash until they are freed. The table owns them; callers get plain
 * pointers that last until then. Searches and bulk frees go by the kind, package key and user tag
 * that Describe writes into a resource. qkLoadPackageResources picks entries by their tags and
 * passes them to qkLoadResource, which reads, converts and adds each one. Loaders must be set
 * beforehand, as a kind without one yields null and no message.
 */
#include "Quessa/Kernel/Resources.h"

#include <algorithm>
#include <array>
#include <unordered_map>
#include <utility>

#include "Quessa/Kernel/Language.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/NameHash.h"
#include "Quessa/Kernel/Package.h"

// Indexed by the value of qkResourceKind, so the order must follow that enum, as must the numbers
// in the load order below. Each code needs four characters, hence the space in "SET ".
static constexpr std::array<const char*, qkResourceKindCount> s_asKindCodes = {
    "TEXR", "ACTR", "SAMP", "FONT", "STAB", "SPLA", "SET ", "CMES", "ASTR", "LIPS", "VMSH",
    "VWRL", "SBNK", "SPAT", "LTMX", "SIMD", "SUBT", "MTRL", "BLDR", "VSHR", "PSHR"};

// Shaders and materials come before what they are used on.
static constexpr uint8_t s_aiLoadOrder[] = {18, 19, 20, 17, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16};

static std::array<qkResourceLoader, qkResourceKindCount> s_apfnLoaders{};

// By name hash; of several with one name the oldest is found first.
static std::unordered_map<uint32_t, std::vector<std::unique_ptr<qkResource>>> s_apxResources;
// Freeing does not lower it; LoadArray relies on the difference between two readings.
static int s_iAdded = 0;  // since the program began

// The first character lands in the highest byte: "SET " gives 0x53455420. Entries carry this
// number among their tags.
uint32_t qkKindCode(qkResourceKind kind) {
    const char* code = s_asKindCodes[size_t(kind)];
    return uint32_t(code[0]) << 24 | uint32_t(code[1]) << 16 | uint32_t(code[2]) << 8 | uint32_t(code[3]);
}

void qkSetResourceLoader(qkResourceKind kind, qkResourceLoader loader) {
    s_apfnLoaders[size_t(kind)] = loader;
}

// Without a package or a user tag the resource keeps the value it already has, such as one set by
// its loader.
static void Describe(qkResource& resource, qkResourceKind kind, const qkResourceOrigin& origin) {
    resource.m_iNameHash = origin.m_iNameHash;
    resource.m_eKind = kind;
    if (origin.m_pxPackage) resource.m_iPackageKey = origin.m_pxPackage->m_iKey;
    if (origin.m_iUserTag != qkNoUserTag) resource.m_iUserTag = origin.m_iUserTag;
}

// The result is not in the table yet and belongs to the caller. A loader may also return null
// itself, which passes through without a message.
std::unique_ptr<qkResource> qkReadResource(qkResourceKind kind, std::span<const uint8_t> data,
                                           const qkResourceOrigin& origin) {
    qkResourceLoader loader = s_apfnLoaders[size_t(kind)];
    if (!loader) return nullptr;
    try {
        std::unique_ptr<qkResource> resource = loader(ByteReader(data), origin);
        if (resource) Describe(*resource, kind, origin);
        return resource;
    } catch (const qkDamagedData& damage) {
        qkPrintf("%s 0x%08x is damaged: %s\n", s_asKindCodes[size_t(kind)], origin.m_iNameHash, damage.what());
        return nullptr;
    }
}

// The resource must not be null. Its address stays good while the table grows, since only the
// owning pointers move. Adding at the back keeps the oldest first, and a second resource of the
// same name is kept beside it.
qkResource* qkAddResourceNode(std::unique_ptr<qkResource> resource, qkResourceKind kind,
                              const qkResourceOrigin& origin) {
    Describe(*resource, kind, origin);
    ++s_iAdded;
    return s_apxResources[origin.m_iNameHash].emplace_back(std::move(resource)).get();
}

qkResource* qkLoadResource(qkPackage& package, Name name, qkResourceKind kind, uint16_t userTag) {
    auto data = qkLoadPackageEntry(package, name);
    if (!data) {
        if (kind == qkResourceKind::Texture || kind == qkResourceKind::Splash) qkPrintf("failed\n");
        return nullptr;
    }
    qkResourceOrigin origin{&package, name, userTag};
    std::unique_ptr<qkResource> resource = qkReadResource(kind, *data, origin);
    return resource ? qkAddResourceNode(std::move(resource), kind, origin) : nullptr;
}

// How many resources the array holds; 0 without one.
static int LoadArray(qkPackage& package, Name name, qkResourceKind kind, uint16_t userTag) {
    int before = s_iAdded;
    // A loader that adds the array's members raises the counter before the array itself is added,
    // hence the 1 taken off: from 10 to 14 means three members and the array. A failed array
    // counts as 0.
    return qkLoadResource(package, name, kind, userTag) ? s_iAdded - before - 1 : 0;
}

int qkLoadPackageResources(qkPackage& package, uint32_t kindMask, uint16_t userTag, uint32_t tag) {
    // The disc is read in one direction.
    std::vector<const qkPackageEntry*> entries;
    // These pointers lead into the package's own list, which must not change until the loop below
    // is done.
    for (const qkPackageEntry& entry : package.m_axEntries) entries.push_back(&entry);
    if (package.m_pxFile) std::ranges::stable_sort(entries, {}, &qkPackageEntry::m_iOffset);

    int loaded = 0;
    for (uint8_t kind : s_aiLoadOrder) {
        // Bit n of the mask stands for kind n, so materials, kind 17, need 0x20000.
        if (!(kindMask >> kind & 1)) continue;
        auto wanted = qkResourceKind(kind);
        if (wanted == qkResourceKind::AudioStream) {
            // If the array yields streams, single stream entries are skipped; if it yields none,
            // they are loaded one by one. Lip syncs differ: their array and their single entries
            // are both loaded.
            int streams = LoadArray(package, qkStreamArray, wanted, userTag);
            loaded += streams;
            if (streams) continue;
        }
        if (wanted == qkResourceKind::LipSync) loaded += LoadArray(package, qkLipSyncArray, wanted, userTag);
        for (const qkPackageEntry* entry : entries) {
            // A tag of 0 sets no further condition. An entry with the codes of two kinds is loaded
            // once for each of them.
            if (!entry->HasTag(qkKindCode(wanted)) || (tag && !entry->HasTag(tag))) continue;
            if (qkLoadResource(package, Name::FromHash(entry->m_iNameHash), wanted, userTag)) ++loaded;
        }
    }
    return loaded;
}

// A match of the package key wins at once, then the oldest with the user tag, then the oldest of
// the kind. Looking for key 7 and tag 2 among (key 3, tag 1), (key 4, tag 2) and (key 7, tag 1)
// finds the third, and without that one the second. Key 0 matches no package, so together with
// thisPackageOnly it finds nothing.
static qkResource* qkFindResourceNode(qkResourceKind kind, uint32_t nameHash, uint32_t packageKey, uint16_t userTag,
                                      bool thisPackageOnly) {
    auto place = s_apxResources.find(nameHash);
    if (place == s_apxResources.end()) return nullptr;
    qkResource *withTag = nullptr, *any = nullptr;
    for (auto& resource : place->second) {
        if (kind != qkResourceKind::Any && kind != resource->m_eKind) continue;
        if (packageKey && packageKey == resource->m_iPackageKey) return resource.get();
        if (!withTag && userTag == resource->m_iUserTag) withTag = resource.get();
        if (!any) any = resource.get();
    }
    if (thisPackageOnly) return nullptr;
    return withTag ? withTag : any;
}

qkResource* qkFindResource(qkResourceKind kind, Name name, const qkPackage* package, uint16_t userTag,
                           bool thisPackageOnly) {
    return qkFindResource(kind, name, package ? package->m_iKey : 0, userTag, thisPackageOnly);
}

qkResource* qkFindResource(qkResourceKind kind, Name name, uint32_t packageKey, uint16_t userTag,
                           bool thisPackageOnly) {
    if (qkResource* found = qkFindResourceNode(kind, name, packageKey, userTag, thisPackageOnly)) return found;
    // A CRC can be carried on from an earlier result, so the name's text isn't needed: the hash of
    // "menu" continued with "_" and a code "en" is that of "menu_en". This is tried only when the
    // plain name finds nothing, so a plain one from another package comes first unless
    // thisPackageOnly is set.
    uint32_t localised = qkStringCRCNoCase(qkLanguageCode(qkGetLanguage()), qkStringCRCNoCase("_", name));
    return qkFindResourceNode(kind, localised, packageKey, userTag, thisPackageOnly);
}

// They go only after they have left the table, since a resource may free others while it goes.
template <class Unwanted>
static void Free(Unwanted unwanted) {
    // Destroyed when the function returns, after the loop. A destructor that frees another
    // resource would otherwise change the table under the iterator.
    std::vector<std::unique_ptr<qkResource>> leaving;
    for (auto place = s_apxResources.begin(); place != s_apxResources.end();) {
        auto& resources = place->second;
        for (auto& resource : resources) {
            if (unwanted(*resource)) leaving.push_back(std::move(resource));
        }
        // Moving out left null pointers behind, and these are what is erased. Lists that end up
        // empty leave the table too, which the test in qkFreeAllResources needs.
        std::erase(resources, nullptr);
        place = resources.empty() ? s_apxResources.erase(place) : std::next(place);
    }
}

// The name hash is read from the resource, so the pointer must still be alive. One that is not in
// the table is left alone.
void qkFreeResource(qkResource* resource) {
    if (!resource) return;
    auto place = s_apxResources.find(resource->m_iNameHash);
    if (place == s_apxResources.end()) return;
    auto& resources = place->second;
    auto entry = std::ranges::find(resources, resource, &std::unique_ptr<qkResource>::get);
    if (entry == resources.end()) return;
    // Held until the function returns, so that its destructor runs when the table is in order
    // again.
    std::unique_ptr<qkResource> leaving = std::move(*entry);
    resources.erase(entry);
    if (resources.empty()) s_apxResources.erase(place);
}

static bool IsInMask(const qkResource& resource, uint32_t kindMask) {
    return kindMask >> int(resource.m_eKind) & 1;
}

void qkFreePackageResources(const qkPackage& package, uint32_t kindMask) {
    Free([&](const qkResource& r) { return r.m_iPackageKey == package.m_iKey && IsInMask(r, kindMask); });
}

void qkFreeResourcesOfKinds(uint32_t kindMask, uint16_t userTag) {
    Free([&](const qkResource& r) {
        return IsInMask(r, kindMask) && (userTag == qkAnyUserTag || r.m_iUserTag == userTag);
    });
}

bool qkFreeAllResources() {
    // Noted before the freeing: true means that nothing was left to free.
    bool isClean = s_apxResources.empty();
    qkFreeResourcesOfKinds(qkAllKinds, qkAnyUserTag);
    return isClean;
}
