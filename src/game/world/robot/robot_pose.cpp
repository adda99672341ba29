// Turns and tilts a computer kart, and sets its position and speed.
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/object_transform.h"
#include "game/engine/transform.h"
#include "game/world/robot/robot.h"
#include "game/world/robot/robot_step.h"

#include <algorithm>
#include <cstdlib>

using namespace ids;

namespace {
constexpr i32 LeanStep = 32;

// Angle_Signed takes the shorter way round, so a lane that crosses angle 0 doesn't spin the kart:
// a = 255 and b = 1 are 4080 and 16, the difference becomes 32, and part 2048 gives 4096, masked
// to 0.
i16 between(u8 a, u8 b, i32 part) { return i16((Nav_Angle(a) + (Angle_Signed(Nav_Angle(b) - Nav_Angle(a)) * part >> 12)) & 4095); }
i16 toward(i32 angle, i32 wanted) {  // slows down before the end, or the kart would jerk wherever the lane bends
    // The minimum of 1 closes small remainders: 3 missing units give 3 / 4 = 0 and would otherwise
    // never close. The clamp below prevents overshooting.
    const i32 missing = Angle_Signed(wanted - angle), step = std::max(perFrame(std::min(std::abs(missing) / 4, LeanStep)), 1);
    return i16(angle + std::clamp(missing, -step, step));
}

void lean(RobotStep& s) {
    Driver& d = s.d;
    // While the kart returns, `from` is Driver::returnFrame and not a frame of the lane, so its
    // yaw says nothing about a bend and the lean fades to 0.
    const i32 bend = d.robotFlags & RobotFlag::Returning ? 0 : 2 * Angle_Signed(Nav_Angle(s.to->yaw) - Nav_Angle(s.from->yaw));
    d.turnLean = toward(d.turnLean, bend);
    d.leanTarget = i16(d.driftSteer ? -Angle_Signed(d.steerOffset) / 8 : Angle_Signed(d.turnLean) >> 2);
    // Clamped before the cast, because i8 would turn a lean of 200 into -56.
    d.steerInput = i8(std::clamp<i32>(d.leanTarget, -127, 127));
    d.bodyLean = d.leanShown = toward(d.bodyLean, d.leanTarget);
}

void followLane(RobotStep& s) {
    Driver& d = s.d;
    // If either end is steep, the path angles and the lean keep their last values, and Robot_Turn
    // still builds the rotation from them.
    if (Nav_IsSteep(*s.from) || Nav_IsSteep(*s.to)) return;
    if (!(d.robotFlags & RobotFlag::Returning) && (d.kartFlags & KartFlag::OnGround)) {
        d.pathPitch = between(s.from->pitch, s.to->pitch, s.part);
        d.pathRoll = between(s.from->roll, s.to->roll, s.part);
    }
    d.pathYaw = between(s.from->yaw, s.to->yaw, s.part);
    lean(s);
}

void stagger(RobotStep& s) {
    Driver& d = s.d;
    const bool cloud = !d.effectTimerA && d.cloudThread;
    if (!d.clockTicks && !cloud) return;
    // clockTicks sets the phase if it runs; otherwise the frame counter does, for a cloud. A full
    // sine of 4096 gives a sway of 200 below. It doesn't add up over updates, since Robot_Turn
    // rebuilds the rotation first.
    const auto [sine, cosine] = Math_SinCos(12 * (d.clockTicks ? d.clockTicks : perFrame(4) * Game().frameCount));
    LVec3 sway{sine * 50 >> 10, 0, cosine * 50 >> 10};
    Gte_RotateVector(s.kart.matrix, sway);
    d.rotation = {i16(d.rotation.x + sway.x), i16(d.rotation.y + sway.y), i16(d.rotation.z + sway.z)};
    d.driftTime = 0;
}

SVec3 upOf(const SVec3& angles) {
    Matrix matrix;
    Matrix_FromAngles(matrix, angles);
    return {matrix.m[0][1], matrix.m[1][1], matrix.m[2][1]};
}

u32 facingOf(const Driver& d) {
    const SVec3& n = d.groundNormal;
    return u32(u8(n.z >> 6)) << 16 | u32(u8(n.y >> 6)) << 8 | u8(n.x >> 6) | u32(d.driverId + 1) << 24;
}

// Keeps fxCounter negative: odd while a timer runs (960 becomes -959), even otherwise. Without a
// timer it counts down while the kart rolls, and restarts at -2 when the i16 wraps to a positive
// value.
void countEffects(Driver& d) {
    constexpr i32 Rolling = 256;
    const i32 timer = d.clockTicks ? d.clockTicks : d.effectTimerA;
    if (!timer) {
        i32 counter = d.fxCounter;
        if (d.pathSpeed > Rolling) counter -= Game().frameTicks;
        counter = i16(counter) & ~1;
        d.fxCounter = i16(counter < 0 ? counter : -2);
        return;
    }
    const bool rolls = (d.kartFlags & KartFlag::OnGround) || d.speed <= Rolling;
    d.fxCounter = i16(-std::abs(rolls ? timer : d.fxCounter) | 1);
}
}  // namespace

void Robot_Turn(RobotStep& s) {
    Driver& d = s.d;
    followLane(s);
    d.rotation = {d.pathPitch, d.pathYaw, d.pathRoll};
    stagger(s);
    if (!(d.robotFlags & (RobotFlag::Returning | RobotFlag::Pushed)))
        d.groundNormal = upOf({i16(Nav_Angle(s.to->pitch)), i16(Nav_Angle(s.to->yaw)), i16(Nav_Angle(s.to->roll))});
    s.kart.facing = facingOf(d);
    d.upVector = upOf(d.rotation);
}

void Robot_Publish(RobotStep& s) {
    Driver& d = s.d;
    // Read before the lean and the steering offset go into rotation.y below. Robot_Turn has to run
    // before each call, or those offsets would be added twice.
    d.headingYaw = d.cameraYaw = i16(d.rotation.y & 4095);
    d.speed = d.forwardSpeed = i16(d.pathSpeed);
    d.previousVertDrop = d.vertDrop;
    d.moveYaw = i16(d.pathYaw & 4095);
    d.vertDrop = i16(Math_Cos(Nav_Angle(s.to->slope)) * d.vertSpeed >> 12);
    const auto [sine, cosine] = Math_SinCos(d.moveYaw);
    d.velocity = {d.pathSpeed * sine >> 12, d.vertSpeed, d.pathSpeed * cosine >> 12};
    d.rotation.z = i16(Angle_Signed(d.rotation.z));
    d.rotation.y = d.yawShown = i16((d.turnLean + d.steerOffset + d.rotation.y) & 4095);
    d.position = {d.pathPos.x + d.pushOffset.x, d.pathPos.y + d.pushOffset.y, d.pathPos.z + d.pushOffset.z};
    const bool onLane = (d.kartFlags & KartFlag::OnGround) && !(d.robotFlags & (RobotFlag::Returning | RobotFlag::Pushed));
    d.laneRest = {s.rest.x, onLane ? s.rest.y : i16(0), s.rest.z};
    d.zoneByte = d.quadZone;
    countEffects(d);
}
