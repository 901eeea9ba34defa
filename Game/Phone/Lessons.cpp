#include "Game/Phone/Lessons.h"

#include <algorithm>

#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"

namespace {

struct TourStep {
    CPhoneLessons::TourStage m_eStage;
    int m_iLine, m_iSecondLine = CNoVoiceLine;
    int m_iReminder = CNoVoiceLine;
};
constexpr TourStep TourSteps[] = {
    {CPhoneLessons::Begins, 716},
    {CPhoneLessons::MessageSeen, 717},
    {CPhoneLessons::SeeksTasks, 718, CNoVoiceLine, 719},
    {CPhoneLessons::AtTasks, 720},
    {CPhoneLessons::SeeksMap, 721, CNoVoiceLine, 722},
    {CPhoneLessons::AtMap, 723, 724},
    {CPhoneLessons::Free, 725, 726, 735},
};

// When she looks around by herself.
struct PageLine {
    CPDAPageId m_ePage;
    int m_iLine;
};
constexpr PageLine PageLines[] = {{CPDAPageId::Messages, 727},    {CPDAPageId::Contacts, 728},
                                  {CPDAPageId::MusicPlayer, 729}, {CPDAPageId::Photos, 730},
                                  {CPDAPageId::Settings, 731},    {CPDAPageId::Collected, 732},
                                  {CPDAPageId::GPS, 724},         {CPDAPageId::ReturnHome, 733}};

constexpr int ThatIsAll = 735;

constexpr Name AnswerToRead = "TUTORIAL_TEXTWITHQUILA_TEXT";  // from a friend: the lesson ReadAnswer ends with it

// What she is to write to one of the other girls.
struct Letter {
    int m_iLesson;
    int m_iQuestion;
    Name m_xAnswer;
};
constexpr Letter Letters[] = {
    {CPhoneLessons::AskFriend, 1, AnswerToRead},
    {CPhoneLessons::AskToCome, 2, {}},
    {CPhoneLessons::AskAgain, 1, "TUTORIAL_MAKEUPWITHMIREL_TEXT"},
};

}  // namespace

static const TourStep& FindTourStep(int stage) {
    return *std::ranges::find(TourSteps, stage, &TourStep::m_eStage);
}

// Null: the lesson is about something else.
static const Letter* FindLetter(const CPhoneRecord::Tutorial& record) {
    auto letter = std::ranges::find(Letters, record.m_bRunning ? record.m_iStep : -1, &Letter::m_iLesson);
    return letter == std::end(Letters) ? nullptr : letter;
}

// What follows waits until she has read it.
static void Teach(int line) {
    CStopSpeech();
    CSay(line, {.m_iPriority = 3, .m_bAwaitsReader = true});
}

// ---- Their course

static uint32_t GetLessonBit(int lesson) {
    return 0x80000000u >> lesson;
}

static uint32_t GetPageBit(CPDAPageId page) {
    return 1u << int(page);
}

bool CPhoneLessons::Knows(int lesson) const {
    return m_xRecord.m_iShown & GetLessonBit(lesson);
}

bool CPhoneLessons::KnowsPage(CPDAPageId page) const {
    return m_xRecord.m_iShown & GetPageBit(page);
}

void CPhoneLessons::Learn(int lesson) {
    m_xRecord.m_iShown |= GetLessonBit(lesson);
    m_bDone |= m_xRecord.m_iStep == lesson;
}

void CPhoneLessons::Set(int lesson) {
    const bool isThere = lesson >= Tour && lesson < None && (lesson != ReadAnswer || HasAnswer());
    if (!isThere) return;
    if (lesson == Tour && FindNextStage() == Free) Learn(Tour);
    if (!Knows(lesson)) {
        m_xRecord.m_iStep = lesson;
        m_xRecord.m_bPutOff = false;
    } else if (CTasks::Find()) {
        CTasks::Get().Start(CTaskPhoneTutorial);  // the world ends it at once, and pays
    }
}

std::optional<CPDAPageId> CPhoneLessons::Begin() {
    m_xRecord.m_bRunning = IsSet() && CTasks::Find() && CTasks::Get().IsActive(CTaskPhoneTutorial);
    if (!IsRunning()) return {};
    qkPrintf("Phone: lesson %d begins\n", m_xRecord.m_iStep);
    m_xRecord.m_iShown |= GetLessonBit(m_xRecord.m_iStep);
    m_bDone = m_bReminded = m_bLeaves = m_bHasArrow = false;
    const bool hasPost = m_xStore.m_iUnread > 0;
    if (Is(Tour)) GoOn(hasPost ? Begins : FindNextStage());
    return (Is(Tour) && hasPost) || Is(ReadAnswer) ? CPDAPageId::Messages : CPDAPageId::Home;
}

CPhoneLessons::TourStage CPhoneLessons::FindNextStage() const {
    return !KnowsPage(CPDAPageId::Tasks) ? SeeksTasks : !KnowsPage(CPDAPageId::GPS) ? SeeksMap : Free;
}

void CPhoneLessons::GoOn(TourStage stage) {
    m_xRecord.m_iSubStep = stage;
    m_bDone = stage == AtMap || stage == Free;
    m_fQuietTime = 0;
    m_bReminded = false;
    const TourStep& step = FindTourStep(stage);
    if (stage == Free && !m_bHasArrow) return Teach(step.m_iSecondLine);  // the first one tells of the arrow
    Teach(step.m_iLine);
    CSay(step.m_iSecondLine, {.m_iPriority = 3, .m_bQueued = true});
}

void CPhoneLessons::Update() {
    constexpr float Patience = 30;
    m_fQuietTime = CIsSpeaking() ? 0 : m_fQuietTime + g_fFrameTime;
    if (!Is(Tour) || m_fQuietTime < Patience) return;
    CSay(FindTourStep(m_xRecord.m_iSubStep).m_iReminder, {.m_iPriority = 3});
    m_fQuietTime = 0;
}

void CPhoneLessons::OnMessageRead(Name text) {
    if (IsAt(Begins)) GoOn(MessageSeen);
    if (text == AnswerToRead) Learn(ReadAnswer);
}

void CPhoneLessons::OnPageOpened(CPDAPageId page) {
    if (m_bReminded && page != CPDAPageId::Home) CStopSpeech();  // she stays, and B does something else there
    if (page == CPDAPageId::Photos) Learn(Photos);
    // The map she knows once it has shown her a way.
    if (page != CPDAPageId::GPS && page != CPDAPageId::None) m_xRecord.m_iShown |= GetPageBit(page);
    if (page != CPDAPageId::Home) {
        auto line = std::ranges::find(PageLines, page, &PageLine::m_ePage);
        if (IsAt(Free) && line != std::end(PageLines)) Teach(line->m_iLine);
    } else if (IsAt(Begins) || IsAt(MessageSeen) || IsAt(AtTasks)) {
        GoOn(FindNextStage());
    } else if (IsAt(AtMap)) {
        GoOn(Free);
    }
}

void CPhoneLessons::OnLetterSent(int question) {
    if (FindLetter(m_xRecord)) return;
    Learn(AskFriend);  // whatever she has written
    for (const Letter& letter : Letters) {
        if (letter.m_iQuestion == question) Learn(letter.m_iLesson);
    }
}

bool CPhoneLessons::HasAnswer() const {
    auto waits = [](const CPDAMessage& message) { return message.m_xText == AnswerToRead && !message.m_bRead; };
    return std::ranges::any_of(m_xStore.m_xInbox.Items(), waits);
}

bool CPhoneLessons::IsDone() const {
    return m_bDone || (m_xRecord.m_iStep == ReadAnswer && !HasAnswer());
}

bool CPhoneLessons::Leave() {
    if (!IsUnderWay()) return true;
    if (std::exchange(m_bReminded, true)) {
        m_bLeaves = true;
        return true;
    }
    constexpr int NotNow = 736;
    Teach(NotNow);  // first of all, for the next B ends it
    Remind();
    return false;
}

// After what it says now.
void CPhoneLessons::Remind() const {
    if (Is(Tour)) CSay(FindTourStep(m_xRecord.m_iSubStep).m_iReminder, {.m_iPriority = 3, .m_bQueued = true});
}

void CPhoneLessons::OnPhoneDown() {
    if (!IsRunning()) return;
    CStopSpeech();
    const bool isLeft = std::exchange(m_bLeaves, false) && !IsDone();
    const bool isGivenUp = isLeft && std::exchange(m_xRecord.m_bPutOff, true);
    if (!isGivenUp && !IsDone()) {
        m_xRecord.m_bRunning = false;
        return;
    }
    qkPrintf("Phone: lesson %d is %s\n", m_xRecord.m_iStep, isGivenUp ? "given up" : "over");
    m_xRecord = {.m_iShown = m_xRecord.m_iShown};
    if (isGivenUp) CTasks::Get().Drop(CTaskPhoneTutorial);
}

// ---- What she may do

CPDAPageId CPhoneLessons::GetGoal() const {
    if (!IsRunning() || IsAt(Free)) return CPDAPageId::None;
    if (Is(Tour)) return IsAt(SeeksTasks) ? CPDAPageId::Tasks : CPDAPageId::GPS;
    if (IsDone()) return CPDAPageId::None;
    return Is(ReadAnswer) ? CPDAPageId::Messages : Is(Photos) ? CPDAPageId::Photos : CPDAPageId::Contacts;
}

bool CPhoneLessons::AllowsIcon(CPDAPageId page) const {
    return !Is(Tour) || IsAt(Free) || page == GetGoal() || KnowsPage(page);  // what was once open stays open
}

void CPhoneLessons::OnIconChosen(CPDAPageId page) {
    if (Is(Tour) && page == GetGoal()) GoOn(IsAt(SeeksTasks) ? AtTasks : AtMap);
}

void CPhoneLessons::OnPlaceChosen() {
    m_bHasArrow = true;
    m_xRecord.m_iShown |= GetPageBit(CPDAPageId::GPS);
}

// Without another girl there is nobody to write to.
void CPhoneLessons::OnContactsListed(std::span<const int> contacts) {
    if (FindLetter(m_xRecord))
        m_bDone |= std::ranges::none_of(contacts, [](int contact) { return contact < CGirlCount; });
}

bool CPhoneLessons::AllowsContact(int contact) const {
    if (!IsRunning() || Is(Tour)) return true;
    return FindLetter(m_xRecord) && !m_bDone && contact < CGirlCount;
}

void CPhoneLessons::OnRefused() const {
    constexpr int Later = 2635;
    Teach(m_bDone ? ThatIsAll : Later);
    Remind();
}

bool CPhoneLessons::WantsQuestion(int question) const {
    const Letter* letter = FindLetter(m_xRecord);
    return letter && letter->m_iQuestion == question;
}

bool CPhoneLessons::AllowsQuestion(int question) {
    if (!FindLetter(m_xRecord)) return true;
    if (m_bDone || !WantsQuestion(question)) return false;
    m_bDone = true;
    Teach(ThatIsAll);
    return true;
}

Name CPhoneLessons::GetAnswer() const {
    const Letter* letter = FindLetter(m_xRecord);
    return letter ? letter->m_xAnswer : Name();
}
