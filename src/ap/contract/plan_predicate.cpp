/*
 * Compiles a JSON condition into a flat list of nodes and evaluates such a list against what the
 * player holds and has checked. Nodes refer to their operands by index in the list, so one list
 * can hold many conditions, each known by the index of its root. Compiling only appends, which
 * keeps earlier indexes valid.
 */
#include "ap/contract/plan_predicate.h"

#include "core/refusal.h"

#include <algorithm>
#include <nlohmann/json.hpp>

namespace {

struct Form {
    std::string_view op;
    PredicateNode::Kind kind;
    const char *ids, *children;  // members that hold the condition's ids or operands; null: the condition has none
};
constexpr Form Forms[] = {
    {"count", PredicateNode::Count, "item", nullptr},
    {"sum", PredicateNode::Sum, "items", nullptr},
    {"distinct", PredicateNode::Distinct, "items", nullptr},
    {"checked", PredicateNode::Checked, "locations", nullptr},
    {"all", PredicateNode::All, nullptr, "terms"},
    {"any", PredicateNode::Any, nullptr, "terms"},
    {"quenna_banked", PredicateNode::QuennaBanked, nullptr, nullptr},
    {"always", PredicateNode::Always, nullptr, nullptr},
};

}  // namespace

// Operands are appended before the node that uses them, so the root comes last and its index is
// returned. An "all" of two counts, compiled into an empty list, takes indexes 0 and 1 for the
// counts and returns 2.
i32 CompileGoalPredicate(std::vector<PredicateNode>& nodes, const Json& predicate) {
    const std::string& op = predicate.at("op").get_ref<const std::string&>();
    const auto form = std::ranges::find(Forms, op, &Form::op);
    if (form == std::end(Forms)) throw Refusal("unsupported predicate " + op);
    // Built as a local, because the recursive calls below grow `nodes` and could invalidate a
    // reference into it. Without a "count" member the threshold stays 0.
    PredicateNode node = {.kind = form->kind, .count = 0, .ids = {}, .children = {}};
    if (form->children)
        for (const Json& term : predicate.at(form->children)) node.children.push_back(CompileGoalPredicate(nodes, term));
    if (form->ids) {
        const Json& ids = predicate.at(form->ids);
        node.ids = ids.is_array() ? ids.get<std::vector<i64>>() : std::vector<i64>{ids.get<i64>()};
    }
    if (node.kind == PredicateNode::Distinct) {  // an item that is named twice counts once
        // Sorting comes first because `unique` drops only neighbouring repeats.
        std::ranges::sort(node.ids);
        const auto repeats = std::ranges::unique(node.ids);
        node.ids.erase(repeats.begin(), repeats.end());
    }
    if (predicate.contains("count")) node.count = predicate["count"].get<i32>();
    nodes.push_back(std::move(node));
    return static_cast<i32>(nodes.size()) - 1;
}

bool EvaluatePredicate(const std::vector<PredicateNode>& nodes, i32 index, const PredicateWorld& world) {
    const PredicateNode& node = nodes[static_cast<std::size_t>(index)];
    const auto holds = [&](i32 child) { return EvaluatePredicate(nodes, child, world); };
    const auto isHeld = [&](i64 item) { return world.held(item) > 0; };
    switch (node.kind) {
    case PredicateNode::Always: return true;
    case PredicateNode::Count:
    // Adds up copies: 2 of one item and 1 of another make 3 here, but 2 under Distinct.
    case PredicateNode::Sum: {
        i64 sum = 0;
        for (const i64 item : node.ids) sum += world.held(item);
        return sum >= node.count;
    }
    case PredicateNode::Distinct: return std::ranges::count_if(node.ids, isHeld) >= node.count;
    case PredicateNode::Checked: return std::ranges::count_if(node.ids, world.isChecked) >= node.count;
    // With no operands, All holds and Any does not.
    case PredicateNode::All: return std::ranges::all_of(node.children, holds);
    case PredicateNode::Any: return std::ranges::any_of(node.children, holds);
    case PredicateNode::QuennaBanked: return world.bankOpen;
    }
    return false;
}
