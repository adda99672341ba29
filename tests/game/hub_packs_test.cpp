/*
 * Changes fifty times between two hubs that stay loaded side by side, and checks that the pools of
 * instances and threads lose nothing. Each hub has a memory pack of its own, carved from one
 * allocation. The race starts once, in the first hub, and from then on each Hub_FinishPackSwitch
 * leads to the other.
 */
#include "game/hub_packs.h"

#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/mempack.h"
#include "game/level_start.h"
#include "tests/support/paper.h"
#include "tests/support/sound.h"
#include "tests/support/test_level.h"

#include <array>
#include <gtest/gtest.h>

using namespace ids;

// A player may drive back and forth between two hubs for a whole evening.
TEST(HubPacks, FiftyChangesLeaveNothingBehind) {
    constexpr i32 HubMemory = 0x20000;
    const FreshSpu silence;
    const Paper paper;
    GameState& game = Game();
    GameGlobals& g = Globals();
    char* const memory = static_cast<char*>(AllocMem(2 * HubMemory));
    for (int pack = 1; pack <= 2; ++pack) {
        MemPack_Select(pack);
        MemPack_Init(memory + (pack - 1) * HubMemory, HubMemory);
        g.hubPacks.inMemory[pack - 1] = TestLevel_LoadSplit(Level::PrismHollow + pack - 1, u32(pack) * 0x200000);
        game.levelMemoryLevels[pack - 1] = i16(Level::PrismHollow + pack - 1);
    }
    auto* const icons = static_cast<ModelRecord*>(AllocMem(3 * sizeof(ModelRecord)));  // icons of the race display, which every hub uses
    for (int i = 0; i < 3; ++i) {
        icons[i] = {};
        icons[i].id = i16(std::array{Model::Relic, Model::Key, Model::Trophy}[std::size_t(i)]);
        g.driverModels[i] = &icons[i];
    }
    MemPack_Select(1);
    game.gameMode = GameMode::Adventure | GameMode::Hub;
    game.overlayIndex = Overlay::Hub;
    game.levelMemoryIndex = 1;
    game.levelId = Level::PrismHollow;
    game.level = g.levelHeader = g.hubPacks.inMemory[0];
    Race_Leave(game);
    Race_OnStart(game);
    ASSERT_TRUE(game.drivers[0]);

    i32 instances[2] = {}, threads[2] = {};
    for (int change = 0; change < 50; ++change) {
        Hub_FinishPackSwitch();
        const int hub = game.levelId - Level::PrismHollow;
        // The first hub is the starting point, so change 0 leads to hub 1, change 1 back to hub 0,
        // and so on.
        ASSERT_EQ(hub, (change + 1) % 2);
        const i32 free = Pool_Of(PoolId::Instance).freeList.count, freeThreads = Pool_Of(PoolId::Thread).freeList.count;
        // The hubs may hold different numbers of objects, so the first visit to each sets its own
        // measure for the later ones.
        if (change < 2) instances[hub] = free, threads[hub] = freeThreads;
        ASSERT_EQ(free, instances[hub]) << change;
        ASSERT_EQ(freeThreads, threads[hub]) << change;
    }
    // Later tests must find neither a hub's pack selected nor a level that lies in it.
    MemPack_Select(0);
    game.level = nullptr;
}
