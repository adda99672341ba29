// What the console's own library offered beside the parts of it that the game uses: registers of the geometry unit by their number, its set-up, a line
// counter, and a few words that a program could leave with the system. The game itself reads and writes the registers directly (psx/gte/gte.h).
#pragma once
#include "core/types.h"
#include "psx/gte/gte.h"

// ---- data registers, 0 to 31. A value that is read is widened as the console does it, and stays so in the register.
u32 Gte_ReadDataRegister(int number);
void Gte_WriteDataRegister(u32 value, int number);            // LZCR is read-only, SXYP shifts the screen positions
void PreciseXY_RestoreForRegister(int number, u32 screenXy);  // 12 to 15: its precise companion, where just one is known
void Gte_LoadScreenTriple(const u32 (&positionsAndDepths)[6]);

// ---- control registers, 0 to 31
u32 Gte_ReadControlRegister(int number);
void Gte_WriteControlRegister(u32 value, int number);

inline int Gte_RunCommand(u32 command) { return Gte_Execute(command); }
i32 Geom_Init();  // centre, distance, depth cue and factors of the average depth; answers the first word of the cue
i32 Geom_SetOffset(i32 x, i32 y);
void Geom_SetScreen(i32 distance);

// The library had some of them twice or three times.
inline constexpr auto& Gte_ReadDataRegisterB = Gte_ReadDataRegister;
inline constexpr auto& Gte_WriteDataRegisterC = Gte_WriteDataRegister;
inline constexpr auto& Gte_ReadControlRegisterB = Gte_ReadControlRegister;
inline constexpr auto& Gte_WriteControlRegisterB = Gte_WriteControlRegister;

// ---- lines of the picture
void Ticks_Add263();  // those of one frame
i32 Ticks_Mark();
i64 Ticks_Elapsed();  // since the mark; 0x7FFFFFFF when it is longer

// ---- what a program may leave with the system
i32 Hook_Set(void (*hook)());
i32 Hook_Clear();
u32 Word_Swap(u32 value);  // answers the old one
u32 Word_Get();

constexpr i32 Value_Below3(u32 value) { return u16(value) < 3; }
inline constexpr auto& Value_Below3B = Value_Below3;
inline void NoOp_A() {}
inline void NoOp_B() {}
inline i32 Return0() { return 0; }
