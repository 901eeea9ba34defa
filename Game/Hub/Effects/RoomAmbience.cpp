/*
 * Carries the settings of the camera's current room over to music, voices, reverb, snow and one
 * extra node. Apply compares the room with the last one it handled and passes the new settings to
 * one helper for each concern. Being in no room is a state of its own, with the outside sound and
 * no snow.
 */
#include "Game/Hub/Effects/RoomAmbience.h"

#include "Game/Common/Music.h"
#include "Game/Progress/Ids.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Sound/Sound.h"
#include "Veltra/World/Nodes/Room.h"

const CECRoom* CFindRoom(const CVWorldNode& node) {
    return node.GetRoom() ? node.GetRoom()->GetEntityClass<CECRoom>() : nullptr;
}

void CRoomAmbience::Apply(float fade) {
    CVWorldNodeRoom* node = m_xWorld.GetCurrentRoom();
    const CECRoom* room = node ? node->GetEntityClass<CECRoom>() : nullptr;
    m_iLocation = room ? room->m_iLocation : CNoLocation;
    // The location above is refreshed on every call; the rest only on a change. m_bApplied is
    // needed because a null room would otherwise match the empty m_xRoom and the outside settings
    // would never be set.
    if (m_bApplied && m_xRoom.Get() == node) return;
    m_bApplied = true;
    m_xRoom = node ? node->GetRef() : ECNodeRef();

    ApplyRoomAmbientSound(room, fade);
    ApplyRoomVoiceGroups(room);
    ShowRoomNode(room ? room->m_pxShown.Get() : nullptr);
    if (room) ApplyRoomReverb(*room);
    ApplyRoomNodeState(room);
}

void CRoomAmbience::ApplyRoomAmbientSound(const CECRoom* room, float fade) {
    constexpr Name Outside = "sfx_park_ext_amb_00.wav";
    CSetMusicTrack(room ? room->m_iSound : Outside, fade);
}

void CRoomAmbience::ApplyRoomVoiceGroups(const CECRoom* room) {
    std::vector<CVoiceGroup> voices;
    for (size_t i = 0; room && i < std::size(room->m_aiVoiceGroups); ++i)
        voices.push_back(CKeepVoices(room->m_aiVoiceGroups[i]));
    m_axVoices = std::move(voices);  // after the new ones were asked for, so that those of both rooms stay loaded
}

void CRoomAmbience::ApplyRoomReverb(const CECRoom& room) {
    if (!room.m_bReverb) return qsReverbOff();
    qsSetReverb({room.m_iReverbPreset, int(room.m_iReverbLevel), int(room.m_iReverbValue1), int(room.m_iReverbValue2)});
}

// Does nothing in a world without a node of that name. Otherwise snow is both hidden and disabled
// unless the room asks for it.
void CRoomAmbience::ApplyRoomNodeState(const CECRoom* room) {
    CVWorldNode* snow = m_xWorld.FindNode("Snow");
    if (!snow) return;
    const bool snows = room && room->m_bSnow;
    snow->SetVisible(snows);
    snow->SetEnabled(snows);
}

// Hides the node of the former room before showing the new one; null only hides.
void CRoomAmbience::ShowRoomNode(CVWorldNode* node) {
    if (m_xShown.Get() == node) return;
    if (m_xShown) m_xShown->SetVisible(false);
    if (node) node->SetVisible(true);
    m_xShown = node ? node->GetRef() : ECNodeRef();
}

// m_xShown is kept, so that the next Apply can still hide that node.
void CRoomAmbience::Forget() {
    m_xRoom = {};
    m_bApplied = false;
    m_axVoices.clear();
}
