#include "Game/Characters/FigureShadow.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "Game/Common/Hub.h"
#include "Quessa/Actor/Drawing/Shadow.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Veltra/World/LightTable.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/WorldMode.h"

// Of the strongest light that reaches it, up to 127.
static float GetBrightness(const CSimulationObject& figure, uint32_t lightGroups) {
    constexpr size_t Most = 4;
    CVLightTable lights(Most);
    lights.SelectLights(figure.GetWorld(), &figure, lightGroups);
    float most = 0;
    for (const CVLightTable::Entry& entry : lights.GetEntries()) {
        qaLight light;
        const auto* node = entry.m_xLight.As<CVWorldNodeLight>();
        if (!node || !node->EvaluateLight(light, lights.GetPosition(), lights.GetRadius(), entry.m_iWeight)) continue;
        const qColour& colour = light.m_xColour;
        most = std::max(most, 0.3f * colour.r + 0.59f * colour.g + 0.11f * colour.b);
    }
    return most / 2;  // a light counts up to 255
}

// A place on the ground, seen from above.
struct GroundPoint {
    float x, z;
};

// Those that all others lie between, in their order round them.
static std::vector<GroundPoint> FindOutline(std::vector<GroundPoint> points) {
    std::ranges::sort(points, {}, [](const GroundPoint& point) { return std::pair(point.x, point.z); });
    std::vector<GroundPoint> outline;
    auto add = [&](const GroundPoint& next, size_t kept) {
        while (outline.size() > kept) {
            const GroundPoint &last = outline.back(), &before = outline[outline.size() - 2];
            if ((last.x - before.x) * (next.z - before.z) > (last.z - before.z) * (next.x - before.x)) break;
            outline.pop_back();
        }
        outline.push_back(next);
    };
    for (const GroundPoint& point : points) add(point, 1);
    const size_t there = outline.size();
    for (size_t i = points.size() - 1; i-- > 0;) add(points[i], there);
    outline.pop_back();
    return outline;
}

// All that lies within the outline, from below the ground to above it.
static void AddVolume(qaMeshBlock& mesh, const std::vector<GroundPoint>& outline, float ground, float above) {
    constexpr float Below = 8;
    const size_t first = mesh.m_axVertices.size(), count = outline.size();
    for (const GroundPoint& point : outline) {
        mesh.m_axVertices.push_back({point.x, ground - Below, point.z});
        mesh.m_axVertices.push_back({point.x, ground + above, point.z});
    }
    auto add = [&](size_t a, size_t b, size_t c) {
        for (size_t corner : {a, b, c}) mesh.m_aiIndices.push_back(uint16_t(first + corner));
    };
    for (size_t i = 0; i < count; ++i) {
        const size_t low = 2 * i, next = 2 * ((i + 1) % count);
        add(low, low + 1, next);
        add(next, low + 1, next + 1);
        if (i < 2) continue;
        add(0, low - 2, low);
        add(1, low + 1, low - 1);
    }
}

// Where the balls of the figure keep the sun from the ground. The sun is so far to that side for each unit of height.
static qaMeshBlock FindShadow(const qaActorInstance& figure, const GroundPoint& sun, float above) {
    const float ground = figure.m_xPosition.y;
    qaMeshBlock shadow;
    for (const qaNodeInstance& node : figure.m_axNodes) {
        const qaMeshBlock* ball = node.m_pxNode->m_pxMesh.get();
        if (!ball || ball->m_axVertices.empty()) continue;
        const qmMatrix place = qaGetNodeWorldMatrix(figure, node);
        std::vector<GroundPoint> points;
        for (const qdVertex& vertex : ball->m_axVertices) {
            const qmVector point = qmMatrixTransformPoint(place, {vertex.x, vertex.y, vertex.z});
            const float height = std::max(point.y - ground, 0.0f);
            points.push_back({point.x - sun.x * height, point.z - sun.z * height});
        }
        AddVolume(shadow, FindOutline(points), ground, above);
    }
    return shadow;
}

void CDrawFigureShadow(const CSimulationObject& figure, CVActorResource* shadow, uint32_t lightGroups) {
    if (!qdIsSeen()) return;
    constexpr float Near = 500, Far = 1000, Strength = 2, Darkest = 110;
    const CVActorResource* actor = figure.GetActor();
    float seen = (Far * Far - figure.m_fCameraDistance) / (Far * Far - Near * Near);
    if (!shadow || !shadow->GetInstance() || !actor || !actor->m_bVisible || seen <= 0) return;
    float darkness =
        std::min(Strength * GetBrightness(figure, lightGroups), Darkest) * std::min(seen, 1.0f) * actor->m_fOpacity;
    // From all over the sun, and from the sky above, which counts double: so it is darkest at the feet, where she
    // stands on the ground, and the softer, the higher up is what casts it.
    constexpr GroundPoint Suns[] = {{-0.65f, -0.66f}, {-0.71f, -0.65f}, {-0.64f, -0.72f}, {-0.60f, -0.61f}, {0, 0}};
    const int part = int(darkness / std::size(Suns));
    if (part == 0) return;
    shadow->SetTransform(figure.m_pxWorldTransform);
    shadow->CopyPose(*actor);
    shadow->ApplyTransform();  // people share theirs
    // Snow and steps are seldom higher. Indoors the ground is even, and a wall would get a grey strip.
    const bool isIndoors = CHub::Find() && !CHub::Get().AllowsSkates(figure);
    const float above = isIndoors ? 2 : 20;
    const qmMatrix objectMatrix = qdGetView().m_xObjectMatrix;
    qdSetIdentityObjectMatrix();
    for (const GroundPoint& sun : Suns) {
        const qaMeshBlock volumes = FindShadow(*shadow->GetInstance(), sun, above);
        qaBeginStencilShadows();
        qaRenderShadowVolume(volumes, volumes.m_axVertices);
        const bool isAbove = sun.x == 0;
        qaFillStencilShadows(isAbove ? 2 * part : part);
    }
    qdSetObjectMatrix(objectMatrix);
}
