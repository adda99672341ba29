/*
 * Reads, writes, copies and deletes files and folders on top of the Plat_ functions, and turns
 * errno into a FileError. The whole-file readers share readAll, which enforces a size limit.
 * Things that block a path are renamed by File_KeepDamaged rather than deleted, after which the
 * caller tries again. Many results depend on errno, so it must be read before another call changes
 * it.
 */
#include "core/files.h"

#include "core/notice.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <limits>

static constexpr std::size_t PieceSize = 64 << 10;

static FileError errorOf(int error) {
    switch (error) {
    case 0: return FileError::None;
    case ENOENT:
    case ENOTDIR: return FileError::Missing;
    case EACCES:
    case EPERM: return FileError::Refused;
    case EROFS: return FileError::ReadOnly;
    case ENOSPC:
    case EDQUOT: return FileError::Full;
    case EFBIG: return FileError::TooLarge;
    case ECANCELED: return FileError::RunPlays;
    default: return FileError::Other;
    }
}

// For use after a failure: if errno is 0 the cause is unknown, and the answer must not be None.
FileError File_LastError() { return errno ? errorOf(errno) : FileError::Other; }

const char* File_ReasonText(FileError why) {
    switch (why) {
    case FileError::Full: return "the disk is full";
    case FileError::ReadOnly: return "the disk can only be read";
    case FileError::Refused: return "no permission to write there";
    case FileError::RunPlays: return "a recorded run is playing";
    default: return "the file could not be written";
    }
}

static FileError resultOf(bool isDone) { return isDone ? FileError::None : File_LastError(); }

static constexpr std::string_view TempMark = ".tmp.";

// Tries "a.txt.tmp.1234" for process 1234, then "a.txt.tmp.1234.1" up to ".63". The caller must
// close the file and then rename or remove it. On failure the name is empty.
std::FILE* File_CreateTempUnique(const std::string& target, std::string& name) {
    const std::string first = target + std::string(TempMark) + std::to_string(Plat_ProcessId());
    for (int i = 0; i < 64; ++i) {
        name = i ? first + "." + std::to_string(i) : first;
        if (std::FILE* file = Plat_CreateNew(name)) return file;
        // Only a name that is taken is worth another try. Other errors would come back with the
        // next name.
        if (errno != EEXIST) break;
    }
    name.clear();
    return nullptr;
}

// Matches names without the process id, so files left by earlier runs are removed too.
void File_RemoveTemps(const std::string& target) {
    const std::size_t slash = target.rfind('/');
    // "saves/a.txt" gives the folder "saves" and the start "a.txt.tmp.". Without a slash, npos + 1
    // wraps to 0 and the whole target is the name.
    const std::string folder = slash == target.npos ? "." : target.substr(0, slash), start = target.substr(slash + 1) + std::string(TempMark);
    std::vector<PlatEntry> entries;
    Plat_ListDir(folder, entries);
    for (const PlatEntry& entry : entries)
        if (entry.name.starts_with(start)) Plat_Remove(Path_Join(folder, entry.name));
}

FileError File_WriteWhole(const std::string& target, Bytes data) {
    // Must be looked up before writing, since the write can put a plain file in the link's place.
    const bool wasLink = Plat_Stat(target).kind == PlatKind::Link;
    const auto write = [&] { return Plat_WriteWhole(target, data.data(), data.size()); };
    // a folder with the file's name, which a stranger may have sent, is moved aside
    const bool isDone = write() || (errno == EISDIR && File_KeepDamaged(target) && write());
    if (!isDone) return File_LastError();
    if (wasLink && Plat_Stat(target).kind != PlatKind::Link) Notice_Print("[VEK] %s was a link. It is a file of its own now\n", target.c_str());
    return FileError::None;
}

FileError File_WriteTextWhole(const std::string& target, std::string_view text) { return File_WriteWhole(target, Bytes_Of(text)); }
FileError File_WriteNew(const std::string& path, Bytes data) { return resultOf(Plat_WriteNew(path, data.data(), data.size())); }
FileError File_Overwrite(const std::string& path, Bytes data) { return resultOf(Plat_Overwrite(path, data.data(), data.size())); }

// True means that the path is free now, also when nothing was there. After false the old content
// is still in place, and callers must not write over it.
bool File_KeepDamaged(const std::string& path) {
    if (Plat_Stat(path).kind == PlatKind::Missing) return true;
    const std::string kept = path + ".damaged-" + std::to_string(Plat_WallMs() / 1000);
    const bool isKept = Plat_MoveNew(path, kept);
    if (isKept)
        Notice_Print("[VEK] %s can't be read. It is kept as %s\n", path.c_str(), kept.c_str());
    else
        Notice_Print("[VEK] Nothing is saved to %s: it can't be read, nor moved aside\n", path.c_str());
    return isKept;
}

static FileError readAll(std::FILE* file, std::size_t limit, std::vector<u8>& data) {
    // Keeps limit + 1 below from wrapping to 0 when the caller sets no real limit.
    limit = std::min(limit, std::numeric_limits<std::size_t>::max() - 1);
    if (std::fseek(file, 0, SEEK_END) == 0 && u64(std::ftell(file)) > limit) return FileError::TooLarge;  // a huge file is refused before anything is read
    std::rewind(file);
    for (;;) {
        const std::size_t before = data.size();
        // Reads up to one byte more than allowed, to tell a full file from one that is too large.
        // With limit 100, 101 bytes are wanted: a file of 100 bytes comes up short and is
        // accepted, while a 101st byte exceeds the limit. For large files the buffer doubles each
        // time, from 64 KiB to 128 KiB to 256 KiB.
        const std::size_t wanted = std::min(std::max(before, PieceSize), limit + 1 - before);
        data.resize(before + wanted);
        // Otherwise a read error that sets no errno would be reported with the cause of an older
        // failure.
        errno = 0;
        const std::size_t count = std::fread(data.data() + before, 1, wanted, file);
        data.resize(before + count);
        if (std::ferror(file)) return File_LastError();
        if (data.size() > limit) return FileError::TooLarge;
        if (count < wanted) return FileError::None;
    }
}

// Takes over the file and closes it. A null file means that opening failed, and errno must still
// hold the reason.
static std::optional<std::vector<u8>> readWhole(std::FILE* file, std::size_t limit, FileError* error) {
    std::vector<u8> data;
    const FileError result = file ? readAll(file, limit, data) : File_LastError();
    if (file) std::fclose(file);
    if (error) *error = result;
    if (result != FileError::None) return std::nullopt;
    return data;
}

std::optional<std::vector<u8>> File_ReadWhole(const std::string& path, std::size_t limit, FileError* error) {
    return readWhole(Plat_Open(path, "rb"), limit, error);
}

// A file that can't be read gives the same empty text as an empty file.
std::string File_ReadText(const std::string& path, std::size_t limit) {
    const auto data = File_ReadWhole(path, limit);
    return std::string(data ? Text_Of(*data) : "");
}

std::optional<std::vector<u8>> File_ReadLinked(const std::string& path, std::size_t limit, FileError* error) {
    return readWhole(Plat_OpenLinked(path), limit, error);
}

// The expected size is also the read limit, so a larger file is refused without being hashed.
std::optional<std::vector<u8>> File_ReadSha256Verified(const std::string& path, std::size_t size, std::string_view sha256) {
    auto data = File_ReadLinked(path, size);
    if (!data || data->size() != size || !Sha256Hex_Equals(sha256, Sha256_Hex(*data))) return std::nullopt;
    return data;
}

// For a link this is the size of its target, since file_size follows links.
std::optional<u64> File_Size(const std::string& path) {
    const PlatKind kind = Plat_Stat(path).kind;
    if (kind != PlatKind::File && kind != PlatKind::Link) return std::nullopt;
    std::error_code error;
    const u64 size = std::filesystem::file_size(path, error);
    return error ? std::nullopt : std::optional(size);
}

bool File_Delete(const std::string& path) { return Plat_Remove(path); }

// Blocks of zeros become holes: otherwise the copy of a small sparse file could fill the disk.
static bool copyAll(std::FILE* from, std::FILE* to) {
    static constexpr std::array<u8, 4096> Zeros{};
    std::array<u8, Zeros.size()> piece;
    u64 size = 0;
    while (const std::size_t count = std::fread(piece.data(), 1, piece.size(), from)) {
        const bool isHole = std::memcmp(piece.data(), Zeros.data(), count) == 0;
        if (isHole ? std::fseek(to, long(count), SEEK_CUR) != 0 : std::fwrite(piece.data(), 1, count, to) != count) return false;
        size += count;
    }
    // Seeking past the end doesn't lengthen a file. If 4096 bytes of data are followed by 4096
    // zeros, the copy would end at 4096 without this cut to 8192. The loop also stops on a read
    // error, hence the check of `from`.
    return !std::ferror(from) && Plat_CutEnd(to, size) && Plat_Commit(to);
}

bool File_CopyNew(const std::string& from, const std::string& to) {
    std::FILE* source = Plat_Open(from, "rb");
    std::FILE* copy = source ? Plat_CreateNew(to) : nullptr;
    const bool copied = copy && copyAll(source, copy) && Plat_CopyMode(source, copy);
    if (copy) std::fclose(copy);
    if (source) std::fclose(source);
    // Removes only a copy that this call created. If `to` existed before, `copy` is null and the
    // old file stays.
    if (copy && !copied) Plat_Remove(to);
    return copied;
}

// The added "." makes a link to a folder count as that folder, where the bare path would be
// reported as a link.
bool Dir_Exists(const std::string& path) { return Plat_Stat(Path_Join(path, ".")).kind == PlatKind::Folder; }

// Works together with Dir_CreateParents: for "a/b/c" the calls climb until a folder exists, then
// create the missing ones from the top down.
bool Dir_Create(const std::string& path) {
    const PlatKind kind = Plat_Stat(Path_Join(path, ".")).kind;
    if (kind == PlatKind::Folder) return true;
    if (!Dir_CreateParents(path)) return false;
    const bool isInWay = kind == PlatKind::File || kind == PlatKind::Other;  // a stranger may have sent a file or pipe with the folder's name
    if (isInWay && Plat_IsInGame(path)) File_KeepDamaged(path);
    // Another process may have created the folder since the check above, which counts as success.
    return Plat_MakeDir(path) || (errno == EEXIST && Dir_Exists(path));
}

bool Dir_CreateParents(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    return slash == path.npos || slash == 0 || Dir_Create(path.substr(0, slash));
}

bool Dir_DeleteTree(const std::string& path) {
    if (path.empty() || path == "." || path == "memcards") return false;  // a wrong path must not delete the game's folder or the saved games
    return Plat_RemoveTree(path);
}

// An empty part gives an empty path. Otherwise an empty folder with the name "x" would become
// "/x", at the root of the disk.
std::string Path_Join(std::string_view folder, std::string_view name) {
    if (folder.empty() || name.empty()) return {};
    std::string path(folder);
    if (path.back() != '/') path += '/';
    return path.append(name);
}

// Gives up a lock that is already held before it tries the new path. If something else blocks the
// path, it is moved aside and the lock is tried once more.
PlatLock LockFile::open(const std::string& path, bool wait) {
    close();
    const PlatLock result = Plat_LockOpen(path, m_handle, wait);
    if (result != PlatLock::Error) return result;
    // Plat_Stat may change errno, so the reason is kept here and put back for the caller.
    const int why = errno;
    const PlatKind kind = Plat_Stat(path).kind;
    // true if something that can't be a lock file has this path, for example a folder
    const bool isInWay = kind == PlatKind::File ? why == EACCES : kind != PlatKind::Missing && kind != PlatKind::Unknown;
    if (isInWay && File_KeepDamaged(path)) return Plat_LockOpen(path, m_handle, wait);
    errno = why;
    return result;
}

void LockFile::close() {
    if (held()) Plat_LockClose(m_handle);
    m_handle = -1;
}
