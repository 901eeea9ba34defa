/*
 * Runs a fashion show's backstage as a state machine: two girls are chosen, a third is added, all
 * three are dressed, and the event's task is begun. Update reads the pad for the present step,
 * while SetStep changes the step and sets the prompts to match. Larger changes go through Load,
 * which makes them behind the loading screen and sets the next step once it has gone. The choice
 * is shared through CProgress's line-up record, which together with the task tells whether the
 * show is still on.
 */
#include "Game/Tasks/Posing/FashionEventMode.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/ShopSettings.h"
#include "Game/Common/Tasks.h"
#include "Game/Hub/Places/SectorTeleport.h"
#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/Pictures.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/Steps.h"
#include "Game/World/Arrival.h"
#include "Quessa/Kernel/Log.h"

constexpr int CShowGirlCount = 3;

static int GetSeason() {
    return std::clamp(CProgress::Get().GetSeason(), 0, 2);
}

// ---- The node

void CFashionEventMode::Resolve() {
    CSwitchedPlace::Resolve();
    KeepOpen(GetSettings().m_bActive, 2);
    m_xLent.Join(GetId());
    SetStep(Step::Closed);
}

void CFashionEventMode::Unresolve() {
    m_xLent.Leave();
    m_fnLoaded = nullptr;
    m_axLocks.clear();
    m_xLineUp.reset();
    m_xPad.reset();
    CSwitchedPlace::Unresolve();
}

const CWorldIconParams* CFashionEventMode::GetIcon() const {
    return IsOpen() ? &GetSettings().m_xIcon : nullptr;
}

// Each step shows the prompts that belong to it.
void CFashionEventMode::SetStep(Step step) {
    // Also called with the step unchanged, to bring the prompts up to date. They depend on
    // m_bCovered, m_aeChosen and m_iCursor as well, so whoever changes one of these has to do it
    // first and then call this.
    m_eStep = step;
    const CECFashionEventMode& s = GetSettings();
    auto show = [&](const ECNodeRef& node, bool on) { CShowTree(node.Get(), on && !m_bCovered); };
    show(s.m_pxChoosePrompt, step == Step::Choosing);
    show(s.m_pxCancelPrompt, step == Step::Choosing && !m_aeChosen.empty());
    show(s.m_pxDressPrompt, step == Step::Dressing);
    show(s.m_pxHairPrompt, step == Step::Dressing && m_iCursor != CShowGirlCount - 1);
    show(s.m_pxConfirmPrompt, step == Step::Sure || step == Step::Ready);
    show(s.m_pxConfirmButtons, step == Step::Sure);
    show(s.m_pxFinishPrompt, step == Step::Ready);
    CShowTree(GetWorld().FindNode("BS No Exit Overlay Set"), step == Step::Undressed);
    auto write = [](const ECNodeRef& node, Name text) {
        if (auto* overlay = node.As<CVWorldNodeStringOverlay>()) overlay->SetStringId(text);
    };
    write(s.m_pxCancelPrompt, "BACKSTAGE_CANCELSELECTION");
    write(s.m_pxChoiceText, m_aeChosen.size() == 2 ? "PDA_CONTINUE" : "BACKSTAGE_CONFIRMSELECTION");
}

void CFashionEventMode::Update() {
    CSwitchedPlace::Update();
    if (!CHub::Find() || !CHub::Get().IsReady()) return;
    // Taken out of the member before it is called, so that it runs once and not again on the next
    // frame.
    if (m_fnLoaded && IsLoaded()) std::exchange(m_fnLoaded, nullptr)();
    if (m_xLineUp) m_xLineUp->Update();
    const auto* menu = CGameMode_PauseMenu::Find();
    const bool isCovered = menu && menu->IsOpen();
    if (std::exchange(m_bCovered, isCovered) != isCovered) SetStep(m_eStep);
    if (CIsScreenDark() || isCovered) return;
    switch (m_eStep) {
        case Step::Closed:
            // Asked on each frame at rest, so the lent clothes go back however the task came to
            // its end. Repeating it does no harm, as TakeBack does nothing without a loan.
            if (!IsShowOn()) EndLineUp();
            if (m_xPrompt.Update(IsOpen() && IsInside(GetSettings().m_pxEntrance), GetSettings().m_xPrompt.m_iKey))
                Enter();
            break;
        case Step::Loading:
            break;
        case Step::Choosing:
            Choose();
            break;
        case Step::Sure:
            Confirm(&CFashionEventMode::AddThirdGirl, Step::Choosing);
            break;
        case Step::Dressing:
            Dress();
            break;
        case Step::Undressed:
            Confirm(&CFashionEventMode::GoBack, Step::Dressing);
            break;
        case Step::Ready:
            Confirm(&CFashionEventMode::BeginShow, Step::Dressing);
            break;
    }
}

void CFashionEventMode::Confirm(void (CFashionEventMode::*whenAccepted)(), Step back) {
    if (m_xPad->IsPressed(CMenuPad::Accept)) {
        (this->*whenAccepted)();
    } else if (m_xPad->IsPressed(CMenuPad::Back)) {
        SetStep(back);
    }
}

// ---- Behind a loading screen

void CFashionEventMode::Load(std::function<void()> change, std::function<void()> then,
                             std::function<void()> whenLoaded) {
    // The order is: change in the dark, whenLoaded once everything has arrived, then the next step
    // after the screen has ended. Until then step Loading keeps Update from reading the pad.
    SetStep(Step::Loading);
    m_axLocks.emplace_back(CLocked::PauseMenu);
    auto end = [this, then = std::move(then)] {
        m_axLocks.clear();
        then();
    };
    CLoadingScreen* screen = CLoadingScreen::Find();
    if (!screen) {
        change();
        whenLoaded();
        return end();
    }
    auto whenDark = [this, change = std::move(change), end = std::move(end), whenLoaded = std::move(whenLoaded)] {
        change();
        // Only stored here; Update calls it as soon as IsLoaded agrees. Both functions are copied,
        // since the lambda around this one isn't mutable and holds them as const.
        m_fnLoaded = [end, whenLoaded] {
            whenLoaded();
            CLoadingScreen::Get().EndLoadingScreen(end);
        };
        return true;
    };
    screen->LoadSectorGeneric(whenDark, {.m_bOthersGoOn = true});
}

// Asked only while m_fnLoaded is set, which happens only with a loading screen, so Get has one to
// return. The girls' clothes are waited for, too, or the screen would lift before they are
// dressed.
bool CFashionEventMode::IsLoaded() const {
    const std::vector<CVWorldNode*> girls = CHub::Get().GetGirls();
    auto isDressed = [](const CVWorldNode* girl) { return dynamic_cast<const CHubPlayer*>(girl)->IsDressed(); };
    return CLoadingScreen::Get().GetState() == CLoadingScreen::State::Shown &&
           CHasArrived(*CGetPlayedGirl()->GetSector()) && std::ranges::all_of(girls, isDressed);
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

// One that couldn't begin ends with its task.
bool CFashionEventMode::IsShowOn() const {
    return CProgress::Get().m_xLineUp.m_bChosen && CTasks::Find() && CTasks::Get().IsTaskActive(GetEventTask());
}

void CFashionEventMode::Enter() {
    m_xPrompt.Update(false, {});  // it comes back when she does
    for (int task = 0; CTasks::Find() && task < CNoTask; ++task) CTasks::Get().CancelTask(task);
    qkPrintf("Backstage\n");
    Load(
        [this] {
            CLineUp::Places places, steps;
            std::ranges::copy(GetSettings().m_apxGirlPlaces, places.begin());
            std::ranges::copy(GetSettings().m_apxChosenPlaces, steps.begin());
            m_xLineUp.emplace(std::move(places), std::move(steps), GetSettings().m_pxCamera.m_iName);
            m_xPad.emplace(GetWorld());
            m_aeChosen.clear();
            m_iCursor = 0;
        },
        [this] { SetStep(Step::Choosing); });
}

// Each wears her own clothes again.
void CFashionEventMode::EndLineUp() {
    CProgress::Get().m_xLineUp.m_bChosen = false;
    m_xLent.TakeBack();
}

// Nobody is shut in: all is as it was before.
void CFashionEventMode::GoBack() {
    Load(
        [this] {
            m_xLineUp.reset();
            m_xPad.reset();
            EndLineUp();
        },
        [this] { SetStep(Step::Closed); });
}

// From now on, if the place has a camera of its own.
static void ShowPlace(CVMode_World& world, Name camera) {
    CCameraManager* cameras = CCameraManager::Find(world);
    CHubPlayer* girl = CGetPlayedGirl();
    // Read before Activate changes the current camera. If the old one had the played girl as its
    // target, the new one is made to follow her as well; otherwise it keeps its own setting.
    const bool showsGirl = cameras && cameras->GetCamera() && cameras->GetCamera()->GetTarget().m_xNode.Get() == girl;
    if (!camera || !cameras || !cameras->Activate(camera, CVRampKind::Linear)) return;
    if (girl && showsGirl) cameras->Follow(girl->GetRef(), nullptr, true);
}

void CFashionEventMode::BeginShow() {
    auto change = [this] {
        m_xLineUp.reset();
        m_xPad.reset();
        // Only hair and head return now. The rest of what the third girl has on stays until
        // EndLineUp.
        m_xLent.TakeHeadBack();
        CVWorldNode* place = GetSettings().m_pxEvent.Get();
        CHubPlayer* girl = CFindGirl(m_aeChosen[0]);
        if (place && girl) girl->PlaceAtNode(*place, true, false);  // first, since the camera goes to her
        CHub::Get().SetPlayedCharacter(girl, true);
        ShowPlace(GetWorld(), GetSettings().m_pxEventCamera.m_iName);
        CProgress::Get().SetPoseSet(GetSeason());
    };
    auto tell = [this] {
        SetStep(Step::Closed);
        CTellSectorReached();
    };
    auto begin = [this] {
        // If the task can't be activated, this becomes false, and the next frame in step Closed
        // ends the line-up.
        CProgress::Get().m_xLineUp.m_bChosen = CTasks::Find() && CTasks::Get().ActivateTask(GetEventTask());
    };
    // The arguments aren't in the order of their calls: begin comes last here but runs before
    // tell. It has to, for tell sets step Closed, where a task that isn't active yet would count
    // as a show that is over.
    Load(change, tell, begin);
}

// ---- Two girls

void CFashionEventMode::Choose() {
    auto isChosen = [this](int girl) { return std::ranges::count(m_aeChosen, CGirl(girl)) > 0; };
    if (const int step = m_xPad->GetPushX()) {
        // Adding the count keeps a step of -1 from 0 from going negative; it leads to the last
        // girl instead. Those already chosen are skipped, and as they are two at most, a free one
        // is found.
        do m_iCursor = (m_iCursor + step + CGirlCount) % CGirlCount;
        while (isChosen(m_iCursor));
    }
    if (m_xPad->IsPressed(CMenuPad::Accept)) {
        // With two chosen the same key asks for confirmation instead, so m_aeChosen can't grow
        // past two here.
        if (m_aeChosen.size() == 2) return SetStep(Step::Sure);
        m_aeChosen.push_back(CGirl(m_iCursor));
        m_xLineUp->Step(CGirl(m_iCursor), true);
        while (isChosen(m_iCursor)) m_iCursor = (m_iCursor + 1) % CGirlCount;
        SetStep(Step::Choosing);
    } else if (m_xPad->IsPressed(CMenuPad::Back) && !m_aeChosen.empty()) {
        m_xLineUp->Step(m_aeChosen.back(), false);
        m_aeChosen.pop_back();
        SetStep(Step::Choosing);
    }
    m_xLineUp->Mark(0, m_aeChosen.size() == 2 ? CGirl::None : CGirl(m_iCursor));
}

// The third girl is the first one who wasn't chosen. The last one goes back to where she was.
void CFashionEventMode::AddThirdGirl() {
    Load(
        [this] {
            // With two taken, one of the numbers 0 to 2 is still free: girls 0 and 2 give 1, girls
            // 0 and 1 give 2.
            int third = 0;
            while (std::ranges::count(m_aeChosen, CGirl(third)) > 0) ++third;
            m_aeChosen.push_back(CGirl(third));
            CShowGirls& show = CProgress::Get().m_xLineUp;
            // Set long before the task is active. That is no contradiction, as IsShowOn is asked
            // only in step Closed.
            show.m_bChosen = true;
            std::ranges::copy(m_aeChosen, show.m_aeGirls.begin());
            if (CPictures::Find()) CPictures::Get().ClearFace(CGirl(third));  // that of an earlier show
            m_xLineUp->Keep(m_aeChosen);
            m_xLent.Lend(CGirl(third), GetSeason() == 0);
            m_iCursor = 0;
        },
        [this] { SetStep(Step::Dressing); });
}

// ---- Their clothes

void CFashionEventMode::Dress() {
    if (const int step = m_xPad->GetPushX(); step != 0) {
        // Wraps among the three: from 0 a step of -1 gives (0 - 1 + 3) % 3 = 2, the third girl.
        m_iCursor = (m_iCursor + step + CShowGirlCount) % CShowGirlCount;
        SetStep(Step::Dressing);
    }
    const CGirl girl = m_aeChosen[size_t(m_iCursor)];
    m_xLineUp->Mark(0, girl);
    // Back is the way on as well as the way out: if all are dressed for the show it leads to the
    // question that begins it, else to the one about leaving.
    if (m_xPad->IsPressed(CMenuPad::Back)) return SetStep(IsReadyForShow() ? Step::Ready : Step::Undressed);
    DressGirl(girl);
}

void CFashionEventMode::DressGirl(CGirl girl) {
    const bool isThird = m_iCursor == CShowGirlCount - 1;
    if (m_xPad->IsPressed(CMenuPad::Accept)) {
        if (!m_xLineUp->Dress(girl, GetSettings().m_xClothingLines)) return;
        // Set by hand, so that the prompts go at once. When the menu is no longer open, Update
        // notices the difference and shows them again.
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
    }
}

bool CFashionEventMode::IsReadyForShow() const {
    constexpr int Lines[] = {4, 11, 22};
    return std::ranges::all_of(m_aeChosen, [&](CGirl girl) {
        const CHubPlayer* node = CFindGirl(girl);
        return !node || CWearsLine(*node, Lines[GetSeason()], {CWearTorso, CWearLegs, CWearFeet});
    });
}
