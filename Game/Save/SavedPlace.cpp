#include "Game/Save/SavedPlace.h"

#include <algorithm>
#include <cmath>

#include "Veltra/World/WorldMode.h"

void CWritePlace(ByteWriter& block, const CSimulationObject::Place& place) {
    block.Write(place.m_xParent ? place.m_xParent->GetId() : Name());
    block.Write(place.m_xSector ? place.m_xSector->GetId() : Name());
    block.Write(place.m_bEnabled);
    block.Write(place.m_bVisible);
    const qmVector& p = place.m_xPosition;
    const qmQuat& r = place.m_xRotation;
    for (float value : {p.x, p.y, p.z, r.x, r.y, r.z, r.w}) block.Write(value);
}

CSimulationObject::Place CReadPlace(ByteReader& block, const CVMode_World& world) {
    CSimulationObject::Place place;
    Name parent = Name::FromHash(block.Read<uint32_t>());
    CVWorldNode* node = parent ? world.FindNode(parent) : nullptr;
    ByteReader::Check(node || !parent, "what somebody stands on");
    if (node) place.m_xParent = node->GetRef();
    place.m_xSector.Set(world.FindSector(Name::FromHash(block.Read<uint32_t>())));
    place.m_bEnabled = block.Read<uint8_t>();
    place.m_bVisible = block.Read<uint8_t>();

    constexpr float WorldsEnd = 50000;
    float values[7];
    for (float& value : values) value = block.Read<float>();
    bool isInside = std::ranges::all_of(values, [](float value) { return std::abs(value) < WorldsEnd; });
    ByteReader::Check(isInside, "a place outside the world");
    auto [x, y, z, a, b, c, d] = values;
    place.m_xPosition = {x, y, z};
    place.m_xRotation = qmQuatNormalise({a, b, c, d});
    return place;
}
