// The test disc's levels as the game draws them.
#include "psx/gpu/link_bridge.h"
#include "psx/gte/pgeo.h"
#include "renderer/frame_end.h"
#include "tests/renderer/stage.h"
#include "tests/support/level_scene.h"

namespace {
class LevelPictures : public Stage {
protected:
    void SetUp() override {
        Stage::SetUp();
        PgeoMode = 2;
    }
    void TearDown() override {
        PgeoMode = 0;
        PsxBridge_Reset();
        Stage::TearDown();
    }
    static CapturedPicture picture(LevelScene& scene) {
        scene.draw();
        const CapturedPicture result = Capture_ReadScene();
        Fps_Tick();
        return result;
    }
};
}  // namespace

// The clear colour is one that no texture has.
static int holesBelowHorizon(const LevelScene& scene, int view, const CapturedPicture& picture) {
    const CameraView& place = scene.game.viewRecords[view];
    int holes = 0;
    for (int y = std::max<int>(scene.horizon(view) + 1, place.y); y < place.y + place.height; ++y)
        for (int x = place.x; x < place.x + place.width; ++x) {
            const Colour c = pixelOf(picture, x, y);
            holes += c.red > 240 && c.green < 16 && c.blue > 240;
        }
    return holes;
}

TEST_F(LevelPictures, NoHolesAlongTheTrack) {
    const int step = std::getenv("VEK_TEST_PICTURES") ? 1 : 4;
    for (int level : {0, 1, 2, 3, 4, 5})
        for (u8 players = 1; players <= 4; ++players) {
            LevelScene scene(level, players);
            for (int place = level % step; place < 10; place += step) {
                for (int view = 0; view < players; ++view) scene.follow(view, place + 2 * view, 10);
                const CapturedPicture seen = picture(scene);
                const std::string name = "level" + std::to_string(level) + "_" + std::to_string(players) + "_" + std::to_string(place);
                writeForLooking(seen, name);
                for (int view = 0; view < players; ++view) EXPECT_EQ(holesBelowHorizon(scene, view, seen), 0) << name << " view " << view;
            }
        }
}
