// An overlay that shows a model, seen by a camera of its own through the overlay's rectangle.
#pragma once

#include "Veltra/Overlays/Overlay.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/Nodes/Prop.h"

struct CVMeshOverlayRecord : CVOverlayRecord {
    struct Model {
        int32_t m_iChannelCount = 0;  // 0: it doesn't move
        bool m_bUsesLayers = false;   // of motion, in place of channels
        Name m_iStartAnimation;
        int32_t m_iMeshCount = 0;
        ECSourceChoice m_iMeshSource = CVResourceSource::Any;
        std::vector<CVModelRecord::Mesh> m_axMeshes;
        void Fields(CVFieldList& list);
    };
    std::optional<Model> m_xModel;
    float m_fFieldOfView = 45;    // degrees
    float m_fCameraDistance = 0;  // 0: as far away as the model is large

    void Fields(CVFieldList& list) override {
        CVOverlayRecord::Fields(list);
        LIST(m_xModel, m_fFieldOfView, m_fCameraDistance);
    }
};

class CVWorldNodeMeshOverlay : public CVWorldNodeOverlay {
public:
    using Record = CVMeshOverlayRecord;

    CVWorldNodeMeshOverlay();

    void Load(CVNodeRecord& record) override;
    void Activate() override;
    void CopyTo(CVWorldNode& target) const override;
    void Render() override;

    // Shows this actor. The rotation of its transform counts, its position doesn't: it always stands in the middle.
    void SetActor(const Ref<CVActorResource>& actor);
    const Ref<CVActorResource>& GetActor() const { return m_pxActor; }

    CVCamera& GetCamera() { return *m_pxCamera; }
    bool m_bCameraFixed = false;  // the overlay leaves its camera where it is, for whoever moves it
    float m_fCameraDistance = 0;

private:
    void PlaceCamera(const qaActorData& model);
    void PlaceModel(const qaActorData& model);
    void SetViewport() const;

    Ref<CVCamera> m_pxCamera = new CVCamera;
    Ref<CVTransform> m_pxPlace = new CVTransform;
    Ref<CVActorResource> m_pxActor;
    CVResourceSource m_eSource = CVResourceSource::None;
    Name m_xStartAnimation;
};
