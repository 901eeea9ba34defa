/*
 * Fills and shows the two pages that follow the show. The constructor writes texts and pictures
 * into nodes of the world once, then Turn brings up the ranking, and each further Turn swaps it
 * with the player's own page. The destructor hides both. The nodes are held by reference, so their
 * record must outlive the object. A node that isn't the overlay wanted is passed over by the
 * helpers for texts and textures.
 */
#include "Game/Tasks/Posing/PetShowPages.h"

#include <numeric>

#include "Game/Characters/Pets/PetPartManager.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Quessa/Kernel/Random.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Overlays/TextureOverlay.h"

// Indexed by m_iSeason, which must be 0 to 2.
static constexpr Name Headings[] = {"PETCOMPETITION_HEADING_MD", "PETCOMPETITION_HEADING_FL",
                                    "PETCOMPETITION_HEADING_NY"};
// From the best place down: one for each of the five rows, and for the player's place, 0 to 4.
static constexpr Name Places[] = {"PETCOMPETITION_1ST_PLACE", "PETCOMPETITION_2ND_PLACE", "PETCOMPETITION_3RD_PLACE",
                                  "PETCOMPETITION_4TH_PLACE", "PETCOMPETITION_5TH_PLACE"};

static void WriteText(const ECNodeRef& node, std::u16string_view text) {
    if (auto* overlay = node.As<CVWorldNodeStringOverlay>()) overlay->SetText(text);
}

static void ShowTexture(const ECNodeRef& node, CVTextureResource* texture) {
    if (auto* overlay = node.As<CVWorldNodeTextureOverlay>()) overlay->SetTexture(texture);
}

static std::u16string GetPetName(int breed) {
    const auto* parts = CPetPartManager::Find();
    // Without the part manager the name is empty, and the rest of the line is still written.
    return parts ? parts->GetBreedName(breed) : std::u16string();
}

CPetShowPages::CPetShowPages(const CECPetCompetitionManager& nodes, const CPetShowResult& result)
    : m_xNodes(nodes), m_iPlace(result.m_xRanking.m_iPlace) {
    for (const ECNodeRef* heading : {&m_xNodes.m_pxHeading, &m_xNodes.m_pxRankingHeading})
        WriteText(*heading, CFindText(Headings[result.m_iSeason]));
    FillRanking(result);
    FillResults(result);
    // m_bShowsRanking starts as false, so this first call flips it and shows the ranking. It comes
    // after the filling, so that the page is complete when it appears.
    Turn();
}

CPetShowPages::~CPetShowPages() {
    for (const ECNodeRef* page : {&m_xNodes.m_pxRanking, &m_xNodes.m_pxResults}) CShowTree(page->Get(), false);
}

void CPetShowPages::Turn() {
    m_bShowsRanking = !m_bShowsRanking;
    CShowTree(m_xNodes.m_pxRanking.Get(), m_bShowsRanking);
    CShowTree(m_xNodes.m_pxResults.Get(), !m_bShowsRanking);
    // Showing a tree also shows what hangs in it, so these nodes are hidden after that, at each
    // turn: m_pxTurnedAway, and the highlights of all rows but the player's.
    CShowTree(m_xNodes.m_pxTurnedAway.Get(), false);
    for (size_t i = 0; i < std::size(m_xNodes.m_axEntrants); ++i) {
        if (i != m_iPlace) CShowTree(m_xNodes.m_axEntrants[i].m_pxHighlight.Get(), false);
    }
}

// The rivals are of other breeds, each of its own. The champion is the best of them.
void CPetShowPages::FillRanking(const CPetShowResult& result) const {
    std::vector<int> rivals(std::size(m_xNodes.m_apxPetPictures));
    // Breeds 0 to 17, less the player's own, leave 17 for the rivals, more than the five rows
    // need. The shuffle only swaps entries, so no breed comes twice.
    std::iota(rivals.begin(), rivals.end(), 0);
    std::erase(rivals, result.m_iBreed);
    for (size_t i = rivals.size(); i > 1; --i) std::swap(rivals[i - 1], rivals[size_t(qkRandom()) % i]);

    // Row 0 has the best score, so the champion stands there, unless the player does: then the
    // best rival is in row 1.
    const size_t champion = m_iPlace == 0 ? 1 : 0;
    for (size_t i = 0; i < std::size(m_xNodes.m_axEntrants); ++i) {
        const auto& row = m_xNodes.m_axEntrants[i];
        // Rivals are picked by row number, so the one at the player's row is passed over. The
        // champion's breed isn't used either, as that row has a name and picture of its own.
        int breed = i == m_iPlace ? result.m_iBreed : rivals[i];
        bool isChampion = i == champion;
        const std::u16string name = isChampion ? CFindText("PETCOMPETITION_ROYALE") : GetPetName(breed);
        WriteText(row.m_pxText,
                  qkSprintfWide(u"%S. %S - %u %S", CFindText(Places[i]), name,
                                uint32_t(result.m_xRanking.m_aiScores[i]), CFindText("PETCOMPETITION_POINTS")));
        ShowTexture(row.m_pxPicture,
                    isChampion ? m_xNodes.m_pxChampionPicture.Get() : CGetPetPicture(m_xNodes.m_apxPetPictures, breed));
    }
}

void CPetShowPages::FillResults(const CPetShowResult& result) const {
    // The most that can be reached, shown after the slash: 7 tricks and 2 lists read as 7/9 and
    // 2/3.
    constexpr uint32_t Tricks = 9, Lists = 3;
    WriteText(m_xNodes.m_pxBreed, GetPetName(result.m_iBreed));
    ShowTexture(m_xNodes.m_pxPicture, CGetPetPicture(m_xNodes.m_apxPetPictures, result.m_iBreed));
    // Borrowed from the player's row in the ranking, so that both pages show the same rosette.
    if (auto* rosette = m_xNodes.m_axEntrants[m_iPlace].m_pxRosette.As<CVWorldNodeTextureOverlay>())
        ShowTexture(m_xNodes.m_pxRosette, rosette->GetTexture().Get());
    WriteText(m_xNodes.m_pxPlace,
              qkSprintfWide(u"%S %S - %u %S", CFindText("PETCOMPETITION_RANKING"), CFindText(Places[m_iPlace]),
                            uint32_t(result.m_iScore), CFindText("PETCOMPETITION_POINTS")));
    WriteText(m_xNodes.m_pxPoses, qkSprintfWide(u"%S %u/%u", CFindText("PETCOMPETITION_POSES_COMPLETED"),
                                                uint32_t(result.m_iTricks), Tricks));
    WriteText(m_xNodes.m_pxPoseLists, qkSprintfWide(u"%S %u/%u", CFindText("PETCOMPETITION_POSE_LIST_COMPLETED"),
                                                    uint32_t(result.m_iLists), Lists));
    WriteText(m_xNodes.m_pxPrize, qkSprintfWide(u"%S %u %S", CFindText("PETCOMPETITION_PRIZE_MONEY"),
                                                uint32_t(result.m_iPrize), CFindText("PETCOMPETITION_SPARKLEZ")));
}
