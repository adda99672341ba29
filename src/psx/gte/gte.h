// The console's geometry unit (GTE) in software. 4096 = 1.0 in matrices and in `ir[0]`.
#pragma once
#include "core/types.h"

template <class T> struct GteShort {  // a 16-bit register in a word; the upper half stays as it is
    T value;
    u16 upper;
    operator T() const { return value; }
    GteShort& operator=(T v) {
        value = v;
        return *this;
    }
};
struct GteVector {
    i16 x, y, z;
    u16 upper;
};
union GteColour {
    u32 word;
    struct {
        u8 r, g, b, code;
    };
    u8 part[4];
};
union GteScreenXY {
    u32 word;
    struct {
        i16 x, y;
    };
};
struct GteMatrix {
    i16 m[3][3];
    u16 upper;
};
struct GteTransform {  // same layout as the game's `Matrix`
    GteMatrix matrix;
    i32 vector[3];
};

struct GteRegisters {
    GteVector v[3];       // registers 0-5: V0 V1 V2, the points to transform
    GteColour rgbc;       // register 6: input colour of most colour commands
    GteShort<u16> otz;    // register 7: average depth
    GteShort<i16> ir[4];  // registers 8-11: `ir[0]` is a factor for mixing, the rest a vector
    GteScreenXY sxy[4];   // registers 12-15: projected points; [2] is the newest, no command uses [3]
    GteShort<u16> sz[4];  // registers 16-19: depths of the projected points, [3] the newest
    GteColour rgb[3];     // registers 20-22: resulting colours, [2] the newest
    u32 res1;             // register 23, which no command uses
    i32 mac[4];           // registers 24-27: `mac[0]` for single values, the rest for vectors
    u32 irgb, orgb;       // registers 28, 29: `ir[1]` to `ir[3]` as a 15-bit colour, calculated when `Gte_ReadDataRegister` reads them
    u32 lzcs, lzcr;       // registers 30, 31: a word, and the number of its leading sign bits
    union {               // registers 32-55
        GteTransform transform[3];
        struct {
            GteMatrix rt;   // rotation
            i32 tr[3];      // translation
            GteMatrix llm;  // light directions; the game also keeps other matrices here
            i32 bk[3];      // background colour; the game also keeps a translation here
            GteMatrix lcm;  // light colours; the game also keeps other matrices here
            i32 fc[3];      // far colour, which some commands mix into a colour
        };
    };
    i32 ofx, ofy;              // registers 56, 57: centre of the screen in pixels, 16.16
    GteShort<u16> h;           // register 58: distance of the projection plane
    GteShort<i16> dqa;         // register 59: factor of the depth cue
    i32 dqb;                   // register 60: offset of the depth cue
    GteShort<i16> zsf3, zsf4;  // registers 61, 62: factors of the average depth of three and of four points
    u32 flag;                  // register 63: `GteFlag` bits of the last command

    u32& word(int number) { return reinterpret_cast<u32*>(this)[number]; }  // `number`: 0-31 for the data registers, 32-63 for the control registers
};
static_assert(sizeof(GteRegisters) == 64 * 4 && offsetof(GteRegisters, sxy) == 12 * 4 && offsetof(GteRegisters, mac) == 24 * 4);
static_assert(offsetof(GteRegisters, rt) == 32 * 4 && offsetof(GteRegisters, lcm) == 48 * 4 && offsetof(GteRegisters, ofx) == 56 * 4);

namespace GteFlag {
inline constexpr u32 Error = 1u << 31;                         // set together with any bit of `Errors`
inline constexpr u32 Mac1High = 1u << 30, Mac1Low = 1u << 27;  // for `mac[1]`; the bits for `mac[2]` and `mac[3]` are one and two lower
inline constexpr u32 Ir1 = 1u << 24, Ir2 = 1u << 23, Ir3 = 1u << 22;
inline constexpr u32 Red = 1u << 21, Green = 1u << 20, Blue = 1u << 19;
inline constexpr u32 Depth = 1u << 18;
inline constexpr u32 Divide = 1u << 17;
inline constexpr u32 Mac0High = 1u << 16, Mac0Low = 1u << 15;
inline constexpr u32 ScreenX = 1u << 14, ScreenY = 1u << 13;
inline constexpr u32 Ir0 = 1u << 12;
inline constexpr u32 Errors = 0x7F87E000u;
}  // namespace GteFlag

namespace GteCommand {
inline constexpr u32 RTPS = 0x180001;    // projects V0 to the screen
inline constexpr u32 RTPT = 0x280030;    // projects V0, V1 and V2 to the screen
inline constexpr u32 NCLIP = 0x1400006;  // `mac[0]` gets twice the area of the projected triangle; the sign shows which way the triangle faces
inline constexpr u32 AVSZ3 = 0x158002D;  // `otz` gets the sum of the three newest depths, times `zsf3` / 4096
inline constexpr u32 AVSZ4 = 0x168002E;
inline constexpr u32 RotateV0 = 0x486012;  // `rt` x V0, divided by 4096
inline constexpr u32 RotateV1 = 0x48E012;
inline constexpr u32 RotateV2 = 0x496012;
inline constexpr u32 RotateIr = 0x49E012;
inline constexpr u32 TransformV0 = 0x480012;  // `rt` x V0, divided by 4096, plus the translation
inline constexpr u32 LightV0 = 0x4A6012;      // `llm` x V0, divided by 4096
inline constexpr u32 SQR = 0xA00428;          // squares of `ir[1]` to `ir[3]`
inline constexpr u32 OP = 0x178000C;          // cross product of the diagonal of `rt` and `ir[1]` to `ir[3]`, divided by 4096
inline constexpr u32 DPCS = 0x780010;         // mixes `rgbc` with the far colour, whose share is `ir[0]`
inline constexpr u32 DPCT = 0xF8002A;         // mixes the three newest colours with the far colour, whose share is `ir[0]`
inline constexpr u32 GPF = 0x198003D;         // `ir[0]` x (`ir[1]`, `ir[2]`, `ir[3]`) / 4096
inline constexpr u32 GPL = 0x1A8003E;         // like `GPF`, but adds the products to `mac[1]` to `mac[3]`

// `matrix`: 0 rt, 1 llm, 2 lcm. `vector`: 0-2 V0-V2, 3 ir. `translation`: 0 tr, 1 bk, 3 none. `shifted`: divides the products by 4096.
constexpr u32 mvmva(u32 matrix, u32 vector, u32 translation, bool shifted = true) {
    return 0x400012 | u32(shifted) << 19 | matrix << 17 | vector << 15 | translation << 13;
}
static_assert(mvmva(1, 0, 3) == LightV0 && mvmva(0, 3, 3) == RotateIr);
}  // namespace GteCommand

extern GteRegisters gte;
extern i32 PgeoMode;      // precise geometry: 0 off, 1 screen positions with fractions, 2 also depths, 3 only depths. Changes only between two frames
extern i32 NclipWinding;  // whether the picture is mirrored: 0 no, above 0 yes, below 0 depends on the matrix in use
// Called while `NclipWinding` is below 0. True: a view may be mirrored. Null: no view is mirrored.
extern bool (*NclipMirrorTest)();
extern u32 Gte_CommandSf;  // 1 if the running or last command divides its results by 4096

// Returns 0 for an unknown command.
int Gte_Execute(u32 command);

// `RTPS` for coordinates beyond 16 bits. `precise`: the same point with fractions, or null.
void Gte_RotateTranslateProject32(i32 x, i32 y, i32 z, const double* precise = nullptr);

inline constexpr u32 GteDivideOverflow = 0xFFFFFFFFu, GteLargestQuotient = 0x1FFFF;
u32 Gte_Divide(u32 h, u32 depth);  // h / depth as 16.16; `GteDivideOverflow` for a point that is too near

u32 Gte_CountLeadingSignBits(u32 word);  // 32 for 0 and for -1
u32 Gte_SquareRoot(u32 value);           // rounded down; also sets `lzcs` and `lzcr`
