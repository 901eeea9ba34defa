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

void CTaskHud::ShowPart(Part part, bool on) {
    switch (part) {
        case Part::Clock:
            ShowOverlay("Timer Background Overlay", on);
            ShowOverlay("Timer Time Overlay", on);
            break;
        case Part::RaceCount:
        case Part::TaskCount:
            ShowOverlay(part == Part::RaceCount ? Name("Race Status Background Overlay")
                                                : Name("Task Status Background Overlay"),
                        on);
            ShowOverlay("Task Status Count Overlay", on);
            ShowOverlay("Task Status Total Overlay", on);
            break;
        case Part::Target:
            ShowOverlay("Task Target Background Overlay", on);
            ShowOverlay("Task Target Overlay", on);
            break;
    }
}

void CTaskHud::Show(std::initializer_list<Part> parts) {
    for (Part part : {Part::Clock, Part::RaceCount, Part::TaskCount, Part::Target}) ShowPart(part, false);
    for (Part part : parts) ShowPart(part, true);
    auto* set = dynamic_cast<CVWorldNodeOverlaySet*>(FindNode("Task Overlay Set"));
    if (!set) return;
    set->SetVisible(true);
    set->GetContainer().FadeAlpha(128, {}, 1);
}

void CTaskHud::Hide(float seconds) {
    auto* set = dynamic_cast<CVWorldNodeOverlaySet*>(FindNode("Task Overlay Set"));
    if (!set) return;
    set->GetContainer().FadeAlpha(0, {}, seconds);
    if (seconds == 0) set->SetVisible(false);
}

void CTaskHud::SetTime(int seconds) {
    SetText("Timer Time Overlay", CFormatMinutesSeconds(std::max(seconds, 0)));
}

void CTaskHud::SetCount(int count) {
    SetText("Task Status Count Overlay", qkSprintfWide(u"%d", count));
}

void CTaskHud::SetTotal(int count) {
    SetText("Task Status Total Overlay", qkSprintfWide(u"%d", count));
}

void CTaskHud::SetTarget(Name text) {
    SetText("Task Target Overlay", CFindText(text));
}
