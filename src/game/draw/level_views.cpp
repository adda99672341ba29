/*
 * Draws a level's ground, sky and backdrop for one to four views into the frame's packet arena.
 * The visibility walk runs for one view after another and fills that view's render lists; then the
 * ground of all views is drawn in a single call. The skies follow, view by view. The arena's fill
 * is measured between these steps to feed the statistics, so moving a step also changes what it is
 * counted as.
 */
#include "game/draw/level_views.h"

#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/level.h"
#include "game/asks/custom_tracks.h"
#include "game/draw/level/ground_detail.h"
#include "game/draw/level/level_draw.h"
#include "game/draw/level/vertex_anim.h"
#include "game/draw/level/visibility.h"
#include "game/draw/level_stats.h"
#include "game/draw/model/models.h"
#include "game/draw/sky.h"
#include "game/engine/formats/sky_form.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/view/player_views.h"
#include "game/engine/view/swapchain.h"
#include "game/engine/view/view_setup.h"

#include <algorithm>

namespace {
constexpr i32 CustomLevel = 128;  // stands in the statistics for all custom tracks that are raced outside of a seed

u32 bytesUsed(const PrimArena& arena) { return u32(arena.cursor - arena.start) * 4; }

// Returns the number of drawn leaves.
i32 drawGround(GameState& game, const LevelHeader& level, CameraView* views, int count) {
    LevelFrame frame = {Render_Lists(), views, level.mesh, &game.drawBuffer->primitives, {}, level.translucentTexture};
    i32 leaves = 0;
    Level_AnimateVertices(game, level);
    // This must come before the walk, which links new leaves in front of whatever the list heads
    // hold.
    RenderList_Reset(frame.lists, count);
    for (int i = 0; i < count; ++i) {
        // The walk tests boxes against the state loaded last, so each view has to be loaded right
        // before its own walk.
        Camera_LoadViewState(views[i]);
        leaves += Level_WalkVisibility(*level.mesh, level.visibility[i], count, frame.lists[i]);
        frame.quadBits[i] = level.visibility[i].quadBits;
    }
    Camera_LoadViewState(views[0]);
    LevelDraw_Frame(frame, count);
    return leaves;
}
}  // namespace

void Level_RenderViews(GameState& game, const LevelHeader& level, CameraView* views) {
    const int count = std::clamp<int>(game.playerCount, 1, 4);
    PrimArena& arena = game.drawBuffer->primitives;
    const bool custom = ActiveTrack_IsActiveFor(game.levelId, GameMode_ClassifyCurrent());
    GroundDetail_Choose(game, level, views[0]);
    // Statistics are kept for a single view only. With more views, the report closes the ones that
    // were running.
    count == 1 ? LevelStats_Begin(custom ? CustomLevel : game.levelId, u32(arena.size)) : LevelStats_Report();

    // Drawn before the fill is measured, so the background is counted with the other draws and not
    // with the terrain.
    if (!level.sky)
        for (int i = 0; i < count; ++i) Model_DrawBackground(level, views[i], arena);

    const u32 before = bytesUsed(arena);
    const u32* const first = arena.cursor;
    const i32 leaves = level.mesh && level.visibility ? drawGround(game, level, views, count) : 0;  // scenes may have no ground
    SubmitSlot_Record(game, first);
    const u32 terrain = bytesUsed(arena) - before;

    const Skybox sky = Level_Sky(level);
    for (int i = 0; i < count; ++i) {
        // The ground pass leaves the first view's state loaded, so every view is loaded again for
        // its sky.
        Camera_LoadViewState(views[i]);
        if (level.sky) Sky_DrawBox(sky, views[i], arena);
        if (level.horizon) Sky_DrawHorizonBands(views[i], *level.horizon, arena);
    }
    Sky_DrawBackdrop(game);
    if (count == 1) LevelStats_NoteArena({before, terrain, bytesUsed(arena), arena.count, leaves});
}

void Level_RenderViewsIfValid(GameState& game, const LevelHeader* level, CameraView* views) {
    if (level && views) Level_RenderViews(game, *level, views);
}
