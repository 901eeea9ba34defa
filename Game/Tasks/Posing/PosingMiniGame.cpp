#include "Game/Tasks/Posing/PosingMiniGame.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Common/Phone.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Texts.h"
#include "Game/Common/WorldIcons.h"
#include "Game/Menus/PauseMenu.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"

// ---- The node

CPosingMiniGame::CPosingMiniGame() {
    m_bAlwaysUpdated = true;
    m_iPasses = CVPassSolid | CVPassTranslucent;
    m_bCulled = false;  // its icon may be in view while the place isn't
}

void CPosingMiniGame::Unresolve() {
    m_xMove.Stop();
    m_xPrompt.Withdraw();
    if (m_bRunning) {
        StopActivity();
        EndPosing();
    }
    CTaskGroupNode::Unresolve();
}

void CPosingMiniGame::RenderPass(CVPass pass, const CVPortalView*) {
    const bool isShown = m_bAvailable && Has(CVNodeEnabled);
    if (isShown) CDrawWorldIcon(GetSettings()->m_xIcon, m_pxWorldTransform->m_xPosition, pass);
}

bool CPosingMiniGame::CanBegin(const CHubPlayer& girl) const {
    const auto* menu = CGameMode_PauseMenu::Find();
    const bool isBusy = girl.m_xCamera.IsUp() || CIsPhoneUp() || (menu && menu->IsOpen()) || CIsSceneRunning();
    return IsIn(girl) && Has(CVNodeEnabled) && !isBusy && (m_bBeginsInTheDark || !CIsScreenDark());
}

void CPosingMiniGame::Update() {
    CTaskGroupNode::Update();
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return;
    if (!m_bRunning && !m_xMove.IsUnderWay()) {
        // While its task is active there is no prompt: the game then begins by itself through
        // m_bDue, as soon as CanBegin allows it.
        const bool isNear = m_bAvailable && !IsActive() && CIsGirlWithin(this, GetSettings()->m_fRadius);
        const bool isAsked = m_xPrompt.Update(isNear, "CONTEXTHELP_PARTYPOSING");
        if (isAsked || (m_bDue && CanBegin(*girl))) BeginPosing();
    }
    if (!m_bRunning) return;
    // A door that leads her here tells of it once the fade is over: what it is about is read first.
    const bool isFading = CIsScreenDark() || (CScreenFade::Find() && !CScreenFade::Get().IsOver());
    // The exchange makes this happen once in each run. ShowTeleportMessage sets m_bEntered too, so
    // that its message makes the call instead.
    if (!isFading && !std::exchange(m_bEntered, true)) OnActivityEntered();
    m_xCrowd->Update();
    // The flag is cleared before the call, so a FinishPosing from within OnFinish counts for the
    // next frame.
    if (std::exchange(m_bFinishes, false)) OnFinish();
    // Giving up waits until her current pose is over. The steering lock from the stop option is
    // held meanwhile.
    if (m_bCancelled && girl->GetCurrentPose() < 0) {
        m_bCancelled = false;
        return OnCancelled();
    }
    // Asked again, because the calls above may have ended the game.
    if (m_bRunning && !m_xMove.IsUnderWay()) Play();
}

// ---- Its course

bool CPosingMiniGame::IsReady() const {
    return FindPoint(0);
}

void CPosingMiniGame::BeginPosing() {
    // Cleared before the checks below, so a task whose game can't begin doesn't try again in each
    // frame.
    m_bDue = false;
    m_xPrompt.Update(false, {});  // it comes back at the end
    // The places have to be on before IsReady looks for their points, and go off again if
    // something is missing.
    EnablePlaces(true);
    if (!CPosingPointManager::Find(GetWorld()) || !IsReady()) {
        EnablePlaces(false);
        qkPrintf("Game \"%s\": girls or places are missing\n", GetName().c_str());
        return;
    }
    qkPrintf("Game \"%s\" begins\n", GetName().c_str());
    m_bRunning = true;
    m_bEntered = m_bFinishes = m_bCancelled = false;
    // The played girl comes first and the others follow in the order of CGirl. GetGirl(0) and
    // StopActivity rely on her being at the front.
    m_axGirls = {CGetPlayedGirl()->GetRef()};
    for (int i = 0; i < CGirlCount; ++i) {
        CVWorldNode* girl = CHub::Get().FindGirl(CGirl(i));
        if (girl && girl != CGetPlayedGirl()) m_axGirls.push_back(girl->GetRef());
    }
    m_xStandIns.emplace(true);
    for (CLocked what :
         {CLocked::Phone, CLocked::Help, CLocked::Prompts, CLocked::TaskName, CLocked::People, CLocked::Girl}) {
        m_axLocks.emplace_back(what);
    }
    // Kept apart from the other locks, because StopActivity releases it earlier than EndPosing
    // clears those.
    m_xIcons = CLock(CLocked::Icons);
    m_xCrowd.emplace(GetWorld());
    if (!m_bMessageShown) {
        m_xTeleported.emplace("sectorteleport", [this](const qkEvent&) {
            if (!m_bMessageShown && CGetPlayedGirl() && IsIn(*CGetPlayedGirl())) ShowTeleportMessage();
        });
    }
    if (IsActive()) return;  // a task is given up as all tasks are
    m_xStop.emplace(CStoppable::PosingMiniGame, CGetCancelLine(GetTaskId()), Name("CANCEL_ACTIVITY"), [this] {
        Hold(true);
        m_bCancelled = true;
    });
}

void CPosingMiniGame::ShowTeleportMessage() {
    m_bMessageShown = m_bEntered = true;
    // The message may be closed after the game is over or its node has gone, so the callback holds
    // a reference and checks both.
    auto enter = [node = GetRef()] {
        auto* game = node.As<CPosingMiniGame>();
        if (game && game->m_bRunning) game->OnActivityEntered();
    };
    const Name text = GetSettings()->m_xArrivalMessage.m_iKey;
    auto* menu = CGameMode_PauseMenu::Find();
    // Without a text or a menu, or if the menu refuses, the game is entered at once instead of
    // waiting for a message that nobody will close.
    if (!text || !menu || !menu->ShowMessage(text, enter)) enter();
}

void CPosingMiniGame::OnCancelled() {
    StopActivity();
    EndPosing();
}

void CPosingMiniGame::StopActivity() {
    m_xStop.reset();
    m_xIcons.Release();  // they are there again as the picture gets light
    GetManager().EndPosingTurn();
    // The list is empty from here on, but its old members live until the loop ends, so the freezes
    // last until the girls are back in place.
    for (Member& member : std::exchange(m_axPlaced, {})) {
        auto* girl = member.m_xGirl.As<CHubPlayer>();
        if (!girl) continue;
        girl->StopAction({}, 0.25f);
        // The girl who began stays where she is; Place saved no transform for her either.
        if (member.m_xGirl.Get() != m_axGirls[0].Get()) girl->RestoreTransform();
    }
    EnablePlaces(false);
}

void CPosingMiniGame::EndPosing() {
    // A second call does nothing, so it may follow another end of the same game.
    if (!std::exchange(m_bRunning, false)) return;
    Hold(false);
    m_xTeleported.reset();
    m_xCrowd.reset();
    m_xStandIns.reset();
    m_axLocks.clear();
    qkPrintf("Game \"%s\" is over\n", GetName().c_str());
}

void CPosingMiniGame::EnablePlaces(bool on) const {
    for (const ECNodeRef& place : GetSettings()->m_apxGirlPlaces) {
        if (place) place->SetEnabled(on);
    }
}

// ---- For the games

void CPosingMiniGame::InTheDark(std::function<void()> change, std::function<void()> then) {
    // The move is used for its fade alone: the change runs where a girl would be placed, and
    // ignores her. Update calls no Play until the move is over.
    auto place = [change = std::move(change)](CHubPlayer&) { change(); };
    m_xMove.Begin(place, {.m_fFade = 0.25f, .m_fDark = 0.75f, .m_fnArrived = std::move(then)});
}

CHubPlayer* CPosingMiniGame::GetGirl(size_t place) const {
    return place < m_axGirls.size() ? m_axGirls[place].As<CHubPlayer>() : nullptr;
}

CPosingPoint* CPosingMiniGame::FindPoint(size_t place) const {
    // The place must be a valid index into the settings' list. A null node in it is allowed and
    // gives no point.
    const ECNodeRef& node = GetSettings()->m_apxGirlPlaces[place];
    return node ? GetManager().FindPoint(node->m_pxWorldTransform->m_xPosition) : nullptr;
}

void CPosingMiniGame::Place(CHubPlayer* girl, const ECNodeRef& place) {
    if (!girl || !place) return;
    auto isHers = [girl](const Member& member) { return member.m_xGirl.Get() == girl; };
    // She is saved and frozen once. Placing her again during the game just moves her, so she still
    // returns to where she was before it.
    if (std::ranges::none_of(m_axPlaced, isHers)) {
        if (girl != GetGirl(0)) girl->SaveTransform();
        girl->m_bSuspended = false;  // she goes on breathing, and poses
        m_axPlaced.push_back({girl->GetRef(), girl->FreezeControls()});
    }
    girl->PlaceAtNode(*place.Get(), true, false);
}

void CPosingMiniGame::BeginTurn() {
    // The turn goes by where she stands now, so she has to be placed at a point first. Without one
    // the game is given up rather than left waiting.
    CPosingPoint* point = GetManager().FindPoint(CGetPlayedGirl()->m_pxWorldTransform->m_xPosition);
    if (point) return GetManager().Begin(*point, this);
    qkPrintf("Game \"%s\": the played girl has no place any more\n", GetName().c_str());
    OnCancelled();
}

// ---- Its task

bool CPosingMiniGame::Start() {
    m_bDue = true;
    return CTaskGroupNode::Start();
}

bool CPosingMiniGame::End() {
    m_bDue = false;
    // A task that ends doesn't wait for her pose, unlike the stop option.
    if (m_bRunning) OnCancelled();
    return CTaskGroupNode::End();
}

bool CPosingMiniGame::Cancel() {
    // Whoever takes the task again is shown the message again.
    m_bMessageShown = false;
    return End();
}

bool CPosingMiniGame::Complete() {
    if (GetSettings()->m_bRepeatable) m_bAvailable = true;
    return End();
}

std::optional<float> CPosingMiniGame::WantsPhoto() {
    return m_bRunning && CTask::WantsPhoto() ? std::optional(1.0f) : std::nullopt;
}

void CPosingMiniGame::AfterCompletion() {
    auto* menu = CGameMode_PauseMenu::Find();
    if (!GetSettings()->m_bRepeatable || !menu) return;
    menu->ShowMessageText(
        qkSprintfWide(CFindText(GetSettings()->m_xRepeatMessage.m_iKey), CTasks::Get().GetTaskTitle(GetTaskId())));
}

// ReadState takes the values back in this order.
void CPosingMiniGame::WriteState(ByteWriter& block) const {
    for (bool value : {m_bMessageShown, m_bAvailable, IsActive()}) block.Write(value);
}

void CPosingMiniGame::ReadState(ByteReader& block) {
    m_bMessageShown = block.Read<uint8_t>();
    m_bAvailable = block.Read<uint8_t>();
    m_bDue = IsActive();  // it begins anew
}

void CPosingMiniGame::ResetState() {
    m_bDue = m_bMessageShown = false;
    m_bAvailable = GetSettings()->m_bOffered;
}
