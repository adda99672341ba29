// The logic of a seed: what the player must have for the listed locations. A rule is a tree of terms; in the table `WinLogic::terms` a term always comes after
// its operands.
#pragma once
#include "core/types.h"
#include <array>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <vector>

using Json = nlohmann::json;

struct LogicTerm {
    enum Kind : i32 {  // says what a, b and c mean
        Never,
        Always,
        All,              // a: index of the first operand in `children`; b: number of operands
        Any,              // a and b as for All
        Requirement,      // a: RequirementKind; b: number needed; c: colour or tier
        TokensButPurple,  // a: number of VEK Tokens needed, without purple ones
        ItemSum,          // a: number of items needed; b: index of the first id in `itemIds`; c: number of ids
        ItemsDistinct,    // as ItemSum, but several copies of an item count once
        Capability,       // a: boost items needed; b: racer who must have them and be unlocked (RosterSlot, -1 for any)
        Bosses,           // a: number of hub bosses that must be beaten, without Zyrox
        Families,         // a: number of `families` of which the player must have an item
        Reference,        // a: location whose requirements must be met; b: its index in `checks`
        CapabilityStats,  // a and b as for Capability; c: stat items needed as well: 0 none, 1 the shared ones, 2 the racer's own
    } kind;
    i32 a = 0, b = 0, c = 0;
};
enum class LogicCheckKind : i32 { Trophy = 1, Sapphire, Gold, Platinum, Vek, Boss, Gem, Crystal, Zyrox, ZyroxFinal, Hint };
struct LogicCheck {
    i32 location;
    LogicCheckKind kind;
    i32 region, rule;  // indexes in `regionRules` and `terms`; both rules must hold
};
struct LogicItems {
    i32 first, count;  // a list of items: `count` ids in `itemIds`, from index `first` on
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
    std::vector<LogicStartItem> start;  // items that the player has from the start, sorted by item
    std::string refusal;                // why this program can't use the seed's logic; set only with `State::Refused`
};

struct LogicParseContext {
    WinLogic& logic;         // receives the tables; the caller sets its `version` first
    std::string error = {};  // describes the first error in the block; empty: none
};
bool ParseLogicBlock(LogicParseContext& context, const Json& block);  // false: `context.error` says why, and the tables may be half filled
