// The disc's cities and the tables that they share, held against each other.
#include <regex>

#include "Game/Characters/CharacterPartManager.h"
#include "Game/Characters/CharacterPartRecords.h"
#include "Game/Characters/People/PeopleRecords.h"
#include "Game/Characters/Pets/PetRecords.h"
#include "Game/Characters/Scenes/SceneFunctions.h"
#include "Game/Characters/Scenes/SceneRecords.h"
#include "Game/Common/SpeechRecords.h"
#include "Game/Content/MagazineRecords.h"
#include "Game/Hub/Places/PlaceRecords.h"
#include "Game/Hub/Places/SpawnRecords.h"
#include "Game/Phone/PhonePageRecords.h"
#include "Game/Tasks/Posing/PosingGameRecords.h"
#include "Game/Tasks/TaskFunctions.h"
#include "Game/Tasks/TaskRecords.h"
#include "Tests/Game/App/GameClasses.h"
#include "Tools/Worlds/WorldSource.h"
#include "Veltra/Engine/EngineClasses.h"
#include "Veltra/Overlays/StringOverlay.h"
#include "Veltra/World/Nodes/DataTable.h"

// Tasks and talks that the scripts of a node begin, or those of a task at its end.
struct TaskWalk : CVFieldList {
    void Actions(CVActionList& actions) override {
        for (const Ref<CVActionListEntry>& entry : actions.m_apxEntries) {
            if (const auto* action = dynamic_cast<const ActivateTaskParms*>(entry.Get()))
                m_aiTasks.insert(action->m_iTask);
            if (const auto* action = dynamic_cast<const PlayConversationParms*>(entry.Get()))
                m_aiTalks.insert(action->m_iConversation);
        }
    }

    std::set<int> m_aiTasks, m_aiTalks;
};

// Reading them takes long, so all tests share them.
struct CityFiles : GameClasses {
    CityFiles() {
        CVRegisterEngineClasses(m_xRecords);
        m_xCommon = Read("common");
        for (const char* city : {"hub_s1", "hub_s2", "hub_s3"}) m_axCities.push_back(Read(city));
    }

    static WorldFile Read(const std::string& name) {
        std::string file = "Disc/Worlds/" + name + ".yaml";
        return ReadWorld(file, YAML::LoadFile(file));
    }

    WorldFile m_xCommon;
    std::vector<WorldFile> m_axCities;
};

struct Cities : testing::Test {
    using Nodes = std::vector<CVNodeTemplate>;

    static void SetUpTestSuite() { m_pxFiles = std::make_unique<CityFiles>(); }
    static void TearDownTestSuite() { m_pxFiles.reset(); }

    static void ForEach(const Nodes& nodes, const std::function<void(const CVNodeTemplate&)>& use) {
        for (const CVNodeTemplate& node : nodes) {
            use(node);
            if (node.m_axChildren) ForEach(*node.m_axChildren, use);
        }
    }
    static void ForEachNode(const WorldFile& world, const std::function<void(const CVNodeTemplate&)>& use) {
        for (const CVSectorRecord& sector : world.m_axSectors) ForEach(sector.m_axNodes.value_or(Nodes()), use);
    }

    // Of the table with this name, or of all.
    template <class Row>
    static std::vector<Row> ListRows(const WorldFile& world, Name table = {}) {
        std::vector<Row> rows;
        ForEachNode(world, [&](const CVNodeTemplate& node) {
            const auto* record = dynamic_cast<const CVDataTableRecord*>(node.m_pxRecord.Get());
            if (!record || (table && table != Name(node.m_sName))) return;
            for (const ECClassRef& row : record->m_axRows) {
                if (const auto* values = dynamic_cast<const Row*>(row.m_pxValues.Get())) rows.push_back(*values);
            }
        });
        return rows;
    }

    template <class Row>
    static std::set<int> ListNumbers(const std::vector<Row>& rows, int32_t Row::*number) {
        std::set<int> numbers;
        for (const Row& row : rows) EXPECT_TRUE(numbers.insert(row.*number).second) << row.*number << " is there twice";
        return numbers;
    }

    // Of all files of a table.
    static std::set<Name> ListTexts(const std::string& table) {
        std::set<Name> keys;
        for (const auto& file : std::filesystem::directory_iterator("Disc/Packages/common")) {
            if (!file.path().filename().string().starts_with(table)) continue;
            for (const auto& text : YAML::LoadFile(file.path())) keys.insert(text.first.as<std::string>());
        }
        return keys;
    }

    // By talks that somebody begins, by icons in the street, by scripts, and backstage.
    static std::set<int> ListOffers(const WorldFile& city) {
        std::set<int> offers, topics;
        ForEachNode(city, [&](const CVNodeTemplate& node) {
            TaskWalk scripts;
            node.m_pxRecord->Fields(scripts);
            if (node.m_xEntityClass.m_pxValues) node.m_xEntityClass.m_pxValues->Fields(scripts);
            offers.merge(scripts.m_aiTasks);
            topics.merge(scripts.m_aiTalks);
            const auto* trigger = dynamic_cast<const CECTaskTrigger*>(node.m_xEntityClass.m_pxValues.Get());
            if (trigger) offers.insert(trigger->m_iTask);
            const auto* show = dynamic_cast<const CECFashionEvent*>(node.m_xEntityClass.m_pxValues.Get());
            if (show) offers.insert(show->m_xTask.m_iTask);
            const auto* talk = dynamic_cast<const CECConversationTrigger*>(node.m_xEntityClass.m_pxValues.Get());
            if (talk) topics.insert(talk->m_iConversation);
        });
        for (const auto& topic : ListRows<CECConversationListDTHeader>(city)) topics.insert(topic.m_iConversation);
        for (const auto& talk : ListRows<CECConversationDTHeader>(city)) {
            if (talk.m_bOffersTask && topics.contains(talk.m_iConversation)) offers.insert(talk.m_iOfferedTask);
        }
        return offers;
    }

    static inline std::unique_ptr<CityFiles> m_pxFiles;
    const WorldFile& m_xCommon = m_pxFiles->m_xCommon;
    const std::vector<WorldFile>& m_axCities = m_pxFiles->m_axCities;

    // What nobody can cancel begins when another task ends: to go on with it, or only to show what it pays.
    std::set<int> ListFollowing(bool pays) const {
        std::set<int> tasks;
        for (const auto& row : ListRows<CECTaskDTHeader>(m_xCommon)) {
            if (!row.m_bCancellable && (row.m_iReward > 0) == pays) tasks.insert(row.m_iTask);
        }
        return tasks;
    }
    const std::set<int> m_aiRewards = ListFollowing(true), m_aiSequels = ListFollowing(false);
};

TEST_F(Cities, OfferEachTaskOnce) {
    // "hub=course" has the first one, the stage of two players the others.
    const std::set<int> missing = {89, 118, 119, 120, 121, 122, 123, 124, 125, 126};
    // The phone's lessons, Sandro's race, the fashion show, what is known for good of the race, and the one that only
    // clears the name on the screen.
    const std::set<int> everywhere = {0, 10, 60, 66, 145};
    std::map<int, size_t> offers;
    for (const WorldFile& city : m_axCities) {
        for (int task : ListOffers(city)) ++offers[task];
    }
    for (int task : ListNumbers(ListRows<CECTaskDTHeader>(m_xCommon), &CECTaskDTHeader::m_iTask)) {
        size_t wanted = missing.contains(task) ? 0 : everywhere.contains(task) ? m_axCities.size() : 1;
        if (m_aiRewards.contains(task)) wanted = std::max<size_t>(offers[task], 1);
        EXPECT_EQ(offers[task], wanted) << "task " << task;
        offers.erase(task);
    }
    for (const auto& [task, count] : offers)
        ADD_FAILURE() << "task " << task << " has no row in Disc/Parts/common/tasks";
}

// First to who gives it, so that nobody is without an arrow; then to what it wants.
TEST_F(Cities, LeadToEachTask) {
    // The phone has a button of its own, with some the season is over, and the others are over at once.
    const std::set<int> others = {0, 70, 71, 72, 66, 67, 68, 73, 145};
    // The first steps lead to Odile, Pip offers one task right after the other, her shirt is shown once it is made, and
    // the hall's show is always on.
    const std::set<int> given = {28, 53, 60};
    for (const WorldFile& city : m_axCities) {
        std::set<std::string> names;
        ForEachNode(city, [&](const CVNodeTemplate& node) { names.insert(node.m_sName); });
        for (int task : ListOffers(city)) {
            if (others.contains(task)) continue;
            if (m_aiRewards.contains(task)) {  // without its node it would never end
                EXPECT_TRUE(names.contains("Reward " + std::to_string(task))) << task;
                continue;
            }
            EXPECT_TRUE(names.contains("Way Of Task " + std::to_string(task))) << task;
            EXPECT_TRUE(given.contains(task) || m_aiSequels.contains(task) ||
                        names.contains("Way Past Task " + std::to_string(task)))
                << task;
        }
    }
}

// A task that goes on after another one has the name with which it began.
TEST_F(Cities, NameTasksThatGoOn) {
    std::map<std::string, Name> titles;
    for (const auto& row : ListRows<CECTaskDTHeader>(m_xCommon)) {
        titles["Name Of Task " + std::to_string(row.m_iTask)] = row.m_xTitle.m_iKey;
    }
    for (const WorldFile& city : m_axCities) {
        ForEachNode(city, [&](const CVNodeTemplate& node) {
            const auto* words = dynamic_cast<const CVStringOverlayRecord*>(node.m_pxRecord.Get());
            auto title = titles.find(node.m_sName);
            if (words && title != titles.end()) EXPECT_EQ(Name(words->m_sKey), title->second) << node.m_sName;
        });
    }
}

TEST_F(Cities, SayWhoIsTalkedTo) {
    const std::set<Name> texts = ListTexts("stringtable.uk");
    for (const WorldFile& city : m_axCities) {
        ForEachNode(city, [&](const CVNodeTemplate& node) {
            const auto* person = dynamic_cast<const CECNPC*>(node.m_xEntityClass.m_pxValues.Get());
            if (!person || !person->m_pxConversationList.m_iName) return;
            EXPECT_TRUE(texts.contains(person->m_xPrompt.m_iKey)) << "TALK_TO_" << node.m_sName;
        });
    }
}

// After a talk the girl is where it began. A door within reach of her then would only offer itself once she has gone
// away and come back.
TEST_F(Cities, TalkOutOfReachOfDoors) {
    constexpr float RoomDoor = 110;  // as wide as Disc/Parts/hub/door.yaml has them
    for (const WorldFile& city : m_axCities) {
        struct Door {
            std::string m_sName;
            qmVector m_xPlace;
            float m_fRadius;
        };
        std::vector<Door> doors;
        std::map<Name, std::vector<qmVector>> walks;
        ForEachNode(city, [&](const CVNodeTemplate& node) {
            const auto* door = dynamic_cast<const CECWorldSpawn*>(node.m_xEntityClass.m_pxValues.Get());
            const qmVector& place = node.m_pxRecord->m_xPlacement.m_xPosition;
            if (door) doors.push_back({node.m_sName, place, door->m_fRadius});
            if (dynamic_cast<const CECSectorTeleport*>(node.m_xEntityClass.m_pxValues.Get()))
                doors.push_back({node.m_sName, place, RoomDoor});
            for (const CVNodeTemplate& child : node.m_axChildren.value_or(Nodes()))
                walks[node.m_sName].push_back(child.m_pxRecord->m_xPlacement.m_xPosition);
        });
        EXPECT_FALSE(doors.empty());
        ForEachNode(city, [&](const CVNodeTemplate& node) {
            const auto* person = dynamic_cast<const CECNPC*>(node.m_xEntityClass.m_pxValues.Get());
            if (!person || !person->m_pxConversationList.m_iName) return;
            std::vector<qmVector> places = walks[person->m_pxWanderGroup.m_iName];
            places.push_back(node.m_pxRecord->m_xPlacement.m_xPosition);
            for (const Door& door : doors) {
                for (const qmVector& place : places)
                    EXPECT_GT(qmDistance(place, door.m_xPlace), door.m_fRadius + std::sqrt(person->m_fLookRange))
                        << node.m_sName << " at " << place.x << " " << place.z << ", " << door.m_sName;
            }
        });
    }
}

// What menus list has a title and a picture there.
template <class Row>
static void ExpectTitles(const std::vector<Row>& rows, const std::string& package) {
    std::set<Name> known;
    for (const auto& entry : std::filesystem::directory_iterator("Disc/Packages/" + package)) {
        const std::string file = entry.path().filename();
        if (file.ends_with(".png")) known.insert(entry.path().stem().string());
        if (file.find("texts.uk") == file.npos) continue;
        for (const auto& text : YAML::LoadFile(entry.path())) known.insert(text.first.as<std::string>());
    }
    for (const Row& row : rows) {
        if (!row.m_bListed) continue;
        EXPECT_TRUE(known.contains(row.m_xName.m_iKey)) << "the title of part " << row.m_iPart;
        EXPECT_TRUE(known.contains(row.m_iIcon)) << "the picture of part " << row.m_iPart;
    }
}

TEST_F(Cities, SellEachPartOnce) {
    std::set<int> parts =
        ListNumbers(ListRows<CECCharacterPartDTHeader>(m_xCommon), &CECCharacterPartDTHeader::m_iPart);
    std::vector<int> needed = {CIceSkates};
    for (const auto& [hair, torso, legs, feet] : CGirlsFirstClothes)
        needed.insert(needed.end(), {hair, torso, legs, feet});
    for (int part : needed) EXPECT_TRUE(parts.contains(part)) << "part " << part;
    ListNumbers(ListRows<CECPetPartDTHeader>(CityFiles::Read("petparts")), &CECPetPartDTHeader::m_iPart);
}

TEST_F(Cities, ListPartsWithTitleAndPicture) {
    ExpectTitles(ListRows<CECCharacterPartDTHeader>(m_xCommon), "figures");
    ExpectTitles(ListRows<CECPetPartDTHeader>(CityFiles::Read("petparts")), "petparts");
}

TEST_F(Cities, NameAllThatTheMapShows) {
    const std::set<Name> texts = ListTexts("stringtable.uk");
    for (const WorldFile& city : m_axCities) {
        const auto rows = ListRows<CECGPSLocationDTHeader>(city);
        EXPECT_FALSE(rows.empty());
        for (const CECGPSLocationDTHeader& row : rows) {
            const Name key = row.m_xName.m_iKey;
            EXPECT_TRUE(texts.contains(key)) << "no text has the hash " << std::hex << key;
        }
    }
}

TEST_F(Cities, SayOnlyWhatHasAVoice) {
    const std::vector<CECVoiceDTHeader> rows = ListRows<CECVoiceDTHeader>(m_xCommon);
    std::set<Name> sounds;
    for (const auto& file : std::filesystem::directory_iterator("Disc/Packages/voicegen")) {
        std::string name = file.path().filename();
        sounds.insert(name.substr(0, name.find('.')) + ".wav");
    }
    const std::set<Name> texts = ListTexts("subtitles.uk");
    for (const auto& row : rows) {
        EXPECT_TRUE(sounds.contains(row.m_iSound)) << "the sound of line " << row.m_iLine;
        EXPECT_TRUE(!row.m_xSubtitle.m_iTable || texts.contains(row.m_xSubtitle.m_iKey))
            << "the text of line " << row.m_iLine;
        EXPECT_LT(row.m_iLine, CNoVoiceLine) << "nobody hears it";
    }
    std::set<int> voices = ListNumbers(rows, &CECVoiceDTHeader::m_iLine);
    for (const WorldFile& city : m_axCities) {
        auto expect = [&](int line) { EXPECT_TRUE(voices.contains(line)) << "line " << line; };
        for (const auto& remark : ListRows<CECVoiceListDTHeader>(city)) expect(remark.m_iLine);
        std::vector<CECConversationDTHeader> talks = ListRows<CECConversationDTHeader>(city);
        std::set<int> numbers = ListNumbers(talks, &CECConversationDTHeader::m_iConversation);
        for (const auto& talk : talks) {
            for (size_t i = 0; i < std::size(talk.m_aiLines) && talk.m_abHasLine[i]; ++i) expect(talk.m_aiLines[i]);
        }
        for (const auto& topic : ListRows<CECConversationListDTHeader>(city))
            EXPECT_TRUE(numbers.contains(topic.m_iConversation)) << "conversation " << topic.m_iConversation;
    }
}

// Whoever reads slowly in her language still gets to the end of each line.
TEST_F(Cities, SpeakAsLongAsOneReads) {
    constexpr double BytesASecond = 16384, LettersASecond = 20;
    std::map<Name, double> seconds;
    for (const auto& file : std::filesystem::directory_iterator("Disc/Packages/voicegen")) {
        std::string name = file.path().filename();
        seconds[name.substr(0, name.find('.')) + ".wav"] = double(file.file_size()) / BytesASecond;
    }
    std::map<Name, double> letters;  // of the longest translation
    const auto isLetter = [](char byte) { return (byte & 0xC0) != 0x80; };
    for (const auto& file : std::filesystem::directory_iterator("Disc/Packages/common")) {
        if (!file.path().filename().string().starts_with("subtitles.")) continue;
        for (const auto& text : YAML::LoadFile(file.path())) {
            std::string words = std::regex_replace(text.second.as<std::string>(""), std::regex("\\{.*?\\}"), "");
            double& most = letters[text.first.as<std::string>()];
            most = std::max(most, double(std::ranges::count_if(words, isLetter)));
        }
    }
    for (const auto& row : ListRows<CECVoiceDTHeader>(m_xCommon))
        EXPECT_LE(letters[row.m_xSubtitle.m_iKey], LettersASecond * seconds[row.m_iSound]) << "line " << row.m_iLine;
}

// The results of a task name the magazine when one of its pages has waited for it.
TEST_F(Cities, TellWhatIsInTheMagazine) {
    std::set<int> pages, told;
    for (const char* magazine : {"Magazine", "Magazine_2", "Magazine_3"}) {
        for (const auto& page : ListRows<CECMagazineDTHeader>(CityFiles::Read(magazine))) {
            if (page.m_bNeedsTask) pages.insert(page.m_iTask);
        }
    }
    for (const auto& task : ListRows<CECTaskDTHeader>(m_xCommon)) {
        if (task.m_bInMagazine) told.insert(task.m_iTask);
    }
    EXPECT_EQ(told, pages);
}

// All of them are there at once: a garment that is called like a person would stand in the street.
TEST(Models, HaveNamesOfTheirOwn) {
    std::map<std::string, std::filesystem::path> models;
    for (const char* package : {"figures", "girls", "people", "pets", "petparts", "things", "hub_s1", "common"}) {
        for (const auto& entry : std::filesystem::directory_iterator("Disc/Packages/" + std::string(package))) {
            if (entry.path().extension() != ".glb") continue;
            auto file = std::filesystem::canonical(entry.path());  // some are links to others
            auto [known, isNew] = models.emplace(entry.path().filename(), file);
            EXPECT_TRUE(isNew || known->second == file) << file << " and " << known->second;
        }
    }
}

// Scripts find nodes by their names. Several ways may lead to the same place, but no script names these.
TEST_F(Cities, NameEachNodeOnce) {
    for (const WorldFile& city : m_axCities) {
        std::set<Name> names;
        ForEachNode(city, [&](const CVNodeTemplate& node) {
            if (node.m_sName.empty() || node.m_sName.starts_with("Way ")) return;
            EXPECT_TRUE(names.insert(node.m_sName).second) << node.m_sName;
        });
    }
}
