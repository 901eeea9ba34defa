/*
 * Runs a small physics world on the course in one of three scenes: a figure that walks, a heap of
 * thrown shapes, or joints with water, sparks and a figure that falls. Activate asks for the
 * resources, and Update waits for them, begins the scene once, then in each frame advances the
 * animation, steps the world and logs what has changed. Render draws from the same bodies. Whether
 * m_pxWorld is set tells that the scene has begun; m_pxGirl and m_pxDoor tell which scene it is.
 */
#include "Game/App/BodiesMode.h"

#include <algorithm>

#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Name.h"
#include "Quessa/Physics/Picture.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Core/Options.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/Resources/ResourceManager.h"

// Lengths and places here are thus in centimetres, and speeds in centimetres a second.
constexpr float UnitsPerMetre = 100;

CBodiesMode::CBodiesMode() : CVMode("CBodiesMode") {}
CBodiesMode::~CBodiesMode() {
    // Lets go of the world before the bodies, joints and systems that were added to it, whatever
    // order the members are declared in.
    m_pxWorld = nullptr;
}

void CBodiesMode::Activate() {
    SetRequestedServices(CVServiceInput | CVServiceUpdate | CVServiceRender,
                         CVServiceInput | CVServiceUpdate | CVServiceRender);
    auto request = [&]<class T>(Ref<T> resource) { return CVResourceManager::Get().Request(resource, this, false); };
    Name course = CVPackageManager::Get().RequestByName("course", 4, this).GetId();
    Name girls = CVPackageManager::Get().RequestByName("girls", 4, this).GetId();
    m_pxCourse = request(MakeRef<CVGenericResource<qcMeshData>>(CVResourceType::CollisionMesh, course, Name("course")));
    m_pxGirlData = request(MakeRef<CVGenericResource<qaActorData>>(CVResourceType::Actor, girls, Name("mirel")));
    m_pxFalling =
        request(MakeRef<CVGenericResource<qcSimulationData>>(CVResourceType::SimulationData, course, Name("falling")));
    m_pxMoves = request(MakeRef<CVAnimDataResource>(girls, Name("figure_moves")));

    constexpr CVControllerChannelDesc Channels[] = {{"Gait"}};
    constexpr CVControllerBinding Bindings[] = {{0, qiButtonA}};
    m_pxController = &AddController(0, Channels, Bindings);
}

// ---- What happens on the course

qcBody& CBodiesMode::Add(const qcShape& shape, const qmVector& place, float mass, int material, uint32_t flags) {
    // m_apxBodies owns the body. The reference given back is to the body itself and not to its
    // place in the list, so it stays good when more are added; BeginJoints relies on that.
    qcBodyPtr body = qcCreateBody(qcCreateGeometry(shape, mass), place, {}, qcBodyMoving | flags, material, nullptr);
    qcAddBody(*m_pxWorld, *body);
    return *m_apxBodies.emplace_back(std::move(body));
}

void CBodiesMode::Begin() {
    m_pxWorld = qcCreateSimulation({.m_iContacts = 1000}, 0, nullptr);
    qcSetSimulationPreset(*m_pxWorld, 0, UnitsPerMetre, 0, 1 / 240.0f);
    // The course must come first: Render draws the front body as a mesh, and TellOfGirl expects
    // the walking figure right behind it.
    m_apxBodies.push_back(qcCreateBody(qcCreateMeshGeometry(*m_pxCourse->Get(), 0), {}, {}, 0, 0, nullptr));
    qcAddBody(*m_pxWorld, *m_apxBodies.front());
    m_pxWorld->m_bShowsForces = CVOptions::Get().Find("forces");
    const std::string& name = *CVOptions::Get().Find("bodies");
    // Any other name gives the walk.
    if (name == "heap") {
        BeginHeap();
    } else if (name == "joints") {
        BeginJoints();
    } else {
        BeginWalk();
    }
    qkPrintf("It begins\n");
}

void CBodiesMode::BeginWalk() {
    constexpr int OfPeople = 6;
    constexpr uint32_t Link = 0x353;
    m_pxGirl = qaCreateActorInstance(*m_pxGirlData->Get(), qaAnimationKind::Channels, 2);
    qaBindAnimation(*m_pxMoves->GetActorData(), *m_pxGirl);
    m_pxGirl->m_xOrientation = qmQuatRotationY(qmPi);  // the way that the course goes
    // The capsule starts 25 above the body's origin and has a radius of 25, so the origin lies at
    // her soles. TellOfGirl reads the place of her feet from there.
    qcBody& girl =
        Add({qcGeometryType::Capsule, qcOrientedAxialData{{0, 25, 0}, 25, 120}}, {}, 50, OfPeople, qcBodyNoRotation);
    girl.m_iMaximumMeshContacts = 3;
    girl.m_fVerticalSnap = 1 - qmCos(qmPi / 6);
    qcSetBodyActorLink(girl, m_pxGirl.get(), Link);
    ChangeGait(false);
}

void CBodiesMode::BeginHeap() {
    constexpr int Count = 30, Wood = 5;
    for (int i = 0; i < Count; ++i) {
        const qcShape shapes[] = {{qcGeometryType::Sphere, qcSphereData{{}, 12}},
                                  {qcGeometryType::Capsule, qcOrientedAxialData{{}, 8, 20}},
                                  {qcGeometryType::Box, qcBoxData{{}, {10, 8, 12}}}};
        // Five columns, two rows and three layers, with the shapes in turn. Number 17 is a box (17
        // % 3 = 2) at x = 530 + 35 * 2 = 600, y = 220 + 30 * 1 = 250 and z = -60, as 17 / 5 = 3 is
        // odd.
        qcBody& thing =
            Add(shapes[i % 3], {530.0f + 35 * float(i % 5), 220.0f + 30 * float(i / 10), -60.0f * float(i / 5 % 2)}, 1,
                Wood, 0);
        qcSetBodyLinearVelocity(thing, {0, 0, 250}, qcSpace::World);
    }
    m_xEye = {620, 330, 690};
    m_xSeen = {620, 40, 250};
}

// A door that swings until it can't any further, a rope that is too weak for its load, a crate in water, and sparks.
void CBodiesMode::BeginJoints() {
    constexpr int Wood = 5;
    // Takes half sizes: the crate's 25 make edges of 50, as its volume below expects.
    const auto box = [](float x, float y, float z) { return qcShape{qcGeometryType::Box, qcBoxData{{}, {x, y, z}}}; };
    const auto join = [&](qcBody& one, qcBody* other, const qmVector& place, qcJointType type,
                          const qcJointParams& parameters) -> qcJoint& {
        // Anchors are offsets from each body's position along the world's axes. Without a second
        // body the joint hangs on the world, and the place itself is the anchor.
        qmVector anchor2 = other ? place - other->m_xPosition : place;
        m_apxJoints.push_back(qcCreateJoint(type, &one, other, place - one.m_xPosition, anchor2,
                                            qcJointActive | qcJointWorldOffsets, parameters));
        qcAddJoint(*m_pxWorld, *m_apxJoints.back());
        return *m_apxJoints.back();
    };

    m_pxDoor = &Add(box(40, 90, 3), {700, 100, 420}, 20, Wood, qcBodyNoDisable);
    const qmVector upright{0, 1, 0};
    // The hinge stands at the door's edge: its middle at 700 less half its width of 40. It can
    // swing 90 degrees to either side.
    join(*m_pxDoor, nullptr, {660, 100, 420}, qcJointType::LimitedHinge, {{upright, {-qmPi / 2, qmPi / 2, 0}}});
    qcSetJointDamping(*m_apxJoints.back(), 0.5f, 0);
    // The push that opens the door; TellOfJoints reports nothing until it has passed 45 degrees.
    m_pxDoor->m_xAngularVelocity = {0, 3, 0};

    qcBody* above = nullptr;
    for (int i = 0; i < 6; ++i) {
        // Each link hangs by its top from the one above, the first from the world. Link 3 has its
        // top at 300 - 90 = 210 and its middle at 195. The load's top is at 150, and its half
        // height of 15 brings its upper face exactly to the joint.
        const float top = 300 - 30 * float(i);
        bool isLoad = i == 5;
        qcBody& link = isLoad ? Add(box(15, 15, 15), {850, top - 15, 420}, 3, Wood, 0)
                              : Add({qcGeometryType::Capsule, qcOrientedAxialData{{0, -10, 0}, 4, 20}},
                                    {850, top - 15, 420}, 1, Wood, 0);
        qcJoint& joint = join(link, above, {850, top, 420}, qcJointType::BallAndSocket, {});
        constexpr float Weak = 2500;
        // Only this joint can break. It carries links 3 and 4 and the load, a mass of 1 + 1 + 3 =
        // 5, which under earthly gravity of 981 weighs about 4900.
        if (i == 3) qcJointSetLimits(joint, qcBreakMostForce, {}, Weak);
        above = &link;
    }

    // Reaches from 0 to 80 in height, so its top is the water's level.
    const qcShape pool{qcGeometryType::Box, qcBoxData{{440, 40, 500}, {115, 40, 170}}};
    constexpr float Volume = 50 * 50 * 50, Mass = 20;
    // The water is twice as dense as the crate: 20 / 125000 = 0.00016 against 0.00032. The crate
    // therefore comes to rest half under water, with its middle near the level of 80.
    m_apxSystems.push_back(qcCreateBuoyancySystem(
        qcCreateGeometry(pool, 0), {.m_fLevel = 80, .m_fDensity = 2 * Mass / Volume, .m_fLinearDrag = 0.1f}));
    m_pxCrate = &Add(box(25, 25, 25), {440, 160, 450}, Mass, Wood, 0);
    m_apxSystems.push_back(qcCreateParticleSystem(60, {580, 100, 450}, 150));
    // Adds the systems made so far. The falling figure's comes later and is added by itself.
    for (const qcSystemPtr& system : m_apxSystems) qcAddSystem(*m_pxWorld, *system);
    for (int i = 0; i < 60; ++i) {
        // 2.4 radians are about 137.5 degrees, the golden angle, which spreads any number of
        // sparks evenly around.
        float angle = float(i) * 2.4f;
        // The sparks' system has to be the last in the list here, so the figure's may only be
        // appended after this loop.
        qcParticle* spark = qcEmitParticle(*m_apxSystems.back(), 4 + 0.05f * float(i));
        spark->m_xVelocity = {60 * qmCos(angle), 150 + float(i), 60 * qmSin(angle)};
        m_apxSparks.push_back(spark);
    }

    // She has lost her feet.
    m_pxGirl = qaCreateActorInstance(*m_pxGirlData->Get(), qaAnimationKind::Channels, 1);
    qaBindAnimation(*m_pxMoves->GetActorData(), *m_pxGirl);
    m_pxGirl->m_xPosition = {610, 30, 480};
    m_pxGirl->m_xOrientation = qmQuatRotationY(qmPi);
    m_apxSystems.push_back(qcSystemCreate(*m_pxFalling->Get(), 0, m_pxGirl.get(), Wood, 1));
    qcAddSystem(*m_pxWorld, *m_apxSystems.back());
    // Only a view of the system; m_apxSystems owns it.
    m_pxFallen = dynamic_cast<qcRagdoll*>(m_apxSystems.back().get());
    m_pxFallen->Fall({.m_fDelay = 3,
                      .m_fHeight = 30,
                      .m_fLean = 0.7f,
                      .m_pxFromFront = m_pxMoves->FindAnimation("seg_getup_front"),
                      .m_pxFromBack = m_pxMoves->FindAnimation("seg_getup_back"),
                      .m_fBlendRate = 0.04f});
    qcSetSystemVelocity(*m_apxSystems.back(), {10, 0, -60}, false);
    m_xEye = {630, 300, 690};
    m_xSeen = {620, 60, 420};
}

// ---- Each frame

void CBodiesMode::Update() {
    CVMode::Update();
    // Resources arrive at some later time, so nothing begins until all four are there, even in a
    // scene that uses fewer.
    bool isThere = m_pxCourse->Get() && m_pxGirlData->Get() && m_pxMoves->GetActorData() && m_pxFalling->Get();
    if (!isThere) return;
    if (!m_pxWorld) Begin();
    // The joints scene has a figure too, but there she is a system of her own and not the second
    // body.
    const bool walks = m_pxGirl && !m_pxDoor;
    if (walks) UpdateGirl();
    if (m_pxFallen) UpdateFallen();
    // The animation goes first so that this step can use it; the reports come after, as they read
    // the step's results.
    qcStepSimulation(*m_pxWorld, g_fFrameTime);
    if (walks) {
        TellOfGirl();
    } else if (m_pxDoor) {
        TellOfJoints();
    } else {
        TellOfHeap();
    }
}

void CBodiesMode::ChangeGait(bool runs) {
    m_bRuns = runs;
    // Makes TellOfGirl name the ground again and begin new sums, without a percentage that would
    // mix two gaits.
    m_iSurface = -1;
    qaStopChannels(*m_pxGirl);
    const qaAnimSegment* gait = m_pxMoves->FindAnimation(runs ? Name("seg_jog1") : Name("seg_walk1"));
    qaStartChannelAnimation(*m_pxGirl, {.m_pxSegment = gait, .m_fBlendRate = 0.1f, .m_bLoop = true});
}

void CBodiesMode::UpdateGirl() {
    if (m_pxController->GetChannel(0).m_eEvent == qiChannelEvent::Press) ChangeGait(!m_bRuns);
    // Leaves the gait's step in m_xRootStep, which TellOfGirl adds up.
    qaUpdateActorAnimation(*m_pxGirl, g_fFrameStep, qaRootMotion::Step);
}

void CBodiesMode::UpdateFallen() {
    // While she lies down, no animation is advanced.
    if (m_pxFallen->GetState() != qcRagdoll::State::Down) qaUpdateActorAnimation(*m_pxGirl, g_fFrameStep);
    // From here on only a change of state counts, so each message comes once and the breathing
    // loop isn't started anew in every frame.
    if (m_pxFallen->GetState() == m_eFallen) return;
    m_eFallen = m_pxFallen->GetState();
    const bool stands = m_eFallen == qcRagdoll::State::Normal;
    qkPrintf(stands ? "Mirel stands again\n" : "Mirel gets up\n");
    if (stands)
        qaStartChannelAnimation(*m_pxGirl, {.m_pxSegment = m_pxMoves->FindAnimation("seg_breathe1"), .m_bLoop = true});
}

void CBodiesMode::TellOfGirl() {
    static constexpr const char* Surfaces[] = {"default", "water",  "snow",     "grass",  "dirt",
                                               "wood",    "ice",    "concrete", "stone",  "glass",
                                               "metal",   "rubber", "treacle",  "velcro", "hair"};
    const qcBody& girl = *m_apxBodies[1];
    const qmVector feet = qcGetBodyPoint(girl, qcBodyPoint::Origin);
    // The drawn figure follows the body, so she is seen where the simulation let her go.
    m_pxGirl->m_xPosition = feet;
    m_xEye = feet + qmVector{220, 190, -330};
    m_xSeen = feet + qmVector{0, 80, 0};
    // One sum is the way that the animation asks for, the other the way that the body really made.
    // 42 units moved out of 60 asked for are logged as 70 %.
    m_fWalked += qmVectorLength(m_pxGirl->m_xRootStep);
    m_fMoved += qmVectorLength(girl.m_xVelocity) * g_fFrameTime;

    auto support = qcFindSupport(girl);
    // A normal with y above 0.5 belongs to ground less steep than 60 degrees, so walls that she
    // touches don't count as a surface.
    if (support && support->m_iMaterial != m_iSurface && support->m_xNormal.y > 0.5f) {
        if (m_iSurface >= 0) qkPrintf("%.0f %% of her pace\n", double(100 * m_fMoved / m_fWalked));
        m_iSurface = support->m_iMaterial;
        m_fWalked = 0;
        m_fMoved = 0.001f;
        // The table names materials 0 to 14; those above are called sand.
        bool known = m_iSurface < int(std::size(Surfaces));
        qkPrintf("Mirel %s on %s\n", m_bRuns ? "runs" : "walks", known ? Surfaces[m_iSurface] : "sand");
    }
    constexpr float Still = 5;
    // The animation goes on against an obstacle, so m_fWalked grows while the body stands. The 30
    // units give her time to get going after a change of ground or gait.
    bool stands = m_fWalked > 30 && qmVectorLength(girl.m_xVelocity) < Still;
    if (stands && !m_bStands) qkPrintf("Mirel stops at %.0f\n", double(feet.z));
    m_bStands = stands;
}

void CBodiesMode::TellOfHeap() {
    // The course's own body counts as well. When a body wakes the flag falls, and the next rest is
    // logged again.
    bool asleep =
        std::ranges::all_of(m_apxBodies, [](const qcBodyPtr& body) { return body->m_iState & qcBodyDisabled; });
    if (asleep && !m_bAsleep) qkPrintf("all asleep\n");
    m_bAsleep = asleep;
}

void CBodiesMode::TellOfJoints() {
    constexpr float Slow = 0.05f;
    const float open = std::abs(qmQuatToEuler(qmEulerOrder::YXZ, m_pxDoor->m_xOrientation).y) * 180 / qmPi;
    // A door that has hardly opened is slow too, hence the 45 degrees.
    bool stops = open > 45 && std::abs(m_pxDoor->m_xAngularVelocity.y) < Slow;
    if (stops && !m_bStands) qkPrintf("The door stops at %.0f degrees\n", double(open));
    // In this scene m_bStands belongs to the door and m_bAsleep to the crate. Neither is taken
    // back, so each is logged once.
    m_bStands = m_bStands || stops;
    bool floats = m_pxCrate->m_iState & qcBodyInWater && qmVectorLength(m_pxCrate->m_xVelocity) < 1;
    // The pool's bottom is at height 0, so y is already the height above it.
    if (floats && !m_bAsleep) qkPrintf("The crate floats %.0f above the bottom\n", double(m_pxCrate->m_xPosition.y));
    m_bAsleep = m_bAsleep || floats;
}

void CBodiesMode::Render() {
    if (!m_pxWorld) return;
    qdProjectionChange projection(qdProjection::Perspective);
    qdStateChange bothSides(QRENDERSTATE_CULLMODE, 0), unlit(QRENDERSTATE_LIGHTING, 0);
    qdSetViewLookAt(m_xEye, m_xSeen, 0);
    // No body's own place is set as a matrix below: the shapes are drawn as they are, in world
    // coordinates.
    qdSetIdentityObjectMatrix();
    qdSetTexture(0, nullptr);
    for (const auto& mesh : m_apxBodies.front()->m_pxGeometry->m_apxMeshes) qcDrawMesh(*mesh);
    for (const qcBodyPtr& body : m_apxBodies) {
        // In the walk the figure is drawn in place of her capsule. With a door, the second body is
        // the door and has to be seen.
        if (m_pxGirl && !m_pxDoor && body == m_apxBodies[1]) continue;
        constexpr qColour Awake{120, 80, 40}, Asleep{60, 80, 110};
        for (const qcShape& shape : body->m_axShapes)
            qcDrawShape(shape, body->m_iState & qcBodyDisabled ? Asleep : Awake);
    }
    constexpr float UnitsPerForce = 0.08f;
    qcDrawForces(*m_pxWorld, UnitsPerForce);
    std::vector<qdVertex> sparks;
    for (const qcParticle* spark : m_apxSparks) {
        // A streak back along the way of the last 0.02 seconds: at a speed of 150 it is 3 units
        // long.
        const qmVector &from = spark->m_xPosition, to = from - spark->m_xVelocity * 0.02f;
        // The list keeps sparks that have burnt out, so they are passed over here.
        if (spark->m_fLife <= 0) continue;
        for (const qmVector& end : {from, to})
            sparks.push_back({.x = end.x, .y = end.y, .z = end.z, .m_xColour = {127, 110, 40}});
    }
    if (!sparks.empty()) qdDrawPrimitive(QPRIM_LINELIST, sparks);
    // The heap has no figure.
    if (!m_pxGirl) return;
    qaPrepActorInstance(*m_pxGirl, true);
    qaDrawActorInstance(*m_pxGirl, qaPassAll);
}
