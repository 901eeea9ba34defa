/*
 * Turns the stages of a draw into a flat list of steps, four per stage, one for each channel.
 * StageInputs finds the plane behind each input and notes which changing planes it depends on;
 * MakeStep puts these together with the arithmetic of the step. Steps that depend on nothing
 * changing are computed in BeginDraw itself, the rest later by BeginTriangle or RunStage. The
 * steps hold pointers into m_xInputs, so a combiner must stay where it is between BeginDraw and
 * the last run.
 */
#include "Console/Graphics/Combiner.h"

namespace Console {

static Plane Fill(int value) {
    Plane plane;
    plane.fill(int16_t(value));
    return plane;
}

static void Fill(ColourPlanes& planes, const std::array<int16_t, 4>& values) {
    for (size_t i = 0; i < 4; ++i) planes[i] = Fill(values[i]);
}

// A plane to read and the changing planes its content depends on. No bits mean that it holds the
// same values for the whole draw.
struct Operand {
    const Plane* m_aiValues;
    Changes m_iReads = 0;
};

// Where the inputs of one stage lie.
struct StageInputs {
    const CombinerInputs& m_xInputs;
    const CombinerStage& m_xStage;
    const size_t m_iNumber;
    const CombinerStep* m_axPrevious;  // the four steps of the stage before; null for the first one

    Operand Raster(size_t channel) const {
        // A stage without a raster channel reads zero, whereas one without a texture reads 255 in
        // each channel.
        if (m_xStage.m_iChannel < 0) return {&m_xInputs.m_xZero[channel]};
        auto raster = size_t(m_xStage.m_iChannel);
        return {&m_xInputs.m_axRaster[raster][channel], GetRasterChange(raster, channel)};
    }
    Operand Texture(size_t channel) const {
        if (!ReadsTexture(m_xStage)) return {&m_xInputs.m_xOne[channel]};
        return {&m_xInputs.m_xTexture[channel], TextureChanges};
    }
    Operand Previous(size_t channel) const {
        if (!m_axPrevious) return {&m_xInputs.m_xZero[channel]};
        // Passes on what the earlier step depended on, not just that it is a result. So a stage
        // that only works on a constant result counts as constant too.
        return {m_axPrevious[channel].m_aiOut, m_axPrevious[channel].m_iReads};
    }
    Operand Register(size_t number, size_t channel) const { return {&m_xInputs.m_axRegisters[number][channel]}; }
    Operand Constant(size_t channel) const { return {&m_xInputs.m_axConstants[m_iNumber][channel]}; }

    // The inputs named for alpha take plane 3 whatever channel is asked for, which spreads alpha
    // over red, green and blue.
    Operand Get(ColourInput input, size_t channel) const {
        switch (input) {
            case ColourInput::Previous:
                return Previous(channel);
            case ColourInput::PreviousAlpha:
                return Previous(3);
            case ColourInput::Register0:
                return Register(0, channel);
            case ColourInput::Register0Alpha:
                return Register(0, 3);
            case ColourInput::Register1:
                return Register(1, channel);
            case ColourInput::Register1Alpha:
                return Register(1, 3);
            case ColourInput::Register2:
                return Register(2, channel);
            case ColourInput::Register2Alpha:
                return Register(2, 3);
            case ColourInput::Texture:
                return Texture(channel);
            case ColourInput::TextureAlpha:
                return Texture(3);
            case ColourInput::Raster:
                return Raster(channel);
            case ColourInput::RasterAlpha:
                return Raster(3);
            case ColourInput::One:
                return {&m_xInputs.m_xOne[channel]};
            case ColourInput::Half:
                return {&m_xInputs.m_xHalf[channel]};
            case ColourInput::Constant:
                return Constant(channel);
            case ColourInput::Zero:
                break;
        }
        return {&m_xInputs.m_xZero[channel]};
    }

    // Here the channel is used as given: 3 as a rule, but 0 when MakeStep compares by red.
    Operand Get(AlphaInput input, size_t channel) const {
        switch (input) {
            case AlphaInput::Previous:
                return Previous(channel);
            case AlphaInput::Register0:
                return Register(0, channel);
            case AlphaInput::Register1:
                return Register(1, channel);
            case AlphaInput::Register2:
                return Register(2, channel);
            case AlphaInput::Texture:
                return Texture(channel);
            case AlphaInput::Raster:
                return Raster(channel);
            case AlphaInput::Constant:
                return Constant(channel);
            case AlphaInput::Zero:
                break;
        }
        return {&m_xInputs.m_xZero[channel]};
    }
};

template <class Input>
static CombinerStep::Kind GetKind(const Combination<Input>& combination) {
    using Kind = CombinerStep::Kind;
    switch (combination.m_eOperation) {
        case CombinerOperation::Add:
        case CombinerOperation::Subtract:
            // A mixture with a at zero is just b times c, and with b at zero as well nothing is
            // left, whatever c holds. Subtract shares these kinds, since its sign is kept apart in
            // m_bSubtracts.
            if (combination.a != Input::Zero) return Kind::Mixture;
            return combination.b != Input::Zero ? Kind::Product : Kind::Nothing;
        case CombinerOperation::IfRedGreater:
        case CombinerOperation::IfGreater:
            return Kind::WhereGreater;
        case CombinerOperation::IfRedEqual:
        case CombinerOperation::IfEqual:
            break;
    }
    return Kind::WhereEqual;
}

// Leaves m_aiOut null; the caller has to set it before the step is run.
template <class Input>
static CombinerStep MakeStep(const Combination<Input>& combination, const StageInputs& inputs, size_t channel,
                             bool last) {
    const CombinerOperation operation = combination.m_eOperation;
    const bool red = operation == CombinerOperation::IfRedGreater || operation == CombinerOperation::IfRedEqual;
    // The last stage is clamped even if the state doesn't ask for it, so the final colour lies
    // within 0 to 255. A shift of 3 doesn't mean times eight but a half.
    const bool clamp = combination.m_bClamp || last, halves = combination.m_iScaleShift == 3;
    // A comparison by red reads a and b from channel 0 for all four channels, so they decide
    // alike; c and d keep their own channel.
    const Operand a = inputs.Get(combination.a, red ? 0 : channel), b = inputs.Get(combination.b, red ? 0 : channel);
    const Operand c = inputs.Get(combination.c, channel), d = inputs.Get(combination.d, channel);
    // The step computes (d + added + bias) * times and then limits it. With d = 10, 20 added, a
    // bias of 1 and a shift of 1 that is (10 + 20 + 128) * 2 = 316: clamped it becomes 255,
    // otherwise 316 is kept for the next stage. When halving, times is 1 and Run shifts right
    // instead.
    return {.a = a.m_aiValues,
            .b = b.m_aiValues,
            .c = c.m_aiValues,
            .d = d.m_aiValues,
            .m_eKind = GetKind(combination),
            .m_iReads = a.m_iReads | b.m_iReads | c.m_iReads | d.m_iReads,
            .m_bSubtracts = operation == CombinerOperation::Subtract,
            .m_bHalves = halves,
            .m_aiBias = Fill(combination.m_iBias * 128),
            .m_aiTimes = Fill(halves ? 1 : 1 << combination.m_iScaleShift),
            .m_aiLowest = Fill(clamp ? 0 : -1024),
            .m_aiHighest = Fill(clamp ? 255 : 1023)};
}

void Combiner::BeginDraw(const PipeState& state) {
    const PipeKey& key = state.m_xKey;
    const PipeConstants& constants = state.m_xConstants;
    // Zero isn't filled here because m_xInputs starts out zeroed.
    Fill(m_xInputs.m_xHalf, {128, 128, 128, 128});
    Fill(m_xInputs.m_xOne, {255, 255, 255, 255});
    for (size_t i = 0; i < 3; ++i) Fill(m_xInputs.m_axRegisters[i], constants.m_aiRegisters[i]);
    m_iReads = 0;
    m_iSteps = key.m_iStages * size_t(4);
    // Stages must be built in order, since each takes the output plane and the dependencies of the
    // one before from steps that are already made.
    for (size_t number = 0; number < key.m_iStages; ++number) {
        const Colour& constant = constants.m_axStageConstants[number];
        Fill(m_xInputs.m_axConstants[number], {constant.r, constant.g, constant.b, constant.a});

        const CombinerStage& stage = key.m_axStages[number];
        CombinerStep* steps = &m_axSteps[number * 4];
        const StageInputs inputs{m_xInputs, stage, number, number > 0 ? steps - 4 : nullptr};
        const bool last = number + 1 == key.m_iStages;
        for (size_t channel = 0; channel < 4; ++channel) {
            steps[channel] = channel < 3 ? MakeStep(stage.m_xColour, inputs, channel, last)
                                         : MakeStep(stage.m_xAlpha, inputs, channel, last);
            // Each stage has result planes of its own, so what is computed once here isn't
            // overwritten by later stages.
            steps[channel].m_aiOut = &m_xInputs.m_axResults[number][channel];
            m_iReads |= steps[channel].m_iReads;
            // This is the only run such a step gets: BeginTriangle and RunStage both pass over
            // steps without reads. Its inputs are ready, as the constants were filled above and
            // earlier constant steps have run.
            if (!steps[channel].m_iReads) steps[channel].Run();
        }
    }
}

}  // namespace Console
