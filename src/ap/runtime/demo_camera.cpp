// The camera of the game's demos, while the player goes on driving.
#include "ap/runtime/client_config.h"
#include "ap/runtime/features.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/log.h"
#include "game/asks/traps.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/camera/camera_intro.h"
#include "game/world/camera/camera_zones.h"
#include "game/world/race/race_end.h"
#include "psx/pad/controls.h"

#include <optional>
#include <utility>

using namespace ids;

namespace {
// The values index Texts below, so both lists must keep the same order.
enum class Reason { ToggledOff, MapReset, MapChange, Handover, WindowClosed, ConnectionReset };
constexpr const char* Texts[] = {"toggled off", "map reset", "map change", "scripted camera handover", "race window closed", "connection reset"};

// What the race camera was when the demo camera took over, with the level it belongs to, so that
// it can be put back.
struct Engagement {
    RaceCamera camera;
    SVec3 position, angles;
    i16 fieldOfView;
    i32 level;
};
// Holds a value exactly while the demo camera is on.
std::optional<Engagement> s_engaged;
u32 s_engagements;
// s_wantsRelease is a request that the next ApDemoCam_Update carries out.
bool s_isToggled, s_isKeyHeld, s_wantsRelease;

RaceCamera& camera() { return Game().cameras[0]; }
bool isWanted() { return s_isToggled || ApTrap_Runs(Trap::DemoCamera); }

// True while something else steers the view. This both prevents the demo camera from starting and
// ends one that is on.
bool isScripted(const Driver& driver) {
    constexpr u32 Script = CameraFlag::ScriptMoving | CameraFlag::ScriptReturn | CameraFlag::ScriptArrived;
    const bool isCarried = driver.kartState == KartState::WarpPad || driver.kartState == KartState::Freeze;
    return isCarried || (camera().flags & Script) || CameraIntro_IsRunning(camera()) || ApTrap_Bends(driver, Trap::FirstPerson);
}

bool isRaceRunning(const GameState& game) { return Race_IsRunning(game) && game.startCountdown <= 0; }
// engage reads through camera().out, so this test must have passed before it is called.
bool isRaceCamera(const Driver& driver) { return camera().driver.get() == &driver && camera().out && !(camera().flags & CameraFlag::Frozen); }

void engage(const GameState& game, const Driver& driver) {
    const CameraView& view = *camera().out;
    // The snapshot must be taken before Camera_ChooseIntro and the flag change the camera, or
    // disengage would put the demo's view back.
    s_engaged = Engagement{camera(), view.position, view.angles, view.fieldOfView, game.levelId};
    Camera_ChooseIntro(camera(), driver);
    camera().flags |= CameraFlag::PathFlight;
    ApLog_Print("[AP DEMOCAM] engaged on level %d (engagement %u); driver untouched\n", game.levelId, ++s_engagements);
}

// Needs s_engaged to hold a value, and empties it.
void disengage(Reason reason) {
    const Engagement saved = *std::exchange(s_engaged, std::nullopt);
    // The snapshot fits only the same map and the same view. After a map reset or change, or if
    // the camera now writes to another view, it is dropped and only the PathFlight flag is
    // cleared.
    const bool isSame = reason != Reason::MapReset && reason != Reason::MapChange && saved.camera.out == camera().out;
    if (isSame) {
        CameraView& view = *camera().out;
        camera() = saved.camera;
        view.position = saved.position;
        view.angles = saved.angles;
        view.fieldOfView = saved.fieldOfView;
        // The computer may have taken over the kart since the snapshot was made; the saved camera
        // for driving would then no longer fit.
        if (const Driver* const driver = camera().driver; driver && (driver->kartFlags & KartFlag::ComputerDriven))
            Camera_ChooseIntro(camera(), *driver);  // despite its name, this function also chooses the camera after the finish
    } else {
        camera().flags &= ~CameraFlag::PathFlight;
    }
    ApLog_Print("[AP DEMOCAM] disengaged (%s): %s\n", Texts[i32(reason)], isSame ? "camera state restored" : "snapshot abandoned, camera not written");
    // Clearing the toggle keeps the camera from coming back in the next frame because of the key.
    // A trap that still runs can turn it on again.
    s_isToggled = s_wantsRelease = false;
}

// The first reason that applies wins. Map changes and resets come first because they make the
// snapshot useless: if a release is wanted on a new level, the result is MapChange and nothing old
// is written back. A pause by itself doesn't end the demo camera, even if the key or trap no
// longer asks for it, but a wanted release does.
std::optional<Reason> reasonToEnd(const GameState& game, const Driver& driver) {
    if (game.levelId != s_engaged->level) return Reason::MapChange;
    if (!isRaceCamera(driver)) return Reason::MapReset;
    if (isScripted(driver)) return Reason::Handover;
    if (!isRaceRunning(game) && !(game.gameMode & GameMode::AnyPause)) return Reason::WindowClosed;
    if (s_wantsRelease) return Reason::ConnectionReset;
    return isWanted() || (game.gameMode & GameMode::AnyPause) ? std::nullopt : std::optional(Reason::ToggledOff);
}

void pollKey() {
    const ClientConfig& config = ClientConfig_Get();
    const bool isHeld = config.debugDemoCamera && config.devKeys && Controls_ShortcutPressed(Shortcut::DemoCamera);
    // Reacts only to the moment of pressing, so a key held for 30 frames toggles once.
    if (isHeld && !s_isKeyHeld) s_isToggled = !s_isToggled;
    s_isKeyHeld = isHeld;
}

void ApDemoCam_Update(GameState& game) {
    // Comes before the test for a driver, so the key's state stays current even when there is
    // none.
    pollKey();
    const Driver* const driver = game.drivers[0];
    if (!driver) return;
    if (s_engaged) {
        if (const auto reason = reasonToEnd(game, *driver)) return disengage(*reason);
        // Set again in each frame, so the flight goes on even if other code has cleared the flag.
        camera().flags |= CameraFlag::PathFlight;
    } else if (isWanted() && isRaceCamera(*driver) && isRaceRunning(game) && !isScripted(*driver)) {
        engage(game, *driver);
    }
}

// Doesn't touch the camera itself: the next update with a driver ends the demo camera through
// reasonToEnd, which picks the right way to do so.
void ApDemoCam_FreshConnect() {
    s_isToggled = false;
    if (!s_engaged) return;
    s_wantsRelease = true;
    if (ApSession_IsSlotConnected()) ApLog_WriteLine("[AP DEMOCAM] fresh connect: releasing the active engagement\n");
}

void onRaceStart(GameState& game) {
    // Either reason drops the snapshot, since the race's start has set up a camera of its own.
    if (s_engaged) disengage(game.levelId == s_engaged->level ? Reason::MapReset : Reason::MapChange);
}

void onStateRestored(GameState& game) {  // goes back to the race camera if the state was saved while the demo camera was on
    // The snapshot comes from another moment than the restored state, so it is dropped without
    // being written back.
    s_engaged.reset();
    RaceCamera& restored = game.cameras[0];
    // In the game's demo mode and after the finish, a path flight need not come from this feature
    // and is left alone.
    if (game.demoMode || (game.gameMode & GameMode::RaceOver) || !(restored.flags & CameraFlag::PathFlight)) return;
    restored.flags = (restored.flags & ~CameraFlag::PathFlight) | CameraFlag::Reset;
    restored.mode = CameraMode::Chase;
}
}  // namespace

extern const ApFeature ApDemoCamera{.frames = FrameKind::Adventure,
                                    .frame = ApDemoCam_Update,
                                    .raceStart = onRaceStart,
                                    .stateRestored = onStateRestored,
                                    .itemsForgotten = ApDemoCam_FreshConnect};
