// Memory while a level is drawn: no allocations, and no overflow of the packet buffer.
#include "core/log.h"
#include "game/engine/native_scratch.h"
#include "game/engine/view/frame_buffers.h"
#include "psx/gpu/link_bridge.h"
#include "tests/support/allocations.h"
#include "tests/support/level_scene.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <vector>
#if defined(__SANITIZE_ADDRESS__)
TEST(LevelMemory, AFrameAllocatesNothing) {
    LevelScene scene(1, 2);
    const auto frame = [&](int place) {
        for (int view = 0; view < 2; ++view) scene.follow(view, place + 3 * view, 10);
        scene.build();
    };
    frame(0);  // the first frame may still allocate tables
    const int before = Allocations_Count();
    ASSERT_GE(before, 0);
    for (int place = 1; place < 10; ++place) frame(place);
    EXPECT_EQ(Allocations_Count(), before);
    PsxBridge_Reset();
}
#endif

namespace {
using Packets = std::vector<std::vector<u32>>;  // packets without their links, in the order in which they were written

Packets frameWith(LevelScene& scene, u32 bytes) {
    for (DisplayBuffer& buffer : scene.game.displayBuffers) PrimBuffer_Set(buffer.primitives, buffer.primitives.start.get(), i32(bytes));
    scene.build();
    const PrimArena& arena = scene.game.drawBuffer->primitives;
    EXPECT_LE(arena.cursor.get(), arena.end.get());
    Packets packets;
    for (const u32* packet = arena.start; packet < arena.cursor; packet += 1 + (*packet >> 24)) packets.emplace_back(packet + 1, packet + 1 + (*packet >> 24));
    return packets;
}
}  // namespace

TEST(LevelMemory, AFullPacketBufferDropsTheEndAndSaysSoOnce) {
    LevelScene scene(2, 1);
    scene.level.sky = nullptr;
    scene.level.horizon = nullptr;
    scene.follow(0, 3, 10);
    const Packets whole = frameWith(scene, PrimBufferSize);
    ::testing::internal::CaptureStdout();
    const Packets part = frameWith(scene, 24000);
    frameWith(scene, 24000);
    const std::string log = ::testing::internal::GetCapturedStdout();
    ASSERT_GT(part.size(), 100u);
    ASSERT_LT(part.size(), whole.size());
    EXPECT_TRUE(std::equal(part.begin(), part.end(), whole.begin()));
    const std::size_t told = log.find("no packet memory left");
    EXPECT_NE(told, std::string::npos);
    EXPECT_EQ(log.find("no packet memory left", told + 1), std::string::npos);
    PsxBridge_Reset();
}
