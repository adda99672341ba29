#include "game/engine/loading/level_setup.h"

#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/transform.h"
#include "game/world/hazards/mover_colliders.h"
#include "game/world/hazards/movers.h"
#include "game/world/hub/hub_boss.h"
#include "game/world/hub/warp_pads.h"

#include <algorithm>
#include <cstring>
#include <span>

using namespace ids;

// --- animated textures ---

namespace {
constexpr u32 NoAnimation = 2;  // of ModelLod::flags

template <class Show> u32 advanceChain(const LevelHeader* level, AnimatedTexture* const chain, i32 timer, Show&& show) {
    if (!chain) return 0;
    if (fps60Mode) timer /= 2;
    const u32 end = PsxSpace_ToConsole(chain);
    u32 shown = 0;
    for (AnimatedTexture* record = chain; record->target.raw != end;) {
        const i32 count = u16(record->frameCount);
        const auto* const frames = reinterpret_cast<const ConsolePtr<u32>*>(record + 1);
        if (!Level_Pointer(level, PsxSpace_ToConsole(record), sizeof *record + u32(count) * sizeof *frames)) break;
        if (count) {
            record->index = i16(u32((timer + record->offset) >> (record->shift & 31)) % u32(count));
            shown = frames[record->index].raw;
            show(*record, shown);
        }
        void* const next = Level_Pointer(level, PsxSpace_ToConsole(frames + count), sizeof(u32));
        if (!next) break;
        record = static_cast<AnimatedTexture*>(next);
    }
    return shown;
}
}  // namespace

u32 AnimTex_Advance(const LevelHeader* level, AnimatedTexture* chain, i32 timer) {
    return advanceChain(level, chain, timer, [](AnimatedTexture& record, u32 frame) { record.target.raw = frame; });
}

u32 AnimTex_AdvanceAndWrite(const LevelHeader* level, AnimatedTexture* chain, i32 timer) {
    return advanceChain(level, chain, timer, [&](AnimatedTexture& record, u32 frame) {
        if (auto* const word = static_cast<u32*>(Level_Pointer(level, record.target.raw, sizeof(u32)))) *word = frame;
    });
}

void AnimTex_AdvanceLevelLists(const LevelHeader* level, i32 timer) {
    const auto* const models = level ? Level_Part(level, level->models, level->modelCount) : nullptr;
    for (u32 i = 0; models && i < level->modelCount && models[i]; ++i) {
        const ModelRecord* const model = Level_Part(level, models[i]);
        if (!model || model->lodCount <= 0) continue;
        ModelLod* const lods = Level_Part(level, model->lods, std::size_t(model->lodCount));
        for (i32 lod = 0; lods && lod < model->lodCount; ++lod)
            if (lods[lod].animatedTexture && !(lods[lod].flags & NoAnimation))
                AnimTex_AdvanceAndWrite(level, Level_Part(level, lods[lod].animatedTexture), timer);
    }
}

// --- instances ---

namespace {
constexpr u32 NoObjects = GameMode2::CharSelectPending;  // the level is scenery only

Instance* birthInstance(GameState& game, InstanceDef& def) {
    ObjectPool& pool = game.pools[int(PoolId::Instance)];
    auto* const instance = static_cast<Instance*>(Pool_Take(pool));  // on no list: the level's own lists lead to it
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

// Counts what the mode is about, and answers whether the object has no place in it.
bool isOutOfMode(GameState& game, i32 id) {
    const u32 mode = game.gameMode;
    const bool timeCrate = isIn(id, {Model::TimeCrate1, Model::TimeCrate2, Model::TimeCrate3});
    const bool crate = isIn(id, {Model::QuennaFruit, Model::FruitCrate, Model::WeaponCrate});
    bool out = false;
    if (mode & GameMode::TimeTrial) {
        out = timeCrate || crate;
    } else if (mode & GameMode::Relic) {
        if (timeCrate) ++game.timeCrateCount;
        out = crate;
    } else {
        out = timeCrate;
    }
    if (mode & GameMode::Crystal) {
        if (id == Model::Crystal) ++game.crystalCount;
        out |= id == Model::FruitCrate;
    } else {
        out |= isIn(id, {Model::NitroCrate, Model::TntCrate, Model::Crystal});
    }
    const bool letters = (mode & GameMode::Adventure) && (game.gameMode2 & GameMode2::TokenRace);
    return out || (!letters && isIn(id, {Model::LetterV, Model::LetterE, Model::LetterK}));
}

void birthObject(Instance* instance, const InstanceDef& def, i32 id) {
    if (const auto birth = ModelType_For(id).birth) birth(instance);
    if (WarpPad_IsName(def.name)) WarpPad_Birth(instance);
    if (BossDoor_IsName(def.name)) BossDoor_Birth(instance);
    if (std::memcmp(def.tag, "CMov", sizeof def.tag) == 0) Mover_Birth(instance);
}
}  // namespace

bool Level_BirthInstances(GameState& game, InstanceDef* definitions, u32 count) {
    const std::span<InstanceDef> all(definitions, definitions ? count : 0);
    Movers_ResetLevel(definitions, i32(all.size()));
    for (InstanceDef& def : all) def.live = nullptr;  // nothing may lead to an instance of an earlier run
    game.timeCrateCount = game.crystalCount = 0;
    for (InstanceDef& def : all) {
        Instance* const instance = birthInstance(game, def);
        if (!instance) return false;
        const i32 id = instance->model ? instance->model->id : -1;
        if (!(game.gameMode2 & NoObjects)) birthObject(instance, def, id);
        if (isOutOfMode(game, id))
            instance->flags &= ~InstanceFlag::VisibleMask;
        else if ((game.gameMode & GameMode::Relic) && isIn(id, {Model::TimeCrate1, Model::TimeCrate2, Model::TimeCrate3}))
            instance->flags |= 1;
    }
    MoverColliders_Gather();
    return true;
}

// --- links ---

// The level's lists lead to definitions in its file, and to instances while it runs. Either record leads to the other in the same place.
static_assert(offsetof(InstanceDef, live) == offsetof(Instance, definition));

namespace {
using ObjectList = ConsolePtr<InstanceDef>;

template <class Relink> void relinkList(const LevelHeader* level, ObjectList* list, Relink&& relink) {
    for (; list && Level_Pointer(level, PsxSpace_ToConsole(list), sizeof *list) && list->raw; ++list) relink(*list);
}

template <class Relink> void relinkAll(const LevelHeader* level, Relink&& relink) {
    if (!level) return;
    relinkList(level, Level_Part(level, level->objects), relink);
    const LevelMesh* const mesh = Level_Part(level, level->mesh);
    LevelBlock* const blocks = mesh ? Level_Part(level, mesh->blocks, mesh->blockCount) : nullptr;
    u32 previous = 0;  // neighbours share their lists
    for (u32 i = 0; blocks && i < mesh->blockCount; ++i) {
        const LevelVisibility* const lists = Level_Part(level, blocks[i].lists);
        if (!lists || lists->instances.raw == previous) continue;
        previous = lists->instances.raw;
        relinkList(level, static_cast<ObjectList*>(Level_Pointer(level, previous, sizeof(ObjectList))), relink);
    }
}
}  // namespace

void Level_FixupInstanceLinks(GameState& game, LevelHeader* level) {
    const ObjectPool& pool = game.pools[int(PoolId::Instance)];
    const u32 first = pool.block.raw, size = pool.blockSize;
    relinkAll(level, [&](ObjectList& entry) {
        if (first && entry.raw - first < size) entry.raw = entry.as<Instance>()->definition.raw;
    });
    Thread_DestroyDeadInBuckets();
}

void Level_FixQuadBlockLinks(LevelHeader* level) {
    relinkAll(level, [&](ObjectList& entry) {
        const InstanceDef* const def = Level_Part(level, entry);
        if (def && def->live) entry.raw = def->live.raw;
    });
}
