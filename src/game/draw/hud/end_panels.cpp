/*
 * Runs the results after a race, one frame per call. RaceEnd_DrawPanel picks the sequence for the
 * kind of race, and that sequence derives everything from a frame count in Hud_Block: what slides
 * in, when a prize is shown and when the prompt to continue appears. A confirmed prompt ends the
 * results through RaceResult_Continue, except in a cup, where the table of the cup comes in
 * between with a count of its own. Times are written in 1/30 s and pass through frames() before
 * they are compared with a count.
 */
#include "game/draw/hud/end_panels.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "core/table.h"
#include "game/asks/checks.h"
#include "game/asks/menus.h"
#include "game/asks/seed_display.h"
#include "game/draw/hud/counters.h"
#include "game/draw/hud/crystal_challenge.h"
#include "game/draw/hud/found_here.h"
#include "game/draw/hud/found_icons.h"
#include "game/draw/hud/hud_block.h"
#include "game/draw/hud/hud_layout.h"
#include "game/draw/hud/race_clock.h"
#include "game/draw/hud/result_panels.h"
#include "game/draw/hud/standings.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/racer_voice.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/race/race_kind.h"
#include "game/world/race/race_result.h"
#include "game/world/race/race_rewards.h"
#include "game/world/race/track_names.h"

#include <algorithm>
#include <cstdio>
#include <limits>

using namespace ids;

namespace {
constexpr i32 LongestPanel = 900;  // in 1/30 s
constexpr i32 PromptFrom = 110, PromptAfterReward = 230, PromptY = 190;

// Advances the panels' frame count and returns it. The limit of 900 lies past the latest moment
// awaited here, the table of best times after nine finds at 40 + 9 * 90 = 850.
i32 nextFrame() {
    i32& frame = Hud_Block().panelFrames;
    return frame = std::min(frame + 1, frames(LongestPanel));
}

constexpr i32 RewardIn = 140, RewardOut = 230, SlideFrames = 8;

// Tokens, keys and gems are looked up here first. The order matters for the hub boss bits, which
// FoundHere_Title would call BOSS BEATEN, while here they read KEY WON.
const char* titleOf(i32 bit) {
    constexpr struct {
        i32 first, count;
        const char* title;
    } Others[] = {{RewardBit::Token0, 18, "VEK TOKEN WON"}, {RewardBit::HubBoss0, 4, "KEY WON"}, {RewardBit::GemCup0, 5, "GEM WON"}};
    for (const auto& other : Others)
        if (bit >= other.first && bit < other.first + other.count) return other.title;
    return FoundHere_Title(bit);
}

void drawReward(const GameState& game, i32 frame) {
    constexpr i32 Line = 166, InBox = 5, CheckLines = 8, Outside = 612, Centre = 256;
    const i32 since = frame - frames(RewardIn);
    if (since < 0 || frame >= frames(RewardOut)) return;
    // The count rises by one per call, so since is 0 in a single frame and the sound plays once.
    if (since == 0) Sound_PlayEffectDefault(Sound::Reward, SoundPlain);
    const i32 x = Hud_Slide(since, frames(SlideFrames), Outside, Centre);
    // All finds share the span of 90, so three of them get 30 each. Without finds, the prize
    // itself is named below.
    if (const auto found = FoundHere_OfRace(game); !found.empty()) return FoundHere_Draw(found, since, frames(RewardOut - RewardIn), x, Line - CheckLines);
    Menu_DrawTextBox(titleOf(RaceReward_Bit(game)), x, Line - InBox, 0, Font::Big,
                     TextColour::AlignCentre | (Hud_Blinks() ? TextColour::Red : TextColour::White), BoxStyle::NoShadow);
}

// In a VEK Challenge, even first place is no win while a needed letter is missing.

void drawMissingLetters(const GameState& game, i32 frame) {
    constexpr i32 From = 40, Centre = 256, Line = 144;
    if (!(game.gameMode2 & GameMode2::TokenRace) || frame < frames(From)) return;
    const std::string missing = ApLetter_WhatIsMissing(u32(game.drivers[0]->crystals));
    if (!missing.empty()) Menu_DrawTextBox(missing.c_str(), Centre, Line, 0, Font::Small, TextColour::AlignCentre | TextColour::Orange, BoxStyle::NoShadow);
}

void drawFinishOrder(const GameState& game, i32 frame) {
    constexpr i32 From = 30, Every = 10, Leaves = 300, LeavingFrames = 10, Step = 56, NumberY = 95, FaceY = 104;
    const i32 racers = i32(std::count_if(std::begin(game.driversByRank), std::end(game.driversByRank), [](const Ptr<Driver>& d) { return bool(d); }));
    // The first racer comes at 30 and another every 10, so at 55 there are 25 / 10 + 1 = 3.
    const i32 lines = std::clamp((frame - frames(From)) / frames(Every) + 1, 0, racers);
    // Needed despite the clamp: the division rounds towards zero, so shortly before 30 the line
    // above already gives one racer.
    if (frame < frames(From)) return;
    for (i32 place = 0; place < lines; ++place) {
        const Driver* const racer = game.driversByRank[place];
        // Centres the row on 256: eight racers stand at 60, 116 and so on up to 452. They leave to
        // the left in the order of their places, 10 apart.
        const i32 rest = 256 - racers * Step / 2 + Step / 2 + place * Step, leaving = frame - frames(Leaves + place * Every);
        const i32 x = Hud_Slide(leaving, frames(LeavingFrames), rest, -Step);
        const char number[] = {char('1' + place), 0};
        Hud_DrawLabel(number, x, NumberY, TextColour::AlignCentre | (racer->driverId < game.playerCount ? TextColour::White : TextColour::Orange));
        Hud_DrawFace(*racer, x - 22, FaceY);
    }
}

// True: the player has pressed the button to continue.
bool asksToContinue(i32 x, i32 y) {
    const GameGlobals& g = Globals();
    // While the results close, a menu is open or something loads, the prompt is neither drawn nor
    // answered.
    if (RaceResult_IsLeft() || g.activeMenu || g.loadStep != LoadStep::None) return false;
    Font_DrawString(Text_LookupString(ClientText::Continue), x, y, Font::Big,
                    TextColour::AlignCentre | (Hud_Blinks(8) ? TextColour::White : TextColour::Orange));
    if (!(g.tapped & PadBit::MenuConfirm)) return false;
    // Uses up the press, so that code running later doesn't act on it as well.
    GameMenu_ClearInput();
    return true;
}

bool asksToContinue(const GameState& game, i32 frame, i32 from) {
    constexpr i32 BetweenViews = 100;
    const i32 x = game.playerCount == 3 ? 384 : 256,
              y = game.playerCount == 2 ? BetweenViews : PromptY;  // x = 384: in the quarter of the screen that three players leave free
    // Before `from` the prompt isn't drawn and a press has no effect on it.
    return frame >= frames(from) && asksToContinue(x, y);
}

void drawCupWinner(const GameState& game) {
    constexpr i32 Middle = 180, LineHeight = 18;
    const i32 y = Race_IsArcadeCup(game) ? 60 : 104;  // 104: below the prize of the cup
    const i32 seat = Race_CupLeader(game);
    // Null if the leader's slot has no custom racer; the name then comes from the character's
    // text.
    const char* const custom = Racer_Name(Kart_RacerSlotForDriver(seat));
    const i32 title = Race_IsArcadeCup(game) ? Text::ArcadeCup0 : Text::GemCup0;
    char winner[64];
    std::snprintf(winner, sizeof winner, "1%s %s", Text_LookupString(Text::Place1),
                  custom ? custom : Text_LookupString(Text::CharacterName0 + Globals().characterIds[seat]));
    const char* const own = ApCup_CupName();  // null: the cup doesn't belong to a seed
    Font_DrawString(own ? own : Text_LookupString(title + game.cupId), Middle, y, Font::Big, TextColour::AlignCentre | TextColour::Orange);
    Font_DrawString(winner, Middle, y + LineHeight, Font::Big, TextColour::AlignCentre | (Hud_Blinks(4) ? TextColour::White : TextColour::Gold));
}

void drawCupTable(GameState& game) {
    constexpr i32 PromptAfterTable = 45;
    // Any value but 0 also tells EndOfRace_RunResults that the table has taken over, so the first
    // call settles the change for all later frames.
    const i32 frame = Hud_Block().tableFrames = std::min(Hud_Block().tableFrames + 1, frames(LongestPanel));
    Hud_DrawStandings(game, frame);
    if (Race_EndsCup(game)) drawCupWinner(game);
    if (asksToContinue(game, frame, PromptAfterTable)) RaceResult_Continue(game);
}
}  // namespace

bool RaceEnd_ShowsReward(const GameState& game) {
    const i32 frame = Hud_Block().panelFrames;
    if (!(game.gameMode & GameMode::RaceOver)) return false;
    // After a won relic or crystal race the answer stays true for the whole of the results. Other
    // races give it only from 140 up to 230, the span in which drawReward shows its title.
    if (game.gameMode & (GameMode::Relic | GameMode::Crystal)) return RaceResult_IsWon(game);
    return frame >= frames(RewardIn) && frame < frames(RewardOut) && RaceReward_New(game).count;
}

void RaceEnd_OfferToContinue(GameState& game, i32 x, i32 y) {
    if (asksToContinue(x, y)) RaceResult_Continue(game);
}

void EndOfRace_RunResults(GameState& game) {
    constexpr i32 RewardLead = 160, MostPanels = 2;
    if (game.gameMode & GameMode::Battle) return RaceEnd_DrawStandings(game);
    const bool reward = (game.gameMode & GameMode::Adventure) && RaceReward_New(game).count;
    if (reward && Hud_Block().panelFrames >= frames(RewardIn))
        RewardIcon_Show(game, 256, 70);  // in every frame, so that the prize is also there after a quick load
    // Comes after the prize, which therefore stays on screen with the table, and before nextFrame,
    // so the count of the first page stands still from here on.
    if (Hud_Block().tableFrames) return drawCupTable(game);
    const i32 frame = nextFrame();
    if (reward)
        drawReward(game, frame);
    else
        drawMissingLetters(game, frame);
    if (game.playerCount > MostPanels)
        Hud_DrawStandings(game, frame);
    else
        for (i32 player = 0; player < game.playerCount; ++player) Hud_DrawTimesPanel(player, reward ? frames(RewardLead) : 0);
    if (game.playerCount == 1) drawFinishOrder(game, frame);
    // With a reward the prompt appears at 230, just as the title of the prize goes; otherwise it
    // appears at 110.
    if (!asksToContinue(game, frame, reward ? PromptAfterReward : PromptFrom)) return;
    if (Race_IsCup(game))
        drawCupTable(game);
    else
        RaceResult_Continue(game);
}

void RaceEnd_DrawStandings(GameState& game) {
    const i32 frame = nextFrame();
    Hud_DrawStandings(game, frame);
    if (asksToContinue(game, frame, PromptFrom)) RaceResult_Continue(game);
}

void TimeTrial_DrawResults(GameState& game) {
    constexpr i32 TableFrom = 40, Moving = 10, Outside = -110, TableX = 116, LeavesFrom = 1001;
    // Counted without the limit in nextFrame: the table leaves after 1001, which a count stopped
    // at 900 would not reach.
    const i32 frame = ++Hud_Block().panelFrames, leaving = frame - frames(LeavesFrom);
    Hud_DrawTotalTimeBox(380, 100, ClockFlag::Compact | ClockFlag::Blink);
    Hud_DrawBestTimesTable(
        leaving > 0 ? Hud_Slide(leaving, frames(Moving), TableX, Outside) : Hud_Slide(frame - frames(TableFrom), frames(Moving), Outside, TableX), 18, 0);
    if (frame >= frames(PromptFrom)) RaceEnd_OfferToContinue(game, 380, PromptY - 20);
}

// Returns the frame in which the best times replace the found items, after all of these were shown. Without best times that frame never comes.
static i32 whenTableComes(const GameState& game, i32 titleFrom, i32 usual) {
    constexpr i32 EachFind = 90, MostFinds = 9;
    if (!Globals().currentRecords) return std::numeric_limits<i32>::max();
    const i32 finds = RaceResult_IsWon(game) ? std::min(i32(FoundHere_OfRace(game).size()), MostFinds) : 0;
    // Each find takes 90. Two end at 40 + 180 = 220, so the table keeps its usual 300, while four
    // push it back to 400. Nine is also the most that FoundHere_Draw shows.
    return frames(std::max(usual, titleFrom + EachFind * finds));
}

void ApHud_DrawRaceProgress(GameState& game) {
    constexpr i32 TitleFrom = 40, TableFrom = 300, TableFrames = 10, TableOutside = -110, TableX = 116, Outside = 612, Centre = 256, TitleY = 120,
                  FoundBelow = 24;
    const i32 frame = nextFrame();
    Hud_DrawTimesPanel(0, 0);
    // Both are negative until their part begins. Once table reaches 0, the best times replace the
    // prize and the finds.
    const i32 since = frame - frames(TitleFrom), table = frame - whenTableComes(game, TitleFrom, TableFrom);
    if (table >= 0) {
        RewardIcon_Hide();
        Hud_DrawBestTimesTable(Hud_Slide(table, frames(TableFrames), TableOutside, TableX), 18, 1);
    } else if (since >= 0 && RaceResult_IsWon(game)) {
        if (RaceReward_New(game).count) RewardIcon_Show(game, 112, 84);
        const i32 x = Hud_Slide(since, frames(SlideFrames), Outside, Centre);
        Font_DrawString(titleOf(RaceReward_Bit(game)), x, TitleY, Font::Big, TextColour::AlignCentre | TextColour::White);
        // Period 0 gives each find 90, the pace that whenTableComes reckons with.
        FoundHere_Draw(FoundHere_OfRace(game), since, 0, x, TitleY + FoundBelow);
    }
    const Driver* const racer = game.drivers[0];
    const i32 less = racer ? racer->raceTime - Time_Counted(*racer) : 0;
    // Shown in the same span as the title but not tied to a win, so a lost race can show it too.
    // The division drops fractions of a second.
    if (table < 0 && since >= 0 && less) {
        char text[40];
        std::snprintf(text, sizeof text, "ALL CRATES: %d SECONDS LESS", less / TicksPerSecond);
        Font_DrawString(text, Centre, TitleY - 18, Font::Small, TextColour::AlignCentre | TextColour::Orange);
    }
    // The prompt moves right when the table takes the left side.
    if (frame >= frames(PromptFrom)) RaceEnd_OfferToContinue(game, table >= 0 ? 380 : Centre, PromptY);
}

void RaceEnd_DrawPanel(GameState& game) {
    using Panel = void(GameState&);
    // Indexed by modelSetKind, so the entries must keep the order that the assertion below checks.
    // The entry at 4 is the general table, and higher kinds draw nothing.
    static constexpr auto Panels =
        Table_Of<Panel*>({CrystalChallenge_DrawResults, EndOfRace_RunResults, ApHud_DrawRaceProgress, TimeTrial_DrawResults, RaceEnd_DrawStandings});
    static_assert(ModelSetKind::Crystal == 0 && ModelSetKind::ArcadeOrAdventure == 1 && ModelSetKind::Relic == 2 && ModelSetKind::TimeTrial == 3);
    // No panel runs while a menu is open, so the frame counts stand still and the sequence goes on
    // where it stopped.
    if (Globals().activeMenu || RaceResult_IsLeft()) return;
    if (game.modelSetKind < std::size(Panels)) Panels[game.modelSetKind](game);
}
