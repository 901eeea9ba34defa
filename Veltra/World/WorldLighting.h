// What shines on the things that a world draws. The display has eight lights, which stand for those of a table in turn.
#pragma once

#include <vector>

#include "Quessa/Display/Colour.h"
#include "Veltra/View/LightingContext.h"
#include "Veltra/World/LightTable.h"

// What becomes of a world's lights; the option "managelights" has the same numbers.
enum class CVLightManagement { None, AllShine, NearestShine };

class CVWorldLighting {
public:
    explicit CVWorldLighting(const CVMode_World& world) : m_xWorld(world) {}

    void Begin(const Ref<CVLightingContext>& context);
    // Of the lights of nodes; null: none shine.
    const Ref<CVLightingContext>& GetContext() const { return m_pxContext; }
    void SetCapacity(size_t lights) { m_xViewLights = CVLightTable(lights); }
    void ResetLightTable() { m_xViewLights.Reset(); }  // the view is another one, whose lights needn't fade in

    // Chooses the lights for the camera that the next things are drawn for.
    void BeginView();

    void BeginNode(const CVWorldNode& node) const;  // which is drawn next

    // Whether lights are chosen for each thing that is drawn, also where none are for the view.
    bool IsSelecting() const { return m_eManagement == CVLightManagement::NearestShine; }

    // From now on the lights of this table shine on what is drawn; null: none do.
    void ApplyLights(const CVLightTable* table);

    // From now on the lights of the whole view shine on what is drawn.
    void ApplyViewLights();
    const CVLightTable& GetViewLights() const { return m_xViewLights; }

    // The ambient colour where the node is, or without one where the camera is.
    qColour GetAmbientColour(const CVWorldNode* node, bool inShade = true) const;

private:
    const CVMode_World& m_xWorld;
    CVLightManagement m_eManagement = CVLightManagement::None;
    Ref<CVLightingContext> m_pxContext;
    std::vector<Ref<CVLight>> m_apxLights;
    CVLightTable m_xViewLights{0};
    bool m_bViewLightsShine = false;
};
