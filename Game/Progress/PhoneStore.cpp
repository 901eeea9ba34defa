/*
 * Keeps the phone's messages and tasks, with the counts and flags that go with them. A message
 * goes into the inbox, or into a queue while the phone is up or the inbox is full, and
 * DeliverPendingMessages later moves the queue over, oldest first. Messages and tasks are known to
 * others by slot numbers, not by their place in the list, which changes when one is removed. Write
 * and Read must keep the same order of fields.
 */
#include "Game/Progress/PhoneStore.h"

// Saved in a single byte, so it can't go above 255. Read refuses a longer queue.
constexpr size_t MostPending = 50;

// ---- Messages

void CPhoneStore::AddTextMessage(const CPDAMessage& message) {
    if (m_bPhoneUp || m_xInbox.IsFull()) {
        AddPendingMessage(message, true);
    } else {
        AddInboxMessage(message);
    }
}

std::optional<uint8_t> CPhoneStore::AddInboxMessage(const CPDAMessage& message) {
    if (!message.m_xTextKey || m_xInbox.IsFull()) return {};
    CPDAMessage& added = m_xInbox.Add(message);
    // Whatever the caller's copy says, a message arrives unread.
    added.m_bRead = false;
    // Set anew by each message, so a silent one ends the ringing of the one before. Silent ones
    // don't raise the counts either.
    m_bRings = message.m_iKind != CPDAMessage::Silent;
    if (m_bRings) {
        m_bMessageWaits = true;
        ++m_iUnread;
        ++m_iNew;
    }
    return added.m_iSlot;
}

bool CPhoneStore::AddPendingMessage(const CPDAMessage& message, bool forced) {
    if (m_axPending.size() == MostPending) {
        if (!forced) return false;
        auto isReply = [](const CPDAMessage& other) { return other.m_iKind != CPDAMessage::Text; };
        // Searched from the front, so the oldest that is not a plain text gives way. The new
        // message takes over its place in the queue instead of going to the end.
        auto oldest = std::ranges::find_if(m_axPending, isReply);
        if (oldest != m_axPending.end()) *oldest = message;  // else all of them count more
        return true;
    }
    m_axPending.push_back(message);
    return true;
}

void CPhoneStore::DeliverPendingMessages() {
    while (!m_axPending.empty() && !m_xInbox.IsFull()) {
        // Copied before the erase, which would leave a reference to the front invalid.
        CPDAMessage message = m_axPending.front();
        m_axPending.erase(m_axPending.begin());
        // A new answer to the same question replaces the one before.
        if (message.m_iKind < CPDAMessage::Silent) RemoveInboxMessageOfKind(message.m_iContact, message.m_iKind);
        AddInboxMessage(message);
    }
}

bool CPhoneStore::IsNotPending(int contact, int kind) const {
    return std::ranges::none_of(m_axPending, [&](const CPDAMessage& message) {
        return message.m_iContact == contact && message.m_iKind == kind;
    });
}

bool CPhoneStore::RemoveInboxMessage(int slot, bool keepNewCount) {
    size_t index = m_xInbox.Find(slot);
    // Find answers with the count when no message has this slot.
    if (index == m_xInbox.m_iCount) return false;
    if (m_iUnread > 0 && !m_xInbox.m_axItems[index].m_bRead) --m_iUnread;
    // The new messages are the last m_iNew of the inbox. Of 10 with 3 new, index 7 is new, as 7 +
    // 3 reaches 10, and index 6 is not.
    bool isNew = index + size_t(m_iNew) >= m_xInbox.m_iCount;
    // The count goes down last in the chain, so it changes just when the other conditions hold.
    // When the last new message goes, none waits any more.
    if (!keepNewCount && isNew && m_iNew > 0 && --m_iNew == 0) m_bMessageWaits = false;
    // Must follow the tests above, which need the item and the old count.
    m_xInbox.Remove(index);
    return true;
}

bool CPhoneStore::RemoveInboxMessageOfKind(int contact, int kind) {
    for (size_t i = 0; i < m_xInbox.m_iCount; ++i) {
        const CPDAMessage& message = m_xInbox.m_axItems[i];
        // Removes the first match and stops there, so the loop doesn't go on over a list that has
        // changed.
        if (message.m_iContact == contact && message.m_iKind == kind) return RemoveInboxMessage(message.m_iSlot);
    }
    return false;
}

void CPhoneStore::RemoveInboxMessagesOf(int contact) {
    // From the end down, so a removal doesn't shift the items still to be looked at. The test
    // comes before the decrement takes effect, which lets i reach 0 without wrapping.
    for (size_t i = m_xInbox.m_iCount; i-- > 0;) {
        if (m_xInbox.m_axItems[i].m_iContact == contact) RemoveInboxMessage(m_xInbox.m_axItems[i].m_iSlot);
    }
}

void CPhoneStore::MarkRead(size_t index) {
    // Looks at the flag before it is set, so marking a message twice lowers the count once.
    if (m_iUnread > 0 && !m_xInbox.m_axItems[index].m_bRead) --m_iUnread;
    m_xInbox.m_axItems[index].m_bRead = true;
}

void CPhoneStore::ClearNewCount() {
    m_iNew = 0;
    m_bMessageWaits = false;
}

void CPhoneStore::ClearMessages() {
    m_xInbox.Clear();
    m_axPending.clear();
    m_iUnread = 0;
    m_bRings = false;
    ClearNewCount();
}

// ---- Tasks

size_t CPhoneStore::FindTaskEntry(int task) const {
    // The count as a result means that the task is not listed; the callers test for it.
    size_t index = 0;
    while (index < m_xTasks.m_iCount && m_xTasks.m_axItems[index].m_iTask != task) ++index;
    return index;
}

void CPhoneStore::AddTaskEntry(int task) {
    // A task is listed once. With a full list the call does nothing.
    if (!m_xTasks.IsFull() && FindTaskEntry(task) == m_xTasks.m_iCount) m_xTasks.Add({.m_iTask = task});
}

bool CPhoneStore::RemoveTaskEntry(int task) {
    size_t index = FindTaskEntry(task);
    if (index == m_xTasks.m_iCount) return false;
    // The reminder names a slot, so it has to go with its task, and be compared while the entry is
    // still there.
    if (m_xReminder == m_xTasks.m_axItems[index].m_iSlot) m_xReminder.reset();
    m_xTasks.Remove(index);
    return true;
}

std::optional<uint8_t> CPhoneStore::FindTaskSlot(int task) const {
    const size_t index = FindTaskEntry(task);
    return index < m_xTasks.m_iCount ? std::optional(m_xTasks.m_axItems[index].m_iSlot) : std::nullopt;
}

void CPhoneStore::RemindOfTask(int task) {
    size_t index = FindTaskEntry(task);
    // While the phone is up, or for a task that isn't listed, an earlier reminder stays as it was.
    if (!m_bPhoneUp && index < m_xTasks.m_iCount) m_xReminder = m_xTasks.m_axItems[index].m_iSlot;
}

void CPhoneStore::Clear() {
    ClearMessages();
    m_xTasks.Clear();
    m_xReminder.reset();
}

// ---- In the save

static void WriteMessage(ByteWriter& writer, const CPDAMessage& message, bool isPending) {
    for (Name name : {message.m_xTextKey, message.m_xOriginalKey, message.m_xSenderKey}) writer.Write(name);
    for (int number : {message.m_iContact, message.m_iStyle, message.m_iKind, message.m_iVoiceLine})
        writer.Write(int32_t(number));
    // The first byte means two things: whether a pending message is a reply, or whether one in the
    // inbox was read. The second is the reply flag in the inbox and 0 in the queue. With the
    // filler a message takes 12 + 16 + 4 = 32 bytes.
    writer.Write(uint8_t(isPending ? message.m_bReply : message.m_bRead));
    writer.Write(uint8_t(!isPending && message.m_bReply));
    writer.Write(uint8_t(message.m_bTextOnly));
    writer.Fill(1);
}

static CPDAMessage ReadMessage(ByteReader& reader, bool isPending) {
    CPDAMessage message;
    for (Name* name : {&message.m_xTextKey, &message.m_xOriginalKey, &message.m_xSenderKey})
        *name = Name::FromHash(reader.Read<uint32_t>());
    for (int* number : {&message.m_iContact, &message.m_iStyle, &message.m_iKind, &message.m_iVoiceLine})
        *number = reader.Read<int32_t>();
    // Two declarators are evaluated in order, so the first byte is the one that was written first.
    bool first = reader.Read<uint8_t>(), second = reader.Read<uint8_t>();
    message.m_bRead = first && !isPending;
    message.m_bReply = isPending ? first : second;
    message.m_bTextOnly = reader.Read<uint8_t>();
    reader.Skip(1);
    return message;
}

template <class List>
static void WriteSlots(ByteWriter& writer, const List& list) {
    // Covers the whole array, used entries or not, so its length doesn't depend on the counts.
    for (const auto& item : list.m_axItems) writer.Write(item.m_iSlot);
}

// Each number once.
template <class List>
static void ReadSlots(ByteReader& reader, List& list) {
    // As many numbers as entries, all different and below the size, make each number appear. For
    // three entries 2, 0, 1 passes, and 2, 2, 1 fails at the second 2.
    std::vector<bool> seen(list.m_axItems.size());
    for (auto& item : list.m_axItems) {
        item.m_iSlot = reader.Read<uint8_t>();
        ByteReader::Check(item.m_iSlot < seen.size() && !seen[item.m_iSlot], "the phone's slots");
        seen[item.m_iSlot] = true;
    }
}

void CPhoneStore::Write(ByteWriter& writer) const {
    // Five counts, a flag and two filler bytes make a head of 8 bytes.
    for (size_t count : {m_xInbox.m_iCount, m_axPending.size(), m_xTasks.m_iCount, size_t(m_iUnread), size_t(m_iNew)})
        writer.Write(uint8_t(count));
    writer.Write(uint8_t(m_bMessageWaits));
    writer.Fill(2);
    WriteSlots(writer, m_xInbox);
    writer.Fill(2);
    for (size_t i = 0; i < m_xInbox.m_iCount; ++i) WriteMessage(writer, m_xInbox.m_axItems[i], false);
    for (const CPDAMessage& message : m_axPending) WriteMessage(writer, message, true);
    for (size_t i = 0; i < m_xTasks.m_iCount; ++i) writer.Write(int32_t(m_xTasks.m_axItems[i].m_iTask));
    WriteSlots(writer, m_xTasks);
}

void CPhoneStore::Read(ByteReader& reader) {
    // The loops below fill the lists up from 0, so nothing old may be left in them.
    Clear();
    size_t messages = reader.Read<uint8_t>(), pending = reader.Read<uint8_t>(), tasks = reader.Read<uint8_t>();
    m_iUnread = reader.Read<uint8_t>();
    m_iNew = reader.Read<uint8_t>();
    bool fits = messages <= m_xInbox.m_axItems.size() && pending <= MostPending && tasks <= m_xTasks.m_axItems.size() &&
                size_t(m_iUnread) <= messages && size_t(m_iNew) <= messages;
    // Must come before the loops, which run until a list has as many items as the save claims.
    ByteReader::Check(fits, "the phone's counts");
    // Ringing isn't saved on its own: a message that waits makes the phone ring again after
    // loading.
    m_bMessageWaits = m_bRings = reader.Read<uint8_t>();
    reader.Skip(2);
    ReadSlots(reader, m_xInbox);
    reader.Skip(2);
    while (m_xInbox.m_iCount < messages) m_xInbox.Add(ReadMessage(reader, false));
    while (m_axPending.size() < pending) m_axPending.push_back(ReadMessage(reader, true));
    while (m_xTasks.m_iCount < tasks) m_xTasks.Add({.m_iTask = reader.Read<int32_t>()});
    // The slots of the tasks follow the tasks, while those of the inbox come before its messages,
    // as Write has them.
    ReadSlots(reader, m_xTasks);
}
