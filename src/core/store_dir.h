// A folder that several running copies of the program share.
#pragma once
#include "core/files.h"

struct StoreDir {
    std::string path;
    LockFile lock;     // held while this copy of the program works with the folder's files
    LockFile primary;  // held by the copy that plays the game
};

bool StoreDir_Lock(StoreDir& store, bool wait);  // wait: tries for about 3 s. False: no lock, or `store` already had it
void StoreDir_Unlock(StoreDir& store);
bool StoreDir_Delete(const StoreDir& store, const std::string& name);  // true if no file `name` is left; also true for a folder, which isn't deleted
PlatLock LockFile_OpenPrimary(StoreDir& store);                        // Busy: another copy runs
