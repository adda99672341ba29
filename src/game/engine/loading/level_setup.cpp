/*
 * Moves animated textures to the picture for the present time, and switches the level's object
 * lists between definitions and live instances. Both jobs follow addresses stored in the level's
 * data, so these are looked up through Level_Pointer, Level_Part or LevelData, and a walk ends or
 * skips where that gives null. The two relinking functions share relinkAll and differ in what they
 * do to an entry.
 */
#include "game/engine/loading/level_setup.h"

#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "game/engine/formats/level_data.h"
#include "game/engine/game_globals.h"
#include "game/engine/transform.h"

#include <algorithm>
#include <vector>

using namespace ids;

namespace {
constexpr u32 NoAnimation = 2;  // bit of ModelLod::flags: the textures of this ModelLod aren't animated

// A chain is a row of records, each followed directly by its frame addresses. It ends with a word
// that holds the address of the chain's own start, found where the next record's target would be.
template <class Show> u32 advanceChain(const LevelHeader* level, AnimatedTexture* const chain, i32 timer, Show&& show) {
    if (!chain) return 0;
    // At 60 frames per second the timer is halved, which keeps the animation at its usual speed.
    if (fps60Mode) timer /= 2;
    const u32 end = PsxSpace_ToConsole(chain);
    u32 shown = 0;
    for (AnimatedTexture* record = chain; record->target.raw != end;) {
        const i32 count = u16(record->frameCount);
        const auto* const frames = reinterpret_cast<const ConsolePtr<u32>*>(record + 1);
        // A record that reaches beyond the level ends the walk. The records before it have already
        // been advanced.
        if (!Level_Pointer(level, PsxSpace_ToConsole(record), sizeof *record + u32(count) * sizeof *frames)) break;
        if (count) {
            // With timer 10, offset 2, shift 1 and 4 frames this is 12 >> 1 = 6, and 6 % 4 = 2.
            // The mask keeps the shift below 32, and the unsigned remainder stays in range even
            // for a negative sum.
            record->index = i16(u32((timer + record->offset) >> (record->shift & 31)) % u32(count));
            shown = frames[record->index].raw;
            show(*record, shown);
        }
        // Asks for one word, since the end of the chain has no full record.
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
        // A target outside the level is skipped, but its frame still counts for the returned
        // address.
        if (auto* const word = static_cast<u32*>(Level_Pointer(level, record.target.raw, sizeof(u32)))) *word = frame;
    });
}

void AnimTex_AdvanceLevelLists(const LevelHeader* level, i32 timer) {
    const auto* const models = level ? Level_Part(level, level->models, level->modelCount) : nullptr;
    // The list of models may end early with a null entry.
    for (u32 i = 0; models && i < level->modelCount && models[i]; ++i) {
        const ModelRecord* const model = Level_Part(level, models[i]);
        if (!model || model->lodCount <= 0) continue;
        ModelLod* const lods = Level_Part(level, model->lods, std::size_t(model->lodCount));
        for (i32 lod = 0; lods && lod < model->lodCount; ++lod)
            if (lods[lod].animatedTexture && !(lods[lod].flags & NoAnimation))
                AnimTex_AdvanceAndWrite(level, Level_Part(level, lods[lod].animatedTexture), timer);
    }
}

// A list entry may point to either struct, and in both the link to the counterpart has the same
// offset.
static_assert(offsetof(InstanceDef, live) == offsetof(Instance, definition));

namespace {
using ObjectList = ConsolePtr<InstanceDef>;

// Calls `relink` once for each entry of the level's object lists. Blocks may share a list or the end of a list, so `isDone` marks the visited entries.
template <class Relink> void relinkAll(LevelHeader* level, Relink&& relink) {
    if (!level) return;
    const LevelData data = LevelData_Of(level);
    // One mark for each 4-byte word of the level's data.
    std::vector<bool> isDone(data.bytes.size() / 4 + 1);
    const auto relinkList = [&](u32 address) {
        u64 at = data.offsetOf(address);
        // A walk stops at a null entry, at the end of the data or at an entry already visited. If
        // one list starts at offset 400 and another at 408 within it, the second walk stops at
        // once, since the first has done the rest.
        for (ObjectList* entry; (entry = data.at<ObjectList>(at)) && entry->raw && !isDone[at / 4]; at += 4) {
            isDone[at / 4] = true;
            relink(*entry);
        }
    };
    relinkList(level->objects.raw);
    const LevelMesh* const mesh = Level_Part(level, level->mesh);
    LevelBlock* const blocks = mesh ? Level_Part(level, mesh->blocks, mesh->blockCount) : nullptr;
    for (u32 i = 0; blocks && i < mesh->blockCount; ++i)
        if (const LevelVisibility* const lists = Level_Part(level, blocks[i].lists)) relinkList(lists->instances.raw);
}
}  // namespace

void Level_FixupInstanceLinks(GameState& game, LevelHeader* level) {
    const ObjectPool& pool = game.pools[int(PoolId::Instance)];
    const u32 first = pool.block.raw, size = pool.blockSize;
    relinkAll(level, [&](ObjectList& entry) {
        // One unsigned comparison tests both ends of the pool, because an address below `first`
        // wraps to a huge number. Entries that already point to definitions stay as they are.
        if (first && entry.raw - first < size) entry.raw = entry.as<Instance>()->definition.raw;
    });
    // Comes after the relinking, which still reads the instances.
    Thread_DestroyDeadInBuckets();
}

void Level_FixQuadBlockLinks(LevelHeader* level) {
    relinkAll(level, [&](ObjectList& entry) {
        const InstanceDef* const def = Level_Part(level, entry);
        // A definition without a live instance stays in the list, so whoever reads a list must
        // expect both kinds.
        if (def && def->live) entry.raw = def->live.raw;
    });
}
