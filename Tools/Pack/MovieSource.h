// Movies as people describe them: layers of pictures that move, fade and grow.
//
//   size: [512, 448]                 in the console's pixels, which are wider than high: 598 x 448 of a picture fill it
//   seconds: 12
//   sound: ../Packages/music/track01.stream.wav
//   loudness: 0.4                    of that sound; 1 is as it was recorded
//   layers:                          from the back to the front
//     - picture: city/sun.png
//       move: {0: [0, 60], 7: [0, -40]}   by second, in the pictures' pixels from the middle, upwards
//       fade: {0: 0, 1: 1}                from unseen to whole
//       grow: {0: 1, 3: 1.2}
#pragma once

#include <filesystem>

#include "Tools/Pack/MovieWriter.h"

// Draws it with the display, which must not be open. Errors name the file (std::runtime_error).
PackedMovie ReadMovieSource(const std::filesystem::path& path);
