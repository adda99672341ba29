// Draws the test disc's levels. The pictures must have no holes.
#include "core/ids/geometry.h"
#include "game/engine/formats/nav_path.h"
#include "tests/support/scene_pictures.h"

#include <cmath>

namespace {
class LevelPictures : public ScenePictures {};
}  // namespace

// Counts holes: points of the clear colour below the horizon and below land, and columns without any land.
static int holesBelowHorizon(const LevelScene& scene, int view, const CapturedPicture& picture) {
    const CameraView& place = scene.game.viewRecords[view];
    const int horizon = std::max<int>(scene.horizon(view) + 1, place.y);
    int holes = 0;
    for (int x = place.x; x < place.x + place.width; ++x) {
        bool land = false;
        for (int y = place.y; y < place.y + place.height; ++y) {
            const Colour c = pixelOf(picture, x, y);
            const bool clear = c.red > 240 && c.green < 16 && c.blue > 240;
            land |= !clear;
            holes += clear && land && y >= horizon;
        }
        holes += !land;
    }
    return holes;
}

static void takeSkyAway(LevelScene& scene) {
    scene.level.sky = nullptr;
    scene.level.horizon = nullptr;
}

static LVec3 plus(const SVec3& a, double x, double y, double z) { return {i32(a.x + x), i32(a.y + y), i32(a.z + z)}; }

TEST_F(LevelPictures, NoHolesCloseToTheGround) {
    for (int level : {1, 4}) {
        LevelScene scene(level, 1);
        takeSkyAway(scene);
        const NavPath& lane = *scene.level.lanes[0];
        const SVec3 ground = reinterpret_cast<const NavFrame*>(&lane + 1)[lane.frameCount / 3].position;
        for (int height : {100, 140, 200})
            for (int turn = 0; turn < 4; ++turn) {
                const double angle = turn * 1.7;
                scene.look(0, plus(ground, 0, height, 0), plus(ground, 100 * std::cos(angle), 40 * turn, 100 * std::sin(angle)));
                const CapturedPicture seen = picture(scene);
                const std::string name = "ground" + std::to_string(level) + "_" + std::to_string(height) + "_" + std::to_string(turn);
                writeForLooking(seen, name);
                EXPECT_EQ(holesBelowHorizon(scene, 0, seen), 0) << name;
            }
    }
}

TEST_F(LevelPictures, WaterIsWaterWithoutTheLevelsOwnTexture) {
    constexpr int Drains = 6;
    LevelScene scene(Drains, 1);
    scene.look(0, {2000, 160, 5400}, {4000, 0, 7000});
    const CapturedPicture usual = picture(scene);
    scene.level.translucentTexture = nullptr;
    const CapturedPicture other = picture(scene);
    int differences = 0;
    for (std::size_t i = 0; i < usual.pixels.size(); ++i) differences += std::abs(usual.pixels[i] - other.pixels[i]) > 24;
    EXPECT_LT(differences, int(usual.pixels.size() / 100));
    writeForLooking(other, "water");
}

TEST_F(LevelPictures, NoHolesInAWallThatTheCameraTouches) {
    LevelScene scene(1, 1);
    takeSkyAway(scene);
    const LevelMesh& mesh = *scene.level.mesh;
    int walls = 0;
    for (u32 i = 0; i < mesh.blockCount && walls < 12; i += 7) {
        const LevelBlock& block = mesh.blocks[i];
        if (!(block.quadFlags & ids::QuadFlag::Wall)) continue;
        const auto corner = [&](int index) { return mesh.vertices[block.vertex[index]].position; };
        const SVec3 middle = corner(6), right = corner(1), left = corner(0);
        const double x = right.x - left.x, z = right.z - left.z, length = std::hypot(x, z);
        const double outX = -z / length, outZ = x / length;  // direction away from the wall
        const int slant = walls++ % 3 - 1;
        for (const int away : {100, 22}) {  // a race's camera comes no closer to a wall than about 22 units
            scene.look(0, plus(middle, away * outX, 60, away * outZ), plus(middle, slant * 150 * x / length, 0, slant * 150 * z / length));
            const CapturedPicture seen = picture(scene);
            const std::string name = "wall" + std::to_string(10 + walls) + "_" + std::to_string(away);
            writeForLooking(seen, name);
            EXPECT_EQ(holesBelowHorizon(scene, 0, seen), 0) << name;
        }
    }
    EXPECT_GT(walls, 5);
}

// Without the sky, holes show the clear colour.
TEST_F(LevelPictures, NoHolesAlongTheTrack) {
    constexpr int Places = 10;
    const struct {
        int level;
        u8 players;
    } cases[] = {{0, 1}, {1, 1}, {2, 1}, {3, 1}, {4, 1}, {6, 1}, {10, 1}, {14, 1}, {1, 2}, {1, 3}, {1, 4}};
    for (const auto& [level, players] : cases) {
        LevelScene scene(level, players);
        takeSkyAway(scene);
        for (int place = 0; place < Places; ++place) {
            for (int view = 0; view < players; ++view) scene.follow(view, place + 2 * view, Places);
            const CapturedPicture seen = picture(scene);
            const std::string name = "track" + std::to_string(level) + "_" + std::to_string(players) + "_" + std::to_string(place);
            writeForLooking(seen, name);
            for (int view = 0; view < players; ++view) EXPECT_EQ(holesBelowHorizon(scene, view, seen), 0) << name << " view " << view;
        }
    }
}

TEST_F(LevelPictures, NoHolesInAnyDirection) {
    constexpr int Places = 40;
    LevelScene scene(1, 1);
    takeSkyAway(scene);
    const NavPath& lane = *scene.level.lanes[0];
    const NavFrame* const frames = reinterpret_cast<const NavFrame*>(&lane + 1);
    for (int place = 0; place < Places; ++place) {
        const SVec3& at = frames[lane.frameCount * place / Places].position;
        const double angle = 0.7 * place;
        scene.look(0, plus(at, 0, 150, 0), plus(at, 300 * std::cos(angle), 130, 300 * std::sin(angle)));
        const CapturedPicture seen = picture(scene);
        writeForLooking(seen, "around" + std::to_string(place));
        EXPECT_EQ(holesBelowHorizon(scene, 0, seen), 0) << place;
    }
}

// The flags in `Kinds` can change how a leaf's quads are divided. The test disc's leaves have none of these flags.
TEST_F(LevelPictures, NoHolesInAnyKindOfLeaf) {
    constexpr u16 Leaf = 1, Kinds[] = {0x08, 0x10, 0x20, 0x80};
    for (u8 players : {1, 3}) {
        LevelScene scene(1, players);
        takeSkyAway(scene);
        const LevelMesh& mesh = *scene.level.mesh;
        for (u16 kind : Kinds) {
            for (u32 i = 0; i < mesh.nodeCount; ++i)
                if (mesh.nodes[i].flags & Leaf) mesh.nodes[i].flags = Leaf | kind;
            for (int place : {2, 5, 9}) {
                for (int view = 0; view < players; ++view) scene.follow(view, place + view, 10);
                const CapturedPicture seen = picture(scene);
                const std::string name = "kind" + std::to_string(kind) + "_" + std::to_string(players) + "_" + std::to_string(place);
                writeForLooking(seen, name);
                for (int view = 0; view < players; ++view) EXPECT_EQ(holesBelowHorizon(scene, view, seen), 0) << name << " view " << view;
            }
        }
    }
}
