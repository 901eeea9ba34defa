// Another season for a city whose colours hold its light: package.yaml says of its models
//   light: [0.9, 1, 0.8]     how much is left of red, green and blue
//   colours: {c_leaves: [[230, 140, 40], [200, 70, 40]]}
//                            what has this picture is coloured anew, from place to place more like the one or the other
//   snow: {c_grass: 0.9}     how white what has this picture becomes where it looks up
//   other snow: 0.6          and all the rest
#pragma once

#include "Tools/Pack/GltfActor.h"
#include "Tools/Pack/Settings.h"

void ApplySeason(ImportedActor& actor, Settings& settings);
