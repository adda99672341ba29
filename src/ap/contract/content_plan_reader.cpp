/*
 * Fills a ContentPlan from a seed's JSON by running a fixed list of sections over one shared
 * ReaderTables. The sections defined here limit the size, check the top-level members, and index
 * the records by id for the sections that follow. A refusal is thrown through the loop, so a
 * section runs only if those before it accepted the plan.
 */
#include "ap/contract/content_plan_reader.h"

#include "ap/contract/location_catalogue.h"
#include "ap/contract/plan_features.h"
#include "ap/contract/plan_sections.h"
#include "core/text.h"

namespace {

constexpr std::size_t MostBytes = 16u << 20;
constexpr std::size_t RetailTracks = 18;
constexpr const char* Required[] = {"version",    "required_features", "packages", "tracks", "entries", "pads",
                                    "encounters", "requirements",      "checks",   "items",  "goal"};
// A new optional member must be added here; otherwise the count in `PlanSection_Frame` refuses
// plans that have it.
constexpr const char* Optional[] = {"track_checks", "item_packs",       "racers",      "capability",           "global_checks",
                                    "item_boxes",   "sanity",           "bosses",      "adventure_structure",  "quenna_shop",
                                    "pad_client",   "pad_requirements", "fixed_items", "track_ruling_sources", "room_compatibility"};

// The order matters: a section that looks up packages, tracks, entries, pads or requirements by id
// must come after `PlanSection_Indexes`, which fills those tables.
constexpr void (*Sections[])(ReaderTables&) = {
    PlanSection_Frame,       PlanSection_Options,      PlanSection_Members,    PlanSection_Settings,
    PlanSection_Indexes,     PlanSection_Requirements, PlanSection_Features,   PlanSection_FixedRequirements,
    PlanSection_Packages,    PlanSection_Pads,         PlanSection_Encounters, PlanSection_SharedChecks,
    PlanSection_Checks,      PlanSection_Items,        PlanSection_PadRules,   PlanSection_Goal,
    PlanSection_GarageRules,
};

}  // namespace

void PlanSection_Frame(ReaderTables& tables) {
    const Json& root = tables.root;
    // Comes first, so that a plan over this budget is refused before its whole text is built.
    ContentPlan_CheckJsonBudget(root);
    const Json text = root.dump();
    ContentPlan_Require(text.get_ref<const std::string&>().size() <= MostBytes, "serialized byte budget exceeded");
    // `text` is a JSON string that holds the plan's text, so this second `dump` adds the quotes
    // and escapes. The size limit applies to the text without them.
    tables.plan.quotedText = text.dump();

    const auto isPresent = [&root](const char* name) { return root.contains(name); };
    const auto optional = static_cast<std::size_t>(std::count_if(std::begin(Optional), std::end(Optional), isPresent));
    // With the 11 required members and 3 optional ones, the size must be 14. An unknown member in
    // place of a required one still passes here; `PlanSection_Members` then finds the missing
    // name.
    ContentPlan_Require(root.is_object() && root.size() == std::size(Required) + optional, "unsupported or incomplete record fields");
}

void PlanSection_Members(ReaderTables& tables) {
    for (const char* name : Required) ContentPlan_Require(tables.root.contains(name), "missing field: ", name);
    ContentPlan_Require(tables.root["version"] == 1, "unsupported required content-plan version");
}

// Titles that custom tracks without a "named_block" must not use: those of the disc's tracks, of Malgrim Vortex and of custom tracks with a "named_block".
static void reserveTitles(ReaderTables& tables) {
    // Titles are stored in lower case, so a title must be lowered before it is looked up here.
    std::set<std::string>& reserved = tables.roomTitles.reserved;
    for (std::size_t level = 0; level < RetailTracks; ++level) reserved.insert(Str_Lower(ids::LevelTable[level].title));
    reserved.insert(Str_Lower(VortexName));
    for (const auto& [id, track] : tables.tracks) {
        const Json* title = ContentPlan_Member(*track, "room_title");
        if (title && track->contains("named_block")) reserved.insert(Str_Lower(ContentPlan_CheckIdentityText(*title, PlanText::DisplayLabel)));
    }
}

void PlanSection_Indexes(ReaderTables& tables) {
    const Json& root = tables.root;
    tables.packages = ContentPlan_IndexRecordsById(root["packages"], 132);
    const Json* rulings = ContentPlan_Member(root, "track_ruling_sources");
    // The feature and the member must come together; either one alone is refused.
    ContentPlan_Require(Plan_RequiresFeature(root, "carried_track_rulings_v1") == (rulings != nullptr), "inconsistent carried track ruling feature");
    if (rulings) tables.plan.rulings = ValidateTrackRulingSources(*rulings);
    tables.tracks = ContentPlan_IndexRecordsById(root["tracks"], 151);
    // Needs `tables.tracks`, so it must stay below the line that fills it.
    reserveTitles(tables);
    tables.entries = ContentPlan_IndexRecordsById(root["entries"], 33);
    tables.pads = ContentPlan_IndexRecordsById(root["pads"], 32);
    tables.requirements = ContentPlan_IndexRecordsById(root["requirements"], 70);
}

void ContentPlanReader(const Json& root, ContentPlan& plan, const PlanEnvelope& envelope) {
    ReaderTables tables(root, plan, envelope);
    for (const auto section : Sections) section(tables);
}
