#include "game/engine/formats/sky_gate.h"

#include <algorithm>

namespace {
constexpr u16 LastDepth = 1023, EntryBytes = 4;

std::vector<SkyTriangle*> trianglesOf(const LevelData& level, const Skybox& sky) {  // sectors may share them
    std::vector<SkyTriangle*> all;
    for (const SkySector& sector : sky.sectors) {
        SkyTriangle* const first = sector.triangleCount ? level.find(sector.triangles, sector.triangleCount) : nullptr;
        for (u32 i = 0; first && i < sector.triangleCount; ++i) all.push_back(first + i);
    }
    std::ranges::sort(all);
    const auto twice = std::ranges::unique(all);
    all.erase(twice.begin(), twice.end());
    return all;
}
}  // namespace

bool SkyGate_Pass(const LevelData& level, const Skybox& sky) {
    const std::vector<SkyTriangle*> triangles = trianglesOf(level, sky);
    const auto each = [&](auto&& holds) { return std::ranges::all_of(triangles, [&](const SkyTriangle* one) { return holds(*one); }); };
    const auto cornersAre = [&](u32 step) {
        return each([=, &sky](const SkyTriangle& one) {
            return std::ranges::all_of(one.vertex, [=, &sky](u16 corner) { return corner % step == 0 && corner / step < sky.vertexCount; });
        });
    };
    const auto depthsAre = [&](u16 step) { return each([=](const SkyTriangle& one) { return one.depth % step == 0 && one.depth / step <= LastDepth; }); };
    const u16 corner = cornersAre(1) ? 1 : sizeof(SkyVertex), depth = depthsAre(1) ? 1 : EntryBytes;
    if (!cornersAre(corner) || !depthsAre(depth)) return false;
    for (SkyTriangle* const one : triangles) {
        for (u16& number : one->vertex) number = u16(number / corner);
        one->depth = u16(one->depth / depth);
    }
    return true;
}
