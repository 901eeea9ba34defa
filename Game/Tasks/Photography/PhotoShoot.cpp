/*
 * Runs a photo studio, first as a task and later as a paid visit. Offer waits for the prompt,
 * Begin creates m_xShoot and starts a faded move, and SetUp puts the models on the stage; Play
 * then handles the buttons until Finish fades out and ClearStage puts everybody back. Photos are
 * scored by Judge and counted by OnPhotoTaken. An existing m_xShoot means that a shoot is on, and
 * it holds the locks, the camera view and the stop entry, which all end with it.
 */
#include "Game/Tasks/Photography/PhotoShoot.h"

#include <algorithm>

#include "Game/Cameras/PhotoCamera.h"
#include "Game/Common/Hub.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/WorldIcons.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

constexpr CLocked TakenFromPhotographer[] = {CLocked::Steering, CLocked::Camera, CLocked::Girl, CLocked::Phone,
                                             CLocked::Prompts};

// ---- The studio

void CPhotoShoot::Resolve() {
    CTaskNode::Resolve();
    // Only tasks that run are asked about photos: on a later visit the studio asks itself.
    m_xTaken.emplace("phototaken", [this](const qkEvent&) {
        // While the task is active, Judge is reached through WantsPhoto; without this test, a
        // photo would be scored twice.
        if (!IsActive() && Judge()) OnPhotoTaken();
    });
}

void CPhotoShoot::Unresolve() {
    m_xTaken.reset();
    // The move's callbacks use m_xShoot, so it is stopped before ClearStage empties that.
    m_xMove.Stop();
    m_xPrompt.Withdraw();
    m_xReminder.Withdraw();
    ClearStage();
    CTaskNode::Unresolve();
}

void CPhotoShoot::RenderPass(CVPass pass, const CVPortalView* view) {
    CTaskNode::RenderPass(pass, view);
    const bool isOpen = (m_bDone || IsActive()) && Has(CVNodeEnabled);
    if (isOpen) CDrawWorldIcon(GetSettings()->m_xIcon, m_pxWorldTransform->m_xPosition, pass);
}

// Her friends, as far as there are places and targets for them.
std::vector<CPhotoShoot::Model> CPhotoShoot::ListModels() const {
    std::vector<Model> models;
    const CECPhotoShoot& settings = *GetSettings();
    for (size_t i = 0; CHub::Find() && i < CGirlCount && models.size() < ModelCount; ++i) {
        CVWorldNode* girl = CHub::Get().FindGirl(CGirl(i));
        // Places are filled without gaps, while targets belong to the girl herself: if girl 0 is
        // being played, girl 1 may get place 0 but keeps targets 1. The loop's condition keeps
        // models.size() within the places.
        const ECNodeRef &place = settings.m_apxPlaces[models.size()], &first = settings.m_apxFirstTargets[i],
                        &second = settings.m_apxSecondTargets[i];
        if (!girl || girl == CGetPlayedGirl() || !place || !first || !second) continue;
        models.push_back({girl->GetRef(), place, settings.m_apxHomes[models.size()], {first, second}});
    }
    return models;
}

// ---- Its task

bool CPhotoShoot::End() {
    // Finish reads IsActive, so it must run before the task ends; afterwards this would count as a
    // later visit and earn the fee.
    if (m_xShoot) Finish();
    return CTaskNode::End();
}

bool CPhotoShoot::Complete() {
    return m_bDone = CTaskNode::Complete();
}

void CPhotoShoot::Update() {
    CTaskNode::Update();
    // Neither the offer nor the stage reacts during a fade, so Finish isn't started again while
    // its own move runs.
    if (!CGetPlayedGirl() || m_xMove.IsUnderWay()) return;
    if (m_xShoot) return Play();
    Offer();
}

void CPhotoShoot::Offer() {
    const bool isOpen = m_bDone || IsActive();
    if (m_xPrompt.Update(isOpen && CIsGirlWithin(this, GetSettings()->m_fRadius), "CONTEXTHELP_PHOTOSHOOT")) Begin();
    constexpr int Reminder = 61;
    constexpr float TalkDistance = 150;
    const Name help = GetSettings()->m_xPrompt.m_iKey;
    const bool isNear = help && IsActive() && CIsGirlWithin(GetPerson(), TalkDistance);
    if (m_xReminder.Update(isNear, help) && CConversations::Find()) CConversations::Get().Play(Reminder);
}

// ---- On the stage

void CPhotoShoot::Begin() {
    std::vector<Model> models = ListModels();
    // Without a model there is no shoot, and the prompt stays.
    if (models.empty()) return;
    m_xPrompt.Withdraw();
    m_xReminder.Withdraw();
    m_aiPoints = {};
    // The shoot exists before the move begins, because SetUp fills it with locks, view and
    // freezes.
    m_xShoot.emplace().m_axModels = std::move(models);
    m_xMove.Begin([this](CHubPlayer& girl) { SetUp(girl); }, {.m_fFade = 0.25f, .m_fDark = 0.75f});
}

void CPhotoShoot::SetUp(CHubPlayer& photographer) {
    photographer.ResetMovement();
    photographer.SetSeen(false);
    for (CLocked what : TakenFromPhotographer) m_xShoot->m_axLocks.emplace_back(what);
    for (Model& model : m_xShoot->m_axModels) {
        auto& girl = *model.m_xGirl.As<CHubPlayer>();
        for (const ECNodeRef& target : model.m_axTargets) target->SetEnabled(true);
        // The transform is saved before she is moved to her place; ClearStage restores it.
        girl.SaveTransform();
        girl.m_bSuspended = false;  // she poses
        girl.PlaceAtNode(*model.m_xPlace.Get(), true, false);
        model.m_xFreeze = girl.FreezeControls(false);
    }
    if (GetSettings()->m_pxCamera) m_xShoot->m_xView = {GetWorld(), GetSettings()->m_pxCamera->GetId()};
    if (auto* tripod = dynamic_cast<CPhotoCameraNode*>(GetSettings()->m_pxCamera.Get()))
        static_cast<CPhotoCamera&>(*tripod->GetGameCamera()).LookAhead();
    CHub::Get().ShowTakePhotoPrompt(false);
    // A task is given up as all tasks are.
    if (!IsActive()) {
        m_xShoot->m_xStop.emplace(CStoppable::PhotoShoot, CGetCancelLine(GetTaskId()), Name("CANCEL_ACTIVITY"),
                                  [this] { Finish(); });
    }
}

void CPhotoShoot::Play() {
    constexpr float PhotoPause = 1, LastPause = 0.25f;
    constexpr int PosesOfModels = 24;
    Shoot& shoot = *m_xShoot;
    shoot.m_fPause += g_fFrameTime;
    std::vector<CHubPlayer*> idle;
    for (const Model& model : shoot.m_axModels) {
        auto* girl = model.m_xGirl.As<CHubPlayer>();
        // A negative pose means that she is free for a new one.
        if (girl->GetCurrentPose() < 0) idle.push_back(girl);
    }
    CHub& hub = CHub::Get();
    if (shoot.m_iPhotos == CountWanted()) {
        // After the last photo, the stage stays until all models have ended their poses and a
        // quarter of a second has passed.
        if (idle.size() == shoot.m_axModels.size() && shoot.m_fPause > LastPause) return Finish();
    } else if (shoot.m_fPause >= PhotoPause && hub.IsPressed(CPadKey::A) && CPhotoCapture::Find()) {
        CPhotoCapture::Get().BeginPhotoCapture(true);
    }
    if (!hub.IsPressed(CPadKey::B)) return;
    // Only idle models get a random pose, from 0 to 23; the others finish theirs.
    for (CHubPlayer* girl : idle) girl->PlayPose(qkRandom() % PosesOfModels);
}

// ---- Photos

// Whether the photo that was just taken is good enough.
bool CPhotoShoot::Judge() {
    // Also leaves the score for OnPhotoTaken and restarts the pause, even for a photo that isn't
    // good enough. The count stays, so such a photo has to be taken again.
    constexpr float Good = 0.667f;
    if (!m_xShoot || m_xMove.IsUnderWay() || m_xShoot->m_iPhotos == CountWanted() || !GetTaskSettings().m_bWantsPhotos)
        return false;
    const size_t photo = m_xShoot->m_iPhotos;
    const auto* target =
        m_xShoot->m_axModels[photo / PhotosOfEach].m_axTargets[photo % PhotosOfEach].As<CPhotographyTarget>();
    CLookThroughCityCamera();
    const CPhotoJudgement judgement = target ? target->Evaluate() : CPhotoJudgement();
    m_xShoot->m_fScore = judgement.GetTotal();
    m_xShoot->m_fPause = 0;
    qkPrintf("Photo shoot: photo %zu, %.2f (size %.2f, centring %.2f, pose %.2f, facing %.2f)\n", photo + 1,
             double(m_xShoot->m_fScore), double(judgement.m_fSize), double(judgement.m_fCentring),
             double(judgement.m_fPose), double(judgement.m_fFacing));
    return m_xShoot->m_fScore >= Good;
}

std::optional<float> CPhotoShoot::WantsPhoto() {
    return Judge() ? std::optional(m_xShoot->m_fScore) : std::nullopt;
}

void CPhotoShoot::OnPhotoTaken() {
    if (!m_xShoot) return;
    // The old count picks the model, then it goes up. This must follow a successful Judge, whose
    // score is used below.
    const size_t model = m_xShoot->m_iPhotos++ / PhotosOfEach;
    // With a reward of 600 for 6 photos, each is worth up to 100, and a score of 0.75 adds 75.
    // Fractions are dropped for each photo.
    m_aiPoints[model] += int(m_xShoot->m_fScore * (float(GetReward()) / float(CountWanted())));
}

void CPhotoShoot::GetEvaluation(CTaskEvaluation& results) const {
    constexpr Name Texts[ModelCount] = {"EVALUATION_MODEL1PHOTOS", "EVALUATION_MODEL2PHOTOS",
                                        "EVALUATION_MODEL3PHOTOS"};
    for (size_t model = 0; model < ModelCount; ++model) results.Add(Texts[model], m_aiPoints[model]);
}

// ---- From the stage

void CPhotoShoot::Finish() {
    // Both are worked out now and copied into the callbacks, since ClearStage empties m_xShoot
    // before the second one runs.
    const bool isFirst = IsActive(), isDone = isFirst && m_xShoot->m_iPhotos == CountWanted();
    auto place = [=, this](CHubPlayer& girl) {
        constexpr int Fee = 100;  // for each later visit
        ClearStage();
        CVWorldNode* end = GetSettings()->m_pxEndPlace.Get();
        if (isDone && end) girl.PlaceAtNode(*end, true, false);
        if (!isFirst && CProgress::Find()) CProgress::Get().AddMoney(Fee);
    };
    auto arrive = [=, this] {
        // The task may have ended during the fade, so it is asked again.
        if (isDone && IsActive()) CompleteSelf();
    };
    m_xMove.Begin(place, {.m_fFade = 0.25f, .m_fDark = 1.25f, .m_fnArrived = arrive});
}

void CPhotoShoot::ClearStage() {
    // Finish and Unresolve both come here; the second call finds nothing to do.
    if (!m_xShoot) return;
    if (CHubPlayer* photographer = CGetPlayedGirl()) photographer->SetSeen(true);
    for (Model& model : m_xShoot->m_axModels) {
        auto* girl = model.m_xGirl.As<CHubPlayer>();
        model.m_xFreeze = nullptr;
        for (const ECNodeRef& target : model.m_axTargets) {
            if (target) target->SetEnabled(false);
        }
        // Her targets are switched off even if the girl herself is gone.
        if (!girl) continue;
        girl->StopAction({}, 0);
        girl->RestoreTransform();
        // A home place, if there is one, takes precedence over where she stood before.
        if (model.m_xHome) girl->PlaceAtNode(*model.m_xHome.Get(), true, false);
    }
    if (CHub::Find()) CHub::Get().HideTakePhotoPrompt();
    m_xShoot.reset();
}
