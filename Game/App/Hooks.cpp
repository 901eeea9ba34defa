#include "Game/App/Hooks.h"

#include "Console/Script.h"
#include "Console/Video.h"
#include "Game/App/BodiesMode.h"
#include "Game/App/Classes.h"
#include "Game/App/GameFlow.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/People/NPC.h"
#include "Game/Common/Hub.h"
#include "Game/Hub/GameVideo.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Veltra/View/CameraContext.h"

void GameHookPreInit(CVStartValues&) {}

void GameAppSetup() {
    CVOptions& options = CVOptions::Get();
    options.Set("addsearchpath", "Packages");
    // As the console is set, unless somebody wants it otherwise.
    if (!options.Find("palmode")) options.SetInt("palmode", Console::GetVideoStandard() == Console::VideoStandard::PAL);
    CRegisterGameClasses();
    CVClassRegistry::Get().Register<CBodiesMode>("CBodiesMode");
}

// For scripts that play: the stick points at a node, as the camera sees it. What was caught or opened is gone.
static std::optional<std::pair<float, float>> FindWay(const std::string& name) {
    const auto* girl = CHub::Find() ? dynamic_cast<const CHubPlayer*>(CHub::Get().GetPlayedGirl()) : nullptr;
    const CVCamera* camera = girl ? CHub::Get().GetWorld().m_pxCameraContext->GetCamera() : nullptr;
    const CVWorldNode* goal = girl ? CHub::Get().GetWorld().FindNode(Name(name)) : nullptr;
    if (!camera || !goal) return std::pair(0.0f, 0.0f);
    bool hasBody = dynamic_cast<const CSimulationObject*>(goal), isAlive = dynamic_cast<const CNPC*>(goal);
    float there = girl->IsSkating() ? 100 : hasBody ? 95 : 40;  // skates turn widely
    qmVector way = goal->m_pxWorldTransform->m_xPosition - girl->m_pxWorldTransform->m_xPosition;
    way.y = 0;
    float distance = qmVectorLength(way);
    if (distance < there || !goal->Has(CVNodeVisible)) return std::nullopt;
    way = way * ((isAlive && distance < 400 ? 0.5f : 1) / distance);  // who runs frightens cats
    qmVector right = qmQuatAxisX(camera->GetView().m_xRotation);
    return std::pair(qmDot(way, right), qmDot(way, {-right.z, 0, right.x}));
}

static void Push(std::initializer_list<const char*> modes) {
    for (const char* mode : modes) CVModeManager::Get().PushMode(mode);
}

void GameAppStart() {
    // "video=city" shows a movie of the disc first.
    if (const std::string* name = CVOptions::Get().Find("video")) CPlayVideo({*name});
    Console::SetGuide(FindWay);
    CVModeManager& modes = CVModeManager::Get();
    const CVOptions& options = CVOptions::Get();
    if (!options.FindAll("w").empty() || !options.FindAll("world").empty()) return;  // a bare world
    if (options.Find("bodies")) {
        modes.PushMode("CBodiesMode");
        return;
    }

    modes.PushMode("CGameMode_Overlays");
    auto flow = MakeRef<CGameFlow>();
    modes.QueuePush(flow);
    if (const std::string* city = options.Find("hub")) {
        // In the middle of a game, with all that stands around it there.
        Push({"CGameMode_CommonWorld", "CGameMode_PetWorld", "CGameMode_PDA", "CGameMode_ControllerLost",
              "CGameMode_PauseMenu"});
        CProgress::Get().m_iPet = options.GetInt("pet", "pet", CNoPet);
        const std::string* place = options.Find("place");
        flow->PushCity(*city, place ? Name(*place + " Place") : Name());
    } else if (!options.Find("mode")) {
        modes.PushMode(options.GetInt("palmode", "pal", 0) ? "CGameMode_LanguageSelect" : "CGameMode_GCWarning");
    }
}

void GameHookPostLoop() {}

void GameAppShutdown() {}
