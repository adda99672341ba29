// Measures the sound processor on 1,024 frames of sound, which last 23 ms.
#include "psx/spu/spu.h"
#include "psx/spu/spu_state.h"
#include "psx/spu/xa_stream.h"
#include "tests/support/sound.h"

#include <benchmark/benchmark.h>

static constexpr int Frames = 1024;

// The voices share one sine in sound memory, and the third argument differs for each: voice 3 gets
// 2048 + 1500 = 3548.
static void startVoices(int count) {
    Sound_WriteSine(0x1010, 56, 8);
    for (int i = 0; i < count; ++i) Sound_PlayVoice(i, 0x1010, 2048 + 500 * i, 0x200);
}

static void mix(benchmark::State& state) {
    // Two samples, left and right, for each frame.
    static i16 out[2 * Frames];
    for (auto _ : state) benchmark::DoNotOptimize(Spu_MixFrames(out, Frames));
}

static void Mix_TwentyFourVoices(benchmark::State& state) {
    const FreshSpu fresh;
    startVoices(SpuVoiceCount);
    mix(state);
}
BENCHMARK(Mix_TwentyFourVoices)->Unit(benchmark::kMicrosecond);

static void Mix_VoicesAndReverb(benchmark::State& state) {
    const FreshSpu fresh;
    const SpuReverbSettings hall{0, 5, {0x3000, 0x3000}, 0, 0};
    Spu_SetReverbSettings(&hall);
    Spu_SetReverbEnabled(true);
    // The mask has bits 0 to 23 set, one for each of the 24 voices.
    Spu_SetReverbVoices(true, 0xFFFFFF);
    startVoices(SpuVoiceCount);
    mix(state);
}
BENCHMARK(Mix_VoicesAndReverb)->Unit(benchmark::kMicrosecond);

static void Mix_Stream(benchmark::State& state) {
    const FreshSpu fresh;
    const u32 sectors = 4000;
    XaStream_Play({std::vector<u8>(std::size_t(sectors) * xa_sector::Bytes, 0x55), xa_sector::Bytes, 0, sectors, 37800, 2}, {0, 0, false}, 0x4000, 0x4000);
    static i16 out[2 * Frames];
    for (auto _ : state) {
        // The stream has only 4,000 sectors, and after its end a long run would measure mixing
        // without it. Seeking back and setting `active` by hand starts it again without copying
        // the data anew.
        if (!g_spu.stream.active) XaStream_SeekOutput(0), g_spu.stream.active = 1;
        benchmark::DoNotOptimize(Spu_MixFrames(out, Frames));
    }
    XaStream_Clear();
}
BENCHMARK(Mix_Stream)->Unit(benchmark::kMicrosecond);
