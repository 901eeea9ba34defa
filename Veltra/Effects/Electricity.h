// A flickering bolt between two nodes.
#pragma once

#include "Veltra/Effects/Effect.h"
#include "Veltra/Records/Classes/Effects.h"

class CVWorldNodeElectricityEffect : public CVWorldNodeEffect {
public:
    CVWorldNodeElectricityEffect() { m_iPasses = CVPassTranslucent; }

    void Update() override;
    bool UpdateBounds() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    // Both ends: those of the nodes that the settings name, else its own place.
    std::pair<qmVector, qmVector> GetEnds(const CECDefaultSingleElectricityEffect& settings) const;

    void PlacePoints(const CECDefaultSingleElectricityEffect& settings);

    std::vector<qmVector> m_axPoints;
};
