// The transforms of the geometry unit once more in floating point, for screen positions with fractions and for true depths. Precise
// vertices and matrices come in beside the integer ones and count only for exactly these. Nothing here changes an integer result but
// the area of a triangle, and all of it lives one frame.
#pragma once
#include "psx/gte/mat3d.h"
#include "psx/gte/precision_cache.h"

struct PreciseVector {  // beside one of V0 to V2
    i16 x, y, z;        // the vector that it belongs to
    u32 valid;
    Vec3d point;
};
struct PreciseTransform {
    Mat3d matrix;  // 4096 = 1.0
    Vec3d translation;
};

extern PreciseScreen PreciseFifo[3];  // beside sxy[0] to [2]
extern PreciseVector PreciseVectorSlots[3];

inline bool Pgeo_On() { return PgeoMode != 0; }
inline bool Pgeo_Vertices() { return PgeoMode == 1 || PgeoMode == 2; }
inline bool Pgeo_Matches(const PreciseScreen& entry, u32 word) { return entry.valid && entry.key == word; }

void Pgeo_BeginFrame();
void Pgeo_Push(float x, float y, float depth);  // the companion of sxy[2]
// Stores sxy[index] with its companion, or with none. Every drawer that copies a screen position out of the unit does it this way.
void PreciseXY_HandOver(int index, u32& destination);
void Prim_StoreScreenTriple(u32* firstXy, int stride);  // all three, into the vertices of a packet, stride words apart

// After a projection: its quotient, and the vertex register (or -1) or the precise point that it took.
void Pgeo_ProjectVertex(u32 quotient, bool lm, int vertex, const double* point);
void Pgeo_TransformVector(u32 matrix, u32 vertex, u32 translation, bool lm);  // after MVMVA; selectors as in the command
bool Pgeo_TransformedVector(Vec3d& out);                                      // what the last one gave, while ir[1] to [3] still hold its result
bool Pgeo_FloatNclip(i64& area);                                              // false when a companion is missing

// Precise matrices, by the integer matrix and translation that the game loads in their place.
void PrimKeyCache_Store(const GteTransform& key, const PreciseTransform& precise);
void Pgeo_ForgetLookup();  // what the last look-up found is no longer sure
