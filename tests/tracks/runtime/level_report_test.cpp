/*
 * Checks the analysis that decides whether a level file and its texture file can be used, and
 * which sentence explains a refusal. Most tests build a small valid level in memory, change single
 * values at offsets in its payload and compare the sentence word for word, so a reworded message
 * has to be changed here as well. LevelReport_AnalyseLev looks at the level alone and
 * LevelReport_VerifyFiles at the pair. Both fill a report, from which LevelReport_IsRaceReady and
 * LevelReport_IsLapReady then judge whether valid files are also fit for racing.
 */
#include "core/ids/archive.h"
#include "core/ids/geometry.h"
#include "core/ids/model.h"
#include "game/engine/formats/level_format.h"
#include "tests/support/places.h"
#include "tests/support/test_level.h"
#include "tests/tracks/small_level.h"
#include "tracks/runtime/lev_facts.h"
#include "tracks/runtime/level_pair.h"

#include <fstream>
#include <functional>
#include <gtest/gtest.h>

// A valid image, so that a refusal in the tests that pass it comes from the level.
static std::vector<u8> textures() { return SmallVrm_Image(640, 0, 4, 4); }

TEST(LevelReport, LevelsOfTheTestDiscAreReady) {
    for (int level = 0; level < 25; ++level) {
        // The textures are at the level's first entry and the level file is at the next one, hence
        // entry + 1 for the first argument.
        const int entry = ids::Archive::level(level);
        LevelReport report;
        std::string text;
        ASSERT_TRUE(LevelReport_VerifyFiles(TestLevel_File(entry + 1), TestLevel_File(entry), report, &text)) << level << ": " << text;
        if (level >= 18) continue;  // arenas have no laps
        EXPECT_TRUE(LevelReport_IsRaceReady(&report, &text)) << level << ": " << text;
        EXPECT_TRUE(LevelReport_IsLapReady(&report, &text)) << level << ": " << text;
        EXPECT_LT(report.counts.finishGap, 20000u) << level;
        EXPECT_EQ(Lev_RoadDigest(TestLevel_File(entry + 1)).size(), 64u) << level;
    }
}

TEST(LevelReport, CountsWhatALevelHolds) {
    SmallLevel level;
    // Both instances of the small level use this one model record, so a single change turns both
    // into fruit crates.
    level.put(SmallLevel::Model + offsetof(ModelRecord, id), i16(ids::Model::FruitCrate));
    // The meaning of the terrain byte depends on the quad's flags. With Trigger it can name a
    // turbo pad, and below, with Wall, a marker.
    level.put(SmallLevel::Quads + offsetof(LevelBlock, quadFlags), u16(ids::QuadFlag::Trigger));
    level.put(SmallLevel::Quads + offsetof(LevelBlock, terrain), u8(ids::PadByte::SuperTurbo));
    LevelReport report;
    ASSERT_TRUE(LevelReport_AnalyseLev(level.file(), report));
    const LevelCounts& counts = report.counts;
    EXPECT_EQ(counts.crates, 2u);
    EXPECT_EQ(counts.fruitCrates, 2u);
    EXPECT_TRUE(LevelReport_HasEnoughFruit(report));
    EXPECT_EQ(counts.superTurboPadQuads, 1u);
    EXPECT_FALSE(counts.hasTerrainMarker);
    EXPECT_EQ(counts.finishGap, 100u);  // distance from (60, 80) to (0, 0)
    EXPECT_EQ(counts.startPositions, 8u);
    EXPECT_EQ(counts.lanes, 1u);
    EXPECT_EQ(report.of(LevelMode::Arcade).verdict, LevelVerdict::Detected);
    EXPECT_EQ(report.of(LevelMode::CrystalChallenge).text, "recognized crystal structure not detected");

    level.put(SmallLevel::Quads + offsetof(LevelBlock, quadFlags), u16(ids::QuadFlag::Wall));
    level.put(SmallLevel::Quads + offsetof(LevelBlock, terrain), u8(ids::Terrain::Marker8));
    ASSERT_TRUE(LevelReport_AnalyseLev(level.file(), report));
    EXPECT_TRUE(report.counts.hasTerrainMarker);
}

namespace {
struct Damage {
    const char* sentence;
    // Makes a single change to a fresh valid level, after which the checks must answer with
    // `sentence`.
    std::function<void(SmallLevel& level)> make;
};
}  // namespace

TEST(LevelReport, NamesWhatIsWrongWithALevel) {
    using S = SmallLevel;
    const u32 modelSlot = S::Instances + offsetof(InstanceDef, model), lane = S::Lane + offsetof(NavPath, frameCount);
    // Plain numbers are payload offsets: 0 is the mesh pointer, 12 and 16 the instance count and
    // table, 328 and 332 the checkpoint count and table, 392 the navigation table. Slot 0x10 in
    // the sentences is thus offset 16. `unlink` takes a slot out of the pointer map, while `put`
    // changes the value in the payload. A checkpoint is 12 bytes long, so Checkpoints + 12 + 8 is
    // byte 8 of the second one.
    const Damage damages[] = {
        {"invalid LEV pointer-map offset", [](S& l) { l.payload.resize(396); }},
        {"unaligned pointer-map slot", [](S& l) { l.links.push_back(1102); }},
        {"pointer-map slot outside retained payload", [](S& l) { l.links.push_back(S::Size); }},
        {"duplicate pointer-map slot", [](S& l) { l.links.push_back(l.links[0]); }},
        {"patched or out-of-range pointer target (slot 0x10)", [](S& l) { l.put(16, 0x10000000u); }},
        {"patched or out-of-range pointer target (slot 0x10)", [](S& l) { l.put(16, S::Size); }},
        {"invalid instance table", [](S& l) { l.put(12, 65537u); }},
        {"invalid instance table", [](S& l) { l.put(12, 13u); }},
        {"invalid instance model pointer", [=](S& l) { l.unlink(modelSlot); }},
        {"invalid instance model pointer", [=](S& l) { l.put(modelSlot, S::Size - 17); }},
        {"invalid checkpoint table", [](S& l) { l.put(328, 256u); }},
        {"invalid checkpoint table", [](S& l) { l.unlink(332); }},
        {"checkpoint index out of range", [](S& l) { l.put(S::Checkpoints + 9, u8(3)); }},
        {"checkpoint chain does not cycle", [](S& l) { l.put(S::Checkpoints + 12 + 8, u8(255)); }},
        {"required pointer missing from map or out of range", [](S& l) { l.unlink(392); }},
        {"null navigation pointer in relocation map", [](S& l) { l.put(S::LaneTable, 0u); }},
        {"null navigation pointer in relocation map", [](S& l) { l.put(392, 0u); }},
        {"navigation frame count invalid", [=](S& l) { l.put(lane, i16(0)); }},
        {"navigation frame range invalid", [=](S& l) { l.put(lane, i16(30)); }},
        {"invalid mesh info pointer", [](S& l) { l.put(0, S::Size - 20); }},
        {"invalid quad block table", [](S& l) { l.put(S::Mesh, 65537u); }},
        {"invalid quad block table", [](S& l) { l.put(S::Mesh, 20u); }},
        {"quad texture address outside the LEV", [](S& l) { l.put(S::Quads + 64, 4u); }},
    };
    for (const Damage& damage : damages) {
        // Built anew for each row, so that damage does not add up and each sentence belongs to one
        // change.
        SmallLevel level;
        damage.make(level);
        LevelReport report;
        std::string text;
        EXPECT_FALSE(LevelReport_VerifyFiles(level.file(), textures(), report, &text)) << damage.sentence;
        EXPECT_EQ(text, damage.sentence);
        EXPECT_EQ(report.of(LevelMode::Arcade).text, damage.sentence);
        // This call replaces the exact sentence in `text` with a general one. The exact one
        // remains in the report, under the mode.
        EXPECT_FALSE(LevelReport_IsRaceReady(&report, &text));
        EXPECT_EQ(text, "Files failed checks");
    }
}

TEST(LevelReport, RefusesFilesOfTheWrongLength) {
    const std::vector<u8> good = SmallLevel().file();
    const auto refusalOf = [](const std::vector<u8>& file) {
        LevelReport report;
        std::string text;
        EXPECT_FALSE(LevelReport_AnalyseLev(file, report, &text));
        return text;
    };
    std::vector<u8> file = good;
    file.push_back(0);
    EXPECT_EQ(refusalOf(file), "truncated pointer map or trailing LEV bytes");
    file = good;
    // The word after the payload is the byte count of the pointer map. Setting bit 1 makes it no
    // multiple of four, so it can't be a number of whole slots.
    file[4 + SmallLevel::Size] |= 2;
    EXPECT_EQ(refusalOf(file), "invalid LEV pointer-map byte count");
    // Three bytes can't even hold the length word.
    EXPECT_EQ(refusalOf(std::vector<u8>(3)), "LEV too small");
    LevelReport report;
    std::string text;
    EXPECT_FALSE(LevelReport_VerifyFiles({}, {}, report, &text));
    EXPECT_EQ(text, "acquired pair required");
}

TEST(LevelReport, TellsWhyALevelIsNotReady) {
    struct Case {
        // Sentences expected from the two questions, empty where the level is ready.
        const char *race, *lap;
        std::function<void(SmallLevel& level)> make;
    };
    // Lanes for the computer's karts and a full grid are needed for a race but not for laps, so
    // those two rows have an empty second sentence. Clearing the word at 108 spoils one of the
    // eight start positions. The size limit, tried with 6 << 20 = 6291456 bytes, holds for both.
    const Case cases[] = {
        {"", "", [](SmallLevel&) {}},
        {"No lap checkpoints", "No lap checkpoints", [](SmallLevel& l) { l.put(328, 0u); }},
        {"No AI paths", "", [](SmallLevel& l) { l.put(SmallLevel::Lane, u16(1)); }},
        {"Too large to race", "Too large to race", [](SmallLevel& l) { l.payload.resize(6 << 20); }},
        {"Grid: 7 of 8", "", [](SmallLevel& l) { l.put(108, 0u); }},
        // the last checkpoint may lead back to the second one
        {"", "", [](SmallLevel& l) { l.put(SmallLevel::Checkpoints + 24 + 8, u8(1)); }},
    };
    for (const Case& each : cases) {
        SmallLevel level;
        each.make(level);
        LevelPair pair{level.file(), textures(), {}};
        std::string text;
        // All these levels must pass the checks of the files. Not being ready is something other
        // than being damaged.
        ASSERT_TRUE(LevelPair_Verify(pair, &text)) << text;
        EXPECT_EQ(LevelReport_IsRaceReady(&pair.report, &text), *each.race == 0);
        // `text` is used for both questions, so this also shows that a positive answer empties it.
        // After "No AI paths" the lap question must leave "".
        EXPECT_EQ(text, each.race);
        EXPECT_EQ(LevelReport_IsLapReady(&pair.report, &text), *each.lap == 0);
        EXPECT_EQ(text, each.lap);
    }
}

TEST(LevelReport, NamesWhatIsWrongWithTextures) {
    // Fills the last corner of the 1024 by 512 video memory exactly: 960 + 64 = 1024 and 448 + 64
    // = 512. The same image at x = 961 is one too far and is refused.
    const std::vector<u8> image = SmallVrm_Image(960, 448, 64, 64);
    // A list of images ends with a word that marks its end. `unended` loses these four bytes,
    // `trailing` has four more after them, and `tooShort` holds an entry of only four bytes.
    std::vector<u8> longer = image, unended = SmallVrm_List({image}), trailing = SmallVrm_List({image, image}), tooShort = SmallVrm_List({std::vector<u8>(4)});
    longer.push_back(0);
    unended.resize(unended.size() - 4);
    trailing.resize(trailing.size() + 4);
    const std::pair<std::vector<u8>, const char*> cases[] = {
        {std::vector<u8>(3), "VRM too small"},
        {std::vector<u8>(4), "VRM header truncated"},
        {SmallVrm_Image(961, 448, 64, 64), "VRM rectangle invalid"},
        {SmallVrm_Image(0, 0, 0, 4), "VRM rectangle invalid"},
        {longer, "VRM pixel size invalid"},
        {unended, "packed VRM missing terminator"},
        {trailing, "packed VRM trailing bytes"},
        {tooShort, "packed VRM entry outside the file"},
    };
    LevelReport report;
    std::string text;
    for (const auto& [file, sentence] : cases) {
        EXPECT_FALSE(LevelReport_VerifyFiles(SmallLevel().file(), file, report, &text)) << sentence;
        EXPECT_EQ(text, sentence);
        EXPECT_EQ(report.of(LevelMode::Arcade).verdict, LevelVerdict::Detected);  // the level itself is valid
    }
    EXPECT_TRUE(LevelReport_VerifyFiles(SmallLevel().file(), image, report, &text)) << text;
    EXPECT_TRUE(LevelReport_VerifyFiles(SmallLevel().file(), SmallVrm_List({image, image}), report, &text)) << text;
}

TEST(LevelReport, ReadsPlainFilesOnly) {
    const ScratchFolder folder;
    const auto write = [&](const char* name, const std::vector<u8>& data) {
        std::ofstream(folder / name, std::ios::binary).write(reinterpret_cast<const char*>(data.data()), std::streamsize(data.size()));
    };
    write("a.lev", SmallLevel().file());
    write("a.vrm", textures());
    write("empty", {});
    // The target is relative to the link's own folder, so the link leads to the valid level. It is
    // refused for being a link, not for what it contains.
    std::filesystem::create_symlink("a.lev", folder / "link");
    LevelReport report;
    std::string text;
    EXPECT_TRUE(LevelFiles_VerifyReport(folder / "a.lev", folder / "a.vrm", report, &text)) << text;
    EXPECT_EQ(report.levSha256, Sha256_Hex(SmallLevel().file()));
    // An empty file, a link, a name that does not exist and the folder itself all give the same
    // sentence.
    for (const char* name : {"empty", "link", "none", "."}) {
        EXPECT_FALSE(LevelFiles_VerifyReport(folder / name, folder / "a.vrm", report, &text)) << name;
        EXPECT_EQ(text, "LEV acquisition fault");
        // The report still held the digest of the valid file from the call above. A failed read
        // has to empty it, or the caller could take it for the digest of this file.
        EXPECT_TRUE(report.levSha256.empty());
    }
    EXPECT_FALSE(LevelFiles_VerifyReport(folder / "a.lev", folder / "empty", report, &text));
    EXPECT_EQ(text, "VRM acquisition fault");

    FruitCount fruit;
    // A level without guaranteed fruit is a success with the count 0. The result is false for a
    // file that is no level, such as the textures below.
    EXPECT_TRUE(Lev_CountGuaranteedFruit(folder / "a.lev", fruit));
    EXPECT_EQ(fruit.guaranteed, 0u);
    EXPECT_FALSE(Lev_CountGuaranteedFruit(folder / "a.vrm", fruit));
}

TEST(LevelReport, RoadDigestLooksAtTheRoadAlone) {
    SmallLevel level;
    const std::string road = Lev_RoadDigest(level.file());
    ASSERT_EQ(road.size(), 64u);

    SmallLevel otherOrder;  // the same road: two points have another order, and a texture is different
    otherOrder.put(SmallLevel::Vertices, SVec3{100, 0, 0});
    otherOrder.put(SmallLevel::Vertices + 16, SVec3{0, 0, 0});
    otherOrder.put(SmallLevel::Textures, u32(1));
    EXPECT_EQ(Lev_RoadDigest(otherOrder.file()), road);

    SmallLevel moved;
    // A single unit is enough to make it another road.
    moved.put(SmallLevel::Vertices, SVec3{1, 0, 0});
    EXPECT_NE(Lev_RoadDigest(moved.file()), road);

    SmallLevel broken;
    // Indexes run from 0 to VertexCount - 1, so this one is just past the end. The digest is then
    // empty instead of covering only part of the road.
    broken.put(SmallLevel::Quads, u16(SmallLevel::VertexCount));
    EXPECT_EQ(Lev_RoadDigest(broken.file()), "");
}

TEST(LevelReport, ListsWeaponCrates) {
    SmallLevel level;
    level.put(SmallLevel::Instances + offsetof(InstanceDef, position), SVec3{1, 2, 3});
    // The textures are left empty, since the crates are read from the level alone.
    LevelPair pair{level.file(), {}, {}};
    const auto crates = LevelPair_ListWeaponCrates(pair);
    ASSERT_TRUE(crates && crates->size() == 2);
    EXPECT_EQ((*crates)[0].y, 2);
    // One byte less no longer fits the lengths in the file. The result is then no list at all,
    // which differs from an empty list.
    pair.lev.pop_back();
    EXPECT_FALSE(LevelPair_ListWeaponCrates(pair));
}
