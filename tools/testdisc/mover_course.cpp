#include "mover_course.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "game/engine/formats/mover_format.h"

namespace {
using namespace ids::HitKind;

constexpr i32 One = 4096, KnockedAway = 8;
constexpr int BelowKarts = 4;  // steps by which platforms are put back in the drawing order: behind karts, in front of water

struct Route {                     // path of a mover: across the road, or along the road if `length` (a share of the course) isn't 0
    double length = 0, aside = 0;  // `aside`: distance to the left for the way back; 0: back on the same way
};
struct Place {
    MoverKind::Type kind;
    Scenery scenery;
    double lap, side = 0, up = 0;           // `lap`: place as a share of the course, which is the whole track or its pool
    u16 flags = 0, period = 960, hold = 0;  // `period`, `hold`: in ticks, 960 a second; `hold`: when in each period a press begins to return
    SVec3 axisA{}, axisB{};
    i32 amplitude = One, speed = 0, radius = 0;
    Route route{};
    double slide = 0;                   // distance that the mover travels to the left, in place of `axisA`; 0: uses `axisA`
    double solid = 0;                   // radius of the part that karts bump into; 0: none
    bool platform = false;              // true: karts can stand on the touchable part
    int takesModel = ids::Model::None;  // model of a second object that moves with this mover
    Scenery takes = Scenery::Count;     // scenery that moves with this mover; Count: none
};
// clang-format off
constexpr Place OneOfEach[] = {
    {MoverKind::Still, Scenery::Sign, 0.04, 0, 0, MoverFlag::Scripted, 960, 0, {}, {}, One, 0, 90},
    {.kind = MoverKind::BackAndForth, .scenery = Scenery::Post, .lap = 0.11, .side = -700, .flags = SpinOut, .period = 2880, .axisA = {0, 300, 0}, .radius = 60, .takes = Scenery::Lamp},
    {MoverKind::Bob, Scenery::Rock, 0.16, -700, 150, 0, 1920, 0, {0, 100, 0}, {}, One, 0, 0},
    {MoverKind::StepTurn, Scenery::Sign, 0.2, 700, 0, 0, 960, 0, {}, {}, One, 0, 0},
    {MoverKind::Spin, Scenery::Stand, 0.22, -750, 0, 0, 3840, 0, {}, {}, 200, 0, 250},
    {MoverKind::Press, Scenery::Rock, 0.28, 0, 0, Squished, 4800, 2400, {0, 500, 0}, {}, One, 0, 70},
    {MoverKind::TimedPath, Scenery::Rock, 0.34, 0, 0, MoverFlag::Rolls | SpinOut, 960, 0, {}, {}, One, 0, 80},
    {MoverKind::Circle, Scenery::Lamp, 0.4, 700, 0, 0, 2880, 0, {150, 0, 0}, {0, 0, 150}, One, 0, 0},
    {MoverKind::Pendulum, Scenery::Column, 0.45, -700, 0, 0, 2880, 0, {}, {}, 400, 0, 0},
    {MoverKind::PointPath, Scenery::Tent, 0.52, 0, 0, 0, 960, 0, {}, {}, One, 300 * One, 0},
    {MoverKind::Pusher, Scenery::Pad, 0.58, 500, 0, 0, 960, 0, {}, {}, 64, 0, 200},
    {MoverKind::Fixed, Scenery::Column, 0.65, 700, 0, 0, 960, 0, {}, {}, One, 0, 0},
    {MoverKind::RidesKart, Scenery::Lamp, 0.68, 700, 0, 0, 960, 0, {}, {}, One, 0, 0},
    {MoverKind::Hidden13, Scenery::Palm, 0.71, 700, 0, 0, 960, 0, {}, {}, One, 0, 0},
    {MoverKind::Hidden15, Scenery::Palm, 0.72, 700, 0, 0, 960, 0, {}, {}, One, 0, 0},
    {.kind = MoverKind::PointPath, .scenery = Scenery::Pad, .lap = 0.83, .speed = 250 * One, .takesModel = ids::Model::WeaponCrate},
};
// The middle of the road stays free for the computer karts.
constexpr Place OnThePool[] = {
    {.kind = MoverKind::PointPath, .scenery = Scenery::Raft, .lap = 0.05, .side = -590, .speed = 420 * One,
     .route = {0.9}, .solid = RaftHalfWidth, .platform = true, .takesModel = ids::Model::WeaponCrate},
    {.kind = MoverKind::PointPath, .scenery = Scenery::Raft, .lap = 0.1, .side = 590, .speed = 300 * One,
     .route = {0.8}, .solid = RaftHalfWidth, .platform = true},
    {.kind = MoverKind::PointPath, .scenery = Scenery::Crocodile, .lap = 0.2, .side = 960, .flags = MoverFlag::FacesWay,
     .speed = 260 * One, .route = {0.6, 130}},
    {.kind = MoverKind::BackAndForth, .scenery = Scenery::Ram, .lap = 1.2, .side = 1000, .period = 4800, .slide = -420, .solid = 110},
    {.kind = MoverKind::BackAndForth, .scenery = Scenery::Ram, .lap = 1.4, .side = -1000, .period = 4800, .slide = 420, .solid = 110},
};
// clang-format on

struct Course {
    std::span<const Place> places;
    double start, length;
    double distance(double lap) const { return start + lap * length; }
};
Course courseOf(const Track& track) {
    if (track.plan().hazards) return {OneOfEach, 0, track.line.length};
    if (!track.plan().rafts) return {};
    const std::size_t rows = track.line.rows();
    std::size_t first = 0, wet = 0;
    for (std::size_t row = 0; row < rows; ++row)
        if (track.isUnderWater(row) && !wet++) first = row;
    if (!wet) return {};
    return {OnThePool, track.line.station(2 * first).distance, track.line.length * double(wet) / double(rows)};
}

LevelObject objectAt(const Track& track, const Course& course, int index) {
    const Place& place = course.places[std::size_t(index)];
    const double distance = course.distance(place.lap);
    const Vec at = track.ground(distance, place.side) + Vec{0, place.up, 0};
    LevelObject thing{"mover#" + std::to_string(index), ids::Model::None, place.scenery, at, track.line.at(distance).yaw};
    thing.mover = index;
    if (place.flags & MoverFlag::Scripted) thing.whenHit = KnockedAway;
    if (place.kind == MoverKind::RidesKart) thing.size = One / 8;  // carried on a kart, so much smaller than beside the road
    thing.touchable = place.solid > 0;
    if (thing.touchable) thing.radius = place.solid;
    thing.floats = track.plan().pool && place.route.length > 0;
    if (place.platform) thing.platform = true, thing.height = RaftHeight, thing.depth = BelowKarts;
    return thing;
}

// A timed path takes three seconds each way. A path along a pool is at the water's surface.
At<MoverPath> addPath(Payload& payload, const Track& track, const Course& course, const Place& place) {
    constexpr double Edge = 600, Step = 150;
    constexpr u16 Unit = 100, Crossing = 30, AndBack = 1;
    const double start = course.distance(place.lap), way = course.length * place.route.length;
    const auto point = [&](double ahead, double side, int time) {
        Vec at = track.ground(start + ahead, side);
        if (way > 0 && track.plan().pool) at.y = 0;
        return MoverPoint{toFile(at), u16(time), 0, 0, 0};
    };
    std::vector<MoverPoint> all{point(0, -Edge, 0), point(0, Edge, Crossing), point(0, -Edge, 2 * Crossing)};
    if (way > 0) {
        const int steps = int(way / Step) + 1;
        all.clear();
        for (int i = 0; i <= steps; ++i) all.push_back(point(way * i / steps, place.side, 0));
        for (int i = steps; i >= 0 && place.route.aside != 0; --i) all.push_back(point(way * i / steps, place.side + place.route.aside, 0));
    }
    const At<MoverPoint> points = payload.addAll(all);
    const At<MoverPath> path = payload.reserve<MoverPath>();
    payload[path].count = u16(all.size());
    payload[path].unit = Unit;
    payload[path].endMode = way > 0 && place.route.aside == 0 ? AndBack : 0;
    payload.link(payload[path].points, points);
    return path;
}
}  // namespace

std::vector<LevelObject> MoverCourse_Objects(const Track& track) {
    const Course course = courseOf(track);
    std::vector<LevelObject> things;
    for (int i = 0; i < int(course.places.size()); ++i) things.push_back(objectAt(track, course, i));
    for (int i = 0; i < int(course.places.size()); ++i) {
        const Place& place = course.places[std::size_t(i)];
        if (place.takesModel == ids::Model::None && place.takes == Scenery::Count) continue;
        LevelObject rider = things[std::size_t(i)];
        rider.modelId = place.takesModel, rider.scenery = place.takes;
        rider.followsMover = true, rider.touchable = place.takesModel != ids::Model::None;
        rider.platform = rider.floats = false, rider.radius = LevelObject{}.radius, rider.height = LevelObject{}.height;
        things.push_back(rider);
    }
    return things;
}

void MoverCourse_AddTable(Payload& payload, At<LevelHeader> header, const Track& track) {
    const Course course = courseOf(track);
    const std::size_t count = course.places.size();
    if (!count) return;
    const At<MoverTable> table = payload.reserve<MoverTable>();
    const At<MoverEntry> entries = payload.reserve<MoverEntry>(count);
    const At<MoverDescription> descriptions = payload.reserve<MoverDescription>(count);
    const At<MoverParameters> parameters = payload.reserve<MoverParameters>(count);
    for (std::size_t i = 0; i < count; ++i) {
        const Place& place = course.places[i];
        const SVec3 slide = toFile(toLeft(track.line.at(course.distance(place.lap)).yaw) * place.slide);
        payload[descriptions + i] = {place.kind, place.flags, place.period, place.hold, 0, 0, {}, place.slide != 0 ? slide : place.axisA, place.axisB, 0};
        payload[parameters + i].amplitude = place.amplitude;
        payload[parameters + i].speed = place.speed;
        payload[parameters + i].radius = place.radius;
        if (place.kind == MoverKind::TimedPath || place.kind == MoverKind::PointPath) {
            const At<MoverPath> path = addPath(payload, track, course, place);
            payload.link(payload[parameters + i].path, path);
        }
        payload.link(payload[entries + i].description, descriptions + i);
        payload.link(payload[entries + i].parameters, parameters + i);
    }
    payload[table].count = u32(count);
    payload.link(payload[table].entries, entries);
    payload.link(payload[header].movers, table);
}
