// The geometry unit a second time, slow and plain: every command written down as its formula, to compare the fast one with.
// Shares nothing with it, neither code nor record: registers go by their number.
#pragma once
#include "core/types.h"

class GteReference {
public:
    u32 reg[64] = {};
    int winding = 0;  // above 0: areas change their sign; below 0: with a mirroring rotation, when mirrorTest is on
    bool mirrorTest = false;

    bool execute(u32 command);               // false for an unknown one
    void projectPoint(i32 x, i32 y, i32 z);  // RTPS for a point of 32 bits
    static i64 divide(i64 h, i64 depth);     // h / depth in 1/65536; below 0 when it is too large

private:
    struct Vec {
        i64 at[3];
    };
    struct Mat {
        i64 at[3][3];
    };
    enum { Rotation, Light, Colour, Odd };  // matrices; the first three have a translation behind them
    enum { None = 3, Intermediate = 3 };    // translation, vector

    int m_shift = 0;  // 12 or 0
    bool m_lm = false;

    i64 half(int number, int upper = 0) const;  // signed
    void setLow(int number, i64 value);
    i64 colourByte(int number, int part) const;
    i64 mac(int i) const { return i32(reg[24 + i]); }
    Vec vertex(int number) const;
    Vec intermediate() const;
    Mat matrix(int selection) const;
    Vec translation(int selection) const;
    Vec litColour() const;

    void raise(int bit) { reg[63] |= 1u << bit; }
    i64 clampTo(i64 value, i64 low, i64 high, int bit);
    void setMac(int i, i64 sum);
    void saturate();
    void transform(int matrix, const Vec& vector, int translation);
    void transformWithFarColour(const Mat& m, const Vec& vector);
    void pushColour();
    void towardsFarColour(const Vec& start);
    i64 quotient();
    i64 screen(i64 offset, i64 position, i64 quotient, int bit);
    i64 project(const Vec& vector);
    void cueDepth(i64 quotient);
    void area();
    void averageDepth(int factor, int first);
    void products(const Vec& a, const Vec& b, bool addMac);
    void light(const Vec& normal);
    bool run(u32 opcode, u32 command);
    void finishFlags();
};
