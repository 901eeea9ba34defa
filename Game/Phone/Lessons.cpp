/*
 * Runs the phone's lessons, from choosing one to deciding which icons, contacts and questions are
 * open to the player meanwhile. SetTutorial stores a lesson and StartTutorialStep sets it running
 * if its task is active. The calls about pages, contacts and questions then move the tour from
 * stage to stage or set m_bDone. OnPhoneDown finally ends a finished lesson, or resets an
 * unfinished one so that it can begin again. What is spoken and what is asked for come from the
 * tables at the top.
 */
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
    float m_fUntilReminder = 0;  // seconds; 0: as before
};
constexpr float HintPause = 30;
constexpr TourStep TourSteps[] = {
    {CPhoneLessons::Begins, 716},
    {CPhoneLessons::MessageSeen, 717},
    {CPhoneLessons::SeeksTasks, 718, CNoVoiceLine, 719, HintPause},
    {CPhoneLessons::AtTasks, 720, CNoVoiceLine, CNoVoiceLine, HintPause},
    {CPhoneLessons::SeeksMap, 721, CNoVoiceLine, 722},
    {CPhoneLessons::AtMap, 723, 724},
    {CPhoneLessons::Free, 725, 726, 735, HintPause},
};

// When she looks around by herself.
struct PageLine {
    CPDAPageId m_ePage;
    int m_iLine, m_iSecondLine = CNoVoiceLine;
};
constexpr PageLine PageLines[] = {{CPDAPageId::Messages, 727},    {CPDAPageId::Contacts, 728},
                                  {CPDAPageId::MusicPlayer, 729}, {CPDAPageId::Photos, 730},
                                  {CPDAPageId::Settings, 731},    {CPDAPageId::Collected, 732},
                                  {CPDAPageId::GPS, 723, 724},    {CPDAPageId::ReturnHome, 733}};

// What she is to write, and to whom.
struct Letter {
    int m_iLesson;
    CGirl m_eFriend;
    int m_iQuestion;
    Name m_xAnswer;
};
constexpr Letter Letters[] = {
    {CPhoneLessons::AskFriend, CGirl::Tavi, 1, "TUTORIAL_TEXTWITHQUILA_TEXT"},
    {CPhoneLessons::AskToCome, CGirl::Mirel, 2, {}},
    {CPhoneLessons::AskAgain, CGirl::Quila, 1, "TUTORIAL_MAKEUPWITHMIREL_TEXT"},
};

}  // namespace

// The result of the search is read without a test for the end, so any stage given to GoOn needs a
// row in TourSteps.
static const TourStep& FindTourStep(int stage) {
    return *std::ranges::find(TourSteps, stage, &TourStep::m_eStage);
}

// Null: the lesson is about something else.
static const Letter* FindLetter(const CPhoneRecord::Tutorial& record) {
    // While no lesson runs, -1 is sought, which matches no row.
    auto letter = std::ranges::find(Letters, record.m_bRunning ? record.m_iStep : -1, &Letter::m_iLesson);
    return letter == std::end(Letters) ? nullptr : letter;
}

static void PlayTutorialLine(int line, int secondLine = CNoVoiceLine) {
    CStopSpeech();
    CPlayVoiceLine(line, {.m_iPriority = CSpeechOptions::Task});
    // Queued, so that it follows the first line instead of competing with it.
    CPlayVoiceLine(secondLine, {.m_iPriority = CSpeechOptions::Task, .m_bQueued = true});
}

// ---- Their course

static uint32_t GetLessonBit(int lesson) {
    // Lesson 0 has the highest bit, lesson 1 has 0x40000000, and lesson 31 would have the lowest.
    // The shift is defined for 0 to 31.
    return 0x80000000u >> lesson;
}

void CPhoneLessons::SetTutorial(int lesson) {
    // The bit is set when a lesson begins, not here, so a lesson that was stored but never started
    // can still be stored again.
    if (lesson < Tour || lesson > None || m_xRecord.m_iShown & GetLessonBit(lesson)) return;
    if (lesson == None && IsRunning()) return;  // she could never close the phone
    m_xRecord.m_iStep = lesson;
}

std::optional<CPDAPageId> CPhoneLessons::StartTutorialStep() {
    // Worked out anew at each call: a lesson set while the task is inactive stays set and waits
    // for a later one.
    m_xRecord.m_bRunning = IsSet() && CTasks::Find() && CTasks::Get().IsTaskActive(CTaskPhoneTutorial);
    if (!IsRunning()) return {};
    qkPrintf("Phone: lesson %d begins\n", m_xRecord.m_iStep);
    m_xRecord.m_iShown |= GetLessonBit(m_xRecord.m_iStep);
    m_bDone = false;
    m_fUntilHint = 0;
    if (Is(Tour)) GoOn(Begins);
    return Is(Tour) || Is(ReadAnswer) ? CPDAPageId::Messages : CPDAPageId::Home;
}

void CPhoneLessons::GoOn(TourStage stage) {
    const TourStep& step = FindTourStep(stage);
    m_xRecord.m_iSubStep = stage;
    // Without a time of its own a stage inherits what is left. SeeksMap goes on with the 30
    // seconds begun at AtTasks, and if these ran out there, it gives no timed reminder.
    if (step.m_fUntilReminder > 0) m_fUntilHint = step.m_fUntilReminder;
    PlayTutorialLine(step.m_iLine, step.m_iSecondLine);
}

void CPhoneLessons::TickTutorialHint() {
    if (!Is(Tour) || m_fUntilHint <= 0) return;
    m_fUntilHint -= g_fFrameTime;
    const bool hasHint = FindTourStep(m_xRecord.m_iSubStep).m_iReminder != CNoVoiceLine;
    if (m_fUntilHint > 0 || !hasHint) return;  // a page without one ends it
    m_fUntilHint = HintPause;
    RepeatTutorialHint();
}

void CPhoneLessons::RepeatTutorialHint() const {
    if (Is(Tour)) CPlayVoiceLine(FindTourStep(m_xRecord.m_iSubStep).m_iReminder, {.m_iPriority = CSpeechOptions::Task});
}

void CPhoneLessons::OnMessagesOpened() {
    if (IsAt(Begins)) GoOn(MessageSeen);
}

void CPhoneLessons::OnPageOpened(CPDAPageId page) {
    m_bDone |= Is(Photos) && page == CPDAPageId::Photos;
    if (page != CPDAPageId::Home) {
        auto line = std::ranges::find(PageLines, page, &PageLine::m_ePage);
        // Coming back to Home moves the tour on in the branches below. Other pages leave the stage
        // alone, and in the Free stage they are merely explained.
        if (IsAt(Free) && line != std::end(PageLines)) PlayTutorialLine(line->m_iLine, line->m_iSecondLine);
    } else if (IsAt(MessageSeen)) {
        GoOn(SeeksTasks);
    } else if (IsAt(AtTasks)) {
        GoOn(SeeksMap);
    } else if (IsAt(AtMap)) {
        GoOn(Free);
    }
}

bool CPhoneLessons::IsDone() const {
    // This relies on the first row of Letters being the one for AskFriend. ReadAnswer is done once
    // no message with that key is left in the inbox, which also holds for an empty inbox.
    auto isAnswer = [](const CPDAMessage& message) { return message.m_xTextKey == Letters[0].m_xAnswer; };
    return m_bDone || (Is(ReadAnswer) && std::ranges::none_of(m_xStore.m_xInbox.Items(), isAnswer));
}

void CPhoneLessons::OnPhoneDown() {
    if (!IsRunning()) return;
    CStopSpeech();
    // Must come before the record is reset, as IsDone looks at the running lesson.
    if (IsDone()) return EndTutorial();
    // The fields not named here return to their initial values: the lesson stays set, but the tour
    // forgets its stage and starts from Begins next time.
    m_xRecord = {.m_iShown = m_xRecord.m_iShown, .m_iStep = m_xRecord.m_iStep};
}

void CPhoneLessons::EndTutorial() {
    qkPrintf("Phone: lesson %d is over\n", m_xRecord.m_iStep);
    // The shown bits have to survive, because SetTutorial uses them to refuse a lesson that has
    // been given.
    m_xRecord = {.m_iShown = m_xRecord.m_iShown};
}

// ---- What she may do

bool CPhoneLessons::AllowsIcon(CPDAPageId page) {
    if (!IsRunning() || IsAt(Free)) return true;
    switch (m_xRecord.m_iStep) {
        case Tour: {
            const bool seeksMap = IsAt(SeeksMap);
            // In the tour this is more than a question: the right icon moves the stage on and
            // starts its lines. So it should be asked when an icon is chosen, not merely to draw
            // it.
            if (page != (seeksMap ? CPDAPageId::GPS : CPDAPageId::Tasks)) return false;
            // Choosing the map is enough to finish the tour. Putting the phone down at AtMap ends
            // it, even if the Free stage was not reached.
            m_bDone = seeksMap;
            GoOn(seeksMap ? AtMap : AtTasks);
            return true;
        }
        case AskFriend:
            return page == CPDAPageId::Tasks || (page == CPDAPageId::Contacts && !IsDone());
        case ReadAnswer:
            return page == CPDAPageId::Tasks || (page == CPDAPageId::Messages && !IsDone());
        case Photos:
            return page == CPDAPageId::Photos;
        default:
            return page == CPDAPageId::Contacts && !IsDone();
    }
}

// She may be that friend herself: then any other girl will do.
void CPhoneLessons::OnContactsListed(std::span<const int> contacts) {
    const Letter* letter = FindLetter(m_xRecord);
    if (!letter) return;
    // AllowsContact relies on this, so the contacts have to be listed before one is chosen.
    m_bAnyFriend = std::ranges::find(contacts, int(letter->m_eFriend)) == contacts.end();
    // With no girl in the list there is nobody to write to. The lesson then counts as done, so
    // that putting down the phone ends it.
    m_bDone |= std::ranges::none_of(contacts, [](int contact) { return contact < CGirlCount; });
}

bool CPhoneLessons::AllowsContact(int contact) const {
    if (Is(Tour)) PlayTutorialLine(728);
    if (!IsRunning() || Is(Tour)) return true;
    const Letter* letter = FindLetter(m_xRecord);
    // A running lesson without a letter, such as Photos, allows no contact at all.
    return letter && !m_bDone && (m_bAnyFriend ? contact < CGirlCount : contact == int(letter->m_eFriend));
}

bool CPhoneLessons::WantsQuestion(int question) const {
    const Letter* letter = FindLetter(m_xRecord);
    return letter && letter->m_iQuestion == question;
}

bool CPhoneLessons::AllowsQuestion(int question) {
    if (!FindLetter(m_xRecord)) return true;
    if (m_bDone || !WantsQuestion(question)) return false;
    // The right question finishes the lesson at the moment it is allowed, so asking it a second
    // time is refused above.
    m_bDone = true;
    return true;
}

Name CPhoneLessons::GetTutorialTextKey() const {
    // The key for AskFriend is also the one IsDone looks for in the inbox during ReadAnswer, so
    // the two lessons depend on the same row.
    const Letter* letter = FindLetter(m_xRecord);
    return letter ? letter->m_xAnswer : Name();
}
