// What a world template can be made of without a game.
#include "Veltra/World/NodeRegistry.h"

#include "Veltra/Effects/DecalSystem.h"
#include "Veltra/Effects/Electricity.h"
#include "Veltra/Effects/Particles.h"
#include "Veltra/Effects/Sparks.h"
#include "Veltra/Effects/Trail.h"
#include "Veltra/Overlays/MeshOverlay.h"
#include "Veltra/Overlays/OverlaySet.h"
#include "Veltra/Overlays/StringOverlay.h"
#include "Veltra/Overlays/TextureOverlay.h"
#include "Veltra/Paths/NavMesh.h"
#include "Veltra/Physics/CollisionNode.h"
#include "Veltra/Physics/Joint.h"
#include "Veltra/Physics/Players.h"
#include "Veltra/Physics/RollerBall.h"
#include "Veltra/Physics/Simulation.h"
#include "Veltra/World/NodeAdvanced.h"
#include "Veltra/World/Nodes/Camera.h"
#include "Veltra/World/Nodes/CellArray.h"
#include "Veltra/World/Nodes/Condition.h"
#include "Veltra/World/Nodes/Controller.h"
#include "Veltra/World/Nodes/DataTable.h"
#include "Veltra/World/Nodes/Dummy.h"
#include "Veltra/World/Nodes/FollowCamera.h"
#include "Veltra/World/Nodes/Group.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/Nodes/LightMatrix.h"
#include "Veltra/World/Nodes/Portal.h"
#include "Veltra/World/Nodes/Prop.h"
#include "Veltra/World/Nodes/RefPoint.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/Nodes/SecurityCamera.h"
#include "Veltra/World/Nodes/Skybox.h"
#include "Veltra/World/Nodes/SoundEmitter.h"
#include "Veltra/World/Nodes/Splash.h"
#include "Veltra/World/Nodes/Spline.h"
#include "Veltra/World/Nodes/SpriteBatches.h"
#include "Veltra/World/Nodes/TextHolder.h"
#include "Veltra/World/Nodes/TrackingCamera.h"
#include "Veltra/World/Nodes/Triggers.h"

// Fills two tables with text keys: short keywords first, full class names after them. Thirteen
// types are in both, such as CVWorldNodeCamera as "camera" and as "CVWorldNodeCamera". Others have
// a keyword only, like CVWorldNodeRoom, or a class name only, like CVWorldNodeFollowCamera. Within
// each table no key comes twice, so no entry competes with another. A new type goes into the table
// whose kind of key it will be looked up by, or into both.
CVWorldNodeRegistry::CVWorldNodeRegistry() {
    RegisterKeyword<CVWorldNodeAdvanced>("advancednode");
    RegisterKeyword<CVWorldNodeAudioStreamEmitter>("audiostream_emitter");
    // The plain camera alone has a keyword; the follow, security and tracking cameras are
    // registered by class name below.
    RegisterKeyword<CVWorldNodeCamera>("camera");
    RegisterKeyword<CVWorldNodeCellArray>("cellarray");
    RegisterKeyword<CVWorldNodeCondition>("condition");
    // Underscores follow no rule: "collision_node" has one, "cellarray" and "navmesh" have none.
    // Each spelling is a key, so it can't be evened out without changing whatever uses it.
    RegisterKeyword<CVWorldNodeCollisionNode>("collision_node");
    // The keyword differs from the type's name: CVWorldNodeOverlay is "containeroverlay", and no
    // entry has the key "overlay".
    RegisterKeyword<CVWorldNodeOverlay>("containeroverlay");
    RegisterKeyword<CVWorldNodeController>("controller");
    RegisterKeyword<CVWorldNodeDataTable>("datatable");
    RegisterKeyword<CVWorldNodeDecalSystem>("decalsystem");
    RegisterKeyword<CVWorldNodeDummy>("dummy");
    RegisterKeyword<CVWorldNodeLight>("dynamic_light");
    // The general effect goes by keyword and isn't in the class table, whereas the spark, trail,
    // electricity and particle types are there and have no keyword.
    RegisterKeyword<CVWorldNodeEffect>("effect");
    RegisterKeyword<CVWorldNodeGroup>("group");
    RegisterKeyword<CVWorldNodeJoint>("joint");
    RegisterKeyword<CVWorldNodeMeshOverlay>("meshoverlay");
    RegisterKeyword<CVWorldNodeLightMatrix>("light_matrix");
    RegisterKeyword<CVWorldNodeNavMesh>("navmesh");
    // CVWorldNode itself is an entry of its own, with a keyword and no class name.
    RegisterKeyword<CVWorldNode>("node");
    RegisterKeyword<CVWorldNodeOverlaySet>("overlayset");
    RegisterKeyword<CVWorldNodePortal>("portal");
    RegisterKeyword<CVWorldNodeProp>("prop");
    RegisterKeyword<CVWorldNodeRefPoint>("refpoint");
    RegisterKeyword<CVWorldNodeRoom>("room");
    RegisterKeyword<CVWorldNodeSimulation>("simulation");
    RegisterKeyword<CVWorldNodeSimObject>("simulation_object");
    RegisterKeyword<CVWorldNodeSkybox>("skybox");
    RegisterKeyword<CVWorldNodeSoundEmitter>("sound_emitter");
    RegisterKeyword<CVWorldNodeSplash>("splash");
    RegisterKeyword<CVWorldNodeSpline>("spline");
    RegisterKeyword<CVWorldNodeSpriteBatches>("sprite_batches");
    // The circular and the scrolling string overlays have no keyword and are found in the class
    // table.
    RegisterKeyword<CVWorldNodeStringOverlay>("stringoverlay");
    RegisterKeyword<CVWorldNodeTextureBoxOverlay>("textureboxoverlay");
    RegisterKeyword<CVWorldNodeTextureOverlay>("textureoverlay");

    // The shape is part of both key and type, so each of the four triggers has its own entry; none
    // is in the class table.
    RegisterKeyword<CVWorldNodeTriggerBeam>("trigger_beam");
    RegisterKeyword<CVWorldNodeTriggerBox>("trigger_box");
    RegisterKeyword<CVWorldNodeTriggerPlane>("trigger_plane");
    RegisterKeyword<CVWorldNodeTriggerSphere>("trigger_sphere");

    // From here on the key repeats the type's name. Nothing ties the two together: the compiler
    // accepts a misspelt string, and a renamed class keeps its old key until the text is changed
    // too.
    RegisterClass<CVWorldNodeActorParticleSystem>("CVWorldNodeActorParticleSystem");
    RegisterClass<CVWorldNodeAudioStreamEmitter>("CVWorldNodeAudioStreamEmitter");
    RegisterClass<CVWorldNodeCamera>("CVWorldNodeCamera");
    RegisterClass<CVWorldNodeCellArray>("CVWorldNodeCellArray");
    RegisterClass<CVWorldNodeCircularStringOverlay>("CVWorldNodeCircularStringOverlay");
    RegisterClass<CVWorldNodeCollisionNode>("CVWorldNodeCollisionNode");
    RegisterClass<CVWorldNodeDataTable>("CVWorldNodeDataTable");
    RegisterClass<CVWorldNodeDecalSystem>("CVWorldNodeDecalSystem");
    RegisterClass<CVWorldNodeElectricityEffect>("CVWorldNodeElectricityEffect");
    RegisterClass<CVWorldNodeFollowCamera>("CVWorldNodeFollowCamera");
    RegisterClass<CVWorldNodeJoint>("CVWorldNodeJoint");
    RegisterClass<CVWorldNodeLight>("CVWorldNodeLight");
    RegisterClass<CVWorldNodeLightMatrix>("CVWorldNodeLightMatrix");
    RegisterClass<CVWorldNodeMeshOverlay>("CVWorldNodeMeshOverlay");
    RegisterClass<CVWorldNodeParticleSystem>("CVWorldNodeParticleSystem");
    RegisterClass<CVWorldNodePieChartOverlay>("CVWorldNodePieChartOverlay");
    // Both players and the roller ball have no keyword, so the class table is their one way into
    // the registry here.
    RegisterClass<CVWorldNodePlayer1stPerson>("CVWorldNodePlayer1stPerson");
    RegisterClass<CVWorldNodePlayer3rdPerson>("CVWorldNodePlayer3rdPerson");
    RegisterClass<CVWorldNodeRollerBall>("CVWorldNodeRollerBall");
    RegisterClass<CVWorldNodeScrollingStringOverlay>("CVWorldNodeScrollingStringOverlay");
    RegisterClass<CVWorldNodeSecurityCamera>("CVWorldNodeSecurityCamera");
    RegisterClass<CVWorldNodePortal>("CVWorldNodePortal");
    RegisterClass<CVWorldNodeSingleTrailEffect>("CVWorldNodeSingleTrailEffect");
    RegisterClass<CVWorldNodeSoundEmitter>("CVWorldNodeSoundEmitter");
    RegisterClass<CVWorldNodeSparkEffect>("CVWorldNodeSparkEffect");
    RegisterClass<CVWorldNodeTextHolderRefPoint>("CVWorldNodeTextHolderRefPoint");
    RegisterClass<CVWorldNodeTrackingCamera>("CVWorldNodeTrackingCamera");
    RegisterClass<CVWorldNodeTrailParticleSystem>("CVWorldNodeTrailParticleSystem");
    RegisterClass<CVWorldNodeTextureOverlay>("CVWorldNodeTextureOverlay");
}
