/*
 * Runs a gate that opens, stays open for a while and closes again, steered by a direction and a
 * hold time in its thread object. Teeth_Open starts the movement, and Teeth_Update then steps the
 * animation and counts the hold down. The thread is made at first use. OpenBit is set when opening
 * begins and cleared when the gate has shut completely, so the level's wall stays off during both
 * movements.
 */
#include "game/world/hazards/castle_teeth.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/engine/coll_query.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/object_sound.h"

using namespace ids;

namespace {
constexpr i16 OpenTicks = 1920;
constexpr u32 OpenBit = 1;  // bit of RunningRace::objectEventFlags; while the bit is set, the level's invisible wall in the gate stops nobody

TeethObject* objectOf(Instance* teeth) {
    constexpr u32 Flags = u32(sizeof(TeethObject)) << ThreadFlag::ObjectSizeShift | ThreadFlag::SmallStack | Bucket::LevelObject;
    if (!teeth->thread) {
        Thread* const thread = Thread_Birth(Flags, callback<Teeth_Update>, "teeth", nullptr);
        if (!thread) return nullptr;
        thread->modelIndex = Model::CastleTeeth;
        thread->instance = teeth;
        teeth->thread = thread;
        *Thread_Object<TeethObject>(thread) = {};
    }
    return Thread_Object<TeethObject>(teeth->thread);
}

// Projects the offset onto the third column of the gate's matrix, in which 4096 is 1.0; the sign
// tells the side. A point 100 units in front of an unscaled gate gives 409600.
i64 alongDoor(const Instance& teeth, i32 x, i32 z) {  // distance from the gate's plane, x 4096
    return i64(x - teeth.matrix.t.x) * teeth.matrix.m[0][2] + i64(z - teeth.matrix.t.z) * teeth.matrix.m[2][2];
}

// Frame 0 is shut and the last frame is open. With 10 frames, the step from 9 to 10 ends the
// opening and begins the hold, and the step from 0 to -1 ends the closing.
void move(Instance& teeth, TeethObject& object) {
    const i32 last = Instance_GetAnimFrameCount(&teeth, 0) - 1, next = teeth.animFrame + object.direction;
    if (next > last) {
        // A model without frames has `last` = -1, and the limit keeps its frame at 0.
        teeth.animFrame = i16(std::max(last, 0));
        object = {0, OpenTicks, 0};
    } else if (next < 0) {
        teeth.animFrame = 0;
        object = {};
        Game().race.objectEventFlags &= ~OpenBit;
    } else {
        teeth.animFrame = i16(next);
    }
}

// The gate mustn't close on a player's kart or a dropped weapon.
void keepOpenForGuests(Thread* thread) {
    constexpr u32 Radius = 768;
    const LVec3& at = thread->instance->matrix.t;
    NearQuery query{};
    query.point = {i16(at.x), i16(at.y), i16(at.z)};
    query.radiusSquared = Radius * Radius;
    query.owner = thread;
    query.found = [](NearQuery& q, Thread* guest) {
        constexpr i64 Doorway = 0x100FFF;
        const i32 model = guest->modelIndex;
        const bool counts = model == Model::NitroCrate || model == Model::PlayerKart || model == Model::PotionObject || model == Model::TntCrate;
        const LVec3& place = guest->instance->matrix.t;
        const i64 distance = alongDoor(*q.owner->instance, place.x, place.z);
        // During the hold, direction 1 makes the next move step past the last frame, which starts
        // the full hold again. During closing, it opens the gate again from the frame it has
        // reached.
        if (counts && distance <= Doorway && distance >= -Doorway) Thread_Object<TeethObject>(q.owner)->direction = 1;
    };
    for (const i32 bucket : {Bucket::Player, Bucket::Mine}) Thread_ForEachNear(Game().threadBuckets[bucket].first, query, nullptr);
}
}  // namespace

void Teeth_Open(Instance* teeth) {
    TeethObject* const object = objectOf(teeth);
    if (!object) return;
    // A gate that is already opening makes no second sound.
    if (object->direction != 1) Sound_PlayAtInstance(Sound::CastleTeeth, *teeth);
    object->direction = 1;
    Game().race.objectEventFlags |= OpenBit;
}

void Teeth_Update(Thread* thread) {
    Instance& teeth = *thread->instance;
    TeethObject& object = *Thread_Object<TeethObject>(thread);
    if (object.direction) {
        move(teeth, object);
    } else if (object.hold) {
        object.hold = i16(std::max(object.hold - Game().frameTicks, 0));
        if (!object.hold) {
            Sound_PlayAtInstance(Sound::CastleTeeth, teeth);
            object.direction = -1;
        }
    }
    if (object.direction < 0 || object.hold) keepOpenForGuests(thread);
    teeth.flags = object.hold ? teeth.flags | InstanceFlag::Hidden : teeth.flags & ~InstanceFlag::Hidden;
}

bool Teeth_OnCollide(Instance* teeth, Thread* toucher, CollQuery* query) {
    constexpr i64 InDoor = 0x80FFF;
    if (Game().gameMode & GameMode::Relic) return true;
    const TeethObject* const object = objectOf(teeth);
    if (!object || !query) return true;
    if (query->testModel == Model::PlayerKart) {
        if (toucher && (Thread_Object<Driver>(toucher)->kartFlags & KartFlag::MaskOn)) Teeth_Open(teeth);
        return true;
    }
    // A gate that is opening for the first time has no hold yet, so it still blocks like a shut
    // one.
    if (object->hold) return true;
    const i64 distance = alongDoor(*teeth, query->target.x, query->target.z);
    // False, a hit, up to 128 units from the gate's plane: 100 units give 409600 and hit, 130 give
    // 532480 and pass.
    return distance > InDoor || distance < -InDoor;
}
