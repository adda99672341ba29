// A running race must not allocate memory.
#include "core/ids/game_mode.h"
#include "tests/support/allocations.h"
#include "tests/support/running_game.h"

#include <algorithm>
#include <chrono>

#if defined(__SANITIZE_ADDRESS__)
using namespace ids;

namespace {
class SteadyFrame : public RunningGame, public ::testing::WithParamInterface<int> {};  // parameter: number of views
}  // namespace

// This test exists only in builds with AddressSanitizer. Each pass is compared with the count just
// before it, so a failure names the frame.
TEST_P(SteadyFrame, AllocatesNothing) {
    constexpr int FramesOfStart = 30, Frames = 60;
    GameState& game = Game();
    game.playerCount2 = u8(GetParam());
    game.gameMode = GameMode::Arcade;
    go(Level::DustbowlGorge);
    game.gameMode &= ~u32(GameMode::StartIntro);
    // With the intro flag cleared and one frame's ticks left, the countdown falls below zero
    // within the 30 start passes. What those passes allocate is not checked.
    game.startCountdown = game.frameTicks;
    for (int frame = 0; frame < FramesOfStart; ++frame) ASSERT_TRUE(Game_RunPass());
    ASSERT_LT(game.startCountdown, 0);
    ASSERT_EQ(game.playerCount, GetParam());
    // With four views, four driver slots must stay empty; with one view, none may be.
    ASSERT_EQ(std::count(std::begin(game.drivers), std::end(game.drivers), nullptr), GetParam() == 4 ? 4 : 0) << "four players are alone";

    // longer frames may be reported in the log, which needs memory
    constexpr std::chrono::milliseconds Stall{200};
    ASSERT_GE(Allocations_Count(), 0);
    for (int frame = 0; frame < Frames; ++frame) {
        const int before = Allocations_Count();
        const auto begin = std::chrono::steady_clock::now();
        ASSERT_TRUE(Game_RunPass());
        const bool hasStalled = std::chrono::steady_clock::now() - begin >= Stall;
        EXPECT_TRUE(hasStalled || Allocations_Count() == before) << frame;
    }
}
INSTANTIATE_TEST_SUITE_P(Views, SteadyFrame, ::testing::Values(1, 4));
#endif
