/*
 * Moves the brightness of each player's view towards a target and shows it as a layer of grey.
 * View_StepFades changes the stored value; View_DrawFades only reads it, adding grey above 4096
 * and subtracting it below.
 */
#include "game/draw/fx/view_fade.h"

#include "core/ids/game_mode.h"
#include "game/engine/game_globals.h"
#include "game/engine/view/view_layer.h"

#include <algorithm>
#include <cstdlib>
#include <span>

namespace {
constexpr i32 Plain = 4096, TicksOfAStep = 32;

std::span<CameraView> playerViews(GameState& game) {
    return std::span(game.viewRecords).first(std::min<std::size_t>(game.playerCount, std::size(game.viewRecords)));
}

void step(CameraView& view, i32 ticks) {
    // Clamping the remaining way prevents overshooting; a fadeStep of 128 moves at most 64 in 16
    // ticks.
    const i32 way = view.fadeTarget - view.fade, most = std::abs(view.fadeStep) * ticks / TicksOfAStep;
    view.fade = i16(view.fade + std::clamp(way, -most, most));
}
}  // namespace

void View_StepFades(GameState& game) {
    if (game.gameMode & ids::GameMode::AnyPause) return;
    for (CameraView& view : playerViews(game)) step(view, game.frameTicks);
}

void View_DrawFades(GameState& game) {
    if (Globals().pauseBackdrop == ids::PauseBackdrop::Showing) return;  // the still picture has the fades already, and the menu in front of it has to be seen
    for (const CameraView& view : playerViews(game)) {
        // A fade of 0 gives 256, cut to 255; less than 16 away from 4096 gives no layer.
        const u32 grey = u32(std::min(std::abs(view.fade - Plain) >> 4, 255));
        if (grey) View_AddLayer(game, view, view.fade > Plain ? LayerBlend::Add : LayerBlend::Subtract, grey * 0x010101);
    }
}
