#include "skybox.h"

#include "game/engine/formats/level_format.h"
#include "vec.h"

#include <algorithm>
#include <array>

SkyStyle g_skyStyle = {};

namespace {
constexpr int Parts = 8, Rings = 4;

std::vector<SkyVertex> verticesOf(const Theme& theme) {
    // height of each ring of the sky's points, as the sine of the angle above the horizon
    constexpr double Radius = 12000, Heights[Rings] = {-0.12, 0.05, 0.35, 1};
    const Colour colours[Rings] = {theme.skyLow * 0.85f, theme.skyLow, theme.skyMiddle, theme.skyTop};
    std::vector<SkyVertex> vertices;
    for (int ring = 0; ring < Rings; ++ring)
        for (int i = 0; i < Parts; ++i) {  // point i is on the border between parts i - 1 and i of the sky
            const double yaw = FullTurn / Parts * (i - 2.5), flat = std::sqrt(1 - Heights[ring] * Heights[ring]);
            const Vec at{Radius * flat * std::sin(toRadians(yaw)), Radius * Heights[ring], Radius * flat * std::cos(toRadians(yaw))};
            vertices.push_back({toFile(at), g_skyStyle.spare, Colour_Word(colours[ring]) & 0xFFFFFF});
        }
    return vertices;
}

SkyTriangle triangle(int a, int b, int c) {
    constexpr int Farthest = 1023, DepthBytes = 4;
    const int corner = g_skyStyle.cornerWays ? int(sizeof(SkyVertex)) : 1, depth = g_skyStyle.depthWays ? DepthBytes : 1;
    return {{u16(a * corner), u16(b * corner), u16(c * corner)}, u16(Farthest * depth)};
}

std::vector<SkyTriangle> trianglesOf(int part) {
    std::vector<SkyTriangle> triangles;
    for (int ring = 0; ring + 1 < Rings; ++ring) {
        const int a = ring * Parts + part, b = ring * Parts + (part + 1) % Parts, c = a + Parts, d = b + Parts;
        triangles.push_back(triangle(c, d, a));
        triangles.push_back(triangle(d, b, a));
    }
    return triangles;
}

struct Lists {
    std::array<u32, Parts> count{};
    std::array<At<SkyTriangle>, Parts> first{};
};
Lists addLists(Payload& payload) {
    Lists lists;
    std::vector<SkyTriangle> triangles;
    for (std::size_t part = 0; part < Parts; ++part) {
        const std::vector<SkyTriangle> own = trianglesOf(int(part));
        const bool joins = g_skyStyle.emptyPart && part == 3;  // true: part 3 stays empty, and part 2 draws these triangles
        lists.count[part - joins] += u32(own.size());
        lists.first[part].offset = u32(triangles.size() * sizeof(SkyTriangle));
        triangles.insert(triangles.end(), own.begin(), own.end());
    }
    const At<SkyTriangle> all = payload.addAll(triangles);
    for (At<SkyTriangle>& first : lists.first) first.offset += all.offset;
    return lists;
}
}  // namespace

At<u32> Skybox_Add(Payload& payload, const Theme& theme) {
    const At<u32> sky = payload.reserve<u32>(sizeof(Skybox) / 4);
    const std::vector<SkyVertex> vertices = verticesOf(theme);
    const At<SkyVertex> firstVertex = payload.addAll(vertices);
    const Lists lists = addLists(payload);
    At<u32> word = sky;
    const auto add = [&](u32 value) {
        payload[word] = value;
        word = word + 1;
    };
    const auto link = [&](auto target) {
        payload.link(payload[word.as<ConsolePtr<u8>>()], At<u8>{target.offset});
        word = word + 1;
    };
    const auto addCounts = [&] { std::ranges::for_each(lists.count, add); };
    const auto addFirsts = [&] { std::ranges::for_each(lists.first, link); };

    enum Form { Usual, FirstsBefore, CountsApart, ShortCounts };
    const u32 form = g_skyStyle.form;
    if (form != ShortCounts) add(g_skyStyle.spare);  // the unused `flags` of `Skybox`
    add(u32(vertices.size()));
    link(firstVertex);
    for (std::size_t part = 0; part < Parts && form == Usual; ++part) add(lists.count[part]), link(lists.first[part]);
    if (form == FirstsBefore) addFirsts(), addCounts();
    if (form == CountsApart) addCounts(), addFirsts();
    for (std::size_t part = 0; part < Parts && form == ShortCounts; part += 2) add(lists.count[part] | lists.count[part + 1] << 16);
    if (form == ShortCounts) addFirsts();
    return sky;
}
