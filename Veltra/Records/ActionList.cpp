/*
 * Steps a list of timed entries frame by frame, and passes links and resources on to them. An
 * entry waits for its delay, runs, then waits for its interval before each repeat; Restart puts
 * countdown and count back to the start.
 */
#include "Veltra/Records/ActionList.h"

void CVActionListEntry::Restart() {
    m_xCountdown.Start(m_xTiming.m_xDelay);
    m_iRepeatsLeft = uint16_t(m_xTiming.m_iRepeats);
    m_bDone = false;
}

bool CVActionListEntry::Step() {
    if (m_bDone || !m_xCountdown.Step()) return m_bDone;
    Run();
    // The count is of runs, not of extra ones: with 3, the third run brings it to 0 and ends the
    // entry. An endless entry leaves it alone.
    m_bDone = !m_xTiming.m_bForever && --m_iRepeatsLeft == 0;
    if (!m_bDone) m_xCountdown.Start(m_xTiming.m_xInterval);
    return m_bDone;
}

CVActionList::CVActionList(const CVActionList& other) {
    for (const Ref<CVActionListEntry>& entry : other.m_apxEntries) {
        CVRecord* copy = entry->m_pxFunction->m_xRecord.m_fnCopy(*entry);
        m_apxEntries.push_back(static_cast<CVActionListEntry*>(copy));
    }
}

bool CVActionList::Run() {
    bool isDone = true;
    for (size_t i = 0; i < m_apxEntries.size();) {
        CVActionListEntry& entry = *m_apxEntries[i];
        bool isEntryDone = entry.Step();
        // The entries behind it are not stepped at all in this frame, so their countdowns stand
        // still until it is done.
        if (!isEntryDone && entry.m_xTiming.m_bBlocking) return false;
        isDone = isDone && isEntryDone;
        if (isEntryDone && entry.m_xTiming.m_bDeleteWhenDone) {
            // The next entry slides into place i, so the index stays.
            m_apxEntries.erase(m_apxEntries.begin() + ptrdiff_t(i));
        } else {
            ++i;
        }
    }
    return isDone;
}

void CVActionList::ResetTimers() {
    for (const Ref<CVActionListEntry>& entry : m_apxEntries) entry->Restart();
}

void CVActionList::ExecuteAll() const {
    for (const Ref<CVActionListEntry>& entry : m_apxEntries) entry->Run();
}

void CVActionList::LinkNodes(const CVNodeFinder* world) const {
    for (const Ref<CVActionListEntry>& entry : m_apxEntries) entry->LinkNodes(world);
}

void CVActionList::AcquireResources(CVMode* owner, Name worldPackage, Name sectorPackage) const {
    for (const Ref<CVActionListEntry>& entry : m_apxEntries) {
        entry->AcquireResources(owner, worldPackage, sectorPackage);
    }
}

void CVActionList::ReleaseResources(const CVMode* owner) const {
    for (const Ref<CVActionListEntry>& entry : m_apxEntries) entry->ReleaseResources(owner);
}
