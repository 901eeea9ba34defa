/*
 * Puts the girls on their marks for a choice among them, and undoes it at the end. The constructor
 * saves each girl's transform before it places her, and the destructor restores it, so the
 * lifetime of the object spans the whole scene. In between, Step sends a girl walking, Update
 * notices when she has arrived, and Dress and Enter make a girl the played one before they open
 * anything.
 */
#include "Game/Hub/LineUp.h"

#include <algorithm>

#include "Game/Hub/HubWorld.h"
#include "Game/Hub/Places/WardrobeList.h"
#include "Veltra/View/Camera.h"

CLineUp::CLineUp(Places places, Places steps, Name camera)
    : m_axPlaces(std::move(places)), m_axSteps(std::move(steps)), m_xCamera(CHub::Get().GetWorld(), camera) {
    CGameMode_HubWorld& hub = *CGameMode_HubWorld::Find();
    for (CLocked what : {CLocked::Phone, CLocked::People, CLocked::Counters, CLocked::TaskName}) {
        m_axLocks.emplace_back(what);
    }
    for (int girl = 0; girl < CGirlCount; ++girl) {
        CHubPlayer* node = FindGirl(CGirl(girl));
        if (!node) continue;
        node->SaveTransform();  // she does nothing by herself until she is put back
        if (CVWorldNode* place = m_axPlaces[size_t(girl)].Get()) node->PlaceAtNode(*place, true, false);
    }
    // The order of these names decides whose halo is whose: Mark uses the player's number as the
    // index, so it must be 0 or 1.
    constexpr Name Halos[] = {"Backstage Halo", "CopyOfBackstage Halo"};
    for (size_t i = 0; i < std::size(Halos); ++i) {
        if (CVWorldNode* halo = hub.FindNode(Halos[i])) m_axHalos[i] = CHalo(halo->GetRef());
    }
}

// The hub may already be gone. FindGirl then gives null, and no girl is touched. The locks and the
// held camera are members, so they go only after this body.
CLineUp::~CLineUp() {
    for (CHalo& halo : m_axHalos) halo.Show(nullptr);
    for (int girl = 0; girl < CGirlCount; ++girl) {
        CHubPlayer* node = FindGirl(CGirl(girl));
        if (node) node->RestoreTransform();
    }
}

CHubPlayer* CLineUp::FindGirl(CGirl girl) {
    CGameMode_HubWorld* hub = CHub::Find() ? CGameMode_HubWorld::Find() : nullptr;
    return hub && girl != CGirl::None ? hub->FindGirl(girl) : nullptr;
}

void CLineUp::Update() {
    for (CHalo& halo : m_axHalos) halo.Update();
    const CVCamera* camera = CVCamera::GetCurrent();
    for (int girl = 0; girl < CGirlCount; ++girl) {
        CHubPlayer* node = FindGirl(CGirl(girl));
        bool isWalking = node && node->IsOnHerWay();
        // The exchange stores the new value and yields the old one, so this is true in one frame
        // only, when she walked before and no longer does. She turns to the camera once for each
        // walk.
        bool hasArrived = std::exchange(m_abWalking[size_t(girl)], isWalking) && !isWalking;
        if (!hasArrived || !node || !camera) continue;
        node->TurnToward(camera->GetView().m_xPosition - node->m_pxWorldTransform->m_xPosition);
    }
}

void CLineUp::Step(CGirl girl, bool forward) {
    CHubPlayer* node = FindGirl(girl);
    CVWorldNode* place = node ? (forward ? m_axSteps : m_axPlaces)[size_t(girl)].Get() : nullptr;
    if (!place) return;
    node->WalkTo(*place);
    // Set here so that IsWalking is true at once, and the next Update has something to compare
    // with.
    m_abWalking[size_t(girl)] = true;
}

void CLineUp::Keep(std::span<const CGirl> girls) {
    for (int girl = 0; girl < CGirlCount; ++girl) {
        CHubPlayer* node = FindGirl(CGirl(girl));
        const auto kept = std::ranges::find(girls, CGirl(girl));
        if (!node) continue;
        // Her rank in the list chooses the place, not her own number: for girls 2 and 0, girl 2
        // gets place 0 and girl 0 gets place 1.
        if (kept == girls.end()) {
            node->RestoreTransform();
        } else if (CVWorldNode* place = m_axPlaces[size_t(kept - girls.begin())].Get()) {
            node->PlaceAtNode(*place, true, false);
        }
    }
}

bool CLineUp::IsAnyoneWalking() const {
    return std::ranges::count(m_abWalking, true) > 0;
}

void CLineUp::Mark(int player, CGirl girl) {
    m_axHalos[size_t(player)].Show(FindGirl(girl));
}

void CLineUp::Play(CGirl girl) {
    CHub::Get().SetPlayedCharacter(FindGirl(girl), false);
}

bool CLineUp::Dress(CGirl girl, ECBitSet clothingLines) {
    Play(girl);
    return COpenWardrobeList(clothingLines, {CWearHair, CWearHead, CWearSkates},
                             {.m_xMode = "CGameMode_Shop", .m_sWorld = "dressing_room"});
}

// The loading picture shows who is played.
bool CLineUp::Enter(CGirl girl, const CSubMode& mode) {
    Play(girl);
    return CEnterSubMode(mode);
}
