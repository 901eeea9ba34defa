// A model that stands in a world. It may move, be lit on its own, carry its light baked into a second mesh, and have a
// third one that each of its lights draws.
#pragma once

#include "Veltra/Resources/AnimatedActorResource.h"
#include "Veltra/Resources/GenericResource.h"
#include "Veltra/World/LightTable.h"
#include "Veltra/World/NodeAdvanced.h"

// The members that props and physical things have.
struct CVModelRecord : CVAdvancedNodeRecord {
    struct Mesh {
        std::string m_sName = "<nomesh>";
        float m_fDistance = 0;  // from which it takes over
        void Fields(CVFieldList& list) { LIST(m_sName, m_fDistance); }
    };
    bool m_bLightMapped = false;  // meshes called NAME.lmp hold the light of those called NAME
    bool m_bUsesLayers = false;   // of motion, in place of channels
    int32_t m_iChannelCount = 0;  // 0: it doesn't move
    std::optional<float> m_fMeshFarDistance;
    int32_t m_iMeshCount = 0;
    ECSourceChoice m_iMeshSource = CVResourceSource::Any;
    std::vector<Mesh> m_axMeshes;
    std::string m_sAnimData = "<nomesh>";
    ECSourceChoice m_iAnimSource = CVResourceSource::Any;
    Name m_iStartAnimation;
    bool m_bHasLightMesh = false;
    std::string m_sLightMesh = "<nomesh>";
    ECSourceChoice m_iLightMeshSource = CVResourceSource::Any;
    bool m_bLit = true;
    int32_t m_iLightCapacity = 3;
    bool m_bOwnLights = false, m_bOwnAmbientColour = false, m_bStepped = false;
    bool m_bOrientationOnly = false;  // it has the size of its mesh, however the node and its animations are scaled
    std::string m_sCollisionMesh = "<nomesh>";
    ECSourceChoice m_iCollisionSource = CVResourceSource::Any;

    void Fields(CVFieldList& list) override;
};

struct CVPropRecord : CVModelRecord {
    int32_t m_iReserved2 = 0;

    void Fields(CVFieldList& list) override {
        CVModelRecord::Fields(list);
        LIST(m_iReserved2);
    }
};

class CVWorldNodeProp : public CVWorldNodeAdvanced {
public:
    using Record = CVPropRecord;

    explicit CVWorldNodeProp(CVNodeType type = CVNodeType::Prop);

    void Load(CVNodeRecord& record) override;
    void Activate() override;
    void Update() override;
    void CopyTo(CVWorldNode& target) const override;
    bool UpdateBounds() override;
    bool CullTest(const CVViewVolume& volume, const CVPortalView* view) override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

    CVActorResource* GetActor() const override { return m_pxMesh.Get(); }

protected:
    virtual Ref<CVActorResource> CreateMeshResource(Name name) const;
    static Ref<CVGenericResource<qkResource>> CreateCollisionMeshResource(Name name);

    // For before it is drawn: sets the lights that shine on the prop, and the ambient colour where it stands.
    // "selectsLights" chooses its own lights anew, as in the first of its passes.
    void SetLight(bool selectsLights);
    virtual qColour GetAmbientColour() const;  // of the view, or where it stands

    Ref<CVActorResource> m_pxMesh, m_pxLightMap, m_pxLightMesh;
    Ref<CVGenericResource<qkResource>> m_pxCollisionMesh;
    std::optional<CVLightTable> m_xLights;  // the lights chosen for this prop; nothing: those of the view shine on it

private:
    void AddMesh(std::string name, float distance, bool lightMapped);
    void StartAnimation(CVActorResource& mesh);
    void SetStates(bool translucent) const;
    void RenderLightMap() const;
    void RenderLightMesh();

    bool m_bBoundsPending = false;  // until the mesh has loaded
};
