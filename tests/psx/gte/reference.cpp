/*
 * Models the console's geometry unit in plain 64-bit arithmetic on an array of 64 words, as the
 * yardstick for the fast version. `execute` clears the flags, takes the shift and the lower limit
 * of the results from the command, lets `run` pick the operation and finally sums up the flags.
 * Vector sums go through `setMac`, which flags 44-bit overflow and stores the shifted value;
 * `saturate`, `pushColour` and `project` then derive the 16-bit, colour and screen results from
 * it. Operations hand results on through the registers, so the order of their steps counts.
 */
#include "tests/psx/gte/reference.h"

#include <algorithm>

namespace {
enum Register {
    RGBC = 6,
    OTZ = 7,
    IR0 = 8,
    SXY0 = 12,
    SZ0 = 16,
    RGB0 = 20,
    MAC0 = 24,
    RT = 32,
    TR = 37,
    // Matrices and translations lie 8 words apart, so a selection of 2 takes its translation from
    // 37 + 2 x 8 = 53.
    BlockSize = 8,
    FC = 53,
    OFX = 56,
    OFY = 57,
    H = 58,
    DQA = 59,
    DQB = 60,
    ZSF3 = 61,
    ZSF4 = 62,
    FLAG = 63
};
constexpr i64 IrLow = -0x8000, IrHigh = 0x7FFF;
constexpr i64 MacLow = -(i64(1) << 43), MacHigh = (i64(1) << 43) - 1;
constexpr i64 LargestQuotient = 0x1FFFF;
}  // namespace

i64 GteReference::half(int number, int upper) const { return i16(reg[number] >> (upper ? 16 : 0)); }
void GteReference::setLow(int number, i64 value) { reg[number] = (reg[number] & 0xFFFF0000) | (u32(value) & 0xFFFF); }
i64 GteReference::colourByte(int number, int part) const { return reg[number] >> (8 * part) & 0xFF; }

GteReference::Vec GteReference::vertex(int number) const { return {half(number * 2), half(number * 2, 1), half(number * 2 + 1)}; }
GteReference::Vec GteReference::intermediate() const { return {half(IR0 + 1), half(IR0 + 2), half(IR0 + 3)}; }

GteReference::Mat GteReference::matrix(int selection) const {
    // This selection has no matrix of its own: its rows come from the colour, `IR0` and two
    // elements of the rotation matrix.
    if (selection == Odd) {
        const i64 red = colourByte(RGBC, 0) << 4, rt13 = half(RT + 1), rt22 = half(RT + 2);
        return {{{-red, red, half(IR0)}, {rt13, rt13, rt13}, {rt22, rt22, rt22}}};
    }
    Mat m;
    // Two elements share a word: element 5, row 1 column 2, is the upper half of the third word.
    for (int i = 0; i < 9; ++i) m.at[i / 3][i % 3] = half(RT + selection * BlockSize + i / 2, i % 2);
    return m;
}

GteReference::Vec GteReference::translation(int selection) const {
    if (selection == None) return {};
    const int first = TR + selection * BlockSize;
    return {i32(reg[first]), i32(reg[first + 1]), i32(reg[first + 2])};
}

GteReference::Vec GteReference::litColour() const {
    const Vec ir = intermediate();
    return {(colourByte(RGBC, 0) << 4) * ir.at[0], (colourByte(RGBC, 1) << 4) * ir.at[1], (colourByte(RGBC, 2) << 4) * ir.at[2]};
}

i64 GteReference::clampTo(i64 value, i64 low, i64 high, int bit) {
    if (value < low || value > high) raise(bit);
    return std::clamp(value, low, high);
}

// `i` counts from 1. The flags depend on the whole sum.
void GteReference::setMac(int i, i64 sum) {
    if (sum > MacHigh) raise(31 - i);
    if (sum < MacLow) raise(28 - i);
    reg[MAC0 + i] = u32(sum >> m_shift);
}

void GteReference::saturate() {
    for (int i = 1; i <= 3; ++i) setLow(IR0 + i, clampTo(mac(i), m_lm ? 0 : IrLow, IrHigh, 25 - i));
}

void GteReference::transform(int selection, const Vec& v, int translationSelection) {
    const Mat m = matrix(selection);
    if (translationSelection == Colour) return transformWithFarColour(m, v);
    const Vec t = translation(translationSelection);
    for (int i = 0; i < 3; ++i) setMac(i + 1, t.at[i] * 4096 + m.at[i][0] * v.at[0] + m.at[i][1] * v.at[1] + m.at[i][2] * v.at[2]);
    saturate();
}

// A fault of the console's unit: the translation and the first product are lost, and their flags remain.
void GteReference::transformWithFarColour(const Mat& m, const Vec& v) {
    const Vec t = translation(Colour);
    for (int i = 0; i < 3; ++i) {
        const i64 dropped = t.at[i] * 4096 + m.at[i][0] * v.at[0];
        setMac(i + 1, dropped);
        // Only the flag matters here. It goes by the signed limits even when `m_lm` is set.
        clampTo(dropped >> m_shift, IrLow, IrHigh, 24 - i);
        setMac(i + 1, m.at[i][1] * v.at[1] + m.at[i][2] * v.at[2]);
    }
    saturate();
}

void GteReference::pushColour() {
    reg[RGB0] = reg[RGB0 + 1];
    reg[RGB0 + 1] = reg[RGB0 + 2];
    // The top byte is copied from `RGBC`; the three colours fill the rest.
    u32 colour = reg[RGBC] & 0xFF000000;
    for (int i = 0; i < 3; ++i) colour |= u32(clampTo(mac(i + 1) >> 4, 0, 255, 21 - i)) << (8 * i);
    reg[RGB0 + 2] = colour;
}

// Computes start + `IR0` x (far - start), where 4096 means all the way. With a shift of 12, start
// 16 << 16, far 0 and `IR0` 2048, the distance is -256, the sum 524288 and the colour 128 >> 4 =
// 8, half of 16.
void GteReference::towardsFarColour(const Vec& start) {
    const Vec far = translation(Colour);
    for (int i = 0; i < 3; ++i) {
        setMac(i + 1, far.at[i] * 4096 - start.at[i]);
        const i64 distance = clampTo(mac(i + 1), IrLow, IrHigh, 24 - i);
        setMac(i + 1, start.at[i] + half(IR0) * distance);
    }
    pushColour();
    saturate();
}

// Multiplies `h` by a rough reciprocal of `depth` that one Newton-Raphson step has improved.
i64 GteReference::divide(i64 h, i64 depth) {
    // Also catches depth 0, for which the loop below would never end.
    if (h >= depth * 2) return -1;
    int zeros = 0;
    while ((depth << zeros) < 0x8000) ++zeros;
    // For 0x100 / 0x8000 nothing is shifted: `entry` is 0, `guess` 0x200, `correction` 0x10000 and
    // `reciprocal` 0x20000, so the quotient is 0x200, or 1 / 128 with 16 fractional bits.
    const i64 scaled = depth << zeros;
    const i64 entry = (scaled - 0x7FC0) >> 7;
    const i64 guess = std::max<i64>(0, (0x40000 / (entry + 0x100) + 1) / 2 - 0x101) + 0x101;
    const i64 correction = ((0x2000080 - scaled * guess) >> 8) & 0x1FFFF;
    const i64 reciprocal = (0x80 + correction * guess) >> 8;
    return std::min(LargestQuotient, ((h << zeros) * reciprocal + 0x8000) >> 16);
}

i64 GteReference::quotient() {
    const i64 q = divide(reg[H] & 0xFFFF, reg[SZ0 + 3] & 0xFFFF);
    if (q >= 0) return q;
    raise(17);
    return LargestQuotient;
}

i64 GteReference::screen(i64 offset, i64 position, i64 q, int bit) {
    const i64 sum = offset + position * q;
    if (sum > INT32_MAX) raise(16);
    if (sum < INT32_MIN) raise(15);
    return clampTo(sum >> 16, -0x400, 0x3FF, bit);
}

i64 GteReference::project(const Vec& v) {
    const Mat m = matrix(Rotation);
    const Vec t = translation(Rotation);
    i64 sum = 0;
    for (int i = 0; i < 3; ++i) {
        sum = t.at[i] * 4096 + m.at[i][0] * v.at[0] + m.at[i][1] * v.at[1] + m.at[i][2] * v.at[2];
        setMac(i + 1, sum);
    }
    // `sum` is now the third row's. The depth is shifted by 12 whatever `m_shift` says.
    const i64 low = m_lm ? 0 : IrLow, depth = sum >> 12;
    setLow(IR0 + 1, clampTo(mac(1), low, IrHigh, 24));
    setLow(IR0 + 2, clampTo(mac(2), low, IrHigh, 23));
    // The flag isn't raised from this value but from `depth`, so the two can disagree when
    // `m_shift` is 0.
    setLow(IR0 + 3, std::clamp(mac(3), low, IrHigh));
    clampTo(depth, IrLow, IrHigh, 22);

    for (int i = 0; i < 3; ++i) setLow(SZ0 + i, reg[SZ0 + i + 1]);
    // Has to come before `quotient`, which divides by this newest depth.
    setLow(SZ0 + 3, clampTo(depth, 0, 0xFFFF, 18));

    const i64 q = quotient();
    const i64 x = screen(i32(reg[OFX]), half(IR0 + 1), q, 14), y = screen(i32(reg[OFY]), half(IR0 + 2), q, 13);
    reg[SXY0] = reg[SXY0 + 1];
    reg[SXY0 + 1] = reg[SXY0 + 2];
    // Without the mask a negative x would fill the upper half with ones and spoil y.
    reg[SXY0 + 2] = (u32(y) << 16) | (u32(x) & 0xFFFF);
    return q;
}

void GteReference::cueDepth(i64 q) {
    const i64 sum = i32(reg[DQB]) + half(DQA) * q;
    if (sum > INT32_MAX) raise(16);
    if (sum < INT32_MIN) raise(15);
    reg[MAC0] = u32(sum);
    // `IR0` ends up between 0 and 0x1000, the whole step to the far colour.
    setLow(IR0, clampTo(sum >> 12, 0, 0x1000, 12));
}

void GteReference::area() {
    i64 x[3], y[3];
    for (int i = 0; i < 3; ++i) x[i] = half(SXY0 + i), y[i] = half(SXY0 + i, 1);
    // Twice the signed area; swapping two corners changes its sign.
    i64 doubled = x[0] * y[1] + x[1] * y[2] + x[2] * y[0] - x[0] * y[2] - x[1] * y[0] - x[2] * y[1];

    const Mat rotation = matrix(Rotation);
    const auto& r = rotation.at;
    const i64 determinant = r[0][0] * (r[1][1] * r[2][2] - r[1][2] * r[2][1]) - r[0][1] * (r[1][0] * r[2][2] - r[1][2] * r[2][0]) +
                            r[0][2] * (r[1][0] * r[2][1] - r[1][1] * r[2][0]);
    // A negative determinant means that the matrix mirrors, which reverses the winding on screen.
    if (winding > 0 || (winding < 0 && mirrorTest && determinant < 0)) doubled = -doubled;
    reg[MAC0] = u32(doubled);
}

void GteReference::averageDepth(int factor, int first) {
    i64 sum = 0;
    for (int i = first; i < 4; ++i) sum += reg[SZ0 + i] & 0xFFFF;
    const i64 product = half(factor) * sum;
    if (product > INT32_MAX) raise(16);
    if (product < INT32_MIN) raise(15);
    reg[MAC0] = u32(product);
    setLow(OTZ, clampTo(product >> 12, 0, 0xFFFF, 18));
}

void GteReference::products(const Vec& a, const Vec& b, bool addMac) {
    // Brings the stored value back to the scale of the products; a multiplication serves negative
    // values too.
    for (int i = 0; i < 3; ++i) setMac(i + 1, a.at[i] * b.at[i] + (addMac ? mac(i + 1) * (i64(1) << m_shift) : 0));
    saturate();
}

void GteReference::light(const Vec& normal) {
    // The result is saturated into the intermediate registers, and the second transformation reads
    // it from there.
    transform(Light, normal, None);
    transform(Colour, intermediate(), Light);
}

bool GteReference::run(u32 opcode, u32 command) {
    // Taken before any operation writes the registers. `litColour` reads them anew, as the loops
    // need for each vertex.
    const Vec ir = intermediate(), ones = {1, 1, 1};
    const i64 factor = half(IR0);
    const auto colourOf = [this](int number) { return Vec{colourByte(number, 0) << 16, colourByte(number, 1) << 16, colourByte(number, 2) << 16}; };
    const auto shade = [this, ones] {
        products(litColour(), ones, false);
        pushColour();
    };
    switch (opcode) {
    case 0x00:
    case 0x01: cueDepth(project(vertex(0))); return true;
    case 0x06: area(); return true;
    case 0x0C: {
        const Mat rotation = matrix(Rotation);
        const auto& r = rotation.at;
        const i64 a = r[0][0], b = r[1][1], c = r[2][2];
        products({b * ir.at[2] - c * ir.at[1], c * ir.at[0] - a * ir.at[2], a * ir.at[1] - b * ir.at[0]}, ones, false);
        return true;
    }
    case 0x10: towardsFarColour(colourOf(RGBC)); return true;
    case 0x11: towardsFarColour({ir.at[0] * 4096, ir.at[1] * 4096, ir.at[2] * 4096}); return true;
    case 0x12: {
        const int source = command >> 15 & 3;
        transform(command >> 17 & 3, source == Intermediate ? ir : vertex(source), command >> 13 & 3);
        return true;
    }
    case 0x13:
    case 0x16:
        for (int i = 0; i < (opcode == 0x16 ? 3 : 1); ++i) light(vertex(i)), towardsFarColour(litColour());
        return true;
    case 0x14:
        transform(Colour, ir, Light);
        towardsFarColour(litColour());
        return true;
    case 0x1B:
    case 0x3F:
        for (int i = 0; i < (opcode == 0x3F ? 3 : 1); ++i) light(vertex(i)), shade();
        return true;
    case 0x1C:
        transform(Colour, ir, Light);
        shade();
        return true;
    case 0x1E:
    case 0x20:
        for (int i = 0; i < (opcode == 0x20 ? 3 : 1); ++i) light(vertex(i)), pushColour();
        return true;
    case 0x28: products(ir, ir, false); return true;
    case 0x29: towardsFarColour(litColour()); return true;
    case 0x2A:
        // Reads `RGB0` each time because every push moves the queue up: three rounds treat the
        // three old colours in turn.
        for (int i = 0; i < 3; ++i) towardsFarColour(colourOf(RGB0));
        return true;
    case 0x2D: averageDepth(ZSF3, 1); return true;
    case 0x2E: averageDepth(ZSF4, 0); return true;
    case 0x30: {
        i64 last = 0;
        // Only the last vertex's quotient reaches the depth cue.
        for (int i = 0; i < 3; ++i) last = project(vertex(i));
        cueDepth(last);
        return true;
    }
    case 0x3D:
    case 0x3E:
        products({factor, factor, factor}, ir, opcode == 0x3E);
        pushColour();
        return true;
    }
    return false;
}

void GteReference::finishFlags() {
    // Bits 19 to 22 and bit 12 can be set without bit 31 following.
    for (int bit = 13; bit <= 30; ++bit)
        if ((bit <= 18 || bit >= 23) && reg[FLAG] >> bit & 1) raise(31);
}

bool GteReference::execute(u32 command) {
    reg[FLAG] = 0;
    m_shift = command >> 19 & 1 ? 12 : 0;
    m_lm = command >> 10 & 1;
    const bool known = run(command & 0x3F, command);
    finishFlags();
    return known;
}

// Works like a command with a shift of 12 and signed limits, but takes coordinates of 32 bits,
// which the vertex registers couldn't hold.
void GteReference::projectPoint(i32 x, i32 y, i32 z) {
    reg[FLAG] = 0;
    m_shift = 12;
    m_lm = false;
    cueDepth(project({x, y, z}));
    finishFlags();
}
