// The pools of a level's threads, instances and effects.
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/level_entry.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/mempack.h"
#include "game/engine/native_scratch.h"
#include "psx/gte/precise_camera.h"

#include <algorithm>

using namespace ids;

namespace {
// Sizes of one item in bytes.
constexpr u32 OscillatorItem = 24, ParticleItem = 124, RainItem = 40;
constexpr u32 MaxFactor = 4;  // some pools get up to this many times their usual size, as far as the memory suffices

struct PoolSizes {
    u32 threads, instances, smallStacks, mediumStacks, largeStacks, particles, rain;
    u32 listMinimum;  // least bytes for the list of instances to draw
};
constexpr PoolSizes HubSizes{48, 64, 50, 16, 4, 64, 4, 2048};
constexpr PoolSizes GarageSizes{48, 64, 25, 8, 4, 32, 2, 2048};
constexpr PoolSizes MenuSizes{24, 32, 25, 8, 4, 32, 2, 1024};
constexpr PoolSizes RaceSizes{96, 128, 100, 32, 8, 128, 8, 4096};

// The hub bit is tested first, so it decides even if the menu bit is set, too.
const PoolSizes& sizesFor(const GameState& game) {
    if (game.gameMode & GameMode::Hub) return HubSizes;
    if (!(game.gameMode & GameMode::MenuScene)) return RaceSizes;
    return game.levelId == Level::Garage ? GarageSizes : MenuSizes;
}

// The multiworld may add objects to these levels.
u32 extraInstances(const GameState& game) {
    const i32 level = game.levelId;
    u32 extra = 0;
    // This relies on the ids of these levels following one another.
    if (level >= Level::PrismHollow && level <= Level::IronspireKeep) extra += 48;
    if ((level == Level::GlideForum || level == Level::AfterburnOval) && (game.gameMode2 & GameMode2::TokenRace)) extra += 6;
    if ((level == Level::GarageDeck || level == Level::TheFrostBasin || level == Level::CellarWorks) && ApEntry_CurrentRaceEntry()) extra += 20;
    return extra;
}

bool isCustomTrack(const GameState& game) {
    return ActiveTrack_IsActiveFor(game.levelId, GameMode_ClassifyCurrent()) || CustomTrack_AppliesToLevel(game.levelId);
}

// A custom track's objects get at most half of the free memory, since the race needs the other half.
u64 levelObjects(GameState& game, u64 instanceSize) {
    if (!game.level || !isCustomTrack(game)) return 0;
    // Each object costs its record and one entry in the draw list for each player.
    const u64 most = u64(MemPack_FreeBytes()) / 2 / (instanceSize + game.playerCount * sizeof(InstanceDrawEntry));
    if (game.level->instanceCount > most) {
        ApLog_Print("[AP POOL] the track has %u objects, there is room for %u\n", game.level->instanceCount, u32(most));
        game.level->instanceCount = u32(most);
    }
    return game.level->instanceCount;
}

// Sizes of four pools, which lie in this order if they fit in front of the level memory.
struct SpawnLayout {
    // The first four are numbers of items, the last is the size of one instance in bytes. Each
    // offset below is the end of the pool before it, so a pool added in the middle must go into
    // this chain as well as into `placeInReserve`.
    u64 threads, instances, smallStacks, mediumStacks, instanceSize;

    u64 instancesAt() const { return threads * sizeof(Thread); }
    u64 smallAt() const { return instancesAt() + instances * instanceSize; }
    u64 mediumAt() const { return smallAt() + smallStacks * SmallStackItem; }
    u64 listAt() const { return mediumAt() + mediumStacks * MediumStackItem; }
};
// With all sizes divisible by 4, each pool and the list behind them start at a multiple of 4,
// whatever the numbers of items are.
static_assert(sizeof(Thread) % 4 == 0 && InstanceHeader % 4 == 0 && InstancePerView % 4 == 0 && SmallStackItem % 4 == 0 && MediumStackItem % 4 == 0);

// One entry for each instance and player, plus one more. Two players and 128 instances need 257
// entries; 0 players count as one.
u64 listBytes(const GameState& game, u64 instances, u32 minimum) {
    return std::max<u64>(minimum, std::max<u64>(game.playerCount, 1) * instances * sizeof(InstanceDrawEntry) + sizeof(InstanceDrawEntry));
}

// The offsets here must be those of `SpawnLayout`, and the list of instances to draw comes last,
// since `setupSpawnPools` adds its size to `listAt` to see whether all of it fits.
void placeInReserve(GameState& game, const SpawnLayout& layout) {
    char* const reserve = reinterpret_cast<char*>(MemPackNative_Get().base);
    const auto place = [&](PoolId id, u64 count, u64 itemSize, u64 at) { Pool_SetupAt(game.pools[int(id)], u32(count), u32(itemSize), reserve + at); };
    place(PoolId::Thread, layout.threads, sizeof(Thread), 0);
    place(PoolId::Instance, layout.instances, layout.instanceSize, layout.instancesAt());
    place(PoolId::SmallStack, layout.smallStacks, SmallStackItem, layout.smallAt());
    place(PoolId::MediumStack, layout.mediumStacks, MediumStackItem, layout.mediumAt());
    game.instanceListArea = reinterpret_cast<InstanceDrawEntry*>(reserve + layout.listAt());
}

void placeInLevelMemory(GameState& game, const SpawnLayout& layout, u64 listSize) {
    Pool_Setup(game.pools[int(PoolId::Thread)], u32(layout.threads), sizeof(Thread));
    Pool_Setup(game.pools[int(PoolId::Instance)], u32(layout.instances), u32(layout.instanceSize));
    Pool_Setup(game.pools[int(PoolId::SmallStack)], u32(layout.smallStacks), SmallStackItem);
    Pool_Setup(game.pools[int(PoolId::MediumStack)], u32(layout.mediumStacks), MediumStackItem);
    constexpr FixedBlock fallback = fixed_blocks::Placed.block[fixed_blocks::InstanceLists];
    // The fixed block costs no level memory, so memory is allocated only if the list is too long
    // for it.
    void* const area = listSize <= fallback.size ? PsxSpace_ToHost(fallback.address) : AllocMem(i32(listSize));
    game.instanceListArea = static_cast<InstanceDrawEntry*>(area);
}

// Tries the largest pools first and shrinks them until they fit in the reserve. If even the usual
// sizes don't fit, the pools go into the level memory.
void setupSpawnPools(GameState& game, const PoolSizes& sizes) {
    const u64 instanceSize = InstanceHeader + InstancePerView * u64(game.playerCount);
    // The call of `levelObjects` measures the free level memory and may change the level header,
    // so it is made once, before the loop.
    const u64 instances = sizes.instances + extraInstances(game) + levelObjects(game, instanceSize);

    for (u64 factor = MaxFactor; factor >= 1; --factor) {
        // Only the usual number of instances is multiplied; extra ones count once. In a race with
        // 20 extra instances, factor 4 gives 148 + 128 x 3 = 532 instances and 384 threads.
        const SpawnLayout layout{sizes.threads * factor, instances + sizes.instances * (factor - 1), sizes.smallStacks * factor, sizes.mediumStacks * factor,
                                 instanceSize};
        const u64 total = layout.listAt() + listBytes(game, layout.instances, sizes.listMinimum);
        if (total > SpawnReserveSize) continue;
        placeInReserve(game, layout);
        ApLog_Print("[AP POOL] native spawn pools thread=%d inst=%d small=%d medium=%d (retail %d/%d/%d/%d) reserve=%u/%u\n", i32(layout.threads),
                    i32(layout.instances), i32(layout.smallStacks), i32(layout.mediumStacks), i32(sizes.threads), i32(instances), i32(sizes.smallStacks),
                    i32(sizes.mediumStacks), u32(total), SpawnReserveSize);
        return;
    }
    ApLog_Print("[AP POOL] native spawn pools do not fit the reserve (inst=%d size=%u); retail pools used\n", i32(instances), u32(instanceSize));
    placeInLevelMemory(game, {sizes.threads, instances, sizes.smallStacks, sizes.mediumStacks, instanceSize}, listBytes(game, instances, sizes.listMinimum));
}

// For a test: in a free object, the word behind the links is set to the address of that word.
void markFreeObjects(ObjectPool& pool) {
    // Only free objects are marked, so this has to run before the first one is taken.
    for (ListNode* node = pool.freeList.first; node; node = node->next) {
        auto* const word = reinterpret_cast<Ptr<void>*>(node + 1);
        *word = word;
    }
}
}  // namespace

// Builds all pools for the level that starts. The level, its mode bits and the number of players
// must be set before, since they decide the sizes, and an instance record is only as long as that
// number of views needs.
void Pools_SetupForLevel(GameState& game) {
    const PoolSizes& sizes = sizesFor(game);
    // The bookmark comes before the first allocation, so that going back to it frees everything
    // allocated below.
    MemPack_PushBookmark();
    PreciseObject_ForgetAll();
    // This must stay ahead of the other pools: it shares out the free level memory, which they
    // reduce.
    setupSpawnPools(game, sizes);
    Pool_Setup(game.pools[int(PoolId::LargeStack)], game.gameMode & GameMode::MenuScene ? 4 : sizes.largeStacks, LargeStackItem);
    Pool_Setup(game.pools[int(PoolId::Particle)], sizes.particles, ParticleItem);
    // There are as many oscillators as particles, so one number in the table sets both.
    Pool_Setup(game.pools[int(PoolId::Oscillator)], sizes.particles, OscillatorItem);
    Pool_Setup(game.pools[int(PoolId::Rain)], sizes.rain, RainItem);
    for (const PoolId id : {PoolId::SmallStack, PoolId::MediumStack, PoolId::LargeStack}) markFreeObjects(game.pools[int(id)]);

    const u32 players = game.playerCount;
    // The players share the clip entries evenly, so four players get a quarter each. With 0
    // players the loop doesn't run and nothing is divided by 0.
    for (u32 i = 0; i < players; ++i) game.clipBuffer[i] = NativeScratch_ClipBuffer(i, players, ClipEntries / players);
    const bool isCustom = ActiveTrack_IsActiveFor(game.levelId, GameMode_ClassifyCurrent());
    ApLog_Print("[AP POOL] jitpools lvl=%d inst=%d free=%d t=%u\n", isCustom ? ReportedLevelCustom : game.levelId,
                i32(game.pools[int(PoolId::Instance)].itemCount), MemPack_FreeBytes(), u32(game.frameCount));
}

void Pools_ResetAll(GameState& game) {
    for (ObjectPool& pool : game.pools) Pool_Reset(pool);
}
