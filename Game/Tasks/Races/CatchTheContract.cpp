/*
 * Adds a rival to the race, who runs for the same checkpoint as the played girl. Start goes
 * straight to the intro, OnPlaced puts him in his place and shows him, and Update steers him while
 * they race. If he is found at the checkpoint, both are taken back and the course is prepared
 * anew. End hides him.
 */
#include "Game/Tasks/Races/CatchTheContract.h"

#include "Game/Characters/People/NPC.h"
#include "Game/Common/Scenes.h"
#include "Game/Tasks/Steps.h"
#include "Quessa/Kernel/Log.h"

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

void CCatchTheContractTask::Resolve() {
    if (GetHolder()) CShowPerson(*GetHolder(), false);
    CRace::Resolve();
}

bool CCatchTheContractTask::Start() {
    // Asked before the base starts, so that a refusal leaves the state as it was.
    if (!GetHolder()) {
        qkPrintf("Race \"%s\": nobody has the contract\n", GetName().c_str());
        return false;
    }
    if (!CRace::Start()) return false;
    SetState(State::Intro);  // it waits for nothing else
    return true;
}

void CCatchTheContractTask::Update() {
    CHubPlayer* girl = CGetPlayedGirl();
    if (GetState() == State::Intro && girl && !CIsConversationRunning()) {
        // Taken only from Intro. A new attempt after a loss comes from Racing, and so keeps the
        // place where she first stood.
        m_xGirlPlace = girl->GetOwnPlace();
        // This sets Placing before CRace::Update runs below, which would otherwise begin the move
        // itself with a fade of 1.
        TakeToStart(0);
    }
    CRaceCheckpoint* checkpoint = GetState() == State::Racing ? GetCheckpoint() : nullptr;
    if (checkpoint && GetHolder()) {
        GetHolder()->SetMoveTarget(*checkpoint, true);
        if (checkpoint->Contains(*GetHolder())) TakeToStart(0.5f);
    }
    CRace::Update();
}

void CCatchTheContractTask::OnPlaced() {
    CRace::OnPlaced();
    CGetPlayedGirl()->ForceSkates(true);
    if (!GetHolder()) return;
    PlaceHolder();
    GetHolder()->ResetMotion();
    CShowPerson(*GetHolder(), true);
}

void CCatchTheContractTask::PlaceAtEnd(CHubPlayer& girl) {
    if (m_xGirlPlace) return girl.GoTo(*m_xGirlPlace);
    CRace::PlaceAtEnd(girl);
}

bool CCatchTheContractTask::End() {
    m_xGirlPlace.reset();
    if (CHubPlayer* girl = CGetPlayedGirl()) girl->ForceSkates(false);
    if (GetHolder()) {
        CShowPerson(*GetHolder(), false);
        PlaceHolder();
    }
    return CRace::End();
}
