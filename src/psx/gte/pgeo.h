// Repeats the geometry unit's transforms in floating point, for screen positions with fractions and for true depths. Precise vertices and matrices are kept
// beside the integer ones and used only while these are unchanged. The only integer result that changes is the area of a triangle. Everything here lives for
// one frame.
#pragma once
#include "psx/gte/mat3d.h"
#include "psx/gte/precision_cache.h"

struct PreciseVector {  // V0, V1 or V2 with fractions
    i16 x, y, z;        // the integers that the register must still hold, otherwise `point` isn't used
    u32 valid;
    Vec3d point;
};
struct PreciseTransform {
    Mat3d matrix;  // 4096 = 1.0
    Vec3d translation;
};

extern PreciseScreen PreciseFifo[3];  // the points of sxy[0] to [2] with fractions and depth
extern PreciseVector PreciseVectorSlots[3];

inline bool Pgeo_On() { return PgeoMode != 0; }
inline bool Pgeo_Vertices() { return PgeoMode == 1 || PgeoMode == 2; }
inline bool Pgeo_Matches(const PreciseScreen& entry, u32 word) { return entry.valid && entry.key == word; }

void Pgeo_BeginFrame();
void Pgeo_Push(float x, float y, float depth);  // appends the precise form of sxy[2] to PreciseFifo
// Stores sxy[index] and its precise form, if there is one. A plain copy of the word would lose the precise form.
void PreciseXY_HandOver(int index, u32& destination);
// Stores sxy[0] to [2] and their precise forms as the three positions of a packet. stride: words from one position to the next.
void Prim_StoreScreenTriple(u32* firstXy, int stride);

// Call after each projection in integers: calculates the same point in floating point, and appends the result to PreciseFifo. quotient: h / depth of the
// integer projection. lm: true if the command turns negative coordinates into 0. vertex: the register that was projected, or -1 if `point` has the coordinates.
void Pgeo_ProjectVertex(u32 quotient, bool lm, int vertex, const double* point);
void Pgeo_TransformVector(u32 matrix, u32 vertex, u32 translation, bool lm);  // repeats an MVMVA command in floating point; call after it, with its selectors
bool Pgeo_TransformedVector(Vec3d& out);  // precise result of the last MVMVA; false if there is none for the values in ir[1] to ir[3]
bool Pgeo_FloatNclip(i64& area);          // calculates `area` from precise positions; false if a point has none

// Stores the precise form of an integer matrix and translation. When the game transforms points with `key` in this frame, their fractions are calculated with
// `precise`.
void PrimKeyCache_Store(const GteTransform& key, const PreciseTransform& precise);
void Pgeo_ForgetLookup();  // call when the camera or the drawn object has changed, since the last matrix found is reused
