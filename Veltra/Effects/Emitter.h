// Lets off bursts of small things, in a cone along where its node faces.
#pragma once

#include <functional>

#include "Veltra/Core/Transform.h"

class CVEmitter {
public:
    struct Settings {
        float m_fInterval;
        int m_iBurstSize;
        float m_fSpeed, m_fSpeedRange;
        float m_fSpreadX, m_fSpreadY;  // degrees
        bool m_bEvenSpread;
        float m_fMinOffset, m_fMaxOffset;
        bool m_bInheritVelocity;
        bool m_bSingly = false;  // each burst spreads by itself, and waits for room; else all that are due are one

        // From the settings of particles or of sparks, which have these members in common.
        template <class Record>
        explicit Settings(const Record& record)
            : m_fInterval(record.m_fBurstInterval),
              m_iBurstSize(record.m_iBurstSize),
              m_fSpeed(record.m_fSpeed),
              m_fSpeedRange(record.m_fSpeedRange),
              m_fSpreadX(record.m_fSpreadX),
              m_fSpreadY(record.m_fSpreadY),
              m_bEvenSpread(record.m_bEvenSpread),
              m_fMinOffset(record.m_fMinOffset),
              m_fMaxOffset(record.m_fMaxOffset),
              m_bInheritVelocity(record.m_bInheritVelocity) {}
    };
    // Makes one particle. False when there is no room for more.
    using Emit = std::function<bool(const qmVector& position, const qmVector& velocity)>;

    void Reset() {
        m_fTimer = 0;
        m_bMoved = false;  // it may have been placed elsewhere meanwhile
    }

    // All that are due. A burst begins along the way that the node has made since the last time.
    void Update(const CVTransform& node, const Settings& settings, float seconds, const Emit& emit);

    // In place of Update, in a frame in which nothing is emitted.
    void Rest(const CVTransform& node);

private:
    bool Burst(const CVTransform& node, const Settings& settings, int count, const qmVector& last, const Emit& emit);

    float m_fTimer = 0;
    qmVector m_xLastPosition;
    bool m_bMoved = false;  // there is a position of the frame before
};
