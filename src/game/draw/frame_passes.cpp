/*
 * Builds and submits a frame in two halves, between which the menus draw. The first half updates
 * the cameras, moving textures and visibility; the second adds the backdrop, the loading flag, the
 * fades and a table of passes, then submits everything. The passes share the GameState and its
 * arena for primitives, whose cursor moves on as they write. While the backdrop of a pause is
 * being made, the first half also draws a complete extra frame that is never shown.
 */
#include "game/draw/frame_passes.h"

#include "core/dev_dump.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/perf.h"
#include "game/asks/multiworld.h"
#include "game/draw/exhaust_palette.h"
#include "game/draw/fx/confetti.h"
#include "game/draw/fx/effect_passes.h"
#include "game/draw/fx/loading_flag.h"
#include "game/draw/fx/particles.h"
#include "game/draw/fx/tires.h"
#include "game/draw/fx/view_fade.h"
#include "game/draw/fx/weather.h"
#include "game/draw/hud/race_hud.h"
#include "game/draw/instance_draw.h"
#include "game/draw/kart_shadows.h"
#include "game/draw/level_views.h"
#include "game/draw/model/models.h"
#include "game/draw/pause_backdrop.h"
#include "game/draw/tex_patterns.h"
#include "game/draw/view_visibility.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_setup.h"
#include "game/engine/view/frame_pace.h"
#include "game/engine/view/frame_submit.h"
#include "game/engine/view/player_views.h"
#include "game/engine/view/swapchain.h"
#include "psx/gpu/draw_env_packet.h"
#include "psx/gpu/draw_library.h"
#include "psx/gpu/frame_end.h"

using namespace ids;

namespace {
// One flag may switch several passes: Instances controls the queue, the instances and the shown
// tires.
struct DrawingPass {
    const char* label;  // name in the developers' dumps of polygons
    PerfSlot slot;
    u32 flag;  // bit of GameState::renderFlags that switches the pass on; 0: the pass always runs
    void (*draw)(GameState&);
};

void drawLevel(GameState& game) { Level_RenderViewsIfValid(game, game.level, game.viewRecords); }

// In the same entry of the ordering table, a later pass is drawn behind an earlier one.
constexpr DrawingPass Passes[] = {
    {"weather", PerfSlot::MainframeEffects, RenderFlag::Weather, Weather_DrawRainPass},
    {"confetti", PerfSlot::MainframeEffects, RenderFlag::Confetti, Effect_DrawRingPass},
    {"stars", PerfSlot::MainframeEffects, RenderFlag::Stars, Sky_DrawStarsPass},
    {"multiworld", PerfSlot::MainframeHud, 0, Multiworld_Draw},
    {"hud", PerfSlot::MainframeHud, 0, Hud_DrawFrame},
    {"beakerRain", PerfSlot::MainframeEffects, RenderFlag::CloudRain, Weather_DrawStreakCloudPass},
    {"queue", PerfSlot::MainframeQueueInstances, RenderFlag::Instances, Instances_DrawPass},
    {"particles", PerfSlot::MainframeEffects, RenderFlag::Particles, Particles_DrawAllViews},
    {"effects", PerfSlot::MainframeEffects, RenderFlag::Effects, Effects_FramePassesIfEnabled},
    {"instances", PerfSlot::MainframeExecuteInstances, RenderFlag::Instances, Models_DrawInstanceList},
    {"tires", PerfSlot::MainframeEffects, RenderFlag::Tires, Kart_DrawTiresPass},
    {"shownTires", PerfSlot::MainframeEffects, RenderFlag::Instances, Kart_DrawShownTires},
    {"shadows", PerfSlot::MainframeEffects, RenderFlag::Shadows, Kart_DrawShadows},
    {"heatParticles", PerfSlot::MainframeEffects, RenderFlag::HeatParticles, Particles_DrawHeat},
    {"level", PerfSlot::MainframeLevelGeometry, RenderFlag::Level, drawLevel},
};

// Whatever lies between the two positions of the cursor was written by this pass, so it can be
// labelled afterwards. A pass that is switched off returns before its time is measured.
void drawPass(GameState& game, const DrawingPass& pass) {
    if (pass.flag && !(game.renderFlags & pass.flag)) return;
    const PerfSection section(pass.slot);
    const u32* const first = game.drawBuffer->primitives.cursor;
    pass.draw(game);
    DevDump_NoteRange(first, game.drawBuffer->primitives.cursor, pass.label);
}

// Does nothing without a level, or while the level pass is switched off. It isn't called for the
// extra frame of a pause, so the backdrop shows the textures as the previous frame left them.
void animateLevel(GameState& game) {
    if (!game.level || !(game.renderFlags & RenderFlag::Level)) return;
    LevelHeader* const level = game.level;
    AnimTex_Advance(level, Level_Part(level, level->animatedTextures), game.frameCount);
    AnimTex_AdvanceLevelLists(level, game.frameCount);
    TexPatterns_Step(level, game.frameCount);
}

// Used for the normal frame and for the backdrop of a pause, so it must not advance anything that
// should move once a frame. The fades are added ahead of the table and thus lie in front of passes
// in the same entry. The environment packets are added last, so primitives that share their entry
// are drawn after them.
void drawAll(GameState& game) {
    View_DrawFades(game);
    for (const DrawingPass& pass : Passes) drawPass(game, pass);
    const PerfSection postLevel(PerfSlot::MainframePostLevel);
    Gpu_AddDrawEnvPackets(game);
    Gpu_AddDrawEnvPacketMain(game);
}

// Draws the scene for the backdrop of a pause. What was drawn earlier in the frame is lost.
void drawBehindPause(GameState& game) {
    // The extra frame gets buffers of its own: one swap before it is built, another after it is
    // submitted and before the real frame begins.
    Ot_SwapBuffers(game);
    // Needed here as well, since `Game_BeginPicture` updates the visibility only after this
    // function.
    Vis_UpdateViews(game, game.level);
    drawAll(game);
    Gpu_DrawGameFrame(game);
    Frame_EndUnseen();
    Ot_SwapBuffers(game);
    // Must come after the frame was drawn and ended, because it takes the finished picture.
    PauseBackdrop_Capture(game);
}
}  // namespace

void Game_BeginPicture(GameState& game) {
    const PerfSection section(PerfSlot::MainframeSetup);
    Camera_UpdateViews(game);
    // Needs the new cameras, but must come before anything is added for the real frame, since the
    // swaps would drop it.
    if (PauseBackdrop_IsBeingDrawn()) drawBehindPause(game);
    animateLevel(game);
    ExhaustPalette_Update(game);
    Vis_UpdateViews(game, game.level);
}

void Game_RenderFrame(GameState& game) {
    {
        // The block closes this section before `drawAll`, whose passes measure their own time.
        const PerfSection section(PerfSlot::MainframeSetup);
        Game_DrawPauseBackdrop(game);
        LoadingFlag_Draw(game);
        // Stepped here and not in `drawAll`, so the extra frame of a pause doesn't make the fades
        // run faster.
        View_StepFades(game);
    }
    drawAll(game);
    const PerfSection section(PerfSlot::MainframeRenderVsync);
    Gpu_DrawGameFrame(game);
    FramePace_Show();
}
