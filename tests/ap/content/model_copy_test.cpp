#include "ap/content/model_copy.h"
#include "game/engine/driver.h"
#include "game/engine/formats/frame_reader.h"
#include "game/engine/formats/model_gate.h"
#include "tests/support/running_game.h"

namespace {
class ModelCopies : public RunningGame {
protected:
    const LevelData all{{g_console, ConsoleSize}, ConsoleBase};  // the console's whole memory, read like one level file

    // The vertices of all animations in the model's first `ModelLod`, one after the other.
    std::vector<SVec3> verticesOf(const ModelRecord& model) const {
        std::vector<SVec3> vertices;
        const ModelLod& lod = *model.lods;
        const u32 count = ModelCommands_Read(all, lod).value().vertices;
        for (u32 i = 0; i < lod.animationCount; ++i) {
            const ModelAnimation& animation = *lod.animations[i];
            for (u32 frame = 0; frame < ModelAnimation_StoredFrames(animation); ++frame) {
                const u8* const at = reinterpret_cast<const u8*>(&animation + 1) + frame * animation.frameSize;
                FrameReader reader(*reinterpret_cast<const ModelFrame*>(at), animation.packing);
                for (u32 vertex = 0; vertex < count; ++vertex) vertices.push_back(reader.next());
            }
        }
        return vertices;
    }
};
}  // namespace

TEST_F(ModelCopies, MoveLikeTheModelWhetherItsFramesArePackedOrNot) {
    for (const char* const disc : {"elsewhere", "good"}) {  // the usual disc comes last, because it stays in use for the next tests
        start(TestDisc_Image(disc));
        go(ids::Level::DustbowlGorge);
        const ModelRecord& model = *Game().drivers[0]->kartInstance->model;
        ASSERT_EQ(bool(model.lods->animations[0]->packing), disc == std::string("elsewhere"));
        ModelCopy copy(all, [](TextureLayout&) {});
        ASSERT_TRUE(copy.make(model));
        const auto was = verticesOf(model), is = verticesOf(*copy.place());
        ASSERT_EQ(is.size(), was.size());
        EXPECT_EQ(std::memcmp(is.data(), was.data(), was.size() * sizeof was[0]), 0) << disc;
    }
}
