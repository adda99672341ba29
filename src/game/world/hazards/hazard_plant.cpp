// The plant that eats karts.
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/object_sound.h"
#include "game/engine/transform.h"
#include "game/world/hazards/hazards.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/weapons/hits.h"
#include "game/world/weapons/weapon_birth.h"
#include "game/world/weapons/weapon_particles.h"

using namespace ids;

namespace {
// loops counts the finished passes of the current animation. atePlayer is 1 from the bite on a
// player's kart until spit ends.
struct PlantObject {
    i16 loops, delay, secondDelay, atePlayer;
};
static_assert(sizeof(PlantObject) == 8);

enum Animation { Idle, Rise, Ready, Bite, Miss, Swallow, Chew, Spit };
constexpr LocalBox BiteBox = {-64, -64, 0, 64, 128, 480};

PlantObject& plantOf(Thread* thread) { return *Thread_Object<PlantObject>(thread); }
Instance* inBox(Thread* plant, i32 bucket) { return Instance_FindInLocalBox(*plant->instance, Game().threadBuckets[bucket].first, BiteBox); }

void go(Thread* thread, Fn<ThreadUpdate> update, Animation animation) {
    // Without this reset, idle's three passes and rise's one would carry over, and ready would
    // give up after its first pass.
    plantOf(thread).loops = 0;
    Anim_Start(*thread->instance, animation);
    Thread_SetUpdate(thread, update);
}

// Shows the animation's next frame. True: the animation has been played `times` times.
bool played(Thread* thread, i32 times) {
    if (Anim_PlayOn(*thread->instance)) return false;
    thread->instance->animFrame = 0;
    return ++plantOf(thread).loops >= times;
}

// Declared together because the states refer to each other in a ring: idle, rise, ready, then
// either sink or bite, swallow, chew and spit, and back to idle.
ThreadUpdate idle, rise, ready, sink, bite, swallow, chew, spit;

void idle(Thread* thread) {
    constexpr i32 Loops = 3;
    PlantObject& plant = plantOf(thread);
    // The delay is never refilled, so it holds back just the first rise. While it runs, the
    // animation stands still.
    if (plant.delay > 0)
        --plant.delay;
    else if (played(thread, Loops))
        go(thread, callback<rise>, Rise);
}
void rise(Thread* thread) {
    if (played(thread, 1)) go(thread, callback<ready>, Ready);
}
void sink(Thread* thread) {
    Instance& instance = *thread->instance;
    // Plays Rise backwards, one frame per call, down to frame 1. From frame 9, eight calls reach 1
    // and the ninth goes to idle.
    if (instance.animFrame > 1)
        --instance.animFrame;
    else
        go(thread, callback<idle>, Idle);
}

bool eats(Thread* thread, i32 bucket) {
    Instance* const found = inBox(thread, bucket);
    if (!found) return false;
    Driver& kart = *Thread_Object<Driver>(found->thread);
    // the kart can't be eaten now; the plant tries again in the next frame
    if (!Kart_ApplyHit(&kart, HitKind::Removed, nullptr, HitReason::Other)) return true;
    Sound_PlayAtInstance(Sound::PlantBite, *thread->instance);
    // Marks the kart as held by this very plant; spit looks for this pointer to let it go.
    kart.eatenBy = thread;
    plantOf(thread).atePlayer = bucket == Bucket::Player;
    go(thread, callback<bite>, Bite);
    return true;
}

// While a kart is in the box this returns before played, so the four passes don't advance. A
// player's kart that is found also keeps the computer karts from being looked at in that frame.
void ready(Thread* thread) {
    constexpr i32 Loops = 4;
    if (eats(thread, Bucket::Player)) return;
    if (!(Game().gameMode & GameMode::BossRace) && eats(thread, Bucket::Robot)) return;
    if (!played(thread, Loops)) return;
    go(thread, callback<sink>, Rise);
    // This has to come after go, because the frame count is asked for the animation that go has
    // just started. The max keeps the frame at 0 if there are no frames.
    thread->instance->animFrame = i16(std::max(Instance_GetAnimFrameCount(thread->instance, thread->instance->animIndex) - 1, 0));
}

void bite(Thread* thread) {
    Hazard_TouchMine(thread, inBox(thread, Bucket::Mine));
    if (played(thread, 1)) go(thread, callback<swallow>, Swallow);
}
void swallow(Thread* thread) {
    if (played(thread, 1)) go(thread, callback<chew>, Chew);
}
void chew(Thread* thread) {
    constexpr i32 Crunch = 15;
    if (plantOf(thread).atePlayer && thread->instance->animFrame == frames(Crunch)) Sound_PlayAtInstance(Sound::PlantChew, *thread->instance);
    if (played(thread, 1)) go(thread, callback<spit>, Spit);
}
void spit(Thread* thread) {
    constexpr i32 Spits = 24, Drops = 4, Mouth = 160;
    Instance& instance = *thread->instance;
    // The frame is compared for equality, so the drops come once per pass: at frame 24, or at 49
    // in 60 fps mode.
    const i32 at = fps60Mode ? 2 * Spits + 1 : Spits;
    if (plantOf(thread).atePlayer && instance.animFrame == at) {
        Sound_PlayAtInstance(Sound::PlantSpit, instance);
        const LVec3& t = instance.matrix.t;
        const ParticlesOfThisFrame always;
        for (int i = 0; i < Drops; ++i) Particle_BirthAt(WeaponParticles::Spit, {t.x, t.y + Mouth, t.z});
    }
    if (!played(thread, 1)) return;
    for (Driver* const kart : Game().drivers)
        if (kart && kart->eatenBy == thread) kart->eatenBy = nullptr;
    plantOf(thread).atePlayer = 0;
    go(thread, callback<idle>, Idle);
}
}  // namespace

void Plant_Birth(Instance* instance) {
    constexpr i32 Size = 10240;
    Thread* const thread = LevelObject_Birth(instance, "plant", sizeof(PlantObject), callback<idle>);
    if (!thread) return;
    Instance_SetScale(*instance, Size);
    instance->animIndex = 0;
    instance->animFrame = 0;
    // The digit picks a pair of table entries: number 2 reads entries 4 and 5.
    const i32 number = LevelObject_Digit(*instance);
    plantOf(thread).delay = i16(frames(LevelObject_TableValue(2 * number)));
    plantOf(thread).secondDelay = i16(frames(LevelObject_TableValue(2 * number + 1)));
}
