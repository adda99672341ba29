// Which karts are on a level's lanes, and how karts change between lanes.
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/log.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/fixed_math.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/kart_sound.h"
#include "game/world/camera/camera_intro.h"
#include "game/world/kart/kart_progress.h"
#include "game/world/race/checkpoints.h"
#include "game/world/robot/robot.h"
#include "game/world/robot/robot_hits.h"
#include "game/world/robot/robot_step.h"
#include "game/world/weapons/mask.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

using namespace ids;

namespace {
// Binds a level's lanes, keeps a list of karts per lane and moves karts along the segments between
// two frames. `Robot_BindLanes` must run first, since the rest reads lanes through `Lane_At`,
// which gives an empty lane for one that wasn't bound. `enterLane` keeps list, lane number and
// `navFrame` in step; its callers then reset `navProgress` and build a return frame, a temporary
// first frame at the kart's own place. In a step, `Robot_FindSegment` sets both ends of the
// segment, which `Robot_TakeBranch` and `Robot_Advance` then read and change.
constexpr i32 Lanes = 3;

// Frames hold 16-bit places, so a kart far outside stays at the edge instead of wrapping to the
// other side: 36864 becomes 32767, where a plain cast would give -28672.
i32 clampPlace(i32 value) { return std::clamp(value, -0x8000, 0x7FFF); }
SVec3 placeOf(const Driver& d) { return {i16(clampPlace(d.position.x >> 8)), i16(clampPlace(d.position.y >> 8)), i16(clampPlace(d.position.z >> 8))}; }

void enterLane(Driver& d, i32 lane, NavFrame* frame) {
    GameList* const lists = Globals().navRobots;
    // Must come before `navPath` changes, since the old number chooses the list that the kart
    // leaves. The remainder keeps the index within the three lists.
    List_Unlink(lists[d.navPath % Lanes], &d.robotNode);
    List_PushFront(lists[lane], &d.robotNode);
    d.navPath = u8(lane);
    d.navFrame = frame;
}

i64 squaredDistance(const SVec3& a, const SVec3& b) {
    // 64 bits, because two 16-bit places can differ by 65535, and the square of that doesn't fit
    // into 32.
    const i64 x = a.x - b.x, y = a.y - b.y, z = a.z - b.z;
    return x * x + y * y + z * z;
}

NavFrame* nearestFrame(const Lane& lane, const SVec3& at) {
    NavFrame* best = lane.first;
    for (NavFrame* frame = lane.first; frame < lane.first + lane.count; ++frame)
        if (squaredDistance(frame->position, at) < squaredDistance(best->position, at)) best = frame;
    return best;
}

// A missing lane counts as infinitely far and so is never chosen; -1 means that the level has no
// lane. Height counts too, so a lane on a bridge above the kart can lose to one beside it.
i32 nearestLane(const SVec3& at) {
    i32 best = -1;
    i64 nearest = INT64_MAX;
    for (i32 i = 0; i < Lanes; ++i) {
        const Lane lane = Lane_At(i);
        const i64 distance = lane ? squaredDistance(nearestFrame(lane, at)->position, at) : INT64_MAX;
        if (distance < nearest) nearest = distance, best = i;
    }
    return best;
}

NavFrame* frameAhead(const Lane& lane, const SVec3& at) {
    // With the nearest frame itself as target, the kart might have to drive backwards. Five frames
    // on, the way back leads forwards along the lane.
    constexpr i32 Ahead = 5;
    NavFrame* frame = nearestFrame(lane, at);
    for (i32 i = 0; i < Ahead; ++i) frame = lane.after(frame);
    return frame;
}

bool joinLane(Driver& d, bool atStart) {
    const i32 number = nearestLane(placeOf(d));
    // Nothing has been changed yet, so a kart without a lane keeps its state.
    if (number < 0) return false;
    enterLane(d, number, frameAhead(Lane_At(number), placeOf(d)));
    d.navProgress = 0;
    d.pathPos = d.position;
    d.groundY = d.position.y;
    Robot_BuildReturnFrame(d, atStart);
    return true;
}

i32 laneStillThere(i32 number) {  // `number` if this lane exists, else another lane; -1: none
    // Tries the lanes downwards and wraps around: for 1 the order is 1, 0, 2.
    for (i32 back = 0; back < Lanes; ++back)
        if (const i32 lane = (number + Lanes - back) % Lanes; Lane_At(lane)) return lane;
    return -1;
}

bool isOnCustomTrack() { return CustomTrack_AppliesToLevel(Game().levelId); }

// On a custom track a branch may lead to a frame behind the kart. Returns `index` if no frame ahead is found.
i32 frameStillAhead(const Lane& lane, i32 index, const SVec3& at) {
    constexpr i32 Tries = 17;
    // A lane of one frame has no direction to test, and an index past the end is handed back as it
    // is.
    if (std::max(index, 1) >= lane.count) return index;
    for (i32 i = 0; i < Tries && i < lane.count; ++i) {
        const i32 j = (index + i) % lane.count;
        // The sign of this product tells whether the frame lies before or behind the kart, seen
        // along the lane; height is ignored. With a kart at x = 100, a frame at 160 and the next
        // at 260, it is 60 * 100, so the frame is ahead. With the kart at 200 it is -40 * 100, and
        // the next frame is tried.
        const SVec3 &from = lane.first[j].position, &to = lane.after(&lane.first[j])->position;
        if (i64(from.x - at.x) * (to.x - from.x) + i64(from.z - at.z) * (to.z - from.z) > 0) return j;
    }
    return index;
}

bool branch(RobotStep& s, bool search) {
    const NavBranch to = Nav_BranchOf(s.to->branch);
    const Lane lane = Lane_At(to.lane);
    i32 index = to.frame;
    // Level data may name a lane that wasn't bound or a frame past its end; the kart then stays on
    // its lane.
    if (!lane || index >= lane.count) return false;
    if (search) index = frameStillAhead(lane, index, placeOf(s.d));
    enterLane(s.d, to.lane, &lane.first[index]);
    s.d.navProgress = 0;
    Robot_BuildReturnFrame(s.d, false);
    // The step still points at the old lane, and `Robot_Advance` would go on there.
    Robot_FindSegment(s);
    return true;
}

const Driver* nextOnLane(const Driver& d, i32& gap) {
    const Lane lane = Lane_At(d.navPath);
    const Driver* next = nullptr;
    // Also the limit of the search: a kart 1000 or more frames ahead isn't found.
    gap = 1000;
    for (ListNode* node = Globals().navRobots[d.navPath].first; node; node = node->next) {
        const Driver* const other = Robot_DriverOf(node);
        if (other == &d || !other->navFrame) continue;
        i32 frames = i32(other->navFrame.get() - d.navFrame.get());
        // Lanes are closed rounds. From frame 95 of 100 to frame 2 it is -93 + 100 = 7 frames.
        if (frames < 0) frames += lane.count;
        if (frames < gap) gap = frames, next = other;
    }
    return next;
}

bool isBlocked(const Driver& d) {
    constexpr i32 Close = 3, CloseWay = 511;
    i32 gap;
    const Driver* const next = nextOnLane(d, gap);
    if (!next || gap >= Close) return false;
    i32 way = d.distanceToFinish - next->distanceToFinish;
    // The next kart is already past the finish line. With 200 left for this kart, 19900 for the
    // next and a lap of 20000, the way is -19700 + 20000 = 300, which is close enough to block.
    if (way < 0) way += Track_LapLength(Game().level);
    return way <= CloseWay;
}
}  // namespace

void Robot_BindLanes(const LevelHeader* level) {
    GameGlobals& g = Globals();
    const ConsolePtr<NavPath>* const paths = level ? Level_Part(level, level->lanes, Lanes) : nullptr;
    for (i32 i = 0; i < Lanes; ++i) {
        List_Clear(g.navRobots[i]);
        // Cleared before the checks, so that a lane that fails them is empty and doesn't keep
        // pointers into the level before.
        g.navHeader[i] = nullptr;
        g.navFirstFrame[i] = nullptr;
        NavPath* const path = paths ? Level_Part(level, paths[i]) : nullptr;
        // A segment needs two ends, so a lane with fewer than two frames isn't bound.
        if (!path || path->magic != NavMagic || path->frameCount < 2) continue;
        const u32 frames = paths[i].raw + u32(sizeof(NavPath));
        // Tests the whole array behind the header, since walks along the lane trust `frameCount`.
        if (!Level_Pointer(level, frames, std::size_t(path->frameCount) * sizeof(NavFrame))) continue;
        g.navHeader[i] = path;
        g.navFirstFrame[i] = reinterpret_cast<NavFrame*>(path + 1);
    }
}

Lane Lane_At(i32 number) {
    // As an unsigned number, -1 is huge, so one comparison rejects both ends of the range.
    if (u32(number) >= u32(Lanes) || !Globals().navHeader[number]) return {};
    return {Globals().navFirstFrame[number], Globals().navHeader[number]->frameCount};
}

void Robot_BuildReturnFrame(Driver& d, bool atStart) {
    constexpr i32 QuarterTurnByte = 64, Behind = 128;
    const NavFrame& target = *d.navFrame;
    NavFrame& start = d.returnFrame;
    // The new frame starts at the kart's real place; an old offset would be added to it a second
    // time.
    d.pushOffset = {};
    start = {};
    start.position = placeOf(d);
    start.branch = 0xFFFF;
    const i32 x = target.position.x - start.position.x, y = target.position.y - start.position.y, z = target.position.z - start.position.z;
    const i32 flat = Math_LengthFixed(x, 0, z);
    // The flat way is for a kart in the air, the way including height for one on the ground. Both
    // are capped to fit 16 bits.
    start.airLength = i16(std::min(flat, 0x7FFF));
    start.groundLength = i16(std::min(Math_LengthFixed(x, y, z), 0x7FFF));
    // Angles have 4096 steps to a turn, frames store 256, so 1024 becomes 64, a quarter turn.
    start.pitch = u8(Math_Atan2(y, flat) >> 4);
    if (atStart) {
        start.yaw = u8((Game().level->start[0].angles.y >> 4) + QuarterTurnByte);
    } else {
        // Straight above or below the target there is no direction to compute.
        start.yaw = u8(x || z ? Math_Atan2(x, z) >> 4 : Behind);
        start.zone = target.zone;
        start.flags = target.flags;
    }
    d.robotFlags |= RobotFlag::Returning;
    // Sets all yaws together, so that the kart doesn't first turn out of an old direction.
    d.rotation.y = d.headingYaw = d.moveYaw = d.pathYaw = d.smoothYaw = i16(Nav_Angle(start.yaw));
}

void Robot_StartOnLane(Driver& d) {
    // Must come before `joinLane`, which sets `Returning` through the return frame.
    d.robotFlags = 0;
    d.waitFrames = 0;
    d.pathSpeed = d.vertSpeed = 0;
    d.steerOffset = d.spinAngle = d.turnLean = d.bodyLean = d.driftTime = d.driftStage = 0;
    d.pushVel = {};
    joinLane(d, true);
}

i32 Nav_RestoreBotsToLanes() {
    i32 restored = 0;
    for (const Ptr<Driver>& slot : Game().drivers) {
        Driver* const d = slot.get();
        if (!d || !(d->kartFlags & KartFlag::ComputerDriven) || d->navPath >= Lanes) continue;
        const i32 lane = laneStillThere(d->navPath);
        // No lane is left, so this kart stays as it is and isn't counted.
        if (lane < 0) continue;
        enterLane(*d, lane, nearestFrame(Lane_At(lane), placeOf(*d)));
        d->navProgress = 0;
        Robot_BuildReturnFrame(*d, false);
        ++restored;
    }
    if (restored) ApLog_Print("[AP NAVREC] restore: %d bot(s) put on the nearest node of their lane\n", restored);
    return restored;
}

// Takes back what `leaveTrack` in robot_hits.cpp did to the kart's instance, and lets the mask's
// time run out.
static void leaveRescue(Driver& d) {
    if (d.maskObject) Thread_Object<MaskObject>(d.maskObject)->timeLeft = 0;
    if (!d.kartInstance) return;
    d.kartInstance->flags &= ~InstanceFlag::Hidden;
    if (Thread* const thread = d.kartInstance->thread) thread->flags &= ~ThreadFlag::NoContact;
}

void Robot_ConvertDriver(Driver& d) {
    Kart_FinalizeRaceStats(&d);
    // Read before the fields are overwritten; the old state is needed at the end. A kart that was
    // reversing goes on forwards at the same speed.
    const i32 speed = std::abs(d.speed), state = d.kartState;
    const bool human = !(d.kartFlags & KartFlag::ComputerDriven);
    if (!joinLane(d, false)) return;
    d.robotFlags = RobotFlag::Returning | RobotFlag::Started;
    d.reserves = d.turboSpeed = d.turboGlow = d.driftTime = d.driftStage = 0;
    d.vertSpeed = d.velocity.y;
    d.pathSpeed = speed;
    d.pushVel = {};
    d.steerOffset = d.spinAngle = d.turnLean = d.bodyLean = 0;
    d.waitFrames = 0;
    d.kartState = KartState::Driving;
    // The callbacks of the former control must not run beside `Robot_DriveUpdate`; the engine
    // sound is put back.
    std::fill(std::begin(d.steps), std::end(d.steps), nullptr);
    d.steps[DriverSlot::EngineSound] = callback<Kart_EngineSoundCallback>;
    if (Game().level && (Game().level->flags & LevelFlag::NodeRespawn)) {
        const SVec3& at = d.navFrame->position;
        d.position = d.pathPos = {at.x << 8, at.y << 8, at.z << 8};
        // Built again, since the first one starts at the old place. Its length is now 0, so
        // `Robot_Advance` moves on to the lane at once.
        Robot_BuildReturnFrame(d, false);
    }
    constexpr u32 Slides = KartFlag::Sliding | 0x4;
    d.kartFlags = (d.kartFlags | KartFlag::ComputerDriven) & ~Slides;
    if (human && d.driverId < Game().playerCount) {
        RaceCamera& camera = Game().cameras[d.driverId & 3];
        camera.flags &= ~CameraFlag::LookBack;
        if (d.kartFlags & KartFlag::Finished) Camera_ChooseIntro(camera, d);
    }
    if (state == KartState::MaskGrabbed) leaveRescue(d);
    if (d.kartInstance && d.kartInstance->thread) Thread_SetUpdate(d.kartInstance->thread, callback<Robot_DriveUpdate>);
    // The hit comes last, because the lines above have cleared the reaction and set the speed that
    // it divides. Without an attacker nobody gets the hit counted.
    if (state == KartState::Spinning) Robot_ApplyHit(&d, HitKind::SpinOut, nullptr, HitReason::Other);
    if (state == KartState::Blasted) Robot_ApplyHit(&d, HitKind::BlownUp, nullptr, HitReason::Other);
}

void Robot_FindSegment(RobotStep& s) {
    // On the way back `navFrame` is the end of the segment, otherwise its beginning.
    const bool returning = s.d.robotFlags & RobotFlag::Returning;
    s.from = returning ? &s.d.returnFrame : s.d.navFrame.get();
    s.to = returning ? s.d.navFrame.get() : Lane_At(s.d.navPath).after(s.d.navFrame);
}

void Robot_TakeBranch(RobotStep& s) {
    constexpr i32 NoChangeFrames = 450;
    Driver& d = s.d;
    const bool branches = s.to->branch < NavNoBranch;
    // A wanted branch goes before overtaking: until a frame leads to `branchPath`, the kart takes
    // no other branch.
    if ((d.robotFlags & RobotFlag::BranchWanted) && !(d.robotFlags & RobotFlag::BranchTaken)) {
        if (branches && Nav_BranchOf(s.to->branch).lane == d.branchPath && branch(s, isOnCustomTrack())) d.robotFlags |= RobotFlag::BranchTaken;
        return;
    }
    if (!branches || (d.robotFlags & RobotFlag::Returning) || Game().race.frameCount <= frames(NoChangeFrames)) return;
    // Overtaking: a kart close behind another one on its lane changes to the lane that branches
    // off here.
    if (isBlocked(d)) branch(s, false);
}

bool Robot_Advance(RobotStep& s) {
    Driver& d = s.d;
    const Lane lane = Lane_At(d.navPath);
    const NavFrame *const from = s.from, *const to = s.to;
    s.grounded = d.kartFlags & KartFlag::OnGround;
    s.length = std::max<i32>(s.grounded ? from->groundLength : from->airLength, 0);
    s.flags = from->flags;
    s.extra = from->extra;
    s.jump = -1;
    // Uses up whole segments. With 700 units of progress and lengths of 300, the kart ends 100
    // units into the third segment.
    for (i32 left = lane.count; d.navProgress >> 8 >= s.length; --left) {
        if (!left) {  // a whole round hasn't used up the kart's way, so the lane has no length
            s.from = from, s.to = to;
            s.length = d.navProgress = 0;
            break;
        }
        d.navProgress -= s.length << 8;
        const NavFrame* const next = lane.after(s.to);
        // Here the kart is already lower than the lane goes on. False leaves `navFrame` unchanged.
        if ((s.to->flags & NavFlag::SafeGroundEnds) && d.pathPos.y >> 8 < next->position.y) return false;
        // Collected over the frames passed, so that a fast kart doesn't miss a jump or boost on a
        // frame it skips.
        s.flags |= s.to->flags;
        s.extra |= s.to->extra;
        if (s.to->extra & NavExtra::ScriptedJump) s.jump = s.to->extra & 15;
        if (d.robotFlags & RobotFlag::BranchTaken) d.robotFlags &= ~(RobotFlag::BranchWanted | RobotFlag::BranchTaken);
        d.robotFlags &= ~RobotFlag::Returning;
        s.steep |= Nav_IsSteep(*s.to);
        // The lane's slope counts only while the kart rolls; in the air or on a steep part the
        // flat length is used.
        s.length = std::max<i32>(s.steep || !s.grounded ? s.to->airLength : s.to->groundLength, 0);
        s.from = s.to;
        s.to = next;
    }
    // While the kart returns, `navFrame` must remain its target.
    if (!(d.robotFlags & RobotFlag::Returning)) d.navFrame = const_cast<NavFrame*>(s.from);
    return true;
}
