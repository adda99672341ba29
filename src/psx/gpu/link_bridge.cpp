/*
 * Translates between host addresses and the short numbers, called tokens, that packets hold as
 * links. Each registered memory range gets a run of tokens, handed out from the top of the token
 * space downwards, and a token's distance from its run's base equals the byte's distance from the
 * range's start. Lookups go through one table in both directions. The same table tells whether
 * memory may be read, which the walk through packet lists relies on.
 */
#include "psx/gpu/link_bridge.h"

#include "core/log.h"

#include <cstdio>
#include <cstdlib>

namespace {
constexpr u32 RegionLimit = 64;
constexpr u32 TokenSpace = 0xF00000;  // Tokens are below this number, and so below the end marker.

struct {
    PsxBridgeRegion region[RegionLimit];
    u32 count, lastHit;
    u32 budget = TokenSpace;  // Tokens below this number are free. The next region gets the highest of them.
} s_bridge;

// One unsigned comparison tests both ends, as an address below `start` wraps to a huge number. For
// 1000 to 1100 (hexadecimal), 1100 gives 100, which isn't below 100, so the end is outside.
bool holds(const PsxBridgeRegion& region, std::uintptr_t address) { return address - region.start < region.end - region.start; }
}  // namespace

// Links written before a reset must not be followed afterwards, since their tokens may go to other
// regions.
void PsxBridge_Reset() {
    s_bridge.count = s_bridge.lastHit = 0;
    s_bridge.budget = TokenSpace;
}

bool PsxBridge_TryRegisterRange(void* start, std::size_t size, u32* tokenBase) {
    // The size is compared in full width before the cast to 32 bits could cut it.
    if (!start || !size || size > TokenSpace || s_bridge.count == RegionLimit) return false;
    // Rounding up keeps each `tokenBase` a multiple of four. A first region of 10 bytes takes 12
    // tokens, EFFFF4 to EFFFFF.
    const u32 tokens = (u32(size) + 3) & ~3u;
    const auto address = reinterpret_cast<std::uintptr_t>(start);
    if (tokens > s_bridge.budget || address + size < address) return false;
    const u32 base = s_bridge.budget - tokens;
    s_bridge.region[s_bridge.count++] = {address, address + size, base, s_bridge.budget};
    s_bridge.budget = base;
    if (tokenBase) *tokenBase = base;
    return true;
}

// For ranges that the program can't do without: a failure ends it here.
void PsxBridge_RegisterRange(const char* name, void* start, std::size_t size) {
    if (PsxBridge_TryRegisterRange(start, size)) return;
    NativeLog_PrintError("[VEK Native] GPU link bridge failed to register %s range start=%p size=%zu\n", name, start, size);
    std::abort();
}

const PsxBridgeRegion* PsxBridge_FindRegion(const void* host) {
    const auto address = reinterpret_cast<std::uintptr_t>(host);
    // `lastHit` is only a hint from the previous search, so its index and range are checked before
    // use.
    if (s_bridge.lastHit < s_bridge.count && holds(s_bridge.region[s_bridge.lastHit], address)) return &s_bridge.region[s_bridge.lastHit];
    for (u32 i = 0; i < s_bridge.count; ++i)
        if (holds(s_bridge.region[i], address)) {
            s_bridge.lastHit = i;
            return &s_bridge.region[i];
        }
    return nullptr;
}

[[noreturn, gnu::cold, gnu::noinline]] static void stopWithoutToken(const void* host, const void* caller) {
    NativeLog_PrintError("[VEK Native] GPU link bridge has no token for host pointer %p (caller %p); registered ranges:\n", host, caller);
    for (u32 i = 0; i < s_bridge.count; ++i)
        NativeLog_PrintError("  %p..%p\n", reinterpret_cast<void*>(s_bridge.region[i].start), reinterpret_cast<void*>(s_bridge.region[i].end));
    std::abort();
}

u32 PsxBridge_TokenForHostPointer(const void* host) {
    const PsxBridgeRegion* region = PsxBridge_FindRegion(host);
    // The return address is taken here rather than in `stopWithoutToken`, so the message names the
    // code that asked for the token.
    if (!region) stopWithoutToken(host, __builtin_return_address(0));
    return region->tokenBase + u32(reinterpret_cast<std::uintptr_t>(host) - region->start);
}

void* PsxBridge_HostPointerForToken(u32 link) {
    const u32 token = link & OtEnd;
    for (u32 i = 0; i < s_bridge.count; ++i) {
        const PsxBridgeRegion& region = s_bridge.region[i];
        // Rounding can leave up to three tokens behind a region's last byte, so a pointer from
        // here needs a range check before it is read.
        if (token >= region.tokenBase && token < region.tokenEnd) return reinterpret_cast<void*>(region.start + (token - region.tokenBase));
    }
    return nullptr;
}

bool PsxBridge_IsRegistered(const void* host) { return PsxBridge_FindRegion(host) != nullptr; }

bool PsxBridge_RangeIsRegistered(const void* host, std::size_t length) {
    const PsxBridgeRegion* region = length ? PsxBridge_FindRegion(host) : nullptr;
    // Comparing with the bytes left in the region avoids an overflow of `host + length`. The range
    // has to lie in one region, even if another follows directly.
    return region && length <= region->end - reinterpret_cast<std::uintptr_t>(host);
}

u32 Packet_ReadWord(const u32* packet, int index) {
    const std::uintptr_t word = reinterpret_cast<std::uintptr_t>(packet) + std::uintptr_t(index) * 4;
    const u32* const at = reinterpret_cast<const u32*>(word);
    // Misaligned or unregistered words read as FFFFFFFF, so messages can describe a damaged packet
    // without touching its memory.
    return word % 4 == 0 && PsxBridge_RangeIsRegistered(at, 4) ? *at : 0xFFFFFFFF;
}
