/*
 * Draws the display of a crystal challenge and the panel shown at its end, both for the first
 * driver only. The two functions keep their progress in the shared HudBlock: the display notes the
 * crystals it has shown, and the panel counts its own frames. Each call advances these counters,
 * so each function should run once per frame.
 */
#include "game/draw/hud/crystal_challenge.h"

#include "core/ids/icon.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "game/asks/race_field.h"
#include "game/draw/hud/counters.h"
#include "game/draw/hud/end_panels.h"
#include "game/draw/hud/found_here.h"
#include "game/draw/hud/found_icons.h"
#include "game/draw/hud/gauges.h"
#include "game/draw/hud/held_item.h"
#include "game/draw/hud/hud_block.h"
#include "game/draw/hud/hud_layout.h"
#include "game/draw/hud/race_clock.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "game/world/race/race_result.h"
#include "game/world/race/race_rewards.h"

#include <cstdio>

using namespace ids;

namespace {
constexpr HudSpot Caption = {20, 8}, TimeLeft = {20, 16}, Crystals = {404, 22};
}  // namespace

void CrystalChallenge_DrawHud(GameState& game) {
    constexpr i32 BesideMeters = 48;
    constexpr u32 ItemShade = 0x808080;
    Driver* const racer = game.drivers[0];
    if (!racer) return;
    HudBlock& block = Hud_Block();
    // Counts down before the test for a new crystal, so that a new flight starts with its full
    // number of frames.
    if (block.crystalFrames > 0) --block.crystalFrames;
    if (racer->crystals > block.crystalsShown) block.crystalFrames = frames(CrystalFlight);  // the crystal that was just taken flies to the counter
    // Copied even if the count went down, so that the next crystal after a reset is noticed too.
    // Two crystals taken between calls start a single flight.
    block.crystalsShown = racer->crystals;
    Hud_DrawCrystalCount(Crystals.x, Crystals.y, *racer);
    Hud_DrawLabel(Text_LookupString(Text::CrystalChallenge), Caption.x, Caption.y, TextColour::Orange);
    Hud_DrawTimeLeft(TimeLeft.x, TimeLeft.y, Font::Big);
    const HudLayout& layout = Hud_Layout(1);
    Hud_DrawItemIcon(layout.item.x, layout.item.y, ItemShade, racer);
    Hud_DrawSlideMeter(layout.meters.x, layout.meters.y, *racer);
    Hud_DrawBigTimer(layout.meters.x + BesideMeters, layout.meters.y, *racer);
}

void CrystalChallenge_DrawResults(GameState& game) {
    constexpr i32 TitleFrames = 20, RewardSound = 30, PromptFrom = 60, Outside = -100, Centre = 256;
    const Driver* const racer = game.drivers[0];
    if (!racer) return;
    // The times below are measured with this counter. It is not reset here, so it has to be 0
    // before the first call, which then sees frame 1.
    const i32 frame = ++Hud_Block().panelFrames;
    const bool won = RaceResult_IsWon(game);
    // The title, count and result share this x and so slide in together from the left.
    const i32 x = Hud_Slide(frame, frames(TitleFrames), Outside, Centre);
    // Tests for equality, so the sound plays on a single frame; the icon below needs `>=` because
    // it is drawn anew on each call.
    if (won && frame == frames(RewardSound)) Sound_PlayEffectDefault(Sound::Reward, SoundPlain);
    if (frame >= frames(RewardSound) && RaceReward_New(game).count) RewardIcon_Show(game, 420, 100);
    Font_DrawString(Text_LookupString(Text::CrystalChallenge), x, 60, Font::Big, TextColour::AlignCentre | TextColour::Orange);
    char count[32];
    std::snprintf(count, sizeof count, "%2.02d/%d", racer->crystals, game.race.crystalCount);
    Font_DrawString(count, x, 84, Font::Big, TextColour::AlignCentre | TextColour::LightBlue);
    // A negative event means that the current race has no entry of its own, and the shorter text
    // is used.
    const char* const whenWon = ApRace_CurrentEntryEvent() >= 0 ? "CRYSTAL CHALLENGE COMPLETE" : "COMPLETE";
    Font_DrawString(won ? whenWon : "TIME IS UP", x, 108, Font::Big, TextColour::AlignCentre | (won ? TextColour::Selected : TextColour::Red));
    if (won) FoundHere_Draw(FoundHere_OfRace(game), frame, 0, x, 120);
    Hud_DrawTimeLeft(TimeLeft.x, TimeLeft.y, Font::Big);
    // Offered after a loss as well, once frames(60) have passed.
    if (frame >= frames(PromptFrom)) RaceEnd_OfferToContinue(game, 256, 160);
}
