/*
 * Turns a verified package into the record that lists and race menus can use: digests, sizes, lap
 * counts, origin, title, and which races are offered or why not. The package's optional source
 * file is matched to one of four kinds, whose reader writes into the record and returns the few
 * flags that have no field there. Those flags then take part in the decisions about Relic races,
 * letters and the title. Bad source data doesn't make reading fail; the affected fields keep their
 * defaults. The steps in `PackagePresentation_Read` build on each other, so their order matters.
 */
#include "tracks/store/package_presentation.h"

#include "core/json_bounded.h"
#include "core/text.h"
#include "tracks/registry/track_registry.h"
#include "tracks/runtime/package_modes.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/manifest_fields.h"
#include "tracks/store/race_files.h"
#include "tracks/store/track_title.h"

#include <algorithm>

using Json = nlohmann::json;

static constexpr std::size_t MostSourceBytes = 4096, MostAuthorBytes = 128, MostGameBytes = 48, MostKeyBytes = 64;
static constexpr std::size_t ShortestUrl = 9, LongestUrl = 128;
static constexpr i32 MostServiceId = 100'000'000, MostId = std::numeric_limits<i32>::max();
static constexpr std::string_view s_keyCharacters = "abcdefghijklmnopqrstuvwxyz0123456789-.";

namespace {

// The flags are needed only while the record is being built, by the Relic, letter and title steps.
struct Source {  // values from the package's file "metadata/...-source.json" that InstalledRevisionRecord has no field for
    bool hasGeneratedTitle = false;
    bool excludesRelic = false, excludesLetters = false;
};

}  // namespace

// Invalid members of a source file count as missing.
static bool hasText(const Json& source, const char* name, std::size_t longest) {
    const auto value = source.find(name);
    if (value == source.end() || !value->is_string()) return false;
    const auto& text = value->get_ref<const std::string&>();
    return text.size() <= longest && Text_IsPrintable(text);
}

static std::string textOf(const Json& source, const char* name, std::size_t longest) {
    // The `[]` of a constant JSON object requires that the member exists, which `hasText` has just
    // made sure of.
    return hasText(source, name, longest) ? source[name].get<std::string>() : std::string();
}

// Returns 0 for unknown. The range is checked as i64 before the number is read as i32, so
// 3000000000 gives 0 and not a wrapped number. `largest` must therefore fit in an i32.
static i32 idOf(const Json& source, const char* name, i32 largest) {
    const auto value = source.find(name);
    const bool isId = value != source.end() && value->is_number_integer() && value->get<i64>() > 0 && value->get<i64>() <= largest;
    return isId ? value->get<i32>() : 0;
}

static std::string keyOf(const Json& source) {
    const std::string key = textOf(source, "track_key", MostKeyBytes);
    // One character outside the set drops the whole key: "Night-city" gives an empty key because
    // of its capital letter.
    return key.find_first_not_of(s_keyCharacters) == key.npos ? key : std::string();
}

static std::string urlOf(const Json& source) {
    const std::string url = textOf(source, "source_url", LongestUrl);
    const bool isPlain = std::all_of(url.begin(), url.end(), [](char c) { return c > ' ' && c < 0x7F; });
    return url.size() >= ShortestUrl && url.starts_with("https://") && isPlain ? url : std::string();
}

// Only the JSON value true counts; the number 1 and the text "true" don't.
static bool isTrue(const Json& source, const char* name) { return source.contains(name) && source[name] == true; }

static bool excludes(const Json& source, const char* what) {
    // Iterating over a JSON value that is no list yields the value itself, so "excluded": "relic"
    // works like "excluded": ["relic"].
    return source.contains("excluded") && std::ranges::any_of(source["excluded"], [what](const Json& value) { return value == what; });
}

static Source readServiceSource(const Json& file, InstalledRevisionRecord& record) {
    // A description of another version says nothing about this one, so it is ignored before
    // anything is set.
    if (file.value("version", Json()) != record.manifest.version) return {};
    record.isFromService = true;
    record.author = textOf(file, "author", MostAuthorBytes);
    const i32 track = idOf(file, "track_id", MostId), lev = idOf(file, "lev_media_id", MostId), vrm = idOf(file, "vrm_media_id", MostId);
    // The three numbers and the author are needed together. If one is missing, the package still
    // counts as coming from the service, but all its numbers stay 0.
    if (!track || !lev || !vrm || !hasText(file, "author", MostAuthorBytes)) return {};
    record.dedavTrackId = record.sourceTrackId = track;
    record.levMediaId = lev;
    record.vrmMediaId = vrm;
    record.scaMediaId = idOf(file, "sca_media_id", MostId);
    record.dedavAuthorId = idOf(file, "author_id", MostServiceId);
    record.trackKey = keyOf(file);
    // Needs `record.laps`, which must be set before the source is read. Without a usable lap
    // count, reviewed race data doesn't count.
    record.hasReviewedRaceData = record.laps && isTrue(file, "reviewed_race_data");
    return {};
}

static Source readSeedSource(const Json& file, InstalledRevisionRecord& record) {
    // Only `sourceTrackId` is set; `dedavTrackId` stays 0, which distinguishes a seed's package
    // from one with a full service description.
    record.sourceTrackId = idOf(file, "dedav_track_id", MostServiceId);
    record.dedavAuthorId = idOf(file, "dedav_author_id", MostServiceId);
    record.trackKey = keyOf(file);
    record.author = textOf(file, "author", MostAuthorBytes);
    return {};
}

static Source readPatchSource(const Json& file, InstalledRevisionRecord& record) {
    const std::string digest = textOf(file, "patch_sha256", 64);
    const Json index = file.value("bigfile_index", Json());
    // Digest and index together identify the track within a patch, so without both nothing is
    // taken from the file. Index 0 is valid here, unlike the number 0 at the service.
    if (!Hex64_IsLowerDigest(digest) || !index.is_number_integer() || index.get<i64>() < 0 || index.get<i64>() > MostId) return {};
    record.isFromPatch = true;
    record.patchSha256 = digest;
    record.archiveIndex = index;
    // A display title that is already set stops `PackageTitle_ApplyKnownTitle`, so an edited title
    // is kept even if the tables know another one.
    if (isTrue(file, "edited_title")) record.displayTitle = record.manifest.title;
    record.sourceUrl = urlOf(file);
    record.author = textOf(file, "author", MostAuthorBytes);
    return {isTrue(file, "generated_title"), excludes(file, "relic"), excludes(file, "vek_tokens")};
}

static Source readOwnSource(const Json& file, InstalledRevisionRecord& record) {
    // `game` is taken only together with a valid author.
    if (!hasText(file, "author", MostAuthorBytes)) return {};
    record.author = textOf(file, "author", MostAuthorBytes);
    record.game = textOf(file, "game", MostGameBytes);
    return {};
}

struct SourceKind {
    const char *path, *provider;
    Source (*read)(const Json& file, InstalledRevisionRecord& record);
};
// A new kind of source needs a row here and a reader. The reader may rely on a JSON object with
// schema version 1 and the right provider.
static constexpr SourceKind s_kinds[] = {
    {"metadata/dedav-source.json", "projectdedav", readServiceSource},
    {"metadata/seed-source.json", "vek-seed", readSeedSource},
    {"metadata/xdelta-source.json", "xdelta", readPatchSource},
    {"metadata/zantro-source.json", "zantro", readOwnSource},
};

static Source readSource(const VerifiedPackage& package, InstalledRevisionRecord& record) {
    const PackageFile* entry = package.manifest.file("presentation");
    if (!entry) return {};
    const Bytes data = package.file("presentation");
    const auto file = Json_ParseBounded(Text_Of(data), MostSourceBytes);
    if (!file || !file->is_object() || file->value("schema_version", Json()) != 1) return {};
    // Path and provider must both match: a file at "metadata/seed-source.json" that names "xdelta"
    // as its provider is ignored.
    for (const SourceKind& kind : s_kinds)
        if (entry->path == kind.path && file->value("provider", Json()) == kind.provider) return kind.read(*file, record);
    return {};
}

// An empty result means that the Relic race is offered. The first failed check gives the reason.
// The times are stored only at the end, so they stay 0 after a refusal: targets for 5 laps in a
// race of 3 end with "Relic lap count differs".
static std::string relicRefusal(const VerifiedPackage& package, const Source& source, InstalledRevisionRecord& record) {
    if (source.excludesRelic) return "Relic excluded";
    if (package.report.counts.timeCrates == 0) return "No time crates";
    const i32 laps = CustomPackage_GetRaceLaps(package);
    if (!laps) return "No verified lap count";
    const auto targets = CustomPackage_GetRelicTargets(package);
    if (!targets) return "No verified Relic targets";
    if (targets->laps != laps) return "Relic lap count differs";
    record.relicSapphire = targets->sapphire;
    record.relicGold = targets->gold;
    record.relicPlatinum = targets->platinum;
    return {};
}

static std::string lettersRefusal(const LevelCounts& counts, const Source& source) {
    // Each letter must occur exactly once; a second copy is refused just like a missing one.
    if (!std::ranges::all_of(counts.letters, [](u32 count) { return count == 1; })) return "No VEK letters";
    return source.excludesLetters ? "Letters excluded" : "";
}

// The title must match as well, so a table row stops applying once the manifest has another title.
static bool isGeneratedTitle(const InstalledRevisionRecord& record) {
    return std::ranges::any_of(g_knownTracks.generatedTitles, [&](const KnownPatchTitle& row) {
        return row.archiveIndex == record.archiveIndex && row.patchSha256 == record.patchSha256 && row.title == record.manifest.title;
    });
}

// Used when the level isn't recognized as a built-in track. A title that is neither generated nor
// vague stays. Otherwise the level's digest may supply a better one, and for a generated title a
// matching patch row comes before that.
static std::string titleByTables(const InstalledRevisionRecord& record, bool isGenerated) {
    std::string title = record.manifest.title;
    if (!isGenerated && std::ranges::find(g_knownTracks.vagueTitles, title) == g_knownTracks.vagueTitles.end()) return title;
    if (const auto known = KnownTracks_Find(g_knownTracks.levelTitles, record.levSha256); !known.empty()) title = known;
    if (!isGenerated) return title;
    for (const KnownPatchTitle& row : g_knownTracks.patchTitles)
        if (row.archiveIndex == record.archiveIndex && row.patchSha256 == record.patchSha256) return std::string(row.title);
    return title;
}

static std::string knownTitle(const VerifiedPackage& package, const InstalledRevisionRecord& record, bool isGenerated) {
    const std::string& ownTitle = record.manifest.title;
    // A generated title says nothing about the track, so it gives no key for the identification.
    const std::string ownKey = isGenerated ? std::string() : TrackKey_FromTitle(ownTitle);
    std::string key = ownKey, title = ownTitle;
    if (!BuiltinTrack_Identify(package.file("lev"), record.levSha256, key, title)) return titleByTables(record, isGenerated);
    // For a recognized level, the known title replaces the package's own only if that was
    // generated or names the same track, by its key or by the table of titles. Otherwise the own
    // title stays.
    const bool isSameTrack = TrackRegistry_CanonicalKey(ownKey) == key || KnownTracks_Find(g_knownTracks.titles, key) == ownTitle;
    return isGenerated || isSameTrack ? title : ownTitle;
}

static void PackageTitle_ApplyKnownTitle(const VerifiedPackage& package, InstalledRevisionRecord& record, bool isGenerated) {
    if (!record.isFromPatch || !record.displayTitle.empty()) return;
    const std::string title = knownTitle(package, record, isGenerated || isGeneratedTitle(record));
    // An unchanged title isn't stored, since `title()` falls back to the manifest's when
    // `displayTitle` is empty.
    if (title != record.manifest.title) record.displayTitle = title;
}

InstalledRevisionRecord PackagePresentation_Read(const VerifiedPackage& package) {
    InstalledRevisionRecord record;
    record.pin = package.manifest.pin;
    record.verified = true;
    record.manifest = package.manifest;
    record.levSha256 = package.report.levSha256;
    record.vrmSha256 = package.report.vrmSha256;
    record.levBytes = package.report.levBytes;
    record.vrmBytes = package.report.vrmBytes;
    record.raceReady = VerifiedPackage_CheckRaceMode(package, &record.raceRefusal);
    record.lapReady = VerifiedPackage_CheckLapMode(package, &record.lapRefusal);
    record.laps = VerifiedPackage_ReadLaps(package);
    record.hasRaceSettings = CustomPackage_GetRaceLaps(package) != 0;

    // The readers compare or copy the manifest's version and title and look at `laps`, so these
    // are set above. Everything below needs what the readers found.
    const Source source = readSource(package, record);
    // The attached music's number only fills a gap; a number from the source file comes first.
    if (!record.scaMediaId) record.scaMediaId = package.attachedMediaId;
    record.relicReason = relicRefusal(package, source, record);
    record.relicReady = record.relicReason.empty();
    record.lettersReason = lettersRefusal(package.report.counts, source);
    record.lettersReady = record.lettersReason.empty();
    PackageTitle_ApplyKnownTitle(package, record, source.hasGeneratedTitle);
    return record;
}

// The conversion keeps only the base part: pin, manifest and display title are dropped.
PackagePresentation PackagePresentation_ForPackage(const VerifiedPackage& package) { return PackagePresentation_Read(package); }
