/*
 * Checks at run time whether voices play the sample data they were keyed on for, and keeps the
 * latest mixed sound for a dump. Memory writes are numbered, and each block remembers the number
 * of its last write. A voice remembers the number that was current at its key-on, so comparing the
 * two shows whether a block was replaced afterwards. The record exists once `SpuAudit_Open` has
 * run; until then the `SpuAudit` hooks return at once. Findings go to a ring of lines and, if a
 * path is set, to a log file. `Dev_CaptureAudio` works independently of that record.
 */
#include "psx/spu/spu_audit.h"

#include "platform/plat.h"
#include "psx/spu/audio.h"
#include "psx/spu/spu_state.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>

namespace {
constexpr u32 Blocks = SpuRamBytes / spu_block::Bytes;
constexpr u32 KeptFrames = 20 * AudioRate, KeptLines = 128, LineBytes = 96;

struct SpuAudit {
    std::FILE* file;
    // `writes` serves as the clock for voices and blocks, so a change to how it counts affects
    // every "overwritten" finding.
    u32 writes, frame;
    u32 writtenAt[Blocks];  // number of the last write to each block; 0: never written
    u8 begins[Blocks];      // 1: a write began at this block
    struct {
        u32 keyedAt, fetches;
        bool reported;
    } voices[SpuVoiceCount];
    char lines[KeptLines][LineBytes];
    u32 lineCount;
    u64 soundCount;
    i16 sound[KeptFrames][2];
};
std::unique_ptr<SpuAudit> s_audit;
}  // namespace

void SpuAudit_Open() {
    if (s_audit) return;
    s_audit = std::make_unique<SpuAudit>();
    const char* const path = std::getenv("VEK_DEV_SPU_AUDIT");
    if (path && *path) s_audit->file = Plat_Open(path, "w");
}

void SpuAudit_NextFrame() {
    if (s_audit) ++s_audit->frame;
}

[[gnu::format(printf, 1, 2)]] static void SpuAudit_Log(const char* format, ...) {
    // Needs an open audit, which the callers check. The oldest line is replaced once the ring is
    // full, and `vsnprintf` cuts a longer text to 95 characters.
    char* const line = s_audit->lines[s_audit->lineCount++ % KeptLines];
    std::va_list args;
    va_start(args, format);
    std::vsnprintf(line, LineBytes, format, args);
    va_end(args);
    if (!s_audit->file) return;
    std::fprintf(s_audit->file, "%s\n", line);
    std::fflush(s_audit->file);
}

void SpuAudit_NoteWrite(u32 address, u32 size) {
    if (!s_audit || !size) return;
    SpuAudit& a = *s_audit;
    ++a.writes;
    // `last` is inclusive: 16 bytes written at 0x1008 touch blocks 0x100 and 0x101. The range must
    // lie inside the memory, as nothing here wraps it.
    const u32 first = address / spu_block::Bytes, last = (address + size - 1) / spu_block::Bytes;
    a.begins[first] = 1;
    std::fill(a.writtenAt + first, a.writtenAt + last + 1, a.writes);
    SpuAudit_Log("W,%u,0x%x,0x%x", a.frame, address, size);
}

static void SpuAudit_ReportVoice(int index, const char* finding) {
    const SpuVoice& v = g_spu.voices[index];
    s_audit->voices[index].reported = true;
    SpuAudit_Log("V,%u,%d,%s,0x%x,0x%x,0x%x,%d,%d,%d,%u", s_audit->frame, index, finding, v.currentAddress, v.startAddress, v.repeatAddress, v.pitch,
                 v.volume[0], v.envelopeLevel, s_audit->voices[index].fetches);
}

void SpuAudit_CheckVoice(int index) {
    if (!s_audit) return;
    auto& voice = s_audit->voices[index];
    ++voice.fetches;
    // One finding per key-on is enough, but `fetches` goes on counting.
    if (voice.reported) return;
    // A voice keyed after write 5 may read blocks numbered up to 5; a block numbered 6 was
    // replaced while the voice played.
    const u32 written = s_audit->writtenAt[g_spu.voices[index].currentAddress / spu_block::Bytes % Blocks];
    if (!written)
        SpuAudit_ReportVoice(index, "unwritten");
    else if (voice.keyedAt < written)
        SpuAudit_ReportVoice(index, "overwritten");
}

void SpuAudit_NoteKeyOn(int index) {
    if (!s_audit) return;
    SpuAudit& a = *s_audit;
    a.voices[index] = {a.writes, 0, false};
    const u32 address = g_spu.voices[index].startAddress, block = address / spu_block::Bytes;
    // The second byte of a block holds its flags. Several samples can arrive in one write, so a
    // start right after an end block is legitimate too. Block 0 has no predecessor.
    const bool followsEnd = block && g_spu.ram[(block - 1) * spu_block::Bytes + 1] & spu_block::End;
    if (a.writtenAt[block] && !a.begins[block] && !followsEnd) SpuAudit_ReportVoice(index, "midsample");
    // This check reads `currentAddress`, whereas the one above reads `startAddress`, so both must
    // be set before the key-on is noted.
    SpuAudit_CheckVoice(index);
}

void SpuAudit_ForgetMemory() {
    if (!s_audit) return;
    std::fill(std::begin(s_audit->writtenAt), std::end(s_audit->writtenAt), 0);
    std::fill(std::begin(s_audit->begins), std::end(s_audit->begins), 0);
    SpuAudit_ForgetVoices();
}

void SpuAudit_ForgetVoices() {
    if (!s_audit) return;
    // Treats the voices as keyed on now, so that writes made before this call no longer count as
    // overwriting their samples.
    for (auto& voice : s_audit->voices) voice = {s_audit->writes, 0, false};
}

void SpuAudit_KeepSound(const i16* frames, int count) {
    if (!s_audit) return;
    while (count > 0) {
        const u32 at = u32(s_audit->soundCount % KeptFrames);
        // Splits a run at the end of the ring: with 100 places left, 300 frames become pieces of
        // 100 and 200.
        const int piece = std::min(count, int(KeptFrames - at));
        std::memcpy(s_audit->sound[at], frames, std::size_t(piece) * sizeof(AudioFrame));
        s_audit->soundCount += u64(piece);
        frames += 2 * piece, count -= piece;
    }
}

static std::FILE* openDump(const char* folder, const char* name, int frame, const char* suffix) {
    char path[512];
    const int size = std::snprintf(path, sizeof path, "%s/%s-%06d.%s", folder, name, frame, suffix);
    // A path that doesn't fit is refused, as a shortened one would name another file.
    return size > 0 && size < int(sizeof path) ? Plat_Open(path, "wb") : nullptr;
}

void SpuAudit_DumpFrame(const char* folder, int frame) {
    if (!s_audit) return;
    const AudioLock lock;
    const SpuAudit& a = *s_audit;
    if (std::FILE* const file = openDump(folder, "audio", frame, "raw")) {
        const u64 kept = std::min<u64>(a.soundCount, KeptFrames);
        // Starts at the oldest kept frame. If 100 frames more than the capacity have arrived, that
        // is place 100, and the second write adds places 0 to 99. Before the ring has filled, the
        // second write is empty.
        const u32 first = u32((a.soundCount - kept) % KeptFrames), tail = u32(std::min<u64>(kept, KeptFrames - first));
        std::fwrite(a.sound[first], sizeof(AudioFrame), tail, file);
        std::fwrite(a.sound[0], sizeof(AudioFrame), std::size_t(kept - tail), file);
        std::fclose(file);
    }
    if (std::FILE* const file = openDump(folder, "spu", frame, "csv")) {
        for (u32 i = a.lineCount - std::min(a.lineCount, KeptLines); i != a.lineCount; ++i) std::fprintf(file, "%s\n", a.lines[i % KeptLines]);
        std::fprintf(file, "N,%u\n", a.frame);
        std::fclose(file);
    }
}

void Dev_CaptureAudio(const AudioFrame* frames, int count) {
    // The variable is read and the file opened on the first call; the result, even a null one,
    // holds for the rest of the run.
    static std::FILE* const file = [] {
        const char* const path = std::getenv("VEK_DEV_AUDIO");
        return path && *path ? Plat_Open(path, "wb") : nullptr;
    }();
    if (!file || count <= 0) return;
    std::fwrite(frames, sizeof *frames, std::size_t(count), file);
    std::fflush(file);
}
