/*
 * Does the work of the buttons in the poster and shirt editor. OnPress hands a press on to Act
 * only for a poster pointer that has a generator, so each Act uses the generator without a check.
 * Layers, background and style are changed there, while the hints, the open tab and the decal in
 * hand belong to the pointer. Tabs and page buttons show and hide groups of buttons, and the
 * buttons at the end turn the image into a poster or a shirt.
 */
#include "Game/Editors/PosterButtons.h"

#include <algorithm>
#include <set>

#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Editors/PosterPointer.h"
#include "Game/Editors/Question.h"
#include "Game/Editors/Shirts.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/ConvertTexture.h"
#include "Game/Tasks/TaskManager.h"
#include "Quessa/Display/Textures/Texels.h"

static CPosterGenerator* FindGenerator(CVMode_World& world) {
    return dynamic_cast<CPosterGenerator*>(world.GetNodesOfClass(CECPosterGenerator::Info).GetFirst());
}

void CPosterButton::OnPress(CCursor& cursor) {
    auto* pointer = dynamic_cast<CPosterPointer*>(&cursor);
    // Other cursors, and a pointer without a generator, press it without effect.
    if (pointer && pointer->GetGenerator()) Act(*pointer);
}

// ---- What is laid onto it

void CPosterButtonAddDecal::Act(CPosterPointer& pointer) {
    pointer.TakeDecal(*this, Get<CECPosterButtonAddDecal>());
}
void CPosterButtonBin::Act(CPosterPointer& pointer) {
    pointer.ThrowAway();
}
void CPosterButtonHand::Act(CPosterPointer& pointer) {
    pointer.TakeHand();
}
void CPosterButtonSetBaseImage::Act(CPosterPointer& pointer) {
    const auto& s = Get<CECPosterButtonSetBaseImage>();
    CPosterLayer* layer = pointer.GetGenerator()->m_xImage.Find(s.m_iLayer);
    if (!layer || !s.m_pxPicture) return;
    *layer = {s.m_pxPicture->Get(), true};
    pointer.m_xHints.SayHint(2);
    pointer.m_xHints.m_bHasImage = true;
    pointer.PutDecalAway();
}

void CPosterButtonChooseColour::Act(CPosterPointer& pointer) {
    const CScreenPoint place = CGetPointOn(*this, pointer.GetHotSpot());
    if (qdTexture* colours = GetTexture() ? GetTexture()->Get() : nullptr) {
        const auto [u, v] = GetPointOnTexture(place.x, place.y);
        // Turns a part from 0 to 1 into a texel: with 64 texels, 0.5 gives 32. At the very edge
        // 1.0 would give 64, one too far, so it is clamped to 63.
        auto find = [](float part, int size) { return std::clamp(int(part * float(size)), 0, size - 1); };
        const qColour colour = qdTexels(*colours).Load(find(u, colours->m_iWidth), find(v, colours->m_iHeight));
        // Only a fully opaque texel is a colour. A press on the translucent rest changes nothing
        // and doesn't count for the lesson, though the hints below are still said.
        if (colour.a == 255) {
            if (Get<CECPosterButtonChooseColour>().m_bForStamps)
                pointer.m_xInk = colour;
            else
                pointer.GetGenerator()->SetBackgroundColour(colour);
            pointer.m_xHints.m_bHasColour = true;
        }
    }
    if (pointer.m_iTab == 0) pointer.m_xHints.SayHint(12);
    if (pointer.m_iTab == 2) pointer.m_xHints.SayHint(10);
}

void CPosterButtonChangeStyle::Act(CPosterPointer& pointer) {
    pointer.GetGenerator()->SetStyle(Get<CECPosterButtonChangeStyle>().m_iStyle);
    pointer.m_xHints.SayHint(9);
}

void CPosterToggleForeground::Act(CPosterPointer& pointer) {
    bool& alone = pointer.GetGenerator()->m_bAlone;
    alone = !alone;
}

void CPosterEditLayer::Update() {
    CPosterButton::Update();
    CPosterGenerator* generator = FindGenerator(GetWorld());
    if (!generator) return;
    CPosterLayer& layer = generator->m_xImage.m_axLayers[CPosterImage::PrintedLayer];
    CVTextureResource* paper = Get<CECPosterEditLayer>().m_pxPicture.Get();
    // Checked in each frame, but the paper is cleared only once: as soon as the layer has its
    // picture, this returns. Clearing again would wipe out what was printed since.
    if (layer.m_pxPicture || !paper || !paper->Get()) return;
    qdTexels texels(*paper->Get());  // those of an earlier visit may still be there
    for (int i = 0; i < texels.Width() * texels.Height(); ++i) {
        texels.Store(i % texels.Width(), i / texels.Width(), {0, 0, 0, 0});
    }
    layer = {paper->Get(), true};
}

// ---- Tabs

void CPosterButtonTab::Resolve() {
    CPosterButton::Resolve();
    // Open and not Act, as there is no pointer yet: no hint is said and m_iTab isn't touched.
    if (Get<CECPosterButtonTab>().m_bIsFirst) Open();
}

// With all that are linked, which may end where they began. All layers are seen again.
void CPosterButtonTab::Open() {
    if (CPosterGenerator* generator = FindGenerator(GetWorld())) generator->m_bAlone = false;
    std::set<const CPosterButtonTab*> opened;
    // insert fails at a tab that was already opened, which ends a circle of links. Within a tab,
    // hiding comes before showing, so a group named in both ends up shown; over the whole chain
    // the later tab decides.
    for (auto* tab = this; tab && opened.insert(tab).second;) {
        const auto& s = tab->Get<CECPosterButtonTab>();
        for (const ECNodeRef& hidden : s.m_apxHidden) CButtonManager::ForEachButton(hidden.Get(), false);
        CButtonManager::ForEachButton(s.m_pxShown.Get(), true);
        tab = s.m_pxLinkedTab.As<CPosterButtonTab>();
    }
}

void CPosterButtonTab::Act(CPosterPointer& pointer) {
    const int tab = Get<CECPosterButtonTab>().m_iKind;
    // Found by the tab's kind. 0 stands for no hint, so kind 1 opens silently, while kind 0 says
    // 11 and kind 3 says 3.
    constexpr int Hints[] = {11, 0, 1, 3};
    if (tab >= 0 && tab < int(std::size(Hints)) && Hints[tab]) pointer.m_xHints.SayHint(Hints[tab]);
    pointer.m_iTab = tab;
    Open();
    pointer.PutDecalAway();
}

void CPosterButtonTabScroll::Act(CPosterPointer& pointer) {
    pointer.GetGenerator()->m_bAlone = false;
    if (pointer.m_iTab == 1) pointer.m_xHints.SayHint(13);
    if (pointer.m_iTab == 3) pointer.m_xHints.SayHint(14);
    const auto& s = Get<CECPosterButtonTabScroll>();
    constexpr size_t Count = std::extent_v<decltype(CECPosterButtonTabScroll::m_apxPages)>;
    auto isShown = [](const ECNodeRef& page) { return page && page->Has(CVNodeVisible); };
    // If no page is shown, find_if ends at Count, which the remainder turns into 0, so the search
    // below starts from the first page.
    auto shown = size_t(std::ranges::find_if(s.m_apxPages, isShown) - s.m_apxPages) % Count;
    size_t next = shown;
    // Adding Count - 1 goes one back without falling below zero: with 4 pages, 0 leads to 3. Empty
    // entries are passed over, and coming back to the start ends the loop, so a single page simply
    // stays.
    do next = (next + (s.m_bForward ? 1 : Count - 1)) % Count;
    while (next != shown && !s.m_apxPages[next]);
    for (size_t page = 0; page < Count; ++page) CButtonManager::ForEachButton(s.m_apxPages[page].Get(), page == next);
    if (!pointer.IsDragging()) pointer.PutDecalAway();
}

// ---- Ends of it

// All tasks hear of it, also when the first one keeps it for itself.
static bool MayBecomePoster() {
    const auto* tasks = CTaskManager::Find();
    bool may = true;
    if (!tasks) return may;
    for (CTask* task : tasks->GetActiveTasks()) may &= task->OnImageBurned();
    return may;
}

static void Keep(const qdTexture& picture) {
    // The tasks are asked first, so they hear of the image even when there are no CPictures to
    // keep it.
    if (MayBecomePoster() && CPictures::Find()) CPictures::Get().SetPoster(picture);
}

void CPosterButtonBurnImage::Act(CPosterPointer& pointer) {
    constexpr int Size = 128;
    constexpr qColour Paper{255, 255, 255, 255};
    const auto& s = Get<CECPosterButtonBurnImage>();
    CPosterGenerator& generator = *pointer.GetGenerator();
    auto picture = qdCreateTexture(Size, Size, qdTextureFormat::RGBA8);
    generator.m_xImage.Compose(*picture, Paper);
    // With a target the image is only copied there and the editor stays open. Without one it
    // becomes a poster or a shirt, and the pointer leaves.
    if (s.m_pxTarget && s.m_pxTarget->Get()) {
        CConvertTexture(*s.m_pxTarget->Get(), *picture);
        return;
    }
    if (s.m_bToPoster) {
        Keep(*picture);
    } else {
        CMakeShirt(generator, 0);
        CWearShirt(0, generator.GetStyle());
    }
    pointer.Leave();
}

// The lesson wants one of each kind that this world has.
static bool HasUsedAll(const CPosterHints& hints, CVMode_World& world) {
    const std::pair<const ECInfo&, bool> kinds[] = {{CECPosterButtonSetBaseImage::Info, hints.m_bHasImage},
                                                    {CECPosterButtonChooseColour::Info, hints.m_bHasColour},
                                                    {CECPosterButtonAddDecal::Info, hints.m_bHasDecal}};
    // A kind is done if it was used or if the world has no button for it. Without decal buttons,
    // an image and a colour are enough.
    return std::ranges::all_of(
        kinds, [&](const auto& kind) { return kind.second || !world.GetNodesOfClass(kind.first).GetFirst(); });
}

void CPosterButtonTShirtFinished::Act(CPosterPointer& pointer) {
    CPosterHints& hints = pointer.m_xHints;
    // As long as something is missing, only this hint is said and the buttons for editing stay.
    if (hints.IsTeaching() && !HasUsedAll(hints, GetWorld())) return hints.SayHint(7);
    hints.SayHint(8);
    const auto& s = Get<CECPosterButtonTShirtFinished>();
    CButtonManager::ForEachButton(s.m_pxFinishedButtons.Get(), true);
    CButtonManager::ForEachButton(s.m_pxEditButtons.Get(), false);
    pointer.ThrowAway();
    pointer.PutDecalAway();
}

void CPosterButtonExitWithoutSaving::Act(CPosterPointer& pointer) {
    constexpr int NotYet = 437;
    if (pointer.m_xHints.IsTeaching()) {
        CPlayVoiceLine(NotYet, {.m_iPriority = CSpeechOptions::Task});
        return;
    }
    // The answer comes later, so the question holds a reference to the pointer and looks it up
    // again instead of trusting the one passed in here.
    CAskInEditor("TSHIRTINTERFACE_EXITWITHOUTSAVING", [asking = pointer.GetRef()](bool yes) {
        auto* leaving = asking.As<CPosterPointer>();
        if (yes && leaving) leaving->Leave();
    });
}

// ---- Shirts

void CPosterButtonTShirt::Activate() {
    CPosterButton::Activate();
    // Kept before Look changes the texture, since SetStylePreview is given the button's own
    // picture each time.
    m_pxOwnPicture = GetTexture();
}

void CPosterButtonTShirt::OnWorldLoaded() {
    CPosterButton::OnWorldLoaded();
    Look();
}

void CPosterButtonTShirt::SetHitEnabled(bool enabled) {
    CPosterButton::SetHitEnabled(enabled);
    Look();
}

// The shirt that hangs there already, in its cut and colour. Its print goes into a picture that lies on it.
void CPosterButtonTShirt::Look() {
    const auto& s = Get<CECPosterButtonTShirt>();
    const CPictures::Shirt* shirt = CFindShirt(CGirl(s.m_iGirl));
    const CPosterGenerator* generator = FindGenerator(GetWorld());
    if (!generator) return;
    // A girl without a shirt gets a grey button. This return also guards what follows, which reads
    // from the shirt.
    if (!shirt) return FadeRGB(128, 128, 128);
    generator->SetStylePreview(*this, shirt->m_iStyle, m_pxOwnPicture);
    CTint(*this, shirt->m_xColour);
    if (s.m_pxPicture && s.m_pxPicture->Get()) CConvertTexture(*s.m_pxPicture->Get(), *shirt->m_pxPicture);
}

void CPosterButtonTShirt::Act(CPosterPointer& pointer) {
    // With no shirt there, nothing can be lost, so it is made without asking.
    if (!CFindShirt(CGirl(Get<CECPosterButtonTShirt>().m_iGirl))) return Make(pointer);
    CAskInEditor("TSHIRTINTERFACE_OVERWRITE", [self = GetRef(), asking = pointer.GetRef()](bool yes) {
        auto* button = self.As<CPosterButtonTShirt>();
        auto* asked = asking.As<CPosterPointer>();
        if (yes && button && asked) button->Make(*asked);
    });
}

void CPosterButtonTShirt::Make(CPosterPointer& pointer) {
    const int slot = Get<CECPosterButtonTShirt>().m_iGirl, style = pointer.GetGenerator()->GetStyle();
    // If no shirt was made, the button keeps its look, no task is told and no further question is
    // asked.
    if (!CMakeShirt(*pointer.GetGenerator(), slot)) return;
    Look();
    if (const auto* tasks = CTaskManager::Find()) {
        for (CTask* task : tasks->GetActiveTasks()) task->OnTShirtMade(slot);
    }
    // Only with a pause menu is she asked whether to wear it, and then the pointer leaves whatever
    // the answer is. Otherwise the editor stays open for the next shirt.
    if (!CGameMode_PauseMenu::Find()) return;
    // The question before this one is still open.
    GetWorld().RunAfterUpdates([asking = pointer.GetRef(), slot, style] {
        CAskInEditor("SHOPINTERFACE_WEARTHISITEM", [=](bool yes) {
            if (yes) CWearShirt(slot, style);
            if (auto* leaving = asking.As<CPosterPointer>()) leaving->Leave();
        });
    });
}
