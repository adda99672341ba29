// The background model of a level without a sky.
#include "game/draw/model/models.h"
#include "game/engine/view/swapchain.h"
#include "tests/support/level_scene.h"

#include <cstring>
#include <gtest/gtest.h>

// Gives a null pointer if the level has no model of that name, which the test checks before it
// goes on.
static ConsolePtr<ModelRecord> finishArch(const LevelHeader& level) {
    for (u32 i = 0; i < level.modelCount; ++i)
        if (std::strcmp(level.models[i]->name, "gate") == 0) return level.models[i];
    return {};
}

TEST(BackgroundModel, StandsAroundTheCameraAndIsLeftOutWhenItIsNone) {
    LevelScene scene(0, 1);
    scene.level.background = finishArch(scene.level);
    ASSERT_TRUE(scene.level.background);
    CameraView& view = scene.game.viewRecords[0];
    // Returns how many 32-bit words the background added to the primitive arena when seen from the
    // given place. The buffers are swapped first, so that one view's primitives don't use up the
    // space of the next.
    const auto words = [&](const LVec3& eye, const LVec3& target) {
        scene.look(0, eye, target);
        Ot_SwapBuffers(scene.game);
        PrimArena& arena = scene.game.drawBuffer->primitives;
        const u32* const before = arena.cursor;
        Model_DrawBackground(scene.level, view, arena);
        return arena.cursor - before;
    };
    const std::ptrdiff_t seen = words({0, 100, 0}, {1000, 100, 0});
    EXPECT_GT(seen, 0);
    // Eye and target are moved by the same amount, so the direction is the same and the count must
    // be, too.
    EXPECT_EQ(words({3000, 400, 2000}, {4000, 400, 2000}), seen) << "it goes with the camera";

    const auto model = scene.level.background;
    // Null, an address at the very start of the console's memory, and a misaligned pointer must
    // draw nothing instead of being followed.
    for (const u32 nowhere : {0u, 0x80000010u, model.raw + 1}) {
        scene.level.background.raw = nowhere;
        EXPECT_EQ(words({0, 100, 0}, {1000, 100, 0}), 0) << nowhere;
    }
}
