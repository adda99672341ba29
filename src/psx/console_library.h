// Functions of the console's own library, such as access to the geometry unit's registers by number. At present only tests call them.
#pragma once
#include "core/types.h"
#include "psx/gte/gte.h"

// ---- the geometry unit: its data registers and its control registers each have the numbers 0 to 31
u32 Gte_ReadDataRegister(int number);
void Gte_WriteDataRegister(u32 value, int number);            // ignores `LZCR`; writing `SXYP` appends a screen position and drops the oldest
void PreciseXY_RestoreForRegister(int number, u32 screenXy);  // `number`: 12 to 15; restores the precise position for `screenXy` if exactly one is known
void Gte_LoadScreenTriple(const u32 (&positionsAndDepths)[6]);

u32 Gte_ReadControlRegister(int number);
void Gte_WriteControlRegister(u32 value, int number);

inline int Gte_RunCommand(u32 command) { return Gte_Execute(command); }
i32 Geom_Init();  // returns the depth cue's factor (`DQA`)
i32 Geom_SetOffset(i32 x, i32 y);
void Geom_SetScreen(i32 distance);

// The console's library had several copies of some functions.
inline constexpr auto& Gte_ReadDataRegisterB = Gte_ReadDataRegister;
inline constexpr auto& Gte_WriteDataRegisterC = Gte_WriteDataRegister;
inline constexpr auto& Gte_ReadControlRegisterB = Gte_ReadControlRegister;
inline constexpr auto& Gte_WriteControlRegisterB = Gte_WriteControlRegister;

// ---- a counter of the console's screen lines
void Ticks_Add263();  // one frame has 263 lines
i32 Ticks_Mark();
i64 Ticks_Elapsed();  // lines since the last `Ticks_Mark`, at most 0x7FFFFFFF

// ---- a hook and a word that are only stored, and some trivial functions
i32 Hook_Set(void (*hook)());
i32 Hook_Clear();
u32 Word_Swap(u32 value);
u32 Word_Get();

constexpr i32 Value_Below3(u32 value) { return u16(value) < 3; }
inline constexpr auto& Value_Below3B = Value_Below3;
inline void NoOp_A() {}
inline void NoOp_B() {}
inline i32 Return0() { return 0; }
