/*
 * Turns a press on a button before the mirror into calls on the makeup pointer, as the button's
 * settings say. HitTest decides whether the button is met, OnPress whether the press counts, and
 * Act carries it out; derived buttons add to Act or replace it. The pointer can also press buttons
 * itself, and such presses pass by the tutorial. Resolve chooses the pictures by what has been
 * bought, so a later purchase shows only after the next Resolve.
 */
#include "Game/Editors/MakeupButtons.h"

#include <algorithm>
#include <cmath>

#include "Game/Common/Sounds.h"
#include "Game/Editors/MakeupPointer.h"
#include "Game/Editors/Question.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Unlockables.h"
#include "Veltra/Overlays/StringOverlay.h"

// ---- All of them

void CMakeupButton::Resolve() {
    CScreenButton::Resolve();
    const CVWorldNode* node = Get<CECMakeupButton>().m_pxColourSet.Get();
    const auto* palette = node ? node->GetEntityClass<CECMakeupColourSet>() : nullptr;
    const auto* owned = CColourPaletteManager::Find();
    // A button without a palette, or a game without the manager, keeps picture and mark. Otherwise
    // the mark, the first child, fades out in whatever state the palette is.
    if (!palette || !owned) return;
    const CItemState state = owned->GetState(size_t(palette->m_iNumber));
    if (state == CItemState::Unlocked) Look(palette->m_pxForSale);
    if (state == CItemState::Locked) Look(palette->m_pxLocked);
    auto* mark = GetChildren().empty() ? nullptr : dynamic_cast<CVWorldNodeOverlay*>(GetChildren().front().get());
    if (mark) mark->FadeAlpha(0);
}

std::optional<float> CMakeupButton::HitTest(const CCursor& cursor) const {
    const auto* pointer = dynamic_cast<const CMakeupPointer*>(&cursor);
    // While the wheel is shown, this keeps the buttons behind it from being pressed through it.
    if (pointer && pointer->m_xCompacts.IsWheelShown() && !Get<CECMakeupButton>().m_bWorksOnWheel) return std::nullopt;
    std::optional<float> distance = CScreenButton::HitTest(cursor);
    if (!distance || !Get<CECMakeupButton>().m_bDiagonal) return distance;
    // From the slanting line through its lower left corner: of two that overlap, each has the half on its side.
    CScreenPoint place = CGetOverlayPlace(*this), point = cursor.GetHotSpot();
    return std::abs((place.x - point.x - m_fWidth) - (place.y - point.y - m_fHeight));
}

void CMakeupButton::OnPress(CCursor& cursor) {
    auto* pointer = dynamic_cast<CMakeupPointer*>(&cursor);
    if (!pointer || !IsUsable(*pointer)) return;
    // The pointer's own presses must not be held up by the tutorial: CCompacts::ShowCompacts needs
    // them to set the paint.
    if (!pointer->IsPressingItself() && !pointer->m_xTutorial.Allows(Get<CECMakeupButton>())) return;
    Act(*pointer);
}

void CMakeupButton::Ask(CMakeupPointer& pointer, Name question, void (CMakeupPointer::*whenYes)()) const {
    // The answer comes by callback, so it holds a reference and looks the pointer up again; if
    // that fails, nothing happens.
    CAskInEditor(question, [pointer = pointer.GetRef(), whenYes](bool yes) {
        auto* asked = pointer.As<CMakeupPointer>();
        if (yes && asked) (asked->*whenYes)();
    });
}

// Negative numbers and empty references mostly mean "leave it as it is", so one button can change
// several things and spare the rest. The region is the exception: every press that comes here sets
// it.
void CMakeupButton::Act(CMakeupPointer& pointer) {
    const auto& s = Get<CECMakeupButton>();
    pointer.SetRegion(s.m_iRegion);
    if (s.m_iRed >= 0) {
        // Settings give a colour in 32 steps: 31 becomes 248 and 16 becomes 128.
        auto widen = [](int part) { return uint8_t((part & 31) * 8); };
        pointer.SetColour({widen(s.m_iRed), widen(s.m_iGreen), widen(s.m_iBlue), 255});
    }
    if (s.m_bSetsBrush == 1) {
        pointer.SetBrush(s.m_pxBrush.Get());
        pointer.SetWipeBrush(s.m_pxWipeBrush.Get());
    }
    if (s.m_iBreathe >= 0) pointer.SetPose(s.m_iBreathe);
    if (s.m_bSetsWipe == 1) pointer.SetWipeMode(s.m_bWipe);
    if (s.m_bResets == 1) Ask(pointer, "MAKEUP_RESETYN", &CMakeupPointer::Reset);
    if (s.m_bWipesAll == 1) Ask(pointer, "MAKEUP_WIPEALLYN", &CMakeupPointer::WipeAll);
    if (s.m_bFinishes == 1) pointer.Finish();
    if (s.m_bChangesFacePaint == 1) {
        pointer.ToggleFacePaintMode();
        auto* label =
            GetChildren().empty() ? nullptr : dynamic_cast<CVWorldNodeStringOverlay*>(GetChildren().front().get());
        // The mode has been switched above, so the label names the new one.
        if (label) label->SetStringId(pointer.IsFacePaint() ? "FACEPAINT" : "MAKEUP");
    }
    if (s.m_bShowsBrushes == 1) pointer.SetStampPanel(false);
    if (s.m_bShowsStamps == 1) pointer.SetStampPanel(true);
    if (s.m_pxWholeFace && s.m_pxWholeFace->Get()) pointer.ApplyFaceDecal(*s.m_pxWholeFace->Get());
    if (s.m_bSetsOnce == 1) pointer.SetOneShot(s.m_bOnce);
    const CVWorldNode* palette = s.m_pxColourSet.Get();
    if (palette && palette->GetEntityClass<CECMakeupColourSet>())
        pointer.m_xCompacts.AddCompact(*palette->GetEntityClass<CECMakeupColourSet>());
    if (s.m_bShowsWheel) pointer.ShowColourWheel(true);
    if (s.m_bHidesWheel) pointer.ShowColourWheel(false);
    if (s.m_pxLeftButton) pointer.SetShoulderButtons(s.m_pxLeftButton, s.m_pxRightButton);
    if (s.m_iSizeSlider >= 0) {
        // When the pointer presses the button itself, it may be somewhere else; then the size
        // comes from the settings. The base HitTest is asked directly, without the rules for wheel
        // and diagonal.
        bool isBelow = CScreenButton::HitTest(pointer).has_value();
        pointer.SetBrushSizeFromSlider(isBelow ? CGetPointOn(*this, pointer.GetHotSpot()).y : float(s.m_iSizeSlider));
    }
    if (s.m_iMirror >= 0) pointer.Mirror(s.m_iMirror);
    if (s.m_pxOutline) pointer.SetOutline(s.m_pxOutline.Get());
}

// ---- Brushes

static void PutBrushesAway(const ECNodeRef& group) {
    const auto* brushes = group.As<CVWorldNodeGroup>();
    if (!brushes) return;
    for (const ECNodeRef& member : brushes->GetMembers()) {
        if (auto* brush = member.As<CMakeupButtonBrush>()) brush->Choose(false);
    }
}

void CMakeupButtonBrush::Prepare() {
    CMakeupButton::Prepare();
    Choose(false);
}

void CMakeupButtonBrush::Choose(bool choose) {
    const auto& s = Get<CECMakeupButtonBrush>();
    Look(choose ? s.m_pxChosen : s.m_pxNormal);
}

void CMakeupButtonBrush::Act(CMakeupPointer& pointer) {
    CMakeupButton::Act(pointer);
    const auto& s = Get<CECMakeupButtonBrush>();
    // Only a press by the player may count as a step of the tutorial.
    if (!pointer.IsPressingItself()) pointer.m_xTutorial.OnBrush(s.m_iRegion);
    // The group may hold this brush too, so it has to be put away before this one is chosen; the
    // other way round it would lose its mark.
    PutBrushesAway(s.m_pxBrushes);
    Choose(true);
    // A size button is marked as chosen but leaves airbrush and tool picture alone.
    if (s.m_iSizeSlider >= 0) return;
    pointer.SetAirbrush(s.m_bAirbrush);
    if (s.m_pxPointer) pointer.SetToolPicture(s.m_pxPointer.Get(), {s.m_fHotSpotX, s.m_fHotSpotY});
}

// ---- Palettes

void CMakeupButtonColourWheel::Resolve() {
    // The base goes first, so that the look of the palette taken below is the one that remains.
    CMakeupButton::Resolve();
    for (const ECNodeRef& highlight : Get<CECMakeupButtonColourWheel>().m_apxHighlights)
        CShowTree(highlight.Get(), false);
    const CVWorldNode* palette = Get<CECMakeupButtonColourWheel>().m_pxColours.Get();
    if (palette && palette->GetEntityClass<CECMakeupColourSet>())
        TakeColourSet(*palette->GetEntityClass<CECMakeupColourSet>());
}

void CMakeupButtonColourWheel::TakeColourSet(const CECMakeupColourSet& palette) {
    // There is room for four shades, and the copy doesn't check it.
    std::ranges::copy(palette.m_axColours, m_axShades.begin());
    Look(palette.m_pxLook);
}

// Paint has 32 steps in each of its colours.
static uint8_t Narrow(int part) {
    // 255 becomes 31 * 8 = 248, and 128 becomes 15 * 8 = 120, the same steps that the settings
    // use.
    return uint8_t(part * 31 / 255 * 8);
}

// The base Act isn't called, so a palette changes only the colour and leaves region, brush and
// sponge as they are.
void CMakeupButtonColourWheel::Act(CMakeupPointer& pointer) {
    constexpr float Ends[] = {27, 53, 80};  // of the shades, from above
    const bool isBelow = !pointer.IsPressingItself();
    const float depth = isBelow ? CGetPointOn(*this, pointer.GetHotSpot()).y * m_fHeight : 0;
    // The number of ends passed is the index: depth 60 is beyond 27 and 53, which gives the third
    // shade. A press by the pointer itself has depth 0 and takes the first.
    const qColour& shade = m_axShades[size_t(std::ranges::count_if(Ends, [=](float end) { return depth >= end; }))];
    pointer.SetColour({Narrow(shade.r), Narrow(shade.g), Narrow(shade.b), 255});
    if (isBelow) pointer.m_xTutorial.OnColour();
}

// ---- Stamps

void CMakeupButtonDecal::Resolve() {
    CMakeupButton::Resolve();
    const auto& s = Get<CECMakeupButtonDecal>();
    const auto* decals = CFacepaintDecalsManager::Find();
    // Without a manager every stamp counts as bought.
    CItemState state = decals ? decals->GetState(size_t(s.m_iDecal)) : CItemState::Bought;
    m_bOwned = state == CItemState::Bought;
    Look(m_bOwned ? s.m_pxBought : state == CItemState::Unlocked ? s.m_pxUnlocked : s.m_pxLocked);
}

void CMakeupButtonDecal::Act(CMakeupPointer& pointer) {
    CMakeupButton::Act(pointer);
    const auto& s = Get<CECMakeupButtonDecal>();
    // After the base, so that a stamp ends wiping whatever its settings say.
    pointer.SetWipeMode(false);
    PutBrushesAway(s.m_pxBrushes);
    if (s.m_pxPointer) pointer.SetToolPicture(s.m_pxPointer.Get(), {s.m_fHotSpotX, s.m_fHotSpotY});
}

// ---- The sponge

bool CMakeupButtonWipe::IsUsable(const CMakeupPointer& pointer) const {
    return !pointer.IsOneShot();
}

void CMakeupButtonWipe::Update() {
    CMakeupButton::Update();
    const auto* pointer = dynamic_cast<const CMakeupPointer*>(CCursor::Find());
    const auto& s = Get<CECMakeupButtonWipe>();
    // Other buttons can start or end wiping as well, so the picture is set anew at each update
    // rather than at a press.
    Look(pointer && pointer->IsWiping() ? s.m_pxOn : s.m_pxOff);
}
