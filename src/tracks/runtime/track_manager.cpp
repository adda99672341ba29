/*
 * Keeps one selected record together with the state last scanned for it, and the set-up, YAML and
 * relic-time functions work on that pair. TrackManager_IsManaged makes the selection, and
 * TrackManager_FinishSetup needs it to have succeeded before, as it uses the record without a
 * test. After that, the state changes when another record is selected or set-up is run. The
 * queries for readiness and relic races answer from this kept state and don't look at the disk.
 */
#include "tracks/runtime/track_manager.h"

#include "core/files.h"
#include "core/log.h"
#include "psx/disc/assets.h"
#include "renderer/window_services.h"
#include "tracks/store/managed_yaml.h"
#include "tracks/store/relic_times.h"

#include <algorithm>

std::vector<PackageRecord> g_managedPackages;

static struct {
    // Points into `g_managedPackages`, so the vector must not move or drop its elements while one
    // of them is selected.
    const PackageRecord* record = nullptr;
    ManagerPackageState state;
} s;

static void evaluate(const char* reason) {
    PackageOriginal_Scan(Assets_GetDir(), *s.record, s.state);
    CustomTracks_LogManagerState(reason, s.state);
}

bool TrackManager_IsManaged(const TrackListEntry& track) {
    const PackagePresentation& files = track.presentation;
    const auto is = [&](const PackageRecord& record) {
        return track.installed && track.uuid == record.uuid && track.version == record.version && files.levSha256 == record.levSha256 &&
               files.vrmSha256 == record.vrmSha256;
    };
    // The version and both hashes must match too, so an installed track with a listed uuid but
    // changed files isn't managed.
    const auto found = std::ranges::find_if(g_managedPackages, is);
    if (found == g_managedPackages.end()) return false;
    // Comparing the addresses limits the scan to a change of selection, so asking again about the
    // same track is cheap.
    if (s.record != &*found) {
        s.record = &*found;
        evaluate("Selected");
    }
    return true;
}

bool TrackManager_IsReady() { return s.record && s.state.state == ManagerState::Ready && !s.state.identity.empty(); }
bool TrackManager_HasRelicRace() { return TrackManager_IsReady() && s.record->hasRelicCrates; }

static std::string createFolders() {  // returns the failure, empty if all went well
    const std::string extensions = Path_Join(s.state.folder, "extensions");
    if (!Dir_Create(Path_Join(s.state.folder, "original"))) return "Could not create the custom-track folder structure.";
    for (const char* name : {"navigation", "placements", "ap-boxes", "cameras"})
        if (!Dir_Create(Path_Join(extensions, name))) return std::string("Could not create extension folder '") + name + "'.";
    return "";
}

// The folders are made before the rescan, so the scan sees them. A manifest is written only if the
// rescan finds that set-up is needed or the manifest is invalid; in other states the file stays as
// it is. The second scan replaces the state, so the returned message tells the result after
// writing.
std::string TrackManager_FinishSetup() {
    if (const std::string failure = createFolders(); !failure.empty()) return failure;
    evaluate("Rescan");
    if (s.state.state == ManagerState::NeedsSetup || s.state.state == ManagerState::ManifestInvalid) {
        const std::string manifest = PackageManifest_FormatJson(*s.record, s.state.levPath, s.state.vrmPath);
        if (manifest.empty() || File_WriteTextWhole(s.state.manifestPath, manifest) != FileError::None) return "Could not write manifest.json.";
        evaluate("Finish Setup");
    }
    return s.state.message;
}

static std::string saveYaml(const std::string& yaml) {
    if (yaml.empty() || File_WriteTextWhole(s.state.yamlPath, yaml) != FileError::None) return "Could not save the YAML.";
    ApLog_Print("[AP CUSTOM CONTENT] Saved custom_tracks YAML to %s\n", s.state.yamlPath.c_str());
    // The message gets at most 200 bytes of the path, while the log has it whole.
    return "Saved to " + s.state.yamlPath.substr(0, 200);
}

std::string TrackManager_ExportYaml(bool toFile) {
    const auto times = TrackManager_RelicTimes();
    // Without a selected record the YAML stays empty, which both ways of exporting report as a
    // failure.
    const std::string yaml = s.record ? CustomTracksYaml_Build(*s.record, s.state, times) : "";
    if (toFile) return saveYaml(yaml);
    if (yaml.empty() || !Clipboard_SetText(yaml.c_str())) return "Could not copy the YAML.";
    return times ? "YAML copied, with relic times." : "YAML copied. No relic times, so no Relic Race.";
}

std::optional<TrackRaceData> TrackManager_RelicTimes() { return TrackManager_HasRelicRace() ? RelicTimes_Load(s.state) : std::nullopt; }
bool TrackManager_SetRelicTimes(const std::optional<TrackRaceData>& times) {
    if (!TrackManager_HasRelicRace()) return false;
    return times ? RelicTimes_Save(s.state, *times) : RelicTimes_Clear(s.state);
}
