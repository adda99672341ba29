/*
 * Turns environment variables into start conditions for tests. The level override also writes the
 * progress and menu page that its screen needs, so it must be called after progress was reset, or
 * these values are lost.
 */
#include "game/dev_boot.h"

#include "core/dev_switches.h"
#include "core/ids/game_mode.h"
#include "core/ids/progress.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include <SDL3/SDL_stdinc.h>
#include <cstdlib>
#include <cstring>

static constexpr i32 GarageLevel = 40, EndingLevel = 43, ScrapbookLevel = 64, FirstHub = 26;

// An empty variable counts as unset, and atoi turns text without a number into 0, so
// VEK_DEV_GARAGE=0 means the same as leaving it out.
static int numberOf(const char* name, int unset = 0) {
    const char* text = std::getenv(name);
    return text && *text ? std::atoi(text) : unset;
}

static void setReward(int bit) { WordBits_Set(Progress_Adventure().rewardBits, bit); }

i32 Dev_BootLevelOverride() {
    GameGlobals& g = Globals();
    if (numberOf("VEK_DEV_GARAGE")) {
        Progress_Adventure() = {};
        Progress_Adventure().character = -1;
        Progress_Adventure().hubLevel = FirstHub;
        g.mainMenuScreen = ids::MenuPage::Garage;
        return GarageLevel;
    }
    if (numberOf("VEK_DEV_SCRAPBOOK")) {
        g.mainMenuScreen = ids::MenuPage::Scrapbook;
        return ScrapbookLevel;
    }
    const int ending = numberOf("VEK_DEV_ENDING");
    if (ending <= 0) return -1;
    Game().gameMode |= ids::GameMode::Adventure;  // outside of the adventure, an ending leads to the main menu
    setReward(ids::RewardBit::FinalChallenge);
    for (int level = 0; ending == 1 && level < 18; ++level) setReward(ids::RewardBit::Sapphire0 + level);  // VEK_DEV_ENDING=1: all Sapphire Relics are won
    return EndingLevel;
}

u32 Dev_BootSeed() {
    const int chosen = numberOf("VEK_DEV_SEED", Dev_FastMode() ? 0 : -1);
    // A drawn seed is made odd and so is never 0; a negative VEK_DEV_SEED also asks for a drawn
    // one.
    return chosen < 0 ? SDL_rand_bits() | 1 : u32(chosen);
}

void Dev_PoisonStack() {
    static const int value = numberOf("VEK_DEV_STACK_POISON", -1);
    if (value < 0) return;
    char stale[256 << 10];
    // memset takes the low byte of the value: 255 fills with FF, 256 with 0.
    std::memset(stale, value, sizeof stale);
    asm volatile("" : : "r"(stale) : "memory");  // keeps the compiler from removing `stale`
}
