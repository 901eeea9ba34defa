// A world with girls, and a hub that is nothing but their pad.
#pragma once

#include <gtest/gtest.h>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Hub.h"
#include "Game/World/Classes.h"
#include "Game/World/GameWorld.h"
#include "Tests/Game/Characters/Figures.h"
#include "Tests/Veltra/World/WorldTest.h"

// Its answers are fixed, apart from the two flags below, which a test may change at any time as
// they are read at each call. It keeps a reference to the world, which therefore has to outlive
// it.
class PadHub : public CHub {
public:
    explicit PadHub(CGameMode_World& world) : m_xWorld(world) {
        // A key's number is the index of its channel. All 18 have one, though just the eight bound
        // below are fed by the pad.
        std::vector<CVControllerChannelDesc> channels(18, {"Key"});
        for (CPadKey key : {CPadKey::L, CPadKey::R}) channels[size_t(key)].m_iFlags = qiAutoRepeat;
        const CVControllerBinding bindings[] = {{int(CPadKey::StickX), qiStickX}, {int(CPadKey::StickY), qiStickY},
                                                {int(CPadKey::A), qiButtonA},     {int(CPadKey::X), qiButtonX},
                                                {int(CPadKey::Y), qiButtonY},     {int(CPadKey::B), qiButtonB},
                                                {int(CPadKey::R), qiButtonR},     {int(CPadKey::L), qiButtonL}};
        m_xPad.Setup(0, channels, bindings);
    }

    CGameMode_World& GetWorld() override { return m_xWorld; }
    bool IsReady() const override { return true; }
    CVWorldNode* GetPlayedGirl() override { return m_xPlayed.Get(); }
    CVWorldNode* FindGirl(CGirl) override { return nullptr; }
    std::vector<CVWorldNode*> GetGirls() override {
        std::vector<CVWorldNode*> girls;
        // A world may lack one of them, and a missing girl is left out rather than listed as null.
        for (const char* name : {"Mirel", "Tavi"}) {
            if (CVWorldNode* girl = m_xWorld.FindNode(name)) girls.push_back(girl);
        }
        return girls;
    }
    void SetPlayedCharacter(CVWorldNode* girl, bool) override {
        // The girl played before lets go first, so that two never have control at once. At the
        // first call there is none, and the step is skipped. The new one has to be a CHubPlayer.
        if (auto* before = m_xPlayed.As<CHubPlayer>()) before->LoseControl();
        m_xPlayed = girl->GetRef();
        m_xPlayed.As<CHubPlayer>()->GainControl();
    }
    CVController& GetPad() override { return m_xPad; }

    int GetNodeLocation(const CVWorldNode&) const override { return CNoLocation; }
    bool IsNodeAtCurrentLocation(const CVWorldNode&) const override { return true; }
    bool AllowsSkates(const CVWorldNode&) const override { return m_bAllowsSkates; }
    bool IsOnIce(const CVWorldNode&) const override { return m_bIce; }
    CVWorldNode* GetNodeRoomPetSpot(const CVWorldNode&) const override { return nullptr; }
    bool TeleportCharacter(CGirl, int, bool, Name) override { return false; }
    // Counted, so that a test can tell that she was put somewhere.
    void MarkPlayerTeleported() override { ++m_iPlaced; }
    void RefreshCounters() override {}
    void SetTaskName(std::u16string_view) override {}
    void ShowTakePhotoPrompt(bool) override {}
    void HideTakePhotoPrompt() override {}
    void SetIndicatorTarget(CVWorldNode*, bool) override {}
    bool OpenPauseMenu(int, int) override { return false; }
    void NotifyFlocks(const qmVector&, float) override {}

    bool m_bAllowsSkates = true, m_bIce = false;
    int m_iPlaced = 0;

private:
    CGameMode_World& m_xWorld;
    CVController m_xPad;
    ECNodeRef m_xPlayed;
};

// Building the fixture registers the classes and packs the figures. The world, the hub and the
// girl exist from Begin on, which a test calls itself so that it can add nodes.
class GirlTest : public WorldTest {
protected:
    static constexpr const char* Wardrobe = R"(      - keyword: datatable
        name: Parts
        entityClass: Character Part Manager
        rows:
          - {Character Part DT Header: {part: 600, slot: 2, forOneGirl: yes, girl: 0, listed: no}}
          - {Character Part DT Header: {part: 512, slot: 1, hasAlternative: yes, alternative: 612}}
          - {Character Part DT Header: {part: 612, slot: 1, listed: no}}
          - {Character Part DT Header: {part: 700, slot: 0, state: 1}}
          - {Character Part DT Header: {part: 230, slot: 7, state: 0, clothingLines: [3], bringsPart: yes, broughtPart: 430}}
          - {Character Part DT Header: {part: 430, slot: 10, listed: no, changesOthers: yes}}
          - {Character Part DT Header: {part: 391, slot: 10}}
          - {Character Part DT Header: {part: 404, slot: 11, hasAlternative: yes, alternative: 405}}
          - {Character Part DT Header: {part: 405, slot: 11, listed: no, bringsPart: yes, broughtPart: 800}}
          - {Character Part DT Header: {part: 800, slot: 8, listed: no}}
          - {Character Part DT Header: {part: 1100, slot: 12, state: 1, price: 150}}
          - {Character Part DT Header: {part: 1102, slot: 12, state: 1, price: 200}}
          - {Character Part DT Header: {part: 9999, slot: 1}}
)";

    // The box is 40 high and its middle lies at -20, so its top is at 0, the height at which the
    // girls are placed.
    static constexpr const char* Floor = R"(      - {keyword: simulation, name: Physics}
      - {keyword: simulation_object, name: Floor, body: {SimBodyBox: {moving: no, size: [4000, 40, 4000], offset: [0, -20, 0]}}}
)";

    // Wants other models too: "pets/pet_moves".
    explicit GirlTest(const std::vector<std::string>& more = {}, int width = 64, int height = 64)
        : WorldTest(width, height) {
        CRegisterWorldClasses({});
        CRegisterCamerasClasses({});
        CRegisterCharactersClasses({});
        Pack("test", ReadFigures(more));
    }

    // With bodies they bump into each other, and fall unless there is a floor.
    void Begin(const std::string& more = "", bool withBodies = false) {
        // The capsule reaches down 40 for half its length and 25 for its radius from 65, so it
        // ends at 0, by her feet. The brace stays open here: name, class and movement follow below
        // and close it.
        const std::string girl = withBodies
                                     ? "{keyword: simulation_object, body: {SimBodyCapsule: {radius: 25, length: 80, "
                                       "offset: [0, 65, 0], mass: 150, noRotation: yes}}, "
                                     : "{keyword: prop, ";
        m_pxWorld = Load<CGameMode_World>(
            R"(
sectors:
  - name: World
    nodes:
      - {keyword: camera, name: Camera, placement: {position: [0, 100, 500], rotation: [0, 1, 0, 0]}}
      - )" + girl +
            R"(name: Mirel, entityClass: {Hub Player: {girl: 0}})" + MovesLikeAGirl + R"(}
      - )" + girl +
            R"(name: Tavi, entityClass: {Hub Player: {girl: 1}})" + MovesLikeAGirl +
            R"(, placement: {position: [500, 0, 0]}}
)" + more);
        ASSERT_TRUE(m_pxWorld->IsRunning());
        // The hub needs the world, and the girl can gain control only when there is a hub and she
        // has been found. The frames after that let her settle before the test looks at her.
        m_pxHub = std::make_unique<PadHub>(*m_pxWorld);
        m_pxGirl = dynamic_cast<CHubPlayer*>(m_pxWorld->FindNode("Mirel"));
        ASSERT_TRUE(m_pxGirl);
        m_pxHub->SetPlayedCharacter(m_pxGirl, false);
        Run(5);
    }

    // Taken from the world transform, so it also holds for a node that hangs on another. The node
    // has to exist.
    qmVector GetPlace(const char* node = "Mirel") const {
        return m_pxWorld->FindNode(node)->m_pxWorldTransform->m_xPosition;
    }

    // The cast to a reference throws for a node that is no CSimulationObject.
    void Put(const char* girl, const qmVector& place) const {
        dynamic_cast<CSimulationObject&>(*m_pxWorld->FindNode(girl)).Teleport(place, {});
    }

    // Declared before the hub, so that the hub, which refers to it, is destroyed first.
    Ref<CGameMode_World> m_pxWorld;
    std::unique_ptr<PadHub> m_pxHub;
    // Belongs to the world and is null before Begin.
    CHubPlayer* m_pxGirl = nullptr;
};
