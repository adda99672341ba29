// A kart that drives against a wall must be able to get away.
#include "core/ids/archive.h"
#include "core/ids/geometry.h"
#include "game/engine/fixed_math.h"
#include "game/world/collision/coll.h"
#include "game/world/kart/kart_states.h"
#include "tests/support/kart_scene.h"
#include "tests/support/test_level.h"
#include <cmath>
#include <gtest/gtest.h>
#include <map>

using namespace ids;

namespace {
struct Flat {
    double x, z;
};
Flat operator+(Flat a, Flat b) { return {a.x + b.x, a.z + b.z}; }
Flat operator-(Flat a, Flat b) { return {a.x - b.x, a.z - b.z}; }
Flat operator*(Flat a, double f) { return {a.x * f, a.z * f}; }
double dot(Flat a, Flat b) { return a.x * b.x + a.z * b.z; }
Flat unit(Flat a) { return a * (1 / std::max(std::hypot(a.x, a.z), 1e-9)); }
Flat flat(const SVec3& p) { return {double(p.x), double(p.z)}; }

struct Corner {  // foot of the edge where two walls meet, or where a single wall ends
    SVec3 at;
    Flat from, to;  // directions of the left and the right wall, from left to right seen from the road; opposite at the end of a single wall
};

// Returns the corners that point towards the road, and the open ends of walls.
std::vector<Corner> outerCorners(const LevelMesh& mesh) {
    constexpr int FootLeft = 2, FootRight = 3;  // indexes of a block's vertices
    constexpr double Sharp = 0.9;               // least cosine between the directions of two walls that count as one straight wall
    std::map<std::tuple<i16, i16, i16>, Corner> all;
    for (u32 i = 0; i < mesh.blockCount; ++i) {
        const LevelBlock& block = mesh.blocks.get()[i];
        if (!(block.quadFlags & QuadFlag::Wall)) continue;
        const SVec3 &left = mesh.vertices.get()[block.vertex[FootLeft]].position, &right = mesh.vertices.get()[block.vertex[FootRight]].position;
        const Flat way = unit(flat(right) - flat(left));
        const auto end = [&](const SVec3& at) -> Corner& { return all.try_emplace({at.x, at.y, at.z}, Corner{at, {}, {}}).first->second; };
        end(left).to = way;
        end(right).from = way;
    }
    std::vector<Corner> out;
    for (auto& [place, corner] : all) {
        // `begins`: no wall on the left; `ends`: none on the right
        const bool begins = dot(corner.from, corner.from) == 0, ends = dot(corner.to, corner.to) == 0;
        if (begins) corner.from = corner.to * -1;
        if (ends) corner.to = corner.from * -1;
        const bool turnsAway = corner.from.z * corner.to.x - corner.from.x * corner.to.z > 0;
        if (begins || ends || (turnsAway && dot(corner.from, corner.to) < Sharp)) out.push_back(corner);
    }
    return out;
}

constexpr int Second = 30;
Flat placeOf(const Driver& d) { return {d.position.x / 256., d.position.z / 256.}; }

// `turn`: 0 for straight ahead; `aside`: how far beside the corner the kart aims. False if there is no ground.
bool aim(KartScene& scene, const Corner& corner, double turn, double aside) {
    constexpr double Before = 420;
    constexpr i32 Fast = 12000;
    const Flat into = unit(corner.to - corner.from), across{into.z, -into.x};
    const Flat way = unit(into + across * turn), start = flat(corner.at) - way * Before + Flat{way.z, -way.x} * aside;
    CollQuery& ground = Coll_SearchColumn({i32(start.x), corner.at.y, i32(start.z)}, {.above = 300, .below = 300});
    if (!ground.quadHits) return false;
    Driver& d = scene.kart(0);
    const i32 yaw = Math_Atan2(i32(way.x * 4096), i32(way.z * 4096)) & 4095;
    d.position = {i32(start.x * 256), (ground.hitPoint.y + 8) << 8, i32(start.z * 256)};
    d.rotation = {0, i16(yaw), 0};
    Kart_StopMotion(d);
    d.speed = d.forwardSpeed = Fast;
    return true;
}

// Steers to both sides and drives backwards. False if the kart stays stuck.
bool getsAway(KartScene& scene) {
    constexpr double Away = 250;
    constexpr struct {
        u32 buttons;
        int steering;
    } Tries[] = {{PadBit::Cross, 0}, {PadBit::Square, 128}, {PadBit::Cross, 255}, {PadBit::Square, 128}};
    const Flat stuck = placeOf(scene.kart(0));
    for (const auto& [buttons, steering] : Tries) {
        for (int frame = 0; frame < 2 * Second; ++frame) {
            scene.hold(0, buttons, steering);
            scene.step();
            const Flat gone = placeOf(scene.kart(0)) - stuck;
            if (std::hypot(gone.x, gone.z) > Away) return true;
        }
    }
    return false;
}
}  // namespace

TEST(TrackWalls, NoCornerHoldsAKartForGood) {
    constexpr int Tracks = 18;
    for (int track = 0; track < 2 * Tracks; ++track) {
        const int level = track % Tracks;
        const TestLevelDisc disc(track < Tracks ? "good" : "played");
        KartScene scene(level);
        for (const Corner& corner : outerCorners(*Game().level->mesh))
            for (const double turn : {-0.6, 0., 0.6})
                for (int aside = -48; aside <= 48; aside += 12) {
                    if (!aim(scene, corner, turn, aside)) continue;
                    scene.hold(0, PadBit::Cross);
                    scene.run(2 * Second);
                    EXPECT_TRUE(getsAway(scene)) << "level " << level << ", where walls meet at " << corner.at.x << " " << corner.at.y << " " << corner.at.z
                                                 << ", driven against from " << turn << " " << aside;
                }
    }
}
