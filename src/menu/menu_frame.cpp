// Runs the menus in every frame.
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/text.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "menu/cheat_codes.h"
#include "menu/dev_races.h"
#include "menu/game_menu.h"
#include "menu/pages/room_dialog.h"
#include "menu/pages/title_flow.h"
#include "menu/pause_menu.h"
#include "menu/screens/garage.h"
#include "menu/screens/main_menu.h"
#include "menu/screens/movie_screen.h"
#include "menu/screens/racer_picker.h"
#include "menu/screens/start_hub.h"
#include "menu/text/ui_text.h"
#include "menu/title_scene.h"
#include "psx/pad/controls.h"
#include "solo/save_connection.h"

using namespace ids;

static void drawFootLine(const std::string& text) {
    constexpr i16 Middle = 256, Line = 199, Margin = 6;
    // The margin counts on both sides: a text 100 wide gives a box 112 wide, which starts at 256 -
    // 56 = 200.
    const i16 width = i16(Font_ShownWidth(text, Font::Small) + 2 * Margin);
    Font_DrawString(text.c_str(), Middle, Line + 3, Font::Small, TextColour::White | TextColour::AlignCentre);
    Menu_DrawBox({i16(Middle - width / 2), Line, width, 14}, BoxStyle::NoShadow | BoxStyle::Opaque, Game().drawBuffer->menuOtEntry);
}

// With a child open there is a way back even if the main menu itself has NoBack.
static bool leadsBack(const GameMenu& menu) { return (menu.flags & MenuFlag::ChildOpen) || !(menu.flags & MenuFlag::NoBack); }

// Line below the main menu: news for the player, or a reminder of some keys if the player uses the keyboard.
static void drawFoot() {
    const GameMenu* const menu = Globals().activeMenu;
    if (!menu || (menu->flags & MenuFlag::CallbackOnly)) return;
    if (const char* const notice = Title_Notice())
        drawFootLine(notice);
    else if (Controls_DeviceKind(Controls_PlayerDevice(0)) == DeviceKind::Keyboard)
        drawFootLine(UiText_MapPadGlyphs(leadsBack(*menu) ? "*: SELECT   ^: BACK" : "*: SELECT"));
}

static void pulseHighlight() {
    // At 60 frames a second the counter is halved, so the bar pulses at the same speed as at 30.
    const i32 frame = Globals().frameCounter, angle = (fps60Mode ? frame / 2 : frame) * 128;
    // For a sine between -4096 and 4096, `green` runs from 0 to 128. The second colour adds 96 and
    // so stays between 96 and 224, within its byte.
    const u32 green = u32((Math_Sin(angle) * 64 >> 12) + 64);
    Globals().highlightA = 128 | green << 8;
    Globals().highlightB = 64 | (green + 96) << 8 | 64 << 16;
}

void Menus_RunFrame(GameState& game) {
    pulseHighlight();
    // After a race the pads are read even without a menu.
    const bool open = Globals().activeMenu || Globals().pendingMenu, reads = open || (game.gameMode & GameMode::RaceOver);
    Globals().stickAsDpad = reads;
    if (reads) GameMenu_ReadPads();
    // A cheat code may add a row to the main menu.
    if (open && game.levelId == Level::MainMenu && CheatCodes_Step() && MainMenu_IsResting()) MainMenu_Open();
    // Noted before `GameMenu_RunActive`, which may replace the active menu.
    const bool wasPage = Menu_FillsScreen();  // a page has a foot of its own, even in the frame in which it opens the main menu
    // While a level loads, the menus neither react nor get drawn by this call.
    if (open && Globals().loadStep == LoadStep::None) GameMenu_RunActive();
    if (game.levelId != Level::MainMenu || wasPage) return;
    TitleScene_HideCovered();
    drawFoot();
}

void Menus_RunLevel(GameState& game) {
    // A reference, so each test of `activeMenu` below sees a menu that an earlier line has just
    // opened. This keeps two of them from opening a menu in the same frame.
    const GameGlobals& g = Globals();
    // The news opens only if the pause menu could be opened first.
    if ((game.gameMode & GameMode::Hub) && !g.activeMenu && RoomDialog_HasNews() && PauseMenu_Open()) RoomDialog_OpenNews(Pause_Close);
    if (!g.activeMenu && SaveConnection_IsRoomMissing()) PauseMenu_Open();  // the pause menu asks how to go on without the room
    if (game.levelId == Level::MainMenu || game.levelId == Level::Logo) Title_Frame(game);
    if (game.levelId == Level::Garage) Garage_Frame();
    if (game.gameMode & GameMode::Hub) RacerPicker_WatchKey(game);
    DevRace_Frame(game);
    StartHub_Frame();
    // Without a menu the scrapbook has nothing to show, so the movie screen opens again whenever
    // none is active.
    if (game.levelId == Level::Scrapbook && g.loadStep == LoadStep::None && !g.activeMenu) MovieScreen_Open();
}

// A closed menu can remain in `activeMenu` until `GameMenu_RunActive` removes it, so the pointer
// alone isn't enough.
bool Menu_IsOpen() {
    const GameMenu* const menu = Globals().activeMenu;
    return menu && !GameMenu_IsClosed(menu);
}

// Tells the pause menu by its title. `activeMenu` is the top of the chain, so the answer stays
// true while a child is open.
bool PauseMenu_IsShown() {
    const GameMenu* const menu = Globals().activeMenu;
    return menu && menu->titleText == Text::PausedTitle;
}

bool Menu_FillsScreen() {
    const GameMenu* const menu = Globals().activeMenu;
    return menu && (menu->flags & MenuFlag::CallbackOnly);
}
