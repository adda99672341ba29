/*
 * Keeps the menus' single list of installed track packages. `read` drops the old list and starts a
 * scan in a job. The scan fills a vector of its own, and `list` moves the finished one into
 * `s_tracks`, so new results appear only when `list` is polled. Turning off and removing go by the
 * name from `nameOf`, which the versions of a track share.
 */
#include "menu/pages/installed_tracks.h"

#include "core/job.h"
#include "core/log.h"
#include "psx/disc/assets.h"
#include "tracks/store/builtin_packages.h"
#include "tracks/store/mods_off.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <optional>

namespace {
using Tracks = std::vector<InstalledRevisionRecord>;

Job<Tracks> s_reader;
std::optional<Tracks> s_tracks;

// Runs in the job. A scan that fails partway still returns the packages visited so far, sorted by
// title.
Tracks readAll() {
    Tracks tracks;
    std::string error;
    const PackageScan scan = {.visit = [&tracks](const InstalledRevisionRecord& track) { tracks.push_back(track); }, .isCancelled = Job_IsStopped};
    if (!PackageStore_Scan(PackageStore_Folder(Assets_GetDir()), scan, &error) && !error.empty())
        std::fprintf(stderr, "[Tracks] installed packages: %s\n", error.c_str());
    std::sort(tracks.begin(), tracks.end(), [](const auto& a, const auto& b) { return a.title() < b.title(); });
    return tracks;
}
}  // namespace

void InstalledTracks::read() {
    s_reader.stop();
    s_tracks.reset();
    s_reader.start(readAll);
}

const std::vector<InstalledRevisionRecord>* InstalledTracks::list() {
    // A job that ended without a value gives an empty list, not null, so that callers don't wait
    // for ever.
    if (auto result = s_reader.take()) s_tracks = std::move(result->value).value_or(Tracks());
    return s_tracks ? &*s_tracks : nullptr;
}

// A damaged package tells nothing but its pin.
static const std::string& nameOf(const InstalledRevisionRecord& track) { return track.manifest.uuid.empty() ? track.pin : track.manifest.uuid; }

bool InstalledTracks::isBuiltin(const InstalledRevisionRecord& track) { return PackageStore_IsBuiltinPackageUuid(track.manifest.uuid); }
bool InstalledTracks::isOff(const InstalledRevisionRecord& track) { return ModsOff_Contains(ModKind::Tracks, nameOf(track)); }
bool InstalledTracks::setOff(const InstalledRevisionRecord& track, bool off) { return ModsOff_Set(ModKind::Tracks, nameOf(track), off); }

// Works on the list read last: during a scan there is none, and the result is 0. Two versions with
// the same uuid give 2, but an error text left at the end gives 0, even if one of them is gone.
i32 InstalledTracks::remove(const InstalledRevisionRecord& track) {
    const std::string name = nameOf(track);
    i32 removed = 0;
    std::string error;
    for (const InstalledRevisionRecord& other : s_tracks.value_or(Tracks()))
        if (nameOf(other) == name && PackageStore_RemovePackage(Assets_GetDir(), other.pin, &error)) ++removed;
    if (!error.empty()) NativeLog_Print("[Tracks] remove: %s\n", error.c_str());
    read();
    return error.empty() ? removed : 0;
}
