// Work that is done in each frame. New work gets a line in `Frame`.
#include "game/asks/every_frame.h"

#include "ap/link/room_link.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/ap_runtime.h"
#include "ap/runtime/frame_watchdog.h"
#include "core/ids/level.h"
#include "core/notice.h"
#include "game/engine/game_state.h"
#include "presence/rich_presence.h"
#include "solo/solo.h"
#include "tracks/runtime/install_pump.h"
#include "updater/frame_hook.h"

using namespace ids;

namespace {
void pollRoomLinks(GameState& game) {
    const char* const message = RoomLink_Poll(game.levelId == Level::MainMenu);
    if (!message) return;
    Notice_Print("[VEK] %s\n", message);
    ApFeed_PushText(message);  // both places are needed: an open tracker hides the notice, and without a seed the feed shows nothing
}

void tellFriends(GameState&) { ApPresence_Tick(); }

using Step = void(GameState& game);
constexpr Step* Frame[] = {
    [](GameState&) { Solo_Pump(); }, ApRuntime_Tick, pollRoomLinks, Updater_FrameHook, tellFriends,
};
}  // namespace

void EveryPass_Begin() {
    FrameWatchdog_BeginFrame();
    InstallPump_Frame();
}
void EveryPass_End() { FrameWatchdog_EndFrame(); }

void EveryFrame_Begin(GameState& game) {
    for (Step* const step : Frame) step(game);
}
