// Makes lists of drawing packets for tests.
#pragma once
#include "psx/gpu/draw_splits.h"
#include "psx/gpu/gpu_state.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gpu/packets.h"

#include <algorithm>
#include <span>
#include <vector>

// Only `x` needs the mask, because the sign bits of a negative `y` leave at the top: Xy(-1000, 0)
// is 0x0000FC18.
constexpr u32 Xy(int x, int y) { return u32(x & 0xFFFF) | u32(y) << 16; }
constexpr u32 Uv(int u, int v, u32 upper = 0) { return u32(u | v << 8) | upper << 16; }

// The reset makes this memory the only registered range, so two lists can't be in use at once.
inline void PacketList_Register(std::span<u32> memory) {
    PsxBridge_Reset();
    PsxBridge_RegisterRange("packets", memory.data(), memory.size_bytes());
}

class PacketList {
public:
    explicit PacketList(std::size_t words = 65536) : m_own(words), m_memory(m_own) { PacketList_Register(m_memory); }
    explicit PacketList(std::span<u32> memory) : m_memory(memory) { PacketList_Register(m_memory); }
    ~PacketList() { PsxBridge_Reset(); }
    PacketList(const PacketList&) = delete;
    PacketList& operator=(const PacketList&) = delete;

    // Each packet starts with a tag: its length in the top byte and the end mark below. The packet
    // before it then gets a link in place of its end mark. The caller must leave room for one word
    // more than it passes.
    u32* add(const std::vector<u32>& words) {
        u32* const packet = &m_memory[m_used];
        m_used += 1 + words.size();
        *packet = OtEnd | u32(words.size()) << 24;
        std::copy(words.begin(), words.end(), packet + 1);
        if (m_last) link(m_last, packet);
        return m_last = packet;
    }
    static void link(u32* from, const u32* to) { *from = (*from & ~OtEnd) | PsxBridge_TokenForHostPointer(to); }
    const u32* first() const { return m_memory.data(); }
    u32* end() { return m_memory.data() + m_memory.size(); }
    std::size_t used() const { return m_used; }
    // The old words stay in memory, so `first` shows the old list until the next `add`.
    void clear() {
        m_used = 0;
        m_last = nullptr;
    }

private:
    // Must stand before `m_memory`, which is initialised as a view of it.
    std::vector<u32> m_own;
    std::span<u32> m_memory;
    std::size_t m_used = 0;
    u32* m_last = nullptr;
};

inline void PacketList_ShowPicture(int width = 512, int height = 216) {
    g_gpuState = {};
    for (i16(*const rect)[4] : {&g_gpuState.draw.clip, &g_gpuState.display.display}) {
        (*rect)[2] = i16(width);
        (*rect)[3] = i16(height);
    }
    g_gpuState.draw.drawToDisplay = 1;
    g_packet = {};
    Gpu_ResetBatch();
}
