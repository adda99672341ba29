// Hit Character: hitting a character is a check, once for each of the sixteen. The seed gives an order of rivals for each track of the disc and for the cups on
// pads, and says which wins unlock the guests (characters 8 to 15).
#pragma once
#include "ap/contract/plan_json.h"
#include <array>
#include <map>
#include <vector>

struct HitCharacterOptions {
    static constexpr int Racers = 16, Tracks = 18, GemCups = 5, PoolCups = 44, FirstGuest = 8, Guests = 8, Encounters = 6, MostGuests = 3;
    using Order = std::array<i32, Racers>;  // all sixteen characters, in the order in which they take turns as rivals on a track or in a cup

    struct Unlock {
        bool byTrack = false;   // true: `wins` are wins on tracks; false: wins against bosses, or `wins` is empty
        std::vector<i64> wins;  // locations; one checked location unlocks the guest
        i32 fallbackKeys = 0;   // number of Keys that unlock the guest if the seed has none of the `wins`; 0: Keys don't unlock the guest
        bool isFromStart() const { return wins.empty() && !fallbackKeys; }
    };
    bool present = false;
    i32 schema = 0;
    u32 seed = 0;
    std::array<Order, Tracks> tracks{};  // by level
    std::array<Order, GemCups> cups{};
    std::map<i32, Order> poolCups;  // cups that only a seed has, by number: 0 to 43
    std::array<Unlock, Guests> unlocks;
    std::array<i32, Encounters> bosses{};  // by BossId: the boss's character
};

// The characters of the six boss races. The seed's rules for Hit Character must name the same ones.
struct HitRoster {
    std::array<i32, HitCharacterOptions::Encounters> characters;
    bool isDrawn;  // true: drawn by the seed; false: the bosses of the original game
};
extern const HitRoster RetailRoster;
// Reads "hit_character_encounters"; `present` is false if the seed has no checks for hit characters. The first broken rule throws a Refusal.
HitCharacterOptions ContentPlan_ReadHitCharacterBlock(const Json& slotData, const HitRoster& roster = RetailRoster);
