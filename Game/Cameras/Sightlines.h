// The lines from a camera to whom it shows, and what stands in them: things, people and animals.
#pragma once

#include <optional>
#include <vector>

#include "Game/Common/Tasks.h"
#include "Veltra/World/NodeAdvanced.h"

struct CSightlines {
    using Lines = std::vector<qmVector>;  // from the eye

    CSightlines(const CVTransform& camera, const qmVector& feet);
    CSightlines(const CVTransform& camera, const qmVector& feet, const qmVector& partner);  // to both, and between them
    CSightlines(const CVTransform& camera, const CPhotoSight& sight);

    qmVector m_xEye;
    Lines m_xBody;    // but for the legs
    Lines m_xWhole;   // from head to foot
    Lines m_xBeside;  // to hands and what they hold: a post would hide them
    Lines m_xAround;  // all over the picture

    bool m_bPortrait = false;          // then nothing stands before the lens, however low
    std::optional<qmVector> m_xOffer;  // where she can do something
    bool m_bSoon = false;              // the camera isn't there yet

private:
    CSightlines(const CVTransform& camera, const qmVector& feet, Lines body);
};

// Half seen it would lie over the picture like a veil. With 0 it would not be drawn at all, and not be moved, either.
constexpr float CGone = 0.01f, CFaint = 0.1f;
constexpr float CFromBehind = 0.001f;  // where it has no faces that could fade: it comes and goes at once

// How much may be seen of something that stands there, so that it hides nothing: 1 is all.
float CGetOpacity(const CVWorldNode& node, const qaActorInstance& actor, const CSightlines& lines);
float CGetFigureOpacity(const CVWorldNode& figure, const CSightlines& lines);  // as if it were somebody

bool CIsThin(const CVWorldNode& node);                                         // as a lamp post is
bool CIsNear(const CVWorldNode& node, const qmVector& place, float distance);  // any part of it
