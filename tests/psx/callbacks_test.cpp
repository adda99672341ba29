#include "game/engine/driver.h"
#include "game/engine/thread.h"
#include "game/world/hazards/level_zones.h"

#include <gtest/gtest.h>

static void ownCallback(Thread*) {}

TEST(Callbacks, AreTheFunctionsWhoseAddressIsUsed) {
    const Fn<void(Thread*)> own = ownCallback;
    EXPECT_TRUE(Callback_IsKnown(own.raw));
    EXPECT_TRUE(Callback_IsKnown(Fn<DriverStep>(Kart_FollowGate).raw)) << "set by the game, not by this run";
    EXPECT_FALSE(Callback_IsKnown(own.raw + 1));
    EXPECT_FALSE(Callback_IsKnown(0));
    EXPECT_FALSE(Callback_IsKnown(0x80001000)) << "level memory";
    EXPECT_FALSE(Callback_IsKnown(u32(reinterpret_cast<const char*>(&PsxSpace_Outside) - __ehdr_start) + 4));
    const auto damaged = Fn<void(Thread*)>::fromRaw(own.raw + 3);
    EXPECT_EXIT(damaged(nullptr), testing::ExitedWithCode(1), "none of its functions");
}
