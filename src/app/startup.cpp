/*
 * Takes the program from its command line to an open window. Arguments fill a `StartOptions`, the
 * game folder is found and entered, and then this copy either becomes the game, hands its launch
 * request to another copy or lets Steam start the game. Steps that return an optional exit status
 * end this copy if there is one; an empty result means that the start goes on. The game folder
 * must be entered before the steps that use relative paths or `Assets_GetGameDir`.
 */
#include "app/startup.h"

#include "ap/link/link_scheme.h"
#include "ap/link/room_link.h"
#include "ap/link/steam.h"
#include "ap/runtime/client_config.h"
#include "ap/session/ap_session.h"
#include "ap/session/ws_libraries.h"
#include "app/shutdown.h"
#include "app/support_bundle.h"
#include "core/dev_switch_table.h"
#include "core/fatal.h"
#include "core/log.h"
#include "core/notice.h"
#include "core/version.h"
#include "platform/plat.h"
#include "psx/disc/assets.h"
#include "psx/memcard/card_files.h"
#include "psx/pad/controls.h"
#include "psx/pad/input_devices.h"
#include "renderer/renderer.h"
#include "renderer/window_services.h"
#include "solo/save_room.h"
#include "states/replay.h"

#include "core/dev_switches.h"
#include "platform/terminal.h"
#include <SDL3/SDL.h>
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>

// A console window that belongs to the program closes with it and would take the error message
// along. Status 0 returns at once.
int Exit_WaitIfOwnConsole(int status) {
    if (!status || !Plat_OwnsConsole()) return status;
    std::fputs("\n[VEK Native] Press Enter to close this window...", stderr);
    std::fflush(stderr);
    // The end of the input also stops the loop; without that check, a closed input would keep it
    // running forever.
    for (int c = 0; c != EOF && c != '\n';) c = std::getchar();
    return status;
}

bool Start_PrintVersion(int argc, const char* const* argv) {
    const auto asks = [](const char* argument) { return !std::strcmp(argument, "--version") || !std::strcmp(argument, "-v"); };
    // Skips the program's name. With an `argc` of 0 the range is empty instead of starting behind
    // its end.
    if (std::none_of(argv + std::min(argc, 1), argv + argc, asks)) return false;
    std::printf("VEK Native %s (%s)\n", NativeVersion, BuildId);
    return true;
}

// A rejected link is only logged and leaves `hasRequest` as it was, so the game still starts.
static void readRequest(const char* link, StartOptions& options) {
    const LaunchStatus status = LaunchRequest_Parse(link, options.request);
    if (status == LaunchStatus::Accepted) {
        options.hasRequest = true;
        NativeLog_Print("[VEK-AP] launch request accepted\n");
    } else
        NativeLog_Print("[VEK-AP] launch request rejected: %s\n", LaunchRequest_StatusText(status));
}

static void readRequests(int argc, const char* const* argv, StartOptions& options) {
    for (int i = 1; i < argc; ++i) {
        const LaunchArg kind = LaunchArg_Classify(argv[i]);
        if (kind == LaunchArg::Other) continue;
        // This kind of argument has its link in the next one, so `i` moves on: found at 1, the
        // link is read at 2. If `argc` is 2, nothing follows and the request is rejected. For the
        // other kinds, the argument itself is the link.
        if (kind == LaunchArg::Connect && ++i == argc) {
            NativeLog_Print("[VEK-AP] launch request rejected: missing request\n");
            return;
        }
        readRequest(argv[i], options);
    }
}

// Only wrong disc options make this fail; a bad launch link doesn't.
bool Start_ReadArguments(int argc, const char* const* argv, StartOptions& options) {
    if (CommandLine_ParseDiscOptions(argc, argv, options.disc) != DiscArguments::Ok) return false;
    readRequests(argc, argv, options);
    // Must follow `readRequests`, which sets `hasRequest`.
    options.disc.isForLink = options.hasRequest;
    return true;
}

// Shows a message box to players who have started the game from the desktop, since they see no output.
static void tellWithoutConsole(const std::string& text) {
    if (!Dev_Hidden() && !Plat_HasTerminal()) SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Velocity Edge Karts", text.c_str(), nullptr);
}

#ifdef __clang__
static constexpr const char* Compiler = __VERSION__;  // Clang's version text contains the compiler's name, GCC's doesn't
#else
static constexpr const char* Compiler = "GCC " __VERSION__;
#endif

static void printBanner() {
    NativeLog_Print("[VEK Native] Version: %s (%s)\n", NativeVersion, BuildId);
    NativeLog_Print("[VEK Native] Build: %s\n", Build_Mark().c_str());
    NativeLog_Print("[VEK-AP] Release: %s\n", ReleaseVersion);
    NativeLog_Print("[VEK-AP] Vendor: %s\n", Libraries_Versions().c_str());
    NativeLog_Print("[VEK Native] Built with: %s\n", Compiler);
    NativeLog_Print("[VEK Native] Base: %s\n", Assets_GetGameDir().c_str());
    NativeLog_Print("[VEK Native] Assets: %s\n", Assets_GetDir().c_str());
}

// The log gets the exact reason, the message box advice for the player. The result is false so
// that callers can return it directly.
static bool failToEnter(const std::string& why) {
    NativeLog_PrintError("[VEK Native] %s\n", why.c_str());
    tellWithoutConsole("The game can't be started in its folder. Please move it to one with a short path without unusual characters.");
    return false;
}

bool Start_EnterGameFolder() {
    NativeLog_Print("[VEK Native] Starting...\n");
    const char* base = SDL_GetBasePath();
    NativeLog_Print("[VEK Native] SDL base path: %s\n", base ? base : "(null)");
    // The banner is printed after this line because it names the folders that are located here.
    if (!base || !Assets_LocateGameFolder(base)) return failToEnter("Failed to initialize asset paths.");
    printBanner();
    if (Plat_ChDir(Assets_GetGameDir())) return true;
    return failToEnter("Failed to enter base directory: " + Assets_GetGameDir());
}

namespace {
struct Steam {
    // Steam's numbers for this game; 0: none. `gameId` is given if Steam has started the program this time, `route` was stored when Steam started it earlier.
    u64 gameId, route;
};
}  // namespace

// Takes the error as a number, since the logging below may change `errno`. Only a folder without
// write access is reported as an error; for other causes the first line is all.
static void tellStateUnavailable(int error) {
    NativeLog_Print("[VEK-AP] room links: state directory unavailable\n");
    if (error == EROFS || error == EACCES || error == EPERM)
        NativeLog_PrintError("[VEK Native] The game folder can't be written to (%s): settings, progress and logs will not be kept: %s\n", std::strerror(error),
                             Assets_GetGameDir().c_str());
}

// Gathers the facts on which `RoomLink_DecideStart` bases its choice, and fills `steam` for the
// caller. If the state folder or its lock fails, the inputs are returned early and the route stays
// 0.
static StartInputs openState(const StartOptions& options, Steam& steam) {
    const char* id = std::getenv("SteamGameId");
    steam = {id ? Steam_ParseGameId(id) : 0, 0};
    StartInputs inputs = {options.hasRequest, false, false, true, false, steam.gameId != 0};
    const std::string folder = Path_Join(Assets_GetGameDir(), "vek-ap-link");
    // Cleared so that an error left over from earlier calls isn't taken for the cause of a failure
    // here.
    errno = 0;
    const PlatLock lock = RoomLink_InitStateDir(folder) ? RoomLink_AcquirePrimaryLock() : PlatLock::Error;
    if (lock == PlatLock::Error) {
        tellStateUnavailable(errno);
        return inputs;
    }
    steam.route = SteamRoute_Read(folder);
    inputs.stateReady = true;
    // A lock held by another copy is no error: the state is ready, but this copy isn't the primary
    // one.
    inputs.isPrimary = lock == PlatLock::Held;
    inputs.hasSteamRoute = steam.route != 0 && Steam_IsInstalled();  // the folder may have been copied to a computer without Steam
    return inputs;
}

// For a copy that runs the game as the primary one and keeps the request for itself.
static void startWithRequest(const LaunchRequest& request) {
    RoomLink_InitRuntime(true);
    RoomLink_StoreOwnRequest(request);
}

// Returns this copy's exit status, or nothing if this copy must run the game itself.
static std::optional<int> startThroughSteam(const LaunchRequest& request, u64 route) {
    // The request is forwarded before Steam is asked, so that it is already waiting when the new
    // copy starts. If that fails, this copy runs the game itself.
    if (!RoomLink_ForwardRequest(request)) {
        startWithRequest(request);
        return {};
    }
    // Released before Steam starts the other copy, which could not become the primary one
    // otherwise.
    RoomLink_ReleasePrimaryLock();
    if (Desktop_OpenUrl(SteamRoute_FormatUrl(route).c_str())) {
        NativeLog_Print("[VEK-AP] room link: starting the game through Steam\n");
        return 0;
    }
    NativeLog_Print("[VEK-AP] room link: Steam could not be started; starting directly\n");
    if (RoomLink_AcquirePrimaryLock() != PlatLock::Held) return 0;  // usually because another copy runs the game meanwhile and takes the request
    // Unlike in `startWithRequest`, the request isn't stored here, since it was forwarded above.
    RoomLink_InitRuntime(true);
    return {};
}

// Carries out the decision. An empty result means that this copy runs the game, a number is its
// exit status.
static std::optional<int> decide(const StartInputs& inputs, const StartOptions& options, u64 route) {
    switch (RoomLink_DecideStart(inputs)) {
    case StartDecision::Start:
        RoomLink_InitRuntime(inputs.isPrimary);
        if (options.hasRequest) RoomLink_StoreOwnRequest(options.request);
        return {};
    case StartDecision::StartWithRequest: startWithRequest(options.request); return {};
    // A failed hand-over gives status 1, which also keeps the program's own console open so that
    // the player can read why.
    case StartDecision::HandOver: return Exit_WaitIfOwnConsole(RoomLink_ForwardRequest(options.request) ? 0 : 1);
    case StartDecision::AlreadyRunning: NativeLog_Print("[VEK-AP] VEK-AP is already running from this folder; exiting\n"); return 0;
    case StartDecision::ThroughSteam: return startThroughSteam(options.request, route);
    }
    return {};
}

// Writes only when there is news: with `gameId` 7 and a stored 5, the 7 is written. With `gameId`
// 0, so a start without Steam, the 5 stays for later starts.
static void recordSteamRoute(const Steam& steam) {
    if (!steam.gameId || steam.gameId == steam.route) return;
    const bool isWritten = SteamRoute_Write(RoomLink_Dir().path, steam.gameId);
    NativeLog_Print("[VEK-AP] room links: Steam route %s\n", isWritten ? "recorded" : "could not be recorded");
}

// Warns about links to folders that the program doesn't follow: players who keep their saves behind such a link would find none.
static void tellOfRefusedLinks() {
    for (const char* const folder : {".", "memcards", "assets"}) {
        std::vector<PlatEntry> entries;
        Plat_ListDir(folder, entries);
        for (const PlatEntry& entry : entries) {
            // The parentheses are needed: `folder + '/'` alone would move the pointer instead of
            // joining text.
            const std::string path = folder + ('/' + entry.name);
            // With an error code, a broken link gives false instead of an exception.
            std::error_code ignored;
            const bool isLinkedFolder = entry.kind == PlatKind::Link && std::filesystem::is_directory(path, ignored);
            // The added `/.` makes the check look at the folder behind the link and not at the
            // link itself.
            if (isLinkedFolder && Plat_Stat(path + "/.").kind == PlatKind::Unknown)
                Notice_Print("[VEK] %s leads into a hidden folder, or to one with the game in it, and is not used. If the link is yours, it may lead to a "
                             "folder named %s\n",
                             path.c_str(), entry.name.c_str());
        }
    }
}

// Settles first which copy runs the game, then locks the memory cards, so a copy that only hands
// over its request never touches that lock.
std::optional<int> Start_BecomeTheGame(const StartOptions& options) {
    Steam steam;
    const StartInputs inputs = openState(options, steam);
    if (const std::optional<int> status = decide(inputs, options, steam.route)) return status;
    // Copies in different folders don't share the folder's lock but may share the cards, so they
    // are told apart here.
    if (!MemCard_AcquireLock()) {
        NativeLog_Print("[VEK-AP] VEK-AP is already running with the same memory cards; exiting\n");
        tellWithoutConsole("Another running copy of the game uses the same memory cards. Please close it first.");
        return 0;
    }
    SupportBundle_Keep();  // done even without the lock: a stranger may have blocked the lock, so that a harmful support-bundle.sh stays in this folder
    // A copy without the lock may still run the game, but leaves the warnings, the Steam route and
    // the link registration to the primary one.
    if (!RoomLink_HoldsPrimaryLock()) return {};
    tellOfRefusedLinks();
    recordSteamRoute(steam);
    LinkScheme_RegisterAtLaunch();
    return {};
}

// Goes on only after `Continue`. A passed validation ends with 0, since checking the image was all
// that was wanted; everything else ends with 1.
std::optional<int> Start_ChooseDisc(const DiscOptions& options) {
    DiscChoice choice;
    switch (DiscSetup_ChooseImage(options, DiscDialogs_Usual(), choice)) {
    case DiscSetup::Continue: return {};
    case DiscSetup::ValidationPassed: return 0;
    case DiscSetup::NoGameData:
        // Looks for a damaged file first, so that a player who has the files isn't asked for a
        // disc image instead.
        if (const std::string damaged = Assets_FindDamaged(); !damaged.empty())
            tellWithoutConsole("This file of the game is damaged. Please replace it or move it away:\n\n" + damaged);
        else
            tellWithoutConsole("The game needs the image of your own disc: a raw .bin file of the North American release. Put it into this folder:\n\n" +
                               Assets_GetDir());
        return Exit_WaitIfOwnConsole(1);
    default: return Exit_WaitIfOwnConsole(1);
    }
}

void Start_OpenSavedRooms() {
    const ClientConfig& config = ClientConfig_Get();
    // While a run is recorded on copies of the cards, the rooms still come from the player's own cards.
    const std::string cards = Replay_IsPlaying() ? MemCard_Folder() : MemCard_OwnFolder();
    const std::string folder = Path_Join(cards, "slot0");
    // The pending store and the saved rooms use the same folder. If the rooms can't be read, that
    // is only logged and the start goes on.
    PendingStore_SetRoot(folder);
    if (!SaveRoom_Open(folder, config.address, config.slot, config.password)) ApLog_WriteLine("[AP] Cannot read Adventure save room settings.\n");
}

// `App_End` exits on both of its paths, so callers need no return after this.
[[noreturn]] static void endStart(const char* message) {
    NativeLog_PrintError("%s", message);
    App_End(1);
}

// Opens the log first, so that the messages of the later steps are kept.
void Platform_Initialise(const char* title, int width, int height) {
    NativeLog_Open(title);
    DevSwitch_ReportAll();
    NativeLog_Print("[VEK Native] Initialising platform\n");
    if (!SDL_Init(SDL_INIT_VIDEO)) {
        NativeLog_PrintError("[VEK Native] The game needs a screen and finds none: %s\n", SDL_GetError());
        // Called by hand because `initialised` is still false, so `App_End` skips the shutdown
        // that would do it.
        Input_Shutdown();
        endStart("[VEK Native] Failed to initialise SDL\n");
    }
    // Set before the window is opened, so that a failure there goes through the full shutdown. The
    // handler below covers calls of std::exit from elsewhere; after `App_End` it finds the flag
    // cleared.
    g_renderer.initialised = true;
    std::atexit(App_ShutdownIfStarted);
    if (!NativeRenderer_InitialiseRender(title, width, height, g_rendererOptions.fullscreen)) {
        tellWithoutConsole("The game can't open its window: it needs OpenGL 3. Please update the drivers of your graphics card.");
        endStart("[VEK Native] Failed to initialise window\n");
    }
    // Follows the opening of the window, which brings the OpenGL context that resources need.
    Renderer_CreateResources();
    Window_UpdatePointer();
    Input_Init();
    Controls_SetShortcutVisibility(ClientConfig_Get().devKeys, ClientConfig_Get().debugDemoCamera);
}
