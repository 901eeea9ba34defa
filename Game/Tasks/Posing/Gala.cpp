/*
 * Takes the girls through a gala: three pictures, a time of standing about, a last picture of all
 * together, and a cheer. Play runs each frame and picks the next part from m_eState, but only when
 * no round or exposure is running and nobody moves or speaks. Input arrives through OnPose, which
 * starts the exposure clock or counts a slip, and Expose follows once that clock is over. SetUp
 * has to come first, since Play uses the crowd that it creates.
 */
#include "Game/Tasks/Posing/Gala.h"

#include "Game/Characters/CharacterPartManager.h"
#include "Game/Common/Hub.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Game/Tasks/PhotoManager.h"
#include "Quessa/Kernel/WideText.h"

constexpr size_t Pictures = 3;   // before she stands about
constexpr float HeldFor = 1.3f;  // seconds: then all have come into their pose

// ---- The guests

bool CGala::Start() {
    // Taken before the base class starts, to cover the time until SetUp. End releases it as well,
    // for a game that stops before that.
    m_xResults = CLock(CLocked::TaskName);
    return CPosingMiniGame::Start();
}

bool CGala::End() {
    m_xResults.Release();
    return CPosingMiniGame::End();
}

// The coat stays at the door. She wears what she has bought of the line; of the rest each friend has something else.
static void DressUp(CHubPlayer& girl, size_t number, int line) {
    const auto& table = CCharacterPartManager::Get();
    COutfit outfit = girl.GetOutfit();
    outfit.m_aiParts[CWearJacket] = CNoPart;
    const CHubPlayer& played = *CGetPlayedGirl();
    // A friend may not get the piece that the played girl has on in the same slot. The comparison
    // reads what she wears at that moment, so SetUp has to dress number 0 first.
    for (size_t slot : {CWearTorso, CWearLegs, CWearNecklace}) {
        const std::vector<int> parts = table.ListParts(int(girl.GetGirl()), [&](const CPart& part) {
            const bool isHers =
                number == 0 ? part.m_eState == CItemState::Bought : part.m_iId != played.GetOutfitPart(slot);
            return size_t(part.m_iSlot) == slot && part.m_xLines.Has(line) && isHers;
        });
        const bool wearsOne = std::ranges::find(parts, outfit.m_aiParts[slot]) != parts.end();
        // The number spreads the friends over the list: with two parts, friend 1 takes index 1 and
        // friend 2 index 0. Whoever already wears a listed part keeps it, and an empty list leaves
        // the slot as it is.
        if (!parts.empty() && !wearsOne) outfit.m_aiParts[slot] = parts[number % parts.size()];
    }
    girl.SetOutfit(outfit);
}

void CGala::SetUp() {
    const auto& settings = *GetEntityClass<CECGala>();
    m_xGirls = {};
    for (size_t i = 0; i < std::size(settings.m_apxGirlPlaces) && GetGirl(i); ++i) {
        Place(GetGirl(i), settings.m_apxGirlPlaces[i]);
        DressUp(*GetGirl(i), i, settings.m_iClothingLine);
        m_xGirls.Add(*GetGirl(i));
    }
    m_xResults.Release();  // the game itself holds them back now
    m_xCamera = {GetWorld(), settings.m_pxCamera->GetId()};
    CShowTree(settings.m_pxGuests.Get(), true);
    ShowTexts(true);
    m_xAlbum = CLock(CLocked::Album);
    m_xCrowd.emplace(GetWorld());
    m_xCrowd->Murmur();
    m_iPictures = m_iSlips = 0;
    m_eState = State::Poses;
}

void CGala::TidyUp() {
    m_xExposure.reset();
    m_xStill.reset();
    m_xCrowd.reset();
    m_xAlbum.Release();
    m_xFinale.Release();
    m_xCamera.Release();
    ShowTexts(false);
    CShowTree(GetEntityClass<CECGala>()->m_pxGuests.Get(), false);
    for (size_t i = 0; GetGirl(i); ++i)
        GetGirl(i)->SetOutfit(CCharacterPartManager::Get().GetOutfit(GetGirl(i)->GetGirl()));
}

// ---- Its course

void CGala::Begin() {
    LetVesnaSay(HostBegins);
    GoOn();
}

void CGala::GoOn() {
    Hold(false);
    BeginTurn();
    if (m_eState == State::Poses)
        return ShowTurn(qkSprintfWide(CFindText("GALA_PICTURE"), unsigned(m_iPictures + 1), unsigned(Pictures)));
    ShowTurn(CFindText("GALA_STAND"));
    GetManager().GetDisplay()->ShowName(CFindText("GALA_NOTHING"));  // in place of how to pose
    // Coming back here after a slip makes a new clock with the full time, so what she has stood so
    // far is lost.
    m_xStill.emplace(*GetManager().GetDisplay());
    m_xStill->Start(GetEntityClass<CECGala>()->m_fTime);
}

void CGala::OnPose(int pose, bool) {
    m_xGirls.Copy(pose);
    if (m_eState == State::Poses) {
        Hold(true);
        return m_xExposure.emplace().Begin(HeldFor);
    }
    constexpr size_t Patience = 3;
    // After slips 1 and 2 Play returns to GoOn. The third sets Stood, so standing about is over
    // although its clock never ran out.
    LetVesnaSay(HostYawns, m_iSlips++);
    if (m_iSlips == Patience) m_eState = State::Stood;
}

void CGala::Play() {
    m_xCrowd->Update();
    const bool isAnyoneBusy = m_xGirls.Update();
    if (m_xExposure) m_xExposure->Update();
    const bool isHeld = m_eState == State::Poses && CGetPlayedGirl()->GetPose() >= 0;  // one is enough for a picture
    if (isHeld && IsHasty()) ShowTurn(CFindText("GALA_HOLD"));
    if (m_xExposure && m_xExposure->IsOver()) Expose();
    if (CPosingRound* round = GetManager().GetRound()) {
        // The clock doesn't count while she is in a pose.
        if (m_xStill && CGetPlayedGirl()->GetPose() < 0) m_xStill->Update(GetWorld());
        if (!m_xStill || !m_xStill->IsUp()) return;
        m_eState = State::Stood;
        LetVesnaSay(HostCounts, Pictures);
        return round->Stop();
    }
    m_xStill.reset();
    if (isAnyoneBusy || m_xExposure || CIsSpeaking()) return;
    switch (m_eState) {
        case State::Poses:
        case State::StandsAbout:
            return GoOn();
        case State::Stood:
            return StandTogether();
        case State::Together:
            return Cheer();
        case State::Cheers:
            return Finish();
    }
}

// Only the last picture is kept: it has everybody on it.
void CGala::Expose() {
    m_xExposure.reset();
    m_xCrowd->Cheer();
    ShowTurn();
    // This picture isn't counted, and the state stays Together, from which Play goes on to Cheer
    // once all is quiet.
    if (m_eState == State::Together) return CPhotoManager::Get().Remember(GetEntityClass<CECGala>()->m_iClothesTask);
    CPhotoCapture::Get().Take(false);
    LetVesnaSay(HostCounts, m_iPictures++);
    if (m_iPictures == Pictures) m_eState = State::StandsAbout;
}

void CGala::StandTogether() {
    m_eState = State::Together;
    ShowTurn(CFindText("GALA_TOGETHER"));
    LetVesnaSay(HostThanks);
    PoseTogether(10);
    // No round is running now, so this clock alone brings Play to Expose; the player has nothing
    // to press.
    m_xExposure.emplace().Begin(HeldFor);
}

void CGala::Cheer() {
    m_eState = State::Cheers;
    m_xFinale = {GetWorld(), Finale};
    ShowTurn();
    PoseTogether(5);
    m_xCrowd->Cheer();
}

void CGala::PoseTogether(int pose) {
    for (size_t i = 0; GetGirl(i); ++i) GetGirl(i)->PlayPose(pose);
    CLaunchFireworks(GetSettings()->m_pxFireworks1.Get());
}
