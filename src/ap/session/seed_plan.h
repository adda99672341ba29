// Functions of the seed plan that the session needs, for example to find out whether this program can play the room. Tests replace them.
#pragma once
#include "core/types.h"
#include <array>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <span>
#include <string>
#include <vector>

struct SeedRules {
    struct Guest {              // how one of the characters 8 to 15 is unlocked
        std::vector<i64> wins;  // locations of races; the guest is unlocked when one of them is checked
        int fallbackKeys = 0;   // number of Keys that unlock the guest if the seed has none of these locations; 0: Keys don't unlock the guest
    };
    struct ShopSlot {
        i64 location;
        i32 price;
    };
    std::array<Guest, 8> guests;
    std::vector<ShopSlot> shop;  // empty: the seed has no shop
    bool banksQuenna = false;    // collected fruit is banked, for the goal or the shop
    // true: the goal requires a win in Zyrox's first race, not in the Final Challenge; the first race's checked location doesn't prove the win
    bool zyroxIsGoal = false;
    bool hintsPads = false;  // the player gets hints about an open pad's checks when driving near the pad
};

struct SeedReading;
struct SetAsideSeed;
struct SeedPlan {
    std::shared_ptr<SeedReading> (*read)(const nlohmann::json& slotData);  // reads the seed on the connection's thread, since this takes longer than a frame
    void (*apply)(const std::shared_ptr<SeedReading>& seed);               // makes this seed the current one; null: there is no seed any more
    bool (*isRejected)();
    bool (*isActive)();
    bool (*isLoaded)();
    std::string (*refusalText)();
    void (*refuse)(const std::string& reason);
    // False: the room doesn't fit the seed, which is refused. locations: all of the slot, ascending.
    bool (*bindRoom)(const std::string& seed, i32 team, i32 slot, std::span<const i64> locations);
    SeedRules (*rules)();
    std::shared_ptr<SetAsideSeed> (*setAside)();                  // returns the current seed, which `takeBack` restores if the room's new one is refused
    void (*takeBack)(const std::shared_ptr<SetAsideSeed>& seed);  // restores the seed, as if no other had been applied since
};
extern SeedPlan g_seedPlan;
