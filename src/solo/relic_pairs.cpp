/*
 * Adds the relic race of another revision to a track's descriptor, by matching the track's lev and
 * vrm pins against known pairs of race files and relic files. `SoloTracks_WithRelicFiles` runs the
 * whole sequence: it loads the pairs, lets `SoloTracks_AddRelicFiles` write the relic fields,
 * looks for installed packages with those files, and settles the revision. Later steps read the
 * fields that earlier ones wrote, so the order matters. A pair takes part in a match only if
 * `RelicPair_IsUsable` accepts it.
 */
#include "solo/relic_pairs.h"
#include "psx/disc/assets.h"
#include "solo/runtime_events.h"
#include "solo/runtime_files.h"
#include "solo/solo_folder.h"
#include "solo/track_pins.h"
#include "tracks/runtime/lev_file.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/package_store.h"

#include <algorithm>

using nlohmann::json;
using RelicPair = PinnedTrackRevision;

static RelicPair venuePair() {  // `g_knownTracks` has the digests of the track's files, but not their sizes
    constexpr u32 RaceLevel = 2'484'904, RelicLevel = 2'490'444, Pictures = 458'808;
    // The targets count 960 units to the second, like `OneHour` in `RelicPair_IsUsable`: 182,400
    // is 190 s, 139,200 is 145 s and 100,800 is 105 s.
    RelicPair pair = {
        .key = "malgrim-vortex", .raceRevision = "1.1.5", .relicRevision = "1.1.6", .race = {}, .relic = {}, .targets = {0, 182'400, 139'200, 100'800}};
    const auto& editions = g_knownTracks.venuePairs;
    // With fewer than two editions both sides stay equal, so `RelicPair_IsUsable` refuses the pair
    // and the lookups skip it.
    if (editions.size() < 2) return pair;
    pair.race = {std::string(editions[0].levSha256), std::string(editions[0].vrmSha256), RaceLevel, Pictures};
    pair.relic = {std::string(editions[1].levSha256), std::string(editions[1].vrmSha256), RelicLevel, Pictures};
    return pair;
}

// The built-in pair comes first, and `findPair` returns the first usable match, so it wins over a
// registry pair with the same files.
std::vector<RelicPair> SoloTracks_LoadRelicPairs() {
    std::vector<RelicPair> pairs = {venuePair()};
    for (RelicPair& pair : TrackRegistry_CopyPinnedRevisions()) pairs.push_back(std::move(pair));
    return pairs;
}

static bool areUsable(const TrackFilePair& files) {
    const auto fits = [](u32 bytes, std::size_t most) { return bytes >= 1 && bytes <= most; };
    return Hex64_IsLowerDigest(files.levSha256) && Hex64_IsLowerDigest(files.vrmSha256) && fits(files.levBytes, MostLevBytes) &&
           fits(files.vrmBytes, MostVrmBytes);
}

// The two sides must differ in at least one digest, or they would be the same track. Only the
// sapphire target is compared with the limit here, which is 3600 * 960 = 3,456,000 units.
bool RelicPair_IsUsable(const RelicPair& pair) {
    constexpr i32 OneHour = 3600 * 960;
    const bool isTwoTracks = pair.race.levSha256 != pair.relic.levSha256 || pair.race.vrmSha256 != pair.relic.vrmSha256;
    return areUsable(pair.race) && areUsable(pair.relic) && isTwoTracks && pair.targets.hasTargets() && pair.targets.sapphire <= OneHour;
}

// `side` picks the half that is compared, so one search serves both race files and relic files.
// The result points into `pairs` and is valid only while that vector stays unchanged.
static const RelicPair* findPair(const std::vector<RelicPair>& pairs, TrackFilePair RelicPair::*side, const TrackFilePair& files) {
    const auto found = std::ranges::find_if(pairs, [&](const RelicPair& pair) { return pair.*side == files && RelicPair_IsUsable(pair); });
    return found == pairs.end() ? nullptr : &*found;
}

bool SoloTracks_IsRelicPairOf(const json& relic, const json& race) {
    const auto relicFiles = SoloTracks_ReadLevVrmPins(relic), raceFiles = SoloTracks_ReadLevVrmPins(race);
    if (!relicFiles || !raceFiles) return false;
    // Both halves must match within one pair; the relic files of one pair and the race files of
    // another don't belong together.
    const auto isIt = [&](const RelicPair& pair) { return pair.relic == *relicFiles && pair.race == *raceFiles && RelicPair_IsUsable(pair); };
    return std::ranges::any_of(SoloTracks_LoadRelicPairs(), isIt);
}

// Later steps rely on these checks. `laps` must be known to exist before it is read with [], which
// isn't allowed for a missing key of a const object, and `add` needs an object in `capabilities`
// to write into. A `reviewedLaps` of 0 accepts any lap count.
static const char* whyNotAdded(const json& descriptor, const RelicPair& pair) {  // null: the relic race can be added
    const json& capabilities = Json_Member(descriptor, "capabilities");
    if (descriptor.contains("relic_files")) return "it already names a Relic pair";
    if (!descriptor.contains("laps")) return "it waits for its lap count";
    if (pair.reviewedLaps && descriptor["laps"] != pair.reviewedLaps) return "its laps differ from the reviewed Relic Race";
    if (!capabilities.is_object()) return "it has no capabilities";
    if (Json_Member(capabilities, "relic") == json(true) || descriptor.contains("relic_targets")) return "its race file has a Relic Race of its own";
    return nullptr;
}

static json filesOf(const TrackFilePair& files) {
    const auto file = [](const char* role, const std::string& sha256, u32 bytes) {
        return json{{"role", role}, {"sha256", sha256}, {"bytes", bytes}, {"format", std::string("vek-") + role}, {"format_version", 1}};
    };
    return json::array({file("lev", files.levSha256, files.levBytes), file("vrm", files.vrmSha256, files.vrmBytes)});
}

// A revision counts as plain if a descriptor file name can be made from it; the key "any" only
// fills the other argument.
static bool isRevision(const std::string& text) { return !SoloFolder_DescriptorFileName("any", text).empty(); }

// Call this only after `whyNotAdded` has returned null. A revision that isn't plain is left out
// here, and `SoloTracks_ChooseRelicRevision` may then put in an installed one.
static void add(json& descriptor, const RelicPair& pair) {
    descriptor["relic_files"] = filesOf(pair.relic);
    if (isRevision(pair.relicRevision)) descriptor["relic_revision"] = pair.relicRevision;
    descriptor["relic_targets"] = {{"sapphire", pair.targets.sapphire}, {"gold", pair.targets.gold}, {"platinum", pair.targets.platinum}};
    descriptor["capabilities"]["relic"] = descriptor["capabilities"]["time_trial"] = true;
}

// Changes the descriptor only if the outcome is Added. The relic side is searched first, so a
// track that is itself a relic race is reported as such and gets no relic files. None means that
// the pins can't be read or that no usable pair has these files.
RelicReview SoloTracks_AddRelicFiles(json& descriptor, const std::vector<RelicPair>& pairs) {
    const auto files = SoloTracks_ReadLevVrmPins(descriptor);
    if (!files) return {};
    const auto source = [](const RelicPair& pair) { return std::string(" (") + (pair.isFromRegistry ? "registry" : "built-in") + " mode pair)"; };
    if (const RelicPair* const pair = findPair(pairs, &RelicPair::relic, *files))
        return {RelicRace::IsRelicRace,
                "it is the Relic Race file of " + pair->key + ' ' + pair->raceRevision + source(*pair) + "; Play Solo writes it with that version's race file"};
    const RelicPair* const pair = findPair(pairs, &RelicPair::race, *files);
    if (!pair) return {};
    if (const char* const reason = whyNotAdded(descriptor, *pair))
        return {RelicRace::NotAdded, "Relic Race file " + pair->relicRevision + " not added: " + reason};
    add(descriptor, *pair);
    return {RelicRace::Added, "added the Relic Race file " + pair->relicRevision + source(*pair)};
}

// Reads `relic_files`, so call it after `add` has written them. A package counts only if both
// files agree in digest and size; one without a manifest is refused, and so is a record that isn't
// verified.
std::set<std::string> SoloInstalls_RelicHolders(const std::string& assets, const json& descriptor) {
    std::set<std::string> revisions;
    const auto files = SoloTracks_ReadLevVrmPins(descriptor, "relic_files");
    if (assets.empty() || !files) return revisions;
    const auto holds = [](const CustomPackageManifest* manifest, const char* role, const std::string& sha256, u32 bytes) {
        const PackageFile* const file = manifest ? manifest->file(role) : nullptr;
        return file && file->sha256 == sha256 && file->bytes == bytes;
    };
    PackageScan scan;
    scan.filter = [&](const std::string&, const CustomPackageManifest* manifest) {
        return holds(manifest, "lev", files->levSha256, files->levBytes) && holds(manifest, "vrm", files->vrmSha256, files->vrmBytes);
    };
    scan.visit = [&](const InstalledRevisionRecord& record) {
        if (record.verified) revisions.insert(record.manifest.version);
    };
    PackageStore_Scan(PackageStore_Folder(assets), scan);
    return revisions;
}

// Tries the named revision, then the preferred one, then the first plain one in the set, and takes
// only installed ones so far. The set is in text order, so "1.1.10" comes before "1.1.6". If
// "1.1.6" is named, nothing is preferred and only "1.1.7" is installed, the descriptor gets
// "1.1.7" and the note is "; installed as 1.1.7, not 1.1.6".
std::string SoloTracks_ChooseRelicRevision(json& descriptor, const std::set<std::string>& installed, const std::string& preferred) {
    const std::string named = Json_Text(descriptor, "relic_revision");
    const auto isInstalled = [&](const std::string& revision) { return isRevision(revision) && installed.contains(revision); };
    const auto first = std::ranges::find_if(installed, isRevision);
    const std::string chosen = isInstalled(named)         ? named
                               : isInstalled(preferred)   ? preferred
                               : first != installed.end() ? *first
                               : isRevision(named)        ? named
                                                          : "";
    if (chosen.empty())
        descriptor.erase("relic_revision");
    else
        descriptor["relic_revision"] = chosen;
    // The choice can be one that isn't installed only if no installed revision is plain, so these
    // two notes cover all such cases.
    if (!isInstalled(chosen)) return installed.empty() ? "; Relic files not installed yet" : "; no installed Relic version is a plain revision";
    return "; installed as " + chosen + (chosen == named ? "" : ", not " + (named.empty() ? "unnamed" : named));
}

json SoloTracks_WithRelicFiles(json descriptor, const json& previous) {
    const RelicReview review = SoloTracks_AddRelicFiles(descriptor, SoloTracks_LoadRelicPairs());
    if (review.outcome != RelicRace::Added) return descriptor;
    // The previous revision is a useful hint only while it stands for the same files; after a
    // change of pair it would name a version with other relic files.
    const bool isSamePair = Json_Member(previous, "relic_files") == descriptor["relic_files"];
    const std::string preferred = isSamePair ? Json_Text(previous, "relic_revision") : "";
    const std::string chosen = SoloTracks_ChooseRelicRevision(descriptor, SoloInstalls_RelicHolders(Assets_GetDir(), descriptor), preferred);
    Solo_Log(Json_Text(descriptor, "id") + ": " + review.note + chosen);
    return descriptor;
}
