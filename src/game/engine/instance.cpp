/*
 * Hands out the records of drawn objects from the instance pool, takes them back, and answers how
 * many frames their animations have. A birth moves a record from the free to the taken list, and
 * `Instance_Init` then overwrites what its last user left. The frame count depends on whether
 * frames are interpolated at 60 frames a second, so code that steps through an animation should
 * take its length from here and not from the model.
 */
#include "game/engine/instance.h"

#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/log.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "psx/gte/precise_camera.h"

#include <cstring>

using namespace ids;

void Instance_Init(Instance* instance, ModelRecord* model, const char* name, Thread* thread, u32 flags) {
    std::strncpy(instance->name, name ? name : "", sizeof instance->name - 1);  // strncpy fills the rest with zeros
    instance->name[sizeof instance->name - 1] = 0;
    // Records are used again, so precise data kept for this address may belong to an earlier
    // object.
    PreciseObject_Forget(instance);
    instance->model = model;
    for (i16& axis : instance->scale) axis = 4096;
    instance->fade = 0;
    instance->colour = 0;
    instance->flags = flags;
    instance->definition = nullptr;
    // This is all zeros and not an unturned matrix; the rotation and the position have to be set
    // after the birth.
    instance->matrix = {};
    instance->otBiasNear = -2;
    instance->otBiasFar = 12;
    instance->animIndex = 0;
    instance->colourShift = 1;
    instance->animFrame = instance->splitHeight = 0;
    instance->colourMask = 0x7F7F7F;
    instance->thread = thread;
    instance->facing = 0;
    // A pool item has room for only as many views as there are players, so writing more would run
    // into the next record.
    for (i32 i = 0; i < Game().playerCount; ++i) {
        instance->views()[i] = {};
        instance->views()[i].view = &Game().viewRecords[i];
    }
}

static Instance* takeInstance() {
    ObjectPool& pool = Pool_Of(PoolId::Instance);
    return static_cast<Instance*>(List_MoveFrontToOther(pool.freeList, pool.takenList));
}

// Returns null if the pool is empty, after a line in the log and a warning.
// `Instance_BirthFirstView` returns null silently.
Instance* Birth3D(ModelRecord* model, const char* name, Thread* thread) {
    Instance* const instance = takeInstance();
    if (!instance) {
        const ObjectPool& pool = Pool_Of(PoolId::Instance);
        ApLog_Print("[AP POOL] Birth3D NULL pool=%d/%d name=%s\n", pool.takenList.count, i32(pool.itemCount), name ? name : "?");
        ApPool_WarnFull(name);
        return nullptr;
    }
    Instance_Init(instance, model, name, thread, InstanceFlag::VisibleMask);
    return instance;
}

Instance* Instance_BirthFirstView(ModelRecord* model, const char* name, Thread* thread) {
    Instance* const instance = takeInstance();
    if (!instance) return nullptr;
    Instance_Init(instance, model, name, thread, InstanceFlag::VisibleMask | InstanceFlag::ViewRelative);
    // `Instance_Init` has given each view its camera record; without one, the views after the
    // first are left out.
    for (i32 i = 1; i < Game().playerCount; ++i) instance->views()[i].view = nullptr;
    return instance;
}

void Instance_Release(Instance* instance) {
    if (instance) Pool_Release(Pool_Of(PoolId::Instance), instance);
}

void Instance_ReleaseWithThread(Thread* thread) { Instance_Release(thread->instance); }

static const ModelAnimation* animationOf(const Instance* instance, i32 animation) {
    if (!instance || !instance->model) return nullptr;
    const ModelLod* const lod = instance->model->lods;
    // The test for a negative number must come before the cast, though the cast alone would also
    // make it too large.
    if (!lod || !lod->animations || animation < 0 || u32(animation) >= lod->animationCount) return nullptr;
    return lod->animations[animation];
}

// True only at 60 frames a second and for a model with a first animation. A first animation whose
// name starts with "big1" rules out the whole model, and during scenes only the kart of the first
// driver counts.
bool Anim_IsInterpolated(const Instance* instance) {
    const ModelAnimation* const first = fps60Mode ? animationOf(instance, 0) : nullptr;
    if (!first || std::memcmp(first->name, "big1", 4) == 0 || instance->model->id == Model::Fireball) return false;
    if (Game().overlayIndex != Overlay::Scene) return true;
    const Driver* const racer = Game().drivers[0];
    return racer && racer->kartInstance.get() == instance;
}

static constexpr u16 HalfRateBit = 0x8000;  // bit of ModelAnimation::frameCount: only every second frame is stored

bool Anim_IsInterpolatedAt(const Instance* instance, i32 animation) {
    const ModelAnimation* const wanted = animationOf(instance, animation);
    // As a signed number, a count with `HalfRateBit` is negative, so such animations and empty
    // ones aren't interpolated.
    return wanted && i16(wanted->frameCount) > 0 && Anim_IsInterpolated(instance);
}

i32 Instance_GetAnimFrameCount(const Instance* instance, i32 animation) {
    const ModelAnimation* const wanted = animationOf(instance, animation);
    if (!wanted) return 0;
    const i32 frames = wanted->frameCount & ~HalfRateBit;
    // One frame is added in each gap between two stored ones: 10 stored frames have 9 gaps, which
    // makes 19.
    return Anim_IsInterpolatedAt(instance, animation) ? 2 * frames - 1 : frames;
}
