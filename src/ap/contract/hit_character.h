// Hit Character: guests join the races until each of them has been hit once. The seed says which guest appears where, and which wins unlock each guest.
#pragma once
#include "ap/contract/plan_json.h"
#include <array>
#include <map>
#include <vector>

struct HitCharacterOptions {
    static constexpr int Racers = 16, Tracks = 18, GemCups = 5, PoolCups = 44, FirstGuest = 8, Guests = 8, Encounters = 6, MostGuests = 3;
    using Order = std::array<i32, Racers>;  // characters, by priority

    struct Unlock {
        bool byTrack = false;   // true: a win on a track unlocks the guest; false: a win against a boss
        std::vector<i64> wins;  // locations; one of them is enough
        i32 fallbackKeys = 0;   // Keys that unlock the guest when the seed has none of the wins above; 0: the seed has one
        bool isFromStart() const { return wins.empty() && !fallbackKeys; }
    };
    bool present = false;
    i32 schema = 0;
    u32 seed = 0;
    std::array<Order, Tracks> tracks{};  // by the level that a pad leads to
    std::array<Order, GemCups> cups{};
    std::map<i32, Order> poolCups;  // by the cup's number
    std::array<Unlock, Guests> unlocks;
    std::array<i32, Encounters> bosses{};  // character of each boss race
};

// Throws the sentence of the first broken rule. The roster holds the characters of the six boss races according to the plan.
struct HitRoster {
    std::array<i32, HitCharacterOptions::Encounters> characters;
    bool isDrawn;  // the seed has shuffled the bosses
};
extern const HitRoster RetailRoster;
HitCharacterOptions ContentPlan_ReadHitCharacterBlock(const Json& slotData, const HitRoster& roster = RetailRoster);
