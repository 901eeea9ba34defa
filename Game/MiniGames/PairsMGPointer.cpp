/*
 * Plays the game of pairs as a chain of states that Play steps through: the deal, the
 * announcement, the turns, the result and, for one player, the reward. The rules and the score lie
 * in m_xPairs, which Deal makes anew; the rest turns pad presses into its calls and shows what it
 * answers. In a turn m_fTime counts from the last card turned, and UpdateTurn uses it to flip the
 * card, hold the pointer back and call JudgeTry. A miss goes through BeginTurn to the next player;
 * a hit stays in the turn until the last pair leads to ShowResults.
 */
#include "Game/MiniGames/PairsMGPointer.h"

#include <cmath>

#include "Game/Common/Sounds.h"
#include "Game/Common/TaskIds.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/TaskManager.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"

constexpr float LargeScale = 1.1f;  // of the pointer, and of the closed card below it

void CPairsMGPointer::Resolve() {
    constexpr int Sets = 5;
    const auto* hub = CGameMode_HubWorld::Find();
    // A copy of the hub's settings, or a record of 5 where there is no hub; the checks below bring
    // the values into the range of the tables they index.
    m_xSettings = hub ? hub->m_xPairs : CPairsSettings{.m_iRecord = 5, .m_aiRewards = {50, 75, 150}};
    m_xSettings.m_iPlayers = std::clamp(m_xSettings.m_iPlayers, 1, 2);
    // The cast makes a negative set huge, so one comparison rejects both ends. Row 0 holds the
    // backs of the cards, and a set without a back gives way to set 0.
    bool hasSet = size_t(m_xSettings.m_iCardSet) < Sets && GetSettings().m_apxPictures[0][m_xSettings.m_iCardSet];
    if (!hasSet) m_xSettings.m_iCardSet = 0;
    m_xSettings.m_iLogo = std::clamp(m_xSettings.m_iLogo, 0, Sets - 1);
    const CECPairsMGPointer& settings = GetSettings();
    m_axPlayers[0] = {CPlayers::s_aeGirls[0], settings.m_apxPlayerPortraits[0], settings.m_pxInfo1,
                      settings.m_pxPairs1};
    m_axPlayers[1] = {CPlayers::s_aeGirls[1], settings.m_apxPlayerPortraits[1], settings.m_pxInfo2,
                      settings.m_pxPairs2};
    const CGirl played = CProgress::Find() ? CProgress::Get().m_ePlayed : CGirl::None;
    if (IsAlone() && played != CGirl::None) m_axPlayers[0].m_eGirl = played;
    // These are the goals of the flights in each deal, so they must be read before the first deal
    // moves the cards.
    for (size_t card = 0; card < CPairs::Cards; ++card) {
        const auto* overlay = settings.m_apxCards[card].As<CVWorldNodeOverlay>();
        if (overlay)
            m_axPlaces[card] = {overlay->m_axChannels[CVOverlayX].Get(), overlay->m_axChannels[CVOverlayY].Get()};
    }
    Decorate();
    PointAt(settings.m_apxCards[GetCard()]);
    FadeScale(LargeScale, LargeScale);
    // Comes last because it starts the first deal, which needs the settings, the players and the
    // places set above.
    CMiniGameScreen::Resolve();
}

// What the settings have no picture for keeps its own.
void CPairsMGPointer::Decorate() const {
    static constexpr std::pair<const char*, size_t> Nodes[] = {{"Background Panel 1", 0},
                                                               {"Background Panel 2", 1},
                                                               {"Background Panel 3", 2},
                                                               {"Background Panel 4", 3},
                                                               {"Background Panel 5", 4},
                                                               {"Background Panel 6", 5},
                                                               {"Logo", 6},
                                                               {"Player 1 Panel", 7},
                                                               {"Player 2 Panel", 7},
                                                               {"Player 1 Ribbon", 8},
                                                               {"Player 2 Ribbon", 8}};
    constexpr size_t Logo = 6;
    for (auto [name, row] : Nodes) {
        if (row == Logo && !IsAlone()) continue;
        // The logo has a choice of its own, while the other rows follow the card set.
        int column = row == Logo ? m_xSettings.m_iLogo : m_xSettings.m_iCardSet;
        SetNamedTexture(name, GetSettings().m_apxBoard[row][column]);
    }
}

void CPairsMGPointer::TellTasks(bool won) {
    if (CTaskManager* tasks = CTaskManager::Find()) tasks->NotifyMiniGameResult(CMiniGame::Pairs, won);
}

void CPairsMGPointer::Update() {
    if (auto* hub = CGameMode_HubWorld::Find())
        hub->m_bSawPairs = CTasks::Find() && CTasks::Get().IsTaskActive(CTaskPairs);
    CMiniGameScreen::Update();
    // Counted here and not in Play, so the effects also end while the question whether to leave is
    // open.
    if (m_fEffects > 0 && (m_fEffects -= g_fFrameTime) <= 0) StopCardEffects();
}

void CPairsMGPointer::StopCardEffects() {
    RunEffects(GetSettings().m_apxPairEffects, false);
    m_fEffects = 0;
}

void CPairsMGPointer::Play() {
    switch (m_eState) {
        case State::Dealing:
            return UpdateDeal();
        case State::Announcing:
            if (GetPad().IsPressed(CMenuPad::Accept)) BeginTurn();
            return;
        case State::Playing:
            return UpdateTurn();
        case State::Results:
            return UpdateResults();
        case State::Reward:
            if (GetPad(0).IsPressed(CMenuPad::Accept)) GoBack();
            return;
    }
}

// ---- The deal: card after card flies to its place

void CPairsMGPointer::Deal() {
    const CECPairsMGPointer& settings = GetSettings();
    // Made first, because GetPlayer, ShowFace and HighlightCard ask it for the state of this game.
    m_xPairs.emplace(m_xSettings.m_iPlayers);
    std::string board;
    for (size_t card = 0; card < CPairs::Cards; ++card) board += " " + std::to_string(m_xPairs->GetPicture(card));
    qkPrintf("Pairs:%s, player %d begins\n", board.c_str(), m_xPairs->GetPlayer() + 1);

    HighlightCard(true, 0);
    Show(settings.m_apxOwners, false);
    Show(settings.m_apxCards, false);
    for (size_t card = 0; card < CPairs::Cards; ++card) ShowFace(card, false);
    SetVisible(false);
    for (const Player& player : m_axPlayers) {
        ShowPicture(player.m_xPortrait, settings.m_apxPortraits[size_t(player.m_eGirl)]);
        Show(player.m_xPortrait, false);
        Show(player.m_xPairs, !IsAlone());
        auto* name = player.m_xText.As<CVWorldNodeStringOverlay>();
        if (name && !IsAlone()) name->SetStringId("CHARACTER_MIREL", uint32_t(player.m_eGirl));
    }
    StopCardEffects();
    RunEffects(settings.m_apxWinEffects, false);
    ShowStanding();
    m_eState = State::Dealing;
    m_fTime = 0;
    m_bAnnounced = false;
    m_bMayLeave = true;
}

void CPairsMGPointer::UpdateDeal() {
    constexpr float Interval = 1 / 3.0f, FlightTime = 0.5f;
    if (GetPad(0).IsPressed(CMenuPad::Accept) || (!IsAlone() && GetPad(1).IsPressed(CMenuPad::Accept)))
        return EndDeal();
    m_fTime += g_fFrameTime;
    for (size_t card = 0; card < CPairs::Cards; ++card) {
        // Negative until the card's turn comes: card 3 starts at 1 s and lands at 1.5 s.
        float flown = m_fTime - float(card) * Interval;
        if (flown > 0) PlaceCard(card, std::min(flown / FlightTime, 1.0f));
    }
    if (m_fTime > float(CPairs::Cards - 1) * Interval + FlightTime) EndDeal();
}

// All but the first turn over on their way.
void CPairsMGPointer::PlaceCard(size_t card, float progress) {
    constexpr Place Pile{-169, 110};
    auto* overlay = GetSettings().m_apxCards[card].As<CVWorldNodeOverlay>();
    if (!overlay) return;
    const Place& place = m_axPlaces[card];
    overlay->FadePosition(std::lerp(Pile.m_fX, place.m_fX, progress), std::lerp(Pile.m_fY, place.m_fY, progress));
    // Turns from 180 to 360 degrees, 270 halfway; once landed it is set to 0, which looks the same
    // as 360.
    overlay->FadeRotation(card == 0 || progress == 1 ? 0 : 180 + 180 * progress);
    CShowTree(overlay, true);
}

void CPairsMGPointer::EndDeal() {
    // Puts down and shows every card, also those still in flight or not yet begun when the deal
    // was cut short.
    for (size_t card = 0; card < CPairs::Cards; ++card) PlaceCard(card, 1);
    BeginTurn();
}

// ---- Turns

void CPairsMGPointer::BeginTurn() {
    const CECPairsMGPointer& settings = GetSettings();
    const ECTextureRef& pointer = settings.m_apxPointers[size_t(GetGirl())];
    if (pointer) SetTexture(Ref<CVTextureResource>(pointer.Get()));
    SetVisible(true);
    for (int player = 0; player < 2; ++player) {
        Show(m_axPlayers[size_t(player)].m_xPortrait, !IsAlone() && player == GetPlayer());
    }
    // Runs twice at the start of a game: the first call finds false and announces, the second,
    // after Accept, finds true and lets the player begin. Later turns find true at once, so only
    // the first player is announced.
    const bool isAnnounced = std::exchange(m_bAnnounced, true);
    m_bMayLeave = isAnnounced;
    ShowExitHint(isAnnounced);
    m_eState = isAnnounced ? State::Playing : State::Announcing;
    static constexpr Name GetReady[CGirlCount] = {"PAIRSMG_MIRELGETREADY", "PAIRSMG_TAVIGETREADY",
                                                  "PAIRSMG_QUILAGETREADY", "PAIRSMG_ELOWAGETREADY"};
    if (isAnnounced)
        HideMessage();
    else
        ShowMessage(GetReady[size_t(GetGirl())]);
}

constexpr float FlipTime = 0.3f, LookTime = 2;  // seconds

// While a card turns over, and while two lie open, the pointer waits.
void CPairsMGPointer::UpdateTurn() {
    m_fTime += g_fFrameTime;
    const size_t turned = m_xPairs->GetTurned().size();
    // Called before the waits below, so that the frame that ends the wait also brings the card
    // down exactly to its place.
    if (turned > 0) Flip();
    // The time starts again with the second card, so the two are judged 2 s after it was turned,
    // its flip included.
    if (turned == 2 && m_fTime >= LookTime) return JudgeTry();
    if (turned == 2 || (turned == 1 && m_fTime < FlipTime)) return;
    MovePointer();
    if (GetPad().IsPressed(CMenuPad::Accept)) TurnCard(GetCard());
}

void CPairsMGPointer::MovePointer() {
    // A push of -1 from column 0 wraps to a huge size_t, which the checks below turn down like a
    // column past the last one, so the pointer stops at the edge.
    size_t column = m_iColumn + size_t(GetPad().GetPushX()), row = m_iRow + size_t(GetPad().GetPushY());
    if (column >= Columns) column = m_iColumn;
    if (row >= Rows) row = m_iRow;
    if (column == m_iColumn && row == m_iRow) return;
    constexpr float Time = 0.25f;
    HighlightCard(false, Time);
    m_iColumn = column;
    m_iRow = row;
    HighlightCard(true, Time);
    PointAt(GetSettings().m_apxCards[GetCard()]);
    CPlaySoundEffect(&GetWorld(), "ge_menu_move.wav");
}

void CPairsMGPointer::HighlightCard(bool highlight, float time) {
    auto* card = GetSettings().m_apxCards[GetCard()].As<CVWorldNodeOverlay>();
    const float scale = highlight && !m_xPairs->IsOpen(GetCard()) ? LargeScale : 1;
    if (card) card->FadeScale(scale, scale, {}, time);
}

void CPairsMGPointer::TurnCard(size_t card) {
    bool isClosed = m_xPairs->Turn(card);
    CPlaySoundEffect(&GetWorld(), isClosed ? Name("ge_menu_ok.wav") : Name("ge_menu_noselect.wav"));
    // An open card leaves the time alone: starting it anew would make the card turned before jump
    // a second time.
    if (isClosed) m_fTime = 0;
}

// It jumps, and shows its face on the way.
void CPairsMGPointer::Flip() {
    constexpr float Height = 16;
    // The first card is down before a second can be turned, so just the last one needs moving.
    size_t card = m_xPairs->GetTurned().back();
    float progress = std::min(m_fTime / FlipTime, 1.0f);
    auto* overlay = GetSettings().m_apxCards[card].As<CVWorldNodeOverlay>();
    // Up and down in straight lines: 0 at the start, 8 at a quarter, 16 halfway and 0 again at the
    // end.
    if (overlay) overlay->FadeY(m_axPlaces[card].m_fY + Height * (1 - std::abs(2 * progress - 1)));
    constexpr float FaceTime = 4 / 30.0f;
    if (m_fTime >= FaceTime) ShowFace(card, true);
}

void CPairsMGPointer::ShowFace(size_t card, bool face) {
    // Row 0 holds the back, so picture 4 is found in row 5.
    size_t picture = face ? size_t(m_xPairs->GetPicture(card)) + 1 : 0;
    ShowPicture(GetSettings().m_apxCards[card], GetSettings().m_apxPictures[picture][m_xSettings.m_iCardSet]);
}

void CPairsMGPointer::JudgeTry() {
    const CECPairsMGPointer& settings = GetSettings();
    // Copied first, since Judge empties the list in m_xPairs.
    const std::vector<size_t> turned = m_xPairs->GetTurned();
    CGirl girl = GetGirl();
    if (!m_xPairs->Judge()) {
        for (size_t card : turned) ShowFace(card, false);
        BeginTurn();
        ShowStanding();
        constexpr int Many = 7;
        return Say(GetGirl(), m_xPairs->GetAllPairs() == Many ? Close : Wrong);
    }
    constexpr float EffectTime = 3;
    // A second pair within the 3 s sets them back to 3, and the effects of both then end together.
    m_fEffects = EffectTime;
    for (size_t card : turned) {
        ShowPicture(settings.m_apxOwners[card], settings.m_apxPortraits[size_t(girl)]);
        Show(settings.m_apxOwners[card], true);
        RunEffects({&settings.m_apxPairEffects[card], 1}, true);
    }
    ShowStanding();
    // The turn goes on: Judge has emptied the turned cards, so the next UpdateTurn lets the same
    // player move at once.
    if (!m_xPairs->IsOver()) return Say(girl, Right);
    // A player alone gets all pairs and so hears FoundAll; of two, FoundAll means that the other
    // found none.
    Say(girl, m_xPairs->GetPairs(GetPlayer()) == int(CPairs::Cards / 2) ? FoundAll : FoundLast);
    RunEffects(settings.m_apxWinEffects, true);
    ShowResults();
}

void CPairsMGPointer::ShowStanding() const {
    if (IsAlone()) {
        ShowNumbers(m_axPlayers[0].m_xText, "PETTREATMAKERMG_TURNS", m_xPairs->GetMisses());
        ShowNumbers(m_axPlayers[1].m_xText, "PETTREATMAKERMG_HIGHSCORE", m_xSettings.m_iRecord);
        return;
    }
    for (int player = 0; player < 2; ++player) {
        auto* text = m_axPlayers[size_t(player)].m_xPairs.As<CVWorldNodeStringOverlay>();
        if (text) text->SetInteger(m_xPairs->GetPairs(player));
    }
}

// ---- The end

void CPairsMGPointer::ShowResults() {
    m_eState = State::Results;
    m_bMayLeave = false;
    static constexpr Name Wins[CGirlCount] = {"PAIRSMG_MIRELWINS", "PAIRSMG_TAVIWINS", "PAIRSMG_QUILAWINS",
                                              "PAIRSMG_ELOWAWINS"};
    static constexpr Name Records[] = {"PAIRSMG_SINGLEPLAYER_RECORDNOTBEATEN", "PAIRSMG_SINGLEPLAYER_RECORDEQUALLED",
                                       "PAIRSMG_SINGLEPLAYER_RECORDBEATEN"};
    if (!IsAlone()) return ShowMessage(Wins[size_t(m_axPlayers[size_t(m_xPairs->GetWinner())].m_eGirl)]);
    const int misses = m_xPairs->GetMisses();
    // The rating is an index into both Records and the rewards: 0 for a record missed, 1 for one
    // equalled, 2 for one beaten.
    const size_t rating = CRateGame(misses, m_xSettings.m_iRecord);
    m_iReward = m_xSettings.m_aiRewards[rating];
    ShowMessage(Records[rating]);
    TellTasks(rating == 2);
}

void CPairsMGPointer::UpdateResults() {
    if (!GetPad(m_xPairs->GetWinner()).IsPressed(CMenuPad::Accept)) return;
    StopCardEffects();
    RunEffects(GetSettings().m_apxWinEffects, false);
    if (!IsAlone()) return OpenMenu();
    // Paid on the way into Reward, a state that does not come back here, so a game pays once.
    if (CProgress::Find()) CProgress::Get().AddMoney(m_iReward);
    ShowMessage("PAIRSMG_WINNINGTURNS", m_xPairs->GetMisses(), m_iReward);
    m_eState = State::Reward;
}
