// What the updater's threads do, and how they report. Each carries the generation in which it was started: whatever the player did since then has
// begun a new one, and the reports of the old one count no more.
#pragma once
#include "updater/updater.h"

bool Updater_IsCurrent(u32 generation);
void Updater_SetStatus(u32 generation, UpdaterState state, const std::string& message, int progress);
void Updater_OnDownloadProgress(u32 generation, std::size_t received, i64 total);  // the total is -1 when unknown
void Updater_SetOffer(u32 generation, const std::string& tag);

// Between these two the player can't cancel. A dismissal counts from the end on: then the staged files are thrown away.
bool Updater_ClaimStaging(u32 generation);
void Updater_EndStaging(u32 generation, UpdateResult result, UpdateStagedFiles staged);

struct UpdateJob {  // copies, since the thread may outlive everything
    u32 generation;
    std::string version, runningVersion, program, key;  // the offered version, or the declined one for the check
};
void UpdateCheck_Worker(const UpdateJob& job);
void Updater_DownloadWorker(const UpdateJob& job);
