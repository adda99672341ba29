// The file of a recorded run, with the inputs of each frame.
#pragma once
#include "core/digest.h"
#include "game/asks/recording.h"
#include "platform/plat.h"
#include "psx/pad/pad_port.h"
#include <cstddef>

enum class CheckpointMode : u32 { Rolling, OnlyFirst };

struct ReplayHeader {
    char magic[4];
    u32 version, headerSize, frameSize;
    u32 frameCount, checkpointCount;
    u32 checkpointSize, nativeStateSize;
    u32 identity;  // digest of the fields that must be the same in the build that plays the run
    CheckpointMode checkpointMode;
    char buildId[64], platform[32];
    u32 fps60, reserved[2];
};
static_assert(sizeof(ReplayHeader) == 148);

struct ReplayFrame {
    char magic[4];
    u32 index;
    FrameSnapshot begin, end;
    PadPortStates pads;
    u32 blanks, waits;  // blanks: vertical blanks in all waits of the frame; waits: number of waits
    u16 blanksOfWait[64];
    u32 padDigest, digest;  // `digest` is calculated over the whole frame, with 0 in its own place
};
static_assert(sizeof(ReplayFrame) == 328 && offsetof(ReplayFrame, pads) == 136 && offsetof(ReplayFrame, blanksOfWait) == 192);

ReplayHeader ReplayHeader_OfThisBuild(CheckpointMode mode, bool fps60);
bool ReplayHeader_IsReplay(const ReplayHeader& header);
bool ReplayHeader_FitsThisBuild(const ReplayHeader& header);
u32 ReplayFrame_PadDigest(const PadPortStates& pads);
void ReplayFrame_Seal(ReplayFrame& frame);  // sets `magic` and both digests

class ReplayFile {
public:
    ReplayFile() = default;
    ReplayFile(const ReplayFile&) = delete;
    ReplayFile& operator=(const ReplayFile&) = delete;
    ~ReplayFile() { close(); }

    bool open(const std::string& path, bool toWrite);
    void close();
    bool isOpen() const { return m_file; }

    bool readHeader(ReplayHeader& header);
    bool writeHeader(const ReplayHeader& header);  // writes the header at the file's start; later frames are still appended
    bool append(ReplayFrame& frame);               // also sets the frame's `magic` and digests
    enum class Read { Good, Failed, Corrupt };
    Read readNext(ReplayFrame& frame, u32 index);

private:
    std::FILE* m_file = nullptr;
};
