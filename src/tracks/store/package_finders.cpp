/*
 * Searches the package store for an installed track or for music that fits a track. Both searches
 * hand the scan two callbacks: the filter chooses by manifest, and the visitor takes the resulting
 * record and ignores it as a find if it isn't verified. The track search stops accepting at its
 * first find, while the music search goes on as long as a better score is possible. A scan that
 * fails yields no result, even if something was found before.
 */
#include "tracks/store/package_finders.h"

#include "core/files.h"
#include "tracks/store/package_music.h"
#include "tracks/store/package_store.h"

// The sums rank the music: 3 for music in the manifest of a package with the same uuid, 2 with
// another uuid, 1 for added music with the same uuid, 0 for the rest.
static constexpr int PinnedMusicScore = 2, SameUuidScore = 1;

static bool holds(const CustomPackageManifest& manifest, std::string_view role, const std::string& sha256, u32 bytes) {
    const PackageFile* file = manifest.file(role);
    return file && file->sha256 == sha256 && file->bytes == bytes;
}

bool PackagePin_MatchesQuery(const CustomPackageManifest& manifest, const TrackQuery& query) {
    // The query has the author's spelling of the version, so it is converted to the manifest's
    // form before the comparison.
    return holds(manifest, "lev", query.levSha256, query.levBytes) && holds(manifest, "vrm", query.vrmSha256, query.vrmBytes) &&
           (query.uuid.empty() || manifest.uuid == query.uuid) && (query.version.empty() || manifest.version == CustomPackage_VersionOf(query.version));
}

std::optional<InstalledTrack> PackageStore_FindMatchingPackage(const std::string& assets, const TrackQuery& query) {
    std::optional<InstalledTrack> found;
    PackageScan scan;
    // `found` stays empty after a match that failed verification, so a later package can still be
    // taken.
    scan.filter = [&](const std::string&, const CustomPackageManifest* manifest) { return !found && manifest && PackagePin_MatchesQuery(*manifest, query); };
    scan.visit = [&](const InstalledRevisionRecord& record) {
        if (!record.verified) return;
        const std::string folder = PackageStore_PackageFolder(assets, record.pin);
        // `file(role)` can't be null here: the filter passed this manifest after finding both
        // roles in it.
        const auto pathOf = [&](const char* role) { return Path_Join(folder, record.manifest.file(role)->path); };
        found = {pathOf("lev"), pathOf("vrm"), record.manifest.uuid};
    };
    return PackageStore_Scan(PackageStore_Folder(assets), scan) ? found : std::nullopt;
}

namespace {

class MusicSearch {
public:
    MusicSearch(const std::string& assets, const TrackQuery& query, bool requireUuid) : m_assets(assets), m_wanted(query), m_uuid(query.uuid) {
        // `m_uuid` keeps the uuid, so packages with another one are accepted but the same one
        // still scores higher.
        if (!requireUuid) m_wanted.uuid.clear();
    }

    bool isBetterCandidate(const std::string& pin, const CustomPackageManifest* manifest) const {
        // On equal scores the earlier find stays. A package that couldn't win is dropped before
        // its folder is searched for added music.
        if (!manifest || !PackagePin_MatchesQuery(*manifest, m_wanted) || scoreOf(*manifest) <= m_score) return false;
        return manifest->file("sca") || PackageMusic_HasCompanion(PackageStore_PackageFolder(m_assets, pin));
    }

    void take(const InstalledRevisionRecord& record) {
        InstalledMusic music;
        if (!record.verified)
            failure = "a matching music package failed verification";
        else if (const PackageFile* own = record.manifest.file("sca"))
            music = {Path_Join(PackageStore_PackageFolder(m_assets, record.pin), own->path), own->sha256, own->bytes};
        else
            music = restoredMusic(record.pin);
        // The score stays as it was, so another package with the same score still gets its chance.
        if (music.path.empty()) return;
        found = music;
        m_score = scoreOf(record.manifest);
    }

    std::optional<InstalledMusic> found;
    std::string failure;

private:
    int scoreOf(const CustomPackageManifest& manifest) const {
        return (manifest.file("sca") ? PinnedMusicScore : 0) + (!m_uuid.empty() && manifest.uuid == m_uuid ? SameUuidScore : 0);
    }

    InstalledMusic restoredMusic(const std::string& pin) {
        const std::string folder = PackageStore_PackageFolder(m_assets, pin);
        const PackageMusic music = PackageMusic_ReadCompanion(folder, pin);
        if (music.archive.empty()) {
            failure = "restored music failed verification";
            return {};
        }
        return {PackageMusic_Path(folder, music), music.sha256, static_cast<u32>(music.archive.size())};
    }

    const std::string& m_assets;
    TrackQuery m_wanted;
    std::string m_uuid;
    // Below the lowest real score, so that a first candidate with 0 passes.
    int m_score = -1;
};

}  // namespace

std::optional<InstalledMusic> PackageStore_FindVerifiedMusic(const std::string& assets, const TrackQuery& query, bool requireUuid, std::string* failure) {
    MusicSearch search(assets, query, requireUuid);
    PackageScan scan;
    scan.filter = [&](const std::string& pin, const CustomPackageManifest* manifest) { return search.isBetterCandidate(pin, manifest); };
    scan.visit = [&](const InstalledRevisionRecord& record) { search.take(record); };
    const bool isComplete = PackageStore_Scan(PackageStore_Folder(assets), scan);
    // A damaged candidate matters only if no other package supplied the music; otherwise the
    // caller's text is cleared.
    if (failure) *failure = isComplete && !search.found ? search.failure : "";
    return isComplete ? search.found : std::nullopt;
}
