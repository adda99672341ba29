#include "psx/callback.h"

#include <gtest/gtest.h>

namespace {
int s_calls;
void count(int by) { s_calls += by; }
void countTwice(int by) { s_calls += 2 * by; }
int answer() { return 42; }

using Count = Fn<void(int)>;
using CountOnce = Fn<void(int), struct Once>;
[[maybe_unused]] Fn<int()> nobodyCallsThis() { return callback<answer>; }
}  // namespace

TEST(Callback, IsOneOfItsKindOrRefused) {
    const Count once = callback<count>, twice = callback<countTwice>;
    const CountOnce single = callback<count>;
    twice(3);
    single(1);
    EXPECT_EQ(s_calls, 7);
    EXPECT_TRUE(twice == callback<countTwice> && !(twice == once));

    const u32 first = single.raw, second = first + 1;  // for `CountOnce` only `first` is known, for `Count` also `second`
    EXPECT_TRUE(Count::fromRaw(second).isKnown());
    for (const u32 raw : {0u, 1u, first - 1, second, 0x80001000u, 0xFFFFFFFFu}) {
        EXPECT_FALSE(CountOnce::fromRaw(raw).isKnown()) << raw;
        EXPECT_EXIT(CountOnce::fromRaw(raw)(1), testing::ExitedWithCode(1), "none of its functions");
    }
}

TEST(Callback, IsKnownBeforeAnybodyMakesIt) {  // a loaded state can contain a callback that this process has not created yet
    const u32 first = CountOnce(callback<count>).raw;
    ASSERT_TRUE(Fn<int()>::fromRaw(first).isKnown());
    EXPECT_EQ(Fn<int()>::fromRaw(first)(), 42);
}
