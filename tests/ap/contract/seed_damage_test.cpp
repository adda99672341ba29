// Passes damaged slot data to the code that reads seeds. For a longer run, set VEK_FUZZ_SECONDS.
#include "ap/contract/admission.h"
#include "ap/contract/plan_sweep.h"
#include "ap/contract/seed.h"
#include "tests/ap/contract/apply_slot_options.h"
#include "tests/ap/contract/seed_faults.h"

#include <chrono>
#include <cstdlib>
#include <gtest/gtest.h>
#include <random>

using seed::json;

namespace {
json& somewhere(std::mt19937& random, json& root) {  // returns a random part of `root`, at any depth
    // At each non-empty array or object, the walk goes one level deeper with a chance of 7 in 8.
    // The result is a reference into `root`, so it holds only until that part of `root` is
    // replaced or erased.
    json* at = &root;
    while (at->is_structured() && !at->empty() && random() % 8) at = &*std::next(at->begin(), i64(random() % at->size()));
    return *at;
}

json oddValue(std::mt19937& random) {
    // Many numbers lie at limits: 2147483648 is one more than an i32 holds, and
    // 18446744073709551615 fits into 64 bits only without a sign. `{1, 2, 3}` becomes an array
    // here, `{{"id", "free"}}` an object with one member.
    static const json values = {nullptr,
                                true,
                                -1,
                                0,
                                1,
                                15,
                                16,
                                132,
                                133,
                                65536,
                                2147483647,
                                2147483648,
                                -2147483649,
                                18446744073709551615u,
                                1.5,
                                "",
                                "retail:3",
                                "custom/a/1",
                                "entry/boss:0/0",
                                "free",
                                json::array(),
                                json::object(),
                                {1, 2, 3},
                                {{"id", "free"}}};
    return values[random() % values.size()];
}

// A change that doesn't fit the chosen part, such as erasing from a number, does nothing, so a
// copy may stay undamaged.
void damage(std::mt19937& random, json& data) {
    json& at = somewhere(random, data);
    switch (random() % 8) {
    case 0: at = oddValue(random); break;
    // The source is copied first, because it may lie inside `at` or contain it.
    case 1: at = json(somewhere(random, data)); break;
    case 2:
        // Only plain values are swapped: of two containers, one may lie inside the other, and a
        // swap would then put it into itself.
        if (json& other = somewhere(random, data); !at.is_structured() && !other.is_structured()) at.swap(other);
        break;
    case 3:
        if (at.is_array() && !at.empty()) at.erase(random() % at.size());
        break;
    case 4:
        if (at.is_array() && !at.empty()) at.push_back(json(at[random() % at.size()]));
        break;
    case 5:
        if (at.is_object() && !at.empty()) at.erase(std::next(at.begin(), i64(random() % at.size())));
        break;
    case 6:
        if (at.is_object()) at[std::string(1, char('a' + random() % 26))] = oddValue(random);
        break;
    default:
        if (at.is_number_integer()) at = at.get<i64>() + i64(random() % 5) - 2;
    }
}

// Binds an accepted seed to a room and looks for reachable checks, as the program does.
void use(const seed::Made& made) {
    if (!BindRoomToPlan("room", 0, 1, made.locations())) return;
    SweepOutcome outcome;
    // The player holds one copy of each item with a positive odd id and none of those with an even
    // id. Locations share 15 codes: 35011100 % 15 is 5, which gives 35010005.
    RunContentPlanSweep({.heldCount = [](i64 item) { return i32(item % 2); },
                         .declared = [](i64 location) { return std::optional<i64>(35010000 + location % 15); },
                         .alreadyChecked = [](i64) { return false; }},
                        outcome);
}
}  // namespace

TEST(SeedDamage, NothingBreaksTheReader) {
    // Without the variable, the test runs for one second and starts from 14, so it draws the same
    // sequence each time. With it, the start is random.
    const char* const seconds = std::getenv("VEK_FUZZ_SECONDS");
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds ? std::atoi(seconds) : 1);
    std::mt19937 random(seconds ? std::random_device()() : 14);
    int done = 0, taken = 0;
    while (std::chrono::steady_clock::now() < end) {
        const seed::Made made = seed::Make(seed::Random(u32(random() % 10000)));
        for (int copy = 0; copy < 20; ++copy, ++done) {
            seed::Made broken = made;
            // Three in four changes go to the plan. An earlier change may have turned the whole
            // slot data into a number, for example, so `plan()` is called only on an object.
            for (u32 changes = 1 + random() % 3; changes > 0; --changes)
                damage(random, random() % 4 && broken.slotData.is_object() ? broken.plan() : broken.slotData);
            // Refusing a damaged seed is a good result, and so is taking it; here only an
            // exception fails the test.
            ASSERT_NO_THROW(ApplySlotOptions(broken.slotData)) << broken.slotData;
            if (ContentPlan_IsActive()) ++taken, use(broken);
        }
    }
    ApplySlotOptions(nullptr);
    if (seconds) std::printf("%d damaged seeds, %d of them taken\n", done, taken);
}
