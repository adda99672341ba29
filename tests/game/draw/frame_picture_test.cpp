// Frames of the game with the test disc's data.
#include "core/ids/icon.h"
#include "game/draw/level_views.h"
#include "game/draw/start_lights.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/ordering_buffers.h"
#include "game/engine/picture/font.h"
#include "game/engine/view/frame_buffers.h"
#include "game/engine/view/frame_submit.h"
#include "game/engine/view/swapchain.h"
#include "psx/gpu/draw_env_packet.h"
#include "psx/gpu/draw_library.h"
#include "psx/gpu/frame_end.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gte/pgeo.h"
#include "renderer/vram.h"
#include "tests/renderer/stage.h"
#include "tests/support/level_scene.h"

#include <cmath>
#include <numbers>

namespace {
// The second buffer starts 296 lines down, 80 lines below the end of the first one.
constexpr i16 Width = 512, Height = 216, NextBuffer = 296;

struct Look {  // in degrees, to the right and upwards
    double yaw, pitch;
};
// Writes the camera's axes as fixed-point rows in which 4096 stands for 1. Looking straight ahead
// gives 4096, -4096 and 4096 on the diagonal, as y points up in the world and down on the screen.
void turn(Matrix& m, const Look& look) {
    const double yaw = look.yaw * std::numbers::pi / 180, pitch = look.pitch * std::numbers::pi / 180;
    const double sy = std::sin(yaw), cy = std::cos(yaw), sp = std::sin(pitch), cp = std::cos(pitch);
    const double rows[3][3] = {{cy, 0, -sy}, {sy * sp, -cp, cy * sp}, {sy * cp, sp, cy * cp}};  // the camera's directions to the right, downwards and forwards
    for (int i = 0; i < 9; ++i) m.m[i / 3][i % 3] = i16(std::lround(rows[i / 3][i % 3] * 4096));
}

void setUpViews(GameState& game) {
    for (int i = 0; i < 2; ++i) {
        const i16 top = i16(NextBuffer * i);
        game.displayBuffers[i].draw = {{0, top, Width, Height}, {0, top}, {}, 10, 1, 1, 1, {}, {}};
        // Each buffer shows the part of the video memory that the other one draws into, so the
        // picture on show is not the one being drawn.
        game.displayBuffers[!i].display = {{0, top, Width, Height}, {}, {}, {}};
    }
    game.hudView.width = Width;
    game.hudView.height = Height;
    for (int i = 0; i < game.playerCount; ++i) {
        CameraView& view = game.viewRecords[i];
        view.width = Width;
        // Players share the height from top to bottom: two of them get 108 lines each, starting at
        // 0 and 108.
        view.height = i16(Height / game.playerCount);
        view.y = i16(view.height * i);
        view.projectionDistance = 256;
        view.angles = {2048, 0, 0};
        turn(view.matrix, {0, 0});
    }
}

// Needs game.level. Entries with a negative id get no place in iconTable, where the id is the
// index.
void takeIcons(GameState& game) {
    const IconHeader& icons = *game.level->icons;
    for (u32 i = 0; i < icons.groupCount; ++i) game.iconGroups[i] = icons.groups[i].get();
    for (u32 i = 0; i < icons.count; ++i)
        if (icons.entries[i].id >= 0) game.iconTable[icons.entries[i].id] = &icons.entries[i];
    game.lightRedOff = Icon_FindByName("lightredoff");
    game.lightRedOn = Icon_FindByName("lightredon");
    game.lightGreenOff = Icon_FindByName("lightgreenoff");
    game.lightGreenOn = Icon_FindByName("lightgreenon");
}

class FramePictures : public Stage {
protected:
    void TearDown() override {
        // PgeoMode is global and would carry over into the next test.
        PgeoMode = 0;
        PsxBridge_Reset();
        Stage::TearDown();
    }
    // The level has to be loaded before takeIcons, which reads the icons from it.
    void setUp(GameState& game) {
        PrimArena_UseLargeBuffers(game);
        OrderingBuffers_SetUp(game);
        game.level = LevelScene_Load(0);
        setUpViews(game);
        takeIcons(game);
        game.startCountdown = 1900;
        PgeoMode = 2;
        Pgeo_BeginFrame();
    }
    // Callers swap the ordering buffers and draw their scene first; this sends the frame off and
    // reads the picture before Fps_Tick.
    static CapturedPicture draw(GameState& game) {
        Gpu_AddDrawEnvPackets(game);
        Gpu_AddDrawEnvPacketMain(game);
        Gpu_DrawGameFrame(game);
        const CapturedPicture picture = Capture_ReadScene();
        Fps_Tick();
        return picture;
    }
    CapturedPicture frame(u8 players) {
        const FreshGame fresh(players, 0);
        GameState& game = Game();
        setUp(game);
        Ot_SwapBuffers(game);
        StartLights_Draw(game);
        if (players == 1) Font_DrawString("DUSTBOWL GORGE", 256, 20, ids::Font::Big, ids::TextColour::AlignCentre);
        Font_DrawString("Lap 1/3  * ok", 500, 190, ids::Font::Small, ids::TextColour::AlignRight | ids::TextColour::White);
        Level_RenderViewsIfValid(game, game.level, game.viewRecords);
        return draw(game);
    }
};
}  // namespace

TEST_F(FramePictures, OnePlayerSeesSkyTextsAndLights) { expectPicture(frame(1), "frame_one_player", 6); }
TEST_F(FramePictures, TwoPlayersHaveHalfOfTheScreenEach) { expectPicture(frame(2), "frame_two_players", 6); }

TEST_F(FramePictures, SkyHasNoHoles) {
    const FreshGame fresh(1, 0);
    GameState& game = Game();
    setUp(game);
    game.level->horizon = nullptr;
    // Red becomes the clear colour of both buffers, since the frames alternate between them.
    for (DisplayBuffer& buffer : game.displayBuffers) buffer.draw.colour[0] = 255;
    for (const Look& look : {Look{0, 25}, Look{22, 30}, Look{45, 60}, Look{100, 90}, Look{200, 26}, Look{333, 45}}) {
        turn(game.viewRecords[0].matrix, look);
        Ot_SwapBuffers(game);
        Level_RenderViews(game, *game.level, game.viewRecords);
        const CapturedPicture picture = draw(game);
        int holes = 0;
        // Pixels take four bytes. Strong red with hardly any green is the clear colour, so nothing
        // was drawn there.
        for (std::size_t i = 0; i < picture.pixels.size(); i += 4) holes += picture.pixels[i] > 240 && picture.pixels[i + 1] < 8;
        EXPECT_EQ(holes, 0) << look.yaw << " " << look.pitch;
    }
}

TEST_F(FramePictures, ThePauseMenuGetsThePictureInShades) {
    const FreshGame fresh(1, 0);
    GameState& game = Game();
    setUp(game);
    PausePicture_SetUp();
    Ot_SwapBuffers(game);
    Level_RenderViews(game, *game.level, game.viewRecords);
    const CapturedPicture picture = draw(game);
    // Column 600 lies within columns 512 to 639, which the snapshot overwrites. The mark shows
    // whether their old contents are kept.
    g_vramMirror[20][600] = 0x1234;
    Gpu_SnapshotScreenToTexture();
    // Four pixels of 4 bits share a 16-bit word, the left one lowest: x = 7 is in column 513,
    // shifted by 3 * 4 = 12 bits. The shade may differ by one from the upper half of the green
    // byte.
    for (int y = 0; y < Height; y += 5)
        for (int x = 0; x < Width; x += 7) ASSERT_NEAR(g_vramMirror[y][512 + x / 4] >> x % 4 * 4 & 15, pixelOf(picture, x, y).green >> 4, 1) << x << " " << y;
    EXPECT_EQ(reinterpret_cast<const u16*>(Globals().pauseBlocks[1].get())[20 * 64 + 24], 0x1234);
}
