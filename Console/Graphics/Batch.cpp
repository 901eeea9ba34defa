/*
 * Splits packed 32-bit colours into a lane for each byte, lowest first: 0x80402010 gives 16, 32,
 * 64 and 128.
 */
#include "Console/Graphics/Batch.h"

namespace Console {

VECTORISED void Unpack(const Lane<uint32_t>& colours, int count, Out<ColourPlanes> out) {
    for (int i = 0; i < RoundToVectors(count); ++i) {
        out[0][i] = int16_t(colours[i] & 255);
        out[1][i] = int16_t(colours[i] >> 8 & 255);
        out[2][i] = int16_t(colours[i] >> 16 & 255);
        out[3][i] = int16_t(colours[i] >> 24);
    }
}

}  // namespace Console
