// Shows what the buttons do: the first of a few messages. The others wait until it has gone.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Game/Common/TextRecords.h"
#include "Quessa/Kernel/Name.h"
#include "Quessa/Kernel/Timer.h"
#include "Veltra/Core/Singleton.h"
#include "Veltra/Overlays/StringOverlay.h"

class CContextHelpOverlay : public CVWorldNodeStringOverlay, public CVSingleton<CContextHelpOverlay> {
public:
    CContextHelpOverlay() { m_bWantsUpdate = true; }
    void Link() override;
    void Update() override;

    struct Message {
        Name m_xId;
        int m_iPriority = 0;
        float m_fTimeLeft = 0;        // seconds; 0: until it is hidden
        std::u16string m_sText = {};  // of its own; else the text of that name
        enum State { Shown, Coming, Waiting, Going } m_eState = Waiting;
        bool m_bHidden = false;   // it leaves the list as soon as it has faded
        bool m_bRemoved = false;  // it leaves the list in this frame
    };
    // The message that is to come, unless it is hidden, is there already, or the list is full.
    Message* SetMessage(Name id, bool show, int priority, float seconds);
    void Remove(Name id);
    const Message* GetFront() const { return m_axMessages.empty() ? nullptr : &m_axMessages.front(); }

    void ShowLocation(std::u16string_view name);

private:
    Message* PushMessage(Name id, int priority);
    bool ClearScreen();
    void UpdateFront();
    void UpdatePersistent();
    void FadeLocation(float alpha, float seconds);

    std::vector<Message> m_axMessages;  // by priority
    Name m_xPersistent;                 // of the game's progress, as it is shown
    float m_fLocationTime = 0;          // seconds that it still stands
};

// Another tip on each loading screen.
class CLoadingTipOverlay : public CVWorldNodeStringOverlay {
public:
    void SetEnabled(bool enabled) override;

private:
    static constexpr uint32_t TipCount = 6;
    uint32_t m_iTip = uint32_t(qkGetTicks() % TipCount);
};
