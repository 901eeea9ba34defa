#include "Game/Tasks/Posing/FashionEventMode.h"

#include <algorithm>

#include "Game/Characters/CharacterPartManager.h"
#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/ShopSettings.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Tasks.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/Pictures.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/Steps.h"
#include "Game/Tasks/TaskManager.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"

constexpr int CShowGirlCount = 3;

// ---- The node

void CFashionEventMode::Join() {
    CSwitchedPlace::Join();
    KeepState(GetSettings().m_bActive);
    m_pxKeptClothes = CRegisterProvider(m_xCostumes, {GetId(), 5}, &CCostumes::Write, &CCostumes::Restore);
    SetStep(Step::Closed);
}

void CFashionEventMode::Leave() {
    m_pxKeptClothes = nullptr;
    m_xMove.reset();
    m_xLineUp.reset();
    m_xPad.reset();
    CSwitchedPlace::Leave();
}

const CMarkerIconSettings* CFashionEventMode::GetIcon() const {
    return IsOpen() && m_eStep == Step::Closed ? &GetSettings().m_xIcon : nullptr;
}

static void FillIn(const ECNodeRef& node, const std::u16string& name) {
    auto* text = node.As<CVWorldNodeStringOverlay>();
    if (!text) return;
    text->m_fnText = [name](const std::u16string* entry) {
        return entry ? qkSprintfWide(*entry, name) : std::u16string();
    };
}

// Each step shows the prompts that belong to it.
void CFashionEventMode::SetStep(Step step) {
    m_eStep = step;
    const CECFashionEventMode& s = GetSettings();
    auto show = [&](const ECNodeRef& node, bool on) { CShowTree(node.Get(), on && !m_bCovered); };
    show(s.m_pxChoosePrompt, step == Step::Choosing);
    show(s.m_pxCancelPrompt, step == Step::Choosing && !m_aeChosen.empty());
    show(s.m_pxDressPrompt, step == Step::Dressing);
    show(s.m_pxHairPrompt, step == Step::Dressing && m_iCursor != CShowGirlCount - 1);
    show(s.m_pxConfirmPrompt, step == Step::Sure || step == Step::Ready);
    if (auto* text = CFindTextOverlay(GetWorld(), "BS Confirm Text"))
        text->SetStringId(step == Step::Sure ? Name("BACKSTAGE_PAIR") : Name("BACKSTAGE_SURE"));
    show(s.m_pxConfirmButtons, step == Step::Sure);
    show(s.m_pxFinishPrompt, step == Step::Ready);
    CShowTree(GetWorld().FindNode("BS No Exit Overlay Set"), step == Step::Undressed);
    if (step == Step::Undressed) TellWhatIsMissing();
    bool areTwo = m_aeChosen.size() == 2;
    if (auto* text = s.m_pxChoiceText.As<CVWorldNodeStringOverlay>())
        text->SetStringId(areTwo ? Name("PDA_CONTINUE") : Name("BACKSTAGE_CONFIRMSELECTION"));
    const bool isDressing = step == Step::Dressing;
    const int girl = isDressing ? int(m_aeChosen[size_t(m_iCursor)]) : m_iCursor;
    FillIn(isDressing ? s.m_pxDressPrompt : s.m_pxChoiceText, CFindText("CHARACTER_MIREL", size_t(girl)));
}

void CFashionEventMode::Update() {
    CSwitchedPlace::Update();
    if (!CHub::Find() || !CHub::Get().IsReady()) return;
    if (m_xMove && !m_xMove->IsUnderWay()) m_xMove.reset();
    if (m_xLineUp) m_xLineUp->Update();
    const auto* menu = CGameMode_PauseMenu::Find();
    bool isCovered = menu && menu->IsOpen();
    if (std::exchange(m_bCovered, isCovered) != isCovered) SetStep(m_eStep);
    if (m_xMove || CIsScreenDark() || isCovered) return;
    switch (m_eStep) {
        case Step::Closed:
            if (!CProgress::Get().m_xLineUp.m_bChosen) m_xCostumes.TakeBack();  // no show needs them any more
            // Anywhere among the mirrors, whichever way she looks.
            if (m_xPrompt.Update(IsOpen() && IsInside(GetSettings().m_pxEntrance), GetSettings().m_xPrompt.m_iKey))
                Enter();
            break;
        case Step::Choosing:
            Choose();
            break;
        case Step::Sure:
            if (m_xPad->IsPressed(CMenuPad::Accept)) AddThirdGirl();
            if (m_xPad->IsPressed(CMenuPad::Back)) SetStep(Step::Choosing);
            break;
        case Step::Dressing:
            Dress();
            break;
        case Step::Undressed:
            if (m_xPad->IsPressed(CMenuPad::Accept)) return GoBack();
            if (m_xPad->IsPressed(CMenuPad::Back)) SetStep(Step::Dressing);
            break;
        case Step::Ready:
            if (m_xPad->IsPressed(CMenuPad::Accept)) BeginShow();
            if (m_xPad->IsPressed(CMenuPad::Back)) SetStep(Step::Dressing);
            break;
        case Step::Opening:
        case Step::Leaving:
            break;
    }
}

void CFashionEventMode::InTheDark(std::function<void()> change, Step then) {
    m_xMove.reset();
    m_xMove.emplace([change = std::move(change)](CHubPlayer&) { change(); },
                    CMoveGirl::Options{.m_fFade = 0.25f, .m_fnArrived = [this, then] { SetStep(then); }});
}

// ---- In and out

// The one that is named, or else that in whose sector the girls will be.
int CFashionEventMode::GetEventTask() const {
    const CVWorldNode *event = GetSettings().m_pxEventTask.Get(), *place = GetSettings().m_pxEvent.Get();
    GetWorld().GetNodesOfClass(CECFashionEvent::Info).ForEach([&](CVWorldNode& node) {
        if (!event && place && node.GetSector() == place->GetSector()) event = &node;
    });
    const auto* settings = event ? event->GetEntityClass<CECPosingMiniGame>() : nullptr;
    return settings ? settings->m_xTask.m_iTask : CNoTask;
}

void CFashionEventMode::Enter() {
    m_xPrompt.Withdraw();
    for (int task = 0; CTasks::Find() && task < CNoTask; ++task) CTasks::Get().CancelTask(task);
    SetStep(Step::Opening);
    qkPrintf("Backstage\n");
    InTheDark(
        [this] {
            CLineUp::Places places, steps;
            std::ranges::copy(GetSettings().m_apxGirlPlaces, places.begin());
            std::ranges::copy(GetSettings().m_apxChosenPlaces, steps.begin());
            m_xLineUp.emplace(std::move(places), std::move(steps), GetSettings().m_pxCamera.m_iName);
            m_xPad.emplace(GetWorld());
            m_aeChosen.clear();
            m_iCursor = 0;
            m_xLineUp->Mark(0, CGirl(m_iCursor));
            CShowLocationLabel(CFindText("BACKSTAGE_TWO"));
        },
        Step::Choosing);
}

void CFashionEventMode::GoOut(std::function<void()> change) {
    SetStep(Step::Leaving);
    InTheDark(
        [this, change = std::move(change)] {
            m_xLineUp.reset();
            m_xPad.reset();
            change();
        },
        Step::Closed);
}

// Nobody is shut in: all is as it was before.
void CFashionEventMode::GoBack() {
    GoOut([this] {
        CProgress::Get().m_xLineUp.m_bChosen = false;
        m_xCostumes.TakeBack();
    });
}

// From now on, if the place has a camera of its own.
static void ShowPlace(CVMode_World& world, Name camera) {
    CCameraManager* cameras = CCameraManager::Find(world);
    CHubPlayer* girl = CGetPlayedGirl();
    const bool showsGirl = cameras && cameras->GetCamera() && cameras->GetCamera()->GetTarget().m_xNode.Get() == girl;
    if (!camera || !cameras || !cameras->Activate(camera, CVRampKind::Linear)) return;
    if (girl && showsGirl) cameras->Follow(girl->GetRef(), nullptr, true);
}

void CFashionEventMode::BeginShow() {
    GoOut([this] {
        CVWorldNode* place = GetSettings().m_pxEvent.Get();
        CHub::Get().SetPlayedCharacter(CFindGirl(m_aeChosen[0]), true);
        if (place && CGetPlayedGirl()) CGetPlayedGirl()->PlaceAtNode(*place, true, false);
        ShowPlace(GetWorld(), GetSettings().m_pxEventCamera.m_iName);
        CProgress::Get().m_iPoseSet = std::clamp(CProgress::Get().m_iSeason, 0, 2);
        CProgress::Get().m_xLineUp.m_bChosen = CTasks::Find() && CTasks::Get().ActivateTask(GetEventTask());
    });
}

// ---- Two girls

void CFashionEventMode::Choose() {
    auto isChosen = [this](int girl) { return std::ranges::count(m_aeChosen, CGirl(girl)) > 0; };
    bool areTwo = m_aeChosen.size() == 2;
    if (int step = m_xPad->GetStepX(); step != 0 && !areTwo) {
        do m_iCursor = (m_iCursor + step + CGirlCount) % CGirlCount;
        while (isChosen(m_iCursor));
        CPlaySoundEffect(&GetWorld(), "ge_menu_move.wav");
        SetStep(Step::Choosing);
    }
    if (m_xPad->IsPressed(CMenuPad::Accept)) {
        if (areTwo) return SetStep(Step::Sure);
        CPlaySoundEffect(&GetWorld(), "ge_menu_ok.wav");
        m_aeChosen.push_back(CGirl(m_iCursor));
        m_xLineUp->Step(CGirl(m_iCursor), true);
        while (isChosen(m_iCursor)) m_iCursor = (m_iCursor + 1) % CGirlCount;
        SetStep(Step::Choosing);
    } else if (m_xPad->IsPressed(CMenuPad::Back) && !m_aeChosen.empty()) {
        m_iCursor = int(m_aeChosen.back());
        m_xLineUp->Step(m_aeChosen.back(), false);
        m_aeChosen.pop_back();
        SetStep(Step::Choosing);
    }
    m_xLineUp->Mark(0, m_aeChosen.size() == 2 ? CGirl::None : CGirl(m_iCursor));
}

// The third girl is the first one who wasn't chosen.
void CFashionEventMode::AddThirdGirl() {
    SetStep(Step::Opening);
    InTheDark(
        [this] {
            int third = 0;
            while (std::ranges::count(m_aeChosen, CGirl(third)) > 0) ++third;
            m_aeChosen.push_back(CGirl(third));
            CShowGirls& show = CProgress::Get().m_xLineUp;
            show.m_bChosen = true;
            std::ranges::copy(m_aeChosen, show.m_aeGirls.begin());
            if (CPictures::Find()) CPictures::Get().ClearFace(CGirl(third));  // that of an earlier show
            m_xLineUp->Step(CGirl(third), true);
            m_xCostumes.LendTo(CGirl(third));
            const std::u16string& name = CFindText("CHARACTER_MIREL", size_t(third));
            CShowLocationLabel(qkSprintfWide(CFindText("BACKSTAGE_PHOTOGRAPHER"), name));
            m_iCursor = 0;
            m_xLineUp->Mark(0, m_aeChosen[0]);
        },
        Step::Dressing);
}

// ---- Their clothes

void CFashionEventMode::Dress() {
    if (int step = m_xPad->GetStepX(); step != 0) {
        // They stand from left to right by their numbers, whoever was chosen first.
        std::vector<CGirl> row = m_aeChosen;
        std::ranges::sort(row);
        const auto place = int(std::ranges::find(row, m_aeChosen[size_t(m_iCursor)]) - row.begin());
        const CGirl next = row[size_t((place + step + CShowGirlCount) % CShowGirlCount)];
        m_iCursor = int(std::ranges::find(m_aeChosen, next) - m_aeChosen.begin());
        CPlaySoundEffect(&GetWorld(), "ge_menu_move.wav");
        SetStep(Step::Dressing);
    }
    const CGirl girl = m_aeChosen[size_t(m_iCursor)];
    m_xLineUp->Mark(0, girl);
    bool isThird = m_iCursor == CShowGirlCount - 1;
    if (m_xPad->IsPressed(CMenuPad::Accept)) {
        if (!m_xLineUp->Dress(girl, GetSettings().m_xClothingLines)) return;
        m_bCovered = true;  // nothing is updated below the list
        SetStep(m_eStep);
    } else if (m_xPad->IsPressed(CMenuPad::X)) {
        m_xLineUp->Enter(girl, {.m_xMode = "CGameMode_Editor", .m_sWorld = "FacePaint"});
    } else if (m_xPad->IsPressed(CMenuPad::Retry) && !isThird) {
        auto configure = [lines = GetSettings().m_xHairLines.m_iBits](CGameMode_World& mode) {
            if (auto* shop = dynamic_cast<CShopOwner*>(&mode))
                shop->m_xShop = {.m_iWearSlots = ECBitSet{CWearHair}.m_iBits, .m_iClothingLines = lines};
        };
        m_xLineUp->Enter(girl, {.m_xMode = "CGameMode_Shop", .m_sWorld = "dressing_room", .m_fnConfigure = configure});
    } else if (m_xPad->IsPressed(CMenuPad::Back)) {
        SetStep(FindUndressed() ? Step::Undressed : Step::Ready);
    }
}

// The first of the three who can't go on like that; null when all can.
const CHubPlayer* CFashionEventMode::FindUndressed() const {
    const auto girl = std::ranges::find_if_not(m_aeChosen, CIsDressedForShow);
    return girl == m_aeChosen.end() ? nullptr : CFindGirl(*girl);
}

void CFashionEventMode::TellWhatIsMissing() {
    auto* text = dynamic_cast<CVWorldNodeStringOverlay*>(GetWorld().FindNode("BS No Exit Overlay Set Text"));
    const auto* parts = CCharacterPartManager::Find();
    const CHubPlayer* girl = FindUndressed();
    if (!text || !parts || !girl) return;
    std::u16string missing;
    for (size_t slot : {CWearTorso, CWearLegs, CWearFeet}) {
        if (CWearsLine(*girl, CGetSeasonsLine(), {slot})) continue;
        if (!missing.empty()) missing += u", ";
        missing += parts->GetText(parts->m_axSlots[slot].m_xLook.m_xName);
    }
    text->m_fnText = [missing, line = parts->GetText(parts->m_axLines[size_t(CGetSeasonsLine())].m_xName),
                      name = CFindText("CHARACTER_MIREL", size_t(girl->GetGirl()))](const std::u16string* entry) {
        return entry ? qkSprintfWide(*entry, line, name, missing) : std::u16string();
    };
}
