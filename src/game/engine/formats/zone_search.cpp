#include "game/engine/formats/zone_search.h"

#include <algorithm>
#include <cstdlib>

static const LevelBlock* blockBelow(std::span<const LevelBlock> blocks, const SVec3& point) {
    const LevelBlock* nearest = nullptr;
    i32 least = 256;  // distance of the nearest block so far; blocks 256 units or more away from the lane aren't its ground
    for (const LevelBlock& block : blocks) {
        if (point.x < block.boxMin.x || point.x > block.boxMax.x || point.z < block.boxMin.z || point.z > block.boxMax.z) continue;
        const i32 away = std::abs(std::clamp(point.y, block.boxMin.y, std::max(block.boxMin.y, block.boxMax.y)) - point.y);
        if (away < least) nearest = &block, least = away;
    }
    return nearest;
}

void ZoneSearch::look(const LevelData& level) {
    constexpr std::size_t Step = 16;
    if (!level.header()) return;
    const std::span blocks = LevelData_Blocks(level);
    const std::span lane = LevelData_Lane(level, 0);
    for (std::size_t i = 0; i < lane.size(); i += Step) {
        constexpr u8 None = 255;
        const u8 zone = lane[i].zone;  // zone 0 proves nothing, since unused bytes are 0, too
        const LevelBlock* const block = zone && zone != None ? blockBelow(blocks, lane[i].position) : nullptr;
        if (!block) continue;
        ++m_points;
        for (std::size_t place = 0; place < std::size(Places); ++place) m_agree[place] += reinterpret_cast<const u8*>(block)[Places[place]] == zone;
    }
}

i16 ZoneSearch::result() const {
    const u32* const best = std::ranges::max_element(m_agree);  // with equal counts the earlier place wins; the usual place is the first
    constexpr u32 Few = 4;                                      // a lane may change its zone before the ground does, so not all points must agree
    return *best > m_points / Few ? Places[best - m_agree] : Places[0];
}
