// Movements that an actor has only for a while, beside its own.
#pragma once

#include "Veltra/Resources/AnimatedActorResource.h"
#include "Veltra/World/WorldMode.h"

// Nothing happens while there are some already.
inline void CLinkMovements(CVAnimatedActorResource& actor, CVMode_World& world, Ref<CVAnimDataResource>& data,
                           Name name) {
    if (data || !name) return;
    data = new CVAnimDataResource(CVAnyPackage, name);
    CVResourceManager::Get().Request(data, &world, false);
    CVResourceManager::LinkResources(*actor.GetAnimData(), data);
}

// Null: the actor has gone.
inline void CUnlinkMovements(CVAnimatedActorResource* actor, Ref<CVAnimDataResource>& data) {
    if (actor && data) CVResourceManager::UnlinkResources(*actor->GetAnimData(), *data);
    data = nullptr;
}
