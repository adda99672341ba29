// Small answers about the played seed, for example how far the player is on the way to the goal.
#pragma once
#include "core/types.h"
#include <array>
#include <functional>
#include <string>
#include <vector>

// Kinds of items that can look different as prizes.
enum class ItemIdKind { Trophy, SapphireRelic, GoldRelic, PlatinumRelic, Token, Gem, Key, Quenna = 8, Ability, Other };
ItemIdKind ApItem_IdKind(i64 item);

// Picks a weapon in place of one that the player has not received: the n-th (from 0, counting round) of those that are `allowed` and whose bit in `mask` isn't
// set. Weapon::None: none is left. `allowed` is in the order of the weapon items, from Items::Weapon0 on.
i32 ItemSanity_PickWeapon(i32 n, u32 mask, const std::array<bool, 11>& allowed);

// Location of a check on the pad that leads to Malgrim Vortex. Kinds: 0 trophy, 1-3 relics, 4 token, 5-7 letters, 8 Quenna, 9-13 podium. -1: there is no such
// pad or check.
i64 ApVortex_LocationId(i32 kind);

i32 ApBoss_CountWins(u32 bossWonBits);  // how many of the four hub bosses are beaten; Zyrox doesn't count

// Which progressive items strengthen the character: `chain` (CapabilityChain) if all racers share them, else chain + 4 * (RosterSlot + 1). -1: there are none.
i32 ApCharacter_OrderSlotValue(i32 character, i32 chain);

// Describes a package as JSON, so that `SoloPublish_SeedTrack` can offer its track for solo seeds. `countsQuenna`: the track has enough fruit for a Quenna
// check. Empty: no package has this number.
std::string ContentPlan_GetEntryDescriptor(i32 package, bool countsQuenna);

enum class PlaceState { NotHere, Open, Checked };
struct ItemAndHitRow {
    enum class Kind { Weapon, Character } kind;
    i32 id;                    // Weapon or CharacterId
    PlaceState first, juiced;  // the checks for using the weapon, plain and juiced; a character has only `first`, for being hit
};
std::vector<ItemAndHitRow> ApTracker_ItemAndHitRows(const std::function<PlaceState(i64 location)>& stateOf);

struct GoalProgress {
    u32 bossWonBits = 0;
    bool zyroxWon = false, finalWon = false;
    std::array<i32, 5> gems{};  // number held of each colour, red to purple
    i64 quennaBanked = 0;
};
std::vector<std::string> ApGoal_FormatProgressLines(const GoalProgress& progress);  // one line for each part of the goal, like "Boss wins 2/4"
