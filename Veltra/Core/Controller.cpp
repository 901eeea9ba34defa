/*
 * Builds a map of input channels from descriptions and bindings, and derives smoothed sticks from
 * pairs of channels. The map listens only while the controller is both enabled and active. Update
 * moves each stick one step per call, so how fast a stick follows depends on how often it is
 * called.
 */
#include "Veltra/Core/Controller.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Maths/Vector.h"

void CVController::Setup(int port, std::span<const CVControllerChannelDesc> channels,
                         std::span<const CVControllerBinding> bindings) {
    m_xMap.m_axChannels.clear();
    for (const CVControllerChannelDesc& description : channels) AddChannel(description);
    // Bindings name channels by their position in the list, so all channels must exist first.
    for (const CVControllerBinding& binding : bindings) BindChannel(port, binding);
    qiEnableMap(m_xMap, m_bEnabled && m_bActive);  // a new binding tells at once what is pressed
}

void CVController::AddChannel(const CVControllerChannelDesc& description) {
    bool repeats = description.m_iRepeatDelay || description.m_iRepeatRate;
    uint32_t flags = description.m_iFlags | (repeats ? uint32_t(qiAutoRepeat) : 0);
    qiChannel& channel =
        qiCreateChannel(m_xMap, description.m_sName, qiChannelType::HeldAxis, flags, description.m_iRange);
    if (repeats) qiSetChannelRepeat(channel, description.m_iRepeatDelay, description.m_iRepeatRate);
}

void CVController::BindChannel(int port, const CVControllerBinding& binding) {
    // A negative number becomes a huge one in the cast, so this also turns away channels below 0.
    if (size_t(binding.m_iChannel) >= GetChannelCount()) return;
    const uint32_t portCode = port == AnyPort ? qiInputCode::AnyPort : uint32_t(port);
    auto encode = [&](qiInputCode code) {
        // The port is put in from bit 16 and the percentage from bit 21, so a port number must
        // stay below 32. A word of 0 stays 0 and gets neither.
        return code.m_iWord ? qiInputCode(code.m_iWord | binding.m_iPercent << 21 | portCode << 16) : code;
    };
    qiBindInput(m_xMap.m_axChannels[size_t(binding.m_iChannel)], encode(binding.m_xInput),
                encode(binding.m_xNegativeInput));
}

void CVController::SetStick(size_t stick, int xChannel, int yChannel, float smoothing) {
    m_axSticks[stick].m_iXChannel = xChannel;
    m_axSticks[stick].m_iYChannel = yChannel;
    m_axSticks[stick].m_fSmoothing = smoothing;
}

void CVController::SetEnabled(bool enabled) {
    if (m_bEnabled == enabled) return;
    m_bEnabled = enabled;
    qiEnableMap(m_xMap, m_bEnabled && m_bActive);
}

void CVController::SetActive(bool active) {
    // Unlike SetEnabled this doesn't stop when nothing changes: activating an active controller
    // resets its channels again.
    m_bActive = active;
    qiEnableMap(m_xMap, m_bEnabled && m_bActive);
    if (active) ResetChannels();
}

void CVController::ResetChannels() {
    for (qiChannel& channel : m_xMap.m_axChannels) qiResetChannel(channel);
}

void CVController::Update() {
    for (Stick& stick : m_axSticks) {
        // A stick needs both channels; a negative number for either leaves it out.
        if (stick.m_iXChannel >= 0 && stick.m_iYChannel >= 0) UpdateStick(stick);
    }
}

void CVController::UpdateStick(Stick& stick) {
    constexpr float Rest = 0.01f;
    auto read = [&](int channel) {
        const qiChannel& c = GetChannel(size_t(channel));
        return float(c.m_iValue) / float(c.m_iRange);
    };
    float x = read(stick.m_iXChannel), y = read(stick.m_iYChannel);
    float before = stick.m_fMagnitude;
    // Smoothing is the share of the new value taken per call: at 0.5 a full push gives 0.5, then
    // 0.75. A diagonal of 1 and 1 has length 1.41, hence the limit.
    stick.m_fMagnitude = std::min(1.0f, std::lerp(before, std::hypot(x, y), stick.m_fSmoothing));
    if (stick.m_fMagnitude <= Rest) {
        // Set to exactly 0, so small remains don't add up. A smoothing of 0.01 or less would
        // therefore never let a push along one axis leave rest.
        stick.m_fMagnitude = 0;
        stick.m_bPushed = false;
        return;
    }
    // True only for the one update in which the stick leaves rest.
    stick.m_bPushed = before < Rest;
    // With x before y the angle is 0 along +y and grows towards +x. When the stick is let go it
    // keeps its last direction while the magnitude fades.
    if (x != 0 || y != 0) stick.m_fAngle = qmAngleLerp(stick.m_fAngle, std::atan2(x, y), stick.m_fSmoothing);
}
