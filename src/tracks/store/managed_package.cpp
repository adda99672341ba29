/*
 * Decides whether an installed track is the one that its PackageRecord describes.
 * PackageOriginal_Scan leads through the steps: build the paths, find the LEV and VRM by digest,
 * compare the fruit count, then compare manifest.json with text generated from the record. A step
 * runs only if the one before it succeeded, and they share one ManagerPackageState, which
 * PackagePaths_Build clears first. Apart from that scan, Descriptor_CheckCapabilities compares the
 * abilities that a descriptor claims with a report on the level files.
 */
#include "tracks/store/managed_package.h"

#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include "tracks/store/package_texts.h"

#include <algorithm>
#include <bit>
#include <cerrno>
#include <cstdarg>

static constexpr std::size_t MostManifestText = 4095, MostMessage = 255, LongestPath = 1023;
static constexpr u32 MostLaps = 7, MostStartPositions = 8, MostCheckpoints = 255;

// The texts must be JSON-safe because PackageManifest_FormatJson puts them between quotes without
// escaping them, and the key must be a slug because it becomes a folder name. Digests may have
// capital letters, since they are lowered before the check. Counts start at 1, so a record with 0
// laps is refused, as is one with 8.
bool PackageRecord_IsValid(const PackageRecord& r) {
    const std::string* const texts[] = {&r.version, &r.title, &r.author, &r.sourceUrl, &r.sourceName, &r.minimumClientVersion, &r.minimumApworldVersion};
    const auto isDigest = [](const std::string& text) { return Hex64_IsLowerDigest(Str_Lower(text)); };
    const auto isWithin = [](u32 value, u32 most) { return value >= 1 && value <= most; };
    return Text_IsSlug(r.key) && std::ranges::all_of(texts, [](const std::string* text) { return Text_IsJsonSafe(*text); }) && Uuid_IsCanonical(r.uuid) &&
           Uuid_IsCanonical(r.navigationUuid) && isDigest(r.levSha256) && isDigest(r.vrmSha256) && r.navigationRevision && isWithin(r.laps, MostLaps) &&
           isWithin(r.startPositions, MostStartPositions) && isWithin(r.checkpoints, MostCheckpoints);
}

const char* ManagerState_Name(int state) {
    // The position in this list is the number of the state, so the order must follow the enum
    // ManagerState. With 13 names, 12 gives "Grid refused", while 13 and negative numbers give
    // "Unknown".
    static constexpr const char* Names[] = {"Not Installed",    "Verifying",     "Missing Files", "Hash Mismatch",        "Verified - Finish Setup",
                                            "Manifest Invalid", "Ready",         "Unsupported",   "Incompatible Version", "I/O Error",
                                            "Load failed",      "Path too long", "Grid refused"};
    return state >= 0 && state < static_cast<int>(std::size(Names)) ? Names[state] : "Unknown";
}

// Returns the state it sets, so that a check can report and return in one statement. The text is
// cut after 255 bytes. It's formatted in a local buffer first, so an argument may point into the
// old `status.message`.
ManagerState StatusMsg_Set(ManagerPackageState& status, ManagerState state, const char* format, ...) {
    char message[MostMessage + 1];
    std::va_list args;
    va_start(args, format);
    std::vsnprintf(message, sizeof message, format, args);
    va_end(args);
    status.message = message;
    return status.state = state;
}

bool PackagePaths_Build(const std::string& assets, const PackageRecord& record, ManagerPackageState& status) {
    // Version 1.0.2 of Wee Rex Park keeps its old folder name.
    const bool isFirstEdition = record.uuid == "2c7c7846-2ead-5b8f-a218-beca5792106e" && record.version == "1.0.2";
    const std::string tracks = Path_Join(assets, "tracks");
    // Clears the results of an earlier scan, so that no old digest, identity or message survives a
    // failure further on.
    status = {};
    status.folder = Path_Join(tracks, isFirstEdition ? "wee-rex-park-1.0.2" : record.key);
    status.levPath = Path_Join(status.folder, "original/track.lev");
    status.vrmPath = Path_Join(status.folder, "original/track.vrm");
    status.manifestPath = Path_Join(status.folder, "manifest.json");
    status.yamlPath = Path_Join(tracks, "custom_tracks.generated.yaml");
    // `vrmPath` needs no check of its own, since at this point it is as long as `levPath`: only
    // the extension differs.
    const bool fits = !status.folder.empty() && std::max({status.levPath.size(), status.manifestPath.size(), status.yamlPath.size()}) <= LongestPath;
    if (!fits) StatusMsg_Set(status, ManagerState::IoError, "Installed-content path is empty or too long.");
    return fits;
}

namespace {
struct PinnedFile {    // what a search for a pinned file in a folder has found
    std::string path;  // empty: the pinned file wasn't found
    u64 bytes = 0;
    int candidates = 0;
    std::string oddName;  // name of a file that was skipped because this name has blanks, accents or other unusual characters
    bool hasUnreadable = false;
};
}  // namespace

static bool File_Sha256(const std::string& path, std::string& sha256, u64& bytes) {  // false for a file that is empty, too large or unreadable
    constexpr std::size_t Most = 64 << 20;
    const auto data = File_ReadLinked(path, Most);
    bytes = data ? data->size() : 0;
    sha256 = bytes ? Sha256_Hex(*data) : "";
    // A size of 0 becomes false here. It stands for an empty file as well as for one that couldn't
    // be read or is above the 64 MiB limit.
    return bytes;
}

bool File_HasSha256(const std::string& path, std::string_view pinned) {
    std::string sha256;
    u64 bytes = 0;
    return File_Sha256(path, sha256, bytes) && Sha256Hex_Equals(pinned, sha256);
}

// The name must be longer than the extension: "a.LEV" matches ".lev", but a file called just
// ".lev" doesn't.
static bool hasExtension(std::string_view name, std::string_view extension) {
    return name.size() > extension.size() && Str_EqualsNoCase(name.substr(name.size() - extension.size()), extension);
}

static bool Folder_FindPinnedFile(const std::string& folder, std::string_view extension, std::string_view pinned, PinnedFile& found) {
    std::vector<PlatEntry> entries;
    found = {};
    // A folder that doesn't exist counts as searched, with no candidates, so that the caller can
    // report a track that isn't installed and not an I/O error. `errno` must be read before
    // another call can change it.
    if (!Plat_ListDir(folder, entries)) return errno == ENOENT || errno == ENOTDIR;
    // Sorting by name makes the outcome independent of the order in which the system lists the
    // folder, both for the choice between identical files and for the name kept in `oddName`.
    std::sort(entries.begin(), entries.end(), [](const PlatEntry& a, const PlatEntry& b) { return a.name < b.name; });
    for (const PlatEntry& entry : entries) {
        if (entry.kind == PlatKind::Folder || !hasExtension(entry.name, extension)) continue;
        // Such a file isn't counted or hashed, even if its content would match. Its name is kept,
        // so that PinnedFiles_Find can ask the player to rename it.
        if (!FileName_IsPortable(entry.name)) {
            found.oddName = entry.name;
            continue;
        }
        found.candidates++;
        const std::string path = Path_Join(folder, entry.name);
        std::string sha256;
        u64 bytes;
        // An empty file can't be hashed either, but it's merely a candidate with the wrong
        // content. Only a file with a known size above 0 is marked as unreadable.
        if (!File_Sha256(path, sha256, bytes))
            found.hasUnreadable |= File_Size(path).value_or(0) > 0;
        else if (Sha256Hex_Equals(pinned, sha256)) {  // one file with the pinned content is enough, even if other files can't be read
            found.path = path;
            found.bytes = bytes;
            found.hasUnreadable = false;
            return true;
        }
    }
    return true;
}

// Needs both files. The order of the checks decides which message the player gets, from trouble
// with the disk to wrong content. NotInstalled and HashMismatch are returned without a message,
// which the caller has to add.
ManagerState PinnedFiles_Find(const std::string& original, const std::string& levSha256, const std::string& vrmSha256, const std::string& shown,
                              ManagerPackageState& status) {
    PinnedFile lev, vrm;
    if (!Folder_FindPinnedFile(original, ".lev", levSha256, lev) || !Folder_FindPinnedFile(original, ".vrm", vrmSha256, vrm))
        return StatusMsg_Set(status, ManagerState::IoError, "Could not scan the original track folder.");
    // This comes before the comparison of digests, because a file that couldn't be read may be the
    // right one, and "Hash Mismatch" would then mislead the player.
    if (lev.hasUnreadable || vrm.hasUnreadable) return StatusMsg_Set(status, ManagerState::IoError, "One or more candidate track files could not be read.");
    // An odd name matters only if there is no other candidate of its kind. With "my track.lev"
    // beside a portable .lev file, the search goes on with the latter.
    for (const PinnedFile* const file : {&lev, &vrm})
        if (!file->candidates && !file->oddName.empty())
            return StatusMsg_Set(status, ManagerState::MissingFiles, "\"%s\" can't have blanks, brackets or accents in its name. Rename it, then Rescan.",
                                 file->oddName.c_str());
    if (!lev.candidates && !vrm.candidates) return status.state = ManagerState::NotInstalled;
    if (!lev.candidates || !vrm.candidates)
        return StatusMsg_Set(status, ManagerState::MissingFiles, "No %s file was found in %s.", lev.candidates ? "VRM" : "LEV", shown.c_str());
    if (lev.path.empty() || vrm.path.empty()) return status.state = ManagerState::HashMismatch;
    // The names that were found replace the default track.lev and track.vrm. The manifest is
    // generated from these paths, so it has the real names.
    status.levPath = lev.path;
    status.vrmPath = vrm.path;
    status.levSha256 = Str_Lower(levSha256);
    status.vrmSha256 = Str_Lower(vrmSha256);
    status.levBytes = lev.bytes;
    status.vrmBytes = vrm.bytes;
    return status.state = ManagerState::Ready;
}

// checkManifest compares this text byte for byte with the file on disk, so spaces, line breaks and
// the order of entries are part of the format: a change to them makes existing manifests invalid.
// The result is empty if a file name isn't portable or the text is longer than 4095 bytes.
std::string PackageManifest_FormatJson(const PackageRecord& r, const std::string& levPath, const std::string& vrmPath) {
    const std::string lev(Path_BaseName(levPath)), vrm(Path_BaseName(vrmPath));
    if (!FileName_IsPortable(lev) || !FileName_IsPortable(vrm)) return {};
    std::string text = "{\n  \"schema_version\": 1,\n";
    // Puts a comma after each entry, so something must follow the last call. The capabilities
    // block does, and it's written by hand to end without a comma.
    const auto line = [&text](const char* name, const std::string& value) { text += std::string("  \"") + name + "\": " + value + ",\n"; };
    const auto quoted = [](const std::string& value) { return "\"" + value + "\""; };
    line("id", quoted(r.key));
    line("package_uuid", quoted(r.uuid));
    line("version", quoted(r.version));
    line("title", quoted(r.title));
    line("authors", "[" + quoted(r.author) + "]");
    line("contributors", "[]");
    line("source_url", quoted(r.sourceUrl));
    line("license", "null");
    line("credits", "[]");
    line("minimum_client_version", quoted(r.minimumClientVersion));
    line("minimum_apworld_version", quoted(r.minimumApworldVersion));
    // The digest keeps the letter case of the record, so a record that changes only this case no
    // longer matches a manifest written before.
    const auto file = [&](const std::string& name, const std::string& sha256) {
        return "{\"path\": " + quoted("original/" + name) + ", \"sha256\": " + quoted(sha256) + "}";
    };
    line("files", "{\n    \"lev\": " + file(lev, r.levSha256) + ",\n    \"vrm\": " + file(vrm, r.vrmSha256) + "\n  }");
    line("navigation", "{\"uuid\": " + quoted(r.navigationUuid) + ", \"revision\": " + std::to_string(r.navigationRevision) + "}");

    const std::pair<const char*, bool> flags[] = {
        {"crates", r.hasCrates},   {"vek_letters", r.hasLetters}, {"relic_crates", r.hasRelicCrates}, {"ai_nav", r.hasLanes},
        {"minimap", r.hasMinimap}, {"ghosts", r.hasGhosts},       {"quenna_collectible", r.hasQuenna}};
    text += "  \"capabilities\": {\n";
    for (const auto& [name, value] : flags) text += std::string("    \"") + name + "\": " + (value ? "true" : "false") + ",\n";
    text += "    \"spawns\": " + std::to_string(r.startPositions) + ",\n    \"checkpoints\": " + std::to_string(r.checkpoints) + ",\n";
    text += "    \"ap_boxes\": false\n  }\n}\n";
    return text.size() <= MostManifestText ? text : std::string();
}

std::string PackageIdentity_Digest(const PackageRecord& record, const ManagerPackageState& status) {
    const std::string text = PackageManifest_FormatJson(record, status.levPath, status.vrmPath);
    // The manifest doesn't contain the number of laps, so it's added before hashing. Two records
    // that differ only in 3 and 5 laps have the same manifest but end in "laps:3" and "laps:5",
    // and so get different identities.
    return text.empty() ? text : Sha256_Hex(Bytes_Of(text + "\nlaps:" + std::to_string(record.laps)));
}

static ManagerState checkManifest(const PackageRecord& record, ManagerPackageState& status) {
    const std::string wanted = PackageManifest_FormatJson(record, status.levPath, status.vrmPath);
    if (wanted.empty()) return StatusMsg_Set(status, ManagerState::Unsupported, "The package manifest is too large for manager-light.");
    FileError reason;
    // The limit is that of the generated text, so a longer file couldn't match anyway. Only a
    // missing file leads to NeedsSetup; one that can't be read or is too long is reported as
    // invalid.
    const auto present = File_ReadWhole(status.manifestPath, MostManifestText, &reason);
    if (!present && reason == FileError::Missing)
        return StatusMsg_Set(status, ManagerState::NeedsSetup, "Files verified. Finish Setup will create the local manifest.");
    if (!present) return StatusMsg_Set(status, ManagerState::ManifestInvalid, "manifest.json is unreadable or too large.");
    // The comparison is of bytes, not of JSON values: the same entries with other spacing or
    // without the final line break don't pass.
    if (!std::ranges::equal(*present, Bytes_Of(wanted)))
        return StatusMsg_Set(status, ManagerState::ManifestInvalid, "manifest.json does not match the current release package registry; Verify can repair it.");
    status.identity = PackageIdentity_Digest(record, status);
    if (status.identity.empty()) return StatusMsg_Set(status, ManagerState::Unsupported, "Could not bind verified package identity.");
    return StatusMsg_Set(status, ManagerState::Ready, "%s %s is verified and ready.", record.title.c_str(), record.version.c_str());
}

static ManagerState checkFruit(const PackageRecord& record, ManagerPackageState& status) {
    status.isFruitKnown = Lev_CountGuaranteedFruit(status.levPath, status.fruit);
    if (!status.isFruitKnown)
        return StatusMsg_Set(status, ManagerState::IoError,
                             "The LEV verified but its instance table could not be read, so this track's Quenna capability is unknown.");
    const FruitCount& fruit = status.fruit;
    // Both directions count. A record that promises Quenna needs enough fruit in the level, and a
    // level with enough fruit is refused if its record says there is no Quenna.
    if (fruit.isEnough == record.hasQuenna) return checkManifest(record, status);
    return StatusMsg_Set(status, ManagerState::Unsupported,
                         "%s %s measures %u guaranteed Quenna (%u fruit crates, %u loose) but the registry says quenna_collectible=%d.", record.title.c_str(),
                         record.version.c_str(), fruit.guaranteed, fruit.crates, fruit.loose, record.hasQuenna);
}

ManagerState PackageOriginal_Scan(const std::string& assets, const PackageRecord& record, ManagerPackageState& status) {
    if (!PackagePaths_Build(assets, record, status)) return status.state;
    // Only Ready, which here means that both digests match, leads on to the fruit and the
    // manifest, and those may still change the state. The other results that reach `default`
    // already have their message.
    switch (PinnedFiles_Find(Path_Join(status.folder, "original"), record.levSha256, record.vrmSha256, "the original folder", status)) {
    case ManagerState::NotInstalled:
        return StatusMsg_Set(status, ManagerState::NotInstalled, "Download from Dedav, or add the LEV and VRM to original, then Rescan.");
    case ManagerState::HashMismatch:
        return StatusMsg_Set(status, ManagerState::HashMismatch, "The LEV or VRM does not match %s %s from the official source.", record.title.c_str(),
                             record.version.c_str());
    case ManagerState::Ready: return checkFruit(record, status);
    default: return status.state;
    }
}

bool PackageRecord_MatchesVerified(const PackageRecord& record, const ManagerPackageState& status) {
    // Ready tells only that the files matched the record used for the scan. The digests are
    // compared again, so that a state from another record or an earlier revision with other files
    // isn't accepted.
    return PackageRecord_IsValid(record) && status.state == ManagerState::Ready && Sha256Hex_Equals(record.levSha256, status.levSha256) &&
           Sha256Hex_Equals(record.vrmSha256, status.vrmSha256);
}

void CustomTracks_LogManagerState(const char* reason, const ManagerPackageState& status) {
    // The precisions limit the length of the log line: 32 bytes each for reason and state, 240 for
    // the message and 360 for the folder.
    ApLog_Print("[CustomTracks] manager %.32s: %.32s; %.240s; folder=\"%.360s\"\n", reason, ManagerState_Name(static_cast<int>(status.state)),
                status.message.empty() ? "no detail" : status.message.c_str(), status.folder.empty() ? "unresolved" : status.folder.c_str());
}

// Relic race and VEK challenge count only with the verdict Detected; any other verdict leaves
// their bit unset. The other three bits come from the report's own readiness and fruit checks.
static u32 capabilitiesOf(const LevelReport& report) {
    const auto has = [&](LevelMode mode) { return report.of(mode).verdict == LevelVerdict::Detected; };
    return (LevelReport_IsLapReady(&report) ? TrackCapability::TimeTrial : 0) | (LevelReport_IsRaceReady(&report) ? TrackCapability::Arcade : 0) |
           (has(LevelMode::RelicRace) ? TrackCapability::Relic : 0) | (has(LevelMode::VekChallenge) ? TrackCapability::VekTokens : 0) |
           (LevelReport_HasEnoughFruit(report) ? TrackCapability::Quenna : 0);
}

// Returns the claimed bits that the files don't bear out, so 0 means that the claims hold. `error`
// may be null, and is emptied first so that no old text remains after a success.
u32 Descriptor_CheckCapabilities(u32 claimed, u32 checked, const LevelReport* report, std::string* error) {
    if (error) error->clear();
    if (!report || !report->filesPassed) {
        if (error) *error = "the track files failed the structural check";
        // Without a usable report every claim fails. If nothing was claimed, all known bits are
        // returned instead, so that this failure can't be taken for a success.
        return claimed ? claimed : TrackCapability::Known;
    }
    static constexpr const char* Names[] = {"time_trial", "arcade", "relic", "vek_tokens", "quenna"};
    // A claimed bit is tested if it's in `checked` or isn't a known capability. Say bits 0 and 2
    // are claimed, only bit 0 is in `checked`, and the files have neither: the result is bit 0,
    // and the known bit 2 is passed over.
    const u32 missing = claimed & (checked | ~TrackCapability::Known) & ~capabilitiesOf(*report);
    if (!missing || !error) return missing;
    const LevelCounts& c = report->counts;
    // Only the lowest missing bit is named, so the names must be in the order of the bits. Missing
    // bits 2 and 4 give index 2, "relic"; bit 5 or above is past the list and gives "an unknown
    // capability". `missing` isn't 0 here, so the index is at most 31.
    const std::size_t lowest = static_cast<std::size_t>(std::countr_zero(missing));
    char text[320];
    std::snprintf(text, sizeof text,
                  "the descriptor claims %s, but the files do not have it (checkpoints %u, spawns %u, AI paths %u, relic crates %u, letters %u/%u/%u, fruit "
                  "crates %u, loose fruit %u)",
                  lowest < std::size(Names) ? Names[lowest] : "an unknown capability", c.checkpoints, c.startPositions, c.lanes, c.timeCrates, c.letters[0],
                  c.letters[1], c.letters[2], c.fruitCrates, c.looseFruit);
    *error = text;
    return missing;
}
