/*
 * Takes messages through a phone store: they wait in a pending queue, and DeliverPendingMessages
 * moves them to the inbox once the phone is down, where they count as unread. The inbox hands out
 * slots that stay valid while other messages go. A task list with one reminder lives beside them,
 * and all of it must survive a round of Write and Read.
 */
#include "Game/Progress/PhoneStore.h"

#include <gtest/gtest.h>

#include "Tests/Damage.h"

namespace {

struct PhoneStore : testing::Test {
    std::vector<int> ListContacts() const {
        std::vector<int> contacts;
        for (size_t i = 0; i < m_xStore.m_xInbox.m_iCount; ++i)
            contacts.push_back(m_xStore.m_xInbox.m_axItems[i].m_iContact);
        return contacts;
    }

    CPhoneStore m_xStore;
};

}  // namespace

TEST_F(PhoneStore, RingsWhenThePlayerHasPutItAway) {
    m_xStore.m_bPhoneUp = true;
    m_xStore.AddTextMessage({.m_xTextKey = "HELLO", .m_iContact = 1});
    EXPECT_EQ(m_xStore.m_xInbox.m_iCount, 0u);
    m_xStore.m_bPhoneUp = false;
    m_xStore.DeliverPendingMessages();
    EXPECT_TRUE(m_xStore.m_bRings && m_xStore.m_bMessageWaits);
    EXPECT_EQ(m_xStore.m_iUnread, 1);

    // Most texts have no contact: they don't replace each other.
    for (const char* text : {"LAPS", "SONGS"}) m_xStore.AddPendingMessage({.m_xTextKey = text});
    m_xStore.DeliverPendingMessages();
    EXPECT_EQ(m_xStore.m_iUnread, 3);
    // A default message carries the contact that LAPS and SONGS were given, so both go and the
    // unread count falls from 3 to 1.
    m_xStore.RemoveInboxMessagesOf(CPDAMessage().m_iContact);

    // The next answer takes the place of the last one of its kind, unread or not.
    m_xStore.AddPendingMessage({.m_xTextKey = "ONE", .m_iContact = 2, .m_iKind = CPDAMessage::AnswerToFirst});
    m_xStore.AddPendingMessage({.m_xTextKey = "TWO", .m_iContact = 2, .m_iKind = CPDAMessage::AnswerToFirst});
    // False means that such an answer still waits.
    EXPECT_FALSE(m_xStore.IsNotPending(2, CPDAMessage::AnswerToFirst));
    m_xStore.DeliverPendingMessages();
    // TWO replaced ONE while both were pending, so contact 2 is listed once and the unread count
    // is 1 + 1 = 2.
    EXPECT_EQ(ListContacts(), (std::vector{1, 2}));
    EXPECT_EQ(m_xStore.m_iUnread, 2);
    EXPECT_FALSE(m_xStore.AddInboxMessage({}));  // without a text
}

TEST_F(PhoneStore, MakesRoomForWhatCounts) {
    for (int i = 0; i < 50; ++i) {
        int kind = i == 3 || i == 7 ? CPDAMessage::AnswerToSecond : CPDAMessage::Text;
        EXPECT_TRUE(m_xStore.AddPendingMessage({.m_xTextKey = "X", .m_iContact = i, .m_iKind = kind}));
    }
    // Fifty waiting messages fill the queue, so a plain one is refused. With true as second
    // argument the message gets in, at the cost of the answer to contact 3, the earlier of the two
    // answers; the one to contact 7 stays.
    EXPECT_FALSE(m_xStore.AddPendingMessage({.m_xTextKey = "X", .m_iContact = 100}));
    EXPECT_TRUE(m_xStore.AddPendingMessage({.m_xTextKey = "X", .m_iContact = 101}, true));
    EXPECT_TRUE(m_xStore.IsNotPending(3, CPDAMessage::AnswerToSecond));
    EXPECT_FALSE(m_xStore.IsNotPending(7, CPDAMessage::AnswerToSecond));
}

TEST_F(PhoneStore, KnowsMessagesByTheirSlots) {
    std::vector<uint8_t> slots;
    for (int i = 0; i < 4; ++i) slots.push_back(*m_xStore.AddInboxMessage({.m_xTextKey = "X", .m_iContact = i}));
    EXPECT_TRUE(m_xStore.RemoveInboxMessage(slots[1]));
    EXPECT_FALSE(m_xStore.RemoveInboxMessage(slots[1]));
    EXPECT_EQ(ListContacts(), (std::vector{0, 2, 3}));
    // A slot is a lasting handle, not a position: with one message gone, the fourth slot is found
    // at position 2.
    EXPECT_EQ(m_xStore.m_xInbox.Find(slots[3]), 2u);
    m_xStore.RemoveInboxMessagesOf(2);
    EXPECT_EQ(ListContacts(), (std::vector{0, 3}));
}

TEST_F(PhoneStore, RemindsOfTasksThatItHas) {
    // Tasks 0 to 31 fit. The 33rd, task 32, is left out, and a reminder of a task that isn't
    // listed isn't set.
    for (int task = 0; task < 33; ++task) m_xStore.AddTaskEntry(task);
    m_xStore.RemindOfTask(32);
    EXPECT_FALSE(m_xStore.m_xReminder) << "there was no room for it";
    m_xStore.RemindOfTask(12);
    EXPECT_EQ(m_xStore.m_xReminder, 12);
    m_xStore.RemoveTaskEntry(11);
    EXPECT_TRUE(m_xStore.m_xReminder);
    EXPECT_TRUE(m_xStore.RemoveTaskEntry(12));
    EXPECT_FALSE(m_xStore.m_xReminder);
    EXPECT_FALSE(m_xStore.RemoveTaskEntry(12));
}

TEST_F(PhoneStore, IsSavedAndRefusesDamage) {
    m_xStore.AddInboxMessage({.m_xTextKey = "HELLO", .m_xSenderKey = "OFFICE", .m_iContact = 3, .m_iVoiceLine = 77});
    m_xStore.AddInboxMessage({.m_xTextKey = "GONE"});
    m_xStore.RemoveInboxMessage(0);
    m_xStore.AddPendingMessage({.m_xTextKey = "LATER", .m_bTextOnly = true, .m_bReply = true});
    m_xStore.AddTaskEntry(5);
    ByteWriter writer;
    m_xStore.Write(writer);
    EXPECT_EQ(writer.Bytes().size(), 60u + 32 * 2 + 4 + 32);

    // The store is emptied so that whatever the second Write puts out can only have come from
    // Read.
    m_xStore.Clear();
    ByteReader reader(writer.Bytes());
    m_xStore.Read(reader);
    EXPECT_EQ(reader.Left(), 0u);
    ByteWriter again;
    m_xStore.Write(again);
    EXPECT_EQ(again.Bytes(), writer.Bytes());

    Damage(writer.Bytes(), [&](const std::vector<uint8_t>& bytes) {
        try {
            ByteReader damaged(bytes);
            m_xStore.Read(damaged);
        } catch (const qkDamagedData&) {
        }
        // Delivery runs even after a refused read, because a store that was left halfway must
        // still work. The next damaged copy is read over the same store.
        m_xStore.DeliverPendingMessages();
    });
}
