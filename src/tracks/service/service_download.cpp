/*
 * Downloads files that the catalogue lists and passes on only those whose size and CRC32 agree
 * with the listing. A track file that fails throws, while failed music comes back empty, because a
 * track works without it. The repair builds on this: it scans installed packages that lack music,
 * finds the matching catalogue revision for each, checks consent, and then publishes music already
 * present or newly downloaded.
 */
#include "tracks/service/service_download.h"

#include "core/job.h"
#include "core/publisher_settings.h"
#include "core/refusal.h"
#include "tracks/registry/track_registry.h"
#include "tracks/runtime/sca_archive.h"
#include "tracks/service/service_http.h"
#include "tracks/store/package_music.h"
#include "tracks/store/package_store.h"

#include <algorithm>

static constexpr u32 MostSampleIds = 65536;

// The UUID is computed from the text of the address, so any change to how that text is built gives
// every track another UUID and breaks the match with packages installed earlier.
std::string TrackPage_PackageUuid(i32 serviceTrackId) {
    return Uuid_OfUrl("https://" + std::string(Publisher::TrackServiceHost) + "/tracks/" + std::to_string(serviceTrackId));
}

// The revision's own UUID comes first. The list can be empty, and it holds the same UUID twice if
// the revision already uses the one of its page.
std::vector<std::string> TrackPage_PackageUuids(const CustomDedavRevision& track) {
    std::vector<std::string> uuids;
    if (!track.packageUuid.empty()) uuids.push_back(track.packageUuid);
    if (track.trackId) uuids.push_back(TrackPage_PackageUuid(track.trackId));
    return uuids;
}

std::vector<u8> TrackService_DownloadRevisionFile(const CustomDedavRevision& revision, const DedavMediaFile& file, const ConsentQuery& consent) {
    const std::string path = DedavMediaFile_Path(revision.trackId, 3, file.id);
    // The path is rebuilt from the track and file numbers, and a listing that names another path
    // is refused before any request is sent.
    Refuse_If(file.size < 1 || file.size > MostTrackFileBytes || file.path != path, "Selected Dedav revision has no valid download");
    std::vector<u8> data = TrackService_GetFromService(path, MostTrackFileBytes, &consent);
    const bool isListed = data.size() == static_cast<std::size_t>(file.size) && Crc32_Of(data) == file.crc32;
    Refuse_If(!isListed, "Dedav file differs from the selected source revision; refresh and retry");
    return data;
}

std::vector<u8> TrackService_DownloadSca(const DedavMediaFile& file, const ConsentQuery& consent) {
    if (!file.id) return {};
    std::vector<u8> data = Refusal_Catch(nullptr, [&] { return TrackService_GetFromService(file.path, MostMusicBytes, &consent); });
    // Size and CRC32 must always agree, but SHA-256 counts only if the listing has one. An id of 0
    // means no music and has already returned.
    const bool isListed =
        data.size() == static_cast<std::size_t>(file.size) && Crc32_Of(data) == file.crc32 && (file.sha256.empty() || file.sha256 == Sha256_Hex(data));
    return isListed && Sca_Validate(data, MostSampleIds) ? data : std::vector<u8>();
}

namespace {
// Serves a single run: the count and the note that the registry was asked are never reset. The
// catalogue is held by reference and must outlive the run.
class MusicRepair {
public:
    MusicRepair(const std::string& assets, const TrackCatalogue& catalogue, const std::string& registryCachePath)
        : m_assets(assets), m_catalogue(catalogue), m_registryCachePath(registryCachePath) {}

    int run() {
        const PackageScan scan = {.visit = [this](const InstalledRevisionRecord& package) { m_repaired += repair(package); },
                                  .filter = [](const std::string&, const CustomPackageManifest* manifest) { return manifest && lacksMusic(*manifest); },
                                  .isCancelled = Job_IsStopped};
        PackageStore_Scan(PackageStore_Folder(m_assets), scan);
        return m_repaired;
    }

private:
    // Only packages with one of these two source records qualify; the first is what a seed's
    // download writes. Others may lack music on purpose and are left alone.
    static bool lacksMusic(const CustomPackageManifest& manifest) {
        const PackageFile* source = manifest.file("presentation");
        return !manifest.file("sca") && source && (source->path == "metadata/seed-source.json" || source->path == "metadata/dedav-source.json");
    }

    // A package without a track key fits. If the keys differ, the registry decides.
    bool isSameTrack(const InstalledRevisionRecord& package, const CustomDedavRevision& row) {
        const std::string key = TrackRegistry_KeyForDedavTrack(row.trackId);
        if (package.trackKey.empty() || key == package.trackKey) return true;
        // Set before asking, so the registry is checked at most once per run, however many
        // packages have a differing key and whether or not the check succeeds.
        if (!m_hasAsked) {
            m_hasAsked = true;
            if (TrackRegistry_GetStatus().state == ListState::Missing) TrackRegistry_StartCheck(m_registryCachePath);
            TrackRegistry_CheckAndWait(m_registryCachePath);
        }
        DedavProvenance found;
        return TrackRegistry_FindDedavProvenance(package.levSha256, package.levBytes, package.vrmSha256, package.vrmBytes, found) == Provenance::Found &&
               found.key == package.trackKey && found.trackId == row.trackId && found.levMediaId == row.lev.id && found.vrmMediaId == row.vrm.id;
    }

    // Null if no revision fits, or if several do and disagree about the track or the music.
    const CustomDedavRevision* findRevision(const InstalledRevisionRecord& package) {
        const i32 trackId = package.dedavTrackId ? package.dedavTrackId : package.sourceTrackId;
        const CustomDedavRevision* found = nullptr;
        // Equal files alone don't identify the track; a number or a key is needed too.
        if (!trackId && package.trackKey.empty()) return nullptr;
        for (const CustomDedavRevision& row : m_catalogue) {
            const bool hasFiles = row.lev.sha256 == package.levSha256 && row.vrm.sha256 == package.vrmSha256;
            // `isSameTrack` stands last because it may wait for the registry, which is needless
            // for rows that already fail on files or track number.
            if (row.isFromRepository || !hasFiles || (trackId && row.trackId != trackId) || !isSameTrack(package, row)) continue;
            // Two fitting rows with music 7 and 7 are fine, and the last one wins. With 7 and 8
            // the choice would be arbitrary, so none is made.
            if (found && (found->trackId != row.trackId || musicOf(*found).id != musicOf(row).id)) return nullptr;
            found = &row;
        }
        return found;
    }

    // Music of the revision itself goes before the track's general music. An id of 0 in both means
    // there is none.
    static const DedavMediaFile& musicOf(const CustomDedavRevision& row) { return row.revisionMusic.id ? row.revisionMusic : row.music; }

    bool repair(const InstalledRevisionRecord& package) {
        const CustomDedavRevision* row = package.verified ? findRevision(package) : nullptr;
        if (!row || !musicOf(*row).id) return false;
        const DedavMediaFile& music = musicOf(*row);
        const ConsentQuery consent = {row->trackId, row->authorId, row->permission, TrackRegistry_KeyForDedavTrack(row->trackId)};
        if (Consent_IsDownloadAllowed(consent) != ConsentDecision::Allowed) return false;

        const std::string folder = PackageStore_PackageFolder(m_assets, package.pin);
        std::string other;
        const MusicPresence presence = PackageStore_EnsureRestoredMusic(folder, package.pin, static_cast<u32>(music.size), music.sha256, music.id, other);
        // Anything but Missing counts as repaired, without a download.
        if (presence != MusicPresence::Missing) return true;
        const std::vector<u8> archive = TrackService_DownloadSca(music, consent);
        // The hash is taken from the downloaded bytes, as the listing may not have one.
        return !archive.empty() &&
               PackageStore_PublishRestoredMusic(folder, package.pin, archive, Sha256_Hex(archive), music.id, other) != MusicPublishing::Refused;
    }

    const std::string m_assets;
    const TrackCatalogue& m_catalogue;
    const std::string m_registryCachePath;
    bool m_hasAsked = false;
    int m_repaired = 0;
};
}  // namespace

int TrackService_RepairMusic(const std::string& assets, const TrackCatalogue& catalogue, const std::string& registryCachePath) {
    return MusicRepair(assets, catalogue, registryCachePath).run();
}
