/*
 * Plays the sounds, particles, skid marks and controller feedback of a kart, driven by one
 * Kart_EffectsStep call a frame. Particles go through emit, which places them relative to the
 * kart's body and passes on a share of its velocity. Looped sounds go through updateLoop, which
 * keeps one handle in the Driver for each loop. The steps read the speeds, flags and state that
 * the kart's movement left behind, while the skid step also changes the skid flags and writes into
 * a ring of eight slots.
 */
#include "game/world/kart/kart_effects.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/engine/controller.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/random.h"
#include "game/engine/rumble.h"
#include "game/engine/sound/sound.h"
#include "game/engine/surface.h"
#include "game/world/kart/kart_motion.h"
#include "game/world/kart/kart_particles.h"
#include "game/world/kart/kart_turbo.h"
#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {
using namespace ids;

constexpr i32 HardFall = -5632, SkidSpeed = 513;

bool isPlayerKart(const Thread* thread) { return thread->modelIndex == Model::PlayerKart; }

// An id of -1 asks for silence. Callers pass it every frame instead of skipping the call, because
// otherwise the loop would keep its last volume.
void updateLoop(Driver& d, int loop, i32 id, i32 volume, i32 pitch = 128, i32 balance = 128) {
    const u32 word = Kart_SoundWord(d, volume, pitch, balance);
    if (id == -1 || !word) return Sound_FadeOutLoop(&d.loopHandles[loop]);  // wheels often stop rolling or sliding for a few frames only
    Sound_UpdateLoop(&d.loopHandles[loop], id, word);
}

// Which sounds belong to rolling and sliding is a guess. Only one that goes on can be right.
i32 groundSound(i32 id) { return Sound_GoesOn(id) ? id : -1; }

// place: relative to the kart, in 256ths of a world unit. quarters: share of the kart's velocity that the particle gets, in quarters.
void emit(const Driver& d, IconGroup* icons, const ParticleEmitterEntry* emitter, const LVec3& place, const LVec3& velocity = {}, i32 quarters = 0) {
    Particle* const particle = Particle_Birth(icons, emitter);
    // Without a free particle the effect is simply left out.
    if (!particle) return;
    // Place and velocity are given in the kart's own axes and turned into the world's here. The
    // kart's velocity is added unturned, since it is already in world axes.
    const LVec3 at = Body_ToWorld(d.bodyMatrix, place), way = Body_ToWorld(d.bodyMatrix, velocity);
    const auto carried = [quarters](i32 speed) { return speed * quarters / 4; };
    ParticleAxis* const axis = particle->axis;
    // Adding keeps the start values that the emitter gave the particle.
    axis[ParticleAxes::X].value += d.position.x + at.x;
    axis[ParticleAxes::Y].value += d.position.y + at.y;
    axis[ParticleAxes::Z].value += d.position.z + at.z;
    // The sum is limited before the cast to 16 bits: 30000 + 5000 becomes 32767 instead of
    // wrapping round to a negative speed.
    const auto add = [](ParticleAxis& a, i32 v) { a.velocity = i16(Math_Clamp(a.velocity + v, -0x7FFF, 0x7FFF)); };
    add(axis[ParticleAxes::X], way.x + carried(d.velocity.x));
    const bool hops = d.kartFlags & (KartFlag::Jumping | KartFlag::Airborne);  // a jump's rise isn't passed on, or light particles would fly into the sky
    add(axis[ParticleAxes::Y], way.y + carried(hops ? std::min(d.velocity.y, 0) : d.velocity.y));
    add(axis[ParticleAxes::Z], way.z + carried(d.velocity.z));
    if (d.kartInstance) particle->depthBias = d.kartInstance->otBiasNear;
    if (d.invisibleTicks) particle->view = i8(d.driverId);  // only the driver sees the particles of an invisible kart
}

void hearGround(Driver& d) {
    const SurfaceRecord& ground = Kart_Ground(d);
    const i32 speed = std::abs(d.forwardSpeed);
    const bool rolls = (d.kartFlags & KartFlag::OnGround) && !(ground.flags & TerrainFlag::NoEngineSound);
    // Volume and pitch rise with speed and then stay level: a speed of 2500 gives volume 100, and
    // 6000 gives pitch 159. The limits of 200 and 210 are met exactly at 5000 and 12000, so
    // nothing jumps there.
    const i32 volume = speed < 5000 ? 200 * speed / 5000 : 200, pitch = speed < 12000 ? 108 + speed * 102 / 12000 : 210;
    updateLoop(d, KartLoop::Ground, rolls ? groundSound(ground.engineSound) : -1, volume, pitch);
}

void feelGround(Driver& d) {
    const SurfaceRecord& ground = Kart_Ground(d);
    if (std::abs(d.forwardSpeed) > 512 && (d.kartFlags & KartFlag::OnGround)) {
        if (ground.rumble[0]) Pad_SetRumbleB(d, 2, ground.rumble[0]);
        if (ground.rumble[1]) Pad_SetRumbleA(d, 2, ground.rumble[1]);
    }
    // A fall has a negative vertDrop, so a value below the limit means a harder landing.
    if ((d.kartFlags & KartFlag::JustLanded) && d.vertDrop < HardFall) Pad_SetRumbleB(d, 3, 255);
}

void burn(Driver& d) {
    constexpr i32 Step = 20, Carried = 3;  // Carried: quarters of the kart's velocity; slower smoke would stay in front of the camera
    const bool burns = d.effectTimerB > 0 && d.kartState != KartState::MaskGrabbed;
    if (burns) emit(d, Game().iconSmokering, KartParticles::Smoke, {0, 30 << 8, 0}, {}, Carried);
    // The volume climbs and sinks in steps, so the sound doesn't cut in or out when burning starts
    // or stops.
    d.burnVolume = u8(Math_Clamp(d.burnVolume + perFrame(burns ? Step : -Step), 0, 255));
    // The loop is given up only at volume 0, which lets it fade after the burning has ended.
    updateLoop(d, KartLoop::Burn, d.burnVolume ? Sound::Burn : -1, d.burnVolume);
}

void raiseDust(Driver& d) {
    const SurfaceRecord& ground = Kart_Ground(d);
    const bool onGround = d.kartFlags & KartFlag::OnGround, wet = ground.flags & TerrainFlag::Splash;
    // One drop a frame on the ground, but ten while the kart is above it.
    if (wet && d.boostSpeed > 1280) Kart_EmitExhaustBurst(d, Game().iconSparkle, KartParticles::Spray, onGround ? 1 : 10);
    if (wet && (d.kartFlags & KartFlag::JustLanded) && d.speed > 1536) {
        // The guard has to live as long as the loop that emits.
        const ParticlesOfThisFrame always;
        for (int i = 0; i < 10; ++i) emit(d, Game().iconCircle, KartParticles::Splash, {});
    }
    // Two emitters alternate between even and odd frames. Either may be null, and then its frames
    // raise no dust.
    const ParticleEmitterEntry* const dust = Globals().frameCounter & 1 ? ground.oddDust : ground.dust;
    // The icons must match the emitter, so clods get their own and everything else uses the dust
    // puff.
    if (dust && onGround) Kart_EmitWheelDust(d, dust == KartParticles::Clods ? Game().iconClod : Game().iconDustpuff, dust);
    if (d.kartState == KartState::Drifting) Kart_EmitSideSparks(d, Game().iconSparkle, KartParticles::Sparks);
}

SVec3 wheelPoint(const Driver& d, i32 x, i32 z) {
    // World units become 256ths for the matrix, and the sum is shifted back: 24 goes in as 6144.
    const LVec3 at = Body_ToWorld(d.bodyMatrix, {x << 8, 0, z << 8});
    return {i16((d.position.x + at.x) >> 8), i16((d.position.y + at.y) >> 8), i16((d.position.z + at.z) >> 8)};
}

void markRoad(Driver& d) {
    // edges of a tyre, and the axles, in world units from the kart's middle
    constexpr i32 Inside = 24, Outside = 33, Rear = -19, Front = 39;
    // Bit 0 of the index picks the side and the upper half is the front axle, so 0 and 1 are the
    // rear wheels.
    for (int wheel = 0; wheel < 4; ++wheel) {
        const bool front = wheel >= 2;
        const i32 sign = wheel & 1 ? 1 : -1, along = front ? Front : Rear;
        const bool skids = d.kartFlags & (front ? KartFlag::SkidFront : KartFlag::SkidRear);
        // Wheels that don't skid are written too, with flag 0. The slot still holds marks from
        // eight frames ago, which would otherwise show again.
        d.skids[d.skidIndex & 7][wheel] = {wheelPoint(d, sign * Inside, along), wheelPoint(d, sign * Outside, along), Kart_Ground(d).skidColour, u8(skids)};
        // One bit a wheel: if only the rear wheels skid, this frame adds 3.
        d.skidHistory |= u32(skids) << wheel;
    }
}

void hearSkid(Driver& d) {
    const i32 speed = std::abs(d.forwardSpeed), steer = std::abs(d.steerInput);
    const i32 over = Math_Clamp(speed - 2000, 0, 10000);
    // Speed counts from 2000 to 12000. At 7000 with full steering of 127 the volume is 63 + 20 +
    // 75 = 158 and the base pitch 133.
    const i32 volume = steer / 2 + 20 + over * 150 / 10000, base = 146 - 26 * over / 10000;
    const i32 lean = d.kartState == KartState::Drifting ? std::abs(d.leanShown) : 0;
    // Leaning in a slide lowers the pitch, but never the base below 0. The total stops at 146.
    const i32 pitch = std::min(steer + std::max(base - lean, 0), 146);
    updateLoop(d, KartLoop::Skid, groundSound(Kart_Ground(d).skidSound), volume, pitch, 128 - d.steerInput / 4);
}

void skid(Driver& d) {
    if (Kart_Ground(d).flags & TerrainFlag::Skid) d.kartFlags |= KartFlag::SkidBoth;
    // A crashing kart marks the road with its rear wheels only, even if the ground has just asked
    // for all four.
    if (d.kartState == KartState::Crashing) d.kartFlags = (d.kartFlags & ~KartFlag::SkidFront) | KartFlag::SkidRear;
    const bool skids = (d.kartFlags & KartFlag::SkidBoth) && (d.kartFlags & KartFlag::OnGround) && std::abs(d.forwardSpeed) >= SkidSpeed;
    if (skids) {
        hearSkid(d);
        markRoad(d);
    } else {
        Sound_FadeOutLoop(&d.loopHandles[KartLoop::Skid]);
        // Clearing the current slot leaves a gap, so the next skid isn't joined to an old one.
        for (SkidMark& mark : d.skids[d.skidIndex & 7]) mark.flags = 0;
    }
    // Comes after the marks are made. In other states a skid has to be asked for again each frame,
    // while a slide keeps its flags.
    if (d.kartState != KartState::Drifting) d.kartFlags &= ~KartFlag::SkidBoth;
}

bool isItsTurn(const Driver& d, const Thread* thread) {  // karts take turns with their exhaust; the turn changes every 1/30 s
    // With four turns, karts 1 and 5 puff in the same frame.
    const i32 turns = isPlayerKart(thread) && Game().playerCount == 2 ? 2 : 4, frame = Globals().frameCounter;
    return frame % frames(1) == 0 && frame / frames(1) % turns == d.driverId % turns;
}

void puffExhaust(Driver& d, const Thread* thread) {
    // Only the player's kart in a game for one puffs every frame.
    const bool hidden = d.kartInstance && (d.kartInstance->flags & InstanceFlag::Hidden), takesTurns = !isPlayerKart(thread) || Game().playerCount > 1;
    if (hidden || (takesTurns && !isItsTurn(d, thread))) return;
    // While this timer runs, puffs continue even during a boost. It counts down only when the kart
    // may puff, so for karts that take turns it counts turns, not frames.
    if (d.exhaustTimer > 0)
        --d.exhaustTimer;
    else if (d.reserves > 0)
        return;  // the boost's flames replace the exhaust
    constexpr i32 Side = 18 << 8, Height = 16 << 8, Rear = -36 * 256;
    constexpr i32 Carried = 3;  // quarters of the kart's velocity; slower puffs would stay in the air after a crest
    // Optional, so that the guard lasts to the end of the function, but only for karts that take
    // turns.
    std::optional<ParticlesOfThisFrame> all;
    if (takesTurns) all.emplace();
    for (const i32 side : {-Side, Side}) emit(d, Game().iconSmokering, KartParticles::Exhaust, {side, Height, Rear}, {0, 0, -512}, Carried);
}

void feelWheel(const Driver& d) {  // sets the least resistance of a steering-wheel controller: none while a driving kart flies
    const bool loose = !(d.kartFlags & KartFlag::OnGround) && (d.kartState == KartState::Driving || d.kartState == KartState::Drifting);
    Pad_Controllers().pads[d.driverId & 7].wheelBase = loose ? 0 : 39;
    // A flying kart with almost no forward speed still pulls the wheel a little, in a direction
    // chosen by the steering.
    if (loose && std::abs(d.forwardSpeed) <= 127 && d.steerInput) Pad_SetWheelForce(d, (d.steerInput > 0 ? WheelPullA : WheelPullB) + 2, 32);
}
}  // namespace

void Kart_EmitExhaustBurst(Driver& d, IconGroup* icons, const ParticleEmitterEntry* emitter, i32 count) {
    constexpr i32 Behind = -6144, Side = 6144, Lift = 512;
    for (i32 i = 0; i < count; ++i) {
        const u32 random = GameRng_Step(Game().rngState);
        // The XOR keeps the size between 0 and 2047. Scaled by Side, that spreads the particles up
        // to about 12 world units to either side.
        const i32 size = i32((random >> 8 & 0x7FF) ^ 0xED), across = random & 0x100 ? size : -size;
        emit(d, icons, emitter, {Side * across / 4096, Lift, Behind});
    }
}

void Kart_EmitSideSparks(Driver& d, IconGroup* icons, const ParticleEmitterEntry* emitter) {
    // Both flags must be set. A plain test of the mask would pass with just one of them.
    const bool slides = (d.kartFlags & (KartFlag::OnGround | KartFlag::Sliding)) == (KartFlag::OnGround | KartFlag::Sliding);
    if (!slides || (std::abs(d.sideSpeed) < KartSlow && std::abs(d.forwardSpeed) < KartSlow)) return;
    constexpr i32 Side = 30 << 8, Height = 10 << 8;
    // During a boost there are two sparks a side instead of one, and they start 40 units behind
    // the middle instead of 20.
    const i32 count = d.reserves > 0 ? 4 : 2, rear = d.reserves > 0 ? -40 * 256 : -20 * 256;
    for (i32 i = 0; i < count; ++i) emit(d, icons, emitter, {i & 1 ? Side : -Side, Height, rear}, {i & 1 ? 512 : -512, 0, -768});
}

void Kart_EmitWheelDust(Driver& d, IconGroup* icons, const ParticleEmitterEntry* emitter) {
    if (!d.slideAngle && std::abs(d.forwardSpeed) <= 512) return;
    Pad_SetRumbleA(d, 8, 0);
    Pad_SetRumbleB(d, 8, 127);
    // Dust trails the movement: 40 units behind the middle when driving forwards, 20 in front of
    // it when reversing.
    const i32 behind = d.forwardSpeed < 0 ? 5120 : -10240;
    emit(d, icons, emitter, {d.turnRate < 0 ? -20 * 256 : 20 * 256, 0, behind});
}

void Kart_StopGroundSounds(Driver& d) {
    // These are the loops that updateLoop starts here. The flame's loop is left alone.
    for (const int loop : {KartLoop::Ground, KartLoop::Skid, KartLoop::Burn}) Sound_StopHandleSlot(&d.loopHandles[loop]);
}

void Kart_EffectsStep(Thread* thread, Driver* driver) {
    Driver& d = *driver;
    // Makes room for this frame's four wheel bits and keeps those of the last six frames.
    d.skidHistory = d.skidHistory << 4 & 0xFFFFFF;
    if (isPlayerKart(thread)) hearGround(d);
    const bool human = !(d.kartFlags & KartFlag::ComputerDriven);
    if (human) feelGround(d);
    if (Game().playerCount < 2) raiseDust(d);
    burn(d);
    // Moves on before skid, so that both its marks and its clearing hit the newest slot.
    d.skidIndex = i16((d.skidIndex + 1) & 7);
    skid(d);
    puffExhaust(d, thread);
    if (d.kartInstance && d.invisibleTicks > 0) d.kartInstance->fade = 4096;
    if (human) feelWheel(d);
}
