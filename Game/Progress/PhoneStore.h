// What the phone keeps for the player: messages that came, messages that wait, and the tasks that he was given. Other
// parts of the game send messages through this, whether the phone is up or down.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <numeric>
#include <optional>
#include <span>
#include <vector>

#include "Game/Progress/Ids.h"
#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/ByteWriter.h"
#include "Quessa/Kernel/Name.h"
#include "Veltra/Core/Singleton.h"

struct CPDAMessage {
    // The answers are those to the three questions that she was asked.
    enum Kind { AnswerToFirst, AnswerToSecond, AnswerToThird, Silent, Text };
    static constexpr int Reply = 3;  // a style

    Name m_xTextKey;
    Name m_xSenderKey;    // none: the contact's name is shown
    int m_iContact = 24;  // row of the roster; 24: no contact
    int m_iKind = Text;   // Silent: it doesn't ring
    int m_iStyle = 0;     // Reply: with the question above it
    Name m_xOriginalKey;  // that question
    int m_iVoiceLine = CNoVoiceLine;
    bool m_bTextOnly = false;  // without the sender's name around it
    bool m_bReply = false;
    bool m_bRead = false;
    uint8_t m_iSlot = 0;  // its number, which stays the same as long as the message exists
};

struct CPDATaskEntry {
    int m_iTask = CNoTask;
    uint8_t m_iSlot = 0;
};

// A list with room for so many items. Each item has a number of its own that doesn't change when others are removed.
template <class T, size_t Size>
struct CSlotList {
    std::array<T, Size> m_axItems;
    size_t m_iCount = 0;

    CSlotList() { Clear(); }

    void Clear() {
        m_iCount = 0;
        for (size_t i = 0; i < Size; ++i) m_axItems[i] = {.m_iSlot = uint8_t(i)};
    }
    bool IsFull() const { return m_iCount == Size; }
    std::span<const T> Items() const { return {m_axItems.data(), m_iCount}; }
    T& Add(const T& item) {
        T& place = m_axItems[m_iCount++];
        uint8_t slot = place.m_iSlot;
        place = item;
        place.m_iSlot = slot;
        return place;
    }
    // The index of the item; m_iCount when there is none.
    size_t Find(int slot) const {
        auto end = m_axItems.begin() + ptrdiff_t(m_iCount);
        return size_t(std::find_if(m_axItems.begin(), end, [&](const T& item) { return item.m_iSlot == slot; }) -
                      m_axItems.begin());
    }
    void Remove(size_t index) {
        std::rotate(m_axItems.begin() + ptrdiff_t(index), m_axItems.begin() + ptrdiff_t(index) + 1,
                    m_axItems.begin() + ptrdiff_t(m_iCount));
        T& last = m_axItems[--m_iCount];
        last = {.m_iSlot = last.m_iSlot};
    }
};

class CPhoneStore : public CVSingleton<CPhoneStore> {
public:
    // ---- Messages

    // The phone rings at once, or as soon as the player puts it away.
    void AddTextMessage(const CPDAMessage& message);

    // Returns the message's slot; nothing when the inbox is full, or the message has no text.
    std::optional<uint8_t> AddInboxMessage(const CPDAMessage& message);

    // The message comes when the phone is put away. When too many wait, a forced one takes the place of another.
    bool AddPendingMessage(const CPDAMessage& message, bool forced = false);
    void DeliverPendingMessages();
    bool IsNotPending(int contact, int kind) const;

    bool RemoveInboxMessage(int slot, bool keepNewCount = false);
    bool RemoveInboxMessageOfKind(int contact, int kind);
    void RemoveInboxMessagesOf(int contact);  // when the player goes on as that girl
    void MarkRead(size_t index);
    void ClearNewCount();
    void ClearMessages();

    // ---- Tasks. When the list is full, a further task isn't added.

    void AddTaskEntry(int task);
    bool RemoveTaskEntry(int task);  // false: it isn't there
    void RemindOfTask(int task);
    std::optional<uint8_t> FindTaskSlot(int task) const;

    void Clear();

    // ---- In the save. A damaged block is ignored.

    void Write(ByteWriter& writer) const;
    void Read(ByteReader& reader);

    // ---- For the phone

    CSlotList<CPDAMessage, 50> m_xInbox;
    CSlotList<CPDATaskEntry, 32> m_xTasks;
    int m_iUnread = 0, m_iNew = 0;       // new: since the player looked last
    bool m_bMessageWaits = false;        // an icon shows it
    bool m_bRings = false;               // at this moment
    std::optional<uint8_t> m_xReminder;  // the entry of the task that the player is reminded of
    bool m_bPhoneUp = false;

private:
    size_t FindTaskEntry(int task) const;  // m_iCount when there is none

    std::vector<CPDAMessage> m_axPending;  // the oldest first
};
