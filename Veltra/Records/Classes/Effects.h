// Settings of the engine's own effects. Times are seconds; a range is a random part on top of the value before it.
#pragma once

#include "Veltra/Records/EntityClass.h"
#include "Veltra/Records/ResourceRef.h"

struct CECDefaultParticleSystem : CECEntityClass {
    static constexpr ECInfo Info{9, "DefaultParticleSystem", "CVWorldNodeParticleSystem", 0x70e5e606};

    ECAmount<int32_t> m_iMaxParticles = 50;
    ECTextureRef m_pxTexture;
    uint8_t m_bCustomDraw = 0;
    // Without a value here the choice is 0, which is alpha in its list of names.
    ECBlendChoice m_iBlendMode;
    qColour m_xStartColour = qWhite, m_xEndColour = qWhite;
    // With these values a particle lives between 2 and 3 seconds. Speed and size are spread the
    // same way: 100 to 120, and 50 to 70.
    float m_fLife = 2, m_fLifeRange = 1;
    float m_fFadeInTime = 0.5f, m_fFadeOutTime = 0.5f;
    float m_fBurstInterval = 0.1f;
    // One particle every 0.1 seconds makes 10 a second; with a life of at most 3 seconds about 30
    // are there at once, which stays below the limit of 50. A shorter interval or a larger burst
    // may need a higher limit too.
    ECAmount<int32_t> m_iBurstSize = 1;
    float m_fFullDistance = 2000, m_fEndDistance = 5000;  // from the camera: all particles, and none any more
    float m_fSpeed = 100, m_fSpeedRange = 20;
    // At 0.01, a speed of 100 falls to about 99 after a second.
    float m_fDrag = 0.01f;  // the part of the speed that is lost in a second
    uint8_t m_bHasGravity = 1;
    qmVector m_xGravity{0, -980, 0};
    float m_fSize = 50, m_fSizeRange = 20, m_fGrowth = 500;
    float m_fSpin = 0, m_fSpinRange = 1, m_fMinSpin = 0;
    float m_fSpreadX = 0, m_fSpreadY = 0;  // degrees
    uint8_t m_bEvenSpread = 0;
    float m_fMinOffset = 0, m_fMaxOffset = 0;  // where they begin, from the emitter
    uint8_t m_bBounce = 0;
    float m_fBounciness = 1, m_fFloorHeight = 0;
    uint8_t m_bInheritVelocity = 0;
    ECAmount<int32_t> m_iFrames = 1;  // that the texture holds: 1, 2, 4, 8 or 16
    uint8_t m_bRandomFrame = 0;
    uint8_t m_bCollide = 0;

    // Lists the members in the order of their declaration. One that is added above but not here
    // would be missing from the list, and from those of the derived records, which call this
    // first.
    void Fields(CVFieldList& list) override {
        LIST(m_iMaxParticles, m_pxTexture, m_bCustomDraw, m_iBlendMode, m_xStartColour, m_xEndColour, m_fLife,
             m_fLifeRange, m_fFadeInTime, m_fFadeOutTime, m_fBurstInterval, m_iBurstSize, m_fFullDistance,
             m_fEndDistance, m_fSpeed, m_fSpeedRange, m_fDrag, m_bHasGravity, m_xGravity, m_fSize, m_fSizeRange,
             m_fGrowth, m_fSpin, m_fSpinRange, m_fMinSpin, m_fSpreadX, m_fSpreadY, m_bEvenSpread, m_fMinOffset,
             m_fMaxOffset, m_bBounce, m_fBounciness, m_fFloorHeight, m_bInheritVelocity, m_iFrames, m_bRandomFrame,
             m_bCollide);
    }
};

// Its Info hides the one of the base, so this kind has its own number and node class while it
// shares the base's settings and defaults.
struct CECDefaultTrailParticleSystem : CECDefaultParticleSystem {
    static constexpr ECInfo Info{42, "DefaultTrailParticleSystem", "CVWorldNodeTrailParticleSystem", 0xa778add7};

    float m_fTrailFollow = 0.1f;  // how fast its end comes after the particle
    float m_fTrailWidth = 20;
    ECTextureRef m_pxTrailTexture;

    void Fields(CVFieldList& list) override {
        // The base's fields go in first, so a field added to the base shifts the places of the
        // three below.
        CECDefaultParticleSystem::Fields(list);
        LIST(m_fTrailFollow, m_fTrailWidth, m_pxTrailTexture);
    }
};

struct CECDefaultActorParticleSystem : CECDefaultParticleSystem {
    static constexpr ECInfo Info{49, "DefaultActorParticleSystem", "CVWorldNodeActorParticleSystem", 0x926d01bb};

    ECActorDataRef m_pxParticleActor;

    void Fields(CVFieldList& list) override {
        // Without this call the list would hold the actor alone, and none of the settings shared
        // with the base.
        CECDefaultParticleSystem::Fields(list);
        LIST(m_pxParticleActor);
    }
};

// One ribbon behind its node.
struct CECDefaultSingleTrailEffect : CECEntityClass {
    static constexpr ECInfo Info{35, "DefaultSingleTrailEffect", "CVWorldNodeSingleTrailEffect", 0x16555213};

    qColour m_xColour = qWhite;
    ECTextureRef m_pxTexture;
    float m_fRepeatAcross = 1, m_fRepeatAlong = 1;  // of the texture
    ECBlendChoice m_iBlendMode;
    float m_fStartWidth = 30, m_fGrowth = 0;
    // A life of 3 seconds spans 30 intervals of 0.1, and the fade time is a third of it.
    float m_fInterval = 0.1f, m_fLife = 3, m_fFadeTime = 1;
    qmVector m_xAcceleration, m_xDriftRange;
    uint8_t m_bInheritVelocity = 0;

    void Fields(CVFieldList& list) override {
        LIST(m_xColour, m_pxTexture, m_fRepeatAcross, m_fRepeatAlong, m_iBlendMode, m_fStartWidth, m_fGrowth,
             m_fInterval, m_fLife, m_fFadeTime, m_xAcceleration, m_xDriftRange, m_bInheritVelocity);
    }
};

// A bolt between two nodes.
struct CECDefaultSingleElectricityEffect : CECEntityClass {
    static constexpr ECInfo Info{37, "DefaultSingleElectricityEffect", "CVWorldNodeElectricityEffect", 0xa9066361};

    qColour m_xColour = qWhite;
    ECAmount<int32_t> m_iPoints = 5;
    ECTextureRef m_pxTexture;
    ECBlendChoice m_iBlendMode;
    float m_fStartWidth = 20, m_fMiddleWidth = 20, m_fEndWidth = 20;
    float m_fWaves = 2, m_fAmplitude = 50, m_fPeriod = 3;
    float m_fJitter = 5;
    // Fields lists it like the others, so taking it out would move the two nodes up by one place
    // in that list.
    uint8_t m_bUnused = 0;
    ECNodeRef m_pxStartNode, m_pxEndNode;

    void Fields(CVFieldList& list) override {
        LIST(m_xColour, m_iPoints, m_pxTexture, m_iBlendMode, m_fStartWidth, m_fMiddleWidth, m_fEndWidth, m_fWaves,
             m_fAmplitude, m_fPeriod, m_fJitter, m_bUnused, m_pxStartNode, m_pxEndNode);
    }
};

// Shares many names with the particle record but is not derived from it, so a change there does
// not reach it. Defaults differ as well: drag is 0 here and 0.01 there.
struct CECDefaultSparkEffect : CECEntityClass {
    static constexpr ECInfo Info{50, "DefaultSparkEffect", "CVWorldNodeSparkEffect", 0xaad2bcd2};

    ECAmount<int32_t> m_iMaxSparks = 50, m_iHistory = 10;  // points of a spark's streak
    ECTextureRef m_pxTexture;
    qColour m_xColour{128, 128, 128, 255};
    ECBlendChoice m_iBlendMode;
    float m_fBurstInterval = 0.2f;
    // 5 sparks a second that live at most 2 seconds make about 10 at once, well below the limit of
    // 50.
    ECAmount<int32_t> m_iBurstSize = 1;
    // The range stands before its value here, the other way round from the particle record, and
    // LIST keeps that order. Sparks start at 250 to 500.
    float m_fSpeedRange = 250, m_fSpeed = 250;
    qmVector m_xGravity{0, -980, 0};
    float m_fLife = 1, m_fLifeRange = 1;
    float m_fSize = 20, m_fSizeRange = 20;
    uint8_t m_bCollide = 0, m_bEvenSpread = 0;
    float m_fSpreadX = 0, m_fSpreadY = 0;      // degrees
    float m_fMinOffset = 0, m_fMaxOffset = 0;  // where they begin, from the emitter
    uint8_t m_bInheritVelocity = 0;
    float m_fDrag = 0, m_fFadeTime = 0.3f;

    void Fields(CVFieldList& list) override {
        LIST(m_iMaxSparks, m_iHistory, m_pxTexture, m_xColour, m_iBlendMode, m_fBurstInterval, m_iBurstSize,
             m_fSpeedRange, m_fSpeed, m_xGravity, m_fLife, m_fLifeRange, m_fSize, m_fSizeRange, m_bCollide,
             m_bEvenSpread, m_fSpreadX, m_fSpreadY, m_fMinOffset, m_fMaxOffset, m_bInheritVelocity, m_fDrag,
             m_fFadeTime);
    }
};
