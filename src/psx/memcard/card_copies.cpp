#include "psx/memcard/card_copies.h"

#include "psx/memcard/card_files.h"

namespace {
constexpr const char *SlotsName = "BASCUS-90817-SLOTS", *GhostStart = "BASCUS-90817G";

bool isSave(const PlatEntry& entry) {
    const bool isFile = entry.kind == PlatKind::File || entry.kind == PlatKind::Link;
    return isFile && (entry.name == SlotsName || entry.name.starts_with(GhostStart));
}

bool copySlot(const std::string& from, const std::string& to) {
    if (Plat_Stat(from).kind != PlatKind::Folder) return true;
    std::vector<PlatEntry> entries;
    if (!Plat_ListDir(from, entries) || !Dir_Create(to)) return false;
    for (const PlatEntry& entry : entries)
        if (isSave(entry) && !File_CopyNew(Path_Join(from, entry.name), Path_Join(to, entry.name))) return false;
    return true;
}
}  // namespace

bool MemCard_RemoveSandbox(const std::string& path) {
    if (path.empty() || path == "." || path == MemCard_OwnFolder()) return false;
    return Plat_Stat(path).kind == PlatKind::Missing || Dir_DeleteTree(path);
}

bool MemCard_CloneFolder(const std::string& source, const std::string& destination) {
    const std::string from = source.empty() ? MemCard_OwnFolder() : source;
    if (from == destination || !MemCard_RemoveSandbox(destination)) return false;
    if (!Dir_CreateParents(destination) || !Dir_Create(destination)) return false;
    for (const char* slot : {"slot0", "slot1"})
        if (!copySlot(Path_Join(from, slot), Path_Join(destination, slot))) return false;
    return true;
}
