#include "line.h"
#include <algorithm>
#include <stdexcept>

namespace {
double yawOf(const Vec& direction) { return std::atan2(direction.x, direction.z) * FullTurn / (2 * std::numbers::pi); }

Vec curve(const std::vector<Vec>& points, double t) {  // passes through all of them, t one for each
    const std::size_t count = points.size(), i = std::size_t(t);
    const double u = t - double(i);
    const Vec &a = points[(i + count - 1) % count], &b = points[i % count], &c = points[(i + 1) % count], &d = points[(i + 2) % count];
    return (b * 2 + (c - a) * u + (a * 2 - b * 5 + c * 4 - d) * (u * u) + (b * 3 - a - c * 3 + d) * (u * u * u)) * 0.5;
}
}  // namespace

Station Line::at(double distance) const {
    distance = std::fmod(std::fmod(distance, length) + length, length);
    const auto after = std::upper_bound(stations.begin(), stations.end(), distance, [](double d, const Station& s) { return d < s.distance; });
    const Station &a = *(after - 1), &b = after == stations.end() ? stations.front() : *after;
    const double end = after == stations.end() ? length : b.distance, share = (distance - a.distance) / (end - a.distance);
    const double turn = std::remainder(b.yaw - a.yaw, FullTurn);
    return {mix(a.at, b.at, share), a.yaw + turn * share, distance, a.leftEnd, a.rightEnd};
}

Line Line_Through(const std::vector<Vec>& points, double rowLength) {
    if (points.size() < 4) throw std::invalid_argument("a line needs four points");
    constexpr int Fine = 256;  // samples between two points
    std::vector<Vec> samples;
    std::vector<double> distance{0};
    for (std::size_t i = 0; i <= points.size() * Fine; ++i) {
        samples.push_back(curve(points, double(i % (points.size() * Fine)) / Fine));
        if (i) distance.push_back(distance.back() + length(samples[i] - samples[i - 1]));
    }
    Line line;
    line.length = distance.back();
    const std::size_t count = 2 * std::size_t(std::lround(line.length / rowLength));
    for (std::size_t i = 0, k = 0; i < count; ++i) {
        const double wanted = line.length * double(i) / double(count);
        while (distance[k + 1] <= wanted) ++k;
        const Vec ahead = samples[k + 1] - samples[k];
        line.stations.push_back({mix(samples[k], samples[k + 1], (wanted - distance[k]) / (distance[k + 1] - distance[k])), yawOf(ahead), wanted, 0, 0});
    }
    return line;
}

Line Line_Around(const Oval& oval) {
    constexpr int StraightSteps = 8, TurnSteps = 32;  // each half a straight, each half circle
    constexpr double AlongX = FullTurn / 4;
    Line line;
    const auto add = [&](const Vec& at, double yaw, double distance) {
        const Vec left = toLeft(yaw);
        const double slant = std::max(std::abs(left.x), std::abs(left.z));  // a rectangle is farther away at its corners
        line.stations.push_back({at, yaw, distance, oval.fence / slant - oval.radius, oval.lawn / slant - oval.radius});
    };
    const double turn = std::numbers::pi * oval.radius;
    const auto straight = [&](double fromX, double toX, double z, double yaw) {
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
    straight(0, oval.half, -oval.radius, AlongX);
    halfCircle(1);
    straight(oval.half, 0, oval.radius, -AlongX);
    straight(0, -oval.half, oval.radius, -AlongX);
    halfCircle(-1);
    straight(-oval.half, 0, -oval.radius, AlongX);
    return line;
}
