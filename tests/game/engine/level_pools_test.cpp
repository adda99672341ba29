/*
 * Sets up the object pools for several levels and checks their sizes, their log, their memory and
 * what happens when they do not fit, then does the same for the shared clip buffer. The pools
 * belong to the global game, so each test starts from a fresh one. Their sizes follow from the
 * level and mode, while the number of players decides how large a single instance is.
 */
#include "core/ids/game_mode.h"
#include "game/engine/native_scratch.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

using namespace ids;

static u32 count(PoolId id) { return Pool_Of(id).itemCount; }

TEST(LevelPools, FollowTheLevelAndThePlayers) {
    struct Case {
        u8 players;
        i32 level;
        u32 mode;
        u32 threads, instances, small, medium, large, particles, rain;
    };
    constexpr Case cases[] = {
        {1, Level::DustbowlGorge, 0, 384, 512, 400, 128, 8, 128, 8},
        {4, Level::DustbowlGorge, 0, 384, 512, 400, 128, 8, 128, 8},
        {1, Level::PrismHollow, GameMode::Hub, 192, 112 + 64 * 3, 200, 64, 4, 64, 4},
        {1, Level::Garage, GameMode::MenuScene, 192, 256, 100, 32, 4, 32, 2},
        {1, Level::MainMenu, GameMode::MenuScene, 96, 128, 100, 32, 4, 32, 2},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << "level " << c.level << " players " << int(c.players));
        const FreshLevel level(c.players, c.level, c.mode);
        EXPECT_EQ(count(PoolId::Thread), c.threads);
        EXPECT_EQ(count(PoolId::Instance), c.instances);
        EXPECT_EQ(count(PoolId::SmallStack), c.small);
        EXPECT_EQ(count(PoolId::MediumStack), c.medium);
        EXPECT_EQ(count(PoolId::LargeStack), c.large);
        EXPECT_EQ(count(PoolId::Particle), c.particles);
        EXPECT_EQ(count(PoolId::Oscillator), c.particles);
        EXPECT_EQ(count(PoolId::Rain), c.rain);
        // Each player adds 136 bytes to an instance: 252 bytes for one player, 660 for four.
        EXPECT_EQ(Pool_Of(PoolId::Instance).itemSize, 116u + 136u * c.players);
        // Right after the setup nothing is in use, so every item has to be on its free list.
        for (const ObjectPool& pool : Game().pools) EXPECT_EQ(u32(pool.freeList.count), pool.itemCount);
    }
}

TEST(LevelPools, LogTheirSizes) {
    const FreshGame game;
    testing::internal::CaptureStderr();
    Pools_SetupForLevel(Game());
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_NE(log.find("[AP POOL] native spawn pools thread=384 inst=512 small=400 medium=128 (retail 96/128/100/32) reserve=206984/764400\n"),
              std::string::npos)
        << log;
    EXPECT_NE(log.find("[AP POOL] jitpools lvl=0 inst=512 free="), std::string::npos) << log;
    const ListNode* object = Pool_Of(PoolId::MediumStack).freeList.first;
    // The first word behind the list node of a free stack object holds its own address.
    EXPECT_EQ(*reinterpret_cast<const Ptr<const void>*>(object + 1), static_cast<const void*>(object + 1));
}

TEST(LevelPools, GoToTheLevelMemoryWhenTheReserveIsTooSmall) {
    // 255 views make the instances too large for the reserve. Then the program ends, because only four views can have a clip buffer.
    const FreshGame game(255);
    // With 255 players an instance takes 116 + 136 * 255 = 34796 bytes, the size in the message.
    EXPECT_DEATH(Pools_SetupForLevel(Game()), "do not fit the reserve \\(inst=128 size=34796\\); retail pools used\nFATAL: clip buffer");
}

TEST(LevelPools, GiveBackTheirMemoryWithTheBookmark) {
    const FreshGame game;
    const i32 before = MemPack_FreeBytes();
    // Many rounds make even a small loss of memory in each of them show up.
    for (int i = 0; i < 100; ++i) {
        Pools_SetupForLevel(Game());
        MemPack_PopBookmark();
    }
    EXPECT_EQ(MemPack_FreeBytes(), before);
}

TEST(NativeScratch, SharesTheClipRecords) {
    const u32* const first = NativeScratch_ClipBuffer(0, 4, 96000);
    // An entry is one word, so the fourth player starts 3 * 96000 = 288000 words in. Four such
    // parts fill the 1536000 bytes exactly, which is why a single further entry per player is
    // refused below.
    EXPECT_EQ(NativeScratch_ClipBuffer(3, 4, 96000), first + 1152000 / 4);
    EXPECT_DEATH(NativeScratch_ClipBuffer(0, 4, 96001), "clip buffer exceeds native scratch capacity \\(player=0 players=4 entries=96001 capacity=1536000\\)");
    // The player's index must be below the number of players, however few entries are asked for.
    EXPECT_DEATH(NativeScratch_ClipBuffer(1, 1, 1), "player=1 players=1");
}
