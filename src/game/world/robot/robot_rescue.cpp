// Puts a computer kart that has fallen, or was eaten, back on its lane.
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_body.h"
#include "game/world/kart/kart_effects.h"
#include "game/world/kart/kart_progress.h"
#include "game/world/robot/robot.h"
#include "game/world/robot/robot_step.h"
#include "game/world/weapons/mask.h"

#include <cstring>

using namespace ids;

namespace {
// At 16 per tick, Robot_RescueDescend needs 65536 / 16 = 4096 ticks for this height.
constexpr i32 DropHeight = 256 << 8;
constexpr i16 MaskStays = 1;  // in MaskObject::flags: the mask is at MaskObject::place, not beside the kart

struct SafeZone {  // karts that fall in zone `fallen` return to a zone from `first` to `last`
    u8 fallen, first, last;
};
constexpr SafeZone AsphaltZones[] = {{0x94, 131, 133}, {0xA0, 127, 129}};

// Null means that the general rule in isSafe applies: on other levels, and for zones that the
// table doesn't list.
const SafeZone* safeZone(const Driver& d) {
    if (std::strncmp(Game().levelName, "asphalt2", sizeof Game().levelName) != 0) return nullptr;
    for (const SafeZone& zone : AsphaltZones)
        if (zone.fallen == d.zoneByte) return &zone;
    return nullptr;
}

// With a table entry only the zone range counts, both ends included, and NoRescue is ignored.
// Otherwise the frame has to lie outside the zone in zoneByte and must not carry NoRescue.
bool isSafe(const NavFrame& frame, const Driver& d, const SafeZone* zone) {
    if (zone) return frame.zone >= zone->first && frame.zone <= zone->last;
    return frame.zone != d.zoneByte && !(frame.flags & NavFlag::NoRescue);
}

// Clears what would disturb the new start: a leftover pushOffset would shift the position in
// Robot_Publish, and clockTicks would make the kart sway. OnGround is set although the kart still
// hangs in the air, so that driving resumes with the ground rules.
void forgetFall(Driver& d) {
    d.robotFlags &= ~(RobotFlag::Returning | RobotFlag::HitReaction | RobotFlag::NoEffects | RobotFlag::Pushed | RobotFlag::BranchWanted);
    d.pushOffset = d.pushVel = {};
    d.steerOffset = d.clockTicks = d.reserves = d.effectTimerA = d.turboGlow = d.spinAngle = 0;
    d.vertSpeed = d.pathSpeed = 0;
    d.speed = d.forwardSpeed = 0;
    d.velocity = {};
    d.kartFlags = (d.kartFlags & ~(KartFlag::Airborne | KartFlag::Held40)) | KartFlag::OnGround;
}

// Outside a race, or in a hub, maskObject becomes null and the kart descends without a mask. The
// later steps therefore test the pointer.
void callMask(Driver& d) {
    constexpr i32 Time = 7680;
    if (Game().overlayIndex != Overlay::Race || (Game().gameMode & GameMode::Hub)) {
        d.maskObject = nullptr;
        return;
    }
    d.maskObject = Kart_BirthMaskWeapon(&d, true);  // if the kart already has a mask, this is the same one
    d.kartFlags &= ~KartFlag::MaskOn;               // a mask that carries a kart doesn't protect the kart
    if (!d.maskObject) return;
    MaskObject& mask = *Thread_Object<MaskObject>(d.maskObject);
    mask.flags |= MaskStays;
    mask.timeLeft = Time;
}

// Does nothing without a mask. Dropping the pointer last means that a second call, or the next
// rescue, doesn't touch this mask again.
void releaseMask(Driver& d) {
    constexpr i16 FullSize = 4096;
    if (!d.maskObject) return;
    MaskObject& mask = *Thread_Object<MaskObject>(d.maskObject);
    mask.flags &= ~MaskStays;
    mask.size = FullSize;
    mask.timeLeft = 0;
    d.maskObject = nullptr;
}

// Runs once per update until the kart reaches pathPos.y, which Robot_RescueStart has set. The mask
// follows in whole world units, hence the shifts by 8.
void Robot_RescueDescend(Thread* thread) {
    constexpr i32 Sinks = 16;  // how far the kart sinks in one tick, in 1/256 of a world unit
    Driver& d = *Thread_Object<Driver>(thread);
    if (d.pathPos.y < d.position.y) {
        d.kartState = KartState::MaskGrabbed;
        d.position.y -= Game().frameTicks * Sinks;
        if (d.maskObject) Thread_Object<MaskObject>(d.maskObject)->place = {i16(d.position.x >> 8), i16(d.position.y >> 8), i16(d.position.z >> 8)};
        Kart_UpdateBodyPose(thread, &d);
        Kart_UpdateSteerAnimation(thread, &d);
        Kart_EffectsStep(thread, &d);
        return;
    }
    releaseMask(d);
    d.kartState = KartState::Revving;
    d.effectTimerA = d.clockTicks = 0;
    // The last step can sink below the lane, by up to 512 with 32 ticks in a frame, so the height
    // is set exactly before Robot_DriveUpdate takes over.
    d.position.y = d.previousPosition.y = d.pathPos.y;
    Thread_SwitchUpdate(thread, callback<Robot_DriveUpdate>);
}
}  // namespace

// Walks back frame by frame from the present one and leaves the result in navFrame, where
// Robot_RescueStart reads it. If no frame qualifies, the walk goes full circle and ends on the
// frame where it began.
void Robot_RescueFindFrame(Thread* thread) {
    Driver& d = *Thread_Object<Driver>(thread);
    const Lane lane = Lane_At(d.navPath);
    const SafeZone* const zone = safeZone(d);
    NavFrame* frame = d.navFrame;
    // goes back to safe ground, but at most once round the lane
    for (i32 left = lane.count; left > 0 && !isSafe(*frame, d, zone); --left) frame = lane.before(frame);
    d.navFrame = frame;
    Robot_RescueStart(thread);
}

void Robot_RescueStart(Thread* thread) {
    Driver& d = *Thread_Object<Driver>(thread);
    const NavFrame& from = *d.navFrame;
    const SVec3 &a = from.position, &b = Lane_At(d.navPath).after(&from)->position;
    // Halfway to the next frame, in 1/256 of a world unit: x of 100 and 300 gives 200 << 8 =
    // 51200. navProgress below is set to half the segment length to match.
    const LVec3 middle{(a.x + (b.x - a.x) / 2) << 8, (a.y + (b.y - a.y) / 2) << 8, (a.z + (b.z - a.z) / 2) << 8};
    Kart_SetDistance(d, 0, 0, -1, nullptr);
    forgetFall(d);
    d.kartState = KartState::MaskGrabbed;
    d.navProgress = from.airLength / 2 << 8;
    d.pathPos = d.previousPosition = middle;
    d.groundY = middle.y;
    d.rotation = {i16(Nav_Angle(from.pitch)), i16(Nav_Angle(from.yaw)), i16(Nav_Angle(from.roll))};
    d.headingYaw = d.yawShown = d.pathYaw = d.rotation.y;
    if (thread->modelIndex != Model::GhostKart) thread->flags &= ~ThreadFlag::NoContact;
    d.kartInstance->flags &= ~InstanceFlag::Hidden;
    // Only the shown position starts higher; pathPos stays on the lane as the goal of the descent.
    // callMask comes after forgetFall, which resets the kart's flags and timers.
    d.position = {middle.x, middle.y + DropHeight, middle.z};
    callMask(d);
    Thread_SwitchUpdate(thread, callback<Robot_RescueDescend>);
}
