/*
 * Gives access by number to the geometry unit's registers in `gte`, with the side effects that a
 * plain store would lack, such as sign extension, packed colours and a queue of screen positions.
 * Data reads pass through `widened`, and data writes also keep `PreciseFifo` and
 * `PreciseVectorSlots` in step with the words. The geometry setup uses the control writes where a
 * register needs conversion. The line counter, the hook and the stored word are separate state.
 */
#include "psx/console_library.h"

#include "psx/gte/pgeo.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace {
namespace Register {
enum { VZ2 = 5, OTZ = 7, IR0 = 8, IR3 = 11, SXY0 = 12, SXYP = 15, SZ0 = 16, SZ3 = 19, IRGB = 28, ORGB, LZCS, LZCR };
enum { RT33 = 4, L33 = 12, LB3 = 20, H = 26, DQA = 27, ZSF3 = 29, ZSF4 = 30, FLAG = 31 };  // numbers of control registers
}  // namespace Register
constexpr int Control = 32;  // index of the first control register in `gte.word`

bool isScreen(int number) { return number >= Register::SXY0 && number <= Register::SXYP; }

struct ColourPart {
    static constexpr int Bits = 5, Unit = 7;  // `Bits`: length of a colour part; `Unit`: `ir` holds the part shifted left by 7 bits
    // Clamps after the shift: 300 gives 2, -5 gives 0, and 5000, which would be 39, gives 31.
    static u32 of(i16 ir) { return u32(std::clamp(ir >> Unit, 0, (1 << Bits) - 1)); }
};

u32 packedColour() { return ColourPart::of(gte.ir[1]) | ColourPart::of(gte.ir[2]) << ColourPart::Bits | ColourPart::of(gte.ir[3]) << 2 * ColourPart::Bits; }

// 0x7FFF sets each of the three registers to 31 << 7 = 0xF80, and `packedColour` turns them back
// into 0x7FFF.
void unpackColour(u32 value) {
    for (int part = 0; part < 3; ++part) {
        const u32 bits = value >> part * ColourPart::Bits & ((1 << ColourPart::Bits) - 1);
        gte.word(Register::IR0 + 1 + part) = bits << ColourPart::Unit;
    }
}

u32 widened(int number, u32 word) {
    const bool isSigned = number == 1 || number == 3 || number == Register::VZ2 || (number >= Register::IR0 && number <= Register::IR3);
    const bool isDepth = number == Register::OTZ || (number >= Register::SZ0 && number <= Register::SZ3);
    if (isSigned) return u32(i32(i16(word)));
    if (isDepth) return u16(word);
    if (number == Register::SXYP) return gte.sxy[2].word;
    return number == Register::IRGB || number == Register::ORGB ? packedColour() : word;
}

bool isSamePlace(const PreciseScreen& a, const PreciseScreen& b) { return a.x == b.x && a.y == b.y && a.depth == b.depth; }

// `valid` is 0 if no precise position is known, or if different points share the screen word.
PreciseScreen companionOf(u32 screenXy) {
    const PreciseScreen* found = nullptr;
    for (int i = 2; i >= 0; --i) {
        const PreciseScreen& one = PreciseFifo[i];
        if (!Pgeo_Matches(one, screenXy)) continue;
        if (found && !isSamePlace(*found, one)) return {};
        found = &one;
    }
    return found ? *found : PreciseScreen{};
}

i64 s_ticks, s_mark;
void (*s_hook)();
u32 s_word;
}  // namespace

// The converted value is also stored back, so `gte.word` afterwards holds what the caller got.
u32 Gte_ReadDataRegister(int number) { return gte.word(number) = widened(number, gte.word(number)); }

void PreciseXY_RestoreForRegister(int number, u32 screenXy) {
    // Copied before the shift, which drops the oldest entry and with it perhaps the very match.
    const PreciseScreen companion = companionOf(screenXy);
    if (number == Register::SXYP) std::shift_left(std::begin(PreciseFifo), std::end(PreciseFifo), 1);
    PreciseFifo[std::min(number - Register::SXY0, 2)] = companion;
}

void Gte_WriteDataRegister(u32 value, int number) {
    if (number == Register::LZCR) return;
    // Registers 0 to 5 hold three vectors in pairs, so `number / 2` is the slot. A new word makes
    // the precise version of its vector stale.
    if (Pgeo_Vertices() && number <= Register::VZ2) PreciseVectorSlots[number / 2].valid = 0;
    if (Pgeo_On() && isScreen(number)) PreciseXY_RestoreForRegister(number, value);
    if (number == Register::SXYP) {
        gte.sxy[0] = gte.sxy[1];
        gte.sxy[1] = gte.sxy[2];
        gte.sxy[2].word = value;
    }
    if (number == Register::LZCS) gte.lzcr = Gte_CountLeadingSignBits(value);
    if (number == Register::IRGB) unpackColour(value);
    gte.word(number) = value;
}

void Gte_LoadScreenTriple(const u32 (&positionsAndDepths)[6]) {
    // Positions and depths alternate in the array. The depths go to registers 17 to 19, so `SZ0`
    // keeps its value.
    for (int i = 0; i < 3; ++i) {
        Gte_WriteDataRegister(positionsAndDepths[2 * i], Register::SXY0 + i);
        Gte_WriteDataRegister(positionsAndDepths[2 * i + 1], Register::SZ0 + 1 + i);
    }
}

u32 Gte_ReadControlRegister(int number) { return gte.word(Control + number); }

void Gte_WriteControlRegister(u32 value, int number) {
    constexpr u32 Writable = 0x7FFFF000;
    constexpr int Short[] = {Register::RT33, Register::L33, Register::LB3, Register::H, Register::DQA, Register::ZSF3, Register::ZSF4};
    // The mask drops bits 0 to 11 and the caller's bit 31; `GteFlag::Error` is then derived from
    // the error bits in `value`.
    if (number == Register::FLAG) value = (value & Writable) | (value & GteFlag::Errors ? GteFlag::Error : 0);
    // These registers hold 16 bits and read back sign-extended: 0x8000 becomes 0xFFFF8000.
    if (std::ranges::find(Short, number) != std::end(Short)) value = u32(i32(i16(value)));
    gte.word(Control + number) = value;
}

i32 Geom_Init() {
    // `Third` and `Quarter` are 1/3 and 1/4, x 1024.
    constexpr i32 Distance = 1000, CueScale = -98, CueBase = 340, Third = 341, Quarter = 256;
    Geom_SetOffset(0, 0);
    Geom_SetScreen(Distance);
    Gte_WriteControlRegister(u32(CueScale), Register::DQA);
    gte.dqb = CueBase;
    Gte_WriteControlRegister(Third, Register::ZSF3);
    Gte_WriteControlRegister(Quarter, Register::ZSF4);
    return CueScale;
}

i32 Geom_SetOffset(i32 x, i32 y) {
    // The offsets have 16 fraction bits: 160 is stored as 0xA00000. The result is the shifted `y`,
    // not the argument.
    gte.ofx = x << 16;
    return gte.ofy = y << 16;
}

void Geom_SetScreen(i32 distance) { Gte_WriteControlRegister(u32(distance), Register::H); }

void Ticks_Add263() { s_ticks += 263; }

i32 Ticks_Mark() {
    s_mark = s_ticks;
    return 0;
}

// As an unsigned number a negative difference would be huge, so it would end at the limit too.
// Before the first mark the count runs from zero.
i64 Ticks_Elapsed() { return i64(std::min<u64>(u64(s_ticks - s_mark), 0x7FFFFFFF)); }

i32 Hook_Set(void (*hook)()) {
    s_hook = hook;
    return 0;
}

i32 Hook_Clear() { return Hook_Set(nullptr); }

u32 Word_Swap(u32 value) { return std::exchange(s_word, value); }
u32 Word_Get() { return s_word; }
