// The centre line of a track: a closed line of stations, two for each row of ground blocks.
#pragma once
#include "vec.h"
#include <vector>

struct Station {
    Vec at;
    double yaw;
    double distance;           // measured along the line, from the finish line on
    double leftEnd, rightEnd;  // where the ground for karts ends, as distances to the left of the station; 0: as wide as the plan's `Sides`
};
struct Line {
    std::vector<Station> stations;  // an even number; the first follows the last
    double length = 0;

    std::size_t rows() const { return stations.size() / 2; }
    const Station& station(std::size_t i) const { return stations[i % stations.size()]; }
    struct Place {
        std::size_t station;  // index of the station before the place
        double share;         // share of the way to the next station
    };
    Place place(double distance) const;  // the distance may be negative or longer than a lap
    Station at(double distance) const;
};

// `points`: at least four; `rowLength`: rough length of a row of ground blocks
Line Line_Through(const std::vector<Vec>& points, double rowLength);

// Two straights and two half circles in a rectangular field.
struct Oval {
    double half, radius;  // `half`: half the length of a straight; `radius`: of the turns
    double fence, pond;   // distances from the turns' centres to the sides of field and pond
};
Line Line_Around(const Oval& oval);
