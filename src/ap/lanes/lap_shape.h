// The shape of a driven lap: evenly spaced places out of many samples, closed to a loop that a kart can go around for ever.
#pragma once
#include "game/engine/formats/nav_path.h"

#include <optional>
#include <span>
#include <vector>

struct LevelHeader;

struct LapSample {
    LVec3 position;  // world x 256
    i16 heading;
    u16 flags;  // NavFlag
    u8 zone;
};
struct LapShape {
    std::vector<NavFrame> nodes;
    std::vector<u32> times;  // the sample at each node
};
std::optional<LapShape> Lap_Decimate(std::span<const LapSample> samples);  // none: it is too short

using LapNodes = std::span<NavFrame>;
void NavPath_SegmentLengths(LapNodes path);
bool NavPath_IsClosedLoop(LapNodes path);  // the lengths are known

struct SeamResult {
    enum { Closed, TooShort, TooWide } status = Closed;
    i32 blend = 0;                               // nodes on each side that were moved
    double sideways = 0, along = 0, height = 0;  // from the end to the start
};
SeamResult NavPath_CloseSeam(LapNodes path, bool blend);

// The track's own lanes: who is far from all of them for a while has taken a shortcut.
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

    std::vector<Point> m_points;  // by cell
    i32 m_x = 0, m_z = 0, m_columns = 0, m_rows = 0;
};
