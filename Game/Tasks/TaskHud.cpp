#include "Game/Tasks/TaskHud.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Overlays/OverlaySet.h"
#include "Veltra/Overlays/TextureOverlay.h"
#include "Veltra/Resources/ResourceManager.h"

std::u16string CWriteTime(int seconds) {
    return qkSprintfWide(u"%d:%02d", seconds / 60, seconds % 60);
}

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

static void SetPicture(Name node, Name picture) {
    auto* overlay = dynamic_cast<CVWorldNodeTextureOverlay*>(FindNode(node));
    if (!overlay) return;
    auto texture = MakeRef<CVTextureResource>(CVAnyPackage, picture);
    overlay->SetTexture(CVResourceManager::Get().Request(texture, &CHub::Get().GetWorld(), true));
}

void CTaskHud::ShowPart(Part part, bool on) {
    switch (part) {
        case Part::Clock:
            ShowOverlay("Timer Background Overlay", on);
            ShowOverlay("Timer Time Overlay", on);
            break;
        case Part::Stop:
            ShowOverlay("Stop Overlay", on);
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

static const CTaskHud* s_pxShownBy = nullptr;

CTaskHud::~CTaskHud() {
    if (s_pxShownBy == this) s_pxShownBy = nullptr;
}

void CTaskHud::Show(std::initializer_list<Part> parts) {
    for (Part part : {Part::Clock, Part::Stop, Part::RaceCount, Part::TaskCount, Part::Target}) ShowPart(part, false);
    for (Part part : parts) ShowPart(part, true);
    SetPicture("Status Picture", m_xCounted);
    auto* set = dynamic_cast<CVWorldNodeOverlaySet*>(FindNode("Task Overlay Set"));
    s_pxShownBy = this;
    if (!set) return;
    set->SetVisible(true);
    set->GetContainer().FadeAlpha(128, {}, 1);
}

void CTaskHud::Hide(float seconds) {
    if (s_pxShownBy != this) return;
    s_pxShownBy = nullptr;
    auto* set = dynamic_cast<CVWorldNodeOverlaySet*>(FindNode("Task Overlay Set"));
    if (!set) return;
    set->GetContainer().FadeAlpha(0, {}, seconds);
    if (seconds == 0) set->SetVisible(false);
}

void CTaskHud::SetTime(int seconds) {
    SetText("Timer Time Overlay", CWriteTime(std::max(seconds, 0)));
}

void CTaskHud::SetCount(int count) {
    SetText("Task Status Count Overlay", qkSprintfWide(u"%d", count));
}

void CTaskHud::SetTotal(int count) {
    SetText("Task Status Total Overlay", qkSprintfWide(u"%d", count));
}

void CTaskHud::SetTarget(Name text, Name picture) {
    SetText("Task Target Overlay", CFindText(text));
    SetPicture("Target Picture", picture);
}
