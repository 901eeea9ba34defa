// What many tasks are made of: the girl comes near somebody, is offered something, and takes it.
#pragma once

#include <functional>
#include <initializer_list>
#include <vector>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Prompt.h"

class CNPC;

// Calls it for every girl of the city: another one may be played by now than when the task began.
void CForEachGirl(const std::function<void(CHubPlayer&)>& use);

// Whether all that is seen of her in these slots belongs to the line of clothes.
bool CWearsLine(const CCharacter& girl, int line, std::initializer_list<size_t> slots);
int CCountLine(const CCharacter& girl, int line, std::initializer_list<size_t> slots);

bool CWearsPrintedShirt(const CCharacter& girl);
void COpenJacket(CHubPlayer& girl, bool on);  // over a printed shirt

// From here on a girl may talk to people, so whatever a task hands over, takes or tells begins here, too.
constexpr float CTalkDistance = 300;

// Of several people she means the one with the least: how far it is to him, and more if she looks elsewhere. Infinite
// for whom she can't talk to from where she is.
float CGetReach(const CVWorldNode* person);

// Whether she talks to somebody whom no prompt names: she is right before him, and A was pressed.
bool CIsAddressed(const CVWorldNode* person);

// What follows is judged by what the city shows: other worlds may have looked through their cameras since.
void CLookThroughCityCamera();

// Shows or hides a person who is there only for a task.
void CShowPerson(CNPC& person, bool on);

// Whom of those who still wait she is led to: the nearest. He stays it until another one is much nearer, so that the
// arrow doesn't turn to and fro.
class CNearest {
public:
    CVWorldNode* Choose(const std::vector<ECNodeRef>& waiting);  // null: nobody is left

private:
    ECNodeRef m_xLast;
};

class COffer {
public:
    COffer() { m_xPrompt.m_bNews = true; }

    // Once in each frame: who or what offers it as soon as she could talk to him, or null. True when she wants it now:
    // then it is withdrawn.
    bool Update(const CVWorldNode* giver, Name help);
    void Withdraw() { m_xPrompt.Withdraw(); }

private:
    CPrompt m_xPrompt{0.1f};  // whoever offers it may have news of his own
};
