/*
 * Puts the engine's own entity classes into the registry it is given. CVEngine's constructor calls
 * it, once all of the engine's members exist and before the game's setup hook runs. The classes go
 * in as template arguments, so a new one needs its header above as well as its place in one of the
 * lists.
 */
#include "Veltra/Engine/EngineClasses.h"

#include "Veltra/Records/Classes/Cameras.h"
#include "Veltra/Records/Classes/Effects.h"
#include "Veltra/Records/Classes/Overlays.h"
#include "Veltra/Records/Classes/Players.h"
#include "Veltra/Records/Classes/RenderStates.h"
#include "Veltra/Records/Classes/Simulation.h"
#include "Veltra/Records/Classes/Unused.h"

void CVRegisterEngineClasses(CECEntityClassRegistry& registry) {
    // The follow, security and tracking cameras have node classes as well, which the node registry
    // knows by their class names.
    registry.Register<CECDefaultVeltraFollowCamera, CECDefaultVeltraSecurityCamera, CECDefaultVeltraTrackingCamera>();
    registry.Register<CECDefaultVeltraPlayer1stPerson, CECDefaultVeltraPlayer3rdPerson, CECZeffRollerBall>();
    registry.Register<CECDefaultParticleSystem, CECDefaultTrailParticleSystem, CECDefaultActorParticleSystem,
                      CECDefaultSingleTrailEffect, CECDefaultSingleElectricityEffect, CECDefaultSparkEffect>();
    registry.Register<CECCircularStringOverlay, CECScrollingStringOverlay, CECPieChartOverlay,
                      CECWorldNodeTextHolderRefPoint>();
    registry.Register<CECBaseRenderStateBlock, CECCustomRenderStateBlock, CECPropRenderStateBlock,
                      CECSkyboxRenderStateBlock, CECEffectRenderStateBlock, CECSpriteBatchRenderStateBlock,
                      CECOverlayRenderStateBlock>();
    // The seven shapes from box to mesh each have a buoyancy class in the next call too;
    // CECSimBodyAnimMesh has none.
    registry.Register<CECSimItem, CECSimBody, CECSimBodyBox, CECSimBodySphere, CECSimBodyPlane, CECSimBodyCylinder,
                      CECSimBodyCapsule, CECSimBodyCone, CECSimBodyMesh, CECSimBodyAnimMesh>();
    registry.Register<CECSimSystem, CECSimSystemRagDoll, CECSimSystemBuoyancy, CECSimSystemBuoyancyBox,
                      CECSimSystemBuoyancySphere, CECSimSystemBuoyancyPlane, CECSimSystemBuoyancyCylinder,
                      CECSimSystemBuoyancyCapsule, CECSimSystemBuoyancyCone, CECSimSystemBuoyancyMesh>();
    registry.Register<CECEntityClassNULL, CECDefaultSoundEmitter, CECDefaultAudioStreamEmitter,
                      CECDefaultSHLightSourceIrradianceMap, CECDefaultSHLightSourceIrradianceVolume,
                      CECDefaultSHLightSourceSkyModel, CECDefaultSHLightSourceSphericalFunction,
                      CECDefaultSHLightSourceEnvironmentMap>();
}
