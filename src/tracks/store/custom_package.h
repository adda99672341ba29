// Background jobs for packages. A start returns false if the job can't begin. "Take" returns a job's result once, else none.
#pragma once
#include "core/job.h"
#include "tracks/refused_file.h"
#include "tracks/store/package_presentation.h"

struct InboxInstall {
    std::string folder;  // name of the package's folder in the inbox; equals the pin if the package was installed
    std::optional<RefusedFile> refused = {};
};
bool CustomPackage_StartInboxInstall(const std::string& assets, const std::string& folder);
std::optional<InboxInstall> CustomPackage_TakeInboxInstall();

struct StoreScan {
    bool done = false;
    std::vector<InstalledRevisionRecord> records;
    std::string message;
};
bool CustomPackage_StartStoreScan(const std::string& assets);
std::optional<StoreScan> CustomPackage_TakeStoreScan();

struct PreparedTrack {
    PackageHolder package = {};  // null: the track can't be raced, and `message` has the reason
    std::string message;
};
bool CustomOffline_StartPrepare(const std::string& assets, const std::string& pin);  // loads an installed track for a race, and checks all of its files
std::optional<PreparedTrack> CustomOffline_TakePrepared();
void CustomOffline_Forget();  // call when the player no longer wants the track; ends its preparation without waiting

void CustomPackage_AwaitJobs();
void CustomPackage_StopJobs();  // waits for the jobs and drops their results
