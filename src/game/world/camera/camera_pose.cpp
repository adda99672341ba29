/*
 * Turns a finished pose, in 256ths of a world unit, into the view's whole units and angles and
 * into a pose for the precise camera. Before that, a change of the camera's mode is smoothed by an
 * offset that shrinks from frame to frame. `Camera_GlideFromLastMode` has to run before
 * `Camera_ShowPose`, because it needs the position that the view still holds from the last frame.
 */
#include "game/world/camera/camera_pose.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/view/camera_view.h"
#include "game/world/camera/camera_place.h"
#include "game/world/kart/kart_body.h"
#include <algorithm>
#include <cstdlib>

namespace {
// world units; if a change of the mode would move the camera this far along one axis, the camera jumps instead of gliding
constexpr i32 FarBlend = 4096;

Vec3d exact(const LVec3& v) { return Vec3d{double(v.x), double(v.y), double(v.z)} * (1. / 256); }
// The shift rounds down, also below zero: -1 becomes -1, not 0.
SVec3 whole(const LVec3& v) { return {i16(v.x >> 8), i16(v.y >> 8), i16(v.z >> 8)}; }
}  // namespace

void Camera_GlideFromLastMode(RaceCamera& camera, const Driver& driver, const CameraView& out, CameraPose& pose) {
    if (camera.mode != camera.previousMode && !(camera.flags & ids::CameraFlag::Reset)) {
        const LVec3 &kart = driver.position, &before = driver.previousPosition;
        // Moves the last camera position along with the kart and measures how far it is from the
        // new eye. With a last position of 100, a kart that moved 10 units and a new eye at 100,
        // the offset is 10.
        const auto way = [](i16 last, i32 from, i32 to, i32 eye) { return last + ((to - from - eye) >> 8); };
        const i32 x = way(out.position.x, before.x, kart.x, pose.eye.x), y = way(out.position.y, before.y, kart.y, pose.eye.y),
                  z = way(out.position.z, before.z, kart.z, pose.eye.z);
        const bool isNear = std::abs(x) < FarBlend && std::abs(y) < FarBlend && std::abs(z) < FarBlend;
        camera.blendOffset = {i16(x), i16(y), i16(z)};
        camera.blendFrames = i16(isNear ? Camera_BlendFrames() : 0);
    }
    if (camera.blendFrames <= 0) return;
    // Counts down first, so the first frame already shows slightly less than the full offset and
    // the last one none.
    const i32 left = --camera.blendFrames, all = Camera_BlendFrames();
    pose.eye.x += camera.blendOffset.x * 256 * left / all;
    pose.eye.y += camera.blendOffset.y * 256 * left / all;
    pose.eye.z += camera.blendOffset.z * 256 * left / all;
}

void Camera_ShowPose(const RaceCamera& camera, const Driver& driver, const CameraPose& pose, i16 roll, CameraView& out) {
    constexpr i32 Near = 1024 * 256;
    const LVec3 &eye = pose.eye, &aim = pose.target;
    const LVec3 way{eye.x - aim.x, eye.y - aim.y, eye.z - aim.z};
    // `Camera_AnglesAlong` gets a short way in 16ths of a world unit, a long one in whole units; 256ths would overflow there
    const int shift = std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)}) < Near ? 4 : 8;
    out.position = whole(eye);
    // Below `Near`, each part is under 1024 * 16 = 16384, so even a diagonal way stays under the
    // limit of 32768.
    out.angles = Camera_AnglesAlong({way.x >> shift, way.y >> shift, way.z >> shift});
    // Has to follow the line above, which sets the roll to 0.
    out.angles.z = roll;

    const SVec3 target = whole(pose.target);
    const Vec3d fraction = Kart_ShownFraction(driver);
    const PreciseCameraPose precise{
        exact(pose.eye), exact(pose.target), {target.x, target.y, target.z}, pose.onGround ? &pose.ground : nullptr, driver.kartInstance.get(), fraction};
    const i16 angles[3] = {out.angles.x, out.angles.y, out.angles.z}, position[3] = {out.position.x, out.position.y, out.position.z};
    if (!PreciseCamera_Update(camera.view, precise, angles, position)) PreciseCamera_Clear(camera.view);
}
