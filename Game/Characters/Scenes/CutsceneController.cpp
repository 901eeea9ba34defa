#include "Game/Characters/Scenes/CutsceneController.h"

#include <algorithm>

#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/Scenes/Actors.h"
#include "Game/Common/Hub.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Speech.h"
#include "Game/World/SimulationObject.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Resources/AnimatedActorResource.h"

constexpr float FadeTime = 0.2f;  // seconds

// ---- All come together

void CCutsceneController::OnWorldLoaded() {
    CVWorldNodeDataTable::OnWorldLoaded();
    constexpr CVControllerChannelDesc Channels[] = {{"Cancel1"}};
    constexpr CVControllerBinding Bindings[] = {{0, qiButtonA}};
    m_pxPad = &GetWorld().AddController(0, Channels, Bindings);
    CHub* hub = CHub::Find();
    const auto* settings = GetEntityClass<CECCutsceneController>();
    if (!hub || !settings) return End();

    m_bBegun = true;
    const CVWorldNode* origin = hub->GetWorld().FindNode(Name(settings->m_sOrigin));
    for (const Ref<CECEntityClass>& entry : m_apxRows) {
        const auto* row = dynamic_cast<const CECCutsceneControllerDTHeader*>(entry.Get());
        if (!row) continue;
        CVWorldNode* actor = hub->GetWorld().FindNode(Name(row->m_sActor));
        if (!actor && !row->m_sActor.empty())
            qkPrintf("%s: there is no \"%s\"\n", GetName().c_str(), row->m_sActor.c_str());
        m_axRows.push_back({row, actor ? actor->GetRef() : ECNodeRef()});
        if (actor) CallActor(m_axRows.back(), origin);
    }
    HideOthers();
    if (CCameraManager* cameras = CCameraManager::Find(hub->GetWorld())) cameras->Push("cutscene camera");
}

// Whoever gets movements for the scene begins at its origin, from where they lead him. The others play where they are.
void CCutsceneController::CallActor(const Row& row, const CVWorldNode* origin) {
    auto isSame = [&](const Actor& actor) { return actor.m_xNode.Get() == row.m_xActor.Get(); };
    auto* object = row.m_xActor.As<CSimulationObject>();
    if (!object || std::ranges::any_of(m_axActors, isSame)) return;
    Actor actor{row.m_xActor, object->Has(CVNodeVisible), object->Has(CVNodeEnabled), true};
    object->SavePlace();
    object->SetVisible(true);
    object->SetEnabled(true);
    auto* mover = dynamic_cast<CVAnimatedActorResource*>(object->GetActor());
    if (!row.m_pxRow->m_sMovementData.empty() && mover && mover->GetAnimData()) {
        actor.m_pxMovements = new CVAnimDataResource(CVAnyPackage, Name(row.m_pxRow->m_sMovementData));
        CVResourceManager::Get().Request(actor.m_pxMovements, &GetWorld(), false);
        mover->GetAnimData()->LinkChild(actor.m_pxMovements);
        if (origin) object->Teleport(origin->m_pxWorldTransform->m_xPosition, origin->m_pxWorldTransform->m_xRotation);
    }
    m_axActors.push_back(std::move(actor));
}

void CCutsceneController::HideOthers() {
    for (CVWorldNode* girl : CHub::Get().GetGirls()) {
        auto isSame = [&](const Actor& actor) { return actor.m_xNode.Get() == girl; };
        if (std::ranges::any_of(m_axActors, isSame)) continue;
        m_axActors.push_back({girl->GetRef(), girl->Has(CVNodeVisible), girl->Has(CVNodeEnabled), false});
        girl->SetVisible(false);
    }
}

// ---- All go back

void CCutsceneController::Leave() {
    for (Actor& actor : m_axActors) {
        actor.m_pxPlay = nullptr;
        CVWorldNode* node = actor.m_xNode.Get();
        if (!node) continue;
        auto* object = dynamic_cast<CSimulationObject*>(node);
        if (actor.m_bPlays && object) {
            CStopActor(*node);
            auto* mover = dynamic_cast<CVAnimatedActorResource*>(object->GetActor());
            if (actor.m_pxMovements && mover && mover->GetAnimData())
                mover->GetAnimData()->UnlinkChild(*actor.m_pxMovements);
            object->RestorePlace();
            object->StopMotion();
        }
        node->SetVisible(actor.m_bVisible);
        node->SetEnabled(actor.m_bEnabled);
    }
    m_axActors.clear();
    CCameraManager* cameras = CHub::Find() ? CCameraManager::Find(CHub::Get().GetWorld()) : nullptr;
    if (cameras && std::exchange(m_bBegun, false)) cameras->Pop();
    if (std::exchange(m_pxFade, nullptr)) CScreenFade::Get().Fade(CFadeTo::Clear, FadeTime);
    CVWorldNodeDataTable::Leave();
}

void CCutsceneController::End() {
    m_bOver = true;
    GetWorld().QueueExit();
}

// ---- Step by step

void CCutsceneController::Update() {
    CVWorldNodeDataTable::Update();
    if (m_bOver) return;
    m_fTimeLeft -= g_fFrameTime;
    constexpr float Patience = 45;  // seconds: a voice that never ends would hold the city
    if (m_fTimeLeft < -Patience) return End();
    if (m_pxPad->GetChannel(0).m_eEvent == qiChannelEvent::Press) Skip();
    if (m_fTimeLeft > 0 || CIsSpeaking()) return;
    if (m_iNext == m_axRows.size()) return End();
    BeginStep();
}

void CCutsceneController::Skip() {
    CScreenFade* fade = CScreenFade::Find();
    const CLoadingScreen* screen = CLoadingScreen::Find();
    bool isFading = (fade && fade->GetLevel() > 0) || (screen && screen->GetState() != CLoadingScreen::State::Idle);
    if (isFading || m_pxFade) return;
    if (!fade) return End();
    m_pxFade = fade->Fade(CFadeTo::Black, FadeTime, [this] { End(); });
}

// Rows of one step that stand together, unless another line is to be said in them.
void CCutsceneController::BeginStep() {
    const Row first = m_axRows[m_iNext];
    const CECCutsceneControllerDTHeader& step = *first.m_pxRow;
    m_fTimeLeft = step.m_fTime;
    constexpr int HighestPriority = 4;
    if (step.m_bSpeaks) CSay(step.m_iLine, {.m_iPriority = HighestPriority, .m_xSpeaker = first.m_xActor});
    auto isOfStep = [&](const CECCutsceneControllerDTHeader& row) {
        return row.m_iStep == step.m_iStep && row.m_bSpeaks == step.m_bSpeaks &&
               (!row.m_bSpeaks || row.m_iLine == step.m_iLine);
    };
    for (; m_iNext < m_axRows.size() && isOfStep(*m_axRows[m_iNext].m_pxRow); ++m_iNext) {
        auto actor = std::ranges::find(m_axActors, m_axRows[m_iNext].m_xActor.Get(),
                                       [](const Actor& other) { return other.m_xNode.Get(); });
        if (actor != m_axActors.end()) Play(*actor, *m_axRows[m_iNext].m_pxRow);
    }
}

// An end is told also when something else takes its place: then the next movement is no longer wanted.
void CCutsceneController::Play(Actor& actor, const CECCutsceneControllerDTHeader& row) {
    if (!actor.m_xNode || row.m_sMovement.empty()) return;
    actor.m_pxPlay = std::make_shared<bool>();
    auto playNext = [node = actor.m_xNode, next = row.m_sNextMovement, play = std::weak_ptr(actor.m_pxPlay)] {
        if (node && !next.empty() && !play.expired()) CPlayActor(*node.Get(), Name(next), {.m_bLoop = true});
    };
    CPlayActor(*actor.m_xNode.Get(), Name(row.m_sMovement), {.m_fnEnded = playNext});
}
