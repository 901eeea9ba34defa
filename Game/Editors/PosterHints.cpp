/*
 * Plays the spoken hints of the T-shirt tutorial and remembers, with one bit for each, which were
 * given. Begin decides by the world's name whether they apply and registers the methods that save
 * and restore them. After that SayHint drops a hint that was said or comes outside the task, while
 * Update adds the greeting and a late reminder.
 */
#include "Game/Editors/PosterHints.h"

#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

void CPosterHints::Begin(const CVWorldNode& owner) {
    m_bForShirts = owner.GetWorld().GetWorldName() == "tshirt1";
    m_pxKept =
        CRegisterProvider(*this, {CGetBlockName(owner), 1}, &CPosterHints::Write, &CPosterHints::RestoreProgress);
}

bool CPosterHints::IsTeaching() const {
    return m_bForShirts && CTasks::Find() && CTasks::Get().IsTaskActive(CTaskPhotoBoothTutorial);
}

void CPosterHints::SayHint(int hint) {
    static constexpr int Lines[] = {416, 418, 0, 431, 422, 434, 435, 421, 436, 419, 420, 424, 423, 430, 433, 432};
    constexpr int Greeting2 = 429;
    if (!IsTeaching() || WasSaid(hint)) return;
    CFlushSpeechQueue();
    // A 0 has no voice line, as for hint 2. Its bit is set all the same, because Update waits for
    // it.
    if (Lines[hint]) CPlayVoiceLine(Lines[hint], {.m_iPriority = CSpeechOptions::Task, .m_bQueued = true});
    if (hint == 0) CPlayVoiceLine(Greeting2, {.m_iPriority = CSpeechOptions::Task, .m_bQueued = true});
    // Hint 5 sets 0x04000000, the bit that WasSaid shifts down by 26.
    m_iSaid |= 0x80000000u >> hint;
    // After hint 8 the reminder, hint 6, counts as said, so Update stops its clock.
    if (hint == Finished) m_iSaid |= 0x80000000u >> Again;
}

void CPosterHints::Update() {
    if (std::exchange(m_bGreets, false)) SayHint(0);
    constexpr float Patience = 15;
    if (!IsTeaching() || !(WasSaid(1) && WasSaid(2) && WasSaid(3) && WasSaid(5)) || WasSaid(6)) return;
    m_fTime += g_fFrameTime;
    if (m_fTime >= Patience) SayHint(6);
}

// RestoreProgress reads the same fields in the same order, so both must change together.
void CPosterHints::Write(ByteWriter& block) const {
    block.Write(m_iSaid);
    block.Write(m_fTime);
    for (bool flag : {m_bGreets, m_bHasImage, m_bHasColour, m_bHasDecal}) block.Write(uint8_t(flag));
}

void CPosterHints::RestoreProgress(ByteReader* block) {
    m_iSaid = block ? block->Read<uint32_t>() : 0;
    m_fTime = block ? block->Read<float>() : 0;
    for (bool* flag : {&m_bGreets, &m_bHasImage, &m_bHasColour, &m_bHasDecal}) {
        *flag = block ? block->Read<uint8_t>() : flag == &m_bGreets;
    }
}
