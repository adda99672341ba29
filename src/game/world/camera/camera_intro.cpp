/*
 * Moves a camera for a limited number of frames, either along the level's flight path or round the
 * kart. `CameraIntro_Begin` chooses between the two and sets introFrame and introFrames, and
 * `CameraIntro_Step` counts up until they meet. The step has to run after the chase camera has
 * written its view, because the flight glides towards the pose that it finds there.
 * `Camera_ChooseIntro` also picks a path or a turn, but starts no frame count, so its movement has
 * no end here.
 */
#include "game/world/camera/camera_intro.h"
#include "core/ids/game_mode.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/flight_path.h"
#include "game/world/camera/camera_follow.h"
#include "game/world/camera/camera_zones.h"
#include "psx/gte/precise_camera.h"
#include <cmath>

namespace {
using namespace ids;

constexpr i32 FlightFrames = 165, ApproachFrames = 30, ChaseFrames = 60;  // at 30 fps
constexpr i16 ChaseSpeed = -27;
constexpr i32 LeastPoints = 3;
constexpr double FarAway = 4096;  // world units; from further away, the camera jumps from the path to the kart instead of gliding

// Battles and games with more than two players have no flight. Otherwise the level needs a path
// that is marked for the intro and has at least three points. A true result also means that a
// level is loaded, which `Camera_ChooseIntro` relies on.
bool mayFly(const GameState& game) {
    if ((game.gameMode & GameMode::Battle) || game.playerCount > 2) return false;
    const FlightPath* const path = game.level ? Level_Part(game.level.get(), game.level->flight) : nullptr;
    return path && path->intro && Level_CountPathPoints() >= LeastPoints;
}

struct Pose {
    Vec3d position, angles;
};
Vec3d doubles(const SVec3& v) { return {double(v.x), double(v.y), double(v.z)}; }
i16 rounded(double v) { return i16(std::lround(v)); }

// The remainder picks the shorter way round the circle of 4096 steps. From 4000 to 100 it gives
// 196 instead of -3900, so a share of 0.5 yields 4098. The result isn't wrapped.
double mixAngles(double from, double to, double share) { return from + std::remainder(to - from, 4096) * share; }
Pose mix(const Pose& from, const Pose& to, double share) {
    const Vec3d &a = from.angles, &b = to.angles;
    return {from.position + (to.position - from.position) * share, {mixAngles(a.x, b.x, share), mixAngles(a.y, b.y, share), mixAngles(a.z, b.z, share)}};
}
double distanceOf(const Pose& a, const Pose& b) {
    const Vec3d way = a.position - b.position;
    return std::sqrt(Vec3d_Dot(way, way));
}

// Stores the pose twice: rounded in the view, and unrounded for the precise camera. The view has
// to be filled first, because `PreciseCamera_Set` gets pointers to the rounded values.
void show(const Pose& pose, const RaceCamera& camera, CameraView& out) {
    out.position = {rounded(pose.position.x), rounded(pose.position.y), rounded(pose.position.z)};
    out.angles = {rounded(pose.angles.x), rounded(pose.angles.y), rounded(pose.angles.z)};
    PreciseCamera_Set(camera.view, pose.angles, pose.position, &out.angles.x, &out.position.x);
}

// Moves the camera along the level's path. In the last second the camera glides to its position behind the kart, if that is near enough.
void fly(RaceCamera& camera, CameraView& out) {
    // Spreads all points evenly over the flight. With 100 points and 165 frames, frame 34 gives
    // about 20.6, which is passed on as point 20 and a share of 0.6.
    const double way = double(camera.introFrame) * Level_CountPathPoints() / camera.introFrames;
    PathPose point;
    if (!Level_GetPathPoint(i32(way), way - std::floor(way), point)) {
        // Without a point the flight ends at once, and the view keeps the pose behind the kart.
        camera.introFrame = camera.introFrames;
        return;
    }
    const double* const at = point.precisePosition;
    const double* const turn = point.preciseAngles;
    // The view still holds this frame's pose behind the kart. It has to be read before `show`
    // overwrites it.
    const Pose path{{at[0], at[1], at[2]}, {turn[0], turn[1], turn[2]}}, behindKart{doubles(out.position), doubles(out.angles)};
    const i32 approach = frames(ApproachFrames), left = camera.introFrames - camera.introFrame;
    // At 30 fps, the glide starts with 29 frames left, at step 1 of 30, and ends with 1 frame
    // left, at step 29. The distance is tested anew in each of these frames.
    const bool approaches = left < approach && distanceOf(path, behindKart) < FarAway;
    show(approaches ? mix(path, behindKart, Math_EaseHalfSine(approach - left, approach) / 4096.) : path, camera, out);
}
}  // namespace

void Camera_ChooseIntro(RaceCamera& camera, const Driver& driver) {
    if (!camera.out) return;
    Camera_ShowWholeView(*camera.out);
    if (mayFly(Game()) && Game().level->cameraZones)
        camera.flags |= CameraFlag::PathFlight;
    else
        Camera_SetupChase(camera, driver);
}

// Leaves the mode alone. `CameraIntro_Step` flies in any mode but Orbit, so the mode must not be
// Orbit when the flight begins.
void Camera_SetupPathFlight(RaceCamera& camera) {
    camera.introFrame = 0;
    camera.introFrames = i16(Game().playerCount < 2 ? frames(FlightFrames) : 1);  // half a screen is too small to show a flight
}

void Camera_SetupChase(RaceCamera& camera, const Driver& driver) {
    constexpr i16 Radius = 192, Heights[4] = {128, 96, 128, 128};  // Heights: of the camera above the kart, for one to four players
    const SVec3& eye = camera.out->position;
    // The view counts in whole world units, the kart's position in 256ths, hence the shifts.
    // `camera.out` must be set here.
    const i32 angle = Math_Atan2(eye.x - (driver.position.x >> 8), eye.z - (driver.position.z >> 8));
    camera.orbit = {{i16(angle), ChaseSpeed, Radius, Heights[(Game().playerCount - 1) & 3]}, false};
    camera.mode = CameraMode::Orbit;
}

void CameraIntro_Begin(RaceCamera& camera, const Driver& driver) {
    constexpr i32 Behind = 2048;
    if (mayFly(Game())) return Camera_SetupPathFlight(camera);
    Camera_SetupChase(camera, driver);
    // The turn covers -27 * 60 = -1620 steps, so it begins 1620 steps beyond the point behind the
    // kart.
    camera.orbit.motion.angle = i16(driver.headingYaw + Behind - ChaseSpeed * ChaseFrames);  // so that the camera's turn ends behind the kart
    camera.introFrame = 0;
    camera.introFrames = i16(frames(ChaseFrames));
}

bool CameraIntro_IsRunning(const RaceCamera& camera) { return camera.introFrame < camera.introFrames; }

void Camera_LeaveKartsBack(RaceCamera& camera, const Driver& driver) {
    // `Camera_ChooseIntro` sets either the PathFlight flag or the Orbit mode, so a repeated call
    // doesn't restart the movement.
    const bool isBehind = camera.mode == CameraMode::Chase && !(camera.flags & CameraFlag::PathFlight) && !CameraIntro_IsRunning(camera);
    if (isBehind) Camera_ChooseIntro(camera, driver);
}

void CameraIntro_Step(RaceCamera& camera, CameraView& out) {
    if (!CameraIntro_IsRunning(camera)) return;
    const bool circles = camera.mode == CameraMode::Orbit;
    if (!circles) fly(camera, out);
    // For a turn, this function only counts the frames and finally hands the camera back to the
    // Chase mode. An orbit that was set up without a frame count never gets this far.
    if (++camera.introFrame >= camera.introFrames && circles) camera.mode = CameraMode::Chase;
}
