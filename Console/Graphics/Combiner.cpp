#include "Console/Graphics/Combiner.h"

#include <algorithm>

namespace Console {

// A plane or a constant: their sum, one of them being 0.
struct Operand {
    const int16_t* m_aiValues;
    int16_t m_iConstant;

    int16_t operator[](int i) const { return int16_t(m_aiValues[i] + m_iConstant); }
};

static const Plane s_aiZero{};

static Operand Constant(int value) {
    return {s_aiZero.data(), int16_t(value)};
}

struct StageOperands {
    const PipeState& m_xState;
    const CombinerStage& m_xStage;
    const Colour& m_xConstant;
    const CombinerInputs& m_xInputs;
    const ColourPlanes* m_pxPrevious;  // null for the first stage

    Operand Raster(size_t channel) const {
        return m_xStage.m_iChannel < 0 ? Constant(0)
                                       : Operand{m_xInputs.m_axRaster[size_t(m_xStage.m_iChannel)][channel].data(), 0};
    }
    Operand Texture(size_t channel) const {
        bool read = m_xStage.m_iTexture >= 0 && m_xStage.m_iCoordinate >= 0;
        return read ? Operand{m_xInputs.m_xTexture[channel].data(), 0} : Constant(255);
    }
    Operand Previous(size_t channel) const {
        return m_pxPrevious ? Operand{(*m_pxPrevious)[channel].data(), 0} : Constant(0);
    }
    Operand Register(size_t number, size_t channel) const {
        return Constant(m_xState.m_xConstants.m_aiRegisters[number][channel]);
    }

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
                return Constant(255);
            case ColourInput::Half:
                return Constant(128);
            case ColourInput::Constant:
                return Constant(channel == 0 ? m_xConstant.r : channel == 1 ? m_xConstant.g : m_xConstant.b);
            case ColourInput::Zero:
                break;
        }
        return Constant(0);
    }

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
                return Constant(m_xConstant.a);
            case AlphaInput::Zero:
                break;
        }
        return Constant(0);
    }
};

// What follows the mixing: the same numbers for all pixels.
struct Finish {
    int16_t m_iBias, m_iTimes, m_iHalvings, m_iLowest, m_iHighest;

    template <class Input>
    Finish(const Combination<Input>& combination, bool last)
        : m_iBias(int16_t(combination.m_iBias * 128)),
          m_iTimes(combination.m_iScaleShift == 3 ? 1 : int16_t(1 << combination.m_iScaleShift)),
          m_iHalvings(combination.m_iScaleShift == 3),
          m_iLowest(combination.m_bClamp || last ? 0 : -1024),
          m_iHighest(combination.m_bClamp || last ? 255 : 1023) {}

    int16_t operator()(int16_t value) const {
        value = int16_t(int16_t((value + m_iBias) * m_iTimes) >> m_iHalvings);
        return std::min(std::max(value, m_iLowest), m_iHighest);
    }
};

VECTORISED static void Mix(Operand a, Operand b, Operand c, Operand d, bool subtract, const Finish finish, int count,
                           int16_t* __restrict out) {
    const int16_t sign = subtract ? -1 : 1;
    for (int i = 0; i < RoundToVectors(count); ++i) {
        uint16_t part = c[i] & 255;
        part = uint16_t(part + (part >> 7));
        uint16_t mixed = uint16_t(uint16_t((a[i] & 255) * uint16_t(256 - part)) + uint16_t((b[i] & 255) * part) + 128);
        out[i] = finish(int16_t(d[i] + int16_t(mixed >> 8) * sign));
    }
}

VECTORISED static void AddWhere(Operand a, Operand b, Operand c, Operand d, bool equal, const Finish finish, int count,
                                int16_t* __restrict out) {
    for (int i = 0; i < RoundToVectors(count); ++i) {
        int16_t first = a[i] & 255, second = b[i] & 255;
        bool holds = equal ? first == second : first > second;
        out[i] = finish(int16_t(d[i] + (holds ? c[i] & 255 : 0)));
    }
}

template <class Input>
static void Combine(const Combination<Input>& combination, const StageOperands& operands, const Finish& finish,
                    size_t channel, int count, int16_t* out) {
    bool red = combination.m_eOperation == CombinerOperation::IfRedGreater ||
               combination.m_eOperation == CombinerOperation::IfRedEqual;
    Operand a = operands.Get(combination.a, red ? 0 : channel), b = operands.Get(combination.b, red ? 0 : channel);
    Operand c = operands.Get(combination.c, channel), d = operands.Get(combination.d, channel);
    switch (combination.m_eOperation) {
        case CombinerOperation::Add:
        case CombinerOperation::Subtract:
            Mix(a, b, c, d, combination.m_eOperation == CombinerOperation::Subtract, finish, count, out);
            break;
        case CombinerOperation::IfRedGreater:
        case CombinerOperation::IfGreater:
            AddWhere(a, b, c, d, false, finish, count, out);
            break;
        case CombinerOperation::IfRedEqual:
        case CombinerOperation::IfEqual:
            AddWhere(a, b, c, d, true, finish, count, out);
            break;
    }
}

void CombineStage(const PipeState& state, size_t number, CombinerInputs& inputs, int count) {
    const CombinerStage& stage = state.m_xKey.m_axStages[number];
    StageOperands operands{state, stage, state.m_xConstants.m_axStageConstants[number], inputs,
                           number > 0 ? &inputs.GetPrevious(number) : nullptr};
    ColourPlanes& out = inputs.GetPrevious(number + 1);
    bool last = number + 1 == state.m_xKey.m_iStages;
    Finish finishColour(stage.m_xColour, last), finishAlpha(stage.m_xAlpha, last);
    for (size_t channel = 0; channel < 3; ++channel) {
        Combine(stage.m_xColour, operands, finishColour, channel, count, out[channel].data());
    }
    Combine(stage.m_xAlpha, operands, finishAlpha, 3, count, out[3].data());
}

}  // namespace Console
