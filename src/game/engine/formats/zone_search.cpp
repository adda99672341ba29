#include "game/engine/formats/zone_search.h"

#include "game/engine/formats/nav_path.h"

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
    constexpr i32 Step = 16;
    const LevelHeader* const header = level.header();
    const LevelMesh* const mesh = header ? level.find(header->mesh) : nullptr;
    const LevelBlock* const blocks = mesh ? level.find(mesh->blocks, mesh->blockCount) : nullptr;
    const auto* const lane = header ? level.find(header->lanes) : nullptr;
    const NavPath* const path = lane ? level.find(*lane) : nullptr;
    if (!blocks || !path || path->magic != NavMagic || path->frameCount < 2) return;
    const NavFrame* const frames = level.at<NavFrame>(level.offsetOf(lane->raw) + u64(sizeof *path), u64(path->frameCount));
    for (i32 i = 0; frames && i < path->frameCount; i += Step) {
        constexpr u8 None = 255;
        const u8 zone = frames[i].zone;  // zone 0 proves nothing, since unused bytes are 0, too
        const LevelBlock* const block = zone && zone != None ? blockBelow({blocks, mesh->blockCount}, frames[i].position) : nullptr;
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
