/*
 * Keeps the track list up to date by polling background work from the menus' frames. Inbox folders
 * are installed one by one and the store is scanned, with at most one of these jobs running at a
 * time. A call first collects a finished job, whose result changes the list and the status line,
 * and then may start the next one. The state is shared by all callers, so one menu can collect
 * what another began.
 */
#include "tracks/runtime/track_library.h"

#include "core/files.h"
#include "core/log.h"
#include "psx/disc/assets.h"
#include "tracks/asks.h"
#include "tracks/store/custom_package.h"
#include "tracks/store/package_inbox.h"
#include "tracks/store/package_store.h"

#include <utility>

namespace {
struct Library {
    TrackList list;
    bool isRead = false, wantsScan = false, installs = false, scans = false;
    std::vector<std::string> inbox;  // folders in the inbox that are still to be installed or refused
    std::vector<RefusedFile> refused;
    // store: `PackageStore_Generation` when the last scan began; if that number has grown since, a new scan is needed
    u32 scansDone = 0, store = 0;
    std::string status;
} s;

const std::string& assets() { return Assets_GetDir(); }

void fail(const char* what, const std::string& why) {
    s.status = what + why.substr(0, 170);
    ApLog_Print("[Tracks] %s\n", s.status.c_str());
}

void refuse(const RefusedFile& file) {
    file.log();
    s.refused.push_back(file);
    // Shows the first refused file, not the latest, so the line stays the same while more are
    // refused.
    s.status = s.refused.front().text();
}

std::vector<std::string> listInbox() {
    const PackageInbox inbox = PackageInbox_List(assets());
    s.refused.clear();
    for (const RefusedFile& file : inbox.refused) refuse(file);
    return inbox.folders;
}

void begin() {
    // the file can list tracks that aren't installed
    if (!std::exchange(s.isRead, true)) TrackList_LoadCatalogue(s.list, Path_Join(assets(), "tracks/library.catalog"));
    s.wantsScan = true;
    s.inbox = listInbox();
}

void takeInstall() {
    const auto result = CustomPackage_TakeInboxInstall();
    if (!result) return;
    s.installs = false;
    if (result->refused) return refuse(*result->refused);
    ApLog_Print("[Tracks] installed %s from the inbox\n", result->folder.c_str());
    // Marks a track that is already in the list; the scan requested below supplies its modes and
    // adds a track that isn't there yet.
    TrackList_MarkInstalled(s.list, result->folder);
    s.wantsScan = true;
    std::string failure;
    if (!Solo_PublishPackageDescriptors(result->folder, failure))
        fail("Files installed, but Play Solo publication failed: ", failure);
    else if (s.refused.empty())
        s.status = "Installed. Listed in Play Solo and Arcade.";
}

void takeScan() {
    const auto result = CustomPackage_TakeStoreScan();
    if (!result) return;
    s.scans = false;
    // Counted before the outcome is known: a failed scan also counts as loaded and lets the inbox
    // proceed.
    ++s.scansDone;
    if (!result->done) return fail("", result->message);
    if (!TrackList_MergeStoreScan(s.list, result->records)) return fail("", "Cannot merge package store within library limits");
    SoloPublish_RequestStorePublication();
}

void takePublication() {
    std::string failure;
    // The result is taken before the status is tested, so it is used up even when an earlier
    // message keeps its place.
    if (Solo_TakePublicationResult(failure) == PublicationResult::Failed && s.status.empty()) fail("Play Solo publication failed: ", failure);
}

// With two folders in the inbox at the first start, the order is scan, install, install, scan.
void startNext() {
    const bool isFirstScan = s.wantsScan && s.scansDone == 0;  // installed tracks are listed first, since installing the inbox can take long
    if (!s.inbox.empty() && !isFirstScan) {
        s.installs = CustomPackage_StartInboxInstall(assets(), s.inbox.back());
        // A folder whose installation couldn't start stays in the inbox and is tried again.
        if (s.installs) s.inbox.pop_back();
    } else if (s.wantsScan) {
        // Read before the scan starts, so a change to the store during the scan makes
        // `TrackLibrary_Pump` request another.
        s.store = PackageStore_Generation();
        s.scans = CustomPackage_StartStoreScan(assets());
        if (!s.scans) s.status = "Could not start package store scan";
        s.wantsScan = false;
    }
}
}  // namespace

TrackList& TrackLibrary_List() { return s.list; }
bool TrackLibrary_IsLoaded() { return s.scansDone > 0; }
u32 TrackLibrary_Generation() { return s.scansDone; }
const std::vector<RefusedFile>& TrackLibrary_Refused() { return s.refused; }
const std::string& TrackLibrary_Status() { return s.status; }

bool TrackLibrary_Pump(bool reset) {
    if (reset) s.status.clear();
    if (reset || !s.isRead) begin();
    s.wantsScan |= s.store != PackageStore_Generation();
    if (s.installs) takeInstall();
    if (s.scans) takeScan();
    takePublication();
    if (!s.installs && !s.scans) startNext();
    return s.installs || s.scans;
}

bool TrackLibrary_InstallInbox(bool reset) {
    if (reset) s.inbox = listInbox();
    if (s.installs) takeInstall();
    if (s.scans) takeScan();  // a page that is closed by now may have started a scan
    // With the inbox empty nothing is started here, and a wanted scan is left to
    // `TrackLibrary_Pump`. Between two folders a first scan can still run, during which the result
    // stays true.
    if (!s.installs && !s.scans && !s.inbox.empty()) startNext();
    return s.installs || !s.inbox.empty();
}
