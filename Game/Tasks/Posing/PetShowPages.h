// The two pages after the pets' show: how the player's pet did, and the ranking.
#pragma once

#include "Game/Tasks/Posing/PetShowRecords.h"
#include "Game/Tasks/Posing/PetShowRules.h"

struct CPetShowResult {
    CPetRanking m_xRanking;
    size_t m_iSeason;
    int m_iBreed;
    int m_iScore, m_iTricks, m_iLists, m_iPrize;
};

// The pages are shown as long as this object lives: first the ranking.
class CPetShowPages {
public:
    CPetShowPages(const CECPetCompetitionManager& nodes, const CPetShowResult& result);
    ~CPetShowPages();
    CPetShowPages(const CPetShowPages&) = delete;

    void Turn();

private:
    void FillRanking(const CPetShowResult& result) const;
    void FillResults(const CPetShowResult& result) const;

    const CECPetCompetitionManager& m_xNodes;
    size_t m_iPlace;
    bool m_bShowsRanking = false;
};
