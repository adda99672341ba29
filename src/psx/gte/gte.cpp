// The commands of the geometry unit. Sums are formed in 64 bits, then saturated or cut to their registers.
#include "psx/gte/gte.h"
#include "psx/gte/pgeo.h"
#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

// Registers shared by all commands and the functions at the end; results stay here for the next
// command, such as the queues `sxy`, `sz` and `rgb`.
GteRegisters gte;
i32 PgeoMode;
// Positive: `nclip` changes the sign of its result. 0: it doesn't. Negative: `NclipMirrorTest` and
// the rotation matrix decide.
i32 NclipWinding;
bool (*NclipMirrorTest)();
u32 Gte_CommandSf;

namespace {

// Sums must fit into 44 bits with sign: from -2^43 to 2^43 - 1.
constexpr i64 MacLimit = i64(1) << 43;
constexpr u32 FarColour = 2, NoTranslation = 3, IrVector = 3, GarbageMatrix = 3;  // values in the fields of an MVMVA command
constexpr i64 LargestIr0 = 4096;

struct Run {  // `shift`: 12 if results are divided by 4096, otherwise 0; `lm`: `ir[1]` to `ir[3]` can't be negative
    u32 word;
    int shift;
    bool lm;
    u32 flag;
};

struct Sums {
    i64 value[3];
};

// Keeps the compiler from joining neighbouring registers in one load, which would wait for the stores before.
template <class T> T loadAlone(const T& value) { return const_cast<const volatile T&>(value); }

// Only adds flag bits, so one command can collect them over several steps. Some callers want just
// the flag and drop the result.
template <class T> T clampTo(T value, T low, T high, u32& flag, u32 bit) {
    if (value < low || value > high) flag |= bit;
    return std::clamp(value, low, high);
}

void testSum(Run& run, int i, i64 sum) {
    // The flags for the three components are neighbouring bits, the first one highest, hence `>>
    // i`.
    if (sum >= MacLimit) run.flag |= GteFlag::Mac1High >> i;
    if (sum < -MacLimit) run.flag |= GteFlag::Mac1Low >> i;
}

void setMac(Run& run, int i, i64 sum) {
    testSum(run, i, sum);
    // The range test comes before the shift; what doesn't fit into 32 bits afterwards is cut, not
    // saturated.
    gte.mac[i + 1] = i32(sum >> run.shift);
}

i32 setMac0(Run& run, i64 sum) {
    if (sum > INT32_MAX) run.flag |= GteFlag::Mac0High;
    if (sum < INT32_MIN) run.flag |= GteFlag::Mac0Low;
    return gte.mac[0] = i32(sum);
}

void saturateIr(Run& run) {
    const i32 low = run.lm ? 0 : INT16_MIN;
    for (int i = 0; i < 3; i++) gte.ir[i + 1] = i16(clampTo(gte.mac[i + 1], low, i32(INT16_MAX), run.flag, GteFlag::Ir1 >> i));
}

void pushColour(Run& run) {
    // Copying `rgbc` takes over its fourth byte; only the three colour parts are replaced.
    GteColour colour = gte.rgbc;
    for (int i = 0; i < 3; i++) colour.part[i] = u8(clampTo(gte.mac[i + 1] >> 4, 0, 255, run.flag, GteFlag::Red >> i));
    gte.rgb[0] = gte.rgb[1];
    gte.rgb[1] = gte.rgb[2];
    gte.rgb[2] = colour;
}

struct Vector {
    i64 x, y, z;
};
Vector irVector() { return {gte.ir[1], gte.ir[2], gte.ir[3]}; }
Vector vertexVector(u32 number) {
    const GteVector& v = gte.v[number];
    return {loadAlone(v.x), loadAlone(v.y), loadAlone(v.z)};
}
// A part of 0x80 becomes 0x800; times a light of 4096 and shifted down by 12 it is 0x800 again,
// and `pushColour` divides by 16 to get 0x80.
i64 colourPart(int i) { return i64(gte.rgbc.part[i]) << 4; }

constexpr i32 Nothing[3] = {};

void multiply(Run& run, const GteMatrix& matrix, const Vector& v, const i32* translation) {
    for (int i = 0; i < 3; i++) {
        const i16* row = matrix.m[i];
        // Matrix entries count 4096 as 1, so the translation is raised by 12 bits to match. `v` is
        // a copy, which stays valid when `saturateIr` overwrites `ir`.
        setMac(run, i, (i64(translation[i]) << 12) + row[0] * v.x + row[1] * v.y + row[2] * v.z);
    }
    saturateIr(run);
}

// Repeats a fault of the console's unit: the far colour and the first product are lost, but still tested for overflow.
void multiplyFarColour(Run& run, const GteMatrix& matrix, const Vector& v) {
    for (int i = 0; i < 3; i++) {
        const i16* row = matrix.m[i];
        const i64 lost = (i64(gte.fc[i]) << 12) + row[0] * v.x;
        testSum(run, i, lost);
        // Called just for its flag. The lower limit stays negative here even if `lm` is set.
        clampTo<i64>(lost >> run.shift, INT16_MIN, INT16_MAX, run.flag, GteFlag::Ir1 >> i);
        setMac(run, i, row[1] * v.y + row[2] * v.z);
    }
    saturateIr(run);
}

GteMatrix garbageMatrix() {
    const i16 red = i16(gte.rgbc.r << 4), a = gte.rt.m[0][2], b = gte.rt.m[1][1];
    // Field value 3 names no real matrix; the product is formed with this mix of colour, `ir[0]`
    // and rotation entries.
    return {{{i16(-red), red, gte.ir[0]}, {a, a, a}, {b, b, b}}, 0};
}

void mvmva(Run& run) {
    const u32 translation = run.word >> 13 & 3, vector = run.word >> 15 & 3, select = run.word >> 17 & 3;
    const GteMatrix garbage = select == GarbageMatrix ? garbageMatrix() : GteMatrix{};
    const GteMatrix& matrix = select == GarbageMatrix ? garbage : gte.transform[select].matrix;
    const Vector v = vector == IrVector ? irVector() : vertexVector(vector);
    if (translation == FarColour) return multiplyFarColour(run, matrix, v);
    multiply(run, matrix, v, translation == NoTranslation ? Nothing : gte.transform[translation].vector);
    if (Pgeo_Vertices() && select != GarbageMatrix && vector != IrVector) Pgeo_TransformVector(select, vector, translation, run.lm);
}

// Rough reciprocals, which `quotientOf` improves with one step of Newton's method.
constexpr auto Reciprocals = [] {
    std::array<u8, 257> table{};
    // Entry 0: 0x40000 / 0x100 + 1 is 1025, half of it 512, less 0x101 is 255. The last entry
    // would be -1, which `max` makes 0.
    for (int i = 0; i < 257; i++) table[i] = u8(std::max(0, (0x40000 / (i + 0x100) + 1) / 2 - 0x101));
    return table;
}();

i16 toScreen(Run& run, i64 position, u32 bit) {
    if (position > INT32_MAX) run.flag |= GteFlag::Mac0High;
    if (position < INT32_MIN) run.flag |= GteFlag::Mac0Low;
    return i16(clampTo<i64>(position >> 16, -0x400, 0x3FF, run.flag, bit));
}

void saturateProjectedIr(Run& run, i64 depth) {
    const u32 before = run.flag & GteFlag::Ir3;
    saturateIr(run);
    // Takes back the flag that `saturateIr` may have set, but keeps one from an earlier vertex of
    // the same command.
    run.flag = (run.flag & ~GteFlag::Ir3) | before;
    clampTo<i64>(depth, INT16_MIN, INT16_MAX, run.flag, GteFlag::Ir3);  // On the console, this flag depends on the depth, not on the value that `ir[3]` gets.
}

void pushDepth(u16 depth) {
    for (int i = 0; i < 3; i++) gte.sz[i] = gte.sz[i + 1].value;
    gte.sz[3] = depth;
}

u32 screenWord(Run& run, i64 x, i64 y, u32 quotient) {
    x = gte.ofx + x * quotient;
    y = gte.ofy + y * quotient;
    const i64 column = (x >> 16) + 0x400, line = (y >> 16) + 0x400;
    // One test for both coordinates: -1024 to 1023 becomes 0 to 0x7FF, and anything outside sets a
    // higher bit of the combined value. Inside this range `toScreen` would set no flag, so it can
    // be skipped.
    if (u64(column | line) < 0x800) return u16(column - 0x400) | u32(line - 0x400) << 16;
    return u16(toScreen(run, x, GteFlag::ScreenX)) | u32(toScreen(run, y, GteFlag::ScreenY)) << 16;
}

// h / depth as 16.16; `GteDivideOverflow` for a point that is too near.
inline u32 quotientOf(u32 h, u32 depth) {
    if (h >= 2 * depth) return GteDivideOverflow;
    const int zeros = __builtin_clz(depth) - 16;  // `depth` isn't 0, or the line above would have returned
    const u64 numerator = u64(h) << zeros;
    // Shifts the depth up until bit 15 is set, which needs a depth of at most 16 bits; the table
    // index then runs from 0 to 256.
    u32 d = depth << zeros;
    const u32 u = Reciprocals[(d - 0x7FC0) >> 7] + 0x101;
    d = (0x2000080 - d * u) >> 8;
    d = (0x80 + d * u) >> 8;
    // For `h` 0x100 and depth 0x200: numerator 0x4000, `d` 0x8000, `u` 0x200; the two steps give
    // 0x10000 and 0x20000, and the result is 0x8000, which is 0.5.
    return u32(std::min<u64>(GteLargestQuotient, (numerator * d + 0x8000) >> 16));
}

u32 divide(Run& run, u32 depth) {
    const u32 quotient = quotientOf(gte.h, depth);
    if (quotient != GteDivideOverflow) return quotient;
    run.flag |= GteFlag::Divide;
    return GteLargestQuotient;
}

void setPoint(Run& run, const Sums& sums) {
    for (int i = 0; i < 3; i++) setMac(run, i, sums.value[i]);
    // The depth is divided by 4096 even if `run.shift` is 0.
    const i64 depth = sums.value[2] >> 12;
    saturateProjectedIr(run, depth);
    pushDepth(u16(clampTo<i64>(depth, 0, 0xFFFF, run.flag, GteFlag::Depth)));
}

// Fast path for points that fit into all registers. False: nothing was set.
bool setUsualPoint(const Run& run, const Sums& sums) {
    const i64 x = sums.value[0] >> 12, y = sums.value[1] >> 12, z = sums.value[2] >> 12;
    // x and y must fit into 16 bits with sign, and z must lie from 0 to 0x7FFF. Then no limit is
    // reached and no flag is due here. With `shift` 0 or `lm` set the results could differ, so
    // these cases take `setPoint`.
    if (run.shift == 0 || run.lm || u64(x + 0x8000) >> 16 | u64(y + 0x8000) >> 16 | u64(z) >> 15) return false;
    gte.mac[1] = gte.ir[1] = i16(x);
    gte.mac[2] = gte.ir[2] = i16(y);
    gte.mac[3] = gte.ir[3] = i16(z);
    pushDepth(u16(z));
    return true;
}

void keepPrecise(const Run& run, u32 quotient, int vertex, const double* point) {
    if (Pgeo_Vertices()) return Pgeo_ProjectVertex(quotient, run.lm, vertex, point);
    if (!Pgeo_On()) return;
    const bool known = gte.sz[3] >= 64 && quotient != GteLargestQuotient;
    Pgeo_Push(gte.sxy[2].x, gte.sxy[2].y, known ? float(gte.sz[3]) : 0.0f);
}

u32 project(Run& run, const Vector& v, int vertex, const double* point) {
    Sums sums;
    for (int i = 0; i < 3; i++) {
        const i16* row = gte.rt.m[i];
        sums.value[i] = (i64(gte.tr[i]) << 12) + row[0] * v.x + row[1] * v.y + row[2] * v.z;
    }
    if (!setUsualPoint(run, sums)) setPoint(run, sums);

    // Needs the depth that was just pushed; `keepPrecise` in turn reads the new `sz[3]` and
    // `sxy[2]`, so it comes last.
    const u32 quotient = divide(run, gte.sz[3]);
    gte.sxy[0].word = loadAlone(gte.sxy[1].word);
    gte.sxy[1].word = loadAlone(gte.sxy[2].word);
    gte.sxy[2].word = screenWord(run, gte.ir[1], gte.ir[2], quotient);
    keepPrecise(run, quotient, vertex, point);
    return quotient;
}

u32 projectRegister(Run& run, int vertex) { return project(run, vertexVector(u32(vertex)), vertex, nullptr); }

void depthCue(Run& run, u32 quotient) {
    const i64 sum = gte.dqb + i64(gte.dqa) * quotient;
    setMac0(run, sum);
    // `ir[0]` is limited from the full sum, not from the 32 bits left in `mac[0]`. It is the
    // weight of the far colour, where 4096 means all of it.
    gte.ir[0] = i16(clampTo<i64>(sum >> 12, 0, LargestIr0, run.flag, GteFlag::Ir0));
}

void rtps(Run& run) { depthCue(run, projectRegister(run, 0)); }

void rtpt(Run& run) {
    projectRegister(run, 0);
    projectRegister(run, 1);
    // Only the last vertex decides `ir[0]`; the flags of all three add up in `run`.
    depthCue(run, projectRegister(run, 2));
}

bool isMirrored(const GteMatrix& matrix) {
    const auto& m = matrix.m;
    auto minor = [&m](int a, int b) { return i64(m[1][a]) * m[2][b] - i64(m[1][b]) * m[2][a]; };
    return m[0][0] * minor(1, 2) - m[0][1] * minor(0, 2) + m[0][2] * minor(0, 1) < 0;
}

bool flipsWinding() {
    if (NclipWinding >= 0) return NclipWinding > 0;
    return NclipMirrorTest && NclipMirrorTest() && isMirrored(gte.rt);
}

void nclip(Run&) {
    const GteScreenXY a = gte.sxy[0], b = gte.sxy[1], c = gte.sxy[2];
    // Twice the signed area: (0,0), (10,0), (0,10) gives 100, and the opposite order -100.
    i64 area = i64(a.x) * b.y + i64(b.x) * c.y + i64(c.x) * a.y - i64(a.x) * c.y - i64(b.x) * a.y - i64(c.x) * b.y;
    if (Pgeo_Vertices()) Pgeo_FloatNclip(area);
    gte.mac[0] = i32(flipsWinding() ? -area : area);
}

void average(Run& run, i64 factor, i64 depths) {
    // With a factor of 1365, about 4096 / 3, and three depths of 300 the sum is 1228500, and `otz`
    // becomes 299.
    const i64 sum = factor * depths;
    setMac0(run, sum);
    gte.otz = u16(clampTo<i64>(sum >> 12, 0, 0xFFFF, run.flag, GteFlag::Depth));
}
void avsz3(Run& run) { average(run, gte.zsf3, i64(gte.sz[1]) + gte.sz[2] + gte.sz[3]); }
void avsz4(Run& run) { average(run, gte.zsf4, i64(gte.sz[0]) + gte.sz[1] + gte.sz[2] + gte.sz[3]); }

void setMacs(Run& run, const Sums& sums) {
    for (int i = 0; i < 3; i++) setMac(run, i, sums.value[i]);
    saturateIr(run);
}

void op(Run& run) {
    // Cross product of the matrix diagonal and `ir`. The values are read first, because `setMacs`
    // overwrites `ir`.
    const i64 a = gte.rt.m[0][0], b = gte.rt.m[1][1], c = gte.rt.m[2][2], x = gte.ir[1], y = gte.ir[2], z = gte.ir[3];
    setMacs(run, {{b * z - c * y, c * x - a * z, a * y - b * x}});
}

void sqr(Run& run) {
    const i64 x = gte.ir[1], y = gte.ir[2], z = gte.ir[3];
    setMacs(run, {{x * x, y * y, z * z}});
}

void gpf(Run& run) {
    const i64 factor = gte.ir[0];
    setMacs(run, {{factor * gte.ir[1], factor * gte.ir[2], factor * gte.ir[3]}});
    pushColour(run);
}

void gpl(Run& run) {
    Sums sums;
    // The old `mac` is shifted up, so that the shift in `setMac` brings it back to its former
    // scale.
    for (int i = 0; i < 3; i++) sums.value[i] = (i64(gte.mac[i + 1]) << run.shift) + i64(gte.ir[0]) * gte.ir[i + 1];
    setMacs(run, sums);
    pushColour(run);
}

void towardsFarColour(Run& run, const Sums& start) {
    Sums sums;
    for (int i = 0; i < 3; i++) {
        const i64 distance = (i64(gte.fc[i]) << 12) - start.value[i];
        testSum(run, i, distance);
        // The step can be negative whatever `lm` says. Example with shift 12, start 0x800000, far
        // colour 0xFF0 and `ir[0]` 2048: the step is 0x7F0, the sum 0xBF8000, and the colour part
        // 0xBF, halfway from 0x80 to 0xFF.
        const i32 step = clampTo(i32(distance >> run.shift), i32(INT16_MIN), i32(INT16_MAX), run.flag, GteFlag::Ir1 >> i);
        sums.value[i] = start.value[i] + i64(gte.ir[0]) * step;
    }
    setMacs(run, sums);
    pushColour(run);
}

Sums plainColour(const GteColour& colour) { return {{i64(colour.r) << 16, i64(colour.g) << 16, i64(colour.b) << 16}}; }
Sums litColour() { return {{colourPart(0) * gte.ir[1], colourPart(1) * gte.ir[2], colourPart(2) * gte.ir[3]}}; }

void dpcs(Run& run) { towardsFarColour(run, plainColour(gte.rgbc)); }
void dpct(Run& run) {
    // Reads `rgb[0]` each time: the colour pushed at the end of a round moves the next one to the
    // front.
    for (int i = 0; i < 3; i++) towardsFarColour(run, plainColour(gte.rgb[0]));
}
void intpl(Run& run) { towardsFarColour(run, {{i64(gte.ir[1]) << 12, i64(gte.ir[2]) << 12, i64(gte.ir[3]) << 12}}); }
void dcpl(Run& run) { towardsFarColour(run, litColour()); }

// Expects the light strengths in `ir`, as the first product in `light` leaves them.
void lightColour(Run& run) { multiply(run, gte.lcm, irVector(), gte.bk); }
void light(Run& run, int vertex) {
    multiply(run, gte.llm, vertexVector(u32(vertex)), Nothing);
    lightColour(run);
}

void cc(Run& run) {
    lightColour(run);
    setMacs(run, litColour());
    pushColour(run);
}
void cdp(Run& run) {
    lightColour(run);
    towardsFarColour(run, litColour());
}

template <int Count> void ncs(Run& run) {
    for (int i = 0; i < Count; i++) {
        light(run, i);
        pushColour(run);
    }
}
template <int Count> void nccs(Run& run) {
    for (int i = 0; i < Count; i++) {
        light(run, i);
        setMacs(run, litColour());
        pushColour(run);
    }
}
template <int Count> void ncds(Run& run) {
    for (int i = 0; i < Count; i++) {
        light(run, i);
        towardsFarColour(run, litColour());
    }
}

using Handler = void (*)(Run&);
// Indexed by the low six bits of the command. Numbers without an entry stay null, and
// `Gte_Execute` returns 0 for them.
constexpr auto Commands = [] {
    std::array<Handler, 64> table{};
    table[0x00] = table[0x01] = rtps;
    table[0x06] = nclip;
    table[0x0C] = op;
    table[0x10] = dpcs;
    table[0x11] = intpl;
    table[0x12] = mvmva;
    table[0x13] = ncds<1>;
    table[0x14] = cdp;
    table[0x16] = ncds<3>;
    table[0x1B] = nccs<1>;
    table[0x1C] = cc;
    table[0x1E] = ncs<1>;
    table[0x20] = ncs<3>;
    table[0x28] = sqr;
    table[0x29] = dcpl;
    table[0x2A] = dpct;
    table[0x2D] = avsz3;
    table[0x2E] = avsz4;
    table[0x30] = rtpt;
    table[0x3D] = gpf;
    table[0x3E] = gpl;
    table[0x3F] = nccs<3>;
    return table;
}();

u32 withErrorBit(u32 flag) { return flag & GteFlag::Errors ? flag | GteFlag::Error : flag; }

}  // namespace

int Gte_Execute(u32 command) {
    Gte_CommandSf = command >> 19 & 1;
    Run run{command, Gte_CommandSf ? 12 : 0, (command >> 10 & 1) != 0, 0};
    const Handler handler = Commands[command & 63];
    if (handler) handler(run);
    gte.flag = withErrorBit(run.flag);
    return handler != nullptr;
}

void Gte_RotateTranslateProject32(i32 x, i32 y, i32 z, const double* precise) {
    const double plain[3] = {double(x), double(y), double(z)};
    Gte_CommandSf = 1;
    Run run{0, 12, false, 0};
    // -1 instead of a vertex register, since the coordinates have 32 bits. `precise` reaches only
    // `keepPrecise`; the registers come from x, y and z.
    depthCue(run, project(run, {x, y, z}, -1, precise ? precise : plain));
    gte.flag = withErrorBit(run.flag);
}

// Returns `GteDivideOverflow` itself and leaves the registers alone, unlike `divide`.
u32 Gte_Divide(u32 h, u32 depth) { return quotientOf(h, depth); }

// Inverting negative words makes their leading ones zeros: 0 and 0xFFFFFFFF give 32, 1 gives 31.
u32 Gte_CountLeadingSignBits(u32 word) { return u32(std::countl_zero(i32(word) < 0 ? ~word : word)); }

u32 Gte_SquareRoot(u32 value) {
    gte.lzcs = value;
    gte.lzcr = Gte_CountLeadingSignBits(value);
    return u32(std::sqrt(double(value)));  // exact: a double holds all 32 bits
}
