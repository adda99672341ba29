#include "mover_course.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "game/engine/formats/mover_format.h"

namespace {
using namespace ids::HitKind;

constexpr i32 One = 4096, KnockedAway = 8;

struct Place {
    MoverKind::Type kind;
    Scenery scenery;
    double lap, side, up;
    u16 flags, period, hold;  // ticks, 960 a second
    SVec3 axisA, axisB;
    i32 amplitude, speed, radius;
};
constexpr Place Places[] = {
    {MoverKind::Still, Scenery::Sign, 0.04, 0, 0, MoverFlag::Scripted, 960, 0, {}, {}, One, 0, 90},
    {MoverKind::BackAndForth, Scenery::Post, 0.11, -700, 0, SpinOut, 2880, 0, {0, 300, 0}, {}, One, 0, 60},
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
    {MoverKind::RidesKart, Scenery::Lamp, 0.68, 700, 0, 0, 960, 0, {}, {}, One, 0, 0},  // the first kart
    {MoverKind::Hidden13, Scenery::Palm, 0.71, 700, 0, 0, 960, 0, {}, {}, One, 0, 0},
    {MoverKind::Hidden15, Scenery::Palm, 0.72, 700, 0, 0, 960, 0, {}, {}, One, 0, 0},
    {MoverKind::PointPath, Scenery::Pad, 0.83, 0, 0, 0, 960, 0, {}, {}, One, 250 * One, 0},
};
constexpr int TakesLamp = 1, TakesCrate = 15;

LevelObject objectAt(const Track& track, int index, Scenery scenery) {
    const Place& place = Places[index];
    const double distance = place.lap * track.line.length;
    const Vec at = track.ground(distance, place.side) + Vec{0, place.up, 0};
    LevelObject thing{"mover#" + std::to_string(index), ids::Model::None, scenery, at, track.line.at(distance).yaw};
    thing.mover = index;
    if (place.flags & MoverFlag::Scripted) thing.whenHit = KnockedAway;
    if (place.kind == MoverKind::RidesKart) thing.size = One / 8;  // an aerial
    return thing;
}

// From the left to the right edge of the road and back: in turn by length, or each way in three seconds.
At<MoverPath> addPath(Payload& payload, const Track& track, const Place& place) {
    constexpr double Edge = 600;
    constexpr u16 Unit = 100, Crossing = 30;
    const auto point = [&](double side, int leg) {
        return MoverPoint{toFile(track.ground(place.lap * track.line.length, side)), u16(leg * Crossing), 0, 0, 0};
    };
    const At<MoverPoint> points = payload.addAll(std::vector<MoverPoint>{point(-Edge, 0), point(Edge, 1), point(-Edge, 2)});
    const At<MoverPath> path = payload.reserve<MoverPath>();
    payload[path].count = 3;
    payload[path].unit = Unit;
    payload.link(payload[path].points, points);
    return path;
}
}  // namespace

std::vector<LevelObject> MoverCourse_Objects(const Track& track) {
    std::vector<LevelObject> things;
    for (int i = 0; i < int(std::size(Places)); ++i) things.push_back(objectAt(track, i, Places[i].scenery));
    things.push_back(objectAt(track, TakesLamp, Scenery::Lamp));
    things.back().followsMover = true;
    things.push_back(objectAt(track, TakesCrate, Scenery::Count));
    things.back().modelId = ids::Model::WeaponCrate;
    things.back().followsMover = things.back().touchable = true;
    return things;
}

void MoverCourse_AddTable(Payload& payload, At<LevelHeader> header, const Track& track) {
    constexpr std::size_t Count = std::size(Places);
    const At<MoverTable> table = payload.reserve<MoverTable>();
    const At<MoverEntry> entries = payload.reserve<MoverEntry>(Count);
    const At<MoverDescription> descriptions = payload.reserve<MoverDescription>(Count);
    const At<MoverParameters> parameters = payload.reserve<MoverParameters>(Count);
    for (std::size_t i = 0; i < Count; ++i) {
        const Place& place = Places[i];
        payload[descriptions + i] = {place.kind, place.flags, place.period, place.hold, 0, 0, {}, place.axisA, place.axisB, 0};
        payload[parameters + i].amplitude = place.amplitude;
        payload[parameters + i].speed = place.speed;
        payload[parameters + i].radius = place.radius;
        if (place.kind == MoverKind::TimedPath || place.kind == MoverKind::PointPath) {
            const At<MoverPath> path = addPath(payload, track, place);
            payload.link(payload[parameters + i].path, path);
        }
        payload.link(payload[entries + i].description, descriptions + i);
        payload.link(payload[entries + i].parameters, parameters + i);
    }
    payload[table].count = Count;
    payload.link(payload[table].entries, entries);
    payload.link(payload[header].movers, table);
}
