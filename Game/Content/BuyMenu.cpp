/*
 * Runs a menu laid over the city in which decals, music tracks, colour palettes, ringtones and
 * phone facias are sold, and lets the player listen to tracks and ringtones. CGameMode_BuyMenu
 * handles Start and Back and gives up its services when left; CBuyMenuManager, a node in its
 * world, compares IsShown with m_bOpen each frame and opens or closes to match. During the music
 * tutorial LetsGo can refuse to let the player leave. A ringtone takes two steps: Hear loads its
 * package, and UpdateRingtone plays it once that is there.
 */
#include "Game/Content/BuyMenu.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Common/SoundPackageManager.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Menus/Overlays.h"
#include "Game/Menus/VariableMenu.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Resources/TextureResource.h"

// ---- The mode

CGameMode_BuyMenu::CGameMode_BuyMenu()
    : CGameMode_World("CGameMode_BuyMenu"), m_xPad(*this, 0), m_xPauseMenu("pausemenu", [this](const qkEvent& event) {
          const auto* told = event.Data<CPauseMenuEvent>();
          if (told && told->IsShortMenuLeft()) Hide();
      }) {
    SetRequestedServices(CVServiceUpdate, ~uint32_t(CVServiceWorld));
    SetBlockedServices(0, ~0u);
    m_iAlways = CVServiceUpdate | CVServiceRender;
    m_aiPriorities = {-60, -10, 20, 65, 100};
    m_bHears = false;  // it lies over the city, whose sounds go on
}

void CGameMode_BuyMenu::UpdateInput(bool padsChanged) {
    CGameMode_World::UpdateInput(padsChanged);
    if (m_xPad.IsPressed(CMenuPad::Start) && CHub::Find()) CHub::Get().OpenPauseMenu(1);
}

// Whatever its world shows can be left.
void CGameMode_BuyMenu::Update() {
    CGameMode_World::Update();
    if (!IsShown() || !m_xPad.IsPressed(CMenuPad::Back)) return;
    const auto* manager = dynamic_cast<CBuyMenuManager*>(GetNodesOfClass(CECBuyMenuManager::Info).GetFirst());
    // Asked only after Back was pressed, since LetsGo speaks when it refuses. Without a manager
    // nothing holds the player.
    if (!manager || manager->LetsGo()) Hide();
}

void CGameMode_BuyMenu::Hide() {
    // Only the mode changes here. The manager does its own tidying in Close, when its Update finds
    // the menu no longer shown.
    SetRequestedServices(0, CVServiceInput | CVServiceRender);
    SetBlockedServices(0, CVServiceInput | CVServiceUpdate);
}

// ---- What it sells

CBuyMenuManager::CBuyMenuManager()
    : CItemList({"Up Arrow", "Down Arrow", "Style Points", "SHOPINTERFACE_NOTENOUGHSPARKLEZ"}) {}

std::optional<CItemList::Item> CBuyMenuManager::ReadItem(const CECEntityClass& row) const {
    const auto* goods = dynamic_cast<const CECBuyMenuInventoryDTHeader*>(&row);
    // Rows of another class, like unknown kinds below, give no item.
    if (!goods) return {};
    auto item = [&](CUnlockables* table, int number, Name name) {
        return Item{table, number, goods->m_pxIcon.Get(), name, size_t(number), goods};
    };
    switch (goods->m_iKind) {
        case CECBuyMenuInventoryDTHeader::Decal:
            return item(CFacepaintDecalsManager::Find(), goods->m_iDecal, "SHOPNAME_DECAL");
        case CECBuyMenuInventoryDTHeader::MusicTrack:
            return item(CMusicTrackManager::Find(), goods->m_iMusicTrack, "SHOPNAME_MUSIC");
        case CECBuyMenuInventoryDTHeader::ColourPalette:
            return item(CColourPaletteManager::Find(), goods->m_iColourPalette, "SHOPNAME_MAKEUP");
        case CECBuyMenuInventoryDTHeader::Ringtone:
            return item(CRingtoneManager::Find(), goods->m_iRingtone, "SHOPNAME_RINGTONE1");
        case CECBuyMenuInventoryDTHeader::Facia:
            return item(CMobileFaciaManager::Find(), goods->m_iFacia, "SHOPNAME_MOBILE");
        default:
            return {};
    }
}

int CBuyMenuManager::GetMoney() const {
    return CProgress::Find() ? CProgress::Get().GetMoney() : 0;
}

void CBuyMenuManager::Pay(int price) {
    CProgress::Get().AddMoney(-price);
}

std::u16string CBuyMenuManager::GetPriceText(int price) const {
    return qkSprintfWide(u"%u", price);
}

static const CUnlockableRow* FindSound(const CECEntityClass* row, const CUnlockables& table, int number) {
    // The cast is unchecked: it relies on ReadItem, which makes items only from rows of this
    // class.
    auto kind = static_cast<const CECBuyMenuInventoryDTHeader*>(row)->m_iKind;
    bool isHeard = kind == CECBuyMenuInventoryDTHeader::MusicTrack || kind == CECBuyMenuInventoryDTHeader::Ringtone;
    // The item's number is used directly as an index into its table.
    return isHeard ? table.GetItems()[size_t(number)].m_pxRow : nullptr;
}

void CBuyMenuManager::OnChosen() {
    const Item* item = GetChosen();
    bool isHeard =
        item && item->GetState() != CItemState::Locked && FindSound(item->m_pxRow, *item->m_pxTable, item->m_iNumber);
    CShowTree(GetWorld().FindNode("Context Preview"), isHeard);
}

// ---- Its course

// While a ringtone is heard.
static void Quieten(bool on) {
    // 32 of 255 leaves about an eighth of the music's volume.
    CFadeMusic(on ? 32 : 255, 0.5f);
}

static void SayAsGirl(int line, bool queued = true) {
    CVWorldNode* girl = CHub::FindPlayedGirl();
    CPlayVoiceLine(
        line,
        {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = girl ? girl->GetRef() : ECNodeRef(), .m_bQueued = queued});
}

void CBuyMenuManager::Update() {
    CItemList::Update();
    auto* menu = dynamic_cast<CGameMode_BuyMenu*>(&GetWorld());
    if (!menu) return;
    if (menu->IsShown() != m_bOpen) m_bOpen ? Close() : Open();
    // Comes before the test for input, so a ringtone that is loading or ending is still looked
    // after while the menu gets no input.
    UpdateRingtone();
    if (!m_bOpen || !(menu->GetServices() & CVServiceInput)) return;
    Browse();
    const Item* item = GetChosen();
    if (item && IsPressed(CMenuPad::Retry)) Hear(*item);
}

bool CBuyMenuManager::LetsGo() const {
    const bool isNeeded = IsNeededForTask();
    if (isNeeded) SayAsGirl(768, false);
    return !isNeeded;
}

void CBuyMenuManager::Open() {
    qkPrintf("Buy menu: opens\n");
    m_bOpen = true;
    m_xHelpLock = CLock(CLocked::Help);
    // Noted once, at opening: a tutorial that starts while the menu is open doesn't hold the
    // player.
    m_bForTask = CTasks::Find() && CTasks::Get().IsTaskActive(CTaskMusicTutorial);
    m_bBoughtTrack = false;
    if (m_bForTask) SayAsGirl(767);
    RefreshList(true);
}

void CBuyMenuManager::Close() {
    qkPrintf("Buy menu: closes\n");
    m_bOpen = false;
    m_xHelpLock.Release();
    m_xMusic.Pop();
    // Asked before both are cleared below; afterwards nothing would show that the music had been
    // turned down.
    if (m_xRing || m_xSound) Quieten(false);
    m_xSound.reset();
    m_xRing = {};
    // Listening has replaced the player's ringtone package, so the one remembered by Hear is put
    // back.
    if (m_xOwnRingtone && CSoundPackageManager::Find()) CSoundPackageManager::Get().SetRingPackage(*m_xOwnRingtone);
    m_xOwnRingtone.reset();
    // The tutorial is completed by leaving, whether or not a track was bought, so a player who
    // can't afford one isn't stuck in it.
    if (std::exchange(m_bForTask, false) && CTasks::Find()) CTasks::Get().CompleteTask(CTaskMusicTutorial);
}

// Also when the city goes, or the place is closed.
void CBuyMenuManager::Unresolve() {
    // The test keeps Close from running a second time after a menu that was left in the usual way.
    if (m_bOpen) Close();
    CItemList::Unresolve();
}

bool CBuyMenuManager::IsNeededForTask() const {
    // Only a track that is unlocked and within her means counts. With 50 to spend and tracks at 60
    // and 80 she may go.
    auto isPayable = [this](const Item& item) {
        return item.m_pxTable == CMusicTrackManager::Find() && item.GetState() == CItemState::Unlocked &&
               item.GetPrice() <= GetMoney();
    };
    return m_bForTask && !m_bBoughtTrack && std::ranges::any_of(GetItems(), isPayable);
}

void CBuyMenuManager::OnBought(const Item& item) {
    if (!m_bForTask || item.m_pxTable != CMusicTrackManager::Find()) return;
    // From now on IsNeededForTask is false, and Back works again.
    m_bBoughtTrack = true;
    SayAsGirl(770);
    SayAsGirl(771);
}

// ---- Listening

void CBuyMenuManager::Hear(const Item& item) {
    const CUnlockableRow* row = FindSound(item.m_pxRow, *item.m_pxTable, item.m_iNumber);
    if (!row || item.GetState() == CItemState::Locked) return;
    // Tracks go straight to m_xMusic and need none of the steps below.
    if (const auto* track = dynamic_cast<const CECMusicTrackDTHeader*>(row))
        return m_xMusic.Push(Name(std::string_view(track->m_sMusic)));
    const auto* ringtone = dynamic_cast<const CECRingtoneDTHeader*>(row);
    CSoundPackageManager* packages = CSoundPackageManager::Find();
    if (!ringtone || !packages) return;
    // While one ringtone loads, further requests are ignored, and so is the one that is already
    // sounding. Another may cut in on a sound that plays.
    if (m_xRing || (m_xSound && m_xHeard == Name(std::string_view(ringtone->m_sSound)))) return;
    m_xSound.reset();
    Quieten(true);
    // Remembered only the first time. At a second ringtone the manager would name the one just
    // tried, and the player's own would be lost.
    if (!m_xOwnRingtone) m_xOwnRingtone = packages->GetRingtone();
    packages->LoadRingPackage(ringtone->m_iItem);
    // m_xRing marks a sound still to be played; m_xHeard stays, so that a repeated request can be
    // recognised.
    m_xRing = m_xHeard = Name(std::string_view(ringtone->m_sSound));
}

void CBuyMenuManager::UpdateRingtone() {
    const CSoundPackageManager* packages = CSoundPackageManager::Find();
    if (m_xRing && packages && packages->IsRingtonePackageLoaded()) {
        // The exchange empties m_xRing in the same step, so the sound is started once and not
        // again next frame.
        m_xSound.emplace(GetWorld(), std::exchange(m_xRing, {})).Play(CScaleSound(255));
        return;
    }
    // While a ringtone is awaited, it is over if the package manager is gone or reports it
    // missing; otherwise when its sound has stopped. Without this the music would stay low.
    bool isOver = m_xRing ? !packages || packages->IsRingtoneMissing() : m_xSound && !m_xSound->IsPlaying();
    if (!isOver) return;
    m_xRing = {};
    m_xSound.reset();
    Quieten(false);
}
