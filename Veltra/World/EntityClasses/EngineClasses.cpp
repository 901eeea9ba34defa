/*
 * Registers entity classes with the registry that it is given, the type that CVWorldNode::CopyTo
 * also asks to clone or share a node's class. The types go in as template arguments, grouped by
 * kind, so their headers must be included here. Including a header registers nothing by itself: a
 * new class has to be named in one of the calls as well.
 */
#include "Veltra/World/EntityClasses/EngineClasses.h"

#include "Veltra/World/EntityClasses/Cameras.h"
#include "Veltra/World/EntityClasses/Effects.h"
#include "Veltra/World/EntityClasses/Overlays.h"
#include "Veltra/World/EntityClasses/Players.h"
#include "Veltra/World/EntityClasses/RenderStates.h"
#include "Veltra/World/EntityClasses/Simulation.h"
#include "Veltra/World/EntityClasses/Unused.h"

void CVRegisterEngineClasses(CECEntityClassRegistry& registry) {
    // Cameras, among them the follow camera whose defaults stand in Cameras.h.
    registry.Register<CECDefaultVeltraFollowCamera, CECDefaultVeltraSecurityCamera, CECDefaultVeltraTrackingCamera>();
    registry.Register<CECDefaultVeltraPlayer1stPerson, CECDefaultVeltraPlayer3rdPerson, CECZeffRollerBall>();
    registry.Register<CECDefaultParticleSystem, CECDefaultTrailParticleSystem, CECDefaultActorParticleSystem,
                      CECDefaultSingleTrailEffect, CECDefaultSingleElectricityEffect, CECDefaultSparkEffect>();
    registry.Register<CECCircularStringOverlay, CECScrollingStringOverlay, CECPieChartOverlay,
                      CECWorldNodeTextHolderRefPoint>();
    registry.Register<CECBaseRenderStateBlock, CECCustomRenderStateBlock, CECPropRenderStateBlock,
                      CECSkyboxRenderStateBlock, CECEffectRenderStateBlock, CECSpriteBatchRenderStateBlock,
                      CECOverlayRenderStateBlock>();
    // The simulation takes two calls: first the items and bodies, then the systems, where buoyancy
    // has a class for each of several shapes.
    registry.Register<CECSimItem, CECSimBody, CECSimBodyBox, CECSimBodySphere, CECSimBodyPlane, CECSimBodyCylinder,
                      CECSimBodyCapsule, CECSimBodyCone, CECSimBodyMesh, CECSimBodyAnimMesh>();
    registry.Register<CECSimSystem, CECSimSystemRagDoll, CECSimSystemBuoyancy, CECSimSystemBuoyancyBox,
                      CECSimSystemBuoyancySphere, CECSimSystemBuoyancyPlane, CECSimSystemBuoyancyCylinder,
                      CECSimSystemBuoyancyCapsule, CECSimSystemBuoyancyCone, CECSimSystemBuoyancyMesh>();
    // The last call gathers what fits none of the groups above: the NULL class, the sound emitters
    // and the light sources.
    registry.Register<CECEntityClassNULL, CECDefaultSoundEmitter, CECDefaultAudioStreamEmitter,
                      CECDefaultSHLightSourceIrradianceMap, CECDefaultSHLightSourceIrradianceVolume,
                      CECDefaultSHLightSourceSkyModel, CECDefaultSHLightSourceSphericalFunction,
                      CECDefaultSHLightSourceEnvironmentMap>();
}
