// Conditions in a seed's plan, for example about held items or checked locations.
#pragma once
#include "core/types.h"
#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <vector>

using Json = nlohmann::json;

struct PredicateNode {
    enum Kind { Always, Count, Sum, Distinct, Checked, All, Any, QuennaBanked } kind = Always;
    i32 count = 0;
    std::vector<i64> ids;       // item ids; location ids for Checked
    std::vector<i32> children;  // operands of All and Any: indexes of earlier nodes in the same list
};
i32 CompileGoalPredicate(std::vector<PredicateNode>& nodes, const Json& predicate);  // returns the index of the new node; throws for an unknown predicate

struct PredicateWorld {
    std::function<i32(i64 item)> held;
    std::function<bool(i64 location)> isChecked;
    bool bankOpen = false;  // true: the player can reach a race in which Quenna can be banked
};
bool EvaluatePredicate(const std::vector<PredicateNode>& nodes, i32 node, const PredicateWorld& world);
