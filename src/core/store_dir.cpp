/*
 * Serialises work on a shared folder through a lock file that is polled, not waited on, and
 * deletes single files in it.
 */
#include "core/store_dir.h"

#include <cerrno>
#include <chrono>
#include <thread>

static constexpr int LockRetries = 600;
static constexpr std::chrono::milliseconds RetryEvery(5);

bool StoreDir_Lock(StoreDir& store, bool wait) {
    if (store.lock.held()) return false;
    const std::string path = Path_Join(store.path, "store.lock");
    PlatLock result = store.lock.open(path);
    // Only Busy is tried again, 600 times at 5 ms; any other result ends the loop at once.
    for (int i = 0; wait && result == PlatLock::Busy && i < LockRetries; ++i) {
        std::this_thread::sleep_for(RetryEvery);
        result = store.lock.open(path);
    }
    return result == PlatLock::Held;
}

void StoreDir_Unlock(StoreDir& store) { store.lock.close(); }

bool StoreDir_Delete(const StoreDir& store, const std::string& name) {
    const std::string path = Path_Join(store.path, name);
    // `errno` counts only straight after a failed `Plat_Remove`, so no call may come between them;
    // ENOENT means the file was already gone.
    return Plat_Stat(path).kind == PlatKind::Folder || Plat_Remove(path) || errno == ENOENT;
}

PlatLock LockFile_OpenPrimary(StoreDir& store) { return store.primary.open(Path_Join(store.path, "primary.lock")); }
