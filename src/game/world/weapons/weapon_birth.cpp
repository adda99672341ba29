/*
 * Births the threads and instances of effects and moves their animations one frame at a time.
 * Effect_Birth hangs a cleanup callback on the new thread, so parts added later under that thread
 * are released with it and nobody keeps a list of them. The animation state lives in the instance
 * alone; its end shows as a return value or as the thread's Dead flag.
 */
#include "game/world/weapons/weapon_birth.h"
#include "core/ids/object.h"
#include "game/engine/game_globals.h"

#include <cstring>

using namespace ids;

Instance* Effect_Birth(const BirthArgs& args) {
    Instance* const instance = BirthWithThread_Args(args);
    if (!instance) return nullptr;
    Thread* const thread = instance->thread;
    std::memset(thread->object, 0, args.objectSize);
    thread->destroy = callback<Effect_ReleaseInstances>;
    return instance;
}

void Effect_ReleaseInstances(Thread* thread) {
    for (Instance *instance = Pool_Of(PoolId::Instance).takenList.first.as<Instance>(), *next; instance; instance = next) {
        // The link is read before the release, which may change it.
        next = instance->next;
        if (instance->thread.get() == thread) Instance_Release(instance);
    }
    thread->instance = nullptr;
}

Instance* Effect_AddPart(i32 model, const char* name, Thread* thread) {
    Instance* const part = Birth3D(Game().modelTable[model], name, thread);
    if (Instance_GetAnimFrameCount(part, 0) > 1) return part;
    Instance_Release(part);
    return nullptr;
}

void Instance_SetScale(Instance& instance, i32 scale) { instance.scale[0] = instance.scale[1] = instance.scale[2] = i16(scale); }

void Instance_Vanish(Instance& instance) {
    instance.flags |= InstanceFlag::Hidden;
    Instance_SetScale(instance, 0);
}

void Anim_Start(Instance& instance, i32 animation, i32 frame) {
    instance.animIndex = Instance_GetAnimFrameCount(&instance, animation) > 0 ? u8(animation) : u8(0);
    instance.animFrame = i16(frame);
}

bool Anim_PlayOn(Instance& instance) {
    // With 10 frames, frame 8 moves on to 9 and returns true; the next call returns false and
    // leaves the instance on 9.
    if (instance.animFrame + 1 >= Instance_GetAnimFrameCount(&instance, instance.animIndex)) return false;
    ++instance.animFrame;
    return true;
}

void Anim_Loop(Instance& instance) {
    if (!Anim_PlayOn(instance)) instance.animFrame = 0;
}

void Anim_PlayOnceUpdate(Thread* thread) {
    if (!Anim_PlayOn(*thread->instance)) thread->flags |= ThreadFlag::Dead;
}
