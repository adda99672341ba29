/*
 * Chooses and draws what lies over the picture in each frame. Hud_DrawFrame draws the hint text,
 * then takes one of three ways: pause, hub or race. For a race, RaceHud_Dispatch goes on to the
 * title card, the running race or the results, and RaceHud_DrawMain draws one set of displays for
 * each player's view. RaceHud_Begin has to run before a race: it empties the HUD block and,
 * outside demos, sets the HudShown flag, without which neither the running race nor the results
 * appear.
 */
#include "game/draw/hud/race_hud.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/menus.h"
#include "game/asks/recording.h"
#include "game/asks/seed_display.h"
#include "game/draw/hud/chase_warning.h"
#include "game/draw/hud/held_item.h"
#include "game/draw/hud/player_arrows.h"
#include "game/draw/pause_backdrop.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "core/ids/text.h"
#include "core/settings.h"
#include "game/draw/hud/banners.h"
#include "game/draw/hud/counters.h"
#include "game/draw/hud/crystal_challenge.h"
#include "game/draw/hud/end_messages.h"
#include "game/draw/hud/end_panels.h"
#include "game/draw/hud/gauges.h"
#include "game/draw/hud/hud_block.h"
#include "game/draw/hud/hud_icons.h"
#include "game/draw/hud/hud_layout.h"
#include "game/draw/hud/minimap.h"
#include "game/draw/hud/overlays.h"
#include "game/draw/hud/pause_pages.h"
#include "game/draw/hud/race_clock.h"
#include "game/draw/hud/sanity_numbers.h"
#include "game/draw/hud/standings.h"
#include "game/draw/icon_pieces.h"
#include "game/draw/pause_icons.h"
#include "game/draw/start_lights.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/race_time.h"
#include "game/engine/text/game_text.h"
#include "game/world/race/battle_score.h"
#include "game/world/race/track_names.h"
#include "game/world/scene/mask_hint.h"

#include <algorithm>
#include <cstring>

using namespace ids;

namespace {
constexpr u32 ItemShade = 0x808080;

// The meters stack upwards from one spot. With more than two players they stand closer, 6 instead
// of 10 apart.
void drawGauges(const HudLayout& layout, const CameraView& view, const Driver& racer) {
    const i32 above = Game().playerCount > 2 ? 6 : 10;  // from the slide meter up to the reserves meter
    const HudSpot meters = Hud_Place(view, layout.meters), speed = Hud_Place(view, layout.speed);
    Hud_DrawSlideMeter(meters.x, meters.y, racer);
    if (g_settings.reservesMeter) Hud_DrawReservesMeter(meters.x, meters.y - above, racer);
    if (g_settings.hudSpeedometer) Hud_DrawSpeedometer(speed.x, speed.y, racer);
    // Right of and below the middle: in a view 512 wide, 320 from its left edge.
    if (g_settings.driftRing) Hud_DrawDriftRing(view.x + view.width * 5 / 8, view.y + view.height * 5 / 8, racer);
    // The two displays below appear only when the viewer's caption asks for speed.
    if (!Viewer_Caption().speed) return;
    constexpr i32 Inside = 18, AboveMeters = 30;
    Hud_DrawBigTimer(meters.x - Inside, meters.y - AboveMeters, racer);
    Hud_DrawSpeedMeter(meters.x, meters.y - above - 6, racer);
}

// Draws everything that belongs to one view, with places from the layout for this number of
// players. A battle leaves early, before laps, rank and race time, which it doesn't have.
void drawPlayer(GameState& game, const CameraView& view, Driver& racer) {
    const HudLayout& layout = Hud_Layout(game.playerCount);
    const auto place = [&view](HudSpot spot) { return Hud_Place(view, spot); };
    const HudSpot lap = place(layout.lap), rank = place(layout.place), clock = place(layout.clock), item = place(layout.item);
    const HudSpot fruit = place(layout.fruit);
    const bool battle = game.gameMode & GameMode::Battle, alone = game.gameMode & (GameMode::TimeTrial | GameMode::Relic);

    Hud_DrawWrongWay(view, racer);
    // The mask keeps the index within 0 to 3.
    Hud_DrawFinalLap(view, game.race.lapPopupFrames[racer.driverId & 3]);
    Hud_DrawHitPopups(view, racer);
    Hud_DrawChaseWarning(&racer);
    // A kart that has finished loses its item, gauges and fruit, while rank and time stay.
    const bool drives = !(racer.kartFlags & KartFlag::Finished);
    if (drives) {
        Hud_DrawItemIcon(item.x, item.y, ItemShade, &racer);
        drawGauges(layout, view, racer);
    }
    // Time trials and relic races show neither fruit nor, further down, a rank.
    if (!alone && drives) {
        Hud_DrawFruit(fruit.x, fruit.y, racer, HudIcon_FruitFlashes(racer) ? TextColour::White : TextColour::Orange);
        Hud_DrawQuennaBank(fruit.x, fruit.y, racer);
    }
    Hud_DrawTurboChain(view, racer);
    if (battle) {
        const HudSpot score = place(layout.score);
        Hud_DrawBattleScore(score.x, score.y, racer);
        // The limit is the same for all, so only the view of driver 0 shows it.
        if ((game.gameMode & GameMode::BattleTimed) && !racer.driverId) Hud_DrawTimeLeft(clock.x, clock.y, game.playerCount > 2 ? Font::Small : Font::Big);
        if (Battle_IsOut(racer))
            Font_DrawString("OUT", view.x + view.width / 2, view.y + view.height / 3, Font::Big, TextColour::AlignCentre | TextColour::Red);
        return Hud_DrawPlayerArrows(racer);
    }
    Hud_DrawLap(lap.x, lap.y, racer);
    if (!alone) Hud_DrawPlace(rank.x, rank.y, racer);
    if (game.gameMode & GameMode::Relic) {
        const HudSpot crates = place(layout.crates);
        Hud_DrawCrateCount(crates.x, crates.y, racer);
    }
    if (game.playerCount > 1) Hud_DrawPlayerArrows(racer);
    // Small views have room only for the total; one or two players get the full clock with its
    // laps.
    if (game.playerCount > 2) return Hud_DrawSmallTime(clock.x, clock.y, racer);
    Hud_DrawRaceTime(clock.x, clock.y, 0, racer);
}
}  // namespace

void RaceHud_Begin(GameState& game) {
    // This also clears `exitChosen`, which lets RaceExit_Leave act again after the next race.
    // Clearing bytes this way demands that HudBlock stay a plain struct, without members that need
    // a constructor.
    std::memset(&Hud_Block(), 0, sizeof(HudBlock));
    if (!game.demoMode) game.stateFlags |= StateFlag::HudShown;
    HudIcon_BirthForRace();
}

void RaceHud_DrawMain(GameState& game) {
    Hud_DrawViewerCaption();
    // The seat is the index of both the driver and the view. Empty seats are skipped.
    for (i32 seat = 0; seat < game.playerCount; ++seat)
        if (Driver* const racer = game.drivers[seat]) drawPlayer(game, game.viewRecords[seat], *racer);
    Hud_DrawPositions(game);
    // The speedometer takes the map's place, except with three players.
    if (!g_settings.hudSpeedometer || game.playerCount == 3) Minimap_Draw(game);
}

namespace {
constexpr i16 MessagesFrom = 150;  // in 1/30 s; the messages begin when `endCountdown` falls below this value

// The banner gets two step counts of 32 ticks each. The first rises from 0 to 120 as the countdown
// falls from 3840 to 0; at 1920 it is 60. The second starts when the race does, and after 12 steps
// the banner is gone. Only a single player sees it.
void drawStart(const GameState& game) {
    constexpr i32 Countdown = 3840, UsualTicks = 32, Leaves = 12 * UsualTicks;
    // The race clock counts only once the countdown is over.
    const i32 raced = game.startCountdown > 0 ? 0 : game.raceClock;
    if (game.playerCount == 1 && raced < Leaves) Hud_DrawStartBanner((Countdown - game.startCountdown) / UsualTicks, raced / UsualTicks);
}

// Cuts the text to 480 around the middle at 256, so a long line still stays within 16 to 496.
void drawLineAtFoot(const char* text, i32 y, u32 colour) {
    constexpr i32 Middle = 256, Width = 480;
    char line[160];
    Font_TruncateToWidth(text, line, sizeof line, Width, Font::Small);
    Hud_DrawLabel(line, Middle, y, colour | TextColour::AlignCentre);
}

void drawTrackCredits(i32 y, bool hasTitle) {  // draws the names of a custom track's authors; hasTitle: above them also the track's name
    constexpr i32 LineHeight = 10;
    // Kept in a local string, because the line below draws from its characters. Without credits
    // the title is left out too.
    const std::string credits = TrackNames_Credits();
    if (credits.empty()) return;
    drawLineAtFoot(credits.c_str(), y, TextColour::Orange);
    if (hasTitle) drawLineAtFoot(TrackNames_Title(-1), y - LineHeight, TextColour::White);
}

void drawRunningRace(GameState& game) {
    drawStart(game);
    // Crystal challenges leave here, so they get the start banner but no numbers or credits from
    // below.
    if (game.gameMode & GameMode::Crystal) return CrystalChallenge_DrawHud(game);
    RaceHud_DrawMain(game);
    SanityNumbers_Draw();
    // The authors' names cover a kart, so they disappear after 5 seconds.
    constexpr i32 CreditsTicks = 5 * TicksPerSecond, AboveGauges = 186;
    // A lap banner in any view hides the credits of the whole screen.
    const bool hasBanner = std::ranges::any_of(game.race.lapPopupFrames, [](i32 left) { return left > 0; });
    if (game.playerCount <= 2 && game.startCountdown <= 0 && game.raceClock < CreditsTicks && !hasBanner) drawTrackCredits(AboveGauges, true);
}

// Messages and tallies show while the countdown is between 149 and 1. The panel doesn't wait for
// that, except in a battle, where it comes once the countdown has reached 0.
void drawFinishedRace(GameState& game) {
    constexpr i32 Foot = 205;
    drawTrackCredits(Foot, false);
    if (game.race.endCountdown > 0 && game.race.endCountdown < MessagesFrom) {
        EndOfRace_DrawMessages();
        EndOfRace_DrawBattleTallies();
    }
    if ((game.gameMode & GameMode::Battle) && game.race.endCountdown > 0) return;  // the players first close the panels with the battle's hits
    RaceEnd_DrawPanel(game);
}
}  // namespace

// The title card is tested first because it needs no HudShown flag. An intro without a card draws
// nothing.
void RaceHud_Dispatch(GameState& game) {
    const bool intro = game.gameMode & GameMode::StartIntro;
    if (game.playerCount == 1 && (game.stateFlags & StateFlag::TitleCard) && intro) return TrackNames_DrawTitleCard();
    if (!(game.stateFlags & StateFlag::HudShown) || (game.gameMode & GameMode::NoHudMask) || intro) return;
    // endFrames can still be 0 in the frame in which the race ends.
    const bool results = (game.gameMode & GameMode::RaceOver) && Game().race.endFrames;
    if (results)
        drawFinishedRace(game);
    else
        drawRunningRace(game);
}

bool HubName_IsShown(const GameState& game) {
    constexpr i32 Frames = 90;
    return game.levelFrameCount < frames(Frames) && HintSequence_IsIdle();
}

namespace {
void drawHubName(const GameState& game) {
    constexpr i32 Middle = 256, Line = 192;
    Font_DrawString(Text_LookupString(levelTitle(game.levelId)), Middle, Line, Font::Big, TextColour::AlignCentre | TextColour::Orange);
}

// A menu that fills the screen hides the bank, the map and the hub's name, but not the tallies or
// the warnings.
void drawHub(const GameState& game) {
    if (!(game.stateFlags & StateFlag::HudShown)) return;
    Hud_DrawTallyA(68, 17);  // numbers of relics, keys and trophies, each beside its 3D icon
    Hud_DrawTallyB(274, 17);
    Hud_DrawTallyC(424, 17);
    const bool isCovered = Menu_FillsScreen();
    if (!isCovered && ApHud_Facts().hasBank && ApHud_Facts().bankKnown) Hud_DrawQuennaTotals();
    if (!isCovered && HintSequence_IsIdle()) Minimap_Draw(game);  // the mask's words take the place of the map
    if (!isCovered && HubName_IsShown(game)) drawHubName(game);
    Banner_DrawWarnings();
}

// Runs only in frozen frames. The icons of the pages are released as soon as the pause is outside
// a hub or its menu isn't showing.
void drawPause(const GameState& game) {
    const bool hasPages = (game.gameMode & GameMode::Hub) && PauseMenu_IsShown();
    if (hasPages)
        Pause_UpdatePages();
    else
        Pause_ReleaseIcons();
}
}  // namespace

// The hint text comes before the overlay test, so it also appears where neither a race nor a hub
// is loaded.
void Hud_DrawFrame(GameState& game) {
    HintSequence_DrawText();
    if (game.overlayIndex != Overlay::Race && game.overlayIndex != Overlay::Hub) return;
    // The frame in which the backdrop is drawn doesn't count as frozen, so it still gets the usual
    // display.
    const bool isFrozen = (game.gameMode & GameMode::AnyPause) && !PauseBackdrop_IsBeingDrawn();
    if (isFrozen && !Viewer_Caption().paused) return drawPause(game);  // a paused recording keeps its display with the buttons to go on
    if (game.gameMode & GameMode::Hub) return drawHub(game);
    if (game.stateFlags & StateFlag::HudShown) StartLights_Draw(game);
    RaceHud_Dispatch(game);
    Hud_DrawViewportBorders(game);
    Hud_DrawDividers(game);
}
