/*
 * Runs the city from the last resolved sector to its close, and hands its memory to modes pushed
 * above it. Update first waits until world, packages, clothes and pet are there, then OnHubReady
 * ends the loading screen and OnLoadingScreenEnded gives input and phone back. Leaving for another
 * mode goes through ReloadSectorPackages and coming back through BindSectorPackages, after which
 * the same waiting begins again. m_ePresence tells which side of that trip the city is on, and
 * m_bReady whether it can be shown. The played girl is kept as a node reference, changed only by
 * SetPlayedCharacter so that camera, pad, progress and display follow.
 */
#include "Game/Hub/HubWorld.h"

#include <algorithm>

#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Events.h"
#include "Game/Common/Flow.h"
#include "Game/Common/Help.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Phone.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Tasks.h"
#include "Game/Common/Texts.h"
#include "Game/Hub/Effects/FlockingSystem.h"
#include "Game/Hub/MoveGirl.h"
#include "Game/Hub/Places/PlaceRecords.h"
#include "Game/Hub/Signs.h"
#include "Game/Hub/SubMode.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Progress/Progress.h"
#include "Game/World/Arrival.h"
#include "Game/World/SectorRecords.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Sound/Sample.h"
#include "Quessa/Sound/SoundPatch.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/ModeManager.h"
#include "Veltra/Overlays/Overlay.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/World/ScriptCall.h"

// In the order of CPadKey. A button that is held while a shop is left must be let go first.
constexpr uint32_t Anew = qiAutoRepeat;
constexpr CVControllerChannelDesc PadChannels[] = {
    {"X1", Anew},    {"Y1", Anew},     {"X2", Anew},     {"Y2", Anew},       {"Dpad-X", Anew}, {"Dpad-Y", Anew},
    {"Cross", Anew}, {"Circle", Anew}, {"Square", Anew}, {"Triangle", Anew}, {"L1", Anew},     {"R1", Anew},
    {"L2", Anew},    {"R2", Anew},     {"L3", Anew},     {"R3", Anew},       {"Select", Anew}, {"Start", Anew}};

// These values are indices into MenuChannels, so both must keep the same order.
enum MenuChannel { Pause, Phone };
constexpr CVControllerChannelDesc MenuChannels[] = {{"Pause", qiAutoRepeat}, {"PDA"}};

CGameMode_HubWorld::CGameMode_HubWorld()
    : CGameMode_World("CGameMode_HubWorld"), m_xSectorSlots(CVPackageManager::Get().AddSlotGroup("hubsectors", 4)) {
    // The first value of each row is an index into PadChannels. The axes of the D-pad take two
    // buttons each, and Z feeds two channels, Z and Select.
    const CVControllerBinding pad[] = {{int(CPadKey::StickX), qiStickX},
                                       {int(CPadKey::StickY), qiStickY},
                                       {int(CPadKey::CStickX), qiCStickX},
                                       {int(CPadKey::CStickY), qiCStickY},
                                       {int(CPadKey::DPadX), qiDPadRight, qiDPadLeft},
                                       {int(CPadKey::DPadY), qiDPadDown, qiDPadUp},
                                       {int(CPadKey::A), qiButtonA},
                                       {int(CPadKey::X), qiButtonX},
                                       {int(CPadKey::Y), qiButtonY},
                                       {int(CPadKey::B), qiButtonB},
                                       {int(CPadKey::L), qiButtonL},
                                       {int(CPadKey::R), qiButtonR},
                                       {int(CPadKey::AnalogueL), qiAnalogueL},
                                       {int(CPadKey::Z), qiButtonZ},
                                       {int(CPadKey::Select), qiButtonZ},
                                       {int(CPadKey::Start), qiStart}};
    m_pxPad = &AddController(0, PadChannels, pad);
    // It stays off until SetPlayedCharacter has a girl to steer.
    m_pxPad->SetEnabled(false);
    const CVControllerBinding menus[] = {{Pause, qiStart}, {Phone, qiButtonB}};
    for (int port = 0; port < 2; ++port) m_apxMenuPads[size_t(port)] = &AddController(port, MenuChannels, menus);
}

CGameMode_HubWorld::~CGameMode_HubWorld() {
    CVPackageManager::Get().ReleaseSlotGroup(m_xSectorSlots);
}

// Null when there is no global sector or its class is another one, so callers must check.
const CECHubWorldSector* CGameMode_HubWorld::GetSettings() const {
    return GetGlobalSector() ? dynamic_cast<const CECHubWorldSector*>(GetGlobalSector()->GetEntityClass()) : nullptr;
}

// ---- Its beginning and end

void CGameMode_HubWorld::ResolveSector(int pass, size_t index) {
    CGameMode_World::ResolveSector(pass, index);
    // Goes on only for the last sector of a pass: with three sectors, index 2. Nodes of the other
    // sectors have then been through this pass too.
    if (index + 1 < GetSectors().size()) return;
    // The girl is put in her place after the first pass, before Begin makes her the played one
    // after the last.
    if (pass == 0) PlaceFirstGirl();
    if (pass == CVResolvePasses - 1) Begin();
}

void CGameMode_HubWorld::PlaceFirstGirl() {
    CVWorldNode* place = m_xStart ? FindNode(m_xStart) : nullptr;
    // A start that can't be found isn't fatal: she stays where the world's file puts her.
    if (m_xStart && !place) qkPrintf("Hub: the place to begin at isn't there\n");
    if (place && GetSettings() && GetSettings()->m_pxFirstGirl)
        GetSettings()->m_pxFirstGirl->PlaceAtNode(*place, true, false);
}

// What pets pose with is in memory only while she is in the city.
static void HidePetPoses(bool hide) {
    if (CPetPartManager* pets = CPetPartManager::Find()) pets->SetKindModelsHidden(hide);
}

void CGameMode_HubWorld::Begin() {
    m_bBegun = true;
    HidePetPoses(false);
    // Comes before SetPlayedCharacter, which shows the counters; the other way round this would
    // hide them again.
    m_xDisplay.Begin();
    m_xPauseItems.emplace(m_xDisplay);
    m_xSectorTeleport.emplace("sectorteleport", [this](const qkEvent&) { OnSectorTeleport(); });
    if (const CECHubWorldSector* settings = GetSettings()) {
        m_xVoices = CKeepVoices(settings->m_iVoiceGroup);
        CSetSeasonSubtitles(settings->m_pxSubtitles.m_iName);
        SetPlayedCharacter(settings->m_pxFirstGirl.Get(), true);
        // Lives to the end of the block, and so for as long as the start actions run.
        CVScriptCall call(*this);
        settings->m_xStartActions.ExecuteAll();
    }
    m_pxKept = CRegisterProvider(*this, {Name(GetWorldName()), 2}, &CGameMode_HubWorld::WriteState,
                                 &CGameMode_HubWorld::RestoreState);
}

void CGameMode_HubWorld::WriteState(ByteWriter& block) {
    const CVWorldNode* girl = m_xReplaced ? m_xReplaced.Get() : GetPlayedGirl();
    block.Write(girl ? girl->GetId() : Name());
    block.Write(uint32_t(m_bWayHomeShut));
    block.Write(uint32_t(m_xDisplay.HasTaskName()));
}

void CGameMode_HubWorld::RestoreState(ByteReader* block) {
    // No block means that nothing was kept for this world: the player gets its starting money and
    // the rest stays as Begin set it.
    if (!block) {
        if (GetSettings() && CProgress::Find()) CProgress::Get().AddMoney(int(GetSettings()->m_iMoney));
        return;
    }
    // When this world doesn't have that girl, its own first girl is played.
    auto* girl = dynamic_cast<CHubPlayer*>(FindNode(Name::FromHash(block->Read<uint32_t>())));
    if (girl) SetPlayedCharacter(girl, true);
    m_bWayHomeShut = block->Read<uint32_t>();
    const bool hadTaskName = block->Read<uint32_t>();
    const CPhoneStore* phone = CPhoneStore::Find();
    // Only whether there was a task name is kept, not the text, so the title is looked up again
    // from the phone's list. An empty list or missing tasks leave the display without a name.
    if (!hadTaskName || !phone || phone->m_xTasks.Items().empty() || !CTasks::Find()) return;
    SetTaskName(CTasks::Get().GetTaskTitle(phone->m_xTasks.Items().back().m_iTask));  // the newest
}

void CGameMode_HubWorld::OnCloseEnd(int pass) {
    // The exchange lets this run once, and not at all for a city that was closed before Begin.
    if (pass == 0 && std::exchange(m_bBegun, false)) {
        m_pxKept = nullptr;
        CStopSpeech();
        m_xVoices = nullptr;
        CSetSeasonSubtitles({});
        CRumbleManager::StopAll();
        qsStopAllSounds();
        qsStopAllVoices();
        CSetPersistentHelp({});
        // Must be false before the room is cleared, or SetCurrentRoom would apply an ambience for
        // no room.
        m_bReady = false;
        SetCurrentRoom(nullptr);
        m_xAmbience.Forget();
        // The listener holds this mode and the pause items hold its display, so both go before the
        // base class closes the world.
        m_xSectorTeleport.reset();
        m_xPauseItems.reset();
        HidePetPoses(true);
    }
    CGameMode_World::OnCloseEnd(pass);
}

void CGameMode_HubWorld::OnSectorTeleport() {
    if (!GetPlayedGirl()) return;
    const int location = GetLocationIndex();
    // An index outside the named places gives an empty label, which also replaces an older one.
    const bool isSomewhere = location >= 0 && location < CNoLocation;
    CShowLocationLabel(isSomewhere ? CFindText("SHOPNAME_MALL", size_t(location)) : std::u16string());
}

// ---- Each frame

void CGameMode_HubWorld::Update() {
    // Cleared before the world is updated, so TintViewfinder sees only what has been set since.
    m_bSeesPhotoTarget = false;
    CGameMode_World::Update();
    if (!m_bBegun) return;
    TintViewfinder();
    // MarkPlayerTeleported only sets the flag, so several teleports before this point are told
    // once. With nobody played the flag is dropped and no event follows.
    if (std::exchange(m_bTellsPlace, false) && GetPlayedGirl()) {
        qkGenerateEvent("main_character_teleported", "", CMainCharacterTeleported{m_xPlayed});
    }
    // May bring the city back and set the presence to Here, so it has to come before that is
    // checked.
    CheckSubMode();
    if (m_ePresence != Presence::Here) return;
    if (!m_bReady) return WaitForAll();
    // A move may add or remove moves while it runs, which would upset a loop over the list itself,
    // so this goes over a copy. The search skips those removed earlier in the same frame, whose
    // pointers may no longer be valid. New ones begin in the next frame.
    for (CMoveGirl* move : std::vector(m_apxMoves)) {
        if (std::ranges::find(m_apxMoves, move) != m_apxMoves.end()) move->Update();
    }
    m_xDisplay.Update();
}

// The frame of the photo camera is purple while a task wants a photo of what the girl sees.
void CGameMode_HubWorld::TintViewfinder() {
    const CCameraManager* cameras = CCameraManager::Find(*this);
    if (!cameras || cameras->GetKind() != CCameraKind::Photo) return;
    const auto* settings = cameras->GetCurrent()->GetEntityClass<CECPhotoCamera>();
    auto* viewfinder = settings ? settings->m_pxViewfinder.As<CVWorldNodeOverlay>() : nullptr;
    // With a target the second value falls from 128 to 0, which gives the purple; without one all
    // three colours are 128 and there is no hue.
    if (viewfinder) viewfinder->FadeColour(128, m_bSeesPhotoTarget ? 0 : 128, 128, 127);
}

// What the city still waits for before it can be shown; "": nothing.
std::string CGameMode_HubWorld::FindMissing() {
    if (const CWorldHost* host = CWorldHost::Find(); host && !host->IsReady()) return "the common world";
    if (!CHasArrived(*this)) return "packages";
    for (CVWorldNode* girl : GetGirls()) {
        // The cast relies on GetGirls, which lets only CHubPlayer nodes into its list.
        if (!static_cast<CHubPlayer*>(girl)->IsDressed()) return "clothes of " + girl->GetName();
    }
    const CPetNPC* pet = CFindPet();
    return pet && !pet->IsDressed() ? "the pet's coat" : "";
}

void CGameMode_HubWorld::WaitForAll() {
    std::string missing = FindMissing();
    if (missing.empty()) return OnHubReady();
    float before = m_fWaited;
    m_fWaited += g_fFrameTime;
    // Logs when a whole second is passed and not in each frame: from 0.98 to 1.01 the integer part
    // goes from 0 to 1.
    if (int(m_fWaited) > int(before)) qkPrintf("Hub: waits for %s\n", missing.c_str());
}

void CGameMode_HubWorld::OnHubReady() {
    // From now on Update goes past WaitForAll, so this isn't called a second time for the same
    // arrival.
    m_bReady = true;
    m_fWaited = 0;
    m_xAmbience.Apply(0);
    CCameraManager* cameras = CCameraManager::Find(*this);
    // After a mode above, the camera that she left is kept. Otherwise the first enabled static
    // camera in her own sector is activated, and without one the current camera stays.
    if (!m_bKeepsCamera && cameras && GetPlayedGirl()) {
        CVWorldNode* first = nullptr;
        GetNodesOfClass(CECStaticCamera::Info).ForEach([&](CVWorldNode& camera) {
            bool begins = camera.Has(CVNodeEnabled) && camera.GetSector() == GetPlayedGirl()->GetSector();
            if (!first && begins) first = &camera;
        });
        if (first) cameras->Activate(first->GetName());
        if (cameras->GetCamera()) cameras->GetCamera()->Snap();
    }
    SetBlockedServices(CVServiceInput | CVServiceRender, CVServiceInput | CVServiceRender);
    Tell("hubloadedbeforefade", m_bKeepsCamera);
    // Both ways end in OnLoadingScreenEnded: as a callback of the loading screen, or straight away
    // when there is none.
    auto shown = [this] { OnLoadingScreenEnded(); };
    if (CLoadingScreen* screen = CLoadingScreen::Find()) return screen->EndLoadingScreen(shown);
    shown();
}

void CGameMode_HubWorld::OnLoadingScreenEnded() {
    SetRequestedServices(CVServiceInput, CVServiceInput);
    m_xPhoneLock.Release();
    RefreshCounters();
    // The mark is cleared first and then set only on the way back from a mode above, so a city
    // that begins anew doesn't count as a visit to an editor.
    m_xEditorUsed.Take();
    if (m_bKeepsCamera) m_xEditorUsed.Set();
    // Cleared only here, because OnHubReady needs the same value for the event before the fade.
    Tell("hubloaded", std::exchange(m_bKeepsCamera, false));
    CPetManager* pets = CPetManager::Find();
    const bool isQuitting = CFlow::Find() && CFlow::Get().IsQuitting();
    // This toggles, so a pet that already follows must be left out or it would stop doing so.
    if (pets && !isQuitting && pets->GetMode() != CPetMode::Following) pets->TogglePetMode();  // it comes to her
}

void CGameMode_HubWorld::Tell(std::string_view event, bool fromSubMode) const {
    // A string_view needn't end in a zero, so its length is passed to the format.
    qkPrintf("Hub: \"%.*s\" %d\n", int(event.size()), event.data(), fromSubMode ? 0 : 1);
    qkGenerateEvent(event, fromSubMode ? "0" : "1", CHubLoaded{fromSubMode && m_bFacesGirl});
}

bool CGameMode_HubWorld::SetCurrentRoom(CVWorldNodeRoom* room) {
    // Before the city is ready a change of room applies nothing here; OnHubReady does it for the
    // room that is current by then.
    bool hasChanged = CGameMode_World::SetCurrentRoom(room);
    // Behind a loading screen nobody has heard the room before, whose song would only come to fade.
    if (hasChanged && m_bReady) m_xAmbience.Apply(CLoadingScreen::IsUp() ? 0 : 1);
    return hasChanged;
}

// ---- Into another mode and back

bool CGameMode_HubWorld::Enter(const CSubMode& mode) {
    CVWorldNode* place = mode.m_xReturnPlace.Get();
    CHubPlayer* girl = CGetPlayedGirl();
    // She is moved before the city gives up its packages, so she already stands there when it
    // comes back.
    if (place && girl) girl->PlaceAtNode(*place, true, false);
    m_pxSubMode = CVModeManager::Get().PushMode(mode.m_xMode);
    // Nothing has been released yet, so the city simply runs on, though she has been moved.
    if (!m_pxSubMode) return false;
    if (auto world = RefCast<CGameMode_World>(m_pxSubMode)) {
        if (!mode.m_sWorld.empty()) world->SetWorldName(mode.m_sWorld);
        // Runs after the world name is set, so it may rely on it or change it. Modes that aren't
        // worlds get neither.
        if (mode.m_fnConfigure) mode.m_fnConfigure(*world);
    }
    ReloadSectorPackages(true, mode.m_bFaceOnReturn);
    return true;
}

// Leaving stops the rest of Update, and clearing m_bReady makes the city go through WaitForAll
// again on its return. The phone stays locked until OnLoadingScreenEnded. Facing the girl counts
// only together with the kept camera.
void CGameMode_HubWorld::ReloadSectorPackages(bool keepsCamera, bool facesGirl) {
    m_ePresence = Presence::Leaving;
    m_bReady = false;
    m_bKeepsCamera = keepsCamera;
    m_bFacesGirl = keepsCamera && facesGirl;
    m_xPhoneLock = CLock(CLocked::Phone);
    m_xAmbience.Forget();
    HidePetPoses(true);
    // The class must be named: the virtual RequestSectorPackages of this mode calls this very
    // method, and the two would go round for ever.
    CGameMode_World::RequestSectorPackages();
}

bool CGameMode_HubWorld::IsPoseAnimationSectorLoaded() const {
    // A package name means that the sector was found, so the second lookup can't be null.
    return GetPoseAnimationPackage() && FindSectorOfClass<CECPoseAnimationSector>()->IsLoaded();
}

Name CGameMode_HubWorld::GetPoseAnimationPackage() const {
    const CVSector* poses = FindSectorOfClass<CECPoseAnimationSector>();
    return poses && poses->m_pxPackage ? poses->m_pxPackage->GetId() : Name();
}

void CGameMode_HubWorld::BindSectorPackages() {
    // Set first of all, so that whichever of CheckSubMode and OnServicesGained comes second finds
    // the city Here and doesn't bind again.
    m_ePresence = Presence::Here;
    m_pxSubMode = nullptr;
    HidePetPoses(false);
    CGameMode_World::BindSectorPackages();
}

// The city comes back as soon as the mode above it is gone, for whatever reason.
void CGameMode_HubWorld::CheckSubMode() {
    if (!m_pxSubMode) return;
    const auto& stack = CVModeManager::Get().GetStack();
    bool isThere = std::ranges::find(stack, m_pxSubMode) != stack.end();
    // The mode must have been seen in the stack once before its absence means that it is over.
    // Until then the presence is Leaving, and a mode that isn't in the stack yet isn't taken for
    // one that has gone.
    if (isThere) m_ePresence = Presence::Away;
    if (!isThere && m_ePresence == Presence::Away) BindSectorPackages();
}

void CGameMode_HubWorld::OnServicesGained(uint32_t services) {
    CGameMode_World::OnServicesGained(services);
    if (services & CVServiceInput) {  // who still pushes a stick walks on
        // The pad's channels want a button let go before it counts again; this lifts that for the
        // two sticks only.
        for (CPadKey key : {CPadKey::StickX, CPadKey::StickY, CPadKey::CStickX, CPadKey::CStickY})
            m_pxPad->HearAtOnce(size_t(key));
    }
    // Also serves a reload that was asked for without Enter: m_pxSubMode is then null and
    // CheckSubMode does nothing.
    if (services & CVServiceRender && m_ePresence != Presence::Here) BindSectorPackages();
}

// ---- Girls

std::vector<CVWorldNode*> CGameMode_HubWorld::GetGirls() {
    std::vector<CVWorldNode*> girls;
    GetNodesOfClass(CECHubPlayer::Info).ForEach([&](CVWorldNode& node) {
        // Nodes of this class that aren't a CHubPlayer are left out, which lets callers cast
        // without a check.
        if (dynamic_cast<CHubPlayer*>(&node)) girls.push_back(&node);
    });
    return girls;
}

CHubPlayer* CGameMode_HubWorld::FindGirl(CGirl girl) {
    for (CVWorldNode* node : GetGirls()) {
        auto* candidate = static_cast<CHubPlayer*>(node);
        if (candidate->GetCharacterIndex() == girl) return candidate;
    }
    return nullptr;
}

// Null, or a node that isn't a CHubPlayer, means that nobody is played: the pad is off, tokens and
// pet are hidden and progress notes CGirl::None. The old girl loses control while she is still the
// played one; the new one gains it only when reference, camera and pad are hers.
void CGameMode_HubWorld::SetPlayedCharacter(CVWorldNode* node, bool cameraFollows) {
    auto* girl = dynamic_cast<CHubPlayer*>(node);
    CHubPlayer* before = GetPlayedGirl();
    if (girl == before) return;
    if (before) before->LoseControl();  // which also lowers her photo camera
    m_xPlayed = girl ? girl->GetRef() : ECNodeRef();
    if (CProgress::Find()) CProgress::Get().m_ePlayed = girl ? girl->GetCharacterIndex() : CGirl::None;
    if (CCameraManager* cameras = CCameraManager::Find(*this)) cameras->Follow(m_xPlayed, before, cameraFollows);
    m_pxPad->SetEnabled(girl);
    if (girl) girl->GainControl();
    m_xDisplay.ShowTokens(girl);
    if (!girl && CPetManager::Find()) CPetManager::Get().SetPetMode(CPetMode::Hidden);
    RefreshCounters();
}

// ---- Places

int CGameMode_HubWorld::GetNodeLocation(const CVWorldNode& node) const {
    const CECRoom* room = CFindRoom(node);
    return room ? room->m_iLocation : CNoLocation;
}

bool CGameMode_HubWorld::IsNodeAtCurrentLocation(const CVWorldNode& node) const {
    // The room has to be checked too: a node in no room gives CNoLocation, which would match an
    // ambience that has no location either.
    return CFindRoom(node) && GetNodeLocation(node) == m_xAmbience.GetLocation();
}

bool CGameMode_HubWorld::AllowsSkates(const CVWorldNode& node) const {
    const CECRoom* room = CFindRoom(node);
    // Outside of rooms skates are allowed, while IsOnIce answers false there.
    return !room || !room->m_bNoSkates;
}

bool CGameMode_HubWorld::IsOnIce(const CVWorldNode& node) const {
    const CECRoom* room = CFindRoom(node);
    return room && room->m_bIceRink;
}

CVWorldNode* CGameMode_HubWorld::GetNodeRoomPetSpot(const CVWorldNode& node) const {
    const CECRoom* room = CFindRoom(node);
    return room ? room->m_pxPetPlace.Get() : nullptr;
}

// Takes the first row with that location; null when the table or the row is missing.
const CECLocationDTHeader* CGameMode_HubWorld::FindLocation(int location) {
    const auto* table = dynamic_cast<CVWorldNodeDataTable*>(GetNodesOfClass(CECLocationManager::Info).GetFirst());
    if (!table) return nullptr;
    for (const Ref<CECEntityClass>& row : table->m_apxRows) {
        const auto* place = dynamic_cast<const CECLocationDTHeader*>(row.Get());
        if (place && place->m_iLocation == location) return place;
    }
    return nullptr;
}

// When forced, it finds some place even for a location that has none: the girl may have fallen out of the world.
CVWorldNode* CGameMode_HubWorld::FindPlace(CGirl girl, int location, bool force) {
    const CECLocationDTHeader* places = FindLocation(location);
    CVWorldNode* start = force && m_xStart ? FindNode(m_xStart) : nullptr;
    // Reached only when forced, with neither a row for the location nor a start node. It tries 0,
    // 1, 2 and so on and stops at the first location that has a row.
    for (int other = 0; force && !places && !start && other < CNoLocation; ++other) places = FindLocation(other);
    // A row comes before the start node. Without force the start is null, so a location without a
    // row gives null.
    return places && girl != CGirl::None ? FindNode(places->m_aiPlaces[size_t(girl)]) : start;
}

bool CGameMode_HubWorld::CanTeleportToLocation(CGirl girl, int location) {
    const CHubPlayer* node = FindGirl(girl);
    // CFindRoom keeps a girl in no room from counting as being there when CNoLocation is asked
    // for.
    if (node && CFindRoom(*node) && GetNodeLocation(*node) == location) return false;
    return FindPlace(girl, location, false);
}

bool CGameMode_HubWorld::TeleportCharacter(CGirl girl, int location, bool force, Name name) {
    // Unforced, an unknown location ends it even when a node is named.
    if (!force && !FindLocation(location)) return false;
    CVWorldNode* named = name ? FindNode(name) : nullptr;
    bool isDone = true;
    for (CVWorldNode* node : GetGirls()) {
        auto* candidate = static_cast<CHubPlayer*>(node);
        // CGirl::None means all girls but the played one.
        bool isMeant = girl == CGirl::None ? candidate != GetPlayedGirl() : candidate->GetCharacterIndex() == girl;
        bool isThere = CFindRoom(*node) && GetNodeLocation(*node) == location;
        // A girl who is there already is skipped and counts as done, unless it is forced, which
        // puts her back on her place.
        if (!isMeant || (isThere && !force)) continue;
        CVWorldNode* place = named ? named : FindPlace(candidate->GetCharacterIndex(), location, force);
        if (place) node->PlaceAtNode(*place, true, false);
        // One girl without a place makes the answer false but doesn't stop the others: of three,
        // two may move and the result is still false.
        isDone = isDone && place;
    }
    return isDone;
}

// ---- Menus

bool CGameMode_HubWorld::OpenPauseMenu(int page, int player) {
    auto* menu = CGameMode_PauseMenu::Find();
    // The opening comes last in the condition, so it isn't tried behind a dark screen.
    if (!menu || CIsScreenDark() || !menu->OpenVariableMenu(page, {}, player)) return false;
    RefreshCounters();
    // RefreshCounters has begun a fade of half a second; this puts the counters at full alpha at
    // once.
    m_xDisplay.ShowHud(true, 0);
    return true;
}

void CGameMode_HubWorld::UpdateInput(bool padsChanged) {
    CGameMode_World::UpdateInput(padsChanged);
    auto isPressed = [&](int player, MenuChannel channel) {
        return m_apxMenuPads[size_t(player)]->GetChannel(channel).m_eEvent == qiChannelEvent::Press;
    };
    // While a photo is being taken neither phone nor pause menu opens.
    if (CPhotoCapture::Find() && CPhotoCapture::Get().IsUnderWay()) return;
    const bool raises = isPressed(0, Phone) && !CIsScreenDark() && CPhone::Find();
    // Only the first player's button raises the phone, and the counters go only if it really comes
    // up.
    if (raises && CPhone::Get().Raise()) m_xDisplay.ShowHud(false, 0);
    // There are two menu pads, so the number of players must not be above 2.
    for (int player = 0; player < CPlayers::GetCount(); ++player) {
        // Page 1 during a conversation, page 0 otherwise; the menu is opened for the player who
        // pressed.
        if (isPressed(player, Pause)) OpenPauseMenu(CIsConversationRunning() ? 1 : 0, player);
    }
}

void CGameMode_HubWorld::SetIndicatorTarget(CVWorldNode* target, bool weak) {
    // Only the first indicator of the world is used; a world without one ignores the call.
    auto* arrow = dynamic_cast<CDirectionIndicator*>(GetNodesOfClass(CECDirectionIndicator::Info).GetFirst());
    if (arrow) arrow->SetTarget(target, weak);
}

void CGameMode_HubWorld::NotifyFlocks(const qmVector& place, float radius) {
    GetNodesOfClass(CECFlockingSystem::Info).ForEach([&](CVWorldNode& node) {
        // Each flock is told, wherever it is; place and radius are passed on for Scatter to use.
        if (auto* system = dynamic_cast<CFlockingSystem*>(&node)) system->Scatter(place, radius);
    });
}
