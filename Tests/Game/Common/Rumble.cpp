/*
 * Checks that a rumble under way stops and resumes with the state of the console and the settings.
 * Console scripts wait for what the pad does, and Follow runs the frames in which they can go on.
 */
#include "Game/Common/Rumble.h"

#include "Console/Script.h"
#include "Game/App/Classes.h"
#include "Game/Common/CommonWorld.h"
#include "Game/Common/OverlaysMode.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

class Rumble : public WorldTest {
protected:
    Rumble() {
        CRegisterGameClasses();
        Push<CGameMode_Overlays>();
        m_pxCommon = Load<CGameMode_CommonWorld>(R"(
sectors:
  - name: World
    nodes:
      - keyword: datatable
        entityClass: Rumble Manager
        rows: [{Rumble Manager DT Header: {name: Fall, pattern: {wave: 0, time: 20000, rise: 0, hold: 100}}}]
)",
                                                 "common");
        CPlayRumble("fall");
        // Each test begins with a pad that already rumbles, so the stillness it waits for later
        // can't be that of a rumble that never began.
        Follow("wait \"Pad 1 rumbles\" 10");
    }

    // Ends the test when a line fails.
    void Follow(const std::string& script) const {
        Console::FollowScript(script);
        Run(60);
    }

    Ref<CGameMode_CommonWorld> m_pxCommon;
};

}  // namespace

TEST_F(Rumble, RestsWhileTheDiscCannotBeRead) {
    Follow("cover open\nwait \"Pad 1 is still\" 3\nframes 30\ncover close\nwait \"Pad 1 rumbles\" 10");
}

TEST_F(Rumble, EndsWhenThePlayerWantsNone) {
    CProgress::Get().SetRumbleSetting(false);
    Follow("wait \"Pad 1 is still\" 10");
}
