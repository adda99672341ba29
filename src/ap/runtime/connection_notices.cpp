// Notices about a lost connection, or a check that could not be saved.
#include "ap/contract/seed.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_rules.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "game/asks/menus.h"
#include "game/draw/hud/hud_layout.h"
#include "game/engine/game_globals.h"
#include "game/engine/whole_frame.h"

#include <utility>

using namespace ids;

namespace {
// Frames of 1/30 s without a connection, until the screen (`Noticed`) or the message feed (`Worrying`) says so.
constexpr i32 Worrying = 300, Noticed = 30;
i32 s_without;

void watch(GameState&) {
    if (ApSession_TakeUnwrittenCheck()) ApFeed_PushText("CHECK NOT SAVED: IS THE DISK FULL?");
    if (ApSession_IsSlotConnected()) {
        if (std::exchange(s_without, 0) >= Worrying) ApFeed_PushText("CONNECTED AGAIN");
    } else if (!ContentPlan_IsSeedLoaded() || ApSession_GetConnectionStatus() == ApStatus::None) {
        s_without = 0;  // the player is in no room, so no connection is lost
    } else if (isWholeFrame() && ++s_without == Worrying && ApSession_GetConnectionStatus() != ApStatus::Resting) {
        ApFeed_PushText("CONNECTION LOST");
    }
}

std::string state() {
    if (ApSession_IsOtherSeedThere()) return "ROOM HAS ANOTHER SEED: PAUSE";
    if (ApSession_IsLockedOut()) return "ROOM CAN'T BE PLAYED NOW: PAUSE";
    if (ApSession_GetConnectionStatus() == ApStatus::Failed) return "REFUSED: OPTIONS > CONNECTION";  // that page says why
    const int waiting = ApSession_CountWaitingChecks();
    return "NO CONNECTION" + (waiting ? ", " + std::to_string(waiting) + (waiting == 1 ? " CHECK WAITS" : " CHECKS WAIT") : "");
}

void draw(GameState& game) {
    constexpr u32 Elsewhere = GameMode::AnyPause | GameMode::MenuScene | GameMode::Cutscene | GameMode::RaceOver;
    constexpr i32 Middle = 256, HubLine = 36, RaceLine = 54;  // HubLine: the line of the Quenna bank, which isn't shown without a connection
    if (s_without < Noticed || Race_IsOutsideSeed(game) || (game.gameMode & Elsewhere)) return;
    if (Globals().loadStep >= LoadStep::Begin || Menu_FillsScreen()) return;  // while a level loads, the font's textures may be missing
    const bool isHub = game.gameMode & GameMode::Hub;
    if (!isHub && (game.startCountdown > 0 || game.race.lapPopupFrames[0] > 0)) return;  // the start lights and "FINAL LAP!" are at the notice's place
    Hud_DrawLabel(state().c_str(), Middle, isHub ? HubLine : RaceLine, TextColour::AlignCentre | TextColour::Orange);
}
}  // namespace

extern const ApFeature ApConnectionNotices{.frame = watch, .draw = draw};
