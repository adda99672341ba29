// Whole plans through the reader: good ones pass, and each broken one says what is wrong with it.
#include "ap/contract/content_plan_reader.h"
#include "tests/ap/contract/seed_maker.h"
#include <gtest/gtest.h>

namespace {

using seed::json;

PlanEnvelope envelopeOf(const seed::Switches& switches) { return {.spoilerItems = switches.spoilerItems, .colouredBoxes = switches.colourBoxes}; }

std::string refusalOf(const json& plan, const seed::Switches& switches, ContentPlan* read = nullptr) {
    auto own = std::make_unique<ContentPlan>();
    try {
        ContentPlanReader(plan, read ? *read : *own, envelopeOf(switches));
    } catch (const std::exception& refusal) { return refusal.what(); }
    return {};
}

}  // namespace

TEST(PlanReader, EveryGoodSeedIsRead) {
    std::map<std::string, std::vector<u32>> refused;
    const auto read = [&](const seed::Switches& switches) {
        if (const std::string refusal = refusalOf(seed::Make(switches).plan(), switches); !refusal.empty()) refused[refusal].push_back(switches.random);
    };
    read(seed::Smallest());
    read(seed::Richest());
    for (u32 random = 1; random <= 300; ++random) read(seed::Random(random));
    for (const auto& [sentence, seeds] : refused) ADD_FAILURE() << sentence << ": " << seeds.size() << " seeds, the first is " << seeds.front();
}
