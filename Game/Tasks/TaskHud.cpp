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

static void ShowOverlay(Name node, bool on) {
    CShowTree(FindNode(node), on);
    if (auto* overlay = dynamic_cast<CVWorldNodeOverlay*>(FindNode(node))) overlay->FadeAlpha(128);
}

static void ShowOverlays(CTaskHud::Part part, bool on) {
    switch (part) {
        case CTaskHud::Part::Clock:
            ShowOverlay("Timer Background Overlay", on);
            ShowOverlay("Timer Time Overlay", on);
            break;
        case CTaskHud::Part::RaceCount:
        case CTaskHud::Part::TaskCount:
            ShowOverlay(part == CTaskHud::Part::RaceCount ? Name("Race Status Background Overlay")
                                                          : Name("Task Status Background Overlay"),
                        on);
            ShowOverlay("Task Status Count Overlay", on);
            ShowOverlay("Task Status Total Overlay", on);
            break;
        case CTaskHud::Part::Target:
            ShowOverlay("Task Target Background Overlay", on);
            ShowOverlay("Task Target Overlay", on);
            break;
    }
}

static void HideParts() {
    for (CTaskHud::Part part :
         {CTaskHud::Part::Clock, CTaskHud::Part::RaceCount, CTaskHud::Part::TaskCount, CTaskHud::Part::Target})
        ShowOverlays(part, false);
}

static void ShowSet(bool on, float seconds) {
    auto* set = dynamic_cast<CVWorldNodeOverlaySet*>(FindNode("Task Overlay Set"));
    if (!set) return;
    set->SetVisible(on || seconds > 0);
    set->GetContainer().FadeAlpha(on ? 128 : 0, {}, seconds);
}

void CTaskHud::Show(std::vector<Part> parts) {
    m_aeParts = std::move(parts);
    std::erase(s_apxShown, this);
    s_apxShown.push_back(this);
    Appear();
}

void CTaskHud::Appear() const {
    HideParts();
    for (Part part : m_aeParts) ShowOverlays(part, true);
    Write();
    ShowSet(true, 1);
}

void CTaskHud::Hide(float seconds) {
    std::erase(s_apxShown, this);
    if (!s_apxShown.empty()) return s_apxShown.back()->Appear();
    if (seconds == 0) HideParts();
    ShowSet(false, seconds);
}

void CTaskHud::ShowPart(Part part, bool on) const {
    if (IsSeen()) ShowOverlays(part, on);
}

void CTaskHud::Write() const {
    if (!IsSeen()) return;
    SetText("Timer Time Overlay", CFormatMinutesSeconds(std::max(m_iTime, 0)));
    SetText("Task Status Count Overlay", qkSprintfWide(u"%d", m_iCount));
    SetText("Task Status Total Overlay", qkSprintfWide(u"%d", m_iTotal));
    SetText("Task Target Overlay", CFindText(m_xTarget));
}
