/*
 * Shows a task's timer, counts and target on named overlays that all of these displays share. The
 * list s_apxShown works as a stack: Show puts a display on top, and Hide brings the topmost
 * remaining one back with its own parts and values. Values are written only while a display is
 * seen, so Appear writes them anew.
 */
#include "Game/Tasks/TaskHud.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Overlays/OverlaySet.h"

static CVWorldNode* FindNode(Name name) {
    return CHub::Find() ? CHub::Get().GetWorld().FindNode(name) : nullptr;
}

static void SetText(Name node, std::u16string_view text) {
    if (auto* overlay = dynamic_cast<CVWorldNodeStringOverlay*>(FindNode(node))) overlay->SetText(text);
}

// In the order of CTaskHud::Part. Both counts write the same two numbers.
static const std::vector<Name> PartOverlays[] = {
    {"Timer Background Overlay", "Timer Time Overlay"},
    {"Race Status Background Overlay", "Task Status Count Overlay", "Task Status Total Overlay"},
    {"Task Status Background Overlay", "Task Status Count Overlay", "Task Status Total Overlay"},
    {"Task Target Background Overlay", "Task Target Overlay"}};

static void ShowOverlays(const std::vector<Name>& names, bool on) {
    for (Name name : names) {
        CVWorldNode* node = FindNode(name);
        CShowTree(node, on);
        if (auto* overlay = dynamic_cast<CVWorldNodeOverlay*>(node)) overlay->FadeAlpha(128);
    }
}

static void HideParts() {
    for (const std::vector<Name>& overlays : PartOverlays) ShowOverlays(overlays, false);
}

static void ShowSet(bool on, float seconds) {
    auto* set = dynamic_cast<CVWorldNodeOverlaySet*>(FindNode("Task Overlay Set"));
    if (!set) return;
    // A fade-out needs a visible set: off with 1 second leaves it visible while it fades, off with
    // 0 hides it at once.
    set->SetVisible(on || seconds > 0);
    set->GetContainer().FadeAlpha(on ? 128 : 0, {}, seconds);
}

void CTaskHud::Show(std::vector<Part> parts) {
    m_aeParts = std::move(parts);
    // Removed first, so that showing it again moves it to the top without a second entry.
    std::erase(s_apxShown, this);
    s_apxShown.push_back(this);
    Appear();
}

void CTaskHud::Appear() const {
    // Hiding has to come first: the race and task counts share their number overlays, which would
    // otherwise vanish again.
    HideParts();
    for (Part part : m_aeParts) ShowOverlays(PartOverlays[size_t(part)], true);
    Write();
    ShowSet(true, 1);
}

void CTaskHud::Hide(float seconds) {
    std::erase(s_apxShown, this);
    if (!s_apxShown.empty()) return s_apxShown.back()->Appear();
    // With a fade the parts stay, so that there is something to fade. The next Appear clears them.
    if (seconds == 0) HideParts();
    ShowSet(false, seconds);
}

void CTaskHud::ShowPart(Part part, bool on) const {
    // m_aeParts stays as it was, so Appear goes back to the parts given to Show.
    if (IsSeen()) ShowOverlays(PartOverlays[size_t(part)], on);
}

void CTaskHud::Write() const {
    if (!IsSeen()) return;
    SetText("Timer Time Overlay", CFormatMinutesSeconds(std::max(m_iTime, 0)));
    SetText("Task Status Count Overlay", qkSprintfWide(u"%d", m_iCount));
    SetText("Task Status Total Overlay", qkSprintfWide(u"%d", m_iTotal));
    SetText("Task Target Overlay", CFindText(m_xTarget));
}
