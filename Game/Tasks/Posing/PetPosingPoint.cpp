#include "Game/Tasks/Posing/PetPosingPoint.h"

#include <algorithm>
#include <numeric>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/VariableMenu.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/Steps.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

constexpr int PosePoints = 10, RowPoints = 50;

// ---- Its life

void CPetPosingPointManager::Join() {
    CVWorldNodeGroup::Join();
    const auto* settings = GetEntityClass<CECPetPosingPointManager>();
    if (!settings) return;
    m_xDisplay.emplace(settings->m_xDisplay);
    m_xDisplay->m_fnArrived = [this](int points) {
        CProgress::Get().AddMoney(points);
        m_xDisplay->ShowMoney(CProgress::Get().GetMoney());
        CPlaySound(&GetWorld(), "ge_checkpoint.wav");
    };
    m_xMenu.emplace("pausemenu", [this](const qkEvent& event) {
        if (const auto* data = event.Data<CPauseMenuEvent>()) OnMenu(*data);
    });
}

void CPetPosingPointManager::Leave() {
    m_xRound.reset();
    m_xPrompt.reset();
    m_xMenu.reset();
    m_xDisplay.reset();
    CVWorldNodeGroup::Leave();
}

void CPetPosingPointManager::Update() {
    CVWorldNodeGroup::Update();
    if (!m_xDisplay) return;
    m_xDisplay->Update(g_fFrameTime);
    if (m_xRound) return GoOn();
    CPetPosingPoint* point = FindPoint();
    if (!point) return m_xPrompt.reset();
    if (!m_xPrompt) m_xPrompt.emplace(Name("STARTPETPOSE"));
    if (m_xPrompt->IsAccepted(point) && point->CanStartPosing()) Begin(*point);
}

// The last one that she stands at.
CPetPosingPoint* CPetPosingPointManager::FindPoint() const {
    const CHubPlayer* girl = CGetPlayedGirl();
    const auto* pets = CPetManager::Find();
    if (!girl || !pets || !pets->IsOut()) return nullptr;
    CPetPosingPoint* found = nullptr;
    for (const ECNodeRef& member : GetMembers()) {
        auto* point = member.As<CPetPosingPoint>();
        if (!point) continue;
        float distance = qmDistance(point->m_pxWorldTransform->m_xPosition, girl->m_pxWorldTransform->m_xPosition);
        if (distance < GetEntityClass<CECPetPosingPointManager>()->m_xDisplay.m_fRadius) found = point;
    }
    return found && found->IsOpen() ? found : nullptr;
}

// ---- A round

// She stands aside, and a camera looks at the pet.
static void PutAside(CHubPlayer& girl, const CVWorldNode& point) {
    constexpr float Aside = 65;
    const CVTransform& place = *point.m_pxWorldTransform;
    girl.Teleport(place.m_xPosition + qmQuatAxisX(place.m_xRotation) * Aside, place.m_xRotation, girl.GetParent(),
                  girl.GetSector());
}

void CPetPosingPointManager::Begin(CPetPosingPoint& point) {
    const auto& settings = *point.GetEntityClass<CECPetPosingPoint>();
    CPetManager& pets = CPetManager::Get();
    CPetNPC& pet = *pets.GetPet();
    CHubPlayer& girl = *CGetPlayedGirl();
    m_xPrompt.reset();
    PutAside(girl, point);
    pet.PlaceAtNode(point, true, false);
    pets.SetMode(CPetMode::Staying);
    pets.SetMode(CPetMode::BroughtBack);

    float time = settings.m_bEndless ? 0 : settings.m_fTime;
    m_xRound.emplace(Round{.m_xPoint = point.GetRef(),
                           .m_pxPosing = pet.BeginPosing(),
                           .m_pxFreeze = girl.FreezeControls(),
                           .m_fTime = time,
                           .m_fTimeLeft = time});
    pet.m_xPoseInput.m_fnRow = [this](std::span<const CPoseButton> row, bool isPose) {
        if (m_xRound && !isPose) m_xDisplay->ShowPressed(row);
    };
    if (settings.m_pxCamera) m_xRound->m_xCamera = {GetWorld(), settings.m_pxCamera->GetId()};

    m_xDisplay->Show(time > 0);
    m_xDisplay->ShowMoney(CProgress::Get().GetMoney());
    std::array<int, 8> poses;
    std::iota(poses.begin(), poses.end(), 0);
    for (size_t i = poses.size(); i > 1; --i) std::swap(poses[i - 1], poses[size_t(qkRandom()) % i]);
    size_t rows = settings.m_bFree ? 0 : std::min<size_t>(settings.m_iPoses, CPosingDisplay::Rows);
    for (size_t row = 0; row < rows; ++row) {
        m_xRound->m_axRows.push_back({poses[row], false});
        m_xDisplay->ShowRow(row, pet.GetPoseButtons(poses[row]));
    }
    CPlayRumble("pose now");
    qkPrintf("The pet shows its tricks\n");
}

void CPetPosingPointManager::GoOn() {
    const CPetNPC* pet = CPetManager::Find() ? CPetManager::Get().GetPet() : nullptr;
    if (!pet || !m_xRound->m_pxPosing) return End();
    int before = std::exchange(m_xRound->m_iPose, pet->GetPose());
    bool begins = m_xRound->m_iPose >= 0 && before < 0, ends = m_xRound->m_iPose < 0 && before >= 0;
    if (begins) OnPose(m_xRound->m_iPose);
    if (ends) {
        m_xDisplay->ShowPressed({});
        m_xDisplay->ShowName({});
    }
    const std::vector<Row>& rows = m_xRound->m_axRows;
    if (ends && !rows.empty() && std::ranges::all_of(rows, &Row::m_bDone)) m_xRound->m_pxPosing = nullptr;
    if (m_xRound->m_fTime > 0) CountDown();
}

void CPetPosingPointManager::OnPose(int pose) {
    const CPetNPC& pet = *CPetManager::Get().GetPet();
    m_xDisplay->ShowPressed(pet.GetPoseButtons(pose), true);
    Name names = pet.GetKind() == CPetKind::Dog ? Name("BASICDOGPOSE01") : Name("BASICCATPOSE01");
    m_xDisplay->ShowName(CFindText(names, size_t(pose)));
    m_xDisplay->SendPosePoints(PosePoints);

    std::vector<Row>& rows = m_xRound->m_axRows;
    auto row = std::ranges::find(rows, pose, &Row::m_iPose);
    if (row == rows.end() || std::exchange(row->m_bDone, true)) return;
    m_xDisplay->ShowRow(size_t(row - rows.begin()), {});
    if (!std::ranges::all_of(rows, &Row::m_bDone)) return;
    for (size_t i = 0; i < rows.size(); ++i) m_xDisplay->SendRowPoints(i, RowPoints);
}

// A pose that has begun is shown to its end.
void CPetPosingPointManager::CountDown() {
    constexpr float LastSeconds = 5;
    Round& round = *m_xRound;
    float before = round.m_fTimeLeft;
    round.m_fTimeLeft = std::max(before - g_fFrameTime, 0.0f);
    m_xDisplay->ShowTime(round.m_fTimeLeft / round.m_fTime);
    if (int(before) != int(round.m_fTimeLeft) && before < LastSeconds) CPlaySound(&GetWorld(), "time_count_down.wav");
    if (round.m_fTimeLeft > 0 || round.m_iPose >= 0 || !round.m_pxPosing) return;
    CPlaySound(&GetWorld(), "time_out.wav");
    round.m_pxPosing = nullptr;
}

// The pet has gone out of sight meanwhile, and comes back with her.
void CPetPosingPointManager::End() {
    Round ended = *std::exchange(m_xRound, std::nullopt);
    m_xDisplay->Hide();
    ended.m_xCamera.Release();
    CPetNPC* pet = CPetManager::Find() ? CPetManager::Get().GetPet() : nullptr;
    if (pet) pet->m_xPoseInput.m_fnRow = {};
    auto* point = ended.m_xPoint.As<CPetPosingPoint>();
    if (point) point->OnPosingEnded();
    if (point && CGetPlayedGirl()) PutAside(*CGetPlayedGirl(), *point);
    if (CHub::Find()) CHub::Get().ShowCounters();
}

// ---- The pause menu

void CPetPosingPointManager::OnMenu(const CPauseMenuEvent& event) {
    constexpr int Stop = 0x7ffffffe;
    if (!m_xRound || event.m_iPage != 0) return;
    if (event.m_eKind == CPauseMenuEvent::Fill) {
        event.m_xMenu.AddItem({"INGAMEOPTION_STOPPOSING", {}, Stop, 900});
    } else if (event.m_eKind == CPauseMenuEvent::Take && event.m_iValue == Stop) {
        m_xRound->m_pxPosing = nullptr;
        event.m_xMenu.Close();
    }
}
