/*
 * Remembers for one frame which precise point belongs to an integer vertex or screen position in
 * the console's memory. Screen positions inside the window have one entry for each word, reached
 * by index; the others, and the vertices, go to hash tables. `PrecisionCache_FindXY` and
 * `PrecisionCache_LookupVertex` compare the integers that the caller passes with those of the
 * entry, so an address that has since got other integers yields no fractions.
 * `PrecisionCache_BeginFrame` moves the frame stamp on, which outdates the old entries without
 * clearing memory.
 */
#include "psx/gte/precision_cache.h"
#include "psx/console_ptr.h"
#include "psx/gte/pgeo.h"
#include <algorithm>
#include <bit>
#include <cstdlib>

// Both stamps start at 1 because the tables begin zeroed, and an entry with stamp 0 must count as
// free.
u32 PrecisionCache_FrameStamp = 1;
u32 PrecisionCache_MatrixStamp = 1;

namespace {

// Entries last for one frame. A search ends at the first free slot, so an invalid entry must keep its slot until the next frame.
template <class Entry, u32 Slots, u32 MostNew> class FrameTable {
public:
    Entry* find(u32 key) {
        Entry& slot = probe(key);
        return slot.stamp == PrecisionCache_FrameStamp ? &slot : nullptr;
    }
    // Null once `MostNew` keys were added in this frame. Both tables set that limit to half of
    // their slots, so `probe` meets a free slot and ends. A new entry counts for nothing until the
    // caller sets `valid`.
    Entry* findOrCreate(u32 key) {
        Entry& slot = probe(key);
        if (slot.stamp == PrecisionCache_FrameStamp) return &slot;
        if (created == MostNew) return nullptr;
        created++;
        slot.key = key;
        slot.stamp = PrecisionCache_FrameStamp;
        slot.valid = 0;
        return &slot;
    }
    void beginFrame() { created = 0; }

private:
    Entry& probe(u32 key) {
        // The top bits of the product pick the slot: with 16384 slots `countr_zero` gives 14, and
        // the shift is 18. `Slots` must be a power of two.
        u32 i = key * 0x9E3779B9u >> (32 - std::countr_zero(Slots));
        while (slots[i].stamp == PrecisionCache_FrameStamp && slots[i].key != key) i = (i + 1) % Slots;
        return slots[i];
    }

    Entry slots[Slots];
    u32 created;
};

struct SideEntry {
    u32 key;
    PreciseScreenEntry screen;
    u32 stamp;
    u32 valid;
};

struct Window {  // precise positions for the buffers of drawing packets: one entry for each word
    u32 start, length;
    PreciseScreenEntry* entries;

    // One unsigned comparison checks both ends, as a key below `start` wraps to a huge number.
    // With start 0x1000 and length 0x100, key 0x1008 gives entry 2 and key 0xFFC gives null.
    PreciseScreenEntry* find(u32 key) const { return key - start < length ? &entries[(key - start) / 4] : nullptr; }
};

FrameTable<PreciseVertexEntry, 16384, 8192> PrecisionCache_Vertices;
FrameTable<SideEntry, 32768, 16384> PrecisionCache_ScreenSide;
Window window;

u32 preciseKey(const void* address) { return console_ptr::key(address); }
u32 nextStamp(u32 stamp) { return stamp + 1 ? stamp + 1 : 1; }

}  // namespace

void PrecisionCache_BeginFrame() {
    PrecisionCache_FrameStamp = nextStamp(PrecisionCache_FrameStamp);
    PrecisionCache_MatrixStamp = nextStamp(PrecisionCache_MatrixStamp);
    PrecisionCache_Vertices.beginFrame();
    PrecisionCache_ScreenSide.beginFrame();
    Pgeo_BeginFrame();
}

bool PrecisionCache_SetWindow(const void* start, u32 length) {
    const u32 key = preciseKey(start);
    length = key ? length & ~3u : 0;
    if (key == window.start && length == window.length) return true;
    std::free(window.entries);
    // `calloc` leaves stamp 0 in the entries, so none of them passes for one of the present frame.
    window = {key, length, static_cast<PreciseScreenEntry*>(std::calloc(length / 4, sizeof(PreciseScreenEntry)))};
    if (!window.entries) window = {};
    return window.entries != nullptr;
}

void PrecisionCache_StoreXY(const void* address, float x, float y, float depth, u32 check) {
    const u32 key = preciseKey(address);
    const PreciseScreenEntry entry{x, y, depth, check, PrecisionCache_FrameStamp};
    if (PreciseScreenEntry* direct = window.find(key)) {
        *direct = entry;
    } else if (SideEntry* side = key ? PrecisionCache_ScreenSide.findOrCreate(key) : nullptr) {
        side->screen = entry;
        side->valid = 1;
    }
}

// Looks up without creating, so clearing an unknown address takes no slot.
void PrecisionCache_ClearXY(const void* address) {
    const u32 key = preciseKey(address);
    if (PreciseScreenEntry* direct = window.find(key)) {
        direct->stamp = 0;
    } else if (SideEntry* side = PrecisionCache_ScreenSide.find(key)) {
        side->valid = 0;
    }
}

const PreciseScreenEntry* PrecisionCache_FindXY(const void* address, u32 check) {
    const u32 key = preciseKey(address);
    const PreciseScreenEntry* found = window.find(key);
    if (!found) {
        const SideEntry* side = PrecisionCache_ScreenSide.find(key);
        if (!side || !side->valid) return nullptr;
        found = &side->screen;
    }
    return found->stamp == PrecisionCache_FrameStamp && found->check == check ? found : nullptr;
}

void PrecisionCache_CopyXY(const void* target, const void* source, u32 word) {
    const PreciseScreenEntry* found = PrecisionCache_FindXY(source, word);
    // Without this, an older entry at the target with the same integers would lend its fractions
    // to the copied position.
    if (!found) return PrecisionCache_ClearXY(target);
    PrecisionCache_StoreXY(target, found->x, found->y, found->depth, word);
}

PreciseVertexEntry* PrecisionCache_Lookup(const void* address, bool create) {
    const u32 key = preciseKey(address);
    if (!key) return nullptr;
    return create ? PrecisionCache_Vertices.findOrCreate(key) : PrecisionCache_Vertices.find(key);
}

bool PrecisionCache_LookupVertex(const void* address, const i16 vertex[3], float out[3]) {
    const PreciseVertexEntry* entry = PrecisionCache_Lookup(address, false);
    if (entry && entry->valid && entry->x == vertex[0] && entry->y == vertex[1] && entry->z == vertex[2]) {
        out[0] = entry->fx;
        out[1] = entry->fy;
        out[2] = entry->fz;
        return true;
    }
    std::copy_n(vertex, 3, out);
    return false;
}

void PrecisionCache_StoreVertex(const void* address, const i16 vertex[3], const float precise[3]) {
    // The new value takes over the entry's own key and stamp, by which the table finds the slot.
    // If the table is full, the vertex just stays without fractions.
    PreciseVertexEntry* entry = PrecisionCache_Lookup(address, true);
    if (!entry) return;
    *entry = {entry->key, vertex[0], vertex[1], vertex[2], 0, precise[0], precise[1], precise[2], entry->stamp, 1};
}

void PrecisionCache_InvalidateVertex(const void* address) {
    if (PreciseVertexEntry* entry = PrecisionCache_Lookup(address, false)) entry->valid = 0;
}
