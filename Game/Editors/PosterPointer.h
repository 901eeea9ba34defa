// The pointer of those who design posters and shirts: it carries what is laid onto the picture, and lifts it again.
#pragma once

#include "Game/Editors/PosterGenerator.h"
#include "Game/Editors/PosterHints.h"
#include "Game/Menus/Cursor.h"

class CPosterPointer : public CCursor {
public:
    void Join() override;
    void Leave() override;
    void Update() override;

    // ---- For the buttons

    CPosterGenerator* GetGenerator() const { return GetSettings().m_pxGenerator.As<CPosterGenerator>(); }
    CPosterHints m_xHints;

    void TakeDecal(CScreenButton& button, const CECPosterButtonAddDecal& decal);
    void TakeBrush();  // whoever opens the paints wants to paint
    void TakeHand();
    void ThrowAway();     // what it carries
    void PutDecalAway();  // back to the hand: a new decal goes, one that was picked up stays in the picture
    bool IsCarrying() const { return m_xCarried.m_pxPicture; }
    bool IsPainting() const { return m_bPrints && !m_bErases; }
    bool IsCarryingFrom(const CScreenButton& button) const { return IsCarrying() && m_xDecalButton.Get() == &button; }

    const qColour& GetInk() const { return m_xInk; }  // of stamps
    void SetInk(const qColour& ink);
    int m_iTab = 1;
    void Finish() { m_bLeaves = true; }  // once all is said
    void Present();                      // before that she sees it alone, without tools

private:
    enum class Tool { Hand, Dragging, Placing, NoRoom };

    const CECPosterPointer& GetSettings() const { return *GetEntityClass<CECPosterPointer>(); }
    void SetTool(Tool tool);
    void ShowHand(Tool tool);
    void Take(CScreenButton& button, const CECPosterButtonAddDecal& decal);
    void Carry(int layer, const CPosterLayer& what);
    CScreenPoint KeepOnCloth(const CPosterLayer& layer, const CScreenPoint& place) const;
    void MoveOver(const CScreenPoint& place);
    void LayDown();
    int FindBelow(const CScreenPoint& place) const;  // the layer that the hand takes there, or -1
    bool IsBelowSticker(const CScreenPoint& place) const;
    Name FindHelp(bool isOver, const CScreenPoint& place) const;
    void PickUp(const CScreenPoint& place);
    void ShowCarried(bool show);
    void WaitToLeave();

    Tool m_eTool = Tool::Hand;
    CPosterLayer m_xCarried;
    CPosterLayer m_xPickedUp;  // as it lay before the hand took it
    int m_iLayer = 0;          // of what it carries, or has carried last
    ECNodeRef m_xDecalButton;  // gives the next one
    bool m_bPrints = false, m_bErases = false;
    qColour m_xInk{};
    bool m_bLeaves = false;
    float m_fPresentation = 0;  // seconds left
};
