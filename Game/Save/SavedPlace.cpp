#include "Game/Save/SavedPlace.h"

#include <algorithm>
#include <cmath>

void CSavedPlace::Write(ByteWriter& block) const {
    const qmVector& p = m_xPosition;
    const qmQuat& r = m_xRotation;
    for (float value : {p.x, p.y, p.z, r.x, r.y, r.z, r.w}) block.Write(value);
}

CSavedPlace CSavedPlace::Read(ByteReader& block) {
    constexpr float WorldsEnd = 50000;
    float values[7];
    for (float& value : values) value = block.Read<float>();
    bool isInside = std::ranges::all_of(values, [](float value) { return std::abs(value) < WorldsEnd; });
    ByteReader::Check(isInside, "a place outside the world");
    auto [x, y, z, a, b, c, d] = values;
    return {{x, y, z}, qmQuatNormalise({a, b, c, d})};
}
