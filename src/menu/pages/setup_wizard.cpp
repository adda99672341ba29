#include "menu/pages/setup_wizard.h"

#include "ap/link/room_link.h"
#include "core/dev_switches.h"
#include "core/files.h"
#include "core/ids/pad.h"
#include "core/settings.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "menu/game_menu.h"
#include "menu/pages/page_list.h"
#include "menu/pages/setting_row.h"
#include "menu/screens/main_menu.h"
#include "menu/text/menu_text.h"
#include "menu/text/ui_text.h"
#include "renderer/window_services.h"

#include <span>

using namespace ids;

namespace {
enum class Step { Welcome, Room, Options, AllSet };
struct {
    Step step;
    i32 row;
    void (*whenDone)();
} s_wizard;

u32* entry() { return Game().drawBuffer->menuOtEntry; }
void play(Sound::Type sound) { Sound_PlayEffectDefault(sound, SoundPlain); }

void go(Step step, Sound::Type sound = Sound::MenuChoose) {
    s_wizard.step = step;
    s_wizard.row = 0;
    play(sound);
}

void finish() {
    play(Sound::MenuChoose);
    g_settings.setupDone = true;
    Window_SavePlacement();
    ConfigIni_Save();
    s_wizard.whenDone();
}

void drawChoice(const char* text, i32 y, bool isChosen) {
    PageList_DrawLabel(text, y, isChosen);
    if (isChosen) PageList_DrawBar(y);
}

void runWelcome(u32 tapped) {
    constexpr i32 Start = 0, Rows = 2;
    Menu_DrawCentredLines("Welcome", entry());
    UiText_DrawWrappedBlock("This short setup connects you to your Archipelago room and picks a few options. Change any of it later in OPTIONS.",
                            PageRow::Middle, 56, 420);
    drawChoice("Start setup", 134, s_wizard.row == Start);
    drawChoice("Skip setup", 148, s_wizard.row != Start);
    PageList_DrawFooter("*: SELECT");
    PageList_Move(s_wizard.row, Rows, tapped);
    if (!(tapped & PadBit::MenuConfirm)) return;
    if (s_wizard.row == Start)
        go(Step::Room);
    else
        finish();
}

// ---- pages of settings, with "Next" below them

struct Line {
    const char *section, *key;
    const char *hint1, *hint2;
};
constexpr Line RoomLines[] = {
    {"Connection", "uri", "The room's address,", "as its page shows it."},
    {"Connection", "slot", "Your player name in the room.", "UNDERLINES MARK CAPITALS"},
    {"Connection", "password", "Only if the room has one.", ""},
};
constexpr Line OptionLines[] = {
    {"Video & QoL", "fullscreen", "Play fullscreen or in a window.", ""},
    {"Video & QoL", "aspect_ratio", "4:3 is the original picture.", "16:9 fills a widescreen monitor."},
    {"Video & QoL", "render_scale", "ORIGINAL is the PS1 resolution.", "2X and up draw sharper 3D."},
    {"Video & QoL", "fps60", "Smoother motion, from the", "next race or hub."},
    {"Video & QoL", "skip_intro", "Start on the title screen", "without the intro videos."},
    {"Archipelago", "discord_status", "Show the track and checks", "on your Discord profile."},
};
struct SettingsPage {
    const char* title;
    std::span<const Line> lines;
    const char *next1, *next2;  // hint on "Next"
    Step before, after;
};
const SettingsPage RoomPage = {"Archipelago", RoomLines, "No room yet? Leave it empty.", "", Step::Welcome, Step::Options};
const SettingsPage OptionsPage = {"Options", OptionLines, "More options, Controls and filters", "are in OPTIONS.", Step::Room, Step::AllSet};

void runSettings(const SettingsPage& page, u32 tapped) {
    constexpr i32 Top = 60, Height = 14;
    const i32 next = i32(page.lines.size()), row = s_wizard.row;
    Menu_DrawCentredLines(page.title, entry());
    for (i32 i = 0; i < next; ++i)
        if (const ConfigEntry* const item = Config_Find(page.lines[std::size_t(i)].section, page.lines[std::size_t(i)].key))
            SettingRow_Draw(*item, Top + Height * i, i == row);
    drawChoice("Next", Top + Height * next, row == next);
    const Line* const line = row < next ? &page.lines[std::size_t(row)] : nullptr;
    Menu_DrawHintLines(line ? line->hint1 : page.next1, line ? line->hint2 : page.next2, entry());

    if (SettingRow_IsTyping()) return SettingRow_WatchTyping(tapped);
    if (tapped & PadBit::MenuBack) {
        ConfigIni_Save();
        return go(page.before, Sound::MenuBack);
    }
    if (line) {
        if (const ConfigEntry* const item = Config_Find(line->section, line->key)) SettingRow_Steer(*item, Top + Height * row, tapped);
    } else if (tapped & PadBit::MenuConfirm) {
        Window_SavePlacement();
        ConfigIni_Save();
        return go(page.after);
    }
    PageList_Move(s_wizard.row, next + 1, tapped);
}

void runAllSet(u32 tapped) {
    Menu_DrawCentredLines("All Set", entry());
    UiText_DrawWrappedBlock("You are ready to race. Everything you set here, and much more, is in OPTIONS.", PageRow::Middle, 60, 420);
    drawChoice("Start playing", 150, true);
    PageList_DrawFooter("*: SELECT   ^: BACK");
    if (tapped & PadBit::MenuConfirm) return finish();
    if (tapped & PadBit::MenuBack) go(Step::Options, Sound::MenuBack);
}

void frame(GameMenu*) {
    const u32 tapped = Globals().playerTapped[0];
    switch (s_wizard.step) {
    case Step::Welcome: runWelcome(tapped); break;
    case Step::Room: runSettings(RoomPage, tapped); break;
    case Step::Options: runSettings(OptionsPage, tapped); break;
    case Step::AllSet: runAllSet(tapped); break;
    }
    GameMenu_ClearInput();
    Menu_DrawScreenPanel(entry());
}
}  // namespace

bool SetupWizard_ShouldStart() {
    static bool wasAsked;
    if (wasAsked) return false;
    wasAsked = true;
    if (Dev_SetupRequested()) return true;
    if (Dev_Hidden()) return false;  // nobody is there to answer
    return !g_settings.setupDone && !g_settings.slot[0] && !File_IsRegular("ap-config.txt") && !RoomLink_State().isWaiting;
}

void SetupWizard_Open(void (*whenDone)()) {
    s_wizard = {Step::Welcome, 0, whenDone};
    MainMenu_OpenScreen(frame, "setup");
}
