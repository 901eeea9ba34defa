// The game of pairs on the screen: alone against a record, or two by turns.
#pragma once

#include "Game/Common/MiniGameSettings.h"
#include "Game/MiniGames/MiniGameScreen.h"
#include "Game/MiniGames/Pairs.h"
#include "Game/MiniGames/PairsRecords.h"

class CPairsMGPointer : public CMiniGameScreen {
public:
    void Resolve() override;
    void Update() override;

private:
    enum class State { Dealing, Announcing, Playing, Results, Reward };

    const CECPairsMGPointer& GetSettings() const { return *GetEntityClass<CECPairsMGPointer>(); }
    int GetPlayer() const override { return m_xPairs ? m_xPairs->GetPlayer() : 0; }
    CGirl GetGirl() const { return m_axPlayers[size_t(GetPlayer())].m_eGirl; }
    bool IsAlone() const override { return m_xSettings.m_iPlayers == 1; }
    size_t GetCard() const { return m_iRow * Columns + m_iColumn; }  // under the pointer

    void Deal() override;
    void Play() override;
    void OnAsked(bool asks) override {
        if (asks) TellTasks(false);  // also when she stays
        ShowExitHint(!asks);
    }

    void Decorate() const;
    void ShowExitHint(bool show) const { CShowTree(GetWorld().FindNode("Exit String"), show); }
    void UpdateDeal();
    void PlaceCard(size_t card, float progress);
    void EndDeal();
    void BeginTurn();
    void UpdateTurn();
    void MovePointer();
    void HighlightCard(bool highlight, float time);
    void TurnCard(size_t card);
    void Flip();
    void ShowFace(size_t card, bool face);
    void JudgeTry();
    void StopCardEffects();
    void ShowStanding() const;
    void ShowResults();
    void UpdateResults();
    static void TellTasks(bool won);

    static constexpr size_t Columns = 6, Rows = 3;

    CPairsSettings m_xSettings;
    struct Player {
        CGirl m_eGirl = CGirl::Mirel;
        ECNodeRef m_xPortrait, m_xText, m_xPairs;
    };
    std::array<Player, 2> m_axPlayers;  // one player alone reads turns and record in their texts
    std::optional<CPairs> m_xPairs;
    State m_eState = State::Dealing;
    float m_fTime = 0;  // seconds of the deal, or since the last card was turned
    struct Place {
        float m_fX, m_fY;
    };
    std::array<Place, CPairs::Cards> m_axPlaces;
    size_t m_iColumn = 0, m_iRow = 0;
    bool m_bAnnounced = false;
    float m_fEffects = 0;  // seconds until those of a pair end
    int m_iReward = 0;
};
