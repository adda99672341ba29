#include "game/draw/hud/map_fit.h"

#include "game/draw/hud/minimap.h"

#include <cmath>
#include <cstring>
#include <gtest/gtest.h>

namespace {
constexpr i32 Width = 112, Height = 64;

std::vector<SVec3> track() {  // a bent loop, which no turn brings onto itself
    constexpr int Points = 60;
    std::vector<SVec3> places;
    for (int i = 0; i < Points; ++i) {
        const double angle = 2 * M_PI * i / Points, radius = 5000 + 1500 * std::sin(angle) + 900 * std::cos(3 * angle);
        places.push_back({i16(1000 + 1.6 * radius * std::cos(angle)), 0, i16(-2000 + radius * std::sin(angle))});
    }
    return places;
}

MapInk emptyInk() { return {Width, Height, std::vector<bool>(std::size_t(Width) * Height)}; }
void addDot(MapInk& ink, const MapPoint& at) {
    for (i32 y = at.y - 1; y <= at.y + 1; ++y)
        for (i32 x = at.x - 1; x <= at.x + 1; ++x) ink.points[std::size_t(y * Width + x)] = true;
}
MapInk paint(const MapRecord& map, const std::vector<SVec3>& places) {
    MapInk ink = emptyInk();
    for (const SVec3& place : places) addDot(ink, Map_PointIn(map, place.x, place.z, Width, Height));
    return ink;
}

void expectSamePlaces(const MapRecord& found, const MapRecord& real, const std::vector<SVec3>& places) {
    for (const SVec3& place : places) {
        const MapPoint at = Map_PointIn(found, place.x, place.z, Width, Height), wanted = Map_PointIn(real, place.x, place.z, Width, Height);
        EXPECT_LE(std::abs(at.x - wanted.x), 1);
        EXPECT_LE(std::abs(at.y - wanted.y), 1);
    }
}
}  // namespace

TEST(MapFit, FindsEachTurnAndSizeOfATracksPicture) {
    const std::vector<SVec3> places = track();
    for (u16 turn = 0; turn < 8; ++turn) {
        const MapRecord real{14000, 8000, -13000, -9000, Width, Height, 0, 0, turn};
        const MapInk ink = paint(real, places);
        for (const MapRecord& told : {real, MapRecord{14000, 8000, -13000, -9000, Width, Height, 0, 0, u16((turn + 3) % 8)},
                                      MapRecord{20000, 12000, -13000, -9000, Width / 2, Height, 0, 0, turn}}) {
            SCOPED_TRACE(testing::Message() << "turn " << turn << ", told " << told.orientation << " and " << told.maxX);
            MapRecord found = told;
            Map_FitTrack(found, ink, places);
            expectSamePlaces(found, real, places);
            const bool isRight = !std::memcmp(&told, &real, sizeof real);
            EXPECT_EQ(!std::memcmp(&found, &told, sizeof told), isRight) << "a right record stays as it is";
        }
    }
}

TEST(MapFit, KeepsWhatItDoesNotUnderstand) {
    const std::vector<SVec3> places = track();
    const MapRecord told{100, 100, 0, 0, Width, Height, 0, 0, 2};
    MapInk ink = emptyInk();
    for (int i = 0; i < Height; ++i) ink.points[std::size_t(i * Width + i)] = true;  // no track looks like this
    MapRecord map = told;
    Map_FitTrack(map, ink, places);
    EXPECT_EQ(std::memcmp(&map, &told, sizeof map), 0);
}

TEST(MapFit, FindsTheMarginsOfAHub) {
    const std::vector<SVec3> pads = {{100, 0, 100}, {900, 0, 500}, {300, 0, 800}};
    const MapRecord told{1000, 1000, 0, 0, 50, 30, 0, 0, 0};
    MapInk ink = emptyInk();
    for (const SVec3& pad : pads) addDot(ink, {43 + pad.x * 50 / 1000, 28 + pad.z * 30 / 1000});
    MapRecord map = told;
    Map_FitHub(map, ink, pads, 0);
    for (const SVec3& pad : pads) {
        const MapPoint at = Map_PointIn(map, pad.x, pad.z, Width, Height);
        EXPECT_TRUE(ink.at(at.x, at.y)) << at.x << ' ' << at.y;
    }
}
