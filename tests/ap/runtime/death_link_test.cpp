#include "ap/contract/seed_state.h"
#include "ap/runtime/death_link.h"
#include "core/settings.h"

#include <gtest/gtest.h>

namespace {
struct Choice {
    const char* what;
    i32 seed, sentBySeed;         // -1: the seed says nothing of it
    i32 player, fall, hit, loss;  // -1: as the seed has it
    DeathMode mode;
    u32 sends;
};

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
}  // namespace

TEST_F(DeathRulesTest, ThePlayerDecidesBeforeTheSeed) {
    using enum DeathMode;
    constexpr u32 Fall = DeathCause::Fall, Hit = DeathCause::Hit, Loss = DeathCause::Loss;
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
