// The face that is painted. Nothing is seen of the node itself: the girl's head shows it.
#pragma once

#include "Game/Editors/FaceCanvas.h"
#include "Game/Editors/MakeupCharacter.h"
#include "Game/Editors/MakeupRecords.h"
#include "Game/Editors/PointOnActor.h"
#include "Game/Menus/ScreenButton.h"
#include "Veltra/World/Nodes/Prop.h"

class CMakeupFace : public CVWorldNodeProp {
public:
    void Resolve() override;
    void Unresolve() override;  // she keeps the face
    void Update() override;
    void Reset() override;  // as it was at the beginning
    void RenderPass(CVPass, const CVPortalView*) override {}

    CFaceCanvas* GetCanvas() { return m_xCanvas ? &*m_xCanvas : nullptr; }  // null until her head is there

    // Which place of her face's picture lies below that point of the screen. None: that isn't her face.
    std::optional<CScreenPoint> FindPlace(const CScreenPoint& point) const;

    // She holds still for what is painted. The numbers stand in templates.
    enum Pose { Neutral, Lips, LeftEye, RightEye, Wiping };
    void SetBreatheAnimation(int pose);

    bool m_bHasStamp = false, m_bHasDecal = false;  // what was put onto it: tasks hear of it

private:
    CMakeupCharacter* GetGirl() const { return m_xGirl.As<CMakeupCharacter>(); }
    const qdTexture* GetMask() const;

    CGirl m_eGirl = CGirl::None;
    ECNodeRef m_xGirl;
    std::optional<CFaceCanvas> m_xCanvas;
    int m_iPose = -1;
};

// A region of the face as a world may lay it over her: only what is translucent of it is seen. The brush has no need of
// it, since it meets her head as it is.
class CStaticMakeupFace : public CVWorldNodeProp {
public:
    CStaticMakeupFace() { m_iPasses = CVPassTranslucent; }

    // What of it lies below that point of the screen.
    std::optional<CPointOnActor> HitStaticFace(const CScreenPoint& point) const;
};
