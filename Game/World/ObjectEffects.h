// What the settings of a thing make of it while it stands there: it turns, its texture moves, and light glides over it.
#pragma once

#include <optional>

#include "Game/World/ObjectRecords.h"
#include "Quessa/Display/RenderState.h"
#include "Veltra/Resources/ActorResource.h"

class CVLightTable;

class CSpin {
public:
    void Update(const CECSimulationObject& settings, qmQuat& rotation);

private:
    float m_fClock = 0;  // since it began to turn or to rest
    bool m_bRests = false;
};

class CSurface {
public:
    // Null: that of the settings, which may be none.
    void SetMaterial(CVActorResource& mesh, const CECSimulationObject* settings, const Ref<CVMaterialStages>& material);

    void Update(const CECSimulationObject& settings);
    void RestartSteps() { m_xU.m_fClock = m_xV.m_fClock = 0; }

    // The thing is drawn with it as long as this lives, in its place and in the lights that shine on it.
    class InUse {
    public:
        InUse(const CSurface& surface, const qmVector& place, const CVLightTable& lights);
        ~InUse();

    private:
        std::optional<qdStateChange> m_xWrap;
        bool m_bMirrorsLight;
    };

private:
    struct Scroll {
        float m_fOffset = 0, m_fClock = 0;

        void Update(float speed, float step, float interval);
    };

    Scroll m_xU, m_xV;
    bool m_bMirrorsLight = false;
};
