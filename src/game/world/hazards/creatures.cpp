// Seals, spiders, armadillos, orcas and turtles of the tracks, and turning blades.
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "core/table.h"
#include "game/engine/coll_query.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/object_sound.h"
#include "game/engine/transform.h"
#include "game/engine/whole_frame.h"
#include "game/world/effect_objects.h"
#include "game/world/hazards/hazards.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/weapons/weapon_birth.h"
#include "game/world/weapons/weapon_particles.h"

#include <algorithm>

using namespace ids;

namespace {
i32 ticks() { return Game().frameTicks; }

// An instance without a definition counts as unturned.
SVec3 anglesOf(const Instance& instance) { return instance.definition ? instance.definition->angles : SVec3{}; }
void moveTo(Instance& instance, const SVec3& at) { instance.matrix.t = {at.x, at.y, at.z}; }

struct SwimmerObject {  // thread object of a seal or an orca
    SVec3 start;
    i16 number;
    SVec3 end;
    i16 hideTimer;  // frames until a hidden orca leaps; seals don't use this field
    SVec3 angles, baseAngles;
    i16 progress, active, frameCount;
    SVec3 delta;
    i16 reverse, pad[3];
};
static_assert(sizeof(SwimmerObject) == 48);

// False: the level has no path of two or more points for the animal, so the animal stays in its place.
bool takePath(SwimmerObject& swimmer) {
    // The swimmer is changed only after this test, so a start that the caller has set before stays
    // valid when there is no path.
    const LevelPathView path = Level_Path(swimmer.number);
    if (!path.values || path.count < 2) return false;
    swimmer.start = path.point(0, 3);
    swimmer.end = path.point(1, 3);
    // Points from the end back to the start, so positions on the way are start minus a share of
    // delta.
    swimmer.delta = {i16(swimmer.start.x - swimmer.end.x), i16(swimmer.start.y - swimmer.end.y), i16(swimmer.start.z - swimmer.end.z)};
    return true;
}

constexpr i32 SealFrames = 45;

void sealLives(Thread* thread) {
    constexpr u32 Reach = 0x4000;
    Instance& seal = *thread->instance;
    // The animation runs two steps per call. At its end it begins again with a cry, and the break
    // keeps the second step from moving it on at once.
    for (int i = 0; i < 2; ++i)
        if (!Anim_PlayOn(seal)) {
            seal.animFrame = 0;
            Sound_PlayAtInstance(Sound::Seal, seal);
            break;
        }
    Hazard_HitNear(thread, Reach, {HitKind::SpinOut, Sound::SealHit});
}

ThreadUpdate moveSeal;
// Turns on the spot until the yaw fits the new direction, then hands the thread back to moveSeal.
// moveSeal flips `reverse` before it switches here, so the goal already belongs to the way ahead.
// A half turn of 2048 takes 16 steps of 128.
void turnSeal(Thread* thread) {
    constexpr i32 TurnStep = 128, EaseStep = 20, HalfTurn = 2048;
    SwimmerObject& seal = *Thread_Object<SwimmerObject>(thread);
    // The mask keeps the goal in 0 to 4095, as the test at the end needs it: a base of 3000 gives
    // 5048, which becomes 952.
    const i32 goal = (seal.baseAngles.y + (seal.reverse ? HalfTurn : 0)) & 4095;
    seal.angles.y = i16(Angle_StepToward(seal.angles.y, goal, TurnStep));
    seal.angles.x = i16(Angle_StepToward(seal.angles.x, seal.baseAngles.x, EaseStep));
    seal.angles.z = i16(Angle_StepToward(seal.angles.z, seal.baseAngles.z, EaseStep));
    Matrix_FromAngles(thread->instance->matrix, seal.angles);
    sealLives(thread);
    if ((seal.angles.y & 4095) == goal) Thread_SetUpdate(thread, callback<moveSeal>);
}
// Swims between the two path points, with `progress` running from 0 to `all` and back. Without a
// path `frameCount` is 0: the seal then doesn't move or turn, but it still plays its animation and
// can hit karts.
void moveSeal(Thread* thread) {
    SwimmerObject& seal = *Thread_Object<SwimmerObject>(thread);
    const i32 all = frames(SealFrames);
    if (seal.frameCount) {
        seal.progress = i16(seal.progress + (seal.reverse ? -1 : 1));
        // For a start of 1000, an end of 400 and 15 of 45 frames, this gives 1000 - 600 * 15 / 45
        // = 800. Multiplying first keeps the fraction that an early division would lose.
        const auto between = [&](i16 start, i16 delta) { return i16(start - delta * seal.progress / all); };
        moveTo(*thread->instance, {between(seal.start.x, seal.delta.x), between(seal.start.y, seal.delta.y), between(seal.start.z, seal.delta.z)});
    }
    const bool arrived = seal.frameCount && (seal.reverse ? seal.progress <= 0 : seal.progress >= all);
    if (!arrived) return sealLives(thread);
    seal.reverse = !seal.reverse;
    Thread_SwitchUpdate(thread, callback<turnSeal>);
}

// Height above the spider's place in the level for each step of the way down; the way up reads the
// table backwards. The first entry must equal `Above` in Spider_Birth, or the spider jumps when it
// first moves.
constexpr auto SpiderHeights = Table_Of<i16>({1216, 1081, 934, 774, 614, 456, 313, 185, 85, 20, 0});
constexpr i32 SpiderSteps = i32(std::size(SpiderHeights)) - 1;
// The order matters: updateSpider goes to the next state by adding 1 and wraps from 3 to 0.
enum SpiderState : i16 { WaitsUp, GoesDown, WaitsDown, GoesUp };

void showSpider(Thread* thread, const SpiderObject& spider, i32 frame) {
    constexpr i32 ShadowHigh = 6144, ShadowStep = 4096;  // scale of the shadow at the beginning of the way down, and how much the scale grows on the way
    Instance& body = *thread->instance;
    const i32 base = body.definition ? body.definition->position.y : 0;
    body.matrix.t.y = base + SpiderHeights[frame];
    // Grows from 6144 at the top to 10240 at the bottom; step 5 gives 8192. The 10 is the number
    // of steps in the table.
    if (spider.shadow) Instance_SetScale(*spider.shadow, ShadowHigh + frame * ShadowStep / 10);
}

// Goes round the four states: 44 whole frames of waiting, 11 of movement, 44 of waiting and 11 of
// movement, so a round takes 110. The starting delay is counted in whole frames too, and until it
// is over the spider neither moves nor hits.
void updateSpider(Thread* thread) {
    constexpr u32 Reach = 0x9000;
    constexpr i32 WaitFrames = 4 * (SpiderSteps + 1), DownSound = 12;
    SpiderObject& spider = *Thread_Object<SpiderObject>(thread);
    Instance& body = *thread->instance;
    // at 60 fps the animation has more frames, so this step runs in every frame, and all others in every second one
    if (spider.startDelay <= 0) Anim_Loop(body);
    if (!isWholeFrame()) return;
    if (spider.startDelay > 0) {
        --spider.startDelay;
        return;
    }
    const bool moves = spider.state == GoesDown || spider.state == GoesUp;
    const i32 length = moves ? SpiderSteps + 1 : WaitFrames, frame = spider.frame;
    // Moving states last 11 frames, so `frame` runs from 0 to 10 and stays inside the table in
    // both directions.
    if (moves) showSpider(thread, spider, spider.state == GoesDown ? frame : SpiderSteps - frame);
    // Sounds at frame 32 of 44, which is 12 frames before the spider begins to drop.
    if (spider.state == WaitsUp && frame == WaitFrames - DownSound) Sound_PlayAtInstance(Sound::SpiderDown, body);
    Hazard_HitNear(thread, Reach, {HitKind::SpinOut, Sound::SpiderHit, true, ids::VoiceLine::HitByWeapon});
    if (++spider.frame < length) return;
    spider.frame = 0;
    spider.state = i16((spider.state + 1) & 3);
    if (spider.state == WaitsUp) Sound_PlayAtInstance(Sound::SpiderTop, body);
    // `state` is already the new one here: animation 1 belongs to waiting at the top and going
    // down, animation 0 to the other two.
    Anim_Start(body, spider.state == WaitsUp || spider.state == GoesDown);
}

struct ArmadilloObject {
    SVec3 angles;
    // The steps are added to the place once per update and change sign at each turn.
    // `rollDistance` counts how far the present roll has come.
    i16 stepX, rollDistance, targetYaw, pad12, stepZ;
    u32 spare;
    i16 turns, pad22, pad24, delay;
    u32 end;
};
static_assert(sizeof(ArmadilloObject) == 32);
constexpr HazardHit ArmadilloHit = {HitKind::SpinOut, Sound::ArmadilloHit};
constexpr u32 ArmadilloReach = 9216;

ThreadUpdate rollArmadillo;
// Rolling goes on only when both the turn and its animation have ended, whichever takes longer.
// The yaw needs 8 steps of 256 for a half turn.
void turnArmadillo(Thread* thread) {
    constexpr i32 TurnStep = 256;
    ArmadilloObject& object = *Thread_Object<ArmadilloObject>(thread);
    Instance& instance = *thread->instance;
    object.angles.y = i16(Angle_StepToward(object.angles.y, object.targetYaw, TurnStep));
    Matrix_FromAngles(instance.matrix, object.angles);
    const bool ended = !Anim_PlayOn(instance);
    Hazard_HitNear(thread, ArmadilloReach, ArmadilloHit);
    if ((object.angles.y & 4095) != object.targetYaw || !ended) return;
    // Changing the sign makes the way back exactly as long as the way out. Steps taken anew from
    // the turned matrix could round differently: 100 >> 7 is 0, but -100 >> 7 is -1.
    object.stepX = i16(-object.stepX);
    object.stepZ = i16(-object.stepZ);
    object.rollDistance = 0;
    Sound_PlayAtInstance(Sound::ArmadilloTurn, instance);
    Anim_Start(instance, 1);
    Thread_SetUpdate(thread, callback<rollArmadillo>);
}
void rollArmadillo(Thread* thread) {
    constexpr i32 Distance = 1280, Step = 32, HalfTurn = 2048;
    ArmadilloObject& object = *Thread_Object<ArmadilloObject>(thread);
    Instance& instance = *thread->instance;
    // During the delay at the start the animal stands still, isn't animated and hits nobody.
    if (object.delay > 0) {
        --object.delay;
        return;
    }
    // Counts nominal distance, not the real change of place. At 32 a frame, 1280 is reached after
    // 40 frames.
    object.rollDistance = i16(object.rollDistance + perFrame(Step));
    instance.matrix.t.x += object.stepX;
    instance.matrix.t.z += object.stepZ;
    Anim_Loop(instance);
    Hazard_HitNear(thread, ArmadilloReach, ArmadilloHit);
    if (object.rollDistance < Distance) return;
    // Kept in 0 to 4095, because turnArmadillo compares it with a masked yaw and would otherwise
    // not finish.
    object.targetYaw = i16((object.angles.y + HalfTurn) & 4095);
    Anim_Start(instance, 0);
    Thread_SetUpdate(thread, callback<turnArmadillo>);
}

constexpr i16 HiddenFrames = 90;

void splash(const Instance& orca) {
    constexpr int Drops = 15;
    // Testing for exact frames works because updateOrca calls this before it moves the animation
    // on by one, so neither frame is passed over or met twice in a leap.
    if (Game().playerCount >= 2 || (orca.animFrame != frames(4) && orca.animFrame != frames(48))) return;
    const ParticlesOfThisFrame always;
    for (int i = 0; i < Drops; ++i) Particle_BirthAt(WeaponParticles::Splash, orca.matrix.t);
}

// Here a set `reverse` means from start to end, the opposite of the seal's. If the leap has 60
// frames and frames() leaves its numbers as they are, `length` is 37: with `reverse`, the step
// stays 0 up to progress 3 and reaches 37 at progress 40. On the way back it stays at 34 until
// progress falls below that, then goes down to 0.
void placeOrca(Instance& instance, const SwimmerObject& orca) {
    // The lower limit of 1 keeps a short animation from causing a division by zero below.
    const i32 n = orca.frameCount, m = std::min<i32>(n - frames(20), orca.progress), length = std::max(n - frames(23), 1);
    const i32 step = std::max(orca.reverse ? m - frames(3) : std::min(m, n - frames(26)), 0);
    const auto at = [&](i16 start, i16 delta) { return i16(start - delta * step / length); };
    moveTo(instance, {at(orca.start.x, orca.delta.x), at(orca.start.y, orca.delta.y), at(orca.start.z, orca.delta.z)});
}

void updateOrca(Thread* thread) {
    SwimmerObject& orca = *Thread_Object<SwimmerObject>(thread);
    Instance& instance = *thread->instance;
    if (orca.hideTimer > 0) {
        // The orca becomes visible in this call, but the leap itself begins with the next one.
        if (--orca.hideTimer == 0) instance.flags &= ~InstanceFlag::Hidden;
        return;
    }
    placeOrca(instance, orca);
    if (instance.animFrame + 1 < orca.frameCount) {
        splash(instance);
        ++instance.animFrame;
        // Not reset between leaps: the first leap counts up to one less than the frame count, and
        // the next counts the same steps back to 0.
        orca.progress = i16(orca.progress + (orca.reverse ? 1 : -1));
        return;
    }
    instance.flags |= InstanceFlag::Hidden;
    orca.hideTimer = i16(frames(HiddenFrames));
    instance.animFrame = 0;
    // Not masked, yet the direction stays right when the 16-bit value wraps, since 65536 is 16
    // full turns of 4096.
    orca.angles.y = i16(orca.angles.y + 2048);
    orca.reverse = !orca.reverse;
    Matrix_FromAngles(instance.matrix, orca.angles);
}

struct TurtleObject {
    i16 timer, up, number, pad6, raised, pad10;
};
static_assert(sizeof(TurtleObject) == 12);

// Alternates between up and down, with a wait before each movement. The animation runs forwards to
// sink and backwards to rise, so frame 0 is up and the last frame is down. `timer` stays at or
// above `Wait` while the turtle moves, which skips the waiting part and keeps the sound to one per
// rise.
void updateTurtle(Thread* thread) {
    constexpr i32 Wait = TicksPerSecond, Most = 1440;
    TurtleObject& turtle = *Thread_Object<TurtleObject>(thread);
    Instance& instance = *thread->instance;
    if (turtle.timer < Wait) {
        turtle.timer = i16(std::min(turtle.timer + ticks(), Most));
        if (!turtle.up && turtle.timer >= Wait) Sound_PlayAtInstance(Sound::Turtle, instance);
        if (turtle.timer < Wait) return;
    }
    if (turtle.up) {
        if (Anim_PlayOn(instance)) return;
        // `raised` is cleared here, at the end of sinking, so the turtle still carries while it
        // goes down.
        turtle = {0, 0, turtle.number, 0, 0, 0};
        return;
    }
    // Set with the first step of rising, before the animation has got to the top.
    turtle.raised = 1;
    if (instance.animFrame > 0) --instance.animFrame;
    // Rising ends at frame 1, not 0: from frame 10 it takes 9 calls.
    if (instance.animFrame > 1) return;
    turtle.timer = 0;
    turtle.up = 1;
}

void updateBlade(Thread* thread) {
    constexpr i32 Spin = 256, Quarter = 1024;
    i16& angle = *Thread_Object<i16>(thread);
    // Builds the matrix anew from the definition's angles and this sum, so rounding errors don't
    // add up. The mask keeps the sum within 16 bits.
    angle = i16((angle + perFrame(Spin)) & 4095);
    const SVec3 base = anglesOf(*thread->instance);
    Matrix_FromAngles(thread->instance->matrix, {base.x, i16(base.y + Quarter), angle});
    Instance_SetScale(*thread->instance, 4096);
}
}  // namespace

void Seal_Birth(Instance* instance) {
    constexpr i32 Size = 8192;
    Thread* const thread = LevelObject_Birth(instance, "seal", sizeof(SwimmerObject), callback<moveSeal>);
    if (!thread) return;
    Instance_SetScale(*instance, Size);
    SwimmerObject& seal = *Thread_Object<SwimmerObject>(thread);
    seal.number = i16(LevelObject_Digit(*instance));
    seal.active = 1;
    seal.angles = seal.baseAngles = anglesOf(*instance);
    // Serves as a flag for a path: moveSeal tests it against 0 and takes the length of the way
    // from SealFrames.
    seal.frameCount = takePath(seal) ? SealFrames : i16(0);
    Matrix_FromAngles(instance->matrix, seal.angles);
}

void Spider_Birth(Instance* instance) {
    constexpr i32 Size = 7168, ShadowSize = 8192, Above = 1216;
    static constexpr auto Delays = Table_Of<i16>({0, 0, 69, 91});
    Thread* const thread = LevelObject_Birth(instance, "spider", sizeof(SpiderObject), callback<updateSpider>, Bucket::Spider);
    if (!thread) return;
    thread->destroy = callback<Effect_ReleaseInstances>;
    Instance_SetScale(*instance, Size);
    Anim_Start(*instance, 1);
    SpiderObject& spider = *Thread_Object<SpiderObject>(thread);
    spider.number = i16(LevelObject_Digit(*instance));
    // The number in the level sets the spiders out of step: number 2 waits 69 whole frames and
    // number 3 waits 91, while numbers past the table start at once.
    spider.startDelay = spider.number < i16(std::size(Delays)) ? Delays[spider.number] : i16(0);
    ModelRecord* const shadow = Game().modelTable[Model::SpiderShadow];
    // May be null if the model isn't there or no instance is free; the spider then works without a
    // shadow.
    spider.shadow = shadow ? Birth3D(shadow, "spidershadow", thread) : nullptr;
    if (Instance* const on = spider.shadow) {
        Matrix_FromAngles(on->matrix, {0, 512, 0});
        // Uses the ground height, so it must come before the body is lifted at the end of this
        // function.
        on->matrix.t = {instance->matrix.t.x, instance->matrix.t.y - 8, instance->matrix.t.z};
        Instance_SetScale(*on, ShadowSize);
    }
    instance->matrix.t.y += Above;
}

void Armadillo_Birth(Instance* instance) {
    Thread* const thread = LevelObject_Birth(instance, "armadillo", sizeof(ArmadilloObject), callback<rollArmadillo>);
    if (!thread) return;
    Anim_Start(*instance, 1);
    ArmadilloObject& object = *Thread_Object<ArmadilloObject>(thread);
    // An unscaled matrix has 4096 for 1.0, which gives 32 units a frame, or 16 at 60 fps, so the
    // speed per second is the same.
    const int shift = fps60Mode ? 8 : 7;
    object.angles = anglesOf(*instance);
    object.stepX = i16(instance->matrix.m[0][2] >> shift);
    object.stepZ = i16(instance->matrix.m[2][2] >> shift);
    object.delay = i16(frames(LevelObject_TableValue(LevelObject_Digit(*instance))));
}

void Orca_Birth(Instance* instance) {
    constexpr i32 Size = 3072;
    Thread* const thread = LevelObject_Birth(instance, "orca", sizeof(SwimmerObject), callback<updateOrca>);
    if (!thread) return;
    Instance_SetScale(*instance, Size);
    instance->flags |= InstanceFlag::UndoNearScale;
    SwimmerObject& orca = *Thread_Object<SwimmerObject>(thread);
    orca.number = i16(LevelObject_Digit(*instance));
    // The fallback if takePath finds no path; otherwise takePath overwrites it.
    orca.start = instance->definition ? instance->definition->position : SVec3{};
    orca.angles = orca.baseAngles = anglesOf(*instance);
    takePath(orca);
    orca.frameCount = orca.progress = i16(Instance_GetAnimFrameCount(instance, 0));
    orca.reverse = 1;
    orca.progress = 0;
    orca.hideTimer = i16(frames(LevelObject_TableValue(orca.number)));
    // A delay of 0 must leave the orca visible, since updateOrca shows it again only when a
    // running timer ends.
    if (orca.hideTimer) instance->flags |= InstanceFlag::Hidden;
}

void Turtle_Birth(Instance* instance) {
    if (!instance) return;
    instance->flags |= InstanceFlag::WaterSplit;
    Thread* const thread = LevelObject_Birth(instance, "turtle", sizeof(TurtleObject), callback<updateTurtle>);
    if (!thread) return;
    Instance_SetScale(*instance, 4096);
    const i32 number = LevelObject_Digit(*instance);
    // Even numbers begin up and odd ones down, so turtles with neighbouring numbers take turns.
    const i16 up = !(number & 1);
    // Must fit `up`: frame 0 is the raised pose and the last frame the sunken one. The limit
    // covers a model without frames.
    instance->animFrame = up ? i16(0) : i16(std::max(Instance_GetAnimFrameCount(instance, 0) - 1, 0));
    *Thread_Object<TurtleObject>(thread) = {0, up, i16(number), 0, up, 0};
}

// False, a hit, while the turtle is raised; a sunken turtle, or one without a thread, gives true.
bool Turtle_OnCollide(Instance* turtle, Thread*, CollQuery*) { return !turtle->thread || !Thread_Object<TurtleObject>(turtle->thread)->raised; }

// The 4 bytes of the thread object hold the 16-bit angle that updateBlade adds to.
void Blade_Birth(Instance* instance) { LevelObject_Birth(instance, "blade", 4, callback<updateBlade>); }
