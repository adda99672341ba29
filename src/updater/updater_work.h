// The work of the updater's threads, and their reports. Every check, download, cancellation and dismissal begins a new generation. A thread that was started in
// an older one can't change the updater's status any more.
#pragma once
#include "updater/updater.h"

bool Updater_IsCurrent(u32 generation);
void Updater_SetStatus(u32 generation, UpdaterState state, const std::string& message, int progress);
void Updater_OnDownloadProgress(u32 generation, std::size_t received, i64 total);  // in bytes; total -1: unknown
void Updater_SetOffer(u32 generation, const std::string& tag);

// Call these functions before and after staging files. If the first one returns false, stage nothing.
bool Updater_ClaimStaging(u32 generation);
void Updater_EndStaging(u32 generation, UpdateResult result, UpdateStagedFiles staged);

struct UpdateJob {  // contains copies, so that the thread can read them without the updater's lock
    u32 generation;
    std::string version, runningVersion, program, key;  // version: the one to download, or in a check the one that the player declined
};
void UpdateCheck_Worker(const UpdateJob& job);
void Updater_DownloadWorker(const UpdateJob& job);
