#include "Game/Tasks/Posing/PosingMiniGame.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Texts.h"
#include "Game/Common/WorldIcons.h"
#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"

// ---- The node

CPosingMiniGame::CPosingMiniGame() {
    m_bAlwaysUpdated = true;
    m_iPasses = 0b0110;
    m_bCulled = false;  // its icon may be in view while the place isn't
}

void CPosingMiniGame::Leave() {
    m_pxMove = nullptr;
    m_xPrompt.Withdraw();
    if (m_eState != State::Idle) Clear();
    CTaskNode::Leave();
}

void CPosingMiniGame::Render(int pass, const CVPortalView*) {
    bool isShown = m_bOffered && !IsActive() && m_eState == State::Idle && Has(CVNodeEnabled);
    if (isShown) CDrawWorldIcon(GetSettings()->m_xIcon, m_pxWorldTransform->m_xPosition, pass - 1);
}

void CPosingMiniGame::SetState(State state) {
    static constexpr const char* Names[] = {"idle", "begins", "is played", "ends"};
    m_eState = state;
    qkPrintf("Game \"%s\": %s\n", GetName().c_str(), Names[size_t(state)]);
}

void CPosingMiniGame::Update() {
    CTaskNode::Update();
    if (m_pxMove && !m_pxMove->IsUnderWay()) m_pxMove = nullptr;
    if (m_eState == State::Playing && !m_pxMove) return Play();
    const CHubPlayer* girl = CGetPlayedGirl();
    if (m_eState != State::Idle || !girl) return;
    bool isNear = m_bOffered && !IsActive() && CIsGirlNear(this, GetSettings()->m_fRadius);
    bool isFree = !CLock::IsLocked(CLocked::Prompts) && !CIsSceneRunning() && !CIsScreenDark();
    bool begins = m_bDue && girl->GetSector() == GetSector() && isFree;
    if (m_xPrompt.Update(isNear, "CONTEXTHELP_PARTYPOSING") || begins) Open();
}

// ---- Its course

bool CPosingMiniGame::CanOpen() {
    return CPosingPointManager::Find(GetWorld()) && FindFirstPoint() && HasAllGirls();
}

const CPosingPoint* CPosingMiniGame::FindFirstPoint() const {
    const ECNodeRef& first = GetSettings()->m_apxGirlPlaces[0];
    return first ? GetManager().FindPoint(first->m_pxWorldTransform->m_xPosition) : nullptr;
}

void CPosingMiniGame::Open() {
    m_bDue = false;
    m_xPrompt.Withdraw();
    EnablePlaces(true);
    if (!CanOpen()) {
        EnablePlaces(false);
        qkPrintf("Game \"%s\": girls or places are missing\n", GetName().c_str());
        return;
    }
    SetState(State::Beginning);
    m_pxCast = std::make_unique<CPosingCast>();
    m_axGirls = {CGetPlayedGirl()->GetRef()};
    for (int i = 0; i < CGirlCount; ++i) {
        CVWorldNode* girl = CHub::Get().FindGirl(CGirl(i));
        if (girl && girl != CGetPlayedGirl()) m_axGirls.push_back(girl->GetRef());
    }
    Hold(true);
    if (!IsActive()) m_xStop.emplace(CGetCancelLine(GetTaskId()), Name("CANCEL_ACTIVITY"), [this] { Close(); });
    BeginMusic();
    if (CPosingDisplay* display = GetManager().GetDisplay()) display->SetLook(GetLook());  // friends may pose first
    InTheDark([this] { SetUp(); }, [this] { GiveInstructions(); });
}

void CPosingMiniGame::GiveInstructions() {
    auto begin = [this] {
        if (m_eState != State::Beginning) return;
        SetState(State::Playing);
        Begin();
    };
    Name text = GetSettings()->m_xArrivalMessage.m_iKey;
    auto* menu = CGameMode_PauseMenu::Find();
    bool isNew = text && !std::exchange(m_bInstructed, true);
    if (!isNew || !menu || !menu->ShowMessage(text, begin)) begin();
}

void CPosingMiniGame::Close(std::function<void()> then) {
    if (m_eState == State::Idle || m_eState == State::Ending) return;
    SetState(State::Ending);
    m_xStop.reset();
    Hold(true);
    InTheDark([this] { Clear(); }, std::move(then));
}

void CPosingMiniGame::Finish() {
    Close([this] {
        if (IsActive()) return CTasks::Get().CompleteTask(GetTaskId());
        const std::u16string result = GetResult();
        if (CGameMode_PauseMenu::Find() && !result.empty()) CGameMode_PauseMenu::Get().ShowMessageText(result);
    });
}

void CPosingMiniGame::Clear() {
    GetManager().End();
    EndMusic();
    TidyUp();
    EnablePlaces(false);
    m_pxCast = nullptr;
    m_xStop.reset();
    Hold(false);
    SetState(State::Idle);
}

void CPosingMiniGame::EnablePlaces(bool on) const {
    for (const ECNodeRef& place : GetSettings()->m_apxGirlPlaces) {
        if (place) place->SetEnabled(on);
    }
}

// ---- For the games

void CPosingMiniGame::InTheDark(std::function<void()> change, std::function<void()> then) {
    m_pxMove = nullptr;  // the one before must give back its locks first
    auto place = [change = std::move(change)](CHubPlayer&) { change(); };
    m_pxMove = std::make_unique<CMoveGirl>(place, CMoveGirl::Options{.m_fFade = 0.25f, .m_fnArrived = std::move(then)});
}

CHubPlayer* CPosingMiniGame::GetGirl(size_t number) const {
    return number < m_axGirls.size() ? m_axGirls[number].As<CHubPlayer>() : nullptr;
}

CHubPlayer* CPosingMiniGame::FindPartner() const {
    const CHubPlayer* played = CGetPlayedGirl();
    bool isQuila = played && played->GetGirl() == CGirl::Quila;
    return CFindGirl(isQuila ? CGirl::Elowa : CGirl::Quila);
}

void CPosingMiniGame::BeginTurn(bool withRows) {
    CPosingPointManager& manager = GetManager();
    CPosingPoint* point = manager.FindPoint(CGetPlayedGirl()->m_pxWorldTransform->m_xPosition);
    if (!point) {
        qkPrintf("Game \"%s\": the played girl has no place any more\n", GetName().c_str());
        return Close();
    }
    manager.Begin(*point, this);
    if (!withRows) manager.GetRound()->Ask({}, false);
}

bool CPosingMiniGame::IsHasty() const {
    constexpr CPadKey Keys[] = {CPadKey::A, CPadKey::X, CPadKey::Y, CPadKey::B};
    const bool isHasty = std::ranges::any_of(Keys, [](CPadKey key) { return CHub::Get().IsPressed(key); });
    if (isHasty) CPlaySoundEffect(&GetWorld(), "ge_menu_noselect.wav");
    return isHasty;
}

void CPosingMiniGame::Say(size_t line, CHubPlayer& speaker) const {
    constexpr int Instructions = 15;
    CPlayVoiceLine(CPickVoiceLine(GetSettings()->m_xTask.m_pxVoiceList.Get(), Instructions, line),
               {.m_iPriority = 3, .m_xSpeaker = speaker.GetRef()});
}

void CPosingMiniGame::LetHostSay(Remark remark, size_t line, const ECNodeRef& host) const {
    if (remark == HostThanks) m_pxCast->Beam();
    CPlayVoiceLine(CPickVoiceLine(GetSettings()->m_xTask.m_pxVoiceList.Get(), remark, line),
               {.m_iPriority = 3, .m_xSpeaker = host});
}

bool CPosingMiniGame::HasHeardAll() {
    AllowHelp();
    return !CIsSpeaking();
}

void CPosingMiniGame::ShowTexts(bool on) const {
    CShowTree(GetWorld().FindNode("Party Posing Overlay"), on);
    ShowTurn();
    ShowOutcome();
}

void CPosingMiniGame::ShowText(std::string_view node, std::u16string_view text) const {
    auto* overlay = CFindTextOverlay(GetWorld(), node);
    if (!overlay) return;
    if (!text.empty()) overlay->SetText(text);
    overlay->FadeAlpha(text.empty() ? 0 : 127.0f, {}, 0.25f);
}

void CPosingMiniGame::Hold(bool on) {
    m_xHold = on ? CLock(CLocked::Steering) : CLock();
}

// ---- Its task

bool CPosingMiniGame::Start() {
    m_bDue = true;
    return CTaskNode::Start();
}

bool CPosingMiniGame::End() {
    m_bDue = false;
    Close();
    return CTaskNode::End();
}

bool CPosingMiniGame::Cancel() {
    m_bInstructed = false;
    return End();
}

bool CPosingMiniGame::Complete() {
    if (GetSettings()->m_bRepeatable) m_bOffered = true;
    return End();
}

std::optional<float> CPosingMiniGame::WantsPhoto() {
    return m_eState == State::Playing && CTask::WantsPhoto() ? std::optional(1.0f) : std::nullopt;
}

void CPosingMiniGame::AfterCompletion() {
    auto* menu = CGameMode_PauseMenu::Find();
    if (!GetSettings()->m_bRepeatable || !menu) return;
    menu->ShowMessageText(
        qkSprintfWide(CFindText(GetSettings()->m_xRepeatMessage.m_iKey), CTasks::Get().GetTaskTitle(GetTaskId())));
}

void CPosingMiniGame::WriteState(ByteWriter& block) const {
    bool isDue = m_bDue || (m_eState != State::Idle && IsActive());  // it begins anew
    for (bool value : {isDue, m_bOffered, m_bInstructed}) block.Write(value);
}

void CPosingMiniGame::ReadState(ByteReader& block) {
    for (bool* value : {&m_bDue, &m_bOffered, &m_bInstructed}) *value = block.Read<uint8_t>();
    m_bDue &= IsActive();
}

void CPosingMiniGame::ResetState() {
    m_bDue = m_bInstructed = false;
    m_bOffered = GetSettings()->m_bOffered;
}
