// Small questions about the bound seed and its items, for trackers, texts and received items.
#pragma once
#include "core/types.h"
#include <array>
#include <functional>
#include <string>
#include <vector>

// Sorts of items as the feed and the icons tell them apart.
enum class ItemIdKind { Trophy, SapphireRelic, GoldRelic, PlatinumRelic, Token, Gem, Key, Quenna = 8, Ability, Other };
ItemIdKind ApItem_IdKind(i64 item);

// The n-th of the weapons that are allowed and not yet in the mask, counted round and round; Weapon::None without any. Allowed: by itemsanity flag - 1.
i32 ItemSanity_PickWeapon(i32 n, u32 mask, const std::array<bool, 11>& allowed);

// Malgrim Vortex: 0 trophy, 1-3 relics, 4 token, 5-7 letters, 8 Quenna, 9-13 podium. -1 where the seed has no such check.
i64 ApVortex_LocationId(i32 kind);

i32 ApBoss_CountWins(u32 bossWonBits);  // of the four garages

// Place of a character's chain (CapabilityChain) among the ranks that a player can choose; -1 when the seed has no such items.
i32 ApCharacter_OrderSlotValue(i32 character, i32 chain);

// The package of a custom track as a race is told of it, with what its level turned out to have; empty without one.
std::string ContentPlan_GetEntryDescriptor(i32 package, bool countsQuenna);

enum class PlaceState { NotHere, Open, Checked };
struct ItemAndHitRow {
    enum class Kind { Weapon, Character } kind;
    i32 id;                    // Weapon or CharacterId
    PlaceState first, juiced;  // characters have one place only
};
std::vector<ItemAndHitRow> ApTracker_ItemAndHitRows(const std::function<PlaceState(i64 location)>& stateOf);

struct GoalProgress {
    u32 bossWonBits = 0;
    bool zyroxWon = false, finalWon = false;
    std::array<i32, 5> gems{};  // by colour
    i64 quennaBanked = 0;
};
std::vector<std::string> ApGoal_FormatProgressLines(const GoalProgress& progress);  // "Boss wins 2/4"
