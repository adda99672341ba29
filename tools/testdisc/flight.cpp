#include "flight.h"

namespace {
constexpr int PointsEach = 55;  // points of a shot, one for each 1/30 s

struct Spot {
    // `lap`: share of a lap; `way`: further distance along the track; `side`: distance to the left of the centre line; `up`: height above the road
    double lap, way, side, up;
};
struct Shot {
    Spot eyeFrom, eyeTo, targetFrom, targetTo;
};
constexpr Shot Shots[] = {{{0.3, 0, 500, 1700}, {0.42, 0, 300, 1100}, {0.4, 0, 0, 0}, {0.52, 0, 0, 100}},  // along the far side, from above
                          {{0, 250, -420, 260}, {0, 0, 380, 130}, {0, -700, 0, 40}, {0, -700, 0, 40}},  // from right to left, in front of the karts on the grid
                          {{0, -4600, 300, 600}, {0, -1900, 0, 330}, {0, -900, 0, 60}, {0, -500, 0, 60}}};  // down to the karts from behind, below all arches

Vec placeOf(const Track& track, const Spot& from, const Spot& to, double share) {
    const auto mix = [share](double a, double b) { return a + (b - a) * share; };
    const double distance = mix(from.lap, to.lap) * track.line.length + mix(from.way, to.way);
    return track.ground(distance, mix(from.side, to.side)) + Vec{0, mix(from.up, to.up), 0};
}
double angleOf(double sine, double cosine) { return std::atan2(sine, cosine) * FullTurn / (2 * std::numbers::pi); }
// In the file a full turn is 65536, not 4096. The i16 cuts off full turns, which don't change the direction.
i16 toStored(double angle) { return i16(std::lround(angle * 16)); }

FlightPoint pointOf(const Track& track, const Shot& shot, double share) {
    const double eased = share * share * (3 - 2 * share);
    const Vec eye = placeOf(track, shot.eyeFrom, shot.eyeTo, eased), way = eye - placeOf(track, shot.targetFrom, shot.targetTo, eased);
    return {toFile(eye), {toStored(-angleOf(way.y, std::hypot(way.x, way.z))), toStored(angleOf(way.x, way.z)), 0}};
}
}  // namespace

void Flight_Add(Payload& payload, At<LevelHeader> header, const Track& track) {
    const At<FlightPath> path = payload.reserve<FlightPath>();
    payload[path].segmentCount = u32(std::size(Shots));
    payload[path].intro = 1;
    for (const Shot& shot : Shots) {
        const At<FlightSegment> segment = payload.add(FlightSegment{PointsEach, 0});
        for (int i = 0; i < PointsEach; ++i) payload.add(pointOf(track, shot, double(i) / (PointsEach - 1)));
        if (!payload[path].segments) payload.link(payload[path].segments, segment);
    }
    payload.add(FlightSegment{});  // a segment without points ends the path
    payload.link(payload[header].flight, path);
}
