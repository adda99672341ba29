/*
 * Scans the package store twice and then removes what the second scan selected. The first scan
 * collects the manifests to find the new revision, which the second needs for its comparison.
 * Removal waits until the scan is over, so the store doesn't change under it. If the first scan
 * fails, the new revision isn't found or the rooms' pins can't be read, nothing is removed.
 */
#include "tracks/service/older_revisions.h"

#include "core/job.h"
#include "core/log.h"
#include "tracks/asks.h"
#include "tracks/registry/track_registry.h"
#include "tracks/store/package_store.h"
#include "tracks/store/room_pins.h"
#include "tracks/store/track_title.h"

#include <algorithm>

// True for two revisions of a track that are both needed: one for the relic race, one for other races.
static bool arePartners(const CustomPackageManifest& a, const CustomPackageManifest& b) {
    const auto is = [](const CustomPackageManifest& track, const TrackFilePair& files) {
        return track.file("lev")->sha256 == files.levSha256 && track.file("vrm")->sha256 == files.vrmSha256;
    };
    const std::vector<PinnedTrackRevision> pinned = TrackRegistry_CopyPinnedRevisions();
    // The pair is tested both ways round, as the new revision may be the one for the relic race or
    // the one for other races.
    return std::ranges::any_of(pinned,
                               [&](const PinnedTrackRevision& row) { return (is(a, row.race) && is(b, row.relic)) || (is(b, row.race) && is(a, row.relic)); });
}

int OlderRevisions_Remove(const std::string& assets, const std::string& newPin, const std::vector<std::string>& uuids) {
    const std::string store = PackageStore_Folder(assets);
    std::vector<CustomPackageManifest> all;
    PackageScan manifests = {.visit = [](const InstalledRevisionRecord&) {}, .isCancelled = Job_IsStopped};
    manifests.filter = [&](const std::string&, const CustomPackageManifest* manifest) {
        if (manifest) all.push_back(*manifest);
        // The manifests are gathered in the filter itself; turning each package down leaves
        // nothing for the empty `visit` to do.
        return false;
    };
    if (!PackageStore_Scan(store, manifests)) return 0;
    const auto fresh = std::ranges::find(all, newPin, &CustomPackageManifest::pin);
    if (fresh == all.end()) return 0;

    const auto ofRooms = RoomPins_Read(assets);
    // Without this list it's unknown which files the rooms still need, so everything stays.
    if (!ofRooms) return 0;
    std::vector<std::string> old;
    PackageScan records = {.visit = [&](const InstalledRevisionRecord& record) {
        // A record without a track key gets one from its title, so the solo room's test works for
        // it too.
        const std::string key = record.trackKey.empty() ? TrackKey_FromTitle(record.title()) : record.trackKey;
        if (record.verified && !SoloRoom_UsesTrack(record.manifest.uuid, key)) old.push_back(record.pin);
    }};
    records.filter = [&](const std::string& pin, const CustomPackageManifest* manifest) {
        // Candidates belong to the same track, aren't the new revision, have a level file that no
        // room has pinned, and don't form a pair with the new revision.
        return manifest && pin != newPin && std::ranges::find(uuids, manifest->uuid) != uuids.end() && !ofRooms->contains(manifest->file("lev")->sha256) &&
               !arePartners(*manifest, *fresh);
    };
    PackageStore_Scan(store, records);
    int removed = 0;
    for (const std::string& pin : old) {
        std::string error;
        removed += PackageStore_RemovePackage(assets, pin, &error);
        // A failure is logged and the loop goes on with the next revision.
        if (!error.empty()) ApLog_Print("[Tracks] remove %.16s: %s\n", pin.c_str(), error.c_str());
    }
    return removed;
}
