#include "Game/Editors/PosterPointer.h"

#include <algorithm>
#include <cmath>

#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Hub/EditorMode.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Players.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Core/FrameTime.h"

void CPosterPointer::Join() {
    CCursor::Join();
    SetInk({37, 184, 176, 255});  // which is seen on white paper
    m_xHints.Begin(*this);
    SetTool(Tool::Hand);
}

void CPosterPointer::Leave() {
    m_xHints.End();
    CCursor::Leave();
}

// Until what she made has been looked at.
void CPosterPointer::WaitToLeave() {
    CVWorldNodeTextureOverlay::Update();
    m_fPresentation -= g_fFrameTime;
    if (m_fPresentation > 0 && !IsPressed()) return;
    auto* editor = dynamic_cast<CGameMode_Editor*>(&GetWorld());
    if (editor && !(m_xHints.IsTeaching() && CIsSpeaking())) editor->Leave();
}

void CPosterPointer::Update() {
    if (!GetGenerator()) return GetWorld().QueueExit();
    if (m_bLeaves) return WaitToLeave();
    CCursor::Update();
    m_xHints.Update();
    const auto* canvas = GetSettings().m_pxCanvas.As<CVWorldNodeOverlay>();
    if (!canvas) return;
    const CScreenPoint at = CGetPointOn(*canvas, GetHotSpot());
    const bool isOver = canvas->Has(CVNodeVisible) && at.x >= 0 && at.x <= 1 && at.y >= 0 && at.y <= 1;
    const bool isBeside = IsCarrying() && !isOver;
    // Beside the picture a new decal is not in it yet, and one that was picked up lies where it was.
    GetGenerator()->m_xImage.m_iHidden = isBeside && m_eTool == Tool::Placing ? m_iLayer : -1;
    if (isBeside && m_eTool == Tool::Dragging) GetGenerator()->m_xImage.m_axLayers[size_t(m_iLayer)] = m_xPickedUp;
    ShowCarried(isBeside);
    if (isOver) GetGenerator()->ShowAlone(false);  // else what she can't see would seem to be lost
    const CScreenPoint place{at.x - 0.5f, at.y - 0.5f};
    if (auto* help = CFindTextOverlay(GetWorld(), "Design Help")) help->SetStringId(FindHelp(isOver, place));
    if (isOver) MoveOver(place);
}

// What the buttons do there.
Name CPosterPointer::FindHelp(bool isOver, const CScreenPoint& place) const {
    if (!IsCarrying()) return "DESIGN_HELP";
    if (!isOver) return "DESIGN_CARRY";
    if (!m_bPrints) return "DESIGN_STICK";
    if (IsBelowSticker(place)) return "DESIGN_BELOW";
    return m_bErases ? Name("DESIGN_RUB") : Name("DESIGN_PAINT");
}

void CPosterPointer::Present() {
    constexpr float LongEnough = 4;
    CShowTree(GetWorld().FindNode("Tools"), false);
    CShowTree(GetWorld().FindNode("Design Done"), true);
    SetVisible(false);
    ShowCarried(false);
    CPlaySoundEffect(&GetWorld(), "ge_checkpoint.wav");
    m_fPresentation = LongEnough;
    Finish();
}

void CPosterPointer::ShowCarried(bool show) {
    auto* overlay = GetSettings().m_pxCarried.As<CVWorldNodeTextureOverlay>();
    if (!overlay) return;
    overlay->SetVisible(show);
    if (!show) return;
    overlay->SetTexture(nullptr);
    overlay->SetPlatformTexture(m_xCarried.m_pxPicture);
    overlay->FadePosition(GetHotSpot().x + 13, GetHotSpot().y - 19);  // on her palm
    const float scale = m_bPrints ? 0.55f : 1;                        // a dot would cover the hand
    overlay->FadeScale(scale, scale);
    const qColour ink = !m_bPrints ? qColour{255, 255, 255, 255} : m_bErases ? GetGenerator()->GetGround() : m_xInk;
    CTint(*overlay, ink);
}

// The brushes show it.
void CPosterPointer::SetInk(const qColour& ink) {
    m_xInk = ink;
    for (const char* dot : {"Ink Fine Dot", "Ink Middle Dot", "Ink Broad Dot"}) {
        if (auto* overlay = CFindOverlay(GetWorld(), dot)) CTint(*overlay, ink);
    }
}

// ---- On the picture

// On a poster its frame cuts off what lies over the edge. On a shirt nobody sees why it ends there.
CScreenPoint CPosterPointer::KeepOnCloth(const CPosterLayer& layer, const CScreenPoint& place) const {
    if (m_bPrints || !GetGenerator()->IsForShirts()) return place;
    const float aside = std::max(0.5f - layer.m_fWidth / 2, 0.f), up = std::max(0.5f - layer.m_fHeight / 2, 0.f);
    return {std::clamp(place.x, -aside, aside), std::clamp(place.y, -up, up)};
}

void CPosterPointer::MoveOver(const CScreenPoint& place) {
    if (!IsCarrying()) {
        if (m_eTool == Tool::Hand && IsPressed()) PickUp(place);
        return;
    }
    CPosterGenerator& generator = *GetGenerator();
    const CScreenPoint kept = KeepOnCloth(m_xCarried, place);
    m_xCarried.m_fX = kept.x;
    m_xCarried.m_fY = kept.y;
    m_xCarried.m_xInk = m_bPrints && !m_bErases ? std::optional(m_xInk) : std::nullopt;
    generator.m_xImage.m_axLayers[size_t(m_iLayer)] = m_xCarried;
    if (m_bPrints) {
        if (!IsHeld()) return;
        generator.m_xImage.Print(m_iLayer, m_bErases ? nullptr : &m_xInk);
        ++generator.m_iPrints;
    } else if (IsPressed()) {
        LayDown();
    }
}

void CPosterPointer::LayDown() {
    const bool isNew = m_eTool == Tool::Placing;
    CPlaySoundEffect(&GetWorld(), "ge_menu_ok.wav");
    GetGenerator()->m_iLast = m_iLayer;
    m_xCarried = {};
    auto* button = m_xDecalButton.As<CScreenButton>();
    if (isNew && button) return button->OnPress(*this);  // another one of its kind
    SetTool(Tool::Hand);
}

// The next one after the current layer: who presses again and again gets all that lie there.
int CPosterPointer::FindBelow(const CScreenPoint& place) const {
    constexpr int Count = CPosterImage::LayerCount;
    for (int i = 1; i <= Count; ++i) {
        const int layer = (m_iLayer + i) % Count;
        const CPosterLayer& found = GetGenerator()->m_xImage.m_axLayers[size_t(layer)];
        if (found.m_pxPicture && !found.m_bWhole && found.Covers(place.x, place.y)) return layer;
    }
    return -1;
}

// Where a brush paints and nobody sees it.
bool CPosterPointer::IsBelowSticker(const CScreenPoint& place) const {
    CPosterImage& image = GetGenerator()->m_xImage;
    for (int i = CPosterImage::PrintLayer + 1; i < CPosterImage::LayerCount; ++i) {
        const CPosterLayer& layer = image.m_axLayers[size_t(i)];
        if (i != m_iLayer && !layer.m_bWhole && image.IsSeen(i, place.x, place.y)) return true;
    }
    return false;
}

void CPosterPointer::PickUp(const CScreenPoint& place) {
    const int layer = FindBelow(place);
    if (layer < 0) return;
    m_bPrints = false;
    m_xDecalButton = {};
    m_xPickedUp = GetGenerator()->m_xImage.m_axLayers[size_t(layer)];
    Carry(layer, m_xPickedUp);
    SetTool(Tool::Dragging);
}

// ---- What it carries

void CPosterPointer::SetTool(Tool tool) {
    m_eTool = tool;
    ShowHand(tool);
}

void CPosterPointer::ShowHand(Tool tool) {
    const CECPosterPointer& s = GetSettings();
    const ECTextureRef* const looks[] = {&s.m_pxPlain, &s.m_pxGrab, &s.m_pxDecal, &s.m_pxNoRoom};
    const ECTextureRef& look = *looks[size_t(tool)];
    if (look) SetTexture(look.Get(), {s.m_fHotSpotX, s.m_fHotSpotY});
}

void CPosterPointer::Carry(int layer, const CPosterLayer& what) {
    m_iLayer = layer;
    m_xCarried = what;
    GetGenerator()->ShowAlone(false);
}

void CPosterPointer::TakeDecal(CScreenButton& button, const CECPosterButtonAddDecal& decal) {
    m_xHints.Say(15);
    Take(button, decal);
    m_xHints.m_bHasDecal |= IsCarrying();
}

void CPosterPointer::TakeBrush() {
    auto* brush = CFindOverlay<CScreenButton>(GetWorld(), "Ink Middle");
    const auto* decal = brush ? brush->GetEntityClass<CECPosterButtonAddDecal>() : nullptr;
    if (decal) Take(*brush, *decal);
}

void CPosterPointer::Take(CScreenButton& button, const CECPosterButtonAddDecal& decal) {
    PutDecalAway();
    CPosterGenerator* generator = GetGenerator();
    if (!generator || !decal.m_pxPicture || !decal.m_pxPicture->Get()) return;
    m_xDecalButton = button.GetRef();
    for (int i = 0; i < CPosterImage::LayerCount; ++i) {
        const bool isFree = !generator->m_xImage.m_axLayers[size_t(i)].m_pxPicture;
        if (!isFree || i < decal.m_iFirstLayer || i > decal.m_iLastLayer) continue;
        m_bPrints = decal.m_bStamps;
        m_bErases = decal.m_bStamps && decal.m_bErases;
        constexpr float Largest = 4;
        const float width = std::clamp(decal.m_fWidth, 0.0f, Largest),
                    height = std::clamp(decal.m_fHeight, 0.0f, Largest);
        Carry(i, {decal.m_pxPicture->Get(), false, 0, 0, width, height});
        return SetTool(Tool::Placing);
    }
    SetTool(Tool::NoRoom);
}

void CPosterPointer::ThrowAway() {
    if (!IsCarrying()) return;
    const bool isNew = m_eTool == Tool::Placing;
    GetGenerator()->m_xImage.m_axLayers[size_t(m_iLayer)] = {};
    PutDecalAway();
    if (isNew) SetTool(Tool::NoRoom);
}

void CPosterPointer::PutDecalAway() {
    if (m_eTool == Tool::Placing && IsCarrying()) GetGenerator()->m_xImage.m_axLayers[size_t(m_iLayer)] = {};
    m_xCarried = {};
    m_xDecalButton = {};
    m_bPrints = false;
    SetTool(Tool::Hand);
}

void CPosterPointer::TakeHand() {
    PutDecalAway();
    m_xHints.Say(m_xHints.m_bHasDecal ? 5 : 4);
}
