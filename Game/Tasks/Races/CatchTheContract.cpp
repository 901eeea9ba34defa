#include "Game/Tasks/Races/CatchTheContract.h"

#include "Game/Characters/People/NPC.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Tasks/PhotoManager.h"
#include "Game/Tasks/Steps.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"

// ---- Who has it

CNPC* CCatchTheContractTask::GetHolder() const {
    const auto* settings = GetEntityClass<CECCatchTheContractTask>();
    return settings ? settings->m_pxContractHolder.As<CNPC>() : nullptr;
}

void CCatchTheContractTask::PlaceHolder() const {
    CVWorldNode* place = GetEntityClass<CECCatchTheContractTask>()->m_pxHolderPlace.Get();
    if (place) GetHolder()->PlaceAtNode(*place, true, false);
}

// ---- The race

void CCatchTheContractTask::Join() {
    if (GetHolder()) CShowPerson(*GetHolder(), false);
    CRace::Join();
}

bool CCatchTheContractTask::Start() {
    if (!GetHolder()) {
        qkPrintf("Race \"%s\": nobody has the contract\n", GetName().c_str());
        return false;
    }
    if (!CRace::Start()) return false;
    m_iBeaten = 0;
    SetState(State::Intro);  // it waits for nothing else
    return true;
}

void CCatchTheContractTask::Update() {
    CHubPlayer* girl = CGetPlayedGirl();
    if (GetState() == State::Intro && girl && !CIsConversationRunning()) {
        m_xGirlPlace = girl->GetOwnPlace();
        TakeToStart(0);
    }
    constexpr float HeadStart = 1;  // seconds more each time
    m_fRaced = GetState() == State::Racing ? m_fRaced + g_fFrameTime : 0;
    CRaceCheckpoint* checkpoint = m_fRaced > HeadStart * float(m_iBeaten) ? GetCheckpoint() : nullptr;
    if (checkpoint && GetHolder()) {
        GetHolder()->KeepUpWithGirl(!FindRival()->m_bAhead);
        HeadFor(*checkpoint);
        if (checkpoint->IsReachedBy(*GetHolder())) {
            m_bWasBeaten = true;
            ++m_iBeaten;
            TakeToStart(0.5f);
        }
    }
    CRace::Update();
    Remember();
}

// Once on the way to each gate he takes breath beside her, so that a stumble doesn't cost her the race.
void CCatchTheContractTask::HeadFor(CRaceCheckpoint& checkpoint) {
    constexpr float Beside = 250, Breath = 3;
    if (std::exchange(m_pxHeadsFor, &checkpoint) != &checkpoint) m_fBreath = Breath;
    const bool rests = m_fRaced > Breath && m_fBreath > 0 && CIsGirlNear(GetHolder(), Beside);
    if (!rests) return GetHolder()->SetMoveTarget(checkpoint, true);
    m_fBreath -= g_fFrameTime;
    GetHolder()->StopMotion();
}

// For the magazine: by then she faces the lens and is glad.
void CCatchTheContractTask::Remember() {
    constexpr float Later = 2;
    const float before = m_fFinished;
    m_fFinished = GetState() == State::Finished ? before + g_fFrameTime : 0;
    if (before < Later && m_fFinished >= Later && CPhotoManager::Find()) CPhotoManager::Get().Remember(GetTaskId());
}

void CCatchTheContractTask::OnPlaced() {
    CRace::OnPlaced();
    CGetPlayedGirl()->ForceSkates(true);
    if (!GetHolder()) return;
    PlaceHolder();
    GetHolder()->StopMotion();
    CShowPerson(*GetHolder(), true);
    constexpr int SheWasFaster = 3138;  // instead of what is called before a start
    if (std::exchange(m_bWasBeaten, false))
        CSay(SheWasFaster, {.m_iPriority = 4, .m_xSpeaker = GetHolder()->GetRef(), .m_bAwaitsReader = true});
}

std::optional<CRace::Rival> CCatchTheContractTask::FindRival() const {
    const CVWorldNode *holder = GetHolder(), *checkpoint = GetCheckpoint();
    if (!holder || !checkpoint) return {};
    const qmVector& goal = checkpoint->m_pxWorldTransform->m_xPosition;
    const float his = qmDistance(holder->m_pxWorldTransform->m_xPosition, goal);
    return Rival{qkWideFromNarrow(holder->GetName()),
                 his < qmDistance(CGetPlayedGirl()->m_pxWorldTransform->m_xPosition, goal)};
}

void CCatchTheContractTask::PlaceAtEnd(CHubPlayer& girl) {
    m_xGirlPlace ? girl.GoTo(*m_xGirlPlace) : CRace::PlaceAtEnd(girl);
}

bool CCatchTheContractTask::End() {
    m_xGirlPlace.reset();
    if (GetHolder()) {
        CShowPerson(*GetHolder(), false);
        PlaceHolder();
    }
    return CRace::End();
}
