/*
 * Runs small editor and shop worlds with circular links or no screen for five frames each and
 * closes them. Apart from the loading, nothing is compared: a test passes if no frame hangs or
 * fails.
 */
#include "Game/App/Classes.h"
#include "Game/Hub/EditorMode.h"
#include "Game/Shops/ShopMode.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

struct EditorWorlds : WorldTest {
    EditorWorlds() { CRegisterGameClasses(); }

    template <class Mode>
    void Play(const std::string& nodes) {
        // Names the nodes in a failure, as one test plays several worlds.
        SCOPED_TRACE(nodes);
        auto mode = Load<Mode>("sectors: [{name: World, nodes: [" + nodes + "]}]", "editor");
        Run(5);
        Close(mode);
    }
};

}  // namespace

TEST_F(EditorWorlds, MayLeadInCirclesOrLackTheirScreen) {
    Play<CGameMode_Editor>(R"(
{keyword: prop, name: Face, entityClass: MakeupFace},
{keyword: textureoverlay, name: Change, entityClass: {MakeupButton: {changesFacePaint: yes}}},
{keyword: textureoverlay, name: Pointer, entityClass: {MakeupPointer: {face: Face, makeupButton: Change, facePaintButton: Change}}})");
    // One leads to Two and Two back to One, so whoever follows the links without a stop never gets
    // to an end.
    Play<CGameMode_Editor>(R"(
{keyword: textureoverlay, name: One, entityClass: {PosterButtonTab: {isFirst: yes, linkedTab: Two}}},
{keyword: textureoverlay, name: Two, entityClass: {PosterButtonTab: {linkedTab: One}}})");
    Play<CGameMode_Shop>("{keyword: refpoint, name: Nothing}");
}
