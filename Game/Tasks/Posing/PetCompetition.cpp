#include "Game/Tasks/Posing/PetCompetition.h"

#include <algorithm>
#include <utility>

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Deal.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Texts.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

constexpr int Rounds = 3, FirstRoundLine = 358;  // the others follow

static void Say(int line, bool queued = false) {
    constexpr int Priority = 3;
    CPlayVoiceLine(line, {.m_iPriority = Priority, .m_bQueued = queued});
}

static void LetAudienceCheer(CVMode& mode) {
    static constexpr Name Cheers[] = {"s_fs_crowd_positive_01.wav", "s_fs_crowd_positive_02.wav",
                                      "s_fs_crowd_positive_03.wav"};
    CPlaySoundEffect(&mode, Cheers[size_t(qkRandom()) % std::size(Cheers)]);
}

static CPetNPC* GetOwnPet() {
    const auto* pets = CPetManager::Find();
    return pets && pets->IsPetFollowing() ? pets->GetPet() : nullptr;
}

// ---- What the show takes

CPetCompetitionManager::Stage::Stage(CPetCompetitionManager& show, CPetCompetitionPosingPoint& point)
    : m_xStop(CFindText("PETSHOW_STOP"), {}, [&show] { show.Stop(); }) {
    const auto& settings = *point.GetEntityClass<CECPetCompetitionPosingPoint>();
    if (settings.m_pxCamera) m_xCamera = CHeldCamera(show.GetWorld(), settings.m_pxCamera->GetId());
    for (CLocked what : {CLocked::Steering, CLocked::Girl, CLocked::Phone, CLocked::People, CLocked::Icons,
                         CLocked::Prompts, CLocked::Counters, CLocked::TaskName, CLocked::Help})
        m_axLocks.emplace_back(what);
    CPetManager& pets = CPetManager::Get();
    pets.GetPet()->m_bStaysOnStage = true;
    pets.GetPet()->PlaceAtNode(point, true, false);
    pets.SetPetMode(CPetMode::Staying);
    pets.SetPetMode(CPetMode::BroughtBack);
}

CPetCompetitionManager::Stage::~Stage() {
    if (CPetManager::Find() && CPetManager::Get().GetPet()) CPetManager::Get().GetPet()->m_bStaysOnStage = false;
}

// ---- Its life

void CPetCompetitionManager::Join() {
    CVWorldNodeGroup::Join();
    if (!GetEntityClass<CECPetCompetitionManager>()) return;
    m_xDisplay.emplace(GetSettings().m_xDisplay);
    m_xDisplay->m_fnArrived = [this](int points) {
        m_iScore += points;
        m_xDisplay->ShowMoney(m_iScore);
        CPlaySoundEffect(&GetWorld(), "ge_checkpoint.wav");
    };
}

void CPetCompetitionManager::Leave() {
    m_xWayOut.reset();
    m_pxPages = nullptr;
    m_pxStage = nullptr;
    m_xDisplay.reset();
    CVWorldNodeGroup::Leave();
}

CPetCompetitionPosingPoint* CPetCompetitionManager::FindPoint() const {
    return GetMembers().empty() ? nullptr : GetMembers()[0].As<CPetCompetitionPosingPoint>();
}

// A world without rooms has sectors.
bool CPetCompetitionManager::IsGirlInside() const {
    const CHubPlayer* girl = CGetPlayedGirl();
    return girl && girl->GetRoom() == GetRoom() && (GetRoom() || girl->GetSector() == GetSector());
}

void CPetCompetitionManager::Update() {
    CVWorldNodeGroup::Update();
    if (!m_xDisplay) return;
    m_xDisplay->Update(g_fFrameTime);
    if (m_eStep == Step::Rounds) {
        CPosingRound& round = *m_pxStage->m_pxRound;
        int line = CGetPlayingLine();
        round.m_bClockWaits = line >= FirstRoundLine && line < FirstRoundLine + Rounds;
        if (!round.Update(GetWorld())) EndRounds();
        return;
    }
    if (m_eStep == Step::Waiting && IsGirlInside() && !CIsScreenDark() && GetOwnPet()) return Begin();
    if (m_eStep == Step::Over && !m_xWayOut && !IsGirlInside()) m_eStep = Step::Waiting;
    if (m_pxStage && m_eStep == Step::Results) return m_pxPages ? ReadPad() : ShowPodium();
    if (!m_pxStage || CIsSpeaking()) return;
    const auto* parts = CPetPartManager::Find();
    switch (m_eStep) {
        case Step::Greeting:
            if (!parts || parts->IsKindReady(CPetManager::Get().GetPet()->GetKind()))
                SetStep(Step::Opening, GetSettings().m_iOpeningLine);
            break;
        case Step::Opening:
            BeginRounds();
            break;
        case Step::Closing:
            ShowResults();
            break;
        case Step::Leaving:
            SetStep(Step::Farewell, GetSettings().m_iFarewellLine);
            break;
        case Step::Farewell:
            LetHerOut();
            break;
        default:
            break;
    }
}

void CPetCompetitionManager::SetStep(Step step, int line) {
    m_eStep = step;
    if (line != CNoVoiceLine) Say(line);
}

void CPetCompetitionManager::Begin() {
    CPetCompetitionPosingPoint* point = FindPoint();
    if (!point) {
        qkPrintf("The pets' show has no place for a pet\n");
        return SetStep(Step::Over);
    }
    m_pxPages = nullptr;
    m_pxStage = nullptr;  // of the show before
    m_iScore = m_iTricks = m_iLists = m_iRound = 0;
    m_pxStage = std::make_unique<Stage>(*this, *point);
    SetStep(Step::Greeting, GetSettings().m_iIntroLine);
    qkPrintf("The pets' show begins\n");
}

// ---- Rounds

void CPetCompetitionManager::BeginRounds() {
    CPetNPC& pet = *CPetManager::Get().GetPet();
    SetStep(Step::Rounds);
    m_pxStage->m_pxPosing = pet.BeginPosing();
    float seconds = FindPoint()->GetEntityClass<CECPetCompetitionPosingPoint>()->m_fTime;
    m_pxStage->m_pxRound = std::make_unique<CPosingRound>(static_cast<Owner&>(*this), *m_xDisplay, pet, seconds);
    m_pxStage->m_pxRound->Ask(ChoosePoses());
    AnnounceRound();
}

void CPetCompetitionManager::AnnounceRound() {
    const auto* parts = CPetPartManager::Find();
    const auto* breed = parts ? parts->FindBreed(CPetManager::Get().GetPet()->GetOutfit().m_iBreed) : nullptr;
    bool isSecondGender = breed && breed->m_iGender != 0;
    const int comments[Rounds] = {isSecondGender ? 350 : 349, 351, qkRandom() % 2 ? 352 : (isSecondGender ? 354 : 353)};
    Say(FirstRoundLine + m_iRound);
    Say(comments[m_iRound], true);
    qkPrintf("Round %d of the pets' show\n", m_iRound + 1);
}

auto CPetCompetitionManager::GoOnToNextRound() -> Next {
    if (++m_iRound == Rounds) return Next::End;
    AnnounceRound();
    return Next::NewRows;
}

auto CPetCompetitionManager::OnRowsDone() -> Next {
    ++m_iLists;
    return GoOnToNextRound();
}

void CPetCompetitionManager::EndRounds() {
    m_xDisplay->LandPoints();
    m_xDisplay->Hide();
    m_pxStage->m_pxRound = nullptr;
    m_pxStage->m_pxPosing = nullptr;
    SetStep(Step::Closing, GetSettings().m_iClosingLine);
}

std::vector<int> CPetCompetitionManager::ChoosePoses() {
    CBeginDeal();
    const std::array<int, 3> tricks = CDrawTricks(m_iRound, std::clamp(CProgress::Get().m_iSeason, 0, 2));
    qkPrintf("Wanted: tricks %d, %d and %d\n", tricks[0], tricks[1], tricks[2]);
    return {tricks.begin(), tricks.end()};
}

std::u16string CPetCompetitionManager::GetPoseName(int pose) const {
    return CPetManager::Get().GetPet()->GetTrickName(pose);
}

int CPetCompetitionManager::GetPosePoints(int, bool isWanted) const {
    return isWanted ? int(GetSettings().m_iRowPoints) : 0;
}

int CPetCompetitionManager::GetRowPoints(int) const {
    return int(GetSettings().m_iRowPoints);
}

void CPetCompetitionManager::OnPose(int, bool isWanted) {
    m_iTricks += isWanted;
    Say(CDrawComment(isWanted));
    if (isWanted) return LetAudienceCheer(GetWorld());
    CPlaySoundEffect(&GetWorld(), "s_fs_crowd_negative.wav");
}

// ---- Results

void CPetCompetitionManager::ShowResults() {
    const CECPetCompetitionManager& settings = GetSettings();
    CProgress& progress = CProgress::Get();
    const auto season = size_t(std::clamp(progress.m_iSeason, 0, 2));
    m_bRanked = true;
    const CPetRanking ranking = CRankPets(m_iScore, m_iTricks, int(settings.m_iRowPoints));
    const size_t place = ranking.m_iPlace;
    int& best = progress.m_xPetShows.m_aiBestPlaces[season];
    best = best < 0 ? int(place) : std::min(best, int(place));
    if (place == 0) progress.m_xPetShows.m_bWon = true;
    const int prize = place < std::size(settings.m_aiPrizes) ? int(settings.m_aiPrizes[place]) : 0;
    progress.AddMoney(prize);
    qkPrintf("The pets' show: place %zu with %d points, %d money\n", place + 1, m_iScore, prize);

    // On the steps of the first three.
    const std::string podium = "Podium " + std::to_string(place + 1);
    if (CVWorldNode* step = GetWorld().FindNode(podium)) CPetManager::Get().GetPet()->PlaceAtNode(*step, true, false);
    m_pxStage->m_xPodium = CHeldCamera(GetWorld(), podium + " View");
    m_pxStage->m_fOnPodium = 0;

    m_xResult = {ranking, season, progress.m_iPet, m_iScore, m_iTricks, m_iLists, prize};
    const int lines[] = {settings.m_iFirstLine, settings.m_iSecondLine, settings.m_iThirdLine, settings.m_iFourthLine};
    SetStep(Step::Results, place == 0 ? settings.m_iWonLine : settings.m_iLostLine);
    Say(lines[std::min(place, std::size(lines) - 1)], true);
}

// The pages would cover the pet: one sees it before them.
void CPetCompetitionManager::ShowPodium() {
    constexpr float Seconds = 2.5f;
    m_pxStage->m_fOnPodium += g_fFrameTime;
    if (m_pxStage->m_xPodium && m_pxStage->m_fOnPodium < Seconds) return;
    m_pxStage->m_xPodium.Release();
    m_pxPages = std::make_unique<CPetShowPages>(GetSettings(), m_xResult);
}

void CPetCompetitionManager::ReadPad() {
    if (CHub::Get().IsPressed(CPadKey::X)) m_pxPages->Turn();
    if (!CHub::Get().IsPressed(CPadKey::B) || CIsSpeaking()) return;
    m_pxPages = nullptr;
    SetStep(Step::Leaving, GetSettings().m_iLeaveLine);
}

// ---- The way out

// Called by the pause menu. The pet gets no place and no prize.
void CPetCompetitionManager::Stop() {
    if (m_eStep == Step::Over) return;
    if (m_eStep == Step::Rounds) EndRounds();
    CStopSpeech();
    LetHerOut();
}

// The pet follows when she is put elsewhere, unless that is indoors.
void CPetCompetitionManager::LetHerOut() {
    SetStep(Step::Over);
    auto end = [this] {
        m_pxPages = nullptr;
        m_pxStage = nullptr;
        CPetManager::Get().SetPetMode(CPetMode::Hidden);
    };
    CVWorldNode* place = GetSettings().m_pxEndPlace.Get();
    if (!place) {
        end();
        return Finish();
    }
    m_xWayOut.emplace(
        [end, place = place->GetRef()](CHubPlayer& girl) {
            end();
            if (place) girl.PlaceAtNode(*place.Get(), true, false);
        },
        CMoveGirl::Options{.m_fnArrived = [this] { Finish(); }});
}

void CPetCompetitionManager::Finish() {
    m_xWayOut.reset();
    qkPrintf("The pets' show is over\n");
    if (!std::exchange(m_bRanked, false) || !CTaskManager::Find()) return;
    for (CTask* task : CTaskManager::Find()->GetActiveTasks()) task->OnMiniGameResult(CMiniGame::PetCompetition, 0);
}

// ---- The task

bool CPetCompetitionTask::CanStart() {
    return GetPerson() && GetOwnPet();
}

// In this season's.
static bool HasBeenInShow() {
    const CProgress& progress = CProgress::Get();
    return progress.m_xPetShows.m_aiBestPlaces[size_t(std::clamp(progress.m_iSeason, 0, 2))] >= 0;
}

// Who has been there before she was sent can tell at once, and so can who saves before she tells it.
bool CPetCompetitionTask::Start() {
    m_bSeen = HasBeenInShow();
    return CTaskNode::Start();
}

void CPetCompetitionTask::ReadState(ByteReader&) {
    m_bSeen = HasBeenInShow();
}

void CPetCompetitionTask::OnMiniGameResult(CMiniGame game, int) {
    if (game != CMiniGame::PetCompetition || m_bSeen) return;
    m_bSeen = true;
    RequestReminder();
}

void CPetCompetitionTask::Update() {
    CTaskNode::Update();
    if (CIsSceneRunning()) return;
    if (!COfferTask(m_bSeen ? GetPerson() : nullptr, "CONTEXTHELP_PETSHOW")) return;
    m_bWantsUpdate = false;
    CompleteSelf();
}

Name CPetCompetitionTask::GetReminderText() const {
    if (!m_bSeen) return {};
    return GetTaskId() == CTaskModavillePetShow ? "TASKINFO_MODAVILLE_PET_SHOW_2" : "TASKINFO_FLORIDA_PET_SHOW_2";
}
