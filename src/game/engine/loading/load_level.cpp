// Loads levels and other files of the game archive.
#include "core/ids/archive.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "core/notice.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/level_places.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/bigfile.h"
#include "game/engine/loading/load_queue.h"
#include "game/engine/loading/reloc_map.h"
#include "game/engine/mempack.h"
#include "psx/disc/assets.h"
#include "psx/disc/read_ahead.h"
#include "psx/fixed_blocks.h"
#include "psx/spu/audio.h"

#include <algorithm>

using namespace ids;

static constexpr u32 PointerMapSize = fixed_blocks::Placed.block[fixed_blocks::PointerMap].size;

// Part 0 holds the textures and part 1 the level's data. Part 2 is the pointer map, for levels
// with a separate one.
i32 Level_ArchiveIndex(i32 level, Archive::RaceFiles variant, i32 part) { return Archive::level(level, variant) + part; }

// While one hub runs, the next hub can be loaded into the other memory.
static constexpr int FirstMemory = 1, Memories = 2;

static void noteHubMemory() {
    // Memories 1 and 2 become indexes 0 and 1. Any other memory isn't noted.
    const int memory = Globals().mempackNumber - FirstMemory;
    if (memory >= 0 && memory < Memories) Globals().hubPacks.inMemory[memory] = Globals().levelHeader;
}

static LevelHeader* levelIn(const LoadRequest* request) { return request->destination.as<LevelHeader>(); }

static bool isCustom() { return CustomTrack_LevelIdOrCustom() == ReportedLevelCustom; }

// After a refusal GameGlobals::levelHeader is null.
static void enterLevel() {
    GameGlobals& g = Globals();
    // Stands if levelHeader is null, which happens when a custom level file would leave too little
    // memory.
    GateVerdict verdict = {"The level is too large.", {}};
    if (g.levelHeader) {
        const LevelData level = LevelData_Of(g.levelHeader);
        // The header is arranged before the gate judges the level.
        Level_ArrangeHeader(level, g_levelPlaces);
        verdict = LevelGate_Pass(level, isCustom() || isDrivenLevel(Game().levelId));
    }
    for (const std::string& part : verdict.leftOut) NativeLog_Print("[VEK] Level %d: damaged, left out: %s\n", Game().levelId, part.c_str());
    // Parts left out are just logged and the level still runs. A refusal drops the whole level.
    if (!verdict.refusal) return;
    Notice_Print("%s It comes from %s.\n", verdict.refusal, isCustom() ? "a custom track" : Assets_SourceOf("BIGFILE.BIG").c_str());
    g.levelHeader = nullptr;
}

// The pointers already work here, since LoadQueue_LoadRamFile has applied the file's own map. So
// the level can be entered at once.
static void onLevelFile(LoadRequest* request) {  // for a level file with its own pointer map
    Globals().levelHeader = levelIn(request);
    enterLevel();
    Globals().loaderBusy = 0;
}

// for a level file whose pointer map is the archive's next file
static void onLevelData(LoadRequest* request) { Globals().levelHeader = levelIn(request); }

static void onLevelPointerMap(LoadRequest* request) {
    GameGlobals& g = Globals();
    const u32* const map = request->destination.as<u32>();
    // Without a level there is nothing to relocate, but enterLevel below must still run to report
    // the refusal.
    if (g.levelHeader && request->size >= 4) {
        // The first word of the map is its length in bytes. It's cut to what was really read, so a
        // wrong length can't lead beyond the file.
        const Bytes offsets(reinterpret_cast<const u8*>(map + 1), std::min(map[0], request->size - 4));
        const std::vector<u32> pointers = Pointers_KeepSound(LevelData_Of(g.levelHeader).bytes, offsets);
        // Must happen before enterLevel, which follows the level's pointers.
        Asset_RelocatePointers(g.levelHeader.get(), pointers.data(), u32(pointers.size()));
        RelocMap_Record(g.levelHeader.get(), pointers.data(), i32(pointers.size()));
    }
    enterLevel();
    noteHubMemory();
    // A hub loaded in the background has left its own memory selected. This returns to the memory
    // of the running level, after noteHubMemory has used the number of the other.
    MemPack_Select(Game().levelMemoryIndex);
    g.loaderBusy = 0;
}

[[noreturn]] static void stopAtLargeMap(const char* context, u32 size) {
    NativeLog_PrintError("FATAL: PTR read exceeds native scratch capacity (context=%s payload=%u physical=%u capacity=%u)\n", context, size,
                         (size + 2047) & ~2047u, PointerMapSize);
    std::abort();
}

// A null archive means the main one. An index that isn't listed gives 0 instead of stopping here;
// the read of that file stops the program later.
static u32 sizeOf(const ArchiveDirectory* archive, i32 fileIndex) {
    if (!archive) archive = Globals().bigfile;
    return fileIndex >= 0 && u32(fileIndex) < archive->entryCount ? archive->entries()[fileIndex].size : 0;
}

// The queue keeps its order, so the textures come first, then the level's data, then its pointer
// map. On false the queue was full, and parts added before that stay in it.
bool LoadQueue_AddLevel(const ArchiveDirectory* archive, i32 level, Archive::RaceFiles variant, const char* context) {
    const i32 first = Level_ArchiveIndex(level, variant, 0);
    bool queued = LoadQueue_Add(archive, LoadKind::Vram, first, nullptr, nullptr);
    if (Archive::levelFiles(level) == 2) {
        queued = queued && LoadQueue_Add(archive, LoadKind::Memory, first + 1, nullptr, callback<onLevelFile>);
    } else {
        const u32 mapSize = sizeOf(archive, first + 2);
        // The map goes to a block of fixed size, so it's measured before it's queued.
        if (mapSize > PointerMapSize) stopAtLargeMap(context, mapSize);
        void* const map = &FixedBlock_As<u8, fixed_blocks::PointerMap>();
        // onLevelData has to run before onLevelPointerMap, which finds the level to relocate
        // through levelHeader.
        queued = queued && LoadQueue_Add(archive, LoadKind::Memory, first + 1, nullptr, callback<onLevelData>) &&
                 LoadQueue_Add(archive, LoadKind::Buffer, first + 2, map, callback<onLevelPointerMap>);
    }
    // The callback for the level's last file sets this back to 0.
    if (queued) Globals().loaderBusy = 1;
    return queued;
}

// The slot stays selected afterwards, so files loaded next are placed in it.
static void emptyMemory(i32 slot) {
    MemPack_Select(slot);
    MemPack_ClearLow();
}

bool Level_IsAtHand(i32 level) {
    if (Audio_IsQueuedMode()) return true;  // a recorded run may not depend on the drive's speed
    const ArchiveDirectory& archive = *Globals().bigfile;
    std::vector<DiscExtent> parts;
    // Gathers the places of all files of the level, since one that still has to be fetched would
    // hold up the load.
    for (i32 file = Archive::level(level); file < Archive::level(level) + Archive::levelFiles(level); ++file)
        if (u32(file) < archive.entryCount) parts.push_back({u32(archive.entries()[file].sector), archive.entries()[file].size});
    return Archive_IsAtHand(parts);
}

void LoadQueue_AddHubBackground(const ArchiveDirectory* archive, i32 level, i32 slot) {
    // Does nothing for a slot other than 1 or 2, or if the slot already holds this hub or is
    // loading it. So repeated calls don't start the load again.
    if (slot < FirstMemory || slot >= FirstMemory + Memories || Game().levelMemoryLevels[slot - FirstMemory] == level) return;
    emptyMemory(slot);
    const bool queued = LoadQueue_AddLevel(archive, level, Archive::RaceFiles::OnePlayer, "hub background PTR");
    Game().levelMemoryLevels[slot - FirstMemory] = i16(queued ? level : -1);  // -1: the queue was full; the next call for this hub tries again
}

i32 Hub_VariantForLevel() { return Game().levelId == Level::PrismHollow || Game().levelId == Level::FrostfenReach ? 2 : 1; }

static void onExtraFile(LoadRequest*) { Globals().extraFileReady = 1; }

void LoadQueue_AddLevelData() {
    // Rounded up to whole sectors, because a read into a given buffer writes whole sectors.
    const u32 size = (sizeOf(nullptr, Archive::MenuExtra) + 2047) & ~2047u;
    // Cleared before the request is queued, so a 1 from an earlier load isn't taken for this one.
    Globals().extraFileReady = 0;
    LoadQueue_Add(nullptr, LoadKind::Buffer, Archive::MenuExtra, AllocMem(i32(size)), callback<onExtraFile>);
}

// Takes the first set of four that contains neither given character, and fills the seats from
// FirstSeat on with it. For characters 0 and 4 the first four sets drop out, so {1, 2, 3, 5} at
// index 4 is used and PackTwoPlayers0 + 4 is loaded. The order of Sets must therefore match that
// of the packs in the archive.
void LoadQueue_AddCharacterSet(const ArchiveDirectory* archive, i32 characterA, i32 characterB, LoadDone whenDone) {
    static constexpr i16 Sets[][4] = {{6, 4, 2, 3}, {0, 6, 3, 5}, {0, 6, 1, 2}, {0, 6, 4, 7}, {1, 2, 3, 5}, {4, 7, 3, 5}, {4, 7, 1, 2}};
    static constexpr int FirstSeat = 2;
    const auto isFree = [&](const i16(&set)[4]) { return std::none_of(set, set + 4, [&](i16 c) { return c == characterA || c == characterB; }); };
    const auto* const set = std::find_if(std::begin(Sets), std::end(Sets), isFree);
    // Without a free set nothing is queued, and whenDone isn't called.
    if (set == std::end(Sets)) return;
    std::copy(*set, *set + 4, Globals().characterIds + FirstSeat);
    LoadQueue_Add(archive, LoadKind::Memory, Archive::PackTwoPlayers0 + i32(set - Sets), nullptr, whenDone);
}
