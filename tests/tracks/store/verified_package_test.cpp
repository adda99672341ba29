#include "core/refusal.h"
#include "tests/tracks/small_level.h"
#include "tests/tracks/store/test_package.h"
#include "tracks/runtime/package_modes.h"
#include "tracks/store/race_files.h"

#include <algorithm>
#include <functional>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

TEST(VerifiedPackage, TakesExactlyItsFiles) {
    TestPackage source;
    source.add("sca", "a.sca", "notes");
    struct Case {
        const char* sentence;
        std::function<void(std::vector<PackageInput>& inputs)> change;
    };
    const Case cases[] = {
        {"", [](auto& inputs) { std::reverse(inputs.begin(), inputs.end()); }},
        {"Expected complete input list and empty package output", [](auto& inputs) { inputs.resize(1); }},
        {"Input count does not match complete package", [](auto& inputs) { inputs.pop_back(); }},
        {"Missing, duplicate or incorrectly sized package input", [](auto& inputs) { inputs[0].role = "lev"; }},
        {"Missing, duplicate or incorrectly sized package input", [](auto& inputs) { inputs[0].role = "picture"; }},
        {"Missing, duplicate or incorrectly sized package input", [](auto& inputs) { inputs[0].data.push_back(0); }},
        {"Package lev bytes do not match pin", [](auto& inputs) { inputs[1].data[500] ^= 1; }},
    };
    for (const Case& each : cases) {
        std::vector<PackageInput> inputs = source.inputs();
        each.change(inputs);
        std::string refusal;
        const PackageHolder package = Refusal_Catch(&refusal, [&] { return VerifiedPackage_Build(source.text(), source.pin(), std::move(inputs)); });
        EXPECT_EQ(package != nullptr, refusal.empty());
        EXPECT_EQ(refusal, each.sentence);
    }
    SmallLevel broken;
    broken.put(12, 65537u);
    std::string refusal;
    source.add("lev", "a.lev", broken.file());
    EXPECT_FALSE(Refusal_Catch(&refusal, [&] { return VerifiedPackage_Build(source.text(), source.pin(), source.inputs()); }));
    EXPECT_EQ(refusal, "invalid instance table");
}

TEST(VerifiedPackage, OwnSoundGoesFirst) {
    const auto silent = TestPackage().build(), loud = TestPackage().add("sca", "a.sca", "own").build();
    EXPECT_TRUE(silent->soundArchive().empty());
    EXPECT_FALSE(VerifiedPackage_AttachSoundArchive(*silent, {}));
    EXPECT_TRUE(VerifiedPackage_AttachSoundArchive(*silent, std::vector<u8>(4)));
    EXPECT_FALSE(VerifiedPackage_AttachSoundArchive(*silent, std::vector<u8>(5)));
    EXPECT_EQ(silent->soundArchive().size(), 4u);
    VerifiedPackage_AttachSoundArchive(*loud, std::vector<u8>(4));
    EXPECT_EQ(loud->soundArchive().size(), 3u);
}

static std::string damaged(const std::string& role, const std::string& name, const nlohmann::json& value) {
    TestPackage source;
    source.addRaceSettings(3).addRelicTargets(3, 300, 200, 100);
    for (const PackageInput& input : source.inputs()) {
        if (input.role != role) continue;
        nlohmann::json file = nlohmann::json::parse(input.data);
        file[name] = value;
        source.add(role, "metadata/changed.json", file.dump());
    }
    std::string refusal;
    const auto package = source.build();
    const bool isRead =
        role == "race_settings" ? CustomPackage_GetRaceLaps(*package, &refusal) != 0 : CustomPackage_GetRelicTargets(*package, &refusal).has_value();
    EXPECT_EQ(isRead, refusal.empty());
    return refusal;
}

TEST(RaceFiles, NameWhatTheyRefuse) {
    const nlohmann::json list = {1};
    const std::string digest(64, 'a');
    EXPECT_EQ(damaged("relic_targets", "gold", 300), "");
    EXPECT_EQ(damaged("relic_targets", "gold", 301), "Relic targets must descend sapphire to platinum");
    EXPECT_EQ(damaged("relic_targets", "ticks_per_second", 60), "Unsupported relic target schema or timer unit");
    EXPECT_EQ(damaged("relic_targets", "ticks_per_second", 961), "Manifest integer outside bounds");
    EXPECT_EQ(damaged("relic_targets", "vrm_sha256", digest), "Relic target geometry hashes do not match this package");
    EXPECT_EQ(damaged("relic_targets", "laps", list), "Relic targets must be a flat object");
    EXPECT_EQ(damaged("relic_targets", "more", 1), "Unexpected manifest fields");
    EXPECT_EQ(damaged("race_settings", "laps", 127), "");
    EXPECT_EQ(damaged("race_settings", "laps", 128), "Manifest integer outside bounds");
    EXPECT_EQ(damaged("race_settings", "schema_version", 2), "Manifest integer outside bounds");
    EXPECT_EQ(damaged("race_settings", "lev_sha256", digest), "Race settings geometry does not match package");
    EXPECT_EQ(damaged("race_settings", "laps", list), "Race settings must be a flat object");

    std::string refusal;
    const auto refusedTargets = [&](const std::string& text) {
        CustomPackage_GetRelicTargets(*TestPackage().add("relic_targets", "r.json", text).build(), &refusal);
        return refusal;
    };
    EXPECT_EQ(refusedTargets(R"({"laps":1,"laps":1})"), "Duplicate relic target key");
    EXPECT_EQ(refusedTargets(std::string(4097, ' ')), "Relic target schema 1 exceeds 4096-byte limit");
    EXPECT_FALSE(CustomPackage_GetRelicTargets(*TestPackage().build(), &refusal));
    EXPECT_EQ(refusal, "Package has no authored relic_targets sidecar");
    EXPECT_FALSE(CustomPackage_GetRaceLaps(*TestPackage().build(), &refusal));
    EXPECT_EQ(refusal, "Package needs authored race_settings within 4096 bytes");
    EXPECT_FALSE(CustomPackage_GetRaceLaps(*TestPackage().add("race_settings", "r.json", R"({"laps":1,"laps":1})").build(), &refusal));
    EXPECT_EQ(refusal, "Duplicate race settings key");
}

TEST(PackageModes, DependOnTheLaps) {
    std::string refusal;
    EXPECT_EQ(VerifiedPackage_ReadLaps(*TestPackage().build()), 3);
    EXPECT_EQ(VerifiedPackage_ReadLaps(*TestPackage().addRaceSettings(7).build()), 7);
    const auto tooLong = TestPackage().addRaceSettings(8).build();
    EXPECT_EQ(VerifiedPackage_ReadLaps(*tooLong, &refusal), 0);
    EXPECT_EQ(refusal, "Authored laps exceed the engine's seven-lap timing storage");
    EXPECT_FALSE(VerifiedPackage_CheckRaceMode(*tooLong, &refusal));
    EXPECT_EQ(refusal, "Lap count not supported");
}
