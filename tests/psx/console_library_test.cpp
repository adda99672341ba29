/*
 * Compares the console's geometry registers, kept in the global gte, and a few small library
 * functions with fixed results. The fixture clears gte before and after each test, because it is
 * shared, and within a test the writes build on each other.
 */
#include "psx/console_library.h"

#include "psx/gte/pgeo.h"
#include <gtest/gtest.h>

namespace {
class ConsoleLibrary : public testing::Test {
protected:
    void SetUp() override { gte = {}; }
    void TearDown() override {
        gte = {};
        PgeoMode = 0;
        for (PreciseScreen& one : PreciseFifo) one = {};
    }
};

TEST_F(ConsoleLibrary, RegistersWidenAndRefuseAsOnTheConsole) {
    struct Case {
        int number;
        u32 written, read;
    };
    // Register 1 keeps 16 bits and extends the sign, 17 keeps 16 without it. Register 31 ignores
    // the written 5: it counts the leading bits of register 30 that equal its sign, which gives 32
    // for 0 as well as for 0xFFFFFFFF.
    for (const Case& one : {Case{1, 0x0001FFFF, 0xFFFFFFFF}, Case{17, 0xFFFF8000, 0x8000}, Case{6, 0x12345678, 0x12345678}, Case{30, 0, 0}, Case{31, 5, 32},
                            Case{30, 0xFFFFFFFF, 0xFFFFFFFF}, Case{31, 5, 32}, Case{28, 0x7FFF, 0x7FFF}, Case{9, 0xF80, 0xF80}}) {
        Gte_WriteDataRegister(one.written, one.number);
        EXPECT_EQ(Gte_ReadDataRegister(one.number), one.read) << one.number;
        EXPECT_EQ(gte.word(one.number), one.read) << one.number;
    }
    gte.ir[1] = 0x0F80;
    gte.ir[2] = 0x1000;
    gte.ir[3] = -1;
    // Each value is shifted right by 7 and held between 0 and 31: 0xF80 gives 31, 0x1000 would
    // give 32 and becomes 31, and -1 becomes 0.
    EXPECT_EQ(Gte_ReadDataRegister(29), 31u | 31u << 5);

    for (const Case& one : {Case{31, 0x1000, 0x1000}, Case{31, 0x2000, 0x80002000}, Case{4, 0x18000, 0xFFFF8000}, Case{5, 0x18000, 0x18000}}) {
        Gte_WriteControlRegister(one.written, one.number);
        EXPECT_EQ(Gte_ReadControlRegister(one.number), one.read) << one.number;
    }
    EXPECT_EQ(Geom_Init(), -98);
    EXPECT_EQ(gte.h, 1000);
    EXPECT_EQ(Geom_SetOffset(1, -2), -2 << 16);
}

TEST_F(ConsoleLibrary, ScreenPositionsShiftWithTheirPreciseCompanions) {
    PgeoMode = 1;
    PreciseFifo[2] = {1.5f, 2.5f, 100, 7, 1};
    // Each write pushes the older words down one slot, so 7 ends in slot 1 with its precise
    // position, and 8, which has none, leaves slot 2 invalid.
    for (const u32 word : {7u, 8u}) Gte_WriteDataRegister(word, 15);
    EXPECT_EQ(gte.sxy[1].word, 7u);
    EXPECT_EQ(Gte_ReadDataRegister(15), 8u);
    EXPECT_TRUE(Pgeo_Matches(PreciseFifo[1], 7));
    EXPECT_FALSE(PreciseFifo[2].valid);
    PreciseFifo[0] = {9, 9, 9, 7, 1};  // a second point with the screen word 7, so the word's precise position is unclear
    Gte_LoadScreenTriple({7, 10, 7, 20, 7, 30});
    EXPECT_FALSE(PreciseFifo[0].valid);
    EXPECT_EQ(gte.sz[3], 30);
    PreciseVectorSlots[1].valid = 1;
    Gte_WriteDataRegister(0, 2);
    EXPECT_FALSE(PreciseVectorSlots[1].valid);
}

TEST_F(ConsoleLibrary, TicksAndWords) {
    Ticks_Mark();
    EXPECT_EQ(Ticks_Elapsed(), 0);
    for (int i = 0; i < 3; ++i) Ticks_Add263();
    EXPECT_EQ(Ticks_Elapsed(), 789);
    Word_Swap(5);
    EXPECT_EQ(Word_Swap(6), 5u);
    EXPECT_EQ(Word_Get(), 6u);
    // The upper 16 bits don't count; the lower ones are 2 here.
    EXPECT_TRUE(Value_Below3(0x10002));
    EXPECT_FALSE(Value_Below3(3));
}
}  // namespace
