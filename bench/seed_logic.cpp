// Measures reading a seed's logic and plan, and working out which locations can be reached.
#include "ap/contract/ap_logic.h"
#include "ap/contract/plan_model.h"
#include "ap/contract/plan_sweep.h"
#include "tests/ap/contract/seed_maker.h"
#include <benchmark/benchmark.h>

namespace {

// `made` has to stay before `model`, whose initialiser reads the plan from it. The constructor
// then fills `logic`, and aborts the program if the block can't be parsed.
struct Richest {
    seed::Made made = seed::Make(seed::Richest());
    WinLogic logic;
    ContentPlanModel model = CompileContentPlan(made.plan());
    Richest() {
        logic.version = 2;
        LogicParseContext context{logic};
        if (!ParseLogicBlock(context, made.slotData.at("win_logic"))) std::abort();
    }
    // Items the player starts with have their count from the seed; the others get the remainder of
    // their number divided by 3, so 7 gives 1 and 9 gives 0.
    int held(i64 item) const { return made.start.contains(item) ? made.start.at(item) : int(item % 3); }
};

}  // namespace

static void SeedLogic_AnswerAll(benchmark::State& state) {
    const Richest seed;
    // The callback for held items captures `seed` by reference, so `seed` must outlive `source`.
    const LogicSource source = {.logic = seed.logic, .held = [&](i64 item) { return seed.held(item); }, .bossWins = [] { return 2; }, .racersAreItems = true};
    LogicAnswers answers;
    for (auto _ : state) ApLogic_AnswerAll(source, answers);
    state.counters["locations"] = double(seed.logic.checks.size());
    state.counters["terms"] = double(seed.logic.terms.size());
}
BENCHMARK(SeedLogic_AnswerAll)->Unit(benchmark::kMicrosecond);

// Measures a logic of 60,000 terms, nearly as many as a seed may have.
static void SeedLogic_AnswerTheWorst(benchmark::State& state) {
    using nlohmann::json;
    constexpr int Terms = 60'000, Families = 256, ItemsOfFamily = 60;
    json family = json::array(), rule = {"all"};
    for (int i = 1; i <= ItemsOfFamily; ++i) family.push_back(i);
    // The rule becomes one `all` with 60,000 terms, and the families are used in turn: term 300
    // names family 44.
    for (int i = 0; i < Terms; ++i) rule.push_back({"families", i % Families});
    const json check = {{"kind", "boss"}, {"region", 0}, {"rule", rule}};
    // `json(Families, family)` is an array of 256 copies of the family, not a pair of the two
    // values.
    const json block = {{"families", json(Families, family)}, {"regions", {true}}, {"checks", {{"7", check}}}, {"start", json::object()}};
    WinLogic logic;
    logic.version = 2;
    LogicParseContext context{logic};
    if (!ParseLogicBlock(context, block)) return state.SkipWithError(context.error.c_str());
    // No item is held and no boss is won, whatever the logic asks for.
    const LogicSource source = {.logic = logic, .held = [](i64) { return 0; }, .bossWins = [] { return 0; }};
    LogicAnswers answers;
    for (auto _ : state) ApLogic_AnswerAll(source, answers);
}
BENCHMARK(SeedLogic_AnswerTheWorst)->Unit(benchmark::kMillisecond);

static void SeedLogic_Parse(benchmark::State& state) {
    Richest seed;
    for (auto _ : state) {
        // Each parse gets a fresh logic; otherwise it would start with the results of the one
        // before.
        WinLogic logic;
        logic.version = 2;
        LogicParseContext context{logic};
        benchmark::DoNotOptimize(ParseLogicBlock(context, seed.made.slotData.at("win_logic")));
    }
}
BENCHMARK(SeedLogic_Parse)->Unit(benchmark::kMicrosecond);

static void SeedPlan_Compile(benchmark::State& state) {
    Richest seed;
    // The time includes `made.plan()`. Using the size of the result keeps the compilation from
    // being optimised away.
    for (auto _ : state) benchmark::DoNotOptimize(CompileContentPlan(seed.made.plan()).places.size());
}
BENCHMARK(SeedPlan_Compile)->Unit(benchmark::kMicrosecond);

static void SeedPlan_Sweep(benchmark::State& state) {
    const Richest seed;
    // Fixed answers take the place of a session: no location is checked yet, and `declared` yields
    // 0 rather than an empty optional.
    const SweepOps ops = {.heldCount = [&](i64 item) { return seed.held(item); },
                          .declared = [](i64) { return std::optional<i64>(0); },
                          .alreadyChecked = [](i64) { return false; }};
    SweepOutcome outcome;
    for (auto _ : state) SweepModel(seed.model, ops, outcome);
    // `outcome` is reused by the sweeps, so this is the result of the last one.
    state.counters["reachable"] = outcome.reachable;
}
BENCHMARK(SeedPlan_Sweep)->Unit(benchmark::kMicrosecond);
