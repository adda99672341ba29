// Text dumps for developers: polygons of chosen frames, and the last seconds of the player's kart.
#pragma once
#include "core/dev_tools.h"
#include "core/types.h"

#include <cstdio>

std::FILE* DevDump_OpenPolysFile();  // null if this frame isn't dumped, or the file can't be made

// Names a range of memory until the frame ends, so that the dump can say where a polygon comes from.
void DevDump_NoteRange(const void* start, const void* end, const char* name);
const char* DevDump_FindRange(const void* address);  // name of the smallest range that contains the address; null: none
void DevDump_TagRange(const void* start, const void* end, int tag);
int DevDump_TagOf(const void* address);  // -1: the address has no tag

struct KartSample {
    i32 raceMs, x, y, z, speed, velocityX, velocityY, velocityZ, reserves, air, kart, angle, collision;
};
void DevDump_AddKartSample(const KartSample& sample);  // call once a frame
