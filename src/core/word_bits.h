// Single bits in an array of words.
#pragma once
#include "core/types.h"

// Bit 37, for example, is bit 5 of word 1. `bit` must not be negative, since both the index and
// the shift would fail.
inline bool WordBits_Has(const u32* words, i32 bit) { return words[bit / 32] >> (bit % 32) & 1; }
inline void WordBits_Set(u32* words, i32 bit) { words[bit / 32] |= 1u << (bit % 32); }
inline void WordBits_Clear(u32* words, i32 bit) { words[bit / 32] &= ~(1u << (bit % 32)); }
inline void WordBits_Put(u32* words, i32 bit, bool isOn) { isOn ? WordBits_Set(words, bit) : WordBits_Clear(words, bit); }
