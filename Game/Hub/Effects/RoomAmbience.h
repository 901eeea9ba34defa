// What changes when the camera comes into another room of the city: its sound, its echo, its snow.
#pragma once

#include <vector>

#include "Game/Common/Speech.h"
#include "Game/Hub/RoomRecords.h"

class CGameMode_World;
class CVWorldNodeRoom;

class CRoomAmbience {
public:
    explicit CRoomAmbience(CGameMode_World& world) : m_xWorld(world) {}

    void Apply(float fade);  // takes over the settings of the current room, unless that has happened
    void Forget();           // its voices too; the next Apply begins everything anew

    int GetLocation() const { return m_iLocation; }

private:
    static void ApplyRoomAmbientSound(const CECRoom* room, float fade);
    void ApplyRoomVoiceGroups(const CECRoom* room);
    void ApplyRoomNodeState(const CECRoom* room);
    void ShowRoomNode(CVWorldNode* node);
    static void ApplyRoomReverb(const CECRoom& room);

    CGameMode_World& m_xWorld;
    bool m_bApplied = false;
    ECNodeRef m_xRoom, m_xShown;
    std::vector<CVoiceGroup> m_axVoices;
    int m_iLocation = 66;  // none
};

const CECRoom* CFindRoom(const CVWorldNode& node);  // the room around the node, or null
