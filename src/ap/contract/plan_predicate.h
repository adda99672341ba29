// What pads, garages and the goal ask for, as the seed's plan writes it: small trees of conditions over items and checked locations.
#pragma once
#include "core/types.h"
#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <vector>

using Json = nlohmann::json;

struct PredicateNode {
    enum Kind { Always, Count, Sum, Distinct, Checked, All, Any, QuennaBanked } kind = Always;
    i32 count = 0;
    std::vector<i64> ids;       // items, or locations of Checked
    std::vector<i32> children;  // of All and Any; they lie before this node
};
i32 CompileGoalPredicate(std::vector<PredicateNode>& nodes, const Json& predicate);  // its place; throws for an unknown one

struct PredicateWorld {
    std::function<i32(i64 item)> held;
    std::function<bool(i64 location)> isChecked;
    bool bankOpen = false;  // there is a race in which Quenna can be banked
};
bool EvaluatePredicate(const std::vector<PredicateNode>& nodes, i32 node, const PredicateWorld& world);
