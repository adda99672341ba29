/*
 * Gives moving and burning track objects their threads, moves them along paths or by timers, and
 * lets them hit what they meet. Each birth function stops if it gets no thread; otherwise it sets
 * start values, partly from the object's digit, so that objects of one kind run out of step. The
 * update functions place the instance first and test for hits afterwards, at the new position.
 * These tests share one search that ends in at most one hit. To keep their pace at 60 fps, objects
 * count elapsed ticks, scale their counts with frames, or act on whole frames.
 */
#include "game/world/hazards/hazards.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/random.h"
#include "game/engine/sound/object_sound.h"
#include "game/engine/sound/voice_request.h"
#include "game/engine/transform.h"
#include "game/engine/whole_frame.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/weapons/hits.h"
#include "game/world/weapons/weapon_birth.h"
#include "game/world/weapons/weapon_particles.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 One = 4096;
// A squared distance: 0x10000 is 256 * 256, so the reach is 256 units.
constexpr u32 NearReach = 0x10000;

i32 ticks() { return Game().frameTicks; }
bool isOddFrame() { return Game().frameCount & 1; }
Thread* bucket(i32 number) { return Game().threadBuckets[number].first; }

void hitKart(Instance* found, const HazardHit& hit) {
    Driver& kart = *Thread_Object<Driver>(found->thread);
    // Read before the hit is applied, since the hit itself may set the kart spinning and the sound
    // would then be left out.
    const bool spun = kart.kartState == KartState::Spinning;
    const int result = Kart_ApplyHit(&kart, hit.kind, nullptr, HitReason::Other);
    if (!(result & 1) || spun || hit.sound < 0 || !Kart_IsHuman(kart)) return;
    Kart_PlaySound(kart, hit.sound);
    if (hit.voiceLine >= 0) VoiceLine_RequestForDriver(hit.voiceLine, &kart, VoiceLineEveryone);
}

// The order is the rule here: players' karts, then computer karts, then mines. The return after
// the first kart means that a mine in reach is left alone in that frame.
template <class Find> void hitFirst(Thread* hazard, const HazardHit& hit, Find&& find) {
    for (const i32 karts : {Bucket::Player, Bucket::Robot})
        if (Instance* const found = find(bucket(karts))) return hitKart(found, hit);
    if (hit.mines) Hazard_TouchMine(hazard, find(bucket(Bucket::Mine)));
}

void place(Instance& instance, const SVec3& position, const SVec3& angles) {
    Matrix_FromAngles(instance.matrix, angles);
    instance.matrix.t = {position.x, position.y, position.z};
}
}  // namespace

void Hazard_TouchMine(Thread* hazard, Instance* mine) {
    // No mine, a mine without a thread and a thread without a touch function all end here quietly,
    // so callers may pass a search result unchecked.
    Thread* const other = mine ? mine->thread.get() : nullptr;
    if (other && other->touch) other->touch(other, hazard, nullptr);
}
void Hazard_HitNear(Thread* hazard, u32 radiusSquared, const HazardHit& hit) {
    hitFirst(hazard, hit, [&](Thread* first) { return Thread_FindInstanceInRange(hazard->instance, first, radiusSquared); });
}
void Hazard_HitInBox(Thread* hazard, const LocalBox& box, const HazardHit& hit) {
    hitFirst(hazard, hit, [&](Thread* first) { return Instance_FindInLocalBox(*hazard->instance, first, box); });
}

// ---- drum and biplane: each follows one of the level's paths that have angles
namespace {
struct PathRider {
    i32 pathIndex;
    u32 soundHandle;
    u32 spare[10];
};
static_assert(sizeof(PathRider) == 48);

void updateDrum(Thread* thread, PathRider& rider, const LevelPathView& path) {
    constexpr i32 DropsAt = 16, OffsetX = 273, OffsetZ = -272;
    constexpr u32 Reach = 102400;
    Instance& drum = *thread->instance;
    // The index grows by one per call, so it meets 16 exactly once per lap and the bump sounds
    // once. The barrel loop follows from point 17 to the end of the path.
    if (rider.pathIndex == DropsAt) Sound_PlayAtInstance(Sound::BumpMedium, drum);
    Sound_UpdateAtInstance(&rider.soundHandle, rider.pathIndex > DropsAt ? i32(Sound::Barrel) : -1, drum);
    // Paths with angles hold six numbers per point, the other paths three; the second argument is
    // that stride.
    const SVec3 at = path.point(rider.pathIndex, 6);
    place(drum, {i16(at.x + OffsetX), at.y, i16(at.z + OffsetZ)}, path.angles(rider.pathIndex));
    Hazard_HitNear(thread, Reach, {HitKind::Squished, -1, false});
}

void updateRider(Thread* thread) {
    PathRider& rider = *Thread_Object<PathRider>(thread);
    Instance& instance = *thread->instance;
    const bool drum = instance.model->id == Model::Drum;
    // At 60 fps the drum skips the frames in between altogether, including its hit test, and so
    // keeps its 30 fps pace along the path.
    if (drum && !isWholeFrame()) return;
    Anim_Loop(instance);
    const LevelPathView path = Level_AnglePath(drum ? 0 : 1);
    if (!path.values) return;
    // The index moves on before it is used and wraps at the end: with 40 points, 39 is followed by
    // 0.
    rider.pathIndex = (rider.pathIndex + 1) % path.count;
    if (drum) return updateDrum(thread, rider, path);
    SVec3 angles = path.angles(rider.pathIndex);
    angles.x = i16(-angles.x);
    place(instance, path.point(rider.pathIndex, 6), angles);
}
}  // namespace

void PathRider_Birth(Instance* instance) {
    Thread* const thread = LevelObject_Birth(instance, "baron", sizeof(PathRider), callback<updateRider>);
    if (!thread) return;
    Instance_SetScale(*instance, One);
    if (instance->model->id == Model::Biplane) instance->flags |= InstanceFlag::Hidden;
    // Digit 0 starts half-way along path 0, for example at point 30 of 60, and other digits start
    // at point 1. Two drums can thus share the path half a lap apart.
    Thread_Object<PathRider>(thread)->pathIndex = LevelObject_Digit(*instance) == 0 ? Level_AnglePath(0).count / 2 : 1;
}

// ---- fireballs: they jump out of the ground every three seconds
namespace {
// cycleTicks is the time left until the next launch, and delayTicks is a wait that is served once,
// before the first one.
struct Fireball {
    i16 cycleTicks, number, delayTicks, falls;
    u32 spare;
    i32 riseSpeed;
};
static_assert(sizeof(Fireball) == 16);
constexpr i32 FireballDepth = 1088;

void updateFireball(Thread* thread) {
    constexpr i32 Launch = 200, Slower = 10, Deepest = -200;
    constexpr i16 Cycle = 2880;
    Fireball& ball = *Thread_Object<Fireball>(thread);
    Instance& instance = *thread->instance;
    if (ball.delayTicks > 0) {
        ball.delayTicks = i16(std::max(ball.delayTicks - ticks(), 0));
        return;
    }
    instance.flags |= InstanceFlag::Hidden;  // the fire consists of particles
    // The height is taken from the definition where there is one, since matrix.t.y changes during
    // the flight and would drag the lowest point along.
    const i32 base = instance.definition ? instance.definition->position.y : instance.matrix.t.y, lowest = base - FireballDepth;
    // Once the ball is below its lowest point, it neither moves, burns nor hits until the next
    // launch puts it back.
    if (instance.matrix.t.y >= lowest) {
        // With 32 ticks per frame the ball climbs 200, 190 and so on down to 10, which makes 2100
        // units, or 1012 above base. It drops below its lowest point in the 42nd frame and rests
        // for the other 48 of the 90.
        instance.matrix.t.y += ball.riseSpeed * ticks() / 32;
        ball.riseSpeed = std::max(ball.riseSpeed - Slower * ticks() / 32, Deepest);
        ball.falls = ball.riseSpeed < 0;
        if (isWholeFrame()) {
            const ParticlesOfThisFrame always;
            if (Particle* const flame = Particle_BirthAt(WeaponParticles::Fire, instance.matrix.t)) flame->axis[ParticleAxes::SizeA].value *= 2;
            Anim_Loop(instance);
        }
        Hazard_HitNear(thread, NearReach, {HitKind::Torched, -1, false});
    }
    // The cycle also runs during the flight, so launches are 2880 ticks apart: 90 frames of 32
    // ticks, or three seconds. Birth leaves it at 0, which launches the ball in the first update
    // after its delay.
    ball.cycleTicks = i16(std::max(ball.cycleTicks - ticks(), 0));
    if (ball.cycleTicks) return;
    instance.matrix.t.y = lowest;
    ball.riseSpeed = Launch;
    instance.animFrame = 0;
    ball.cycleTicks = Cycle;
    Sound_PlayAtInstance(Sound::Fireball, instance);
}
}  // namespace

void Fireball_Birth(Instance* instance) {
    constexpr i16 HalfCycle = 1440;
    Thread* const thread = LevelObject_Birth(instance, "fireball", sizeof(Fireball), callback<updateFireball>);
    if (!thread) return;
    Instance_SetScale(*instance, 4 * One);
    instance->animIndex = 0;
    // Odd numbers wait for half a cycle, 1440 ticks, so they jump midway between the even ones.
    const i32 number = LevelObject_Digit(*instance);
    *Thread_Object<Fireball>(thread) = {0, i16(number), number & 1 ? HalfCycle : i16(0), 0, 0, 96};
}

// ---- burning pipes
namespace {
// frame is the place in the cycle of burning and resting. delay counts updates before the first
// flame, and scroll turns the light while the jet burns.
struct FlameJet {
    i32 frame;
    i32 driftX, driftZ;
    i16 scroll, delay;
    u32 soundHandle;
};
static_assert(sizeof(FlameJet) == 20);
constexpr LocalBox Flame = {-64, -64, 0, 64, 128, 320};

void emitFire(const Instance& jet, const FlameJet& object) {
    constexpr i32 Up = 50, Higher = 16;
    const LVec3& at = jet.matrix.t;
    const auto drift = [&](Particle* particle, i32 depth) {
        // A particle that couldn't be born leaves before the random step, so it doesn't advance
        // the game's shared random state.
        if (!particle) return;
        const i32 wave = Math_Sin(i32(GameRng_Step(Game().rngState) & 4095)) / 16 * (isOddFrame() ? -1 : 1);
        // The velocity has 16 bits, so the sum is clamped before the cast, which would otherwise
        // wrap and turn the flame round.
        particle->axis[ParticleAxes::X].velocity = i16(Math_Clamp(object.driftX + wave, -0x7FFF, 0x7FFF));
        particle->axis[ParticleAxes::Z].velocity = i16(Math_Clamp(object.driftZ + wave, -0x7FFF, 0x7FFF));
        particle->depthBias = i8(jet.otBiasNear - depth);
    };
    if (isWholeFrame()) {
        const ParticlesOfThisFrame always;  // without `always` the flame would have gaps at 60 fps
        drift(Particle_BirthAt(WeaponParticles::Fire, {at.x, at.y + Up, at.z}), 1);
    }
    // Smoke is left out with two or more players. Unlike the fire, it isn't bound to whole frames.
    if (Game().playerCount < 2) drift(Particle_BirthAt(WeaponParticles::FireSmoke, {at.x, at.y + Up + Higher, at.z}), 0);
}

void updateFlameJet(Thread* thread) {
    constexpr i32 Burns = 45, Rests = 105;
    constexpr SVec3 Light = {0x08B8, 0x0D6A, 0};
    FlameJet& jet = *Thread_Object<FlameJet>(thread);
    Instance& instance = *thread->instance;
    if (jet.delay > 0) {
        --jet.delay;
        return;
    }
    u32* const sound = &jet.soundHandle;
    Instance_SetFixedLight(&instance, {0, jet.scroll, 0}, Light);
    // At 30 fps the jet burns up to frame 44, stops its sound at 45 and rests through 105. It then
    // goes on at 1, so later flames last 44 updates, while the first, which starts at 0, lasts 45.
    if (jet.frame < frames(Burns)) {
        Sound_UpdateAtInstance(sound, Sound::FlameJet, instance);
        jet.scroll = i16(jet.scroll + 256);
        emitFire(instance, jet);
        Hazard_HitInBox(thread, Flame, {HitKind::Torched, -1, false});
    } else if (jet.frame == frames(Burns)) {
        Sound_UpdateAtInstance(sound, -1, instance);
    }
    jet.frame = jet.frame >= frames(Rests) ? 1 : jet.frame + 1;
}
}  // namespace

void FlameJet_Birth(Instance* instance) {
    constexpr u32 Colour = 0x0DCA6000, Blend = 0x30000;
    if (!instance) return;
    // The look is set before the thread is asked for, so the jet has it even if there is no
    // thread.
    instance->flags |= Blend;
    instance->colour = Colour;
    Thread* const thread = LevelObject_Birth(instance, "flamejet", sizeof(FlameJet), callback<updateFlameJet>);
    if (!thread) return;
    FlameJet& jet = *Thread_Object<FlameJet>(thread);
    // Column 2 of the matrix is the direction in which the flame box extends, so the fire drifts
    // the way it burns. A full 4096 gives 4096 * 75 / 32 = 9600.
    jet.driftX = instance->matrix.m[0][2] * 75 >> 5;
    jet.driftZ = instance->matrix.m[2][2] * 75 >> 5;
    jet.delay = i16(frames(LevelObject_TableValue(LevelObject_Digit(*instance))));
}

// ---- mine carts and skunks: they follow the level's first path
namespace {
// point is the end of the present segment, and point - 1 its start, so it must stay between 1 and
// count - 1. yaw and pitch follow their targets in steps.
struct PathCart {
    i16 point, frame, segmentFrames;
    i16 targetYaw, targetPitch, yaw, pitch, pad;
    u32 soundHandle;
};
struct CartKind {
    i32 frames, turnStep, scale;  // frames: from one point of the path to the next, at 30 fps
};
constexpr CartKind MineCartKind = {8, 32, One}, SkunkKind = {4, 24, 2 * One};

// Returns a reference to one of the two constants, not a copy, because callers tell the kinds
// apart by address.
const CartKind& kindOf(const Instance& instance) { return instance.model->id == Model::Skunk ? SkunkKind : MineCartKind; }

void beginSegment(PathCart& cart, const LevelPathView& path, const CartKind& kind) {
    constexpr i32 HalfTurn = 2048;
    // After the last point the cart starts again with the segment from point 0 to 1: with 10
    // points, 9 is followed by 1.
    cart.point = i16(cart.point + 1 > path.count - 1 ? 1 : cart.point + 1);
    cart.frame = 0;
    const SVec3 from = path.point(cart.point - 1, 3), to = path.point(cart.point, 3);
    const i32 x = to.x - from.x, y = to.y - from.y, z = to.z - from.z, flat = i32(Math_SquareRoot(u32(x * x + z * z)));
    cart.segmentFrames = i16(frames(kind.frames));
    cart.targetYaw = i16(Math_Atan2(x, z) & 4095);
    // The arctangent measures from straight up, so a level segment gives 1024, a quarter turn.
    // Subtracting that makes level 0.
    cart.targetPitch = i16((Math_Atan2(flat, y) - HalfTurn / 2) & 4095);
    // On a new lap a mine cart takes the new direction at once, while a skunk turns into it step
    // by step.
    if (cart.point == 1 && &kind == &MineCartKind) cart.yaw = cart.targetYaw, cart.pitch = cart.targetPitch;
}

void updateCart(Thread* thread) {
    constexpr i8 Depth = 12;
    PathCart& cart = *Thread_Object<PathCart>(thread);
    Instance& instance = *thread->instance;
    const CartKind& kind = kindOf(instance);
    const LevelPathView path = Level_Path(0);
    if (path.values && path.count > 1) {
        // segmentFrames is 0 until a segment has begun. The test also keeps that 0 out of the
        // division below.
        if (!cart.segmentFrames || cart.frame >= cart.segmentFrames) beginSegment(cart, path, kind);
        // Counting before placing makes a segment end exactly on its point: from 0 to 80 in 8
        // frames, the cart stands at 10, 20 and finally 80.
        ++cart.frame;
        cart.yaw = i16(Angle_StepToward(cart.yaw, cart.targetYaw, kind.turnStep));
        cart.pitch = i16(Angle_StepToward(cart.pitch, cart.targetPitch, kind.turnStep));
        const SVec3 from = path.point(cart.point - 1, 3), to = path.point(cart.point, 3);
        const auto between = [&](i32 a, i32 b) { return i16(a + (b - a) * cart.frame / cart.segmentFrames); };
        place(instance, {between(from.x, to.x), between(from.y, to.y), between(from.z, to.z)}, {cart.pitch, cart.yaw, 0});
        instance.otBiasNear = instance.otBiasFar = Depth;
        Sound_UpdateAtInstance(&cart.soundHandle, Sound::MineCart, instance);
    }
    Anim_Loop(instance);
    // Outside the path test, so a cart that has no path to follow still hits karts where it
    // stands.
    Hazard_HitNear(thread, NearReach, {&kind == &SkunkKind ? HitKind::SpinOut : HitKind::Squished, -1, false});
}
}  // namespace

void PathCart_Birth(Instance* instance) {
    Thread* const thread = LevelObject_Birth(instance, "minecart", sizeof(PathCart), callback<updateCart>);
    if (!thread) return;
    const CartKind& kind = kindOf(*instance);
    Instance_SetScale(*instance, kind.scale);
    const LevelPathView path = Level_Path(0);
    if (!path.values || path.count < 2) return;
    PathCart& cart = *Thread_Object<PathCart>(thread);
    // Spreads the carts over thirds of the path; digits above 2 count as 2. With 30 points, digits
    // 0, 1 and 2 give 0, 10 and 20, and beginSegment then adds one.
    cart.point = i16(path.count * std::min(LevelObject_Digit(*instance), 2) / 3);
    beginSegment(cart, path, kind);
    // beginSegment sets the angles itself only for a mine cart at point 1; without this line the
    // others would start by turning from their old angles.
    cart.yaw = cart.targetYaw, cart.pitch = cart.targetPitch;
}

// ---- snowballs and barrels: they roll along a path and back
namespace {
struct RollingObject {
    i16 pathStep, wayX, wayZ, spare;
    i16 last, path;
    u32 soundHandle;
};
static_assert(sizeof(RollingObject) == 16);

void updateRolling(Thread* thread) {
    RollingObject& object = *Thread_Object<RollingObject>(thread);
    Instance& instance = *thread->instance;
    const LevelPathView path = Level_AnglePath(object.path);
    if (!path.values || path.count < 2) return;
    const i32 n = path.count - 1;
    // Folds the way there and back into point numbers: with n = 4, steps 0 to 7 give 0, 1, 2, 3,
    // 4, 3, 2, 1. Neither end is visited twice in a row.
    const auto number = [n](i32 step) { return step < n ? step : 2 * n - step; };
    const i32 here = number(object.pathStep), nextStep = (object.pathStep + 1) % (2 * n), next = number(nextStep);
    SVec3 at = path.point(here, 6), angles = path.angles(here);
    if (!isWholeFrame()) {  // at 60 fps every other frame lies half-way between two points of the path
        const SVec3 to = path.point(next, 6), turned = path.angles(next);
        at = {i16((at.x + to.x) / 2), i16((at.y + to.y) / 2), i16((at.z + to.z) / 2)};
        // The shift by 4 drops whole turns of 4096 and makes the rest signed. From 4000 to 100 the
        // difference becomes 196, half of it is 98, and the result is 4098, which is 2 past a full
        // turn.
        const auto mean = [](i16 a, i16 b) { return i16(a + i16(u16(b - a) << 4) / 32); };  // turns the short way round
        angles = {mean(angles.x, turned.x), mean(angles.y, turned.y), mean(angles.z, turned.z)};
    }
    place(instance, at, angles);
    const i32 sound = instance.model->id == Model::Barrel ? Sound::Barrel : Sound::Snowball;
    Sound_UpdateAtInstance(&object.soundHandle, sound, instance);
    Hazard_HitNear(thread, NearReach, {HitKind::Squished, -1, false});
    // At 60 fps the step advances every other frame, so the trip takes as long as at 30 fps.
    if (!fps60Mode || !isOddFrame()) object.pathStep = i16(nextStep);
}
}  // namespace

void RollingPath_Birth(Instance* instance) {
    Thread* const thread = LevelObject_Birth(instance, "snowball", sizeof(RollingObject), callback<updateRolling>);
    if (!thread) return;
    Instance_SetScale(*instance, One);
    const i32 number = LevelObject_Digit(*instance);
    const auto& m = instance->matrix.m;
    *Thread_Object<RollingObject>(thread) = {0, i16(m[0][2] >> 2), i16(m[2][2] >> 2), 0, i16(Level_AnglePath(number).count - 1), i16(number), 0};
}
