/*
 * Puts objects into a race that the level itself lacks: crates from a track fill, the three
 * letters and the arena crystals. When a level is loaded, the models these objects need are
 * borrowed; when the race starts, the objects are created from the model table, so a model missing
 * there makes its set fail. Sets are placed whole or not at all. Both steps work out anew which
 * fill and which extras apply, so their conditions must agree. Collected crystals are turned into
 * location checks by their order.
 */
#include "ap/runtime/track_objects.h"

#include "ap/content/borrowed_models.h"
#include "ap/content/box_model.h"
#include "ap/content/model_reader.h"
#include "ap/content/track_places.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_entry.h"
#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/log.h"
#include "game/asks/crates.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/world/hazards/added_objects.h"
#include "game/world/hazards/level_crates.h"

#include <algorithm>
#include <utility>

using namespace ids;

namespace {
constexpr std::array Letters = {i32(Model::LetterV), i32(Model::LetterE), i32(Model::LetterK)};
// Ordered by value: a crate worth n seconds is entry n - 1.
constexpr std::array TimeCrates = {i32(Model::TimeCrate1), i32(Model::TimeCrate2), i32(Model::TimeCrate3)};

struct {
    TrackFill fill;
    std::string name;
} s_offline;

// Borrows its pointers from `s_offline` or from the plan, so it is meant for use within one call
// and not to be kept.
struct Fill {
    const TrackFill* fill = nullptr;
    const char* track = "";
};

// Index in ContentPlan::packages; -1: no boss race on a custom track.
i32 packageOfBoss(const GameState& game) {
    // The cast to unsigned turns a negative boss id into a huge number, so one comparison rejects
    // ids on both sides of the range.
    const bool isSeeds = (game.gameMode & GameMode::BossRace) && ContentPlan_IsBound() && u32(game.bossId) < u32(PlanEncounter::Count);
    return isSeeds ? ContentPlan_Get().encounters[std::size_t(game.bossId)].packageIndex : -1;
}

// Looks for the fill in a fixed order: the active offline track, then the cup leg, the pad and the
// boss race. Races with several players, and the modes listed first, get none.
Fill fillOfRace(const GameState& game) {
    if (game.playerCount != 1 || (game.gameMode & (GameMode::MenuScene | GameMode::TimeTrial | GameMode::Battle | GameMode::Hub))) return {};
    if (ActiveTrack_IsActiveFor(game.levelId, GameMode_ClassifyCurrent())) return {&s_offline.fill, s_offline.name.c_str()};
    const PlanCupLeg* const leg = RaceEntry_Leg();
    const PlanPad* const pad = RaceEntry_Pad();
    const PlanPackage* const package = ContentPlan_GetEntryRecord(leg ? leg->packageIndex : pad ? pad->packageIndex : packageOfBoss(game));
    return package ? Fill{&package->fill, package->displayName.c_str()} : Fill{};
}

bool hasObject(const GameState& game, i32 model) {
    const LevelHeader* const level = game.level;
    const InstanceDef* const all = level ? Level_Part(level, level->instances, level->instanceCount) : nullptr;
    return all && std::any_of(all, all + level->instanceCount, [model](const InstanceDef& object) { return object.model && object.model->id == model; });
}

// One letter model among the level's objects is enough to show that the track brings its own
// letters, and then none are added.
bool wantsLetters(const GameState& game) {
    constexpr u32 Others = GameMode::BossRace | GameMode::Relic | GameMode::Hub | GameMode::MenuScene | GameMode::TimeTrial | GameMode::Battle;
    return game.playerCount == 1 && (game.gameMode & GameMode::Adventure) && (game.gameMode2 & GameMode2::TokenRace) && !(game.gameMode & Others) &&
           !hasObject(game, Model::LetterV);
}

bool wantsCrystals(const GameState& game) {
    const PlanPad* const pad = RaceEntry_Pad();
    return (game.gameMode & GameMode::Crystal) && pad && pad->crystalTarget && !hasObject(game, Model::Crystal);
}

struct Thing {
    i32 model;
    LVec3 position;
    i16 angle;
};
Thing thingAt(i32 model, const FillPlace& place) { return {model, {place.x, place.y, place.z}, place.rotY}; }

Thing standingAt(const GameState& game, i32 model, const LevelPlace& place) {  // places the object so that its lowest point touches the ground
    const ModelRecord* const record = game.modelTable[model];
    const SVec3& at = place.position;
    return {model, {at.x, at.y + (record ? ApBox_CrateBaseLift(*record) : 0), at.z}, place.angle};
}

i16 radiusOf(const ModelRecord& model) {
    constexpr i32 Usual = 50, Margin = 10;
    i16 origin[3];
    i32 span;
    // Scales the model's largest span and adds a margin, within 10 to 200. A span of 100 at scale
    // 4096 gives 100 * 4096 / 8192 + 10 = 60. A model without a measurable span gets 50.
    return Model_LargestSpan(model, origin, span) ? i16(std::clamp(span * model.lods->scale[0] / 8192 + Margin, Margin, 4 * Usual)) : i16(Usual);
}

bool putDown(GameState& game, const char* name, const std::vector<Thing>& things, u32 flags = 0, u32 colour = 0) {
    // Marks where this set begins. If one object fails, everything added since is dropped, so the
    // caller gets the whole set or nothing.
    const std::size_t before = AddedObjects_All().size();
    for (const Thing& thing : things) {
        ModelRecord* const model = game.modelTable[thing.model];
        if (model && AddedObjects_Birth({name, model, thing.position, thing.angle, radiusOf(*model), flags, colour})) continue;
        AddedObjects_Drop(before);
        return false;
    }
    return true;
}

void putDownTimeCrates(GameState& game, const Fill& from) {
    std::vector<Thing> things;
    // Seconds outside 1 to 3 are pulled into that range before indexing: 0 gives the first crate,
    // 5 the third.
    for (const FillTimeCrate& crate : from.fill->timeCrates)
        things.push_back(thingAt(TimeCrates[std::size_t(std::clamp<i32>(crate.seconds, 1, 3) - 1)], crate.place));
    // A level that already counts time crates keeps its own, and the fill is ignored.
    if (things.empty() || game.race.timeCrateCount) return;
    const bool isWhole = putDown(game, "ap-fill-crate", things);
    game.race.timeCrateCount = isWhole ? i32(things.size()) : -1;  // -1: time crates are missing, so no relic can be won
    if (isWhole)
        ApLog_Print("[TrackFill] spawned %d time crates for %s\n", int(things.size()), from.track);
    else
        ApLog_WriteLine("[TrackFill] could not spawn the complete time crate set; no relic awards for this attempt\n");
}

void putDownPickups(GameState& game, const Fill& from) {
    std::vector<Thing> weapons, fruit;
    for (const FillPlace& crate : from.fill->weaponCrates) weapons.push_back(thingAt(Model::WeaponCrate, crate));
    for (const FillPlace& place : from.fill->fruitCrates) fruit.push_back(thingAt(Model::FruitCrate, place));
    // putDown() undoes just its own set. This mark also removes the weapon crates when the fruit
    // crates fail.
    const std::size_t before = AddedObjects_All().size();
    if (!putDown(game, "ap-fill-weapon", weapons) || !putDown(game, "ap-fill-fruit", fruit)) {
        AddedObjects_Drop(before);
        return ApLog_WriteLine("[TrackFill] could not spawn the filled pickup crates; this race has none\n");
    }
    if (!weapons.empty()) ApLog_Print("[TrackFill] spawned %d weapon crates for %s\n", int(weapons.size()), from.track);
    if (!fruit.empty()) ApLog_Print("[TrackFill] spawned %d Quenna crates for %s\n", int(fruit.size()), from.track);
}

void putDownLetters(GameState& game, const Fill& from) {
    std::vector<Thing> things;
    // The fill's places are used if there is one for each letter. Otherwise places are looked for
    // along the track, and the number of things collected so far picks the next letter.
    if (from.fill && from.fill->letters.size() == Letters.size())
        for (std::size_t i = 0; i < Letters.size(); ++i) things.push_back(thingAt(Letters[i], from.fill->letters[i]));
    else
        for (const LevelPlace& place : LevelPlaces_AlongTrack(LevelData_Of(game.level.get()), int(Letters.size()), 7))
            things.push_back(standingAt(game, Letters[things.size()], place));
    // With fewer places than letters nothing is put down, as an incomplete set could not be
    // finished.
    if (things.size() == Letters.size() && putDown(game, "ap-trial", things, InstanceFlag::BlendIcon))
        ApLog_WriteLine(from.fill ? "[AP LETTER] custom letter set spawned for this attempt\n"
                                  : "[AP TRIAL LETTERS] authored V/E/K set spawned for this attempt\n");
    else
        ApLog_WriteLine("[AP TRIAL LETTERS] instance/thread allocation failed; restart this challenge\n");
}

void putDownCrystals(GameState& game) {
    constexpr u32 CrystalColour = 0x0D22FFF0;
    std::vector<Thing> things;
    for (const LevelPlace& place : LevelPlaces_InArena(LevelData_Of(game.level.get()), PlanPad::Crystals))
        things.push_back(standingAt(game, Model::Crystal, place));
    if (things.size() == PlanPad::Crystals && putDown(game, AddedCrystalName, things, InstanceFlag::BlendIcon, CrystalColour)) {
        // Set only once all crystals stand, so the race does not ask for crystals that are not
        // there.
        game.race.crystalCount = PlanPad::Crystals;
        return ApLog_WriteLine("[AP ARENA] authored twenty-crystal set ready; timer is provisional\n");
    }
    ApLog_WriteLine("[AP ARENA] crystal construction failed; returning without a reward\n");
}

void tellLettersAreMissing() {
    static bool s_isTold = false;
    // Sets the flag and reads its old value in one step, so the message appears once per run of
    // the program.
    if (std::exchange(s_isTold, true)) return;
    ApFeed_PushText("TRIAL VEK CHALLENGES OFF:");
    ApFeed_PushText("LETTER ASSETS NOT FOUND");
}

// Collects the models that begin() will need and asks for them in one call. The relic case takes
// all three time crates, whichever values the fill uses.
void takeModels(GameState& game) {
    std::vector<i32> models;
    const Fill from = fillOfRace(game);
    if (from.fill && (game.gameMode & GameMode::Relic) && !from.fill->timeCrates.empty()) models.assign(TimeCrates.begin(), TimeCrates.end());
    if (from.fill && !from.fill->weaponCrates.empty()) models.push_back(Model::WeaponCrate);
    if (from.fill && !from.fill->fruitCrates.empty()) models.push_back(Model::FruitCrate);
    const bool isOverPads = (game.gameMode & GameMode::Hub) && ContentPlan_IsBound() && ContentPlan_Options().warpPadItemDisplay;
    if (from.fill || isOverPads) models.push_back(Model::QuennaFruit);  // hubs and custom levels may lack this model
    if (wantsLetters(game)) models.insert(models.end(), Letters.begin(), Letters.end());
    // A failed install is told to the player only when letters are wanted. The failure may concern
    // another model, so the letters are looked up one by one before the message.
    if (models.empty() || BorrowedModels_Install(game, models) || !wantsLetters(game)) return;
    if (std::ranges::any_of(Letters, [&](i32 letter) { return !game.modelTable[letter]; })) tellLettersAreMissing();
}

// A relic race gets the fill's time crates and no other crates; other races get its weapon and
// fruit crates. Letters and crystals do not depend on a fill.
void begin(GameState& game) {
    const Fill from = fillOfRace(game);
    if (from.fill && (game.gameMode & GameMode::Relic))
        putDownTimeCrates(game, from);
    else if (from.fill)
        putDownPickups(game, from);
    if (wantsLetters(game)) putDownLetters(game, from);
    if (wantsCrystals(game)) putDownCrystals(game);
}

void restore(GameState& game) { BorrowedModels_RestorePictures(game); }
}  // namespace

extern const ApFeature ApTrackObjects{.levelLoaded = takeModels, .raceStart = begin, .stateRestored = restore};

void TrackFill_SetOffline(TrackFill fill, std::string trackName) { s_offline = {std::move(fill), std::move(trackName)}; }

// Crystals are numbered in the order of the level's objects; added crystals follow.
void ApCrystal_OnCollected(const Instance& crystal) {
    const PlanPad* const pad = RaceEntry_Pad();
    const GameState& game = Game();
    if (!pad || !pad->crystalCount || !game.level) return;
    std::size_t number = 0;
    // Returns false at the collected crystal, which ends the search. Until then it counts the
    // crystals passed, so `number` becomes the index from 0.
    const auto isBefore = [&](const InstanceDef& object) {
        if (&object == crystal.definition.get()) return false;
        number += object.model && object.model->id == Model::Crystal;
        return true;
    };
    const InstanceDef* const all = Level_Part(game.level.get(), game.level->instances, game.level->instanceCount);
    // The added objects are searched only if the level's own objects did not contain the crystal.
    // With 5 crystals in the level, the third added one gets index 7 and is reported as Crystal 8.
    if (!all || std::all_of(all, all + game.level->instanceCount, isBefore)) std::ranges::all_of(AddedObjects_All(), isBefore);
    // Crystals beyond the pad's list of locations are collected without a check.
    if (number >= pad->crystalLocations.size()) return;
    const i64 location = pad->crystalLocations[number];
    ApCheck_ReportLocation(location, "[AP CHECK] crystal: level=%d Crystal %d location %ld\n", game.levelId, int(number + 1), long(location));
}
