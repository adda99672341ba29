// What the session asks the seed plan: whether this program can play the room, and the few rules that the session follows itself.
// A test puts its own answers here.
#pragma once
#include "core/types.h"
#include <array>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <span>
#include <string>
#include <vector>

struct SeedRules {
    struct Guest {              // characters 8 to 15
        std::vector<i64> wins;  // any of these locations lets it join the races
        int fallbackKeys = 0;   // or so many Keys, in a seed without these locations; 0: it needs no such way
    };
    struct ShopSlot {
        i64 location;
        i32 price;
    };
    std::array<Guest, 8> guests;
    std::vector<ShopSlot> shop;  // empty without a shop
    bool banksQuenna = false;    // the goal counts what was banked, or there is a shop
    bool zyroxIsGoal = false;    // then the location of the final boss does not tell that he was beaten
    bool hintsPads = false;      // a pad's checks are hinted when the player comes near
};

struct SeedReading;
struct SetAsideSeed;
struct SeedPlan {
    std::shared_ptr<SeedReading> (*read)(const nlohmann::json& slotData);  // on the connection's own thread
    void (*apply)(const std::shared_ptr<SeedReading>& seed);               // null: there is none any more
    bool (*isRejected)();
    bool (*isActive)();
    bool (*isLoaded)();
    std::string (*refusalText)();
    void (*refuse)(const std::string& reason);
    bool (*bindRoom)(const std::string& seed, i32 team, i32 slot, std::span<const i64> locations);  // these are ascending
    SeedRules (*rules)();
    std::shared_ptr<SetAsideSeed> (*setAside)();                  // the one that is played, until the room's new one was judged
    void (*takeBack)(const std::shared_ptr<SetAsideSeed>& seed);  // as if nothing had been applied since
};
extern SeedPlan g_seedPlan;
