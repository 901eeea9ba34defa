// The mode of the city: which girl is played, where everybody stands, and the way into other modes and back.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/EventListener.h"
#include "Game/Common/Hub.h"
#include "Game/Common/MiniGameSettings.h"
#include "Game/Hub/Effects/RoomAmbience.h"
#include "Game/Hub/GameVideo.h"
#include "Game/Hub/HeadUpDisplay.h"
#include "Game/Hub/PauseItems.h"
#include "Game/Hub/RoomRecords.h"
#include "Game/Save/StateStore.h"
#include "Game/World/GameWorld.h"

class CMoveGirl;
struct CSubMode;
struct CVPackageSlotGroup;

// Whether something has happened since somebody last asked.
class CMark {
public:
    void Set() { m_bSet = true; }
    bool Take() { return std::exchange(m_bSet, false); }

private:
    bool m_bSet = false;
};

class CGameMode_HubWorld : public CGameMode_World, public CHub {
public:
    CGameMode_HubWorld();
    ~CGameMode_HubWorld() override;

    static CGameMode_HubWorld* Find() { return static_cast<CGameMode_HubWorld*>(CHub::Find()); }

    // The node at which the girl begins. Call this before the mode is pushed. None: the world's own place.
    void SetStart(Name node) { m_xStart = node; }

    // ---- CHub
    CGameMode_World& GetWorld() override { return *this; }
    bool IsReady() const override { return m_bReady; }
    CHubPlayer* GetPlayedGirl() override { return m_xPlayed.As<CHubPlayer>(); }
    CHubPlayer* FindGirl(CGirl girl) override;
    std::vector<CVWorldNode*> GetGirls() override;
    void SetPlayedCharacter(CVWorldNode* girl, bool cameraFollows) override;
    CVController& GetPad() override { return *m_pxPad; }

    int GetNodeLocation(const CVWorldNode& node) const override;
    bool IsNodeAtCurrentLocation(const CVWorldNode& node) const override;
    bool AllowsSkates(const CVWorldNode& node) const override;
    bool IsOnIce(const CVWorldNode& node) const override;
    CVWorldNode* GetNodeRoomPetSpot(const CVWorldNode& node) const override;
    bool TeleportCharacter(CGirl girl, int location, bool force = false, Name node = {}) override;
    void MarkPlayerTeleported() override { m_bTellsPlace = true; }

    void RefreshCounters() override { m_xDisplay.RefreshCounters(); }
    void SetTaskName(std::u16string_view name) override { m_xDisplay.SetTaskName(name); }
    void ShowTakePhotoPrompt(bool canLeave) override { m_xDisplay.ShowTakePhotoPrompt(canLeave); }
    void HideTakePhotoPrompt() override { m_xDisplay.HideTakePhotoPrompt(); }
    void SetIndicatorTarget(CVWorldNode* target, bool weak) override;
    bool OpenPauseMenu(int page, int player) override;
    void NotifyFlocks(const qmVector& place, float radius) override;

    // ---- For other classes of the city

    bool CanTeleportToLocation(CGirl girl, int location);  // false also when she is there already
    bool Enter(const CSubMode& mode);                      // false: there is no such mode
    void OnHubReady();                                     // ends the loading screen

    // Makes room for a mode above the city. Afterwards the camera is the one that she left, and looks at her face or
    // from behind; or it begins anew.
    void ReloadSectorPackages(bool keepsCamera, bool facesGirl);

    // A city may keep the girls' poses in a sector of their own.
    bool IsPoseAnimationSectorLoaded() const;
    Name GetPoseAnimationPackage() const;  // none: {}

    void AddMove(CMoveGirl& move) { m_apxMoves.push_back(&move); }
    void RemoveMove(const CMoveGirl& move) { std::erase(m_apxMoves, &move); }

    CGameVideo m_xVideo;
    CMark m_xEditorUsed, m_xInteractiveModeUsed;
    bool m_bSawPhotoBooth = false, m_bSawPairs = false;  // during the task that sends her there
    bool m_bOthersStay = false;                          // scripts can't move girls who aren't played
    bool m_bWayHomeShut = false;                         // the phone's, by a task or a script: CHoldPlaces

    ECNodeRef m_xReplaced;  // the girl who will be played again after others were: CStandIns

    CPairsSettings m_xPairs;
    CTreatMakerSettings m_xTreatMaker;

    // ---- The mode
    void Update() override;
    void UpdateInput(bool padsChanged) override;
    void OnServicesGained(uint32_t services) override;
    bool SetCurrentRoom(CVWorldNodeRoom* room) override;
    void RequestSectorPackages() override { ReloadSectorPackages(false, false); }
    void BindSectorPackages() override;

protected:
    void ResolveSector(int pass, size_t index) override;
    void OnCloseEnd(int pass) override;

private:
    enum class Presence { Here, Leaving, Away };

    const CECHubWorldSector* GetSettings() const;
    void PlaceFirstGirl();
    void Begin();
    void WriteState(ByteWriter& block);
    void RestoreState(ByteReader* block);

    std::string FindMissing();
    void WaitForAll();
    void OnLoadingScreenEnded();
    void OnSectorTeleport();
    void Tell(std::string_view event, bool fromSubMode) const;
    void CheckSubMode();
    void TintViewfinder();

    const CECLocationDTHeader* FindLocation(int location);
    CVWorldNode* FindPlace(CGirl girl, int location, bool force);

    CVPackageSlotGroup& m_xSectorSlots;  // a city's file may name them for its sectors
    Name m_xStart;
    bool m_bBegun = false, m_bReady = false;
    float m_fWaited = 0;  // seconds
    ECNodeRef m_xPlayed;
    CVController* m_pxPad;
    std::array<CVController*, 2> m_apxMenuPads;
    bool m_bTellsPlace = false;

    Presence m_ePresence = Presence::Here;
    Ref<CVMode> m_pxSubMode;
    bool m_bKeepsCamera = false, m_bFacesGirl = false;
    CLock m_xPhoneLock;
    CVoiceGroup m_xVoices;

    CHeadUpDisplay m_xDisplay{*this};
    CRoomAmbience m_xAmbience{*this};
    std::vector<CMoveGirl*> m_apxMoves;
    CStateStore::Kept m_pxKept;
    std::optional<CEventListener> m_xSectorTeleport;
    std::optional<CPauseItems> m_xPauseItems;
};
