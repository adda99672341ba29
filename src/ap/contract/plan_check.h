// The checks of a seed as the program derives them from its races: which location, whose, and in which races it is earned.
#pragma once
#include "core/types.h"
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

using Json = nlohmann::json;

struct CheckRoute {
    std::string entryId, mode, legId, encounterId, ownPadId, award;  // no leg, no encounter: empty
    auto operator<=>(const CheckRoute&) const = default;
};
CheckRoute ContentPlan_MakeRoute(std::string entryId, std::string mode, std::string ownPadId, std::string award);  // a race without leg and encounter
CheckRoute CheckRoute_Of(const Json& route);

struct PlanCheck {
    i64 location = 0;
    std::string owner{}, kind{}, displayName{};
    std::vector<CheckRoute> routes{};   // all of which the seed lists, in any order
    std::vector<CheckRoute> mayAlso{};  // races that count besides, whether the seed lists them or not
};
bool PlanCheck_HasRoutes(const PlanCheck& check, const std::vector<CheckRoute>& listed);

using CheckTable = std::map<i64, PlanCheck>;
PlanCheck& ContentPlan_AddCheckIdentity(CheckTable& table, PlanCheck check);  // refuses a second one at the same location

// A check that any race of the plan earns: a weapon used, a character hit. The award takes the place of that of the routes.
struct GlobalCheck {
    i64 location;
    std::string name;
};
void ContentPlan_AddGlobalCheck(CheckTable& table, const GlobalCheck& check, const std::string& kind, const std::string& award,
                                const std::vector<CheckRoute>& races);

Json ContentPlan_FoldTerms(Json terms);  // one term stands for itself, others for {"op": "all"}
