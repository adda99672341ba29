/*
 * Checks the manifest parser, its writer and the rules for versions, titles and track keys. A test
 * package supplies a good manifest text and its pin; the tests spell that text in another way or
 * damage one place in it, then compare the parsed manifest or the exact sentence of the refusal.
 * The sentences are part of what is tested, so a new wording in the parser must be repeated here.
 */
#include "core/refusal.h"
#include "core/utf8.h"
#include "tracks/store/manifest.h"

#include "tests/tracks/store/test_package.h"
#include "tracks/store/track_title.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using Json = nlohmann::json;

// Returns the sentence with which the parser refuses the text, or an empty string if it accepts
// it. The default pin is well formed but is not the pin of the text, so a damaged manifest has to
// be refused for its damage before the pins are compared.
static std::string refusalOf(const std::string& text, const std::string& pin = std::string(64, 'a')) {
    std::string refusal;
    Refusal_Catch(&refusal, [&] { return CustomPackage_ParseManifest(text, pin); });
    return refusal;
}

TEST(Manifest, IsPinnedByItsCanonicalText) {
    TestPackage package;
    package.title = "Caf\u00E9 \"Nord\" \u6771\u4EAC";
    package.add("sca", "Music/track.sca", "notes").add("navigation", "nav.bin", "lanes");
    // Other spaces, and another order of the files, must give the same manifest.
    Json json = Json::parse(package.text());
    std::reverse(json["files"].begin(), json["files"].end());
    // Starts with the UTF-8 byte order mark and indents by three spaces. The pin still fits
    // because it belongs to the canonical text and not to the bytes that were read.
    const std::string spelled = "\xEF\xBB\xBF" + nlohmann::ordered_json(json).dump(3);
    CustomPackageManifest manifest = CustomPackage_ParseManifest(spelled, package.pin());
    EXPECT_EQ(manifest.pin, package.pin());
    EXPECT_EQ(manifest.title, "Caf\u00E9 \"Nord\" \u6771\u4EAC");
    EXPECT_EQ(CustomPackage_WriteManifestText(manifest), package.text());
    // The files were reversed above, so finding the LEV in front shows that the parser puts them
    // back in order.
    EXPECT_EQ(manifest.files.front().role, "lev");
    EXPECT_EQ(manifest.file("sca")->path, "Music/track.sca");
    EXPECT_FALSE(manifest.file("picture"));
    // A changed value, unlike changed spelling, gives another canonical text, which the old pin no
    // longer fits.
    json["title"] = "Other";
    EXPECT_EQ(refusalOf(json.dump(), package.pin()), "Complete package pin mismatch");
    // The manifest still carries its old pin. The writer returns an empty text rather than one
    // that contradicts the pin.
    manifest.title = "Other";
    EXPECT_EQ(CustomPackage_WriteManifestText(manifest), "");
}

// Each case puts one JSON value at one place, written as a JSON pointer, and names the sentence
// expected for it.
TEST(Manifest, NamesWhatItRefuses) {
    struct Case {
        const char *place, *value, *sentence;
    };
    // Some values sit just past a limit: 16777217 is 16 MiB plus one, and 18446744073709551615 is
    // the largest unsigned 64-bit number. The role "sca" is allowed in itself but leaves the
    // package without a LEV. The colliding paths equal the VRM's path apart from capitals, or
    // would make one name both a file and a folder.
    const Case cases[] = {
        {"/extra", "1", "Unexpected manifest fields"},
        {"/compatibility", "[]", "Unexpected manifest fields"},
        {"/compatibility", R"({"native_contract":1,"other":1})", "Missing manifest field"},
        {"/compatibility/native_contract", "2", "Unsupported package compatibility contract"},
        {"/schema_version", "2", "Unsupported manifest schema"},
        {"/schema_version", "0", "Manifest integer outside bounds"},
        {"/schema_version", "1.0", "Manifest integer outside bounds"},
        {"/schema_version", R"("1")", "Manifest integer outside bounds"},
        {"/schema_version", "18446744073709551615", "Manifest integer outside bounds"},
        {"/package_uuid", R"("00000000-0000-0000-0000-000000000000")", "Invalid package UUID"},
        {"/package_uuid", R"("12345678-9ABC-4def-8123-456789abcdef")", "Invalid package UUID"},
        {"/package_uuid", R"("12345678")", "Invalid package UUID"},
        {"/version", "1", "Expected manifest string"},
        {"/version", R"("")", "Manifest text size invalid"},
        {"/version", R"("1.0.0\u007F")", "Manifest text contains controls"},
        {"/version", R"("1.0")", "Invalid package version"},
        {"/version", R"("01.0.0")", "Invalid package version"},
        {"/version", R"("1.0.0+")", "Invalid package version"},
        {"/version", R"("1.0.0-")", "Invalid package version"},
        {"/version", R"("1.0.0-a_b")", "Invalid package version"},
        {"/version", R"("1.0.0-01")", "Invalid package version identifier"},
        {"/version", R"("1.0.0-a..b")", "Invalid package version identifier"},
        {"/version", R"("1.0.0-a.")", "Invalid package version identifier"},
        {"/version", R"("1.0.0+.a")", "Invalid package version identifier"},
        {"/title", R"(" a")", "Expected bounded Unicode 15 NFC title without controls or edge whitespace"},
        {"/files", "{}", "Invalid file count"},
        {"/files", "[1]", "Invalid file count"},
        {"/files/0/role", R"("vrm")", "Unknown or duplicate file role"},
        {"/files/0/role", R"("exe")", "Unknown or duplicate file role"},
        {"/files/0/role", R"("sca")", "Package needs LEV and VRM"},
        {"/files/0/path", R"("MANIFEST.json/a")", "Reserved package manifest path"},
        {"/files/0/path", R"("a//b")", "Unsafe package path"},
        {"/files/0/path", R"("../b")", "Unsafe package path"},
        {"/files/0/path", R"("/b")", "Unsafe package path"},
        {"/files/0/path", R"("b/")", "Unsafe package path"},
        {"/files/0/path", R"("a\\b")", "Unsafe package path"},
        {"/files/0/path", R"("a./b")", "Unsafe package path"},
        {"/files/0/path", R"("a/LPT1.lev")", "Reserved package path"},
        {"/files/0/path", R"("Original/Track.VRM")", "Package path collision"},
        {"/files/0/path", R"("original")", "Package path collision"},
        {"/files/0/path", R"("original/track.vrm/a")", "Package path collision"},
        {"/files/0/sha256", R"("AB")", "Invalid file SHA-256"},
        {"/files/0/bytes", "16777217", "Manifest integer outside bounds"},
    };
    for (const Case& each : cases) {
        // Each case starts from a fresh manifest, so the damage of one cannot hide that of the
        // next.
        Json json = Json::parse(TestPackage().text());
        // Writing through a pointer also creates a missing member, which is how "/extra" gets in.
        json[Json::json_pointer(each.place)] = Json::parse(each.value);
        EXPECT_EQ(refusalOf(json.dump()), each.sentence) << each.place << " " << each.value;
    }
}

TEST(Manifest, RefusesWildTexts) {
    const std::string good = TestPackage().text();
    // The manifest is good, but a pin in capital letters is refused, with the same sentence as an
    // empty or too long text.
    EXPECT_EQ(refusalOf(good, std::string(64, 'A')), "Manifest input or expected pin invalid");
    EXPECT_EQ(refusalOf(""), "Manifest input or expected pin invalid");
    // One byte more than 64 KiB.
    EXPECT_EQ(refusalOf(std::string(65537, ' ')), "Manifest input or expected pin invalid");
    // A finished JSON object keeps one value for each key, so the parser has to notice the second
    // "title" while it reads.
    EXPECT_EQ(refusalOf(R"({"title":"a","title":"b"})"), "Duplicate manifest key");
    EXPECT_EQ(refusalOf(std::string(17, '[') + "1" + std::string(17, ']')), "Manifest nesting exceeds limit");
    // Sixteen levels are still allowed, so this text gets past the depth check and fails only
    // because it is no manifest object. With seventeen, the depth itself is refused.
    EXPECT_EQ(refusalOf(std::string(16, '[') + "1" + std::string(16, ']')), "Unexpected manifest fields");
    // Short enough for the size limit, but far too deep and never closed. The depth must be
    // reported before the missing brackets.
    EXPECT_EQ(refusalOf(std::string(65000, '[')), "Manifest nesting exceeds limit");
    // Text after the end, a comment, a zero byte and a key that is not UTF-8. The length 2 is
    // needed because a string made from the bare literal would stop at the zero byte.
    for (const std::string& text : {good + "x", "/* */" + good, good + std::string("\0x", 2), std::string("{\"\xFF\":1}")}) EXPECT_NE(refusalOf(text), "");
}

TEST(Manifest, AcceptsVersionsWithNames) {
    // "1.0.0--" has the pre-release name "-". Leading zeros are allowed in build names such as
    // "007", whereas the table above refuses "1.0.0-01".
    for (const char* version : {"0.0.0", "10.2.3-beta.1+build.007", "1.0.0--", "1.0.0+0a-b"}) {
        TestPackage package;
        package.version = version;
        EXPECT_TRUE(package.build()) << version;
    }
}

TEST(TrackTitle, Rule) {
    std::string longest(159, 'a');
    // The limit counts characters and not bytes: 159 letters and one accented letter are 160
    // characters in 161 bytes. One more character is too many.
    EXPECT_TRUE(Utf8_IsNormalizedTitle(longest + "\u00E9"));
    EXPECT_FALSE(Utf8_IsNormalizedTitle(longest + "aa"));
    for (const char* good : {"a b", "\u6771\u4EAC", "\U0001F3C1 Finish"}) EXPECT_TRUE(Utf8_IsNormalizedTitle(good)) << good;
    // In this order: empty, blank at either end, tab, joiner, private character, decomposed letter, invalid UTF-8
    for (const char* bad : {"", " a", "a\u00A0", "a\tb", "a\u200Db", "\uE000", "e\u0301", "a\xC0\x80", "a\xED\xA0\x80"})
        EXPECT_FALSE(Utf8_IsNormalizedTitle(bad)) << bad;
}

TEST(TrackTitle, BecomesAKey) {
    // Letters become small, accents go, the wide digit becomes a plain 1, and each run of other
    // characters becomes one dash, with none at the ends. If nothing is left, the key is "track".
    // The null key stands for 47 letters: the long title is cut right after its dash, and the dash
    // is then dropped.
    const std::pair<std::string, const char*> cases[] = {{"Maple Circuit", "maple-circuit"}, {"  --Hello,  World!!", "hello-world"}, {"?!", "track"},
                                                         {"Caf\u00E9 \uFF11", "cafe-1"},     {std::string(47, 'a') + " b", nullptr}, {"\xFF", "track"}};
    for (const auto& [title, key] : cases) EXPECT_EQ(TrackKey_FromTitle(title), key ? std::string(key) : std::string(47, 'a'));
    // A key may have up to 64 characters, which is more than the title above was allowed to keep.
    for (const std::string& good : {std::string("a"), std::string("maple-circuit-2025"), std::string(64, 'a')})
        EXPECT_TRUE(TrackKey_IsWellFormed(good)) << good;
    for (const std::string& bad : {std::string(), std::string("-a"), std::string("a-"), std::string("a--b"), std::string("A"), std::string(65, 'a')})
        EXPECT_FALSE(TrackKey_IsWellFormed(bad)) << bad;
}
