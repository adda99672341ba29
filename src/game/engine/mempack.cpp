/*
 * Hands out level memory from both ends of an arena: low blocks grow up from firstFree, high
 * blocks grow down from highEnd, and the gap between them is what is free. Every allocation works
 * on the pack that MemPack_Select chose last, so a pack must be selected and initialised first.
 * Blocks aren't freed singly: the low end falls back to a bookmark or to the start, the high end
 * to its reset point.
 */
#include "game/engine/mempack.h"

#include "core/crash.h"
#include "core/log.h"
#include "game/engine/game_globals.h"
#include "psx/console_space.h"

#include <cstdlib>
#include <cstring>
#include <iterator>

static MemPack& current() { return *Globals().currentMempack; }
static char* bytes(Ptr<void> address) { return address.as<char>(); }
// Rounds up to whole 32-bit words, so that the next block stays aligned: 5 becomes 8, and 8 stays
// 8.
static i32 wordsUp(i32 size) { return (size + 3) & ~3; }

MemPackLayout MemPackNative_Get() {
    const auto host = [](u32 address) { return static_cast<unsigned char*>(PsxSpace_ToHost(address)); };
    return {host(SpawnReserveAddress), host(MemPackStart), host(MemPackEnd), MemPackSize, MemPackBackingSize};
}

void MemPack_InitNative() {
    const MemPackLayout layout = MemPackNative_Get();
    std::memset(layout.base, 0, layout.backingSize);
    // MemPack_Init writes through the current pack, so one has to be selected by now.
    if (!Globals().currentMempack) MemPack_Select(0);
    MemPack_Init(layout.arenaStart, i32(layout.arenaSize));
    // MemPack_Init has just set highEnd to the end of the arena; it doesn't touch highReset, so
    // MemPack_ClearHigh depends on this line.
    current().highReset = current().highEnd;
    current().memoryEnd = layout.memoryEnd;
    NativeLog_Print("[VEK] MEMPACK native backing: base=%p\n", static_cast<void*>(layout.base));
    NativeLog_Print("[VEK] MEMPACK native arena: start=%p size=%08x end=%p\n", static_cast<void*>(layout.arenaStart), layout.arenaSize,
                    current().highReset.get());
}

void MemPack_Select(i32 index) {
    Globals().currentMempack = &MemPack_All().pack[index];
    Globals().mempackNumber = i16(index);
}

void MemPack_Init(void* start, i32 size) {
    MemPack& pack = current();
    pack.size = size;
    pack.start = pack.firstFree = start;
    pack.highEnd = pack.memoryEnd = static_cast<char*>(start) + size;
    pack.bookmarkCount = 0;
}

i32 MemPack_FreeBytes() { return i32(bytes(current().highEnd) - bytes(current().firstFree)); }

static void requireFree(const char* name, i32 size) {
    const i32 left = MemPack_FreeBytes();
    // The unsigned comparison also refuses a negative size, since -4 turns into 0xFFFFFFFC. A
    // negative rest needs its own test, because it would look huge.
    if (left < 0 || u32(size) > u32(left)) ApMempack_Exhausted(name, size);
}

void* AllocMem(i32 size) {
    requireFree("AllocMem", size);
    MemPack& pack = current();
    void* const data = pack.firstFree;
    pack.lastSize = wordsUp(size);
    pack.firstFree = bytes(pack.firstFree) + pack.lastSize;
    return data;
}

void* AllocHighMem(i32 size) {
    requireFree("AllocHighMem", size);
    MemPack& pack = current();
    pack.lastSize = wordsUp(size);
    pack.highEnd = bytes(pack.highEnd) - pack.lastSize;
    return pack.highEnd;
}

// Resizes the newest low block in place and returns its new end, not its start. With lastSize 8, a
// size of 13 is rounded to 16 and firstFree moves on by 8; a smaller size moves it back.
// AllocHighMem also sets lastSize, so call this only while the newest block is a low one.
void* MemPack_ReallocLast(i32 size) {
    MemPack& pack = current();
    const i32 growth = wordsUp(size) - pack.lastSize;
    if (growth > 0) requireFree("MemPack_ReallocLast", growth);
    pack.lastSize += growth;
    pack.firstFree = bytes(pack.firstFree) + growth;
    return pack.firstFree;
}

void MemPack_ClearLow() {
    current().firstFree = current().start;
    // The bookmarks would point into memory that has just been given up.
    current().bookmarkCount = 0;
}

void MemPack_ClearHigh() {
    MemPack& pack = current();
    const bool isOwn = bytes(pack.highReset) > bytes(pack.start) && bytes(pack.highReset) <= bytes(pack.memoryEnd);
    pack.highEnd = isOwn ? pack.highReset : pack.memoryEnd;  // highReset may still belong to an older pack
}

i32 MemPack_PushBookmark() {
    MemPack& pack = current();
    // When the table is full nothing is stored, and the index returned is one that
    // MemPack_RestoreBookmark ignores.
    if (pack.bookmarkCount == i32(std::size(pack.bookmark))) return pack.bookmarkCount;
    pack.bookmark[pack.bookmarkCount] = pack.firstFree;
    return pack.bookmarkCount++;
}

void MemPack_PopBookmark() {
    MemPack& pack = current();
    if (pack.bookmarkCount > 0) pack.firstFree = pack.bookmark[--pack.bookmarkCount];
}

void MemPack_RestoreBookmark(i32 index) {
    MemPack& pack = current();
    // -1: no level has been loaded yet; 16: all bookmarks were taken
    if (index < 0 || index >= i32(std::size(pack.bookmark))) return;
    // Drops this bookmark along with all later ones; the next push uses its place again.
    pack.bookmarkCount = index;
    pack.firstFree = pack.bookmark[index];
}

// Doesn't return, so the allocators above never hand out null for lack of space.
void ApMempack_Exhausted(const char* name, i32 need) {
    ApLog_Print("[AP MEMPACK] %s exhausted: need=%d free=%d pack=%d\n", name, need, MemPack_FreeBytes(), current().size);
    CrashReport_FromTerminate("memory pack exhausted");
    std::abort();
}
