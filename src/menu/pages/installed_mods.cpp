/*
 * Keeps the lists of installed tracks and racers for the mods pages and carries out what the
 * player does with them, such as switching off, removing, checking and exporting. Slow work runs
 * in three jobs held in the shared state: naming tracks, scanning racers and removing a track.
 * pump() must be called again and again, as it takes the results of these jobs and starts the
 * racer scans that were asked for. Until the track library is loaded, tracks() answers with the
 * quickly read names. Changes raise counters that go into generation(), by which a page can tell
 * that its rows are outdated.
 */
#include "menu/pages/installed_mods.h"

#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "core/files.h"
#include "core/job.h"
#include "core/publisher_settings.h"
#include "game/world/kart/custom_racers.h"
#include "menu/pages/mods_tabs.h"
#include "menu/pages/relic_times_editor.h"
#include "psx/disc/assets.h"
#include "renderer/window_services.h"
#include "solo/track_yaml.h"
#include "tracks/registry/racer_packages.h"
#include "tracks/runtime/install_pump.h"
#include "tracks/runtime/track_manager.h"
#include "tracks/service/service_download.h"
#include "tracks/store/builtin_packages.h"
#include "tracks/store/mods_off.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <iterator>

namespace {
// Carries the result from the removal job to takeRemoval(), which shows the message in either
// case.
struct Removal {
    std::string track;  // the removed track as `nameOf` names it; empty: the removal failed
    std::string message;
};

struct Racers {
    std::vector<InstalledRacer> installed;
    std::vector<RefusedFile> refused;
};
// Runs inside a job, so it works on its arguments and its own result and leaves the shared state
// alone.
Racers findRacers(const std::string& folder) {
    Racers found;
    found.installed = RacerStore_Scan(folder, MostRacers, &found.refused);
    return found;
}

// The jobs get copies of what they need and hand back values; the shared state is changed outside
// of them, mostly in pump().
struct {
    Job<std::vector<TrackListEntry>> naming;  // reads only the tracks' manifests, since the whole scan may take seconds
    std::vector<TrackListEntry> named;
    Job<Racers> racerScan;
    Racers racers;
    Job<Removal> removal;
    // scans counts the racer scans whose results were taken, and also tells isLoaded() that there
    // was one. changes counts the other events that alter the rows.
    u32 scans = 0, changes = 0;
    // Stays set until a scan could be started, so requests made during a running scan lead to one
    // more scan afterwards.
    bool wantsRacers = false;
    bool isChecking = false;  // true: the player waits for the result of a check
    std::string download;     // id of the download that ran in the last frame; empty: none
} s;

std::vector<TrackListEntry> nameTracks(const std::string& assets) {
    std::vector<TrackListEntry> tracks;
    PackageScan scan = {.visit = [](const InstalledRevisionRecord&) {}, .isCancelled = Job_IsStopped};
    // The filter does all the work: it notes the track and returns false, which turns the package
    // down, so visit has nothing to do.
    scan.filter = [&](const std::string& pin, const CustomPackageManifest* track) {
        // The manifest can be null; such a package is left out of the quick list.
        if (track) tracks.push_back({.id = pin, .uuid = track->uuid, .title = track->title, .version = track->version, .author = "", .status = ""});
        return false;
    };
    PackageStore_Scan(PackageStore_Folder(assets), scan);
    std::ranges::sort(tracks, {}, &TrackListEntry::title);
    return tracks;
}

void watchDownload() {  // reads the racers again after a racer's download, which the track library doesn't notice
    const ModDownload& download = InstallPump_Download();
    const std::string running = download.isRunning ? download.id : "";
    // A different id means that the earlier download has ended, whether or not another one has
    // begun. If it was "racer:x" and is now empty, the racers are read again, even if the download
    // failed.
    if (s.download != running && s.download.starts_with("racer:")) s.wantsRacers = true;
    s.download = running;
}

void tellCheck() {
    s.isChecking = false;
    // Failed tracks count as well as refused files, and refused() covers both tracks and racers.
    const bool isWrong = std::ranges::any_of(InstalledMods::tracks(), &TrackListEntry::failed) || !InstalledMods::refused().empty();
    if (isWrong) return Mods_Tell("Checked: the marked files are wrong.");
    Mods_Tell(TrackLibrary_Status().empty() ? "Checked: all files are right." : "");  // the page shows that status, for example why a search failed
}

// Also tells the player to wait, so it belongs at the start of an action, not in a test made each
// frame.
bool isBusy() {
    const bool isBusy = InstallPump_Download().isRunning || !s.removal.isIdle();
    if (isBusy) Mods_Tell("Wait for the check to finish.");
    return isBusy;
}

// Compares by the best identity at hand: the manifest's hash for a track from the repository,
// otherwise the hashes of both files, and without a hash the ids of the track and its two files.
bool isThis(const TrackListEntry& entry, const CustomDedavRevision& track) {
    if (track.isFromRepository) return entry.id == track.manifestSha256;
    const PackagePresentation& files = entry.presentation;
    if (!track.lev.sha256.empty()) return files.levSha256 == track.lev.sha256 && files.vrmSha256 == track.vrm.sha256;
    return files.dedavTrackId == track.trackId && files.levMediaId == track.lev.id && files.vrmMediaId == track.vrm.id;
}

const std::string& nameOf(const TrackListEntry& track) { return track.uuid.empty() ? track.id : track.uuid; }  // name in the list of mods that are switched off

void toggle(const TrackListEntry& track) {
    // The setting is read when the choice is made, not when the popup was opened.
    const bool off = !InstalledMods::isOff(track);
    if (!ModsOff_Set(ModKind::Tracks, nameOf(track), off)) return Mods_Tell("Could not save the change.");
    Mods_Tell(off ? "Off: not in Arcade or Time Trial." : "On: in Arcade and Time Trial.");
    // Reached only after the setting was saved, so a failed save leaves the pages as they are.
    ++s.changes;
    TrackLibrary_Pump(true);  // updates the list for the race menus
}

bool isVersionOf(const TrackListEntry& other, const TrackListEntry& track) {
    // Versions share a uuid. A track without one matches just itself, or else all tracks without a
    // uuid would pass as versions of each other and be removed together.
    return other.id == track.id || (other.installed && !track.uuid.empty() && other.uuid == track.uuid);
}

// Compares the level file's hash with both the normal and the relic files of the room's packages.
// Without a bound plan or a known hash the answer is false.
bool isRacedInRoom(const TrackListEntry& track) {
    const std::string& level = track.presentation.levSha256;
    const auto asksForIt = [&](const PlanPackage& wanted) {
        return Sha256Hex_Equals(wanted.files.levSha256, level) || (wanted.hasRelicFiles && Sha256Hex_Equals(wanted.relicFiles.levSha256, level));
    };
    return ContentPlan_IsBound() && !level.empty() && std::ranges::any_of(ContentPlan_Get().packages, asksForIt);
}

std::string questionBeforeRemoval(const TrackListEntry& track) {
    constexpr const char* Question = "Remove this track and its files?";
    const auto& entries = TrackLibrary_List().entries;
    // Asks about all versions, since the removal takes them all.
    const bool isNeeded = std::ranges::any_of(entries, [&](const TrackListEntry& entry) { return isVersionOf(entry, track) && isRacedInRoom(entry); });
    return isNeeded ? std::string("The room that you play in has races on it: without it they stay closed. ") + Question : Question;
}

void remove(const TrackListEntry& track) {
    if (isBusy()) return;
    std::vector<std::string> pins;
    for (const TrackListEntry& other : TrackLibrary_List().entries)
        if (isVersionOf(other, track) && other.id != track.id) pins.push_back(other.id);
    pins.push_back(track.id);  // last, so the track stays installed if another version can't be removed
    Mods_Tell("Removing...");
    // The job gets copies of the pins, name and folder, because the library's list may change
    // while it runs.
    s.removal.start([pins, name = nameOf(track), assets = Assets_GetDir()]() -> Removal {
        std::string error;
        // An update may have removed older versions since the list was read.
        const auto isGone = [&](const std::string& pin) { return Plat_Stat(PackageStore_PackageFolder(assets, pin)).kind == PlatKind::Missing; };
        // An older version that is already gone counts as removed, but for the chosen track, the
        // last pin, a failure is always reported. The loop ends at the first error, and versions
        // removed before it stay removed.
        for (const std::string& pin : pins)
            if (!PackageStore_RemovePackage(assets, pin, &error) && (pin == pins.back() || !isGone(pin))) return {"", error};
        return {name, pins.size() > 1 ? "Removed, with its older versions." : "Removed."};
    });
}

void takeRemoval() {
    const auto done = s.removal.take();
    if (!done) return;
    // A job that ended without a value becomes a failed removal with the job's own message; its
    // empty track leaves the on/off setting untouched.
    const Removal removal = done->value.value_or(Removal{"", done->failure});
    if (!removal.track.empty()) ModsOff_Set(ModKind::Tracks, removal.track, false);  // a new installation of the track begins switched on
    Mods_Tell(removal.message);
}

std::string sourceOf(const TrackListEntry& track) {
    const PackagePresentation& from = track.presentation;
    // An id of 0 means none. Without either id the stored address is used, and if that is empty
    // too, the popup offers no source page.
    const i32 id = from.dedavTrackId ? from.dedavTrackId : from.sourceTrackId;
    return id ? "https://" + std::string(Publisher::TrackServiceHost) + "/tracks/" + std::to_string(id) : from.sourceUrl;
}

void openSource(const std::string& address) { Mods_Tell(Desktop_OpenUrl(address.c_str()) ? "Opened the source page." : "Could not open the source page."); }

void exportYaml(const TrackListEntry& track, bool toFile) {
    // A managed track is exported by the track manager; others are exported by their id.
    if (TrackManager_IsManaged(track)) return Mods_Tell(TrackManager_ExportYaml(toFile));
    std::string message;
    SoloYaml_ExportCustomTracks(track.id, toFile, message);
    Mods_Tell(message);
}
}  // namespace

void InstalledMods::open() {
    s.isChecking = false;
    s.wantsRacers = true;
    // The quick names are needed just until the library's own list is there.
    if (!TrackLibrary_IsLoaded()) s.naming.start([assets = Assets_GetDir()] { return nameTracks(assets); });
    TrackLibrary_Pump(true);
}

void InstalledMods::checkFiles() {
    open();
    // Set after open(), which clears it.
    s.isChecking = true;
    Mods_Tell("Checking installed files...");
}

void InstalledMods::pump() {
    const bool isScanning = TrackLibrary_Pump(false);
    watchDownload();
    if (auto named = s.naming.take()) {
        // If the job failed, the quick list becomes empty instead of keeping old names.
        s.named = std::move(named->value).value_or(std::vector<TrackListEntry>());
        ++s.changes;
    }
    takeRemoval();
    if (auto found = s.racerScan.take()) {
        s.racers = std::move(found->value).value_or(Racers());
        ++s.scans;
    }
    // The request is dropped only when start() accepts the job; otherwise it is tried again at the
    // next call.
    if (s.wantsRacers && s.racerScan.isIdle()) s.wantsRacers = !s.racerScan.start([folder = RacerStore_Folder(Assets_GetDir())] { return findRacers(folder); });
    // The check is over when the library has finished and no racer scan is running or still
    // wanted, so the verdict covers tracks and racers alike.
    if (s.isChecking && !isScanning && !s.wantsRacers && s.racerScan.isIdle()) tellCheck();
}

// Needs one finished racer scan besides the track library; a scan that found no racers counts too.
bool InstalledMods::isLoaded() { return TrackLibrary_IsLoaded() && s.scans; }
// The sum shows that something changed, but not what, so compare it with an earlier value for
// being different.
u32 InstalledMods::generation() { return TrackLibrary_Generation() + s.scans + s.changes; }
const std::vector<InstalledRacer>& InstalledMods::racers() { return s.racers.installed; }
std::vector<RefusedFile> InstalledMods::refused() {
    std::vector<RefusedFile> files = TrackLibrary_Refused();
    files.insert(files.end(), s.racers.refused.begin(), s.racers.refused.end());
    return files;
}
std::vector<TrackListEntry> InstalledMods::tracks() {
    if (!TrackLibrary_IsLoaded()) return s.named;
    std::vector<TrackListEntry> tracks;
    // Failed entries are kept along with installed ones, so that the page can mark them after a
    // check.
    std::ranges::copy_if(TrackLibrary_List().entries, std::back_inserter(tracks), [](const TrackListEntry& entry) { return entry.installed || entry.failed; });
    return tracks;
}

// The result points into the library's list, so don't hold it across an update of that list; null
// means not installed.
const TrackListEntry* InstalledMods::find(const CustomDedavRevision& track) {
    const auto& entries = TrackLibrary_List().entries;
    const auto found = std::ranges::find_if(entries, [&](const TrackListEntry& entry) { return entry.installed && isThis(entry, track); });
    return found == entries.end() ? nullptr : &*found;
}
// Same means that exactly this revision is installed, Older that the track is installed in another
// version.
InstalledMods::Presence InstalledMods::presenceOf(const CustomDedavRevision& track, const TrackCatalogue& catalogue) {
    if (find(track)) return Presence::Same;
    if (!track.isCurrent) return Presence::None;  // an old revision in the catalogue is never offered as an update
    const std::vector<std::string> uuids = TrackPage_PackageUuids(track);
    const auto isOfTrack = [&](const TrackListEntry& entry) { return entry.installed && std::ranges::find(uuids, entry.uuid) != uuids.end(); };
    if (std::ranges::none_of(TrackLibrary_List().entries, isOfTrack)) return Presence::None;
    // The service and the repository may each have a current version. Neither of them is an update of the other.
    const auto isHere = [&](const CustomDedavRevision& row) { return row.isCurrent && row.trackId == track.trackId && find(row); };
    // Say track 7 has two current rows, A from the service and B from the repository. With A
    // installed, asking about B finds A here and gives None, not Older. A trackId of 0 skips this
    // test, as it can't link two rows.
    return track.trackId && std::ranges::any_of(catalogue, isHere) ? Presence::None : Presence::Older;
}

// Points into the result of the last racer scan, which pump() replaces when a new one ends.
const InstalledRacer* InstalledMods::find(const NativeRacerCatalogueEntry& racer) {
    const auto found = std::ranges::find(s.racers.installed, racer.id, &InstalledRacer::id);
    return found == s.racers.installed.end() ? nullptr : &*found;
}
InstalledMods::Presence InstalledMods::presenceOf(const NativeRacerCatalogueEntry& racer) {
    const InstalledRacer* const installed = find(racer);
    // A racer with the same id but another manifest counts as Older; no versions are compared.
    return !installed ? Presence::None : Sha256Hex_Equals(racer.manifestSha256, installed->manifestSha256) ? Presence::Same : Presence::Older;
}

bool InstalledMods::isBuiltin(const TrackListEntry& track) { return PackageStore_IsBuiltinPackageUuid(track.uuid); }
bool InstalledMods::isOff(const TrackListEntry& track) { return ModsOff_Contains(ModKind::Tracks, nameOf(track)); }

void InstalledMods::openOptions(const TrackListEntry& track) {
    // The callbacks keep copies of the track, since the list behind the reference may be rebuilt
    // while the popup is open.
    std::vector<ModsChoice> choices = {{isOff(track) ? "Turn on" : "Turn off", [track] { toggle(track); }}};
    const auto add = [&](const char* label, std::function<void()> choose) { choices.push_back({label, std::move(choose)}); };
    // The question is put together when Remove is chosen, so it reflects the room at that moment.
    // Builtin tracks have no such choice.
    if (!isBuiltin(track)) add("Remove", [track] { ModsPopup::ask(questionBeforeRemoval(track), [track] { remove(track); }); });
    add("Check files", [] {
        if (!isBusy()) checkFiles();
    });
    if (const std::string address = sourceOf(track); !address.empty()) add("Open source page", [address] { openSource(address); });
    // A track that is listed because it failed isn't installed and gets no export.
    if (track.installed) {
        add("Copy YAML", [track] { exportYaml(track, false); });
        add("Save YAML", [track] { exportYaml(track, true); });
    }
    // These choices depend on the state of the managed track: setup is offered until it is ready,
    // relic times if it has a relic race.
    if (TrackManager_IsManaged(track)) {
        if (!TrackManager_IsReady()) add("Finish setup", [] { Mods_Tell(TrackManager_FinishSetup()); });
        if (TrackManager_HasRelicRace()) add("Relic times", RelicTimesEditor_Open);
    }
    ModsPopup::choose(std::move(choices));
}

void InstalledMods::openOptions(const InstalledRacer& racer) {
    // Read once for the label, the action and the message, so that all three agree.
    const bool isOff = ModsOff_Contains(ModKind::Racers, racer.id);
    const auto toggle = [id = racer.id, isOff] {
        if (!ModsOff_Set(ModKind::Racers, id, !isOff)) return Mods_Tell("Could not save the change.");
        // Comes after the setting was saved, so that whoever reads the racers again finds the new
        // one.
        RacerPackages_Changed();
        ++s.changes;
        Mods_Tell(isOff ? "On: back on character select." : "Off: hidden from character select.");
    };
    const auto remove = [racer] {
        if (isBusy()) return;
        Mods_Tell(RacerPackages_Remove(racer));
        // Asked for whether or not the removal worked, so the list follows what is really in the
        // folder.
        s.wantsRacers = true;
    };
    ModsPopup::choose({{isOff ? "Turn on" : "Turn off", toggle}, {"Remove", [remove] { ModsPopup::ask("Remove this racer and its files?", remove); }}});
}
