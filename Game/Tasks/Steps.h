// What many tasks are made of: the girl comes near somebody, is offered something, and takes it.
#pragma once

#include <functional>
#include <initializer_list>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Prompt.h"

class CNPC;

// Calls it for every girl of the city: another one may be played by now than when the task began.
void CForEachGirl(const std::function<void(CHubPlayer&)>& use);

// Whether all that is seen of her in these slots belongs to the line of clothes.
bool CWearsLine(const CCharacter& girl, int line, std::initializer_list<size_t> slots);
int CCountLine(const CCharacter& girl, int line, std::initializer_list<size_t> slots);

bool CWearsPrintedShirt(const CCharacter& girl);

// From here on a girl may talk to people, so whatever a task hands over, takes or tells begins here, too.
constexpr float CTalkDistance = 300;

// As the crow flies, while CIsGirlNear counts the way on the ground.
bool CIsGirlWithin(const CVWorldNode* node, float distance);

// Once in each frame: somebody offers something to her, or wants it from her. True when she does it now.
bool COfferTask(const CVWorldNode* giver, Name help, float distance = CTalkDistance);

// Whether she talks to somebody whom no prompt names: she is right before him, and A was pressed.
bool CIsAddressed(const CVWorldNode* person);

// What follows is judged by what the city shows: other worlds may have looked through their cameras since.
void CLookThroughCityCamera();

// Shows or hides a person who is there only for a task.
void CShowPerson(CNPC& person, bool on);
