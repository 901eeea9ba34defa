// Six lessons about the phone. A script chooses one, which begins when the phone comes up. Until she has done what it
// asks for the phone stays up, and its pages take only what leads there. Each is given once.
#pragma once

#include <optional>
#include <span>

#include "Game/Phone/Pages/Page.h"
#include "Game/Phone/PhoneRecord.h"
#include "Game/Progress/PhoneStore.h"

class CPhoneLessons {
public:
    // The numbers stand in scripts and saves.
    enum Lesson { Tour, AskFriend, ReadAnswer, AskToCome, AskAgain, Photos, None };
    enum TourStage { Begins, MessageSeen, AtTasks, SeeksTasks = 5, SeeksMap, Free, AtMap = 9 };

    CPhoneLessons(CPhoneRecord::Tutorial& record, const CPhoneStore& store) : m_xRecord(record), m_xStore(store) {}

    void SetTutorial(int lesson);  // one that was given already is not given again
    bool IsSet() const { return m_xRecord.m_iStep != None; }

    // The phone comes up. Returns with which page, when a lesson begins.
    std::optional<CPDAPageId> StartTutorialStep();
    void TickTutorialHint();
    void OnPageOpened(CPDAPageId page);
    void OnMessagesOpened();  // the new text, or the list
    void OnPhoneDown();       // one that isn't done begins again when the phone comes up

    bool IsRunning() const { return m_xRecord.m_bRunning; }
    bool HoldsPhone() const { return IsRunning() && !IsDone(); }
    void RepeatTutorialHint() const;  // where the tour leads next

    // ---- Asked before she does it

    bool AllowsIcon(CPDAPageId page);
    void OnContactsListed(std::span<const int> contacts);
    bool AllowsContact(int contact) const;
    bool WantsQuestion(int question) const;  // offers it, whatever else forbids it
    bool AllowsQuestion(int question);
    Name GetTutorialTextKey() const;  // in place of one that the friend chooses; or none

private:
    bool Is(Lesson lesson) const { return IsRunning() && m_xRecord.m_iStep == lesson; }
    bool IsAt(TourStage stage) const { return Is(Tour) && m_xRecord.m_iSubStep == stage; }
    bool IsDone() const;
    void GoOn(TourStage stage);
    void EndTutorial();

    CPhoneRecord::Tutorial& m_xRecord;
    const CPhoneStore& m_xStore;
    bool m_bDone = false;
    float m_fUntilHint = 0;     // seconds until it tells her once more what to do
    bool m_bAnyFriend = false;  // may get the text that she is to write
};
