// Text dumps for developers: the polygons of chosen frames with the memory that their vertices came from, and the last seconds of the player's kart.
#pragma once
#include "core/dev_tools.h"
#include "core/types.h"

#include <cstdio>

std::FILE* DevDump_OpenPolysFile();  // null if this frame isn't dumped, or the file can't be made

// Names the memory that one step of the drawing has written, so that the dump can say which step each polygon comes from. The names last until the frame ends.
void DevDump_NoteRange(const void* start, const void* end, const char* name);
const char* DevDump_FindRange(const void* address);  // name of the smallest range that contains the address; null: none
void DevDump_TagRange(const void* start, const void* end, int tag);
int DevDump_TagOf(const void* address);  // tag that `DevDump_TagRange` has given to the memory around this address; -1: none

struct KartSample {
    i32 raceMs, x, y, z, speed, velocityX, velocityY, velocityZ, reserves, air, kart, angle, collision;
};
void DevDump_AddKartSample(const KartSample& sample);  // call once a frame; only the last 600 samples are kept
