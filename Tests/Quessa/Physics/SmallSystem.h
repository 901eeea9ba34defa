// Two balls and what joins them, as a file typed by hand.
#pragma once

#include <vector>

#include "Quessa/Kernel/ByteWriter.h"

// The counts of 3 and 2 load as two bodies and one joint: the last body record and the first joint
// record are passed over, which is why Joint lies 160 past Joints.
inline std::vector<uint8_t> SmallSystemFile() {
    ByteWriter file;
    file.Fill(0x50 + 208 + 3 * 96 + 2 * 160);
    constexpr uint32_t Part = 0x50, Bodies = Part + 208, Joints = Bodies + 3 * 96, Joint = Joints + 160;
    for (auto [place, value] : {std::pair(0x30u, 1u),
                                {0x34, 3},
                                {0x38, 2},
                                {0x40, Part},
                                {0x44, Bodies},
                                {0x48, Joints},
                                {Part, 14},
                                {Part + 12, ~0u},
                                {Joint + 4, 1},
                                {Joint + 8, 2}}) {
        file.WriteAt(place, value);
    }
    file.WriteAt(Part + 4, 2.0f);
    file.WriteAt(Part + 32 + 16, 5.0f);
    for (uint32_t body : {Bodies, Bodies + 96}) {
        file.WriteAt(body + 28, 1.0f);
        file.WriteAt(body + 44, ~0u);
        file.WriteAt(body + 80, ~0u);
    }
    file.WriteAt(Bodies + 4, 100.0f);
    file.WriteAt(Bodies + 96 + 4, 80.0f);
    // The bodies stand at 100 and 80, so anchors 10 below the one and 10 above the other meet at
    // 90, and the joint starts without strain.
    file.WriteAt(Joint + 0x10 + 4, -10.0f);
    file.WriteAt(Joint + 0x20 + 4, 10.0f);
    return file.Bytes();
}
