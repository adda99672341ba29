/*
 * Checks what the game tells the player about a track: its origin, title, available modes, seed
 * description and the next step for a missing track. Most tests build a package in memory, add a
 * source file in JSON and read the resulting record; the last two also use a store on disk. The
 * tables in g_knownTracks are shared by the whole process and refer to arrays in the tests, so
 * each test that fills them restores them. Exact sentences are compared because several causes can
 * hold at once and the order of the checks decides which one is shown.
 */
#include "core/ids/archive.h"
#include "core/ids/model.h"
#include "core/refusal.h"
#include "game/engine/formats/level_format.h"
#include "tests/support/places.h"
#include "tests/support/test_level.h"
#include "tests/tracks/small_level.h"
#include "tests/tracks/store/test_package.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/package_store.h"
#include "tracks/store/seed_descriptor.h"
#include "tracks/store/seed_package.h"

#include <fstream>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using Json = nlohmann::json;

// The source files and the tables of known tracks both use this digest, so a package from
// patchSource() matches their entries.
static const std::string s_patch(64, 'b');

static Json patchSource() { return {{"schema_version", 1}, {"provider", "xdelta"}, {"patch_sha256", s_patch}, {"bigfile_index", 3}}; }

// The package is taken by value, so the added source file doesn't reach the caller's package and
// each call starts from the same content.
static InstalledRevisionRecord read(TestPackage package, const char* name, const Json& source) {
    return PackagePresentation_Read(*package.add("presentation", std::string("metadata/") + name, source.dump()).build());
}

// returns the file of a `SmallLevel` with an object of each of these models; at most two models
static std::vector<u8> levelWith(const std::vector<int>& models) {
    SmallLevel level;
    for (std::size_t i = 0; i < models.size(); ++i) {
        // A model record takes 24 bytes and an instance 64, with the pointer to its model at byte
        // 16. For i = 1 the record is at Textures + 24 and the pointer at Instances + 80.
        const u32 at = SmallLevel::Textures + 24 * u32(i), slot = SmallLevel::Instances + 64 * u32(i) + 16;
        level.put(at + offsetof(ModelRecord, id), i16(models[i]));
        level.put(slot, at);
    }
    return level.file();
}

TEST(PackagePresentation, TellsWhereAPackageCameFrom) {
    // The schema version is written as 1.0 on purpose: a number with a fraction part of zero is
    // accepted as 1.
    const Json service = {{"schema_version", 1.0}, {"provider", "projectdedav"}, {"version", "1.0.0"}, {"author", "Ann"}, {"track_id", 7},
                          {"lev_media_id", 8},     {"vrm_media_id", 9},          {"sca_media_id", 0},  {"author_id", 5},  {"track_key", "a.b"}};
    const InstalledRevisionRecord fromService = read(TestPackage(), "dedav-source.json", service);
    EXPECT_TRUE(fromService.isFromService);
    EXPECT_EQ(fromService.author, "Ann");
    EXPECT_EQ(fromService.vrmMediaId, 9);
    EXPECT_EQ(fromService.trackKey, "a.b");

    Json other = service;
    // The source file must name the package's own version, 1.0.0; otherwise none of its statements
    // are used.
    other["version"] = "1.0.1";
    EXPECT_EQ(read(TestPackage(), "dedav-source.json", other).author, "");
    EXPECT_EQ(read(TestPackage(), "seed-source.json", service).author, "") << "provider and path must pair";
    other = service;
    // A control character makes the author invalid. The ids and the track key are dropped with it,
    // so a record is never half filled from such a file.
    other["author"] = "a\tb";
    const InstalledRevisionRecord nameless = read(TestPackage(), "dedav-source.json", other);
    EXPECT_TRUE(nameless.author.empty() && !nameless.dedavTrackId && nameless.trackKey.empty()) << "a bad author spoils the file";
    EXPECT_EQ(read(TestPackage(), "dedav-source.json", Json::array()).author, "");

    Json patch = patchSource();
    patch["source_url"] = "https://" + std::string(120, 'a');
    patch["author"] = "Bob";
    EXPECT_EQ(read(TestPackage(), "xdelta-source.json", patch).sourceUrl.size(), 128u);
    // Here only the address is dropped, because it isn't https; the rest of the source file stays
    // in use.
    patch["source_url"] = "http://insecure.example";
    const InstalledRevisionRecord fromPatch = read(TestPackage(), "xdelta-source.json", patch);
    EXPECT_TRUE(fromPatch.isFromPatch && fromPatch.sourceUrl.empty());
    EXPECT_EQ(fromPatch.archiveIndex, 3);
    patch["patch_sha256"] = std::string(64, 'B');
    EXPECT_EQ(read(TestPackage(), "xdelta-source.json", patch).author, "");
}

// Each step removes one obstacle and uncovers the next, which fixes the order of the checks:
// crates, laps, targets, then equal lap counts. A later call for the same settings replaces the
// earlier one, as the change from 4 laps to 3 shows.
TEST(PackagePresentation, TellsWhyThereIsNoRelicRace) {
    TestPackage package;
    const auto reason = [](const TestPackage& p) { return PackagePresentation_Read(*p.build()).relicReason; };
    EXPECT_EQ(reason(package), "No time crates");
    EXPECT_EQ(PackagePresentation_Read(*package.build()).lettersReason, "No VEK letters");
    package.add("lev", "a.lev", levelWith({ids::Model::TimeCrate1}));
    EXPECT_EQ(reason(package), "No verified lap count");
    package.addRaceSettings(3);
    EXPECT_EQ(reason(package), "No verified Relic targets");
    package.addRelicTargets(4, 300, 200, 100);
    EXPECT_EQ(reason(package), "Relic lap count differs");
    package.addRelicTargets(3, 300, 200, 100);
    EXPECT_EQ(reason(package), "");
    EXPECT_EQ(PackagePresentation_Read(*package.build()).relicGold, 200);
    Json patch = patchSource();
    // The race is complete at this point, so the exclusion must count even when nothing else is
    // missing.
    patch["excluded"] = {"relic"};
    EXPECT_EQ(read(package, "xdelta-source.json", patch).relicReason, "Relic excluded");
}

TEST(PackagePresentation, OffersTheLettersOfALevel) {
    // A real level is needed here, because the small one has no letters and no recognized
    // checkpoints.
    const int entry = ids::Archive::level(3);
    const auto copy = [](Bytes file) { return std::vector<u8>(file.begin(), file.end()); };
    TestPackage package;
    package.add("lev", "a.lev", copy(TestLevel_File(entry + 1))).add("vrm", "a.vrm", copy(TestLevel_File(entry)));
    const auto built = package.build();
    EXPECT_EQ(built->report.of(LevelMode::VekChallenge).text, "recognized checkpoint graph and V/E/K instances detected");
    EXPECT_TRUE(PackagePresentation_Read(*built).lettersReady);
    Json patch = patchSource();
    patch["excluded"] = {"vek_tokens"};
    EXPECT_EQ(read(package, "xdelta-source.json", patch).lettersReason, "Letters excluded");
}

// Copies the tables when it is created and puts them back when the test ends, also after a failed
// ASSERT. Without it, later tests would follow references to arrays that no longer exist.
class KnownTracksForTest {
public:
    ~KnownTracksForTest() { g_knownTracks = m_before; }

private:
    const KnownTracks m_before = g_knownTracks;
};

// The tables are filled step by step to show which title wins. A title counts as replaceable once
// it is listed as generated for this patch and slot; then a title by level applies, and one given
// for the patch goes before it.
TEST(KnownTracks, GiveProperTitles) {
    const KnownTracksForTest restore;
    const TestPackage package;
    const std::string sha = package.levSha256();
    const KnownText levelKeys[] = {{sha, "oak-loop"}}, titles[] = {{"oak-loop", "Oak Loop"}}, levelTitles[] = {{sha, "Oak Loop 2"}};
    const KnownPatchTitle generated[] = {{s_patch, 3, "Maple Circuit"}}, proper[] = {{s_patch, 3, "Old Oak"}};
    const auto title = [&] { return read(package, "xdelta-source.json", patchSource()).title(); };
    EXPECT_EQ(title(), "Maple Circuit");
    g_knownTracks.titles = titles;
    g_knownTracks.levelKeys = levelKeys;
    EXPECT_EQ(title(), "Maple Circuit") << "a title of its own stays";
    g_knownTracks.generatedTitles = generated;
    EXPECT_EQ(title(), "Oak Loop");
    g_knownTracks.levelKeys = {};
    g_knownTracks.levelTitles = levelTitles;
    EXPECT_EQ(title(), "Oak Loop 2");
    g_knownTracks.patchTitles = proper;
    EXPECT_EQ(title(), "Old Oak");
}

TEST(KnownTracks, FindFilesByTheirDigests) {
    const KnownTracksForTest restore;
    const std::string a(64, 'a'), b(64, 'b'), c(64, 'c'), otherPatch(64, 'd');
    const KnownTrackFiles files[] = {{KnownSource::TrackService, a, b, "", "", "", 0, 4, 5, 6},
                                     {KnownSource::DiscPatch, a, c, "One", s_patch, "", 3, 0, 0, 0},
                                     {KnownSource::DiscPatch, a, c, "One", s_patch, "", 4, 0, 0, 0},
                                     {KnownSource::DiscPatch, a, c, "Two", otherPatch, "", 3, 0, 0, 0}};
    g_knownTracks.files = files;
    // Capitals in the digest make no difference, and an empty VRM digest matches any VRM. The
    // pointer shows that the table's own entry is returned, not a copy.
    EXPECT_EQ(BuiltinPins_FindByDigest(std::string(64, 'A'), "").files, &files[0]);
    // "One" has two entries in the same patch, for slots 3 and 4, and isn't repeated; only the
    // other patch is added.
    EXPECT_EQ(BuiltinPins_FindByDigest(a, "", true).alsoIn, "Two");
    // A matching LEV isn't enough when a VRM digest is given.
    EXPECT_FALSE(BuiltinPins_FindByDigest(a, a).files);
    DedavProvenance provenance;
    EXPECT_TRUE(BuiltinPins_RetailIdentity(a, b, provenance));
    EXPECT_EQ(provenance.vrmMediaId, 6);
    // This pair is known from a disc patch only, which has no media ids to give.
    EXPECT_FALSE(BuiltinPins_RetailIdentity(a, c, provenance));
}

TEST(SeedDescriptor, DescribesAnInstalledTrack) {
    const ScratchFolder assets;
    const std::string store = PackageStore_Folder(assets.path());
    TestPackage package;
    package.title = std::string(127, 'a') + "\u6771";
    package.add("lev", "a.lev", levelWith({ids::Model::TimeCrate1, ids::Model::FruitCrate}));
    package.addRaceSettings(3).addRelicTargets(3, 300, 200, 100);
    package.add("presentation", "metadata/seed-source.json",
                R"({"schema_version":1,"provider":"vek-seed","track_key":"maple-circuit-2025-1.0.0","author":"Ann"})");
    package.writeTo(store);
    // The pin is computed anew at each call. After the package is changed below, this therefore
    // reads the new folder and not the first one.
    const auto describe = [&](const std::string& key) {
        const PackageHolder stored = PackageFolder_LoadVerified(PackageStore_PackageFolder(assets.path(), package.pin()), package.pin());
        if (!stored) throw Refusal("not stored");
        return SeedDescriptor_Of(*stored, key);
    };
    const SeedDescriptor descriptor = describe("");
    // The version at the end of the track key is cut off, and the year before it stays.
    EXPECT_EQ(descriptor.key, "maple-circuit-2025");
    const Json json = Json::parse(descriptor.json);
    // Parsing and writing again sorts the keys and removes blanks, so equality shows that the text
    // already has this fixed form.
    EXPECT_EQ(json.dump(), descriptor.json);
    EXPECT_EQ(json["id"], "package/maple-circuit-2025/1.0.0");
    // The last character takes three bytes in UTF-8, which would make 130. It is left out whole,
    // since cutting inside it would give invalid text.
    EXPECT_EQ(json["display_name"], std::string(127, 'a'));
    EXPECT_EQ(json["laps"], 3);
    EXPECT_EQ(json["relic_targets"]["gold"], 200);
    EXPECT_EQ(json["capabilities"]["relic"], true);
    EXPECT_EQ(json["capabilities"]["checkpoints"], 3);
    EXPECT_EQ(json["files"][1]["format"], "vek-vrm");

    package.addRaceSettings(9);
    package.writeTo(store);
    const SeedDescriptor withoutLaps = describe("own-key");
    // Nine laps aren't accepted, so the field is absent from the JSON instead of holding a wrong
    // number.
    EXPECT_FALSE(withoutLaps.hasLaps);
    EXPECT_EQ(withoutLaps.json.find("\"laps\""), std::string::npos);
    std::string refusal;
    // The blank and the capital make this key invalid; a refusal is thrown and no key is made up
    // in its place.
    Refusal_Catch(&refusal, [&] { return describe("No key").hasLaps; });
    EXPECT_EQ(refusal, "Installed track key and revision do not fit a seed descriptor");
}

TEST(SeedPackage, TellsThePlayerWhatToDo) {
    const KnownTracksForTest restore;
    const ScratchFolder assets;
    const TestPackage package;
    const auto built = package.build();
    SeedTrack track = {"oak-loop", "Oak Loop", "1.0.0", package.levSha256(), package.vrmSha256(), built->report.levBytes, built->report.vrmBytes, true};
    ManagerPackageState status;
    // Track and status are captured by reference, so changes made to them between the checks count
    // in the next one.
    const auto check = [&] {
        SeedPackage_CheckInstalledFiles(assets.path(), "oak-loop", track, status);
        return status.message;
    };
    // The first letter is missing because it is a capital at the start of the message and small
    // after "Or ".
    const std::string byHand = "ut the LEV and VRM of Oak Loop 1.0.0 in assets/tracks/oak-loop/original, then Rescan.";
    EXPECT_EQ(check(), "P" + byHand);
    SeedPackage_ScanNamed(assets.path(), "oak-loop", "2.0.0", track, status);
    EXPECT_EQ(status.message, "Put the LEV and VRM of Oak Loop 1.0.0 in assets/tracks/oak-loop-2.0.0/original, then Rescan.") << "the folder that is searched";
    const std::string otherPatch(64, 'e');
    const KnownTrackFiles files[] = {{KnownSource::DiscPatch, track.levSha256, track.vrmSha256, "Oaks", s_patch, "https://x.example", 3, 0, 0, 0},
                                     {KnownSource::DiscPatch, track.levSha256, track.vrmSha256, "Trees", otherPatch, "", 3, 0, 0, 0}};
    g_knownTracks.files = files;
    const KnownTrackFiles service[] = {{KnownSource::TrackService, track.levSha256, track.vrmSha256, "", "", "", 0, 4, 5, 6}};
    g_knownTracks.files = service;
    EXPECT_EQ(check(), "Download from Project Dedav. Or p" + byHand);
    g_knownTracks.files = files;
    // Only the host of the address is shown, and a second patch with the same files is named after
    // the first.
    EXPECT_EQ(check(), "Import Oaks (slot 3) from x.example. Also in Trees. Or p" + byHand);
    package.writeTo(PackageStore_Folder(assets.path()));
    // An installed package goes before every hint on how to get the track, though the table still
    // lists its sources.
    EXPECT_EQ(check(), "Oak Loop 1.0.0 is installed from the Mods menu.");
    EXPECT_EQ(status.levSha256, track.levSha256);

    DedavProvenance provenance;
    // A disc patch offers nothing to download directly; the entry of the track service does, with
    // its media ids.
    EXPECT_FALSE(RelicRace_LocateDownload(assets.path(), track, provenance, status));
    g_knownTracks.files = service;
    EXPECT_TRUE(RelicRace_LocateDownload(assets.path(), track, provenance, status));
    EXPECT_EQ(provenance.levMediaId, 5);
    EXPECT_EQ(status.folder, assets / "tracks/oak-loop");
    std::filesystem::create_directories(assets / "tracks/oak-loop/original");
    std::ofstream(assets / "tracks/oak-loop/original/Oak Loop (1).lev") << "as a browser names it";
    EXPECT_EQ(check(), "\"Oak Loop (1).lev\" can't have blanks, brackets or accents in its name. Rename it, then Rescan.");
    // Now there are a LEV and a VRM with usable names but other content, so the message turns from
    // the name to the content.
    for (const char* name : {"a.lev", "a.vrm"}) std::ofstream((assets / "tracks/oak-loop/original/") + name) << "other";
    EXPECT_EQ(check(), "The LEV or VRM in assets/tracks/oak-loop/original is not Oak Loop 1.0.0 as this seed pins it.");
    for (const char* role : {"lev", "vrm"}) std::ofstream((assets / "tracks/oak-loop/original/track.") + role) << Text_Of(built->file(role));
    // 65 << 20 is 65 MiB. The wrong file is now also huge, and it must not keep the right pair
    // beside it from being found.
    std::filesystem::resize_file(assets / "tracks/oak-loop/original/a.lev", 65 << 20);
    EXPECT_EQ(check(), "Oak Loop 1.0.0 files match the seed.") << "whatever others have put beside them";
    // A length of zero can't describe a LEV, so the seed is refused before the matching files are
    // considered.
    track.levBytes = 0;
    EXPECT_EQ(check(), "The seed's package descriptor is unusable.");
    // Key and version form a folder name, and "../b" would lead out of the tracks folder.
    EXPECT_EQ(SeedPackage_ScanNamed(assets.path(), "a", "../b", track, status), ManagerState::Unsupported);
}
