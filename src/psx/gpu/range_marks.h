// The place of a drawing packet in memory decides how it's drawn. The game's drawing code marks the ranges that it writes, and the packet walk looks them up.
// Marks belong to one of the two packet buffers and stay until the game begins to fill that buffer again.
#pragma once
#include "core/types.h"

enum class RangeSet {
    DepthReadOnly,   // for translucent polygons: nearer things hide them, but they hide nothing behind them
    NoSizeCull,      // for polygons next to the camera: draws even triangles that are too large for the console
    PreciseOutside,  // packets get precise positions and depth even outside the level's range (Gpu_SetPrimBufferBounds)
    // the level's translucent polygons are normally drawn after the whole level; those that come before a packet of this range are drawn directly after that
    // packet's split (DrawSplit). No effect while g_gpuState.altMode is 1
    FlushPoint,
    Count
};

void RangeList_Append(RangeSet set, const void* start, const void* end);  // marks [start, end) in the current packet buffer
inline void RangeMark_AddDepthReadOnly(const void* start, const void* end) { RangeList_Append(RangeSet::DepthReadOnly, start, end); }
inline void RangeMark_AddNoSizeCull(const void* start, const void* end) { RangeList_Append(RangeSet::NoSizeCull, start, end); }
// the game doesn't use this function at present
inline void RangeMark_AddPreciseOutside(const void* start, const void* end) { RangeList_Append(RangeSet::PreciseOutside, start, end); }
inline void RangeMark_AddFlushPoint(const void* start, const void* end) { RangeList_Append(RangeSet::FlushPoint, start, end); }

// Sets the range of the packets that draw the level in this frame. `start` null: removes the marks of packet buffer `index` and makes that buffer the current
// one.
void Gpu_SetPrimBufferBounds(int index, const void* start, const void* end);
// For levels with bit 31 in their flags: polygons overlap a little, so that no gaps show, and blending and depth tests differ in places.
void Gpu_SetAltMode(int on);

struct PacketPlace {
    bool inBuffer, depthReadOnly, noSizeCull, preciseOutside, flushPoint;
};
PacketPlace Packet_Classify(const void* packet);
