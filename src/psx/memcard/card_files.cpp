/*
 * Maps the console's card paths to files in two slot folders, and reads, writes, deletes and lists
 * them there. The folder is the player's own unless `s_override` names another; `MemCard_Folder`
 * decides this for each operation. Single files go through `MemCard_SlotPath`, which answers with
 * an empty path for names it refuses. Writes are prepared first and carried out later by the
 * returned function.
 */
#include "psx/memcard/card_files.h"
#include "core/text.h"

#include "core/notice.h"
#include "psx/disc/progress_folder.h"

#include <algorithm>
#include <cstring>
#include <ctime>

namespace {
constexpr std::size_t MostPath = 511, MostOverride = 510, MostListed = 256, PrefixLength = 5;
std::string s_override;
LockFile s_lock;

bool hasPrefix(const std::string& path) {
    return path.size() >= PrefixLength && path.compare(0, 2, "bu") == 0 && Str_IsDigit(path[2]) && Str_IsDigit(path[3]) && path[4] == ':';
}
// A path without the prefix is taken as a bare name, and `MemCard_SlotOf` puts it in slot 0.
std::string nameOf(const std::string& path) { return hasPrefix(path) ? path.substr(PrefixLength) : path; }
std::string slotFolder(const std::string& path) { return MemCard_Folder() + (MemCard_SlotOf(path) ? "/slot1" : "/slot0"); }

CardFile failedToWrite(const std::string& path, FileError error) {
    Notice_Print("[VEK] Nothing was saved to %s: %s\n", path.c_str(), File_ReasonText(error));
    return error == FileError::Missing || error == FileError::Refused || error == FileError::ReadOnly ? CardFile::CannotCreate : CardFile::Failed;
}
}  // namespace

bool MemCard_AcquireLock() {
    static constexpr const char* Folder = "memcards/slot0";
    const bool mayBeShared = Dir_Exists("memcards") && Dir_Create(Folder);
    // Only a lock held elsewhere refuses. Without a `memcards` folder, or if the lock fails for
    // another reason, the answer is true. The dot in the lock's name keeps it out of
    // `MemCard_ListDirectory`.
    return s_lock.held() || !mayBeShared || s_lock.open(Path_Join(Folder, "primary.lock")) != PlatLock::Busy;
}
void MemCard_ReleaseLock() { s_lock.close(); }

std::string MemCard_OwnFolder() { return Progress_Folder("memcards"); }
std::string MemCard_Folder() { return s_override.empty() ? MemCard_OwnFolder() : s_override; }
bool MemCard_HasFolderOverride() { return !s_override.empty(); }

bool MemCard_SetFolderOverride(const std::string& path) {
    // A refused path leaves the present folder in use.
    if (path.size() > MostOverride) return false;
    s_override = path == "." ? "" : path;
    return true;
}

int MemCard_SlotOf(const std::string& path) {
    if (!hasPrefix(path)) return 0;
    // The port decides unless it is 0; then the slot does. "bu10:" and "bu01:" both give 1,
    // "bu00:" gives 0.
    return (path[2] != '0' ? path[2] : path[3]) & 1;
}

bool MemCard_IsSave(std::string_view name) {
    constexpr std::string_view Slots = "BASCUS-90817-SLOTS", GhostStart = "BASCUS-90817G";
    // The start has 13 characters, so a ghost's name has exactly 19.
    constexpr std::size_t GhostLength = GhostStart.size() + 6;
    return name == Slots || (name.starts_with(GhostStart) && name.size() == GhostLength && name.find('.') == name.npos);
}

std::string MemCard_SlotPath(const std::string& cardPath) {
    const std::string name = nameOf(cardPath), path = Path_Join(slotFolder(cardPath), name);
    const bool leavesCard = name.find_first_of("/.") != name.npos;  // a name may come from a saved state that a stranger made
    return leavesCard || path.size() > MostPath ? "" : path;
}

bool MemCard_FileExists(const std::string& cardPath) { return File_IsRegular(MemCard_SlotPath(cardPath)); }

CardFile MemCard_ReadFile(const std::string& cardPath, std::span<u8> out, u32 offset) {
    FileError error = FileError::None;
    const auto data = File_ReadLinked(MemCard_SlotPath(cardPath), LargestCardFile, &error);
    if (error == FileError::Missing) return CardFile::Missing;
    // The whole range must exist: from a file of 100 bytes, 36 bytes at offset 64 succeed and 37
    // fail. On failure `out` stays untouched.
    if (!data || data->size() < offset + out.size()) return CardFile::Failed;
    std::copy_n(data->begin() + offset, out.size(), out.begin());
    return CardFile::Done;
}

std::function<CardFile()> MemCard_PrepareWrite(const std::string& cardPath, std::vector<u8> data) {
    // Path and folder are settled now, so a later change of the override doesn't redirect a write
    // that is still waiting.
    return [path = MemCard_SlotPath(cardPath), folder = MemCard_Folder(), isReal = !MemCard_HasFolderOverride(), data = std::move(data)] {
        // Must run before the write below, while the old file still has its contents. Copies of
        // the cards get no backup.
        if (isReal) Backup_OnPlay(std::time(nullptr));
        if (path.empty() || !Dir_CreateParents(path)) return failedToWrite(folder, path.empty() ? FileError::Other : File_LastError());
        const FileError error = File_WriteWhole(path, data);
        return error == FileError::None ? CardFile::Done : failedToWrite(path, error);
    };
}

bool MemCard_DeleteFile(const std::string& cardPath) { return File_Delete(MemCard_SlotPath(cardPath)); }

// Names with a dot aren't the console's files.
std::vector<std::string> MemCard_ListDirectory(const std::string& start) {
    const std::string name = nameOf(start);
    std::vector<PlatEntry> entries;
    std::vector<std::string> found;
    Plat_ListDir(slotFolder(start), entries);
    for (const PlatEntry& entry : entries)
        if ((entry.kind == PlatKind::File || entry.kind == PlatKind::Link) && entry.name.compare(0, name.size(), name) == 0 &&
            entry.name.find('.') == entry.name.npos)
            found.push_back(entry.name);
    std::sort(found.begin(), found.end());
    // Sorting comes first, so that a cut to 256 names keeps the first ones by name, whatever order
    // the folder lists them in.
    found.resize(std::min(found.size(), MostListed));
    return found;
}
