/*
 * Adds up each port's effects to one strength and imitates it with a motor that knows only on and
 * off. qiUpdateRumble takes the time of a frame: qiUpdate renews the strengths at most fifteen
 * times a second, and DriveMotor turns them into pulses at every call. Effects run on a clock of
 * their own, which stands still while a qiRumblePause lives. A strength given to qiRumble directly
 * holds until the port has effects, which then overwrite it.
 */
#include "Quessa/Input/Rumble.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "Console/Pads.h"
#include "Quessa/Input/Pads.h"
#include "Quessa/Kernel/Random.h"

namespace {

constexpr int FullStrength = 65535, FullEffect = 32767;

struct Effect : qiRumbleEffect {
    qkTicks m_iStart, m_iLength;  // on the clock below
};

struct qiRumbleState {
    std::vector<Effect> m_axEffects;
    int m_iStrength = 0;
    bool m_bRunning = false;
    qkTicks m_iSinceSwitched = 0;
};

struct Rumble {
    std::array<qiRumbleState, Console::PadCount> m_axPorts{};
    qkTicks m_iClock = 0;  // stands still in a pause
    qkTicks m_iLastUpdate = 0;
};
Rumble s_xRumble;
// Kept apart from the state above, so that qiInitRumble does not lose count of living pauses.
int s_iPauses = 0;

}  // namespace

void qiInitRumble() {
    // Drops all effects; the time before this call does not count for the first update.
    s_xRumble = {.m_iLastUpdate = qkGetTicks()};
}

bool qiAddRumbleEffect(int port, const qiRumbleEffect& effect) {
    constexpr size_t MostEffects = 8;
    if (port < 0 || port >= Console::PadCount || effect.m_iStrength == 0) return false;
    std::vector<Effect>& effects = s_xRumble.m_axPorts[size_t(port)].m_axEffects;
    if (effects.size() == MostEffects) return false;
    // On the rumble clock, so a delay does not run out during a pause.
    qkTicks start = s_xRumble.m_iClock + qkMillisecondsToTicks(float(effect.m_iDelay));
    effects.push_back({effect, start, qkMillisecondsToTicks(float(effect.m_iDuration))});
    return true;
}

bool qiRumble(int port, int strength) {
    if (port < 0 || port >= Console::PadCount) return false;
    const bool isConnected = qiGetPadStatus(port) == qiPadStatus::Connected;
    // Nothing that was asked for meanwhile shakes the next controller that comes.
    s_xRumble.m_axPorts[size_t(port)].m_iStrength = isConnected ? strength : 0;
    return isConnected;
}

static void SwitchMotor(int port, bool running) {
    qiRumbleState& state = s_xRumble.m_axPorts[size_t(port)];
    state.m_bRunning = running;
    state.m_iSinceSwitched = 0;
    Console::SetPadMotor(port, running);
}

// A negative port means all. Effects stay in their lists and set the strength again at the next
// update; qiResetPad removes them too.
void qiStopRumble(int port) {
    for (int each = 0; each < Console::PadCount; ++each) {
        if (port >= 0 && port != each) continue;
        qiRumble(each, 0);
        SwitchMotor(each, false);
    }
}

void qiResetPad(int port) {
    for (int each = 0; each < Console::PadCount; ++each) {
        if (port < 0 || port == each) s_xRumble.m_axPorts[size_t(each)].m_axEffects.clear();
    }
    qiStopRumble(port);
}

qiRumblePause::qiRumblePause() {
    // Only the outermost pause stops the motors; inner ones just count.
    if (++s_iPauses == 1) qiStopRumble(-1);
}
qiRumblePause::~qiRumblePause() {
    --s_iPauses;
}

// ---- Effects

// The strength at that thousandth of the effect's time.
static int GetEnvelope(const Effect& effect, int progress) {
    int sustain = effect.m_iSustainPercent * 10;
    // A negative attack shares what the sustain leaves evenly with the decay. With 40 percent
    // sustain, attack and decay get 300 each, and a strength of 10000 gives 5000 at 150, 10000 at
    // 500 and 5000 at 850.
    int attack = effect.m_iAttackPercent < 0 ? (1000 - sustain) / 2 : effect.m_iAttackPercent * 10;
    int decay = 1000 - attack - sustain;
    // An attack of 0 never gets to this division, nor a decay of 0 to the next one.
    if (progress < attack) return progress * effect.m_iStrength / attack;
    if (progress > 1000 - decay) return (1000 - progress) * effect.m_iStrength / decay;
    return effect.m_iStrength;
}

static float GetWave(qiWaveform waveform) {
    constexpr float PerSecond = 5;
    // Five waves a second: after a quarter of a second the phase is 1.25, so 0.25.
    float phase = float(s_xRumble.m_iClock % qkTicksPerSecond) / float(qkTicksPerSecond) * PerSecond;
    phase -= std::floor(phase);
    switch (waveform) {
        case qiWaveform::Sine:
            // Half a turn for each wave, so the strength does not fall below 0.
            return std::sin(std::numbers::pi_v<float> * phase);
        case qiWaveform::Square:
            return phase > 0.5f ? 1 : 0;
        case qiWaveform::Triangle:
            return 2 * std::min(phase, 1 - phase);
        case qiWaveform::Random:
            return qkRandomPart();
        default:
            return 1;
    }
}

static int GetStrength(const Effect& effect) {
    if (s_xRumble.m_iClock < effect.m_iStart) return 0;
    // The length is not 0 here, since qiUpdate removes such an effect once it has started.
    float progress = float(s_xRumble.m_iClock - effect.m_iStart) / float(effect.m_iLength);
    return int(float(GetEnvelope(effect, int(progress * 1000))) * GetWave(effect.m_eWaveform));
}

static void qiUpdate() {
    constexpr qkTicks BetweenUpdates = qkTicksPerSecond / 15;
    qkTicks passed = qkGetTicks() - s_xRumble.m_iLastUpdate;
    if (passed < BetweenUpdates) return;
    // Before the check for a pause, so that the paused time is used up and the clock does not jump
    // afterwards.
    s_xRumble.m_iLastUpdate += passed;
    if (s_iPauses > 0) return;
    s_xRumble.m_iClock += passed;
    for (int port = 0; port < Console::PadCount; ++port) {
        std::vector<Effect>& effects = s_xRumble.m_axPorts[size_t(port)].m_axEffects;
        // Checked before effects are removed: when the last one ends in this pass, the port still
        // gets its strength of 0 below.
        if (effects.empty()) continue;
        for (Effect& effect : effects) {
            if (effect.m_iDelay > 0 && effect.m_iStart <= s_xRumble.m_iClock) {
                // Marks the start as done. The effect begins at this update, however late it
                // comes, and so keeps its full length.
                effect.m_iDelay = 0;
                effect.m_iStart = s_xRumble.m_iClock;
            }
        }
        std::erase_if(effects,
                      [](const Effect& effect) { return s_xRumble.m_iClock >= effect.m_iStart + effect.m_iLength; });
        int together = 0;
        for (const Effect& effect : effects) together += GetStrength(effect);
        // Two effects of 20000 are cut to 32767 and give 65535. The cut also keeps the product
        // within an int.
        qiRumble(port, std::min(together, FullEffect) * FullStrength / FullEffect);
    }
}

// ---- Motors

// Switches the motor on and off: the weaker the effect, the longer the rests, up to a twelfth of a second. A pulse
// lasts a quarter of the rest that follows it.
static void DriveMotor(int port, qkTicks frameTime) {
    constexpr qkTicks RestPerStep = qkTicksPerSecond / (12 * FullStrength);
    qiRumbleState& state = s_xRumble.m_axPorts[size_t(port)];
    // A controller that is gone counts as 0, which switches its motor off.
    int strength = qiGetPadStatus(port) == qiPadStatus::Connected ? state.m_iStrength : 0;
    if (strength == 0 || strength == FullStrength) {
        if (state.m_bRunning != (strength > 0)) SwitchMotor(port, strength > 0);
        return;
    }
    state.m_iSinceSwitched += frameTime;
    qkTicks rest = RestPerStep * qkTicks(FullStrength - strength) + 1;
    // At half strength the rest is about half the longest one, and the pulse a quarter of that.
    // The time starts again at each switch.
    if (state.m_iSinceSwitched > (state.m_bRunning ? rest / 4 : rest)) SwitchMotor(port, !state.m_bRunning);
}

void qiUpdateRumble(qkTicks frameTime) {
    qiUpdate();
    for (int port = 0; port < Console::PadCount; ++port) DriveMotor(port, frameTime);
}
