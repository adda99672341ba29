// A folder that several running copies of the program share, and the two locks in it.
#pragma once
#include "core/files.h"

struct StoreDir {
    std::string path;
    LockFile lock;     // held while this copy of the program works with the files in the folder
    LockFile primary;  // held by the one copy that plays the game
};

bool StoreDir_Lock(StoreDir& store, bool wait);  // wait: tries for about 3 s if another copy has the lock. False: no lock, or `store` already had it
void StoreDir_Unlock(StoreDir& store);
bool StoreDir_Delete(const StoreDir& store, const std::string& name);  // true if no file `name` is left; also true for a folder, which isn't deleted
PlatLock LockFile_OpenPrimary(StoreDir& store);                        // only PlatLock::Busy means that another copy runs
