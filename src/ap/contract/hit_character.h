// Hit Character: guests join the races until each of them was hit once. The seed tells who comes where, and by which wins each guest is unlocked.
#pragma once
#include "ap/contract/plan_json.h"
#include <array>
#include <map>
#include <vector>

struct HitCharacterOptions {
    static constexpr int Racers = 16, Tracks = 18, GemCups = 5, PoolCups = 44, FirstGuest = 8, Guests = 8, Encounters = 6, MostGuests = 3;
    using Order = std::array<i32, Racers>;  // characters, who comes first

    struct Unlock {
        bool byTrack = false;   // else by beating a boss
        std::vector<i64> wins;  // any of these locations
        i32 fallbackKeys = 0;   // or so many Keys, where the seed has none of these races; 0: there is always one
        bool isFromStart() const { return wins.empty() && !fallbackKeys; }
    };
    bool present = false;
    i32 schema = 0;
    u32 seed = 0;
    std::array<Order, Tracks> tracks{};  // by destination
    std::array<Order, GemCups> cups{};
    std::map<i32, Order> poolCups;  // by the cup's name
    std::array<Unlock, Guests> unlocks;
    std::array<i32, Encounters> bosses{};  // characters
};

// Throws the sentence of the first rule that fails. The roster is who sits in the six boss races, as the plan has it.
struct HitRoster {
    std::array<i32, HitCharacterOptions::Encounters> characters;
    bool isDrawn;  // the seed has dealt the bosses out anew
};
extern const HitRoster RetailRoster;
HitCharacterOptions ContentPlan_ReadHitCharacterBlock(const Json& slotData, const HitRoster& roster = RetailRoster);
