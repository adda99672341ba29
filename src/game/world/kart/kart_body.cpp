/*
 * Turns a kart's motion into the look of its model. Kart_UpdateBodyPose gathers jumps and
 * landings, eases squash, tilt, ground angle and height in fields of Driver, and then writes
 * matrix and scale to the kart's instance. The squash and the warp advance on whole frames, while
 * the other movements are scaled to the frame rate. On a warp pad Kart_WarpOutStep takes over: it
 * moves the kart itself and hides the model at the end.
 */
#include "game/world/kart/kart_body.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/transform.h"
#include "game/engine/whole_frame.h"
#include "game/world/hazards/level_effects.h"
#include "game/world/kart/kart_motion.h"
#include "game/world/kart/kart_particles.h"
#include "game/world/kart/kart_steering.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/light_band.h"
#include "psx/gte/precise_camera.h"
#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {
using namespace ids;

constexpr i32 One = 4096;

// Bits of Driver::bodyEvents
constexpr u8 Jumped = 1, Landed = 2;

// `change` is negative when a fall is suddenly stopped or the kart is thrown up. Example: a
// smoothed speed of -4096 and a new speed of 0 give -2304, so the change is (-4096 + 2304) * 4 =
// -7168. That is below Fall, and a landing squashes deeply. Jumps are tested first, since their
// upward push would otherwise look like a hard contact.
i32 wantedSquash(const Driver& d, i32 change) {
    constexpr i32 Fall = -2396, Rise = 2400, Light = -800, Deep = -1600, Stretch = 800;
    if (d.bodyEvents & Jumped) return Light;
    if (change < Fall) return (d.bodyEvents & Landed) || (d.kartFlags & KartFlag::Airborne) ? Deep : Light;
    return change >= Rise ? Stretch : 0;
}

void stepSquash(Driver& d) {  // call every 1/30 s
    constexpr i32 Recovery = 300;
    // Both parts of the mean stay within 0x7000, so the result fits into 16 bits.
    const i32 height = d.squashSmooth, smooth = (9 * height + 7 * Math_Clamp(d.velocity.y, -0x7000, 0x7000)) / 16;
    const i32 wanted = wantedSquash(d, (height - smooth) * 4);
    // A squash at least as strong as the present one replaces it at once; a weaker one is ignored
    // while the old one fades. -1600 is back at 0 after six steps.
    d.squash = i16(std::abs(wanted) >= std::abs(d.squash) ? wanted : Math_StepToward(0, d.squash, Recovery));
    d.squashSmooth = i16(smooth);
    d.bodyEvents = 0;
}

// Width makes up for height at a quarter of the strength: a height of -1600 asks for +400 in x and
// z. While effectTimerA runs, fixed flat values replace the squash.
void shapeBody(Driver& d) {
    constexpr i32 Step = 160, FlatY = -2400, WideXZ = 1200;
    const bool flat = d.effectTimerA > 0;
    d.bodyScale.y = i16(Math_StepToward(flat ? FlatY : d.squash, d.bodyScale.y, perFrame(Step)));
    d.bodyScale.x = d.bodyScale.z = i16(Math_StepToward(flat ? WideXZ : -d.bodyScale.y / 4, d.bodyScale.x, perFrame(Step)));
}

namespace Tilt {
enum : i16 { Level, Rising, High, Falling };
constexpr i32 RiseFrames = 8, FallFrames = 6, LeastAir = 96;
constexpr i32 Highest = 192;  // angle
}  // namespace Tilt

// airTime has to pass LeastAir, so short hops don't tilt the kart. A call makes one change of
// state at most.
void stepTilt(Driver& d) {
    const bool flies = (d.kartFlags & KartFlag::Airborne) && d.airTime > Tilt::LeastAir;
    const i32 rise = frames(Tilt::RiseFrames), fall = frames(Tilt::FallFrames);
    i16 &state = d.tiltState, &frame = d.tiltFrame;
    // Carries a half-finished movement over to the opposite one, so that the angle hardly jumps.
    // With 8 frames up and 6 down, frame 3 of the rise (angle 96) becomes 5 * (256 - 109) / 256 =
    // frame 2 of the fall (angle 115).
    const auto mirrored = [&](i32 from, i32 to) { return i16((to - 1) * (256 - frame * 256 / (from - 1)) / 256); };
    if (flies) {
        if (state == Tilt::Level)
            state = Tilt::Rising, frame = 0;
        else if (state == Tilt::Falling)
            frame = mirrored(fall, rise), state = Tilt::Rising;
        else if (state == Tilt::Rising && ++frame >= rise)
            state = Tilt::High, frame = i16(rise - 1);
        return;
    }
    if (state == Tilt::High)
        state = Tilt::Falling, frame = 0;
    else if (state == Tilt::Rising)
        frame = mirrored(rise, fall), state = Tilt::Falling;
    else if (state == Tilt::Falling && ++frame >= fall)
        state = Tilt::Level, frame = 0;
}

// The rise counts from frame + 1 and ends at the full angle; the fall begins there and ends at 0.
// High keeps the last frame of the rise, so it joins both without a step.
i32 tiltAngle(const Driver& d) {
    const i32 lastFall = frames(Tilt::FallFrames) - 1;
    if (d.tiltState == Tilt::Falling) return Tilt::Highest * (lastFall - d.tiltFrame) / lastFall;
    return d.tiltState == Tilt::Level ? 0 : Tilt::Highest * (d.tiltFrame + 1) / frames(Tilt::RiseFrames);
}

// On crests and banked road contacts tilt a kart to and fro, by up to 7 degrees within 1/30 s.
void followTilt(Driver& d) {
    constexpr i32 Kept = 192;  // in 256ths, after 1/30 s
    SVec3& up = d.upShown;
    const auto follow = [](i16& part, i16 wanted) { part = i16(Math_BlendForFrameRate(part, wanted, Kept, 256 - Kept)); };
    follow(up.x, d.upVector.x), follow(up.y, d.upVector.y), follow(up.z, d.upVector.z);
    // Opposite vectors can cancel out on the way. A vector without length has no direction, so the
    // wanted one is taken at once.
    if (!Vec_Normalize(up)) up = d.upVector;
}

// Works on the magnitude, so that both signs fade at the same pace: 256 becomes 224 after 1/30 s,
// and -256 becomes -224.
i16 easeOut(i32 hidden) {
    constexpr i32 Kept = 224;  // in 256ths, how much is left after 1/30 s
    const i32 left = Math_BlendForFrameRate(std::abs(hidden), 0, Kept, 256 - Kept);
    return i16(hidden < 0 ? -left : left);
}

// The ground pushes a kart out and gravity presses the kart back, by up to three world units from frame to frame. `ride` hides each way up or down that isn't
// the slope's.
void evenOutRide(Driver& d) {
    constexpr i32 Most = 3 * 256;
    const LVec3 way{d.position.x - d.previousPosition.x, d.position.y - d.previousPosition.y, d.position.z - d.previousPosition.z};
    // Height gained by moving along a plane with normal n: the way is at right angles to n, so y =
    // -(n.x * x + n.z * z) / n.y. The lower limit of the divisor prevents huge heights on steep
    // surfaces and a division by zero on upright ones.
    const auto climbOn = [&way](const SVec3& n) { return -i32((i64(n.x) * way.x + i64(n.z) * way.z) / std::max<i32>(n.y, One / 2)); };
    i32 ride = d.ride;
    if ((d.kartFlags & KartFlag::OnGround) && !(d.kartFlags & KartFlag::ComputerDriven)) {
        // The braced list makes minmax return copies. With two plain arguments it would return
        // references to values that are gone after this line.
        const auto [least, most] = std::minmax({climbOn(d.previousNormal), climbOn(d.groundNormal)});
        // Height changes that the last and the present slope explain stay visible; the rest is
        // taken back. On level ground both slopes give 0, so a bump of 200 upward adds -200 to
        // `ride`, and easeOut leaves -175 of it after 1/30 s.
        ride += Math_Clamp(way.y, least, most) - way.y;
    }
    d.ride = easeOut(Math_Clamp(ride, -Most, Most));
}

void placeInstance(const Driver& d, Instance& kart) {
    Matrix body;
    Matrix_FromUpAndYaw(body, d.upShown, d.yawShown - d.wallTurn);
    const i32 tilt = tiltAngle(d), lean = Math_Clamp(d.leanShown, -64, 64);
    if (tilt || lean) {
        Matrix turn;
        Matrix_FromAngles(turn, {i16(-tilt), 0, i16(lean)});
        Matrix_Compose(body, body, turn);
    }
    // This assignment replaces the whole matrix, so the position has to be set after it.
    kart.matrix = body;
    const LVec3 place = Kart_ShownPlace(d);
    kart.matrix.t = {place.x >> 8, place.y >> 8, place.z >> 8};
    PreciseObject_SetFraction(&kart, Kart_ShownFraction(d));
    kart.scale[0] = i16(NeutralScale + d.bodyScale.x), kart.scale[1] = i16(NeutralScale + d.bodyScale.y), kart.scale[2] = i16(NeutralScale + d.bodyScale.z);
}

void splash(Driver& d, Instance& kart) {
    constexpr i32 Deepest = -79, Growth = 512;
    const i32 height = kart.matrix.t.y;
    const bool staysIn = d.wake && (Kart_Ground(d).flags & TerrainFlag::Splash);  // deep in the water a kart touches only the ground
    const bool isInWater = height >= Deepest && height < 0 && ((kart.flags & InstanceFlag::WaterSplit) || staysIn);
    // driveOver in kart_contact.cpp takes this flag away where the surface lacks it, so it's set
    // again for a kart that stays in the water.
    if (isInWater) kart.flags |= InstanceFlag::WaterSplit;
    const bool fast = isInWater && Game().playerCount == 1 && d.speed > 3072 && d.velocity.y >= -511;
    // `wake` still holds the value of the last frame here. 0 means that the kart has just entered
    // the water, which gives a burst of ten drops instead of a single one. So `wake` may change
    // only after this line.
    const int drops = !fast ? 0 : d.wake ? 1 : 10;
    d.wake = i16(Math_StepToward(isInWater ? One : 0, d.wake, perFrame(Growth)));  // softly, since a bumping kart leaves the water again and again
    std::optional<ParticlesOfThisFrame> all;
    if (drops > 1) all.emplace();
    for (int i = 0; i < drops; ++i)
        if (Particle* const drop = Particle_Birth(Game().iconCircle, KartParticles::Splash)) {
            const auto carry = [](ParticleAxis& axis, i32 place, i32 speed) {  // the drops fly with the kart, or the camera would drive through them
                axis.value += place;
                axis.velocity = i16(Math_Clamp(axis.velocity + speed * 3 / 4, -0x7FFF, 0x7FFF));
            };
            carry(drop->axis[ParticleAxes::X], d.position.x, d.velocity.x);
            carry(drop->axis[ParticleAxes::Z], d.position.z, d.velocity.z);
        }
}
}  // namespace

// `laneRest` and `ride` shift only the drawn kart; contacts between karts use the plain position.
LVec3 Kart_ShownPlace(const Driver& d) { return {d.position.x + d.laneRest.x, d.position.y + d.laneRest.y + d.ride, d.position.z + d.laneRest.z}; }
// Shifting right by 8 rounds down, so this fraction is positive for negative places too: -300 is
// drawn at -2 + 212/256.
Vec3d Kart_ShownFraction(const Driver& d) {
    const LVec3 place = Kart_ShownPlace(d);
    return Vec3d{double(place.x & 255), double(place.y & 255), double(place.z & 255)} * (1. / 256);
}

void Instance_ShowLikeKart(Instance& instance, const Driver& d) {
    PreciseObject_Follow(&instance, d.kartInstance);
    for (int i = 0; i < Game().playerCount; ++i) instance.views()[i].view = d.invisibleTicks && i != d.driverId ? nullptr : &Game().viewRecords[i];
}

// Events are collected in every frame and cleared by stepSquash on whole frames, so a landing in
// between isn't lost. placeInstance needs the results of the steps above it, and splash reads the
// height that placeInstance has just written.
void Kart_UpdateBodyPose(Thread*, Driver* driver) {
    Driver& d = *driver;
    Instance* const kart = d.kartInstance;
    if (!kart || d.kartState == KartState::WarpPad) return;
    if (d.kartFlags & KartFlag::Jumping) d.bodyEvents |= Jumped;
    if (d.kartFlags & KartFlag::JustLanded) d.bodyEvents |= Landed;
    if (isWholeFrame()) stepSquash(d);
    shapeBody(d);
    stepTilt(d);
    followTilt(d);
    evenOutRide(d);
    d.wallTurn = easeOut(d.wallTurn);
    placeInstance(d, *kart);
    splash(d, *kart);
}

void Kart_UpdateSteerAnimation(Thread*, Driver* driver) {
    constexpr i32 FullLock = 127, LargestWheelAngle = 90, Steps = 4;  // LargestWheelAngle: a quarter of the front wheels' largest angle of 32 degrees
    Driver& d = *driver;
    d.tireSteer = i16(Math_StepToward(d.steerInput * LargestWheelAngle / FullLock, d.tireSteer, Kart_PerFrame(LargestWheelAngle / 3)));
    Instance* const kart = d.kartInstance;
    if (!kart) return;
    const i32 all = Instance_GetAnimFrameCount(kart, 0);
    if (kart->animIndex != 0) {  // another animation is played to its end first
        if (++kart->animFrame < Instance_GetAnimFrameCount(kart, kart->animIndex)) return;
        kart->animIndex = 0;
        // The middle frame belongs to driving straight, so the steering goes on from there.
        kart->animFrame = i16(all / 2);
    }
    if (all < 2) return;
    // Full input one way gives the first frame, full input the other way the last. With 11 frames,
    // an input of 0 gives 127 * 10 / 254 = 5, 127 gives 0 and -127 gives 10.
    const i32 wanted = (FullLock - Math_Clamp(d.steerInput, -FullLock, FullLock)) * (all - 1) / (2 * FullLock);
    // The step is at least one frame. Short animations or high frame rates would otherwise give 0
    // and hold the wheel still.
    kart->animFrame = i16(Math_Clamp(Math_StepToward(wanted, kart->animFrame, std::max(all / frames(Steps), 1)), 0, all - 1));
}

static void drawWarpRing(const Driver& d) {
    constexpr i32 Bands = 6, Radius = 90, Height = 14, Between = 22;
    constexpr u32 Colour = 0x7F1F3F, Dark = 0;
    for (i32 band = 0; band < Bands; ++band)
        LightBand_DrawInAllViews({{d.position.x >> 8, (d.position.y >> 8) + d.ringHeight + band * Between, d.position.z >> 8},
                                  Radius,
                                  Height,
                                  d.ringAngle + band * One / Bands,
                                  40,
                                  16,
                                  Colour,
                                  Dark});
}

void Kart_WarpOutStep(Thread*, Driver* driver) {
    constexpr i32 Grown = 800, Step = 26, Highest = 0x8000, Rise = 2048;
    constexpr i32 Thinner = 600, Taller = 3200, Tallest = 24000, Start = -6144;
    Driver& d = *driver;
    Instance* const kart = d.kartInstance;
    if (!kart || (kart->flags & InstanceFlag::Hidden)) return;
    drawWarpRing(d);
    // The rings have to be drawn in every frame, so they come before this return; the motion goes
    // on only in whole frames.
    if (!isWholeFrame()) return;
    kart->flags |= InstanceFlag::Reflection;
    d.ringAngle = i16(d.ringAngle - 100);
    d.ringProgress = i16(std::min(d.ringProgress + Step, Grown));
    i16(&scale)[3] = kart->scale;
    // First the kart hovers upward while its size wobbles by 0 to 120. From 0, ringProgress needs
    // 31 steps of 26 to reach 800. Then the kart is stretched thin and thrown upward, faster by
    // 768 with each step.
    if (d.ringProgress < Grown) {
        const i32 wobble = (Math_Sin(d.ringProgress * 128) + One) * 60 / One;
        scale[0] = scale[2] = i16(4800 + wobble);
        scale[1] = i16(2400 + wobble);
        if (d.position.y - d.previousPosition.y < Highest) d.position.y += Rise;
        d.ringSpeed = 0;
    } else {
        scale[0] = scale[2] = i16(std::max(scale[0] - Thinner, 0));
        scale[1] = i16(std::min(scale[1] + Taller, Tallest));
        d.ringSpeed = i16(d.ringSpeed - Start / 8);
        d.position.y += d.ringSpeed;
    }
    // ringProgress is also the speed of the spin, which thus grows up to 800 of 4096 in a step.
    // The mask keeps the angle within one turn.
    d.driftAngle = i16((d.driftAngle + d.ringProgress) & (One - 1));
    Matrix_FromUpAndYaw(kart->matrix, {0, One, 0}, d.headingYaw + d.spinOffset + d.driftAngle);
    kart->matrix.t = {d.position.x >> 8, d.position.y >> 8, d.position.z >> 8};
    // A width of 0 ends the warp. Hidden makes later calls return at the top, so the flash appears
    // once.
    if (scale[0]) return;
    kart->flags |= InstanceFlag::Hidden;
    constexpr i32 FlashHeight = 64;
    const LVec3& at = kart->matrix.t;
    RingFlash_Birth({i16(at.x), i16(at.y + FlashHeight), i16(at.z)});
}
