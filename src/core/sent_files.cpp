/*
 * Copies files only after reading them whole within a size limit, and folders by walking them with
 * a shared budget that each accepted entry reduces.
 */
#include "core/sent_files.h"

#include "core/log.h"

const char* SentFile_Fault(const std::string& path, std::size_t largest) {
    FileError why;
    // The read itself is the test; Plat_Stat only picks the wording afterwards.
    if (File_ReadWhole(path, largest, &why)) return nullptr;
    if (why == FileError::TooLarge) return "is too large";
    return Plat_Stat(path).kind == PlatKind::Link ? "is a link" : "can't be read";
}

bool SentFile_CopyNew(const std::string& from, const std::string& to, std::size_t largest) { return !SentFile_Fault(from, largest) && File_CopyNew(from, to); }

bool SentLimit::take(const std::string& file) {
    constexpr u64 Least = 64 << 10;  // bytes counted besides a file's size, so that very many empty files reach the limit, too
    // An unknown size counts as 0, so such an entry still costs 65536 bytes.
    const u64 size = File_Size(file).value_or(0) + Least;
    if (size > m_left) return false;
    m_left -= size;
    return true;
}

bool SentFolder_Copy(const std::string& from, const std::string& to, std::size_t largest, SentLimit& limit, bool (*isOurs)(std::string_view name)) {
    std::vector<PlatEntry> entries;
    bool isWhole = Plat_ListDir(from, entries) && Dir_Create(to);
    for (const PlatEntry& entry : entries) {
        if (!isOurs(entry.name)) continue;
        const std::string source = Path_Join(from, entry.name), copy = Path_Join(to, entry.name);
        const bool isFolder = entry.kind == PlatKind::Folder;
        const char* const fault = isFolder ? nullptr : SentFile_Fault(source, largest);
        if (fault) NativeLog_Print("[VEK Native] %s %s and is not copied\n", source.c_str(), fault);
        // Folders are charged, too. An entry over the budget ends this folder's copy at once,
        // whereas a refused or failed file is skipped and only makes the result false.
        if (!fault && !limit.take(source)) return false;
        isWhole &= !fault && (isFolder ? SentFolder_Copy(source, copy, largest, limit, isOurs) : File_CopyNew(source, copy));
    }
    return isWhole;
}
