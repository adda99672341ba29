/*
 * Prepares the game's memory so that a level can be drawn without a race, then turns test cameras
 * into pictures. The constructor loads the level, sets up buffers and screens, and marks
 * everything visible. After that, `look` or `follow` writes a camera into `game.viewRecords`, and
 * `build` or `draw` makes packets from it. `horizon` reads back the matrix that `look` stored, so
 * it needs a camera that is already placed.
 */
#include "tests/support/level_scene.h"
#include "game/engine/view/frame_submit.h"

#include "core/ids/archive.h"
#include "game/draw/level_views.h"
#include "game/engine/formats/nav_path.h"
#include "game/engine/ordering_buffers.h"
#include "game/engine/view/frame_buffers.h"
#include "game/engine/view/swapchain.h"
#include "psx/gpu/draw_env_packet.h"
#include "psx/gpu/draw_library.h"
#include "psx/gte/pgeo.h"
#include "renderer/vram.h"
#include "tests/support/test_level.h"

#include <algorithm>
#include <cmath>

namespace {
// The second buffer starts 296 rows below the first in video memory, so 80 rows lie between the
// two pictures.
constexpr i16 Width = 512, Height = 216, NextBuffer = 296;
constexpr double PointShape = 9.0 / 16;  // width of a screen point relative to its height

struct Place {
    i16 x, y, width, height;
};
// The parts fill the screen with a gap between them: 106 + 4 + 106 = 216 rows, and in the quarters
// 253 + 6 + 253 = 512 columns.
constexpr Place Full = {0, 0, Width, Height}, Halves[2] = {{0, 0, 512, 106}, {0, 110, 512, 106}};
constexpr Place Quarters[4] = {{0, 0, 253, 106}, {259, 0, 253, 106}, {0, 110, 253, 106}, {259, 110, 253, 106}};

void setUpScreens(GameState& game) {
    for (int i = 0; i < 2; ++i) {
        const i16 top = i16(NextBuffer * i);
        game.displayBuffers[i].draw = {{0, top, Width, Height}, {0, top}, {}, 10, 1, 1, 1, {255, 0, 255}, {}};
        // The index is flipped so that one buffer's picture is shown while the other is being
        // drawn: buffer 0 draws at row 0, and buffer 1 displays row 0.
        game.displayBuffers[!i].display = {{0, top, Width, Height}, {}, {}, {}};
    }
    game.hudView.width = Width;
    game.hudView.height = Height;
    for (int i = 0; i < game.playerCount; ++i) {
        CameraView& view = game.viewRecords[i];
        const Place& place = game.playerCount == 1 ? Full : game.playerCount == 2 ? Halves[i] : Quarters[i];
        view.x = place.x;
        view.y = place.y;
        view.width = place.width;
        view.height = place.height;
        // A quarter is about half as wide as the screen, so half the distance keeps about the same
        // horizontal field of view. The halves for two players have the full width and keep 256.
        view.projectionDistance = game.playerCount > 2 ? 128 : 256;
        view.number = u8(i);
    }
}

// Makes the whole level visible in every view.
void makeVisible(const GameState& game, LevelHeader& level) {
    const LevelMesh& mesh = *level.mesh;
    // Allocates one set bit per item, in whole 32-bit words plus one extra word: 33 items need two
    // words, so 12 bytes with the extra one.
    const auto ones = [](u32 count) {
        const i32 bytes = i32((count + 31) / 32 * 4 + 4);
        u32* const bits = static_cast<u32*>(AllocMem(bytes));
        std::memset(bits, 0xFF, std::size_t(bytes));
        return bits;
    };
    for (int i = 0; i < game.playerCount; ++i) {
        ViewLists& lists = level.visibility[i];
        lists.quadBits = ones(mesh.blockCount);
        lists.nodeBits = ones(mesh.nodeCount);
        // The larger of the two counts sets the size. The links aren't filled in here.
        lists.leafLinks = static_cast<LeafLink*>(AllocMem(i32(std::max(mesh.nodeCount, mesh.blockCount) * sizeof(LeafLink))));
    }
}

struct Axis {
    double x, y, z;
};
Axis cross(const Axis& a, const Axis& b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
// The length must not be zero. For `look` this means that the target differs from the eye and
// isn't straight above or below it, where the cross product with the vertical axis vanishes.
Axis unit(const Axis& a) {
    const double length = std::sqrt(a.x * a.x + a.y * a.y + a.z * a.z);
    return {a.x / length, a.y / length, a.z / length};
}
}  // namespace

LevelHeader* LevelScene_Load(int level) {
    const int first = ids::Archive::level(level);
    // A level has two neighbouring archive entries: its images at `first` and its data at `first +
    // 1`.
    for (int entry : {ids::Archive::SharedVram, first}) {
        const std::span<const u8> images = TestLevel_File(entry);
        Vram_LoadImageFile(images.data(), images.size());
    }
    const std::span<const u8> file = TestLevel_File(first + 1);
    return TestLevel_Place(file, static_cast<u8*>(AllocMem(i32(file.size()))));
}

// The base class is constructed before `LevelScene_Load` allocates memory. `playerCount` must be
// set by then, because the screens and the visibility lists are made for that many views.
LevelScene::LevelScene(int number, u8 players) : FreshLevel(players, number), level(*LevelScene_Load(number)) {
    game.level = &level;
    PrimArena_UseLargeBuffers(game);
    OrderingBuffers_SetUp(game);
    setUpScreens(game);
    makeVisible(game, level);
}

void LevelScene::look(int number, const LVec3& eye, const LVec3& target) {
    const Axis ahead = unit({double(target.x - eye.x), double(target.y - eye.y), double(target.z - eye.z)});
    // World y points up. For a camera that looks along +z, `right` is -x and `down` is -y.
    const Axis right = unit(cross(ahead, {0, 1, 0})), down = cross(ahead, right);
    const Axis rows[3] = {right, {down.x * PointShape, down.y * PointShape, down.z * PointShape}, ahead};
    CameraView& view = game.viewRecords[number];
    // These positions have 16 bits per axis, while `worldPosition` keeps the full coordinates.
    view.position = view.fadeCentre = {i16(eye.x), i16(eye.y), i16(eye.z)};
    view.worldPosition = eye;
    i32* const translation[3] = {&view.matrix.t.x, &view.matrix.t.y, &view.matrix.t.z};
    for (int i = 0; i < 3; ++i) {
        const Axis& row = rows[i];
        const double entries[3] = {row.x, row.y, row.z};
        // The matrix is in fixed point with 4096 for 1.0. The translation is minus the rotated
        // eye, so the eye itself lands at the origin of the view.
        for (int j = 0; j < 3; ++j) view.matrix.m[i][j] = i16(std::lround(4096 * entries[j]));
        *translation[i] = i32(-std::lround(row.x * eye.x + row.y * eye.y + row.z * eye.z));
    }
    view.cameraMatrix = view.matrix;
    // A full turn is 4096. Looking along +x gives 1024, and the mask turns a negative angle such
    // as -1024 into 3072.
    view.angles = {2048, i16(std::lround(std::atan2(ahead.x, ahead.z) * 2048 / M_PI) & 4095), 0};
}

void LevelScene::follow(int view, int place, int of, int height) {
    const NavPath& lane = *level.lanes[0];
    const NavFrame* const frames = reinterpret_cast<const NavFrame*>(&lane + 1);
    const auto at = [&](int index, int up) {
        // The modulo lets the target, four nodes ahead, wrap past the end of the lap.
        const SVec3& p = frames[index % lane.frameCount].position;
        return LVec3{p.x, p.y + up, p.z};
    };
    const int index = lane.frameCount * place / of;
    look(view, at(index, height), at(index + 4, height / 2));
}

int LevelScene::horizon(int number) const {
    const CameraView& view = game.viewRecords[number];
    const auto& m = view.matrix.m;
    // Projects the camera's direction without its vertical part: matrix row 1 gives how far down
    // that point lies, row 2 its depth. A level camera gives `down` = 0, so a full-screen view
    // returns 0 + 216 / 2 = 108. `ahead` is zero for a vertical camera, which therefore can't be
    // used here.
    const i64 down = i64(m[1][0]) * m[2][0] + i64(m[1][2]) * m[2][2], ahead = i64(m[2][0]) * m[2][0] + i64(m[2][2]) * m[2][2];
    return view.y + view.height / 2 + int(view.projectionDistance * down / ahead);
}

void LevelScene::build() {
    Pgeo_BeginFrame();
    Ot_SwapBuffers(game);
    Level_RenderViewsIfValid(game, game.level, game.viewRecords);
}

void LevelScene::draw() {
    // `build` swaps the buffers, so the environment packets are added after it to belong to the
    // same frame as the level.
    build();
    Gpu_AddDrawEnvPackets(game);
    Gpu_AddDrawEnvPacketMain(game);
    Gpu_DrawGameFrame(game);
}
