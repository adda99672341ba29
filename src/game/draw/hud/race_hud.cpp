#include "game/draw/hud/race_hud.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/settings.h"
#include "game/draw/hud/counters.h"
#include "game/draw/hud/gauges.h"
#include "game/draw/hud/hud_block.h"
#include "game/draw/hud/hud_layout.h"
#include "game/draw/hud/minimap.h"
#include "game/draw/hud/overlays.h"
#include "game/draw/hud/race_clock.h"
#include "game/draw/hud/standings.h"
#include "game/draw/hud_frame.h"
#include "game/draw/menu/icon_pieces.h"
#include "game/draw/start_lights.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/kart_overlays.h"
#include "game/world/track_names.h"

#include <cstring>

using namespace ids;

namespace {
constexpr u32 ItemShade = 0x808080;

void drawGauges(const HudLayout& layout, const CameraView& view, const Driver& racer) {
    constexpr i32 Above = 10;
    const HudSpot meters = Hud_Place(view, layout.meters), speed = Hud_Place(view, layout.speed);
    Hud_DrawSlideMeter(meters.x, meters.y, racer);
    if (g_settings.reservesMeter) Hud_DrawReservesMeter(meters.x, meters.y - Above, racer);
    if (g_settings.hudSpeedometer) Hud_DrawSpeedometer(speed.x, speed.y, racer);
}

void drawPlayer(GameState& game, const CameraView& view, Driver& racer) {
    const HudLayout& layout = Hud_Layout(game.playerCount);
    const auto place = [&view](HudSpot spot) { return Hud_Place(view, spot); };
    const HudSpot lap = place(layout.lap), rank = place(layout.place), clock = place(layout.clock), item = place(layout.item);
    const HudSpot fruit = place(layout.fruit);
    const bool battle = game.gameMode & GameMode::Battle, alone = game.gameMode & (GameMode::TimeTrial | GameMode::Relic);

    Hud_DrawWrongWay(view, racer);
    Hud_DrawFinalLap(view, game.lapPopupFrames[racer.driverId & 3]);
    Hud_DrawHitPopups(view, racer);
    Hud_DrawItemIcon(item.x, item.y, ItemShade, &racer);
    if (!alone) {
        Hud_DrawCount(fruit.x, fruit.y, &racer);
        Hud_DrawQuennaBank(fruit.x, fruit.y, racer);
    }
    drawGauges(layout, view, racer);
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
    if (game.playerCount == 1 && (game.stateFlags & StateFlag::TitleCard) && (game.gameMode & GameMode::StartIntro)) return Hud_RaceTitleCard();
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
