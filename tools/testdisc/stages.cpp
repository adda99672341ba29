/*
 * Writes the data of staged scenes and of background sounds into a level's payload. Most functions
 * here add records and link them to the level's header, which must already exist; `Stage_Cast`
 * instead returns its racers as objects that the caller has to place. The flight is sampled from
 * `pointAt`, whose path goes around the area where those racers stand, so a change to the cast's
 * position or size can call for a new path.
 */
#include "stages.h"
#include "core/ids/character.h"
#include "core/ids/model.h"

namespace {
constexpr double FiguresSize = 2.5;

// A full turn is 65536, so the upper half of the circle comes out negative: a quarter turn gives
// 16384, a half turn -32768. The step through `u16` makes the value wrap.
i16 angleOf(double radians) { return i16(u16(std::lround(radians / (2 * std::numbers::pi) * 65536))); }

struct PathPoint {
    i16 position[3], angles[3];
};

PathPoint pointAt(double way) {  // the camera's place and direction; `way`: flown share of the path, 0 to 1
    const Vec target{0, 150 + 60 * way, 0};
    // From start to end the yaw goes from -900 to 350, the distance shrinks from 1150 to 720 and
    // the height above the target falls from 330 to 140. The sine makes the approach fast at first
    // and slow at the end.
    const double yaw = toRadians(-900 + 1250 * way), distance = 1150 - 430 * std::sin(way * std::numbers::pi / 2), height = 330 - 190 * way;
    const Vec back{distance * std::sin(yaw), height, distance * std::cos(yaw)}, eye = target + back;
    const auto whole = [](double v) { return i16(std::lround(v)); };
    // Both angles come from `back`, which points from the target to the eye, so they keep the
    // target in the middle of the view. The third angle stays 0, which keeps the camera level.
    return {{whole(eye.x), whole(eye.y), whole(eye.z)}, {angleOf(-std::atan2(back.y, std::hypot(back.x, back.z))), angleOf(std::atan2(back.x, back.z)), 0}};
}
}  // namespace

void Stage_AddPodium(Payload& payload, At<LevelHeader> header, const Vec& middle) {
    constexpr Vec Aside{1700, 0, 0};
    StartPosition place{};
    place.position = toFile(middle + Aside);
    place.angles.y = FullTurn * 3 / 4;
    payload.link(payload[header].podiumPlace, payload.add(place).as<void>());
}

void Stage_AddSoundPlaces(Payload& payload, At<LevelHeader> header, const Track& track) {
    constexpr int Sounds = 2, Places = 3;
    const At<LevelPath> paths = payload.reserve<LevelPath>(Sounds);
    for (int sound = 0; sound < Sounds; ++sound) {
        std::vector<i16> points;
        for (int i = 0; i < Places; ++i) {
            // The second sound is shifted by half a step, so the two alternate along the lap: one
            // is at 0, 1/3 and 2/3 of it, the other at 1/6, 1/2 and 5/6. The positive 200 puts
            // them beyond the left wall.
            const SVec3 at = toFile(track.beyondWall(track.line.length * (i + sound / 2.) / Places, 200));
            points.insert(points.end(), {at.x, at.y, at.z});
        }
        // Counts places, not numbers: three places take nine values in `points`.
        payload[paths + std::size_t(sound)].pointCount = Places;
        payload.link(payload[paths + std::size_t(sound)].points, payload.addAll(points));
    }
    payload[header].pathCount = Sounds;
    payload.link(payload[header].paths, paths);
}

std::vector<LevelObject> Stage_Cast() {
    constexpr ids::CharacterId Racers[] = {ids::CharacterId::Dax,   ids::CharacterId::Mirren,   ids::CharacterId::Zyrox, ids::CharacterId::Frostbit,
                                           ids::CharacterId::Mewla, ids::CharacterId::Gatorion, ids::CharacterId::Throk};
    constexpr double Radius = 520, Apart = 300;
    std::vector<LevelObject> cast;
    for (std::size_t i = 0; i < std::size(Racers); ++i) {
        const double yaw = (double(i) - (std::size(Racers) - 1) / 2.) * Apart;  // the racers stand in a half circle and look at its middle
        // The half circle's centre is at z = 300. The fourth of the seven racers has yaw 0 and
        // stands at z = -220; the first has yaw -900 and a negative x.
        const Vec at{Radius * std::sin(toRadians(yaw)), 0, 300 - Radius * std::cos(toRadians(yaw))};
        LevelObject racer{"cast#" + std::to_string(i), ids::Model::Intro0 + num(Racers[i]), Scenery::Count, at, -yaw};
        racer.size = int(FiguresSize * 4096);
        cast.push_back(racer);
    }
    return cast;
}

void Stage_AddFlight(Payload& payload, At<LevelHeader> header) {
    constexpr int Segments = 4, Points = 150;  // points of a segment, one for each 1/30 s
    std::vector<i16> words;
    for (int segment = 0; segment < Segments; ++segment) {
        words.insert(words.end(), {i16(Points), 0});
        for (int i = 0; i < Points; ++i) {
            // Dividing by one less than the 600 points makes the last `way` exactly 1. No point is
            // repeated where two segments meet: one ends at 149/599, the next starts at 150/599.
            const PathPoint point = pointAt(double(segment * Points + i) / (Segments * Points - 1));
            words.insert(words.end(), std::begin(point.position), std::end(point.position));
            words.insert(words.end(), std::begin(point.angles), std::end(point.angles));
        }
    }
    // A segment head with no points ends the list.
    words.insert(words.end(), {0, 0});
    const At<FlightPath> path = payload.reserve<FlightPath>();
    payload[path].segmentCount = Segments;
    payload.link(payload[path].segments, payload.addAll(words).as<FlightSegment>());
    payload.link(payload[header].flight, path);
}
