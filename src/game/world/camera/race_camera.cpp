/*
 * Runs a race camera as a thread: `Camera_BirthThread` fills in the camera and `Camera_Update`
 * computes its view. An update first settles the mode, from the pad and the zones, then places the
 * camera, and lets script, intro and developer tools change that pose in turn. One-shot flags are
 * cleared at the very end, so that the steps before can still see them.
 */
#include "game/engine/view/race_camera.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/settings.h"
#include "game/asks/recording.h"
#include "game/engine/controller.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/scratchpad.h"
#include "game/engine/surface.h"
#include "game/world/camera/camera_follow.h"
#include "game/world/camera/camera_intro.h"
#include "game/world/camera/camera_script.h"
#include "game/world/camera/camera_zones.h"
#include "game/world/collision/coll.h"
#include "game/world/dev/dev_camera.h"
#include "psx/gte/precise_camera.h"
#include <cstdlib>

namespace {
using namespace ids;

// In these game modes the player can't switch the camera's distance.
constexpr u32 NoChoiceModes = GameMode::Cutscene | GameMode::MenuScene | GameMode::StartIntro | GameMode::AnyPause;

void switchDistance(RaceCamera& camera) {
    const Driver& driver = *camera.driver;
    const bool isCarried = driver.kartState == KartState::WarpPad || driver.kartState == KartState::Freeze;
    const bool isLed = camera.flags & CameraFlag::PathFlight;
    if ((Game().gameMode & NoChoiceModes) || (driver.kartFlags & KartFlag::ComputerDriven) || isCarried || isLed) return;
    if (!(Pad_Controllers().pads[camera.view & 3].pressed & PadBit::L2Copy)) return;
    camera.farChoice = camera.farChoiceSaved = !camera.farChoice;
    camera.mode = CameraMode::Chase;
    if (Game().playerCount == 1 && Recording_LeavesPads()) g_settings.cameraFar = camera.farChoice;
}

bool isChasing(const RaceCamera& camera) {
    const bool isBehind = camera.mode == CameraMode::Behind || camera.mode == CameraMode::BehindLoose;
    // A hit reaction suspends the Behind rules and uses the chase camera for that time.
    return camera.mode == CameraMode::Chase || (isBehind && (camera.driver->robotFlags & RobotFlag::HitReaction));
}

// `hitShake` 60 gives strength 5: over four steps the first value goes -5, 5, -5, 5 and the
// second, at half the pace, -2, -2, 2, 2.
void shake(Driver& driver) {
    constexpr i32 Part = 12;
    const u32 frame = u32(Game().frameCount / frames(1));
    const i32 strength = std::abs(driver.hitShake) / Part;
    driver.viewShake[0] = i8(frame & 1 ? strength : -strength);
    driver.viewShake[1] = i8(frame & 2 ? strength / 2 : -strength / 2);
}

void place(RaceCamera& camera, CameraView& out) {
    CollQuery& query = Scratch().collision.query;
    if (isChasing(camera)) return Camera_FollowDriver(camera, *camera.driver, out, query, Camera_ChaseEntry(camera));
    if (!CameraZone_Place(camera, out)) PreciseCamera_Clear(camera.view);
    // Looks for the ground below the new position, from which `Camera_Update` takes the surface.
    Coll_StartLineQuery(query, camera, out.position);
}
}  // namespace

void Camera_Update(Thread* thread) {
    RaceCamera& camera = *thread->instance.as<RaceCamera>();
    CameraView* const out = camera.out;
    if ((camera.flags & CameraFlag::Frozen) || !camera.driver || !out) return;
    switchDistance(camera);
    shake(*camera.driver);
    if ((camera.flags & CameraFlag::PathFlight) && !CameraIntro_IsRunning(camera)) CameraZone_Follow(camera);
    place(camera, *out);
    CameraScript_Apply(camera, *out);
    CameraIntro_Step(camera, *out);
    if (Dev_CameraOverride(camera.view, &out->position.x, &out->angles.x)) PreciseCamera_Clear(camera.view);
    Dev_ApplyNudge(camera.view, &out->position.x, &out->angles.x);
    camera.previousMode = camera.mode;
    // The old ground is kept until now because the line query tries it first. After a miss it must
    // go, or the view would keep a surface it has left.
    if (!camera.groundFound) camera.ground = nullptr;
    out->surface = camera.ground ? &Surface_For(camera.ground->terrain) : nullptr;
    // The cast also refuses a negative view.
    if ((camera.flags & CameraFlag::Publish) && u32(camera.view) < std::size(Game().cameraPosition)) Game().cameraPosition[camera.view] = out->position;
    camera.flags &= ~(CameraFlag::Publish | CameraFlag::Reset | CameraFlag::Zoom);
}

Thread* Camera_BirthThread(RaceCamera& camera, i32 view, Driver* driver, CameraView* out) {
    Thread* const thread = Thread_Birth(ThreadFlag::SmallStack | Bucket::Camera, callback<Camera_Update>, "camera", nullptr);
    if (!thread) return nullptr;
    thread->instance = Ptr<void>(&camera).as<Instance>();
    // Clears the whole camera, so the fields have to be set after it. Without a thread the camera
    // stays as it was.
    camera = {};
    camera.view = view;
    camera.driver = driver;
    camera.out = out;
    camera.flags = CameraFlag::Reset;
    if (Recording_LeavesPads()) Globals().cameraChoice = g_settings.cameraFar;
    if (Game().playerCount == 1) camera.farChoice = camera.farChoiceSaved = i16(Globals().cameraChoice);
    return thread;
}
