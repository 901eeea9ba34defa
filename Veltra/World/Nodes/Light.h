// A light that stands in a world. The world chooses which of them shine on what it draws (LightTable.h).
#pragma once

#include "Veltra/World/NodeAdvanced.h"

class CVLightingContext;
struct CVLight;
struct qaLight;

enum class CVLightKind { None, Directional, Point, Spot };  // the numbers stand in world templates

// How it shines: of a directional light the distances in front of it at which it begins to fade and ends, of the others
// how fast they fade, and how wide the spot is (radians).
struct CVLightShape {
    ECChoice<"none, directional, point, spot"> m_iKind = CVLightKind::Directional;
    float m_fNear = 0, m_fFar = 0;  // no end when it is 0
    float m_fFalloff = 0.01f;
    float m_fConeAngle = 1;

    CVLightKind GetKind() const {
        bool isKnown = m_iKind >= 0 && m_iKind <= int32_t(CVLightKind::Spot);
        return isKnown ? CVLightKind(m_iKind) : CVLightKind::None;
    }
    void Fields(CVFieldList& list) {
        LIST(m_iKind);
        if (GetKind() == CVLightKind::Directional) LIST(m_fNear, m_fFar);
        if (GetKind() == CVLightKind::Point) LIST(m_fFalloff);
        if (GetKind() == CVLightKind::Spot) LIST(m_fFalloff, m_fConeAngle);
    }
};

struct CVLightRecord : CVAdvancedNodeRecord {
    int32_t m_aiReserved[5] = {};
    ECNodeRef m_pxZone;
    uint8_t m_aiColour[3] = {127, 127, 127};
    CVLightShape m_xShape;

    void Fields(CVFieldList& list) override {
        CVAdvancedNodeRecord::Fields(list);
        LIST(m_aiReserved, m_pxZone, m_aiColour);
        m_xShape.Fields(list);
    }
};

class CVWorldNodeLight : public CVWorldNodeAdvanced {
public:
    using Record = CVLightRecord;

    CVWorldNodeLight();
    ~CVWorldNodeLight() override;

    void Load(CVNodeRecord& record) override;
    void Prepare() override;
    void Update() override;
    void CopyTo(CVWorldNode& target) const override;

    void SetColour(const qColour& colour);

    // A factor for distances to this light: the brighter it is, the nearer it counts.
    float GetDistanceFactor() const;

    // A trigger or group can keep it to itself.
    virtual bool AffectsPoint(const qmVector& point) const;

    // True for the room that the light stands in, and for those beside it whose portals it shines through.
    bool ReachesRoom(const CVWorldNodeRoom& room) const;

    // Sets "light" as this one shines on a thing of that position and radius, with a weight up to 256. False when it
    // doesn't reach the thing.
    virtual bool EvaluateLight(qaLight& light, const qmVector& position, float radius, int weight) const;

    qmVector GetDirection() const;
    const CVLightShape& GetShape() const { return GetRecord<Record>().m_xShape; }

private:
    void Measure();  // works out how far the light reaches
    void CreateLight();
    void Shine();
    void UpdateReachedRooms();
    bool ShinesThrough(const CVWorldNodePortal& portal, const CVWorldNodeRoom& beyond) const;

    std::vector<ECNodeRef> m_axReachedRooms;  // those beside its own

    // Where all lights of a world shine on everything, this is the node's.
    Ref<CVLight> m_pxLight;
    Ref<CVLightingContext> m_pxContext;
};
