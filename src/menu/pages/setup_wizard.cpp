/*
 * Leads a new player through the pages welcome, room, options and all set. Each page function
 * builds its page from `g_settings` and the connection status as they are at that moment, and a
 * row's `choose` opens the page that follows. The "Next" rows save before they go on, so the
 * settings made so far are kept if the game ends early. `finish` is the end of both "Start
 * playing" and "Skip setup".
 */
#include "menu/pages/setup_wizard.h"

#include "ap/link/room_link.h"
#include "ap/runtime/connection_text.h"
#include "ap/session/ap_session.h"
#include "core/dev_switches.h"
#include "core/files.h"
#include "core/settings.h"
#include "game/engine/text/game_text.h"
#include "menu/page.h"
#include "menu/pages/server_field.h"
#include "menu/pages/setting_row.h"
#include "menu/text/option_text.h"
#include "renderer/window_services.h"

#include <span>

namespace {
void save() {
    Window_SavePlacement();
    ConfigIni_Save();
}

// `setupDone` has to be set before `save`, or the file would not hold it and the setup could start
// again with the next launch.
void finish() {
    g_settings.setupDone = true;
    save();
    Pages_Leave();
}

// `section` and `key` find the entry of the config. `settings` joins the two hints with a line
// break.
struct Line {
    const char *section, *key;
    const char *hint1, *hint2;
};
// "uri" must stay first: `room` takes the front row as the server row and appends an example
// address to its hint, which is why that hint ends open.
constexpr Line RoomLines[] = {
    {"Connection", "uri", "The room's address, for example", ""},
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

PageRow nextRow(const char* hint, void (*go)()) {
    return {.label = "Next", .hint = hint, .choose = [go] {
                save();
                go();
            }};
}

Page settings(const char* title, std::span<const Line> lines) {
    Page page = {.title = title, .left = ConfigIni_Save};
    for (const Line& line : lines) {
        const ConfigEntry* const item = Config_Find(line.section, line.key);
        // An entry that the config doesn't know gets no row, so a table line with a wrong key
        // vanishes without a message.
        if (!item) continue;
        page.rows.push_back(SettingRow(*item));
        page.rows.back().hint = std::string(line.hint1) + '\n' + line.hint2;
    }
    return page;
}

bool isRoomNamed() { return g_settings.serverUri[0] && g_settings.slot[0]; }
void connect() { ApSession_Reconnect(g_settings.serverUri, g_settings.slot, g_settings.password); }

// Needs an address and a slot; a password is optional. With any status but Connecting or
// Connected, such as after a failed attempt, this starts a new one.
void connectUnlessTried() {
    const ApStatus status = ApSession_GetConnectionStatus();
    if (isRoomNamed() && status != ApStatus::Connecting && status != ApStatus::Connected) connect();
}

PageRow statusRow(const char* label) {
    const std::string status = ApUi_ConnectionStatusText();
    // The leading line break leaves the first line of the hint empty and puts the suffix on the
    // second.
    return {.label = label, .value = Text_FilterDrawable(status, 160), .hint = '\n' + RoomBuild_MismatchSuffix(status)};
}

// Empty: the status fits into its row.
std::string longStatus() {
    // A status of 24 characters still goes into the row; one of 25 is returned here and becomes
    // page text.
    constexpr std::size_t LongestInRow = 24;
    const std::string status = Text_FilterDrawable(ApUi_ConnectionStatusText(), 160);
    return status.size() > LongestInRow ? status : "";
}

Page allSet() {
    Page page = {.title = "All Set",
                 .text = "You are ready to race. Everything you set here, and much more, is in OPTIONS.",
                 .rows = {{.label = "Start playing", .choose = finish}},
                 .footer = "*: SELECT   ^: BACK"};
    if (ApSession_GetConnectionStatus() == ApStatus::None) return page;
    if (const std::string status = longStatus(); !status.empty())
        page.text += " Archipelago: " + status;
    else
        page.rows.push_back(statusRow("Archipelago"));
    return page;
}

Page options() {
    Page page = settings("Options", OptionLines);
    page.rows.push_back(nextRow("More options, Controls and filters\nare in OPTIONS.", [] { Page_Open(allSet); }));
    return page;
}

Page room() {
    Page page = settings("Archipelago", RoomLines);
    // This reference is valid until the next `push_back`, which may move the rows. Finish the
    // server row before adding others.
    PageRow& server = page.rows.front();
    server.field = ServerField(*server.field);
    server.hint += ServerField_Example();
    page.rows.push_back({.label = "Connect",
                         .hint = isRoomNamed() ? "Connect now to check the room." : Options_HintFor("connect_missing_settings"),
                         .choose = connect,
                         .grey = !isRoomNamed()});
    page.rows.push_back(nextRow("No room yet? Leave it empty.\nPLAY SOLO is on the title screen.", [] {
        // Connecting before the options page opens gives the attempt time to end before "All Set"
        // shows its status.
        connectUnlessTried();
        Page_Open(options);
    }));
    page.text = longStatus();
    if (page.text.empty()) page.rows.push_back(statusRow("Status"));
    return page;
}

Page welcome() {
    return {.title = "Welcome",
            .text = "This short setup connects you to your Archipelago room and picks a few options. Change any of it later in OPTIONS.",
            .rows = {{.label = "Start setup", .choose = [] { Page_Open(room); }}, {.label = "Skip setup", .choose = finish}},
            .footer = "*: SELECT",
            .canLeave = false};
}
}  // namespace

// Can return true on the first call only, because `wasAsked` is set whatever the answer is. A
// developer's request comes first and wins even over a hidden window. Otherwise a finished setup,
// a known slot, an "ap-config.txt" or a waiting room link each keep the setup away.
bool SetupWizard_ShouldStart() {
    static bool wasAsked;
    if (wasAsked) return false;
    wasAsked = true;
    if (Dev_SetupRequested()) return true;
    if (Dev_Hidden()) return false;  // nobody can answer questions in a hidden window
    return !g_settings.setupDone && !g_settings.slot[0] && !File_IsRegular("ap-config.txt") && !RoomLink_State().isWaiting;
}

void SetupWizard_Open(void (*whenDone)()) { Pages_Begin("setup", welcome, whenDone); }
