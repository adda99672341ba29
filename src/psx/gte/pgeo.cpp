#include "psx/gte/pgeo.h"
#include "psx/gte/precise_camera.h"
#include <algorithm>
#include <cmath>
#include <cstring>

PreciseScreen PreciseFifo[3];
PreciseVector PreciseVectorSlots[3];

namespace {

constexpr double FarthestScreen = 16384;  // a float position beyond it is not trusted
constexpr u32 NoTranslation = 3;

struct MatrixKey {
    u32 words[8];

    explicit MatrixKey(const GteTransform& transform) {
        std::memcpy(words, &transform, sizeof words);
        words[4] &= 0xFFFF;  // the ninth entry stands alone in its word
    }
    MatrixKey() = default;
    bool operator==(const MatrixKey&) const = default;
    u32 slot() const {
        u32 hash = 0x811C9DC5u;
        for (const u32 word : words) hash = (hash ^ word) * 16777619u;
        return hash;
    }
};
static_assert(sizeof(MatrixKey) == sizeof(GteTransform));

struct MatrixSlot {
    MatrixKey key;
    u32 stamp;
    PreciseTransform precise;
};

constexpr u32 MatrixSlots = 2048, MostProbes = 8;
MatrixSlot PreciseMatrixTable[MatrixSlots];

struct {  // the last look-up
    MatrixKey key;
    u32 stamp;
    bool found;
    PreciseTransform precise;
} lastLookup;

struct {  // the last MVMVA
    Vec3d vector;
    i16 ir[3];
    bool valid;
} lastTransform;

// The precise form of a vertex register, if it still belongs to its integers.
bool preciseInput(int vertex, Vec3d& point) {
    const GteVector& v = gte.v[vertex];
    const PreciseVector& slot = PreciseVectorSlots[vertex];
    const bool precise = slot.valid && slot.x == v.x && slot.y == v.y && slot.z == v.z;
    point = precise ? slot.point : Vec3d{double(v.x), double(v.y), double(v.z)};
    return precise;
}

PreciseTransform integerTransform(u32 matrix, u32 translation) {
    return {Mat3d_From(gte.transform[matrix].matrix), translation == NoTranslation ? Vec3d{} : Vec3d_From(gte.transform[translation].vector)};
}

double limitToIr(double value, bool lm) {
    if (Gte_CommandSf) value *= 1.0 / 4096;
    return std::clamp(value, lm ? 0.0 : -32768.0, 32767.0);
}

// Leaves the integer position and depth 0 when the point cannot be trusted.
void projectPrecisely(PreciseScreen& out, const i64 sums[3], bool lm, int vertex, const double* point) {
    Vec3d p;
    bool precise = true;
    if (point)
        p = {point[0], point[1], point[2]};
    else
        precise = preciseInput(vertex, p);
    PreciseTransform transform = integerTransform(0, 0);
    precise |= Pgeo_LookupMatrix(0, 0, transform);

    Vec3d v{double(sums[0]), double(sums[1]), double(sums[2])};
    if (precise) v = Pgeo_MatVecTranslate(transform.matrix, p, transform.translation);
    const double depth = v.z / 4096;
    if (!(depth > 0)) return;

    if (point) {
        if (Gte_CommandSf) v = v * (1.0 / 4096);
    } else {
        v.x = limitToIr(v.x, lm);
        v.y = limitToIr(v.y, lm);
    }
    const double x = gte.ofx / 65536.0 + v.x * gte.h / depth, y = gte.ofy / 65536.0 + v.y * gte.h / depth;
    if (!(std::abs(x) <= FarthestScreen && std::abs(y) <= FarthestScreen)) return;
    out.x = float(x);
    out.y = float(y);
    out.depth = float(depth);
}

}  // namespace

void Pgeo_BeginFrame() {
    for (PreciseScreen& entry : PreciseFifo) entry = {};
    for (PreciseVector& slot : PreciseVectorSlots) slot.valid = 0;
    lastTransform.valid = false;
}

// --- screen ---

void Pgeo_Push(float x, float y, float depth) {
    PreciseFifo[0] = PreciseFifo[1];
    PreciseFifo[1] = PreciseFifo[2];
    PreciseFifo[2] = {x, y, depth, gte.sxy[2].word, 1};
}

void Pgeo_ProjectVertex(const i64 sums[3], u32 quotient, bool lm, int vertex, const double* point) {
    PreciseScreen out{float(gte.sxy[2].x), float(gte.sxy[2].y), 0, 0, 0};
    if (quotient == GteLargestQuotient || gte.sz[3] == 0) {  // too near to divide: without the limit of 16 bits, but without depth
        out.x = std::clamp(float(i64(gte.ir[1]) * quotient + gte.ofx) / 65536, -1024.0f, 1023.0f);
        out.y = std::clamp(float(i64(gte.ir[2]) * quotient + gte.ofy) / 65536, -1024.0f, 1023.0f);
    } else {
        projectPrecisely(out, sums, lm, vertex, point);
    }
    Pgeo_Push(out.x, out.y, out.depth);
}

bool Pgeo_FloatNclip(i64& area) {
    const auto& [a, b, c] = PreciseFifo;
    if (!Pgeo_Matches(a, gte.sxy[0].word) || !Pgeo_Matches(b, gte.sxy[1].word) || !Pgeo_Matches(c, gte.sxy[2].word)) return false;
    double m = double(a.x) * b.y + double(b.x) * c.y + double(c.x) * a.y - double(a.x) * c.y - double(b.x) * a.y - double(c.x) * b.y;
    if (std::abs(m) > 0.1 && std::abs(m) < 1) m += m > 0 ? 1 : -1;  // a thin triangle keeps its facing
    area = i64(m);
    return true;
}

// --- vectors ---

void Pgeo_TransformVector(u32 matrix, u32 vertex, u32 translation, bool lm) {
    Vec3d v;
    preciseInput(int(vertex), v);
    PreciseTransform transform = integerTransform(matrix, translation);
    Pgeo_LookupMatrix(matrix, translation, transform);
    const Vec3d r = Pgeo_MatVecTranslate(transform.matrix, v, transform.translation);
    lastTransform = {{limitToIr(r.x, lm), limitToIr(r.y, lm), limitToIr(r.z, lm)}, {gte.ir[1], gte.ir[2], gte.ir[3]}, true};
}

bool Pgeo_TransformedVector(Vec3d& out) {
    const auto& [vector, ir, valid] = lastTransform;
    if (!valid || ir[0] != gte.ir[1] || ir[1] != gte.ir[2] || ir[2] != gte.ir[3]) return false;
    out = vector;
    return true;
}

// --- matrices ---

void PrimKeyCache_Store(const GteTransform& transform, const PreciseTransform& precise) {
    const MatrixKey key(transform);
    lastLookup.stamp = 0;
    for (u32 i = 0, slot = key.slot(); i < MostProbes; i++) {
        MatrixSlot& entry = PreciseMatrixTable[(slot + i) % MatrixSlots];
        if (entry.stamp == PrecisionCache_MatrixStamp && !(entry.key == key)) continue;
        entry = {key, PrecisionCache_MatrixStamp, precise};
        return;
    }
}

static const MatrixSlot* findMatrix(const MatrixKey& key) {
    for (u32 i = 0, slot = key.slot(); i < MostProbes; i++) {
        const MatrixSlot& entry = PreciseMatrixTable[(slot + i) % MatrixSlots];
        if (entry.stamp != PrecisionCache_MatrixStamp) return nullptr;
        if (entry.key == key) return &entry;
    }
    return nullptr;
}

bool Pgeo_LookupMatrix(const GteTransform& transform, PreciseTransform& inOut) {
    const MatrixKey key(transform);
    if (lastLookup.stamp != PrecisionCache_MatrixStamp || !(lastLookup.key == key)) {
        const MatrixSlot* entry = findMatrix(key);
        lastLookup.key = key;
        lastLookup.stamp = PrecisionCache_MatrixStamp;
        lastLookup.found = entry || PreciseCamera_Transform(transform, lastLookup.precise);
        if (entry) lastLookup.precise = entry->precise;
    }
    if (lastLookup.found) inOut = lastLookup.precise;
    return lastLookup.found;
}

bool Pgeo_LookupMatrix(u32 matrix, u32 translation, PreciseTransform& inOut) {
    GteTransform key{gte.transform[matrix].matrix, {}};
    if (translation != NoTranslation) std::copy_n(gte.transform[translation].vector, 3, key.vector);
    if (!Pgeo_LookupMatrix(key, inOut)) return false;
    if (translation == NoTranslation) inOut.translation = {};
    return true;
}

void Pgeo_ForgetLookup() { lastLookup.stamp = 0; }
