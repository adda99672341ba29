/*
 * Puts a single zone or gate in front of a kart and checks how it changes gravity, carries the
 * kart along or has it sent back. The fixture fills the table, but each test must hook it into the
 * level as `zones` or `gates` before it has an effect. `kind` decides what the zone does, and
 * `driveInto` drives until the kart leaves its normal state.
 */
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "game/world/hazards/level_zones.h"
#include "game/world/kart/kart_states.h"
#include "tests/support/kart_scene.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace ids;

namespace {
class ZonesOnTrack : public KartScene {
public:
    struct Room {
        ZoneTable table;
        LevelZone zone;
        SVec3 points[5];
    };
    // Makes a rising zone or gate that begins 300 units in front of the kart.
    explicit ZonesOnTrack(i16 kind) : KartScene(0) {
        Game().level->flags |= LevelFlag::Water;
        const Driver& d = kart(0);
        const auto ahead = [&](i32 way, i32 up) {
            return SVec3{i16((d.position.x >> 8) + way * Math_Sin(d.headingYaw) / 4096), i16((d.position.y >> 8) + up),
                         i16((d.position.z >> 8) + way * Math_Cos(d.headingYaw) / 4096)};
        };
        room.points[0] = ahead(300, 0);
        // The five points lie 300, 700, 1100, 1500 and 1900 units ahead and rise from 0 to 400
        // units above the kart.
        for (int i = 1; i < 5; ++i) room.points[i] = ahead(300 + 400 * i, 100 * i);
        room.zone = {kind, 0, 100, -50, 50, 5, ConsolePtr<SVec3>(room.points)};
        room.table = {1, ConsolePtr<LevelZone>(&room.zone)};
    }
    bool driveInto() {  // true: the gate carries the kart along or sends the kart back
        for (int frame = 0; frame < 60; ++frame) {
            hold(0, PadBit::Cross);
            step();
            if (kart(0).kartState != KartState::Driving) return true;
        }
        return false;
    }
    // A view onto existing memory: nothing is constructed, so the constructor has to write the
    // points, the zone and the table itself.
    Room& room = *reinterpret_cast<Room*>(Game().level->lanes.get()[2].get());  // the memory of the third lane, which is not needed here
};
}  // namespace

TEST(LevelZones, GravityIsLessInAZone) {
    ZonesOnTrack track(-40);
    Game().level->zones = ConsolePtr<ZoneTable>(&track.room.table);
    Driver& d = track.kart(0);
    EXPECT_EQ(Kart_ZoneForceScale(d, 900), 900) << "before it";
    const SVec3& inside = track.room.points[2];
    d.position = {inside.x << 8, inside.y << 8, inside.z << 8};
    // A kind of -40 leaves 40 per cent: 900 * 40 / 100 is 360. With -101, below, the force stays
    // whole.
    EXPECT_EQ(Kart_ZoneForceScale(d, 900), 360);
    track.room.zone.kind = -101;
    EXPECT_EQ(Kart_ZoneForceScale(d, 900), 900);
}

TEST(LevelZones, AGateCarriesTheKartToItsEnd) {
    ZonesOnTrack track(0);
    Game().level->gates = ConsolePtr<ZoneTable>(&track.room.table);
    Driver& d = track.kart(0);
    ASSERT_TRUE(track.driveInto());
    EXPECT_EQ(d.kartState, KartState::FollowPath);
    i32 highest = 0;
    // The change of state ends the loop; the 200 frames are only a bound in case the kart never
    // gets out.
    for (int frame = 0; frame < 200 && d.kartState == KartState::FollowPath; ++frame) {
        track.step();
        highest = std::max(highest, d.position.y >> 8);
    }
    EXPECT_EQ(d.kartState, KartState::Driving);
    EXPECT_NEAR(highest, track.room.points[4].y, 5);
    EXPECT_GE(d.speed, 5000);
}

TEST(LevelZones, TheMaskBringsBackAKartBehindAClosedGate) {
    ZonesOnTrack track(-1);
    Game().level->gates = ConsolePtr<ZoneTable>(&track.room.table);
    ASSERT_TRUE(track.driveInto());
    EXPECT_EQ(track.kart(0).kartState, KartState::MaskGrabbed);

    ZonesOnTrack aside(-1);
    Game().level->gates = ConsolePtr<ZoneTable>(&aside.room.table);
    aside.room.zone.high = -20, aside.room.zone.low = -100;
    EXPECT_FALSE(aside.driveInto()) << "it lies below the road";
}
