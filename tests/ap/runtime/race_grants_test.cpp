// Tests items that help in races, for example at the start of every race or only once.
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "game/asks/kart_limits.h"
#include "game/asks/race_field.h"
#include "game/engine/driver.h"
#include "game/engine/mempack.h"
#include "tests/ap/runtime/seeded_game.h"

using namespace ids;

// Steps the race features frame by frame on a zeroed kart in the first driver slot and reads their
// effect from the kart's fields. Items come from a scripted room, either given before joining or
// sent by its server later. They arrive while the test runs, so each test waits with `until`
// before it relies on them. A race is always played as race start, a frame during the countdown,
// then frames at zero. What has been spent is also kept in the room's storage, so some tests drop
// the line or clear that storage between races.
extern const ApFeature ApRaceGrants, ApUsefulItems;

namespace {
class RaceGrants : public SeededGame {
protected:
    Driver* const kart = static_cast<Driver*>(AllocMem(sizeof(Driver)));

    void SetUp() override {
        // The first test expects `reserves` to be 0 before anything has set it, so the memory must
        // not keep old values.
        std::memset(static_cast<void*>(kart), 0, sizeof(Driver));
        Game().drivers[0] = kart;
    }
    // Sets the countdown to zero but runs no frame after that. The first frame of the race itself
    // is thus the caller's, who can prepare the kart before any gift comes.
    void begin() {
        kart->weaponKind = Weapon::None;
        ApRaceGrants.raceStart(Game());
        Game().startCountdown = 100;
        frame();
        EXPECT_EQ(kart->weaponKind, Weapon::None) << "not before the start";
        Game().startCountdown = 0;
    }
    static void frame() { ApRaceGrants.frame(Game()); }
};
}  // namespace

TEST_F(RaceGrants, GiveATurboInEachRaceAndEachReserveOnce) {
    seat({.tracks = 1});
    give(Items::id(Items::TurboGrant));
    give(Items::id(Items::Reserve), 2);
    join();
    ASSERT_TRUE(until([] { return ApSession_GetFxStoreEntry(FxStore::ReserveSpent).state != FxState::Unknown; }));
    for (int race = 0; race < 2; ++race) {
        begin();
        frame();
        EXPECT_EQ(kart->weaponKind, Weapon::Turbo);
        // An empty slot makes a second gift visible: neither the next frame nor a restored state
        // may fill it again.
        kart->weaponKind = Weapon::None;
        frame();
        ApRaceGrants.stateRestored(Game());
        frame();
        EXPECT_EQ(kart->weaponKind, Weapon::None) << "once a race, also when its middle comes again";
    }
    frame();
    EXPECT_EQ(kart->reserves, 0) << "they go on top of a boost";
    kart->reserves = 100;
    // Five frames are more than two reserves need, so a third gift would show as more than 100 + 2
    // * 8192 = 16484.
    for (int i = 0; i < 5; ++i) frame();
    EXPECT_EQ(kart->reserves, 100 + 2 * 8192);

    ApSession_Teardown();
    ApReceivedItems.frame(Game());
    begin();
    frame();
    EXPECT_EQ(kart->weaponKind, Weapon::None) << "what the room has given stays there";
}

TEST_F(RaceGrants, AReserveThatIsSpentWithoutALineIsSpent) {
    seat({.tracks = 1});
    give(Items::id(Items::Reserve));
    join();
    const auto isKnown = [] { return ApSession_GetFxStoreEntry(FxStore::ReserveSpent).state != FxState::Unknown; };
    ASSERT_TRUE(until(isKnown));
    begin();
    server->dropAll();
    ASSERT_TRUE(until([] { return !ApSession_IsSlotConnected(); }));
    // The first pass comes right after the line has dropped and still gets the reserve. The second
    // comes after the client has joined again and must get nothing, since the spending was
    // remembered meanwhile.
    for (const i32 gifts : {1, 0}) {
        kart->reserves = 100;
        frame();
        EXPECT_EQ(kart->reserves, 100 + gifts * 8192);
        ASSERT_TRUE(until([&] { return ApSession_IsSlotConnected() && ApItems_AreComplete() && isKnown(); }));
    }
    EXPECT_TRUE(until([&] { return room.storage["vek_reserve_spent_0_1"] == 1; })) << "for the next program";
}

TEST_F(RaceGrants, ARoomThatWasMadeAnewGivesItsReservesAgain) {
    seat({.tracks = 1});
    give(Items::id(Items::Reserve));
    join();
    const auto isKnown = [] { return ApSession_GetFxStoreEntry(FxStore::ReserveSpent).state != FxState::Unknown; };
    // Both passes expect the same: one reserve in the first race, none in the second. In the
    // second pass the storage has been cleared, so a client that trusted its own memory of the
    // spending would give nothing there.
    for (const bool isMadeAnew : {false, true}) {
        ASSERT_TRUE(until([&] { return ApSession_IsSlotConnected() && ApItems_AreComplete() && isKnown(); }));
        for (const i32 gifts : {1, 0}) {
            frame();
            begin();
            kart->reserves = 100;
            frame();
            EXPECT_EQ(kart->reserves, 100 + gifts * 8192) << isMadeAnew;
        }
        server->dropAll();
        ASSERT_TRUE(until([] { return !ApSession_IsSlotConnected(); }));
        // Taken only after the wait and held to the end of the pass, so that no wait for the
        // server runs under the lock.
        const std::lock_guard guard(room.lock);
        room.storage.clear();  // as if the room was made again from the same seed
    }
}

TEST_F(RaceGrants, AReserveWaitsUntilThereIsRoomForAllOfIt) {
    seat({.tracks = 1});
    give(Items::id(Items::Reserve), 3);
    join();
    ASSERT_TRUE(until([] { return ApSession_GetFxStoreEntry(FxStore::ReserveSpent).state != FxState::Unknown; }));
    begin();
    // Leaves room for exactly two of the three reserves: 16383 + 2 * 8192 = 32767. The third is
    // neither cut off nor lost, but comes as soon as `reserves` is low again.
    kart->reserves = 0x7FFF - 2 * 8192;
    for (int i = 0; i < 5; ++i) frame();
    EXPECT_EQ(kart->reserves, 0x7FFF);
    kart->reserves = 1;
    frame();
    EXPECT_EQ(kart->reserves, 1 + 8192);
}

TEST_F(RaceGrants, APlayerBehindABossGetsTheNearestOwnedWeapon) {
    seat({.tracks = 1, .itemsanity = true});
    join();
    EXPECT_EQ(ApItemsanity_BossCatchUp(kart, Weapon::Mask), Weapon::None);
    EXPECT_EQ(kart->fruitCount, 1) << "instead of it";
    for (const i32 weapon : {Weapon::Tnt, Weapon::Bomb, Weapon::Missile})
        server->giveItem(1, {.item = Items::weapon(weapon), .location = -1, .player = 0, .flags = 1});
    // The missile is sent last, so its arrival shows that all three weapons are there.
    ASSERT_TRUE(until([] { return ApItems_Count(Items::weapon(Weapon::Missile)) > 0; }));
    EXPECT_EQ(ApItemsanity_BossCatchUp(kart, Weapon::Turbo), Weapon::Missile);
}

TEST_F(RaceGrants, WhileTheLineIsDownNoneIsSpentAndTheSlotsPaceStays) {
    constexpr int Pace = 240;
    seat({.tracks = 1});
    give(Items::id(119));  // invisibility, which works once
    room.storage["vek_difficulty_Player"] = Pace;
    join();
    ASSERT_TRUE(until([] { return ApRace_WantedDifficulty() == Pace; }));
    // After `dropAll` the client finds its way back by itself. With the server gone it cannot, so
    // the line stays down until `join` is called again.
    server.reset();
    ASSERT_TRUE(until([] { return !ApSession_IsSlotConnected(); }));
    EXPECT_EQ(ApRace_WantedDifficulty(), Pace);
    kart->kartInstance = static_cast<Instance*>(AllocMem(sizeof(Instance)));
    // Plays one race start and tells whether the kart became invisible. The ticks are cleared
    // first, so that an earlier effect is not taken for a new one.
    const auto helps = [this] {
        kart->invisibleTicks = 0;
        Game().overlayIndex = Overlay::Race;
        for (const i32 countdown : {100, 0}) {
            Game().startCountdown = countdown;
            ApUsefulItems.frame(Game());
        }
        return kart->invisibleTicks > 0;
    };
    // If the item was used up here without a line, the call after `join` would return false.
    EXPECT_FALSE(helps());
    join();
    EXPECT_TRUE(helps());
    EXPECT_FALSE(helps()) << "once";
}
