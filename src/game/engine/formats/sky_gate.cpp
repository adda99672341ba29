/*
 * Tells whether the corners and depths in a sky's triangles are indexes or byte offsets, and turns
 * offsets into indexes in place. Both public functions collect the triangles with trianglesOf()
 * and let stepsOf() find one divisor for all corners and one for all depths.
 */
#include "game/engine/formats/sky_gate.h"

#include <algorithm>

namespace {
constexpr u16 LastDepth = 1023, EntryBytes = 4;

std::vector<SkyTriangle*> trianglesOf(const LevelData& level, const Skybox& sky) {  // each triangle once, though sectors may share triangles
    std::vector<SkyTriangle*> all;
    for (const SkySector& sector : sky.sectors) {
        SkyTriangle* const first = sector.triangleCount ? level.find(sector.triangles, sector.triangleCount) : nullptr;
        for (u32 i = 0; first && i < sector.triangleCount; ++i) all.push_back(first + i);
    }
    // Without this, SkyGate_Pass() would divide a shared triangle twice: a depth of 400 would
    // become 100 and then 25.
    std::ranges::sort(all);
    const auto twice = std::ranges::unique(all);
    all.erase(twice.begin(), twice.end());
    return all;
}

struct Steps {  // what stored values are divided by to get an index: 1, or the size of an entry for byte offsets
    u16 corner, depth;
};
std::optional<Steps> stepsOf(const std::vector<SkyTriangle*>& triangles, u32 vertexCount) {
    const auto each = [&](auto&& holds) { return std::ranges::all_of(triangles, [&](const SkyTriangle* one) { return holds(*one); }); };
    const auto cornersAre = [&](u32 step) {
        return each([=](const SkyTriangle& one) {
            return std::ranges::all_of(one.vertex, [=](u16 corner) { return corner % step == 0 && corner / step < vertexCount; });
        });
    };
    const auto depthsAre = [&](u16 step) { return each([=](const SkyTriangle& one) { return one.depth % step == 0 && one.depth / step <= LastDepth; }); };
    // If all values fit as indexes, they count as indexes; otherwise all must be offsets. As an
    // offset, depth 4092 is entry 1023 and passes, while 4096 is entry 1024 and fails.
    const Steps steps{cornersAre(1) ? u16(1) : u16(sizeof(SkyVertex)), depthsAre(1) ? u16(1) : EntryBytes};
    return cornersAre(steps.corner) && depthsAre(steps.depth) ? std::optional(steps) : std::nullopt;
}
}  // namespace

bool SkyGate_IsSound(const LevelData& level, const Skybox& sky) { return stepsOf(trianglesOf(level, sky), sky.vertexCount).has_value(); }

void SkyGate_Pass(const LevelData& level, const Skybox& sky) {
    const std::vector<SkyTriangle*> triangles = trianglesOf(level, sky);
    const auto steps = stepsOf(triangles, sky.vertexCount);
    for (SkyTriangle* const one : triangles) {
        // For an unsound sky, value() throws before anything is written. A second call changes
        // nothing, because the results then fit as indexes.
        for (u16& corner : one->vertex) corner = u16(corner / steps.value().corner);
        one->depth = u16(one->depth / steps->depth);
    }
}
