// Actions that are heard. Sounds play in the mode whose script runs.
#include "Quessa/Sound/Sound.h"
#include "Veltra/Modes/ModeManager.h"
#include "Veltra/Records/EngineFunctions.h"
#include "Veltra/Sound/SoundContext.h"
#include "Veltra/World/Node.h"
#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldMode.h"

namespace {

// The name of a call's emitter that stands for the actor whose animation makes it.
constexpr Name AnimatedActor = Name::FromHash(0xdc26d74a);

// Taken from the call that is running, so it's meant for use inside Run. The result can be null,
// and callers test it before they play or stop anything.
CVSoundContext* GetSounds() {
    return CVScriptCall::Get().m_xWorld.m_pxSoundContext.Get();
}

// ---- Once

struct vaPlaySound2DParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaPlaySound2D", 0xe80f6977};

    ECLabel m_iUnused;
    ECTextRef m_xSound{.m_iTable = {}};
    ECAmount<uint8_t> m_iVolume = 255;
    uint8_t m_bDry = 0;  // without reverb

    void Fields(CVFieldList& list) override { LIST(m_iUnused, m_xSound, m_iVolume, m_bDry); }
    void Run() override {
        // Without m_bDry no flag is set. The cast gives both branches of the choice the same type.
        if (CVSoundContext* sounds = GetSounds())
            sounds->PlaySample(m_xSound.m_iKey, m_iVolume, m_bDry ? uint32_t(qsDry) : 0);
    }
};

struct vaPlaySound3DParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaPlaySound3D", 0x39f10be5};

    ECLabel m_iUnused;
    ECTextRef m_xSound{.m_iTable = {}};
    ECNodeRef m_pxEmitter;  // without one it is heard everywhere
    ECAmount<uint8_t> m_iVolume = 255;
    uint8_t m_bFollow = 0;
    uint8_t m_bDry = 0;
    // They matter only when a place is found, as a sound that is heard everywhere is played
    // without a range.
    float m_fNear = 500, m_fFar = 2000;

    void Fields(CVFieldList& list) override {
        LIST(m_iUnused, m_xSound, m_pxEmitter, m_iVolume, m_bFollow, m_bDry, m_fNear, m_fFar);
    }
    void Run() override {
        CVSoundContext* sounds = GetSounds();
        if (!sounds) return;
        uint32_t flags = m_bDry ? uint32_t(qsDry) : 0;
        qsRange range{m_fNear, m_fFar};
        // Held by a Ref, so the transform stays alive while the sound is being started.
        Ref<CVTransform> place = FindPlace();
        if (!place) {
            sounds->PlaySample(m_xSound.m_iKey, m_iVolume, flags);
        } else if (m_bFollow) {
            // Passes the transform itself, so the sound can go along with whatever moves it.
            sounds->PlaySampleAt(m_xSound.m_iKey, m_iVolume, place, range, flags);
        } else {
            // Passes only the position as it is now, so the sound stays there even if the emitter
            // moves on.
            sounds->PlaySampleAt(m_xSound.m_iKey, m_iVolume, place->m_xPosition, range, flags);
        }
    }

private:
    Ref<CVTransform> FindPlace() {
        // A node that is found decides the matter: if it has no world transform the result is
        // null, and the event's actor isn't tried.
        if (const CVWorldNode* node = CVFindScriptNode(m_pxEmitter)) return node->m_pxWorldTransform;
        const CVScriptEvent* event = CVScriptCall::Get().m_pxEvent;
        // The special name counts only while an event is being handled. An emitter that is neither
        // a node nor that name gives null, and Run then plays the sound without a place.
        return event && m_pxEmitter.m_iName == AnimatedActor ? event->m_pxActor->GetTransform() : nullptr;
    }
};

// ---- Sounds that go on

struct vaStartAmbientSoundParms : CVActionListEntry {
    // Starts a sound that vaStopAmbientSound ends later. The action keeps nothing of it, so the
    // two are tied together only by the sound's key.
    static constexpr CVScriptInfo Info{"vaStartAmbientSound", 0x28e00dab};

    ECLabel m_iUnused;
    ECTextRef m_xSound{.m_iTable = {}};
    ECAmount<uint8_t> m_iVolume = 255;
    ECAmount<uint8_t> m_iFadeTime;  // seconds

    void Fields(CVFieldList& list) override { LIST(m_iUnused, m_xSound, m_iVolume, m_iFadeTime); }
    void Run() override {
        CVSoundContext* sounds = GetSounds();
        if (sounds) sounds->CreatePatch(CVAnyPackage, m_xSound.m_iKey, nullptr, m_iVolume)->Play(m_iFadeTime);
    }
};

struct vaStopAmbientSoundParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaStopAmbientSound", 0x61b7f20a};

    ECLabel m_iUnused;
    ECTextRef m_xSound{.m_iTable = {}};
    ECAmount<uint8_t> m_iFadeTime;  // seconds

    void Fields(CVFieldList& list) override { LIST(m_iUnused, m_xSound, m_iFadeTime); }
    void Run() override {
        // The sound is found by its key, so m_xSound must name the same one that was started.
        if (CVSoundContext* sounds = GetSounds()) sounds->FadeOut(m_xSound.m_iKey, m_iFadeTime);
    }
};

// ---- Reverb: each machine has a call of its own, and only some of them are meant for this one

struct ReverbCall : CVActionListEntry {
    int32_t m_iPreset = 0;
    ECAmount<uint8_t> m_iLevel, m_iValue1, m_iValue2;

    void Fields(CVFieldList& list) override { LIST(m_iPreset, m_iLevel, m_iValue1, m_iValue2); }
    // Does nothing on purpose: the calls for PC, PS2 and Xbox inherit it, so a script may hold
    // them all and only the others change the reverb.
    void Run() override {}
};

struct vaSetReverbGenericParms : ReverbCall {
    static constexpr CVScriptInfo Info{"vaSetReverbGeneric", 0x0968ae82};

    // The values are matched by position, so their order has to follow the members of the
    // structure that qsSetReverb takes.
    void Run() override { qsSetReverb({m_iPreset, m_iLevel, m_iValue1, m_iValue2}); }
};
// Derives from the generic call and so takes over its Run: this one does set the reverb. Its own
// Info hides the inherited one. When a script runs both, the later call is the last to set it.
struct vaSetReverbGameCubeParms : vaSetReverbGenericParms {
    static constexpr CVScriptInfo Info{"vaSetReverbGameCube", 0x0968ae82};
};
struct vaSetReverbPCParms : ReverbCall {
    static constexpr CVScriptInfo Info{"vaSetReverbPC", 0x0968ae82};
};
struct vaSetReverbPS2Parms : ReverbCall {
    static constexpr CVScriptInfo Info{"vaSetReverbPS2", 0x0968ae82};
};
struct vaSetReverbXboxParms : ReverbCall {
    static constexpr CVScriptInfo Info{"vaSetReverbXbox", 0x0968ae82};
};

}  // namespace

void CVRegisterSoundActions(CVScriptTables& tables) {
    // The split into two calls only follows the sections above, as both fill the same tables.
    tables.Register<vaPlaySound2DParms, vaPlaySound3DParms, vaStartAmbientSoundParms, vaStopAmbientSoundParms>();
    tables.Register<vaSetReverbGenericParms, vaSetReverbGameCubeParms, vaSetReverbPCParms, vaSetReverbPS2Parms,
                    vaSetReverbXboxParms>();
}
