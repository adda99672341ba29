/*
 * Fetches one custom track for a seed as a background job and installs it. The request is checked
 * first, then the consent; after that a job reads the service's list, picks one LEV and one VRM,
 * downloads both and compares them with the pinned hashes. Both files must pass before anything is
 * written, either as two loose files or as a package with optional music. A step that must succeed
 * throws on failure, and the job turns the exception's text into the Failed status. That status,
 * shared under one lock, also keeps a second download from starting while one works.
 */
#include "tracks/service/seed_download.h"
#include "core/json_bounded.h"

#include "core/files.h"
#include "core/job.h"
#include "core/publisher_settings.h"
#include "core/refusal.h"
#include "core/utf8.h"
#include "tracks/service/service_download.h"
#include "tracks/service/service_http.h"
#include "tracks/store/package_draft.h"
#include "tracks/store/package_store.h"
#include "tracks/store/package_texts.h"
#include "tracks/store/track_title.h"

#include <algorithm>
#include <nlohmann/json.hpp>

using Json = nlohmann::json;

static constexpr std::size_t MostRecordBytes = 256 << 10;
// A race with a lap count outside 1 to 7 is left out of the package; the track is still installed.
static constexpr i32 MostLaps = 7;

namespace {
struct SharedStatus {
    std::mutex lock;
    DownloadStatus status;
};
}  // namespace

// The instance is never deleted, so a job that is still running while the program exits can go on
// using the lock and the status.
static SharedStatus& shared() {
    static SharedStatus* const instance = new SharedStatus;
    return *instance;
}

DownloadStatus TrackDownload_GetStatus() {
    const std::lock_guard held(shared().lock);
    return shared().status;
}

// Takes the lock itself, and std::mutex isn't recursive, so this must not be called while the lock
// is held.
static void setStatus(DownloadState state, const std::string& text) {
    const std::lock_guard held(shared().lock);
    shared().status = {state, text};
}

namespace {
struct ServiceFile {
    std::string path, version;
    u32 bytes;
};
}  // namespace

// Without an id, the current download of the given version counts. Throws unless exactly one fits.
static ServiceFile TrackService_SelectDownload(const Json& record, const std::string& releasePath, const char* type, i32 id, const std::string& version) {
    // With an id, the path alone decides: for the release path "/a/downloads" and id 34, only
    // "/a/downloads/34" fits. A row without "is_current" yields null here, which doesn't equal
    // true, so it isn't chosen by version.
    const auto isChosen = [&](const Json& row, const std::string& path) {
        if (!row.is_object() || Json_Text(row, "type") != type || !path.starts_with(releasePath + "/")) return false;
        if (id > 0) return path == releasePath + "/" + std::to_string(id);
        return Json_Text(row, "version") == version && row.value("is_current", Json()) == true;
    };
    std::vector<ServiceFile> found;
    if (record.is_object() && record.contains("data") && record["data"].is_array())
        for (const Json& row : record["data"]) {
            std::string path(row.is_object() ? Json_Text(row, "download_url") : "");
            // If the URL belongs to another host, `path` keeps the whole URL. That can't start
            // with the release path, which begins with a slash, so `isChosen` then rejects the
            // row.
            TrackService_PathFromServiceUrl(path, path);
            if (!isChosen(row, path)) continue;
            const Json size = row.value("file_size", Json());
            // A row with a missing, non-integer or out-of-range size is skipped, not reported. If
            // it was the only match, the count below is 0 and the download is refused.
            if (size.is_number_integer() && size >= 1 && size <= MostTrackFileBytes)
                found.push_back({path, std::string(Json_Text(row, "version")), size.get<u32>()});
        }
    // Two matches are refused just like none, since nothing here could tell which of them the seed
    // means.
    Refuse_If(found.size() != 1, "Dedav does not list exactly one matching LEV and VRM for this release.");
    return found[0];
}

// The size comes from the service's list, the hash from the seed's request. The size is compared
// first, so that a truncated transfer gets its own message instead of looking like a different
// file.
static std::vector<u8> fetchPinned(const ServiceFile& file, const std::string& kind, const std::string& sha256, const ConsentQuery& consent) {
    setStatus(DownloadState::Working, "Downloading the " + kind + " from Project Dedav...");
    std::vector<u8> data = TrackService_GetFromService(file.path, MostTrackFileBytes, &consent);
    if (data.size() != file.bytes) throw Refusal("The Dedav " + kind + " download was incomplete.");
    if (!Sha256Hex_Equals(sha256, Sha256_Hex(data))) throw Refusal("The downloaded " + kind + " does not match the pinned file. Nothing was installed.");
    return data;
}

namespace {
struct Music {
    i32 id = 0;
    std::vector<u8> archive;  // empty: no music
};
}  // namespace

// If the level and texture files have different versions, music of the level's version counts. Empty after a failure.
static Music fetchMusic(const Json& record, const ServiceFile& lev, const ServiceFile& vrm, const ConsentQuery& consent) {
    if (lev.version.empty()) return {};
    try {
        const std::string* const version = lev.version == vrm.version ? nullptr : &lev.version;
        const DedavMediaFile music = DedavMediaFile_FindCurrentMusic(record.at("data"), consent.trackId, 2, version);
        if (!music.id) return {};
        setStatus(DownloadState::Working, "Downloading the track's music from Project Dedav...");
        // The archive can be empty although the id is set, because a failed music download yields
        // no bytes. `installPackage` therefore tests the archive, not the id.
        return {music.id, TrackService_DownloadSca(music, consent)};
    } catch (const std::exception&) { return {}; }  // the track can be raced without music
}

static void installPackage(const SeedTrackDownload& download, const ConsentQuery& consent, Music music, std::vector<u8> lev, std::vector<u8> vrm) {
    PackageDraft draft(std::move(lev), "original/track.lev", std::move(vrm), "original/track.vrm");
    Json source = {{"schema_version", 1}, {"provider", "vek-seed"}, {"track_key", download.trackKey}, {"author", download.author}};
    if (consent.trackId) source["dedav_track_id"] = consent.trackId;
    if (const i32 author = Consent_ServiceTrackAuthor(consent.trackId)) source["dedav_author_id"] = author;
    // The music repair in service_download.cpp recognizes packages by this role and path. If
    // either changes here, packages installed without music are no longer found there.
    draft.add("presentation", "metadata/seed-source.json", source);
    if (download.race.laps >= 1 && download.race.laps <= MostLaps) draft.addRace(download.race, download.race.hasTargets());
    if (!music.archive.empty()) draft.add("sca", "original/sca-" + std::to_string(music.id) + ".sca", std::move(music.archive));

    const std::string title = Utf8_IsNormalizedTitle(download.title) ? download.title : std::string(Path_BaseName(download.folder));
    const PackageHolder package = draft.build(download.packageUuid, download.version, title);
    // Cuts the last 7 characters, so "D:/data/tracks" becomes "D:/data". This relies on `isSound`
    // having checked the ending; a shorter string would make the length wrap around.
    const std::string assets = download.tracksFolder.substr(0, download.tracksFolder.size() - std::string_view("/tracks").size());
    std::string error;
    if (PackageStore_StageIntoInbox(*package, assets, &error) == Publishing::Failed) throw Refusal(error);
    setStatus(DownloadState::Finished, "Download verified. Shared package installed.");
}

namespace {
// Different also covers whatever can't be compared: an empty or unreadable file, or something at
// the path that isn't a file.
enum class OwnFile { Missing, Matching, Different };
}
static OwnFile checkExistingFile(const std::string& path, const std::string& sha256) {
    if (Plat_Stat(path).kind == PlatKind::Missing) return OwnFile::Missing;
    const auto data = Plat_Stat(path).kind == PlatKind::File ? File_ReadWhole(path, MostTrackFileBytes) : std::nullopt;
    return data && !data->empty() && Sha256Hex_Equals(sha256, Sha256_Hex(*data)) ? OwnFile::Matching : OwnFile::Different;
}

// Every check of folders and existing files comes before the first write, so that the refusals can
// truthfully say that nothing was changed. An existing file is never overwritten: it either has
// the pinned hash and is kept, or it stops the installation.
static void installOwnFiles(const SeedTrackDownload& download, const std::vector<u8>& lev, const std::vector<u8>& vrm) {
    const std::string original = download.folder + "/original";
    for (const std::string& folder : {download.folder, original}) {
        const PlatKind kind = Plat_Stat(folder).kind;
        Refuse_If(kind != PlatKind::Missing && kind != PlatKind::Folder,
                  "Its folder is a link or not a folder. Move it out, then try again. Nothing was changed.");
    }
    struct Target {
        std::string path;
        const std::vector<u8>& data;
        OwnFile present;
    };
    const Target targets[] = {{original + "/track.lev", lev, checkExistingFile(original + "/track.lev", download.levSha256)},
                              {original + "/track.vrm", vrm, checkExistingFile(original + "/track.vrm", download.vrmSha256)}};
    for (const Target& target : targets)
        Refuse_If(target.present == OwnFile::Different,
                  "Its folder already has a different track.lev or track.vrm. Move it out, then try again. Nothing was changed.");
    // Creates the track's folder and "original" in it. Both targets lie in that folder, so one
    // call is enough.
    Refuse_If(!Dir_CreateParents(targets[0].path), "Could not create the track folder. Nothing was installed.");
    bool isFirst = true;
    // The LEV goes first. If the VRM then fails, the LEV stays, and the next attempt finds it
    // Matching and writes only the VRM. The second message is also right if the LEV was there from
    // the start.
    for (const Target& target : targets) {
        if (target.present == OwnFile::Missing && File_WriteWhole(target.path, target.data) != FileError::None)
            throw Refusal(std::string("Could not finish installing the verified Dedav files.") +
                          (isFirst ? " Nothing was installed." : " The verified LEV is in place; Install again adds the VRM."));
        isFirst = false;
    }
    setStatus(DownloadState::Finished, "Download verified. Finishing local setup...");
}

// Used both before the job starts and inside it, so both ask about the same track. Without a track
// number it is taken from the address, and without a key the name of the track's folder serves as
// one.
static ConsentQuery consentOf(const SeedTrackDownload& download) {
    const i32 trackId = download.trackId ? download.trackId : TrackService_TrackIdFromUrl(download.address);
    const std::string key = download.trackKey.empty() ? std::string(Path_BaseName(download.folder)) : download.trackKey;
    return {trackId, 0, DedavPermission::NotStated, key};
}

static void runDownload(const SeedTrackDownload& download) {
    const ConsentQuery consent = consentOf(download);
    std::string path;
    Refuse_If(!TrackService_PathFromServiceUrl(download.address, path), "The release registry has an invalid Dedav API URL.");
    setStatus(DownloadState::Working, "Contacting Project Dedav...");
    const Json record = ServiceJson_Parse(TrackService_GetFromService(path, MostRecordBytes, &consent));
    const ServiceFile lev = TrackService_SelectDownload(record, path, "lev", download.levMediaId, download.version);
    const ServiceFile vrm = TrackService_SelectDownload(record, path, "vrm", download.vrmMediaId, download.version);
    // A pinned size of 0 accepts any listed size; otherwise they must be equal, so 5000 against
    // 5001 is refused. Checking the list's sizes here saves downloading a file that can't fit.
    const auto fits = [](u32 pinned, const ServiceFile& file) { return !pinned || pinned == file.bytes; };
    Refuse_If(!fits(download.levBytes, lev) || !fits(download.vrmBytes, vrm), "Dedav lists another file size than this seed pins. Nothing was changed.");

    std::vector<u8> levData = fetchPinned(lev, "LEV", download.levSha256, consent), vrmData = fetchPinned(vrm, "VRM", download.vrmSha256, consent);
    // Music is fetched only for a package, and only after both track files have passed their
    // checks. Its failure leaves the package without music but doesn't stop the installation.
    if (download.packageUuid.empty())
        installOwnFiles(download, levData, vrmData);
    else
        installPackage(download, consent, fetchMusic(record, lev, vrm, consent), std::move(levData), std::move(vrmData));
}

// Accepts 1 to 64 characters. Without slashes, a leading dot or "..", the name can't lead out of
// the tracks folder: "alp-2.1" passes, while "Alp", ".alp" and "a..b" don't.
static bool isSafeFolderName(std::string_view name) {
    const auto isPlain = [](char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-' || c == '.'; };
    return !name.empty() && name.size() <= 64 && name[0] != '-' && name[0] != '.' && std::ranges::all_of(name, isPlain) && name.find("..") == name.npos;
}

static bool isSound(const SeedTrackDownload& download) {
    const std::string& root = download.tracksFolder;
    const std::string_view folder = download.folder;
    // The order matters: `substr` may only run once `starts_with` has shown that the folder is
    // longer than the root.
    const bool hasFolder = root.ends_with("/tracks") && folder.starts_with(root + "/") && isSafeFolderName(folder.substr(root.size() + 1));
    const bool hasIds = download.trackId > 0 && download.levMediaId > 0 && download.vrmMediaId > 0 && download.levMediaId != download.vrmMediaId;
    // Any track number other than 0 requires a positive number and two different positive file
    // numbers, so a negative one fails. With 0, the address and the version must be there to find
    // the files.
    const bool hasSource = download.trackId ? hasIds : !download.address.empty() && !download.version.empty();
    const bool isPackage = !download.packageUuid.empty();
    const bool isNamed = !isPackage || (TrackKey_IsWellFormed(download.trackKey) && !download.version.empty());
    return hasFolder && hasSource && isNamed && !download.levSha256.empty() && !download.vrmSha256.empty();
}

bool TrackDownload_Start(const SeedTrackDownload& wanted) {
    if (!isSound(wanted)) return false;
    SeedTrackDownload download = wanted;
    // Replaces an address that the caller gave, so a known track number alone decides which list
    // is read.
    if (download.trackId)
        download.address = "https://" + std::string(Publisher::TrackServiceHost) + "/api/v2/tracks/" + std::to_string(download.trackId) + "/downloads";
    const bool isAllowed = Consent_IsDownloadAllowed(consentOf(download)) == ConsentDecision::Allowed;
    const std::string refusal = isAllowed ? "" : Consent_StatusText();
    {
        // The test for Working and the change to it share one lock, so two callers can't both
        // start a job. The status is assigned directly because `setStatus` would take the same
        // lock again.
        const std::lock_guard held(shared().lock);
        DownloadStatus& status = shared().status;
        if (status.state == DownloadState::Working) return isAllowed;
        status = isAllowed ? DownloadStatus{DownloadState::Working, "Starting Project Dedav download..."} : DownloadStatus{DownloadState::Failed, refusal};
    }
    if (!isAllowed) return false;
    // Captures a copy, since the job can outlive the caller's request.
    const auto work = [download] {
        try {
            runDownload(download);
        } catch (const std::exception& failure) { setStatus(DownloadState::Failed, failure.what()); }
    };
    // The status is already Working here. If it stayed so without a job, every later start would
    // be turned away. The caller still gets true and learns of the failure from the status.
    if (!Job_Run(work)) setStatus(DownloadState::Failed, "Could not start downloader: no thread");
    return true;
}

// Tracks without a download or permission are skipped, but one allowed track with a bad folder
// name or size rejects the whole list, including tracks accepted before it.
MissingTracks TrackDownload_ExplainRefusal(const std::vector<MissingTrack>& tracks) {
    static constexpr std::size_t LongestTitle = 47;
    MissingTracks result;
    const auto refuse = [](const MissingTrack& track, const char* why) {
        // The title is cut after the conversion to ASCII, so the cut can't split a multi-byte
        // character.
        return MissingTracks{{}, 0, Utf8_ToAscii(track.title).substr(0, LongestTitle) + why + " Nothing was installed."};
    };
    // Unlike in a download request, a size of 0 is refused here.
    const auto fits = [](u32 bytes) { return bytes && bytes <= static_cast<u32>(MostTrackFileBytes); };
    bool isRefused = false;
    for (std::size_t i = 0; i < tracks.size(); ++i) {
        const MissingTrack& track = tracks[i];
        isRefused |= track.hasDownload && track.consent == ConsentDecision::Refused;
        if (!track.hasDownload || track.consent != ConsentDecision::Allowed) continue;
        if (!isSafeFolderName(track.folder)) return refuse(track, " has an unsafe folder name.");
        if (!fits(track.levBytes) || !fits(track.vrmBytes)) return refuse(track, " is larger than the download allows.");
        result.downloadable.push_back(i);
        // Widened before adding, because two u32 sizes could overflow their own type.
        result.bytes += u64(track.levBytes) + track.vrmBytes;
    }
    if (result.downloadable.empty())
        result.refusal = isRefused ? "No missing track can be downloaded here: its author has not allowed in-game download. Follow each track's instructions."
                                   : "No missing track has a download. Follow each track's instructions.";
    return result;
}
