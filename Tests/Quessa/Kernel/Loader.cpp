/*
 * Checks loading in the background, from the disc and out of a package in memory. A request
 * returns at once, with a package still empty or a plain yes, and the work goes on in
 * qkServiceFiles, frame by frame. Each accepted request ends in one \"ready\" event, whose name
 * and status the fixture collects as text. Statuses seen here are 0 for success, 4 for a damaged
 * package, 5 for a failed read and 6 for a cancelled load.
 */
#include "Quessa/Kernel/Loader.h"

#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/NameHash.h"
#include "Tests/Quessa/Kernel/Disc.h"
#include "Tools/Pack/Sources.h"

class Loader : public DiscTest {
protected:
    // The children are larger than what is read at once, and one of them is damaged.
    Loader() {
        Write("Packages/small.gcp", MakePackage(10));
        Write("pack/large.gcp", MakePackage(600'000));
        Write("pack/us/large.gcp", MakePackage(500'000));
        Write("pack/broken.gcp", {1, 2, 3});
        // Packs what lies in the folder by now, so the children have to be written first. The
        // small package stays outside and is found only through the search path.
        Write("Packages/all.gcp", WritePackage("all", ReadPackageFolder(m_xFolder / "pack")));
        qkSetSearchPaths(qkSearchMode::PathsFirst, {"Packages"});
        qkCreateEvent("ready");
        qkAddEventCallback("ready", [this](const qkEvent& event) {
            m_sEvents +=
                std::string(event.m_sText) + ":" + std::to_string(int(event.Data<qkLoadResult>()->m_eStatus)) + " ";
        });
    }
    ~Loader() override {
        // The listener points to this object, so it goes with its event before the members do.
        qkDeleteEvent("ready");
        qkShutdownLoader();
    }

    static std::vector<uint8_t> MakeBytes(size_t size) {
        std::vector<uint8_t> bytes(size);
        // The second term shifts the pattern every 1000 bytes; otherwise it would repeat every 256
        // and hide blocks put in the wrong place. Byte 1024 is 1, not 0.
        for (size_t i = 0; i < size; ++i) bytes[i] = uint8_t(i * 7 + i / 1000);
        return bytes;
    }
    static std::vector<uint8_t> MakePackage(size_t size) {
        return WritePackage(std::to_string(size), {{HashOfName("bytes"), qkResourceKind::Any, MakeBytes(size)}});
    }
    static bool Holds(const qkPackage& package, size_t size) {
        return qkLoadPackageEntry(package, "bytes") == MakeBytes(size);
    }
    void LetFramesPass(int count) {
        for (; count > 0; --count) {
            Console::Wait();
            qkServiceFiles();
        }
    }

    std::string m_sEvents;
};

TEST_F(Loader, ReadsOnePackageAfterAnother) {
    auto parent = qkOpenPackage("all");
    ASSERT_TRUE(parent);
    EXPECT_EQ(qkGetPackageFileSize(parent.get(), "LARGE"), MakePackage(600'000).size());
    auto large = qkLoadPackageAsync(parent.get(), "large", "ready");
    auto american = qkLoadPackageAsync(parent.get(), "us\\large", "ready");
    auto broken = qkLoadPackageAsync(parent.get(), "broken", "ready");
    auto small = qkLoadPackageAsync(nullptr, "small", "ready");
    // Neither can be found, since small is not in the parent and large is only there. Such
    // requests return null and raise no event.
    EXPECT_FALSE(qkLoadPackageAsync(parent.get(), "small", "ready"));
    EXPECT_FALSE(qkLoadPackageAsync(nullptr, "large", "ready"));
    EXPECT_TRUE(large->m_axEntries.empty());
    LetFramesPass(20);
    // In the order of the requests, not of their sizes. The broken one was accepted, and its
    // damage shows only when it is read.
    EXPECT_EQ(m_sEvents, "large:0 us\\large:0 broken:4 small:0 ");
    EXPECT_TRUE(Holds(*large, 600'000));
    EXPECT_TRUE(Holds(*american, 500'000));
    EXPECT_TRUE(Holds(*small, 10));
}

TEST_F(Loader, TakesPackagesOutOfOneInMemory) {
    qkPackage parent;
    ASSERT_TRUE(qkAdoptPackage(parent, "all", WritePackage("all", ReadPackageFolder(m_xFolder / "pack"))));
    auto large = qkLoadPackageAsync(&parent, "large", "ready");
    // One frame is enough, as nothing has to come from the disc.
    LetFramesPass(1);
    EXPECT_EQ(m_sEvents, "large:0 ");
    EXPECT_TRUE(Holds(*large, 600'000));
}

TEST_F(Loader, ReadsPlainFiles) {
    const std::vector<uint8_t> poem = MakeBytes(300'000);
    Write("Packages/poem.txt", poem);
    std::vector<uint8_t> read;
    qkAddEventCallback("ready", [&](const qkEvent& event) {
        const auto* result = event.Data<qkLoadResult>();
        EXPECT_EQ(result->m_iValue, 7u);
        read.assign(result->m_aiBytes.begin(), result->m_aiBytes.end());
    });
    EXPECT_TRUE(qkLoadFileAsync("poem.txt", "ready", 7));
    EXPECT_FALSE(qkLoadFileAsync("prose.txt", "ready"));
    LetFramesPass(10);
    EXPECT_EQ(read, poem);

    EXPECT_TRUE(qkLoadFileAsync("poem.txt", "ready", 7));
    // The request was accepted while the file was whole, so the failure arrives through the event,
    // with no bytes.
    std::filesystem::resize_file(m_xFolder / "Packages/poem.txt", 1000);  // its end can't be read any more
    LetFramesPass(10);
    EXPECT_TRUE(read.empty());
    EXPECT_EQ(m_sEvents, "poem.txt:0 poem.txt:5 ");
}

TEST_F(Loader, CancelsWhatIsNoLongerWanted) {
    auto parent = qkOpenPackage("all");
    auto first = qkLoadPackageAsync(parent.get(), "large", "ready");
    auto second = qkLoadPackageAsync(nullptr, "small", "ready");
    auto third = qkLoadPackageAsync(nullptr, "small", "ready");
    EXPECT_TRUE(qkCancelLoad(*first));
    EXPECT_FALSE(qkCancelLoad(*first));
    // Giving up the package cancels its load as well, while the third request for the same name
    // goes on.
    second.reset();
    LetFramesPass(10);
    EXPECT_EQ(m_sEvents, "large:6 small:6 small:0 ");
    EXPECT_TRUE(first->m_axEntries.empty());
    // It has been loaded, so there is nothing left to cancel.
    EXPECT_FALSE(qkCancelLoad(*third));
}
