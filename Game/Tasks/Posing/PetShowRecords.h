// The pets' show, the task that leads there, and the certificate of what a pet has won.
#pragma once

#include "Game/Tasks/Posing/PosingDisplayRecords.h"
#include "Game/Tasks/TaskRecords.h"
#include "Veltra/Records/ResourceRef.h"

// Adds no settings of its own to those that tasks share.
struct CECPetCompetitionTask : CECEntityClass {
    static constexpr ECInfo Info{83, "Pet Competition Task", "CPetCompetitionTask", 0xcf82c3f3};

    CTaskSettings m_xTask;

    void Fields(CVFieldList& list) override { LIST(m_xTask); }
};

// The settings of the show and the nodes of its two pages, which CPetShowPages fills. Numbers and
// names given here are what a new record starts with.
struct CECPetCompetitionManager : CECEntityClass {
    static constexpr ECInfo Info{123, "Pet Competition Manager", "CPetCompetitionManager", 0x84e6d966};

    struct Entrant {  // a line of the ranking
        // CPetShowPages writes the text and the picture, hides the highlight in the rivals' rows,
        // and copies the texture of the player's rosette to the other page.
        ECNodeRef m_pxPicture, m_pxHighlight, m_pxText, m_pxRosette;

        void Fields(CVFieldList& list) { LIST(m_pxPicture, m_pxHighlight, m_pxText, m_pxRosette); }
    };

    uint32_t m_iRowPoints = 20;
    // The largest comes first. There are three prizes for five places, so a place of 3 or 4 must
    // not be used as an index here.
    uint32_t m_aiPrizes[3] = {1500, 1000, 500};
    ECNodeRef m_pxEndPlace;

    // Spoken lines. The second line of the results depends on the place.
    int32_t m_iIntroLine = 1365, m_iOpeningLine = 1366, m_iClosingLine = 1367;
    int32_t m_iLostLine = 1368, m_iFourthLine = 1369, m_iThirdLine = 1370, m_iSecondLine = 1371;
    int32_t m_iWonLine = 1372, m_iFirstLine = 1373;
    int32_t m_iLeaveLine = 1374, m_iFarewellLine = 1375;

    // The player's page.
    ECNodeRef m_pxResults, m_pxHeading, m_pxPicture, m_pxBreed, m_pxRosette;
    // m_pxTurnedAway is hidden at each turn of the pages, whichever of them is shown.
    ECNodeRef m_pxPlace, m_pxPoses, m_pxPoseLists, m_pxTurnedAway, m_pxPrize;

    // m_pxRanking is the root of its page, as m_pxResults is of the player's: they are shown and
    // hidden with their whole trees.
    ECNodeRef m_pxRanking, m_pxRankingHeading;
    // In the order of places, with the winner at 0. The size has to agree with the five scores in
    // CPetRanking and the five texts for places.
    Entrant m_axEntrants[5];

    // Indexed by breed, which counts from 0: breed 0 has the picture for body 2, breed 17 the one
    // for body 19. The ranking also takes the number of breeds from the size of this array.
    ECTextureRef m_apxPetPictures[18] = {{0xf3029fb1_name}, {0xfe41b968_name}, {0xfa80a4df_name}, {0xe4c7f4da_name},
                                         {0xe006e96d_name}, {0xed45cfb4_name}, {0xe984d203_name}, {0xd1cb6fbe_name},
                                         {0xd50a7209_name}, {0x1a81b627_name}, {0x17c290fe_name}, {0x13038d49_name},
                                         {0x0d44dd4c_name}, {0x0985c0fb_name}, {0x04c6e622_name}, {0x0007fb95_name},
                                         {0x38484628_name}, {0x3c895b9f_name}};  // for the bodies 2 to 19
    // Shown in the row of the best rival, in place of a breed's picture.
    ECTextureRef m_pxChampionPicture{0xbd58c392_name};
    CPosingDisplaySettings m_xDisplay;
    ECNodeRef m_apxUnused[3];

    // Names the members in the order of their declaration, in five groups with a heading before
    // each. A new member has to be added here as well to be listed.
    void Fields(CVFieldList& list) override {
        list.Heading();
        LIST(m_iRowPoints, m_aiPrizes, m_pxEndPlace);
        list.Heading();
        LIST(m_iIntroLine, m_iOpeningLine, m_iClosingLine, m_iLostLine, m_iFourthLine, m_iThirdLine, m_iSecondLine,
             m_iWonLine, m_iFirstLine, m_iLeaveLine, m_iFarewellLine);
        list.Heading();
        LIST(m_pxResults, m_pxHeading, m_pxPicture, m_pxBreed, m_pxRosette, m_pxPlace, m_pxPoses, m_pxPoseLists,
             m_pxTurnedAway, m_pxPrize);
        list.Heading();
        LIST(m_pxRanking, m_pxRankingHeading, m_axEntrants);
        list.Heading();
        LIST(m_apxPetPictures, m_pxChampionPicture, m_xDisplay, m_apxUnused);
    }
};

// Null: there is none of that breed, or it isn't loaded.
inline CVTextureResource* CGetPetPicture(const ECTextureRef (&pictures)[18], int breed) {
    // Breeds 0 to 17 have an entry; -1 or 18 gives null before the array is touched. The parameter
    // takes arrays of exactly 18, so a table of another size won't compile.
    return breed >= 0 && breed < int(std::size(pictures)) ? pictures[breed].Get() : nullptr;
}

// Has a table of its own, with the same names in the same order as the manager's. A breed finds
// the same picture in both only as long as the two are changed together.
struct CECPetCertificateOverlay : CECEntityClass {
    static constexpr ECInfo Info{205, "PetCertificateOverlay", "CPetCertificateOverlay", 0x9ee9fa6e};

    ECTextureRef m_apxPetPictures[18] = {{0xf3029fb1_name}, {0xfe41b968_name}, {0xfa80a4df_name}, {0xe4c7f4da_name},
                                         {0xe006e96d_name}, {0xed45cfb4_name}, {0xe984d203_name}, {0xd1cb6fbe_name},
                                         {0xd50a7209_name}, {0x1a81b627_name}, {0x17c290fe_name}, {0x13038d49_name},
                                         {0x0d44dd4c_name}, {0x0985c0fb_name}, {0x04c6e622_name}, {0x0007fb95_name},
                                         {0x38484628_name}, {0x3c895b9f_name}};  // for the bodies 2 to 19

    void Fields(CVFieldList& list) override { LIST(m_apxPetPictures); }
};
