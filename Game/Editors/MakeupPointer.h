// The pointer before the mirror: it presses buttons like any cursor, and what it has taken from them paints her face.
#pragma once

#include <algorithm>
#include <array>
#include <optional>
#include <set>

#include "Game/Editors/Compacts.h"
#include "Game/Editors/FaceCanvas.h"
#include "Game/Editors/MakeupFace.h"
#include "Game/Editors/MakeupRecords.h"
#include "Game/Editors/MakeupTutorial.h"
#include "Game/Menus/Cursor.h"
#include "Veltra/Sound/SoundContext.h"

class CMakeupPointer : public CCursor {
public:
    void Resolve() override;
    void Unresolve() override;
    void Update() override;
    void Render() override;
    void OnButtonPressed(CScreenButton& button) override;
    void Reset() override;  // her face, as it was at the beginning

    // ---- What buttons change of the tool

    void SetRegion(int region);  // CFaceAnywhere: none was chosen, so the one before stays
    void SetColour(const qColour& paint) { m_xTool.m_xPaint = paint; }
    void SetBrush(const Ref<CVTextureResource>& brush) { m_xTool.m_pxBrush = brush; }  // null: none
    void SetWipeBrush(const Ref<CVTextureResource>& brush) { m_xTool.m_pxWipeBrush = brush; }
    void SetOutline(const Ref<CVTextureResource>& outline) { m_xTool.m_pxOutline = outline; }  // of the brush
    void SetAirbrush(bool airbrush) { m_xTool.m_bAirbrush = airbrush; }
    void SetWipeMode(bool wipes) { m_xTool.m_bWipes = wipes; }
    bool IsWiping() const { return m_xTool.m_bWipes; }
    void SetOneShot(bool once) { m_xTool.m_bOnce = once; }  // it prints once for each press
    bool IsOneShot() const { return m_xTool.m_bOnce; }
    void SetPose(int pose) { m_iPose = pose; }  // in which she holds still for it

    // ---- What they change of the whole face

    void ApplyFaceDecal(const qdTexture& decal);
    void Mirror(int direction);  // 0: the left half of the picture onto the right one, 1: back
    void WipeAll();

    // ---- Else for the buttons

    CMakeupTutorial m_xTutorial;
    CCompacts m_xCompacts{*this};

    // How the pointer looks over the face.
    void SetToolPicture(const Ref<CVTextureResource>& picture, const CScreenPoint& hotSpot);
    CMakeupFace* GetFace() const { return GetSettings().m_pxFace.As<CMakeupFace>(); }
    CFaceCanvas* GetCanvas() const { return GetFace() ? GetFace()->GetCanvas() : nullptr; }
    void PressItself(const ECNodeRef& button);  // by code: the tutorial takes no notice
    bool IsPressingItself() const { return !m_apxOwnPresses.empty(); }

    void ToggleFacePaintMode();  // from makeup, and back
    bool IsFacePaint() const { return m_bFacePaint; }
    void SetStampPanel(bool stamps);
    void ShowColourWheel(bool show);
    void SetShoulderButtons(const ECNodeRef& left, const ECNodeRef& right) { m_axShoulders = {left, right}; }
    void SetBrushSize(int index) { m_iSize = std::clamp(index, 0, 4); }
    void SetBrushSizeFromSlider(float height);  // towards that part of the slider, from above
    void Finish();

private:
    enum Key { Fill, Paint, Undo, Left, Right, Smudge };
    enum Loop { LipLoop, AirLoop, LoopCount };

    const CECMakeupPointer& GetSettings() const { return *GetEntityClass<CECMakeupPointer>(); }
    bool IsPressed(Key key) const;
    bool IsHeld(Key key) const;

    void HearShoulders();
    void Work();
    void ShutEye(const CScreenPoint& point);
    void MakeStroke(const CScreenPoint& place);
    void TakeBrush();
    void PutToolAway();
    int GetRegion(CFaceStroke::Kind kind) const;
    float GetScale() const;

    void ShowPanels();

    void TakeOwnPicture();
    void ShowPointer();
    void ShowTool() const;
    void PlayLoops();
    const CVWorldNodeTextureOverlay* FindZone() const;
    void PlaceAtPointer(const ECNodeRef& node, const CVTextureResource* picture, bool show, const CScreenPoint& point);

    struct Tool {
        Ref<CVTextureResource> m_pxBrush, m_pxWipeBrush, m_pxOutline;
        int m_iRegion = CFaceWhole;
        qColour m_xPaint{184, 248, 248, 255};
        bool m_bWipes = false, m_bAirbrush = false, m_bOnce = false;
    } m_xTool;
    bool m_bRegionChosen = false;  // by the last button
    int m_iPose = CMakeupFace::Neutral;

    CVController* m_pxTools = nullptr;
    std::array<Ref<CVSoundPatchResource>, LoopCount> m_apxLoops;
    Ref<CVTextureResource> m_pxToolPicture;  // none: its own
    CScreenPoint m_xToolHotSpot;

    int m_iSize = 2;  // of the brush, 0 to 4
    bool m_bFacePaint = false, m_bStamps = false;
    std::set<CScreenButton*> m_apxOwnPresses;  // each once, since one may lead back to itself
    bool m_bPaints = false;                    // in this frame
    bool m_bDragsBrush = false;                // since it met her face, until A is let go
    bool m_bPaintLocked = false;               // until A is let go
    bool m_bShowsStamp = false;                // in its place
    std::optional<int> m_xUndoGroup;           // of the last button
    std::array<ECNodeRef, 2> m_axShoulders;
};
