/*
 * Copies words in and out of the geometry unit's registers and applies what the unit does on the
 * way: extending short values, pushing the screen queue, packing colours and counting sign bits.
 * `PreciseFifo` moves in step with `gte.sxy`, so that a screen position and its precise companion
 * stay at the same index. A word written to a screen register finds its companion by its integer
 * value; a word stored to memory hands its companion to the precision cache under the new address.
 */
#include "psx/gte/register_moves.h"
#include <algorithm>

namespace {

enum DataRegister { Vxy0 = 0, Vz2 = 5, Sxy0 = 12, Sxy2 = 14, Sxyp = 15, Irgb = 28, Orgb = 29, Lzcs = 30, Lzcr = 31 };

enum class Width { Word, Signed, Unsigned };
constexpr Width widthOf(int number) {
    switch (number) {
    case 1:
    case 3:
    case 5:
    case 8:
    case 9:
    case 10:
    case 11: return Width::Signed;  // VZ0-VZ2, IR0-IR3
    case 7:
    case 16:
    case 17:
    case 18:
    case 19: return Width::Unsigned;  // OTZ, SZ0-SZ3
    default: return Width::Word;
    }
}

constexpr u32 ShortControls = 1u << 4 | 1u << 12 | 1u << 20 | 1u << 26 | 1u << 27 | 1u << 29 | 1u << 30;  // RT33 L33 LB3 H DQA ZSF3 ZSF4
constexpr int FlagControl = 31;

// Divides each value by 128 and clamps it to 5 bits: 2048 gives 16, 4096 gives 31 and negative
// values give 0.
u32 packIr() {
    auto part = [](i16 value) { return u32(std::clamp(value >> 7, 0, 31)); };
    return part(gte.ir[1]) | part(gte.ir[2]) << 5 | part(gte.ir[3]) << 10;
}

void unpackIr(u32 colour) {
    for (int i = 0; i < 3; i++) gte.ir[i + 1] = i16((colour >> 5 * i & 0x1F) << 7);
}

void announce(const PreciseScreen& entry, u32 word) {
    if (Pgeo_Matches(entry, word)) PrecisionCache_PushVertex(entry.x, entry.y, entry.depth, entry.key);
}

PreciseScreen findCompanion(u32 word) {
    PreciseScreen found{};
    for (int i = 2; i >= 0; i--) {
        const PreciseScreen& entry = PreciseFifo[i];
        if (!Pgeo_Matches(entry, word)) continue;
        // Two different points can round to the same integers. Then nothing tells which one is
        // meant, so the word gets no companion.
        if (found.valid && !PrecisionCache_SamePoint(found, entry)) return {};
        found = entry;
    }
    return found.valid ? found : PrecisionCache_FindRecent(word);
}

}  // namespace

u32 Gte_ReadDataRegister(int number) {
    // A reference, so the extended or packed value also stays in the register.
    u32& word = gte.word(number);
    switch (widthOf(number)) {
    case Width::Signed: word = u32(i32(i16(word))); break;
    case Width::Unsigned: word = u16(word); break;
    case Width::Word: break;
    }
    if (number == Sxyp) word = gte.sxy[2].word;
    if (number == Irgb || number == Orgb) word = packIr();
    // Register 15 mirrors register 14, so both use entry 2 of the queue.
    if (Pgeo_On() && number >= Sxy0 && number <= Sxyp) announce(PreciseFifo[std::min(number, int(Sxy2)) - Sxy0], word);
    return word;
}

void Gte_WriteDataRegister(u32 value, int number) {
    if (number == Lzcr) return;
    // The precise vector no longer fits the integers. Two registers make one vector: 0 and 1
    // belong to slot 0, 4 and 5 to slot 2.
    if (Pgeo_Vertices() && number <= Vz2) PreciseVectorSlots[number >> 1].valid = 0;
    if (Pgeo_On() && number >= Sxy0 && number <= Sxyp) PreciseXY_RestoreForRegister(number, value);
    if (number == Sxyp) {
        gte.sxy[0] = gte.sxy[1];
        gte.sxy[1] = gte.sxy[2];
        gte.sxy[2].word = value;
    }
    if (number == Lzcs) gte.lzcr = Gte_CountLeadingSignBits(value);
    if (number == Irgb) unpackIr(value);
    gte.word(number) = value;
}

u32 Gte_ReadControlRegister(int number) { return gte.word(32 + number); }

void Gte_WriteControlRegister(u32 value, int number) {
    if (ShortControls >> number & 1) value = u32(i32(i16(value)));
    // Bits 0 to 11 can't be set, and bit 31 isn't taken from the value but follows from the error
    // bits.
    if (number == FlagControl) value = (value & 0x7FFFF000) | (value & GteFlag::Errors ? GteFlag::Error : 0);
    gte.word(32 + number) = value;
}

void PreciseXY_RestoreForRegister(int number, u32 word) {
    // The search must come before the push, as the word may belong to entry 0, which the push
    // drops.
    const PreciseScreen companion = findCompanion(word);
    if (number == Sxyp) {
        PreciseFifo[0] = PreciseFifo[1];
        PreciseFifo[1] = PreciseFifo[2];
        number = Sxy2;
    }
    PreciseFifo[number - Sxy0] = companion;
}

void PreciseXY_HandOver(int index, u32& destination) {
    destination = gte.sxy[index].word;
    if (!Pgeo_On()) return;
    const PreciseScreen& entry = PreciseFifo[index];
    // The destination may still have an entry from an earlier store in this frame, so it is
    // cleared and not just left alone.
    if (!Pgeo_Matches(entry, destination)) return PrecisionCache_ClearXY(&destination);
    PrecisionCache_PushVertex(entry.x, entry.y, entry.depth, entry.key);
    PrecisionCache_StoreXY(&destination, entry.x, entry.y, entry.depth, entry.key);
}

void Gte_StoreScreenTriple(u32& first, u32& second, u32& third) {
    PreciseXY_HandOver(0, first);
    PreciseXY_HandOver(1, second);
    PreciseXY_HandOver(2, third);
}

void Prim_StoreScreenTriple(u32* firstXy, int stride) { Gte_StoreScreenTriple(firstXy[0], firstXy[stride], firstXy[2 * stride]); }

void Gte_SaveScreenTriple(u32 out[6]) {
    for (int i = 0; i < 3; i++) {
        PreciseXY_HandOver(i, out[2 * i]);
        out[2 * i + 1] = gte.sz[i + 1];
    }
}

// Reads the layout of `Gte_SaveScreenTriple`. Registers 12 to 14 are replaced one by one without a
// push, and `sz[0]` keeps its value.
void Gte_LoadScreenTriple(const u32 words[6]) {
    for (int i = 0; i < 3; i++) {
        if (Pgeo_On()) PreciseXY_RestoreForRegister(Sxy0 + i, words[2 * i]);
        gte.sxy[i].word = words[2 * i];
        gte.sz[i + 1] = u16(words[2 * i + 1]);
    }
}
