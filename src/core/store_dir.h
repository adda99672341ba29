// A folder that several running copies of the program share, and the two locks in it.
#pragma once
#include "core/files.h"

struct StoreDir {
    std::string path;
    LockFile lock;     // around each piece of work
    LockFile primary;  // held for its whole life by the copy that is the game
};

bool StoreDir_Lock(StoreDir& store, bool wait);  // waits about 3 s at most; false also when this store holds it already
void StoreDir_Unlock(StoreDir& store);
bool StoreDir_WriteNew(const StoreDir& store, const std::string& name, Bytes data);  // the name must be free
bool StoreDir_Rename(const StoreDir& store, const std::string& from, const std::string& to);
bool StoreDir_Delete(const StoreDir& store, const std::string& name);  // true when there is no such file afterwards, or a folder of that name
PlatLock LockFile_OpenPrimary(StoreDir& store);                        // only Busy tells that another copy runs
