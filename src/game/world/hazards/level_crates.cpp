/*
 * Handles what happens when a kart or a weapon touches a crate, a fruit or a crystal. The touch
 * functions work out from the query's model who is responsible, hide the object by setting its
 * scale to 0, and hand out the reward. For weapon and fruit crates, `Crate_GrowBack` later counts
 * `BreakableObject::broken` down and brings the scale back to 4096, after which the crate can be
 * broken again. Scale and `broken` are thus the state that touching and growing share.
 */
#include "game/world/hazards/level_crates.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/asks/crates.h"
#include "game/asks/traps.h"
#include "game/engine/coll_query.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "game/engine/random.h"
#include "game/engine/sound/object_sound.h"
#include "game/engine/sound/voice_request.h"
#include "game/engine/transform.h"
#include "game/engine/view/view_point.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/kart/kart_fruit.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/weapons/weapon_birth.h"
#include "game/world/weapons/weapon_objects.h"
#include "game/world/weapons/weapon_roulette.h"

#include <algorithm>
#include <cstring>

using namespace ids;

namespace {
constexpr i32 One = 4096;
constexpr i32 BrokenFrames = 30;

bool isKart(const CollQuery* query) { return query && (query->testModel == Model::PlayerKart || query->testModel == Model::RobotKart); }
// The model is checked before the cast, since it tells which type the toucher's thread object has;
// a missile's object must not be read as a `Driver`.
Driver* kartOf(Thread* toucher, const CollQuery* query) { return toucher && isKart(query) ? Thread_Object<Driver>(toucher) : nullptr; }

bool collects(const Driver& kart) { return Kart_IsHuman(kart) && !(kart.kartFlags & KartFlag::Finished); }

// A hit by one of these weapons counts for the kart that owns the weapon. With other models the
// thread object isn't read, and nobody gets the credit.
Driver* shooterOf(Thread* toucher, const CollQuery* query) {
    if (!toucher || !query) return nullptr;
    switch (query->testModel) {
    case Model::Missile:
    case Model::Bomb:
    case Model::ThrownShield:
    case Model::ThrownTimedShield: return Thread_Object<MovingExplosive>(toucher)->chase.owner;
    default: return nullptr;
    }
}
// Null doesn't keep a crate whole: the callers break it all the same, but reward nobody.
Driver* breakerOf(Thread* toucher, const CollQuery* query) {
    Driver* const kart = kartOf(toucher, query);
    return kart ? kart : shooterOf(toucher, query);
}

// False: the crate is broken already, or hasn't grown back to its full size.
bool breakCrate(Thread* thread, u32 colour) {
    BreakableObject& object = *Thread_Object<BreakableObject>(thread);
    Instance& crate = *thread->instance;
    if (object.broken || crate.scale[0] != One) return false;
    // From here on further touches return false, so one broken crate can't be rewarded twice.
    object.broken = frames(BrokenFrames);
    Instance_SetScale(crate, 0);
    Crate_Burst(crate, colour);
    return true;
}

struct TimeValue {
    i32 ticks, seconds;
};
// A crate without a model counts as one second, and a model other than the first two as three.
// `TimeCrate2` gives {TicksPerSecond * 2, 2}.
TimeValue valueOf(const Instance& crate) {
    const i32 model = crate.model ? crate.model->id : i32(Model::TimeCrate1);
    const i32 seconds = model == Model::TimeCrate1 ? 1 : model == Model::TimeCrate2 ? 2 : 3;
    return {TicksPerSecond * seconds, seconds};
}

void creditTime(Driver& d, const Instance& crate) {
    GameState& game = Game();
    const TimeValue value = valueOf(crate);
    ++d.cratesBroken;
    // Added rather than set, so crates of one and three seconds are worth TicksPerSecond * 4
    // together.
    game.race.frozenTicks += value.ticks;
    game.race.lastCrateValue = value.seconds;
    if (value.seconds == 3) VoiceLine_RequestForDriver(ids::VoiceLine::TimeCrate3, &d, VoiceLineEveryone);
    d.cratePopup = i16(frames(CratePopupFrames));
    Pickup_NotePlace(d, crate);
}

void turnCrystal(Thread* thread) {
    constexpr i32 Spin = 128, Above = 48, Bob = 16;
    constexpr SVec3 Light = {2383, 2383, 2383};
    // The thread object is just the angles for which `Crystal_Birth` reserved room, not a
    // `BreakableObject`. Crystals that get their thread from a touch don't run this function.
    SVec3& angles = *Thread_Object<SVec3>(thread);
    Instance& crystal = *thread->instance;
    // 4096 is a full turn, so a step of 128 needs 32 updates for one. The mask keeps the angle
    // within a turn, before an i16 could overflow.
    angles.y = i16((angles.y + perFrame(Spin)) & 4095);
    Matrix_FromAngles(crystal.matrix, angles);
    Instance_SetFixedLight(&crystal, angles, Light);
    // Measured from the height in the definition, not from the current one, so the bobbing can't
    // add up to a drift. At a quarter turn the sine is 4096 and the crystal is 48 + 16 = 64 above
    // its place; at three quarters it is 48 - 16 = 32 above.
    if (crystal.definition) crystal.matrix.t.y = crystal.definition->position.y + Above + Math_Sin(angles.y) * Bob / One;
}
}  // namespace

void Pickup_NotePlace(Driver& racer, const Instance& taken) {
    // Drivers whose number isn't below the number of players have no view to project into.
    if (racer.driverId >= Game().playerCount) return;
    const CameraView& view = Game().viewRecords[racer.driverId];
    const ViewPoint point = View_LoadAndProject(view, taken.matrix.t);
    // The projected point counts from the corner of the player's view, so the place of the view on
    // the screen is added.
    racer.cratePopupX = i16(view.x + point.x());
    racer.cratePopupY = i16(view.y + point.y());
}

void Crate_Burst(const Instance& crate, u32 colour) {
    Sound_PlayAtInstance(Sound::CrateBreak, crate);
    Instance* const explosion =
        Effect_Birth({Model::CrateExplosion, "explosion1", ThreadFlag::SmallStack, Bucket::Other, callback<Anim_PlayOnceUpdate>, 0, nullptr});
    // The sound has started by now, so without a free instance just the splinters are missing.
    if (!explosion) return;
    Matrix turn{};
    Matrix_FromAngles(turn, {0, i16(Rand_Next() & 4095), 0});
    Matrix_Compose(explosion->matrix, crate.matrix, turn);
    explosion->matrix.t = crate.matrix.t;
    explosion->colour = colour;
    explosion->fade = One;
}

void Crate_TouchCheck(Thread* thread, Thread* toucher, CollQuery* query) {
    Driver* const breaker = breakerOf(toucher, query);
    // `breakCrate` has to come first in this condition: a crate also breaks when no kart is behind
    // the hit.
    if (!breakCrate(thread, WeaponCrateSplinters) || !breaker) return;
    // Robot karts get this far too. The crate is reported for them, but the next line keeps the
    // weapon from them.
    ApSanity_OnCrateBroken(thread->instance, breaker);
    if (!Kart_IsHuman(*breaker) || ApTrap_Bends(*breaker, Trap::EmptyCrates)) return;
    if (ApKestra_HoldsMask(*thread->instance))
        Roulette_Give(*breaker, Weapon::Mask);
    else
        Roulette_Start(*breaker);
}

void FruitCrate_TouchCheck(Thread* thread, Thread* toucher, CollQuery* query) {
    constexpr u32 Colour = 0x0FFC8000;
    constexpr i32 Least = 5, Spread = 4;
    Driver* const breaker = breakerOf(toucher, query);
    if (!breakCrate(thread, Colour) || !breaker) return;
    ApSanity_OnCrateBroken(thread->instance, breaker);
    // The remainder adds at most 3, so a crate gives up to 5 + 3 = 8 fruit. Unlike the weapon of a
    // weapon crate, the fruit goes to robot karts as well.
    if (!ApTrap_Bends(*breaker, Trap::EmptyCrates)) Kart_AddFruit(*breaker, Least + Rand_Next() % Spread);
}

void Fruit_TouchCheck(Thread* thread, Thread* toucher, CollQuery* query) {
    Driver* const kart = kartOf(toucher, query);
    if (!kart) return;
    // Scale 0 makes `collectOnce` ignore the fruit from now on. Without it, the next touch would
    // find no thread, create a new one and count the fruit again.
    Instance_SetScale(*thread->instance, 0);
    ApSanity_OnCrateBroken(thread->instance, kart);
    Kart_AddFruit(*kart, 1);
    thread->instance->thread = nullptr;  // a collected fruit doesn't come back, so its thread ends here
    thread->flags |= ThreadFlag::Dead;
}

void Crystal_Birth(Instance* instance) {
    // The comparison is limited to the size of the field, so it can't run past a name that fills
    // it. Crystals with other names get no thread here and stand still; their first touch creates
    // one.
    if (std::strncmp(instance->name, AddedCrystalName, sizeof instance->name) != 0) return;
    if (Thread* const thread = LevelObject_Birth(instance, "crystal", sizeof(SVec3), callback<turnCrystal>)) thread->touch = callback<Crystal_TouchCheck>;
}

void Crystal_TouchCheck(Thread* thread, Thread* toucher, CollQuery* query) {
    Driver* const kart = kartOf(toucher, query);
    // Robot karts and karts that have finished leave the crystal where it is.
    if (!kart || !collects(*kart)) return;
    Instance_SetScale(*thread->instance, 0);
    ++kart->crystals;
    Pickup_NotePlace(*kart, *thread->instance);
    ApCrystal_OnCollected(*thread->instance);
    Kart_PlaySound(*kart, Sound::Notice);
}

void TimeCrate_OnHit(Thread* thread, Thread* toucher, CollQuery* query) {
    constexpr u32 Colour = 0x080FF000;
    BreakableObject& object = *Thread_Object<BreakableObject>(thread);
    Instance& crate = *thread->instance;
    // A scale of 0 isn't refused: such a hidden crate shows no splinters when hit, but is marked
    // and credited like a visible one. Sizes in between are refused.
    if (object.broken || (crate.scale[0] != One && crate.scale[0] != 0)) return;
    // Not converted with `frames` as in `breakCrate`, since the table of models gives time crates
    // no update function that would count it down.
    object.broken = BrokenFrames;
    object.wasHit = 1;
    if (crate.scale[0] == One) {
        Instance_SetScale(crate, 0);
        Crate_Burst(crate, Colour);
    }
    Driver* const breaker = breakerOf(toucher, query);
    // A robot kart uses the crate up without any time being credited.
    if (breaker && collects(*breaker)) creditTime(*breaker, crate);
}

// From 30, `broken` needs 29 updates to reach 1. Then sixteen steps of 256 take the scale from 0
// to 4096. `broken` stays 1 while the crate grows, so it can't be broken at half its size.
void Crate_GrowBack(Thread* thread) {
    constexpr i32 Step = 256;
    BreakableObject& object = *Thread_Object<BreakableObject>(thread);
    Instance& crate = *thread->instance;
    if (object.broken > 1)
        --object.broken;
    else if (object.broken == 1) {
        // The limit makes the scale end at exactly 4096, the value that the next line and
        // `breakCrate` compare it with.
        Instance_SetScale(crate, std::min(crate.scale[0] + perFrame(Step), One));
        if (crate.scale[0] == One) object.broken = 0;
    }
}
