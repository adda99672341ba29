// Sorts the requirements of the pads by the kinds that their ids name, and refuses unknown requirements.
#include "ap/contract/plan_sections.h"

#include "core/ids/item.h"

namespace {

constexpr std::size_t Pads = 32, FixedRecords = 5;  // FixedRecords: the requirements "free" and one to four Keys
constexpr std::string_view Gates[] = {"boss:0", "boss:1", "boss:2", "boss:3", "zyrox:first", "zyrox:final"};
constexpr const char* Modes[] = {"vanilla", "randomized", "random_without_4_keys"};

void readMode(const Json& section, PadRequirementMode& mode) {
    ContentPlan_Require(section.is_object(), "pad_requirements must be a mapping");
    ContentPlan_CheckRecordFields(section, {"mode"});
    mode = PadRequirementMode(ContentPlan_ReadByRule(section["mode"], rule::word(Modes[0], Modes[1], Modes[2]), "pad_requirements.mode is unknown"));
}

// A present name must be true, and false is refused. Line for line, presence therefore means the
// same as the value, and contains() is enough to fill the flags.
void readFixedItems(const Json& section, ReaderTables& tables) {
    ContentPlan_Require(section.is_object() && !section.empty(), "fixed_items must be a nonempty mapping");
    for (const auto& [name, value] : section.items())
        ContentPlan_Require((name == "keys" || name == "gems" || name == "zyrox_1_filler") && value == true,
                            "fixed_items holds keys, gems and zyrox_1_filler, true when present");
    tables.fixedItems = {.keys = section.contains("keys"), .gems = section.contains("gems"), .zyrox1Filler = section.contains("zyrox_1_filler")};
}

// Files one id under its pad. Each prefix has seven characters, so a length of 8 to 10 leaves one
// to three digits, which fits the range 0 to 999: "stage2:113" puts pad 113 into
// stage2Requirements. If two ids give the same number in one family, emplace fails and the plan is
// refused, so no record is silently dropped.
void addPadRequirement(const std::string& id, ReaderTables& tables) {
    // The pairs hold references, so an emplace through this constant array still writes to the
    // maps in `tables`.
    const std::pair<std::string_view, std::map<i32, std::string>&> families[] = {
        {"stage2:", tables.stage2Requirements}, {"stage1:", tables.stage1Requirements}, {"manual:", tables.manualRequirements}};
    const auto family = std::find_if(std::begin(families), std::end(families), [&id](const auto& one) { return id.starts_with(one.first); });
    ContentPlan_Require(family != std::end(families) && id.size() >= 8 && id.size() <= 10, "unknown requirement record: ", id);
    i32 pad = 0;
    ContentPlan_Require(ContentPlan_ParseKeyNumber(std::string_view(id).substr(family->first.size()), 0, 999, pad), "malformed pad requirement id");
    ContentPlan_Require(family->second.emplace(pad, id).second, "duplicate pad requirement");
}

// Leaves "free" and the ids with "keys:" to PlanSection_FixedRequirements and only counts the
// gates of bosses. Whatever remains must be a requirement of a pad.
void sortRecords(ReaderTables& tables) {
    std::size_t gates = 0;
    for (const auto& [id, record] : tables.requirements) {
        if (id == "free" || id.starts_with("keys:")) continue;
        if (std::find(std::begin(Gates), std::end(Gates), id) != std::end(Gates))
            ++gates;
        else
            addPadRequirement(id, tables);
    }
    const std::size_t ofPads = tables.manualRequirements.size() + tables.stage1Requirements.size() + tables.stage2Requirements.size();
    // The loop skips every id that starts with "keys:", but the size of the registry includes it.
    // With 3 records of pads and 2 gates the registry must hold 3 + 2 + 5 = 10 records, so an
    // additional "keys:9" makes 11 and is refused. If "keys:9" took the place of "keys:4", the sum
    // would still fit, and PlanSection_FixedRequirements would miss "keys:4".
    ContentPlan_Require(ofPads + gates + FixedRecords == tables.requirements.size(), "requirement registry mismatch");
}

}  // namespace

void PlanSection_Requirements(ReaderTables& tables) {
    const Json *mode = ContentPlan_Member(tables.root, "pad_requirements"), *fixed = ContentPlan_Member(tables.root, "fixed_items");
    if (mode) readMode(*mode, tables.padRequirementMode);
    if (fixed) readFixedItems(*fixed, tables);
    ContentPlan_Require(tables.pads.size() == Pads && tables.requirements.size() >= FixedRecords, "physical pad or requirement registry mismatch");
    sortRecords(tables);
    // Has to follow sortRecords, which fills the maps that this check and the next one read.
    ContentPlan_Require(mode || tables.stage1Requirements.empty(), "a stage 1 record needs the pad_requirements record");
    // PadRequirement returns one requirement for a pad and looks at the manual ones first, so a
    // drawn requirement on the same pad would never take effect.
    for (const auto& [pad, id] : tables.manualRequirements)
        ContentPlan_Require(!tables.stage1Requirements.contains(pad), "a manual rule and a drawn requirement on one pad");
}

// Compares complete records, so a wrong id, another predicate or an additional field is refused.
// For "keys:3" the predicate must count 3 of the item Key.
void PlanSection_FixedRequirements(ReaderTables& tables) {
    const auto require = [&tables](const std::string& id, Json predicate) {
        const Json* record = RecordIndex_Find(tables.requirements, id);
        ContentPlan_Require(record && *record == Json{{"id", id}, {"predicate", std::move(predicate)}}, "physical hub requirement mismatch");
    };
    require("free", {{"op", "always"}});
    for (int keys = 1; keys < static_cast<int>(FixedRecords); ++keys)
        require("keys:" + std::to_string(keys), {{"op", "count"}, {"item", ids::Items::id(ids::Items::Key)}, {"count", keys}});
}
