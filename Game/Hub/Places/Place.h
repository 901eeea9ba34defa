// The base of all places in the city where the girl can do something. An icon floats above each, and a prompt appears
// while the girl is there.
#pragma once

#include <optional>

#include "Game/Common/Prompt.h"
#include "Game/Save/StateStore.h"
#include "Game/World/MarkerIcon.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CHubPlayer;

class CPlace : public CVWorldNodeRefPoint {
public:
    CPlace();
    void Unresolve() override;
    void SetEnabled(bool enabled) override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

protected:
    // That floats above it; null while there is none.
    virtual const CWorldIconParams* GetIcon() const = 0;

    // ---- Where the played girl is

    static bool IsInside(const ECNodeRef& trigger);
    bool IsWithin(float radius) const;  // of this place, in all directions
    template <class Settings>           // that have the range of a spawn
    bool IsInRange(const Settings& settings) const {
        return settings.m_bRoundRange ? IsWithin(settings.m_fRadius) : IsInside(settings.m_pxTriggerNode);
    }

    CPrompt m_xPrompt;
    CStateStore::Kept m_pxKept;  // as long as it stands in its world
};

// A place that scripts open and close. A task may hold it open or closed meanwhile, whatever they do.
class CSwitchedPlace : public CPlace {
public:
    void SetActive(bool open);
    void SetActiveOverride(std::optional<bool> open);  // nothing: scripts decide again
    bool IsOpen() const { return m_xHeld.value_or(m_bOpen); }

protected:
    // Call one of these in Resolve.
    void KeepState(bool openAtFirst);
    void KeepOpen(bool openAtFirst, uint32_t version = 1);  // for all seasons, without what a task does
    virtual void OnClosed() { m_xPrompt.Withdraw(); }

private:
    void ApplyActive(bool open, std::optional<bool> held);

    bool m_bOpen = true;
    std::optional<bool> m_xHeld;
};
