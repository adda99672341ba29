// Turns many samples of a driven lap into evenly spaced places, closes them to a loop that a kart can follow endlessly, and finds out whether the lap took a
// shortcut.
#pragma once
#include "game/engine/formats/nav_path.h"

#include <optional>
#include <span>
#include <vector>

struct LevelHeader;

struct LapSample {
    LVec3 position;  // in 1/256 of a world unit
    i16 heading;
    u16 flags;  // NavFlag bits
    u8 zone;
};
struct LapShape {
    std::vector<NavFrame> nodes;
    std::vector<u32> times;  // number of the sample, from 0, at which the kart passed the node
};
std::optional<LapShape> Lap_Decimate(std::span<const LapSample> samples);  // makes evenly spaced nodes from the samples; empty: the lap is too short

using LapNodes = std::span<NavFrame>;
void NavPath_SegmentLengths(LapNodes path);
bool NavPath_IsClosedLoop(LapNodes path);  // true: the lap is long enough, and its ends are close together. Call `NavPath_SegmentLengths` first

struct SeamResult {
    enum { Closed, TooShort, TooWide } status = Closed;
    i32 blend = 0;  // number of nodes moved at each end of the lap to close the gap
    // from the lap's end to its start, in world units: to the side, in driving direction (0 for a normal step between two nodes), and upwards
    double sideways = 0, along = 0, height = 0;
};
// measures the gap between the lap's ends. blend: also moves nodes to close the gap, unless the gap is too wide
SeamResult NavPath_CloseSeam(LapNodes path, bool blend);

// The track's own lanes. A lap that stays far away from all of them for a while counts as a lap with a shortcut.
class LapCorridor {
public:
    void build(const LevelHeader* level);
    bool isEmpty() const { return m_points.empty(); }
    bool isLeftBy(std::span<const NavFrame> lap) const;

    static constexpr i32 Cell = 1200;
    std::size_t pointCount() const { return m_points.size(); }
    i32 columns() const { return m_columns; }
    i32 rows() const { return m_rows; }

private:
    struct Point {
        i32 cell;
        i16 x, z;
    };
    i32 cellOf(i32 x, i32 z) const { return (z - m_z) / Cell * m_columns + (x - m_x) / Cell; }
    bool isNear(const SVec3& place) const;

    std::vector<Point> m_points;  // places on the lanes, sorted by the cell of the grid in which they lie
    i32 m_x = 0, m_z = 0, m_columns = 0, m_rows = 0;
};
