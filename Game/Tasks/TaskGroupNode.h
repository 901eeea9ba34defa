// The base of tasks whose group has what they want photographed, and of games that many take part in.
#pragma once

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Hub.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/Group.h"

template <class Settings>
class CTaskGroupNode : public CTaskNode<CVWorldNodeGroup, Settings> {
public:
    // While she looks through her camera, its frame tells whether she sees what is wanted.
    void Update() override {
        CTaskNode<CVWorldNodeGroup, Settings>::Update();
        const CHubPlayer* girl = CGetPlayedGirl();
        if (!this->IsActive() || !girl || !girl->m_xCamera.IsUp()) return;
        CLookThroughCityCamera();
        CHub::Get().m_bSeesPhotoTarget |= this->IsPhotoTargetInView();
    }
};
