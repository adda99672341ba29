// Files, folders and locks.
#include "platform/plat.h"
#include "platform/posix_files.h"
#include "platform/utf8.h"

#include <cerrno>
#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

static constexpr mode_t FileMode = 0666, FolderMode = 0777;  // less what the user's mask takes away
static constexpr mode_t UserOnlyMode = 0600;
static constexpr int MostTemporaries = 64;

static int openPath(const std::string& path, int flags, mode_t mode = FileMode) {
    return Posix_IsPath(path) ? open(path.c_str(), flags | O_CLOEXEC, mode) : -1;
}

// A pipe in a file's place must not stop us: we read from none, and write only to one that somebody reads.
static bool wouldWait(const std::string& path, const char* mode) {
    struct stat info;
    if (stat(path.c_str(), &info) != 0 || !S_ISFIFO(info.st_mode)) return false;
    errno = EINVAL;
    const int handle = *mode == 'r' ? -1 : open(path.c_str(), O_WRONLY | O_NONBLOCK | O_CLOEXEC);
    if (handle >= 0) close(handle);
    return handle < 0;
}

std::FILE* Plat_OpenPlain(const std::string& path) {
    return Posix_RegularStream(openPath(path, O_RDONLY | O_NOFOLLOW | O_NONBLOCK));  // a pipe in the file's place must not stop us
}

std::FILE* Plat_CreateNew(const std::string& path) { return Posix_Stream(openPath(path, O_WRONLY | O_CREAT | O_EXCL), "wb"); }

static bool isStillAt(const std::string& path, int handle) {
    struct stat held, named;
    return fstat(handle, &held) == 0 && lstat(path.c_str(), &named) == 0 && held.st_ino == named.st_ino && held.st_dev == named.st_dev;
}

// An empty file that no other writer uses as long as it is open. What a crash left behind is taken over, so that it never piles up.
static int openOwn(const std::string& path, mode_t mode) {
    const int handle = openPath(path, O_WRONLY | O_CREAT | O_NOFOLLOW | O_NONBLOCK, mode);
    if (handle < 0) return -1;
    // Its last writer may have moved it to its place between our opening and our lock: then it is no longer ours to empty.
    if (!Posix_IsRegular(handle) || flock(handle, LOCK_EX | LOCK_NB) != 0 || !isStillAt(path, handle))
        errno = EBUSY;
    else if (ftruncate(handle, 0) == 0 && (mode == FileMode || fchmod(handle, mode) == 0))
        return handle;
    Posix_CloseKeepingError(handle);
    return -1;
}

static std::FILE* openTemporary(const std::string& target, std::string& name, mode_t mode) {
    for (int i = 0; i < MostTemporaries; ++i) {
        name = target + (i ? ".tmp" + std::to_string(i) : ".tmp");
        const int handle = openOwn(name, mode);
        if (handle >= 0) return Posix_Stream(handle, "wb");
        const bool isTaken = errno == EBUSY || errno == EACCES || errno == EISDIR || errno == ELOOP;
        if (!isTaken) break;
    }
    return nullptr;
}

static mode_t modeOfNew(const std::string& path, bool userOnly) {  // who could not read the old file can't read the new one
    struct stat old;
    if (userOnly) return UserOnlyMode;
    return Posix_IsPath(path) && lstat(path.c_str(), &old) == 0 && S_ISREG(old.st_mode) ? old.st_mode & 0777 : FileMode;
}

static std::string_view nameOf(std::string_view path) { return path.substr(path.rfind('/') + 1); }

// Where a link leads, also when nothing is there yet: players keep their progress in other folders. In the game's folder, where every path is relative, a
// link may have come from others. So there it counts only when it leads to a file of its own name; what is written takes the place of any other.
static std::string followed(std::string path) {
    constexpr int MostLinks = 40;
    const bool isInGame = !path.starts_with('/');
    char target[4096];
    for (int i = 0; i < MostLinks; ++i) {
        const ssize_t length = Posix_IsPath(path) ? readlink(path.c_str(), target, sizeof target) : -1;
        if (length <= 0 || length == sizeof target) return path;
        const std::string_view next(target, std::size_t(length));
        if (isInGame && nameOf(next) != nameOf(path)) return path;
        path = (next[0] == '/' ? "" : path.substr(0, path.rfind('/') + 1)).append(next);
    }
    return {};  // they lead round in a ring
}

static void removeForeignLink(const std::string& path) {
    struct stat info;
    const std::string end = followed(path);
    const bool isLink = lstat(end.c_str(), &info) == 0 && S_ISLNK(info.st_mode);
    if (isLink && (stat(end.c_str(), &info) != 0 || S_ISREG(info.st_mode))) unlink(end.c_str());
}

std::FILE* Plat_Open(const std::string& path, const char* mode) {
    if (!Posix_IsPath(path) || wouldWait(path, mode)) return nullptr;
    if (*mode != 'r' && !path.starts_with('/')) removeForeignLink(path);
    return std::fopen(path.c_str(), (std::string(mode) + 'e').c_str());
}

bool Plat_WriteWhole(const std::string& link, const void* data, std::size_t size, bool userOnly) {
    const std::string path = followed(link);
    std::string temporary;
    std::FILE* file = openTemporary(path, temporary, modeOfNew(path, userOnly));
    if (!file) return false;
    const bool written = std::fwrite(data, 1, size, file) == size && Plat_Commit(file) && Plat_Replace(temporary, path);
    const int error = errno;
    if (!written) unlink(temporary.c_str());
    std::fclose(file);  // last: until here no other writer takes the temporary
    errno = error;
    return written;
}

static bool writeAll(int handle, const char* data, std::size_t size) {
    for (std::size_t at = 0; at < size;) {
        const ssize_t count = pwrite(handle, data + at, size - at, off_t(at));
        if (count < 0 && errno != EINTR) return false;
        if (count > 0) at += std::size_t(count);
    }
    return true;
}

bool Plat_Overwrite(const std::string& path, const void* data, std::size_t size) {
    const int handle = openPath(followed(path), O_WRONLY | O_NOFOLLOW | O_NONBLOCK);
    if (handle < 0) return false;
    struct stat old;
    bool done = Posix_IsRegular(handle) && fstat(handle, &old) == 0;
    if (done && size > std::size_t(old.st_size)) {  // its room first, so that a full disk leaves the old bytes
        const int error = posix_fallocate(handle, 0, off_t(size));
        done = !error;
        if (error && ftruncate(handle, old.st_size) == 0) errno = error;
    }
    done = done && writeAll(handle, static_cast<const char*>(data), size) && ftruncate(handle, off_t(size)) == 0 && Posix_Sync(handle);
    Posix_CloseKeepingError(handle);
    return done;
}

bool Plat_Commit(std::FILE* file) { return std::fflush(file) == 0 && Posix_Sync(fileno(file)); }

static bool syncFolderOf(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    const std::string folder = slash == path.npos ? "." : path.substr(0, slash + 1);
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return errno == EACCES;  // a folder may be written to and yet not be read
    const bool done = Posix_Sync(handle);
    Posix_CloseKeepingError(handle);
    return done;
}

bool Plat_Replace(const std::string& from, const std::string& to) {
    return Posix_IsPath(from) && Posix_IsPath(to) && std::rename(from.c_str(), to.c_str()) == 0 && syncFolderOf(to);
}

bool Plat_MoveNew(const std::string& from, const std::string& to) {
    return Posix_IsPath(from) && Posix_IsPath(to) && Posix_MoveNewAt(AT_FDCWD, from, to) && syncFolderOf(to);
}

bool Plat_Remove(const std::string& path) { return Posix_IsPath(path) && unlink(path.c_str()) == 0; }
bool Plat_MakeDir(const std::string& path) { return Posix_IsPath(path) && mkdir(path.c_str(), FolderMode) == 0; }
bool Plat_RemoveDir(const std::string& path) { return Posix_IsPath(path) && rmdir(path.c_str()) == 0; }
bool Plat_ChDir(const std::string& path) { return Posix_IsPath(path) && chdir(path.c_str()) == 0; }

PlatStat Plat_Stat(const std::string& path) { return Posix_IsPath(path) ? Posix_StatAt(AT_FDCWD, path.c_str()) : PlatStat{PlatKind::Missing, 0, 0}; }

bool Plat_ListDir(const std::string& path, std::vector<PlatEntry>& out) {
    out.clear();
    DIR* folder = Posix_IsPath(path) ? opendir(path.c_str()) : nullptr;
    if (!folder) return false;
    for (errno = 0; const dirent* entry = readdir(folder); errno = 0) {
        const std::string name = entry->d_name;
        if (name == "." || name == ".." || !Utf8_IsValid(name)) continue;
        out.push_back({name, Posix_StatAt(dirfd(folder), entry->d_name).kind});
    }
    const int error = errno;
    closedir(folder);
    errno = error;
    return !error;
}

PlatLock Plat_LockOpen(const std::string& path, int& handle, bool wait) {
    handle = openPath(path, O_RDWR | O_CREAT);
    return Posix_Lock(handle, wait);
}

void Plat_LockClose(int handle) {
    flock(handle, LOCK_UN);  // by name, since a child that is just starting still shares the handle
    close(handle);
}
