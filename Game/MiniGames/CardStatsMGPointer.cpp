/*
 * Plays the card game as a chain of states, with the rules left to m_xDecks and this code showing
 * what they say. Resolve reads the cards, Deal starts a game, and Play advances the current state.
 * A round goes from Choosing through Revealing and Comparing to RoundOver, and then to the next
 * choice, to an announcement when the turn has changed, or to GameOver. The decks name cards by
 * index, which is also their index in m_apxCards.
 */
#include "Game/MiniGames/CardStatsMGPointer.h"

#include <algorithm>
#include <cmath>

#include "Game/Common/Sounds.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/DataTable.h"

void CCardStatsMGPointer::Resolve() {
    // Has to come first, since the loop below needs the rules and m_iNumbers.
    ReadCards();
    const CECCardStatsMGPointer& screen = GetScreen();
    for (size_t player = 0; player < 2; ++player) {
        const auto girl = size_t(CPlayers::s_aeGirls[player]);
        ShowPicture(screen.m_apxPlayerPortraits[player], screen.m_apxPortraits[girl]);
        auto* name = screen.m_apxPlayerNames[player].As<CVWorldNodeStringOverlay>();
        if (name) name->SetStringId("CHARACTER_MIREL", uint32_t(girl));
        for (size_t i = 0; i < CCardDecks::Numbers; ++i) {
            Show(screen.m_apxNames[player][i], false);
            Show(screen.m_apxValues[player][i], false);
            if (i < m_iNumbers && m_pxRules) ShowNumbers(screen.m_apxNames[player][i], m_pxRules->m_axNames[i].m_iKey);
        }
    }
    CMiniGameScreen::Resolve();
}

// The cards and what their numbers mean are nodes of their own.
void CCardStatsMGPointer::ReadCards() {
    const CVWorldNode* rules = GetWorld().FindNode("Settings 01");
    const auto* table = dynamic_cast<CVWorldNodeDataTable*>(GetWorld().FindNode("DataTable 01"));
    m_pxRules = rules ? rules->GetEntityClass<CECCardStatsSettings>() : nullptr;
    // A count of 0 becomes 1 and one of 9 becomes 6, so that indices below m_iNumbers fit the
    // arrays of every card.
    if (m_pxRules) m_iNumbers = std::clamp<size_t>(m_pxRules->m_iCount, 1, CCardDecks::Numbers);
    for (size_t i = 0; table && i < table->m_apxRows.size(); ++i) {
        const auto* card = dynamic_cast<const CECCardStatsMGDTHeader*>(table->m_apxRows[i].Get());
        if (card) m_apxCards.push_back(card);
    }
}

void CCardStatsMGPointer::Deal() {
    Show(GetScreen().m_pxHidden, false);
    // With fewer than two cards one deck would start empty, without a top card to show or compare.
    // m_xDecks then stays empty, and Play goes back at once.
    if (!m_pxRules || m_apxCards.size() < 2) {
        qkPrintf("The card game lacks its rules or cards\n");
        return;
    }
    std::vector<CCardDecks::Card> cards;
    // The order of m_apxCards is kept, because ShowCard looks up the picture and values there by
    // the index from the deck.
    for (const auto* card : m_apxCards) cards.push_back(std::to_array(card->m_aiValues));
    std::array<bool, CCardDecks::Numbers> higherWins;
    std::ranges::copy(m_pxRules->m_abHigherWins, higherWins.begin());
    m_xDecks.emplace(std::move(cards), higherWins);
    for (int player = 0; player < 2; ++player) {
        std::string deck;
        for (size_t card : m_xDecks->GetDeck(player)) deck += " " + std::to_string(card);
        qkPrintf("Cards of player %d:%s\n", player + 1, deck.c_str());
    }
    m_iNumber = 0;
    ShowPiles();
    Announce();
}

// ---- Rounds

void CCardStatsMGPointer::SetState(State state) {
    m_eState = state;
    m_fTime = 0;
    m_bMayLeave = state == State::Choosing || state == State::Revealing || state == State::Comparing;
    Show(GetScreen().m_pxChoosePrompt, m_bMayLeave);
}

void CCardStatsMGPointer::Play() {
    if (!m_xDecks) return GoBack();
    m_fTime += g_fFrameTime;
    switch (m_eState) {
        case State::Announcing:
            if (GetPad().IsPressed(CMenuPad::Accept)) BeginChoice();
            return;
        case State::Choosing:
            return UpdateChooseStat();
        case State::Revealing:
            return UpdateReveal();
        case State::Comparing:
            return UpdateCompare();
        case State::RoundOver:
            if (GetPad().IsPressed(CMenuPad::Accept)) GoOn();
            return;
        case State::GameOver:
            // Pad 0 is asked here, whoever has won.
            if (!GetPad(0).IsPressed(CMenuPad::Accept)) return;
            Show(GetScreen().m_pxHidden, false);
            return OpenMenu();
    }
}

void CCardStatsMGPointer::Announce() {
    // The state goes first: while it is RoundOver, GetPlayer still names the one who has just
    // played, and the cards and the message must be for the next.
    SetState(State::Announcing);
    ShowCards();
    ShowMessage(GetPlayer() == 0 ? Name("PAIRSMG_PLAYER1") : Name("PAIRSMG_PLAYER2"));
}

void CCardStatsMGPointer::BeginChoice() {
    HideMessage();
    SetState(State::Choosing);
    ShowCards();
}

void CCardStatsMGPointer::MoveStatCursor() {
    // Moving up from 0 wraps to a huge number, so the one test against m_iNumbers stops the cursor
    // at both ends.
    const size_t next = m_iNumber + size_t(GetPad().GetPushY());
    if (next == m_iNumber || next >= m_iNumbers) return;
    m_iNumber = next;
    CPlaySoundEffect(&GetWorld(), "ge_menu_move.wav");
    PlacePointer(GetScreen().m_pxPointer);
}

void CCardStatsMGPointer::UpdateChooseStat() {
    MoveStatCursor();
    if (!GetPad().IsPressed(CMenuPad::Accept)) return;
    CPlaySoundEffect(&GetWorld(), "ge_menu_ok.wav");
    // The other card is turned over with its numbers still unknown; the reveal then fills in the
    // chosen one.
    ShowCard(1 - GetPlayer(), Face::Hidden);
    for (int player = 0; player < 2; ++player) ColourNumber(player, true, 127);
    SetState(State::Revealing);
}

// The other one's number grows, and slows down.
void CCardStatsMGPointer::UpdateReveal() {
    constexpr float Time = 5;
    const int other = 1 - GetPlayer();
    const uint32_t number = m_xDecks->GetNumber(other, m_iNumber);
    const float progress = std::min(m_fTime / Time, 1.0f);
    // Follows a quarter of a sine: 200 stands at 141 after half the time. The end shows the number
    // itself, since a float can't hold every large one exactly.
    ShowNumber(other, progress == 1 ? number : uint32_t(float(number) * std::sin(progress * qmPi / 2)));
    if (progress < 1) return;
    // Compared while both cards are still on top. They change hands only in EndRound, so the
    // result is kept until then.
    m_xWinner = m_xDecks->CompareStat(m_iNumber);
    SetState(State::Comparing);
    const CECCardStatsMGPointer& screen = GetScreen();
    PlacePointer(!m_xWinner                 ? screen.m_pxPointer
                 : m_xWinner == GetPlayer() ? screen.m_pxWonPointer
                                            : screen.m_pxLostPointer);
}

// The better number flashes, and its card breathes. When they are equal, both do.
void CCardStatsMGPointer::UpdateCompare() {
    // The number is switched between clear and full every 4/30 of a second, while the card's scale
    // swings between 1 and 1.25. The last pass, when the time is over, leaves both at rest with
    // full alpha and scale 1.
    constexpr float Time = 124 / 30.0f, Flash = 4 / 30.0f;
    const bool isOver = m_fTime >= Time;
    for (int player = 0; player < 2; ++player) {
        if (m_xWinner && m_xWinner != player) continue;
        ColourNumber(player, true, isOver || int(m_fTime / Flash) % 2 == 1 ? 127.0f : 0);
        ScaleCard(player, isOver ? 1 : 1.125f + 0.125f * std::sin(m_fPulse));
        SetSideEffects(true, player);
    }
    if (isOver) EndRound();
}

void CCardStatsMGPointer::EndRound() {
    // Kept before the state changes, because in RoundOver GetPlayer depends on m_bSameTurn, which
    // still tells of the round before until it is set below.
    const int player = GetPlayer();
    const CGirl girl = CPlayers::s_aeGirls[size_t(player)];
    // Cards on the table are left from earlier draws. This and the deck sizes must be read before
    // TakeCards moves the cards.
    const bool isMuch = !m_xDecks->GetTable().empty();
    SetState(State::RoundOver);
    if (!m_xWinner) {
        Say(girl, Close);
        ShowMessage("CARDSTATSMG_PLAYERSDRAWN");
    } else if (m_xWinner == player) {
        constexpr size_t Few = 3;
        // The loser's deck still counts the card she is about to lose, so 3 here means that two
        // remain. This line goes before the one for a full table.
        Say(girl, m_xDecks->GetDeck(1 - player).size() == Few ? NearlyWon : isMuch ? TookMany : Right);
        ShowMessage(player == 0 ? Name("CARDSTATSMG_PLAYER1WON") : Name("CARDSTATSMG_PLAYER2WON"));
    } else {
        Say(girl, isMuch ? LostMany : Wrong);
        ShowMessage(player == 0 ? Name("CARDSTATSMG_PLAYER1LOST") : Name("CARDSTATSMG_PLAYER2LOST"));
    }
    m_xDecks->TakeCards(m_xWinner);
    // A draw doesn't pass the turn on, so it counts as the same turn too.
    m_bSameTurn = m_xDecks->GetPlayer() == player;
    ShowPiles();
}

void CCardStatsMGPointer::GoOn() {
    // Both sides are reset, as a draw has highlighted and started the effects of both.
    for (int player = 0; player < 2; ++player) {
        ColourNumber(player, false, 127);
        SetSideEffects(false, player);
    }
    // Must be asked before any card is shown, since ShowCard reads the top of both decks. When the
    // turn stays, the announcement is skipped.
    if (m_xDecks->IsOver()) return EndGame();
    if (m_bSameTurn) return BeginChoice();
    Announce();
}

void CCardStatsMGPointer::EndGame() {
    SetState(State::GameOver);
    const std::optional<int> winner = m_xDecks->GetWinner();
    if (!winner) return ShowMessage("CARDSTATSMG_PLAYERSDRAWN");
    // Only a player who won the last round on her own turn speaks. If that round was a draw or was
    // lost by the one who chose, the message stands alone.
    if (m_xWinner && m_bSameTurn)
        Say(CPlayers::s_aeGirls[size_t(*winner)], m_xDecks->HasLostARound(*winner) ? OneRight : TwoRight);
    ShowMessage(winner == 0 ? Name("PAIRSMG_PLAYER1WINS") : Name("PAIRSMG_PLAYER2WINS"));
}

// ---- What is shown

void CCardStatsMGPointer::ShowCard(int player, Face face) const {
    const CECCardStatsMGPointer& screen = GetScreen();
    const bool isSeen = face != Face::Closed;
    const CECCardStatsMGDTHeader& card = *m_apxCards[m_xDecks->GetDeck(player).front()];
    for (const auto& parts : screen.m_apxCardFrames) Show(parts[player], isSeen);
    Show(screen.m_apxCards[player], true);
    ShowPicture(screen.m_apxCards[player], isSeen ? card.m_pxPicture : m_pxRules->m_pxCardBack);
    for (size_t i = 0; i < m_iNumbers; ++i) {
        const ECNodeRef& value = screen.m_apxValues[player][i];
        Show(screen.m_apxNames[player][i], isSeen);
        Show(value, isSeen);
        if (face == Face::Open)
            ShowNumbers(value, "CARDSTATSMG_STAT", card.m_aiValues[i]);
        else
            ShowNumbers(value, "CARDSTATSMG_UNKNOWNSTAT");
    }
}

void CCardStatsMGPointer::ShowCards() {
    ShowCard(GetPlayer(), Face::Open);
    ShowCard(1 - GetPlayer(), Face::Closed);
    PlacePointer(GetScreen().m_pxPointer);
}

void CCardStatsMGPointer::ShowNumber(int player, uint32_t number) const {
    ShowNumbers(GetScreen().m_apxValues[player][m_iNumber], "CARDSTATSMG_STAT", number);
}

// The alpha comes from the parameter, not from the colour, which lets UpdateCompare blink the text
// without changing its tint.
void CCardStatsMGPointer::ColourNumber(int player, bool highlight, float alpha) const {
    const CECCardStatsMGPointer& screen = GetScreen();
    const qColour colour = highlight ? qColour{125, 55, 0, 127} : qColour{127, 127, 127, 127};
    for (const ECNodeRef* node : {&screen.m_apxNames[player][m_iNumber], &screen.m_apxValues[player][m_iNumber]}) {
        if (auto* text = node->As<CVWorldNodeOverlay>()) text->FadeColour(colour.r, colour.g, colour.b, alpha);
    }
}

void CCardStatsMGPointer::ScaleCard(int player, float scale) const {
    if (auto* card = GetScreen().m_apxCards[player].As<CVWorldNodeOverlay>()) card->FadeScale(scale, scale);
}

void CCardStatsMGPointer::SetSideEffects(bool start, int player) const {
    RunEffects(GetScreen().m_apxWinEffects[player], start);
}

void CCardStatsMGPointer::ShowPiles() const {
    const CECCardStatsMGPointer& screen = GetScreen();
    // The order is that of m_apxCounts: both decks, then the table. At most three backs are shown,
    // so ten cards look like three and two like two, while an empty pile loses its count as well.
    // The top card is still part of its deck here.
    const struct {
        size_t m_iCards;
        const ECNodeRef (&m_axBacks)[3];
    } piles[] = {{m_xDecks->GetDeck(0).size(), screen.m_apxPiles[0]},
                 {m_xDecks->GetDeck(1).size(), screen.m_apxPiles[1]},
                 {m_xDecks->GetTable().size(), screen.m_apxDrawnPile}};
    for (size_t pile = 0; pile < std::size(piles); ++pile) {
        auto [cards, backs] = piles[pile];
        ShowNumbers(screen.m_apxCounts[pile], "CARDSTATSMG_STAT", uint32_t(cards));
        Show(screen.m_apxCounts[pile], cards > 0);
        for (size_t i = 0; i < std::size(backs); ++i) Show(backs[i], i < cards);
    }
}

void CCardStatsMGPointer::PlacePointer(const ECTextureRef& picture) {
    constexpr float Aside = -42, Above = 5;
    // Without a picture the pointer keeps the one it has and is only moved.
    if (picture) SetTexture(Ref<CVTextureResource>(picture.Get()));
    PointAt(GetScreen().m_apxNames[GetPlayer()][m_iNumber]);
    FadePosition(Aside, Above, {}, 0, true);
}
