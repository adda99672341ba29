/*
 * Turns a level's list of definitions into live instances at the start of a race. For each
 * definition, an instance is taken from the pool and filled in, given its behaviour by model, name
 * or tag, and then hidden if the mode doesn't use it. The order matters: counters and old pointers
 * are cleared before the loop, and the movers' colliders are gathered after it, when all movers
 * exist.
 */
#include "game/world/hazards/level_births.h"

#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/game_globals.h"
#include "game/engine/transform.h"
#include "game/world/collision/coll.h"
#include "game/world/hazards/mover_colliders.h"
#include "game/world/hazards/movers.h"
#include "game/world/hub/hub_boss.h"
#include "game/world/hub/warp_pads.h"

#include <algorithm>
#include <cstring>
#include <span>

using namespace ids;

namespace {
constexpr u32 NoObjects = GameMode2::CharSelectPending;  // with this bit a level's objects would get no threads; nothing sets the bit

Instance* birthInstance(GameState& game, InstanceDef& def) {
    ObjectPool& pool = game.pools[int(PoolId::Instance)];
    auto* const instance = static_cast<Instance*>(Pool_Take(pool));  // the instance isn't in the pool's takenList, since the level lists it
    // Stored before the null test, so an empty pool leaves the definition without a live instance.
    def.live = instance;
    if (!instance) return nullptr;
    Instance_Init(instance, def.model, nullptr, nullptr, def.flags);
    std::memcpy(instance->name, def.name, sizeof instance->name);
    std::copy(std::begin(def.scale), std::end(def.scale), instance->scale);
    instance->colour = def.colour;
    instance->otBiasNear = i8(def.depth - 2);
    instance->otBiasFar = i8(def.depth + 12);
    instance->definition = &def;
    Matrix_FromAngles(instance->matrix, def.angles);
    instance->matrix.t = {def.position.x, def.position.y, def.position.z};
    return instance;
}

bool isIn(i32 id, std::initializer_list<i32> list) { return std::find(list.begin(), list.end(), id) != list.end(); }

// True: the present mode doesn't use objects of this model. Call once for each object, since the function also counts time crates and crystals.
bool isOutOfMode(GameState& game, i32 id) {
    const u32 mode = game.gameMode;
    const bool timeCrate = isIn(id, {Model::TimeCrate1, Model::TimeCrate2, Model::TimeCrate3});
    const bool crate = isIn(id, {Model::QuennaFruit, Model::FruitCrate, Model::WeaponCrate});
    bool out = false;
    if (mode & GameMode::TimeTrial) {
        out = timeCrate || crate;
    } else if (mode & GameMode::Relic) {
        // Counted where the crate is in use, so other modes leave the number at 0.
        if (timeCrate) ++game.race.timeCrateCount;
        out = crate;
    } else {
        out = timeCrate;
    }
    if (mode & GameMode::Crystal) {
        if (id == Model::Crystal) ++game.race.crystalCount;
        // Adds to the result of the first test and never clears it: in a crystal challenge, time
        // crates stay out and fruit crates join them.
        out |= id == Model::FruitCrate;
    } else {
        out |= isIn(id, {Model::NitroCrate, Model::TntCrate, Model::Crystal});
    }
    // Both bits are needed; a token race outside the adventure shows no letters.
    const bool letters = (mode & GameMode::Adventure) && (game.gameMode2 & GameMode2::TokenRace);
    return out || (!letters && isIn(id, {Model::LetterV, Model::LetterE, Model::LetterK}));
}

void standOnGround(Instance& instance) {
    // Searches from 128 above to 384 below the object. If there is no ground in that span, the
    // height from the definition stays.
    const CollQuery& query = Coll_SearchColumn(instance.matrix.t, {.above = 128, .below = 384});
    if (query.quadHits) instance.matrix.t.y = query.hitPoint.y;
}

void birthObject(Instance* instance, const InstanceDef& def, i32 id) {
    // Done before the birth function is called, so that it finds the object at its final height.
    if (isIn(id, {Model::FruitCrate, Model::NitroCrate, Model::TntCrate, Model::Crystal})) standOnGround(*instance);
    if (isIn(id, {Model::QuennaFruit, Model::Crystal})) instance->flags |= InstanceFlag::AnimateLoop;  // their models may turn or glitter
    if (const auto birth = ModelType_For(id).birth) birth(instance);
    const bool isHub = Game().gameMode & GameMode::Hub;  // a track made from a hub may still contain warp pads and boss doors
    if (isHub && WarpPad_IsName(def.name)) WarpPad_Birth(instance);
    if (isHub && BossDoor_IsName(def.name)) BossDoor_Birth(instance);
    // Compares the bytes of the tag, which needs no closing zero.
    if (std::memcmp(def.tag, "CMov", sizeof def.tag) == 0) Mover_Birth(instance);
}
}  // namespace

bool Level_BirthInstances(GameState& game, InstanceDef* definitions, u32 count) {
    // A null list becomes an empty one: the resets still run and the result is true.
    const std::span<InstanceDef> all(definitions, definitions ? count : 0);
    Movers_ResetLevel(definitions, i32(all.size()));
    for (InstanceDef& def : all) def.live = nullptr;  // the pointers may lead to instances of an earlier race
    game.race.timeCrateCount = game.race.crystalCount = 0;
    for (InstanceDef& def : all) {
        Instance* const instance = birthInstance(game, def);
        // Stops at the first object that gets no instance. Those before it stay live, the rest
        // keep a null pointer, and no colliders are gathered.
        if (!instance) return false;
        const i32 id = instance->model ? instance->model->id : -1;
        if (!(game.gameMode2 & NoObjects)) birthObject(instance, def, id);
        // Objects that are out of mode have been born all the same; only their visible bits are
        // cleared, after the birth function had its chance to set flags.
        if (isOutOfMode(game, id))
            instance->flags &= ~InstanceFlag::VisibleMask;
        else if ((game.gameMode & GameMode::Relic) && isIn(id, {Model::TimeCrate1, Model::TimeCrate2, Model::TimeCrate3}))
            instance->flags |= 1;
    }
    MoverColliders_Gather();
    return true;
}
