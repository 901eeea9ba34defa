/*
 * Plays the small games' screens at random to see that they get through worlds and settings that
 * don't fit them. For each pointer class the hub gets its settings first, then the game is loaded
 * over it, pressed at and closed. Besides the check that the game runs there are no expectations:
 * the test passes if it reaches its end.
 */
#include "Game/App/Classes.h"
#include "Game/Hub/EditorMode.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Progress/Players.h"
#include "Quessa/Kernel/Random.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

struct GameScreens : WorldTest {
    GameScreens() { CRegisterGameClasses(); }
};

}  // namespace

// Whatever is pressed, in worlds that lack what a game shows, and with settings that nobody would write.
TEST_F(GameScreens, BearAnything) {
    CPlayers::Two two;
    const char* const nodes[] = {"{keyword: textureoverlay, name: Pointer, entityClass: PairsMGPointer}",
                                 "{keyword: textureoverlay, name: Pointer, entityClass: PetTreatMakerMGPointer}",
                                 "{keyword: textureoverlay, name: Pointer, entityClass: CardStatsMGPointer}",
                                 R"(
{keyword: textureoverlay, name: Pointer, entityClass: CardStatsMGPointer},
{keyword: refpoint, name: Settings 01, entityClass: {Card Stats Settings: {count: 99}}},
{keyword: datatable, name: DataTable 01, rows: [{Card Stats MG DT Header: {values: [1, 2]}}, {Card Stats MG DT Header: {values: [2, 1]}}, Card Stats MG DT Header]})"};
    auto hub = Load<CGameMode_HubWorld>("sectors: [{name: World, nodes: []}]", "hub");
    for (const char* node : nodes) {
        SCOPED_TRACE(node);
        // Written anew for each game and before it is loaded, so that it begins with these values
        // whatever the one before left.
        hub->m_xPairs = {.m_iPlayers = 7, .m_iCardSet = 77, .m_iLogo = -3};
        hub->m_xTreatMaker = {.m_iStyle = -1, .m_iLogo = 99, .m_iIngredients = 1000};
        auto game = Load<CGameMode_Editor>("sectors: [{name: World, nodes: [" + std::string(node) + "]}]", "game");
        ASSERT_TRUE(game->IsRunning());
        for (int i = 0; i < 400; ++i) {
            static constexpr const char* Buttons[] = {"A", "A", "A", "UP", "DOWN", "LEFT", "RIGHT", "L", "R", "B"};
            // About half of the presses come from the second pad. The 10 has to match the number
            // of buttons, of which three are A so that things get chosen often.
            Console::FollowScript("press " + std::string(qkRandom() % 2 ? "2:" : "") + Buttons[qkRandom() % 10]);
            // Every twentieth press is followed by a long wait, in which whatever takes time can
            // run to its end; the others come in quick succession.
            Run(4 + (i % 20 == 0 ? 200 : 0));
        }
        Close(game);
    }
    Close(hub);
}
