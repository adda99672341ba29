#include "psx/memcard/card_copies.h"

#include "core/sent_files.h"
#include "psx/memcard/card_files.h"

#include <algorithm>

namespace {
bool copySlot(const std::string& from, const std::string& to) {
    constexpr u64 LargestCard = 64 << 20;  // a few thousand ghosts
    if (!Dir_Exists(from)) return true;    // `from` may be a link to a folder: some players keep their saves elsewhere
    std::vector<PlatEntry> entries;
    if (!Plat_ListDir(from, entries) || !Dir_Create(to)) return false;
    std::erase_if(entries, [](const PlatEntry& entry) { return entry.kind != PlatKind::File || !MemCard_IsSave(entry.name); });
    SentLimit limit(LargestCard);
    return std::ranges::all_of(entries, [&](const PlatEntry& entry) {
        const std::string save = Path_Join(from, entry.name);
        return limit.take(save) && SentFile_CopyNew(save, Path_Join(to, entry.name), LargestCardFile);
    });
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
    for (const char* slot : {"slot0", "slot1"}) {
        if (copySlot(Path_Join(from, slot), Path_Join(destination, slot))) continue;
        MemCard_RemoveSandbox(destination);
        return false;
    }
    return true;
}
