// Tests which racers drive in a seed.
#include "ap/contract/content_plan.h"
#include "ap/contract/hit_character.h"
#include "ap/contract/seed.h"
#include "ap/runtime/characters.h"
#include "ap/runtime/race_entry.h"
#include "core/ids/character.h"
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "core/ids/location.h"
#include "game/asks/checks.h"
#include "game/asks/level_entry.h"
#include "game/asks/race_field.h"
#include "game/engine/driver.h"
#include "tests/ap/runtime/seeded_game.h"

#include <set>

using namespace ids;

namespace {
class SeedRacers : public SeededGame {
protected:
    static i32 driven() { return Globals().characterIds[0]; }
    // The same random number, 7, is used for each draw, so differences between fields come from
    // the level, the player and what has happened since.
    static std::vector<i32> draw(i32 level, i32 player) {
        i32 list[8], fresh;
        const i32 count = ApHit_DrawLevelRoster(level, player, 7, list, &fresh);
        return {list, list + count};
    }
};
}  // namespace

TEST_F(SeedRacers, ALockedRaceHasItsRacerAndThePlayersOwnDrivesAgainAfterIt) {
    seat({.tracks = 12, .modes = seed::EveryMode, .characterUnlocks = true, .racerLocks = 3});
    join();
    const auto& pads = ContentPlan_Get().pads;
    // A negative lock means none, as the search for an open pad below relies on. This search also
    // passes over a lock on character 0.
    const auto locked = std::ranges::find_if(pads, [](const PlanPad& pad) { return pad.racerLock > 0; });
    ASSERT_NE(locked, pads.end());
    EXPECT_FALSE(ApCharacter_IsAvailable(locked->racerLock));
    // The lock alone does not hand out the racer. His item has to arrive first, and it comes over
    // the connection, hence the wait.
    server->giveItem(1, {.item = Items::racer(toSlot(CharacterId(locked->racerLock))), .location = -1, .player = 0, .flags = 1});
    ASSERT_TRUE(until([&] { return ApCharacter_IsAvailable(locked->racerLock); }));

    const i32 level = RaceEntry_Start(*locked, locked->modes[0]);
    ASSERT_GE(level, 0);
    RaceEntry_OnLevelRequest(level);
    EXPECT_EQ(driven(), locked->racerLock);
    // A second request for the same level is a restart. It must not take the locked racer for the
    // player's own, or he would still be driving back in the hub.
    RaceEntry_OnLevelRequest(level);
    EXPECT_EQ(driven(), locked->racerLock);
    RaceEntry_OnLevelRequest(Level::DriftwoodShore);
    EXPECT_EQ(driven(), num(CharacterId::Dax));

    const auto open = std::ranges::find_if(pads, [](const PlanPad& pad) { return pad.hasEntry && !pad.isCup && pad.racerLock < 0; });
    ASSERT_NE(open, pads.end());
    // This choice is the player's own, so returning from an open race must not bring Dax back.
    ApCharSwap_SeatRacer(locked->racerLock, "chosen in the hub");
    RaceEntry_OnLevelRequest(RaceEntry_Start(*open, open->modes[0]));
    RaceEntry_OnLevelRequest(Level::DriftwoodShore);
    EXPECT_EQ(driven(), locked->racerLock) << "the last choice stays";
}

TEST_F(SeedRacers, ARacerChosenWithoutALineIsStoredWhenTheLineIsBack) {
    seat({.characterUnlocks = true});
    join();
    server->dropAll();
    // Waits until the client has noticed the loss. Otherwise the choice below might still go out
    // over the old connection.
    ASSERT_TRUE(until([] { return !ApSession_IsSlotConnected(); }));
    ApCharacter_Remember(num(CharacterId::Gorvin));
    ASSERT_TRUE(until([] { return ApSession_IsSlotConnected() && ApItems_AreComplete(); }));
    EXPECT_TRUE(until([] { return ApSession_GetStoredCharacter() == num(CharacterId::Gorvin); }));
    const std::lock_guard lock(room.lock);
    // Looks into the room's own storage too, because the session's value alone would not prove
    // that the choice was sent.
    EXPECT_EQ(room.storage["vek_character_Player"], num(CharacterId::Gorvin));
}

// If the bosses are shuffled, some guests may have no race that unlocks them.
TEST_F(SeedRacers, GuestsWhoNeedNothingRaceFromTheStart) {
    // Counted over four seeds, because one seed may have no free guest. With none at all, the
    // check in the loop would only have shown that guests are locked.
    int free = 0;
    for (u32 random = 1; random <= 4; ++random) {
        room.slots.clear();
        seat({.random = random, .tracks = 18, .modes = seed::EveryMode, .bosses = seed::Bosses{.opponentShuffle = true}, .hitCharacter = true});
        join();
        const auto& unlocks = ContentPlan_GetHitCharacterOptions()->unlocks;
        for (std::size_t guest = 0; guest < unlocks.size(); ++guest) {
            const bool isFree = unlocks[guest].wins.empty() && !unlocks[guest].fallbackKeys;
            // Characters 0 to 7 are the regular racers, so guest 0 is bit 8 of the mask.
            EXPECT_EQ(ApHit_EligibleCharacters() >> (guest + 8) & 1, isFree) << random << ' ' << guest;
            free += isFree;
        }
        // Ends the session, so that the next round joins with its own seed.
        ApSession_Teardown();
    }
    EXPECT_GT(free, 0);
}

TEST_F(SeedRacers, GuestsRaceUntilTheyWereHit) {
    seat({.tracks = 18, .modes = seed::EveryMode, .bosses = seed::Bosses{}, .hitCharacter = true});
    join();
    const HitCharacterOptions& options = *ContentPlan_GetHitCharacterOptions();
    EXPECT_EQ(ApHit_EligibleCharacters(), 0xFFu) << "nobody has unlocked a guest";
    for (const auto& unlock : options.unlocks)
        if (!unlock.wins.empty()) ApSession_SendCheck(unlock.wins.front());
    const u32 guests = ApHit_EligibleCharacters() >> 8;
    // A field holds at most three guests. With more than three unlocked they have to take turns,
    // which the draws below depend on.
    ASSERT_GT(std::popcount(guests), 3);

    Driver player{}, victim{};
    victim.driverId = 1;
    // The loop number serves both as the kind of hit and as the character of the victim, so each
    // kind is tried on a different racer.
    for (i32 kind = HitKind::SpinOut; kind < HitKind::Removed; ++kind) {
        Globals().characterIds[1] = i16(kind);
        ApHit_OnWeaponHit(victim, player, kind);
        EXPECT_TRUE(ApSession_IsLocationChecked(Loc::hitCharacter(CharacterId(kind)))) << "each hit counts, " << kind;
    }

    std::set<i32> seen;
    for (i32 race = 0; race < 8; ++race) {
        // two tracks take turns, because the same track would have the same rivals again
        const std::vector<i32> field = draw(race % 2, num(CharacterId::Dax));
        EXPECT_EQ(field.size(), 7u);
        EXPECT_LE(std::ranges::count_if(field, [](i32 c) { return c > 7; }), 3);
        EXPECT_EQ(std::ranges::count(field, num(CharacterId::Dax)), 0);
        seen.insert(field.begin(), field.end());
    }
    // Works in both directions: each unlocked guest has turned up within the eight races, and no
    // locked one has.
    for (i32 guest = 8; guest < CharacterCount; ++guest) EXPECT_EQ(seen.contains(guest), guests >> (guest - 8) & 1) << guest;
}
