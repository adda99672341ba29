/*
 * Reads slot data into a `SeedReading` and later puts that reading in the place of the loaded
 * seed. `SlotData_Read` first takes out the options listed here, lets `SlotDataEnvelope` judge the
 * rest together with the plan, and then adds the options, the win logic and the model. Problems in
 * the win logic or the model cost only that part, while other failures refuse the seed.
 * `SlotData_Apply` alone moves a reading into `g_seed`, and the last two functions swap the whole
 * global state out and back.
 */
#include "ap/contract/slot_data.h"

#include "ap/contract/admission.h"
#include "ap/contract/markerless_finish.h"
#include "ap/contract/slot_envelope.h"
#include "core/log.h"

#include <algorithm>

namespace {

// These options are removed before the others are checked. An option whose value has the wrong type stays, and the seed is refused.
constexpr struct {
    // The member pointer lets one loop in `applyOwnOptions` set all flags, so a new flag needs
    // just a row here and its member in `SlotOptions`.
    const char* name;
    bool SlotOptions::*target;
} Flags[] = {
    {"spoiler_items", &SlotOptions::spoilerItems},
    {"pad_hints_wait_for_spoiler", &SlotOptions::padHintsWaitForSpoiler},
    {"pad_hints_progression_only", &SlotOptions::padHintsProgressionOnly},
    {"shop_hints_progression_only", &SlotOptions::shopHintsProgressionOnly},
    {"pad_approach_hints", &SlotOptions::padApproachHints},
};
constexpr const char* Numbers[] = {"trap_display", "trap_display_salt", "shop_trap_items", "shop_trap_items_salt"};
constexpr const char *Looks = "character_looks", *Unused = "reserve_top_up";  // both are accepted, but change nothing in the game

// An empty list passes too.
bool areTexts(const Json& value) {
    return value.is_array() && std::all_of(value.begin(), value.end(), [](const Json& text) { return text.is_string(); });
}

// Gives the names of the options that are present with the right type. The caller removes exactly
// these, so this list decides what `SlotDataEnvelope` gets to see.
std::vector<const char*> ownOptionsIn(const Json& options) {
    std::vector<const char*> names;
    const auto take = [&](const char* name, auto isRight) {
        const Json* value = ContentPlan_Member(options, name);
        if (value && isRight(*value)) names.push_back(name);
    };
    const auto isFlag = [](const Json& value) { return value.is_boolean(); };
    for (const auto& flag : Flags) take(flag.name, isFlag);
    take(Unused, isFlag);
    for (const char* name : Numbers) take(name, [](const Json& value) { return value.is_number_integer(); });
    take(Looks, areTexts);
    return names;
}

void applyShopTraps(const Json& sent, SlotOptions& options) {
    const Json *count = ContentPlan_Member(sent, "shop_trap_items"), *salt = ContentPlan_Member(sent, "shop_trap_items_salt");
    i64 traps = 0, shuffle = 0;
    // Number and salt take effect together or not at all. With 2 items and a salt of -1, neither
    // member is changed.
    if (!count || !salt || !ContentPlan_ReadIntInRange(*count, 1, 3, traps) || !ContentPlan_ReadIntInRange(*salt, 0, INT32_MAX, shuffle)) return;
    options.shopTrapItems = static_cast<i32>(traps);
    options.shopTrapItemsSalt = static_cast<i32>(shuffle);
    ApLog_Print("[AP CFG] shop_trap_items=%d\n", options.shopTrapItems);
}

void applyTrapDisplay(const Json& sent, SlotOptions& options) {
    // A missing salt becomes -1, which makes display 2 unknown below. Display 1 needs no salt, and
    // 0 is stored for it.
    const i32 display = ContentPlan_ReadIntOr(sent, "trap_display", 0), salt = ContentPlan_ReadIntOr(sent, "trap_display_salt", -1);
    if (!display) return;
    const bool isKnown = display == 1 || (display == 2 && salt >= 0);
    if (!isKnown) return ApLog_Print("[AP CFG] trap_display=%d not understood -> traps look like traps\n", display);
    options.trapDisplay = display;
    options.trapDisplaySalt = display == 2 ? salt : 0;
    ApLog_Print("[AP CFG] trap_display=%d -> trap locations look like %s\n", display, display == 2 ? "progression or filler" : "progression");
}

// Runs only after `SlotDataEnvelope` has accepted the seed. By then a listed option of the wrong
// type has already led to a refusal, so the values found here have the types that `ownOptionsIn`
// tested.
void applyOwnOptions(const Json& sent, SlotOptions& options) {
    for (const auto& flag : Flags) options.*flag.target = ContentPlan_ReadIntOr(sent, flag.name, 0) != 0;
    if (options.padHintsWaitForSpoiler || options.padHintsProgressionOnly || options.shopHintsProgressionOnly)
        ApLog_Print("[AP CFG] hint filters: pad_wait_spoiler=%d pad_progression_only=%d shop_progression_only=%d\n", options.padHintsWaitForSpoiler,
                    options.padHintsProgressionOnly, options.shopHintsProgressionOnly);
    if (options.padApproachHints) ApLog_Print("[AP CFG] pad_approach_hints=1 -> approaching an open pad hints its open checks once\n");
    if (const Json* looks = ContentPlan_Member(sent, Looks))
        ApLog_Print("[AP CFG] character_looks: %d look(s) allowed in the item pool\n", static_cast<int>(looks->size()));
    applyShopTraps(sent, options);
    applyTrapDisplay(sent, options);
}

void refuseLogic(WinLogic& logic, const std::string& reason) {  // the seed stays playable, but the program doesn't know which checks are in logic
    constexpr std::size_t Longest = 159;
    // Drops whatever the parser had filled in before it failed. `reason` must therefore not be a
    // part of `logic`, or it would be emptied before it is copied.
    logic = {};
    logic.state = WinLogic::State::Refused;
    logic.refusal = reason.substr(0, Longest);
    ApLog_Print("[AP CFG] win_logic refused (%s): every race loss sends (0.2.3 rule)\n", logic.refusal.c_str());
}

// The parser can fail by returning false or by throwing. Both end in `refuseLogic`, because an
// exception that got as far as `SlotData_Read` would refuse the whole seed.
void parseLogic(const Json& block, WinLogic& logic) {
    LogicParseContext context{.logic = logic};
    bool isParsed = false;
    try {
        isParsed = ParseLogicBlock(context, block);
    } catch (const std::exception& failure) { context.error = *failure.what() ? failure.what() : "unexpected JSON shape"; }
    if (!isParsed) return refuseLogic(logic, context.error.empty() ? "unknown problem" : context.error);
    logic.state = WinLogic::State::Accepted;
    const auto count = [](const auto& list) { return static_cast<int>(list.size()); };
    ApLog_Print("[AP CFG] win_logic v%d: %d win check(s), %d region(s), %d famil%s, %d term(s), %d start item id(s)\n", logic.version, count(logic.checks),
                count(logic.regionRules), count(logic.families), logic.families.size() == 1 ? "y" : "ies", count(logic.terms), count(logic.start));
}

void applyLogic(const Json& slotData, WinLogic& logic) {
    const Json* block = ContentPlan_Member(slotData, "win_logic");
    if (!block) return ApLog_Print("[AP CFG] win_logic absent: every race loss sends (0.2.3 rule)\n");
    i64 version = 0;
    const Json* sent = ContentPlan_Member(*block, "version");
    // A block that is no object passes with version 0, so that the parser can judge it. The range
    // goes up to INT32_MAX to let versions above `NewestVersion` through to the state Newer
    // instead of refusing them here.
    const bool isKnown = !block->is_object() || (sent && ContentPlan_ReadIntInRange(*sent, 1, INT32_MAX, version));
    if (!isKnown) return refuseLogic(logic, "version is missing or not 1..2");
    logic.version = static_cast<i32>(version);
    if (version <= WinLogic::NewestVersion) return parseLogic(*block, logic);
    logic.state = WinLogic::State::Newer;
    ApLog_Print("[AP CFG] win_logic version %d is newer than this client (%d): every race loss sends (0.2.3 rule)\n", logic.version, WinLogic::NewestVersion);
}

// Builds the model for `RunContentPlanSweep`. If the plan can't be compiled, the seed is played without the model.
void compilePlan(const Json& plan, SeedReading& seed) {
    // Caught here, since `SlotData_Read` would turn the exception into a refusal of the seed.
    try {
        seed.model = CompileContentPlan(plan, seed.hits.present ? &seed.hits : nullptr);
    } catch (const std::exception& failure) { ApLog_Print("[AP VERIFY] content-plan sweep refused: %s\n", failure.what()); }
}

void readSeed(const Json& slotData, SeedReading& seed) {
    const Json* sent = ContentPlan_Member(slotData, "vek_options");
    // A copy, because options are erased from it. The values themselves are read later from
    // `sent`, which stays complete.
    Json seedOptions = sent ? *sent : Json();
    const std::vector<const char*> own = ownOptionsIn(seedOptions);
    // Must be read before the loop erases the option. The search in `own` comes first because `[]`
    // would add an empty entry to `seedOptions` if the option were missing.
    const bool isSpoiled = std::find(own.begin(), own.end(), std::string_view("spoiler_items")) != own.end() && seedOptions["spoiler_items"] == true;
    for (const char* name : own) seedOptions.erase(name);
    // False means that there is no plan at all. The reading then keeps schema 0 and no refusal, so
    // applying it just unloads the seed.
    if (!SlotDataEnvelope(slotData, seedOptions, isSpoiled, seed)) return;

    if (!own.empty()) applyOwnOptions(*sent, seed.options);
    // `sent` can't be null from here on: the envelope has accepted the slot data only with
    // "vek_options" as an object.
    seed.options.boxLocations = ContentPlan_ReadIntOr(*sent, "box_locations", 0) != 0;
    applyLogic(slotData, seed.logic);
    ContentPlan_Require(ContentPlan_IsExportedFinishTrue(slotData["content_plan"], seed), "markerless finish differs from the exported rules");
    compilePlan(slotData["content_plan"], seed);
}

}  // namespace

std::shared_ptr<SeedReading> SlotData_Read(const Json& slotData) {
    auto seed = std::make_shared<SeedReading>();
    // Reading succeeds or fails as a whole. On failure the parts read so far are dropped, so the
    // result has schema 0 and carries nothing but the reason.
    try {
        readSeed(slotData, *seed);
    } catch (const std::exception& refusal) {
        *seed = {};
        seed->refusal = std::string("content_plan: ") + refusal.what();
    }
    return seed;
}

void SlotData_Apply(const std::shared_ptr<SeedReading>& seed) {
    // Counts each call, also one that unloads the seed or brings a refused one.
    ++g_seed.applyGeneration;
    g_seed.refusalText.clear();
    const RoomBinding last = g_seed.binding;  // kept, because the new seed may belong to the same room after a lost connection
    ContentPlan_Clear();
    // Assigns only the `SeedReading` part of `g_seed`, so the generation and the binding aren't
    // overwritten by it. Null gives an empty reading.
    static_cast<SeedReading&>(g_seed) = seed ? std::move(*seed) : SeedReading();
    // Also sets `isBound` and `isRejected` back to false, so a plan must be bound to its room
    // again after each call, even if the binding is kept.
    g_seedStatus = {.schema = g_seed.schema, .hasPlan = g_seed.schema > 0};
    if (g_seed.schema) g_seed.binding = last;
    // Must come last: the new status above would wipe the rejected mark, and the text was emptied
    // at the start.
    if (!g_seed.refusal.empty()) ContentPlan_ReportRejection(g_seed.refusal);
}

struct SetAsideSeed {
    SeedState seed;
    SeedStatus status;
};

std::shared_ptr<SetAsideSeed> SlotData_SetAside() {
    auto aside = std::make_shared<SetAsideSeed>(SetAsideSeed{.seed = std::move(g_seed), .status = g_seedStatus});
    // Moving out of `g_seed` leaves its texts in an unspecified state, so the binding is copied
    // back.
    g_seed.binding = aside->seed.binding;  // kept, because the next seed may belong to the same room
    g_seed.applyGeneration = aside->seed.applyGeneration;
    return aside;
}

// `seed` must not be null. Its contents are moved out, so it can be taken back only once.
void SlotData_TakeBack(const std::shared_ptr<SetAsideSeed>& seed) {
    g_seed = std::move(seed->seed);
    g_seedStatus = seed->status;
}
