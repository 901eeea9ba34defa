/*
 * Finds the portal through which a movement leaves a room, by asking those in the room's list in
 * their order; the first that is passable from here and leads to a room wins.
 */
#include "Veltra/World/Nodes/Room.h"

#include "Veltra/World/Nodes/Portal.h"

void CVWorldNodeRoom::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    static_cast<CVWorldNodeRoom&>(target).GetSettings() = {};  // a copy leads nowhere and does nothing
}

CVWorldNodeRoom::Crossing CVWorldNodeRoom::FindCrossedPortal(const qmVector& from, const qmVector& to) const {
    for (const ECNodeRef& member : GetSettings().m_apxPortals) {
        auto* portal = member.As<CVWorldNodePortal>();
        if (!portal || !portal->GetSide(*this).m_bPassable) continue;
        if (CVWorldNodeRoom* beyond = portal->FindRoomBeyond(from, to, *this)) return {portal, beyond};
    }
    return {};
}
