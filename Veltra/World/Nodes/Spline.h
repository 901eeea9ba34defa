// A path of points joined by straight and curved segments. Cameras and things ride along it.
#pragma once

#include "Veltra/Core/SplineTransform.h"
#include "Veltra/World/NodeAdvanced.h"

struct CVSplineSegment {
    int32_t m_iCurved = 0;
    int32_t m_iStart = 0, m_iEnd = 0;  // points
    qmVector m_xControl;               // of a curve; else the way from start to end
    qmVector m_xSecondControl;
    float m_fLength = 1;
    float m_fRoll = 0;  // degrees
    float m_fSpeed = 1;
    ECRowValues m_xValues;

    // The part of a ride that is spent on this segment.
    float GetDuration() const { return m_fLength / m_fSpeed; }

    void Fields(CVFieldList& list) {
        LIST(m_iCurved, m_iStart, m_iEnd, m_xControl);
        if (m_iCurved != 0) LIST(m_xSecondControl);
        LIST(m_fLength, m_fRoll, m_fSpeed, m_xValues);
    }
};

struct CVSplineRecord : CVAdvancedNodeRecord {
    struct Point {
        float m_fX = 0, m_fY = 0, m_fZ = 0;
        ECRowValues m_xValues;
        void Fields(CVFieldList& list) { LIST(m_fX, m_fY, m_fZ, m_xValues); }
    };
    float m_fLength = 0;
    ECRowClass m_xPointClass, m_xSegmentClass;
    std::vector<Point> m_axPoints;
    std::vector<CVSplineSegment> m_axSegments;

    void Fields(CVFieldList& list) override;
};

class CVSplinePath : public CVSpline {
public:
    CVSplinePath(std::vector<qmVector> points, std::vector<CVSplineSegment> segments, float turn);

    // The point at a distance; its roll is in radians. The origin when there are no segments.
    Point Evaluate(float distance, CVSplineUnit unit, CVSplineWrap wrap) const override;

    struct Place {
        size_t m_iSegment = 0;
        float m_fPart = 0;  // of the segment
    };
    Place FindPlace(float distance, CVSplineUnit unit, CVSplineWrap wrap) const;

    bool IsEmpty() const { return m_axSegments.empty(); }
    const std::vector<qmVector>& GetPoints() const { return m_axPoints; }

private:
    Place FindSegment(float number, CVSplineWrap wrap) const;
    void SmoothRolls();
    float GetRoll(const Place& place) const;

    struct Rolls {
        float m_fStart, m_fMiddle, m_fEnd;
    };
    std::vector<qmVector> m_axPoints;
    std::vector<CVSplineSegment> m_axSegments;
    std::vector<Rolls> m_axRolls;  // of each segment
    float m_fTotal = 0;            // of all durations
    float m_fTurn;                 // the distance from which a ride there and back is on its way back
};

class CVWorldNodeSpline : public CVWorldNodeAdvanced {
public:
    using Record = CVSplineRecord;

    CVWorldNodeSpline() : CVWorldNodeAdvanced(CVNodeType::Spline) {}

    void Load(CVNodeRecord& record) override;
    void CopyTo(CVWorldNode& target) const override;

    // Shared, since whoever rides along the path may outlive the node.
    const Ref<CVSplinePath>& GetPath() const { return m_pxPath; }
    const CVSplineRecord& GetSettings() const { return GetRecord<Record>(); }

private:
    Ref<CVSplinePath> m_pxPath;
};
