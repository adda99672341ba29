// Mixes voices, reverb and stream. Usually runs on the device's thread, so nothing here may allocate, lock or wait.
#include "psx/spu/audio.h"
#include "psx/spu/envelope.h"
#include "psx/spu/spu.h"
#include "psx/spu/spu_audit.h"
#include "psx/spu/xa_stream.h"

#include <algorithm>
#include <array>
#include <cstring>

// Weights of the newer and the older decoded value, in 64ths.
static constexpr int Filters[5][2] = {{0, 0}, {60, 0}, {115, -52}, {98, -55}, {122, -60}};

// Returns a pointer into the sound memory, or into `copy` if the block runs over the end, so the
// result must not outlive `copy`. At 0x1FFFF8, eight bytes come from the end and eight from the
// start.
static const u8* blockAt(u32 address, u8 (&copy)[spu_block::Bytes]) {
    address &= SpuRamBytes - 1;
    if (address <= SpuRamBytes - spu_block::Bytes) return g_spu.ram + address;
    for (u32 i = 0; i < spu_block::Bytes; ++i) copy[i] = g_spu.ram[(address + i) & (SpuRamBytes - 1)];
    return copy;
}

// Each value is a four-bit difference added to a prediction from the two values before it.
// `history` carries these across blocks, so a voice's blocks have to be decoded in playing order
// and once each.
void Spu_DecodeBlock(SpuVoice& v) {
    u8 copy[spu_block::Bytes];
    const u8* const block = blockAt(v.currentAddress, copy);
    const int shift = block[0] & 15;
    const int(&filter)[2] = Filters[std::min(block[0] >> 4, 4)];
    i32 newer = v.history[0], older = v.history[1];
    for (int i = 0; i < spu_block::Samples; ++i) {
        // The low half of a byte comes first. `u16` drops the bits above the wanted half, and
        // `i16` makes its top bit the sign: for byte 0x9C and shift 4, the first value is 0xC000,
        // or -16384, which becomes -1024.
        const i32 nibble = i16(u16(block[2 + i / 2] >> (i & 1) * 4 << 12)) >> shift;
        const i32 value = std::clamp(nibble + (newer * filter[0] >> 6) + (older * filter[1] >> 6), -0x8000, 0x7FFF);
        v.samples[i] = i16(value);
        older = newer, newer = value;
    }
    v.history[0] = i16(newer), v.history[1] = i16(older);
    v.blockFlags = block[1];
    if (block[1] & spu_block::LoopStart) v.repeatAddress = v.currentAddress;
    v.blockReady = 1;
}

static bool nextBlock(SpuVoice& v) {
    // Must come before the decoding, which overwrites `samples`; the interpolation needs these
    // three across the border.
    std::copy_n(v.samples + spu_block::Samples - 3, 3, v.tail);
    if (v.blockFlags & spu_block::End) {
        v.currentAddress = v.repeatAddress;
        if (!(v.blockFlags & spu_block::Repeat)) {
            Voice_Silence(v);
            return false;
        }
    } else {
        v.currentAddress = (v.currentAddress + spu_block::Bytes) & (SpuRamBytes - 1);
    }
    SpuAudit_CheckVoice(int(&v - g_spu.voices));
    Spu_DecodeBlock(v);
    return true;
}

// `Weights` interpolates over four neighbouring samples, which softens coarse sounds.
static constexpr int Places = 256, KernelBits = 15;
using Kernel = std::array<std::array<i16, 4>, Places>;
// Evaluated at compile time, where `std::exp` can't be relied on. With x between -2 and 2, y stays
// below 0.4, so a few terms suffice; squaring four times then gives the 16th power.
static constexpr double bell(double x) {
    double power = 1, sum = 1;
    const double y = x * x / 0.64 / 16;  // the series gives e^-y, whose 16th power is e^(-x * x / 0.64)
    for (int i = 1; i < 12; ++i) sum += power *= -y / i;
    for (int i = 0; i < 4; ++i) sum *= sum;
    return sum;
}
static constexpr Kernel Weights = [] {
    Kernel out{};
    for (int place = 0; place < Places; ++place) {
        double weight[4]{}, sum = 0;
        for (int i = 0; i < 4; ++i) sum += weight[i] = bell(i - 1 - double(place) / Places);
        int left = (1 << KernelBits) - 1;
        // The place of the second weight takes what rounding leaves, so the four add up to exactly
        // 32767 and a constant input keeps the same level at every place. At place 0 they are
        // about 15, 70, 15 and 0.1 percent.
        for (int i : {0, 3, 2}) left -= out[std::size_t(place)][std::size_t(i)] = i16(weight[i] / sum * ((1 << KernelBits) - 1) + 0.5);
        out[std::size_t(place)][1] = i16(left);
    }
    return out;
}();

namespace {
constexpr int ChunkFrames = 128;
struct MixChunk {
    i32 dry[ChunkFrames][2], wet[ChunkFrames][2];  // `wet`: input of the reverb
};
struct BlockWindow {  // a block's samples and the last three before them, for the interpolation
    i16 value[3 + spu_block::Samples];
    explicit BlockWindow(const SpuVoice& v) { load(v); }
    void load(const SpuVoice& v) {
        std::copy_n(v.tail, 3, value);
        std::copy_n(v.samples, spu_block::Samples, value + 3);
    }
};
}  // namespace

// `position` must be below `PositionEnd`. The highest whole part is then 27, and `s[3]` is entry
// 30, the window's last. Position 0 centres on entry 1, so the output lags the decoded block by
// two samples.
static i32 sampleAt(const BlockWindow& window, u32 position) {
    const i16* const s = window.value + (position >> 12);
    const auto& k = Weights[position >> 4 & (Places - 1)];
    return (k[0] * s[0] + k[1] * s[1] + k[2] * s[2] + k[3] * s[3]) >> KernelBits;
}

template <bool Wet> static void mixVoice(SpuVoice& v, MixChunk& chunk, int frames) {
    static constexpr u32 FastestStep = 0x4000;
    // At most four samples per frame, far less than a block, so one subtraction of `PositionEnd`
    // per frame is enough.
    const u32 step = std::min<u32>(v.pitch, FastestStep);
    BlockWindow window(v);
    for (int i = 0; i < frames; ++i) {
        // The envelope can end the voice, so `playing` is tested after it has advanced.
        if (!Envelope_IsSteady(v)) Envelope_Advance(v);
        if (!v.playing) return;
        const i32 sample = sampleAt(window, v.pitchCounter) * v.envelopeLevel >> 15;
        for (int side = 0; side < 2; ++side) {
            const i32 value = sample * v.volume[side] >> 14;
            chunk.dry[i][side] += value;
            if constexpr (Wet) chunk.wet[i][side] += value;
        }
        if ((v.pitchCounter += step) < spu_block::PositionEnd) continue;
        // Keeps the overshoot: a voice that reaches 28.5 samples goes on at 0.5 in the next block.
        v.pitchCounter -= spu_block::PositionEnd;
        if (!nextBlock(v)) return;
        window.load(v);
    }
}

static void mixVoices(MixChunk& chunk, int frames) {
    if (g_spu.muted) return;
    for (SpuVoice& v : g_spu.voices) {
        if (!v.playing) continue;
        if (!v.blockReady) Spu_DecodeBlock(v);
        if (v.reverb)
            mixVoice<true>(v, chunk, frames);
        else
            mixVoice<false>(v, chunk, frames);
    }
}

static void mixStream(MixChunk& chunk, int frames) {
    for (int i = 0; i < frames && g_spu.stream.active; ++i) {
        i16 sound[2];
        // A stream that waits for a sector leaves the rest of the chunk without its sound. With
        // `cdMix` and `cdReverb` both off, the frames are still taken, so the stream keeps its
        // time.
        if (!XaStream_NextFrame(sound)) return;
        for (int side = 0; side < 2; ++side) {
            const i32 value = sound[side] * g_spu.stream.volume[side] >> 15;
            if (g_spu.cdMix) chunk.dry[i][side] += value;
            if (g_spu.cdReverb) chunk.wet[i][side] += value;
        }
    }
}

static void mixReverb(MixChunk& chunk, int frames) {
    if (!g_spu.reverbOn) return;
    for (int i = 0; i < frames; ++i) {
        i32 back[2];
        // Runs on silent input too, so that echoes die away after the voices stop.
        Reverb_Frame(g_spu.reverbUnit, chunk.wet[i], back);
        for (int side = 0; side < 2; ++side) chunk.dry[i][side] += back[side] * g_spu.reverb.depth[side] >> 15;
    }
}

int Spu_MixFrames(i16* out, int frames) {
    for (int done = 0; done < frames;) {
        MixChunk chunk;
        const int size = std::min(frames - done, ChunkFrames);
        std::memset(&chunk, 0, sizeof chunk);
        // Voices and stream must come before the reverb, which reads the `wet` sums that they
        // fill.
        mixVoices(chunk, size);
        mixStream(chunk, size);
        mixReverb(chunk, size);
        for (int i = 0; i < size; ++i, ++done)
            for (int side = 0; side < 2; ++side)
                out[2 * done + side] = i16(std::clamp<i64>(i64(chunk.dry[i][side]) * g_spu.mainVolume[side] >> 14, -0x8000, 0x7FFF));
    }
    SpuAudit_KeepSound(out, frames);
    return std::max(frames, 0);
}
