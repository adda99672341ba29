// Streamed music, voices and sound of movies. One stream plays at a time.
#pragma once
#include "core/types.h"
#include <vector>

struct XaSectors {  // packed sectors of one track, or the buffer of a stream whose sectors arrive one by one
    std::vector<u8> data;
    u32 sectorBytes, subheaderOffset;
    u32 count;
    int rate, channels;  // `rate`: in Hz, usually 37,800
};
i32 XaSectors_Frames(const XaSectors& sectors);

namespace xa_sector {  // layout of a disc sector after its 16-byte header
inline constexpr u32 Bytes = 2336, SubheaderBytes = 8, Groups = 18, GroupBytes = 128;
inline constexpr int StereoFrames = 2016, MonoFrames = 4032;
enum Subheader { File, Channel, Submode, Coding };  // offsets of the subheader's four bytes, which are stored twice
inline constexpr u8 FileNumber = 1, Audio = 4, CodingStereo = 3, CodingSlow = 0xC, CodingEightBit = 0x30;
}  // namespace xa_sector

struct XaTrackName {
    i32 category, index;
    bool tracked;  // true: `category` and `index` name the track, so a restored state can read the track
};
void XaStream_Play(XaSectors&& sectors, XaTrackName name, i16 left, i16 right);  // replaces the stream that plays; volumes 0-0x7FFF
void XaStream_Clear();
void XaStream_SeekOutput(u64 outputFrames);  // unpacks everything before the position, so call this for a stream that was just started

// For a stream whose sectors arrive one by one while the stream plays, such as a movie's sound.
bool XaStream_BeginSectors(u8 channel, i16 left, i16 right);
enum class XaSubmit { Refused, Taken, Full };  // `Refused`: the present stream can't take the sector; `Full`: try the sector later
XaSubmit XaStream_SubmitSector(const u8* sector);
u32 XaStream_WaitingSectors();

bool XaStream_IsActive();
i32 XaStream_LevelAt(u64 position);  // loudness; `position` is in units of 256 output frames

// These functions need the audio lock.
bool XaStream_NextFrame(i16 (&out)[2]);  // one frame at 44,100 Hz; false while the next sector is missing
bool XaStream_DecodeSector();            // false if no sector is left
i16 XaStream_Sample(int channel, i64 sourceFrame);
i32 XaStream_PeakAt(i64 sourceFrame);
