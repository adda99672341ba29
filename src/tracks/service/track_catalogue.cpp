/*
 * Builds one sorted list of track revisions from two sources. The service's document is parsed
 * first, with one row for each version of a track; the repository's index is then merged into that
 * list, and registry data can be set on single rows. Malformed records throw, but a version whose
 * files are missing, ambiguous or not hosted stays in the list with a `status` that says so. The
 * merge works on a copy and replaces the caller's catalogue only at its end.
 */
#include "tracks/service/track_catalogue.h"

#include "core/refusal.h"
#include "core/text.h"
#include "tracks/store/package_texts.h"

#include <algorithm>
#include <limits>
#include <map>
#include <nlohmann/json.hpp>
#include <set>
#include <tuple>

using Json = nlohmann::json;

static constexpr i32 MostId = std::numeric_limits<i32>::max(), MostLaps = 127, MostManifest = 65536;
static constexpr std::size_t MostDownloads = 512;

// Sorts by title without regard to case, then puts current revisions first, since false sorts
// before true. Versions compare as text, so "10" comes before "9".
static bool isBefore(const CustomDedavRevision& a, const CustomDedavRevision& b) {
    const auto key = [](const CustomDedavRevision& row) {
        return std::tuple(!row.isCurrent, std::string_view(row.version), row.trackId, row.isFromRepository, row.lev.id, row.vrm.id);
    };
    const std::string titleA = Str_Lower(a.title), titleB = Str_Lower(b.title);
    return titleA != titleB ? titleA < titleB : key(a) < key(b);
}

namespace {
struct Revision {  // the service's records of one version's files; a complete version has one level and one texture file
    // These point into the parsed document, which must outlive them.
    std::vector<const Json*> lev, vrm;
};
using Revisions = std::map<std::string, Revision>;

class Ids {  // throws if a number is added twice
public:
    explicit Ids(const char* refusal) : m_refusal(refusal) {}
    void add(i32 id) { Refuse_If(!m_seen.insert(id).second, m_refusal); }

private:
    // Not a copy: the text must live as long as the object. Callers pass literals.
    const char* m_refusal;
    std::set<i32> m_seen;
};
}  // namespace

static bool readCurrent(const Json& row) {
    const Json& isCurrent = row.at("is_current");
    Refuse_If(!isCurrent.is_boolean(), "Invalid Dedav current flag");
    return isCurrent.get<bool>();
}

// Rows of other types are skipped before their number is checked, so only level and texture files
// take part in the search for duplicates.
static Revisions groupByVersion(const Json& downloads) {
    Revisions revisions;
    Ids ids("Duplicate Dedav media identity");
    for (const Json& row : downloads) {
        const bool isLev = row.at("type") == "lev";
        if (!isLev && row.at("type") != "vrm") continue;
        ids.add(DedavJson_ReadSourceInteger(row.at("id"), MostId));
        // Called only to refuse a bad flag. `readFiles` stops at the first file that isn't current
        // and might never reach a bad flag after it.
        readCurrent(row);
        Revision& revision = revisions[DedavJson_ReadVersionText(row.at("version"))];
        (isLev ? revision.lev : revision.vrm).push_back(&row);
    }
    return revisions;
}

static DedavMediaFile readPicture(const Json& downloads, i32 trackId) {
    DedavMediaFile picture;
    for (const Json& row : downloads) {
        // A missing flag reads as null, which isn't equal to true, so the row is skipped.
        if (row.at("type") != "track_thumbnail" || row.value("is_current", Json()) != true) continue;
        // Two current thumbnails leave the track without a picture rather than with an arbitrary
        // one. A thumbnail without a download also has an id and counts here.
        if (picture.id) return {};
        picture = DedavMediaFile_ReadDownload(row, trackId, 3);
    }
    return picture;
}

// One Refused decides the result, and Allowed needs the consent of all. Allowed, NotStated,
// Allowed gives NotStated.
static DedavPermission strictest(std::initializer_list<DedavPermission> stated) {
    if (std::ranges::find(stated, DedavPermission::Refused) != stated.end()) return DedavPermission::Refused;
    const bool all = std::ranges::all_of(stated, [](DedavPermission one) { return one == DedavPermission::Allowed; });
    return all ? DedavPermission::Allowed : DedavPermission::NotStated;
}

// Names the first kind that doesn't have exactly one file: no level and two texture files give
// "Missing LEV", one level and two texture files give "Ambiguous VRM".
static std::string missingPart(const Revision& revision) {
    const std::pair<const char*, std::size_t> kinds[] = {{"LEV", revision.lev.size()}, {"VRM", revision.vrm.size()}};
    for (const auto& [kind, count] : kinds)
        if (count != 1) return std::string(count ? "Ambiguous " : "Missing ") + kind;
    return "";
}

static void readFiles(CustomDedavRevision& row, const Revision& revision) {
    const auto isCurrent = [](const Json* file) { return readCurrent(*file); };
    // `all_of` is true for an empty list, so a version that has only a current level file still
    // counts as current. Its status then reports the missing part.
    row.isCurrent = std::ranges::all_of(revision.lev, isCurrent) && std::ranges::all_of(revision.vrm, isCurrent);
    row.status = missingPart(revision);
    // An incomplete revision keeps empty `lev` and `vrm` and the permission of the track as a
    // whole.
    if (!row.status.empty()) return;
    const Json &lev = *revision.lev[0], &vrm = *revision.vrm[0];
    row.lev = DedavMediaFile_ReadDownload(lev, row.trackId, 3);
    row.vrm = DedavMediaFile_ReadDownload(vrm, row.trackId, 3);
    // The files can only narrow what the track's own record permits.
    row.permission = strictest({row.permission, DedavPermission_Get(lev), DedavPermission_Get(vrm)});
    if (!row.lev.isHosted() || !row.vrm.isHosted()) row.status = "Files not hosted";
}

// For optional numbers: a missing or unusable value becomes 0, which means unknown, and the track
// is kept. A lap count of 200 exceeds 127 and is read as 0.
static i32 integerOr0(const Json& track, const char* name, i32 most) {
    const auto found = track.find(name);
    const bool isGood = found != track.end() && found->is_number_integer() && *found >= 1 && *found <= most;
    return isGood ? found->get<i32>() : 0;
}

static CustomDedavRevision readTrack(const Json& track, i32 id) {
    CustomDedavRevision row;
    row.trackId = id;
    row.title = DedavJson_ReadTitleText(track.at("name"));
    row.author = DedavJson_ReadAuthorText(track.at("author"), true);
    row.authorId = integerOr0(track, "author_id", MostId);
    row.permission = DedavPermission_Get(track);
    row.race.laps = integerOr0(track, "lap_count", MostLaps);
    DedavTargetTimes_Read(track, row.race);
    // Missing modes leave 0, but a field that is present and malformed throws.
    if (track.contains("modes")) row.modes = DedavJson_ReadModeTags(track["modes"]);
    return row;
}

static bool isWanted(const Json& track) {
    const Json& isActive = track.at("is_active");
    Refuse_If(!isActive.is_boolean(), "Invalid Dedav active flag");
    const Json type = track.value("type", Json());
    // `value` gives null for a missing field. A track without `type` is therefore left out, while
    // one without `collection` is kept.
    return isActive.get<bool>() && (type == "race" || type == "battle") && track.value("collection", Json()) != "original";
}

TrackCatalogue TrackCatalogue_ParseService(const Json& document) {
    // The order matters: `[]` on a constant JSON object requires that the key exists, so
    // `contains` comes first.
    const bool isCatalogue = document.is_object() && document.contains("data") && document["data"].is_array() && document["data"].size() <= MostCatalogueRows;
    Refuse_If(!isCatalogue, "Invalid Dedav catalogue response");
    TrackCatalogue catalogue;
    Ids ids("Duplicate Dedav track identity");
    for (const Json& track : document["data"]) {
        Refuse_If(!track.is_object(), "Invalid Dedav track");
        const i32 id = DedavJson_ReadSourceInteger(track.at("id"), MostId);
        // Numbers are recorded before unwanted tracks are skipped, so a duplicate is refused even
        // if one of the two is inactive.
        ids.add(id);
        if (!isWanted(track)) continue;
        CustomDedavRevision row = readTrack(track, id);
        const Json& downloads = track.at("downloads");
        Refuse_If(!downloads.is_array() || downloads.size() > MostDownloads, "Too many Dedav media rows");
        row.picture = readPicture(downloads, id);
        row.music = DedavMediaFile_FindCurrentMusic(downloads, id, 3);
        // Each version gets a copy of `row`, so three versions share picture, music and title but
        // have their own files and `revisionMusic`. A track without level and texture files adds
        // no row.
        for (const auto& [version, revision] : groupByVersion(downloads)) {
            Refuse_If(catalogue.size() == MostCatalogueRows, "Too many Dedav revisions");
            CustomDedavRevision& added = catalogue.emplace_back(row);
            added.version = version;
            added.revisionMusic = DedavMediaFile_FindCurrentMusic(downloads, id, 3, &version);
            readFiles(added, revision);
        }
    }
    std::ranges::stable_sort(catalogue, isBefore);
    return catalogue;
}

static std::string readSlug(const Json& track, const char* name) {
    const std::string& text = track.at(name).get_ref<const std::string&>();
    Refuse_If(text.empty() || text.size() > 64 || !Text_IsSlug(text), "Invalid track folder");
    return text;
}

static CustomDedavRevision readRepositoryTrack(const Json& track) {
    CustomDedavRevision row;
    row.isFromRepository = row.isCurrent = true;
    row.packageUuid = track.at("id").get<std::string>();
    Refuse_If(!Text_IsHexOfLength(row.packageUuid, 36), "Invalid track id");
    row.manifestSha256 = DedavJson_ReadPinText(track.at("manifest_sha256"), "Invalid track pin");
    row.manifestBytes = DedavJson_ReadSourceInteger(track.at("manifest_bytes"), MostManifest);
    row.title = DedavJson_ReadTitleText(track.at("title"));
    row.author = DedavJson_ReadAuthorText(track.at("author"), false);
    if (track.contains("version")) row.version = DedavJson_ReadVersionText(track["version"]);
    row.folder = readSlug(track, "folder");
    row.game = readSlug(track, "game");
    Refuse_If(!track.at("picture").is_object(), "Invalid track picture");
    row.picture = DedavMediaFile_ReadPinnedFile(track["picture"]);
    // The path isn't read from the index but built from the checked folder name. Its beginning
    // "tracks/" also tells `TrackPicture_StartFetch` to load the picture from the repository.
    row.picture.path = "tracks/" + row.folder + "/metadata/picture.ctp";
    if (track.contains("modes")) row.modes = DedavJson_ReadModeTags(track["modes"]);
    if (track.contains("dedav_track_id")) row.trackId = DedavJson_ReadSourceInteger(track["dedav_track_id"], MostId);
    return row;
}

// Sets the repository's UUID in the service's rows of this track. False: the service already offers this version.
static bool joinWithService(TrackCatalogue& catalogue, CustomDedavRevision& track) {
    bool isNew = true;
    for (CustomDedavRevision& row : catalogue) {
        // A repository track without a service number matches no row and is therefore always new.
        if (row.isFromRepository || !track.trackId || row.trackId != track.trackId) continue;
        row.packageUuid = track.packageUuid;
        // If the track is added, it shows the service's picture in place of its own.
        if (row.picture.isHosted()) track.picture = row.picture;
        // A row with a problem doesn't count as an offer. If the service has version "1.2" with
        // the status "Missing VRM", the repository's "1.2" is still added. The loop goes on after
        // a match, since the other rows of the track need the UUID, too.
        if (row.status.empty() && row.version == track.version) isNew = false;
    }
    return isNew;
}

void TrackCatalogue_MergeRepository(TrackCatalogue& catalogue, TrackCatalogue repository) {
    TrackCatalogue merged = catalogue;
    for (CustomDedavRevision& row : repository) {
        if (!joinWithService(merged, row)) continue;
        // Checked after the join, so tracks that the service already offers don't count towards
        // the limit.
        Refuse_If(merged.size() == MostCatalogueRows, "Too many track revisions");
        merged.push_back(std::move(row));
    }
    std::ranges::stable_sort(merged, isBefore);
    catalogue = std::move(merged);
}

void TrackCatalogue_MergeRepositoryIndex(TrackCatalogue& catalogue, const Json& index) {
    // The test for an integer isn't redundant: the JSON library treats 1.0 and 1 as equal.
    const bool isIndex = index.is_object() && index.contains("schema_version") && index["schema_version"].is_number_integer() && index["schema_version"] == 1 &&
                         index.contains("tracks") && index["tracks"].is_array();
    Refuse_If(!isIndex, "Invalid track list");
    TrackCatalogue repository;
    std::set<std::string> ids;
    for (const Json& track : index["tracks"]) {
        repository.push_back(readRepositoryTrack(track));
        Refuse_If(!ids.insert(repository.back().packageUuid).second, "Duplicate track id");
    }
    TrackCatalogue_MergeRepository(catalogue, std::move(repository));
}

void TrackCatalogue_SetRegistryMatch(CustomDedavRevision& revision, const TrackRaceData& race, const std::string& levSha256, const std::string& vrmSha256) {
    revision.lev.sha256 = levSha256;
    revision.vrm.sha256 = vrmSha256;
    // The hashes are set in any case, but race data without a sapphire time is used only if the
    // laps are unknown. A revision with 3 laps keeps them when `race` has 5 laps and no times, and
    // it isn't marked as reviewed. With 0 laps it would take the 5.
    if (!race.sapphire && revision.race.laps) return;
    revision.isReviewed = true;
    revision.race = race;
}
