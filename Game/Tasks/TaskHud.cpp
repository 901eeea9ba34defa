#include "Game/Tasks/TaskHud.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Game/Tasks/Task.h"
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

static int s_iShownTask = CNoTask;  // who has it, or had it last

static CVWorldNodeOverlaySet* FindSet() {
    return dynamic_cast<CVWorldNodeOverlaySet*>(FindNode("Task Overlay Set"));
}

static bool IsShown() {
    const CVWorldNodeOverlaySet* set = FindSet();
    return set && set->Has(CVNodeVisible);
}

bool CTaskHud::IsFor(const CTask& task) {
    return s_iShownTask == task.GetTaskId() && IsShown();
}

void CTaskHud::Show(const CTask& task, std::initializer_list<Part> parts) {
    s_iShownTask = task.GetTaskId();
    for (Part part : {Part::Clock, Part::RaceCount, Part::TaskCount, Part::Target}) ShowPart(part, false);
    for (Part part : parts) ShowPart(part, true);
    CVWorldNodeOverlaySet* set = FindSet();
    if (!set) return;
    set->SetVisible(true);
    set->GetContainer().FadeAlpha(128, {}, 1);
}

void CTaskHud::Hide(const CTask& task, float seconds) {
    if (!IsFor(task)) return;
    FindSet()->GetContainer().FadeAlpha(0, {}, seconds);
    if (seconds == 0) FindSet()->SetVisible(false);
}

void CTaskHud::ShowWhenFree(const CTask& task, std::initializer_list<Part> parts, int count, int total) {
    const bool isFree =
        s_iShownTask == task.GetTaskId() || !CTasks::Find() || !CTasks::Get().IsTaskActive(s_iShownTask);
    if (isFree && !IsShown()) Show(task, parts);
    if (!IsFor(task)) return;
    SetCount(count);
    SetTotal(total);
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
