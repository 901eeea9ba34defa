// A model that lies about in many places: drawn once for each, turning, with its shadow on the ground.
#pragma once

#include "Veltra/Records/ResourceRef.h"
#include "Veltra/Resources/ActorResource.h"

class CGameMode_World;
enum CVPass : uint8_t;

// Where something floats, close above the ground.
struct CPickupPlace {
    qmVector m_xPosition;
    bool m_bHasShadow = false;
    qmVector m_xGround, m_xNormal;

    // Puts it down to its height above the ground. Where there is no ground it stays in the air without a shadow.
    bool Drop(CGameMode_World& world, float height, float reach);
};

class CPickupModel {
public:
    CPickupModel(const Ref<CVActorResource>& actor, const CVTextureResource* shadow)
        : m_pxActor(actor), m_pxShadow(shadow) {}

    // A texture over the models, from 1 to 255.
    static void AddShine(CVActorResource& actor, const ECTextureRef& texture, int strength);

    // Call this in both passes of a node: while they fade, models are drawn in the translucent one.
    void Draw(const CPickupPlace& place, float opacity, CVPass pass) const;
    void DrawShadow(const CPickupPlace& place, float size, float opacity) const;

    // Seconds in which the models turn once.
    static constexpr float TurnTime = 1.8f;

private:
    Ref<CVActorResource> m_pxActor;
    const CVTextureResource* m_pxShadow;  // or null
};
