// Systems of bodies and joints: the counterpart of Quessa/Physics/SystemData.h.
//
//   kind: ragdoll                 or rope; else nothing special
//   bodies:                       in the actor's first pose
//     torso: {node: j_spine, mass: 20, at: [0, 70, 0], capsule: [0, 74, 0, 0, 94, 0, 8]}
//     head: ...
//   joints:
//     - {ball: [0, 99, 0], between: [torso, head], axis: [0, 1, 0], cone: 30, twist: 40}
//     - {hinge: [5, 35, 0], between: [thigh, shin], axis: [1, 0, 0], angles: [0, 130]}
//     - {wheel: [30, 10, 40], between: [car, front_left], axis: [1, 0, 0], travel: 4, spring: 800}
//   controllers:                  of a car; scripts find them by name
//     engine: {gearbox: [rear_left, rear_right], body: car, ratios: [3, 3, 2], torque: 50, shifts: [1000, 5000]}
//     steering: {steers: [front_left, front_right], body: car, angle: 30}
//     brake: {brakes: [rear_left, rear_right], body: car, gain: 0.2}
//
// A body is a capsule from one point to another, a ball around a point or a box around one, with its radius or half its
// size last. It may have a partner (the node at its other end) and a material. Angles are degrees.
#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

std::vector<uint8_t> ReadBodiesSource(const std::filesystem::path& path);
