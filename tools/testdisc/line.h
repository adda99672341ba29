// The centre line of a track: closed, in steps of half a ground block. The finish line is its start.
#pragma once
#include "vec.h"
#include <vector>

struct Station {
    Vec at;
    double yaw;
    double distance;           // from the finish line
    double leftEnd, rightEnd;  // ends of the ground, as distances to the left (rightEnd is below 0); 0: as far as the track's own sides go
};
struct Line {
    std::vector<Station> stations;  // an even number; the last is followed by the first
    double length = 0;

    std::size_t rows() const { return stations.size() / 2; }
    const Station& station(std::size_t i) const { return stations[i % stations.size()]; }
    struct Place {
        std::size_t station;  // station before the place
        double share;         // share of the way to the next station
    };
    Place place(double distance) const;  // any distance, also before the finish line
    Station at(double distance) const;
};

Line Line_Through(const std::vector<Vec>& points, double rowLength);  // a smooth line through these points

// Two straights and two half circles in a rectangular field: its outer fence and its inner pond have straight sides.
struct Oval {
    double half, radius;  // half: half of a straight; radius: of the turns
    double fence, pond;   // distances of the two rectangles from the centres of the turns
};
Line Line_Around(const Oval& oval);
