/*
 * Checks paths, turns raw handles into streams or locks, and moves or inspects entries relative to
 * an open folder handle. The stream and lock functions take over the handle they get: when they
 * fail they close it, so the caller must not close it again. No state is shared except errno,
 * which has to survive each cleanup step.
 */
#include "platform/posix_files.h"
#include "platform/utf8.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

bool Posix_IsPath(const std::string& path) {
    if (!path.empty() && path.find('\0') == path.npos && Utf8_IsValid(path)) return true;
    errno = EINVAL;
    return false;
}

bool Posix_IsName(const std::string& name) {
    if (Posix_IsPath(name) && name.find('/') == name.npos && name != "." && name != "..") return true;
    errno = EINVAL;
    return false;
}

void Posix_CloseKeepingError(int handle) {
    const int error = errno;
    close(handle);
    errno = error;
}

bool Posix_IsRegular(int handle) {
    struct stat info;
    if (fstat(handle, &info) != 0) return false;
    if (S_ISREG(info.st_mode)) return true;
    // `fstat` succeeded here and set no reason, so one is chosen.
    errno = S_ISDIR(info.st_mode) ? EISDIR : EINVAL;
    return false;
}

std::FILE* Posix_Stream(int handle, const char* mode) {
    std::FILE* file = handle < 0 ? nullptr : fdopen(handle, mode);
    if (!file && handle >= 0) Posix_CloseKeepingError(handle);
    return file;
}

std::FILE* Posix_RegularStream(int handle, const char* mode) {
    // A negative handle goes straight on to `Posix_Stream`, which returns null and keeps the errno
    // of the failed open.
    if (handle < 0 || Posix_IsRegular(handle)) return Posix_Stream(handle, mode);
    Posix_CloseKeepingError(handle);
    return nullptr;
}

bool Posix_Sync(int handle) { return fsync(handle) == 0 || errno == EINVAL || errno == ENOTSUP; }

static bool moveByLink(int folder, const char* from, const char* to) {  // for file systems that can't rename without replacing
    struct stat info;
    if (fstatat(folder, from, &info, AT_SYMLINK_NOFOLLOW) != 0) return false;
    // `linkat` fails if the target exists, which gives the move without replacing. The old name
    // goes only after the new one exists.
    if (!S_ISDIR(info.st_mode)) return linkat(folder, from, folder, to, 0) == 0 && unlinkat(folder, from, 0) == 0;
    // Folders can't be hard linked, so a lookup of the target decides instead.
    if (fstatat(folder, to, &info, AT_SYMLINK_NOFOLLOW) != 0) return renameat(folder, from, folder, to) == 0;
    errno = EEXIST;
    return false;
}

bool Posix_MoveNewAt(int folder, const std::string& from, const std::string& to) {
    if (renameat2(folder, from.c_str(), folder, to.c_str(), RENAME_NOREPLACE) == 0) return true;
    // Only these two errors lead to the fallback; others, such as EEXIST, are final.
    return (errno == EINVAL || errno == ENOSYS) && moveByLink(folder, from.c_str(), to.c_str());
}

static PlatKind kindOf(mode_t mode) {
    if (S_ISREG(mode)) return PlatKind::File;
    if (S_ISDIR(mode)) return PlatKind::Folder;
    return S_ISLNK(mode) ? PlatKind::Link : PlatKind::Other;
}

PlatStat Posix_StatAt(int folder, const char* name) {
    struct stat info;
    if (fstatat(folder, name, &info, AT_SYMLINK_NOFOLLOW) != 0) return {errno == ENOENT || errno == ENOTDIR ? PlatKind::Missing : PlatKind::Unknown, 0, 0};
    return {kindOf(info.st_mode), static_cast<u64>(info.st_size), info.st_mtim.tv_sec * 1'000'000'000 + info.st_mtim.tv_nsec};
}

PlatLock Posix_Lock(int& handle, bool wait) {
    if (handle < 0) return PlatLock::Error;
    int done;
    // A signal can interrupt the wait for the lock, so EINTR tries again.
    do done = Posix_IsRegular(handle) ? flock(handle, wait ? LOCK_EX : LOCK_EX | LOCK_NB) : -1;
    while (done != 0 && errno == EINTR);
    if (done == 0) return PlatLock::Held;
    const bool isBusy = errno == EWOULDBLOCK;
    Posix_CloseKeepingError(handle);
    handle = -1;
    return isBusy ? PlatLock::Busy : PlatLock::Error;
}
