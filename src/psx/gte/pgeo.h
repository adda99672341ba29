// Repeats the geometry unit's transforms in floating point, for screen positions with fractions and for true depths.
#pragma once
#include "psx/gte/mat3d.h"
#include "psx/gte/precision_cache.h"

struct PreciseVector {
    i16 x, y, z;  // `point` is valid only while the geometry unit's vertex register has these integers
    u32 valid;
    Vec3d point;
};
struct PreciseTransform {
    Mat3d matrix;  // 4096 = 1.0
    Vec3d translation;
};

extern PreciseScreen PreciseFifo[3];  // the points of `sxy[0]` to `sxy[2]`, with fractions and depth where known
extern PreciseVector PreciseVectorSlots[3];

inline bool Pgeo_On() { return PgeoMode != 0; }
inline bool Pgeo_Vertices() { return PgeoMode == 1 || PgeoMode == 2; }
inline bool Pgeo_Matches(const PreciseScreen& entry, u32 word) { return entry.valid && entry.key == word; }

void Pgeo_BeginFrame();
void Pgeo_Push(float x, float y, float depth);  // appends the precise form of `sxy[2]` to `PreciseFifo`
// Stores `sxy[index]` with its fractions, which a plain copy of the word would lose.
void PreciseXY_HandOver(int index, u32& destination);
// `stride`: words from one position to the next
void Prim_StoreScreenTriple(u32* firstXy, int stride);

// Call after a projection in integers. `quotient`: h / depth of that projection. `lm`: true if the command turns negative coordinates into 0. `vertex`: the
// projected register, or -1 if `point` has the coordinates.
void Pgeo_ProjectVertex(u32 quotient, bool lm, int vertex, const double* point);
void Pgeo_TransformVector(u32 matrix, u32 vertex, u32 translation, bool lm);  // call after an `mvmva` command, with the command's fields
bool Pgeo_TransformedVector(Vec3d& out);  // precise result of the last `mvmva`; false if there is none for the values in `ir[1]` to `ir[3]`
bool Pgeo_FloatNclip(i64& area);          // calculates `area` from precise positions; false if a point has no such position

// Points that are transformed with `key` in this frame get their fractions from `precise`.
void PrimKeyCache_Store(const GteTransform& key, const PreciseTransform& precise);
void Pgeo_ForgetLookup();  // call when the camera or the drawn object has changed, since the last matrix found is reused
