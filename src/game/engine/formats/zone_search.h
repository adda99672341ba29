// Finds the byte of a block that holds its zone, the number of a checkpoint. The lanes of computer karts name the zone below each of their points, so the
// right byte is the one that agrees with the lanes.
#pragma once
#include "game/engine/formats/level_data.h"

class ZoneSearch {
public:
    void look(const LevelData& level);
    i16 result() const;  // offset in LevelBlock of the byte with the zone; the usual offset if no byte agrees well with the lanes

private:
    static constexpr i16 Places[] = {offsetof(LevelBlock, checkpoint), offsetof(LevelBlock, spare57), offsetof(LevelBlock, spare57) + 1,
                                     offsetof(LevelBlock, spare57) + 2};  // bytes of a block that may hold the zone; all others have a known use
    u32 m_points = 0, m_agree[std::size(Places)] = {};
};
