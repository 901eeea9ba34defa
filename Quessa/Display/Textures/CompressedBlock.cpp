/*
 * Packs sixteen colours into eight bytes: two RGB565 colours and, for each texel, a two-bit choice
 * among four mixtures of them. Alpha is first cut to clear or opaque, then the two opaque colours
 * farthest apart give a first fit, and Improve refines it in small steps. Each candidate pair goes
 * through FitColours, which chooses the mixtures and adds up the error by which candidates are
 * compared.
 */
#include "Quessa/Display/Textures/CompressedBlock.h"

#include <utility>

#include "Console/Graphics/Texels.h"

static constexpr qColour s_xClear{0, 0, 0, 0};

namespace {
// The bits of a channel in a 16-bit colour.
struct Channel {
    int m_iShift, m_iBits;
};
}  // namespace
static constexpr Channel s_axChannels[] = {{11, 5}, {5, 6}, {0, 5}};

// Clear and opaque are farther apart than any two colours.
static int GetDistance(const qColour& a, const qColour& b) {
    if (a.a == 0 && b.a == 0) return 0;
    int red = a.r - b.r, green = a.g - b.g, blue = a.b - b.b, alpha = a.a - b.a;
    // The weight makes a full difference in alpha cost 4 x 255 x 255 = 260,100, while black and
    // white of equal alpha are only 195,075 apart.
    return red * red + green * green + blue * blue + 4 * alpha * alpha;
}

namespace {
struct Fit {
    uint16_t m_iFirst, m_iSecond;
    uint32_t m_iMixtures = 0;  // two bits for each texel, the first one's highest
    int m_iError = 0;
};
}  // namespace

// Their order decides whether clear texels are possible.
static Fit FitColours(const qdBlockColours& colours, bool clear, uint16_t first, uint16_t second) {
    // With clear texels the first word must not be the greater one; without them it must not be
    // the smaller. Equal words cannot be told apart by a swap and stay as they are.
    if (clear == (first > second)) std::swap(first, second);
    auto mixtures = Console::MixBlockColours(first, second);
    Fit fit{first, second};
    for (const qColour& colour : colours) {
        uint32_t nearest = 0;
        int distance = GetDistance(colour, mixtures[0]);
        for (uint32_t i = 1; i < 4; ++i) {
            int other = GetDistance(colour, mixtures[i]);
            if (other >= distance) continue;
            distance = other;
            nearest = i;
        }
        fit.m_iMixtures = fit.m_iMixtures << 2 | nearest;
        fit.m_iError += distance;
    }
    return fit;
}

static uint16_t RoundColour(const qColour& colour) {
    // Adding 127 rounds to the nearest step instead of down: for 31 steps, 4 becomes 251 / 255 = 0
    // and 5 becomes 282 / 255 = 1.
    auto round = [](int value, int greatest) { return (value * greatest + 127) / 255; };
    return uint16_t(round(colour.r, 31) << 11 | round(colour.g, 63) << 5 | round(colour.b, 31));
}

// The two colours that differ most.
static Fit FitExtremes(const qdBlockColours& colours, bool clear) {
    qColour first = s_xClear, second = s_xClear;
    int greatest = -1;
    for (size_t i = 0; i < 16; ++i) {
        // Starting at i pairs each colour with itself, so a single opaque texel still yields a
        // colour, at distance 0. If all are clear, both colours stay zero.
        for (size_t k = i; k < 16; ++k) {
            if (colours[i].a == 0 || colours[k].a == 0) continue;
            int distance = GetDistance(colours[i], colours[k]);
            if (distance <= greatest) continue;
            greatest = distance;
            first = colours[i];
            second = colours[k];
        }
    }
    return FitColours(colours, clear, RoundColour(first), RoundColour(second));
}

// Moves one channel of one of both colours by a step, as long as that makes it better.
static Fit Improve(const qdBlockColours& colours, bool clear, Fit best) {
    for (bool better = true; better;) {
        better = false;
        for (const Channel& channel : s_axChannels) {
            for (int step : {-1, 1}) {
                for (bool ofFirst : {true, false}) {
                    // Copied from the best fit for each trial, as FitColours may have swapped the
                    // two and an earlier trial may have replaced them.
                    uint16_t first = best.m_iFirst, second = best.m_iSecond;
                    uint16_t& moved = ofFirst ? first : second;
                    int greatest = (1 << channel.m_iBits) - 1;
                    int value = (moved >> channel.m_iShift & greatest) + step;
                    // A step past the end would carry into the neighbouring channel: green 63 + 1
                    // would add one to red.
                    if (value < 0 || value > greatest) continue;
                    moved = uint16_t(moved + step * (1 << channel.m_iShift));
                    Fit fit = FitColours(colours, clear, first, second);
                    // Only a strictly smaller error counts. It is a whole number and never
                    // negative, so the search must end.
                    if (fit.m_iError >= best.m_iError) continue;
                    best = fit;
                    better = true;
                }
            }
        }
    }
    return best;
}

std::array<uint8_t, 8> qdCompressBlock(const qdBlockColours& colours) {
    qdBlockColours wanted;
    bool clear = false;
    for (size_t i = 0; i < 16; ++i) {
        wanted[i] = colours[i].a < 128 ? s_xClear : qColour{colours[i].r, colours[i].g, colours[i].b, 255};
        clear |= wanted[i].a == 0;
    }
    Fit fit = Improve(wanted, clear, FitExtremes(wanted, clear));
    auto byte = [](uint32_t word, int shift) { return uint8_t(word >> shift); };
    // Shifting the bytes out puts the highest one first, whatever the byte order of the machine.
    return {byte(fit.m_iFirst, 8),     byte(fit.m_iFirst, 0),     byte(fit.m_iSecond, 8),   byte(fit.m_iSecond, 0),
            byte(fit.m_iMixtures, 24), byte(fit.m_iMixtures, 16), byte(fit.m_iMixtures, 8), byte(fit.m_iMixtures, 0)};
}
