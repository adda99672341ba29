// Tracks of the game's stream files: each file holds several, sector by sector in turn.
#pragma once
#include "psx/disc/disc_image.h"
#include "psx/disc/xnf.h"

struct XaSectors;

struct XaTrackFile {
    StreamEntry entry;
    const char* language;  // of imported voices; null: the game's own
};
bool Xa_LookupTrack(i32 category, i32 index, XaTrackFile& out);  // in the player's language when it has that track
std::string Xa_FormatPath(i32 category, const XaTrackFile& track);
bool Xa_ReadTrack(i32 category, i32 index, XaSectors& out);

struct XaFileSource {  // a loose file, or one on the disc. Its handles are its own, so that a job may read it
    FileHandle file;
    DiscImage disc;
    DiscExtent extent;
    u32 sectorBytes, dataOffset;  // of a stored sector; where its stream part begins
    u32 sectorCount;
};
bool XaFile_Open(const std::string& name, XaFileSource& out);
bool Xa_CollectChannel(const XaFileSource& source, u32 channel, u32 length, XaSectors& out);  // length: sectors of all channels together
