/*
 * Places one of each kind of hazard, or a few, around the track and writes the paths on which some
 * of them move. The objects and the paths are made by separate functions that share no data. They
 * fit together only through equal lap shares and through the numbers in the names, which select a
 * path in one of two lists: points alone, or points with angles.
 */
#include "hazard_course.h"
#include "core/ids/model.h"

#include <functional>

namespace {
using namespace ids::Model;

// The last digit of a seal's, orca's, snowball's or barrel's name is the number of its path.
enum PlainPath { CartPath, SealPath, OrcaPath, PlainPaths };
// These numbers count in a list of their own, so `orca#2` and `snowball#2` use different paths.
// The last name of each enum is the number of paths and must stay last.
enum AnglePath { DrumPath, BiplanePath, SnowballPath, BarrelPath, AnglePaths };

struct Place {
    const char* name;
    int modelId;
    double lap, side, up;
};
constexpr Place Places[] = {
    {"plant#0", Plant, 0.06, 900, 0},         {"plant#1", Plant, 0.08, -900, 0},   {"jet#0", FlameJet, 0.13, 560, 0},  {"fireball#0", Fireball, 0.18, -200, 0},
    {"fireball#1", Fireball, 0.18, 200, 0},   {"spider#0", Spider, 0.24, 0, 0},    {"spider#2", Spider, 0.25, 250, 0}, {"seal#1", Seal, 0.31, 0, 0},
    {"armadillo#0", Armadillo, 0.37, 300, 0}, {"cart#0", MineCart, 0.42, 0, 0},    {"skunk#1", Skunk, 0.48, 0, 0},     {"snowball#2", Snowball, 0.55, 0, 0},
    {"barrel#3", Barrel, 0.62, 0, 0},         {"turtle#0", Turtle, 0.68, -300, 0}, {"turtle#1", Turtle, 0.68, 300, 0}, {"drum#0", Drum, 0.75, 0, 0},
    {"plane#1", Biplane, 0.8, 0, 0},          {"blade#0", Blade, 0.85, 700, 200},  {"orca#2", Orca, 0.9, 900, 0},      {"teeth#0", CastleTeeth, 0.1, 0, 0},
};

using Point = std::function<Vec(double)>;  // returns the point at a share of the way

// `tumble`: angle by which a hazard rolls on from point to point; `turn`: number of points until the way begins anew
At<i16> addPoints(Payload& payload, int count, const Point& at, bool angles, double tumble, int turn) {
    // Writes three values for a point, or six with angles. With `turn` equal to `count` the last
    // point lies one step before the end of the way; with `turn` one smaller it equals the first.
    std::vector<i16> values;
    for (int i = 0; i < count; ++i) {
        const Vec here = at(double(i % turn) / turn), next = at(double(i + 1) / turn), way = next - here;
        const SVec3 place = toFile(here);
        values.insert(values.end(), {place.x, place.y, place.z});
        const double yaw = std::atan2(way.x, way.z) / (2 * std::numbers::pi) * FullTurn;
        // The mask keeps angles within a turn of 4096: with a tumble of 100, point 41 gets 4100 &
        // 4095 = 4, and a yaw of -1024 becomes 3072.
        if (angles) values.insert(values.end(), {i16(int(tumble * i) & 4095), i16(std::lround(yaw) & 4095), 0});
    }
    return payload.addAll(values);
}

// The records are written in the order of the enum, since a path's number is its index here.
void link(Payload& payload, ConsolePtr<LevelPath>& list, u32& count, const std::vector<std::pair<int, At<i16>>>& paths) {
    const At<LevelPath> all = payload.reserve<LevelPath>(paths.size());
    for (std::size_t i = 0; i < paths.size(); ++i) {
        payload[all + i].pointCount = u32(paths[i].first);
        payload.link(payload[all + i].points, paths[i].second);
    }
    payload.link(list, all);
    count = u32(paths.size());
}
}  // namespace

std::vector<LevelObject> HazardCourse_Objects(const Track& track) {
    std::vector<LevelObject> things;
    for (const Place& place : Places) {
        const double distance = place.lap * track.line.length;
        const Vec at = track.ground(distance, place.side) + Vec{0, place.up, 0};
        // A hazard exactly on the centre line gets the same quarter turn as one with a negative
        // `side`. `CastleTeeth` keeps the track's own direction.
        const double yaw = track.line.at(distance).yaw + (place.modelId == CastleTeeth ? 0 : place.side > 0 ? -FullTurn / 4 : FullTurn / 4);
        things.push_back({place.name, place.modelId, Scenery::Count, at, yaw, place.modelId == CastleTeeth || place.modelId == Turtle});
    }
    return things;
}

void HazardCourse_AddPaths(Payload& payload, At<LevelHeader> header, const Track& track) {
    // Goes from half the width on the positive side to half on the negative side. With 60 points
    // and a width of 1300, the way starts at 650 and the last point is at about -628.
    const auto across = [&track](double lap, double width, double up) {
        return [=, &track](double share) { return track.ground(lap * track.line.length, width * (0.5 - share)) + Vec{0, up, 0}; };
    };
    const auto along = [&track](double lap, double length, double side, double up) {  // a closed way: forwards on the left, back on the right
        return [=, &track](double share) {
            const bool back = share >= 0.5;
            // The way rises from 0 to 1 in the first half of the share and falls back in the
            // second. For the cart's 18 different points over 2400 units, point 3 is 800 units
            // along on the way out, and point 12 is at 1600 on the way back.
            const double way = back ? 2 - 2 * share : 2 * share;
            return track.ground(lap * track.line.length + length * way, back ? -side : side) + Vec{0, up, 0};
        };
    };
    std::vector<std::pair<int, At<i16>>> plain(PlainPaths), angled(AnglePaths);
    const auto addPlain = [&](int path, int count, const Point& at, bool isRound = false) {
        plain[std::size_t(path)] = {count, addPoints(payload, count, at, false, 0, isRound ? count - 1 : count)};
    };
    const auto addAngled = [&](int path, int count, const Point& at, double tumble) {
        angled[std::size_t(path)] = {count, addPoints(payload, count, at, true, tumble, count)};
    };
    addPlain(SealPath, 2, across(0.31, 1500, 0));
    addPlain(OrcaPath, 2, along(0.9, 1600, 900, 0));
    addPlain(CartPath, 19, along(0.42, 2400, 300, 0), true);  // the path's last point is the first one again
    addAngled(DrumPath, 120, along(0.75, 1000, 350, 230), 40);
    addAngled(BiplanePath, 240, along(0.8, 2000, 600, 700), 0);
    addAngled(SnowballPath, 60, across(0.55, 1300, 90), 100);
    addAngled(BarrelPath, 60, across(0.62, 1300, 90), 100);
    link(payload, payload[header].paths, payload[header].pathCount, plain);
    link(payload, payload[header].anglePaths, payload[header].anglePathCount, angled);

    // The leading 8 has to match the number of values after it, so change both together.
    constexpr i16 Delays[] = {8, 0, 30, 0, 45, 20, 20, 20, 20};  // number of delays, then the hazards' delays in 1/30 s
    payload.link(payload[header].objectTable, payload.addAll(std::span<const i16>(Delays)));
}
