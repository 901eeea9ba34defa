/*
 * Turns the place of an object into bytes and back, in two layouts. CWritePlace and CReadPlace
 * keep parent and sector apart, while CWriteNode and CReadNode use one name for either and add two
 * more flags and a word. Both readers get position and rotation from ReadTransform, which refuses
 * impossible numbers. CReadNode changes nothing in the world; CRestoreNode applies its result
 * afterwards, so a refused block leaves the node untouched.
 */
#include "Game/Save/SavedPlace.h"

#include <cmath>

#include "Veltra/World/WorldMode.h"

void CWritePlace(ByteWriter& block, const CSimulationObject::Place& place) {
    // An empty name stands for no parent, and the reader tells it from a parent that is lacking.
    block.Write(place.m_xParent ? place.m_xParent->GetId() : Name());
    block.Write(place.m_xSector ? place.m_xSector->GetId() : Name());
    block.Write(place.m_bEnabled);
    block.Write(place.m_bVisible);
    const qmVector& p = place.m_xPosition;
    const qmQuat& r = place.m_xRotation;
    for (float value : {p.x, p.y, p.z, r.x, r.y, r.z, r.w}) block.Write(value);
}

static void ReadTransform(ByteReader& block, CSimulationObject::Place& place, bool withW = false) {
    constexpr float WorldsEnd = 50000;
    auto read = [&] {
        const auto value = block.Read<float>();
        // Written this way round, the test also refuses NaN, for which each comparison is false.
        // The limit itself is refused too.
        ByteReader::Check(std::abs(value) < WorldsEnd, "a place outside the world");
        return value;
    };
    for (float* value : {&place.m_xPosition.x, &place.m_xPosition.y, &place.m_xPosition.z}) *value = read();
    // The fourth number of the position is read and dropped, so that the rotation starts at its
    // own bytes.
    if (withW) read();
    qmQuat& rotation = place.m_xRotation;
    for (float* value : {&rotation.x, &rotation.y, &rotation.z, &rotation.w}) *value = read();
    // The check above only bounds the parts, so the length is brought back to 1 here.
    rotation = qmQuatNormalise(rotation);
}

CSimulationObject::Place CReadPlace(ByteReader& block, const CVMode_World& world) {
    CSimulationObject::Place place;
    Name parent = Name::FromHash(block.Read<uint32_t>());
    CVWorldNode* node = parent ? world.FindNode(parent) : nullptr;
    // No name is fine, but a name without a node is refused: the position might be meant relative
    // to that parent.
    ByteReader::Check(node || !parent, "what somebody stands on");
    if (node) place.m_xParent = node->GetRef();
    place.m_xSector.Set(world.FindSector(Name::FromHash(block.Read<uint32_t>())));
    place.m_bEnabled = block.Read<uint8_t>();
    place.m_bVisible = block.Read<uint8_t>();
    ReadTransform(block, place);
    return place;
}

// ---- Somebody who lives in the city

// Who stands on nothing else stands on his sector.
void CWriteNode(ByteWriter& block, const CSimulationObject& node, uint32_t word) {
    const CSimulationObject::Place place = node.GetOwnPlace();
    // The parent goes before the sector, as there is room for one name only. Name, four flags,
    // word and eight floats make 4 + 4 + 4 + 32 = 44 bytes.
    block.Write(place.m_xParent ? place.m_xParent->GetId() : place.m_xSector ? place.m_xSector->GetId() : Name());
    for (bool value : {place.m_bEnabled, place.m_bVisible, node.IsDetached(), bool(node.m_bWantsUpdate)})
        block.Write(value);
    block.Write(word);
    const qmVector& p = place.m_xPosition;
    const qmQuat& r = place.m_xRotation;
    for (float value : {p.x, p.y, p.z, 1.0f, r.x, r.y, r.z, r.w}) block.Write(value);
}

// A parent that this world doesn't have is left out: then he stays with the one he has.
CSavedNode CReadNode(ByteReader& block, const CVMode_World& world) {
    CSavedNode saved;
    CSimulationObject::Place& place = saved.m_xPlace;
    const Name parent = Name::FromHash(block.Read<uint32_t>());
    // The name doesn't tell its kind, so it is looked up as a node first and only then as a
    // sector.
    if (CVWorldNode* node = parent ? world.FindNode(parent) : nullptr) {
        place.m_xParent = node->GetRef();
    } else {
        place.m_xSector.Set(world.FindSector(parent));
    }
    for (bool* value : {&place.m_bEnabled, &place.m_bVisible, &saved.m_bDetached, &saved.m_bWantsUpdate})
        *value = block.Read<uint8_t>();
    saved.m_iWord = block.Read<uint32_t>();
    // True, because CWriteNode puts 1.0 behind the position.
    ReadTransform(block, place, true);
    return saved;
}

void CRestoreNode(CSimulationObject& node, const CSavedNode& saved) {
    node.m_bWantsUpdate = saved.m_bWantsUpdate;
    // The saved flags for enabled and visible are also applied by calls of their own after the
    // move.
    node.GoTo(saved.m_xPlace);
    node.SetEnabled(saved.m_xPlace.m_bEnabled);
    node.SetVisible(saved.m_xPlace.m_bVisible);
    node.SetDetached(saved.m_bDetached);
}
