// Turns a table of named actions into channels that follow the pads, and pairs of them into sticks.
#pragma once

#include <array>
#include <span>

#include "Quessa/Input/InputMap.h"
#include "Veltra/Core/NamedObject.h"

struct CVControllerChannelDesc {
    const char* m_sName;
    uint32_t m_iFlags = 0;                      // qiChannelFlag
    int m_iRange = 0;                           // at full deflection; 0: qiFullScale
    int m_iRepeatDelay = 0, m_iRepeatRate = 0;  // milliseconds; both 0: the platform's
};

// An input that moves a channel. A channel may have several.
struct CVControllerBinding {
    int m_iChannel;
    qiInputCode m_xInput, m_xNegativeInput = {};
    uint32_t m_iPercent = 0;  // of the input's own scale; 0: all
};

class CVController : public CVNamedObject {
public:
    static constexpr int AnyPort = -1;

    CVController() : CVNamedObject("CVController") {}

    void Setup(int port, std::span<const CVControllerChannelDesc> channels,
               std::span<const CVControllerBinding> bindings);

    // Once in each frame: moves the sticks.
    void Update();

    // The controller follows the pads only while it is both enabled (by its owner) and active (its mode has the pads).
    void SetEnabled(bool enabled);
    void SetActive(bool active);

    // What is held now counts again only after it was let go.
    void ResetChannels();
    void ResetChannel(size_t index) { qiResetChannel(m_xMap.m_axChannels[index]); }

    // What is held there counts at once, as if it were pressed now.
    void HearAtOnce(size_t index) { m_xMap.m_axChannels[index].m_ePhase = qiChannel::Phase::Released; }

    const qiChannel& GetChannel(size_t index) const { return m_xMap.m_axChannels[index]; }
    size_t GetChannelCount() const { return m_xMap.m_axChannels.size(); }

    // The channels that make a stick, and the part of its way to the real stick's position that is made up in a frame.
    void SetStick(size_t stick, int xChannel, int yChannel, float smoothing = 1);

    struct Stick {
        float m_fAngle = 0;      // radians: 0 is down, towards the player, and a quarter turn is right
        float m_fMagnitude = 0;  // 0 to 1
        bool m_bPushed = false;  // the stick left its rest in this frame
        float m_fSmoothing = 1;
        int m_iXChannel = -1, m_iYChannel = -1;
    };
    std::array<Stick, 2> m_axSticks;

private:
    void AddChannel(const CVControllerChannelDesc& description);
    void BindChannel(int port, const CVControllerBinding& binding);
    void UpdateStick(Stick& stick);

    qiMap m_xMap;
    bool m_bEnabled = true, m_bActive = true;
};
