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

struct XaFileSource {  // a loose file or a file on the disc, with handles of its own, so that a job can read it
    FileHandle file;
    DiscImage disc;
    DiscExtent extent;
    u32 sectorBytes, dataOffset;  // size of a stored sector, and offset of its stream part
    u32 sectorCount;
};
bool XaFile_Open(const std::string& name, XaFileSource& out);
bool Xa_CollectChannel(const XaFileSource& source, u32 channel, u32 length, XaSectors& out);  // length: in sectors, those of other channels included
