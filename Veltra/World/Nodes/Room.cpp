#include "Veltra/World/Nodes/Room.h"

#include "Veltra/World/Nodes/Portal.h"
#include "Veltra/World/WorldMode.h"

void CVWorldNodeRoom::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    auto& own = static_cast<CVRoomRecord&>(record);
    m_xAtmosphere = own.m_xAtmosphere;
    m_apxPortals = std::move(own.m_apxPortals);
    m_pxSimulation = own.m_pxSimulation;
    m_apxSectors = std::move(own.m_apxSectors);
    m_xEnterScript = std::move(own.m_xEnterScript);
    m_xExitScript = std::move(own.m_xExitScript);
}

void CVWorldNodeRoom::Activate() {
    CVWorldNodeAdvanced::Activate();
    AcquireResources(m_xEnterScript);
    AcquireResources(m_xExitScript);
}

void CVWorldNodeRoom::Deactivate() {
    CVWorldNodeAdvanced::Deactivate();
    m_xEnterScript.ReleaseResources(&GetWorld());
    m_xExitScript.ReleaseResources(&GetWorld());
}

void CVWorldNodeRoom::Link() {
    CVWorldNodeAdvanced::Link();
    const CVMode_World& world = GetWorld();
    for (ECNodeRef& portal : m_apxPortals) portal.m_pxHandle = world.FindNodeHandle(portal.m_iName);
    for (ECSectorRef& sector : m_apxSectors) sector.Set(world.FindSector(sector.m_iName));
    m_pxSimulation.m_pxHandle = world.FindNodeHandle(m_pxSimulation.m_iName);
    m_xEnterScript.LinkNodes(&world);
    m_xExitScript.LinkNodes(&world);
}

CVWorldNodeRoom::Crossing CVWorldNodeRoom::FindCrossedPortal(const qmVector& from, const qmVector& to) const {
    for (const ECNodeRef& member : m_apxPortals) {
        auto* portal = member.As<CVWorldNodePortal>();
        if (!portal || !portal->GetSide(*this).m_bPassable || !portal->IsCrossed(from, to, *this)) continue;
        if (CVWorldNodeRoom* beyond = portal->GetRoomBeyond(*this)) return {portal, beyond};
    }
    return {};
}
