// Measures the game's collision search on a level of the test disc.
#include "core/ids/archive.h"
#include "core/ids/geometry.h"
#include "game/engine/game_globals.h"
#include "game/engine/scratchpad.h"
#include "game/world/collision/coll.h"
#include "tests/support/test_level.h"

#include <benchmark/benchmark.h>

using namespace ids;

namespace {
struct Course {
    Course() {
        Game().level = TestLevel_Load(Archive::level(2) + 1);
        Game().playerCount = 1;
        // The query lies in scratch memory shared with the game, so values left there are cleared
        // before the fields are set.
        query = {};
        query.mesh = Coll_LevelMesh();
        query.searchFlags = CollSearch::Fine;
        query.stepLimit = QueryMask::Kart;
    }
    // The global pointer outlives this object, so it is reset here.
    ~Course() { Game().level = nullptr; }
    SVec3 next() {
        // Steps of 37 spread the probes over the mesh, and the remainder keeps the index in range:
        // with 100 vertices, 37, 74, 11, 48. As 37 is prime, every vertex gets its turn unless the
        // count is a multiple of 37.
        at = (at + 37) % query.mesh->vertexCount;
        return query.mesh->vertices.get()[at].position;
    }
    u32 at = 0;
    CollQuery& query = Scratch().collision.query;
};
}  // namespace

static void Collision_GroundProbe(benchmark::State& state) {
    Course course;
    for (auto _ : state) {
        const SVec3 p = course.next();
        Coll_StartSphereQuery({p.x, i16(p.y - 256), p.z}, {p.x, i16(p.y + 256), p.z}, course.query, 0);
    }
}
BENCHMARK(Collision_GroundProbe);

static void Collision_KartSphere(benchmark::State& state) {
    Course course;
    CollQuery& q = course.query;
    // The two fields must agree: 25 * 25 = 625.
    q.radius = 25, q.radiusSq = 625;
    for (auto _ : state) {
        const SVec3 p = course.next();
        q.origin = {p.x, i16(p.y + 30), p.z}, q.target = {i16(p.x + 40), i16(p.y + 20), i16(p.z + 40)};
        // The box encloses the sphere at both ends of its path. In x that is 0 - 25 to 40 + 25 =
        // 65; in y the ends are 30 and 20, which gives 20 - 25 = -5 to 30 + 25 = 55.
        q.boxMin = {i16(p.x - 25), i16(p.y - 5), i16(p.z - 25)}, q.boxMax = {i16(p.x + 65), i16(p.y + 55), i16(p.z + 65)};
        // Set again for each search, so that none starts with what the previous one left here.
        q.hitFraction = 4096;
        Coll_SearchBspTree(q.mesh->nodes, Coll_LeafTestSphere, q);
    }
}
BENCHMARK(Collision_KartSphere);
