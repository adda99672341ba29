/*
 * Makes a level file usable in memory and finds parts of a loaded level. `LevelCopy_Make` cuts the
 * file into length word, payload and pointer map, lets `Pointers_KeepSound` clear pointers that
 * leave the payload, and turns the others from offsets into console addresses. The remaining
 * functions return empty spans where a part can't be found.
 */
#include "game/engine/formats/level_data.h"

#include "core/file_words.h"
#include <algorithm>
#include <cstring>

static constexpr u32 MapElsewhere = 1u << 31;  // bit of the payload's length word: the pointer map is in another file

std::vector<u32> Pointers_KeepSound(std::span<u8> payload, std::span<const u8> map) {
    std::vector<u32> sound;
    for (std::size_t at = 0; at + 4 <= map.size(); at += 4) {
        // The two lowest bits are dropped, so a slot begins at a whole word: 0x1E becomes 0x1C.
        const std::size_t slot = wordAt(map, at) & ~3u;
        if (slot + 4 > payload.size()) continue;
        // An offset equal to the payload's size is kept; it points just behind the end.
        if (wordAt(payload, slot) <= payload.size())
            sound.push_back(u32(slot));
        else
            std::memset(payload.data() + slot, 0, 4);
    }
    return sound;
}

std::optional<LevelCopy> LevelCopy_Make(std::span<const u8> file, std::span<const u8> pointers, std::size_t least) {
    const std::size_t size = wordAt(file, 0) & ~MapElsewhere;
    if (size % 4 || size < least || size + 4 > file.size()) return {};
    if (pointers.empty()) pointers = file.subspan(4 + size);
    if (pointers.size() < 4) return {};
    LevelCopy copy{{file.begin() + 4, file.begin() + 4 + std::ptrdiff_t(size)}};
    // The map's own length is cut to the bytes that are there.
    for (const u32 slot : Pointers_KeepSound(copy.bytes, pointers.subspan(4, std::min<std::size_t>(wordAt(pointers, 0), pointers.size() - 4)))) {
        // Offset 0 stays 0, so a null pointer remains null.
        const u32 target = wordAt(copy.bytes, slot), address = target ? ConsoleBase + target : 0;
        std::memcpy(copy.bytes.data() + slot, &address, sizeof address);
    }
    return copy;
}

LevelData LevelData_Of(LevelHeader* level) {
    u32 size;
    // The length word lies directly before the header, as in the file.
    std::memcpy(&size, reinterpret_cast<const u8*>(level) - sizeof size, sizeof size);
    return {{reinterpret_cast<u8*>(level), PsxSpace_Contains(level, size) ? size : 0}, PsxSpace_ToConsole(level)};
}

std::span<LevelBlock> LevelData_Blocks(const LevelData& level) {
    const LevelMesh* const mesh = level.find(level.header()->mesh);
    LevelBlock* const blocks = mesh ? level.find(mesh->blocks, mesh->blockCount) : nullptr;
    return {blocks, blocks ? mesh->blockCount : 0};
}

std::span<NavFrame> LevelData_Lane(const LevelData& level, int lane) {
    constexpr int Lanes = 3;
    const auto* const lanes = level.find(level.header()->lanes, Lanes);
    const NavPath* const path = lanes ? level.find(lanes[lane]) : nullptr;
    // `lane` must be 0 to 2. A path with fewer than two frames counts as no lane.
    if (!path || path->magic != NavMagic || path->frameCount < 2) return {};
    const auto count = std::size_t(path->frameCount);
    NavFrame* const frames = level.at<NavFrame>(level.offsetOf(lanes[lane].raw) + u64(sizeof *path), count);
    return {frames, frames ? count : 0};
}
