// The place of a drawing packet in memory decides how it's drawn. The game's drawing code marks the ranges that it writes, and the packet walk looks them up.
// Marks belong to one of the two frame buffers and stay until that buffer is filled again.
#pragma once
#include "core/types.h"

enum class RangeSet {
    DepthReadOnly,   // tests depth, writes none
    NoSizeCull,      // triangles larger than the console could draw are drawn
    PreciseOutside,  // precise positions and depth, also outside the range of Gpu_SetPrimBufferBounds
    FlushPoint,      // after each split of the range, the renderer draws all splits that it has deferred until then
    Count
};

void RangeList_Append(RangeSet set, const void* start, const void* end);  // marks [start, end) in the current frame buffer
inline void RangeMark_AddDepthReadOnly(const void* start, const void* end) { RangeList_Append(RangeSet::DepthReadOnly, start, end); }
inline void RangeMark_AddNoSizeCull(const void* start, const void* end) { RangeList_Append(RangeSet::NoSizeCull, start, end); }
inline void RangeMark_AddPreciseOutside(const void* start, const void* end) { RangeList_Append(RangeSet::PreciseOutside, start, end); }  // unused at present
inline void RangeMark_AddFlushPoint(const void* start, const void* end) { RangeList_Append(RangeSet::FlushPoint, start, end); }

// Range of the packets that the frame's level drawing wrote. `start` null: removes the marks of buffer `index` and makes that the current buffer.
void Gpu_SetPrimBufferBounds(int index, const void* start, const void* end);
void Gpu_SetAltMode(int on);  // the level's polygons overlap a little, so that no gaps show

struct PacketPlace {
    bool inBuffer, depthReadOnly, noSizeCull, preciseOutside, flushPoint;
};
PacketPlace Packet_Classify(const void* packet);
