/*
 * Shows and hides the overlay nodes of the city: counters, task name and the help for a photo. The
 * nodes are looked up by name on each use, and one that isn't there is passed over. Calls from
 * outside only start a fade or set a flag; Update, once per frame, counts the time down and
 * switches nodes off when their fade is done.
 */
#include "Game/Hub/HeadUpDisplay.h"

#include <utility>

#include "Game/Common/Help.h"
#include "Game/Common/Scenes.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Overlays/OverlaySet.h"
#include "Veltra/Overlays/StringOverlay.h"

constexpr float FadeTime = 0.5f;

void CHeadUpDisplay::Begin() {
    ShowHud(false, 0);
    if (CVWorldNode* task = m_xWorld.FindNode("Task Status Overlay Set")) task->SetVisible(false);
}

// ---- Money and tokens

CVWorldNodeOverlaySet* CHeadUpDisplay::GetCounters() const {
    return dynamic_cast<CVWorldNodeOverlaySet*>(m_xWorld.FindNode("InGame Overlay Set"));
}

void CHeadUpDisplay::ShowHud(bool on, float seconds) {
    // A lock stops only the showing; hiding still works while the counters are locked.
    if (on && CLock::IsLocked(CLocked::Counters)) return;
    m_bHides = !on;
    CVWorldNodeOverlaySet* counters = GetCounters();
    if (!counters) return;
    counters->GetContainer().FadeAlpha(on ? 128.0f : 0, {}, seconds);
    // A slow fade out leaves the node visible here, or it would vanish at once; Update switches it
    // off when its alpha has reached 0.
    if (on || seconds == 0) counters->SetVisible(on);
}

void CHeadUpDisplay::SetNumber(std::string_view node, int number) const {
    if (auto* text = dynamic_cast<CVWorldNodeStringOverlay*>(m_xWorld.FindNode(node))) text->SetInteger(number);
}

void CHeadUpDisplay::RefreshCounters() {
    if (const CProgress* progress = CProgress::Find()) {
        SetNumber("Token Count Overlay", progress->GetTokens());
        SetNumber("Sparklez Count Overlay", progress->GetMoney());
    }
    ShowHudBriefly();
}

void CHeadUpDisplay::ShowHudBriefly() {
    constexpr float Seconds = 5;
    ShowHud(true, FadeTime);
    m_fTimeLeft = Seconds;
}

void CHeadUpDisplay::ShowTokens(bool on) {
    if (CVWorldNode* tokens = m_xWorld.FindNode("Token Background Overlay")) tokens->SetVisible(on);
}

void CHeadUpDisplay::Update() {
    if (m_fTimeLeft > 0) {
        m_fTimeLeft = CIsCutsceneRunning() ? 0 : m_fTimeLeft - g_fFrameTime;
        // Runs once per countdown: with 0.02 s left and a frame of 0.03 s the rest is -0.01, and
        // the next frame skips this block.
        if (m_fTimeLeft <= 0) ShowHud(false, FadeTime);
    }
    CVWorldNodeOverlaySet* counters = GetCounters();
    // A fade in begins at alpha 0 too, so m_bHides must be asked as well.
    if (m_bHides && counters && counters->GetContainer().m_axChannels[CVOverlayAlpha].Get() == 0)
        counters->SetVisible(false);
    if (CVWorldNode* task = m_xWorld.FindNode("Task Status Overlay Set"))
        task->SetVisible(m_bHasTaskName && !CLock::IsLocked(CLocked::TaskName));
}

// ---- The task

void CHeadUpDisplay::SetTaskName(std::u16string_view name) {
    m_bHasTaskName = !name.empty();
    auto* text = dynamic_cast<CVWorldNodeStringOverlay*>(m_xWorld.FindNode("Current Task Name"));
    // An empty name leaves the old text in place; Update hides the whole set by the flag.
    if (text && m_bHasTaskName) text->SetText(name);
}

// ---- The photo camera

void CHeadUpDisplay::HideTakePhotoPrompt() {
    // The name is emptied as it is handed over, so a second call takes no help away.
    if (m_xPhotoPrompt) CShowContextHelp(std::exchange(m_xPhotoPrompt, {}), false);
    m_xIconLock.Release();
}

void CHeadUpDisplay::ShowTakePhotoPrompt(bool withExit) {
    HideTakePhotoPrompt();
    m_xIconLock = CLock(CLocked::Icons);
    m_xPhotoPrompt = withExit ? Name("TAKEPHOTO_INCLUDING_EXIT") : Name("TAKEPHOTO");
    CShowContextHelp(m_xPhotoPrompt, true, CPhotoHelp);
    CShowLocationLabel({});
    ShowHud(false, 0);
}
