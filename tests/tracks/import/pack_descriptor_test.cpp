// Tests the file in which a patch's author describes the patch's tracks.
#include "core/refusal.h"
#include "tracks/import/pack_descriptor.h"

#include <gtest/gtest.h>

static const std::string Patch(64, 'a');

// `more` goes in right behind the digest, so it must be empty or begin with a comma. The version
// is written as 1.0 to show that this counts as 1.
static std::string descriptor(const std::string& more) { return R"({"descriptor_version":1.0,"patch_sha256":")" + Patch + "\"" + more + "}"; }
static std::string track(const std::string& entry) { return descriptor(R"(,"tracks":{"9":{)" + entry + "}}"); }

// Returns the reason for the refusal, or an empty text if the descriptor is accepted.
static std::string refusalOf(const std::string& text) {
    std::string refusal;
    Refusal_Catch(&refusal, [&] {
        PackDescriptor_Read(text, Patch);
        return true;
    });
    return refusal;
}

TEST(PackDescriptor, TellsTracksByTheirNumbers) {
    const PackDescriptor pack = PackDescriptor_Read(descriptor(R"(,"pack_title":"Oaks","pack_author":"Ann","source_url":"https://a.invalid",
        "tracks":{"0":{},"4095":{"title":"Old Oak","laps":7,"relic_targets":{"sapphire":3456000,"gold":2,"platinum":1},"excluded":["vek_tokens"]}})"),
                                                    Patch);
    EXPECT_EQ(pack.title + pack.author + pack.sourceUrl, "OaksAnnhttps://a.invalid");
    // A track may come without settings; its laps then stay 0, which lies outside the 1 to 7 that
    // a descriptor can ask for.
    EXPECT_EQ(pack.tracks.at(0).race.laps, 0);
    const PackTrackSettings& oak = pack.tracks.at(4095);
    EXPECT_EQ(oak.race, (TrackRaceData{7, 3456000, 2, 1}));
    // Leaving out vek_tokens sets excludesLetters alone; the relic race stays.
    EXPECT_TRUE(oak.hasTargets && oak.excludesLetters && !oak.excludesRelic);
}

TEST(PackDescriptor, OneFaultRefusesAllOfIt) {
    // Longer than the 32 characters of an unknown field's name that the message repeats.
    const std::string long40(40, 'x');
    // Each text has one fault, and the message must name it. Some limits are narrow: laps must be
    // written as a whole number, so 3.0 is refused although the version may be 1.0. Equal targets
    // such as 3 and 3 don't count as faster. A track key has no leading zeros, so "007" can't
    // stand for track 7 beside "7". Naming relic three times is refused as if `excluded` were no
    // list.
    const struct {
        std::string refusal, text;
    } cases[] = {
        {"it is not valid JSON", "{} {}"},
        {"Descriptor must be an object", "[]"},
        {"Descriptor has unknown field " + long40.substr(0, 32), descriptor(",\"" + long40 + "\":1")},
        {"Unsupported descriptor version", R"({"descriptor_version":2})"},
        {"Descriptor is for another patch", R"({"descriptor_version":1,"patch_sha256":"B"})"},
        {"pack_title must be text", descriptor(R"(,"pack_title":1)")},
        {"pack_author is empty, too long or has control characters", descriptor(R"(,"pack_author":"a\tb")")},
        {"Descriptor needs a tracks object", descriptor("")},
        {"Descriptor track keys are BIGFILE indexes", descriptor(R"(,"tracks":{"007":{}})")},
        {"Descriptor track must be an object", descriptor(R"(,"tracks":{"7":1})")},
        {"Descriptor track has unknown field lap", track(R"("lap":3)")},
        {"track_key must be a registry track key", track(R"("track_key":"Old--Oak")")},
        {"laps must be 1 to 7", track(R"("laps":3.0)")},
        {"laps must be 1 to 7", track(R"("laps":8)")},
        {"relic_targets needs sapphire, gold and platinum ticks", track(R"("relic_targets":{"sapphire":3,"gold":2})")},
        {"relic_targets must be faster from sapphire to platinum", track(R"("relic_targets":{"sapphire":3,"gold":3,"platinum":1})")},
        {"excluded must be a list", track(R"("excluded":["relic","relic","relic"])")},
        {"excluded takes relic and vek_tokens", track(R"("excluded":["laps"])")},
    };
    for (const auto& c : cases) EXPECT_EQ(refusalOf(c.text), c.refusal) << c.text;
}
