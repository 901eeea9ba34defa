// Shows what the buttons do: the first of a few messages. The others wait until it has gone.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "Game/Common/TextRecords.h"
#include "Quessa/Kernel/Name.h"
#include "Veltra/Core/Singleton.h"
#include "Veltra/Overlays/StringOverlay.h"

class CContextHelpOverlay : public CVWorldNodeStringOverlay, public CVSingleton<CContextHelpOverlay> {
public:
    CContextHelpOverlay() { m_bWantsUpdate = true; }
    void Link() override;
    void Update() override;

    struct Message {
        Name m_xId, m_xText;
        std::u16string m_sName = {};  // that the text has a place for
        int m_iPriority = 0;
        float m_fTimeLeft = 0;  // seconds; 0: until it is hidden
        enum State { Waiting, Coming, Shown, Going } m_eState = Waiting;
        bool m_bRemoved = false;  // as soon as it has left the screen
    };
    void Show(Message message);
    void Hide(Name id, bool atOnce = false);
    bool IsEmpty() const { return m_axMessages.empty(); }
    bool Has(Name id) const { return std::ranges::count(m_axMessages, id, &Message::m_xId) > 0; }
    Name GetFront() const;       // none while it is still to come, or goes
    bool IsRead(Name id) const;  // in front, or beside the prompt there
    bool IsFrontPassing() const { return !m_axMessages.empty() && m_axMessages.front().m_fTimeLeft > 0; }

    void ShowHeadline(std::u16string_view words);

private:
    void UpdateStanding();
    void FadeOut(Message& message);
    void UpdateScreen();
    const Message* FindSideHelp(const Message& front) const;
    bool HandOver(Message& from, const Message* to);
    void Write(const Message& message);
    void UpdateHeadline();

    std::vector<Message> m_axMessages;  // by priority
    Name m_xStanding;                   // of the game's progress, as it is shown
    float m_fHeadlineTime = 0;
};

void CNodeSetVisibleRecursive(CVWorldNode* node /*or none*/, bool visible);  // with all below it

// A tip, another one on each loading screen that stays long enough for it to be read.
class CLoadingTipOverlay : public CVWorldNodeStringOverlay {
public:
    CLoadingTipOverlay() { m_bWantsUpdate = true; }
    void SetEnabled(bool enabled) override;
    void Update() override;

private:
    float m_fWait = 0;  // seconds
};
