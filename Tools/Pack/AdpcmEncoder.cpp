/*
 * Encodes 16-bit samples block by block, with a first byte in each that holds predictor and scale.
 * EncodeAdpcm pads the sound to whole blocks, MeasureBlocks reduces each to a few sums, and from
 * those sums alone ChoosePredictors settles eight coefficient pairs for the whole sound.
 * FindBestBlock then tries pairs and scales through EncodeBlock and keeps the attempt with the
 * least squared error. Blocks have to be encoded in order, since each starts from the two decoded
 * samples that the one before it left as history.
 */
#include "Tools/Pack/AdpcmEncoder.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

using Console::AdpcmBlockBytes, Console::AdpcmBlockSamples;

constexpr size_t Predictors = 8;

namespace {

struct Predictor {
    double m_fLast = 0, m_fSecondLast = 0;
};

// All that a block's samples tell of how well a predictor would do: products of each sample with those before it.
struct Products {
    double m_af[6]{};  // 0 with 0, 0 with 1, 0 with 2, 1 with 1, 1 with 2, 2 with 2 samples before

    void Add(const Products& other, double weight) {
        for (size_t i = 0; i < std::size(m_af); ++i) m_af[i] += other.m_af[i] * weight;
    }
    // The sum of (now - a * last - b * secondLast) squared, multiplied out, so that trying a
    // predictor costs the same however many samples were added.
    double Error(const Predictor& p) const {
        double a = p.m_fLast, b = p.m_fSecondLast;
        return m_af[0] - 2 * (a * m_af[1] + b * m_af[2]) + a * a * m_af[3] + 2 * a * b * m_af[4] + b * b * m_af[5];
    }
    // With the smallest error.
    Predictor Best() const {
        // Keeps the determinant above zero. Without it, silence or a constant sound would make the
        // two equations dependent and the division one by zero.
        double bias = 1e-6 * (m_af[3] + m_af[5]) + 1e-9;
        double p = m_af[3] + bias, q = m_af[4], r = m_af[5] + bias;
        double determinant = p * r - q * q;
        return {(m_af[1] * r - m_af[2] * q) / determinant, (m_af[2] * p - m_af[1] * q) / determinant};
    }
};

struct Encoded {
    std::array<uint8_t, AdpcmBlockBytes> m_axBytes{};
    Console::AdpcmHistory m_xHistory;
    // Stays at this maximum when EncodeBlock gives up, so an unfinished block can't win in
    // FindBestBlock.
    double m_fError = std::numeric_limits<double>::max();
};

}  // namespace

// Samples before the start count as 0. The size has to be a multiple of the block length, or the
// last samples would fall past the final block.
static std::vector<Products> MeasureBlocks(std::span<const int16_t> samples) {
    std::vector<Products> blocks(samples.size() / AdpcmBlockSamples);
    auto at = [&](size_t place, size_t before) { return place < before ? 0. : double(samples[place - before]); };
    for (size_t place = 0; place < samples.size(); ++place) {
        double now = at(place, 0), last = at(place, 1), secondLast = at(place, 2);
        blocks[place / AdpcmBlockSamples].Add(
            {now * now, now * last, now * secondLast, last * last, last * secondLast, secondLast * secondLast}, 1);
    }
    return blocks;
}

// Groups the blocks by the predictor that suits them, and each predictor by its blocks, until both agree.
static std::array<Predictor, Predictors> ChoosePredictors(std::span<const Products> blocks) {
    std::array<Predictor, Predictors> predictors;
    // Predictor 0 stays 0, 0 here and in the rounds below. The others start spread evenly up to 2,
    // -1, which carries on a straight line: after 10 and 20 it expects 2 * 20 - 10 = 30.
    for (size_t i = 1; i < Predictors; ++i) {
        double resonance = double(i) / (Predictors - 1);
        predictors[i] = {2 * resonance, -resonance};
    }
    for (int round = 0; round < 20; ++round) {
        std::array<Products, Predictors> groups;
        for (const Products& block : blocks) {
            auto error = [&](const Predictor& p) { return block.Error(p); };
            size_t best = size_t(std::ranges::min_element(predictors, {}, error) - predictors.begin());
            groups[best].Add(block, 1 / (block.m_af[0] + 1000));  // soft ones count as much as loud ones
        }
        for (size_t i = 1; i < Predictors; ++i) {
            // A group without blocks keeps its former predictor.
            if (groups[i].m_af[3] > 0) predictors[i] = groups[i].Best();
        }
    }
    return predictors;
}

// Follows the decoder, so that the error of one sample is mended by the next.
static Encoded EncodeBlock(std::span<const int16_t> samples, size_t predictor, const int16_t* coefficients, int scale,
                           const Console::AdpcmHistory& history, double bestError) {
    Encoded encoded;
    encoded.m_axBytes[0] = uint8_t(predictor << 4 | size_t(scale));
    int last = history.m_iLast, secondLast = history.m_iSecondLast;
    double error = 0;
    for (size_t i = 0; i < samples.size(); ++i) {
        int64_t predicted = int64_t(coefficients[0]) * last + int64_t(coefficients[1]) * secondLast;
        int64_t step = int64_t(2048) << scale;
        // Predictions are in 2048ths. With coefficients 0, 0, scale 4 and a sample of 100, step is
        // 32768, 204800 / 32768 = 6.25 gives nibble 6, and the decoded value is (196608 + 1024) >>
        // 11 = 96.
        auto nibble = std::clamp<int64_t>(std::llround(double(samples[i] * 2048 - predicted) / double(step)), -8, 7);
        secondLast = last;
        last = int(std::clamp<int64_t>((nibble * step + 1024 + predicted) >> 11, -32768, 32767));
        error += double(samples[i] - last) * (samples[i] - last);
        // The error never shrinks, so the remaining samples can't make this attempt the better
        // one.
        if (error >= bestError) return encoded;
        encoded.m_axBytes[1 + i / 2] |= uint8_t((nibble & 15) << (i % 2 == 0 ? 4 : 0));
    }
    encoded.m_xHistory = {last, secondLast};
    encoded.m_fError = error;
    return encoded;
}

static Encoded FindBestBlock(std::span<const int16_t> samples, std::span<const int16_t> coefficients,
                             const Console::AdpcmHistory& history) {
    constexpr int LargestScale = 12;
    Encoded best;
    for (size_t predictor = 0; predictor < coefficients.size() / 2; ++predictor) {
        const int16_t* pair = &coefficients[predictor * 2];
        int last = history.m_iLast, secondLast = history.m_iSecondLast, largest = 0;
        for (int16_t sample : samples) {
            int predicted = int((int64_t(pair[0]) * last + int64_t(pair[1]) * secondLast) >> 11);
            largest = std::max(largest, std::abs(sample - predicted));
            secondLast = std::exchange(last, sample);
        }
        // Estimates the scale from the largest miss when predicting from the true samples. A miss
        // of 100 gives log2(100 / 7.5) = 3.7, rounded up to 4, and scales 3 to 5 are tried, as
        // decoded samples differ from the true ones and may favour a neighbour.
        int needed = largest > 7 ? int(std::ceil(std::log2(largest / 7.5))) : 0;
        // Doesn't run if needed is above 13. Predictor 0 still gets its turn: its miss is at most
        // 32768, which needs 13 and tries 12, so some block is always found.
        for (int scale = std::max(needed - 1, 0); scale <= std::min(needed + 1, LargestScale); ++scale) {
            Encoded encoded = EncodeBlock(samples, predictor, pair, scale, history, best.m_fError);
            if (encoded.m_fError < best.m_fError) best = encoded;
        }
    }
    return best;
}

AdpcmSound EncodeAdpcm(std::span<const int16_t> samples, bool loops) {
    std::vector<int16_t> padded(samples.begin(), samples.end());
    // Rounds up and fills with zeros: 20 samples become 28. No samples give no blocks.
    padded.resize((samples.size() + AdpcmBlockSamples - 1) / AdpcmBlockSamples * AdpcmBlockSamples);

    AdpcmSound sound;
    std::array<Predictor, Predictors> predictors = ChoosePredictors(MeasureBlocks(padded));
    // Fixed point with 2048 as 1, so 2, -1 becomes 4096, -2048.
    auto coefficient = [](double value) { return int16_t(std::clamp(std::round(value * 2048), -32768., 32767.)); };
    for (size_t i = 0; i < Predictors; ++i) {
        sound.m_aiCoefficients[2 * i] = coefficient(predictors[i].m_fLast);
        sound.m_aiCoefficients[2 * i + 1] = coefficient(predictors[i].m_fSecondLast);
    }
    // Taken from the sound itself and not from the zeros that pad it.
    if (loops && samples.size() > 1) sound.m_xHistory = {samples.back(), samples[samples.size() - 2]};
    Console::AdpcmHistory history = sound.m_xHistory;
    for (size_t place = 0; place < padded.size(); place += AdpcmBlockSamples) {
        Encoded block =
            FindBestBlock(std::span(padded).subspan(place, AdpcmBlockSamples), sound.m_aiCoefficients, history);
        sound.m_axBlocks.insert(sound.m_axBlocks.end(), block.m_axBytes.begin(), block.m_axBytes.end());
        history = block.m_xHistory;
    }
    return sound;
}

std::vector<AdpcmSound> EncodeChannels(const Console::Wave& wave, bool loops) {
    std::vector<AdpcmSound> channels;
    const auto count = size_t(wave.m_iChannels);
    for (size_t channel = 0; channel < count; ++channel) {
        std::vector<int16_t> own;
        // Channels are interleaved: of two, channel 1 takes samples 1, 3, 5 and so on.
        for (size_t i = channel; i < wave.m_aiSamples.size(); i += count) own.push_back(wave.m_aiSamples[i]);
        channels.push_back(EncodeAdpcm(own, loops));
    }
    return channels;
}
