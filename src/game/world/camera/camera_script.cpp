/*
 * Mixes a script's pose into the view that was already computed behind the kart. `scriptBlend` and
 * three flags in `RaceCamera` hold the state: moving, returning and arrived. The setters only
 * change this state; `CameraScript_Apply` does a frame's step and overwrites `out` with the mixed
 * pose. It therefore needs a fresh kart pose in `out` each time, or the mix would feed on itself.
 */
#include "game/world/camera/camera_script.h"

#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "game/engine/view/camera_view.h"
#include "psx/gte/precise_camera.h"

using namespace ids;

namespace {
constexpr i32 One = 4096;  // value of `scriptBlend` while the camera is behind the kart; 0: the camera is at the script's pose
}

void CameraScript_MoveTo(RaceCamera& camera, const SVec3& position, const SVec3& angles, i32 frames) {
    // A new goal during a running script keeps the blend reached so far.
    if (!CameraScript_IsRunning(camera)) camera.scriptBlend = One;
    camera.scriptPosition = position;
    camera.scriptAngles = angles;
    camera.scriptFrames = i16(std::max(frames, 1));
    camera.flags = (camera.flags & ~(CameraFlag::ScriptReturn | CameraFlag::ScriptArrived)) | CameraFlag::ScriptMoving;
}

void CameraScript_Return(RaceCamera& camera) {
    if (CameraScript_IsRunning(camera)) camera.flags |= CameraFlag::ScriptReturn;
}

bool CameraScript_IsRunning(const RaceCamera& camera) { return camera.flags & CameraFlag::ScriptMoving; }
bool CameraScript_HasArrived(const RaceCamera& camera) { return camera.flags & CameraFlag::ScriptArrived; }
i32 CameraScript_Share(const RaceCamera& camera) { return CameraScript_IsRunning(camera) ? One - camera.scriptBlend : 0; }

void CameraScript_Apply(RaceCamera& camera, CameraView& out) {
    if (!CameraScript_IsRunning(camera)) return;
    const bool returns = camera.flags & CameraFlag::ScriptReturn;
    // The 1 makes up for the division's rounding, so that the blend ends in time: 30 frames give
    // 136 + 1 = 137, and 30 * 137 = 4110 covers 4096.
    const i32 step = One / std::max<i32>(camera.scriptFrames, 1) + 1;
    camera.scriptBlend = i16(Math_StepToward(returns ? One : 0, camera.scriptBlend, step));
    if (returns && camera.scriptBlend == One) {
        camera.flags &= ~(CameraFlag::ScriptMoving | CameraFlag::ScriptReturn | CameraFlag::ScriptArrived);
        return;
    }
    if (!returns && camera.scriptBlend == 0) camera.flags |= CameraFlag::ScriptArrived;
    const i32 eased = Math_EaseHalfSine(One - camera.scriptBlend, One);
    Pose_Lerp(out.position, out.angles, out.position, out.angles, camera.scriptPosition, camera.scriptAngles, eased);
    PreciseCamera_Clear(camera.view);
}

LVec3 CameraView_PointBefore(const CameraView& view, i32 right, i32 up, i32 away) {
    constexpr i32 HalfTurn = 2048;
    const auto [sine, cosine] = Math_SinCos(view.angles.y);  // `angles` point from the target to the camera
    const auto [rise, flat] = Math_SinCos(HalfTurn - view.angles.x);
    // For `angles.x` 2048 and `angles.y` 0, `back` is -`away`: the point lies `right` along x,
    // `up` along y and `away` towards smaller z.
    const i32 back = -(away * flat + up * rise) / One;
    return {view.position.x + (back * sine + right * cosine) / One, view.position.y + (up * flat - away * rise) / One,
            view.position.z + (back * cosine - right * sine) / One};
}
