// Where a drawing packet lies in memory tells how it is drawn. The game's drawers mark the ranges that they write, the packet walk asks.
// Marks belong to one of the two frame buffers and live until that buffer is built anew.
#pragma once
#include "core/types.h"

enum class RangeSet {
    DepthReadOnly,   // tests depth, writes none
    NoSizeCull,      // triangles larger than the console could draw are drawn
    PreciseOutside,  // precise positions and depth although the packet lies outside the frame's bounds
    FlushPoint,      // deferred splits before it are drawn here
    Count
};

void RangeList_Append(RangeSet set, const void* start, const void* end);  // [start, end), of the current frame buffer
inline void RangeMark_AddDepthReadOnly(const void* start, const void* end) { RangeList_Append(RangeSet::DepthReadOnly, start, end); }
inline void RangeMark_AddNoSizeCull(const void* start, const void* end) { RangeList_Append(RangeSet::NoSizeCull, start, end); }
inline void RangeMark_AddPreciseOutside(const void* start, const void* end) { RangeList_Append(RangeSet::PreciseOutside, start, end); }
inline void RangeMark_AddFlushPoint(const void* start, const void* end) { RangeList_Append(RangeSet::FlushPoint, start, end); }

// The packets that the frame's level drawing wrote; null empties the buffer's marks, and later ones belong to it.
void Gpu_SetPrimBufferBounds(int index, const void* start, const void* end);
void Gpu_SetAltMode(int on);  // the level's polygons overlap a little, so that no gaps show

struct PacketPlace {
    bool inBuffer, depthReadOnly, noSizeCull, preciseOutside, flushPoint;
};
PacketPlace Packet_Classify(const void* packet);
