/*
 * Repeats in doubles what the geometry unit has just done in integers and keeps the results beside
 * the registers. Precise values are stored with the integers they belong to and count only while
 * the registers still hold these, so a register changed by other means falls back to its integers.
 * A transform is looked up by its integers: first in the last lookup, then in the table of stored
 * matrices, then among the cameras; failing that, the integers themselves are used. Projected
 * points go through `PreciseFifo` to the hand-over functions and the facing test.
 */
#include "psx/gte/pgeo.h"
#include "psx/gte/precise_camera.h"
#include <algorithm>
#include <cmath>
#include <cstring>

PreciseScreen PreciseFifo[3];
PreciseVector PreciseVectorSlots[3];

namespace {

constexpr double FarthestScreen = 16384;  // pixels; a point farther out keeps whole pixels
constexpr u32 NoTranslation = 3;

struct MatrixKey {  // a `GteTransform` in 64-bit words, for a fast comparison
    u64 words[4];

    explicit MatrixKey(const GteTransform& transform) {
        constexpr u64 UpperHalfOfLastEntry = 0xFFFF0000;
        std::memcpy(words, &transform, sizeof words);
        // This word spans bytes 16 to 23: the ninth entry, the half-word to ignore, and the first
        // translation value, which has to stay.
        words[2] &= ~UpperHalfOfLastEntry;  // the half-word behind the ninth entry may hold anything
    }
    MatrixKey() = default;
    bool operator==(const MatrixKey& o) const {
        return !((words[0] ^ o.words[0]) | (words[1] ^ o.words[1]) | (words[2] ^ o.words[2]) | (words[3] ^ o.words[3]));
    }
    u32 slot() const {
        u32 hash = 0x811C9DC5u;
        for (const u64 word : words)
            for (const u32 half : {u32(word), u32(word >> 32)}) hash = (hash ^ half) * 16777619u;
        return hash;
    }
};
static_assert(sizeof(MatrixKey) == sizeof(GteTransform) && offsetof(GteTransform, matrix.m[2][2]) == 16);

struct MatrixSlot {
    MatrixKey key;
    u32 stamp;
    PreciseTransform precise;
};

// A new stamp empties the whole table without clearing it. The size is a power of two, so probing
// goes on correctly even where `slot + i` overflows 32 bits.
constexpr u32 MatrixSlots = 2048, MostProbes = 8;
MatrixSlot PreciseMatrixTable[MatrixSlots];

struct Lookup {
    MatrixKey key;
    u32 stamp;
    PreciseTransform transform;  // the integer transform if there is no precise one
};
Lookup lastLookup;

struct {  // a vertex that an `mvmva` command has transformed, precise and in integers
    Vec3d vector;
    i16 ir[3];
    bool valid;
} lastTransform;

// Returns the register's integers if there is no precise vertex for them.
Vec3d inputPoint(int vertex) {
    const GteVector& v = gte.v[vertex];
    const PreciseVector& slot = PreciseVectorSlots[vertex];
    const bool precise = slot.valid && slot.x == v.x && slot.y == v.y && slot.z == v.z;
    return precise ? slot.point : Vec3d{double(v.x), double(v.y), double(v.z)};
}

const MatrixSlot* findMatrix(const MatrixKey& key) {
    for (u32 i = 0, slot = key.slot(); i < MostProbes; i++) {
        const MatrixSlot& entry = PreciseMatrixTable[(slot + i) % MatrixSlots];
        // `PrimKeyCache_Store` fills the first outdated entry on the same path, so the key can't
        // lie behind one.
        if (entry.stamp != PrecisionCache_MatrixStamp) return nullptr;
        if (entry.key == key) return &entry;
    }
    return nullptr;
}

const Lookup& lookUpAnew(const MatrixKey& key, const GteTransform& transform) {
    // The integers go in first, because `PreciseCamera_Transform` leaves its output alone when no
    // camera fits.
    lastLookup = {key, PrecisionCache_MatrixStamp, {Mat3d_From(transform.matrix), Vec3d_From(transform.vector)}};
    if (const MatrixSlot* entry = findMatrix(key))
        lastLookup.transform = entry->precise;
    else
        PreciseCamera_Transform(transform, lastLookup.transform);
    return lastLookup;
}

const Lookup& lookUp(const GteTransform& transform) {
    const MatrixKey key(transform);
    return lastLookup.stamp == PrecisionCache_MatrixStamp && lastLookup.key == key ? lastLookup : lookUpAnew(key, transform);
}

GteTransform registers(u32 matrix, u32 translation) {
    GteTransform out{gte.transform[matrix].matrix, {}};
    if (translation != NoTranslation) std::copy_n(gte.transform[translation].vector, 3, out.vector);
    return out;
}

double limitToIr(double value, bool lm) {
    // Products carry the matrix scale of 4096. With the shift, 8192 becomes 2; the limits are
    // those of a 16-bit register and apply after it.
    if (Gte_CommandSf) value *= 1.0 / 4096;
    return std::clamp(value, lm ? 0.0 : -32768.0, 32767.0);
}

// Leaves `out` as it is if the point is behind the eye or too far outside the screen.
void projectPrecisely(PreciseScreen& out, bool lm, int vertex, const double* point) {
    const PreciseTransform& transform = lookUp(gte.transform[0]).transform;
    Vec3d v = Pgeo_MatVecTranslate(transform.matrix, point ? Vec3d_From(point) : inputPoint(vertex), transform.translation);
    const double depth = v.z / 4096;
    if (!(depth > 0)) return;

    // A caller's point may exceed 16 bits, so it isn't limited; a register's point is, as in the
    // integer command.
    if (point) {
        if (Gte_CommandSf) v = v * (1.0 / 4096);
    } else {
        v.x = limitToIr(v.x, lm);
        v.y = limitToIr(v.y, lm);
    }
    // With `ofx` at 160 pixels, `v.x` 100, `h` 320 and a depth of 640, x is 160 + 100 * 320 / 640
    // = 210.
    const double x = gte.ofx / 65536.0 + v.x * gte.h / depth, y = gte.ofy / 65536.0 + v.y * gte.h / depth;
    if (!(std::abs(x) <= FarthestScreen && std::abs(y) <= FarthestScreen)) return;
    out.x = float(x);
    out.y = float(y);
    out.depth = float(depth);
}

}  // namespace

void Pgeo_BeginFrame() {
    // Without this, a point left from the last frame could match a register that happens to hold
    // the same integers. Matrices need no reset here, since their stamp outdates them.
    for (PreciseScreen& entry : PreciseFifo) entry = {};
    for (PreciseVector& slot : PreciseVectorSlots) slot.valid = 0;
    lastTransform.valid = false;
}

void Pgeo_Push(float x, float y, float depth) {
    // One push for each integer projection, after `sxy[2]` has been written, keeps every entry
    // level with its register.
    PreciseFifo[0] = PreciseFifo[1];
    PreciseFifo[1] = PreciseFifo[2];
    PreciseFifo[2] = {x, y, depth, gte.sxy[2].word, 1};
}

void PreciseXY_HandOver(int index, u32& destination) {
    // The word is written in any case; what follows only decides whether fractions are recorded
    // for its address.
    destination = gte.sxy[index].word;
    if (!Pgeo_On()) return;
    const PreciseScreen& entry = PreciseFifo[index];
    if (!Pgeo_Matches(entry, destination)) return PrecisionCache_ClearXY(&destination);
    PrecisionCache_StoreXY(&destination, entry.x, entry.y, entry.depth, entry.key);
}

void Prim_StoreScreenTriple(u32* firstXy, int stride) {
    for (int i = 0; i < 3; i++) PreciseXY_HandOver(i, firstXy[i * stride]);
}

void Pgeo_ProjectVertex(u32 quotient, bool lm, int vertex, const double* point) {
    // Starts from whole pixels without depth, which is what remains if `projectPrecisely` rejects
    // the point.
    PreciseScreen out{float(gte.sxy[2].x), float(gte.sxy[2].y), 0, 0, 0};
    if (quotient == GteLargestQuotient || gte.sz[3] == 0) {  // too near to divide: the position is approximate, and there is no depth
        // The product needs 64 bits: 32767 * 131071 is about 4.29e9.
        out.x = std::clamp(float(i64(gte.ir[1]) * quotient + gte.ofx) / 65536, -1024.0f, 1023.0f);
        out.y = std::clamp(float(i64(gte.ir[2]) * quotient + gte.ofy) / 65536, -1024.0f, 1023.0f);
    } else {
        projectPrecisely(out, lm, vertex, point);
    }
    Pgeo_Push(out.x, out.y, out.depth);
}

bool Pgeo_FloatNclip(i64& area) {
    const auto& [a, b, c] = PreciseFifo;
    if (!Pgeo_Matches(a, gte.sxy[0].word) || !Pgeo_Matches(b, gte.sxy[1].word) || !Pgeo_Matches(c, gte.sxy[2].word)) return false;
    double m = double(a.x) * b.y + double(b.x) * c.y + double(c.x) * a.y - double(a.x) * c.y - double(b.x) * a.y - double(c.x) * b.y;
    // Keeps the area of most thin triangles from being cut to 0, which would lose the triangle's facing.
    if (std::abs(m) > 0.1 && std::abs(m) < 1) m += m > 0 ? 1 : -1;
    area = i64(m);
    return true;
}

// `vertex` must be 0 to 2, as it selects a vertex register and its slot.
void Pgeo_TransformVector(u32 matrix, u32 vertex, u32 translation, bool lm) {
    const PreciseTransform& transform = lookUp(registers(matrix, translation)).transform;
    // Even a zero vector in the key can come back from a camera with a correction added, so a
    // command without translation must ignore it.
    const Vec3d r = Pgeo_MatVecTranslate(transform.matrix, inputPoint(int(vertex)), translation == NoTranslation ? Vec3d{} : transform.translation);
    lastTransform = {{limitToIr(r.x, lm), limitToIr(r.y, lm), limitToIr(r.z, lm)}, {gte.ir[1], gte.ir[2], gte.ir[3]}, true};
}

bool Pgeo_TransformedVector(Vec3d& out) {
    const auto& [vector, ir, valid] = lastTransform;
    if (!valid || ir[0] != gte.ir[1] || ir[1] != gte.ir[2] || ir[2] != gte.ir[3]) return false;
    out = vector;
    return true;
}

void PrimKeyCache_Store(const GteTransform& transform, const PreciseTransform& precise) {
    const MatrixKey key(transform);
    // The last lookup may have resolved this same key without `precise` and would otherwise be
    // reused.
    lastLookup.stamp = 0;
    for (u32 i = 0, slot = key.slot(); i < MostProbes; i++) {
        MatrixSlot& entry = PreciseMatrixTable[(slot + i) % MatrixSlots];
        // Skips entries that other keys use in this frame. If all eight probes are taken, nothing
        // is stored and lookups fall back to the cameras or the integers.
        if (entry.stamp == PrecisionCache_MatrixStamp && !(entry.key == key)) continue;
        entry = {key, PrecisionCache_MatrixStamp, precise};
        return;
    }
}

// Works as long as `PrecisionCache_MatrixStamp` isn't 0 itself.
void Pgeo_ForgetLookup() { lastLookup.stamp = 0; }
