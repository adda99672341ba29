// Reads streamed music and voices. A stream file holds several sound tracks, whose sectors take turns.
#pragma once
#include "psx/disc/disc_image.h"
#include "psx/disc/xnf.h"

struct XaSectors;

struct XaTrackFile {
    StreamEntry entry;
    const char* language;  // code of the language if the track comes from imported voices, otherwise null
};
bool Xa_LookupTrack(i32 category, i32 index, XaTrackFile& out);  // prefers imported voices (`Voices_MapTrack`) to the game's own tracks
std::string Xa_FormatPath(i32 category, const XaTrackFile& track);
bool Xa_ReadTrack(i32 category, i32 index, XaSectors& out);

struct XaFileSource {  // a stream file, loose in the assets folder or on the disc; has handles of its own, so that a background job can read the file
    FileHandle file;
    DiscImage disc;
    DiscExtent extent;
    u32 sectorBytes, dataOffset;  // size of a sector as it is read, and offset of the sector's subheader
    u32 sectorCount;
};
bool XaFile_Open(const std::string& name, XaFileSource& out);
// Collects the sectors of one channel. length: how many of the file's first sectors to search, those of other channels included. False if they hold no sector
// of this channel, or if reading failed or was stopped.
bool Xa_CollectChannel(const XaFileSource& source, u32 channel, u32 length, XaSectors& out);
