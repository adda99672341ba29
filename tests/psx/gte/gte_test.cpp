/*
 * Runs single commands of the geometry unit on hand-picked registers and checks results worked out
 * by hand, often at the edges where a value saturates, overflows or raises a flag. The fixture
 * puts the shared global `gte` into a plain state before and after each test. A test typically
 * sets a few registers, calls `run`, which also insists that the command is known, and compares
 * the returned flags and the registers. Registers keep their values between the commands of one
 * test, so later checks can build on earlier ones.
 */
#include "psx/gte/gte.h"
#include "psx/gte/pgeo.h"
#include <cstring>
#include <gtest/gtest.h>

namespace {

// Clears bit 19 of a command, so that its sums are stored without the shift by 12.
constexpr u32 Unshifted = ~(1u << 19);

class Gte : public testing::Test {
protected:
    // A 4096 on the diagonal stands for 1, so vectors pass through the matrix unchanged until a
    // test says otherwise.
    void SetUp() override {
        gte = {};
        PgeoMode = 0;
        NclipWinding = 0;
        NclipMirrorTest = nullptr;
        PrecisionCache_BeginFrame();
        setDiagonal(gte.rt, 4096, 4096, 4096);
        gte.h = 0x100;
    }
    void TearDown() override { SetUp(); }

    static void setDiagonal(GteMatrix& matrix, i16 a, i16 b, i16 c) { matrix = {{{a, 0, 0}, {0, b, 0}, {0, 0, c}}, 0}; }
    static u32 run(u32 command) {
        EXPECT_EQ(Gte_Execute(command), 1);
        return gte.flag;
    }
};

TEST_F(Gte, DividesByReciprocalTable) {
    // Quotients have 16 fractional bits, so 1 / 1 is 0x10000. The reciprocal is rough: 0xFFFF /
    // 0xFFFF comes out one lower. From `h` = 2 x depth on there is only the overflow value, which
    // covers 0 / 0.
    struct {
        u32 h, depth, quotient;
    } cases[] = {{0x100, 0x8000, 0x200},   {0, 1, 0}, {1, 1, 0x10000}, {0xFFFF, 0xFFFF, 0xFFFF}, {2, 1, GteDivideOverflow}, {0, 0, GteDivideOverflow},
                 {0xFFFF, 0x8000, 0x1FFFE}};
    for (const auto& c : cases) EXPECT_EQ(Gte_Divide(c.h, c.depth), c.quotient) << c.h << " / " << c.depth;
}

TEST_F(Gte, ProjectsOntoScreen) {
    gte.ofx = 160 << 16;
    gte.ofy = 120 << 16;
    gte.v[0] = {100, -50, 0x200, 0};
    EXPECT_EQ(run(GteCommand::RTPS), 0u);
    EXPECT_EQ(gte.sxy[2].x, 160 + 50);
    EXPECT_EQ(gte.sxy[2].y, 120 - 25);
    EXPECT_EQ(gte.sz[3], 0x200);

    gte.v[0].z = 0x80;  // too near: the largest quotient is just below 2
    EXPECT_EQ(run(GteCommand::RTPS), GteFlag::Error | GteFlag::Divide);
    gte.v[0].z = -1;
    EXPECT_EQ(run(GteCommand::RTPS), GteFlag::Error | GteFlag::Divide | GteFlag::Depth);
    EXPECT_EQ(gte.sz[3], 0);
    // Two more projections have moved the first depth from `sz[3]` down to `sz[1]`.
    EXPECT_EQ(gte.sz[1], 0x200);
}

// As on the console, the overflow flag of `ir[3]` depends on the depth.
TEST_F(Gte, ThirdIrFlagFollowsDepth) {
    gte.tr[2] = 0x9000;
    EXPECT_EQ(run(GteCommand::RTPS & Unshifted) & GteFlag::Ir3, GteFlag::Ir3);
    EXPECT_EQ(gte.ir[3], 0x7FFF);
    EXPECT_EQ(gte.sz[3], 0x9000);
    gte.tr[2] = 0x7000;
    // `ir[3]` still saturates, because the unshifted value is 0x7000 x 4096, but the depth 0x7000
    // fits 16 signed bits and raises no flag.
    EXPECT_EQ(run(GteCommand::RTPS & Unshifted), 0u);
    EXPECT_EQ(gte.ir[3], 0x7FFF);
}

TEST_F(Gte, SumsOverflowAt44Bits) {
    gte.mac[1] = INT32_MAX;
    gte.ir[0] = 4096;
    gte.ir[1] = 1;  // the sum is (2^31 - 1) x 4096 + 4096 = 2^43, one more than the largest sum
    EXPECT_TRUE(run(GteCommand::GPL) & GteFlag::Mac1High);
    EXPECT_EQ(gte.mac[1], INT32_MIN);
    // INT32_MIN x 4096 is -2^43, the smallest sum allowed; the -1 added further down goes past it.
    gte.mac[1] = INT32_MIN;
    gte.ir[1] = 0;
    EXPECT_FALSE(run(GteCommand::GPL) & GteFlag::Mac1Low);
    gte.mac[1] = INT32_MIN;
    gte.ir[0] = 1;
    gte.ir[1] = -1;
    EXPECT_TRUE(run(GteCommand::GPL) & GteFlag::Mac1Low);
}

TEST_F(Gte, DepthCueReachesFullFactor) {
    gte.v[0].z = 0x200;
    gte.dqb = 0x1000 << 12;
    EXPECT_EQ(run(GteCommand::RTPS), 0u);
    EXPECT_EQ(gte.ir[0], 0x1000);
    gte.dqb = 0x1001 << 12;
    EXPECT_EQ(run(GteCommand::RTPS), GteFlag::Ir0);
    EXPECT_EQ(gte.ir[0], 0x1000);
}

TEST_F(Gte, AveragesDepths) {
    gte.zsf3 = 4096 / 3;
    gte.zsf4 = 4096 / 4;
    for (int i = 0; i < 4; i++) gte.sz[i] = u16(i * 300);
    run(GteCommand::AVSZ3);
    // 1365 x (300 + 600 + 900) / 4096 is 599.85, and the fraction is dropped.
    EXPECT_EQ(gte.otz, 599);
    run(GteCommand::AVSZ4);
    EXPECT_EQ(gte.otz, 450);
    gte.zsf3 = INT16_MAX;
    gte.sz[3] = gte.sz[2] = 0xFFFF;
    EXPECT_EQ(run(GteCommand::AVSZ3), GteFlag::Error | GteFlag::Mac0High | GteFlag::Depth);
    EXPECT_EQ(gte.otz, 0xFFFF);
}

TEST_F(Gte, WindingOfMirroredViews) {
    gte.sxy[1] = {.word = 10};
    gte.sxy[2] = {.word = 10u << 16};
    auto area = [] {
        EXPECT_EQ(run(GteCommand::NCLIP), 0u);
        return gte.mac[0];
    };
    EXPECT_EQ(area(), 100);
    NclipWinding = 1;
    EXPECT_EQ(area(), -100);
    NclipWinding = -1;
    gte.rt.m[0][0] = -4096;
    EXPECT_EQ(area(), 100) << "no mirrored matrices in use";
    NclipMirrorTest = [] { return true; };
    EXPECT_EQ(area(), -100);
    gte.rt.m[0][0] = 4096;
    EXPECT_EQ(area(), 100);
}

TEST_F(Gte, FarColourTranslationLosesFirstProduct) {
    // The first row's lost part is 0x7FFF + 4096 = 36863, too large for 16 signed bits, hence the
    // flag. What remains is 3 + 5 = 8.
    gte.v[0] = {4096, 3, 5, 0};
    gte.rt = {{{4096, 4096, 4096}, {0, 4096, 0}, {0, 0, 4096}}, 0};
    gte.fc[0] = 0x7FFF;
    EXPECT_EQ(run(GteCommand::mvmva(0, 0, 2)), GteFlag::Error | GteFlag::Ir1);
    EXPECT_EQ(gte.mac[1], 8);
    EXPECT_EQ(gte.mac[2], 3);
}

TEST_F(Gte, UnknownCommandsClearFlagsOnly) {
    u64 known = 0;
    for (const int opcode :
         {0x00, 0x01, 0x06, 0x0C, 0x10, 0x11, 0x12, 0x13, 0x14, 0x16, 0x1B, 0x1C, 0x1E, 0x20, 0x28, 0x29, 0x2A, 0x2D, 0x2E, 0x30, 0x3D, 0x3E, 0x3F})
        known |= u64(1) << opcode;
    for (u32 i = 0; i < 64; i++) gte.word(int(i)) = i * 0x1234567;
    for (u32 opcode = 0; opcode < 64; opcode++) {
        GteRegisters before = gte;
        const int done = Gte_Execute(opcode);
        EXPECT_EQ(done, int(known >> opcode & 1)) << opcode;
        before.flag = 0;
        if (!done) { EXPECT_EQ(std::memcmp(&before, &gte, sizeof gte), 0) << opcode; }
    }
}

TEST_F(Gte, RootsAndSignBits) {
    struct {
        u32 value, root, bits;
    } cases[] = {{0, 0, 32}, {1, 1, 31}, {0x8000, 181, 16}, {0xFFFF, 255, 16}, {0x10000, 256, 15}, {0x7FFFFFFF, 46340, 1}};
    for (const auto& c : cases) {
        EXPECT_EQ(Gte_SquareRoot(c.value), c.root);
        EXPECT_EQ(gte.lzcs, c.value);
        EXPECT_EQ(gte.lzcr, c.bits);
    }
    EXPECT_EQ(Gte_CountLeadingSignBits(~0u), 32u);
    EXPECT_EQ(Gte_CountLeadingSignBits(0x80000000u), 1u);
}

}  // namespace
