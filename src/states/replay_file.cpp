/*
 * Stores a recorded run as raw struct bytes: one header, then the frames in order. `append` seals
 * a frame with its mark and two digests, and `readNext` checks these again together with the
 * expected index. `writeHeader` can be called between appends, because it jumps to the start and
 * then returns to the end. The methods that read or write use `m_file` unchecked, so `open` must
 * have succeeded first.
 */
#include "states/replay_file.h"

#include "core/version.h"
#include "states/native_state.h"
#include "states/state_image.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace {
constexpr char Magic[4] = {'V', 'E', 'K', 'R'}, FrameMagic[4] = {'R', 'F', 'R', 'M'};
constexpr u32 Version = 2;

template <class T> Bytes bytesOf(const T& record) { return {reinterpret_cast<const u8*>(&record), sizeof record}; }

// Chains three pieces into one digest: the 16 bytes before `frameCount`, the 8 bytes of the two
// sizes, and both texts. The counts are left out, so the header can be rewritten with new counts
// under the same identity. `checkpointMode` and `fps60` are left out too.
u32 identityOf(const ReplayHeader& header) {
    const Bytes all = bytesOf(header);
    u32 hash = Fnv1a32(all.first(offsetof(ReplayHeader, frameCount)));
    hash = Fnv1a32(all.subspan(offsetof(ReplayHeader, checkpointSize), 8), hash);
    return Fnv1a32(all.subspan(offsetof(ReplayHeader, buildId), sizeof header.buildId + sizeof header.platform), hash);
}

u32 digestOf(ReplayFrame frame) {
    frame.digest = 0;
    return Fnv1a32(bytesOf(frame));
}
}  // namespace

ReplayHeader ReplayHeader_OfThisBuild(CheckpointMode mode, bool fps60) {
    // Zeroes the unused ends of the texts too, which `ReplayHeader_FitsThisBuild` compares with
    // `memcmp`.
    ReplayHeader header = {};
    std::memcpy(header.magic, Magic, sizeof Magic);
    header.version = Version;
    header.headerSize = sizeof(ReplayHeader);
    header.frameSize = sizeof(ReplayFrame);
    header.checkpointSize = SaveStateBytes;
    header.nativeStateSize = NativeStateBytes;
    header.checkpointMode = mode;
    std::string_view(BuildId).copy(header.buildId, sizeof header.buildId - 1);
    std::string_view("win32").copy(header.platform, sizeof header.platform - 1);  // the format has this value on every system
    header.fps60 = fps60;
    header.identity = identityOf(header);
    return header;
}

bool ReplayHeader_IsReplay(const ReplayHeader& header) {
    return !std::memcmp(header.magic, Magic, sizeof Magic) && header.version == Version && header.headerSize == sizeof(ReplayHeader) &&
           header.frameSize == sizeof(ReplayFrame);
}

bool ReplayHeader_FitsThisBuild(const ReplayHeader& header) {
    const ReplayHeader own = ReplayHeader_OfThisBuild(header.checkpointMode, header.fps60);
    return header.identity == own.identity && header.checkpointSize == own.checkpointSize && header.nativeStateSize == own.nativeStateSize &&
           !std::memcmp(header.buildId, own.buildId, sizeof own.buildId) && !std::memcmp(header.platform, own.platform, sizeof own.platform);
}

u32 ReplayFrame_PadDigest(const PadPortStates& pads) { return Fnv1a32(bytesOf(pads)); }

void ReplayFrame_Seal(ReplayFrame& frame) {
    std::memcpy(frame.magic, FrameMagic, sizeof FrameMagic);
    // Must come before `digestOf`, which covers `padDigest` as well.
    frame.padDigest = ReplayFrame_PadDigest(frame.pads);
    frame.digest = digestOf(frame);
}

bool ReplayFile::open(const std::string& path, bool toWrite) {
    close();
    m_file = Plat_Open(path, toWrite ? "wb+" : "rb");
    return m_file;
}

void ReplayFile::close() {
    if (m_file) std::fclose(m_file);
    m_file = nullptr;
}

bool ReplayFile::readHeader(ReplayHeader& header) { return std::fread(&header, sizeof header, 1, m_file) == 1; }

bool ReplayFile::writeHeader(const ReplayHeader& header) {
    // Frames are appended at the current position, so it is kept here and restored below. In a new
    // file it is 0, and `max` moves it to 148, behind the header; after two frames it is 148 + 2 *
    // 328 = 804 and stays so.
    const long end = std::ftell(m_file);
    return end >= 0 && std::fseek(m_file, 0, SEEK_SET) == 0 && std::fwrite(&header, sizeof header, 1, m_file) == 1 &&
           std::fseek(m_file, std::max<long>(end, sizeof header), SEEK_SET) == 0 && std::fflush(m_file) == 0;
}

bool ReplayFile::append(ReplayFrame& frame) {
    ReplayFrame_Seal(frame);
    return std::fwrite(&frame, sizeof frame, 1, m_file) == 1;
}

ReplayFile::Read ReplayFile::readNext(ReplayFrame& frame, u32 index) {
    // `Failed` also covers the normal end of the file and a last frame that was cut short.
    if (std::fread(&frame, sizeof frame, 1, m_file) != 1) return Read::Failed;
    const bool isGood = !std::memcmp(frame.magic, FrameMagic, sizeof FrameMagic) && frame.index == index && frame.digest == digestOf(frame) &&
                        frame.padDigest == ReplayFrame_PadDigest(frame.pads);
    return isGood ? Read::Good : Read::Corrupt;
}
