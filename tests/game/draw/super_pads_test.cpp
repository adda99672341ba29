// The option for cyan super turbo pads marks their textures, and no others.
#include "game/draw/super_pads.h"

#include "core/ids/geometry.h"
#include "core/settings.h"
#include "game/draw/level/quad.h"
#include "tests/support/level_scene.h"

#include <gtest/gtest.h>

TEST(SuperPads, AreCyanWithTheOptionAndNothingElseIs) {
    constexpr int CourseWithBothPads = 6;
    // The settings are shared by the whole program, so the old value is put back at the end.
    const bool before = g_settings.superPadColour;
    for (const bool wanted : {false, true}) {
        LevelScene scene(CourseWithBothPads, 1);
        g_settings.superPadColour = wanted;
        Level_RecolourSuperPads(scene.level);
        int superPads = 0;
        const LevelMesh& mesh = *scene.level.mesh;
        for (u32 i = 0; i < mesh.blockCount; ++i) {
            const LevelBlock& block = mesh.blocks[i];
            // Both conditions are needed: the trigger flag and the terrain of a super turbo pad.
            // Blocks that meet only one of them must stay unmarked.
            const bool super = block.quadFlags & ids::QuadFlag::Trigger && block.terrain == ids::PadByte::SuperTurbo;
            superPads += super;
            for (int quad = 0; quad < 4; ++quad)
                if (const TextureLayout* const texture = Quad_TextureLayout(block, quad)) {
                    // A quad's texture has four layout records. The mark is the top bit of the
                    // palette, and it must be set in all four or in none.
                    for (int record = 0; record < 4; ++record) EXPECT_EQ(texture[record].palette >> 15, super && wanted) << i;
                }
        }
        // Without a super pad in the level, the checks above would prove nothing about the
        // marking.
        EXPECT_GT(superPads, 0);
    }
    LevelScene damaged(CourseWithBothPads, 1);
    // The count claims far more blocks than the level holds, so the function can't rely on it to
    // end its loop.
    damaged.level.mesh->blockCount = 0x7FFFFFFF;
    Level_RecolourSuperPads(damaged.level);  // must return in spite of the damage
    g_settings.superPadColour = before;
}
