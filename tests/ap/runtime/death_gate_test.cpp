// Tests which events are sent as deaths.
#include "ap/contract/seed_state.h"
#include "ap/runtime/death_state.h"
#include "ap/runtime/features.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "game/asks/checks.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "tests/ap/session/session_seat.h"

using namespace ids;

extern const ApFeature ApDeathLink;

TEST_F(SessionRoom, TheSeedForgivesDeathsAndAPauseFollowsEachOneThatIsSent) {
    constexpr int Forgiven = 2, Pause = 60;
    // The globals changed below are kept here and put back at the end, since other tests read the
    // same ones.
    const SeedStatus status = g_seedStatus;
    const SlotOptions options = g_seed.options;
    ScriptedServer server(room);
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann"));
    GameState& game = Game();
    game = {};
    fps60Mode = false;  // an earlier test may have left 60 frames per second switched on
    game.gameMode = GameMode::Adventure;
    g_seedStatus.schema = SeedStatus::NewestSchema;
    g_seed.options = {};
    g_seed.options.deathLink = int(DeathMode::MaskReset);
    // An amnesty of 3 holds the first two deaths and lets the third go. The loop below dies three
    // times, so exactly one Bounce reaches the room.
    g_seed.options.deathLinkAmnesty = Forgiven + 1;
    g_death = {};

    const auto die = [&] { ann.play([&] { ApDeath_Send(game, "wiped out"); }); };
    for (int i = 0; i <= Forgiven; ++i) die();
    ASSERT_TRUE(until([&] { return room.commands("Bounce").size() == 1; }));
    EXPECT_NE(log().find("held by amnesty (2/3): wiped out"), std::string::npos);
    EXPECT_NE(log().find("sent: wiped out"), std::string::npos);
    EXPECT_EQ(g_death.held, 0) << "the next ones are forgiven, too";

    // An amnesty of 1 forgives nothing, so the next death can only be held by the pause that the
    // sent one started.
    g_seed.options.deathLinkAmnesty = 1;
    die();
    EXPECT_NE(log().find("held by cooldown (60f left): wiped out"), std::string::npos);
    // Each call takes one frame off the pause of 60. After the last one a death goes out again.
    for (int i = 0; i < Pause; ++i) ann.play([&] { ApDeathLink.frame(game); });
    die();
    EXPECT_TRUE(until([&] { return room.commands("Bounce").size() == 2; }));

    // Clearing the state also ends the pause. With an amnesty of 100 each separate hit stays held,
    // so the held count tells how many hits were told apart.
    g_death = {};
    g_seed.options.deathLinkSend = DeathCause::Hit;
    g_seed.options.deathLinkAmnesty = 100;
    const auto player = std::make_unique<Driver>();
    // The frame counter advances in every round, but the hit is only reported in even ones. A gap
    // of one frame must therefore not begin a new hit: 60 frames make 30 calls and a count of 1.
    const auto touch = [&](i32 kind, i32 reason, int frames) {
        for (int i = 0; i < frames; ++i, ++game.frameCount)
            // like an obstacle that hits the kart only in every second frame
            if (i % 2 == 0) ann.play([&] { ApDeath_SendWeaponHit(player.get(), kind, reason); });
        return g_death.held;
    };
    EXPECT_EQ(touch(HitKind::Torched, HitReason::Other, 60), 1) << "one flame";
    EXPECT_EQ(touch(HitKind::SpinOut, HitReason::Missile, 1), 2) << "a missile on the spinning kart";
    EXPECT_EQ(touch(HitKind::Squished, HitReason::Other, 30), 3) << "and something that rolls over it";
    // The last report came in round 28 of 30, so the next one follows 12 frames later. That gap is
    // long enough for the same kind to count as a new hit.
    game.frameCount += 10;
    EXPECT_EQ(touch(HitKind::Squished, HitReason::Other, 30), 4) << "which comes back";

    g_seedStatus = status;
    g_seed.options = options;
    g_death = {};
}
