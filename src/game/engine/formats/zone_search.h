// Which byte of a block has its zone, which is also its checkpoint. The lanes of the computer karts name the zone below each of their points,
// so it is the byte that agrees with them.
#pragma once
#include "game/engine/formats/level_data.h"

class ZoneSearch {
public:
    void look(const LevelData& level);
    i16 result() const;  // offset in LevelBlock

private:
    static constexpr i16 Places[] = {offsetof(LevelBlock, checkpoint), offsetof(LevelBlock, spare57), offsetof(LevelBlock, spare57) + 1,
                                     offsetof(LevelBlock, spare57) + 2};  // the other bytes are known
    u32 m_points = 0, m_agree[std::size(Places)] = {};
};
