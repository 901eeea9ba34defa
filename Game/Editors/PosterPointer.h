// The pointer of those who design posters and shirts: it carries what is laid onto the picture, and lifts it again.
#pragma once

#include "Game/Editors/PosterGenerator.h"
#include "Game/Editors/PosterHints.h"
#include "Game/Menus/Cursor.h"

class CPosterPointer : public CCursor {
public:
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

    // ---- For the buttons

    CPosterGenerator* GetGenerator() const { return GetSettings().m_pxGenerator.As<CPosterGenerator>(); }
    CPosterHints m_xHints;

    void TakeDecal(CScreenButton& button, const CECPosterButtonAddDecal& decal);
    void TakeHand();
    void ThrowAway();     // what it carries
    void PutDecalAway();  // back to the hand: a new decal goes, while one that was picked up is still carried
    bool IsCarrying() const { return m_xCarried.m_pxPicture; }
    bool IsDragging() const { return m_eTool == Tool::Dragging; }  // what lay in the picture

    qColour m_xInk{255, 255, 255, 255};  // of stamps
    int m_iTab = 1;
    void Leave() { m_bLeaves = true; }  // once all is said

private:
    enum class Tool { Hand, Dragging, Placing, NoRoom };

    const CECPosterPointer& GetSettings() const { return *GetEntityClass<CECPosterPointer>(); }
    void SetToolState(Tool tool);
    void ShowHand(Tool tool);
    int FindLayerFor(const CECPosterButtonAddDecal& decal) const;  // -1: all are taken
    void Take(CScreenButton& button, const CECPosterButtonAddDecal& decal);
    void SetTool(int layer, const CPosterLayer& what);      // that it carries
    void SetPrintMode(bool prints) { m_bPrints = prints; }  // what it carries is a stamp
    void SetEraseMode(bool erases) { m_bErases = erases; }  // that takes away what others have printed
    void MoveOver(const CScreenPoint& place);
    void LayDown();
    int FindBelow(const CScreenPoint& place) const;  // the layer that the hand takes there, or -1
    void PickUp(const CScreenPoint& place);
    void ShowCarried(bool show);

    Tool m_eTool = Tool::Hand;
    CPosterLayer m_xCarried;
    int m_iLayer = 0;          // of what it carries, or has carried last
    ECNodeRef m_xDecalButton;  // gives the next one
    bool m_bPrints = false, m_bErases = false;
    bool m_bHasPlaced = false;  // a decal
    bool m_bLeaves = false;
};
