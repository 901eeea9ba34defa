// The card game on the screen: each player's top card lies before her, and the other one's numbers are hidden until
// they are compared.
#pragma once

#include "Game/MiniGames/CardDecks.h"
#include "Game/MiniGames/CardStatsRecords.h"
#include "Game/MiniGames/MiniGameScreen.h"

class CCardStatsMGPointer : public CMiniGameScreen {
public:
    void Resolve() override;

private:
    enum class State { Announcing, Choosing, Revealing, Comparing, RoundOver, GameOver };

    const CECCardStatsMGPointer& GetScreen() const { return *GetEntityClass<CECCardStatsMGPointer>(); }
    void Deal() override;
    void Play() override;
    int GetPlayer() const override {
        if (!m_xDecks) return 0;
        // Who has just lost a round has seen it before the other one goes on.
        const bool isChanging = m_eState >= State::RoundOver && !m_bSameTurn;
        return isChanging ? 1 - m_xDecks->GetPlayer() : m_xDecks->GetPlayer();
    }

    void ReadCards();
    void SetState(State state);
    void Announce();
    void BeginChoice();
    void UpdateChooseStat();
    void MoveStatCursor();
    void UpdateReveal();
    void UpdateCompare();
    void EndRound();
    void GoOn();
    void EndGame();

    enum class Face { Closed, Hidden, Open };  // hidden: all but its numbers are seen
    void ShowCard(int player, Face face) const;
    void ShowCards();                                    // that of whose turn it is, and the back of the other one
    void ShowNumber(int player, uint32_t number) const;  // the chosen one of her card
    void ColourNumber(int player, bool highlight, float alpha) const;
    void ScaleCard(int player, float scale) const;
    void SetSideEffects(bool start, int player) const;
    void ShowPiles() const;
    void PlacePointer(const ECTextureRef& picture);

    const CECCardStatsSettings* m_pxRules = nullptr;
    std::vector<const CECCardStatsMGDTHeader*> m_apxCards;
    size_t m_iNumbers = 1;  // on each card
    std::optional<CCardDecks> m_xDecks;

    State m_eState = State::Announcing;
    float m_fTime = 0;             // seconds in that state
    size_t m_iNumber = 0;          // the chosen one
    std::optional<int> m_xWinner;  // of the round
    bool m_bSameTurn = false;      // after it
};
