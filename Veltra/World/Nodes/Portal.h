// An opening between two rooms. One can look and pass through it, from either side or from one only; it may lead to
// another place of the world, and be closed by the distance.
#pragma once

#include <array>

#include "Veltra/View/ViewVolume.h"
#include "Veltra/World/NodeAdvanced.h"

struct CVPortalRecord : CVAdvancedNodeRecord {
    struct Opening {
        float m_fMinimumU = -50, m_fMinimumV = -50, m_fMaximumU = 50, m_fMaximumV = 50;
        void Fields(CVFieldList& list) { LIST(m_fMinimumU, m_fMinimumV, m_fMaximumU, m_fMaximumV); }
    };
    Opening m_xSeen, m_xPassed;  // what one sees through, and where one can pass
    int32_t m_iAxis = 1;         // along which plane of its space it lies: 0 x and z, 1 x and y, 2 z and y
    bool m_bTransparentFromSecond = true, m_bTransparentFromFirst = true;
    bool m_bPassableFromSecond = true, m_bPassableFromFirst = true;
    ECNodeRef m_pxFirstRoom;
    bool m_bEndsInFirst = false;
    ECNodeRef m_pxSecondRoom;
    bool m_bEndsInSecond = false;
    std::optional<ECNodeRef> m_pxDestination;
    bool m_bEndsViews = false;
    float m_fFadeFar = 0, m_fFadeNear = 0;  // it closes between them; without a colour at once
    uint8_t m_aiColour[3] = {};

    void Fields(CVFieldList& list) override;
};

class CVWorldNodePortal : public CVWorldNodeAdvanced {
public:
    using Record = CVPortalRecord;

    CVWorldNodePortal() : CVWorldNodeAdvanced(CVNodeType::Portal) {}

    void Load(CVNodeRecord& record) override;
    void SetCreationParams(const Ref<CVNodeRecord>& record) override;
    void Link() override;
    void Update() override;
    void TransformChanged() override;
    void CopyTo(CVWorldNode& target) const override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

    void SetPassable(bool passable) {
        GetRecord<Record>().m_bPassableFromFirst = GetRecord<Record>().m_bPassableFromSecond = passable;
    }
    void SetTransparent(bool transparent) {
        GetRecord<Record>().m_bTransparentFromFirst = GetRecord<Record>().m_bTransparentFromSecond = transparent;
    }

    // Its plane's normal points to the second room.
    struct Side {
        ECNodeRef m_xRoom;
        bool m_bTransparent = true, m_bPassable = true;  // seen from this side
        bool m_bEndsViews = false;  // whoever looks in from the other side sees nothing beyond this room
    };
    Side GetSide(const CVWorldNodeRoom& room) const { return GetSide(IsSecond(room)); }
    Side GetSideBeyond(const CVWorldNodeRoom& room) const { return GetSide(!IsSecond(room)); }
    CVWorldNodeRoom* GetRoomBeyond(const CVWorldNodeRoom& room) const;

    // How far a point lies before the portal, on the side of the room; below 0 behind it.
    float GetDistance(const qmVector& point, const CVWorldNodeRoom& room) const;
    qmVector GetNormal(const CVWorldNodeRoom& room) const;  // towards the room

    // The room into which somebody comes from this one on the way between these two points. Null: he passes by.
    CVWorldNodeRoom* FindRoomBeyond(const qmVector& from, const qmVector& to, const CVWorldNodeRoom& room) const;

    // Whether the way leads through it into the second room, or with "eitherWay" also out of that. "asSeen" asks for
    // the opening that one sees through, in place of the one for passing.
    bool Crosses(const qmVector& from, const qmVector& to, bool eitherWay = false, bool asSeen = false) const;

    // How places are moved by passing through. Nothing when the portal leads just to its other side.
    const std::optional<qmMatrix>& GetTransfer() const { return m_xTransfer; }
    const CVWorldNode* GetDestination() const {
        const std::optional<ECNodeRef>& destination = GetRecord<Record>().m_pxDestination;
        return destination ? destination->Get() : nullptr;
    }
    std::array<qmVector, 4> GetCorners(const CVWorldNodeRoom& room) const;  // clockwise, as seen from the room
    bool EndsViews() const { return GetRecord<Record>().m_bEndsViews; }
    bool IsClosed() const { return m_bClosed; }

    // For the drawing of this frame.
    CVViewVolume m_xVolume;    // what can be seen through it
    bool m_bIsWalked = false;  // a view through it is being followed

private:
    Side GetSide(bool second) const;
    bool IsSecond(const CVWorldNodeRoom& room) const;
    void FindPlane();
    void SetAlpha(uint8_t alpha);

    std::optional<qmMatrix> m_xTransfer;
    bool m_bClosed = false;

    qmVector m_xNormal;
    float m_fDistance = 0;
    std::array<qmVector, 4> m_axCorners;
    uint8_t m_iAlpha = 0;
};
