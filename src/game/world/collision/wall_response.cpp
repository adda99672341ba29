#include "game/world/collision/wall_response.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/sound.h"
#include "game/engine/controller.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/rumble.h"
#include "game/engine/sound/sound.h"
#include "game/engine/transform.h"
#include "game/world/collision/collision_block.h"
#include "game/world/kart/kart_states.h"
#include <cstdlib>

namespace {
using namespace ids;

constexpr i32 One = 4096;
constexpr i32 SlowSpeed = 767;               // forwards or sideways; faster karts aren't pushed away from a block's edge
constexpr i32 HeavyImpact = -0x140000 >> 9;  // speed into a surface, as a number below 0
// A kart only bounces off if its speed into the surface, together with this frame's pushes, is beyond HardImpact (below 0: into the surface), and the level
// part of this sum is above HardSpeed.
constexpr i32 HardImpact = -5119, HardSpeed = 5120;
constexpr i32 FarWall = 256000, WallFrames = 240;
constexpr i32 LeastSlide = 255;

i64 dot(const SVec3& n, const LVec3& v) { return i64(n.x) * (v.x >> 3) + i64(n.y) * (v.y >> 3) + i64(n.z) * (v.z >> 3); }
LVec3 scaled(const SVec3& n, i64 factor) { return {i32(n.x * factor / One), i32(n.y * factor / One), i32(n.z * factor / One)}; }

// Direction in which a contact pushes the kart: usually the surface's normal. A slow kart can also be pushed away from the edge of a floor block.
SVec3 normalOf(const Driver& driver, const CollQuery& contact) {
    const LevelBlock* const block = contact.hitQuad;
    const bool onEdge = (driver.kartFlags & KartFlag::OnGround) && !(driver.kartFlags & KartFlag::Airborne) && block && (block->quadFlags & QuadFlag::Floor) &&
                        contact.hitRegion != TriangleRegion::Inside && block != driver.quadUnder.get() && std::abs(driver.forwardSpeed) <= SlowSpeed &&
                        std::abs(driver.sideSpeed) <= SlowSpeed;
    const SVec3 &centre = contact.targetCopy, &point = contact.hitPoint;
    SVec3 away{i16(centre.x - point.x), i16(centre.y - point.y), i16(centre.z - point.z)};
    if (!onEdge || !Vec_Normalize(away)) return contact.hitNormal;
    return away;
}

void rememberWall(Driver& driver, const SVec3& normal, i32 depth) {
    if (driver.wallTimer ? depth > driver.wallDepth : depth >= FarWall) return;
    driver.wallDepth = depth;
    driver.wallNormal = normal;
    driver.wallTimer = WallFrames;
}

// Gives back the speed that a driving kart loses by a contact with the ground, at most once in a frame.
void keepSpeedOnGround(const Driver& driver, CollQuery& contact, const SVec3& normal, LVec3& velocity) {
    const LevelBlock* const block = contact.hitQuad;
    if ((contact.searchFlags & CollSearch::SpeedKept) || driver.kartState == KartState::Standing || !(driver.kartFlags & KartFlag::OnGround) || !block ||
        !(block->quadFlags & QuadFlag::Floor))
        return;
    const i32 length = Math_LengthFixed(velocity.x, velocity.y, velocity.z);
    if (length <= LeastSlide || driver.speed <= 0) return;
    contact.searchFlags |= CollSearch::SpeedKept;
    const auto turned = [&](i32 v, i16 n) { return i32(i64(v) * driver.speed / length) - n / 2; };
    velocity = {turned(velocity.x, normal.x), turned(velocity.y, normal.y), turned(velocity.z, normal.z)};
}

// True: the kart has driven fast into a wall or an object. Falling on the ground doesn't count.
bool isHard(const Driver& driver, const SVec3& normal, i32 into, i32 speedBefore, const ImpactResponse& response) {
    if (!(response.flags & ImpactFlag::Bump) || into >= HardImpact) return false;
    const LVec3 impact = scaled(normal, into);
    const SVec3& up = driver.upVector;
    const i64 rise = (i64(impact.x) * up.x + i64(impact.y) * up.y + i64(impact.z) * up.z) / One;
    const i64 size = i64(into) * into, level = size - rise * rise;
    if (level <= i64(HardSpeed) * HardSpeed) return false;
    const i64 least = i64(Math_Sin(response.angleLimit)) * speedBefore / One;
    return size > least * least;
}

void bump(Driver& driver, Thread* thread) {
    if (driver.kartState != KartState::MaskGrabbed) Pad_SetWheelForce(driver, (driver.reserves > 0 ? WheelPullB : WheelPullA) + 15, 96);
    Sound_PlayEffectEcho(Sound::WallBump, SoundRetrigger, driver.kartFlags & KartFlag::Echo);
    Pad_SetRumbleA(driver, 8, 0);
    Pad_SetRumbleB(driver, 8, 127);
    if (Instance* const kart = driver.kartInstance) kart->animIndex = 2, kart->animFrame = 0;
    Kart_EnterBumpedState(thread, &driver);
}
}  // namespace

int Kart_RespondToContact(Driver& driver, Thread* thread, CollQuery& contact, const ImpactResponse& response, LVec3& velocity) {
    const SVec3 normal = normalOf(driver, contact);
    const i32 into = i32(dot(normal, velocity) >> 9) - contact.pushCount;
    if (into >= 0) return 0;
    if (into + contact.pushCount < HeavyImpact) driver.kartFlags |= KartFlag::DriftStage;
    if (!(response.flags & ImpactFlag::NoWall)) driver.kartFlags |= KartFlag::OnWall;
    if (!(response.flags & ImpactFlag::KeepDrift)) driver.driftCounter = driver.driftTimer = 0;
    rememberWall(driver, normal, response.depth);
    if (!(response.flags & ImpactFlag::Respond)) return 0;

    const i32 speedBefore = Math_LengthFixed(velocity.x, velocity.y, velocity.z);
    const LVec3 lost = scaled(normal, into);
    velocity = {velocity.x - lost.x, velocity.y - lost.y, velocity.z - lost.z};
    keepSpeedOnGround(driver, contact, normal, velocity);
    if (!isHard(driver, normal, into, speedBefore, response)) return 1;
    if (driver.kartState == KartState::MaskGrabbed && response.angleLimit) return 1;
    bump(driver, thread);
    return 2;
}
