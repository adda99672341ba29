// A second, slow version of the console's geometry unit, to check the fast one. Sharing code would mean sharing mistakes.
#pragma once
#include "core/types.h"

class GteReference {
public:
    u32 reg[64] = {};
    int winding = 0;  // above 0: NCLIP changes the sign of its area; below 0: only if the rotation mirrors and `mirrorTest` is true
    bool mirrorTest = false;

    bool execute(u32 command);  // false for an unknown command
    void projectPoint(i32 x, i32 y, i32 z);
    static i64 divide(i64 h, i64 depth);  // in 1/65536; negative if the result is too large

private:
    struct Vec {
        i64 at[3];
    };
    struct Mat {
        i64 at[3][3];
    };
    enum { Rotation, Light, Colour, Odd };  // matrices; in the registers, a translation follows each of the first three
    enum { None = 3, Intermediate = 3 };    // values in the command MVMVA. `None`: no translation; `Intermediate`: the vector is in ir

    int m_shift = 0;  // bits by which sums are shifted: 12 or 0
    bool m_lm = false;

    i64 half(int number, int upper = 0) const;  // half of a register as a signed number; `upper`: 1 for the upper half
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
