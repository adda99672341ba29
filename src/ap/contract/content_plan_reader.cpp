#include "ap/contract/content_plan_reader.h"

#include "ap/contract/plan_sections.h"

namespace {

constexpr std::size_t MostBytes = 16u << 20;
constexpr const char* Required[] = {"version",    "required_features", "packages", "tracks", "entries", "pads",
                                    "encounters", "requirements",      "checks",   "items",  "goal"};
constexpr const char* Optional[] = {"track_checks", "item_packs",       "racers",      "capability",           "global_checks",
                                    "item_boxes",   "sanity",           "bosses",      "adventure_structure",  "quenna_shop",
                                    "pad_client",   "pad_requirements", "fixed_items", "track_ruling_sources", "room_compatibility"};

constexpr void (*Sections[])(ReaderTables&) = {
    PlanSection_Frame,    PlanSection_Options,    PlanSection_Requirements, PlanSection_Features, PlanSection_Packages,
    PlanSection_Pads,     PlanSection_Encounters, PlanSection_SharedChecks, PlanSection_Checks,   PlanSection_Items,
    PlanSection_PadRules, PlanSection_Goal,       PlanSection_GarageRules,
};

}  // namespace

void PlanSection_Frame(ReaderTables& tables) {
    const Json& root = tables.root;
    ContentPlan_CheckJsonBudget(root);
    tables.plan.text = root.dump();
    ContentPlan_Require(tables.plan.text.size() <= MostBytes, "serialized byte budget exceeded");

    const auto isPresent = [&root](const char* name) { return root.contains(name); };
    const auto optional = static_cast<std::size_t>(std::count_if(std::begin(Optional), std::end(Optional), isPresent));
    ContentPlan_Require(root.is_object() && root.size() == std::size(Required) + optional, "unsupported or incomplete record fields");
}

void ContentPlanReader(const Json& root, ContentPlan& plan, const PlanEnvelope& envelope) {
    ReaderTables tables(root, plan, envelope);
    for (const auto section : Sections) section(tables);
}
