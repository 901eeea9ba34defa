/*
 * Gives the light at a point from a grid of colours that fills a box. Load makes the node known to
 * its room, or else to its sector, and settles the name under which Activate requests the grid;
 * Deactivate lets the grid go. GetColourAt rests on SampleColour, which takes the point into the
 * node's space, limits it to the box and blends the eight cells around it.
 */
#include "Veltra/World/Nodes/LightMatrix.h"

#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/Sector.h"

void CVWorldNodeLightMatrix::Load(CVNodeRecord& record) {
    CVWorldNode::Load(record);
    m_xColoursName = GetId();
    (GetRoom() ? GetRoom()->m_xLightMatrix : GetSector()->m_xLightMatrix) = GetRef();
}

void CVWorldNodeLightMatrix::Activate() {
    CVWorldNode::Activate();
    m_pxColours =
        Request(MakeRef<CVGenericResource<qdLightMatrix>>(CVResourceType::LightMatrix, Name(), m_xColoursName),
                CVResourceSource(GetRecord<Record>().m_iSource));
}

void CVWorldNodeLightMatrix::CopyTo(CVWorldNode& target) const {
    CVWorldNode::CopyTo(target);
    static_cast<CVWorldNodeLightMatrix&>(target).m_xColoursName = m_xColoursName;
}

void CVWorldNodeLightMatrix::Deactivate() {
    m_pxColours = nullptr;
    CVWorldNode::Deactivate();
}

namespace {
struct Place {
    int m_iCell;
    float m_fPart;  // of the way to the next one
};
}  // namespace

// The value has to lie within the range already, so that the cut to int rounds down. With 5 cells
// from 0 to 10, a value of 4 gives 1.6: cell 1, and 0.6 of the way to cell 2. A range without
// extent gives cell 0.
static Place FindPlace(float value, float minimum, float maximum, int cells) {
    float place = maximum > minimum ? float(cells - 1) * (value - minimum) / (maximum - minimum) : 0;
    return {int(place), place - float(int(place))};
}

std::optional<qColour> CVWorldNodeLightMatrix::GetColourAt(const qmVector& point) const {
    const auto [colour, isInside] = SampleColour(point);
    if (!isInside) return {};
    return colour;
}

std::pair<qColour, bool> CVWorldNodeLightMatrix::SampleColour(const qmVector& point) const {
    const qdLightMatrix* colours = m_pxColours ? m_pxColours->Get() : nullptr;
    if (!colours) return {qWhite, false};
    qmVector p = m_pxWorldTransform ? qmMatrixTransformPoint(m_pxWorldTransform->GetInverseMatrix(), point) : point;
    const qmVector &minimum = GetRecord<Record>().m_xMinimum, &maximum = GetRecord<Record>().m_xMaximum;
    auto limit = [](float value, float low, float high) { return std::min(std::max(low, value), high); };
    const qmVector nearest{limit(p.x, minimum.x, maximum.x), limit(p.y, minimum.y, maximum.y),
                           limit(p.z, minimum.z, maximum.z)};
    const Place x = FindPlace(nearest.x, minimum.x, maximum.x, colours->m_iSizeX),
                y = FindPlace(nearest.y, minimum.y, maximum.y, colours->m_iSizeY),
                z = FindPlace(nearest.z, minimum.z, maximum.z, colours->m_iSizeZ);

    // The eight cells around the point, each weighed by how near it is.
    float red = 0, green = 0, blue = 0;
    for (int corner = 0; corner < 8; ++corner) {
        float weight = 1;
        // Bit 0 of the corner takes the next cell along x, bit 1 along y, bit 2 along z, so corner
        // 5 is the next one in x and z. The eight weights add up to 1, which keeps the blend
        // within the range of its cells.
        auto pick = [&](const Place& place, int bit) {
            bool next = corner >> bit & 1;
            weight *= next ? place.m_fPart : 1 - place.m_fPart;
            return place.m_iCell + next;
        };
        int cellX = pick(x, 0), cellY = pick(y, 1), cellZ = pick(z, 2);
        if (weight == 0) continue;  // a cell without weight may lie outside of the matrix
        qColour cell = qdGetLightMatrixElement(*colours, cellX, cellY, cellZ).value_or(qWhite);
        red += weight * float(cell.r), green += weight * float(cell.g), blue += weight * float(cell.b);
    }
    // Limiting leaves a value within the box untouched, so the exact comparison holds. Points on
    // the faces count as inside.
    const bool isInside = nearest.x == p.x && nearest.y == p.y && nearest.z == p.z;
    return {{uint8_t(red), uint8_t(green), uint8_t(blue), 127}, isInside};
}
