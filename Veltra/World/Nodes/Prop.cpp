/*
 * Loads, copies, lights and draws a model with its optional light map, light mesh and collision
 * mesh. Load makes the resources from the record, Activate requests them and starts their
 * animation, and until the mesh has an instance there are no bounds and nothing is drawn. Each
 * frame Update moves mesh and light map by the same time, CullTest fetches pending bounds and
 * picks the detail level, and RenderPass draws. The lights chosen in the first of its passes stay
 * in m_xLights for the later ones.
 */
#include "Veltra/World/Nodes/Prop.h"

#include "Quessa/Actor/Drawing/Light.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/PortalView.h"
#include "Veltra/World/RenderStateBlock.h"
#include "Veltra/World/WorldMode.h"

constexpr std::string_view NoMesh = "<nomesh>", LightMapMark = ".lmp";

static Name HashMeshName(std::string_view name) {
    return name == NoMesh ? Name() : Name(name);
}

void CVModelRecord::Fields(CVFieldList& list) {
    CVAdvancedNodeRecord::Fields(list);
    LIST(m_bLightMapped, m_bUsesLayers, m_iChannelCount, m_fMeshFarDistance, m_iMeshCount, m_iMeshSource);
    // Needs m_iMeshCount, so that has to be listed before.
    list.Items("m_axMeshes", m_axMeshes, m_iMeshCount);
    LIST(m_sAnimData, m_iAnimSource, m_iStartAnimation, m_bHasLightMesh, m_sLightMesh, m_iLightMeshSource, m_bLit,
         m_iLightCapacity, m_bOwnLights, m_bOwnAmbientColour, m_bStepped, m_bOrientationOnly, m_sCollisionMesh,
         m_iCollisionSource);
}

CVWorldNodeProp::CVWorldNodeProp(CVNodeType type) : CVWorldNodeAdvanced(type) {
    m_bWantsUpdate = true;
    m_iPasses = CVPassSolid | CVPassTranslucent;
}

// ---- Its meshes

void CVWorldNodeProp::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    auto& own = static_cast<CVModelRecord&>(record);
    // m_fFarDistance holds a square here: a record's 50 becomes 2500. Without a value in the
    // record, what the base class has set stays.
    if (own.m_fMeshFarDistance) m_fFarDistance = *own.m_fMeshFarDistance * *own.m_fMeshFarDistance;
    if (own.m_bHasLightMesh) m_iPasses |= CVPassLightMesh;
    // Only the low eight bits of the capacity count: 3 gives 3, and so does 259.
    if (own.m_bOwnLights) m_xLights.emplace(size_t(uint8_t(own.m_iLightCapacity)));
    if (m_pxWorldTransform) m_pxWorldTransform->m_bStepped = own.m_bStepped;

    for (const CVModelRecord::Mesh& mesh : own.m_axMeshes) {
        if (mesh.m_sName != NoMesh) AddMesh(mesh.m_sName, mesh.m_fDistance, own.m_bLightMapped);
    }
    if (own.m_sCollisionMesh != NoMesh && own.m_sCollisionMesh != "<merged>") {
        m_pxCollisionMesh = CreateCollisionMeshResource(Name(own.m_sCollisionMesh));
    }
}

// One entry can feed two resources. With light maps on, "hut.lmp" goes to the light map, and
// "hut", with the mark cut out, to the mesh, both from the same distance. The first entry creates
// the resource, and later ones only add detail levels to it. There is never a light map without a
// mesh.
void CVWorldNodeProp::AddMesh(std::string name, float distance, bool lightMapped) {
    auto add = [&](Ref<CVActorResource>& mesh, Name name) {
        if (!mesh) {
            mesh = CreateMeshResource(name);
            mesh->SetTransform(m_pxWorldTransform);
            mesh->m_bOrientationOnly = GetRecord<CVModelRecord>().m_bOrientationOnly;
        }
        mesh->AddDetailLevel(name, distance);
    };
    size_t mark = lightMapped ? name.find(LightMapMark) : std::string::npos;
    if (mark != std::string::npos) {
        add(m_pxLightMap, Name(name));
        name.erase(mark, LightMapMark.size());
    }
    add(m_pxMesh, Name(name));
    m_bBoundsPending = true;
}

Ref<CVActorResource> CVWorldNodeProp::CreateMeshResource(Name name) const {
    const CVModelRecord& own = GetRecord<CVModelRecord>();
    return CVMakeActor(name, own.m_iChannelCount, own.m_bUsesLayers);
}

Ref<CVGenericResource<qkResource>> CVWorldNodeProp::CreateCollisionMeshResource(Name name) {
    return new CVGenericResource<qkResource>(CVResourceType::CollisionMesh, Name(), name);
}

void CVWorldNodeProp::Activate() {
    CVWorldNodeAdvanced::Activate();
    const CVModelRecord& own = GetRecord<CVModelRecord>();
    for (const Ref<CVActorResource>& mesh : {m_pxMesh, m_pxLightMap}) {
        if (!mesh) continue;
        Request(mesh, CVResourceSource(own.m_iMeshSource));
        StartAnimation(*mesh);
    }
    if (m_pxCollisionMesh) Request(m_pxCollisionMesh, CVResourceSource(own.m_iCollisionSource));
    if (!own.m_bHasLightMesh) return;
    // Without a name of its own the light mesh is the mesh itself, and RenderLightMesh tells the
    // two cases apart by comparing the pointers.
    m_pxLightMesh = m_pxMesh;
    if (Name name = HashMeshName(own.m_sLightMesh)) {
        m_pxLightMesh = Request(MakeRef<CVActorResource>(Name(), name), CVResourceSource(own.m_iLightMeshSource), true);
    }
}

void CVWorldNodeProp::StartAnimation(CVActorResource& mesh) {
    auto* animated = dynamic_cast<CVAnimatedActorResource*>(&mesh);
    if (!animated) return;
    const CVModelRecord& own = GetRecord<CVModelRecord>();
    Name data = HashMeshName(own.m_sAnimData);
    // Without animation data of its own, the data goes by the mesh's id and source. That is
    // m_pxMesh even when the light map is being started, so both move alike.
    animated->SetAnimData(Request(MakeRef<CVAnimDataResource>(Name(), data ? data : m_pxMesh->GetId()),
                                  CVResourceSource(data ? own.m_iAnimSource : own.m_iMeshSource), true));
    if (own.m_iStartAnimation) animated->SetDefaultAnimation(own.m_iStartAnimation, true);
}

void CVWorldNodeProp::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeProp&>(target);
    // Lights are chosen for each prop by itself, so the copy gets its own table and starts it
    // anew.
    if (m_xLights) (copy.m_xLights = m_xLights)->Reset();
    copy.m_bBoundsPending = bool(m_pxMesh);
    // Each clone is given the copy's transform, or it would not follow the copy. The light mesh is
    // left to the copy's own Activate.
    for (auto [from, to] : {std::pair(&m_pxMesh, &copy.m_pxMesh), {&m_pxLightMap, &copy.m_pxLightMap}}) {
        if (!*from) continue;
        *to = (*from)->Clone();
        (*to)->SetTransform(copy.m_pxWorldTransform);
    }
    if (m_pxCollisionMesh) copy.m_pxCollisionMesh = m_pxCollisionMesh->Clone();
}

// ---- Each frame

void CVWorldNodeProp::Update() {
    if (!m_xScript.m_apxEntries.empty()) CVWorldNodeAdvanced::Update();
    if (m_pxMesh) m_pxMesh->Update(g_fFrameTime);
    if (m_pxLightMap) m_pxLightMap->Update(g_fFrameTime);
}

bool CVWorldNodeProp::UpdateBounds() {
    if (!m_pxMesh || !m_pxMesh->GetInstance() || !m_pxWorldTransform) return false;
    const qaActorData& data = *m_pxMesh->GetInstance()->m_pxActor;
    m_xBoundsMinimum = data.m_xMinimum;
    m_xBoundsMaximum = data.m_xMaximum;
    UpdateRadius();

    // Something large that lies far from its own origin.
    constexpr float Far = 500;
    const qmVector &a = m_xBoundsMinimum, &b = m_xBoundsMaximum;
    // True only if the whole box lies beyond 500 on one side of an axis: x from 600 to 900 counts,
    // x from -100 to 900 doesn't.
    bool isElsewhere = a.x > Far || a.y > Far || a.z > Far || b.x < -Far || b.y < -Far || b.z < -Far;
    SetFlag(CVNodeDistanceFromBounds, m_fFarDistance > 0 && isElsewhere);
    return true;
}

bool CVWorldNodeProp::CullTest(const CVViewVolume& volume, const CVPortalView* view) {
    // Tries again at each test until the mesh has an instance, and then no more. Fixed bounds are
    // never replaced by those of the mesh.
    if (m_bBoundsPending && !Has(CVNodeFixedBounds)) m_bBoundsPending = !UpdateBounds();
    if (!CVWorldNodeAdvanced::CullTest(volume, view)) return false;
    for (const Ref<CVActorResource>& mesh : {m_pxMesh, m_pxLightMap}) {
        if (mesh) mesh->UpdateLevel();  // a script may have cut to another camera since its update
    }
    return true;
}

// ---- Drawing

void CVWorldNodeProp::RenderPass(CVPass pass, const CVPortalView*) {
    if (pass == CVPassLightMesh) return RenderLightMesh();
    if (!m_pxMesh || !m_pxMesh->GetInstance()) return;
    const bool isTranslucent = pass == CVPassTranslucent;
    uint32_t parts = m_pxMesh->GetPasses() & (isTranslucent ? qaPassAlpha : qaPassOpaque);
    bool hasLightMap = isTranslucent && m_pxLightMap && m_pxLightMap->GetInstance();
    if (isTranslucent && !parts && !hasLightMap) return;  // the solid pass also chooses the lights for this one

    SetStates(isTranslucent);
    // The solid pass chooses the lights and the translucent one uses them again. A prop without a
    // solid pass has to choose them in the translucent one.
    if (GetRecord<CVModelRecord>().m_bLit) SetLight(pass == CVPassSolid || !(m_iPasses & CVPassSolid));
    m_pxMesh->Render(parts);
    if (hasLightMap) RenderLightMap();
}

void CVWorldNodeProp::SetStates(bool translucent) const {
    qdSetProjectionMode(qdProjection::Perspective);
    // States that the node brings itself replace all of the defaults below, but not the
    // projection.
    if (CVApplyRenderStates(*this)) return;
    qdSetRenderState(QRENDERSTATE_ZWRITE, 1);
    qdSetRenderState(QRENDERSTATE_ZFUNC, qdCompareLessOrEqual);
    qdSetRenderState(QRENDERSTATE_ALPHABLEND, translucent);
    qdSetRenderState(QRENDERSTATE_BLENDMODE, qdBlendAlpha);
    qdSetRenderState(QRENDERSTATE_LIGHTING, GetRecord<CVModelRecord>().m_bLit);
}

void CVWorldNodeProp::SetLight(bool selectsLights) {
    CVWorldLighting& lighting = GetWorld().m_xLighting;
    if (!lighting.IsSelecting()) return;
    if (m_xLights) {
        if (selectsLights) m_xLights->SelectLights(GetWorld(), this, m_iLightMask);
        lighting.ApplyLights(&*m_xLights);
    } else {
        lighting.ApplyViewLights();
    }
    qaSetAmbientColour(GetAmbientColour());
}

qColour CVWorldNodeProp::GetAmbientColour() const {
    return GetWorld().m_xLighting.GetAmbientColour(GetRecord<CVModelRecord>().m_bOwnAmbientColour ? this : nullptr);
}

// Its light multiplies what the mesh has drawn.
void CVWorldNodeProp::RenderLightMap() const {
    qkVerboseLevel quiet({2, 8, 0});
    // The light map lies on the surfaces of the mesh, so it needs a bias to be told from them in
    // depth. The bias is put back to 0 at the end, or whatever is drawn next would have it too.
    qdSetDepthBias(-0.02f);
    qdStateChange blend(QRENDERSTATE_ALPHABLEND, 1, 0, true), mode(QRENDERSTATE_BLENDMODE, qdBlendMultiply),
        cull(QRENDERSTATE_CULLMODE, 1);
    m_pxLightMap->Render(qaPassSolid);
    qdSetDepthBias(0);
}

void CVWorldNodeProp::RenderLightMesh() {
    if (!m_pxLightMesh || !m_pxLightMesh->GetInstance()) return;
    // A separate light mesh was requested without a transform or animation, so it takes its place
    // and pose from the prop before it is drawn.
    if (m_pxLightMesh != m_pxMesh) {
        m_pxLightMesh->SetTransform(m_pxWorldTransform);
        if (m_pxMesh) m_pxLightMesh->CopyPose(*m_pxMesh);
    }
    const CVMode_World& world = GetWorld();
    // A lit prop with a solid or translucent pass has its lights chosen there by SetLight.
    // Otherwise nobody has done so, and they are chosen here.
    bool isLit = GetRecord<CVModelRecord>().m_bLit && m_iPasses & (CVPassSolid | CVPassTranslucent);
    if (m_xLights && !isLit) m_xLights->SelectLights(world, this, m_iLightMask);
    // The mesh is drawn once for each light, so three entries draw it three times and an empty
    // table not at all.
    size_t lights = (m_xLights ? *m_xLights : world.m_xLighting.GetViewLights()).GetEntries().size();
    while (lights-- > 0) m_pxLightMesh->Render(qaPassSolid);
}
