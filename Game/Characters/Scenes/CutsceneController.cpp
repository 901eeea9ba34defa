/*
 * Leads a scene in the city from a small world of its own, row by row. OnWorldLoaded finds the
 * actors of the rows, notes how they were, brings them to the scene's origin and sets the city's
 * camera on a rig. From then on Update moves the actors in each frame and begins the next group of
 * rows once time and speech have run out and the camera has come far enough. The end of the rows,
 * a skip or too long a wait lead to End, which queues the exit; Unresolve then puts the actors
 * back.
 */
#include "Game/Characters/Scenes/CutsceneController.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/Scenes/Actors.h"
#include "Game/Common/Hub.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/Speech.h"
#include "Game/World/SimulationObject.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"

constexpr float FadeTime = 0.2f;  // seconds

// ---- All come together

void CCutsceneController::OnWorldLoaded() {
    CVWorldNodeDataTable::OnWorldLoaded();
    constexpr CVControllerChannelDesc Channels[] = {{"Cancel1"}};
    constexpr CVControllerBinding Bindings[] = {{0, qiButtonA}};
    m_pxPad = &GetWorld().AddController(0, Channels, Bindings);
    m_pxOrigin = new CVTransform;
    CHub* hub = CHub::Find();
    const auto* settings = GetEntityClass<CECCutsceneController>();
    if (!hub || !settings) return End();
    if (&hub->GetWorld() == &GetWorld()) {
        qkPrintf("%s: a scene needs a world of its own\n", GetName().c_str());
        m_bOver = true;  // the city would end with it
        return;
    }

    if (CHubPlayer* girl = CGetPlayedGirl()) girl->AttachSkates(false);
    CVWorldNode* origin = hub->GetWorld().FindNode(Name(settings->m_sOrigin));
    if (origin) m_pxOrigin->TakePlace(*origin->m_pxWorldTransform);
    for (const Ref<CECEntityClass>& entry : m_apxRows) {
        const auto* row = dynamic_cast<const CECCutsceneControllerDTHeader*>(entry.Get());
        if (!row) continue;
        CVWorldNode* actor = hub->GetWorld().FindNode(Name(row->m_sActor));
        if (!actor && !row->m_sActor.empty())
            qkPrintf("%s: there is no \"%s\"\n", GetName().c_str(), row->m_sActor.c_str());
        // A row whose actor is missing stays in the list with an empty reference: its time and its
        // voice line still count, and PlayActorSegment passes over it.
        m_axRows.push_back({row, actor ? actor->GetRef() : ECNodeRef()});
        if (actor) CallActor(m_axRows.back(), origin);
    }
    HideOtherGirls();
    BeginCamera(*settings, origin);
}

CCutsceneController::Actor* CCutsceneController::FindActor(const CVWorldNode* node) {
    auto actor = std::ranges::find(m_axActors, node, [](const Actor& each) { return each.m_xNode.Get(); });
    return actor == m_axActors.end() ? nullptr : &*actor;
}

// All stand at the scene's place, or where its own movements lead them from there.
void CCutsceneController::CallActor(const Row& row, CVWorldNode* origin) {
    auto* object = row.m_xActor.As<CSimulationObject>();
    // Only his first row gets past this. He takes up its movement at once, however late its step
    // comes, and BeginStep plays it again when it is due.
    if (!object || FindActor(object)) return;
    m_axActors.push_back(
        {row.m_xActor, object->Has(CVNodeVisible), object->Has(CVNodeEnabled), object->IsDetached(), true});
    object->SaveTransform();
    if (auto* girl = dynamic_cast<CHubPlayer*>(object)) girl->AttachSkates(false);
    object->SetVisible(true);
    object->SetEnabled(true);
    object->Teleport(m_pxOrigin->m_xPosition, m_pxOrigin->m_xRotation, origin ? origin->GetParent() : nullptr,
                     origin ? origin->GetSector() : nullptr);
    if (!row.m_pxRow->m_sMovementData.empty()) LendMovements(m_axActors.back(), Name(row.m_pxRow->m_sMovementData));
    PlayActorSegment(row);
}

void CCutsceneController::LendMovements(Actor& actor, Name movements) {
    auto& object = *actor.m_xNode.As<CSimulationObject>();
    auto* mover = dynamic_cast<CVAnimatedActorResource*>(object.GetActor());
    if (!mover || !mover->GetAnimData()) return;
    // Both ends of the link are kept here, so that Unresolve can undo it even when the node has
    // gone.
    actor.m_pxOwnMovements = mover->GetAnimData();
    actor.m_pxMovements = new CVAnimDataResource(CVAnyPackage, movements);
    CVResourceManager::Get().Request(actor.m_pxMovements, &GetWorld(), false);
    CVResourceManager::LinkResources(*actor.m_pxOwnMovements, actor.m_pxMovements);
    object.SetDetached(true);  // nothing stops him on his way
}

// Only those girls are seen to whom the scene has lent movements.
void CCutsceneController::HideOtherGirls() {
    for (CVWorldNode* girl : CHub::Get().GetGirls()) {
        const Actor* actor = FindActor(girl);
        // The entry has m_bPlays false, so Unresolve gives her back only her visibility and her
        // enabled state, and neither stops nor moves her.
        if (!actor)
            m_axActors.push_back({girl->GetRef(), girl->Has(CVNodeVisible), girl->Has(CVNodeEnabled), false, false});
        if (!actor || !actor->m_pxMovements) girl->SetVisible(false);
    }
}

// ---- All go back

void CCutsceneController::Unresolve() {
    for (Actor& actor : m_axActors) {
        CVWorldNode* node = actor.m_xNode.Get();
        // He is stopped while the lent movements are still linked, because the one he plays may be
        // among them.
        if (node && actor.m_bPlays) CStopActor(*node);
        if (actor.m_pxMovements) CVResourceManager::UnlinkResources(*actor.m_pxOwnMovements, *actor.m_pxMovements);
        if (!node) continue;
        if (auto* object = dynamic_cast<CSimulationObject*>(node); object && actor.m_bPlays) {
            object->SetDetached(actor.m_bDetached);
            object->RestoreTransform();
            object->ResetMotion();
        }
        node->SetVisible(actor.m_bVisible);
        node->SetEnabled(actor.m_bEnabled);
    }
    m_axActors.clear();
    m_pxCamera = nullptr;
    m_xHeldCamera.Release();
    // When the city has gone too, something else keeps the screen dark.
    if (std::exchange(m_pxFade, nullptr) && CHub::Find()) CScreenFade::Get().Fade(CFadeTo::Clear, FadeTime);
    CVWorldNodeDataTable::Unresolve();
}

void CCutsceneController::End() {
    // The exit is only queued, so Update may still be called; m_bOver makes it return before it
    // leads anybody or begins a step.
    m_bOver = true;
    GetWorld().QueueExit();
}

// ---- The camera

void CCutsceneController::BeginCamera(const CECCutsceneController& settings, CVWorldNode* origin) {
    constexpr Name Camera = "cutscene camera";
    CVMode_World& city = CHub::Get().GetWorld();
    m_xHeldCamera = {city, Camera};
    // Without m_pxCamera, IsCameraAt is true for each step, and the rows follow one another by
    // time and speech alone.
    if (!m_xHeldCamera || settings.m_sCamera.empty()) return;
    m_pxCamera = dynamic_cast<CPosingCamera*>(CCameraManager::Find(city)->GetCamera());
    Name name(settings.m_sCamera);
    auto rig = MakeRef<CVChannelActorResource>(CVAnyPackage, name, 1);
    CVResourceManager::Get().Request(rig, &GetWorld(), false);
    rig->SetAnimDataByName(CVAnyPackage, name);
    rig->SetTransform(m_pxOrigin);
    bool moves = rig->IsLoaded() && rig->PlayAnimation(Name(settings.m_sCameraMovement));
    if (!m_pxCamera || !moves) {
        qkPrintf("%s: its camera stands still\n", GetName().c_str());
        return;
    }
    if (origin) city.FindNode(Camera)->PlaceAtNode(*origin, true, false);  // into its room
    rig->Update(0);
    m_pxCamera->SetRig(rig);
    m_pxCamera->m_bHeld = true;  // until the scene is seen
}

void CCutsceneController::SetSkipLevel(uint32_t step) {
    m_iCameraStep = step;
    // The row before m_iNext is the last one begun. If two rows of step 1 have begun and step 2 is
    // next, a camera that reports 2 is ahead and is held while step 1 is busy; one that reports 1
    // goes on.
    const bool isAhead = m_iNext == 0 || step > m_axRows[m_iNext - 1].m_pxRow->m_iStep;
    if (m_pxCamera && isAhead && IsBusy()) m_pxCamera->m_bHeld = true;
}

bool CCutsceneController::IsCameraAt(uint32_t step) const {
    // A camera that has stopped moving counts as there, so the remaining rows don't wait for a
    // step that it will never report.
    return m_iCameraStep >= step || !m_pxCamera || !m_pxCamera->IsRigMoving();
}

// ---- Step by step

bool CCutsceneController::IsBusy() const {
    return m_fTimeLeft > 0 || CIsSpeaking();
}

void CCutsceneController::Update() {
    CVWorldNodeDataTable::Update();
    if (m_bOver) return;
    for (const Actor& actor : m_axActors) Lead(actor);
    m_fTimeLeft -= g_fFrameTime;
    constexpr float Patience = 45;  // seconds: a voice or a camera that never comes to its end would hold the city
    // The time left goes on falling below 0 while speech or camera are waited for. If a step of 3
    // seconds is still waiting 48 seconds after it began, the scene ends.
    if (m_fTimeLeft < -Patience) return End();
    if (m_pxPad->GetChannel(0).m_iValue != 0) Skip();
    if (IsBusy()) return;
    if (m_iNext == m_axRows.size()) return End();
    // With the camera held at step 3 and a row of step 2 next, that row begins and the camera
    // stays. When a row of step 3 is next, the camera is let go, and the row begins a frame later
    // at the earliest.
    const uint32_t step = m_axRows[m_iNext].m_pxRow->m_iStep;
    // A camera that is ahead waits for all rows in between. Else both go on in the next frame.
    if (m_pxCamera && m_iCameraStep <= step && std::exchange(m_pxCamera->m_bHeld, false)) return;
    if (IsCameraAt(step)) BeginStep();
}

void CCutsceneController::Skip() {
    CScreenFade* fade = CScreenFade::Find();
    if (CIsScreenDark() || CLoadingScreen::IsUp() || m_pxFade) return;
    if (!fade) return End();
    m_pxFade = fade->FadeWithCallback(CFadeTo::Black, FadeTime, [this] { End(); });
}

// Rows of one step that stand together, unless another line is to be said in them.
void CCutsceneController::BeginStep() {
    const Row first = m_axRows[m_iNext];
    const CECCutsceneControllerDTHeader& step = *first.m_pxRow;
    // The time comes from the first row of the group; those of the others aren't read.
    m_fTimeLeft = step.m_fTime;
    if (step.m_bSpeaks)
        CPlayVoiceLine(step.m_iLine, {.m_iPriority = CSpeechOptions::Scene, .m_xSpeaker = first.m_xActor});
    auto isOfStep = [&](const CECCutsceneControllerDTHeader& row) {
        return row.m_iStep == step.m_iStep && row.m_bSpeaks == step.m_bSpeaks &&
               (!row.m_bSpeaks || row.m_iLine == step.m_iLine);
    };
    for (; m_iNext < m_axRows.size() && isOfStep(*m_axRows[m_iNext].m_pxRow); ++m_iNext)
        PlayActorSegment(m_axRows[m_iNext]);
}

// A girl goes on until her next row, with another movement if this one names some; all others do it once. Doors and the
// like do it where they stand.
void CCutsceneController::PlayActorSegment(const Row& row) {
    if (!row.m_xActor || row.m_pxRow->m_sMovement.empty()) return;
    Actor* actor = FindActor(row.m_xActor.Get());
    if (!actor) {
        CPlayActor(*row.m_xActor.Get(), Name(row.m_pxRow->m_sMovement), {.m_fBlend = 0});
        return;
    }
    auto* girl = actor->m_xNode.As<CHubPlayer>();
    CSegmentPlay play{.m_bLoop = girl && row.m_pxRow->m_sNextMovement.empty(), .m_fBlend = 0};
    if (girl && !play.m_bLoop) {
        play.m_fnEnded = [girl, next = Name(row.m_pxRow->m_sNextMovement)](bool finished) {
            // When her next row takes over, finished is false; to begin the old row's next
            // movement then would push out the new one.
            if (finished) girl->PlayAction(next, {.m_bLoop = true, .m_fBlend = 0});
        };
    }
    CPlayActor(*actor->m_xNode.Get(), Name(row.m_pxRow->m_sMovement), play);
    if (!actor->m_pxMovements) return;
    // Pose and place are brought up to date at once, else he could show the new movement at the
    // place of the old one for a frame.
    actor->m_xNode.As<CSimulationObject>()->GetActor()->Update(0);
    Lead(*actor);
    actor->m_xNode->TransformChanged();
}

// The scene's own movements lead him through the city.
void CCutsceneController::Lead(const Actor& actor) const {
    auto* object = actor.m_xNode.As<CSimulationObject>();
    if (!object || !object->GetActor() || !actor.m_pxMovements || !actor.m_pxMovements->IsLoaded()) return;
    std::optional<qaPose> way = CFindActorWay(*object->GetActor(), *actor.m_pxMovements->GetActorData());
    if (!way) return;
    // The way is measured from the scene's origin and set outright, not added up, so no error
    // grows. With the origin at (100, 0, 0) and unturned, a way of (0, 0, 5) gives (100, 0, 5).
    object->SetPosition(m_pxOrigin->m_xPosition + qmQuatRotateVector(m_pxOrigin->m_xRotation, way->m_xPosition));
    object->SetRotation(qmQuatNormalise(qmQuatMultiply(way->m_xOrientation, m_pxOrigin->m_xRotation)));
}
