// Streamed music and voices: sectors of packed sound, unpacked as they play and brought to the output's rate.
// One stream at a time; what the game follows of it is g_spu.stream.
#pragma once
#include "core/types.h"
#include <vector>

struct XaSectors {  // one channel of a stream file
    std::vector<u8> data;
    u32 sectorBytes, subheaderOffset;  // of a stored sector, and where its stream part begins in it
    u32 count;
    int rate, channels;  // 37,800 or 18,900 Hz
};
i32 XaSectors_Frames(const XaSectors& sectors);

namespace xa_sector {  // what is behind the sector's header
inline constexpr u32 Bytes = 2336, SubheaderBytes = 8, Groups = 18, GroupBytes = 128;
inline constexpr int StereoFrames = 2016, MonoFrames = 4032;
enum Subheader { File, Channel, Submode, Coding };  // stands there twice
inline constexpr u8 FileNumber = 1, Audio = 4, CodingStereo = 3, CodingSlow = 0xC, CodingEightBit = 0x30;
}  // namespace xa_sector

struct XaTrackName {
    i32 category, index;
    bool tracked;  // the game follows it, and a restored state reads it again
};
void XaStream_Play(XaSectors&& sectors, XaTrackName name, i16 left, i16 right);  // in place of what plays; volumes 0-0x7FFF
void XaStream_Clear();
void XaStream_SeekOutput(u64 outputFrames);  // of the stream that was just started; unpacks what lies before

// A stream whose sectors come one by one while it plays. It starts with the first.
bool XaStream_BeginSectors(u8 channel, i16 left, i16 right);
enum class XaSubmit { Refused, Taken, Full };  // refused: not of this stream
XaSubmit XaStream_SubmitSector(const u8* sector);
u32 XaStream_WaitingSectors();  // that came and were not heard yet

bool XaStream_IsActive();
i32 XaStream_LevelAt(u64 position);  // the largest value there; position in units of 256 output frames

// Without the lock.
bool XaStream_NextFrame(i16 (&out)[2]);  // at 44,100 Hz; false while a sector is awaited
bool XaStream_DecodeSector();            // false when there is none left
i16 XaStream_Sample(int channel, i64 sourceFrame);
i32 XaStream_PeakAt(i64 sourceFrame);
