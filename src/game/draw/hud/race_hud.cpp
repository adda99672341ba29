#include "game/draw/hud/race_hud.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "game/draw/hud/counters.h"
#include "game/draw/hud/hud_block.h"
#include "game/draw/hud/hud_layout.h"
#include "game/draw/hud/minimap.h"
#include "game/draw/hud/overlays.h"
#include "game/draw/hud/race_clock.h"
#include "game/draw/hud/standings.h"
#include "game/draw/hud_frame.h"
#include "game/draw/start_lights.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/kart_overlays.h"

#include <cstring>

using namespace ids;

namespace {
constexpr u32 ItemShade = 0x808080;

void drawPlayer(GameState& game, const CameraView& view, Driver& racer) {
    const HudLayout& layout = Hud_Layout(game.playerCount);
    const auto place = [&view](HudSpot spot) { return Hud_Place(view, spot); };
    const HudSpot lap = place(layout.lap), rank = place(layout.place), clock = place(layout.clock), item = place(layout.item);
    const bool battle = game.gameMode & GameMode::Battle, alone = game.gameMode & (GameMode::TimeTrial | GameMode::Relic);

    Hud_DrawWrongWay(view, racer);
    Hud_DrawFinalLap(view, game.lapPopupFrames[racer.driverId & 3]);
    Hud_DrawHitPopups(view, racer);
    Hud_DrawItemIcon(item.x, item.y, ItemShade, &racer);
    if (battle) {
        const HudSpot score = place(layout.score);
        Hud_DrawBattleScore(score.x, score.y, racer);
        return Hud_DrawPlayerArrows(racer);
    }
    Hud_DrawLap(lap.x, lap.y, racer);
    if (!alone) Hud_DrawPlace(rank.x, rank.y, racer);
    Hud_DrawRaceTime(clock.x, clock.y, 0, racer);
}

void beginLevel(GameState& game) {
    HudBlock& block = Hud_Block();
    if (block.level == game.levelId && block.frames < game.levelFrameCount) return void(block.frames = game.levelFrameCount);
    std::memset(&block, 0, sizeof block);
    block.level = game.levelId;
    block.frames = game.levelFrameCount;
    if (!game.demoMode) game.stateFlags |= StateFlag::HudShown;
}
}  // namespace

void RaceHud_DrawMain(GameState& game) {
    for (i32 seat = 0; seat < game.playerCount; ++seat)
        if (Driver* const racer = game.drivers[seat]) drawPlayer(game, game.viewRecords[seat], *racer);
    Hud_DrawPositions(game);
    Minimap_Draw(game);
}

void RaceHud_Dispatch(GameState& game) {
    if (!(game.stateFlags & StateFlag::HudShown) || (game.gameMode & (GameMode::NoHudMask | GameMode::StartIntro))) return;
    if (!(game.gameMode & GameMode::RaceOver)) RaceHud_DrawMain(game);
}

void Hud_DrawFrame(GameState& game) {
    if (game.overlayIndex != Overlay::Race) return;
    beginLevel(game);
    if (game.stateFlags & StateFlag::HudShown) Hud_DrawStartLights(game);
    RaceHud_Dispatch(game);
    Hud_DrawDividers(game);
}
