// Measures reading a seed's data, and comparing the seed with the room's locations.
#include "ap/contract/admission.h"
#include "ap/contract/seed.h"
#include "tests/ap/contract/apply_slot_options.h"
#include "tests/ap/contract/seed_maker.h"

#include <benchmark/benchmark.h>

static void Seed_ReadRichest(benchmark::State& state) {
    const seed::Made made = seed::Make(seed::Richest());
    for (auto _ : state) {
        // Reading the data sets global state, which is why the next line can ask about the plan
        // without an argument.
        ApplySlotOptions(made.slotData);
        if (!ContentPlan_IsActive()) return state.SkipWithError(ContentPlan_GetRefusalText().c_str());
    }
    ApplySlotOptions(nullptr);
    state.counters["checks"] = double(made.checks.size());
}
BENCHMARK(Seed_ReadRichest)->Unit(benchmark::kMillisecond);

static void Seed_BindRichest(benchmark::State& state) {
    const seed::Made made = seed::Make(seed::Richest());
    const std::vector<i64> locations = made.locations();
    // `BindRoomToPlan` gets no plan as an argument, so the seed must be applied first. The
    // locations come from the same seed, so the room is expected to fit.
    ApplySlotOptions(made.slotData);
    for (auto _ : state)
        if (!BindRoomToPlan("room", 0, 1, locations)) return state.SkipWithError("the room was refused");
    ApplySlotOptions(nullptr);
}
BENCHMARK(Seed_BindRichest)->Unit(benchmark::kMicrosecond);
