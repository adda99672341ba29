// Marks on ranges of memory, which decide how the drawing packets there are drawn.
#pragma once
#include "core/types.h"

enum class RangeSet {
    DepthReadOnly,   // for translucent polygons: these test the depth, but don't write it
    NoSizeCull,      // draws even triangles that are too large for the console
    PreciseOutside,  // packets outside the level's range take part in the depth test, too
    // translucent polygons that come before a marked packet are usually drawn before that packet, not after the whole level
    FlushPoint,
    Count
};

void RangeList_Append(RangeSet set, const void* start, const void* end);
inline void RangeMark_AddDepthReadOnly(const void* start, const void* end) { RangeList_Append(RangeSet::DepthReadOnly, start, end); }
inline void RangeMark_AddNoSizeCull(const void* start, const void* end) { RangeList_Append(RangeSet::NoSizeCull, start, end); }
// At present only tests set this mark.
inline void RangeMark_AddPreciseOutside(const void* start, const void* end) { RangeList_Append(RangeSet::PreciseOutside, start, end); }
inline void RangeMark_AddFlushPoint(const void* start, const void* end) { RangeList_Append(RangeSet::FlushPoint, start, end); }

// Sets where the packets that draw the level are. `start` null: removes the marks of packet buffer `index` and makes that buffer the current one.
void Gpu_SetPrimBufferBounds(int index, const void* start, const void* end);
// For levels with bit 31 in their flags: polygons overlap a little, so that no gaps show, and blending and depth tests differ in places.
void Gpu_SetAltMode(int on);

struct PacketPlace {
    bool inBuffer, depthReadOnly, noSizeCull, preciseOutside, flushPoint;
};
PacketPlace Packet_Classify(const void* packet);
