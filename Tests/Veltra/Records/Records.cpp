// Records with everything that a list can name.
#include <gtest/gtest.h>

#include "Tests/Damage.h"
#include "Veltra/Records/ActionList.h"
#include "Veltra/Records/EntityClass.h"
#include "Veltra/Records/RecordTokens.h"
#include "Veltra/Records/ResourceRef.h"

namespace {

// An action whose parameters include a node known by name, which gets its handle only when the
// nodes are linked.
struct RingBell : CVActionListEntry {
    static constexpr CVScriptInfo Info{"Ring Bell", 0x597147b2};

    ECNodeRef m_pxBell;
    int8_t m_iTimes = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxBell, m_iTimes); }
    void Run() override {}
};

// The schema 0x1234 is the one that the texts below must carry for their values to be taken. The
// default width of 80 shows where they were not.
struct CECDoor : CECEntityClass {
    static constexpr ECInfo Info{1, "Front Door", "CDoor", 0x1234};

    float m_fWidth = 80;
    CVActionList m_xOnOpen;

    void Fields(CVFieldList& list) override { LIST(m_fWidth, m_xOnOpen); }
};

// Is neither registered nor given an Info of its own; it serves only as an object with whole
// numbers to blend.
struct CECClock : CECEntityClass {
    uint32_t m_iNumber = 0;
    ECAmount<int32_t> m_iTicks;

    void Fields(CVFieldList& list) override { LIST(m_iNumber, m_iTicks); }
};

struct House {
    std::string m_sName;
    ECClassRef m_xDoor;
    ECOverride<int8_t> m_xFloors;
    std::optional<qmVector> m_xGarden;
    // Houses within houses make the reader and the writer call Fields() of the same type again
    // from within.
    std::vector<House> m_axAnnexes;

    void Fields(CVFieldList& list) { LIST(m_sName, m_xDoor, m_xFloors, m_xGarden, m_axAnnexes); }
};

// Knows a single node, the bell, and answers null for any other name.
struct World : CVNodeFinder {
    Ref<CVNodeHandle> FindNodeHandle(Name name) const override { return name == Name("bell") ? m_pxBell : nullptr; }
    CVSector* FindSector(Name) const override { return nullptr; }

    Ref<CVNodeHandle> m_pxBell = MakeRef<CVNodeHandle>();
};

struct Records : testing::Test {
    Records() {
        m_xClasses.Register<CECDoor>();
        m_xScripts.Register<RingBell>();
    }

    // The name differs in case from the one in Info, so each door made here also relies on look-up
    // that ignores case. Find() must succeed, as its result is dereferenced at once.
    Ref<CECDoor> MakeDoor() const {
        return RefCast<CECDoor>(m_xClasses.CreateDefault(*m_xClasses.Find(Name("FRONT door"))));
    }
    // The bell has only its name here; the handle stays empty until LinkNodes() is called on the
    // door that holds the call.
    Ref<RingBell> MakeCall() const {
        auto call = CVMakeCall<RingBell>(*m_xScripts.FindAction(Name("ringbell")));
        call->m_pxBell.m_iName = "bell";
        call->m_xTiming.m_xDelay = {true, 30};
        return call;
    }
    House MakeHouse() const {
        Ref<CECDoor> door = MakeDoor();
        // Differs from the default of 80, so a width that was not read can't pass for this one.
        door->m_fWidth = 90;
        door->m_xOnOpen.m_apxEntries = {MakeCall(), MakeCall()};
        House house{"Mill", {ECClassRef::Use::Own, door}, {true, 3}, qmVector{1, 2, 3}, {}};
        // The list copies the house before the assignment, while its annexes are still empty. The
        // second annex is thus a mill without annexes, and the nesting ends there.
        house.m_axAnnexes = {{"Shed", {}, {}, {}, {}}, house};
        return house;
    }

    CECEntityClassRegistry m_xClasses;
    CVScriptTables m_xScripts;
};

std::vector<uint8_t> Write(House& house, CVTokenForm form = CVTokenForm::Binary) {
    std::vector<uint8_t> bytes;
    CVWriteTokens(bytes, form, house);
    return bytes;
}

}  // namespace

TEST_F(Records, AreReadAsTheyWereWritten) {
    House house = MakeHouse();
    for (CVTokenForm form : {CVTokenForm::Text, CVTokenForm::Binary}) {
        House again;
        std::vector<uint8_t> bytes = Write(house, form);
        CVTokenStream stream(bytes, form == CVTokenForm::Text);
        ASSERT_TRUE(CVReadTokens(stream, again));
        EXPECT_EQ(Write(again, form), bytes);
        EXPECT_EQ(stream.GetErrorCount(), 0);
        // Annex 1 is the copy of the mill with its door; annex 0 is the shed, which was given
        // none.
        auto door = RefCast<CECDoor>(again.m_axAnnexes[1].m_xDoor.Take(nullptr));
        EXPECT_EQ(door->m_fWidth, 90);
        // The door's Fields() doesn't list the node class, so it comes from Info and not from the
        // tokens.
        EXPECT_EQ(door->m_xNodeClass, ClassName("CDoor"));
        EXPECT_EQ(door->m_xOnOpen.m_apxEntries[1]->m_xTiming.m_xDelay.m_iTime, 30);
        EXPECT_FALSE(again.m_axAnnexes[0].m_xDoor.Take(nullptr));
    }
}

// What cannot be used is left out, and reading goes on behind it.
TEST_F(Records, LeaveOutWhatDoesNotFit) {
    // A door is its class name, its use (1 with values of its own, 0 shared), two hexadecimal
    // numbers of which the second is the schema, the number of tokens that follow, and those
    // tokens. "2 70.0 0" is thus two tokens: a width of 70 and no actions. The count lets the
    // reader pass over values it can't take; the door then keeps its default width of 80.
    struct {
        const char* m_sText;
        int m_iErrors;
        float m_fWidth;  // 0: there is no door
    } cases[] = {
        {R"("front door" 1 0x00000001 0x00001234 2 70.0 0)", 0, 70},
        {R"("front door" 1 0x00000001 0x00001235 2 70.0 0)", 1, 80},    // another schema
        {R"("front door" 1 0x00000001 0x00001234 3 70.0 0 0)", 1, 80},  // more than it takes
        {R"("front door" 1 0x00000001 0x00001234 2 70.0 900)", 1, 80},  // 900 actions
        {R"("back door" 1 0x00000001 0x00001234 2 70.0 0)", 1, 0},
        {R"("front door" 0 0x00000001 0x00001234 0)", 0, 80},  // the shared one
        {R"("front door" 1 0x00000001 0x00001234 13 70.0 1 0x00000007 0 0 0 0 1 0 0 0 1 0x00000000)", 0, 70},
    };
    for (const auto& c : cases) {
        // The zeros are the remaining members of the house, all empty. They only fit if reading
        // goes on at the right token behind the door, which the check for no bytes left confirms.
        std::string text = std::string("House ") + c.m_sText + " 0 0 0 0";
        CVTokenStream stream({reinterpret_cast<const uint8_t*>(text.data()), text.size()}, true);
        House house;
        // A door that doesn't fit adds to the error count, but reading the house as a whole still
        // succeeds.
        ASSERT_TRUE(CVReadTokens(stream, house)) << c.m_sText;
        EXPECT_EQ(stream.GetErrorCount(), c.m_iErrors) << c.m_sText;
        EXPECT_EQ(stream.GetBytesLeft(), 0u) << c.m_sText;
        auto door = RefCast<CECDoor>(house.m_xDoor.Take(nullptr));
        EXPECT_EQ(door ? door->m_fWidth : 0, c.m_fWidth) << c.m_sText;
        EXPECT_EQ(house.m_xDoor.m_bMissing, !door);
    }
}

// A row's class stands once in front of it.
TEST_F(Records, ReadRowsOfValues) {
    struct Item {
        int32_t m_iNumber = 0;
        ECRowValues m_xValues;
        void Fields(CVFieldList& list) { LIST(m_iNumber, m_xValues); }
    };
    struct Street {
        ECRowClass m_xClass;
        std::vector<Item> m_axItems;
        void Fields(CVFieldList& list) {
            LIST(m_xClass);
            // Has to stand between the two lists: the class must be read before it is announced,
            // and announced before the items, whose values are read by it.
            list.RowsOf(m_xClass);
            LIST(m_axItems);
        }
    };
    // Behind the class stands the number of items, then each item's number and, if the class has
    // values of its own, that row's values with their schema and token count. Without a class or
    // with a shared one the rows are bare numbers, as in "2 7 8". An unknown class counts as one
    // error, not one for each row, and its rows are still passed over correctly, so the second
    // item keeps its number 8.
    struct {
        std::string m_sText;
        float m_fWidth;  // of the second door; 0: there is none
        int m_iErrors;
    } cases[] = {
        {R"("<noentclass>" 2 7 8)", 0, 0},
        {R"("front door" 1 0x0 0x00001234 0 2 7 0x1 0x00001234 2 60.0 0 8 0x1 0x00001234 2 70.0 0)", 70, 0},
        {R"("front door" 1 0x0 0x00001234 0 2 7 0x1 0x00001234 2 60.0 0 8 0x1 0x00001235 2 70.0 0)", 80, 1},
        {R"("front door" 0 0x0 0x00001234 0 2 7 8)", 80, 0},  // they share one
        {R"("back door" 1 0x0 0x00001234 0 2 7 0x1 0x00001234 2 60.0 0 8 0x1 0x00001234 2 70.0 0)", 0, 1},
    };
    for (const auto& c : cases) {
        CVTokenStream stream({reinterpret_cast<const uint8_t*>(c.m_sText.data()), c.m_sText.size()}, true);
        Street street;
        ASSERT_TRUE(CVReadTokens(stream, street)) << c.m_sText;
        EXPECT_EQ(stream.GetErrorCount(), c.m_iErrors) << c.m_sText;
        EXPECT_EQ(stream.GetBytesLeft(), 0u) << c.m_sText;
        ASSERT_EQ(street.m_axItems.size(), 2u);
        EXPECT_EQ(street.m_axItems[1].m_iNumber, 8);
        auto door = RefCast<CECDoor>(street.m_axItems[1].m_xValues.m_pxValues);
        EXPECT_EQ(door ? door->m_fWidth : 0, c.m_fWidth) << c.m_sText;
    }
}

TEST_F(Records, ShareTheirDefaults) {
    Ref<CECDoor> values = MakeDoor();
    values->m_fWidth = 100;
    // Taken before the change, to show that whoever already holds the shared object sees the new
    // width.
    Ref<CECEntityClass> shared = ECClassRef{ECClassRef::Use::Shared, MakeDoor()}.Take(nullptr);
    // ChangeShared puts the given values into the shared object and hands out that one, not the
    // door passed in.
    Ref<CECEntityClass> changed = ECClassRef{ECClassRef::Use::ChangeShared, values}.Take(nullptr);
    EXPECT_EQ(shared, changed);
    EXPECT_EQ(RefCast<CECDoor>(shared)->m_fWidth, 100);
    // Only the shared object is passed on as it is; any other door is copied.
    EXPECT_EQ(m_xClasses.CloneOrShare(shared), shared);
    EXPECT_FALSE(m_xClasses.CloneOrShare(values) == values);
}

// A float has 24 bits of precision: 0xffffffff would become 4294967296, which no longer fits into
// 32 bits. At a blend of 1 the target must therefore arrive exactly, and it must itself stay
// untouched.
TEST(RecordBlend, LargeNumbersStayWhatTheyAre) {
    CECClock from, to, between;
    to.m_iNumber = 0xffffffff;
    to.m_iTicks = 0x7fffffff;
    between.Lerp(from, to, 1);
    for (const CECClock* clock : {&between, &to}) {
        EXPECT_EQ(clock->m_iNumber, 0xffffffff);
        EXPECT_EQ(clock->m_iTicks, 0x7fffffff);
    }
}

TEST_F(Records, CopyTheirScripts) {
    Ref<CECDoor> door = MakeDoor();
    door->m_xOnOpen.m_apxEntries = {MakeCall()};
    auto copy = RefCast<CECDoor>(m_xClasses.CloneOrShare(door));
    World world;
    copy->LinkNodes(&world);
    // A reference into the copy, so that it also shows the unlinking further down.
    auto& bell = static_cast<RingBell&>(*copy->m_xOnOpen.m_apxEntries[0]).m_pxBell;
    EXPECT_EQ(bell.m_pxHandle, world.m_pxBell);
    // The original must have actions of its own; if the copy shared them, linking it would link
    // the original too.
    EXPECT_FALSE(static_cast<RingBell&>(*door->m_xOnOpen.m_apxEntries[0]).m_pxBell.m_pxHandle);
    copy->LinkNodes(nullptr);
    EXPECT_FALSE(bell.m_pxHandle);
}

// The written value counts from the lowest bit: entries 0 and 4 give 0x01 + 0x10 = 0x11. In memory
// they count from the highest, bits 31 and 27, which gives 0x88000000. Reading and writing must
// both turn the order round.
TEST_F(Records, WriteSetsFromTheLowestBit) {
    ECBitSet set = {0, 4}, again;
    std::vector<uint8_t> bytes;
    CVWriteTokens(bytes, CVTokenForm::Binary, set);
    EXPECT_EQ(bytes, (std::vector<uint8_t>{5, 0, 0, 0, 0x11}));
    CVTokenStream stream(bytes);
    ASSERT_TRUE(CVReadTokens(stream, again));
    EXPECT_EQ(again.m_iBits, 0x88000000);
    EXPECT_TRUE(again.Has(4));
}

TEST_F(Records, BearDamage) {
    House house = MakeHouse();
    // Whether reading succeeds doesn't matter here, so its result is dropped.
    Damage(Write(house), [](const std::vector<uint8_t>& bytes) {
        House damaged;
        CVTokenStream stream(bytes, false);
        CVReadTokens(stream, damaged);
    });
}
