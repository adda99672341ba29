// Files, folders and locks. In the game's folder, most functions refuse links that a stranger may have sent.
#include "platform/plat.h"
#include "platform/unflushed.h"
#include "platform/utf8.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <climits>
#include <cstring>
#include <dirent.h>
#include <fcntl.h>
#include <filesystem>
#include <map>
#include <mutex>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

static constexpr mode_t FileMode = 0666, FolderMode = 0777;  // for new files and folders; the user's umask takes away some of these permissions
static constexpr mode_t UserOnlyMode = 0600;
static constexpr int MostTemporaries = 64;

// ---- helpers
static bool isPath(const std::string& path) {
    if (!path.empty() && path.find('\0') == path.npos && Utf8_IsValid(path)) return true;
    errno = EINVAL;
    return false;
}

static void closeKeepingError(int handle) {
    const int error = errno;
    close(handle);
    errno = error;
}

static bool isRegular(int handle) {
    struct stat info;
    if (fstat(handle, &info) != 0) return false;
    if (S_ISREG(info.st_mode)) return true;
    errno = S_ISDIR(info.st_mode) ? EISDIR : EINVAL;
    return false;
}

static std::FILE* streamOf(int handle, const char* mode) {  // null: no regular file; the handle is then closed
    std::FILE* const file = handle >= 0 && isRegular(handle) ? fdopen(handle, mode) : nullptr;
    if (!file && handle >= 0) closeKeepingError(handle);
    return file;
}

static bool syncFile(int handle) { return fsync(handle) == 0 || errno == EINVAL || errno == ENOTSUP; }  // some file systems can't flush single files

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

// ---- the way to a file
static constexpr int LinkedFolders = 2, LinkedFiles = 3;  // deepest levels below the game's folder where players may put links to folders and links to files
static constexpr int MostNames = 128;                     // names in a path; checking a much longer path would take too long
static constexpr int Elsewhere = -1;
// Real path of the game's folder. Never deleted, like the other lists in this file, since the background writer still opens files while the program ends.
static std::string& s_game = *new std::string;

namespace {
struct Place {
    std::string path;  // real path; empty: invalid, or with a refused link
    // depth in the game's folder, also behind a link that leads out of this folder; 1: directly in it; Elsewhere: the path doesn't go through the game's folder
    int level = Elsewhere;
};
}  // namespace

static int levelOf(std::string_view path) {
    const bool isInside = !s_game.empty() && path.starts_with(s_game) && (path.size() == s_game.size() || path[s_game.size()] == '/');
    return isInside ? int(std::ranges::count(path.substr(s_game.size()), '/')) : Elsewhere;
}

static bool isLink(const std::string& path) { return statAt(AT_FDCWD, path.c_str()).kind == PlatKind::Link; }

static Place refuseWay() {
    errno = ELOOP;
    return {};
}

static bool goUp(Place& at) {  // false: ".." is refused, since a link on the way leads out of the game's folder or to another level of it
    if (at.level > 0 && levelOf(at.path) != at.level) return false;
    at.path.resize(std::min(at.path.rfind('/'), at.path.size()));
    at.level = levelOf(at.path);
    return true;
}

static std::string_view nameOf(std::string_view path) { return path.substr(path.rfind('/') + 1); }

static bool mayHoldOurFiles(const std::string& folder, std::string_view link) {
    const std::size_t own = levelOf(folder) != Elsewhere ? s_game.size() : 0;  // a hidden folder that contains the game itself doesn't count
    return nameOf(folder) == link || folder.find("/.", own) == folder.npos;
}

static bool containsGame(const std::string& folder) { return folder == "/" || (s_game + '/').starts_with(folder + '/'); }

// "solo" may not be linked, since the runtime that works there doesn't check links
static bool mayBeLinked(const Place& folder) {
    return folder.level < 1 || (folder.level <= LinkedFolders && !(folder.path + '/').starts_with(s_game + "/solo/"));
}

static bool goInto(Place& at, std::string_view name, bool isLast) {
    at.path.append("/").append(name);
    if (at.level != Elsewhere) ++at.level;
    if (!isLast && isLink(at.path)) {
        char target[PATH_MAX];
        if (!mayBeLinked(at)) return false;
        if (realpath(at.path.c_str(), target))
            at.path = target;
        else if (errno != ENOENT)  // a missing folder causes the usual error later
            return false;
        if (at.level > 0 && (containsGame(at.path) || !mayHoldOurFiles(at.path, name))) return false;
    }
    if (at.level == Elsewhere) at.level = levelOf(at.path);
    return true;
}

// Finds the real place of a path. If the last name is a link, the result is the link itself; with "/." behind the name, the link's target.
static Place placeOf(const std::string& path) {
    char here[PATH_MAX] = "/";
    if (!isPath(path) || (path[0] != '/' && !getcwd(here, sizeof here))) return {};
    if (std::ranges::count(path, '/') > MostNames) return refuseWay();
    Place at = {here[1] ? here : "", levelOf(here)};
    for (std::size_t start = 0, end; start < path.size(); start = end + 1) {
        end = std::min(path.find('/', start), path.size());
        const std::string_view name = std::string_view(path).substr(start, end - start);
        const bool isLast = path.find_first_not_of('/', end) == path.npos;
        if (name.empty() || name == ".") continue;
        if (!(name == ".." ? goUp(at) : goInto(at, name, isLast))) return refuseWay();
    }
    if (at.path.empty()) at.path = "/";
    return at;
}

static std::string entryAt(const std::string& path) { return placeOf(path).path; }

// Guesses whether the player has made this link. Links into hidden folders are refused, since other programs execute files there. Links to settings (*.ini) are
// usually accepted all the same.
static bool isPlayersLink(const Place& link, const std::string& target) {
    char folder[PATH_MAX];
    const bool isSettings = target.ends_with(".ini");
    if (nameOf(target) != nameOf(link.path) || (link.level == 1 && !isSettings)) return false;
    // accepts a missing folder, since its disk may be disconnected at the moment
    if (!realpath(target.substr(0, target.rfind('/') + 1).c_str(), folder)) return errno == ENOENT;
    return mayHoldOurFiles(folder, {}) || (isSettings && !std::string_view(folder).ends_with(".d"));
}

// The real place of a file that will be read or written, behind the links that may be followed.
static Place targetOf(const std::string& written) {
    constexpr int MostLinks = 40;
    Place at = placeOf(written);
    char target[PATH_MAX];
    for (int i = 0; i < MostLinks; ++i) {
        const ssize_t length = at.path.empty() || at.level > LinkedFiles ? -1 : readlink(at.path.c_str(), target, sizeof target);
        if (length <= 0 || length == sizeof target) return at;
        const std::string next = (*target == '/' ? "" : at.path.substr(0, at.path.rfind('/') + 1)).append(target, std::size_t(length));
        if (at.level != Elsewhere && !isPlayersLink(at, next)) return at;
        at.path = next;
    }
    return refuseWay();  // too many links, probably in a circle
}

// ---- recorded runs
// real paths of the files and folders that may change while a recorded run is played
static std::vector<std::string>& s_changeable = *new std::vector<std::string>;
static std::atomic<bool> s_isIsolated;  // set after `s_changeable`, since other threads read both

static std::string toChange(const Place& at) {  // empty: the path is invalid, or the recorded run may not change this file
    const auto contains = [&](const std::string& place) { return (at.path + '/').starts_with(place + '/'); };
    if (!s_isIsolated || at.path.empty() || std::ranges::any_of(s_changeable, contains)) return at.path;
    errno = ECANCELED;
    return {};
}

void Plat_Isolate(const std::vector<std::string>& changeable) {
    s_changeable.clear();
    for (const std::string& place : changeable)
        if (const std::string path = entryAt(place); !path.empty()) s_changeable.push_back(path);
    s_isIsolated = true;
}

bool Plat_IsIsolated() { return s_isIsolated; }

// ---- work with files, folders and locks
static int openAt(const std::string& path, int flags, mode_t mode = FileMode) {
    return path.empty() ? -1 : open(path.c_str(), flags | O_NONBLOCK | O_CLOEXEC, mode);  // O_NONBLOCK: opening a pipe must not block the program
}

std::FILE* Plat_OpenPlain(const std::string& path) { return streamOf(openAt(entryAt(path), O_RDONLY | O_NOFOLLOW), "rb"); }

bool Plat_ReadPlain(const std::string& path, std::size_t most, std::string& text) {
    std::FILE* const file = Plat_OpenPlain(path);
    text.resize(file ? most + 1 : 0);
    if (!file) return false;
    text.resize(std::fread(text.data(), 1, text.size(), file));
    const bool isWhole = !std::ferror(file) && text.size() <= most;
    std::fclose(file);
    if (!isWhole) errno = EFBIG;  // replaces an older errno, since ENOENT would mean that there is no file
    return isWhole;
}

std::FILE* Plat_OpenLinked(const std::string& path) { return streamOf(openAt(entryAt(path), O_RDONLY), "rb"); }

std::FILE* Plat_CreateNew(const std::string& path) { return streamOf(openAt(toChange(placeOf(path)), O_WRONLY | O_CREAT | O_EXCL), "wb"); }

static bool isOnlyAt(const std::string& path, int handle) {
    struct stat held, named;
    const bool isThere = fstat(handle, &held) == 0 && lstat(path.c_str(), &named) == 0 && held.st_ino == named.st_ino && held.st_dev == named.st_dev;
    return isThere && held.st_nlink == 1;
}

static bool takeLock(int handle, int kind) {  // true on a disk without locks, too: otherwise nothing could be saved there
    int done;
    do done = flock(handle, kind);
    while (done != 0 && errno == EINTR);
    return done == 0 || errno == ENOLCK || errno == ENOSYS || errno == ENOTSUP;
}

// Opens an empty temporary file for one writer. A file that a crash has left behind is reused, so that such files don't pile up.
static int openOwn(const std::string& path, mode_t mode) {
    const int handle = openAt(path, O_WRONLY | O_CREAT | O_NOFOLLOW, mode);
    if (handle < 0) return -1;
    // Between opening and locking, the previous writer may have moved the file to its final place. Then the file must not be changed.
    if (!isRegular(handle) || !takeLock(handle, LOCK_EX | LOCK_NB) || !isOnlyAt(path, handle))
        errno = EBUSY;
    else if (ftruncate(handle, 0) == 0 && (mode == FileMode || fchmod(handle, mode) == 0))
        return handle;
    closeKeepingError(handle);
    return -1;
}

static std::FILE* openTemporary(const std::string& target, std::string& name, mode_t mode) {
    for (int i = 0; i < MostTemporaries && !target.empty(); ++i) {
        const bool isLast = i + 1 == MostTemporaries;  // the last name contains the time, so that a stranger's folder can't already contain all names
        name = target + (i ? ".tmp" + std::to_string(isLast ? Plat_WallMs() : i) : ".tmp");
        const int handle = openOwn(name, mode);
        if (handle >= 0) return streamOf(handle, "wb");
        const bool isTaken = errno == EBUSY || errno == EACCES || errno == EISDIR || errno == ELOOP || errno == ENXIO;
        if (!isTaken) break;
    }
    return nullptr;
}

static mode_t modeOfNew(const std::string& path, bool userOnly) {  // takes over the old file's permissions, so that a private file stays private
    struct stat old;
    if (userOnly) return UserOnlyMode;
    return lstat(path.c_str(), &old) == 0 && S_ISREG(old.st_mode) ? old.st_mode & 0777 : FileMode;
}

static bool syncFolderOf(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    const std::string folder = slash == path.npos ? "." : path.substr(0, slash + 1);
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return errno == EACCES;  // counts as success, since a folder that can't be read can't be flushed
    const bool done = syncFile(handle);
    closeKeepingError(handle);
    return done;
}

static bool renameAt(const std::string& from, const std::string& to) { return !from.empty() && !to.empty() && std::rename(from.c_str(), to.c_str()) == 0; }
static bool replaceAt(const std::string& from, const std::string& to) { return renameAt(from, to) && syncFolderOf(to); }

static bool moveByLink(const char* from, const char* to) {  // for file systems that can't rename without replacing
    const PlatKind kind = statAt(AT_FDCWD, from).kind;
    if (kind != PlatKind::Folder) return kind != PlatKind::Missing && link(from, to) == 0 && unlink(from) == 0;
    if (statAt(AT_FDCWD, to).kind == PlatKind::Missing) return std::rename(from, to) == 0;
    errno = EEXIST;
    return false;
}

static bool moveNewAt(const std::string& from, const std::string& to) {
    if (from.empty() || to.empty()) return false;
    const bool isMoved = renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0 ||
                         ((errno == EINVAL || errno == ENOSYS) && moveByLink(from.c_str(), to.c_str()));
    return isMoved && syncFolderOf(to);
}

static bool writeBeside(const std::string& path, const void* data, std::size_t size, mode_t mode,
                        bool (*putInPlace)(const std::string& from, const std::string& to), bool (*complete)(std::FILE* file) = Plat_Commit) {
    std::string temporary;
    std::FILE* file = openTemporary(path, temporary, mode);
    if (!file) return false;
    const bool written = (!size || std::fwrite(data, 1, size, file) == size) && complete(file) && putInPlace(temporary, path);
    const int error = errno;
    if (!written) unlink(temporary.c_str());
    std::fclose(file);  // closed last: until then no other writer can use the temporary file
    errno = error;
    return written;
}

bool Plat_WriteWhole(const std::string& link, const void* data, std::size_t size, bool userOnly) {
    const std::string path = toChange(targetOf(link));
    return !path.empty() && writeBeside(path, data, size, modeOfNew(path, userOnly), replaceAt);
}

bool Plat_WriteUnflushed(const std::string& written, const void* data, std::size_t size) {
    const std::string path = toChange(placeOf(written));
    if (path.empty() || isLink(path)) return false;
    return writeBeside(path, data, size, modeOfNew(path, false), renameAt, [](std::FILE* file) { return std::fflush(file) == 0; });
}

// Prepares a file for writing directly into it: links, pipes and devices are removed, and a file with a second name becomes a file of its own.
static bool makeOwn(const std::string& path, bool keepsText) {
    constexpr std::size_t LongestText = 64 << 20;
    struct stat info;
    std::string text;
    if (lstat(path.c_str(), &info) != 0 || S_ISDIR(info.st_mode) || (S_ISREG(info.st_mode) && info.st_nlink == 1)) return true;
    if (!keepsText || !Plat_ReadPlain(path, LongestText, text)) return unlink(path.c_str()) == 0;
    return writeBeside(path, text.data(), text.size(), info.st_mode & 0777, replaceAt);
}

static int openToWrite(const std::string& path, int flags) {
    const Place target = targetOf(path);
    const bool isOurs = target.level == Elsewhere || makeOwn(target.path, !(flags & O_TRUNC));
    return isOurs ? openAt(target.path, flags | O_NOFOLLOW) : -1;
}

std::FILE* Plat_Open(const std::string& path, const char* mode) {
    const bool isBoth = std::strchr(mode, '+');
    const int kind = *mode == 'r' ? 0 : *mode == 'a' ? O_CREAT | O_APPEND : O_CREAT | O_TRUNC;
    if (kind || isBoth) return streamOf(openToWrite(path, kind | (isBoth ? O_RDWR : O_WRONLY)), mode);
    std::FILE* const file = streamOf(openAt(targetOf(path).path, O_RDONLY | O_NOFOLLOW), mode);
    if (!file && errno == ELOOP) errno = ENOENT;
    return file;
}

bool Plat_WriteNew(const std::string& path, const void* data, std::size_t size) {
    return writeBeside(toChange(placeOf(path)), data, size, FileMode, moveNewAt);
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
    const int handle = toChange(targetOf(path)).empty() ? -1 : openToWrite(path, O_WRONLY);
    if (handle < 0) return false;
    struct stat old;
    bool done = isRegular(handle) && fstat(handle, &old) == 0;
    if (done && size > std::size_t(old.st_size)) {  // reserves the space first, so that a full disk keeps the old content
        const int error = posix_fallocate(handle, 0, off_t(size));
        done = !error;
        if (error && ftruncate(handle, old.st_size) == 0) errno = error;
    }
    done = done && writeAll(handle, static_cast<const char*>(data), size) && ftruncate(handle, off_t(size)) == 0 && syncFile(handle);
    closeKeepingError(handle);
    return done;
}

bool Plat_Commit(std::FILE* file) { return std::fflush(file) == 0 && syncFile(fileno(file)); }

bool Plat_CutEnd(std::FILE* file, u64 place) { return std::fflush(file) == 0 && ftruncate(fileno(file), off_t(place)) == 0; }

bool Plat_CutMiddle(std::FILE* file, u64 place, std::size_t last, std::string note) {
    std::string end(last, '\0');
    const bool isRead = std::fseek(file, -long(last), SEEK_END) == 0 && std::fread(end.data(), 1, last, file) == last;
    if (!isRead || !Plat_CutEnd(file, place)) return false;
    note.append(end, end.find('\n') + 1);
    return std::fwrite(note.data(), 1, note.size(), file) == note.size() && std::fflush(file) == 0;
}

bool Plat_CopyMode(std::FILE* from, std::FILE* to) {
    struct stat info;
    return fstat(fileno(from), &info) == 0 && fchmod(fileno(to), info.st_mode & 0777) == 0;
}

bool Plat_Replace(const std::string& from, const std::string& to) { return replaceAt(toChange(placeOf(from)), toChange(placeOf(to))); }

bool Plat_MoveNew(const std::string& from, const std::string& to) { return moveNewAt(toChange(placeOf(from)), toChange(placeOf(to))); }

bool Plat_AddName(const std::string& file, const std::string& name) {
    const std::string source = entryAt(file), target = toChange(placeOf(name));
    return !source.empty() && !target.empty() && link(source.c_str(), target.c_str()) == 0;
}

template <class Call> static bool doAt(const std::string& path, Call call) {
    const std::string entry = toChange(placeOf(path));
    return !entry.empty() && call(entry.c_str()) == 0;
}

bool Plat_Remove(const std::string& path) { return doAt(path, unlink); }
bool Plat_RemoveDir(const std::string& path) { return doAt(path, rmdir); }
bool Plat_RemoveTree(const std::string& path) {
    return doAt(path, [](const char* at) {
        std::error_code error;
        std::filesystem::remove_all(at, error);  // remove_all works from open folders, so that a link that appears meanwhile can't lead elsewhere
        return error.value();
    });
}
bool Plat_MakeDir(const std::string& path) {
    return doAt(path, [](const char* at) { return mkdir(at, FolderMode); });
}
bool Plat_Touch(const std::string& path) {
    return doAt(path, [](const char* at) { return utimensat(AT_FDCWD, at, nullptr, AT_SYMLINK_NOFOLLOW); });
}
bool Plat_MayWrite(const std::string& path) {
    return doAt(path, [](const char* at) { return access(at, W_OK); });
}

bool Plat_SyncDisk(const std::string& path) {
    const int handle = openAt(entryAt(path), O_RDONLY);
    const bool isDone = handle >= 0 && syncfs(handle) == 0;
    if (handle >= 0) closeKeepingError(handle);
    return isDone;
}

bool Plat_AddMode(const std::string& path, unsigned mode) {
    struct stat info;
    const int handle = openAt(toChange(placeOf(path)), O_RDONLY | O_NOFOLLOW);
    const bool isDone = handle >= 0 && isRegular(handle) && fstat(handle, &info) == 0 && fchmod(handle, (info.st_mode | mode) & 0777) == 0;
    if (handle >= 0) closeKeepingError(handle);
    return isDone;
}

bool Plat_ChDir(const std::string& path) {
    char here[PATH_MAX];
    if (!isPath(path) || chdir(path.c_str()) != 0 || !getcwd(here, sizeof here)) return false;
    s_game = here;
    s_isIsolated = false;
    return true;
}

bool Plat_IsInGame(const std::string& path) { return placeOf(path).level > 0; }

PlatStat Plat_Stat(const std::string& path) {
    const std::string entry = entryAt(path);
    return entry.empty() ? PlatStat{errno == ELOOP ? PlatKind::Unknown : PlatKind::Missing, 0, 0} : statAt(AT_FDCWD, entry.c_str());
}

bool Plat_ListDir(const std::string& path, std::vector<PlatEntry>& out) {
    out.clear();
    const std::string at = path.empty() ? path : entryAt(path + "/.");
    DIR* folder = at.empty() ? nullptr : opendir(at.c_str());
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

static std::string findLink(const std::string& path) {
    std::error_code error;
    const std::filesystem::file_type type = std::filesystem::symlink_status(path, error).type();
    if (type == std::filesystem::file_type::regular || type == std::filesystem::file_type::not_found) return {};
    if (type != std::filesystem::file_type::directory) return path;
    std::string found;
    for (std::filesystem::directory_iterator entry(path, error); !error && found.empty() && entry != end(entry); entry.increment(error))
        found = findLink(entry->path().string());
    return error && error != std::errc::no_such_file_or_directory ? path : found;
}
std::string Plat_FindLink(const std::string& path) { return findLink(entryAt(path)); }

// Locks that this program holds. If a stranger's lock files were hard links to one file, the program would wait for itself.
static std::mutex s_locksGuard;
static std::map<int, std::string>& s_locks = *new std::map<int, std::string>;  // handle, path; never deleted, since locks are also closed at the very end

static bool isHeldByOtherName(const std::string& path) {
    struct stat held, named;
    const std::lock_guard guard(s_locksGuard);
    return lstat(path.c_str(), &named) == 0 && std::ranges::any_of(s_locks, [&](const auto& lock) {
               return lock.second != path && fstat(lock.first, &held) == 0 && held.st_ino == named.st_ino && held.st_dev == named.st_dev;
           });
}

PlatLock Plat_LockOpen(const std::string& path, int& handle, bool wait) {
    const std::string entry = entryAt(path);
    if (isHeldByOtherName(entry)) unlink(entry.c_str());
    handle = openAt(entry, O_RDWR | O_CREAT | O_NOFOLLOW);
    if (handle < 0 && errno == EACCES) handle = openAt(entry, O_RDONLY | O_NOFOLLOW);  // a file from an archive or a DVD may be read-only
    if (handle < 0) return PlatLock::Error;
    if (isRegular(handle) && takeLock(handle, wait ? LOCK_EX : LOCK_EX | LOCK_NB)) {
        const std::lock_guard guard(s_locksGuard);
        s_locks[handle] = entry;
        return PlatLock::Held;
    }
    const bool isBusy = errno == EWOULDBLOCK;
    closeKeepingError(handle);
    handle = -1;
    return isBusy ? PlatLock::Busy : PlatLock::Error;
}

void Plat_LockClose(int handle) {
    const std::lock_guard guard(s_locksGuard);
    s_locks.erase(handle);
    flock(handle, LOCK_UN);  // closing isn't enough while a starting child process still shares the handle
    close(handle);
}
