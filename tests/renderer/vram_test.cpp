// Tests the console's video memory, which exists as an array and as an OpenGL texture.
#include "core/files.h"
#include "core/window_view.h"
#include "psx/gpu/gpu_state.h"
#include "renderer/gl.h"
#include "renderer/vram.h"
#include "tests/renderer/stage.h"
#include "tests/support/places.h"
#include <cstring>
#include <numeric>

// Checks that the mirror array and the texture hold the same video memory, and that they are
// brought together with as few OpenGL calls as expected. The fixture swaps entries of the function
// table `gl` for versions that count and then call the real function through the copy in `real`. A
// test resets the counters it needs, does its transfers or draws, and compares the counts. The
// mirror's own clipping is tested without a window.
static int uploads, readBacks, vertexUploads, stateChanges, draws;
static decltype(gl) real;

// Counts calls of an OpenGL function by replacing it.
template <auto GlApi::*function, int* counter> struct Counted;
// Takes the signature apart so that `call` has exactly the type of the table entry it replaces.
// Function and counter are template arguments, so a plain function pointer is enough.
template <class R, class... A, R (GLAPIENTRY* GlApi::*function)(A...), int* counter> struct Counted<function, counter> {
    static R GLAPIENTRY call(A... arguments) {
        ++*counter;
        return (real.*function)(arguments...);
    }
    static void install() { gl.*function = call; }
};

class VideoMemory : public Stage {
protected:
    void SetUp() override {
        Stage::SetUp();
        // Sends what is still queued from the start, so that it doesn't count as the test's own
        // upload.
        VramTexture_FlushUploads();
        // Must come before the first `install`; otherwise `real` would hold the counting versions,
        // which would call themselves without end.
        real = gl;
        Counted<&GlApi::TexSubImage2D, &uploads>::install();
        Counted<&GlApi::ReadPixels, &readBacks>::install();
        Counted<&GlApi::BufferSubData, &vertexUploads>::install();
        Counted<&GlApi::DrawArrays, &draws>::install();
        Counted<&GlApi::UseProgram, &stateChanges>::install();
        Counted<&GlApi::Enable, &stateChanges>::install();
        Counted<&GlApi::Disable, &stateChanges>::install();
        Counted<&GlApi::BindTexture, &stateChanges>::install();
        Counted<&GlApi::BindFramebuffer, &stateChanges>::install();
        Counted<&GlApi::Uniform1i, &stateChanges>::install();
        Counted<&GlApi::Uniform2f, &stateChanges>::install();
        Counted<&GlApi::UniformMatrix4fv, &stateChanges>::install();
        Counted<&GlApi::Viewport, &stateChanges>::install();
        uploads = readBacks = vertexUploads = stateChanges = draws = 0;
    }
    void TearDown() override {
        // Restored first, so that closing the window uses the real functions and the next test
        // doesn't copy counting ones.
        gl = real;
        Stage::TearDown();
    }
};

static std::vector<u16> noise(std::size_t count) {
    std::vector<u16> pixels(count);
    u32 seed = 1;
    // The seed is fixed and the u32 arithmetic wraps, so each run gets the same pixels. The upper
    // 16 bits are used.
    for (u16& p : pixels) p = static_cast<u16>((seed = seed * 1664525 + 1013904223) >> 16);
    return pixels;
}

TEST_F(VideoMemory, MergesUploadsAndReadsBackOnlyWhatWasDrawn) {
    const std::vector<u16> pixels = noise(32 * 32);
    Vram_LoadImage({0, 0, 16, 16}, pixels.data());
    Vram_LoadImage({16, 0, 16, 16}, pixels.data());
    // The second image touches the first and this one lies inside it, so one rectangle of 32 x 16
    // covers the three.
    Vram_LoadImage({4, 4, 8, 8}, pixels.data());
    VramTexture_FlushUploads();
    EXPECT_EQ(uploads, 1);

    uploads = 0;
    // The images are 2 wide, 4 apart and in alternating rows, so they can't be merged. All 128
    // must fit into the queue without an upload.
    for (i16 i = 0; i < 128; ++i) Vram_LoadImage({static_cast<i16>(i * 4), static_cast<i16>(100 + i % 2 * 4), 2, 2}, pixels.data());
    EXPECT_EQ(uploads, 0);
    Vram_LoadImage({0, 300, 2, 2}, pixels.data());
    // The 129th change finds the queue full and sends the 128 before it, while it waits itself.
    EXPECT_EQ(uploads, 128);

    u16 out[32 * 32];
    Vram_ReadRect(out, 0, 0, 32, 32);
    EXPECT_EQ(readBacks, 0);
    DrawSplit& area = split();
    area.drawsToDisplay = false;
    // Only columns and rows 40 to 55 are now newer in the texture. Reading 0 to 31 doesn't touch
    // them and needs no read back; the first read of the area needs one, and the second finds the
    // mirror up to date.
    area.target = {40, 40, 16, 16};
    quad(0, 0, 16, 16, {255, 255, 255});
    flush();
    Vram_ReadRect(out, 0, 0, 32, 32);
    EXPECT_EQ(readBacks, 0);
    Vram_ReadRect(out, 40, 40, 16, 16);
    EXPECT_EQ(readBacks, 1);
    EXPECT_EQ(out[0], 0x7FFF);
    Vram_ReadRect(out, 40, 40, 16, 16);
    EXPECT_EQ(readBacks, 1);
}

TEST_F(VideoMemory, IsTheSameAfterSaveClearAndRestore) {
    const std::vector<u16> pixels = noise(kVramWidth * kVramHeight);
    Vram_LoadImage({0, 0, kVramWidth, kVramHeight}, pixels.data());
    DrawSplit& area = split();  // this drawing is only in the texture until it is read back
    area.drawsToDisplay = false;
    area.target = {100, 200, 60, 50};
    quad(10, 10, 20, 20, {248, 128, 8});
    flush();
    g_gpuState.draw.texturePage = 77;
    g_gpuState.maskSet = 1;

    std::vector<u8> state(kVramStateBytes);
    // A buffer one byte too small must be refused.
    EXPECT_FALSE(VramState_Write(state.data(), kVramStateBytes - 1));
    ASSERT_TRUE(VramState_Write(state.data(), kVramStateBytes));
    // Empties the mirror, the texture and the GPU state, so that what is found later can only come
    // from the saved state.
    Vram_FillRect({0, 0, kVramWidth, kVramHeight}, 0, 0, 0);
    VramTexture_FlushUploads();
    g_gpuState = {};

    std::vector<u8> damaged = state;
    damaged[4] = 2;
    EXPECT_FALSE(VramState_Read(damaged.data(), kVramStateBytes));
    // The refused state must not have changed the mirror, which is still cleared here.
    EXPECT_EQ(g_vramMirror[200][100], 0);
    ASSERT_TRUE(VramState_Read(state.data(), kVramStateBytes));
    EXPECT_EQ(g_gpuState.draw.texturePage, 77);
    EXPECT_EQ(g_gpuState.maskSet, 1);

    // Checks that the texture was restored, too: `Vram_MarkGpuWritten` makes `VramState_Write` read everything back from the texture.
    VramTexture_FlushUploads();
    // Overwrites the mirror with a pattern, so that the comparison fails if anything is not read
    // back.
    std::memset(g_vramMirror, 0x55, sizeof g_vramMirror);
    Vram_MarkGpuWritten(0, 0, kVramWidth, kVramHeight);
    std::vector<u8> again(kVramStateBytes);
    ASSERT_TRUE(VramState_Write(again.data(), kVramStateBytes));
    EXPECT_TRUE(again == state);

    const ScratchFolder folder;
    ASSERT_TRUE(Vram_DumpRaw(folder.path().c_str(), 7));
    const auto dump = File_ReadWhole(folder / "vram000007.bin", 2 * kVramBytes);
    ASSERT_TRUE(dump && dump->size() == kVramBytes);
    EXPECT_EQ(std::memcmp(dump->data(), g_vramMirror, kVramBytes), 0);
}

TEST(VramMirror, ClipsTransfersOnEverySide) {
    const std::vector<u16> pixels = noise(64 * 64);
    Vram_LoadImage({-8, -8, 16, 16}, pixels.data());
    // Eight columns and rows are cut off, so the first visible pixel is (8, 8) of the source,
    // whose rows are still 16 long.
    EXPECT_EQ(g_vramMirror[0][0], pixels[8 * 16 + 8]);
    EXPECT_EQ(g_vramMirror[7][7], pixels[15 * 16 + 15]);
    Vram_LoadImage({1016, 504, 16, 16}, pixels.data());
    EXPECT_EQ(g_vramMirror[511][1023], pixels[7 * 16 + 7]);
    // With no pixels given, this copies within video memory. The last pixel is 3 right of and 3
    // below the target's corner, so it gets what stood at (1019, 507), pixel (3, 3) of the image
    // above.
    Vram_WriteRect(nullptr, 1016, 504, 16, 16, 1020, 508);  // source and target overlap and cross the edge of video memory
    EXPECT_EQ(g_vramMirror[511][1023], pixels[3 * 16 + 3]);
    Vram_WriteRect(nullptr, 0, 0, 8, 8, 4, 4);  // source and target overlap
    // Expects the old value of (7, 7), which is itself part of the target. A simple forward copy
    // would have overwritten it before reading it.
    EXPECT_EQ(g_vramMirror[11][11], pixels[15 * 16 + 15]);

    // More changes than the queue holds. Without a texture they must not be queued.
    for (i16 i = 0; i < 500; ++i) Vram_LoadImage({static_cast<i16>(i * 2), static_cast<i16>(100 + i % 2 * 4), 1, 1}, pixels.data());

    // The file ends early: only two of the image's 100 rows are there, and must be loaded.
    std::vector<u8> file(4 + 4 + 20 + 8);
    const u32 mark = 32, length = 4000;
    // The image is 2 wide, so a row takes 4 bytes, and the 8 bytes of pixels in the file fill rows
    // 300 and 301.
    const i16 box[4] = {300, 300, 2, 100};
    std::memcpy(file.data(), &mark, 4);
    std::memcpy(file.data() + 4, &length, 4);
    std::memcpy(file.data() + 8 + 12, box, 8);
    std::memset(file.data() + 8 + 20, 0x11, 8);
    // Clears the place first, so that a 0 in row 302 shows that loading stopped after the second
    // row.
    Vram_FillRect({300, 300, 8, 8}, 0, 0, 0);
    Vram_LoadImageFile(file.data(), file.size());
    EXPECT_EQ(g_vramMirror[301][301], 0x1111);
    EXPECT_EQ(g_vramMirror[302][300], 0);
}

TEST_F(VideoMemory, SteadyFramesRepeatNoState) {
    showDisplay(0, 0, 160, 120, {0, 0, 0});
    Frame_BeginOnce();
    for (int frame = 0; frame < 3; ++frame) {
        // Reset in each frame, so the checks below see the third one alone, when the state is
        // already set. Its 100 splits need one vertex upload and 100 draws, and as they share
        // their settings, no state change.
        vertexUploads = stateChanges = draws = 0;
        for (int i = 0; i < 100; ++i) {
            split(BlendMode::Add);
            quad(static_cast<float>(i), 0, 10, 10, {1, 2, 3});
        }
        flush();
    }
    EXPECT_EQ(vertexUploads, 1);
    EXPECT_EQ(draws, 100);
    EXPECT_EQ(stateChanges, 0);
}
