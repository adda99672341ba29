// Gifts that every race begins with, or that are spent once.
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "game/engine/driver.h"
#include "game/engine/mempack.h"
#include "tests/ap/runtime/seeded_game.h"

using namespace ids;

extern const ApFeature ApRaceGrants;

namespace {
class RaceGrants : public SeededGame {
protected:
    Driver* const kart = static_cast<Driver*>(AllocMem(sizeof(Driver)));

    void SetUp() override {
        std::memset(static_cast<void*>(kart), 0, sizeof(Driver));
        Game().drivers[0] = kart;
    }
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
        kart->weaponKind = Weapon::None;
        frame();
        ApRaceGrants.stateRestored(Game());
        frame();
        EXPECT_EQ(kart->weaponKind, Weapon::None) << "once a race, also when its middle comes again";
    }
    frame();
    EXPECT_EQ(kart->reserves, 0) << "they go on top of a boost";
    kart->reserves = 100;
    for (int i = 0; i < 5; ++i) frame();
    EXPECT_EQ(kart->reserves, 100 + 2 * 8192);
}
