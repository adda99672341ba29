/*
 * Builds closed centre lines and finds places on them. `Line_Through` samples a smooth curve,
 * spaces the samples evenly, rounds the bends and spaces them again before it makes stations;
 * `Line_Around` computes its stations directly from straights and half circles. Both start at
 * distance 0 and add up `length` on the way, including the piece back to the first station.
 * `Line::place` relies on these rising distances, and `Line::at` mixes the two stations that it
 * finds.
 */
#include "line.h"
#include <algorithm>
#include <stdexcept>

namespace {
// 0 points along z, a quarter turn along x. The slope of the direction is ignored.
double yawOf(const Vec& direction) { return std::atan2(direction.x, direction.z) * FullTurn / (2 * std::numbers::pi); }

// A smooth closed line through all `points`. `t`: 0 at the first point, 1 at the second.
Vec curve(const std::vector<Vec>& points, double t) {
    const std::size_t count = points.size(), i = std::size_t(t);
    const double u = t - double(i);
    const Vec &a = points[(i + count - 1) % count], &b = points[i % count], &c = points[(i + 1) % count], &d = points[(i + 2) % count];
    return (b * 2 + (c - a) * u + (a * 2 - b * 5 + c * 4 - d) * (u * u) + (b * 3 - a - c * 3 + d) * (u * u * u)) * 0.5;
}

double closedLength(const std::vector<Vec>& points) {
    double sum = length(points.front() - points.back());
    for (std::size_t i = 1; i < points.size(); ++i) sum += length(points[i] - points[i - 1]);
    return sum;
}

// Walks along the closed line and puts a point after each `step`, starting at the first point. On
// a square with sides of 10, a `count` of 8 gives a step of 5, so two points on each side. Pieces
// of length 0 get no point, so nothing is divided by zero.
std::vector<Vec> evenSteps(const std::vector<Vec>& points, std::size_t count) {
    const double step = closedLength(points) / double(count);
    std::vector<Vec> out;
    double passed = 0;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const Vec &a = points[i], &b = points[(i + 1) % points.size()];
        const double way = length(b - a);
        while (out.size() < count && double(out.size()) * step < passed + way) out.push_back(mix(a, b, (double(out.size()) * step - passed) / way));
        passed += way;
    }
    return out;
}

// Each new point is half the old one and a quarter of each neighbour: heights 0, 8, 0 give 4 in
// the middle. The old points stay unchanged until the end, so the order doesn't matter.
std::vector<Vec> smoothed(const std::vector<Vec>& points) {
    std::vector<Vec> out;
    for (std::size_t i = 0; i < points.size(); ++i)
        out.push_back(points[i] * 0.5 + (points[(i + 1) % points.size()] + points[(i + points.size() - 1) % points.size()]) * 0.25);
    return out;
}
}  // namespace

Line::Place Line::place(double distance) const {
    // The second `fmod` is for negative distances: on a lap of 1000, -100 becomes 900.
    distance = std::fmod(std::fmod(distance, length) + length, length);
    const auto after = std::upper_bound(stations.begin(), stations.end(), distance, [](double d, const Station& s) { return d < s.distance; });
    // Exists because the first station has distance 0, so `after` is never the first one.
    const Station& before = *(after - 1);
    const double end = after == stations.end() ? length : after->distance;
    return {std::size_t(after - 1 - stations.begin()), (distance - before.distance) / (end - before.distance)};
}

Station Line::at(double distance) const {
    const auto [index, share] = place(distance);
    const Station &a = station(index), &b = station(index + 1);
    // `remainder` picks the short way round: from 2000 to -2000 it turns by 96, not by -4000.
    // After the last station the distance ends at `length`, since the next station is the first
    // and has distance 0.
    const double turn = std::remainder(b.yaw - a.yaw, FullTurn), end = index + 1 == stations.size() ? length : b.distance;
    return {mix(a.at, b.at, share), a.yaw + turn * share, a.distance + (end - a.distance) * share, a.leftEnd, a.rightEnd};
}

Line Line_Through(const std::vector<Vec>& points, double rowLength) {
    if (points.size() < 4) throw std::invalid_argument("a line needs four points");
    constexpr int Fine = 256, Smoothings = 16;  // `Fine`: samples between two points; `Smoothings`: how often the line is smoothed, to even out sharp bends
    std::vector<Vec> samples;
    for (std::size_t i = 0; i < points.size() * Fine; ++i) samples.push_back(curve(points, double(i) / Fine));
    // Twice the rounded number of rows, so the count is even: a length of 40100 with rows of 1000
    // gives 80 stations.
    std::vector<Vec> steps = evenSteps(samples, 2 * std::size_t(std::lround(closedLength(samples) / rowLength)));
    for (int i = 0; i < Smoothings; ++i) steps = smoothed(steps);
    // Smoothing pulls points together in bends, so the spacing must be evened out once more. The
    // line no longer runs exactly through the plan's points.
    steps = evenSteps(steps, steps.size());

    Line line;
    for (std::size_t i = 0; i < steps.size(); ++i) {
        const Vec &before = steps[(i + steps.size() - 1) % steps.size()], &after = steps[(i + 1) % steps.size()];
        // `line.length` is still the distance up to this station here, so it may grow only
        // afterwards. The direction is taken from both neighbours.
        line.stations.push_back({steps[i], yawOf(after - before), line.length, 0, 0});
        line.length += length(after - steps[i]);
    }
    return line;
}

Line Line_Around(const Oval& oval) {
    constexpr int StraightSteps = 8, TurnSteps = 32;  // stations on half a straight, and on a half circle
    constexpr double AlongX = FullTurn / 4;
    Line line;
    const auto add = [&](const Vec& at, double yaw, double distance) {
        const Vec left = toLeft(yaw);
        // 1 where the way to the rectangle's side is straight; less where the way is slanted, and so longer
        const double slant = std::max(std::abs(left.x), std::abs(left.z));
        // The sides of the rectangle are measured from the turn's centre. With `fence` 3000 and
        // `radius` 2000, the ground ends 1000 to the left on a straight, and 2243 to the left
        // halfway to the corner, where `slant` is 0.707.
        line.stations.push_back({at, yaw, distance, oval.fence / slant - oval.radius, oval.pond / slant - oval.radius});
    };
    const double turn = std::numbers::pi * oval.radius;
    const auto straight = [&](double fromX, double toX, double z, double yaw) {
        // Leaves out the end point, which the next piece adds as its first; otherwise two stations
        // would share one place.
        for (int i = 0; i < StraightSteps; ++i) add({fromX + (toX - fromX) * i / StraightSteps, 0, z}, yaw, line.length + oval.half * i / StraightSteps);
        line.length += oval.half;
    };
    const auto halfCircle = [&](double side) {
        for (int i = 0; i < TurnSteps; ++i) {
            const double angle = std::numbers::pi * i / TurnSteps;
            add({side * (oval.half + oval.radius * std::sin(angle)), 0, -side * oval.radius * std::cos(angle)}, side * AlongX - FullTurn / 2 * i / TurnSteps,
                line.length + turn * i / TurnSteps);
        }
        line.length += turn;
    };
    // Starts in the middle of a straight, which is why that straight is made in two halves. The
    // pieces must follow in driving order, as each begins at the length reached so far. They add
    // up to 96 stations, an even number.
    straight(0, oval.half, -oval.radius, AlongX);
    halfCircle(1);
    straight(oval.half, 0, oval.radius, -AlongX);
    straight(0, -oval.half, oval.radius, -AlongX);
    halfCircle(-1);
    straight(-oval.half, 0, -oval.radius, AlongX);
    return line;
}
