/*
 * Checks what a death received from another player does to the race, and how the player's settings
 * and the seed's options combine into the rules for deaths. The tests put deaths into the
 * session's waiting queue and call the features' frame functions by hand, so a loop count is a
 * number of frames. Results are read from the kart, the game state and the text of the log.
 * Settings, seed status and options are globals, which the fixtures save and put back.
 */
#include "ap/contract/seed_state.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/death_link.h"
#include "ap/runtime/death_state.h"
#include "ap/runtime/features.h"
#include "ap/session/session.h"
#include "core/ids/game_mode.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/engine/frame_rate.h"
#include "game/world/race/race_result.h"
#include "tests/support/weapon_scene.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>

using namespace ids;

extern const ApFeature ApReceivedDeaths, ApDeathLink;

namespace {
struct Choice {
    const char* what;
    i32 seed, sentBySeed;         // sentBySeed: DeathCause bits; -1: the seed doesn't contain the option
    i32 player, fall, hit, loss;  // the player's settings; -1: not chosen
    // What ApDeath_Mode must make of the values above: the mode, and the DeathCause bits that are
    // sent.
    DeathMode mode;
    u32 sends;
};

// The members copy the globals before the body of a derived constructor can change them. The
// destructor runs after the derived one and puts them back, also when a check in the test failed.
class DeathRulesTest : public testing::Test {
protected:
    Settings settings = g_settings;
    SeedStatus status = g_seedStatus;
    SlotOptions options = g_seed.options;
    ~DeathRulesTest() override {
        g_settings = settings;
        g_seedStatus = status;
        g_seed.options = options;
    }
};

// Sets up a running adventure race of two karts in which a received death acts as a weapon hit.
// Tests that need another mode or state change it themselves.
class ReceivedDeaths : public DeathRulesTest {
protected:
    WorkFolder folder;  // contains the log
    WeaponScene scene;

    ReceivedDeaths() {
        ApLog_Close();  // the log's next line then opens a file in this test's folder
        GameState& game = Game();
        game.gameMode = GameMode::Adventure;
        game.overlayIndex = Overlay::Race;
        game.startCountdown = -1;
        game.lapCount = 3;
        game.driversByRank[0] = &scene.kart(0);
        game.driversByRank[1] = &scene.kart(1);
        Globals().loadStep = LoadStep::None;
        g_seedStatus.schema = SeedStatus::NewestSchema;
        g_settings.deathLink = i32(DeathMode::WeaponHit);
        scene.run(10);  // until the kart stands on the ground
        forget();
    }
    ~ReceivedDeaths() override { forget(); }

    // Empties the queue and lets both features drop what they remember, such as a pause or a
    // forced loss, so that no test starts with the leftovers of another.
    static void forget() {
        g_session.deaths = {};
        ApReceivedDeaths.itemsForgotten();
        ApDeathLink.itemsForgotten();
    }
    void receive(const char* source) { g_session.deaths.waiting.push_back({std::string(source) + " fell off", source}); }
    // Counts in the whole log of the test, so the numbers add up over its steps. A step that must
    // log nothing is checked by comparing the count before and after it.
    int said(const std::string& text) const {
        const std::string log = WorkFolder::read("vek-ap.log");
        int count = 0;
        for (std::size_t at = log.find(text); at != log.npos; at = log.find(text, at + 1)) ++count;
        return count;
    }
};
}  // namespace

TEST_F(ReceivedDeaths, WaitForTheRaceAndOnlyTheNewestStrikes) {
    Game().gameMode |= GameMode::Paused;
    receive("Ann");
    receive("Ben");
    // Forty frames, but each message is expected once: a death that is held is logged when the
    // waiting begins and not in every frame.
    for (int i = 0; i < 40; ++i) ApReceivedDeaths.frame(Game());
    EXPECT_EQ(said("dropped: newer death (Ann fell off)"), 1);
    EXPECT_EQ(said("held until the race resumes"), 1);
    Game().gameMode &= ~GameMode::Paused;
    // The pause is counted in frames, so it depends on the frame rate at the moment of the strike:
    // 5 s at 60 frames per second are 300.
    fps60Mode = 1;
    ApReceivedDeaths.frame(Game());
    fps60Mode = 0;
    EXPECT_EQ(g_death.cooldown, 300) << "five seconds";
    EXPECT_EQ(said("received -> weapon hit, spun out (Ben fell off)"), 1);
    scene.step();
    EXPECT_EQ(scene.kart(0).kartState, KartState::Spinning);

    receive("Cid");
    for (int i = 0; i < 40; ++i) ApReceivedDeaths.frame(Game());
    EXPECT_EQ(said("dropped: could not apply (Cid fell off)"), 1) << "he spins already";
    Game().gameMode |= GameMode::Hub;
    receive("Dan");
    ApReceivedDeaths.frame(Game());
    EXPECT_EQ(said("dropped: not in a race (Dan fell off)"), 1);
    // Neither of the two characters has a counterpart in the font, so each becomes a question
    // mark.
    receive("\u3086\u304d");
    ApReceivedDeaths.frame(Game());
    EXPECT_EQ(ApFeed_Entries().back().text, "??: NOT IN A RACE") << "a name without a letter of the game's font";
}

TEST_F(ReceivedDeaths, TakeTheRaceAwayAndThatIsNotSentBack) {
    g_settings.deathLink = i32(DeathMode::RaceLoss);
    for (const u32 kind : {0u, GameMode::Relic}) {
        Game().gameMode = GameMode::Adventure | kind;
        // The forced loss of the first round ends the race for this kart. The flags are cleared so
        // that the second round begins with a kart that still drives.
        scene.kart(0).kartFlags &= ~(KartFlag::Finished | KartFlag::StatsFinal);
        receive("Ann");
        ApReceivedDeaths.frame(Game());
        EXPECT_TRUE(Game().gameMode & GameMode::RaceOver);
        EXPECT_FALSE(RaceResult_IsWon(Game())) << kind;
        // The number is taken after the forced loss and compared after the end of the race, so
        // only what raceEnd adds would show.
        const int asked = said("race stakes at the loss");
        ApDeathLink.raceEnd({0, 2, RaceKind::Trophy});
        EXPECT_EQ(said("race stakes at the loss"), asked) << "nobody asks what it was worth";
        Game().gameMode = GameMode::Adventure;
        (kind ? ApDeathLink.stateRestored : ApDeathLink.raceStart)(Game());  // ends the forced loss: by a restored state, or by another attempt
    }
    // Ranks begin at 0, so 1 is second place: a loss that the kart drove itself. The total of 1
    // also shows that neither forced loss was asked about.
    scene.kart(0).rank = 1;
    ApDeathLink.raceEnd({0, 2, RaceKind::Trophy});
    EXPECT_EQ(said("race stakes at the loss"), 1) << "what follows counts again";
}

TEST_F(ReceivedDeaths, GiveNoPointsInARaceThatIsBeingRestarted) {
    GameState& game = Game();
    g_settings.deathLink = i32(DeathMode::RaceLoss);
    game.gameMode |= GameMode::Cup | GameMode::LoadPending;  // the game stands still until the curtain has closed
    Globals().loadStep = LoadStep::RestartRequested;
    receive("Ann");
    ApReceivedDeaths.frame(game);
    // Index 1 is the other kart, which would get the points if the loss were forced here.
    EXPECT_EQ(game.cupPoints[1], 0) << "the race is driven again, and would count twice";
    EXPECT_EQ(said("dropped: not in a race (Ann fell off)"), 1);
}

TEST_F(DeathRulesTest, ThePlayerDecidesBeforeTheSeed) {
    using enum DeathMode;
    constexpr u32 Fall = DeathCause::Fall, Hit = DeathCause::Hit, Loss = DeathCause::Loss;
    // Mode 3 alone sends falls and losses. In the fifth row the seed's 1 gives MaskReset, the
    // player's 0 takes falls away, and his two 1s add hits and losses. In the sixth nothing is on,
    // but the wish to send hits turns MaskReset on. In the last his 0 beats the seed's mode and
    // all his own 1s.
    const Choice choices[] = {
        {"nothing is on", 0, -1, -1, -1, -1, -1, Off, 0},
        {"the seed's mode", 3, -1, -1, -1, -1, -1, RaceLoss, Fall | Loss},
        {"and what it sends", 4, Hit, -1, -1, -1, -1, WeaponHit, Hit},
        {"the player's own mode", 3, 7, 2, -1, -1, -1, MaskResetWithHits, Fall | Hit},
        {"what he adds and takes away", 1, -1, -1, 0, 1, 1, MaskReset, Hit | Loss},
        {"what he sends turns it on", 0, -1, -1, -1, 1, -1, MaskReset, Hit},
        {"off is off", 3, 7, 0, 1, 1, 1, Off, 0},
    };
    g_seedStatus.schema = SeedStatus::NewestSchema;
    for (const Choice& c : choices) {
        g_seed.options.deathLink = c.seed;
        g_seed.options.deathLinkSend = c.sentBySeed;
        g_settings.deathLink = c.player;
        g_settings.deathLinkSendFall = c.fall;
        g_settings.deathLinkSendHit = c.hit;
        g_settings.deathLinkSendLoss = c.loss;
        const DeathRules rules = ApDeath_Mode();
        EXPECT_EQ(rules.mode, c.mode) << c.what;
        EXPECT_EQ(rules.sends, c.sends) << c.what;
    }
    g_seedStatus.schema = 0;
    EXPECT_FALSE(ApDeath_Mode().areOn()) << "without a seed";
}
