/*
 * Runs a delivery round against the clock. Start draws a random order of recipients into m_aiTrip,
 * GoTo gives each leg its own time, and Update counts it down until she is near the recipient,
 * where Deliver moves on to the next leg. Success and lateness both pass through EndTrip, which
 * leaves a pause for the last words before Finish completes the task. m_iDelivered is also the
 * index of the next stop, so m_aiTrip must be filled before GoTo is called.
 */
#include "Game/Tasks/Errands/DeliveryTask.h"

#include <algorithm>

#include "Game/Characters/People/NPC.h"
#include "Game/Common/Deal.h"
#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Log.h"

// ---- How long she may take, in seconds: from and to each row's place, in each season. The last place is the start.

constexpr size_t MostRecipients = 7;
using Times = uint8_t[MostRecipients + 1][MostRecipients + 1];
// The indices are season, from and to, and index 7 is the start. In season 0 the way from the
// start to row 2 is TravelTimes[0][7][2], which is 40. Moving a recipient to another row of the
// record table means moving its times here too.
constexpr Times TravelTimes[] = {{{0, 20, 25, 40, 35, 50, 45, 35},
                                  {20, 0, 35, 50, 25, 35, 30, 20},
                                  {25, 35, 0, 20, 40, 70, 45, 40},
                                  {40, 50, 20, 0, 50, 85, 60, 75},
                                  {30, 25, 40, 50, 0, 50, 45, 40},
                                  {50, 35, 70, 85, 50, 0, 20, 30},
                                  {45, 30, 45, 60, 45, 20, 0, 20},
                                  {35, 20, 40, 75, 40, 30, 20, 0}},
                                 {{0, 33, 52, 25, 36, 25, 20, 8},
                                  {33, 0, 21, 17, 34, 45, 20, 30},
                                  {52, 21, 0, 35, 22, 32, 40, 48},
                                  {25, 17, 35, 0, 48, 60, 10, 20},
                                  {36, 34, 22, 48, 0, 14, 54, 45},
                                  {25, 45, 32, 60, 14, 0, 52, 32},
                                  {20, 20, 40, 10, 54, 52, 0, 10},
                                  {8, 30, 48, 20, 45, 32, 10, 0}},
                                 {{0, 58, 36, 23, 44, 30, 51, 14},
                                  {58, 0, 47, 35, 22, 35, 8, 52},
                                  {36, 47, 0, 46, 25, 12, 47, 23},
                                  {23, 35, 46, 0, 52, 40, 28, 23},
                                  {44, 22, 25, 52, 0, 13, 23, 30},
                                  {30, 35, 12, 40, 13, 0, 35, 20},
                                  {51, 8, 47, 28, 23, 35, 0, 51},
                                  {14, 52, 23, 23, 30, 20, 51, 0}}};
// Added to each leg. The 40 above becomes 45.99, which the display cuts to 45.
constexpr float SpareTime = 5.99f;

// Categories of the lines that are said.
enum : int { OutOfTime = 7, Delivered = 5, AllDelivered = 8, AllDeliveredAgain = 9, Begins = 10 };

// ---- Who gets it

std::vector<size_t> CDeliveryTask::ListRecipients() const {
    // These are indices into m_apxRows and not positions among the usable rows, since TravelTimes
    // is looked up by them. Rows past the seventh have no times and are left out.
    std::vector<size_t> rows;
    for (size_t i = 0; i < std::min(m_apxRows.size(), MostRecipients); ++i) {
        const auto* row = dynamic_cast<const CECDeliveryRecipientDTHeader*>(m_apxRows[i].Get());
        if (row && row->m_pxPerson) rows.push_back(i);
    }
    return rows;
}

const CECDeliveryRecipientDTHeader& CDeliveryTask::GetRecipient(size_t stop) const {
    return static_cast<const CECDeliveryRecipientDTHeader&>(*m_apxRows[m_aiTrip[stop]]);
}

// ---- Its course

bool CDeliveryTask::Start() {
    std::vector<size_t> left = ListRecipients();
    if (left.empty()) return false;
    // With no trips behind her she gets one stop, after three she gets four, but never more than
    // there are usable rows.
    const size_t stops = std::min(m_iTrips + 1, left.size());
    CBeginDeal();
    m_aiTrip.clear();
    while (m_aiTrip.size() < stops) {
        // Each draw is removed from the list, so nobody comes twice. The cap on stops keeps the
        // list from being empty here, which would make the modulo divide by zero.
        const auto next = left.begin() + qkRandom() % int(left.size());
        m_aiTrip.push_back(*next);
        left.erase(next);
    }
    m_iDelivered = 0;
    m_eState = State::OnTrip;
    GoTo(0);
    m_xHud.SetCount(0);
    m_xHud.SetTotal(int(stops));
    m_xHud.Show({CTaskHud::Part::Clock, CTaskHud::Part::TaskCount, CTaskHud::Part::Target});
    CShowContextHelp("RACE_GO", true, 10, 1);
    const std::vector<int> lines = CListVoiceLines(GetTaskSettings().m_pxVoiceList.Get(), Begins);
    if (!lines.empty()) {
        const bool isNew = m_iTrips < lines.size();
        CPlayVoiceLine(isNew ? lines[std::min(m_iTrips, MostRecipients - 1)] : lines.back(),
                       {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = GetTaskSettings().m_pxPerson});
    }
    return CTaskNode::Start();
}

void CDeliveryTask::GoTo(size_t stop) {
    // Stop 0 is reached from the start, each later one from the recipient before it. The clock
    // begins afresh for each leg, so time saved on one isn't carried over.
    const size_t from = stop == 0 ? MostRecipients : m_aiTrip[stop - 1];
    const size_t season = CProgress::Find() ? size_t(CProgress::Get().GetSeason()) : 0;
    m_xClock.Begin(float(TravelTimes[season % std::size(TravelTimes)][from][m_aiTrip[stop]]) + SpareTime);
    m_xHud.SetTime(int(m_xClock.GetLeft()));
    const CECDeliveryRecipientDTHeader& recipient = GetRecipient(stop);
    if (recipient.m_pxPerson.As<CNPC>()) m_xHud.SetTarget(recipient.m_xName.m_iKey);
}

bool CDeliveryTask::End() {
    m_eState = State::Idle;
    CShowContextHelp("RACE_GO", false);
    m_xHud.Hide();
    return CTaskNode::End();
}

void CDeliveryTask::Update() {
    CTaskNode::Update();
    // ReadState only marks the trip, and the first update after it starts one. If Start finds
    // nobody it fails and is tried again at the next update.
    if (m_eState == State::BeginsAnew) Start();
    if (m_eState == State::LastWords) {
        m_xClock.Update();
        if (m_xClock.IsOver()) Finish();
    }
    if (m_eState != State::OnTrip || !CGetPlayedGirl()) return;
    if (!CIsSceneRunning() && !CIsGirlHeld()) m_xClock.Update();
    m_xHud.SetTime(int(m_xClock.GetLeft()));
    // Tested before the distance, so reaching somebody in the very frame in which the time runs
    // out is too late.
    if (m_xClock.IsOver()) {
        qkPrintf("Delivery: too late\n");
        Say(OutOfTime);
        return EndTrip(2);
    }
    constexpr float Near = 100;
    if (CIsGirlNear(GetRecipient(m_iDelivered).m_pxPerson.Get(), Near)) Deliver();
}

// In passing.
void CDeliveryTask::Deliver() {
    m_xHud.SetCount(int(++m_iDelivered));
    qkPrintf("Delivered: %zu of %zu\n", m_iDelivered, m_aiTrip.size());
    CHub::Get().RefreshCounters();
    if (m_iDelivered < m_aiTrip.size()) {
        Say(Delivered);
        return GoTo(m_iDelivered);
    }
    // m_iTrips goes up only for a full round, so after a late one the next has as many stops as
    // before.
    Say(m_iTrips++ == MostRecipients ? AllDeliveredAgain : AllDelivered);
    EndTrip(4);
}

void CDeliveryTask::EndTrip(float seconds) {
    m_eState = State::LastWords;
    m_xClock.Begin(seconds);
    m_xHud.Hide(1);
}

// Whether she was in time or not.
void CDeliveryTask::Finish() {
    CTasks::Get().CompleteTask(GetTaskId());
    static constexpr Name Thanks[MostRecipients + 1] = {{},
                                                        "SMOOTHIE_TO_GO_01",
                                                        "SMOOTHIE_TO_GO_01",
                                                        "SMOOTHIE_TO_GO_02",
                                                        "SMOOTHIE_TO_GO_02",
                                                        "SMOOTHIE_TO_GO_03",
                                                        "SMOOTHIE_TO_GO_04",
                                                        "SMOOTHIE_TO_GO_05"};
    constexpr int Contact = 12;
    // A late trip leaves both counts equal, so no message is sent. After the third good one the
    // old value is 2, the new one 3, and Thanks[3] is "SMOOTHIE_TO_GO_02". Beyond seven trips
    // there is no entry.
    if (std::exchange(m_iThankedTrips, m_iTrips) == m_iTrips || m_iTrips > MostRecipients) return;
    if (CPhoneStore::Find()) CPhoneStore::Get().AddTextMessage({.m_xTextKey = Thanks[m_iTrips], .m_iContact = Contact});
}

void CDeliveryTask::Say(int category) const {
    const CTaskSettings& settings = GetTaskSettings();
    CPlayRandomVoiceLine(settings.m_pxVoiceList.Get(), category,
                         {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = settings.m_pxPerson});
}

// ---- In the save. A trip that was under way begins anew, once the loading screen has gone.

void CDeliveryTask::WriteState(ByteWriter& block) const {
    block.Write(m_eState);
    block.Write(uint32_t(m_iTrips));
}

void CDeliveryTask::ReadState(ByteReader& block) {
    // The old state is read only to get past it. Both counts get the same value, so that a late
    // trip after the load brings no thanks.
    block.Read<State>();
    m_iTrips = m_iThankedTrips = block.Read<uint32_t>();
    if (IsActive()) m_eState = State::BeginsAnew;
}
