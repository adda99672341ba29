// The updater as the rest of the program sees it: it looks for a newer release once a run, and downloads and installs it when the player says so.
// The network is left to threads of its own; nothing here waits for it.
#pragma once
#include "updater/update_install.h"

enum class UpdaterState {
    Idle,
    Checking,
    NoUpdate,
    Offer,
    Downloading,
    Verifying,
    Ready,  // to be installed
    FailedVerification,
    DownloadFailed,
    InstallFailed,
    Installed,
    RestoreFailed
};
const char* Updater_StateName(UpdaterState state);

UpdaterState Updater_GetState(char* version, std::size_t size, int* progress);  // the offered version; thousandths, -1 when unknown; either may be null
void Updater_GetMessage(char* text, std::size_t size);

void Updater_StartCheck(const char* runningVersion, const char* declinedVersion);
void Updater_StartDownload();
void Updater_CancelDownload();
void Updater_Dismiss();

bool Updater_InstallBlocked();   // while a room is played alone
int Updater_Install();           // 1 done, 0 not done, -1 blocked
bool Updater_RestartNewBuild();  // after an install; the caller ends the program

// ---- at start-up, before any thread
void Updater_SetAssetsDir(const char* folder);  // only absolute folders count
void Updater_SetRuntimeDir(const char* folder);
UpdateRecovery Updater_RecoverAtStartup(const char* runningVersion);
void Updater_RemoveRollbackCopy();  // the new build has reached its main menu

// Tests only: forget everything, update this program file, and trust this key.
void Updater_BeginAnew(const std::string& program, const std::string& key);
