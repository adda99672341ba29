/*
 * Builds the table of expected checks and compares a check's races with those that a seed lists.
 * Two routes are equal only if all six texts are equal, so `CheckRoute_Of` reads a null as an
 * empty text, just as `ContentPlan_MakeRoute` leaves the fields that it doesn't fill. Checks enter
 * the table through `ContentPlan_AddCheckIdentity`, which keeps locations unique.
 */
#include "ap/contract/plan_check.h"

#include "core/refusal.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <set>

CheckRoute ContentPlan_MakeRoute(std::string entryId, std::string mode, std::string ownPadId, std::string award) {
    return {.entryId = std::move(entryId), .mode = std::move(mode), .legId = {}, .encounterId = {}, .ownPadId = std::move(ownPadId), .award = std::move(award)};
}

CheckRoute CheckRoute_Of(const Json& route) {
    const auto textOrNone = [&](const char* name) {
        const Json& value = route.at(name);
        return value.is_null() ? std::string() : value.get<std::string>();
    };
    return {route.at("entry_id").get<std::string>(),   route.at("mode").get<std::string>(), textOrNone("leg_id"), textOrNone("encounter_id"),
            route.at("own_pad_id").get<std::string>(), route.at("award").get<std::string>()};
}

// With A in `routes` and B in `mayAlso`, the lists {A} and {B, A} pass. {B} fails because A is
// missing, and {A, C} because the check doesn't know C.
bool PlanCheck_HasRoutes(const PlanCheck& check, const std::vector<CheckRoute>& listed) {
    const auto isListed = [&](const CheckRoute& route) { return std::ranges::find(listed, route) != listed.end(); };
    const auto counts = [&](const CheckRoute& route) {
        return std::ranges::find(check.routes, route) != check.routes.end() || std::ranges::find(check.mayAlso, route) != check.mayAlso.end();
    };
    if (listed.empty()) return check.routes.empty() && check.mayAlso.empty();
    // The two tests below wouldn't notice a race that is listed twice.
    if (std::set(listed.begin(), listed.end()).size() != listed.size()) return false;
    return std::ranges::all_of(check.routes, isListed) && std::ranges::all_of(listed, counts);
}

PlanCheck& ContentPlan_AddCheckIdentity(CheckTable& table, PlanCheck check) {
    const i64 location = check.location;
    const auto [place, isNew] = table.try_emplace(location, std::move(check));
    Refuse_If(!isNew, "duplicate check identity");
    // Elements of a map don't move, so this reference stays valid while further checks are added.
    return place->second;
}

void ContentPlan_AddGlobalCheck(CheckTable& table, const GlobalCheck& check, const std::string& kind, const std::string& award,
                                const std::vector<CheckRoute>& races) {
    if (races.empty()) throw Refusal("global check without a race to earn it: " + check.name);
    PlanCheck& added = ContentPlan_AddCheckIdentity(table, {.location = check.location, .owner = "global", .kind = kind, .displayName = check.name});
    added.mayAlso = races;
    // The award is part of the comparison, so the copies take this check's award, whatever `races`
    // had.
    for (CheckRoute& route : added.mayAlso) route.award = award;
}

Json ContentPlan_FoldTerms(Json terms) {
    if (terms.size() == 1) return std::move(terms[0]);
    return {{"op", "all"}, {"terms", std::move(terms)}};
}
