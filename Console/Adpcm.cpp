/*
 * Unpacks 4-bit codes block by block into 16-bit samples, feeding each clamped result back into
 * the prediction and keeping the last two for the next call.
 */
#include "Console/Adpcm.h"

#include <algorithm>

namespace Console {

void DecodeAdpcm(const uint8_t* blocks, size_t place, const AdpcmCoefficients& coefficients, AdpcmHistory& history,
                 std::span<int16_t> samples) {
    int last = history.m_iLast, secondLast = history.m_iSecondLast;
    int16_t* out = samples.data();
    for (size_t end = place + samples.size(); place < end;) {
        const uint8_t* block = blocks + place / AdpcmBlockSamples * AdpcmBlockBytes;
        size_t inBlock = place % AdpcmBlockSamples;
        // Where the run in this block stops: with place 20 and 20 samples wanted, inBlock is 6 and
        // 26 is cut to 14, so 8 come from here.
        size_t blockEnd = std::min(AdpcmBlockSamples, inBlock + end - place);
        const int16_t* pair = &coefficients[size_t(block[0] >> 4 & 7) * 2];
        int64_t first = pair[0], second = pair[1], scale = 2048 << (block[0] & 15);
        place += blockEnd - inBlock;
        for (; inBlock < blockEnd; ++inBlock) {
            // Signed, so that the shifts below carry the sign: 0xF0 gives -1 and then 0.
            int byte = int8_t(block[1 + inBlock / 2]);
            int nibble = inBlock % 2 == 0 ? byte >> 4 : int8_t(byte << 4) >> 4;
            // All that the sample before does not delay comes first.
            int64_t known = nibble * scale + 1024 + second * secondLast;
            int64_t value = (known + first * last) >> 11;
            secondLast = last;
            last = int(std::clamp<int64_t>(value, -32768, 32767));
            *out++ = int16_t(last);
        }
    }
    history = {last, secondLast};
}

}  // namespace Console
