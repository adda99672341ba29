#include "menu/pages/setup_wizard.h"

#include "ap/link/room_link.h"
#include "core/dev_switches.h"
#include "core/files.h"
#include "core/settings.h"
#include "menu/page.h"
#include "menu/pages/setting_row.h"
#include "renderer/window_services.h"

#include <span>

namespace {
void save() {
    Window_SavePlacement();
    ConfigIni_Save();
}

void finish() {
    g_settings.setupDone = true;
    save();
    Pages_Leave();
}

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

// "Next" stands below the settings.
Page settings(const char* title, std::span<const Line> lines, const char* hintOnNext, PageMaker next) {
    Page page = {.title = title, .left = ConfigIni_Save};
    for (const Line& line : lines) {
        const ConfigEntry* const item = Config_Find(line.section, line.key);
        if (!item) continue;
        page.rows.push_back(SettingRow(*item));
        page.rows.back().hint = std::string(line.hint1) + '\n' + line.hint2;
    }
    page.rows.push_back({.label = "Next", .hint = hintOnNext, .choose = [next = std::move(next)] {
                             save();
                             Page_Open(next);
                         }});
    return page;
}

Page allSet() {
    return {.title = "All Set",
            .text = "You are ready to race. Everything you set here, and much more, is in OPTIONS.",
            .rows = {{.label = "Start playing", .choose = finish}},
            .footer = "*: SELECT   ^: BACK"};
}

Page options() { return settings("Options", OptionLines, "More options, Controls and filters\nare in OPTIONS.", allSet); }
Page room() { return settings("Archipelago", RoomLines, "No room yet? Leave it empty.", options); }

Page welcome() {
    return {.title = "Welcome",
            .text = "This short setup connects you to your Archipelago room and picks a few options. Change any of it later in OPTIONS.",
            .rows = {{.label = "Start setup", .choose = [] { Page_Open(room); }}, {.label = "Skip setup", .choose = finish}},
            .footer = "*: SELECT",
            .canLeave = false};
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

void SetupWizard_Open(void (*whenDone)()) { Pages_Begin("setup", welcome, whenDone); }
