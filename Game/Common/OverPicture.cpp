/*
 * Shares out the screen among things that would lie over each other, and finds where figures are
 * on it. CLieOver is to be asked in each frame: it enters a thing's rectangle with the time,
 * unless something that comes earlier in COver lies there. An entry that isn't renewed soon stops
 * counting. The rest turns points of the world into screen units, 640 by 480 with 0 in the middle,
 * and back.
 */
#include "Game/Common/OverPicture.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Actor/Actor.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Resources/ActorResource.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/World/NodeAdvanced.h"
#include "Veltra/World/WorldMode.h"

static struct {
    CVOverlayRectangle m_xPlace;
    float m_fTime = -1;  // on the game's clock: when it was said to lie there
} s_axThings[size_t(COver::Count)];

float CGetSharedArea(const CVOverlayRectangle& a, const CVOverlayRectangle& b) {
    const float width = std::min(a.m_fRight, b.m_fRight) - std::max(a.m_fLeft, b.m_fLeft);
    const float height = std::min(a.m_fTop, b.m_fTop) - std::max(a.m_fBottom, b.m_fBottom);
    // Width and height are cut off at 0 separately: two negative ones would multiply to a positive
    // area.
    return std::max(width, 0.0f) * std::max(height, 0.0f);
}

float CGetHidden(COver what, const CVOverlayRectangle& place) {
    float area = 0;
    for (size_t i = 0; i < size_t(what); ++i) {
        const float age = std::abs(g_fTotalTime - s_axThings[i].m_fTime);  // the clock may have begun anew
        // At 60 frames a second the limit is 0.025 seconds: an entry of the last frame counts, one
        // two frames old doesn't.
        const bool isThere = age < 1.5f * g_fFrameTime;                    // some come later in a frame
        if (isThere) area += CGetSharedArea(place, s_axThings[i].m_xPlace);
    }
    return area;
}

bool CLieOver(COver what, const CVOverlayRectangle& place) {
    // Rectangles that just touch share an area of 0, so both may stay.
    if (CGetHidden(what, place) > 0) return false;
    s_axThings[size_t(what)] = {place, g_fTotalTime};
    return true;
}

// Units of the screen that one of the world fills at a depth of one.
static float GetScale(const CVCamera& lens) {
    return CScreen.m_fRight / std::tan(lens.m_xFieldOfView.GetTarget()[0] / 2 * qmPi / 180);
}

// Dividing x, y and the depth by the same scale keeps the point in its place on the screen. With a
// field of view of 90 degrees and a scale of 2 it lies 160 deep.
qmVector CFindBehind(const CVCamera& lens, float x, float y, float scale) {
    const CVTransform view = lens.GetView();
    return view.m_xPosition + (qmQuatAxisX(view.m_xRotation) * x + qmQuatAxisY(view.m_xRotation) * y +
                               qmQuatAxisZ(view.m_xRotation) * GetScale(lens)) *
                                  (1 / scale);
}

qmVector CFlyToCounter(const CVWorldNode* counter, const qmVector& from, float part) {
    constexpr float Scale = 2, Up = 50;
    const CVCamera* lens = CVCamera::GetCurrent();
    const auto* overlay = dynamic_cast<const CVWorldNodeOverlay*>(counter);
    if (!lens || !overlay) return from;
    const auto corners = overlay->GetCorners();
    const qmVector middle = (corners[0] + corners[2]) * 0.5f;
    // Halfway in time it has gone a quarter of the way and is lifted by 50; at both ends the lift
    // is 0.
    return qmVectorLerp(from, CFindBehind(*lens, middle.x, middle.y, Scale), part * part) +
           qmVector{0, Up * qmSin(part * qmPi), 0};
}

// ---- Figures

CVOverlayRectangle CFindOnScreen(const CVWorldNode& figure, const qmVector& inFigure, float halfWidth,
                                 float halfHeight) {
    const CVCameraContext* cameras = figure.GetWorld().m_pxCameraContext.Get();
    const CVCamera* lens = cameras ? cameras->GetCamera() : nullptr;
    if (!lens) return {};
    constexpr float Nearest = 10, FarOut = 1000;
    const CVTransform view = lens->GetView();
    const qmVector way = qmMatrixTransformPoint(figure.m_pxWorldTransform->GetMatrix(), inFigure) - view.m_xPosition;
    const float depth = qmDot(way, qmQuatAxisZ(view.m_xRotation));
    float x = qmDot(way, qmQuatAxisX(view.m_xRotation)), y = qmDot(way, qmQuatAxisY(view.m_xRotation));
    // Avoids dividing by a tiny or negative depth. The rectangle has no size, so it shares no area
    // with others.
    if (depth < Nearest) return {std::copysign(FarOut, x), std::copysign(FarOut, x), 0, 0};
    const float scale = GetScale(*lens) / depth;
    x *= scale, y *= scale, halfWidth *= scale, halfHeight *= scale;
    return {x - halfWidth, x + halfWidth, y + halfHeight, y - halfHeight};
}

qmVector CFindFace(const CVWorldNode& figure) {
    constexpr float AboveJoint = 16, Tall = 100;
    const auto* body = dynamic_cast<const CVWorldNodeAdvanced*>(&figure);
    const CVActorResource* actor = body ? body->GetActor() : nullptr;
    const qaNodeInstance* joint = actor && actor->GetInstance() ? actor->FindBone("j_spine_4_head") : nullptr;
    // Without a head joint the face is taken to be 116 above the figure's origin.
    const qmVector neck = joint ? joint->m_xMatrix.Row(3) : qmVector{0, Tall, 0};
    return neck + qmVector{0, AboveJoint, 0};
}

CVOverlayRectangle CFindHead(const CVWorldNode& figure) {
    constexpr float HalfWidth = 22, HalfHeight = 20;
    return CFindOnScreen(figure, CFindFace(figure), HalfWidth, HalfHeight);
}
