/*
 * Remembers marked address ranges for two packet buffers and looks up which marks apply to a
 * packet. `Gpu_SetPrimBufferBounds` with a null start empties one buffer's lists and directs later
 * `RangeList_Append` calls there; with real bounds it says where that buffer's level packets lie.
 * `Packet_Classify` searches both buffers, so marks of the one that isn't current still count.
 */
#include "psx/gpu/range_marks.h"

#include "psx/gpu/gpu_state.h"

#include <algorithm>

namespace {
struct Range {
    std::uintptr_t start, end;
};

class RangeList {
public:
    void clear() { m_count = 0; }

    void append(Range range) {
        if (range.start >= range.end) return;
        // Ranges that touch are joined, which also works when the list is full; a new entry past
        // 512 is dropped.
        Range* const last = m_count ? &m_range[m_count - 1] : nullptr;
        if (last && last->end == range.start) {
            last->end = range.end;
        } else if (m_count < Limit) {
            // The first range sets this afresh, so `clear` needn't. A range that starts before the
            // last one's end makes it false until the list is emptied.
            m_ascending = !last || (m_ascending && range.start > last->end);
            m_range[m_count++] = range;
        }
    }

    bool holds(std::uintptr_t address) const {
        if (!m_count) return false;
        const Range* const end = m_range + m_count;
        // Below `start` the unsigned difference wraps to a huge number, so one comparison tests
        // both ends.
        if (!m_ascending) return std::any_of(m_range, end, [=](const Range& r) { return address - r.start < r.end - r.start; });
        // The drawing code mostly writes packets forward in memory, so most lists are sorted.
        const Range* const next = std::upper_bound(m_range, end, address, [](std::uintptr_t a, const Range& r) { return a < r.start; });
        // `next[-1]` is the last range that starts at or before the address: with 100-200 and
        // 300-400, address 250 fails at 200.
        return next != m_range && address < next[-1].end;
    }

private:
    static constexpr int Limit = 512;
    Range m_range[Limit];
    int m_count = 0;
    bool m_ascending = true;
};

struct FrameMarks {
    RangeList list[int(RangeSet::Count)];
    Range bounds;
};
FrameMarks s_frames[2];
int s_current;

std::uintptr_t addressOf(const void* p) { return reinterpret_cast<std::uintptr_t>(p); }

bool isIn(RangeSet set, std::uintptr_t address) {
    return std::any_of(s_frames, s_frames + 2, [=](const FrameMarks& frame) { return frame.list[int(set)].holds(address); });
}

}  // namespace

void RangeList_Append(RangeSet set, const void* start, const void* end) { s_frames[s_current].list[int(set)].append({addressOf(start), addressOf(end)}); }

void Gpu_SetPrimBufferBounds(int index, const void* start, const void* end) {
    if (index != 0 && index != 1) return;
    // A null `start` makes both bounds 0, so no address lies inside.
    s_frames[index].bounds = {addressOf(start), addressOf(start ? end : nullptr)};
    if (start) return;
    for (RangeList& list : s_frames[index].list) list.clear();
    s_current = index;
}

void Gpu_SetAltMode(int on) { g_gpuState.altMode = on != 0; }

PacketPlace Packet_Classify(const void* packet) {
    const std::uintptr_t address = addressOf(packet);
    PacketPlace place = {};
    place.inBuffer = std::any_of(s_frames, s_frames + 2, [=](const FrameMarks& f) { return address >= f.bounds.start && address < f.bounds.end; });
    place.preciseOutside = isIn(RangeSet::PreciseOutside, address);
    if (place.inBuffer) {
        place.depthReadOnly = isIn(RangeSet::DepthReadOnly, address);
        place.noSizeCull = isIn(RangeSet::NoSizeCull, address);
    } else {
        place.flushPoint = !g_gpuState.altMode && isIn(RangeSet::FlushPoint, address);
    }
    return place;
}
