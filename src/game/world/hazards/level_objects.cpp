/*
 * Connects the instances of a level with threads and with the functions for their models.
 * `ModelType_For` looks up a model's name, birth function and touch function in a table that is
 * built at compile time. Objects with a birth function can get their thread from it through
 * `LevelObject_Birth`, while crates and fruit get theirs when something first touches them. The
 * remaining functions read numbers and paths from the current level's data and return a default
 * when there are none.
 */
#include "game/world/hazards/level_objects.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/game_globals.h"
#include "game/world/hazards/castle_teeth.h"
#include "game/world/hazards/hazards.h"
#include "game/world/hazards/letters.h"
#include "game/world/hazards/level_crates.h"
#include "game/world/hazards/level_effects.h"
#include "game/world/hub/doors.h"
#include "game/world/hub/save_object.h"
#include "game/world/scene/scene.h"
#include "game/world/weapons/dropped_weapon.h"

#include <array>
#include <cstring>

using namespace ids;

Thread* LevelObject_Birth(Instance* instance, const char* name, u32 objectSize, Fn<ThreadUpdate> update, int bucket) {
    // Refusing an instance that has a thread keeps the pair unique, since the link back can hold
    // just one thread.
    if (!instance || instance->thread) return nullptr;
    // The size is rounded up to a multiple of 4 before it goes into the flags: the 6 bytes of a
    // crystal's angles take 8.
    const u32 flags = ((objectSize + 3) & ~3u) << ThreadFlag::ObjectSizeShift | ThreadFlag::SmallStack | u32(bucket);
    Thread* const thread = Thread_Birth(flags, update, name, nullptr);
    if (!thread) return nullptr;
    std::memset(thread->object, 0, objectSize);
    thread->modelIndex = instance->model ? instance->model->id : i16(Model::None);
    // Thread and instance point at each other from here on. Code that ends the thread but keeps
    // the instance has to clear `instance->thread`, as `Fruit_TouchCheck` does.
    thread->instance = instance;
    instance->thread = thread;
    return thread;
}

i32 LevelObject_Digit(const Instance& instance) {
    // `strnlen` stops at the end of the field, since a name that fills it has no closing zero.
    const std::size_t length = strnlen(instance.name, sizeof instance.name);
    // A name ending in "3" gives 3. An empty name gives 0 without a read in front of the array,
    // and a last character that is no digit gives 0 on the next line.
    const i32 digit = length ? instance.name[length - 1] - '0' : 0;
    return digit >= 0 && digit <= 9 ? digit : 0;
}

i32 LevelObject_TableValue(i32 index, i32 whenMissing) {
    const LevelHeader* const level = Game().level;
    const i16* const table = level ? level->objectTable.get() : nullptr;
    // The first value is the number of entries, and the entries follow it. With 4 in front, index
    // 3 reads `table[4]` and index 4 gives `whenMissing`. A table with a single entry counts as
    // missing.
    return table && *table > 1 && index >= 0 && index < *table ? table[1 + index] : whenMissing;
}

static LevelPathView pathOf(ConsolePtr<LevelPath> paths, u32 count, i32 number) {
    // As a u32 a negative number becomes very large, so this one comparison refuses it too. The
    // empty view has a count of 0, so loops over its points don't run.
    if (u32(number) >= count) return {};
    return {paths[number].points, i32(paths[number].pointCount)};
}
LevelPathView Level_Path(i32 number) {
    const LevelHeader* const level = Game().level;
    return level ? pathOf(level->paths, level->pathCount, number) : LevelPathView{};
}
LevelPathView Level_AnglePath(i32 number) {
    const LevelHeader* const level = Game().level;
    return level ? pathOf(level->anglePaths, level->anglePathCount, number) : LevelPathView{};
}

namespace {
// Creates a thread for an object that has none yet, and calls the thread's `touch`. Returns true, so that karts drive on through the object.
template <ThreadTouch touch, ThreadUpdate* update = nullptr> bool collect(Instance* instance, Thread* toucher, CollQuery* query) {
    // The thread is created at the first touch, so untouched crates and fruit take nothing from
    // the pools.
    if (!instance->thread) {
        Thread* const thread = LevelObject_Birth(instance, "pickup", sizeof(BreakableObject), callback<update>);
        // With empty pools the touch has no effect; the object stays, and the next touch tries
        // again.
        if (!thread) return true;
        thread->touch = callback<touch>;
    }
    // Calls the function stored in the thread, not `touch` itself, because the thread may come
    // from a birth function, as with the added crystals.
    instance->thread->touch(instance->thread, toucher, query);
    return true;
}
template <ThreadTouch touch> bool collectOnce(Instance* instance, Thread* toucher, CollQuery* query) {
    // Scale 0 marks an object that has been taken. This matters most for fruit, whose thread is
    // gone by then. Crates use `collect` directly, since their touch functions test the scale
    // themselves.
    return !instance->scale[0] || collect<touch>(instance, toucher, query);
}

struct ModelRow {
    i32 id;
    ModelType type;
};
constexpr auto TimeCrate = collect<TimeCrate_OnHit>;
constexpr auto Letter = collectOnce<ApLetter_OnTouched>;
// The order of the rows doesn't matter, since the id decides the place in `Types`. A row with
// `collect` or `collectOnce` and no birth function describes an object without a thread until it
// is touched.
constexpr ModelRow Rows[] = {
    {Model::QuennaFruit, {"PU_QUENNA_FRUIT", nullptr, collectOnce<Fruit_TouchCheck>}},
    {Model::NitroCrate, {"PU_EXPLOSIVE_CRATE", LevelExplosive_Birth, nullptr}},
    {Model::FruitCrate, {"PU_FRUIT_CRATE", nullptr, collect<FruitCrate_TouchCheck, Crate_GrowBack>}},
    {Model::WeaponCrate, {"PU_RANDOM_CRATE", nullptr, collect<Crate_TouchCheck, Crate_GrowBack>}},
    {Model::TntCrate, {"STATIC_CRATE_TNT", LevelExplosive_Birth, nullptr}},
    {Model::FlameJet, {"FLAME_JET", FlameJet_Birth, nullptr}},
    {Model::Plant, {"PIRANHA_PLANT", Plant_Birth, nullptr}},
    {Model::Snowball, {"TEMP_SNOWBALL", RollingPath_Birth, nullptr}},
    {Model::MineCart, {"DYNAMIC_MINE_CART", PathCart_Birth, nullptr}},
    {Model::Armadillo, {"ARMADILLO", Armadillo_Birth, nullptr}},
    {Model::Seal, {"DYNAMIC_SEAL", Seal_Birth, nullptr}},
    {Model::Orca, {"DYNAMIC_ORCA", Orca_Birth, nullptr}},
    {Model::Barrel, {"DYNAMIC_BARREL", RollingPath_Birth, nullptr}},
    {Model::Biplane, {"DYNAMIC_BIPLANE", PathRider_Birth, nullptr}},
    {Model::Skunk, {"DYNAMIC_SKUNK", PathCart_Birth, nullptr}},
    {Model::Turtle, {"DYNAMIC_TURTLE", Turtle_Birth, Turtle_OnCollide}},
    {Model::Spider, {"DYNAMIC_SPIDER", Spider_Birth, nullptr}},
    {Model::Fireball, {"DYNAMIC_FIREBALL", Fireball_Birth, nullptr}},
    {Model::Drum, {"DYNAMIC_DRUM", PathRider_Birth, nullptr}},
    {Model::Blade, {"BLADE", Blade_Birth, nullptr}},
    {Model::TimeCrate1, {"STATIC_TIME_CRATE_01", nullptr, TimeCrate}},
    {Model::Crystal, {"STATIC_CRYSTAL", Crystal_Birth, collectOnce<Crystal_TouchCheck>}},
    {Model::TimeCrate2, {"STATIC_TIME_CRATE_02", nullptr, TimeCrate}},
    {Model::TimeCrate3, {"STATIC_TIME_CRATE_03", nullptr, TimeCrate}},
    {Model::CastleTeeth, {"STATIC_TEETH", nullptr, Teeth_OnCollide}},
    {Model::LetterV, {"STATIC_V", Letter_Birth, Letter}},
    {Model::LetterE, {"STATIC_E", Letter_Birth, Letter}},
    {Model::LetterK, {"STATIC_K", Letter_Birth, Letter}},
    {Model::SaveObject, {"STATIC_SAVEOBJ", SaveObject_Birth, nullptr}},
    {Model::Door, {"STATIC_DOOR", Door_Birth, Door_OnCollide}},
    {Model::StartBanner, {"STATIC_STARTBANNER", StartBanner_Birth, nullptr}},
};

// Indexed by model id, so a lookup needs no search. As it is built at compile time, an id outside
// the array stops the build instead of writing past the end.
constexpr std::array<ModelType, ModelRowCount> Types = [] {
    std::array<ModelType, ModelRowCount> types{};
    for (ModelType& type : types) type = {"", nullptr, nullptr};
    for (i32 id = Model::Intro0; id < Model::Intro0 + CharacterCount; ++id) types[std::size_t(id)] = {"SCENE_CAST", Cutscene_BirthIntroObject, nullptr};
    for (i32 id = Model::SceneFirst; id <= Model::SceneLast; ++id) types[std::size_t(id)] = {"SCENE_OBJECT", Cutscene_BirthIntroObject, nullptr};
    // Comes last, so that a row of its own wins over the entries which the ranges above have set.
    for (const ModelRow& row : Rows) types[std::size_t(row.id)] = row.type;
    return types;
}();
}  // namespace

// Negative and too large ids both end up at entry 0, so callers get a valid reference for any
// number.
const ModelType& ModelType_For(i32 modelId) { return Types[u32(modelId) < Types.size() ? std::size_t(modelId) : 0]; }
