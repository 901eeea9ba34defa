#include "Game/Cameras/SeeThrough.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/Prop.h"

using CSights = std::vector<qmVector>;  // from the eye

// All over somebody's body, but for the legs: these may well be behind a bench.
static CSights LookAt(const CVWorldNode& shown, const CVTransform& camera) {
    constexpr float Heights[] = {65, 92, 120}, HalfWidth = 14;
    CSights sights;
    for (float height : Heights) {
        for (float side : {-HalfWidth, 0.0f, HalfWidth}) {
            sights.push_back(shown.m_pxWorldTransform->m_xPosition + qmVector{0, height, 0} +
                             qmQuatAxisX(camera.m_xRotation) * side - camera.m_xPosition);
        }
    }
    return sights;
}

// All over the picture, as far as things are large in it.
static CSights LookAround(const CVTransform& camera) {
    constexpr float Near = 230;
    CSights sights;
    for (float y : {-0.35f, -0.12f, 0.12f, 0.35f}) {
        for (float x : {-0.45f, -0.27f, -0.09f, 0.09f, 0.27f, 0.45f}) {
            sights.push_back(qmQuatRotateVector(camera.m_xRotation, qmVector{x, y, 1} * Near));
        }
    }
    return sights;
}

// How many of them end at the model. Its faces are drawn only from before, where their corners go round against the
// clock.
static size_t CountHidden(const CSights& sights, const qmVector& eye, const qaMeshData& mesh) {
    auto ends = [&](const qmVector& way, const qaMeshTriangle& triangle) {
        const qmVector& corner = mesh.m_axPositions[triangle.m_aiVertices[0]];
        qmVector u = mesh.m_axPositions[triangle.m_aiVertices[1]] - corner,
                 v = mesh.m_axPositions[triangle.m_aiVertices[2]] - corner, normal = qmCross(u, v);
        float whole = -qmDot(way, normal);
        if (whole <= 0) return false;
        qmVector turned = qmCross(eye - corner, way);
        float along = qmDot(eye - corner, normal), partU = qmDot(v, turned), partV = -qmDot(u, turned);
        return along >= 0 && along <= whole && partU >= 0 && partV >= 0 && partU + partV <= whole;
    };
    return size_t(std::ranges::count_if(sights, [&](const qmVector& way) {
        return std::ranges::any_of(mesh.m_axTriangles, [&](const qaMeshTriangle& t) { return ends(way, t); });
    }));
}

// A wall has a face on one side only. Things have faces all around, and no front.
static bool IsWall(const qaMeshData& mesh) {
    qmVector facing{0, 0, 0};
    float area = 0;
    for (const qaMeshTriangle& triangle : mesh.m_axTriangles) {
        const auto& [a, b, c] = triangle.m_aiVertices;
        const qmVector& corner = mesh.m_axPositions[a];
        qmVector normal = qmCross(mesh.m_axPositions[b] - corner, mesh.m_axPositions[c] - corner);
        facing += normal;
        area += qmVectorLength(normal);
    }
    facing.y = 0;
    constexpr float MostlyOneWay = 0.3f;
    return qmVectorLength(facing) > MostlyOneWay * area;
}

static bool IsNear(const CVWorldNode& node, const qmVector& eye, float distance) {
    const qmVector &low = node.m_xBoundsMinimum, &high = node.m_xBoundsMaximum,
                   at = eye - node.m_pxWorldTransform->m_xPosition;
    qmVector nearest{std::clamp(at.x, low.x, high.x), std::clamp(at.y, low.y, high.y), std::clamp(at.z, low.z, high.z)};
    return qmDistance(at, nearest) < distance;
}

constexpr float Faded = 0.2f, Ghostly = 0.06f;  // the latter is large in the picture, or hides her

static float GetOpacity(const CVWorldNode& thing, const qaActorInstance& actor, const qmVector& eye,
                        const CSights& body, const CSights& around) {
    if (!IsNear(thing, eye, qmVectorLength(body[0]))) return 1;
    qaMeshData mesh = qaGatherMeshData(actor);
    const bool isInTheWay = CountHidden(body, eye, mesh) > 1 || CountHidden(around, eye, mesh) > around.size() / 8;
    return isInTheWay && !IsWall(mesh) ? Ghostly : 1;  // without a wall one would see behind the scenery
}

// Not the ground, which may be an object with a body, too.
static bool IsFigure(const CVWorldNode& node) {
    constexpr float Widest = 300;
    const qmVector size = node.m_xBoundsMaximum - node.m_xBoundsMinimum;
    return std::max(size.x, size.z) < Widest;
}

// People and animals are as good as upright pillars.
static float GetFigureOpacity(const CVWorldNode& figure, const qmVector& eye, const CSights& body) {
    const qmVector at = figure.m_pxWorldTransform->m_xPosition - eye;
    const float top = at.y + figure.m_xBoundsMaximum.y, distance = std::hypot(at.x, at.z);
    auto countHidden = [&](float radius) {
        return std::ranges::count_if(body, [&](const qmVector& way) {
            float along = (way.x * at.x + way.z * at.z) / (way.x * way.x + way.z * way.z);
            return along > 0 && along < 1 && way.y * along < top &&
                   std::hypot(way.x * along - at.x, way.z * along - at.z) < radius;
        });
    };
    constexpr float Radius = 26, Close = 90, Near = 170, FarBelow = -90;
    if (top < FarBelow) return 1;  // a cat at her feet
    if (distance < Close) return 0;
    if (distance < Near) return countHidden(2 * Radius) > 2 ? Ghostly : 1;
    return countHidden(Radius) > 2 ? Faded : 1;
}

void CSeeThrough::Update(CVMode_World& world, const CVTransform& camera, const CVWorldNode* shown) {
    constexpr float Seconds = 0.25f, Cut = 100;
    const qmVector& eye = camera.m_xPosition;
    const float step = qmDistance(eye, std::exchange(m_xEye, eye)) > Cut ? 1 : g_fFrameTime / Seconds;
    const CSights body = shown ? LookAt(*shown, camera) : CSights(), around = LookAround(camera);
    const qmVector toShown = shown ? shown->m_pxWorldTransform->m_xPosition - eye : qmVector();
    // Who looks through a camera isn't seen, and everybody else is.
    constexpr float Head = 25;
    const bool isOwnView = shown && std::hypot(toShown.x, toShown.z) < Head;
    auto fade = [&](CVWorldNode& node, auto getOpacity) {
        CVActorResource* actor = static_cast<CVWorldNodeProp&>(node).GetActor();
        if (!actor || !actor->GetInstance()) return;
        float goal = 1;
        if (isOwnView) {
            goal = &node == shown ? 0 : 1;
        } else if (shown && &node != shown) {
            goal = getOpacity(node, *actor->GetInstance());
        }
        actor->m_fOpacity = std::clamp(goal, actor->m_fOpacity - step, actor->m_fOpacity + step);
    };
    for (const Ref<CVSector>& sector : world.GetSectors()) {
        sector->ForEach(CVNodeType::Prop, [&](CVWorldNode& node) {
            if (!node.Has(CNodeFades)) return;
            fade(node, [&](const CVWorldNode& thing, const qaActorInstance& actor) {
                return GetOpacity(thing, actor, eye, body, around);
            });
        });
        sector->ForEach(CVNodeType::SimObject, [&](CVWorldNode& node) {
            if (!IsFigure(node)) return;
            fade(node, [&](const CVWorldNode& figure, const qaActorInstance&) {
                return GetFigureOpacity(figure, eye, body);
            });
        });
    }
}
