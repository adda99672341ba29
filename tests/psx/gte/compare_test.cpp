// Compares the console's geometry unit with its slow, simple reference. `VEK_GTE_COMMANDS` sets the number of commands.
#include "psx/gte/gte.h"
#include "tests/psx/gte/reference.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <gtest/gtest.h>
#include <iterator>
#include <random>

namespace {
class Inputs {
public:
    u32 number() { return m_random(); }
    // Scales a random 32-bit number to the range from 0 to `end` - 1 by keeping the high half of
    // the product: 0xC0000000 x 4 >> 32 is 3.
    u32 below(u32 end) { return u32(u64(m_random()) * end >> 32); }

    u32 registerValue() {
        static constexpr u32 Edges[] = {0,          1,      0xFFFFFFFF, 0x7FFFFFFF, 0x80000000, 0x7FFF7FFF, 0x80008000, 0x7FFF8000,
                                        0x80007FFF, 0x8000, 0x7FFF,     0xFFFF,     0x1000,     0x10001000, 0xF000F000};
        switch (below(4)) {
        case 0: return Edges[below(std::size(Edges))];
        case 1: return u32(i32(number()) >> below(32));
        // The mask keeps the sign bits of a negative low half from overwriting the high half.
        case 2: return (u32(i16(number()) >> below(16)) & 0xFFFF) | u32(i16(number()) >> below(16)) << 16;
        default: return number();
        }
    }

private:
    // The fixed seed gives each test the same sequence on every run, so a command number in a
    // failure message can be reached again.
    std::mt19937 m_random{20};
};

u32 commandCount() {
    const char* wanted = std::getenv("VEK_GTE_COMMANDS");
    return wanted ? u32(std::strtoul(wanted, nullptr, 10)) : 300000;
}

void load(Inputs& inputs, GteReference& reference) {
    const bool all = inputs.below(8) == 0;
    // About one load in eight replaces all 64 registers. The others replace about a quarter and
    // leave the rest as the last command left them, so that results feed into later commands.
    for (int i = 0; i < 64; ++i)
        if (all || inputs.below(4) == 0) reference.reg[i] = inputs.registerValue();
    // Both sides start equal. This relies on `gte` laying out its 64 words in the order of `reg`.
    std::memcpy(&gte, reference.reg, sizeof gte);
}

std::string differences(const u32* before, const GteReference& reference) {
    std::string text;
    char line[96];
    for (int i = 0; i < 64; ++i) {
        const bool differs = gte.word(i) != reference.reg[i];
        // A register that differs gets no line break yet, since the reference's value follows on
        // the same line.
        std::snprintf(line, sizeof line, "%2d: %08X -> %08X%s", i, before[i], gte.word(i), differs ? "" : "\n");
        text += line;
        if (!differs) continue;
        std::snprintf(line, sizeof line, ", reference %08X\n", reference.reg[i]);
        text += line;
    }
    return text;
}

// Has static storage so that the lambda in `SetUp` can read it without a capture.
bool s_mirrored;

class GteCompare : public testing::Test {
protected:
    void SetUp() override {
        NclipMirrorTest = [] { return s_mirrored; };
    }
    void TearDown() override {
        gte = {};
        PgeoMode = NclipWinding = 0;
        NclipMirrorTest = nullptr;
    }
    Inputs inputs;
    GteReference reference;
};
}  // namespace

TEST_F(GteCompare, RandomCommandsLeaveTheSameRegisters) {
    const u32 count = commandCount();
    for (u32 i = 0; i < count; ++i) {
        load(inputs, reference);
        PgeoMode = inputs.below(2) * 3;  // 0: precise geometry is off; 3: only precise depth, which must not change any register
        NclipWinding = reference.winding = int(inputs.below(3)) - 1;
        s_mirrored = reference.mirrorTest = inputs.below(2);
        // `execute` overwrites `reg`, so the failure message needs this copy of the starting
        // values.
        u32 before[64];
        std::memcpy(before, reference.reg, sizeof before);

        const u32 command = inputs.number();
        const bool known = reference.execute(command);
        ASSERT_EQ(Gte_Execute(command) != 0, known) << std::hex << command;
        ASSERT_EQ(std::memcmp(&gte, reference.reg, sizeof gte), 0) << "command " << i << ": " << std::hex << command << "\n" << differences(before, reference);
    }
}

TEST_F(GteCompare, PointsBeyond16Bits) {
    const u32 count = commandCount() / 10;
    for (u32 i = 0; i < count; ++i) {
        load(inputs, reference);
        u32 before[64];
        std::memcpy(before, reference.reg, sizeof before);
        const i32 x = i32(inputs.registerValue()), y = i32(inputs.registerValue()), z = i32(inputs.registerValue());
        reference.projectPoint(x, y, z);
        Gte_RotateTranslateProject32(x, y, z);
        ASSERT_EQ(std::memcmp(&gte, reference.reg, sizeof gte), 0) << x << ", " << y << ", " << z << "\n" << differences(before, reference);
    }
}

TEST_F(GteCompare, QuotientsOfEveryDepth) {
    // The values of `h` include both sides of the overflow limit: for depth 1000, 2000 overflows
    // and 1999 doesn't. At depth 0 nothing is subtracted, because 0 - 1 would wrap round.
    for (u32 depth = 0; depth <= 0xFFFF; ++depth)
        for (const u32 h : {u32(0), u32(256), depth, std::min(depth * 2, 0xFFFFu), std::min(depth * 2 - (depth > 0), 0xFFFFu), inputs.below(0x10000)}) {
            const i64 expected = GteReference::divide(h, depth);
            ASSERT_EQ(Gte_Divide(h, depth), expected < 0 ? GteDivideOverflow : u32(expected)) << h << " / " << depth;
        }
}
