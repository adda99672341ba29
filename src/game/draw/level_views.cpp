#include "game/draw/level_views.h"

#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/level.h"
#include "game/asks/custom_tracks.h"
#include "game/draw/level/vertex_anim.h"
#include "game/draw/level_draw.h"
#include "game/draw/level_stats.h"
#include "game/draw/model/models.h"
#include "game/draw/sky.h"
#include "game/draw/visibility.h"
#include "game/engine/formats/sky_form.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/view/player_views.h"
#include "game/engine/view/swapchain.h"
#include "game/engine/view/view_setup.h"

#include <algorithm>

namespace {
constexpr i32 CustomLevel = 128;  // in the figures

// Depths at which a level piece changes its detail. Far levels, with the option for a longer view, see four times as far.
struct Detail {
    i32 farFade, first, second[2], third[2];
};

void storeDetail(const Detail& detail, i32 nearFirst) {
    const i32 distance[] = {detail.farFade, nearFirst, detail.second[0], detail.second[1], detail.third[0], detail.third[1], detail.first};
    std::copy(std::begin(distance), std::end(distance), Scratch().level.lodDistance);
}

void setDetailOfScene(u32 flags, bool longer) {
    constexpr i32 FarFade = 7680, Step = 320;
    const bool nearLod = flags & ids::LevelFlag::NearLod, water = flags & ids::LevelFlag::Water;
    Detail detail = {FarFade, 1920, {1600, 1280}, {640, 320}};
    if (longer) detail = {FarFade, water ? 1920 : 6720, {6400, nearLod ? 1280 : 5120}, {2560, nearLod ? 320 : 1280}};
    storeDetail(detail, detail.first - Step);
}

void setDetailOfTrack(i32 scale, u32 flags, bool longer) {
    const i32 all = longer ? 4 : 1;
    const i32 dry = longer && !(flags & ids::LevelFlag::Water) ? 4 : 1, far = longer && !(flags & ids::LevelFlag::NearLod) ? 4 : 1;
    storeDetail({scale * 8320 / 256, scale * 26 + 320, {scale * 96 * dry, scale * 12 * dry}, {scale * 7 * dry, scale * 896 / 256 * far}}, scale * 26 * all);
}

void setDetail(const GameState& game, const LevelHeader& level, const CameraView& view) {
    const bool longer = g_levelOptions.increaseDrawDistance != 0;
    if (game.playerCount > 1) return Lod_SetSwitchDistances(longer);
    const bool scene = game.levelId == ids::Level::Garage || (game.gameMode & ids::GameMode::Battle && game.levelId != ids::Level::Intro37);
    if (scene)
        setDetailOfScene(level.flags, longer);
    else
        setDetailOfTrack(view.projectionDistance, level.flags, longer);
}

void drawGeometry(const LevelFrame& frame, int views) {
    static constexpr void (*roots[])(const LevelFrame&) = {LevelDraw_Frame1P, LevelDraw_Frame2P, LevelDraw_Frame3P, LevelDraw_Frame4P};
    roots[views - 1](frame);
}

u32 bytesUsed(const PrimArena& arena) { return u32(arena.cursor - arena.start) * 4; }
}  // namespace

void Level_RenderViews(GameState& game, const LevelHeader& level, CameraView* views) {
    const int count = std::clamp<int>(game.playerCount, 1, 4);
    PrimArena& arena = game.drawBuffer->primitives;
    const bool custom = ActiveTrack_IsActiveFor(game.levelId, GameMode_ClassifyCurrent());
    setDetail(game, level, views[0]);
    count == 1 ? LevelStats_Begin(custom ? CustomLevel : game.levelId, u32(arena.size)) : LevelStats_Report();

    if (!level.sky)
        for (int i = 0; i < count; ++i) Model_DrawBackground(level, views[i], arena);

    const u32 before = bytesUsed(arena);
    const u32* const first = arena.cursor;
    LevelFrame frame = {Render_Lists(), views, level.mesh, &arena, {}, level.translucentTexture};
    i32 leaves = 0;
    Level_AnimateVertices(game, level);
    RenderList_Reset(frame.lists, count);
    for (int i = 0; i < count; ++i) {
        Camera_LoadViewState(views[i]);
        leaves += Level_WalkVisibility(*level.mesh, level.visibility[i], count, frame.lists[i]);
        frame.quadBits[i] = level.visibility[i].quadBits;
    }
    Camera_LoadViewState(views[0]);
    drawGeometry(frame, count);
    SubmitSlot_Record(game, first);
    const u32 terrain = bytesUsed(arena) - before;

    const Skybox sky = Level_Sky(level);
    for (int i = 0; i < count; ++i) {
        Camera_LoadViewState(views[i]);
        if (level.sky) CustomTrack_DrawSky(sky, views[i], arena);
        if (level.horizon) Sky_DrawHorizonBands(views[i], *level.horizon, arena);
    }
    Hud_DrawViewBackdrop(game);
    if (count == 1) LevelStats_NoteArena({before, terrain, bytesUsed(arena), arena.count, leaves});
}

void Level_RenderViewsIfValid(GameState& game, const LevelHeader* level, CameraView* views) {
    if (level && views && level->mesh && level->visibility) Level_RenderViews(game, *level, views);
}
