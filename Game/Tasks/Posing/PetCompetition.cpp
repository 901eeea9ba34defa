/*
 * Runs the pets' show as a chain of steps, most of which Update leaves once nobody speaks. Begin
 * builds the Stage, which holds camera, locks and pet; BeginRounds adds a CPosingRound, which
 * calls back into the manager for tricks, points and what comes next. The counts gathered there
 * decide the ranking in ShowResults, where the prize is paid and the best place kept. The full
 * show and a Stop from the menu both pass through Farewell to LetHerOut and Finish.
 */
#include "Game/Tasks/Posing/PetCompetition.h"

#include <algorithm>
#include <utility>

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Deal.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Texts.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/Posing/PetPosingPoint.h"
#include "Game/Tasks/TaskManager.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

constexpr int Rounds = 3;
enum ShowLine {
    HisFirstComment = 349,
    HerFirstComment,
    SecondComment,
    LastComment,
    HisLastComment,
    HerLastComment,
    FirstRoundLine = 358  // the others follow
};

static void Say(int line, bool queued = false) {
    CPlayVoiceLine(line, {.m_iPriority = CSpeechOptions::Task, .m_bQueued = queued});
}

static CPetNPC* GetOwnPet() {
    const auto* pets = CPetManager::Find();
    // A pet that isn't following gives null, so Update doesn't begin a show with it.
    return pets && pets->IsPetFollowing() ? pets->GetPet() : nullptr;
}

// ---- What the show takes

CPetCompetitionManager::Stage::Stage(CPetCompetitionManager& show, CPetCompetitionPosingPoint& point) {
    const auto& settings = *point.GetEntityClass<CECPetCompetitionPosingPoint>();
    if (settings.m_pxCamera) m_xCamera = CHeldCamera(show.GetWorld(), settings.m_pxCamera->GetId());
    for (CLocked what : {CLocked::Steering, CLocked::Phone, CLocked::People, CLocked::Icons, CLocked::Prompts}) {
        m_axLocks.emplace_back(what);
    }
    CPetManager& pets = CPetManager::Get();
    if (CPetPartManager::Find()) CPetPartManager::Get().SelectKind(pets.GetPet()->GetKind());
    pets.GetPet()->m_bStaysOnStage = true;
    pets.GetPet()->PlaceAtNode(CFindPetPlace(settings.m_pxCamera, point), true, false);
    pets.SetPetMode(CPetMode::Staying);
    pets.SetPetMode(CPetMode::BroughtBack);
}

CPetCompetitionManager::Stage::~Stage() {
    // Both managers are looked up again, since either may be gone when the Stage is destroyed, for
    // instance from Unresolve.
    if (CPetManager::Find() && CPetManager::Get().GetPet()) CPetManager::Get().GetPet()->m_bStaysOnStage = false;
    if (CPetPartManager::Find()) CPetPartManager::Get().HideKind();
}

// ---- Its life

void CPetCompetitionManager::Resolve() {
    CVWorldNodeGroup::Resolve();
    // Without settings there is no display, and Update does nothing without one, so the show can't
    // begin.
    if (!GetEntityClass<CECPetCompetitionManager>()) return;
    m_xDisplay.emplace(GetSettings().m_xDisplay, CPosingDisplay::Bars::Upright, CGetPetButton);
    // The score grows when points arrive at the display and not when the trick is shown.
    // ShowResults therefore lands those still flying before it ranks.
    m_xDisplay->m_fnArrived = [this](int points) {
        m_iScore += points;
        m_xDisplay->SetMoney(m_iScore);
        CPlaySoundEffect(&GetWorld(), "ge_checkpoint.wav");
    };
}

void CPetCompetitionManager::Unresolve() {
    m_xWayOut.Stop();
    m_pxPages = nullptr;
    // The Stage goes before the display, because the round inside it was handed that display.
    m_pxStage = nullptr;
    m_xDisplay.reset();
    CVWorldNodeGroup::Unresolve();
}

CPetCompetitionPosingPoint* CPetCompetitionManager::FindPoint() const {
    return GetMembers().empty() ? nullptr : GetMembers()[0].As<CPetCompetitionPosingPoint>();
}

// A world without rooms has sectors.
bool CPetCompetitionManager::IsGirlInside() const {
    const CHubPlayer* girl = CGetPlayedGirl();
    // Where there is a room, being in the same one is enough. If both rooms are null, the sectors
    // must match.
    return girl && girl->GetRoom() == GetRoom() && (GetRoom() || girl->GetSector() == GetSector());
}

void CPetCompetitionManager::Update() {
    CVWorldNodeGroup::Update();
    if (!m_xDisplay) return;
    // Runs in every step, so that points still in flight go on after the rounds have ended.
    m_xDisplay->Update(g_fFrameTime);
    if (m_eStep == Step::Rounds) return UpdateRound();
    if (m_eStep == Step::Waiting && IsGirlInside() && !CIsScreenDark() && GetOwnPet()) return Begin();
    // The girl has to leave before the step returns to Waiting; otherwise the show would begin
    // again around her at once.
    if (m_eStep == Step::Over && !m_xWayOut.IsUnderWay() && !IsGirlInside()) m_eStep = Step::Waiting;
    // Stands before the test for speech, so that the pages can be turned while the host is
    // talking.
    if (m_pxPages && m_eStep == Step::Results) return ReadPad();
    if (!m_pxStage || CIsSpeaking()) return;
    switch (m_eStep) {
        case Step::Greeting:
            // The end of the intro isn't enough: the pet's model must be ready too, or the step
            // stays as it is.
            if (CIsPetModelReady()) SetStep(Step::Opening, GetSettings().m_iOpeningLine);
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
        // Over rather than Waiting, so that this isn't tried again in each frame while she stays
        // in the room.
        return SetStep(Step::Over);
    }
    m_pxPages = nullptr;
    // An old Stage must be destroyed before the new one is made. In a plain assignment the new
    // constructor would run first, and the old destructor would then clear m_bStaysOnStage and
    // hide the kind just selected.
    m_pxStage = nullptr;  // of the show before
    m_iScore = m_iTricks = m_iLists = m_iRound = 0;
    m_pxStage = std::make_unique<Stage>(*this, *point);
    m_xDisplay->ShowPanel(false);
    SetStep(Step::Greeting, GetSettings().m_iIntroLine);
    qkPrintf("The pets' show begins\n");
}

// ---- Rounds

void CPetCompetitionManager::BeginRounds() {
    CPetNPC& pet = *CPetManager::Get().GetPet();
    SetStep(Step::Rounds);
    m_pxStage->m_pxPosing = pet.BeginPosing();
    float seconds = FindPoint()->GetEntityClass<CECPetCompetitionPosingPoint>()->m_fTime;
    // The cast has to be made here: Owner is a private base, and make_unique has no access to that
    // conversion.
    m_pxStage->m_pxRound = std::make_unique<CPosingRound>(static_cast<Owner&>(*this), *m_xDisplay, pet, seconds);
    m_pxStage->m_pxRound->SetPoseRows(ChooseRandomPoses());
    m_pxStage->m_xStop.emplace(CStoppable::Posing, CFindText("INGAMEOPTION_STOPPOSING"), Name(), [this] { Stop(); });
    AnnounceRound();
}

void CPetCompetitionManager::AnnounceRound() {
    const auto* parts = CPetPartManager::Find();
    const bool isSecondGender = parts && parts->GetBreedGender(CPetManager::Get().GetPet()->GetBreed()) == 1;
    const int lastOfGender = isSecondGender ? HerLastComment : HisLastComment;
    const int comments[Rounds] = {isSecondGender ? HerFirstComment : HisFirstComment, SecondComment,
                                  qkRandom() % 2 ? LastComment : lastOfGender};
    Say(FirstRoundLine + m_iRound);
    Say(comments[m_iRound], true);
    qkPrintf("Round %d of the pets' show\n", m_iRound + 1);
}

void CPetCompetitionManager::UpdateRound() {
    CPosingRound& round = *m_pxStage->m_pxRound;
    round.m_bClockWaits = CGetPlayingLine() == FirstRoundLine + m_iRound;  // which announces it
    if (!round.Update(GetWorld())) EndRounds();
}

auto CPetCompetitionManager::GoOnToNextRound() -> Next {
    // Counted up first, so the announcement and the new tricks belong to the round to come. At 3
    // it must return before AnnounceRound, whose array has three entries.
    if (++m_iRound == Rounds) return Next::End;
    AnnounceRound();
    return Next::NewRows;
}

auto CPetCompetitionManager::OnRowsDone() -> Next {
    // Counts the lists finished in time: OnTimeOut goes on to the next round without passing here.
    ++m_iLists;
    return GoOnToNextRound();
}

// The last points still fly while the host thanks everybody.
void CPetCompetitionManager::EndRounds() {
    m_pxStage->m_xStop.reset();
    m_pxStage->m_pxRound->SetPoseRows({}, false);
    m_pxStage->m_pxRound = nullptr;
    m_pxStage->m_pxPosing = nullptr;
    m_xDisplay->SetHintVisible(false);
    SetStep(Step::Closing, GetSettings().m_iClosingLine);
}

std::vector<int> CPetCompetitionManager::ChooseRandomPoses() {
    CBeginDeal();
    // The season is clamped to the range 0 to 2, so a later one draws like the last.
    const std::array<int, 3> tricks = CDrawTrickRows(m_iRound, std::clamp(CProgress::Get().GetSeason(), 0, 2));
    qkPrintf("Wanted: tricks %d, %d and %d\n", tricks[0], tricks[1], tricks[2]);
    return {tricks.begin(), tricks.end()};
}

std::u16string CPetCompetitionManager::GetPoseName(int pose) const {
    return CPetManager::Get().GetPet()->GetTrickName(pose);
}

int CPetCompetitionManager::GetPosePoints(int, Asked asked) const {
    return asked == Asked::Now ? int(GetSettings().m_iRowPoints) : 0;
}

int CPetCompetitionManager::GetRowPoints(int) const {
    return int(GetSettings().m_iRowPoints);
}

void CPetCompetitionManager::OnPose(int, Asked asked) {
    // Adds 1 or 0 by the same test as GetPosePoints, so m_iTricks counts just the tricks that
    // earned points.
    m_iTricks += asked == Asked::Now;
    Say(CDrawComment(asked == Asked::Now));
}

// ---- Results

void CPetCompetitionManager::ShowResults() {
    // Has to come before the ranking, which reads m_iScore.
    m_xDisplay->LandPoints();
    m_xDisplay->CloseScreens();
    m_xDisplay->ShowPanel(false);
    const CECPetCompetitionManager& settings = GetSettings();
    CProgress& progress = CProgress::Get();
    const auto season = size_t(std::clamp(progress.GetSeason(), 0, 2));
    const CPetRanking ranking = CRankEntrants(m_iScore, m_iTricks, int(settings.m_iRowPoints));
    const size_t place = ranking.m_iPlace;
    int& best = progress.m_xPetShows.m_aiBestPlaces[season];
    // Places count from 0, so the smaller is the better, and a negative value means none yet. A
    // best of 2 and a new place of 1 leave 1; a best of -1 takes the new place as it is.
    best = best < 0 ? int(place) : std::min(best, int(place));
    if (place == 0) progress.m_xPetShows.m_bWon = true;
    // A place beyond the table of prizes wins nothing.
    const int prize = place < std::size(settings.m_aiPrizes) ? int(settings.m_aiPrizes[place]) : 0;
    progress.AddMoney(prize);
    qkPrintf("The pets' show: place %zu with %d points, %d money\n", place + 1, m_iScore, prize);

    m_pxPages = std::make_unique<CPetShowPages>(
        settings, CPetShowResult{ranking, season, progress.GetCurrentPet(), m_iScore, m_iTricks, m_iLists, prize});
    const int lines[] = {settings.m_iFirstLine, settings.m_iSecondLine, settings.m_iThirdLine, settings.m_iFourthLine};
    SetStep(Step::Results, place == 0 ? settings.m_iWonLine : settings.m_iLostLine);
    // Queued behind the line for winning or losing. Place 4, the last of five, shares the fourth
    // line.
    Say(lines[std::min(place, std::size(lines) - 1)], true);
}

void CPetCompetitionManager::ReadPad() {
    if (CHub::Get().IsPressed(CPadKey::X)) m_pxPages->Turn();
    if (CHub::Get().IsPressed(CPadKey::B) && !CIsSpeaking()) SetStep(Step::Leaving, GetSettings().m_iLeaveLine);
}

// ---- The way out

// Called by the pause menu. The pet gets no place and no prize.
void CPetCompetitionManager::Stop() {
    EndRounds();
    m_xDisplay->CloseScreens();
    // EndRounds has just started the closing line. It is cut off here, and as Farewell is set
    // without a line, Update soon goes on to LetHerOut.
    CStopSpeech();
    SetStep(Step::Farewell);
}

void CPetCompetitionManager::LetHerOut() {
    // Set before the move begins, so that Update doesn't call this again while it is under way.
    SetStep(Step::Over);
    auto end = [this] {
        m_pxPages = nullptr;
        m_pxStage = nullptr;
    };
    CVWorldNode* place = GetSettings().m_pxEndPlace.Get();
    // With no end place she stays where she is, and everything is given back at once. Otherwise
    // the pages and the Stage are kept until the move puts her down.
    if (!place) {
        end();
        return Finish();
    }
    auto put = [end, place = place->GetRef()](CHubPlayer& girl) {
        end();
        if (place) girl.PlaceAtNode(*place.Get(), true, false);
    };
    m_xWayOut.Begin(put, {.m_fnArrived = [this] { Finish(); }});
}

void CPetCompetitionManager::Finish() {
    qkPrintf("The pets' show is over\n");
    m_xDisplay->ShowPanel(false);
    // The result is 0 whatever the place, and also after Stop: the tasks learn that a show is
    // over, not how it went.
    if (CTaskManager* tasks = CTaskManager::Find()) tasks->NotifyMiniGameResult(CMiniGame::PetCompetition, 0);
    // The mode is tested first because a toggle would take a pet that already follows out of that
    // mode.
    if (CPetManager::Get().GetMode() != CPetMode::Following) CPetManager::Get().TogglePetMode();
}
