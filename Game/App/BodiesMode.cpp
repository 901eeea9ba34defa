#include "Game/App/BodiesMode.h"

#include <algorithm>

#include "Game/App/ShapePicture.h"
#include "Quessa/Actor/Animation.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/TextureStage.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Name.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Core/Options.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/Resources/ResourceManager.h"

constexpr float UnitsPerMetre = 100;

CBodiesMode::CBodiesMode() : CVMode("CBodiesMode") {}
CBodiesMode::~CBodiesMode() {
    m_pxWorld = nullptr;
}

void CBodiesMode::Activate() {
    SetRequestedServices(CVServiceInput | CVServiceUpdate | CVServiceRender,
                         CVServiceInput | CVServiceUpdate | CVServiceRender);
    auto request = [&]<class T>(Ref<T> resource) { return CVResourceManager::Get().Request(resource, this, false); };
    uint32_t course = CVPackageManager::Get().RequestByName("course", 4, this).GetHash();
    uint32_t girls = CVPackageManager::Get().RequestByName("girls", 4, this).GetHash();
    m_pxCourse =
        request(MakeRef<CVGenericResource<qcMesh>>(CVResourceType::CollisionMesh, course, Name("course").GetHash()));
    m_pxGirlData =
        request(MakeRef<CVGenericResource<qaActorData>>(CVResourceType::Actor, girls, Name("mirel").GetHash()));
    m_pxMoves = request(MakeRef<CVAnimDataResource>(girls, Name("mirel").GetHash()));

    constexpr CVControllerChannelDesc Channels[] = {{"Gait"}};
    constexpr CVControllerBinding Bindings[] = {{0, qiButtonA}};
    m_pxController = &AddController(0, Channels, Bindings);
}

// ---- What happens on the course

qcBody& CBodiesMode::Add(const qcShape& shape, const qmVector& place, float mass, int material, uint32_t flags) {
    qcBodyPtr body = qcCreateBody(qcCreateGeometry(shape, mass), place, {}, qcBodyMoving | flags, material, nullptr);
    qcAddBody(*m_pxWorld, *body);
    return *m_apxBodies.emplace_back(std::move(body));
}

void CBodiesMode::Begin() {
    m_pxWorld = qcCreateSimulation({.m_iContacts = 1000}, 0, nullptr);
    qcSetSimulationPreset(*m_pxWorld, 0, UnitsPerMetre, 0, 1 / 240.0f);
    m_apxBodies.push_back(qcCreateBody(qcCreateMeshGeometry(*m_pxCourse->Get(), 0), {}, {}, 0, 0, nullptr));
    qcAddBody(*m_pxWorld, *m_apxBodies.front());
    *CVOptions::Get().Find("bodies") == "heap" ? BeginHeap() : BeginWalk();
    qkPrintf("It begins\n");
}

void CBodiesMode::BeginWalk() {
    constexpr int OfPeople = 6;
    constexpr uint32_t Link = 0x353;
    m_pxGirl = qaCreateActorInstance(*m_pxGirlData->Get(), qaAnimationKind::Channels, 2);
    qaBindAnimation(*m_pxMoves->GetActorData(), *m_pxGirl);
    m_pxGirl->m_xOrientation = qmQuatRotationY(qmPi);  // the way that the course goes
    qcBody& girl = Add({qcGeometryType::Capsule, qcColumn{{0, 25, 0}, 25, 120}}, {}, 50, OfPeople, qcBodyNoRotation);
    girl.m_iMaximumMeshContacts = 3;
    girl.m_fVerticalSnap = 1 - qmCos(qmPi / 6);
    qcSetBodyActorLink(girl, m_pxGirl.get(), Link);
    ChangeGait(false);
}

void CBodiesMode::BeginHeap() {
    constexpr int Count = 30, Wood = 5;
    for (int i = 0; i < Count; ++i) {
        const qcShape shapes[] = {{qcGeometryType::Sphere, qcSphere{{}, 12}},
                                  {qcGeometryType::Capsule, qcColumn{{}, 8, 20}},
                                  {qcGeometryType::Box, qcTurnedBox{{}, {10, 8, 12}}}};
        qcBody& thing =
            Add(shapes[i % 3], {530.0f + 35 * float(i % 5), 220.0f + 30 * float(i / 10), -60.0f * float(i / 5 % 2)}, 1,
                Wood, 0);
        qcSetBodyLinearVelocity(thing, {0, 0, 250}, qcSpace::World);
    }
    m_xEye = {620, 330, 690};
    m_xSeen = {620, 40, 250};
}

// ---- Each frame

void CBodiesMode::Update() {
    CVMode::Update();
    bool isThere = m_pxCourse->Get() && m_pxGirlData->Get() && m_pxMoves->GetActorData();
    if (!isThere) return;
    if (!m_pxWorld) Begin();
    if (m_pxGirl) UpdateGirl();
    qcStepSimulation(*m_pxWorld, g_fFrameTime);
    m_pxGirl ? TellOfGirl() : TellOfHeap();
}

void CBodiesMode::ChangeGait(bool runs) {
    m_bRuns = runs;
    m_iSurface = -1;
    qaStopChannels(*m_pxGirl);
    const qaAnimSegment* gait = m_pxMoves->FindAnimation(Name(runs ? "seg_jog1" : "seg_walk1").GetHash());
    qaStartChannelAnimation(*m_pxGirl, {.m_pxSegment = gait, .m_fBlendRate = 0.1f, .m_bLoop = true});
}

void CBodiesMode::UpdateGirl() {
    if (m_pxController->GetChannel(0).m_eEvent == qiChannelEvent::Press) ChangeGait(!m_bRuns);
    qaUpdateActorAnimation(*m_pxGirl, g_fFrameStep, qaRootMotion::Step);
}

void CBodiesMode::TellOfGirl() {
    static constexpr const char* Surfaces[] = {"default", "water",  "snow",     "grass",  "dirt",
                                               "wood",    "ice",    "concrete", "stone",  "glass",
                                               "metal",   "rubber", "treacle",  "velcro", "hair"};
    const qcBody& girl = *m_apxBodies[1];
    const qmVector feet = qcGetBodyPoint(girl, qcBodyPoint::Origin);
    m_pxGirl->m_xPosition = feet;
    m_xEye = feet + qmVector{220, 190, -330};
    m_xSeen = feet + qmVector{0, 80, 0};
    m_fWalked += qmVectorLength(m_pxGirl->m_xRootStep);
    m_fMoved += qmVectorLength(girl.m_xVelocity) * g_fFrameTime;

    auto support = qcFindSupport(girl);
    if (support && support->m_iMaterial != m_iSurface && support->m_xNormal.y > 0.5f) {
        if (m_iSurface >= 0) qkPrintf("%.0f %% of her pace\n", double(100 * m_fMoved / m_fWalked));
        m_iSurface = support->m_iMaterial;
        m_fWalked = 0;
        m_fMoved = 0.001f;
        bool known = m_iSurface < int(std::size(Surfaces));
        qkPrintf("Mirel %s on %s\n", m_bRuns ? "runs" : "walks", known ? Surfaces[m_iSurface] : "sand");
    }
    constexpr float Still = 5;
    bool stands = m_fWalked > 30 && qmVectorLength(girl.m_xVelocity) < Still;
    if (stands && !m_bStands) qkPrintf("Mirel stops at %.0f\n", double(feet.z));
    m_bStands = stands;
}

void CBodiesMode::TellOfHeap() {
    bool asleep =
        std::ranges::all_of(m_apxBodies, [](const qcBodyPtr& body) { return body->m_iState & qcBodyDisabled; });
    if (asleep && !m_bAsleep) qkPrintf("all asleep\n");
    m_bAsleep = asleep;
}

void CBodiesMode::Render() {
    if (!m_pxWorld) return;
    qdProjectionChange projection(qdProjection::Perspective);
    qdStateChange bothSides(QRENDERSTATE_CULLMODE, 0), unlit(QRENDERSTATE_LIGHTING, 0);
    qdSetViewLookAt(m_xEye, m_xSeen, 0);
    qdSetIdentityObjectMatrix();
    qdSetTexture(0, nullptr);
    for (const auto& mesh : m_apxBodies.front()->m_pxGeometry->m_apxMeshes) CDrawMesh(*mesh);
    for (const qcBodyPtr& body : m_apxBodies) {
        if (m_pxGirl && body == m_apxBodies[1]) continue;
        constexpr qColour Awake{120, 80, 40}, Asleep{60, 80, 110};
        for (const qcShape& shape : body->m_axShapes)
            CDrawShape(shape, body->m_iState & qcBodyDisabled ? Asleep : Awake);
    }
    if (!m_pxGirl) return;
    qaPrepActorInstance(*m_pxGirl, true);
    qaDrawActorInstance(*m_pxGirl, qaPassAll);
}
