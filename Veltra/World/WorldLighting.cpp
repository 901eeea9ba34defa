/*
 * Picks the lights and the ambient colour for what a world draws next. When lights are selected, a
 * small pool of display lights is filled from a light table, entry by entry: BeginView does so for
 * the view, ApplyLights for another table. m_bViewLightsShine remembers whether the pool holds the
 * view's lights, so that ApplyViewLights doesn't fill it again for nothing. Begin has to come
 * first, as it sets the mode and the context that the rest depends on.
 */
#include "Veltra/World/WorldLighting.h"

#include <algorithm>
#include <optional>

#include "Quessa/Actor/Drawing/Light.h"
#include "Veltra/Core/Options.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/Nodes/LightMatrix.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/WorldMode.h"

void CVWorldLighting::Begin(const Ref<CVLightingContext>& context) {
    constexpr size_t MostLights = 8;
    m_eManagement = CVLightManagement(CVOptions::Get().GetInt("managelights", "ml", 2));
    if (m_eManagement != CVLightManagement::None) m_pxContext = context;
    if (!IsSelecting()) return;
    // The pool is topped up, so a second call adds nothing once it has eight. Without a context it
    // stays empty.
    while (m_pxContext && m_apxLights.size() < MostLights) {
        m_apxLights.push_back(m_pxContext->AddLight(nullptr, false));
    }
}

void CVWorldLighting::BeginView() {
    constexpr uint32_t ViewLights = 0xfff;
    if (!IsSelecting() || !m_xViewLights.HasRoom()) return;
    m_xViewLights.SelectLights(m_xWorld, nullptr, ViewLights);
    // The table has just been chosen anew. With the flag still set, ApplyViewLights would return
    // at once and leave the lights of the previous choice shining.
    m_bViewLightsShine = false;
    ApplyViewLights();
    qaSetAmbientColour(GetAmbientColour(nullptr));
}

void CVWorldLighting::BeginNode(const CVWorldNode& node) const {
    if (!IsSelecting()) qaSetAmbientColour(GetAmbientColour(&node, false));
}

void CVWorldLighting::ApplyLights(const CVLightTable* table) {
    m_bViewLightsShine = false;
    if (!m_pxContext) return;
    m_pxContext->DisableAllLights();
    if (!table) return;
    // Entries beyond the pool are left out: of a table with 12, the first 8 get a light.
    for (size_t i = 0; i < std::min(table->GetEntries().size(), m_apxLights.size()); ++i) {
        const auto& [node, weight] = table->GetEntries()[i];
        const auto* light = node.As<CVWorldNodeLight>();
        bool reaches = light && light->EvaluateLight(m_apxLights[i]->m_xLight, table->GetPosition(),
                                                     2 * table->GetRadius(), weight);
        if (reaches) m_pxContext->EnableLight(*m_apxLights[i], true);
    }
}

void CVWorldLighting::ApplyViewLights() {
    if (m_bViewLightsShine) return;
    ApplyLights(&m_xViewLights);
    m_bViewLightsShine = true;
}

// The ambient colour of a room or a sector, if it has one of its own.
static std::optional<qColour> GetOwnAmbientColour(const CVAtmosphere& atmosphere, const ECNodeRef* lightMatrix,
                                                  const qmVector& position) {
    // The matrix goes before the atmosphere's own colour. Its 200 becomes 100, its 255 becomes
    // 127.
    if (const auto* matrix = lightMatrix ? lightMatrix->As<CVWorldNodeLightMatrix>() : nullptr) {
        // A matrix holds colours up to 255, lights have them up to 127.
        if (auto c = matrix->GetColourAt(position))
            return qColour{uint8_t(c->r / 2), uint8_t(c->g / 2), uint8_t(c->b / 2), 127};
    }
    if (!atmosphere.m_bOwnAmbientColour) return {};
    return atmosphere.GetAmbientColour();
}

// Asks from the narrowest place to the widest: room, sector, global sector, then white. The first
// colour found wins.
qColour CVWorldLighting::GetAmbientColour(const CVWorldNode* node, bool inShade) const {
    const CVCamera* camera = CVCamera::GetCurrent();
    qmVector position = camera ? camera->GetView().m_xPosition : qmVector();
    // A node without a world transform is taken to be where the camera is.
    if (node && node->m_pxWorldTransform) position = node->m_pxWorldTransform->m_xPosition;
    std::optional<qColour> colour;
    const CVWorldNodeRoom* room = node ? node->GetRoom() : m_xWorld.GetCurrentRoom();
    auto shadeOf = [inShade](const auto& place) { return inShade ? &place.m_xLightMatrix : nullptr; };
    if (room) colour = GetOwnAmbientColour(room->GetSettings().m_xAtmosphere, shadeOf(*room), position);
    const CVSector* sector = node ? node->GetSector() : m_xWorld.GetCurrentSector();
    if (!colour && sector) colour = GetOwnAmbientColour(sector->m_xAtmosphere, shadeOf(*sector), position);
    if (colour) return *colour;
    const CVSector* everywhere = m_xWorld.GetGlobalSector();
    return everywhere ? everywhere->m_xAtmosphere.GetAmbientColour() : qWhite;
}
