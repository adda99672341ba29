/*
 * Splits a level file into its payload and its pointer map, then follows pointers in the payload
 * with checks. `LevPointerMap_Parse` must run first, because the resolving functions accept a
 * non-null pointer only if its slot was listed in the map. Offsets are relative to the payload,
 * which starts 4 bytes into the file.
 */
#include "tracks/runtime/lev_file.h"

#include "core/file_words.h"
#include "core/refusal.h"
#include "game/engine/formats/level_format.h"

#include <cstdio>

static constexpr u32 RelocatedFrom = 0x10000000;  // pointers from here on were already turned into console addresses

static void listSlot(LevPayload& payload, u32 slot) {
    // Alignment is checked first so that `slot / 4` names exactly one word, which the test for
    // duplicates relies on. A target of 0 passes here, so a listed slot can still hold a null
    // pointer.
    Refuse_If(slot % 4 != 0, "unaligned pointer-map slot");
    Refuse_If(slot > payload.bytes.size() - 4, "pointer-map slot outside retained payload");
    Refuse_If(payload.isPointer[slot / 4], "duplicate pointer-map slot");
    const u32 target = payload.get<u32>(slot);
    if (target >= RelocatedFrom || target >= payload.bytes.size()) {
        char text[80];
        std::snprintf(text, sizeof text, "patched or out-of-range pointer target (slot 0x%lx)", static_cast<unsigned long>(slot));
        throw Refusal(text);
    }
    payload.isPointer[slot / 4] = true;
}

LevPayload LevPointerMap_Parse(Bytes file) {
    Refuse_If(file.size() < 8, "LEV too small");
    const u64 length = wordAt(file, 0);
    // The file holds a length word, the payload, a word with the map's size in bytes, and the map.
    // A payload of 1000 bytes with 3 pointers thus needs 4 + 1000 + 4 + 12 = 1020 bytes. Requiring
    // a whole LevelHeader lets later code read header fields without asking `holds`.
    Refuse_If(length % 4 || length < sizeof(LevelHeader) || length + 8 > file.size(), "invalid LEV pointer-map offset");
    const u64 mapBytes = wordAt(file, 4 + length);
    // Each map entry is a 4-byte slot and no slot may appear twice, so the map can't be longer
    // than the payload.
    Refuse_If(mapBytes % 4 || mapBytes > length, "invalid LEV pointer-map byte count");
    Refuse_If(file.size() != length + mapBytes + 8, "truncated pointer map or trailing LEV bytes");

    LevPayload payload{file.subspan(4, length), std::vector<bool>(length / 4)};
    for (u64 at = length + 8; at < file.size(); at += 4) listSlot(payload, wordAt(file, at));
    return payload;
}

u32 LevPointerMap_Resolve(const LevPayload& payload, u64 slot, u64 size) {
    Refuse_If(!payload.holds(slot, 4), "required pointer slot outside LEV");
    const u32 target = payload.get<u32>(slot);
    // A null pointer passes whatever `size` is, so callers that need the target must test the
    // result for 0.
    Refuse_If(target && !(payload.isListed(slot) && payload.holds(target, size)), "required pointer missing from map or out of range");
    return target;
}

u32 LevPointerMap_ResolveTable(const LevPayload& payload, u64 slot, u64 count, u64 entrySize, const char* refusal) {
    Refuse_If(!payload.holds(slot, 4), refusal);
    const u32 target = payload.get<u32>(slot);
    // A null pointer is accepted only with a count of 0. A pointer that isn't null must be listed
    // and in range even if the table is empty.
    Refuse_If(target ? !payload.isListed(slot) || !payload.holds(target, count * entrySize) : count != 0, refusal);
    return target;
}

LevTable Lev_Instances(const LevPayload& payload) {
    static constexpr u32 Most = 65536;
    const char* const refusal = "invalid instance table";
    const u32 count = payload.get<u32>(offsetof(LevelHeader, instanceCount));
    // Bounds the count before it is multiplied by the entry size and used in callers' loops.
    Refuse_If(count > Most, refusal);
    return {LevPointerMap_ResolveTable(payload, offsetof(LevelHeader, instances), count, sizeof(InstanceDef), refusal), count};
}

u16 Lev_ModelOfInstance(const LevPayload& payload, u64 instance) {
    static constexpr std::size_t IdAt = offsetof(ModelRecord, id);
    const u64 slot = instance + offsetof(InstanceDef, model);
    // A count of 1 refuses an instance without a model, and the size asked for reaches just to the
    // end of the id, the only part read.
    return payload.get<u16>(LevPointerMap_ResolveTable(payload, slot, 1, IdAt + sizeof(u16), "invalid instance model pointer") + IdAt);
}
