// Looks for a newer release, and installs one when the player agrees.
#pragma once
#include "updater/update_install.h"

enum class UpdaterState {
    Idle,
    Checking,
    NoUpdate,
    Offer,
    Downloading,
    Verifying,
    Ready,  // the update is downloaded, verified and staged
    FailedVerification,
    DownloadFailed,
    InstallFailed,
    Installed,
    RestoreFailed
};
const char* Updater_StateName(UpdaterState state);

struct UpdaterStatus {
    UpdaterState state = UpdaterState::Idle;
    std::string version;  // tag of the offered release; empty: none
    int progress = -1;    // in 1/1000; -1: no download is running
};
UpdaterStatus Updater_GetState();
std::string Updater_GetMessage();

void Updater_StartCheck(const std::string& runningVersion, const std::string& declinedVersion);
void Updater_StartDownload();
void Updater_CancelDownload();
void Updater_Dismiss();

bool Updater_InstallBlocked();   // true while `Solo_IsBusy`, and while a job for solo rooms runs
int Updater_Install();           // 1: installed; 0: the install failed, or no update was ready; -1: `Updater_InstallBlocked` prevents it
bool Updater_RestartNewBuild();  // true: the caller has to end the program

// Call the next three functions before `Updater_StartCheck`.
void Updater_SetAssetsDir(const std::string& folder);   // ignored unless the path is absolute
void Updater_SetRuntimeDir(const std::string& folder);  // folder for the runtime of solo rooms and vek.apworld; ignored unless the path is absolute
UpdateRecovery Updater_RecoverAtStartup(const std::string& runningVersion);
void Updater_RemoveRollbackCopy();  // call when the new build has reached its main menu

// For tests only: trusts the given key.
void Updater_BeginAnew(const std::string& program, const std::string& key);
