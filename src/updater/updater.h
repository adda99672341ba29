// The updater for the rest of the program: it looks for a newer release at most once in each run, and downloads and installs one when the player agrees.
// Network access happens on separate threads; no function here waits for it.
#pragma once
#include "updater/update_install.h"

enum class UpdaterState {
    Idle,
    Checking,
    NoUpdate,
    Offer,
    Downloading,
    Verifying,
    Ready,  // the update can be installed
    FailedVerification,
    DownloadFailed,
    InstallFailed,
    Installed,
    RestoreFailed
};
const char* Updater_StateName(UpdaterState state);

struct UpdaterStatus {
    UpdaterState state = UpdaterState::Idle;
    std::string version;  // tag of the offered release, for example "v1.21.2"; empty until a release is offered
    int progress = -1;    // downloaded part of the release, in 1/1000; -1: unknown
};
UpdaterStatus Updater_GetState();
std::string Updater_GetMessage();

void Updater_StartCheck(const std::string& runningVersion, const std::string& declinedVersion);
void Updater_StartDownload();
void Updater_CancelDownload();
void Updater_Dismiss();

bool Updater_InstallBlocked();   // true while a solo room is open or a job for solo rooms runs
int Updater_Install();           // 1: installed; 0: the install failed, or no update was ready; -1: Updater_InstallBlocked prevents it
bool Updater_RestartNewBuild();  // starts the newly installed build; if this returns true, the caller has to end the program

// ---- for the start of the program. Call the first three functions before there are threads.
void Updater_SetAssetsDir(const std::string& folder);   // where an update puts its files for the folder "assets"; ignored unless the path is absolute
void Updater_SetRuntimeDir(const std::string& folder);  // where an update puts the runtime for solo rooms and vek.apworld; ignored unless the path is absolute
UpdateRecovery Updater_RecoverAtStartup(const std::string& runningVersion);
void Updater_RemoveRollbackCopy();  // deletes the previous build's files; call when the new build has reached its main menu

// For tests only: starts the updater anew for the given program file, and trusts the given key.
void Updater_BeginAnew(const std::string& program, const std::string& key);
