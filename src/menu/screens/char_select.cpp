/*
 * Runs the racer choice for one to four players: a paged grid of portraits, a window with a
 * turning kart for each player, and optional stat bars. Cursors, confirmations and the page live
 * in the shared menu block beside the roster, and the players refer to roster entries by index, so
 * the roster has to be built before anybody is seated. Each frame steps the slide, lets the
 * players steer while the screen is open, then draws and places the karts. The choice is handed on
 * only when the screen has slid out forward, which begins with the last player's confirmation.
 */
#include "menu/screens/char_select.h"

#include "core/ids/archive.h"
#include "core/ids/character.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "core/settings.h"
#include "core/table.h"
#include "game/draw/extra_pictures.h"
#include "game/draw/icon_pieces.h"
#include "game/draw/model_stand.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/bigfile.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/ordering_buffers.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_state.h"
#include "game/engine/text/game_text.h"
#include "game/world/kart/custom_racers.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/screens/main_menu.h"
#include "menu/screens/roster.h"
#include "menu/screens/screen_slide.h"
#include "menu/text/ui_text.h"
#include "psx/console_space.h"
#include "psx/pad/controls.h"
#include "tracks/registry/racer_package.h"

#include <algorithm>
#include <bitset>
#include <cstdio>
#include <iterator>
#include <string>

using namespace ids;

namespace {
constexpr i32 NearestKart = 340, TurnPerFrame = 24, FastTurnFrames = 16, PageFrames = 12, ScreenWidth = 512;

CharSelectState& state() { return Menu_Block().screens.charSelect; }
RosterGrid& roster() { return Menu_Block().screens.roster; }
i32 playerCount() { return std::clamp<i32>(Game().playerCount2, 1, 4); }
PrimArena& arena() { return Game().drawBuffer->primitives; }
i32 step30() { return fps60Mode ? 1 : 2; }  // length of a frame, in 1/60 s

// Places of the kart windows, indexed by player.
struct WindowPlan {
    i16 width, height;
    i16 x[4], y[4];
};
// One player's window is centred, (512 - 270) / 2 = 121, or moved left to make room for the stats.
constexpr WindowPlan One = {270, 78, {121}, {24}}, BesideStats = {270, 78, {16}, {24}};
constexpr WindowPlan Two = {236, 78, {12, 264}, {24, 24}};
constexpr WindowPlan Corners = {168, 84, {8, 336, 8, 336}, {26, 26, 116, 116}};

// Only the plan for one player depends on the stats; for more players windowOf narrows the window
// instead. Three players use the plan with four corners and leave the last one empty.
const WindowPlan& windowPlan() {
    if (playerCount() == 1) return g_settings.characterStats ? BesideStats : One;
    return playerCount() == 2 ? Two : Corners;
}

// The slide is included, so the window can lie off the screen. With stats, two players get 236 -
// 80 = 156 wide windows, and drawStats fills the strip that was cut off.
ScreenRect windowOf(i32 player) {
    constexpr i32 StatsWidth = 80;
    const WindowPlan& plan = windowPlan();
    const bool narrow = playerCount() > 1 && g_settings.characterStats;
    return {i16(plan.x[player] + Slide_Offset(state().slide)), plan.y[player], i16(plan.width - (narrow ? StatsWidth : 0)), plan.height};
}

// A custom racer's own model comes first, then a kart model that is already there, and last the
// archive. Null if all of these fail; callers must cope with that.
ModelRecord* modelOf(const RosterEntry& entry) {
    if (entry.racer >= 0)
        if (ModelRecord* const model = Racer_MenuModel(entry.racer)) return model;
    ModelRecord* const found = Model_FindKart(entry.character);
    return found ? found : CharSelect_LoadModel(entry.character);
}

// The kart spins fast after a change and slows down to the normal turn as turnFrames runs out.
// With turnFrames at 16 * frames(1), extra is 192, so the angle grows by 216 when step30() is 2
// and by 108 when it is 1: the same speed at both frame rates. The mask keeps the angle within a
// circle of 4096.
void turn(CharSelectPlayer& player) {
    const i32 extra = player.turnFrames / frames(1) * 12;
    player.angle = i16((player.angle + (TurnPerFrame + extra) * step30() / 2) & 4095);
    if (player.turnFrames) --player.turnFrames;
}

void placeKart(CharSelectPlayer& player, const ScreenRect& window) {
    constexpr i32 Middle = ScreenWidth / 2, MiddleLine = 108, Drop = 26, KartWidth = 220;
    if (!player.kart) return;
    // The test comes before modelOf, so a window off the screen doesn't cause a model to be read.
    const bool outside = window.x + window.width <= 0 || window.x >= ScreenWidth;
    ModelRecord* const model = player.entry >= 0 && !outside ? modelOf(roster().entries[player.entry]) : nullptr;
    if (!model) {
        player.kart->flags |= InstanceFlag::Hidden;
        return;
    }
    player.kart->flags &= ~InstanceFlag::Hidden;
    player.kart->model = model;
    const RosterEntry& racer = roster().entries[player.entry];
    // Zyrox is kept from the standard factor; CharSelect_LoadModel scales that model itself.
    ModelStand_ShowKart(*player.kart, racer.character != num(CharacterId::Zyrox) && Racer_StandardFactor(racer.racer));
    // A width of 270 would give 277 and is held at 340; a width of 156 gives 479, which is farther
    // away. The inner max keeps a width of zero from dividing by zero.
    const i32 depth = std::max(NearestKart, NearestKart * KartWidth / std::max<i32>(window.width, 1));  // narrow windows show a smaller kart
    // Positions count from the point (256, 108). The centred window of a single player gives x 121
    // + 135 - 256 = 0 and y 24 + 39 + 26 - 108 = -19.
    ModelStand_Place(*player.kart, {window.x + window.width / 2 - Middle, window.y + window.height / 2 + Drop - MiddleLine, depth, player.angle});
}

// Needs seated players, since the entry decides the model. A player without a model here gets no
// kart, and placeKart skips a null kart.
void birthKarts() {
    for (i32 i = 0; i < playerCount(); ++i) {
        CharSelectPlayer& player = state().players[i];
        ModelRecord* const model = player.entry >= 0 ? modelOf(roster().entries[player.entry]) : nullptr;
        player.kart = model ? Instance_BirthFirstView(model, "select", nullptr) : nullptr;
    }
}

// The karts go before the models, because a kart still points to its model.
void releaseKarts() {
    for (CharSelectPlayer& player : state().players) {
        Instance_Release(player.kart);
        player.kart = nullptr;
    }
    Racer_ReleaseMenuModels();
}

// Starts a player on the last choice: the same custom racer, else the plain character, else the
// first entry. Players must be seated in ascending order, because isPicked looks only at lower
// numbers.
void seat(CharSelectPlayer& player, i32 number) {
    const RosterGrid& grid = roster();
    const i32 character = Menu_Choice().characters[number], own = Roster_Find(grid, character, Racer_PlayerPick(number));
    const i32 entry = own >= 0 ? own : Roster_Find(grid, character, -1);
    player = {};
    const auto isPicked = [&](i32 e) { return std::any_of(state().players, state().players + number, [e](const auto& p) { return p.entry == e; }); };
    i32 free = std::max(entry, 0);
    // Walks on, past the end to the start, to an entry that is available and not picked. If both
    // players last had entry 3, the second begins on 4 when that is available. After grid.count
    // steps without luck it is back where it began, so the loop always ends.
    for (i32 tried = 0; tried < grid.count && (isPicked(free) || !grid.entries[free].available); ++tried) free = (free + 1) % grid.count;
    player.entry = player.previous = i16(free);
}

// A negative entry means that there is nowhere to go. Neither that nor the present entry makes a
// sound or restarts the spin.
void moveTo(CharSelectPlayer& player, i32 entry) {
    if (entry < 0 || entry == player.entry) return;
    player.previous = player.entry;
    player.entry = i16(entry);
    player.turnFrames = i16(frames(FastTurnFrames));
    Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
}

// Keeps the cursor's height and looks near the given x. A player without an entry is treated as
// being on the first one.
i32 nearestOnPage(const CharSelectPlayer& player, i32 page, i32 x) {
    return CharSelect_NearestOnPage(roster(), page, x, roster().entries[std::max<i32>(player.entry, 0)].y);
}
i32 nearestOnPage(const CharSelectPlayer& player, i32 page) { return nearestOnPage(player, page, roster().entries[std::max<i32>(player.entry, 0)].x); }

// `walker`: player who has left the page at its edge; null: nobody
void stepPage(i32 delta, const CharSelectPlayer* walker = nullptr) {
    CharSelectState& s = state();
    const i32 page = s.page + delta;
    // Pages don't wrap round; a step past either end changes nothing.
    if (page < 0 || page >= roster().pageCount) return;
    s.page = page;
    s.pageTimer = frames(PageFrames);
    s.pageDirection = delta;
    for (i32 i = 0; i < playerCount(); ++i) {
        CharSelectPlayer& player = s.players[i];
        // The walker comes in at the opposite edge: going right, the search starts at x 0 of the
        // new page. The others keep their own x. Confirmed players stay on their entry even though
        // its page is no longer shown.
        if (!player.confirmed) moveTo(player, &player == walker ? nearestOnPage(player, page, delta > 0 ? 0 : ScreenWidth) : nearestOnPage(player, page));
    }
}

// Only confirmed players block an entry; two cursors may rest on the same one. With -1 for `by`
// nobody is left out, which is how drawEntry asks.
bool isTaken(i32 entry, i32 by) {
    for (i32 i = 0; i < playerCount(); ++i)
        if (i != by && state().players[i].confirmed && state().players[i].entry == entry) return true;
    return false;
}

bool anybodyConfirmed() {
    return std::any_of(std::begin(state().players), std::begin(state().players) + playerCount(), [](const CharSelectPlayer& p) { return p.confirmed; });
}
bool everybodyConfirmed() {
    return std::all_of(std::begin(state().players), std::begin(state().players) + playerCount(), [](const CharSelectPlayer& p) { return p.confirmed; });
}

// One direction counts per frame, the first in the table's order. Left and right turn the page
// when the grid has no neighbour on that side; up and down then do nothing.
void move(CharSelectPlayer& player, u32 tapped) {
    constexpr struct {
        u32 button;
        GridStep step;
    } Directions[] = {{PadBit::Up, GridStep::Up}, {PadBit::Down, GridStep::Down}, {PadBit::Left, GridStep::Left}, {PadBit::Right, GridStep::Right}};
    const auto* const pressed = std::ranges::find_if(Directions, [tapped](const auto& direction) { return tapped & direction.button; });
    if (pressed == std::end(Directions)) return;
    const bool isSeen = player.entry < 0 || roster().entries[player.entry].page == state().page;  // false: the press moves the cursor to the shown page
    if (!isSeen) return moveTo(player, nearestOnPage(player, state().page));
    const i32 next = CharSelect_NeighbourEntry(roster(), player.entry, pressed->step);
    if (next >= 0) return moveTo(player, next);
    if (pressed->button & (PadBit::Left | PadBit::Right)) stepPage(pressed->step == GridStep::Left ? -1 : 1, &player);
}

void confirm(CharSelectPlayer& player) {
    // The player's number comes from the address, so `player` must be an element of
    // state().players and not a copy.
    if (player.entry < 0 || isTaken(player.entry, i32(&player - state().players))) {
        Sound_PlayEffectDefault(Sound::MenuRefuse, SoundPlain);
        return;
    }
    player.confirmed = 1;
    Sound_PlayEffectDefault(Sound::MenuChoose, SoundPlain);
    // The last confirmation closes the screen, without a further press.
    if (everybodyConfirmed()) Slide_Leave(state().slide, true);
}

void steer(i32 number) {
    CharSelectPlayer& player = state().players[number];
    const u32 tapped = Globals().playerTapped[number];
    if (tapped & PadBit::MenuBack) {
        // Somebody who hasn't confirmed can't close the screen while another player has. A
        // confirmed player's back press only withdraws the choice.
        if (!player.confirmed && anybodyConfirmed()) return;
        Sound_PlayEffectDefault(Sound::MenuBack, SoundPlain);
        if (!player.confirmed) return Slide_Leave(state().slide, false);
        player.confirmed = 0;
    } else if (!player.confirmed) {
        if (tapped & PadBit::MenuPage) return stepPage(tapped & PadBit::L1 ? -1 : 1);
        // The move comes first, so a direction and confirm in the same frame choose the entry
        // moved to.
        move(player, tapped);
        if (tapped & PadBit::MenuConfirm) confirm(player);
    }
}

void toggleStats() {
    if (!(Globals().playerTapped[0] & PadBit::MenuStats)) return;
    g_settings.characterStats = !g_settings.characterStats;
    // Saved at once, so the setting also holds if the player backs out.
    ConfigIni_Save();
    Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
}

// FullBar is the value that fills a bar: 55 gives 96 * 55 / 80 = 66 pixels in the long plan and 22
// in the short one.
constexpr i32 StatRows = 3, FullBar = 80;
// Bars for speed, acceleration and turning; one row for each kart class.
constexpr u8 Bars[4][StatRows] = {{55, 55, 55}, {48, 80, 32}, {80, 32, 10}, {28, 48, 80}};
constexpr u32 BarColours[StatRows] = {0x287930, 0x50DC64, 0xFFAA50}, BarBack = 0x3C2D23;

// The x values count from the panel's left side; nameX is the middle of the class name.
struct StatPlan {
    const char *classes[4], *labels[StatRows];
    i16 nameX, barX, barLength, rowStep;
};
constexpr StatPlan Long = {{"BALANCED", "ACCELERATION", "SPEED", "TURNING"}, {"SPEED", "ACCEL", "TURN"}, 98, 88, 96, 16};
constexpr StatPlan Short = {{"BAL", "ACCEL", "SPEED", "TURN"}, {"SPD", "ACC", "TRN"}, 36, 40, 32, 12};

// Alone, the panel stands to the right of the window. With more players it takes the strip that
// windowOf cut off: for the first of two players x is 12 + 236 - 76 = 172, and the frame begins at
// 168, where the narrowed window ends.
void drawStats(i32 number) {
    constexpr i32 FirstRow = 14, BarHeight = 5;
    const CharSelectPlayer& player = state().players[number];
    if (player.entry < 0) return;
    const bool alone = playerCount() == 1;
    const StatPlan& plan = alone ? Long : Short;
    const WindowPlan& windows = windowPlan();
    const i32 offset = Slide_Offset(state().slide), x = windows.x[number] + offset + (alone ? 284 : windows.width - 76), y = windows.y[number] + 4;

    const RosterEntry& entry = roster().entries[player.entry];
    // A negative class means that the custom racer has none of its own, so the character's class
    // counts. Classes above 3 have no row in Bars and are shown as the first one.
    i32 engine = entry.racer >= 0 ? Racer_StatsClass(entry.racer) : -1;
    if (engine < 0) engine = i32(Table_At(CharacterTable, entry.character).engine);
    if (engine > 3) engine = 0;
    const bool palPip = g_settings.pipStats == 1 && entry.racer < 0 && entry.character == num(CharacterId::PipFlipper);
    const char* const name = palPip ? (alone ? "PAL PIP" : "PAL") : plan.classes[engine];

    u32* const ot = Game().drawBuffer->menuOtEntry;
    Font_DrawString(name, x + plan.nameX, y, Font::Small, TextColour::White | TextColour::AlignCentre);
    for (i32 row = 0; row < StatRows; ++row) {
        const i32 line = y + FirstRow + row * plan.rowStep, value = palPip ? FullBar : Bars[engine][row];
        Font_DrawString(plan.labels[row], x, line, Font::Small, TextColour::Orange);
        const i16 barX = i16(x + plan.barX);
        // Within one ordering table entry, what is added later lies behind. The value therefore
        // goes in before the full-length back, which would cover it otherwise, and the panel's box
        // comes last.
        Prim_AddRectF4({barX, i16(line + 1), i16(plan.barLength * value / FullBar), BarHeight}, BarColours[row], ot, arena());
        Prim_AddRectF4({barX, i16(line + 1), plan.barLength, BarHeight}, BarBack, ot, arena());
    }
    const ScreenRect frame = alone ? ScreenRect{i16(x - 8), i16(y - 4), 208, windows.height} : ScreenRect{i16(x - 4), i16(y - 4), 80, 50};
    Menu_DrawBox(frame, BoxStyle::NoShadow, ot);
}

u32 playerColour(i32 player) { return TextColour::Player0 + u32(player); }

void drawWindow(i32 number) {
    const CharSelectPlayer& player = state().players[number];
    const ScreenRect window = windowOf(number);
    u32* const ot = Game().drawBuffer->menuOtEntry;
    if (player.entry >= 0) {
        const RosterEntry& entry = roster().entries[player.entry];
        const char* const own = entry.racer >= 0 ? Racer_Name(entry.racer) : nullptr;
        // The text is kept 8 pixels narrower than the window. Each player has a scroll slot, so
        // long names move independently of each other.
        UiText_DrawClipped(own ? own : Character_DisplayName(entry.character),
                           {window.x + window.width / 2, window.y + 5, window.width - 8, Font::Small, playerColour(number) | TextColour::AlignCentre,
                            TextMode::Cycle, ScrollSlot::Card0 + number},
                           ot);
    }
    if (player.confirmed)
        Font_DrawString("OK", window.x + window.width / 2, window.y + window.height - 14, Font::Small, TextColour::White | TextColour::AlignCentre);
    Menu_DrawBoxBorder(window, 3, 2, Font_Colours(playerColour(number)).corner[0], 0, ot);
    // The farthest entry puts the box behind the karts.
    Menu_DrawBox(window, BoxStyle::NoBorder | BoxStyle::NoShadow, Game().viewOt[0] + OtEntriesPerView - 1);
}

// Draws one portrait with a ring for each player whose cursor is on it. `shift` carries both the
// page's movement and the screen's slide.
void drawEntry(i32 number, i32 shift) {
    constexpr i16 Ring = 3;
    const RosterEntry& entry = roster().entries[number];
    const i32 x = entry.x + shift, y = entry.y;
    const IconEntry* const face = Portrait_Of(entry.character, entry.racer);
    // Texture coordinates are inclusive, hence the + 1: u from 0 to 31 is 32 pixels wide.
    const i16 width = face ? i16(face->layout.u1 - face->layout.u0 + 1) : i16(RacerPortrait::Width),
              height = face ? i16(face->layout.v2 - face->layout.v0 + 1) : i16(RacerPortrait::Height);
    u32* const ot = Game().drawBuffer->menuOtEntry;
    i16 ring = 1;
    for (i32 i = 0; i < playerCount(); ++i) {
        if (state().players[i].entry != number) continue;
        const char label[] = {'P', char('1' + i), 0};
        if (playerCount() > 1) Font_DrawString(label, x + 2, y + 2 + 8 * (ring - 1), Font::Small, playerColour(i));
        // Rings nest when players share an entry: the first lies 3 pixels outside the portrait and
        // adds 6 to its size, the second 6 pixels outside and adds 12. The labels move down by 8
        // pixels for each ring.
        Menu_DrawBoxBorder({i16(x - ring * Ring), i16(y - ring * Ring), i16(width + 2 * ring * Ring), i16(height + 2 * ring * Ring)}, Ring, Ring,
                           Font_Colours(playerColour(i)).corner[0], 0, ot);
        ++ring;
    }
    if (!entry.available) {
        Font_DrawString("?", x + width / 2, y + height / 2 - 6, Font::Big, TextColour::Grey | TextColour::AlignCentre);
        return Menu_DrawBox({i16(x + 1), i16(y + 1), i16(width - 2), i16(height - 2)}, BoxStyle::NoShadow, ot);
    }
    Portrait_DrawOrName(entry.character, entry.racer, x + 16, y, isTaken(number, -1), false);
}

void drawRoster() {
    constexpr i32 ArrowLine = 150;
    CharSelectState& s = state();
    // The new page starts a full screen width away and closes in as the timer runs down: at half
    // time it is 256 pixels off. Going to the next page it comes from the right. Multiplying
    // before dividing keeps the steps fine.
    const i32 pageShift = s.pageTimer * ScreenWidth / frames(PageFrames) * s.pageDirection;
    for (i32 i = 0; i < roster().count; ++i)
        if (roster().entries[i].page == s.page) drawEntry(i, pageShift + Slide_Offset(s.slide));
    if (s.pageTimer) --s.pageTimer;
    if (s.page > 0) Menu_DrawLeftArrow(12, ArrowLine);
    if (s.page + 1 < roster().pageCount) Menu_DrawRightArrow(500, ArrowLine);
}

// The first player without a device is named in place of the button help, and the return leaves
// out any others. The loop starts at the second player, so the first is never asked to connect
// something.
void drawHint() {
    constexpr i32 Line = 205;
    const i32 x = playerCount() == 3 ? 150 : ScreenWidth / 2;
    char hint[64];
    for (i32 i = 1; i < playerCount(); ++i) {
        if (Controls_PlayerDevice(i) >= 0) continue;  // a player with a device can choose a racer and needs no hint
        const bool isDisabled = Controls_PlayerMode(i) == PlayerMode::Disabled;
        std::snprintf(hint, sizeof hint, isDisabled ? "P%d: DISABLED IN CONTROLS" : "P%d: CONNECT A GAMEPAD", i + 1);
        return Font_DrawString(hint, x, Line, Font::Small, playerColour(i) | TextColour::AlignCentre);
    }
    const std::string buttons = UiText_MapPadGlyphs(playerCount() == 1 ? "*: SELECT  ^: BACK  L2: STATS" : "L2: STATS");
    Font_DrawString(buttons.c_str(), x, Line, Font::Small, TextColour::White | TextColour::AlignCentre);
}

// Also moves the karts on by a frame, so it must run once per frame. turn comes before placeKart,
// which uses the new angle, and the window is worked out anew so that the kart follows the slide.
void draw() {
    Font_DrawString(Text_LookupString(Text::SelectCharacter), ScreenWidth / 2 + Slide_Offset(state().slide), 4, Font::Big, TextColour::AlignCentre);
    drawHint();
    drawRoster();
    for (i32 i = 0; i < playerCount(); ++i) {
        if (g_settings.characterStats) drawStats(i);
        drawWindow(i);
        turn(state().players[i]);
        placeKart(state().players[i], windowOf(i));
    }
}

// Motors are heard in the garage, for the first eight racers.
void hearGarage() {
    constexpr i32 Places = 8;
    // Without an entry the character counts as Places, which takes the silent branch below.
    const i32 entry = state().players[0].entry, character = entry >= 0 ? roster().entries[entry].character : Places;
    if (Game().levelId != Level::Garage) return;
    // Nothing sounding means that a motor starts afresh; otherwise the choice changes while one is
    // still heard.
    const bool isSilent = std::ranges::all_of(Sound_State().panSlots, [](const PanSlot& slot) { return slot.volume == 0; });
    if (character >= Places)
        PanSlot_AllOff();
    else if (isSilent)
        PanSlot_Select(character);
    else
        PanSlot_Reselect(character);
    PanSlot_Update();
}

void leave(bool forward) {
    releaseKarts();
    PanSlot_Reset();
    for (i32 i = 0; forward && i < playerCount(); ++i) {
        // The entry can't be negative here: confirm refuses such a player, and the slide goes
        // forward only when all have confirmed. Backing out skips the loop and keeps the earlier
        // choice.
        const RosterEntry& entry = roster().entries[state().players[i].entry];
        Globals().characterIds[i] = Menu_Choice().characters[i] = entry.character;
        Racer_SetPlayerPick(i, entry.racer);
    }
    MainMenu_AfterCharacters(forward);
}

void frame(GameMenu*) {
    CharSelectState& s = state();
    if (Slide_Step(s.slide)) return leave(s.slide.forward);
    if (Slide_IsOpen(s.slide)) {
        toggleStats();
        // The slide is asked again for each player, because steer can start it. Presses of the
        // players after that one are then ignored.
        for (i32 i = 0; i < playerCount() && Slide_IsOpen(s.slide); ++i) steer(i);
        GameMenu_ClearInput();
    }
    hearGarage();
    draw();
}
}  // namespace

// The order is fixed: the roster before the seats, which search it, and the seats before the page
// and the karts, which need the entries. The page shown first is the first player's.
void CharSelect_Enter() {
    CharSelectState& s = state();
    s = {};
    Roster_BuildCharacterGrid(roster(), playerCount());
    for (i32 i = 0; i < playerCount(); ++i) seat(s.players[i], i);
    s.page = s.players[0].entry >= 0 ? roster().entries[s.players[0].entry].page : 0;
    birthKarts();
    Slide_Begin(s.slide);
    MainMenu_OpenScreen(callback<frame>, "racers");
}

// Reads a character's model from the archive on first use and keeps it for later visits. Null for
// a number out of range, when there is no room, or when the file fails a check.
ModelRecord* CharSelect_LoadModel(i32 character) {
    constexpr u32 Room = 128 * 1024;
    static Ptr<ModelRecord> models[CharacterCount];  // null: not loaded
    static std::bitset<CharacterCount> wanted;
    if (character < 0 || character >= CharacterCount) return nullptr;
    Ptr<ModelRecord>& model = models[character];
    // Set on the first try whether or not it succeeds, so a failed model gives null from then on
    // instead of being read again every frame.
    if (wanted[std::size_t(character)]) return model;
    wanted.set(std::size_t(character));
    void* const room = Arena_Alloc(Room);
    u32 size = 0;
    if (room) model = static_cast<ModelRecord*>(Bigfile_ReadEntry(Archive::SingleModel0 + character, true, room, Room, &size));
    const LevelData file = {{reinterpret_cast<u8*>(model.get()), model ? size : 0}, model ? PsxSpace_ToConsole(model.get()) : 0};
    // The order matters: size and gate are checked before lods is read from the file's data. On
    // failure the room is given back and the stored pointer is cleared.
    if (!model || size < sizeof(ModelRecord) || !ModelGate_PassAlone(file) || !model->lods) {
        if (room) PsxSpace_Free(room);
        return model = nullptr;
    }
    if (character == num(CharacterId::Zyrox))
        for (i16& scale : model->lods->scale) scale = i16(scale * 5 >> 3);  // the boss is too big for the window
    return model;
}
