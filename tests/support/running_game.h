// Runs the game with the test disc in this process, without a picture.
#pragma once
#include "core/dev_switches.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/settings.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/main_loop.h"
#include "psx/disc/disc.h"
#include "psx/spu/audio.h"
#include "psx/vblank.h"
#include "tests/support/test_disc.h"

#include <cstdlib>
#include <cstring>
#include <gtest/gtest.h>

// Each test starts the game anew and finds it in the main menu. From there, `go` changes the
// level, and each wait runs passes of the main loop on the test's own thread.
class RunningGame : public ::testing::Test {
protected:
    static constexpr int MostPasses = 2000;

    void SetUp() override {
        setenv("SDL_AUDIO_DRIVER", "dummy", 1);
        Dev_Switches().fast = 1;
        g_settings.skipIntro = true;
        start(TestDisc_Image());
    }
    static void start(const std::filesystem::path& disc) {
        // The statics keep their values between tests of one process, so they are cleared before
        // the game starts again.
        std::memset(static_cast<void*>(&Globals()), 0, sizeof(GameStatics));
        ASSERT_EQ(Disc_UseCandidate(disc.string()), DiscCheck::Valid);
        Game_Start();
        runUntilReady();
        ASSERT_EQ(Game().levelId, ids::Level::MainMenu);
    }

    void TearDown() override {
        // The callback goes first, so that it can't run any more while the audio shuts down.
        VBlank_SetCallback(nullptr);
        Audio_Shutdown();
        Dev_ReadSwitches();
        g_settings = {};
    }

    static bool isRunning() { return Globals().loadingStage == ids::LoadingStage::Running && Globals().loadStep == ids::LoadStep::None; }
    static void runUntilReady() {
        int pass = 0;
        // Runs one pass before it looks, because after `go` the old level can still count as
        // running. After 2,000 passes the test fails instead of waiting for ever.
        do ASSERT_TRUE(Game_RunPass());
        while (!isRunning() && ++pass < MostPasses);
        ASSERT_TRUE(isRunning()) << "loading stage " << Globals().loadingStage << ", step " << Globals().loadStep;
    }
    static void go(i32 level) {
        ApLevel_RequestLoad(level);
        Globals().transitionLevel = ids::Transition::Covered;  // skips the transition between two levels
        runUntilReady();
    }
};
