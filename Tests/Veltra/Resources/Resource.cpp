/*
 * Requests resources from two packages and checks when they load, who shares them and what a
 * parent hears of its linked children. The fixture packs "world" and "sector", each with an entry
 * of the same name that holds one byte, the package's first letter, so the bytes tell which
 * package was read. Tests then load and unload the packages in different orders and look at the
 * resource after a few frames.
 */
#include "Veltra/Resources/Resource.h"

#include "Tests/Veltra/EngineTest.h"
#include "Veltra/Resources/DataResource.h"

constexpr Name World = "world", Sector = "sector", Data = "data";

class Resource : public EngineTest {
protected:
    Resource() {
        for (const char* name : {"world", "sector"}) Pack(name, {{Data, qkResourceKind::Set, {uint8_t(name[0])}}});
    }
    Ref<CVDataResource> Request(CVResourceSource source, CVMode* owner = nullptr, bool share = false) {
        return m_xResources.Request(MakeRef<CVDataResource>(Name(), Data), owner, source, World, Sector, share);
    }
    // Runs five frames after the request, so that the change has reached the resources before a
    // test looks at them.
    void SetLoaded(const char* package, bool loaded) {
        m_pxEngine->m_xPackages.RequestByName(package, loaded ? 4 : 0, nullptr, true);
        Run(5);
    }

    CVResourceManager& m_xResources = m_pxEngine->m_xResources;
};

TEST_F(Resource, NeedsTheSectorsPackageToo) {
    Ref<CVDataResource> both = Request(CVResourceSource::WorldWithSector);
    // Tries both orders of loading. One package alone must not load the resource, and losing
    // either one unloads it; the last call leaves both unloaded for the next order.
    for (auto [first, second] : {std::pair("world", "sector"), std::pair("sector", "world")}) {
        SetLoaded(first, true);
        EXPECT_FALSE(both->IsLoaded());
        SetLoaded(second, true);
        EXPECT_TRUE(both->IsLoaded());
        // Both packages have an entry of this name; the 'w' shows that the bytes come from the
        // world's.
        EXPECT_EQ(both->GetBytes(), std::vector<uint8_t>{'w'});
        SetLoaded(first, false);
        EXPECT_FALSE(both->IsLoaded());
        SetLoaded(second, false);
    }
    EXPECT_FALSE(Request(CVResourceSource::None)->IsRequested());
}

TEST_F(Resource, IsSharedWithinItsOwner) {
    CVMode a("A"), b("B");
    Ref<CVDataResource> first = Request(CVResourceSource::World, &a, true);
    EXPECT_EQ(Request(CVResourceSource::World, &a, true), first);
    EXPECT_EQ(Request(CVResourceSource::Any, &a, true), first);
    EXPECT_FALSE(Request(CVResourceSource::World, &a, false) == first);
    EXPECT_FALSE(Request(CVResourceSource::Sector, &a, true) == first);
    EXPECT_FALSE(Request(CVResourceSource::World, &b, true) == first);
    EXPECT_EQ(a.FindResource(Data, World, CVResourceType::Data), first.Get());
    EXPECT_EQ(a.FindResource(Data), first.Get());
    EXPECT_EQ(a.FindResource(Data, Sector), nullptr);
    EXPECT_EQ(a.FindResource(Data, World, CVResourceType::Texture), nullptr);
    a.ReleaseResources(CVResourceType::Texture);
    EXPECT_TRUE(first->IsRequested());
    // This drops the last reference. The mode must then find nothing, so being its owner doesn't
    // keep a resource alive.
    first = nullptr;
    EXPECT_EQ(a.FindResource(Data), nullptr);
    Ref<CVDataResource> held = Request(CVResourceSource::World, &a);
    a.ReleaseResources();
    EXPECT_FALSE(held->IsRequested());
}

// Hears of its children.
class Parent : public CVDataResource {
public:
    Parent() : CVDataResource(World, Data) {}
    void OnChildLoaded(CVResource&, bool loaded) override { m_iLoaded += loaded ? 1 : -1; }
    int m_iLoaded = 0;
};

TEST_F(Resource, KeepsItsChildrenAndHearsOfThem) {
    auto parent = MakeRef<Parent>();
    m_xResources.Request(parent, nullptr, false);
    std::string log;
    parent->m_fnEvent = [&](CVResourceEvent event, CVResource&, CVResource*) { log += char('0' + int(event)); };
    CVDataResource* child = nullptr;
    {
        Ref<CVDataResource> held = Request(CVResourceSource::Sector);
        child = held.Get();
        // From the end of this block the link alone keeps the child alive, and the raw pointer
        // relies on that until the unlinking.
        CVResourceManager::LinkResources(*parent, held);
    }
    SetLoaded("world", true);
    EXPECT_EQ(std::exchange(log, ""), "0");
    SetLoaded("sector", true);
    EXPECT_EQ(std::exchange(log, ""), "2");
    EXPECT_EQ(parent->m_iLoaded, 1);
    SetLoaded("world", false);
    // The sector's package is still loaded, yet the parent is told that its child is gone, since a
    // child counts only while the parent is loaded itself. Loading the parent again brings the
    // child back with it, as "02".
    EXPECT_EQ(std::exchange(log, ""), "13");
    EXPECT_EQ(parent->m_iLoaded, 0);
    SetLoaded("world", true);
    EXPECT_EQ(std::exchange(log, ""), "02");
    CVResourceManager::UnlinkResources(*parent, *child);
    EXPECT_EQ(std::exchange(log, ""), "3");
    EXPECT_EQ(parent->m_iLoaded, 0);
}
