/*
 * Looks up numbered entries in the archive directory that the game globals hold and reads them at
 * once, from a loose copy of the archive or, if that fails, from the disc. Without a loaded
 * directory, no entry is found. For an entry with a pointer map, the map is checked as a whole
 * before a word of the payload changes, so a damaged file is never half relocated.
 */
#include "game/engine/loading/bigfile.h"

#include "core/file_words.h"
#include "core/files.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/load_queue.h"
#include "psx/console_space.h"
#include "psx/disc/assets.h"
#include "psx/disc/iso9660.h"

#include <cstring>

static constexpr u32 SectorBytes = disc_sector::DataBytes;

bool Relocations_AreValid(Bytes map, Bytes payload) {
    if (map.size() % 4) return false;
    for (std::size_t at = 0; at < map.size(); at += 4) {
        // The low two bits of a map word don't count; `Asset_RelocatePointers` drops them in the
        // same way. A pointer equal to the payload's size passes, since it marks an end.
        const std::size_t slot = wordAt(map, at) & ~3u;
        if (slot + 4 > payload.size() || wordAt(payload, slot) > payload.size()) return false;
    }
    return true;
}

std::optional<RelocatableFile> Relocations_Find(Bytes file) {
    if (file.size() < 8) return {};
    const u32 payloadSize = wordAt(file, 0);
    // Each check makes the next subtraction possible without wrapping. In a file of 24 bytes with
    // a payload of 8, the map's size is at 12 and the map can have 8 bytes from 16 on.
    if (payloadSize % 4 || payloadSize > file.size() - 8) return {};
    const u32 mapSize = wordAt(file, 4 + payloadSize);
    if (mapSize > file.size() - 8 - payloadSize) return {};
    const RelocatableFile found{file.subspan(4, payloadSize), file.subspan(8 + payloadSize, mapSize)};
    return Relocations_AreValid(found.map, found.payload) ? std::optional(found) : std::nullopt;
}

void Asset_RelocatePointers(void* payload, const u32* offsets, u32 count) {
    if (!payload) return;
    const u32 base = PsxSpace_ToConsole(payload);
    for (u32 i = 0; i < count; ++i) {
        u32& word = *reinterpret_cast<u32*>(static_cast<u8*>(payload) + (offsets[i] & ~3u));
        // Zero stays a null pointer. The base is added to what is there, so a payload may be
        // relocated only once.
        if (word) word += base;
    }
}

static const ArchiveEntry* entryOf(i32 number) {
    const ArchiveDirectory* directory = Globals().bigfile;
    if (!directory || number < 0 || u32(number) >= directory->entryCount) return nullptr;
    const ArchiveEntry* entry = &directory->entries()[number];
    return entry->sector < 0 ? nullptr : entry;
}

static bool readLoose(const ArchiveEntry& entry, void* out, u32 size) {
    const FileHandle file(Assets_OpenBigfile());
    return file && std::fseek(file.get(), long(entry.sector) * SectorBytes, SEEK_SET) == 0 && std::fread(out, 1, size, file.get()) == size;
}

static bool readFromDisc(const ArchiveEntry& entry, void* out, u32 size) {
    const auto archive = Iso9660_FindPath("BIGFILE.BIG");
    return archive && Disc_ReadFileSectors(*archive, u32(entry.sector), size / SectorBytes, out);
}

void* Bigfile_ReadEntry(i32 number, bool relocate, void* buffer, u32 bufferSize, u32* size) {
    const ArchiveEntry* entry = entryOf(number);
    if (!buffer || !entry || entry->size <= 4 || entry->size > bufferSize) return nullptr;
    // Rounds up to whole sectors, since the disc can't give less: 2049 bytes become 4096.
    const u32 whole = (entry->size + SectorBytes - 1) & ~(SectorBytes - 1);
    if (whole > bufferSize || !(readLoose(*entry, buffer, whole) || readFromDisc(*entry, buffer, whole))) return nullptr;
    *size = entry->size;
    if (!relocate) return buffer;
    const auto file = Relocations_Find({static_cast<const u8*>(buffer), entry->size});
    if (!file) return nullptr;
    // The payload begins behind its size word, so the result isn't `buffer` itself. The reported
    // size still includes the map.
    void* payload = static_cast<u8*>(buffer) + 4;
    Asset_RelocatePointers(payload, reinterpret_cast<const u32*>(file->map.data()), u32(file->map.size() / 4));
    *size -= 4;
    return payload;
}

std::optional<std::array<u8, SectorBytes>> Bigfile_ReadStart(i32 number) {
    const ArchiveEntry* const entry = entryOf(number);
    std::array<u8, SectorBytes> data;
    if (!entry || !entry->size || !(readLoose(*entry, data.data(), SectorBytes) || readFromDisc(*entry, data.data(), SectorBytes))) return {};
    return data;
}

std::optional<std::vector<u8>> Bigfile_ReadEntryAlloc(i32 number) {
    static constexpr u32 MostBytes = 8 << 20;
    const ArchiveEntry* entry = entryOf(number);
    if (!entry || !entry->size || entry->size > MostBytes) return {};
    std::vector<u8> data((entry->size + SectorBytes - 1) & ~(SectorBytes - 1));
    // The loose file gives just the entry's bytes, while the disc fills whole sectors; the vector
    // has space for both and is cut afterwards.
    if (!readLoose(*entry, data.data(), entry->size) && !readFromDisc(*entry, data.data(), u32(data.size()))) return {};
    data.resize(entry->size);
    return data;
}
