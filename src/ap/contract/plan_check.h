// The checks that the program expects in a seed.
#pragma once
#include "core/types.h"
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

using Json = nlohmann::json;

struct CheckRoute {
    std::string entryId, mode, legId, encounterId, ownPadId, award;  // legId: for races of a cup; encounterId: for boss races; otherwise empty
    auto operator<=>(const CheckRoute&) const = default;
};
CheckRoute ContentPlan_MakeRoute(std::string entryId, std::string mode, std::string ownPadId, std::string award);  // not for cup legs and boss races
CheckRoute CheckRoute_Of(const Json& route);

struct PlanCheck {
    i64 location = 0;
    std::string owner{}, kind{}, displayName{};
    std::vector<CheckRoute> routes{};   // races in which the check can be earned; the seed must list them all, in any order
    std::vector<CheckRoute> mayAlso{};  // further races that the seed may list; if `routes` is empty, the seed must list at least one of these
};
bool PlanCheck_HasRoutes(const PlanCheck& check, const std::vector<CheckRoute>& listed);

using CheckTable = std::map<i64, PlanCheck>;
PlanCheck& ContentPlan_AddCheckIdentity(CheckTable& table, PlanCheck check);  // a second check at the same location throws a Refusal

// A check that can be earned in many races, for example a weapon used or a character hit.
struct GlobalCheck {
    i64 location;
    std::string name;
};
// The seed must list at least one of the `races` for this check. An empty list of races throws a Refusal.
void ContentPlan_AddGlobalCheck(CheckTable& table, const GlobalCheck& check, const std::string& kind, const std::string& award,
                                const std::vector<CheckRoute>& races);

Json ContentPlan_FoldTerms(Json terms);  // joins conditions: a single one stays as it is, several become {"op": "all"}
