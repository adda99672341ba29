// Updates a computer kart in each frame.
#include "game/world/robot/robot.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/random.h"
#include "game/engine/scratchpad.h"
#include "game/engine/sound/voice_request.h"
#include "game/engine/surface.h"
#include "game/engine/transform.h"
#include "game/world/collision/coll.h"
#include "game/world/kart/kart_body.h"
#include "game/world/kart/kart_contact.h"
#include "game/world/kart/kart_effects.h"
#include "game/world/kart/kart_progress.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/robot/robot_hits.h"
#include "game/world/robot/robot_step.h"
#include "game/world/weapons/hits.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <utility>

using namespace ids;

namespace {
// True for a player's kart that the computer has taken over, which stays in the players' thread
// list.
bool isHuman(const Thread& thread) { return thread.modelIndex == Model::PlayerKart; }
bool isBoss(const Driver& d) { return (Game().gameMode & GameMode::BossRace) && Globals().characterIds[d.driverId & 7] == num(CharacterId::Zyrox); }

void takeHit(Driver& d) {
    if (!d.pendingHitKind) {
        if (!(d.kartFlags & KartFlag::Finished) && d.aiWeaponCooldown) --d.aiWeaponCooldown;
        return;
    }
    // The hit is cleared before it is handled, so it counts once, even if Kart_AbsorbHit swallows
    // it.
    const i32 kind = std::exchange(d.pendingHitKind, u8(0));
    if (!Kart_AbsorbHit(&d, Game())) Robot_ApplyHit(&d, kind, d.pendingHitSource, d.pendingHitReason);
}

// Timers stop at 0 instead of going negative: 20 left and 32 ticks give 0. When the reserves are
// used up, the turbo's speed and flags end with them.
void countTimers(Driver& d, i32 ticks) {
    for (i16* timer : {&d.reserves, &d.effectTimerA, &d.effectTimerB, &d.clockTicks, &d.turboSoundCooldown}) *timer = i16(std::max(*timer - ticks, 0));
    if (d.reserves) return;
    d.turboSpeed = 0;
    d.kartFlags &= ~(KartFlag::Turbo | KartFlag::PadTurbo);
}

void beginFrame(RobotStep& s) {
    Driver& d = s.d;
    d.turboGlow = 0;
    // These flags hold for one frame; readLane and endFrame set them again where the lane asks for
    // it.
    s.kart.flags &= ~(InstanceFlag::WaterSplit | InstanceFlag::Reflection);
    if (d.aiWeaponCooldown) --d.aiWeaponCooldown;  // counts down twice in most frames, here and in takeHit
    takeHit(d);
    // Saved after the hit but before the flags below are cleared, so later steps can compare this
    // frame with the last.
    d.prevFlags = d.kartFlags;
    d.kartState = KartState::Driving;
    countTimers(d, s.ticks);
    d.driftSteer = 0;
    d.kartFlags &= ~(KartFlag::JustLanded | KartFlag::Jumping | KartFlag::DroppedWeapon);
}

void wearTyres(Driver& d) {
    constexpr i32 InAir = 0xF00, Rolling = 0x200, NewTyres = 7680;
    constexpr u32 Neutral = 0x2E808080, Worn = 0x2E606061;
    // In the air 3840 is added, so the tyres heat up as if the kart were much faster.
    const i32 speed = std::abs(d.speed) + (d.kartFlags & KartFlag::OnGround ? 0 : InAir);
    d.tyreHeat = i16(std::min(Math_Follow(d.tyreHeat, speed), 0x7FFF));
    const bool wears = !(d.kartFlags & KartFlag::Sliding) && (std::abs(d.turnRate) > Rolling || speed > Rolling);
    if (wears) d.tyreLife = i16(std::max(d.tyreLife - d.tyreHeat, -0x8000));
    // Bit 0 is set only in the Worn colour and so records that the tyres were changed in the last
    // frame. The worn colour shows for one frame, then the colour is neutral again while the new
    // life of 7680 is used up.
    const bool change = d.tyreLife <= 0 && !(d.tireColour & 1);
    if (change) d.tyreLife = NewTyres;
    d.tireColour = change ? Worn : Neutral;
}

// A kart only looks at the karts after its own in the lists, so that no pair is tested twice.
void meetKarts(RobotStep& s) {
    constexpr i32 Near = 1 << 16;
    if (s.thread->flags & (ThreadFlag::Dead | ThreadFlag::NoContact)) return;
    const LVec3& at = s.d.position;
    NearestQuery query{{i16(at.x >> 8), i16(at.y >> 8), i16(at.z >> 8)}, nullptr, Near, {}};
    Thread_NearestInChain(s.thread->sibling, query);
    // The first search covers only the rest of the kart's own list. A player's kart must therefore
    // also search the robots from their first thread, as robots never look at the players' list.
    if (isHuman(*s.thread)) Thread_NearestInChain(Game().threadBuckets[Bucket::Robot].first, query);
    if (query.best) Kart_ResolveContact(s.d, s.thread, *Thread_Object<Driver>(query.best), query.best);
}

// True while the kart must stand still, either by its own waitFrames or by the start countdown.
// The boss's countdown is 480 shorter, so it leaves while the others still wait.
bool waits(RobotStep& s) {
    constexpr i32 BossLead = 480;
    Driver& d = s.d;
    const i32 countdown = Game().startCountdown - (isBoss(d) ? BossLead : 0);
    if (!d.waitFrames && countdown <= 0) return false;
    std::fill(std::begin(s.kart.scale), std::end(s.kart.scale), NeutralScale);
    d.pathSpeed = 0;
    if (d.waitFrames) --d.waitFrames;
    return true;
}

void leaveStart(RobotStep& s) {
    constexpr i32 FrontRow = 3, StartBoost = 720, StartFire = 384;
    constexpr u32 OneInFour = 0xC0;
    Driver& d = s.d;
    // The flag lets the start boost and the boss's voice line happen only once.
    if (d.robotFlags & RobotFlag::Started) return;
    d.robotFlags |= RobotFlag::Started;
    bool boost = isBoss(d);
    if (boost) VoiceLine_Request(0, num(CharacterId::Zyrox), VoiceLineEveryone);
    // Both bits of the mask are clear in one of four values, so karts in grid slots 0 to 2 get the
    // boost with a chance of 1 in 4. The boss keeps its boost whatever is drawn.
    if (Game().race.gridSlots[d.driverId & 7] < FrontRow) boost |= !(GameRng_Step(Globals().menuRngState) & OneInFour);
    if (boost) Kart_AddTurbo(&d, StartBoost, TurboFlag::UpToAmount, StartFire);
}

void readLane(RobotStep& s) {
    Driver& d = s.d;
    struct Mark {
        u32 lane, kart;
    };
    static constexpr Mark Marks[] = {{NavFlag::SkidRear, KartFlag::SkidRear}, {NavFlag::SkidFront, KartFlag::SkidFront}, {NavFlag::Echo, KartFlag::Echo}};
    // Sets or clears each mark, so a mark from an earlier part of the lane doesn't stay on.
    for (const Mark& mark : Marks) d.kartFlags = s.flags & mark.lane ? d.kartFlags | mark.kart : d.kartFlags & ~mark.kart;
    d.terrain = &Surface_For((s.from->flags & NavFlag::TerrainMask) >> NavFlag::TerrainShift);
    if (s.from->extra & NavExtra::Reflecting) {
        s.kart.flags |= InstanceFlag::Reflection;
        s.kart.splitHeight = s.from->position.y;
    }
    // The low four bits of `extra` are the brightness to blend towards, in steps of 256: 15 gives
    // 3840. Points with a scripted jump or a reflection leave the fade as it is, and so do ghosts.
    if (!(s.from->extra & (NavExtra::ScriptedJump | NavExtra::Reflecting)) && s.thread->modelIndex != Model::GhostKart)
        s.kart.fade = i16(Math_BlendForFrameRate(s.kart.fade, (s.from->extra & 15) << 8, 100, 156));
}

void tumble(RobotStep& s) {
    constexpr i32 Centre = 32, Lift = 32;
    Matrix turn;
    Matrix_FromAngles(turn, {i16(s.d.robotHitTimer * perFrame(256)), i16(s.d.robotHitTimer * perFrame(224)), 0});
    Matrix& kart = s.kart.matrix;
    // The up axis is copied before the turn, because Matrix_Compose overwrites the matrix. The
    // shifts below then keep a point 32 units up this axis in place, so the kart spins about its
    // middle and not its wheels; 4096 stands for 1.0. Lift raises it by another 32.
    const SVec3 before{kart.m[0][1], kart.m[1][1], kart.m[2][1]};
    Matrix_Compose(kart, kart, turn);
    kart.t.x += (before.x - kart.m[0][1]) * Centre / 4096;
    kart.t.y += (before.y - kart.m[1][1]) * Centre / 4096 + Lift;
    kart.t.z += (before.z - kart.m[2][1]) * Centre / 4096;
}

void noteGround(Driver& d) {
    const CollQuery& query = Coll_SearchColumn(Coll_Whole(d.position), {.above = 64, .below = 256, .excluded = 0});
    // Without a hit the last block stays, so a kart in the air keeps the ground it left.
    if (query.quadHits) d.quadUnder = query.hitQuad;
}

void endFrame(RobotStep& s) {
    Driver& d = s.d;
    // Objects are tested only where the lane asks for it, or when a hit or push may have taken the
    // kart off its usual path.
    if ((s.extra & NavExtra::TestInstances) || (d.robotFlags & (RobotFlag::Returning | RobotFlag::Pushed))) Robot_TouchObjects(s.thread);
    if (s.flags & NavFlag::WaterSplit) s.kart.flags |= InstanceFlag::WaterSplit;
    Kart_UpdateBodyPose(s.thread, &d);
    Matrix_FromUpAndYaw(d.bodyMatrix, d.upVector, d.headingYaw);
    Kart_UpdateSteerAnimation(s.thread, &d);
    if ((d.robotFlags & RobotFlag::HitReaction) && d.hitKind == RobotReaction::Tumble) tumble(s);
    if (!(d.robotFlags & RobotFlag::NoEffects)) Kart_EffectsStep(s.thread, &d);
    // The signed difference takes the short way round the circle of 4096. With heading 10 and
    // smoothYaw 4090 the turn is 16, and if frames(8) is 8, smoothYaw moves by 2 to 4092.
    const i32 turn = Angle_Signed(d.headingYaw - d.smoothYaw);
    d.yawDelta = i16(-turn);
    d.smoothYaw = i16((d.smoothYaw + turn / frames(8)) & 4095);
    if (isHuman(*s.thread)) noteGround(d);
}
}  // namespace

// Runs the steps of one frame on a shared RobotStep, in a fixed order: timers and hits, speed,
// movement along the lane, then pose and effects. A step that returns false hands the kart to a
// rescue and ends the frame there, so Robot_Publish and endFrame don't run.
void Robot_DriveUpdate(Thread* thread) {
    Driver* const driver = Thread_Object<Driver>(thread);
    if (!driver || !driver->kartInstance) return;
    if (!driver->navFrame) return Kart_UpdateBodyPose(thread, driver);  // on a level without lanes the kart stands still
    RobotStep s{.thread = thread, .d = *driver, .kart = *driver->kartInstance, .ticks = Game().frameTicks};
    beginFrame(s);
    wearTyres(s.d);
    Robot_FindSegment(s);
    meetKarts(s);
    // A waiting kart skips only the start, branch and speed steps. It still falls, lands and
    // reacts to hits.
    if (!waits(s)) {
        leaveStart(s);
        Robot_TakeBranch(s);
        Robot_ChooseSpeed(s);
    }
    Robot_Fall(s);
    if (!Robot_Advance(s)) return Robot_RescueFindFrame(thread);
    readLane(s);
    Robot_Boost(s);
    // Robot_Land is called only if the kart could be placed on the lane.
    if (!Robot_PlaceOnLane(s) || !Robot_Land(s)) return Robot_RescueFindFrame(thread);
    if (!Robot_React(s)) return Robot_RescueStart(thread);
    Robot_Jump(s);
    Robot_Turn(s);
    Robot_Publish(s);
    endFrame(s);
}

void Robot_TouchObjects(Thread* thread) {
    constexpr i32 Radius = 25;
    const Driver& d = *Thread_Object<Driver>(thread);
    CollQuery& query = Scratch().collision.query;
    // The query lies in the shared scratchpad and still holds values from its last use, so it is
    // cleared before it is filled.
    query = {};
    query.radius = Radius;
    query.searchFlags = CollSearch::Instances;
    query.testModel = Model::RobotKart;
    query.mesh = Coll_LevelMesh();
    if (!query.mesh) return;
    // Positions lose their 8 fraction bits, and the centre is raised by the radius so that the
    // sphere rests on the ground instead of being half below it.
    const auto centre = [](const LVec3& at) { return SVec3{i16(at.x >> 8), i16((at.y >> 8) + Radius), i16(at.z >> 8)}; };
    // Sweeps between the present and the previous position, so that a fast kart doesn't pass
    // through an object between two frames.
    Coll_StartSweptQuery(centre(d.position), centre(d.previousPosition), query);
    // Each link may be missing: nothing hit, no definition behind the hit, no live object, or no
    // touch handler for its model. In these cases nothing happens.
    InstanceDef* const touched = query.hitInstance ? query.hitInstance->owner.get() : nullptr;
    Instance* const object = touched ? touched->live.get() : nullptr;
    if (!object || !object->model) return;
    if (const auto touch = ModelType_For(object->model->id).touch) touch(object, thread, &query);
}
