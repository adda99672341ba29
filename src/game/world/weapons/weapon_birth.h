// Creates weapons and effects: threads that own their instances and release them at the end. Also scales and animates instances.
#pragma once
#include "game/engine/thread.h"

// Creates a thread with its instance. The thread's object, a record such as DroppedWeapon, is all zeros. Null if a pool is empty or the level lacks the model.
Instance* Effect_Birth(const BirthArgs& args);
void Effect_ReleaseInstances(Thread* thread);  // releases all instances of the thread; Effect_Birth sets this function as the thread's `destroy`

inline constexpr u32 SeeThrough = 6u << 16;  // a value of InstanceFlag::BlendMask: Instance::fade makes the instance transparent

void Instance_SetScale(Instance& instance, i32 scale);  // 4096 = 1.0
void Instance_Vanish(Instance& instance);

void Anim_Start(Instance& instance, i32 animation, i32 frame = 0);  // starts the animation, or the first one if the model lacks the wanted one
bool Anim_PlayOn(Instance& instance);                               // shows the next frame; false after the last one
void Anim_Loop(Instance& instance);                                 // shows the next frame; the first one follows the last
void Anim_PlayOnceUpdate(Thread* thread);                           // Thread::update of an effect that plays its animation once and then ends
