// The seed's own statement of what each location requires, compiled into flat tables. Each term comes after its operands.
#pragma once
#include "core/types.h"
#include <array>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <vector>

using Json = nlohmann::json;

struct LogicTerm {
    enum Kind : i32 {  // the comments say what the members a, b and c mean, in this order
        Never,
        Always,
        All,              // index of the first operand in `children`, number of operands
        Any,              // as All
        Requirement,      // RequirementKind; count; colour or tier
        TokensButPurple,  // count
        ItemSum,          // count; index of the first id in `itemIds`; number of ids
        ItemsDistinct,    // as ItemSum
        Capability,       // boosts; racer (RosterSlot, -1 for any)
        Bosses,           // number of bosses that must be beaten, without Zyrox
        Families,         // number of `families` of which the player must have an item
        Reference,        // location; its index in `checks`
        CapabilityStats,  // as Capability; c: stat items that the player must have, too: 0 none, 1 the shared ones, 2 the racer's own
    } kind;
    i32 a = 0, b = 0, c = 0;
};
enum class LogicCheckKind : i32 { Trophy = 1, Sapphire, Gold, Platinum, Vek, Boss, Gem, Crystal, Zyrox, ZyroxFinal, Hint };
struct LogicCheck {
    i32 location;
    LogicCheckKind kind;
    i32 region, rule;  // indexes in `regionRules` and `terms`
};
struct LogicItems {
    i32 first, count;  // range in `itemIds`
};
struct LogicStartItem {
    i32 item, count;
};

struct WinLogic {
    static constexpr std::size_t MostFamilies = 256, MostRegions = 1024, MostChecks = 16384, MostStartItems = 512, MostItemIds = 16384, MostTerms = 65536,
                                 MostChildren = 65536;
    static constexpr int NewestVersion = 2;
    enum class State { Absent, Accepted, Refused, Newer } state = State::Absent;
    i32 version = 0;
    std::vector<LogicTerm> terms;
    std::vector<i32> children, itemIds;
    std::vector<LogicItems> families;
    std::vector<i32> regionRules;
    std::vector<LogicCheck> checks;     // sorted by location
    std::vector<LogicStartItem> start;  // sorted by item
    std::string refusal;                // why the logic was refused
};

struct LogicParseContext {
    WinLogic& logic;         // `version` must be set
    std::string error = {};  // describes the first error in the block; empty: none
};
bool ParseLogicBlock(LogicParseContext& context, const Json& block);  // false: the tables may be half filled
