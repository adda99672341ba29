// Nobody reads a seed yet: no room can be played.
#include "ap/session/seed_plan.h"

#include <nlohmann/json.hpp>

SeedPlan g_seedPlan = {
    [](const nlohmann::json&) {},
    [] { return false; },
    [] { return false; },
    [] { return false; },
    [] { return std::string(); },
    [](const std::string&) {},
    [](const std::string&, i32, i32, std::span<const i64>) { return false; },
    [] { return SeedRules(); },
};
