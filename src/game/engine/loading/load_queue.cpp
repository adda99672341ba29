/*
 * Loads files of the archive one after another, in the order in which they were queued.
 * LoadQueue_Advance starts a request by reading its file in full, counts down over the next calls,
 * then runs the callback and starts the next request. The kind of a request decides whether the
 * file goes to a given buffer, to video memory or to the level memory. LevelFile_ReadSubfile
 * chooses the source: a custom track, a Fake Dax replacement or the disc. A damaged archive file
 * stops the program, while a custom file that can't be used gives null.
 */
#include "game/engine/loading/load_queue.h"

#include "core/fatal.h"
#include "core/log.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/bigfile.h"
#include "game/engine/loading/cd.h"
#include "game/engine/loading/fake_dax_pack.h"
#include "game/engine/loading/reloc_map.h"
#include "game/engine/mempack.h"
#include "game/engine/text/lang.h"
#include "psx/disc/assets.h"
#include "renderer/vram.h"

#include <algorithm>
#include <cstring>

using namespace ids;

static constexpr i32 PassesPerLoad = 3;  // calls of `LoadQueue_Advance` from a read to its callback
static constexpr u32 SectorBytes = 2048;

static LoadQueue& queue() { return LoadQueue_State(); }
// Sizes 1 and 2048 both give 2048. A size above 0xFFFFF800 would wrap to 0, which is why entryOf
// also limits the size itself.
static u32 wholeSectors(u32 size) { return (size + SectorBytes - 1) & ~(SectorBytes - 1); }

[[noreturn]] static void stopAtDamage(i32 fileIndex) {
    const std::string message = "File " + std::to_string(fileIndex) + " of the game archive BIGFILE.BIG is damaged. Please replace or move away ";
    Native_Fatal("VEK Native - Disc", (message + Assets_SourceOf("BIGFILE.BIG")).c_str());
}

static const ArchiveEntry& entryOf(const ArchiveDirectory& archive, i32 fileIndex) {
    const bool listed = fileIndex >= 0 && u32(fileIndex) < archive.entryCount;
    const ArchiveEntry* entry = listed ? &archive.entries()[fileIndex] : nullptr;
    const u32 sectors = wholeSectors(Cd_FileSize(archive.position)) / SectorBytes;
    // An empty entry passes whatever its sector is, since nothing will be read from there.
    const bool isEmpty = entry && !entry->size;  // a loss only for whoever needs its content
    // The sector is compared first, so the subtraction behind it can't go below zero.
    const bool isInArchive = entry && entry->sector >= 0 && u32(entry->sector) <= sectors &&
                             wholeSectors(entry->size) / SectorBytes <= sectors - u32(entry->sector) && entry->size <= 0x7FFFFFFF;
    // An index that isn't listed fails both tests, so `entry` isn't null below.
    if (!isEmpty && !isInArchive) stopAtDamage(fileIndex);
    return *entry;
}

// Shrinks the allocation `data`, unless other memory has been taken behind it since.
static void giveBackBehind(void* data, u32 size) {
    const MemPack& pack = *Globals().currentMempack;
    // The start of the last allocation is firstFree minus lastSize. If that isn't `data`,
    // shrinking would cut someone else's memory.
    if (pack.firstFree.as<char>() - pack.lastSize == data && size <= u32(pack.lastSize)) MemPack_ReallocLast(i32(size));
}

// Null: the race would have too little memory left.
static void* readCustomFile(std::span<const u8> file, u32* size) {
    constexpr i32 LeftForRace = 2 << 20;
    *size = u32(file.size());
    // The file must fit in whole sectors and still leave 2 MiB free.
    if (MemPack_FreeBytes() < i32(wholeSectors(*size)) + LeftForRace) return nullptr;
    void* const data = AllocMem(i32(wholeSectors(*size)));
    std::memcpy(data, file.data(), *size);
    giveBackBehind(data, *size);
    return data;
}

// Without a destination the memory comes from the current pack. A given destination must have room
// for whole sectors, even if the file is shorter. It's measured by the archive's entry, so custom
// files aren't put there.
void* LevelFile_ReadSubfile(const ArchiveDirectory* archive, i32 fileIndex, void* destination, u32* size) {
    const auto custom = destination ? std::nullopt : CustomTrack_LevelFile(fileIndex);
    if (custom) return readCustomFile(*custom, size);
    if (!archive) archive = Globals().bigfile;
    const ArchiveEntry& entry = entryOf(*archive, fileIndex);
    const u32 space = wholeSectors(entry.size);
    void* const data = destination ? destination : AllocMem(i32(space));
    const std::vector<u8>* replacement = FakeDaxPack_GetEntry(fileIndex);
    // A replacement longer than the entry isn't used, since the space is measured by the entry.
    if (replacement && replacement->size() <= entry.size) {
        *size = u32(replacement->size());
        std::memcpy(data, replacement->data(), *size);
        // Clears the rest of the space, so nothing old stays behind a shorter replacement.
        std::memset(static_cast<u8*>(data) + *size, 0, space - *size);
    } else {
        *size = entry.size;
        // An empty entry needs no read.
        if (space) Cd_ReadOrStop(archive->position + u32(entry.sector), data, space / SectorBytes);
    }
    if (!destination) giveBackBehind(data, *size);
    return data;
}

// A map is its length in bytes followed by the offsets. It's cut at the end of the file, and is
// empty if not even the length fits.
static Bytes mapBehind(Bytes file, u32 at) {
    u32 size = 0;
    if (at + 4 > file.size()) return {};
    std::memcpy(&size, file.data() + at, 4);
    return file.subspan(at + 4, std::min<std::size_t>(size, file.size() - at - 4));
}

// Null: the file is damaged. If the pointer map is another file, the pointers don't work yet.
static void* makePayloadReady(void* data, u32 size) {
    // The first word is the length of the payload, and its top bit says that the pointer map is
    // another file. Without that bit, the length alone tells if a map follows: in a file of 1000
    // bytes, 996 means no map, and 800 means a map at byte 804.
    constexpr u32 MapElsewhere = 1u << 31;
    if (size < 4) return nullptr;
    u32 payloadSize;
    std::memcpy(&payloadSize, data, 4);
    void* const payload = static_cast<u8*>(data) + 4;
    if (payloadSize & MapElsewhere) {
        payloadSize &= ~MapElsewhere;
        std::memcpy(data, &payloadSize, 4);  // stored without the flag, since `LevelData_Of` reads the length here
        return payloadSize <= size - 4 ? payload : nullptr;
    }
    if (payloadSize == size - 4) return payload;
    // The map's length must start at a whole word behind the payload and within the file.
    if (payloadSize % 4 || payloadSize > size - 4) return nullptr;
    const std::span<u8> bytes(static_cast<u8*>(payload), payloadSize);
    const std::vector<u32> pointers = Pointers_KeepSound(bytes, mapBehind({static_cast<u8*>(data), size}, 4 + payloadSize));
    Asset_RelocatePointers(payload, pointers.data(), u32(pointers.size()));
    RelocMap_Record(payload, pointers.data(), i32(pointers.size()));
    // The map is used up by now, so its memory is returned. The 4 bytes kept in front of the
    // payload hold its length.
    giveBackBehind(data, payloadSize + 4);
    return payload;
}

static void passModels(i32 fileIndex, void* payload) {
    const auto isIn = [=](i32 first, i32 end) { return fileIndex >= first && fileIndex < end; };
    // These ranges hold single models. The packs, which lie between SharedVram and TitlePicture0,
    // are judged as a whole, and other files pass unchanged.
    const bool single = isIn(Archive::SingleModel0, Archive::SharedVram) || isIn(Archive::MediumModel0, Archive::PackTwoPlayers0) ||
                        isIn(Archive::LowModel0, Archive::PackFourPlayers0);
    if (!single && !isIn(Archive::SharedVram + 1, Archive::TitlePicture0)) return;
    // Reads the length in front of the payload, so makePayloadReady must have run before.
    const LevelData file = LevelData_Of(static_cast<LevelHeader*>(payload));
    if (!single) return ModelGate_PassPack(file);
    ModelRecord* const model = file.at<ModelRecord>(0);
    if (!model || ModelGate_PassAlone(file)) return;
    NativeLog_Print("[VEK] Archive entry %d: the model is damaged and stays hidden\n", fileIndex);
    // With no lods the model isn't drawn, and the game can go on without it.
    model->lodCount = 0;
    model->lods = nullptr;
}

// The returned address is 4 bytes behind the start of the file, past the length word. `size` still
// counts the whole file, with that word and any map.
void* LoadQueue_LoadRamFile(const ArchiveDirectory* archive, i32 fileIndex, u32* size) {
    void* const data = LevelFile_ReadSubfile(archive, fileIndex, nullptr, size);
    void* const payload = data ? makePayloadReady(data, *size) : nullptr;
    // A custom file that is damaged or too large is left to the caller to refuse. The same trouble
    // with an archive file ends the program below.
    if (!payload && CustomTrack_LevelFile(fileIndex)) return nullptr;
    if (!payload) stopAtDamage(fileIndex);
    passModels(fileIndex, payload);
    return payload;
}

// Textures may be larger than a hub's memory, so the level memory isn't used here.
void LoadQueue_LoadVramFile(const ArchiveDirectory* archive, i32 fileIndex) {
    if (const auto custom = CustomTrack_LevelFile(fileIndex)) return Vram_LoadImageFile(custom->data(), custom->size());
    if (!archive) archive = Globals().bigfile;
    u32 size = 0;
    // Measured in whole sectors, as LevelFile_ReadSubfile needs for a given destination.
    std::vector<u8> file(wholeSectors(entryOf(*archive, fileIndex).size));
    LevelFile_ReadSubfile(archive, fileIndex, file.data(), &size);
    Vram_LoadImageFile(file.data(), size);
}

// Tries eight language files and keeps the one in which Lang_CountEnglish finds the most. A file
// that can't be read counts as 0, and on a tie the earlier file stays.
void LoadQueue_ReadTexts() {
    constexpr i32 Languages = 8;
    std::vector<u8> best;
    i32 bestEntry = 0;
    u32 most = 0;
    for (i32 entry = Archive::Language0; entry < Archive::Language0 + Languages; ++entry) {
        const auto file = Bigfile_ReadEntryAlloc(entry);
        const u32 found = file ? Lang_CountEnglish(file->data(), u32(file->size())) : 0;
        if (found <= most) continue;
        most = found;
        best = *file;
        bestEntry = entry;
    }
    if (!most) return NativeLog_PrintError("[VEK] Texts: no language file of this disc can be read\n");
    NativeLog_Print("[VEK] Texts: archive entry %d\n", bestEntry);
    // The table gets memory that outlasts this call, unlike `best`.
    void* const kept = AllocMem(i32(wholeSectors(u32(best.size()))));
    std::memcpy(kept, best.data(), best.size());
    Lang_LoadStringTable(kept, u32(best.size()));
}

bool LoadQueue_IsIdle() { return !queue().passesLeft && !queue().count; }

// For LoadKind::Memory, `destination` may be the address of a pointer that shall receive the
// loaded file. False means that the queue is full and nothing was added. The request being loaded
// takes no place in `waiting`.
bool LoadQueue_Add(const ArchiveDirectory* archive, LoadKind kind, i32 fileIndex, void* destination, LoadDone whenDone) {
    LoadQueue& q = queue();
    if (q.count == i16(std::size(q.waiting))) return false;
    q.waiting[q.count++] = {archive, 0, kind, fileIndex, destination, 0, whenDone};
    return true;
}

static void start(LoadRequest& request) {
    switch (request.kind) {
    case LoadKind::Buffer: request.destination = LevelFile_ReadSubfile(request.archive, request.fileIndex, request.destination, &request.size); break;
    case LoadKind::Vram: LoadQueue_LoadVramFile(request.archive, request.fileIndex); break;
    case LoadKind::Memory: {
        // Must be read before the next line replaces it with the address of the file. From then on
        // the callback finds the loaded file in `destination`.
        Ptr<void>* const holder = request.destination.as<Ptr<void>>();
        request.destination = LoadQueue_LoadRamFile(request.archive, request.fileIndex, &request.size);
        if (holder) *holder = request.destination;
    }
    }
}

// Repeats the read into the same buffer if its callback hasn't run yet. The countdown isn't
// changed, so the callback isn't delayed.
void LoadQueue_ReadBufferAgain() {
    LoadRequest& current = queue().current;
    if (queue().passesLeft && current.kind == LoadKind::Buffer) start(current);
}

static void finish() {
    LoadRequest request = queue().current;  // a copy, since the callback may queue and even read more files
    // Cleared before the callback, so that a request started from within it isn't wiped
    // afterwards.
    queue().current = {};
    if (request.callback) request.callback(&request);
}

void LoadQueue_Advance() {
    LoadQueue& q = queue();
    // If call 1 starts a read, calls 2 and 3 count down and call 4 runs the callback. The same
    // call can then start the next request.
    if (q.passesLeft && !--q.passesLeft) finish();
    // A pause holds back new reads, but the countdown and callback of the present one go on.
    // passesLeft is tested again because it may still be counting.
    if (q.passesLeft || q.paused || q.count <= 0) return;
    q.current = q.waiting[0];
    // Moves the others up by one and so keeps their order, on which LoadQueue_AddLevel relies.
    std::copy(q.waiting + 1, q.waiting + q.count, q.waiting);
    --q.count;
    q.passesLeft = PassesPerLoad;
    start(q.current);
}
