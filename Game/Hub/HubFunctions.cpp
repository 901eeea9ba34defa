/*
 * Carries out the calls and tests that scripts make on the city: places, girls, videos and marks
 * of where the player has been. Most look the hub up first and, without one, do nothing or answer
 * false. Some tests use up what they report, so asking twice can give two answers.
 */
#include "Game/Hub/HubFunctions.h"

#include <optional>
#include <utility>

#include "Game/Common/ScreenFade.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Progress/Progress.h"

static CGameMode_HubWorld* FindHub() {
    return CHub::Find() ? CGameMode_HubWorld::Find() : nullptr;
}

// ---- Places

void SetTeleportGroupOverrideParms::Run() {
    if (!FindHub()) return;
    // Three cases reach CHoldPlaces: empty when there is no override, otherwise true or false.
    std::optional<bool> open;
    if (m_bOverride) open = m_bOn;
    CHoldPlaces(m_xGroups, open);
}

void ForceSectorLoadedParms::Run() {
    if (m_pxSector) m_pxSector->SetAlwaysStreamed(m_bOn);
}

bool IsSectorLoadedParms::Test() {
    return m_pxSector && m_pxSector->IsLoaded();
}

void SetDirectionalIndicatorParms::Run() {
    if (FindHub()) FindHub()->SetIndicatorTarget(m_pxTarget.Get(), false);
}

// ---- Girls

void TeleportCharacterToLocationParms::Run() {
    if (FindHub()) FindHub()->TeleportCharacter(CGirl(m_iGirl), m_iLocation);
}

void TeleportCurrentCharacterToLocationParms::Run() {
    if (FindHub()) FindHub()->TeleportCharacter(CProgress::Get().m_ePlayed, m_iLocation);
}

void TeleportCharacterExceptCurrentToLocationParms::Run() {
    bool isBusy = m_bUnlessTask && CTasks::Find() && CTasks::Get().IsTaskActive(m_iTask);
    // CGirl::None stands for everybody but the girl who is played, see TeleportCharacter.
    if (FindHub() && !FindHub()->m_bOthersStay && !isBusy) FindHub()->TeleportCharacter(CGirl::None, m_iLocation);
}

// ---- Videos

void ShowVideoParms::Run() {
    int speech = CProgress::Find() ? CProgress::Get().GetSpeechVolume() : 255;
    // The two volumes are multiplied on a scale of 255: 200 with a speech volume of 128 gives
    // 25600 / 255 = 100. Without progress the video's own volume stays. Pads 1 lets the first pad
    // end it, 0 none.
    CVideo video{m_sVideo, int(m_iVolume) * speech / 255, m_bSkippable ? 1u : 0};
    // In the city the video is only requested and the script goes on; elsewhere CPlayMovie returns
    // when it is over.
    if (FindHub()) return FindHub()->m_xVideo.RequestVideo(video);
    CPlayMovie(video);
}

bool IsGameVideoPlayingParms::Test() {
    return FindHub() && FindHub()->m_xVideo.IsPlaying();
}

// ---- Where the player has been

void ResetEditorUsedParms::Run() {
    // Taken only to clear the mark; the answer isn't needed.
    if (FindHub()) FindHub()->m_xEditorUsed.Take();
}

void ResetInteractiveModeUsedParms::Run() {
    if (FindHub()) FindHub()->m_xInteractiveModeUsed.Take();
}

// While the player learns to make treats, only the place where that is done counts.
bool HasEditorBeenUsedParms::Test() {
    bool learnsTreats = CTasks::Find() && CTasks::Get().IsTaskActive(CTaskTreatTutorial);
    if (learnsTreats) return CProgress::Find() && CProgress::Get().m_bTreatMakerUsed;
    // Taking clears the mark, so one visit is reported once. The flag for treats above is only
    // read and stays set.
    return FindHub() && FindHub()->m_xEditorUsed.Take();
}

bool HasInteractiveModeBeenUsedParms::Test() {
    return FindHub() && FindHub()->m_xInteractiveModeUsed.Take();
}

bool HasPlayerVisitedPairsMGDuringTaskParms::Test() {
    return FindHub() && FindHub()->m_bSawPairs;
}

bool HasPlayerVisitedPhotoBoothDuringTaskParms::Test() {
    return FindHub() && FindHub()->m_bSawPhotoBooth;
}

bool IsCheatActiveParms::Test() {
    constexpr int Gift = 7;  // it is given once, and where she can see it
    CProgress* progress = CProgress::Find();
    if (!progress || !progress->GetCheatFlag(m_iFlag)) return false;
    if (m_iFlag != Gift) return true;
    // The flag is still set here, so a later call can give the gift once she is in the city and
    // the screen is lit.
    if (!CIsInCity() || CIsScreenDark()) return false;
    progress->SetCheatFlag(Gift, false);
    return true;
}

// There is no way to skip the tutorial.
bool CheckSkipTutorialParms::Test() {
    return false;
}
