#include "Game/Tasks/Photography/PhotoJournalTask.h"

#include "Game/Common/Scenes.h"
#include "Game/Progress/PhoneStore.h"

std::optional<float> CPhotoJournalTask::WantsPhoto() {
    size_t before = CountDone(0, Wanted);
    std::optional<float> score = CPhotographyListTask::WantsPhoto();
    if (CountDone(0, Wanted) != before) SendMessage();
    return score;
}

// She is told how it goes after the first photo, before the last, and when one half is full and the other empty.
void CPhotoJournalTask::SendMessage() const {
    size_t first = CountDone(0, GroupSize), second = CountDone(GroupSize, GroupSize), done = first + second;
    bool isOneSided = done == GroupSize && (first == 0 || second == 0);
    Name text = done == 1            ? Name("TASK_PHOTO_JOURNAL_04")
                : done == Wanted - 1 ? Name("TASK_PHOTO_JOURNAL_11")
                : isOneSided         ? Name("TASK_PHOTO_JOURNAL_10")
                                     : Name();
    constexpr int Odile = 8;  // in the roster
    if (text && CPhoneStore::Find()) CPhoneStore::Get().AddTextMessage({.m_xTextKey = text, .m_iContact = Odile});
}

void CPhotoJournalTask::Update() {
    CPhotographyListTask::Update();
    if (!IsActive() || CIsSceneRunning()) return;
    if (!COfferTask(GetPerson(), "CONTEXTHELP_LUMI")) return;
    constexpr int StillToDo = 174, NearlyFull = 175, Full = 176;
    size_t done = CountDone(0, Wanted);
    if (done + 1 >= Wanted) return CompleteSelf(done == Wanted ? Full : NearlyFull);
    if (CConversations::Find()) CConversations::Get().Play(StillToDo);
}

// The counts follow from the list, which knows them after a load.
void CPhotoJournalTask::WriteState(ByteWriter& block) const {
    CPhotographyListTask::WriteState(block);
    const size_t first = CountDone(0, GroupSize), second = CountDone(GroupSize, GroupSize);
    for (size_t count : {first + second, first, second}) block.Write(uint32_t(count));
}
