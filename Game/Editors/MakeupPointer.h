// The pointer before the mirror: it presses buttons like any cursor, and what it has taken from them paints her face.
#pragma once

#include <array>
#include <optional>
#include <set>
#include <vector>

#include "Game/Editors/FaceCanvas.h"
#include "Game/Editors/MakeupFace.h"
#include "Game/Editors/MakeupRecords.h"
#include "Game/Editors/MakeupTutorial.h"
#include "Game/Menus/Cursor.h"
#include "Veltra/Sound/SoundContext.h"

class CMakeupButton;

class CMakeupPointer : public CCursor {
public:
    void Join() override;
    void Leave() override;
    void Update() override;
    void Render() override;
    void OnButtonPressed(CScreenButton& button) override;

    // ---- For the buttons

    struct Tool {
        Ref<CVTextureResource> m_pxBrush, m_pxWipeBrush, m_pxOutline;
        int m_iRegion = CFaceWhole;
        qColour m_xPaint{184, 248, 248, 255};
        bool m_bWipes = false, m_bAirbrush = false;
        bool m_bOnce = false;  // it prints once for each press
    } m_xTool;
    bool m_bRegionChosen = false;  // by the last button
    int m_iPose = CMakeupFace::Neutral;
    CMakeupTutorial m_xTutorial;

    // How the pointer looks over the face.
    void SetToolPicture(const Ref<CVTextureResource>& picture, const CScreenPoint& hotSpot);
    CMakeupFace* GetFace() const { return GetSettings().m_pxFace.As<CMakeupFace>(); }
    CFaceCanvas* GetCanvas() const { return GetFace() ? GetFace()->GetCanvas() : nullptr; }
    bool IsPressingItself() const { return !m_apxOwnPresses.empty(); }  // by code: the tutorial takes no notice

    void ToggleFacePaintMode();  // from makeup, and back
    bool IsFacePaint() const { return m_bFacePaint; }
    void SetStampPanel(bool stamps);
    void ShowColourWheel(bool show);
    bool IsWheelShown() const { return m_bWheel; }
    void AddCompact(const CECMakeupColourSet& palette);
    void SetShoulderButtons(const ECNodeRef& left, const ECNodeRef& right) { m_axShoulders = {left, right}; }
    void SetBrushSizeFromSlider(float height);  // towards that part of the slider, from above
    void Finish();

private:
    enum Key { Fill, Paint, Undo, Left, Right, Smudge };
    enum Loop { LipLoop, AirLoop, LoopCount };

    const CECMakeupPointer& GetSettings() const { return *GetEntityClass<CECMakeupPointer>(); }
    bool IsPressed(Key key) const;
    bool IsHeld(Key key) const;

    void PressItself(const ECNodeRef& button);
    void HearShoulders();
    void Work();
    void ShutEye(const CScreenPoint& point);
    void MakeStroke(const CScreenPoint& place);
    void TakeBrush();
    void PutToolAway();
    int GetRegion() const;
    float GetScale() const;

    std::array<ECNodeRef, 4> GetCompacts() const;
    std::array<ECNodeRef, 4> GetMarkers() const;
    std::vector<const CVWorldNode*> ListPalettes() const;
    bool IsFurtherPalette(const CVWorldNode& palette) const;  // one that she could choose, too
    bool HasMorePalettes() const;
    void ShowCompacts();
    void ShowWheelMarkers();
    void ShowPanels();

    void ShowPointer();
    void ShowTool() const;
    void PlayLoops();
    const CVWorldNodeTextureOverlay* FindZone() const;
    void PlaceAtPointer(const ECNodeRef& node, const CVTextureResource* picture, bool show, const CScreenPoint& offset);

    CVController* m_pxTools = nullptr;
    std::array<Ref<CVSoundPatchResource>, LoopCount> m_apxLoops;
    Ref<CVTextureResource> m_pxToolPicture;  // none: its own
    CScreenPoint m_xToolHotSpot;

    int m_iSize = 2;                // of the brush, 0 to 4
    std::vector<int> m_aiCompacts;  // numbers of the chosen palettes, up to four
    bool m_bPaletteAdded = false;
    bool m_bFacePaint = false, m_bStamps = false, m_bWheel = false;
    std::set<CScreenButton*> m_apxOwnPresses;  // each once, since one may lead back to itself
    bool m_bPaints = false;                    // in this frame
    bool m_bPaintLocked = false;               // until A is let go
    bool m_bShowsStamp = false;                // in its place
    std::optional<int> m_xUndoGroup;           // of the last button
    std::array<ECNodeRef, 2> m_axShoulders;
};
