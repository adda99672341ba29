// ap-state.json: the current state of the game for trackers and for support.
#include "ap/contract/content_plan.h"
#include "ap/contract/entry_progress.h"
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/author_mode.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/features.h"
#include "ap/runtime/frame_watchdog.h"
#include "ap/runtime/held_places.h"
#include "ap/runtime/item_log.h"
#include "ap/runtime/race_podium.h"
#include "ap/runtime/race_rules.h"
#include "ap/runtime/received_items.h"
#include "ap/runtime/seed_garages.h"
#include "ap/runtime/status_text.h"
#include "ap/session/ap_session.h"
#include "core/file_writer.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "core/ids/pad_number.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_states.h"
#include "game/world/scene/mask_hint.h"
#include <bit>

using namespace ids;

// The save step reports true for FileError::None and false for any other result. write() asks for
// the last result of this same writer slot before it decides to skip an unchanged text.
static void ApState_WriteFile(const std::string& text) {  // written in the background, so that no frame waits for the disk
    const auto save = [](Bytes data) { return File_WriteReplaceOrDirect("ap-state.json", data) == FileError::None; };
    BackgroundWriter_Enqueue(WriterSlot::State, save, {reinterpret_cast<const u8*>(text.data()), text.size()});
}

namespace {
// Counted in calls of write(), not in milliseconds: the text is rebuilt on every 60th call.
constexpr i32 Period = 60;
// A fixed number for "locations_total". It is not derived from the loop in writeLocations(), so a
// change to the reward bits does not change it.
constexpr i32 RewardLocations = 101;

// The level seen by the latest call of write() and the different one before it. Both are -1 until
// a level has been seen.
struct Level {
    i32 now = -1, before = -1;
};
Level s_level;
// Until a first race has ended, the file shows track -1, placement -1 and type "unknown".
FinishedRace s_race = {-1, -1, RaceKind::Unknown};
StatusText s_text;
// The text last handed to the background writer, kept so that the same state is not written again.
std::string s_written;
i32 s_calls;

// Walks the reward bits and adds 1 for each one whose location is checked. Bits without a location
// are passed over, so the session is never asked about Loc::None.
void writeLocations(StatusText& t) {
    i32 checked = 0;
    for (int bit = 0; bit < RewardBit::Count; ++bit)
        if (const i64 location = Loc::ofRewardBit(bit); location != Loc::None) checked += ApSession_IsLocationChecked(location);
    t.number("locations_checked", checked);
    t.number("locations_total", RewardLocations);
}

// "debounce_ms" is a constant, written beside "cand_ms" so that a reader of the file can compare
// the time held so far with the time needed.
void writeHeld(StatusText& t) {
    const HeldPlaces& held = HeldPlaces_Get();
    t.number("live_position", held.live);
    t.open("held");
    t.number("cand_pos", held.candidate);
    t.number("cand_ms", held.heldMs);
    t.number("best_pos", held.best);
    t.number("countdown_seen", held.countdownSeen);
    t.number("debounce_ms", HeldPlaces::HoldMs);
    t.close();
}

// "codes", "exists" and "checked" are parallel lists: the same index means the same podium place
// in all three. The last two reuse the id array type but hold just 0 or 1.
void writePodium(StatusText& t, const GameState& game) {
    const RacePodium podium = RacePodium_Current();
    PodiumIds exists, checked;
    for (std::size_t i = 0; i < podium.ids.size(); ++i) {
        // A negative id stands for no location. The test comes first so that the session is not
        // asked about it, and both flags stay 0.
        exists[i] = podium.ids[i] >= 0 && ApSession_IsSlotLocation(podium.ids[i]);
        checked[i] = podium.ids[i] >= 0 && ApSession_IsLocationChecked(podium.ids[i]);
    }
    t.open("podium_current_track");
    t.number("enabled", ContentPlan_IsBound() && ContentPlan_Get().trackChecks.podiumRungs);
    t.number("track", ApRace_ReportedLevel(game));
    t.numbers("codes", podium.ids);
    t.numbers("exists", exists);
    t.numbers("checked", checked);
    t.close();
}

void writeLastRace(StatusText& t) {
    // Indexed by the value of RaceKind, so the order here must follow that enum, and a new kind
    // needs a name here as well.
    constexpr const char* Kinds[] = {"unknown", "trophy", "boss", "relic", "crystal", "token"};
    t.open("last_race");
    t.number("track", s_race.track);
    t.number("placement", s_race.place);
    t.word("type", Kinds[int(s_race.kind)]);
    t.close();
}

// Recognises the driver's state by comparing the function in its EnterState slot with two known
// ones. A missing driver and an empty slot get names of their own, so that the two cases can be
// told apart in the file.
const char* nameOfStep(const Driver* driver) {
    if (!driver) return "no_driver";
    const auto step = driver->steps[DriverSlot::EnterState];
    return !step                                        ? "null"
           : step == callback<Driver_EnterDrivingState> ? "driving_init"
           : step == callback<Driver_EnterHeldState>    ? "freeze_end_event_init"
                                                        : "other";
}

void writeDiagnosis(StatusText& t, const GameState& game) {
    // Shifted by one to make room for a missing driver: state -1 reads entry 0, "no_driver", and
    // state 10 reads entry 11, "warp_pad". With 13 names, state 12 would need entry 13, so it
    // falls back to "unknown".
    constexpr const char* States[] = {"no_driver", "normal",  "crashing", "drifting",   "spinning", "engine_revving", "mask_grabbed",
                                      "blasted",   "unknown", "unknown",  "antivshift", "warp_pad", "freeze"};
    const Driver* const driver = game.drivers[0];
    const i32 state = driver ? driver->kartState : -1;
    t.open("diag");
    t.number("kart_state", state);
    t.word("kart_state_name", state + 1 < i32(std::size(States)) ? States[state + 1] : "unknown");
    t.word("init_func", nameOfStep(driver));
    // Writes the masked pause bits themselves, so a paused game gives a nonzero number that need
    // not be 1.
    t.number("pause_state", game.gameMode & GameMode::AnyPause);
    t.number("active_menu", Globals().activeMenu != nullptr);
    t.number("zeno_hint_state", Hint_Sequence().state);
    t.number("loading_stage", Globals().loadStep);
    // The features add their own fields here, inside the open "diag" object. Whatever they open
    // they must also close, or the close() below would end the wrong object.
    Features_WriteStatus(t);
    // Keys are given twice, from the received items and from the game's own completion data, so
    // that a difference between the two shows up in the file.
    t.number("received_keys", ApItems_CountKeys());
    t.number("profile_keys", game.completion.keys);
    t.close();
}

void writeTransition(StatusText& t, const GameState& game) {
    t.open("transition");
    t.number("level_id", game.levelId);
    t.number("prev_level_id", s_level.before);
    t.number("podium_reward_id", game.sceneWord);
    t.number("game_mode1", game.gameMode);
    t.number("game_mode2", game.gameMode2);
    t.number("freeze_door", (game.gameMode2 & GameMode2::FreezeDoor) != 0);
    t.number("freeze_podium", (game.gameMode2 & GameMode2::FreezePodium) != 0);
    t.number("spawn_at_boss", (game.gameMode2 & GameMode2::SpawnAtBoss) != 0);
    t.number("driver_present", game.drivers[0] != nullptr);
    // 0 can mean no flags or no driver; "driver_present" above tells which.
    t.number("driver_actions", game.drivers[0] ? game.drivers[0]->kartFlags : 0);
    // "diag" is nested in "transition", so this call has to stay before the close().
    writeDiagnosis(t, game);
    t.close();
}

void writeOptions(StatusText& t) {
    const SlotOptions& options = ContentPlan_Options();
    // Declares two things: a default-built set of boss rules, and a reference that points to the
    // plan's bosses or, with no plan bound, to that default. The fields below can then be written
    // in either case.
    const PlanBosses none, &bosses = ContentPlan_IsBound() ? ContentPlan_Get().bosses : none;
    t.open("options");
    // The same value goes out under two keys, "goal" and "goal_zyrox".
    t.number("goal", options.goalZyrox);
    t.number("goal_zyrox", options.goalZyrox);
    t.number("goal_bosses", options.goalBosses);
    t.number("goal_gems", options.goalGems);
    t.number("zyrox_final_unlock", bosses.zyroxFinalUnlock);
    t.number("zyrox_final_count", bosses.zyroxFinalCount);
    // These keys carry a constant 0 and say nothing about the seed's settings.
    for (const char* const unused : {"schema_newer", "warppad_unlock_mode", "bossgarage_mode", "shuffle_warp_pads"}) t.number(unused, 0);
    t.close();
}

// Writes two objects from two sources: "game_counters" from the game's completion data,
// "received_items" from the items the session has delivered.
void writeCounts(StatusText& t, const Completion& held) {
    const i32* const c = held.colours;
    // Leaves out purple, which is counted as crystals. With colours 2, 1, 0, 3 and one crystal,
    // "tokens_regular" is 6 and "tokens" is 7.
    const i32 regular = c[0] + c[1] + c[2] + c[3];
    t.open("game_counters");
    t.number("trophies", held.trophies);
    t.number("relics", held.relics);
    t.number("keys", held.keys);
    t.number("tokens", regular + held.crystals);
    t.number("tokens_regular", regular);
    constexpr const char* Colours[] = {"tokens_red", "tokens_green", "tokens_blue", "tokens_yellow"};
    for (int i = 0; i < 4; ++i) t.number(Colours[i], c[i]);
    t.number("tokens_purple", held.crystals);
    t.number("completion_pct", held.total);
    t.close();
    t.open("received_items");
    // Steps through the item numbers, so every number from Trophy to Key must be an item that has
    // a progress name.
    for (i32 item = Items::Trophy; item <= Items::Key; ++item) t.number(ApItem_ProgressName(item), ApItems_Count(Items::id(item)));
    t.close();
}

i32 heldFor(const PlanPad::Rule& rule) { return ApProgress_CountForRule(rule, ApEntry_Progress()); }

// `families` is a set of bits in which bit n stands for item number n.
struct RequirementName {
    u32 families;
    const char* name;
};
const char* requirementName(const PlanPad::Rule& rule) {
    // Sets the bits from `first` to `last`, both included. For 3 and 5: (2 << 5) - (1 << 3) = 64 -
    // 8 = 56, which is bits 3, 4 and 5.
    constexpr auto group = [](i32 first, i32 last) { return (2u << last) - (1u << first); };
    constexpr RequirementName Names[] = {{1u << Items::Trophy, "trophy"},
                                         {1u << Items::Key, "key"},
                                         {1u << Items::SapphireRelic, "sapphire_relic"},
                                         {1u << Items::GoldRelic, "gold_relic"},
                                         {1u << Items::PlatinumRelic, "platinum_relic"},
                                         {group(Items::RedToken, Items::PurpleToken), "any_token"},
                                         {group(Items::SapphireRelic, Items::PlatinumRelic), "any_relic"},
                                         {group(Items::RedGem, Items::PurpleGem), "any_gem"}};
    if (!rule.present) return "none";
    // The whole set must be equal, so the order of the rows does not matter, and a rule that
    // accepts just two of the three relics does not pass for "any_relic".
    for (const RequirementName& row : Names)
        if (row.families == rule.families) return row.name;
    // An empty set or an unlisted mixture has no name. What remains after this line is a single
    // bit outside the table, split into token and gem by its place below or from RedGem on.
    if (std::popcount(rule.families) != 1) return "?";
    return rule.families < 1u << Items::RedGem ? "token" : "gem";
}

i32 colourOf(const PlanPad::Rule& rule) {  // from 0 (red) to 4 (purple); -1: any colour, or neither a token nor a gem
    // With exactly one bit set, the number of trailing zeros is the item number. A set of several
    // colours has no single colour and gives -1.
    const i32 item = std::popcount(rule.families) == 1 ? std::countr_zero(rule.families) : -1;
    if (item >= Items::RedGem && item <= Items::PurpleGem) return item - Items::RedGem;
    return item >= Items::RedToken && item <= Items::PurpleToken ? item - Items::RedToken : -1;
}

// Writes the same four fields for either stage of a pad; `isSecond` picks the row of key names.
void writeRequirement(StatusText& t, const PlanPad::Rule& rule, bool isSecond, i32 keys) {
    constexpr const char* Keys[2][4] = {{"req_type", "count", "colour", "unlocked"}, {"stage2_req_type", "stage2_count", "stage2_colour", "stage2_unlocked"}};
    t.word(Keys[isSecond][0], requirementName(rule));
    t.number(Keys[isSecond][1], rule.count);
    t.number(Keys[isSecond][2], colourOf(rule));
    // Both conditions must hold: enough keys, and the rule's count reached. Without a rule the
    // keys alone decide.
    t.number(Keys[isSecond][3], ApItems_CountKeys() >= keys && (!rule.present || heldFor(rule) >= rule.count));
}

void writePadRow(StatusText& t, i32 pad) {
    // Stands in for a pad without a record, so that its row is still written, with default values.
    // It is static because `plan` is a reference.
    static const PlanPad none;
    const PlanPad* const record = ContentPlan_GetTrackRecord(pad);
    const PlanPad& plan = record ? *record : none;
    const i32 destination = ContentPlan_MapPad(pad);
    // The range is tested before the table is indexed, since a destination may lie outside the
    // level table.
    const bool isTrack = destination >= 0 && destination < LevelCount && LevelTable[std::size_t(destination)].apTrack >= 0;
    const i64 trophy = plan.vortex ? Loc::Vortex::Trophy : isTrack ? Loc::trophy(LevelTable[std::size_t(destination)].apTrack) : Loc::None;
    t.open();
    t.number("pad", pad);
    t.number("dest", destination);
    writeRequirement(t, plan.rule, false, plan.keys);
    writeRequirement(t, plan.secondStageRule, true, plan.keys);
    // Three values: -1 for a pad without a trophy location, otherwise 0 or 1.
    t.number("trophy_checked", trophy == Loc::None ? -1 : ApSession_IsLocationChecked(trophy));
    t.close();
}

// Adds the cup's fields to the pad object that writeContentPad() has open. The lists follow the
// order of the legs, and "cup_leg_rungs" holds one inner list per leg, written with an empty key
// because list elements have no name.
void writeCup(StatusText& t, const PlanPad& pad) {
    std::array<i64, PlanPad::CupLegs> wins{}, quenna{};
    for (std::size_t leg = 0; leg < pad.legs.size(); ++leg) {
        wins[leg] = pad.legs[leg].location;
        quenna[leg] = pad.legs[leg].quennaLocation;
    }
    t.number("cup", pad.winLocation);
    t.number("cup_sweep", pad.sweepLocation);
    t.numbers("cup_legs", wins);
    t.numbers("cup_leg_quenna", quenna);
    t.openList("cup_leg_rungs");
    for (const PlanCupLeg& leg : pad.legs) t.numbers({}, leg.podiumLocations);
    t.closeList();
}

void writeContentPad(StatusText& t, const PlanPad& pad) {
    // Runs parallel to `letterItems`: entry i is how often the item of letter i has been received.
    std::array<i32, 3> received{};
    for (std::size_t i = 0; i < received.size(); ++i) received[i] = ApItems_Count(pad.letterItems[i]);
    t.open();
    t.number("pad", pad.physical);
    t.number("keys", pad.keys);
    t.number("rule_mask", pad.rule.families);
    t.number("rule_count", pad.rule.count);
    t.number("rule_owned", heldFor(pad.rule));
    t.number("open", heldFor(pad.rule) >= pad.rule.count && ApItems_CountKeys() >= pad.keys);
    t.numbers("modes", pad.modes);
    t.number("mode_count", pad.modeCount);
    t.number("stage2_mask", pad.secondStageRule.families);
    t.number("stage2_count", pad.secondStageRule.count);
    t.number("stage2_owned", heldFor(pad.secondStageRule));
    // Compares the second rule's count alone. "stage2_unlocked" in the pad rows also asks for the
    // keys.
    t.number("stage2_open", heldFor(pad.secondStageRule) >= pad.secondStageRule.count);
    t.numbers("rungs", pad.podiumLocations);
    t.number("quenna", pad.quennaLocation);
    t.number("quenna_modes", pad.quennaModes);
    t.numbers("letters", pad.letterLocations);
    t.numbers("letter_items", pad.letterItems);
    t.numbers("letters_received", received);
    t.number("perfect", pad.perfectLocation);
    t.number("malgrim", pad.vortex);
    if (pad.isCup) writeCup(t, pad);
    t.close();
}

// The track and cup rows are written even without a plan. "content_pads" is left out entirely
// then, so a reader must expect that key to be absent.
void writePads(StatusText& t) {
    constexpr i32 TrackPads = 28, Cups = 5;
    t.openList("pads");
    for (i32 pad = 0; pad < TrackPads; ++pad) writePadRow(t, pad);
    t.closeList();
    t.openList("cup_pads");
    for (i32 cup = 0; cup < Cups; ++cup) writePadRow(t, PadNumber::GemCup0 + cup);
    t.closeList();
    if (!ContentPlan_IsBound()) return;
    t.openList("content_pads");
    // Pads without an entry are skipped, so the position in this list is not the pad number; the
    // "pad" field gives it.
    for (const PlanPad& pad : ContentPlan_Get().pads)
        if (pad.hasEntry) writeContentPad(t, pad);
    t.closeList();
}

// With a plan, the boss's own unlock rule decides. Without one, the answer is the same for all
// bosses: as many keys as there are garages.
bool isBossOpen(i32 boss) { return ContentPlan_IsBound() ? ApCup_IsLegUnlocked(boss) : ApItems_KeysHeld() >= PlanGoal::Garages; }

void writeBosses(StatusText& t) {
    constexpr const char* Names[] = {"loony_lope", "grand_ogu", "scaly_sal", "dapperton", "zyrox"};
    t.openList("bosses");
    for (i32 boss = 0; boss < i32(std::size(Names)); ++boss) {
        // Guards the index into `garages`. A boss without a garage, or any boss while no plan is
        // bound, is written with a default-built rule.
        const bool hasRule = boss < PlanGoal::Garages && ContentPlan_IsBound();
        const PlanGarageRule rule = hasRule ? ContentPlan_Get().goal.garages[std::size_t(boss)] : PlanGarageRule{};
        t.open();
        t.word("boss", Names[boss]);
        t.number("req_type", rule.kind);
        t.number("count", rule.count);
        t.number("met", isBossOpen(boss));
        t.close();
    }
    t.closeList();
}

// Rebuilds the whole text from nothing in one outer object. Each section closes what it opens, so
// sections can be moved, but none may be put after the last close().
void writeAll(StatusText& t, const GameState& game) {
    const bool isLoaded = ContentPlan_IsSeedLoaded();
    t.clear();
    t.open();
    t.number("schema_active", isLoaded);
    t.open("doors");
    t.number("ready", isLoaded && ApSession_IsDoorStateSynced());
    t.number("history_and_pending", ApSession_GetOpenedDoorBits());
    t.number("session", ApSession_GetDoorSessionBits());
    t.number("keys", ApItems_CountKeys());
    t.close();
    t.number("in_adventure", (game.gameMode & GameMode::Adventure) != 0);
    t.number("connected_slot", ApSession_GetSlotNumber());
    writeLocations(t);
    writeHeld(t);
    writePodium(t, game);
    writeLastRace(t);
    writeTransition(t, game);
    writeOptions(t);
    writeCounts(t, game.completion);
    writePads(t);
    writeBosses(t);
    t.close();
}

void write(GameState& game) {
    // Must run on each call, before the return below, or a level visited between two writes would
    // be missed. With now = 5 and before = 2, entering level 9 gives now = 9 and before = 5.
    if (game.levelId != s_level.now) s_level = {game.levelId, s_level.now};
    // The counter goes on while author mode is on, although nothing is written then.
    if (++s_calls % Period || ApAuthor_IsOn()) return;
    const ApPerfStage stage(ApStage::Dump);
    writeAll(s_text, game);
    // An equal text is skipped only if the last write succeeded. `s_written` is set before the
    // result is known, so without the second test a failed write would not be repeated until the
    // state changed.
    if (s_text.text() == s_written && BackgroundWriter_LastResult(WriterSlot::State)) return;
    s_written = s_text.text();
    ApState_WriteFile(s_written);
}

// Keeps the race for the next periodic write; it stays in the file until another race ends.
void note(const FinishedRace& race) { s_race = race; }
}  // namespace

extern const ApFeature ApStatusFile{.frame = write, .raceEnd = note};
