// A part of a sector: the nodes below it are in it. While it is the current room it can have an atmosphere of its own,
// bring other sectors in, and run scripts when it is entered and left.
#pragma once

#include <algorithm>

#include "Veltra/World/Atmosphere.h"
#include "Veltra/World/NodeAdvanced.h"

class CVWorldNodePortal;

struct CVRoomRecord : CVAdvancedNodeRecord {
    CVAtmosphere m_xAtmosphere;
    int32_t m_iReserved = 0;
    std::vector<ECNodeRef> m_apxPortals;
    ECNodeRef m_pxSimulation;               // takes in the physical things that enter
    std::vector<ECSectorRef> m_apxSectors;  // that are streamed in while it is current
    CVActionList m_xEnterScript, m_xExitScript;

    void Fields(CVFieldList& list) override {
        CVAdvancedNodeRecord::Fields(list);
        LIST(m_xAtmosphere, m_iReserved, m_apxPortals, m_pxSimulation, m_apxSectors, m_xEnterScript, m_xExitScript);
    }
};

class CVWorldNodeRoom : public CVWorldNodeAdvanced {
public:
    using Record = CVRoomRecord;

    CVWorldNodeRoom() : CVWorldNodeAdvanced(CVNodeType::Room) { m_bCulled = false; }

    void CopyTo(CVWorldNode& target) const override;

    // Whether the sector is streamed in while this room is current.
    bool Needs(const CVSector& sector) const {
        const std::vector<ECSectorRef>& sectors = GetSettings().m_apxSectors;
        return std::ranges::find(sectors, &sector, &ECSectorRef::Get) != sectors.end();
    }

    CVRoomRecord& GetSettings() const { return GetRecord<Record>(); }
    ECNodeRef m_xLightMatrix;

    // The first of its portals that leads through on this way, and the room beyond it; null for both when none does.
    struct Crossing {
        CVWorldNodePortal* m_pxPortal = nullptr;
        CVWorldNodeRoom* m_pxRoom = nullptr;
    };
    Crossing FindCrossedPortal(const qmVector& from, const qmVector& to) const;

    // Whether the room is seen in this frame.
    bool m_bShown = true;
    std::vector<const CVPortalView*> m_apxViews;
};
