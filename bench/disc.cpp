// Measures loading a level and a pack of models from the disc image, and decoding a picture of a movie.
#include "psx/disc/disc.h"
#include "game/engine/loading/game_cd.h"
#include "psx/disc/video_frame.h"
#include "tests/support/fresh_game.h"
#include <benchmark/benchmark.h>
#include <cstdlib>

static void loadLevel(benchmark::State& state) {
    const char* const image = std::getenv("VEK_BENCH_DISC");
    if (!image || Disc_ValidateImage(image, true) != DiscCheck::Valid) return state.SkipWithError("VEK_BENCH_DISC names no disc image");
    const FreshGame game;
    Cd_Init();
    GameCd_LoadBigfileDirectory("\\BIGFILE.BIG;1");
    for (auto _ : state) {
        // Everything loaded after the bookmark is given back at the end of the iteration, so
        // repeated loads don't fill the memory pack.
        const i32 mark = MemPack_PushBookmark();
        for (const i32 file : {ids::Archive::PackOnePlayer0, 1}) {
            u32 size;
            benchmark::DoNotOptimize(LoadQueue_LoadRamFile(nullptr, file, &size));
        }
        MemPack_RestoreBookmark(mark);
    }
}
BENCHMARK(loadLevel)->Name("disc/level and driver pack")->Unit(benchmark::kMicrosecond);

// Decodes a made-up picture, in which every block has a few coefficients as in a film.
static void decodeMovie(benchmark::State& state) {
    // A macroblock covers 16 x 16 pixels and has six blocks. 512 / 16 = 32 columns and 216 / 16 =
    // 13.5, rounded up to 14 rows, make 2,688 blocks.
    static constexpr int Width = 512, Height = 216, Blocks = 32 * 14 * 6;
    std::vector<u8> frame{0, 0, 0, 0x38, 4, 0, 2, 0};
    u32 bits = 0;
    int held = 0;
    // Appends the lowest `count` bits of `value`, highest first. After every 16 bits the newest 16
    // are written as one word, low byte first; older bits merely shift out at the top.
    const auto put = [&](u32 value, int count) {
        for (int i = count - 1; i >= 0; --i) {
            bits = bits << 1 | (value >> i & 1);
            if (++held % 16 == 0) frame.push_back(u8(bits)), frame.push_back(u8(bits >> 8));
        }
    };
    for (int i = 0; i < Blocks; ++i) {
        put(u32(i * 7) & 127, 10);
        // The last bit alternates, so the codes are 110, 111, 110 and so on. With the 10 bits
        // before and the 4 + 2 after, a block takes 34 bits.
        for (int level = 0; level < 6; ++level) put(0b110 | (level & 1), 3);
        put(0b0110, 4);
        put(0b10, 2);
    }
    // `put` writes whole words only, so 16 more bits push out any remainder. Here 2,688 * 34 =
    // 91,392 bits fill exactly 5,712 words, and this adds a word of zeros.
    put(0, 16);
    std::vector<u16> pixels(Width * Height);
    for (auto _ : state)
        if (!VideoFrame_Decode(frame, Width, Height, pixels.data())) return state.SkipWithError("the frame is damaged");
}
BENCHMARK(decodeMovie)->Name("disc/movie picture of 512 x 216")->Unit(benchmark::kMicrosecond);
