// The seed's own statement of what each location asks for, compiled into flat tables. A term's operands always lie before it.
#pragma once
#include "core/types.h"
#include <array>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <vector>

using Json = nlohmann::json;

struct LogicTerm {
    enum Kind : i32 {  // what a, b and c are
        Never,
        Always,
        All,              // first operand in `children`, how many
        Any,              // the same
        Requirement,      // RequirementKind, count, colour or tier
        TokensButPurple,  // count
        ItemSum,          // count, first id in `itemIds`, how many
        ItemsDistinct,    // the same
        Capability,       // boosts, racer (RosterSlot, -1 any)
        Bosses,           // count
        Families,         // count
        Reference,        // location, its row in `checks`
        CapabilityStats,  // as Capability, and which chains of stats have to be found: 0 none, 1 shared, 2 the racer's own
    } kind;
    i32 a = 0, b = 0, c = 0;
};
enum class LogicCheckKind : i32 { Trophy = 1, Sapphire, Gold, Platinum, Vek, Boss, Gem, Crystal, Zyrox, ZyroxFinal, Hint };
struct LogicCheck {
    i32 location;
    LogicCheckKind kind;
    i32 region, rule;  // in `regionRules` and `terms`
};
struct LogicItems {
    i32 first, count;  // in `itemIds`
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
    std::vector<LogicCheck> checks;     // by location
    std::vector<LogicStartItem> start;  // by item
    std::string refusal;                // why it was refused
};

struct LogicParseContext {
    WinLogic& logic;         // its version is set
    std::string error = {};  // of the first rule that failed
};
bool ParseLogicBlock(LogicParseContext& context, const Json& block);  // false: the tables may hold a part of it
