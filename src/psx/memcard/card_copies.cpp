/*
 * Clones a folder with the two card slots and removes such clones, but refuses to remove the
 * player's own cards. A clone that fails in either slot is deleted, so no half copy remains.
 */
#include "psx/memcard/card_copies.h"

#include "core/sent_files.h"
#include "psx/memcard/card_files.h"

namespace {
bool copySlot(const std::string& from, const std::string& to) {
    constexpr u64 LargestCard = 64 << 20;
    SentLimit limit(LargestCard);
    // A missing slot is an empty card and counts as copied.
    return Plat_Stat(from).kind == PlatKind::Missing || SentFolder_Copy(from, to, LargestCardFile, limit, MemCard_IsSave);
}
}  // namespace

bool MemCard_RemoveSandbox(const std::string& path) {
    if (path.empty() || path == "." || path == MemCard_OwnFolder()) return false;
    return Plat_Stat(path).kind == PlatKind::Missing || Dir_DeleteTree(path);
}

bool MemCard_CloneFolder(const std::string& source, const std::string& destination) {
    const std::string from = source.empty() ? MemCard_OwnFolder() : source;
    const bool isUnreachable = !Dir_Exists(from) && Plat_Stat(from).kind != PlatKind::Missing;  // such as a link to a disk that isn't connected
    // The order matters: an unreachable source or a source equal to the destination must be
    // refused before the destination is deleted.
    if (isUnreachable || from == destination || !MemCard_RemoveSandbox(destination) || !Dir_Create(destination)) return false;
    for (const char* slot : {"slot0", "slot1"}) {
        if (copySlot(Path_Join(from, slot), Path_Join(destination, slot))) continue;
        MemCard_RemoveSandbox(destination);
        return false;
    }
    return true;
}
