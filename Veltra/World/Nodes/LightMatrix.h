// A box full of colours that tell how light falls in its room or sector: whoever is in it takes its ambient colour from
// there.
#pragma once

#include "Quessa/Display/LightMatrix.h"
#include "Veltra/Resources/GenericResource.h"
#include "Veltra/World/Node.h"

struct CVLightMatrixRecord : CVNodeRecord {
    ECSourceChoice m_iSource = CVResourceSource::Any;
    qmVector m_xMinimum, m_xMaximum;

    void Fields(CVFieldList& list) override {
        CVNodeRecord::Fields(list);
        LIST(m_iSource, m_xMinimum, m_xMaximum);
    }
};

class CVWorldNodeLightMatrix : public CVWorldNode {
public:
    using Record = CVLightMatrixRecord;

    CVWorldNodeLightMatrix() : CVWorldNode(CVNodeType::LightMatrix) {}

    void Load(CVNodeRecord& record) override;
    void CopyTo(CVWorldNode& target) const override;
    void Activate() override;
    void Deactivate() override;

    // Nothing outside of the box, or while the colours are not loaded.
    std::optional<qColour> GetColourAt(const qmVector& point) const;

    // The colour there, and whether the point is in the box: outside it is that of the nearest face.
    std::pair<qColour, bool> SampleColour(const qmVector& point) const;

private:
    Ref<CVGenericResource<qdLightMatrix>> m_pxColours;
    Name m_xColoursName;  // the node's own, also in its copies
};
