// What is seen for a while and then ends: the life that all effects share. By itself it shows nothing.
#pragma once

#include <functional>

#include "Veltra/World/NodeAdvanced.h"

struct CVEffectRecord : CVAdvancedNodeRecord {
    bool m_bEndless = false, m_bRestarts = false, m_bDestroysItself = false;
    float m_fDuration = 0, m_fRestartDelay = 0;  // seconds

    void Fields(CVFieldList& list) override {
        CVAdvancedNodeRecord::Fields(list);
        LIST(m_bEndless, m_bRestarts, m_bDestroysItself, m_fDuration, m_fRestartDelay);
    }
};

enum class CVEffectEvent { Started, Stopped, Finished, Destroyed };
class CVWorldNodeEffect;
using EffectCallback = std::function<void(CVWorldNodeEffect& effect, CVEffectEvent event)>;

class CVWorldNodeEffect : public CVWorldNodeAdvanced {
public:
    using Record = CVEffectRecord;

    CVWorldNodeEffect();
    ~CVWorldNodeEffect() override;

    void Resolve() override;
    void Update() override;
    void Reset() override;
    void CopyTo(CVWorldNode& target) const override;

    void Start();  // also while it is stopping: then it goes on
    void Stop();   // nothing new appears, and what flies already comes to its end
    void Restart();

    bool IsRunning() const { return m_eState == State::Running; }
    bool IsFinished() const { return m_eState == State::Finished || m_eState == State::Parked; }

    void DrawUnblended(const CVPortalView* view);  // solid, whatever the settings say of blending

    EffectCallback m_fnEvent;

    // Settings that take turns, each passing into the next one while it lasts. A loaded effect has only its own.
    struct Key {
        Ref<CECEntityClass> m_pxSettings;
        float m_fDuration;  // seconds
    };
    void SetKeys(std::vector<Key> keys);

protected:
    // For classes with m_bDrains: nothing is left to be seen.
    void Finish() {
        if (m_eState != State::Parked) m_eState = State::Finished;
    }

    virtual void OnEvent(CVEffectEvent) {}  // before whoever listens hears of it

    bool m_bDrains = false;  // the effect ends when its class calls Finish, not with its time
    float m_fTime = 0;       // since the last start or stop

private:
    enum class State { Running, Stopping, Finished, Parked };  // Parked: it will start again by itself

    void Tell(CVEffectEvent event) {
        OnEvent(event);
        if (auto hear = m_fnEvent) hear(*this, event);  // a copy, since whoever hears may set another one
    }
    void End();
    void UpdateKeys();

    std::vector<Key> m_axKeys;
    size_t m_iKey = 0;
    float m_fKeyTime = 0;
    State m_eState = State::Finished;
};
