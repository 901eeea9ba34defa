/*
 * Stamps flat sole shapes onto snow and lets them fade with the game's total time. Adding a print
 * searches the world's snow props for one under the foot and interpolates its height there; if
 * none fits, nothing is stored. Drawing first drops what has expired, then sends all remaining
 * prints as one batch of triangles.
 */
#include "Game/Characters/SnowPrints.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "Game/World/Queries.h"
#include "Quessa/Actor/Actor.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/Prop.h"
#include "Veltra/World/WorldMode.h"

constexpr float Lasts = 40;  // seconds

// How high it lies above level ground there.
static std::optional<float> FindHeight(const qaMeshData& snow, const qmVector& place) {
    for (const qaMeshTriangle& triangle : snow.m_axTriangles) {
        const auto& [a, b, c] = triangle.m_aiVertices;
        const qmVector &corner = snow.m_axPositions[a], u = snow.m_axPositions[b] - corner,
                       v = snow.m_axPositions[c] - corner, at = place - corner;
        // Seen from above, the place is corner + partU * u + partV * v. With corners (0, 0, 0),
        // (10, 2, 0) and (0, 4, 10), a place at x 5, z 2 has shares 0.5 and 0.2, so its height is
        // 1.8. An upright triangle makes whole 0, and the infinite or NaN shares then fail the
        // test.
        const float whole = u.x * v.z - u.z * v.x;
        const float partU = (at.x * v.z - at.z * v.x) / whole, partV = (u.x * at.z - u.z * at.x) / whole;
        if (partU >= 0 && partV >= 0 && partU + partV <= 1) return corner.y + partU * u.y + partV * v.y;
    }
    return {};
}

bool CSnowPrints::Add(CVMode_World& world, const qmVector& foot, const qmVector& ahead) {
    constexpr float Above = 0.8f, Deepest = 20;
    std::optional<float> height;
    for (const Ref<CVSector>& sector : world.GetSectors()) {
        sector->ForEach(CVNodeType::Prop, [&](CVWorldNode& node) {
            if (height || !node.Has(CNodeSnow) || !CIsOverPlace(node, foot)) return;
            const CVActorResource* actor = static_cast<CVWorldNodeProp&>(node).GetActor();
            if (actor && actor->GetInstance()) height = FindHeight(qaGatherMeshData(*actor->GetInstance()), foot);
        });
    }
    // A foot above the snow, as on a bridge over it, leaves no print, nor does one more than 20
    // below its surface.
    if (!height || *height < foot.y || *height > foot.y + Deepest) return false;
    m_axPrints.push_back({{foot.x, *height + Above, foot.z}, ahead, {-ahead.z, 0, ahead.x}, g_fTotalTime});
    return true;
}

// Prints are appended in order of time and last equally long, so the expired ones are at the
// front, and once they are gone none has less than 0 seconds left.
void CSnowPrints::Draw() {
    while (!m_axPrints.empty() && m_axPrints.front().m_fMade + Lasts < g_fTotalTime) m_axPrints.pop_front();
    if (m_axPrints.empty()) return;
    constexpr float Fades = 10, Opacity = 100;
    constexpr float Sole[][2] = {{-10, -3}, {-3, -4}, {9, -5}, {12, 0}, {9, 5}, {-3, 4}, {-10, 3}};
    std::vector<qdVertex> corners;
    for (const Print& print : m_axPrints) {
        const float left = print.m_fMade + Lasts - g_fTotalTime;
        // 35 seconds after the step 5 are left, half of the fading time, so alpha is 50.
        const qColour shade{170, 186, 222, uint8_t(Opacity * std::min(left / Fades, 1.0f))};
        auto add = [&](const float(&corner)[2]) {
            const qmVector at = print.m_xPlace + print.m_xAhead * corner[0] + print.m_xAside * corner[1];
            corners.push_back({.x = at.x, .y = at.y, .z = at.z, .m_xColour = shade});
        };
        for (size_t i = 2; i < std::size(Sole); ++i) {
            for (size_t corner : {size_t(0), i - 1, i}) add(Sole[corner]);
        }
    }
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, 1), mode(QRENDERSTATE_BLENDMODE, qdBlendAlpha),
        depth(QRENDERSTATE_ZWRITE, 0), light(QRENDERSTATE_LIGHTING, 0), cull(QRENDERSTATE_CULLMODE, 0);
    qdSetProjectionMode(qdProjection::Perspective);
    // The corners are already in world space.
    qdSetIdentityObjectMatrix();
    qdSetTexture(0, nullptr);
    qdDrawPrimitive(QPRIM_TRILIST, corners);
}
