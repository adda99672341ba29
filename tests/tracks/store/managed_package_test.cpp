/*
 * Checks how a managed package goes from a record and loose files to a ready state, and the text
 * rules around it. A sample record feeds the manifest writer and the folder scan, and the scan's
 * status supplies the paths for the next step. The small level provides files with real hashes and
 * a report to hold claims against. The last tests cover the list of mods that are off, portable
 * file names and UUIDs.
 */
#include "core/text.h"
#include "tracks/store/managed_package.h"

#include "tests/support/places.h"
#include "tests/tracks/small_level.h"
#include "tracks/store/mods_off.h"
#include "tracks/store/package_texts.h"

#include <fstream>
#include <gtest/gtest.h>

namespace fs = std::filesystem;

static void write(const std::string& path, Bytes data) {
    // The stream is a temporary, so the file is closed and complete at the end of the statement
    // and the next scan can read it. The parent folder must exist.
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(data.data()), static_cast<std::streamsize>(data.size()));
}
static void write(const std::string& path, std::string_view text) { write(path, Bytes_Of(text)); }

// The values go in by position, so a new field in the record shifts them. The seven flags stand in
// the order of the manifest's capabilities, crates to quenna_collectible. The two hashes differ so
// that swapped files would show.
static PackageRecord sampleRecord() {
    const std::string uuid = "12345678-9abc-4def-8123-456789abcdef", one(64, '1'), two(64, '2');
    return {"oak-loop", uuid, "1.0.0", "Oak Loop", "Ann", "https://x.example", "x", "v1", "v2", one, two, uuid, 7, 3, true, false, true, true,
            false,      true, false,   8,          3};
}

TEST(ManagedPackage, ManifestIsAlwaysTheSame) {
    // One path uses a backslash and one a slash; of both, only the file name may reach the
    // manifest, behind "original/".
    const std::string text = PackageManifest_FormatJson(sampleRecord(), "x\\a.lev", "/x/a.vrm");
    EXPECT_EQ(text, R"({
  "schema_version": 1,
  "id": "oak-loop",
  "package_uuid": "12345678-9abc-4def-8123-456789abcdef",
  "version": "1.0.0",
  "title": "Oak Loop",
  "authors": ["Ann"],
  "contributors": [],
  "source_url": "https://x.example",
  "license": null,
  "credits": [],
  "minimum_client_version": "v1",
  "minimum_apworld_version": "v2",
  "files": {
    "lev": {"path": "original/a.lev", "sha256": "1111111111111111111111111111111111111111111111111111111111111111"},
    "vrm": {"path": "original/a.vrm", "sha256": "2222222222222222222222222222222222222222222222222222222222222222"}
  },
  "navigation": {"uuid": "12345678-9abc-4def-8123-456789abcdef", "revision": 7},
  "capabilities": {
    "crates": true,
    "vek_letters": false,
    "relic_crates": true,
    "ai_nav": true,
    "minimap": false,
    "ghosts": true,
    "quenna_collectible": false,
    "spawns": 8,
    "checkpoints": 3,
    "ap_boxes": false
  }
}
)");
    // A space makes the file name unportable, and the writer then returns an empty text instead of
    // a manifest.
    EXPECT_EQ(PackageManifest_FormatJson(sampleRecord(), "a b.lev", "a.vrm"), "");
}

// One folder is filled step by step, and each scan must name the next thing that is wrong. The
// order of the steps matters, since each one builds on the files and the status of the one before.
TEST(ManagedPackage, ScanTellsWhatIsMissing) {
    const ScratchFolder assets;
    const std::vector<u8> lev = SmallLevel().file(), vrm = SmallVrm_Image(640, 0, 4, 4);
    PackageRecord record = sampleRecord();
    record.levSha256 = Sha256_Hex(lev);
    record.vrmSha256 = Sha256_Hex(vrm);
    ASSERT_TRUE(PackageRecord_IsValid(record));
    ManagerPackageState status;
    // Each call fills the same status again, so the paths used further down come from the latest
    // scan.
    const auto scan = [&] { return PackageOriginal_Scan(assets.path(), record, status); };
    EXPECT_EQ(scan(), ManagerState::NotInstalled);
    // This makes a folder with the name of a LEV file, which must not be taken for one.
    fs::create_directories(assets / "tracks/oak-loop/original/folder.lev");
    write(assets / "tracks/oak-loop/original/Track.LEV", "other");
    EXPECT_EQ(scan(), ManagerState::MissingFiles);
    EXPECT_EQ(status.message, "No VRM file was found in the original folder.");
    write(assets / "tracks/oak-loop/original/b.vrm", vrm);
    // The VRM is right now, but Track.LEV has other contents than the record's hash demands.
    EXPECT_EQ(scan(), ManagerState::HashMismatch);
    // Two files have the right contents and a fitting name. a.lev wins though b.lev was written
    // first, 0.lev.bak does not count in spite of its contents, and the wrong Track.LEV does no
    // harm.
    for (const char* name : {"b.lev", "a.lev", "0.lev.bak"}) write((assets / "tracks/oak-loop/original/") + name, lev);
    EXPECT_EQ(scan(), ManagerState::NeedsSetup) << status.message;
    EXPECT_EQ(Path_BaseName(status.levPath), "a.lev");
    // Valid JSON is not enough: the manifest must be the one that belongs to the record.
    write(status.manifestPath, "{}");
    EXPECT_EQ(scan(), ManagerState::ManifestInvalid);
    write(status.manifestPath, PackageManifest_FormatJson(record, status.levPath, status.vrmPath));
    EXPECT_EQ(scan(), ManagerState::Ready) << status.message;
    EXPECT_EQ(status.identity.size(), 64u);
    // Must come before the record is changed below, as it compares the record with the verified
    // status.
    EXPECT_TRUE(PackageRecord_MatchesVerified(record, status));
    // The manifest on disk still says false for this flag, yet the answer is Unsupported and not
    // ManifestInvalid.
    record.hasQuenna = true;
    EXPECT_EQ(scan(), ManagerState::Unsupported);
    record.laps = 8;
    EXPECT_FALSE(PackageRecord_IsValid(record));
}

// The result holds the claimed bits that were not confirmed, so 0 means that all is well. The
// second argument selects the claims to compare with the files.
TEST(ManagedPackage, ClaimsAreCheckedAgainstTheFiles) {
    LevelReport report;
    std::string text;
    // The report is still empty here, so even a plain claim fails.
    EXPECT_TRUE(Descriptor_CheckCapabilities(1, 1, &report, &text));
    EXPECT_EQ(text, "the track files failed the structural check");
    ASSERT_TRUE(LevelReport_AnalyseLev(SmallLevel().file(), report));
    EXPECT_EQ(Descriptor_CheckCapabilities(TrackCapability::Arcade | TrackCapability::TimeTrial, TrackCapability::Known, &report, &text), 0u);
    // The level has no relic crates, but with a selection of 0 the claim is not compared.
    EXPECT_EQ(Descriptor_CheckCapabilities(TrackCapability::Relic, 0, &report, &text), 0u);
    // Both bits come back, and the text names relic. Its numbers come from the small level: three
    // checkpoints, eight start positions and one lane.
    EXPECT_EQ(Descriptor_CheckCapabilities(TrackCapability::Relic | 0x20, TrackCapability::Known, &report, &text), TrackCapability::Relic | 0x20);
    EXPECT_EQ(text,
              "the descriptor claims relic, but the files do not have it (checkpoints 3, spawns 8, AI paths 1, relic crates 0, letters 0/0/0, fruit crates 0, "
              "loose fruit 0)");
    // An unknown bit is reported even when nothing is selected.
    Descriptor_CheckCapabilities(0x20, 0, &report, &text);
    EXPECT_TRUE(text.starts_with("the descriptor claims an unknown capability,"));
}

TEST(ModsOff, KeepsNamesInAFile) {
    const ScratchFolder folder;
    const std::string path = folder / "mods-off.txt", longest(64, 'x');
    // Mixes both line ends, a blank line, a name of the greatest length, 64, and one of 65, which
    // is too long.
    write(path, "a\r\n\r\nb\r\n" + longest + "\n" + longest + "y\n");
    ModsOffList list(path);
    EXPECT_TRUE(list.contains("a") && list.contains("b") && list.contains(longest) && !list.contains(""));
    EXPECT_TRUE(list.set("a", false));
    // Taking out a name that is not in the list counts as success.
    EXPECT_TRUE(list.set("none", false));
    EXPECT_FALSE(list.set(longest + "y", true));
    // A second list reads the file again, which proves that set saved the change.
    ModsOffList again(path);
    EXPECT_TRUE(again.contains("b") && !again.contains("a"));

    std::string many;
    for (int i = 0; i < 255; ++i) many += "mod " + std::to_string(i) + "\n";
    write(path, many);
    ModsOffList full(path);
    // This is name 256 and fills the list. The next one is refused until "mod 7" makes room.
    EXPECT_TRUE(full.set("the last", true));
    EXPECT_FALSE(full.set("one too many", true));
    EXPECT_TRUE(full.set("mod 7", false) && full.set("one more", true));
    // The folder "none" does not exist, so the list cannot be saved and set must say so.
    ModsOffList nowhere(folder / "none/mods-off.txt");
    EXPECT_FALSE(nowhere.set("a", true));
}

TEST(PackageTexts, Rules) {
    EXPECT_TRUE(FileName_IsPortable("Track-1_a.LEV"));
    for (const char* bad : {"", ".", "..", "a b", "a/b", "\u00E9"}) EXPECT_FALSE(FileName_IsPortable(bad)) << bad;
    // Capital and small hex digits are both accepted. Digits 7 and 8, "6F", become byte 3, and the
    // last two, "EF", byte 15.
    const auto uuid = Uuid_Parse("0123456F-89ab-cdef-0123-456789ABCDEF");
    ASSERT_TRUE(uuid);
    EXPECT_EQ((*uuid)[3], 0x6F);
    EXPECT_EQ((*uuid)[15], 0xEF);
    // One digit too many, a dash one place too late, and a letter that is no hex digit.
    for (const char* bad : {"0123456F-89ab-cdef-0123-456789ABCDEF0", "0123456F8-9ab-cdef-0123-456789ABCDEF", "G123456F-89ab-cdef-0123-456789ABCDEF"})
        EXPECT_FALSE(Uuid_Parse(bad)) << bad;
}
