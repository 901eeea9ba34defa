// Six lessons about the phone. A script chooses one, which begins when the phone comes up: then the pages take only
// what leads to what it asks for. Whoever leaves it half done finds it there once more; who leaves it again has given
// it up. What she has found out by herself isn't taught.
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

    void Set(int lesson);  // if she knows it, it is only paid
    bool IsSet() const { return m_xRecord.m_iStep != None; }
    bool AwaitsHer() const { return IsSet() && !IsRunning(); }

    // The phone comes up. Returns with which page, when a lesson begins.
    std::optional<CPDAPageId> Begin();
    void Update();
    void OnPageOpened(CPDAPageId page);
    void OnMessageRead(Name text);
    void OnLetterSent(int question);  // to another girl
    void OnPhoneDown();               // one that isn't done begins again when the phone comes up

    bool IsRunning() const { return m_xRecord.m_bRunning; }
    bool IsUnderWay() const { return IsRunning() && !IsDone(); }

    // ---- Asked before she does it

    bool Leave();                // to put the phone away; false: it asks her to think again, once
    CPDAPageId GetGoal() const;  // the page that she is to open; or None
    bool PointsThere() const { return !Is(AskAgain); }  // the hand does; once she finds it alone
    bool AllowsIcon(CPDAPageId page) const;
    void OnIconChosen(CPDAPageId page);  // that it allows
    void OnContactsListed(std::span<const int> contacts);
    bool AllowsContact(int contact) const;
    void OnRefused() const;                  // she chose what it doesn't allow
    bool WantsQuestion(int question) const;  // offers it, whatever else forbids it
    bool AllowsQuestion(int question);
    Name GetAnswer() const;                        // in place of one that the friend chooses; or none
    bool HoldsMap() const { return IsAt(AtMap); }  // until she has chosen a place there
    void OnPlaceChosen();

private:
    bool Is(Lesson lesson) const { return IsRunning() && m_xRecord.m_iStep == lesson; }
    bool IsAt(TourStage stage) const { return Is(Tour) && m_xRecord.m_iSubStep == stage; }
    bool IsDone() const;
    bool Knows(int lesson) const;
    bool KnowsPage(CPDAPageId page) const;
    void Learn(int lesson);
    bool HasAnswer() const;           // that she hasn't read
    TourStage FindNextStage() const;  // once she is back on the first page
    void GoOn(TourStage stage);
    void Remind() const;

    CPhoneRecord::Tutorial& m_xRecord;
    const CPhoneStore& m_xStore;
    bool m_bDone = false, m_bReminded = false, m_bLeaves = false, m_bHasArrow = false;
    float m_fQuietTime = 0;  // seconds since it last told her what to do
};
