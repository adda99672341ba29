#include "core/sent_files.h"

#include "core/log.h"

#include <algorithm>

std::optional<std::vector<u8>> SentFile_Read(const std::string& path, std::size_t largest) {
    const PlatStat stat = Plat_Stat(path);
    return stat.kind == PlatKind::File && stat.size <= largest ? File_ReadWhole(path, stat.size) : std::nullopt;
}

const char* SentFile_Fault(const std::string& path, std::size_t largest) {
    const PlatStat stat = Plat_Stat(path);
    if (stat.kind == PlatKind::Link) return "is a link";
    if (stat.kind == PlatKind::File && stat.size > largest) return "is too large";
    return SentFile_Read(path, largest) ? nullptr : "can't be read";
}

bool SentFile_CopyNew(const std::string& from, const std::string& to, std::size_t largest) { return !SentFile_Fault(from, largest) && File_CopyNew(from, to); }

bool SentLimit::take(const std::string& file) {
    constexpr u64 Least = 4096;  // bytes of the disk, also for an empty file
    const u64 size = Plat_Stat(file).size + Least;
    if (size > m_left) return false;
    m_left -= size;
    return true;
}

bool SentFolder_Copy(const std::string& from, const std::string& to, std::size_t largest, SentLimit& limit, bool (*isOurs)(std::string_view name)) {
    std::vector<PlatEntry> entries;
    if (!Plat_ListDir(from, entries) || !Dir_Create(to)) return false;
    std::erase_if(entries, [&](const PlatEntry& entry) { return !isOurs(entry.name); });
    return std::ranges::all_of(entries, [&](const PlatEntry& entry) {
        const std::string source = Path_Join(from, entry.name), copy = Path_Join(to, entry.name);
        const bool isFolder = entry.kind == PlatKind::Folder;
        if (const char* const fault = isFolder ? nullptr : SentFile_Fault(source, largest)) {
            NativeLog_Print("[VEK Native] %s %s and is not copied\n", source.c_str(), fault);
            return true;
        }
        return limit.take(source) && (isFolder ? SentFolder_Copy(source, copy, largest, limit, isOurs) : File_CopyNew(source, copy));
    });
}
