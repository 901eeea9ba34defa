#include "Game/Cameras/Sightlines.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <utility>

#include "Veltra/World/Nodes/Prop.h"

using Lines = CSightlines::Lines;

// ---- Whom and what they lead to

static Lines LookAt(const qmVector& feet, const CVTransform& camera, std::span<const float> heights,
                    std::span<const float> sides) {
    Lines sights;
    for (float height : heights) {
        for (float side : sides) {
            sights.push_back(feet + qmVector{0, height, 0} + qmQuatAxisX(camera.m_xRotation) * side -
                             camera.m_xPosition);
        }
    }
    return sights;
}

// All over somebody's body, but for the legs.
static Lines LookAt(const qmVector& feet, const CVTransform& camera) {
    constexpr float Heights[] = {65, 92, 120}, Sides[] = {-14, 0, 14};
    return LookAt(feet, camera, Heights, Sides);
}

// From head to foot.
static Lines LookAtAll(const qmVector& feet, const CVTransform& camera) {
    constexpr float Heights[] = {15, 30, 45, 60, 75, 90, 105, 120}, Sides[] = {-14, 0, 14};
    return LookAt(feet, camera, Heights, Sides);
}

// Beside somebody, where hands are and what they hold.
static Lines LookBeside(const qmVector& feet, const CVTransform& camera) {
    constexpr float Heights[] = {55, 80, 105, 130}, Sides[] = {-34, -25, 25, 34};
    return LookAt(feet, camera, Heights, Sides);
}

// All over two who talk, and between them.
static Lines LookAtBoth(const qmVector& feet, const qmVector& others, const CVTransform& camera) {
    Lines sights;
    for (float part : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f}) {
        const Lines more = LookAt(feet + (others - feet) * part, camera);
        sights.insert(sights.end(), more.begin(), more.end());
    }
    return sights;
}

// All over the picture and a little beside it, as far as things are large in it.
static Lines LookAround(const CVTransform& camera) {
    constexpr float Near = 170, Column = 0.2f;
    Lines sights;
    for (int row = 0; row < 4; ++row) {
        for (int column = -4; column < 4; ++column) {
            // Each row stands between the columns of the next, so that a thin post meets only half of them.
            const float x = (float(column) + (row % 2 ? 0.75f : 0.25f)) * Column, y = (float(row) - 1.5f) * 0.3f;
            sights.push_back(qmQuatRotateVector(camera.m_xRotation, qmVector{x, y, 1} * Near));
        }
    }
    return sights;
}

// All over what a photo is wanted of, as far as the sphere round it.
static Lines LookAt(const CPhotoSight& sight, const CVTransform& camera) {
    const qmVector way = sight.m_xPlace - camera.m_xPosition;
    const float apart = sight.m_fRadius / 2, free = 1 - sight.m_fRadius / qmVectorLength(way);
    Lines sights;
    for (float up : {-apart, 0.0f, apart}) {
        for (float side : {-apart, 0.0f, apart}) {
            sights.push_back((way + qmVector{0, up, 0} + qmQuatAxisX(camera.m_xRotation) * side) * free);
        }
    }
    return sights;
}

CSightlines::CSightlines(const CVTransform& camera, const qmVector& feet, Lines body)
    : m_xEye(camera.m_xPosition),
      m_xBody(std::move(body)),
      m_xWhole(LookAtAll(feet, camera)),
      m_xBeside(LookBeside(feet, camera)),
      m_xAround(LookAround(camera)) {}

CSightlines::CSightlines(const CVTransform& camera, const qmVector& feet)
    : CSightlines(camera, feet, LookAt(feet, camera)) {}

CSightlines::CSightlines(const CVTransform& camera, const qmVector& feet, const qmVector& partner)
    : CSightlines(camera, partner, LookAtBoth(partner, feet, camera)) {}

CSightlines::CSightlines(const CVTransform& camera, const CPhotoSight& sight)
    : CSightlines(camera, sight.m_xPlace, LookAt(sight, camera)) {}

// ---- What stands in them

bool CIsThin(const CVWorldNode& node) {
    constexpr float Widest = 150;
    const qmVector size = node.m_xBoundsMaximum - node.m_xBoundsMinimum;
    return std::max(size.x, size.z) <= Widest;
}

// How many of them end at the model. Its faces are drawn only from before, where their corners go round against the
// clock.
static size_t CountHidden(const Lines& sights, const qmVector& eye, const qaMeshData& mesh) {
    std::vector<bool> isHidden(sights.size());
    for (const qaMeshTriangle& triangle : mesh.m_axTriangles) {
        const qmVector& corner = mesh.m_axPositions[triangle.m_aiVertices[0]];
        const qmVector u = mesh.m_axPositions[triangle.m_aiVertices[1]] - corner,
                       v = mesh.m_axPositions[triangle.m_aiVertices[2]] - corner, normal = qmCross(u, v);
        const float along = qmDot(eye - corner, normal);
        if (along < 0) continue;
        for (size_t i = 0; i < sights.size(); ++i) {
            const float whole = -qmDot(sights[i], normal);
            if (whole <= 0 || along > whole) continue;
            const qmVector turned = qmCross(eye - corner, sights[i]);
            const float partU = qmDot(v, turned), partV = -qmDot(u, turned);
            if (partU >= 0 && partV >= 0 && partU + partV <= whole) isHidden[i] = true;
        }
    }
    return size_t(std::ranges::count(isHidden, true));
}

// Where it faces, as long as it is large.
static qmVector GetFacing(const qaMeshData& mesh, const qaMeshTriangle& triangle) {
    const auto& [a, b, c] = triangle.m_aiVertices;
    const qmVector& corner = mesh.m_axPositions[a];
    return qmCross(mesh.m_axPositions[b] - corner, mesh.m_axPositions[c] - corner);
}

// A house at a corner has two fronts, and the way between them is none.
static qmVector FindLargerFront(const qaMeshData& mesh, const qmVector& facing) {
    constexpr float SameWay = 0.7f;
    qmVector front{0, 0, 0};
    for (const qaMeshTriangle& triangle : mesh.m_axTriangles) {
        const qmVector normal = GetFacing(mesh, triangle);
        if (qmDot(normal, facing) > SameWay * qmVectorLength(normal) * qmVectorLength(facing)) front += normal;
    }
    return front;
}

// A wall has a face on one side only, as have a door and a picture on it: this is where it looks. Things have faces all
// around, and no front.
static std::optional<qmVector> FindFront(const qaMeshData& mesh) {
    qmVector facing{0, 0, 0};
    float area = 0;
    for (const qaMeshTriangle& triangle : mesh.m_axTriangles) {
        const qmVector normal = GetFacing(mesh, triangle);
        facing += normal;
        area += qmVectorLength(normal);
    }
    facing.y = 0;
    constexpr float MostlyOneWay = 0.3f;
    return qmVectorLength(facing) > MostlyOneWay * area ? std::optional(FindLargerFront(mesh, facing)) : std::nullopt;
}

// Hardly a face of it looks there: it stands against a wall, or is one.
static bool IsTurnedAway(const qmVector& eye, const qaMeshData& mesh) {
    constexpr float Hardly = 0.2f;
    float seen = 0, turnedAway = 0;
    for (const qaMeshTriangle& triangle : mesh.m_axTriangles) {
        const qmVector way = mesh.m_axPositions[triangle.m_aiVertices[0]] - eye;
        const float area = qmDot(GetFacing(mesh, triangle), qmVectorNormalise(way));
        (area < 0 ? seen : turnedAway) += std::abs(area);
    }
    return seen < Hardly * turnedAway;
}

// The lens is in a shop's front, between the glass and most of its goods.
static bool IsAmongGoods(const qmVector& eye, const qaMeshData& mesh, const qmVector& front) {
    constexpr float Glass = 18;  // before the goods
    const qmVector ahead = qmVectorNormalise(front);
    float nearest = std::numeric_limits<float>::max(), farthest = -nearest, area = 0, distances = 0;
    for (const qaMeshTriangle& triangle : mesh.m_axTriangles) {
        const float along = qmDot(mesh.m_axPositions[triangle.m_aiVertices[0]] - eye, ahead),
                    areaAhead = std::max(qmDot(GetFacing(mesh, triangle), ahead), 0.0f);
        area += areaAhead;
        distances += areaAhead * along;
        nearest = std::min(nearest, along), farthest = std::max(farthest, along);
    }
    const float depth = std::min(farthest - nearest, Glass);  // a poster has none, and is seen from close by
    return distances > -depth * area;
}

bool CIsNear(const CVWorldNode& node, const qmVector& place, float distance) {
    const qmVector &low = node.m_xBoundsMinimum, &high = node.m_xBoundsMaximum,
                   at = place - node.m_pxWorldTransform->m_xPosition;
    qmVector nearest{std::clamp(at.x, low.x, high.x), std::clamp(at.y, low.y, high.y), std::clamp(at.z, low.z, high.z)};
    return qmDistance(at, nearest) < distance;
}

// Large in the picture, before her or her hands, or right at the lens.
static bool HidesMuch(const CVWorldNode& thing, const qaMeshData& mesh, const CSightlines& lines, bool hasFront) {
    auto countHidden = [&](const Lines& sights) { return CountHidden(sights, lines.m_xEye, mesh); };
    const bool isThin = CIsThin(thing);
    if (countHidden(lines.m_xAround) > lines.m_xAround.size() / (isThin ? 16 : 10)) return true;
    if (countHidden(lines.m_xBody) > 1 || (isThin && !hasFront && countHidden(lines.m_xBeside) > 1)) return true;
    constexpr float Touching = 20;  // of a roof, one would only see the lower side
    return isThin && CIsNear(thing, lines.m_xEye, Touching);
}

static bool IsInTheWay(const CVWorldNode& thing, const qaMeshData& mesh, const CSightlines& lines, bool hasFront) {
    constexpr float Low = 45, Long = 220, BelowLens = 130, LowestWall = 250, Beside = 60;
    auto countHidden = [&](const Lines& sights) { return CountHidden(sights, lines.m_xEye, mesh); };
    const qmVector size = thing.m_xBoundsMaximum - thing.m_xBoundsMinimum;
    const float top = thing.m_pxWorldTransform->m_xPosition.y + thing.m_xBoundsMaximum.y;
    const bool isBelow = !lines.m_bPortrait && top < lines.m_xEye.y - Low, isLong = std::max(size.x, size.z) >= Long;
    // Without its boards the ice would end nowhere, unless she stands behind them.
    if (isBelow && isLong && countHidden(lines.m_xBody) < lines.m_xBody.size() / 3) return false;
    const bool isLow = isBelow && !isLong;
    // Before the lens it would be cut, and larger than she is.
    if (isLow && CIsNear(thing, lines.m_xEye, BelowLens)) return true;
    // It may hide her feet, and one sees what she runs against.
    if (isLow && countHidden(lines.m_xWhole) < lines.m_xWhole.size() / 4) return false;
    // Without a wall one would see behind the scenery.
    if (size.y > LowestWall && hasFront) return false;
    // What a button is for stays, unless she herself is behind it.
    const bool isOffered = lines.m_xOffer && CIsNear(thing, *lines.m_xOffer, Beside);
    if (isOffered) return countHidden(lines.m_xBody) > lines.m_xBody.size() / 2;
    return isLow || HidesMuch(thing, mesh, lines, hasFront);
}

static float GetThingOpacity(const CVWorldNode& thing, const qaActorInstance& actor, const CSightlines& lines) {
    if (!CIsNear(thing, lines.m_xEye, qmVectorLength(lines.m_xBody[0]))) return 1;
    const qaMeshData mesh = qaGatherMeshData(actor);
    const std::optional<qmVector> front = FindFront(mesh);
    const bool isBehind =
        front && !lines.m_bSoon && (IsTurnedAway(lines.m_xEye, mesh) || IsAmongGoods(lines.m_xEye, mesh, *front));
    if (isBehind) return CFromBehind;  // with its edges
    return IsInTheWay(thing, mesh, lines, front.has_value()) ? CGone : 1;
}

// People and animals are as good as upright pillars.
float CGetFigureOpacity(const CVWorldNode& figure, const CSightlines& lines) {
    const qmVector at = figure.m_pxWorldTransform->m_xPosition - lines.m_xEye;
    const float top = at.y + figure.m_xBoundsMaximum.y, distance = std::hypot(at.x, at.z);
    auto countHidden = [&](float radius) {
        return std::ranges::count_if(lines.m_xBody, [&](const qmVector& way) {
            float along = (way.x * at.x + way.z * at.z) / (way.x * way.x + way.z * way.z);
            return along > 0 && along < 1 && way.y * along < top &&
                   std::hypot(way.x * along - at.x, way.z * along - at.z) < radius;
        });
    };
    constexpr float Radius = 26, Close = 90, Near = 170, FarBelow = -90;
    if (top < FarBelow) return 1;  // a cat at her feet
    if (distance < Close) return 0;
    if (distance < Near) return countHidden(2 * Radius) > 2 ? 0 : 1;
    return countHidden(Radius) > 2 ? CGone : 1;
}

float CGetOpacity(const CVWorldNode& node, const qaActorInstance& actor, const CSightlines& lines) {
    return node.GetType() == CVNodeType::Prop ? GetThingOpacity(node, actor, lines) : CGetFigureOpacity(node, lines);
}
