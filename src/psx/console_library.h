// Functions of the console's own library, for example to reach the geometry unit's registers by their numbers. At present only tests call them. The game uses
// the registers directly (psx/gte/gte.h).
#pragma once
#include "core/types.h"
#include "psx/gte/gte.h"

// ---- data registers, 0 to 31. Reading a value widens it as on the console, and the register keeps the wide value.
u32 Gte_ReadDataRegister(int number);
void Gte_WriteDataRegister(u32 value, int number);            // LZCR can't be written; writing SXYP appends a screen position and drops the oldest
void PreciseXY_RestoreForRegister(int number, u32 screenXy);  // number: 12 to 15; restores the fractions of `screenXy` if they are known for certain
void Gte_LoadScreenTriple(const u32 (&positionsAndDepths)[6]);

// ---- control registers, 0 to 31
u32 Gte_ReadControlRegister(int number);
void Gte_WriteControlRegister(u32 value, int number);

inline int Gte_RunCommand(u32 command) { return Gte_Execute(command); }
i32 Geom_Init();  // sets the library's usual values for centre, distance, depth cue and average depths; returns the depth cue's factor (DQA)
i32 Geom_SetOffset(i32 x, i32 y);
void Geom_SetScreen(i32 distance);

// The console's library had several copies of some functions; these are the names of the copies.
inline constexpr auto& Gte_ReadDataRegisterB = Gte_ReadDataRegister;
inline constexpr auto& Gte_WriteDataRegisterC = Gte_WriteDataRegister;
inline constexpr auto& Gte_ReadControlRegisterB = Gte_ReadControlRegister;
inline constexpr auto& Gte_WriteControlRegisterB = Gte_WriteControlRegister;

// ---- a counter of the picture's lines
void Ticks_Add263();  // adds one frame, which has 263 lines
i32 Ticks_Mark();
i64 Ticks_Elapsed();  // lines since the last Ticks_Mark, at most 0x7FFFFFFF

// ---- values that a program could store in the system
i32 Hook_Set(void (*hook)());
i32 Hook_Clear();
u32 Word_Swap(u32 value);  // stores `value`, returns the old word
u32 Word_Get();

constexpr i32 Value_Below3(u32 value) { return u16(value) < 3; }
inline constexpr auto& Value_Below3B = Value_Below3;
inline void NoOp_A() {}
inline void NoOp_B() {}
inline i32 Return0() { return 0; }
