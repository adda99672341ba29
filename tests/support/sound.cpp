/*
 * Drives the sound processor directly from the test. A test resets it with `FreshSpu`, writes a
 * sample into sound memory, starts a voice on it, and then mixes as many frames as it wants. The
 * recording is a plain list of stereo frames, which can be measured or saved as a WAV file.
 */
#include "tests/support/sound.h"
#include "psx/spu/spu.h"
#include "psx/spu/spu_state.h"
#include "psx/spu/xa_stream.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <numbers>
#include <string>

FreshSpu::FreshSpu() {
    XaStream_Clear();
    Audio_SetQueuedMode(true);
    Audio_ClearQueue();
    Spu_Reset();
    // Set after the reset, so that the flag holds whatever the reset does to the state.
    g_spu.initialised = 1;
}

Recording Sound_Record(int frames) {
    Recording out(std::size_t(frames), AudioFrame{});
    const AudioLock lock;
    // The mixer writes through this pointer into the whole vector. `frames` must be at least 1, as
    // an empty vector has no `out[0]`.
    Spu_MixFrames(&out[0].left, frames);
    return out;
}

void Sound_Save(std::string_view name, const Recording& sound) {
    const char* const folder = std::getenv("VEK_TEST_WAV");
    if (!folder) return;
    std::FILE* const file = std::fopen((std::string(folder) + "/" + std::string(name) + ".wav").c_str(), "wb");
    // `fopen` doesn't create folders; if the folder is missing, nothing is saved and the test goes
    // on.
    if (!file) return;
    const u32 bytes = u32(sound.size() * sizeof(AudioFrame));
    // The header of a WAV file with 16-bit stereo PCM, 4 bytes a frame. `size` counts what follows
    // the first 8 bytes: 100 frames are 400 bytes of data, so it is 436.
    const struct {
        char riff[4];
        u32 size;
        char wave[8];
        u32 formatSize;
        u16 format, channels;
        u32 rate, bytesASecond;
        u16 frameBytes, bits;
        char data[4];
        u32 dataSize;
    } head{{'R', 'I', 'F', 'F'}, bytes + 36, {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '}, 16, 1, 2, AudioRate, AudioRate * 4, 4, 16, {'d', 'a', 't', 'a'}, bytes};
    // Padding between the fields would make the file unreadable.
    static_assert(sizeof head == 44);
    std::fwrite(&head, sizeof head, 1, file);
    std::fwrite(sound.data(), sizeof(AudioFrame), sound.size(), file);
    std::fclose(file);
}

// `from` must be less than the number of frames, because the means are divided by the number of
// frames measured.
SoundFigures Sound_Measure(const Recording& sound, std::size_t from, std::size_t count) {
    // `count` is limited before the addition, so that its huge default can't overflow: with `from`
    // 100 of 1000 frames it becomes 900.
    const std::size_t end = std::min(sound.size(), from + std::min(count, sound.size() - from));
    SoundFigures out{};
    double left = 0, right = 0, first = -1, last = 0;
    int waves = 0;
    for (std::size_t i = from; i < end; ++i) {
        const AudioFrame frame = sound[i];
        left += double(frame.left) * frame.left, right += double(frame.right) * frame.right;
        const int high = std::max(std::abs(int(frame.left)), std::abs(int(frame.right)));
        out.peak = std::max(out.peak, high);
        out.clipped += high >= 0x7FFF;
        // A wave is counted where the left channel rises through zero. The first frame is skipped,
        // since the one before it isn't part of the range.
        if (i == from || !(sound[i - 1].left < 0 && frame.left >= 0)) continue;
        // Finds the crossing between two frames: from -300 to 100 at frame 10, it is 10 - 100 /
        // 400 = 9.75.
        last = double(i) - double(frame.left) / (frame.left - sound[i - 1].left);
        if (first < 0) first = last;
        ++waves;
    }
    const double frames = double(end - from);
    // Eleven crossings enclose ten waves. If they span 1000 frames, a wave is 100 frames long and
    // the pitch is `AudioRate` / 100.
    out.pitch = waves > 1 ? (waves - 1) * AudioRate / (last - first) : 0;
    out.left = std::sqrt(left / frames) / 32768, out.right = std::sqrt(right / frames) / 32768;
    return out;
}

void Sound_WriteSine(u32 address, int framesAWave, int blocks, double loudness) {
    std::vector<u8> sample;
    for (int b = 0; b < blocks; ++b) {
        // Filter 0 and shift 0: each nibble is a sample of its own, at full scale.
        sample.push_back(0);
        // A sample of a single block gets both the start and the end mark.
        sample.push_back(u8(spu_block::Repeat | (b == 0 ? spu_block::LoopStart : 0) | (b == blocks - 1 ? spu_block::End : 0)));
        for (int i = 0; i < spu_block::Samples; i += 2) {
            const auto nibble = [&](int at) {
                // Keeps the low four bits of the signed value, so -6 becomes 10. A loudness of up
                // to 1 stays within -7 to 7; 8 would turn into -8.
                return std::lround(7 * loudness * std::sin(2 * std::numbers::pi * (b * spu_block::Samples + at) / framesAWave)) & 15;
            };
            // The earlier sample is in the low nibble.
            sample.push_back(u8(nibble(i) | nibble(i + 1) << 4));
        }
    }
    Spu_SetTransferAddress(address);
    Spu_WriteRam(sample.data(), u32(sample.size()));
}

void Sound_PlayVoice(int voice, u32 address, int pitch, int volume) {
    SpuVoiceRequest r{};
    r.voices = 1u << voice;
    r.mask = VolumeLeft | VolumeRight | Pitch | StartAddress | Envelope1 | Envelope2;
    r.volume[0] = r.volume[1] = i16(volume);
    r.pitch = u16(pitch);
    r.startAddress = address;
    r.envelope1 = 0x80FF, r.envelope2 = 0x1FC2;
    // The attributes come before the key, so that the voice starts with them.
    Spu_ApplyVoiceAttr(r);
    Spu_SetKey(true, r.voices);
}
