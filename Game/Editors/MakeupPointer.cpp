/*
 * Lets the player paint the girl's face: buttons fill a tool with brush, colour, region and modes,
 * and the pointer lays it onto her canvas where it meets her. Update gives the order: the
 * tutorial's clock, the cursor's own work, shoulder buttons and painting, then the pictures and
 * sounds that follow from what was painted. While somebody speaks, shoulder buttons, painting and
 * that clock rest. The canvas may be null, so whatever changes the face checks it first. What the
 * pointer looks like may differ from the tool's own picture, but only for drawing.
 */
#include "Game/Editors/MakeupPointer.h"

#include <utility>

#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Hub/EditorMode.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Players.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Sound/SoundContext.h"

// ---- Its life

void CMakeupPointer::Resolve() {
    CCursor::Resolve();
    // In the order of Key, whose values are the channels' indices: Paint is 1 and so reads "Add
    // Makeup". A new channel needs its key at the same place.
    constexpr CVControllerChannelDesc Channels[] = {{"Fill"},  {"Add Makeup", qiAutoRepeat}, {"Undo"}, {"L1"}, {"R1"},
                                                    {"Smudge"}};
    constexpr CVControllerBinding Bindings[] = {{Fill, qiButtonY}, {Paint, qiButtonA}, {Undo, qiButtonB},
                                                {Left, qiButtonL}, {Right, qiButtonR}, {Smudge, qiButtonX}};
    m_pxTools = &GetWorld().AddController(CPlayers::GetCurrent(), Channels, Bindings);
    if (GetWorld().m_pxSoundContext) {
        constexpr Name Loops[LoopCount] = {"me_lip_apply_loop.wav", "me_face_airbrush_loop.wav"};
        for (size_t i = 0; i < LoopCount; ++i) {
            m_apxLoops[i] = GetWorld().m_pxSoundContext->CreatePatch(CVAnyPackage, Loops[i], nullptr, 255);
            m_apxLoops[i]->m_iRepeats = -1;
        }
    }
    m_xCompacts.Begin();
    ShowPanels();
    ShowColourWheel(false);
    // The first tool comes from a button, as later ones do. On a fresh pointer the tutorial is
    // still at None here, so neither this nor hiding the wheel moves it on.
    PressItself(GetSettings().m_pxMakeupButton);
    if (!m_xCompacts.IsEmpty()) m_xTutorial.Begin(GetWorld());
}

void CMakeupPointer::Unresolve() {
    for (const auto& loop : m_apxLoops) {
        if (loop) GetWorld().m_pxSoundContext->StopPatch(*loop);
    }
    m_apxLoops = {};
    if (m_pxTools) GetWorld().RemoveController(*std::exchange(m_pxTools, nullptr));
    CCursor::Unresolve();
}

void CMakeupPointer::Update() {
    m_bMayPress = !CIsSpeaking();
    if (m_bMayPress) m_xTutorial.Update();
    m_bPaints = false;
    // ShowPointer may have left the picture of a zone or of wiping on it in the last frame. The
    // hot spot comes with the picture, so the tool's own has to be back before anything is
    // pressed.
    TakeOwnPicture();
    CCursor::Update();
    if (m_bMayPress) {
        HearShoulders();
        Work();
    } else if (IsPressed(Paint)) {
        CPlaySoundEffect(&GetWorld(), "ge_menu_noselect.wav");
    }
    // True from the first painted frame and kept while A is held, even when the stroke slips off
    // her face. ShowPointer then looks for no zone, so the pointer keeps its look during the
    // stroke.
    m_bDragsBrush = m_bPaints || (m_bDragsBrush && IsHeld(Paint));
    ShowPointer();
    ShowTool();
    PlayLoops();
}

// Nothing but its drawing goes on below a menu, which may open in the midst of a stroke.
void CMakeupPointer::Render() {
    const bool isPaused = !(GetWorld().GetServices() & CVServiceUpdate);
    for (const auto& loop : m_apxLoops) {
        if (isPaused && loop && loop->IsPlaying()) loop->Stop();
    }
    if (!m_bShowsStamp) CCursor::Render();
}

bool CMakeupPointer::IsPressed(Key key) const {
    return m_pxTools && m_pxTools->GetChannel(key).m_eEvent == qiChannelEvent::Press;
}
bool CMakeupPointer::IsHeld(Key key) const {
    return m_pxTools && m_pxTools->GetChannel(key).m_iValue != 0;
}

// ---- Buttons

// With each new kind of tool a new coat begins.
void CMakeupPointer::OnButtonPressed(CScreenButton& button) {
    const auto* settings = button.GetEntityClass<CECMakeupButton>();
    // At first no group is remembered, so the first makeup button saves. Groups 3, 3 and 5 pressed
    // in turn save at the first and the third: strokes made within one group share one saved
    // state.
    if (!settings || settings->m_iUndoGroup == m_xUndoGroup) return;
    m_xUndoGroup = settings->m_iUndoGroup;
    if (GetCanvas()) GetCanvas()->SaveUndo();
}

void CMakeupPointer::PressItself(const ECNodeRef& node) {
    auto* button = node.As<CScreenButton>();
    // insert fails when this button is already being pressed further up the stack. That ends a
    // circle, such as a button whose work calls TakeBrush and so comes back to itself.
    if (!button || !m_apxOwnPresses.insert(button).second) return;
    button->OnPress(*this);
    m_apxOwnPresses.erase(button);
}

void CMakeupPointer::HearShoulders() {
    for (size_t i = 0; i < m_axShoulders.size(); ++i) {
        auto* button = m_axShoulders[i].As<CScreenButton>();
        if (!button || !IsPressed(Key(Left + i))) continue;
        if (GetCanvas()) GetCanvas()->SaveUndo();
        button->OnPress(*this);
    }
}

void CMakeupPointer::SetRegion(int region) {
    m_bRegionChosen = region != CFaceAnywhere;
    // After lips, CFaceAnywhere leaves m_iRegion at CFaceLips and only clears m_bRegionChosen. So
    // the tool's region is never CFaceAnywhere; GetRegion gives that to a stroke where it is
    // wanted.
    if (m_bRegionChosen) m_xTool.m_iRegion = region;
}

// ---- The whole face

void CMakeupPointer::Reset() {
    if (GetFace()) GetFace()->Reset();
}

void CMakeupPointer::ApplyFaceDecal(const qdTexture& decal) {
    if (!GetCanvas()) return;
    GetCanvas()->ApplyDecal(decal);
    GetFace()->m_bHasDecal = true;
    TakeBrush();
}

void CMakeupPointer::Mirror(int direction) {
    if (GetCanvas()) GetCanvas()->MirrorFace(direction == 1);
}

void CMakeupPointer::WipeAll() {
    if (GetCanvas()) GetCanvas()->WipeAll();
}

// ---- The brush

constexpr float BrushScales[] = {0.125f, 0.1875f, 0.25f, 0.375f, 0.5f};

float CMakeupPointer::GetScale() const {
    return BrushScales[m_iSize];
}

// Face paint knows three sizes. Between them lies a part of the slider that changes nothing.
void CMakeupPointer::SetBrushSizeFromSlider(float height) {
    // For each size, the height that parts larger from smaller. From size 2 a press at 0.4 leads
    // to 3 and one at 0.6 to 1. At the ends SetBrushSize clamps, so size 4 pressed at 0.1 stays 4.
    constexpr float Marks[] = {0.75f, 0.75f, 0.5f, 0.25f, 0.25f};
    if (m_bFacePaint && m_iSize == 2 && height > 0.33f && height < 0.66f) return;
    // Steps of two keep an even size even: in face paint, 0.2 leads from 2 to 4 and 0.7 from 2 to
    // 0.
    int step = m_bFacePaint ? 2 : 1;
    SetBrushSize(m_iSize + (height < Marks[m_iSize] ? step : -step));
}

// Only skin of one kind is blended: beside it lie eyes and teeth.
int CMakeupPointer::GetRegion(CFaceStroke::Kind kind) const {
    // Wiping ignores the region. Face paint does so only with a brush for the whole face, and only
    // when it paints: smudging stays within the tool's region in either mode.
    const bool isAnywhere =
        kind == CFaceStroke::Wipe || (kind == CFaceStroke::Paint && m_bFacePaint && m_xTool.m_iRegion == CFaceWhole);
    return isAnywhere ? CFaceAnywhere : m_xTool.m_iRegion;
}

void CMakeupPointer::Work() {
    CMakeupFace* face = GetFace();
    CFaceCanvas* canvas = GetCanvas();
    const bool isPainting = IsHeld(Paint);
    // Without the lock, a press made on the wheel would go on as a stroke once the wheel is gone.
    // It holds while the wheel is shown and then until A is let go, and it stops undo and filling
    // as well.
    m_bPaintLocked = m_xCompacts.IsWheelShown() || (m_bPaintLocked && isPainting);
    if (!canvas) return;

    const CScreenPoint point = GetHotSpot();
    if (!isPainting) ShutEye(point);
    if (m_bPaintLocked) return;
    if (IsPressed(Undo)) canvas->RestoreUndo();
    const bool rubs = isPainting || IsHeld(Smudge), fills = IsPressed(Fill) && m_xTool.m_iRegion != CFaceWhole;
    const std::optional<CScreenPoint> place = rubs || fills ? face->FindPlace(point) : std::nullopt;
    if (!place) return;
    if (rubs) MakeStroke(*place);
    if (fills)
        canvas->FillRegion(place->x, place->y, m_xTool.m_iRegion, m_xTool.m_bWipes ? nullptr : &m_xTool.m_xPaint);
}

// She shuts the one that is painted.
void CMakeupPointer::ShutEye(const CScreenPoint& point) {
    // Between -60 and 60 the pose stays as it is, so she doesn't change eyes to and fro at the
    // middle. From LeftEye, x = -61 gives RightEye; at 0 it is still RightEye, and only beyond 60
    // does LeftEye return.
    constexpr float Aside = 60;
    if (m_iPose == CMakeupFace::LeftEye && point.x < -Aside) m_iPose = CMakeupFace::RightEye;
    if (m_iPose == CMakeupFace::RightEye && point.x > Aside) m_iPose = CMakeupFace::LeftEye;
    GetFace()->SetBreatheAnimation(m_iPose);
}

void CMakeupPointer::MakeStroke(const CScreenPoint& place) {
    // Set before the brush is looked for, so rubbing over her face counts as painting for zones
    // and loops even when there is no brush.
    m_bPaints = true;
    const CVTextureResource* brush =
        m_xTool.m_bWipes && m_xTool.m_pxWipeBrush ? m_xTool.m_pxWipeBrush.Get() : m_xTool.m_pxBrush.Get();
    if (!brush || !brush->Get()) return;
    // Wiping goes before smudging: with a wiping tool, X wipes just as A does.
    const CFaceStroke::Kind kind = m_xTool.m_bWipes ? CFaceStroke::Wipe
                                   : IsHeld(Smudge) ? CFaceStroke::Smudge
                                                    : CFaceStroke::Paint;
    GetCanvas()->PaintStroke({.m_eKind = kind,
                              .m_pxBrush = brush->Get(),
                              .m_fScale = GetScale(),
                              .m_xPaint = m_xTool.m_xPaint,
                              .m_iRegion = GetRegion(kind)},
                             place.x, place.y);
    if (!m_xTool.m_bOnce) return;
    GetFace()->m_bHasStamp = true;
    m_bPaintLocked = true;  // the brush that comes next waits for the next press
    // This has to come first: the button that TakeBrush presses may set a new brush, which the
    // other order would throw away again.
    PutToolAway();
    TakeBrush();
}

void CMakeupPointer::TakeBrush() {
    PressItself(m_bFacePaint ? GetSettings().m_pxFacePaintButton : GetSettings().m_pxMakeupButton);
}

void CMakeupPointer::PutToolAway() {
    m_xTool.m_pxBrush = m_xTool.m_pxWipeBrush = nullptr;
    SetToolPicture(m_pxOwnPicture, {0.25f, 0.75f});
}

// ---- Panels

void CMakeupPointer::ShowPanels() {
    const CECMakeupPointer& s = GetSettings();
    CButtonManager::ForEachButton(s.m_pxMakeupButtons.Get(), !m_bFacePaint);
    CButtonManager::ForEachButton(s.m_pxStampButtons.Get(), !m_bFacePaint && m_bStamps);
    CButtonManager::ForEachButton(s.m_pxBrushButtons.Get(), !m_bFacePaint && !m_bStamps);
    CButtonManager::ForEachButton(s.m_pxFacePaintButtons.Get(), m_bFacePaint);
}

void CMakeupPointer::ToggleFacePaintMode() {
    // Cleared before TakeBrush, whose button may set shoulders for the new mode. ShowPanels and
    // TakeBrush read m_bFacePaint and so follow its change.
    m_axShoulders = {};
    if (m_xTool.m_bOnce) PutToolAway();
    m_bFacePaint = !m_bFacePaint;
    ShowPanels();
    TakeBrush();
    // Odd sizes have no place in face paint: 1 becomes 0 and 3 becomes 4.
    if (m_bFacePaint && m_iSize % 2) SetBrushSize(m_iSize < 2 ? 0 : 4);
}

void CMakeupPointer::SetStampPanel(bool stamps) {
    m_bStamps = stamps;
    if (m_xTool.m_bOnce) PutToolAway();
    if (!m_bFacePaint) ShowPanels();
}

void CMakeupPointer::ShowColourWheel(bool show) {
    m_xCompacts.ShowWheel(show);
    if (!show) {
        m_xTutorial.OnWheelHidden(m_xCompacts.HasAdded());
    } else if (!IsPressingItself()) {
        m_xTutorial.OnWheelShown();
    }
}

void CMakeupPointer::Finish() {
    auto* editor = dynamic_cast<CGameMode_Editor*>(&GetWorld());
    if (editor && m_xTutorial.AllowsLeaving()) editor->ReturnToHub();
}

// ---- What is seen and heard

void CMakeupPointer::SetToolPicture(const Ref<CVTextureResource>& picture, const CScreenPoint& hotSpot) {
    m_pxToolPicture = picture;
    m_xToolHotSpot = hotSpot;
}

// What else it looks like is only drawn: it presses and paints with its own tip.
void CMakeupPointer::TakeOwnPicture() {
    m_pxToolPicture ? SetTexture(m_pxToolPicture, m_xToolHotSpot) : SetDefaultTexture();
}

// Over buttons it looks like a hand, and whatever the zone says.
const CVWorldNodeTextureOverlay* CMakeupPointer::FindZone() const {
    const CVWorldNode* zones = GetSettings().m_pxZones.Get();
    const CVWorldNodeTextureOverlay* found = nullptr;
    if (!zones || m_xCompacts.IsWheelShown()) return found;
    for (const auto& child : zones->GetChildren()) {
        const auto* zone = dynamic_cast<const CVWorldNodeTextureOverlay*>(child.get());
        const auto* settings = child->GetEntityClass<CECOverlayZone>();
        if (!zone || !settings || !(m_bFacePaint ? settings->m_bForFacePaint : settings->m_bForMakeup)) continue;
        CScreenPoint local = CGetPointOn(*zone, GetHotSpot());
        // The search goes on after a hit, so where zones overlap the last child wins.
        if (local.x >= 0 && local.x <= 1 && local.y >= 0 && local.y <= 1) found = zone;
    }
    return found;
}

void CMakeupPointer::PlaceAtPointer(const ECNodeRef& node, const CVTextureResource* picture, bool show,
                                    const CScreenPoint& point) {
    auto* overlay = node.As<CVWorldNodeTextureOverlay>();
    if (!overlay) return;
    overlay->SetVisible(show && picture);
    if (!show || !picture) return;
    overlay->SetTexture(const_cast<CVTextureResource*>(picture));
    overlay->FadePosition(point.x, point.y);
    overlay->FadeScale(GetScale(), GetScale());
}

void CMakeupPointer::ShowPointer() {
    const CECMakeupPointer& s = GetSettings();
    // Buttons and strokes may have changed the tool since the frame began. The tip is read below,
    // before a zone or the wiping picture brings a hot spot of its own.
    TakeOwnPicture();
    const CVWorldNodeTextureOverlay* zone = m_bDragsBrush ? nullptr : FindZone();
    const bool isStamp = m_bStamps && m_xTool.m_bOnce && m_xTool.m_pxBrush;
    m_bShowsStamp = isStamp && !zone && !m_xTool.m_bWipes;
    const CScreenPoint tip = GetHotSpot(), middle = CGetOverlayPlace(*this);
    PlaceAtPointer(s.m_pxStamp, m_xTool.m_pxBrush.Get(), m_bShowsStamp, tip);
    // Over a zone or while wiping, the stamp doesn't stand in for the pointer; it goes along as a
    // badge beside its middle.
    PlaceAtPointer(s.m_pxStampBadge, m_xTool.m_pxBrush.Get(), isStamp && !m_bShowsStamp,
                   {middle.x + 15, middle.y - 25});
    PlaceAtPointer(s.m_pxOutline, m_xTool.m_pxOutline.Get(), m_xTool.m_pxBrush && !zone && !m_bShowsStamp, tip);
    if (zone) {
        const auto* settings = zone->GetEntityClass<CECOverlayZone>();
        SetTexture(zone->GetTexture(), {settings->m_fHotSpotX, settings->m_fHotSpotY});
    } else if (m_xTool.m_bWipes && s.m_pxWipePicture) {
        SetTexture(s.m_pxWipePicture.Get(), {0.25f, 0.75f});
    }
}

// Beside her face: what the brush is for, its colour and its size.
void CMakeupPointer::ShowTool() const {
    const CECMakeupPointer& s = GetSettings();
    auto show = [](const ECNodeRef& node, bool on) {
        if (node) node->SetVisible(on);
    };
    show(s.m_pxRegionChosen, m_bRegionChosen);
    show(s.m_pxRegion, m_xTool.m_iRegion != CFaceWhole);
    if (auto* colour = s.m_pxColour.As<CVWorldNodeOverlay>()) CTint(*colour, m_xTool.m_xPaint);
    if (auto* size = s.m_pxSize.As<CVWorldNodeTextureOverlay>()) {
        constexpr float Aside = 183, Heights[] = {-167.212f, -128.293f, -87.326f, -46.359f, -4.709f};
        if (s.m_pxSizePicture) size->SetTexture(s.m_pxSizePicture.Get());
        size->FadePosition(Aside, Heights[m_iSize]);
    }
}

void CMakeupPointer::PlayLoops() {
    // In the order of Loop. A region can't be both the lips and the whole face, so at most one of
    // the two sounds.
    const bool sounds[LoopCount] = {m_xTool.m_iRegion == CFaceLips,
                                    m_xTool.m_iRegion == CFaceWhole && m_xTool.m_bAirbrush};
    for (size_t i = 0; i < LoopCount; ++i) {
        if (!m_apxLoops[i]) continue;
        m_apxLoops[i]->SetVolume(CScaleSound(255));
        bool plays = m_bPaints && IsHeld(Paint) && sounds[i];
        // Called only when the state changes, so a loop that is already playing isn't started
        // again in each frame of a stroke.
        if (plays != m_apxLoops[i]->IsPlaying()) plays ? m_apxLoops[i]->Play() : m_apxLoops[i]->Stop();
    }
}
