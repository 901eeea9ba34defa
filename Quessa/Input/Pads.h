// The controllers: the value of every key, and what lies on the four ports.
#pragma once

#include <cstdint>

constexpr int qiFullScale = 32760;  // a pressed button; sticks reach it on either side, with up and left negative

// The numbers stand in world templates.
enum qiKey : uint16_t {
    qiDPadLeft = 0xdf,
    qiDPadRight,
    qiDPadUp,
    qiDPadDown,
    qiStickX,
    qiStickY,
    qiCStickX,
    qiCStickY,
    qiAnalogueA,
    qiAnalogueB,
    qiButtonA,
    qiButtonB,
    qiAnalogueL,
    qiAnalogueR,
    qiButtonL,
    qiButtonR,
    qiButtonX,
    qiButtonY,
    qiButtonZ,
    qiStart
};

// A key, its port and its scale in one word.
struct qiInputCode {
    static constexpr uint32_t AnyPort = 0xf, FirstTwoPorts = 0xe;

    uint32_t m_iWord = 0;

    constexpr qiInputCode() = default;
    constexpr explicit qiInputCode(uint32_t word) : m_iWord(word) {}
    constexpr qiInputCode(qiKey key, uint32_t port = 0) : m_iWord(key | port << 16) {}

    constexpr uint32_t Key() const { return m_iWord & 0xfff; }
    constexpr bool IsNegative() const { return m_iWord >> 12 & 1; }
    constexpr bool IsRescaled() const { return m_iWord >> 13 & 1; }  // a stick reaches its end earlier
    constexpr uint32_t Port() const { return m_iWord >> 16 & 0xf; }
    constexpr uint32_t Percent() const { return m_iWord >> 21 & 0x3ff; }
    constexpr qiInputCode WithPort(uint32_t port) const { return qiInputCode((m_iWord & ~0xf0000u) | port << 16); }

    bool operator==(const qiInputCode&) const = default;
};

// Digital: 0 or the full scale. With AnyPort it is the first pad that gives a value.
enum class qiReading { Digital, Magnitude, Signed };
int qiReadInputCode(qiInputCode code, qiReading reading);

enum class qiPadStatus { Invalid, Connected, NotConnected };
qiPadStatus qiGetPadStatus(int port);

bool qiInit();
void qiShutdown();

// Takes in what is pressed now. Raises "_PadChange" with "PORT 1" for a controller that came and "PORT 0" for one that
// went.
void qiReadPads();

// True once after controllers came or went.
bool qiTakePadChange();

// True once after B, X and START were held together for half a second.
bool qiConsumeResetCombo();
