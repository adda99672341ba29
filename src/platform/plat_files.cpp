// Files, folders and locks.
#include "core/utf8.h"
#include "platform/plat.h"

#include <cerrno>
#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

static constexpr mode_t FileMode = 0666, FolderMode = 0777;  // less what the user's mask takes away

static bool isPath(const std::string& path) {
    if (!path.empty() && path.find('\0') == path.npos && Utf8_IsValid(path)) return true;
    errno = EINVAL;
    return false;
}

static int openPath(const std::string& path, int flags) { return isPath(path) ? open(path.c_str(), flags | O_CLOEXEC, FileMode) : -1; }

static void closeKeepingError(int handle) {
    const int error = errno;
    close(handle);
    errno = error;
}

static bool isRegular(int handle) {
    struct stat info;
    if (fstat(handle, &info) != 0) return false;
    errno = S_ISDIR(info.st_mode) ? EISDIR : EINVAL;
    return S_ISREG(info.st_mode);
}

static std::FILE* streamOf(int handle, const char* mode) {
    std::FILE* file = handle < 0 ? nullptr : fdopen(handle, mode);
    if (!file && handle >= 0) closeKeepingError(handle);
    return file;
}

std::FILE* Plat_Open(const std::string& path, const char* mode) { return isPath(path) ? std::fopen(path.c_str(), (std::string(mode) + 'e').c_str()) : nullptr; }

std::FILE* Plat_OpenPlain(const std::string& path) {
    const int handle = openPath(path, O_RDONLY | O_NOFOLLOW | O_NONBLOCK);  // a pipe in the file's place must not stop us
    if (handle < 0 || isRegular(handle)) return streamOf(handle, "rb");
    closeKeepingError(handle);
    return nullptr;
}

std::FILE* Plat_CreateNew(const std::string& path) { return streamOf(openPath(path, O_WRONLY | O_CREAT | O_EXCL), "wb"); }

static bool isStillAt(const std::string& path, int handle) {
    struct stat held, named;
    return fstat(handle, &held) == 0 && lstat(path.c_str(), &named) == 0 && held.st_ino == named.st_ino && held.st_dev == named.st_dev;
}

std::FILE* Plat_CreateOwn(const std::string& path) {
    const int handle = openPath(path, O_WRONLY | O_CREAT | O_NOFOLLOW | O_NONBLOCK);
    if (handle < 0) return nullptr;
    // The one who had it may have moved it to its place between our opening and our lock: then it is no longer ours to empty.
    if (isRegular(handle) && flock(handle, LOCK_EX | LOCK_NB) == 0 && isStillAt(path, handle) && ftruncate(handle, 0) == 0) return streamOf(handle, "wb");
    closeKeepingError(handle);
    return nullptr;
}

static bool syncHandle(int handle) { return fsync(handle) == 0 || errno == EINVAL || errno == ENOTSUP; }  // some file systems have no such thing

bool Plat_Commit(std::FILE* file) { return std::fflush(file) == 0 && syncHandle(fileno(file)); }

static bool syncFolderOf(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    const std::string folder = slash == path.npos ? "." : slash == 0 ? "/" : path.substr(0, slash);
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return errno == EACCES;  // a folder may be written to and yet not be read
    const bool done = syncHandle(handle);
    closeKeepingError(handle);
    return done;
}

bool Plat_Replace(const std::string& from, const std::string& to) {
    return isPath(from) && isPath(to) && std::rename(from.c_str(), to.c_str()) == 0 && syncFolderOf(to);
}

static bool moveByLink(const std::string& from, const std::string& to) {  // for file systems that can't rename without replacing
    struct stat info;
    if (lstat(from.c_str(), &info) != 0) return false;
    if (S_ISDIR(info.st_mode)) {  // a folder replaces only an empty one, and that we refuse here
        if (lstat(to.c_str(), &info) == 0) return errno = EEXIST, false;
        return std::rename(from.c_str(), to.c_str()) == 0;
    }
    return link(from.c_str(), to.c_str()) == 0 && unlink(from.c_str()) == 0;
}

bool Plat_MoveNew(const std::string& from, const std::string& to) {
    if (!isPath(from) || !isPath(to)) return false;
    bool moved = renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0;
    if (!moved && (errno == EINVAL || errno == ENOSYS)) moved = moveByLink(from, to);
    return moved && syncFolderOf(to);
}

bool Plat_Remove(const std::string& path) { return isPath(path) && unlink(path.c_str()) == 0; }
bool Plat_MakeDir(const std::string& path) { return isPath(path) && mkdir(path.c_str(), FolderMode) == 0; }
bool Plat_RemoveDir(const std::string& path) { return isPath(path) && rmdir(path.c_str()) == 0; }
bool Plat_ChDir(const std::string& path) { return isPath(path) && chdir(path.c_str()) == 0; }

static PlatKind kindOf(mode_t mode) {
    if (S_ISREG(mode)) return PlatKind::File;
    if (S_ISDIR(mode)) return PlatKind::Folder;
    return S_ISLNK(mode) ? PlatKind::Link : PlatKind::Other;
}

static PlatStat statAt(int folder, const char* name) {
    struct stat info;
    if (fstatat(folder, name, &info, AT_SYMLINK_NOFOLLOW) != 0) return {errno == ENOENT || errno == ENOTDIR ? PlatKind::Missing : PlatKind::Unknown, 0, 0};
    return {kindOf(info.st_mode), static_cast<u64>(info.st_size), info.st_mtim.tv_sec * 1'000'000'000 + info.st_mtim.tv_nsec};
}

PlatStat Plat_Stat(const std::string& path) { return isPath(path) ? statAt(AT_FDCWD, path.c_str()) : PlatStat{PlatKind::Missing, 0, 0}; }

bool Plat_ListDir(const std::string& path, std::vector<PlatEntry>& out) {
    out.clear();
    DIR* folder = isPath(path) ? opendir(path.c_str()) : nullptr;
    if (!folder) return false;
    for (errno = 0; const dirent* entry = readdir(folder); errno = 0) {
        const std::string name = entry->d_name;
        if (name == "." || name == ".." || !Utf8_IsValid(name)) continue;
        out.push_back({name, statAt(dirfd(folder), entry->d_name).kind});
    }
    const int error = errno;
    closedir(folder);
    errno = error;
    return !error;
}

PlatLock Plat_LockOpen(const std::string& path, int& handle, bool wait) {
    handle = openPath(path, O_RDWR | O_CREAT);
    if (handle < 0) return PlatLock::Error;
    int done;
    do done = flock(handle, wait ? LOCK_EX : LOCK_EX | LOCK_NB);
    while (done != 0 && errno == EINTR);
    if (done == 0) return PlatLock::Held;
    const bool busy = errno == EWOULDBLOCK;
    closeKeepingError(handle);
    handle = -1;
    return busy ? PlatLock::Busy : PlatLock::Error;
}

void Plat_LockClose(int handle) {
    flock(handle, LOCK_UN);  // by name, since a child that is just starting still shares the handle
    close(handle);
}
