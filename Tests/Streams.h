// A tone in place of whatever a package streams.
#pragma once

#include "Tests/Sounds.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Pack/StreamWriter.h"

inline PackedEntry MakeStream(const char* name, double seconds, int pitch = 300) {
    constexpr int Rate = 24000;
    return {HashOfName(name), qkResourceKind::AudioStream, WriteAudioStream(MakeTone(pitch, seconds, Rate), {})};
}
