/*
 * Checks that a raw callback value counts as known only together with the type of its function,
 * and that a call through an unknown one ends the program with status 1.
 */
#include "game/engine/driver.h"
#include "game/engine/thread.h"
#include "game/world/hazards/level_zones.h"

#include <gtest/gtest.h>

static int s_calls;
static void ownCallback(Thread*) { ++s_calls; }
static void nobodysCallback() {}

TEST(Callbacks, AreTheFunctionsWhoseAddressIsUsed) {
    const char* const update = typeid(void(Thread*)).name();
    const Fn<void(Thread*)> own = ownCallback;
    EXPECT_TRUE(Callback_IsKnown(own.raw, update));
    EXPECT_TRUE(Callback_IsKnown(Fn<DriverStep>(Kart_FollowGate).raw, typeid(DriverStep).name())) << "set by the game, not by this run";
    EXPECT_FALSE(Callback_IsKnown(own.raw + 1, update));
    EXPECT_FALSE(Callback_IsKnown(0, update));
    EXPECT_FALSE(Callback_IsKnown(0x80001000, update)) << "level memory";
    EXPECT_FALSE(Callback_IsKnown(u32(reinterpret_cast<const char*>(&PsxSpace_Outside) - __ehdr_start) + 4, update));
    const auto damaged = Fn<void(Thread*)>::fromRaw(own.raw + 3);
    EXPECT_EXIT(damaged(nullptr), testing::ExitedWithCode(1), "none of its functions");
}

TEST(Callbacks, AreGivenOnlyWhatTheyTake) {
    const Fn<void(Thread*)> own = ownCallback;
    own(nullptr);
    // The other test uses the same counter but doesn't change it here: it calls only in the child
    // of a death test, and there the call is refused.
    EXPECT_EQ(s_calls, 1);
    const auto other = Fn<DriverStep>::fromRaw(own.raw);
    EXPECT_EXIT(other(nullptr, nullptr), testing::ExitedWithCode(1), "none of its functions");
    EXPECT_FALSE(Callback_IsKnown(Fn<void()>(nobodysCallback).raw, typeid(void()).name())) << "members look like functions that take nothing";
    // The plus turns the lambda into a plain function pointer, so it has an address like any other
    // function.
    const Fn<void(Thread*)> lambda = +[](Thread*) { ++s_calls; };
    lambda(nullptr);
    EXPECT_EQ(s_calls, 2);
}
