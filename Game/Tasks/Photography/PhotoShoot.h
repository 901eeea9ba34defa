// A photo studio. The played girl stands behind its camera and takes two photos of each of her friends, who pose. Once
// that is done she may come again.
#pragma once

#include <memory>

#include "Game/Cameras/CameraManager.h"
#include "Game/Common/EventListener.h"
#include "Game/Common/Help.h"
#include "Game/Hub/MoveGirl.h"
#include "Game/Tasks/Photography/PhotographyTarget.h"
#include "Game/Tasks/StopOption.h"
#include "Game/Tasks/TaskClock.h"
#include "Game/Tasks/TaskHud.h"
#include "Game/Tasks/TaskNode.h"
#include "Quessa/Display/Textures/Texture.h"
#include "Veltra/Resources/TextureResource.h"

class CPhotoShoot : public CTaskNode<CSimulationObject, CECPhotoShoot> {
public:
    CPhotoShoot();
    void Join() override;
    void Leave() override;
    void Update() override;
    void Render(int pass, const CVPortalView* view) override;

    // ---- CTask
    bool CanStart() override { return !m_xShoot; }
    bool Start() override;
    bool End() override;
    bool Complete() override;
    std::optional<float> WantsPhoto() override { return std::exchange(m_xWantedPhoto, {}); }
    CTaskEvaluation GetEvaluation() const override;

private:
    static constexpr size_t PhotosOfEach = 2;
    struct Model {
        ECNodeRef m_xGirl, m_xPlace, m_xHome;
        std::array<ECNodeRef, PhotosOfEach> m_axTargets;
        CHubPlayer::Freeze m_xFreeze = {};
    };
    struct Print {
        std::unique_ptr<qdTexture> m_pxPicture;
        bool m_bPerfect;
    };
    struct Shoot {
        std::vector<Model> m_axModels;
        size_t m_iPhotos = 0;          // how many good photos were taken of this model
        float m_fPause = 1;            // seconds since the last one
        float m_fPose = 1;             // and since this model began a pose
        bool m_bPoses = false;         // she was asked to, and goes on until her photo is taken
        bool m_bWaitsForPose = false;  // to take the photo
        Name m_xVerdict = {};          // on that one, with its mark or what to do
        std::u16string m_sVerdictOn = {};
        int m_iMissed = 0;
        CLock m_xAlbumLock = {};  // what shows nobody drives out no other photo
        std::vector<CLock> m_axLocks = {};
        CHeldCamera m_xView = {};
        std::optional<CStopOption> m_xStop = {};
        std::vector<Print> m_axPrints = {};
        bool m_bShowsPrints = false;  // once all are taken
        CHelpLine m_xAdvice{CBeforePhotoHelp + 1};
    };

    void WriteState(ByteWriter& block) const override { block.Write(m_bDone); }
    void ReadState(ByteReader& block) override { m_bDone = block.Read<uint8_t>() != 0; }
    void ResetState() override { m_bDone = GetSettings() && GetSettings()->m_bDone; }

    std::vector<Model> ListModels() const;
    bool IsOpen() const;
    void Offer();
    void Begin();
    void SetUp(CHubPlayer& photographer);
    Name GetModelName() const;
    void ShowWhoIsNext();
    void Play();
    void OnPhoto();
    const Model& GetModel() const { return m_xShoot->m_axModels[m_xShoot->m_iPhotos / PhotosOfEach]; }
    const CPhotographyTarget* GetWanted() const;
    bool WantsFace() const { return m_xShoot->m_iPhotos % PhotosOfEach > 0; }
    bool IsTooNear() const;
    bool Poses() const;  // she whose turn it is
    void ChangePoses();
    Name FindWay(float least) const;
    Name FindFlaw() const;
    void Comment(float score);
    float Judge() const;  // the points for the present view; 0: it is not good enough
    void KeepPrint(float score);
    void ShowPrints();
    void DrawPrints() const;
    void Finish(bool isDone);
    void ClearStage();
    void Pay();

    bool m_bDone = false;  // the shoot was done once
    int m_iPoints = 0;
    Ref<CVTextureResource> m_pxStar;  // on perfect ones
    std::optional<Shoot> m_xShoot;
    std::optional<float> m_xWantedPhoto;
    std::unique_ptr<CMoveGirl> m_pxMove;
    CTaskClock m_xRest;  // until it is offered again
    COffer m_xReminder;
    CTaskHud m_xHud{*this, "icon_camera"};
    std::optional<CEventListener> m_xTaken;
};
