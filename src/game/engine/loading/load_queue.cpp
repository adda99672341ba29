#include "game/engine/loading/load_queue.h"

#include "core/fatal.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/bigfile.h"
#include "game/engine/loading/cd.h"
#include "game/engine/loading/fake_dax_pack.h"
#include "game/engine/loading/reloc_map.h"
#include "game/engine/mempack.h"
#include "game/engine/text/lang.h"
#include "renderer/vram.h"

#include <algorithm>
#include <cstring>

using namespace ids;

static constexpr i32 PassesPerLoad = 3;  // from the read to its callback
static constexpr u32 SectorBytes = 2048;

static LoadQueue& queue() { return LoadQueue_State(); }
static u32 wholeSectors(u32 size) { return (size + SectorBytes - 1) & ~(SectorBytes - 1); }

[[noreturn]] static void stopAtDamage(i32 fileIndex) {
    char message[128];
    std::snprintf(message, sizeof message, "File %d of the game archive BIGFILE.BIG is damaged. Please use another copy of the disc image.", fileIndex);
    Native_Fatal("VEK Native - Disc", message);
}

// ---- reading
static const ArchiveEntry& entryOf(const ArchiveDirectory& archive, i32 fileIndex) {
    const bool listed = fileIndex >= 0 && u32(fileIndex) < archive.entryCount;
    const ArchiveEntry* entry = listed ? &archive.entries()[fileIndex] : nullptr;
    const u32 sectors = wholeSectors(Cd_FileSize(archive.position)) / SectorBytes;
    const bool usable = entry && entry->sector >= 0 && entry->size && u32(entry->sector) <= sectors &&
                        wholeSectors(entry->size) / SectorBytes <= sectors - u32(entry->sector) && entry->size <= 0x7FFFFFFF;
    if (!usable) stopAtDamage(fileIndex);
    return *entry;
}

// The last allocation shrinks to what it needs. Not when somebody has taken memory behind it since.
static void giveBackBehind(void* data, u32 size) {
    const MemPack& pack = *Globals().currentMempack;
    if (pack.firstFree.as<char>() - pack.lastSize == data && size <= u32(pack.lastSize)) MemPack_ReallocLast(i32(size));
}

void* LevelFile_ReadSubfile(const ArchiveDirectory* archive, i32 fileIndex, void* destination, u32* size) {
    if (!archive) archive = Globals().bigfile;
    const ArchiveEntry& entry = entryOf(*archive, fileIndex);
    const u32 room = wholeSectors(entry.size);
    void* const data = destination ? destination : AllocMem(i32(room));
    const std::vector<u8>* replacement = FakeDaxPack_GetEntry(fileIndex);
    if (replacement && replacement->size() <= entry.size) {
        *size = u32(replacement->size());
        std::memcpy(data, replacement->data(), *size);
        std::memset(static_cast<u8*>(data) + *size, 0, room - *size);
    } else {
        *size = entry.size;
        Cd_ReadOrStop(archive->position + u32(entry.sector), data, room / SectorBytes);
    }
    if (!destination) giveBackBehind(data, *size);
    return data;
}

// Answers the payload. The pointer map behind it is used up; level data without one waits for it.
static void* makePayloadReady(void* data, u32 size) {
    u32 payloadSize;
    std::memcpy(&payloadSize, data, 4);
    void* const payload = static_cast<u8*>(data) + 4;
    if (size >= 4 && payloadSize == size - 4) return payload;
    const auto file = Relocations_Find({static_cast<u8*>(data), size});
    if (!file) return nullptr;
    const u32* const offsets = reinterpret_cast<const u32*>(file->map.data());
    Asset_RelocatePointers(payload, offsets, u32(file->map.size() / 4));
    RelocMap_Record(payload, offsets, i32(file->map.size() / 4));
    giveBackBehind(data, payloadSize + 4);
    return payload;
}

void* LoadQueue_LoadRamFile(const ArchiveDirectory* archive, i32 fileIndex, u32* size) {
    void* const data = LevelFile_ReadSubfile(archive, fileIndex, nullptr, size);
    void* const payload = makePayloadReady(data, *size);
    if (!payload) stopAtDamage(fileIndex);
    return payload;
}

static void loadVram(LoadRequest& request) {
    const bool ownMemory = !request.destination;
    void* const start = Globals().currentMempack->firstFree;
    void* const data = LevelFile_ReadSubfile(request.archive, request.fileIndex, request.destination, &request.size);
    Vram_LoadImageFile(static_cast<const u8*>(data), request.size);
    if (ownMemory) Globals().currentMempack->firstFree = start;
}

void LoadQueue_LoadVramFile(const ArchiveDirectory* archive, i32 fileIndex) {
    LoadRequest request{archive, 0, LoadKind::Vram, fileIndex, nullptr, 0, nullptr};
    loadVram(request);
}

void LoadQueue_ReadIndexedFile(const ArchiveDirectory* archive, i32 language) {
    static constexpr i32 Languages = 8;
    if (!archive) archive = Globals().bigfile;
    Ptr<u8>& file = queue().languageFile;
    if (!file) {
        u32 room = 0;
        for (i32 i = 0; i < Languages; ++i) room = std::max(room, wholeSectors(entryOf(*archive, Archive::Language0 + i).size));
        file = static_cast<u8*>(AllocMem(i32(room)));
    }
    u32 size;
    LevelFile_ReadSubfile(archive, Archive::Language0 + std::clamp(language, 0, Languages - 1), file, &size);
    if (!Lang_LoadStringTable(file, size)) stopAtDamage(Archive::Language0 + language);
}

// ---- the queue
bool LoadQueue_IsIdle() { return !queue().passesLeft && !queue().count; }

bool LoadQueue_Add(const ArchiveDirectory* archive, LoadKind kind, i32 fileIndex, void* destination, void (*callback)(LoadRequest*)) {
    LoadQueue& q = queue();
    if (q.count == i16(std::size(q.waiting))) return false;
    q.waiting[q.count++] = {archive, 0, kind, fileIndex, destination, 0, callback};
    return true;
}

static void start(LoadRequest& request) {
    switch (request.kind) {
    case LoadKind::Buffer: request.destination = LevelFile_ReadSubfile(request.archive, request.fileIndex, request.destination, &request.size); break;
    case LoadKind::Vram: loadVram(request); break;
    case LoadKind::Memory: {
        Ptr<void>* const holder = request.destination.as<Ptr<void>>();
        request.destination = LoadQueue_LoadRamFile(request.archive, request.fileIndex, &request.size);
        if (holder) *holder = request.destination;
    }
    }
}

static void finish() {
    LoadRequest request = queue().current;  // the callback may queue and even read further files
    queue().current = {};
    if (request.callback.callable()) request.callback(&request);
    Globals().loadDone = 1;
}

void LoadQueue_Advance() {
    LoadQueue& q = queue();
    if (q.passesLeft && !--q.passesLeft) finish();
    if (q.passesLeft || q.paused || !q.count) return;
    q.current = q.waiting[0];
    std::copy(q.waiting + 1, q.waiting + q.count, q.waiting);
    --q.count;
    q.passesLeft = PassesPerLoad;
    start(q.current);
}
