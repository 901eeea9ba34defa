// A photo studio. The played girl stands behind its camera and takes two photos of each of her friends, who pose. Once
// that is done she may come again.
#pragma once

#include "Game/Cameras/CameraManager.h"
#include "Game/Common/EventListener.h"
#include "Game/Common/Help.h"
#include "Game/Common/Prompt.h"
#include "Game/Tasks/Photography/PhotographyTarget.h"
#include "Game/Tasks/StopOption.h"
#include "Game/Tasks/TaskMove.h"
#include "Game/Tasks/TaskNode.h"

class CPhotoShoot : public CTaskNode<CSimulationObject, CECPhotoShoot> {
public:
    CPhotoShoot() { m_bAlwaysUpdated = true; }
    void Resolve() override;
    void Unresolve() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

    // ---- CTask
    bool CanStart() override { return !m_xShoot; }
    bool End() override;
    bool Complete() override;
    std::optional<float> WantsPhoto() override;
    void OnPhotoTaken() override;
    void GetEvaluation(CTaskEvaluation& results) const override;

private:
    static constexpr size_t ModelCount = 3, PhotosOfEach = 2;
    struct Model {
        ECNodeRef m_xGirl, m_xPlace, m_xHome;
        std::array<ECNodeRef, PhotosOfEach> m_axTargets;
        CHubPlayer::Freeze m_xFreeze = {};
    };
    struct Shoot {
        std::vector<Model> m_axModels;
        size_t m_iPhotos = 0;  // good ones
        float m_fPause = 0;    // seconds since the last one
        float m_fScore = 0;    // of that one
        std::vector<CLock> m_axLocks = {};
        CHeldCamera m_xView = {};
        std::optional<CStopOption> m_xStop = {};
    };

    void WriteState(ByteWriter& block) const override { block.Write(uint32_t(m_bDone)); }
    void ReadState(ByteReader& block) override { m_bDone = block.Read<uint32_t>() != 0; }
    void ResetState() override { m_bDone = GetSettings() && GetSettings()->m_bDone; }

    std::vector<Model> ListModels() const;
    size_t CountWanted() const { return m_xShoot->m_axModels.size() * PhotosOfEach; }
    void Offer();
    void Begin();
    void SetUp(CHubPlayer& photographer);
    void Play();
    bool Judge();
    void Finish();
    void ClearStage();

    bool m_bDone = false;                      // the shoot was done once
    std::array<int, ModelCount> m_aiPoints{};  // by model
    std::optional<Shoot> m_xShoot;
    CTaskMove m_xMove;
    CPrompt m_xPrompt{CPosingHelp}, m_xReminder;
    std::optional<CEventListener> m_xTaken;
};
