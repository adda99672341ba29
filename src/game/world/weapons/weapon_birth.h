// Creates weapons and effects, and animates them.
#pragma once
#include "game/engine/thread.h"

// The thread's object is all zeros. Null: a pool is empty, or the model is missing.
Instance* Effect_Birth(const BirthArgs& args);
void Effect_ReleaseInstances(Thread* thread);
// Adds a moving part to an effect. The numbers of such models are guesses: one that stands still is something else. Null: no part was added.
Instance* Effect_AddPart(i32 model, const char* name, Thread* thread);

inline constexpr u32 SeeThrough = 6u << 16;  // a value of InstanceFlag::BlendMask: Instance::fade makes the instance transparent

void Instance_SetScale(Instance& instance, i32 scale);  // 4096 = 1.0
void Instance_Vanish(Instance& instance);

void Anim_Start(Instance& instance, i32 animation, i32 frame = 0);  // plays the first animation if the model lacks this one
bool Anim_PlayOn(Instance& instance);                               // false after the last frame
void Anim_Loop(Instance& instance);
void Anim_PlayOnceUpdate(Thread* thread);
