// Moves between memory and the registers of the geometry unit with the side effects of the real one, and the rule by which a
// projected screen position takes its precise companion along.
#pragma once
#include "psx/gte/pgeo.h"

u32 Gte_ReadDataRegister(int number);  // 0 to 31
void Gte_WriteDataRegister(u32 value, int number);
u32 Gte_ReadControlRegister(int number);  // 0 to 31
void Gte_WriteControlRegister(u32 value, int number);

// Gives the screen register (12 to 15) that is about to receive the word the word's precise companion, if there is just one.
void PreciseXY_RestoreForRegister(int number, u32 word);
// Stores sxy[index] with its companion, or with none. Every drawer that copies a screen position out of the unit does it this way.
void PreciseXY_HandOver(int index, u32& destination);

void Gte_StoreScreenTriple(u32& first, u32& second, u32& third);  // sxy[0] to [2]
void Prim_StoreScreenTriple(u32* firstXy, int stride);            // into the vertices of a packet, stride words apart
void Gte_SaveScreenTriple(u32 out[6]);                            // SXY0, SZ1, SXY1, SZ2, SXY2, SZ3
void Gte_LoadScreenTriple(const u32 words[6]);
