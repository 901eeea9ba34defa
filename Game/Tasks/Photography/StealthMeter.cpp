/*
 * Judges in each frame how far the played girl is from the one she follows, and shows the result
 * as a knob on a bar, with signs and help texts. StealthCheck leads: it moves the knob, fails her
 * at once beyond the outer limits or when she is seen, and between the inner and outer limits lets
 * Warn start a clock whose end also fails her. The side she is warned about is the state they
 * share; Show and Hide clear it through Warn.
 */
#include "Game/Tasks/Photography/StealthMeter.h"

#include <algorithm>
#include <utility>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Menus/Overlays.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Overlays/OverlaySet.h"

// Indexed by Side, so the row for Near must stay first and the one for Far second.
constexpr struct {
    Name m_xWarning, m_xFailure;
    const char* m_sSign;
    float m_fPatience;  // seconds
} StealthWarnings[] = {{"SURVEILLANCE_TOOCLOSE", "SURVEILLANCE_FAILEDCLOSE", "Stealth Meter Plus", 5},
                       {"SURVEILLANCE_TOOFAR", "SURVEILLANCE_FAILEDFAR", "Stealth Meter Minus", 10}};
constexpr int WarningPriority = 10;

template <class T = CVWorldNodeOverlay>
static T* FindMeterPart(const char* name) {
    return CHub::Find() ? CFindOverlay<T>(CHub::Get().GetWorld(), name) : nullptr;
}

void CStealthMeter::Show() {
    m_bShown = true;
    // Fail leaves its warning set, and Warn ignores a side that is already set. Without this reset
    // the first warning of that side would show nothing and start no clock.
    Warn({});
    for (const auto& warning : StealthWarnings) {
        if (auto* sign = FindMeterPart(warning.m_sSign)) sign->FadeAlpha(0);
    }
    auto* meter = FindMeterPart<CVWorldNodeOverlaySet>("Stealth Meter Overlay Set");
    if (!meter) return;
    meter->SetVisible(true);
    meter->GetContainer().FadeAlpha(128, {}, 1);
}

void CStealthMeter::Hide(float seconds) {
    Warn({});
    auto* meter = FindMeterPart<CVWorldNodeOverlaySet>("Stealth Meter Overlay Set");
    // The flag is cleared even if the meter isn't found. A second Hide, such as the destructor's,
    // finds it false and so doesn't cut a slower fade short.
    if (std::exchange(m_bShown, false) && meter) meter->GetContainer().FadeAlpha(0, {}, seconds);
}

void CStealthMeter::Warn(std::optional<Side> side) {
    // An unchanged side must return here, or the clock would start again in every frame and never
    // run out.
    if (side == m_xWarning) return;
    if (m_xWarning) {
        CShowContextHelp(StealthWarnings[*m_xWarning].m_xWarning, false);
        if (auto* sign = FindMeterPart(StealthWarnings[*m_xWarning].m_sSign)) sign->FadeAlpha(0);
    }
    m_xWarning = side;
    if (!side) return;
    const auto& warning = StealthWarnings[*side];
    CShowContextHelp(warning.m_xWarning, true, WarningPriority);
    auto* sign = FindMeterPart(warning.m_sSign);
    if (sign) sign->FadeAlphaBetween(0, 128, CVCurve::EaseIn, CVCycle::ThereAndBack, 0.5f);
    GivePatience(warning.m_fPatience);
}

void CStealthMeter::GivePatience(float seconds) {
    // With a haste of 2, the 10 seconds for being too far become 5.
    m_xClock.Begin(seconds / m_fHaste);
}

// The sign of a warning goes on until they begin again.
bool CStealthMeter::Fail(Side side) {
    if (m_xWarning) CShowContextHelp(StealthWarnings[*m_xWarning].m_xWarning, false);
    qkPrintf("Stealth meter: %s\n", side == Far ? "she has lost them" : "she was seen");
    CShowContextHelp(StealthWarnings[side].m_xFailure, true, WarningPriority, 1);
    return false;
}

// The middle half is where nobody warns her.
void CStealthMeter::ShowDistance(float distance) const {
    const CSurveillanceSettings& bands = m_xDistances;
    const float edges[] = {bands.m_fTooNear, bands.m_fNear, bands.m_fFar, bands.m_fTooFar};
    constexpr float Places[] = {-0.5f, -0.25f, 0.25f, 0.5f}, Width = 192;
    distance = std::clamp(distance, edges[0], edges[3]);
    // With limits of 100, 200, 400 and 800, a distance of 600 is in band 2, half way through it.
    // That gives place 0.375, or 72 to the right of the background's position.
    size_t band = distance < edges[1] ? 0 : distance <= edges[2] ? 1 : 2;
    // At least 1 is divided by, as two limits may be equal.
    float part = (distance - edges[band]) / std::max(edges[band + 1] - edges[band], 1.0f);
    float place = Places[band] + (Places[band + 1] - Places[band]) * part;
    auto *knob = FindMeterPart("Stealth Meter Indicator"), *back = FindMeterPart("Stealth Meter Background");
    if (knob && back) knob->FadePosition(back->m_axChannels[CVOverlayX].Get() + place * Width, CGetOverlayY(back));
}

bool CStealthMeter::IsInView(const CVWorldNode& girl, const CVWorldNode& followed) const {
    qmVector ahead = qmQuatNegAxisZ(followed.m_pxWorldTransform->m_xRotation),
             way = girl.m_pxWorldTransform->m_xPosition - followed.m_pxWorldTransform->m_xPosition;
    ahead.y = way.y = 0;
    // The cosine of half the angle is the least that passes: for 90 degrees about 0.707, 45 to
    // either side. Height is left out, and walls between them aren't asked about.
    return qmDot(qmVectorNormalise(way), qmVectorNormalise(ahead)) > qmCos(qmRadians(m_xDistances.m_fSightAngle / 2));
}

bool CStealthMeter::StealthCheck(const CHubPlayer& girl, const CVWorldNode& followed) {
    qmVector way = girl.m_pxWorldTransform->m_xPosition - followed.m_pxWorldTransform->m_xPosition;
    way.y = 0;
    float distance = qmVectorLength(way);
    ShowDistance(distance);
    const bool isSeen = distance < m_xDistances.m_fSightDistance && IsInView(girl, followed);
    if (distance < m_xDistances.m_fTooNear || isSeen) return Fail(Near);
    if (distance > m_xDistances.m_fTooFar) return Fail(Far);
    if (distance >= m_xDistances.m_fNear && distance <= m_xDistances.m_fFar) {
        Warn({});
        return true;
    }
    Warn(distance < m_xDistances.m_fNear ? Near : Far);
    // Warn comes first, as it sets both the clock and the side that Fail is given below.
    m_xClock.Update();
    return !m_xClock.IsOver() || Fail(*m_xWarning);
}
