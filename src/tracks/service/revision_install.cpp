/*
 * Installs a revision of a track, from the repository or from the track service, and hands either
 * result to the package store as a verified package. A repository revision has a ready manifest,
 * which is checked against the list. For a service revision the package is put together here from
 * the downloaded files, race data and a note of its source. An installation can include a
 * companion revision for the relic race, whose failure doesn't stop the main one.
 */
#include "tracks/service/revision_install.h"

#include "core/log.h"
#include "core/refusal.h"
#include "tracks/registry/track_registry.h"
#include "tracks/service/catalogue_source.h"
#include "tracks/service/service_download.h"
#include "tracks/store/package_draft.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <cstdio>
#include <nlohmann/json.hpp>

using Json = nlohmann::json;

static constexpr i32 MostLaps = 127;

static std::string publish(const VerifiedPackage& package, const std::string& assets) {  // installs the package and returns its pin
    std::string error;
    // Only an outright failure throws; other outcomes count as installed.
    if (PackageStore_StageIntoInbox(package, assets, &error) == Publishing::Failed) throw Refusal(error);
    return package.manifest.pin;
}

// Runs before a listed path is joined to the track's folder. Two dots are refused wherever they
// stand, so a name such as "a..b" fails too. Missing fields or wrong types throw from the JSON
// library.
static void checkPaths(const std::vector<u8>& manifest) {
    const Json document = ServiceJson_Parse(manifest);
    for (const Json& file : document.at("files")) {
        const std::string& path = file.at("path").get_ref<const std::string&>();
        const bool isSafe = !path.empty() && path[0] != '/' && path.find('\\') == path.npos && path.find("..") == path.npos;
        Refuse_If(!isSafe, "manifest.json lists an unsafe path");
    }
}

static PackageHolder TrackCatalogue_CheckManifest(const CustomDedavRevision& track) {
    const std::string folder = "tracks/" + track.folder + "/";
    const std::vector<u8> data = TrackCatalogue_ReadSource(folder + "manifest.json", MostManifestBytes);
    // The raw bytes are compared before they are parsed, so a manifest that changed after the list
    // was fetched stops here.
    const bool isListed = data.size() == static_cast<std::size_t>(track.manifestBytes) && Sha256_Hex(data) == track.manifestSha256;
    Refuse_If(!isListed, "manifest.json does not match the track list; refresh and retry");
    checkPaths(data);

    CustomPackageManifest manifest = CustomPackage_ParseManifest({reinterpret_cast<const char*>(data.data()), data.size()}, track.manifestSha256);
    std::vector<PackageInput> inputs;
    // The size in the manifest is the limit of the download, so a longer file is refused while
    // it's being read.
    for (const PackageFile& file : manifest.files) inputs.push_back({file.role, TrackCatalogue_ReadSource(folder + file.path, file.bytes)});
    return VerifiedPackage_Build(std::move(manifest), std::move(inputs));
}

// Revisions without music give an empty result. If a download fails, optional music is logged and
// left out, while required music ends the installation.
static std::vector<u8> downloadMusic(const CustomDedavRevision& revision, const ConsentQuery& consent, bool isOptional) {
    if (!revision.music.id) return {};
    try {
        return TrackService_DownloadRevisionFile(revision, revision.music, consent);
    } catch (const std::exception& failure) {
        if (!isOptional) throw;
        ApLog_Print("[CustomTracks] Relic files installed without optional music: %s\n", failure.what());
        return {};
    }
}

static Json sourceOf(const CustomDedavRevision& revision, bool hasMusic) {
    Json source = {{"schema_version", 1},
                   {"provider", "projectdedav"},
                   {"track_id", revision.trackId},
                   {"lev_media_id", revision.lev.id},
                   {"vrm_media_id", revision.vrm.id},
                   {"version", CustomPackage_VersionOf(revision.version)},
                   {"author", revision.author}};
    // `hasMusic` tells whether music was really downloaded, so an optional file that failed isn't
    // named as a source. Like the fields below, it's left out and not written as null.
    if (hasMusic) source["sca_media_id"] = revision.music.id;
    if (revision.isReviewed) source["reviewed_race_data"] = true;
    if (revision.authorId > 0) source["author_id"] = revision.authorId;
    if (const std::string key = TrackRegistry_KeyForDedavTrack(revision.trackId); !key.empty()) source["track_key"] = key;
    return source;
}

static void reviewRace(CustomDedavRevision& revision, const PackageDraft& draft) {
    // Takes the hashes of the downloaded files, because the catalogue's may be empty.
    TrackFilePair files = {draft.levSha256(), draft.vrmSha256(), static_cast<u32>(revision.lev.size), static_cast<u32>(revision.vrm.size)};
    const auto race = TrackRegistry_FindRelicByDedav({revision.trackId, revision.lev.id, revision.vrm.id, "", ""}, files);
    // The registry's data replaces the revision's if it has a sapphire time, or if the revision
    // has no laps of its own. A registry race without sapphire therefore doesn't replace a
    // revision's 3 laps, but does fill in 0 laps.
    if (!race || (!race->sapphire && revision.race.laps)) return;
    revision.race = *race;
    revision.isReviewed = true;
}

static void addRace(const CustomDedavRevision& revision, PackageDraft& draft) {
    // Race data of a revision that isn't current is used only if it has a sapphire time or came
    // from the registry. Otherwise, or with laps outside 1 to 127, the package is built without a
    // race.
    const bool isTrusted = revision.isCurrent || revision.race.sapphire || revision.isReviewed;
    if (!isTrusted || revision.race.laps < 1 || revision.race.laps > MostLaps) return;
    // The caller has already compared listed hashes with the downloads, so having both means that
    // the race data belongs to exactly these files.
    const bool isPinned = !revision.lev.sha256.empty() && !revision.vrm.sha256.empty();
    draft.addRace(revision.race, (revision.isReviewed || isPinned) && revision.race.hasTargets());
}

// Takes the revision by value, because reviewRace changes its race data and the caller's row must
// stay as it was.
static PackageHolder SourceRevision_Install(CustomDedavRevision revision, bool isMusicOptional) {
    const ConsentQuery consent = {revision.trackId, revision.authorId, revision.permission, ""};
    const auto pathOf = [](const char* kind, const DedavMediaFile& file) {
        // The media id makes the name: kind "lev" with id 123 gives "original/lev-123.lev".
        return std::string("original/") + kind + "-" + std::to_string(file.id) + "." + kind;
    };
    std::vector<u8> lev = TrackService_DownloadRevisionFile(revision, revision.lev, consent);
    std::vector<u8> vrm = TrackService_DownloadRevisionFile(revision, revision.vrm, consent);
    std::vector<u8> music = downloadMusic(revision, consent, isMusicOptional);
    PackageDraft draft(std::move(lev), pathOf("lev", revision.lev), std::move(vrm), pathOf("vrm", revision.vrm));
    for (const auto& [listed, sha256] : {std::pair(&revision.lev, &draft.levSha256()), std::pair(&revision.vrm, &draft.vrmSha256())})
        Refuse_If(!listed->sha256.empty() && listed->sha256 != *sha256, "Dedav file differs from the selected source hash; refresh and retry");

    // Must come before the two steps below: sourceOf records whether the race was reviewed, and
    // addRace uses the race that was chosen here.
    reviewRace(revision, draft);
    // Asks whether there is music before the data is moved into the draft below.
    draft.add("presentation", "metadata/dedav-source.json", sourceOf(revision, !music.empty()));
    addRace(revision, draft);
    if (!music.empty()) draft.add("sca", pathOf("sca", revision.music), std::move(music));
    return draft.build(TrackPage_PackageUuid(revision.trackId), revision.version, revision.title);
}

static std::string SourceRevision_InstallEntry(const CustomDedavRevision& revision, const std::string& assets, bool isMusicOptional) {
    // The holder is a temporary that lives until `publish` returns, so the package stays valid
    // while it's staged.
    return publish(revision.isFromRepository ? *TrackCatalogue_CheckManifest(revision) : *SourceRevision_Install(revision, isMusicOptional), assets);
}

RevisionInstalled SourceRevision_InstallJob(const RevisionInstall& install) {
    RevisionInstalled result;
    // Turns a failure into a line of the notes and an empty pin, so one revision's failure doesn't
    // keep the other from being tried.
    const auto attempt = [&](const CustomDedavRevision& revision, const char* prefix) -> std::string {
        try {
            // With a companion, music is optional for both revisions.
            return SourceRevision_InstallEntry(revision, install.assets, install.companion.has_value());
        } catch (const std::exception& failure) {
            result.notes += (result.notes.empty() ? "" : "\n") + std::string(prefix) + failure.what();
            return "";
        }
    };
    result.pin = attempt(install.revision, "");
    // The companion is tried even if the main revision failed, and its pin isn't returned. Its
    // failure shows up in the notes.
    if (install.companion) attempt(*install.companion, "Relic files unavailable: ");
    // Only the main revision decides about success; the text thrown has the companion's failure
    // too, if there was one.
    if (result.pin.empty()) throw Refusal(result.notes);
    return result;
}

static bool TrackService_RevisionMatches(const CustomDedavRevision& revision, const TrackFilePair& files) {
    return TrackFilePair{revision.lev.sha256, revision.vrm.sha256, static_cast<u32>(revision.lev.size), static_cast<u32>(revision.vrm.size)} == files;
}

// Looks for a registry pair whose race files are this revision's, then for a row of the same track
// that has the pair's relic files. Revisions from the repository, or without both hashes, have no
// companion.
const CustomDedavRevision* TrackService_FindRelicCompanion(const TrackCatalogue& catalogue, const CustomDedavRevision& revision) {
    if (revision.isFromRepository || revision.lev.sha256.empty() || revision.vrm.sha256.empty()) return nullptr;
    const auto pinned = TrackRegistry_CopyPinnedRevisions();
    const auto pair = std::ranges::find_if(pinned, [&](const PinnedTrackRevision& row) { return TrackService_RevisionMatches(revision, row.race); });
    if (pair == pinned.end()) return nullptr;
    const CustomDedavRevision* found = nullptr;
    for (const CustomDedavRevision& row : catalogue) {
        if (row.trackId != revision.trackId || row.isFromRepository || !row.status.empty() || !TrackService_RevisionMatches(row, pair->relic)) continue;
        // The revision named by the registry wins at once, wherever it stands in the catalogue.
        if (row.version == pair->relicRevision) return &row;
        // Otherwise the first match is kept, and replaced at most once, by a row with laps if it
        // has none. Matches with 0, 3 and 5 laps give the one with 3.
        if (!found || (!found->race.laps && row.race.laps)) found = &row;
    }
    return found;
}
