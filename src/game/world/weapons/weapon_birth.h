// Births of weapons and effects: threads that bring instances of their own, and give them back when they end.
#pragma once
#include "game/engine/thread.h"

// The object begins as zeros. Null when a pool is empty or the level has no such model: the effect is then skipped as a whole.
Instance* Effect_Birth(const BirthArgs& args);
void Effect_ReleaseInstances(Thread* thread);  // Thread::destroy of all of them

inline constexpr u32 SeeThrough = 6u << 16;  // InstanceFlag::BlendMask: Instance::fade makes it vanish

void Instance_SetScale(Instance& instance, i32 scale);  // 4096 = 1.0
void Instance_Vanish(Instance& instance);               // hidden, with scale 0

void Anim_Start(Instance& instance, i32 animation, i32 frame = 0);  // keeps the first animation when the model has no other
bool Anim_PlayOn(Instance& instance);                               // false when it stood on the last frame
void Anim_Loop(Instance& instance);                                 // from the last frame to the first
void Anim_PlayOnceUpdate(Thread* thread);                           // of a thread that lives as long as its animation
