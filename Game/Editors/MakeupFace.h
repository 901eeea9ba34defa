// The played girl before the mirror: her head shows what is painted on it.
#pragma once

#include "Game/Characters/CharacterPart.h"
#include "Game/Editors/FaceCanvas.h"
#include "Game/Editors/MakeupRecords.h"
#include "Game/Menus/ScreenButton.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CCharacter;

class CMakeupFace : public CVWorldNodeRefPoint {
public:
    CMakeupFace() { m_bWantsUpdate = true; }

    void Resolve() override;
    void Unresolve() override;  // she keeps the face
    void Update() override;

    CFaceCanvas* GetCanvas() { return m_xCanvas ? &*m_xCanvas : nullptr; }  // null until her head is there

    // Which place of her face's picture lies below that point of the screen. None: that isn't her face.
    std::optional<CScreenPoint> FindPlace(const CScreenPoint& point) const;

    // She holds still for what is painted. The numbers stand in templates.
    enum Pose { Neutral, Lips, LeftEye, RightEye, Wiping };
    void SetBreatheAnimation(int pose);

    bool m_bHasStamp = false, m_bHasDecal = false;  // what was put onto it: tasks hear of it

private:
    CCharacter* GetGirl() const;
    CHeadCharacterPart* GetHead() const;
    const qdTexture* GetMask() const;

    CGirl m_eGirl = CGirl::None;
    ECNodeRef m_xGirl;
    std::optional<CFaceCanvas> m_xCanvas;
    int m_iPose = -1;
};
