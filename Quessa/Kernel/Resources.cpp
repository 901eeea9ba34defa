#include "Quessa/Kernel/Resources.h"

#include <array>
#include <unordered_map>
#include <utility>

#include "Quessa/Kernel/Language.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/NameHash.h"
#include "Quessa/Kernel/Package.h"

static constexpr std::array<const char*, qkResourceKindCount> s_asCodes = {
    "TEXR", "ACTR", "SAMP", "FONT", "STAB", "SPLA", "SET ", "CMES", "ASTR", "LIPS", "VMSH",
    "VWRL", "SBNK", "SPAT", "LTMX", "SIMD", "SUBT", "MTRL", "BLDR", "VSHR", "PSHR"};

// Shaders and materials come before what they are used on.
static constexpr uint8_t s_aiLoadOrder[] = {18, 19, 20, 17, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16};

static std::array<qkResourceLoader, qkResourceKindCount> s_apfnLoaders{};

// Newer ones of the same name stand behind older ones.
static std::unordered_multimap<uint32_t, std::unique_ptr<qkResource>> s_apxResources;

uint32_t qkKindCode(qkResourceKind kind) {
    const char* code = s_asCodes[size_t(kind)];
    return uint32_t(code[0]) << 24 | uint32_t(code[1]) << 16 | uint32_t(code[2]) << 8 | uint32_t(code[3]);
}

void qkSetResourceLoader(qkResourceKind kind, qkResourceLoader loader) {
    s_apfnLoaders[size_t(kind)] = loader;
}

static void Describe(qkResource& resource, qkResourceKind kind, const qkResourceOrigin& origin) {
    resource.m_iNameHash = origin.m_iNameHash;
    resource.m_eKind = kind;
    if (origin.m_pxPackage) resource.m_iPackageKey = origin.m_pxPackage->m_iKey;
    if (origin.m_iUserTag != qkNoUserTag) resource.m_iUserTag = origin.m_iUserTag;
}

std::unique_ptr<qkResource> qkReadResource(qkResourceKind kind, std::span<const uint8_t> data,
                                           const qkResourceOrigin& origin) {
    qkResourceLoader loader = s_apfnLoaders[size_t(kind)];
    if (!loader) return nullptr;
    try {
        std::unique_ptr<qkResource> resource = loader(ByteReader(data), origin);
        if (!resource) return nullptr;
        Describe(*resource, kind, origin);
        return resource;
    } catch (const qkDamagedData& damage) {
        qkPrintf("%s 0x%08x is damaged: %s\n", s_asCodes[size_t(kind)], origin.m_iNameHash, damage.what());
        return nullptr;
    }
}

void qkAddResource(std::unique_ptr<qkResource> resource, qkResourceKind kind, const qkResourceOrigin& origin) {
    Describe(*resource, kind, origin);
    s_apxResources.emplace(origin.m_iNameHash, std::move(resource));
}

qkResource* qkLoadResource(qkPackage* package, uint32_t nameHash, qkResourceKind kind, uint16_t userTag) {
    if (!package) return qkFindResource(kind, nameHash);
    auto data = qkLoadPackageEntry(*package, nameHash);
    if (!data) return nullptr;
    std::unique_ptr<qkResource> resource = qkReadResource(kind, *data, {package, nameHash, userTag});
    return resource ? s_apxResources.emplace(nameHash, std::move(resource))->second.get() : nullptr;
}

int qkLoadPackageResources(qkPackage& package, uint32_t kindMask, uint16_t userTag, uint32_t tag) {
    // The disc is read in one direction.
    std::vector<const qkPackageEntry*> entries;
    for (const qkPackageEntry& entry : package.m_axEntries) entries.push_back(&entry);
    if (package.m_pxFile) std::ranges::stable_sort(entries, {}, &qkPackageEntry::m_iOffset);

    int loaded = 0;
    for (uint8_t kind : s_aiLoadOrder) {
        if (!(kindMask >> kind & 1)) continue;
        for (const qkPackageEntry* entry : entries) {
            if (!entry->HasTag(qkKindCode(qkResourceKind(kind))) || (tag && !entry->HasTag(tag))) continue;
            if (qkLoadResource(&package, entry->m_iNameHash, qkResourceKind(kind), userTag)) ++loaded;
        }
    }
    return loaded;
}

template <class Wanted>
static qkResource* Find(qkResourceKind kind, uint32_t nameHash, Wanted wanted) {
    auto [begin, end] = s_apxResources.equal_range(nameHash);
    for (auto place = begin; place != end; ++place) {
        qkResource& resource = *place->second;
        if ((kind == qkResourceKind::Any || kind == resource.m_eKind) && wanted(resource)) return &resource;
    }
    return nullptr;
}

qkResource* qkFindResource(qkResourceKind kind, uint32_t nameHash, const qkPackage* package, uint16_t userTag,
                           bool thisPackageOnly) {
    uint32_t localised = qkStringCRCNoCase(qkLanguageCode(qkGetLanguage()), qkStringCRCNoCase("_", nameHash));
    for (uint32_t hash : {nameHash, localised}) {
        auto ofPackage = [&](const qkResource& r) { return package && r.m_iPackageKey == package->m_iKey; };
        if (qkResource* resource = Find(kind, hash, ofPackage)) return resource;
        if (thisPackageOnly) continue;
        auto withTag = [&](const qkResource& r) { return r.m_iUserTag == userTag; };
        if (qkResource* resource = Find(kind, hash, withTag)) return resource;
        if (qkResource* resource = Find(kind, hash, [](const qkResource&) { return true; })) return resource;
    }
    return nullptr;
}

// A resource may free others while it goes, so each is taken out of the table first.
template <class Wanted>
static void Free(Wanted wanted) {
    std::vector<std::unique_ptr<qkResource>> leaving;
    for (auto place = s_apxResources.begin(); place != s_apxResources.end();) {
        if (!wanted(*place->second)) {
            ++place;
            continue;
        }
        leaving.push_back(std::move(place->second));
        place = s_apxResources.erase(place);
    }
}

void qkFreeResource(qkResource* resource) {
    if (!resource) return;
    auto [begin, end] = s_apxResources.equal_range(resource->m_iNameHash);
    auto place = std::find_if(begin, end, [&](const auto& entry) { return entry.second.get() == resource; });
    if (place == end) return;
    std::unique_ptr<qkResource> leaving = std::move(place->second);
    s_apxResources.erase(place);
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
