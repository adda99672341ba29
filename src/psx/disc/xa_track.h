// Reads streamed music and voices. A stream file can hold several tracks, whose sectors take turns.
#pragma once
#include "psx/disc/disc_image.h"
#include "psx/disc/xnf.h"

struct XaSectors;

struct XaTrackFile {
    StreamEntry entry;
    const char* language;  // null: the track isn't from imported voices
};
bool Xa_LookupTrack(i32 category, i32 index, XaTrackFile& out);  // prefers imported voices to the game's own tracks
std::string Xa_FormatPath(i32 category, const XaTrackFile& track);
bool Xa_ReadTrack(i32 category, i32 index, XaSectors& out);

struct XaFileSource {  // has file handles of its own, so that a background job can read the file
    FileHandle file;
    DiscImage disc;
    DiscExtent extent;
    u32 sectorBytes, dataOffset;  // `dataOffset`: offset of a sector's subheader
    u32 sectorCount;
};
bool XaFile_Open(const std::string& name, XaFileSource& out);
// `length`: how many of the file's sectors to search. False if the channel has no sector there, or if reading failed or was stopped.
bool Xa_CollectChannel(const XaFileSource& source, u32 channel, u32 length, XaSectors& out);
