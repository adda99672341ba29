#include "game/draw/hud/map_fit.h"

#include "game/draw/hud/minimap.h"
#include "game/world/hub/hub_boss.h"
#include "game/world/hub/warp_pads.h"

#include <algorithm>
#include <cstdint>

namespace {
constexpr u16 Turns = 8;  // four quarter turns, and the same in a mirror

struct Extent {
    i32 low = INT32_MAX, high = INT32_MIN;
    void add(i32 value) { low = std::min(low, value), high = std::max(high, value); }
};

i32 placesOnInk(const MapRecord& map, const MapInk& ink, std::span<const SVec3> places) {
    return i32(std::ranges::count_if(places, [&](const SVec3& place) {
        const MapPoint at = Map_PointIn(map, place.x, place.z, ink.width, ink.height);
        return ink.at(at.x, at.y);
    }));
}

// As `placesOnInk`, but places in the middle of a line count more than those at its edge.
i32 fitOf(const MapRecord& map, const MapInk& ink, std::span<const SVec3> places) {
    i32 fit = 0;
    for (const SVec3& place : places) {
        const auto [x, y] = Map_PointIn(map, place.x, place.z, ink.width, ink.height);
        fit += 4 * ink.at(x, y) + ink.at(x - 1, y) + ink.at(x + 1, y) + ink.at(x, y - 1) + ink.at(x, y + 1);
    }
    return fit;
}

// Sets one pair of the record's bounds: `world` is shown from the middle of point `first` to the middle of point `last` of a side with `size` points.
bool setBounds(i16& low, i16& high, const Extent& world, i32 first, i32 last, i32 size, bool isReversed) {
    if (last <= first) return false;
    const i64 length = world.high - world.low, halves = 2 * (last - first), before = length * (2 * first + 1) / halves, whole = length * 2 * size / halves;
    const i64 from = isReversed ? world.high + before - whole : world.low - before, to = from + whole;
    low = i16(from), high = i16(to);
    return low == from && high == to;
}

// The record for a map that is turned as `turn` says and shows the part `x`, `z` of the world between `left` and `right`, `top` and `bottom`
bool makeRecord(MapRecord& map, u16 turn, const Extent& x, const Extent& z, const Extent& across, const Extent& down, const MapInk& ink) {
    const bool isTurned = turn & 1, isMirrored = turn & Map_Mirrored;
    const u16 quarter = turn & 3;
    const bool acrossReversed = (quarter >= 2) != isMirrored, downReversed = quarter == 1 || quarter == 2;
    map.orientation = turn;
    i16 &acrossLow = isTurned ? map.minZ : map.minX, &acrossHigh = isTurned ? map.maxZ : map.maxX;
    i16 &downLow = isTurned ? map.minX : map.minZ, &downHigh = isTurned ? map.maxX : map.maxZ;
    return setBounds(acrossLow, acrossHigh, isTurned ? z : x, across.low, across.high, ink.width, acrossReversed) &&
           setBounds(downLow, downHigh, isTurned ? x : z, down.low, down.high, ink.height, downReversed);
}
}  // namespace

std::vector<SVec3> Map_PlacesOfHub(std::span<const InstanceDef> objects) {
    std::vector<SVec3> places;
    for (const InstanceDef& object : objects)
        if (WarpPad_IsName(object.name) || BossDoor_IsName(object.name)) places.push_back(object.position);
    return places;
}

void Map_FitTrack(MapRecord& map, const MapInk& ink, std::span<const SVec3> places) {
    constexpr std::size_t Fewest = 12;
    constexpr i32 ThickestLine = 12;
    if (places.size() < Fewest) return;
    const i32 all = i32(places.size());
    if (placesOnInk(map, ink, places) >= all * 7 / 8) return;
    Extent x, z, across, down;
    for (const SVec3& place : places) x.add(place.x), z.add(place.z);
    for (i32 i = 0; i < ink.width * ink.height; ++i)
        if (ink.points[std::size_t(i)]) across.add(i % ink.width), down.add(i / ink.width);
    if (across.high < across.low) return;
    MapRecord best = map;
    i32 most = std::max(fitOf(map, ink, places), all * 4);
    for (u16 number = 0; number < Turns; ++number)                 // a mirror comes last, since it shows a symmetric track just as well
        for (i32 inset = 0; inset <= ThickestLine / 2; ++inset) {  // the places lie in the middle of the line, and the picture ends at its edge
            MapRecord tried = map;
            const bool isPossible = makeRecord(tried, u16(((map.orientation + number) & 3) | (number & Map_Mirrored)), x, z,
                                               {across.low + inset, across.high - inset}, {down.low + inset, down.high - inset}, ink);
            const i32 found = isPossible ? fitOf(tried, ink, places) : 0;
            if (found > most) most = found, best = tried;
        }
    map = best;
}

void Map_FitHub(MapRecord& map, const MapInk& ink, std::span<const SVec3> places, i32 hub) {
    constexpr struct { i32 x, y; } Corners[] = {{43, 28}, {59, 32}, {25, 16}, {59, 16}, {22, 25}};
    if (hub < 0 || hub >= i32(std::size(Corners))) return;
    MapRecord moved = map;
    const auto [x, y] = Corners[hub];
    if (makeRecord(moved, map.orientation % Turns, {map.minX, map.maxX}, {map.minZ, map.maxZ}, {x, x + map.width}, {y, y + map.height}, ink) &&
        placesOnInk(moved, ink, places) > placesOnInk(map, ink, places))
        map = moved;
}
