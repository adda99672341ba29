// The menu after a race, and the name entry for a new record.
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/text.h"
#include "game/asks/recording.h"
#include "game/asks/records.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/transition.h"
#include "game/world/dev/dev_screen.h"
#include "menu/game_menu.h"
#include "menu/pages/ghost_list_screen.h"
#include "menu/screens/name_entry.h"
#include "states/records.h"

#include <vector>

using namespace ids;

// The page is stored ahead of the load request, so it is in place when the main menu comes up.
static void toMainMenu(MenuPage::Type page) {
    Globals().mainMenuScreen = page;
    ApLevel_RequestLoad(Level::MainMenu);
}

static void restart(GameMenu* menu) {
    GameMenu_Close(menu);
    Transition_CoverIfOpen();
    Globals().loadStep = LoadStep::RestartRequested;
}

// The default case is the quit row: back to the hub in adventure, otherwise to the title screen. A
// negative row is ignored, so a back press can't dismiss this menu.
static void onRow(GameMenu* menu) {
    if (menu->phase != 0 || menu->currentRow < 0) return;
    switch (menu->rows[menu->currentRow].text) {
    case ClientText::Restart: return restart(menu);
    case ClientText::SaveGhost: return GhostListScreen_OpenToSave();
    case Text::SelectCharacter: return toMainMenu(MenuPage::CharacterSelect);
    case ClientText::SelectTrack: return toMainMenu(MenuPage::TrackSelect);
    default: return Game().gameMode & GameMode::Adventure ? ApLevel_RequestLoad(Progress_Adventure().hubLevel) : toMainMenu(MenuPage::Main);
    }
}

// Callback of a menu without rows. Once typing has ended, a result other than NameCommitted passes
// null as the name. RaceMenu_Open then asks Records_WaitForName again, so the naming must leave no
// record waiting, or this page would come straight back.
static void nameRecord(GameMenu*) {
    const i16 result = NameEntry_Run(Text::NameDone);
    if (result == NameBeingTyped) return;
    Records_NameNewEntries(result == NameCommitted ? Game().profileName : nullptr);
    RaceMenu_Open();
}

static void openNameEntry() {
    NameEntry_Begin();
    DevScreen_NamePage("name");
    GameMenu_Open(GameMenu_Build(MenuDepth::Top, {.flags = MenuFlag::CallbackOnly | MenuFlag::OverScene, .onEvent = callback<nameRecord>}, {}));
}

// Opens the name entry instead while a record waits for its name. Later assignments to rows win,
// so a recording's rows replace those of adventure. The ghost row goes in second place: a plain
// time trial shows Restart, SaveGhost, SelectTrack, SelectCharacter, PauseQuit.
void RaceMenu_Open() {
    if (Records_WaitForName()) return openNameEntry();
    constexpr u32 Flags = MenuFlag::CentreX | MenuFlag::CentreY | MenuFlag::OverScene | MenuFlag::AnyPlayer | MenuFlag::NoBack;
    std::vector<u16> rows = {ClientText::Restart, ClientText::SelectTrack, Text::SelectCharacter, Text::PauseQuit};
    if (Game().gameMode & GameMode::Adventure) rows = {ClientText::Restart, Text::PauseQuit};
    if (Viewer_IsActive()) rows = {ClientText::Restart, ClientText::SelectTrack, Text::PauseQuit};  // a recording's racer can't be changed
    if ((Game().gameMode & GameMode::TimeTrial) && Ghost_WaitsForPlace()) rows.insert(rows.begin() + 1, ClientText::SaveGhost);
    GameMenu_Open(GameMenu_Build(MenuDepth::Top, {.flags = Flags, .onEvent = callback<onRow>}, rows));
}
