/*
 * Draws a drive along a level's centre line with a flat-road projection and encodes each picture
 * as movie sectors. The picture number gives the time, the time gives the camera's place on the
 * track, and from there each row under the horizon gets one depth and one road offset. Pixels are
 * then coloured by their side distance within that row, while the horizon stays at a fixed row.
 */
#include "track_film.h"
#include "game/engine/loading/track_films.h"
#include "materials.h"
#include "movie_encoder.h"
#include "track.h"

namespace {
constexpr int Width = 176, Height = 80, Pictures = TrackFilmPictures, PicturesASecond = 30, Scale = 4, Horizon = 30;
constexpr double Focus = 150, EyeHeight = 330, Speed = 1900, RoadHalf = 480, KerbWidth = 60, Stripe = 500;

struct Eye {
    Vec at;
    double yaw, distance;
};

// One line of the picture. `depth`: distance from the camera; `distance`: from the finish line; `roadMiddle`: how far the road's middle lies to the right of
// the camera
struct GroundLine {
    double depth, distance, roadMiddle;
};

// The drive starts at 5% of the lap and moves 1900 / 30, about 63 units, a picture. The yaw aims
// at a point 1500 units ahead, so the camera turns into a bend before reaching it.
Eye eyeAt(const Track& track, double seconds) {
    constexpr double Ahead = 1500;
    const double distance = 0.05 * track.line.length + seconds * Speed;
    const Vec at = track.ground(distance, 0), way = track.ground(distance + Ahead, 0) - at;
    return {at, std::atan2(way.x, way.z) * FullTurn / (2 * std::numbers::pi), distance};
}

GroundLine lineOf(const Track& track, const Eye& eye, int y) {
    // The added 0.5 keeps the divisor above 0: row 30 gives 49500 / 0.5 = 99000, the bottom row 79
    // gives 49500 / 49.5 = 1000.
    const double depth = Focus * EyeHeight / (y - Horizon + 0.5);
    // The minus sign turns a distance to the left into one to the right.
    return {depth, eye.distance + depth, -dot(track.ground(eye.distance + depth, 0) - eye.at, toLeft(eye.yaw))};
}

Colour groundColour(const LevelPlan& plan, const GroundLine& line, int x) {
    const Theme& theme = *plan.theme;
    const double side = std::abs((x - Width / 2) * line.depth / Focus - line.roadMiddle);
    const bool odd = std::fmod(line.distance / Stripe, 2) < 1;
    if (side < 20 && odd) return theme.line;
    if (side < RoadHalf) return theme.road;
    if (side < RoadHalf + KerbWidth) return theme.kerb[odd];
    if (plan.sea && side > RoadHalf + 400) return mix(theme.water[0], theme.water[1], odd ? 0.4f : 0.46f);
    return (side < RoadHalf + 500 ? theme.verge : theme.wild) * (odd ? 1.f : 0.93f);
}

Colour skyColour(const Theme& theme, const Eye& eye, int x, int y) {
    const double way = toRadians(eye.yaw) + (x - Width / 2) / Focus, hill = 5 + 3 * std::sin(3 * way) + 2 * std::sin(7 * way + 1);
    if (y > Horizon - hill) return theme.rock;
    const float share = float(y) / Horizon;
    return share < 0.5f ? mix(theme.skyTop, theme.skyMiddle, 2 * share) : mix(theme.skyMiddle, theme.skyLow, 2 * share - 1);
}

void addPicture(Blob& out, const Track& track, int number) {
    const Eye eye = eyeAt(track, double(number) / PicturesASecond);
    std::vector<GroundLine> lines(Height);
    for (int y = Horizon; y < Height; ++y) lines[std::size_t(y)] = lineOf(track, eye, y);
    const Blob frame = Encoder_Frame(Width, Height, Scale, [&](int x, int y) {
        const Colour c = y < Horizon ? skyColour(*track.plan().theme, eye, x, y) : groundColour(track.plan(), lines[std::size_t(y)], x);
        return MovieColour{c.r * 255, c.g * 255, c.b * 255};
    });
    for (const Blob& sector : Encoder_Sectors(frame, u32(number + 1), Width, Height)) Blob_Add(out, sector);
}
}  // namespace

Blob TrackFilm_Make(const LevelPlan& plan) {
    const Track track(plan);
    Blob out;
    for (int number = 0; number < Pictures; ++number) addPicture(out, track, number);
    return out;
}
