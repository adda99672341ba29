/*
 * Lets the first player set up a battle: what it is fought for, its limit and each player's team.
 * The choices live in the shared menu block while the screen is up and reach the game state only
 * in apply(), after the screen has slid out forward, so backing out leaves the last battle's
 * settings untouched. Entering reads those settings back, which makes beginAsLastTime the reverse
 * of apply. Each frame steps the slide first, then takes input if the screen is fully open, then
 * draws.
 */
#include "menu/screens/battle_setup.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "core/table.h"
#include "game/draw/icon_pieces.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/pages/page_list.h"
#include "menu/screens/main_menu.h"
#include "menu/screens/screen_slide.h"
#include "menu/screens/track_select.h"

#include <algorithm>
#include <cstdio>
#include <iterator>

using namespace ids;

namespace {
// Time limits are kept in ticks, 960 to the second: 3 minutes are 172800.
constexpr i32 TicksPerMinute = 60 * 960, Teams = 4;
enum Row : i32 { KindRow, LimitRow, Team0 };  // Team0: the first player's row; the row below the last player starts the battle

// limitFormat goes to snprintf with a single integer, so it must hold exactly one %d.
struct Kind {
    const char *name, *limitFormat;
    u32 mode;
    Table<i32, 3> limits;
};
// beginAsLastTime compares the whole mode, so the modes must differ from each other and lie within
// GameMode::BattleLimits. TIME also carries the points bit, which is why apply tells it apart by
// BattleTimed.
constexpr auto Kinds = Table_Of<Kind>({{"POINTS", "%d POINTS", GameMode::BattlePoints, {{5, 10, 15}}},
                                       {"TIME", "%d MINUTES", GameMode::BattlePoints | GameMode::BattleTimed, {{3, 6, 9}}},
                                       {"LIVES", "%d LIVES", GameMode::BattleLives, {{3, 6, 9}}}});

BattleSetupState& state() { return Menu_Block().screens.battleSetup; }
i32 players() { return std::clamp<i32>(Game().playerCount2, 2, 4); }
// Two players give row 4, four players row 6.
i32 startRow() { return Team0 + players(); }

// Comparing with the first player is enough: if nobody differs from that team, there is just one.
// Teams of absent players don't count.
bool hasTwoTeams() {
    const auto* const teams = state().teams;
    return std::any_of(teams, teams + players(), [&](u8 team) { return team != teams[0]; });
}

void change(i32 by) {
    BattleSetupState& s = state();
    // Adding count keeps the remainder from going negative: value 0 with by -1 and count 3 gives
    // 2.
    const auto turn = [by](i32 value, i32 count) { return (value + by + count) % count; };
    if (s.row == KindRow)
        s.kind = turn(s.kind, i32(std::size(Kinds)));
    else if (s.row == LimitRow)
        s.limit = turn(s.limit, i32(std::size(Kinds[0].limits)));
    else if (s.row < startRow())
        s.teams[s.row - Team0] = u8(turn(s.teams[s.row - Team0], Teams));
    else
        return;
    Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
}

void steer(u32 tapped) {
    BattleSetupState& s = state();
    const i32 rows = startRow() + 1;
    if (tapped & (PadBit::Up | PadBit::Down)) {
        // Up adds rows - 1 instead of taking 1 away, so the sum stays positive: with 5 rows, row 0
        // goes to (0 + 4) % 5 = 4.
        s.row = (s.row + (tapped & PadBit::Up ? rows - 1 : 1)) % rows;
        Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
    } else if (tapped & PadBit::Left) {
        change(-1);
    } else if (tapped & PadBit::Right) {
        change(1);
    } else if (tapped & PadBit::MenuConfirm) {
        // Away from the start row, confirm works like right. On it, a single team only gets the
        // refusing sound and the screen stays.
        if (s.row != startRow()) return change(1);
        Sound_PlayEffectDefault(hasTwoTeams() ? Sound::MenuChoose : Sound::MenuRefuse, SoundPlain);
        if (hasTwoTeams()) Slide_Leave(s.slide, true);
    } else if (tapped & PadBit::MenuBack) {
        Sound_PlayEffectDefault(Sound::MenuBack, SoundPlain);
        Slide_Leave(s.slide, false);
    }
}

void apply() {
    const BattleSetupState& s = state();
    GameState& game = Game();
    const Kind& kind = Kinds[s.kind];
    const i32 limit = kind.limits[s.limit];
    // The old limit bits are cleared first, or a points battle after a timed one would stay timed.
    game.gameMode = (game.gameMode & ~GameMode::BattleLimits) | kind.mode;
    BattleState& battle = game.battle;
    const bool isTimed = kind.mode & GameMode::BattleTimed;
    // A timed battle has no target score. timeLimit is written for timed battles alone and
    // otherwise keeps its old value.
    battle.target = isTimed ? 0 : limit;
    if (isTimed) game.timeLimit = limit * TicksPerMinute;
    std::copy_n(s.teams, Teams, battle.teams);
}

// `s` must be the shared state, because hasTwoTeams reads that and not the parameter. An unknown
// mode leaves kind and limit as they are, and an unknown limit picks the first one. A timeLimit of
// 345600 ticks gives 6 minutes and so index 1.
void beginAsLastTime(BattleSetupState& s) {
    const GameState& game = Game();
    const Kind* const last = std::ranges::find(Kinds, game.gameMode & GameMode::BattleLimits, &Kind::mode);
    if (last != std::end(Kinds)) {
        const i32 limit = last->mode & GameMode::BattleTimed ? game.timeLimit / TicksPerMinute : game.battle.target;
        const i32* const same = std::ranges::find(last->limits, limit);
        s.kind = i32(last - Kinds.begin());
        s.limit = same == std::end(last->limits) ? 0 : i32(same - last->limits.begin());
    }
    std::copy_n(game.battle.teams, Teams, s.teams);
    // One team for all couldn't start a battle, so each player gets a team of their own.
    if (!hasTwoTeams())
        for (u8 i = 0; i < Teams; ++i) s.teams[i] = i;
}

// `colour` is for the unselected value; the selected one is white. The start row gets the
// highlight but no arrows, as there is nothing to change on it.
void drawRow(i32 row, const char* label, const char* value, u32 colour, i32 offset) {
    constexpr i32 Left = 96, Middle = 320, Top = 42, Step = 21;
    const i32 y = Top + row * Step;
    const bool selected = row == state().row;
    Font_DrawString(label, Left + offset, y + 4, Font::Small, selected ? TextColour::White : TextColour::Orange);
    Font_DrawString(value, Middle + offset, y, Font::Big, (selected ? u32(TextColour::White) : colour) | TextColour::AlignCentre);
    if (!selected) return;
    if (row != startRow()) Menu_DrawArrowsAroundText(Middle + offset, y, value);
    Menu_DrawHighlight({i16(86 + offset), i16(y - 2), 340, 20}, 0, Game().drawBuffer->menuOtEntry);
}

void draw(i32 offset) {
    const BattleSetupState& s = state();
    const Kind& kind = Kinds[s.kind];
    char text[32];
    Font_DrawString(Text_LookupString(ClientText::MainBattle), 256 + offset, 10, Font::Big, TextColour::AlignCentre);
    drawRow(KindRow, "BATTLE FOR", kind.name, TextColour::Orange, offset);
    std::snprintf(text, sizeof text, kind.limitFormat, kind.limits[s.limit]);
    drawRow(LimitRow, "UP TO", text, TextColour::Orange, offset);
    for (i32 i = 0; i < players(); ++i) {
        char label[24];
        std::snprintf(label, sizeof label, "PLAYER %d", i + 1);
        std::snprintf(text, sizeof text, "TEAM %d", s.teams[i] + 1);
        drawRow(Team0 + i, label, text, TextColour::Player0 + s.teams[i], offset);
    }
    const bool ready = hasTwoTeams();
    drawRow(startRow(), "", ready ? Text_LookupString(Text::StartBanner) : "NEED 2 TEAMS", ready ? TextColour::White : TextColour::Grey, offset);
    if (!offset) PageList_DrawFooter(s.row != startRow() ? "*: CHANGE   ^: BACK" : ready ? "*: START   ^: BACK" : "^: BACK");
    // The height follows the row count: with two players it is 14 + 21 * 5 = 119, which takes in
    // the start row at y 126.
    Menu_DrawBox({i16(80 + offset), 34, 352, i16(14 + 21 * (startRow() + 1))}, BoxStyle::NoShadow, Game().drawBuffer->menuOtEntry);
}

void frame(GameMenu*) {
    BattleSetupState& s = state();
    if (Slide_Step(s.slide)) {
        // The slide has ended, and its direction tells whether the battle starts or the track
        // choice comes back.
        if (!s.slide.forward) return TrackSelect_Enter();
        apply();
        Globals().mainMenuScreen = MenuPage::BattleSetup;
        return MainMenu_StartRace(Game().chosenLevel);
    }
    if (Slide_IsOpen(s.slide)) steer(Globals().playerTapped[0]);
    GameMenu_ClearInput();
    draw(Slide_Offset(s.slide));
}
}  // namespace

void BattleSetup_Enter() {
    BattleSetupState& s = state();
    // Must come before beginAsLastTime, which relies on zeroed kind and limit when nothing
    // matches.
    s = {};
    beginAsLastTime(s);
    Slide_Begin(s.slide);
    MainMenu_OpenScreen(callback<frame>, "battle");
}
