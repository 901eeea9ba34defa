/*
 * Follows packages from the request until they are unloaded. Modes and data resources write what
 * they hear into one log, and Take() hands it out and empties it, so each comparison shows only
 * what happened since the last one. Loading advances with the frames of Run(), while a forced
 * unload begins within the call itself. The packages one, two and three hold an entry of the same
 * name whose single byte is the package's first letter, which tells where data came from.
 */
#include "Veltra/Resources/PackageManager.h"

#include "Quessa/Kernel/Language.h"
#include "Tests/Veltra/EngineTest.h"
#include "Veltra/Resources/DataResource.h"

// Indexed by the value of CVPackageEvent, so the order must be that of the enum.
static const char* const s_asEvents[] = {"arrived", "loaded", "failed", "unload begins", "freeing", "unloaded"};

class Listener : public CVMode {
public:
    Listener(std::string_view name, std::string& log) : CVMode(name), m_sLog(log) {}
    void OnPackageEvent(CVPackageEvent event, CVPackage& package) override {
        m_sLog += GetName() + ": " + package.GetName() + " " + s_asEvents[int(event)] + "\n";
    }

private:
    // The log belongs to the test and must last as long as events can arrive.
    std::string& m_sLog;
};

class PackageManager : public EngineTest {
protected:
    PackageManager() {
        for (const char* name : {"one", "two", "three"})
            Pack(name, {{HashOfName("data"), qkResourceKind::Set, {uint8_t(name[0])}}});
    }

    // Null for the package means that the data may come from any of them.
    Ref<CVDataResource> Request(CVMode* owner, const char* package) {
        auto data = MakeRef<CVDataResource>(package ? Name(package) : CVAnyPackage, HashOfName("data"));
        std::string name = package ? package : "any";
        data->m_fnEvent = [this, name](CVResourceEvent event, CVResource&, CVResource*) {
            m_sLog += "data of " + name + (event == CVResourceEvent::Loaded ? " loaded\n" : " unloading\n");
        };
        return m_pxEngine->m_xResources.Request(data, owner, false);
    }

    std::string Take() { return std::exchange(m_sLog, {}); }

    CVPackageManager& m_xPackages = m_pxEngine->m_xPackages;
    std::string m_sLog;
};

// Loading screens wait for exactly these steps.
TEST_F(PackageManager, TellsOfEveryStepInOrder) {
    Ref<CVMode> a = Push<Listener>("A", m_sLog), b = Push<Listener>("B", m_sLog);
    Run(1);
    Ref<CVDataResource> one = Request(a.Get(), "one"), two = Request(b.Get(), "two");
    // Asked for first but with the lower priority, so one comes before two in the log. Both modes
    // hear of both packages, whoever asked, and the data is loaded between "arrived" and "loaded".
    m_xPackages.RequestByName("Two", 2, b.Get());
    m_xPackages.RequestByName("One", 4, a.Get());
    Run(20);
    EXPECT_EQ(Take(),
              "A: one arrived\nB: one arrived\ndata of one loaded\nA: one loaded\nB: one loaded\n"
              "A: two arrived\nB: two arrived\ndata of two loaded\nA: two loaded\nB: two loaded\n");
    EXPECT_EQ(one->GetBytes(), std::vector<uint8_t>{'o'});

    // Forced, so the first notices come before any frame has run. The memory goes only in the
    // third frame after that.
    m_xPackages.RequestByName("one", 0, a.Get(), true);
    EXPECT_EQ(Take(), "A: one unload begins\nB: one unload begins\ndata of one unloading\n");
    Run(2);
    EXPECT_EQ(Take(), "");
    Run(1);
    EXPECT_EQ(Take(), "A: one freeing\nB: one freeing\nA: one unloaded\nB: one unloaded\n");
    EXPECT_FALSE(one->IsLoaded());

    // A mode that goes gives its claims up, but the package stays until its room is needed.
    m_pxEngine->m_xModes.QueueRemove(*b);
    b = nullptr;
    Run(5);
    EXPECT_EQ(Take(), "");
    EXPECT_FALSE(two->IsRequested());
    EXPECT_TRUE(m_xPackages.IsLoaded(Name("two")));
}

TEST_F(PackageManager, TellsHowFarItIs) {
    for (const char* name : {"one", "two", "three"}) m_xPackages.RequestByName(name, 4, nullptr);
    Run(1);
    EXPECT_EQ(m_xPackages.GetProgress().m_iAwaited, 3);
    float part = 0;
    // While packages are awaited the part may only grow; once none is left it starts from 0 again.
    while (m_xPackages.GetProgress().m_iAwaited > 0) {
        EXPECT_GE(m_xPackages.GetProgress().m_fPart, part);
        part = m_xPackages.GetProgress().m_fPart;
        Run(1);
    }
    EXPECT_GT(part, 0);
    EXPECT_EQ(m_xPackages.GetProgress().m_fPart, 0);
}

TEST_F(PackageManager, MarksWhatCannotCome) {
    Ref<CVMode> mode = Push<Listener>("A", m_sLog);
    Run(1);
    CVPackage& missing = m_xPackages.RequestByName("nowhere", 4, mode.Get());
    Write("damaged.gcp", {1, 2, 3});
    CVPackage& damaged = m_xPackages.RequestByName("damaged", 2, mode.Get());
    CVPackage& there = m_xPackages.RequestByName("one", 1, mode.Get());
    Run(20);
    EXPECT_TRUE(missing.CannotLoad());
    EXPECT_TRUE(damaged.CannotLoad());
    // The 18 characters are the first line of the log. The package that doesn't exist has the
    // higher priority, yet no line of its own comes before this one.
    EXPECT_EQ(Take().substr(0, 18), "A: damaged failed\n");
    EXPECT_TRUE(there.IsLoaded());
}

TEST_F(PackageManager, TakesRoomFromLowerPriorities) {
    Run(1);
    // Room for two packages. The third one, with priority 4, must displace the one with 1 and
    // leave the one with 2.
    m_xPackages.m_iMemory = qkGetPackageFileSize(nullptr, "one") * 2;
    CVPackage &one = m_xPackages.RequestByName("one", 2, nullptr), &two = m_xPackages.RequestByName("two", 1, nullptr);
    Run(10);
    CVPackage& three = m_xPackages.RequestByName("three", 4, nullptr);
    Run(10);
    EXPECT_TRUE(one.IsLoaded());
    EXPECT_FALSE(two.IsLoaded());
    EXPECT_TRUE(three.IsLoaded());
}

TEST_F(PackageManager, SharesSlots) {
    // Never pushed; it only serves as the one who makes the claims.
    CVMode owner("Owner");
    CVPackageSlotGroup& slot = m_xPackages.AddSlotGroup("single", 1);
    Name group = "single";
    CVPackage &one = m_xPackages.FindOrAddPackage("one"), &two = m_xPackages.FindOrAddPackage("two");
    // The group is given by name and must be set before the requests, which then compete for its
    // single slot.
    one.m_xSlotGroup = two.m_xSlotGroup = group;
    m_xPackages.Request(one, 4, nullptr);
    Run(10);
    m_xPackages.Request(two, 4, &owner);
    CVPackage& three = m_xPackages.RequestByName("three", 1, nullptr);
    Run(10);
    EXPECT_FALSE(two.IsLoaded());
    EXPECT_TRUE(three.IsLoaded());  // it needs no slot and doesn't wait behind the other

    m_xPackages.Request(one, 0, nullptr, true);
    Run(10);
    EXPECT_TRUE(two.IsLoaded());

    // The group lasts as long as two occupies its slot. Once the claim on two is given up, both
    // go, though a package without a slot would stay loaded.
    m_xPackages.ReleaseSlotGroup(slot);
    Run(10);
    EXPECT_TRUE(m_xPackages.FindSlotGroup(group));
    EXPECT_EQ(m_xPackages.RequestByHash("two", 0, &owner), &two);
    // A hash can't be turned back into a name, so only packages already known can be requested by
    // it.
    EXPECT_FALSE(m_xPackages.RequestByHash("four", 1, &owner)) << "nobody has named it yet";
    Run(10);
    EXPECT_FALSE(m_xPackages.FindSlotGroup(group));
    EXPECT_FALSE(two.IsLoaded());
}

TEST_F(PackageManager, FindsDataInAnyPackage) {
    Ref<CVDataResource> data = Request(nullptr, nullptr);
    m_xPackages.RequestByName("one", 1, nullptr);
    m_xPackages.RequestByName("two", 1, nullptr);
    Run(10);
    EXPECT_EQ(data->GetBytes(), std::vector<uint8_t>{'o'});
    Take();
    // The data moves to the other package within this call, without a frame in between.
    m_xPackages.RequestByName("one", 0, nullptr, true);
    EXPECT_EQ(Take(), "data of any unloading\ndata of any loaded\n");
    EXPECT_EQ(data->GetBytes(), std::vector<uint8_t>{'t'});
}

// It is still there, though nobody has claimed it when the data was asked for.
TEST_F(PackageManager, FindsDataInAPackageThatIsClaimedAgain) {
    CVPackage& one = m_xPackages.RequestByName("one", 4, nullptr);
    Run(10);
    // Not forced: the package loses its claim but stays loaded. Data asked for now doesn't take it
    // from there until somebody claims the package again, and then gets it at once.
    m_xPackages.Request(one, 0, nullptr);
    Ref<CVDataResource> data = Request(nullptr, nullptr);
    EXPECT_FALSE(data->IsLoaded());
    m_xPackages.Request(one, 4, nullptr);
    EXPECT_TRUE(data->IsLoaded());
}

TEST_F(PackageManager, LocalisesByFolder) {
    // The folder of the language stands before the last part of the path: Menus\Title becomes
    // menus/d/title for language 2.
    Pack("menus/d/title", {{HashOfName("data"), qkResourceKind::Set, {'d'}}});
    qkSetLanguage(2);
    CVPackage& title = m_xPackages.FindOrAddPackage("Menus\\Title");
    title.m_bLocalised = true;
    m_xPackages.Request(title, 4, nullptr);
    Run(10);
    EXPECT_TRUE(title.IsLoaded());

    // Unlike the call above, this happens with a localised package in use, which must be looked
    // for again in the new folder. Changing back also gives a package that failed another try.
    CVEngine::SetLanguage(1);  // where there is none
    Run(10);
    EXPECT_TRUE(title.CannotLoad());
    CVEngine::SetLanguage(2);
    Run(10);
    EXPECT_TRUE(title.IsLoaded());
}

TEST_F(PackageManager, ReadsPackagesWithinTheMainOne) {
    // A package within another is an entry under the hash of its file name, with its extension.
    Pack("all", {{HashOfName("inner.gcp"), qkResourceKind::Set,
                  WritePackage("inner", {{HashOfName("data"), qkResourceKind::Set, {'i'}}})}});
    EXPECT_FALSE(m_xPackages.OpenMainPackage("nothing"));
    EXPECT_TRUE(m_xPackages.OpenMainPackage("all"));
    Ref<CVDataResource> data = Request(nullptr, "inner");
    m_xPackages.RequestByName("inner", 4, nullptr);
    Run(10);
    EXPECT_EQ(data->GetBytes(), std::vector<uint8_t>{'i'});
}

TEST_F(PackageManager, BearsChangesOfMind) {
    CVPackage& one = m_xPackages.RequestByName("one", 4, nullptr);
    Run(1);
    EXPECT_EQ(one.GetState(), CVPackageState::Loading);
    // Taken back while still loading. That must end as not loaded, not as a failure, or it could
    // not be requested again.
    m_xPackages.Request(one, 0, nullptr, true);
    Run(10);
    EXPECT_EQ(one.GetState(), CVPackageState::NotLoaded);
    EXPECT_FALSE(one.CannotLoad());

    m_xPackages.Request(one, 4, nullptr);
    Run(10);
    Ref<CVDataResource> data = Request(nullptr, "one");
    m_xPackages.Request(one, 0, nullptr, true);
    // The unload has already begun and isn't called off: the data is gone after one frame and
    // comes back when the package has been loaded again.
    m_xPackages.Request(one, 4, nullptr);
    Run(1);
    EXPECT_FALSE(data->IsLoaded());
    Run(10);
    EXPECT_TRUE(data->IsLoaded());
}
