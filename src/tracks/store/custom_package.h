// Slow work with packages in the background, one job of each kind at a time: an install keeps all others out. A start answers false while another job
// is in its way or the last result was not taken. `take` answers none until the job has ended, and then once.
#pragma once
#include "core/job.h"
#include "tracks/refused_file.h"
#include "tracks/store/package_presentation.h"

struct InboxInstall {
    std::string pin;
    std::optional<RefusedFile> refused = {};  // none: it is installed
};
bool CustomPackage_StartInboxInstall(const std::string& assets, const std::string& pin);
std::optional<InboxInstall> CustomPackage_TakeInboxInstall();

struct StoreScan {
    bool done = false;
    std::vector<InstalledRevisionRecord> records;
    std::string message;
};
bool CustomPackage_StartStoreScan(const std::string& assets);
std::optional<StoreScan> CustomPackage_TakeStoreScan();

struct PreparedTrack {
    PackageHolder package = {};  // null: it can't be raced
    std::string message;
};
bool CustomOffline_StartPrepare(const std::string& assets, const std::string& pin);  // checks every file anew
std::optional<PreparedTrack> CustomOffline_TakePrepared();
void CustomOffline_Forget();  // what is prepared is not wanted any more

void CustomPackage_AwaitJobs();  // what they found can be taken now
void CustomPackage_StopJobs();   // waits for all of them and drops what they found
