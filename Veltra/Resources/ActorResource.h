// A model that stands in the world: it finds its data at up to several levels of detail, keeps one instance of it,
// updates that less often the coarser it is, and draws it.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Quessa/Actor/Actor.h"
#include "Quessa/Actor/Motion/Animation.h"
#include "Veltra/Core/Transform.h"
#include "Veltra/Resources/MaterialStages.h"
#include "Veltra/Resources/Resource.h"

class CVActorResource : public CVResource {
public:
    CVActorResource(Name package, Name name) : CVResource(CVResourceType::Actor, package, name) {}

    // A copy in the same place that does the same. It is not requested yet.
    virtual Ref<CVActorResource> Clone() const;

    // Null while it is not loaded.
    qaActorInstance* GetInstance() const { return m_pxInstance.get(); }
    qaNodeInstance* FindBone(Name name) const;

    // Where the actor stands. Without a transform it is not updated.
    void SetTransform(const Ref<CVTransform>& transform) { m_pxTransform = transform; }
    const Ref<CVTransform>& GetTransform() const { return m_pxTransform; }
    void SetMaterialStages(const Ref<CVMaterialStages>& stages);  // null: as its own data has it

    // ---- Levels of detail, from the finest to the coarsest; without any the actor's own name is the only one

    // Shows other data from this distance on; a distance below 1 means: when the actor is smaller than this part of the
    // screen.
    void AddDetailLevel(Name name, float distance);
    void SetLevelName(size_t level, Name name);  // other data for a level
    bool SetLevel(size_t level);
    size_t GetLevel() const { return m_iLevel; }
    void UpdateLevel();  // the one for how far away the camera is

    // ---- Each frame

    void Update(float seconds);

    // Puts the actor where its transform stands now. Drawing does so, too, once in each frame.
    void ApplyTransform();

    // The passes (qaPass) in which the actor has something to draw.
    uint32_t GetPasses() const;
    void Render(uint32_t passes = qaPassAll);

    // Takes over the pose of another actor, node by node of the same name. Where both have as many nodes, they are
    // taken to be the same ones unless "byName" says so.
    void CopyPose(const CVActorResource& source, bool byName = false);

    bool m_bVisible = true;
    bool m_bCameraTarget = false;  // not drawn itself, since a camera looks out of it
    float m_fOpacity = 1;
    bool m_bOrientationOnly = false;  // its nodes carry no scale; set before it loads
    int m_iTextureFrame = -1;         // of its animated textures; -1: they run by themselves
    float m_fTextureSpeed = 1;

protected:
    bool Load(const qkPackage& package) override;
    void Unload() override;

    void CopySettings(CVActorResource& clone) const;
    virtual std::unique_ptr<qaActorInstance> CreateInstance(const qaActorData& data) const;
    virtual void UpdateAnimation(float /*seconds*/) {}

    bool m_bPoseChanged = true;  // the nodes' matrices don't follow yet
    int m_iFramesSkipped = 99;   // since the last update; many: the next frame is not skipped
    bool m_bFirstUpdate = true;  // is still to come since the data was loaded

private:
    struct Level {
        Name m_xName;
        float m_fDistance;  // squared, or a part of the screen
        qaActorData* m_pxData = nullptr;
    };
    bool Animate(float seconds);
    size_t ChooseLevel(float distanceSquared);

    std::vector<Level> m_axLevels;
    size_t m_iLevel = 0;
    float m_fLevelDistance = -1;  // at which the level was chosen
    float m_fSkippedTime = 0;
    float m_fTextureTime = 0;  // milliseconds
    uint32_t m_iPlaced = 0;    // the frame in which it was drawn last
    std::unique_ptr<qaActorInstance> m_pxInstance;
    std::vector<std::unique_ptr<qaActorInstance>> m_apxLeaving;  // unloaded during the update
    bool m_bUpdating = false;
    Ref<CVTransform> m_pxTransform;
    Ref<CVMaterialStages> m_pxStages;
};
