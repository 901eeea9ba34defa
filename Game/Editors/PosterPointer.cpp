/*
 * Carries one layer at a time over the canvas and writes it into the generator's picture as it
 * moves. Update turns the pointer's place into a place on the canvas, and MoveOver then picks up,
 * moves, prints or lays down, depending on the tool and the button. TakeDecal, TakeHand and
 * ThrowAway change what is carried. m_xCarried is a copy and m_iLayer its place in the picture:
 * clearing the copy alone leaves the layer lying there, while emptying the place removes it.
 */
#include "Game/Editors/PosterPointer.h"

#include <algorithm>

#include "Game/Common/Speech.h"
#include "Game/Hub/EditorMode.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Players.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/Controller.h"

void CPosterPointer::Resolve() {
    CCursor::Resolve();
    m_xHints.Begin(*this);
    // Only the look changes; m_eTool stays as it is.
    ShowHand(Tool::Placing);
}

void CPosterPointer::Unresolve() {
    m_xHints.End();
    CCursor::Unresolve();
}

void CPosterPointer::Update() {
    // ShowCarried and MoveOver use the generator unchecked, so neither may be reached without one.
    if (!GetGenerator()) return GetWorld().QueueExit();
    if (m_bLeaves) {
        // Skips CCursor::Update, and with it the hints and all carrying. During the tutorial the
        // world stays until the last line has been spoken.
        CVWorldNodeTextureOverlay::Update();
        if (m_xHints.IsTeaching()) {
            if (CIsSpeaking()) return;
            CFlushSpeechQueue();
        }
        if (auto* editor = dynamic_cast<CGameMode_Editor*>(&GetWorld())) editor->ReturnToHub();
        return;
    }
    CCursor::Update();
    m_xHints.Update();
    const auto* canvas = GetSettings().m_pxCanvas.As<CVWorldNodeOverlay>();
    if (!canvas) return;
    const CScreenPoint at = CGetPointOn(*canvas, CGetOverlayPlace(*this));
    const bool isOver = canvas->Has(CVNodeVisible) && at.x >= 0 && at.x <= 1 && at.y >= 0 && at.y <= 1;
    // A layer that was picked up is not hidden beside the canvas: it stays in the picture where
    // the pointer last had it.
    const bool isBeside = IsCarrying() && !isOver;
    // Beside the picture a new decal is not in it yet.
    GetGenerator()->m_xImage.m_iHidden = isBeside && m_eTool == Tool::Placing ? m_iLayer : -1;
    ShowCarried(isBeside);
    // Layers count from the middle, so 0.75 on the canvas becomes 0.25.
    if (isOver) MoveOver({at.x - 0.5f, at.y - 0.5f});
}

void CPosterPointer::ShowCarried(bool show) {
    auto* overlay = GetSettings().m_pxCarried.As<CVWorldNodeTextureOverlay>();
    if (!overlay) return;
    overlay->SetVisible(show);
    if (!show) return;
    overlay->SetTexture(nullptr);
    overlay->SetPlatformTexture(m_xCarried.m_pxPicture);
    const CScreenPoint place = CGetOverlayPlace(*this);
    overlay->FadePosition(place.x + 16, place.y - 16);
    // A stamp is shown in the colour it will leave: its ink, or the ground if it erases.
    const qColour ink = !m_bPrints  ? qColour{255, 255, 255, 255}
                        : m_bErases ? GetGenerator()->GetBackgroundColour()
                                    : m_xInk;
    CTint(*overlay, ink);
}

// ---- On the picture

void CPosterPointer::MoveOver(const CScreenPoint& place) {
    if (!IsCarrying()) {
        // Returning after PickUp keeps the same press from laying the layer down again at once.
        if (m_eTool == Tool::Hand && IsPressed()) PickUp(place);
        return;
    }
    CPosterGenerator& generator = *GetGenerator();
    m_xCarried.m_fX = place.x;
    m_xCarried.m_fY = place.y;
    // Must come before PrintLayer, which takes the form and its place from this entry.
    generator.m_xImage.m_axLayers[size_t(m_iLayer)] = m_xCarried;
    if (m_bPrints) {
        // A stamp prints in every update while the button is held and stays in the hand; other
        // layers are laid down by a single press.
        if (!IsHeld()) return;
        generator.m_xImage.PrintLayer(m_iLayer, m_bErases ? nullptr : &m_xInk);
        ++generator.m_iPrints;
    } else if (IsPressed()) {
        LayDown();
    }
}

void CPosterPointer::LayDown() {
    const bool isNew = m_eTool == Tool::Placing;
    m_bHasPlaced = true;
    // The layer stays in the picture, as MoveOver has just written it. The hand must be empty
    // before the button is pressed again: otherwise Take would choose the same layer and
    // PutDecalAway would wipe what was just laid down.
    m_xCarried = {};
    auto* button = m_xDecalButton.As<CScreenButton>();
    if (isNew && button) return button->OnPress(*this);  // another one of its kind
    SetToolState(Tool::Hand);
}

// The next one after the current layer: who presses again and again gets all that lie there.
int CPosterPointer::FindBelow(const CScreenPoint& place) const {
    constexpr int Count = CPosterImage::LayerCount;
    // From layer 5 it tries 6 to 31, then 0 to 5. The current one comes last, so a layer that lies
    // alone can be taken again.
    for (int i = 1; i <= Count; ++i) {
        const int layer = (m_iLayer + i) % Count;
        const CPosterLayer& found = GetGenerator()->m_xImage.m_axLayers[size_t(layer)];
        if (found.m_pxPicture && !found.m_bWhole && found.Covers(place.x, place.y)) return layer;
    }
    return -1;
}

void CPosterPointer::PickUp(const CScreenPoint& place) {
    const int layer = FindBelow(place);
    if (layer < 0) return;
    SetPrintMode(false);
    m_xDecalButton = {};
    SetTool(layer, GetGenerator()->m_xImage.m_axLayers[size_t(layer)]);
    SetToolState(Tool::Dragging);
}

// ---- What it carries

void CPosterPointer::SetToolState(Tool tool) {
    m_eTool = tool;
    ShowHand(tool);
}

void CPosterPointer::ShowHand(Tool tool) {
    const CECPosterPointer& s = GetSettings();
    // In the order of Tool, whose value is the index.
    const ECTextureRef* const looks[] = {&s.m_pxPlain, &s.m_pxGrab, &s.m_pxDecal, &s.m_pxNoRoom};
    const ECTextureRef& look = *looks[size_t(tool)];
    if (look) SetTexture(look.Get(), {tool == Tool::Placing ? 1 : 0.5f, 0.5f});
}

void CPosterPointer::SetTool(int layer, const CPosterLayer& what) {
    m_iLayer = layer;
    m_xCarried = what;
    // While m_bAlone is set, the preview shows this layer without the other decals.
    GetGenerator()->m_iSelected = layer;
}

void CPosterPointer::TakeDecal(CScreenButton& button, const CECPosterButtonAddDecal& decal) {
    m_xHints.SayHint(15);
    Take(button, decal);
    m_xHints.m_bHasDecal |= IsCarrying();
}

// A new decal gives way to the next one, which takes its layer if it may lie there.
int CPosterPointer::FindLayerFor(const CECPosterButtonAddDecal& decal) const {
    const int first = std::max<int>(decal.m_iFirstLayer, 0);
    const int last = std::min<int>(decal.m_iLastLayer, CPosterImage::LayerCount - 1);
    // A new decal on layer 4 keeps it for the next one if that may use 2 to 6, even if 3 is free.
    if (IsCarrying() && m_eTool == Tool::Placing && m_iLayer >= first && m_iLayer <= last) return m_iLayer;
    for (int i = first; i <= last; ++i) {
        if (!GetGenerator()->m_xImage.m_axLayers[size_t(i)].m_pxPicture) return i;
    }
    return -1;
}

void CPosterPointer::Take(CScreenButton& button, const CECPosterButtonAddDecal& decal) {
    if (!decal.m_pxPicture || !decal.m_pxPicture->Get()) return;
    // Asked before PutDecalAway, which empties the layer of a new decal and ends Tool::Placing, so
    // that its layer could no longer be recognised.
    const int layer = FindLayerFor(decal);
    PutDecalAway();
    // PutDecalAway keeps a layer that was picked up. Letting go of it here leaves it in the
    // picture where it was last.
    m_xCarried = {};
    if (layer < 0) return SetToolState(Tool::NoRoom);
    constexpr float Largest = 4;
    const float width = std::clamp(decal.m_fWidth, 0.0f, Largest), height = std::clamp(decal.m_fHeight, 0.0f, Largest);
    SetTool(layer, {decal.m_pxPicture->Get(), false, 0, 0, width, height});
    SetToolState(Tool::Placing);
    m_xDecalButton = button.GetRef();
    SetPrintMode(decal.m_bStamps);
    if (!decal.m_bStamps) return;
    qkPrintf("setting wipe\n");
    SetEraseMode(decal.m_bErases);
}

void CPosterPointer::ThrowAway() {
    if (!IsCarrying()) return;
    // Read first, because PutDecalAway sets the tool back to Hand.
    const bool isNew = m_eTool == Tool::Placing;
    // Also removes a layer that was picked up, which PutDecalAway alone would leave in the
    // picture.
    GetGenerator()->m_xImage.m_axLayers[size_t(m_iLayer)] = {};
    m_xCarried = {};
    PutDecalAway();
    if (isNew) SetToolState(Tool::NoRoom);
}

void CPosterPointer::PutDecalAway() {
    if (m_eTool == Tool::Placing && IsCarrying()) {
        GetGenerator()->m_xImage.m_axLayers[size_t(m_iLayer)] = {};
        m_xCarried = {};
    }
    m_xDecalButton = {};
    SetToolState(Tool::Hand);
}

void CPosterPointer::TakeHand() {
    PutDecalAway();
    m_xCarried = {};
    SetPrintMode(false);
    // Hint 5 is among those that must be said before the reminder's clock runs, so that waits
    // until a decal has been laid down.
    m_xHints.SayHint(m_bHasPlaced ? 5 : 4);
}
