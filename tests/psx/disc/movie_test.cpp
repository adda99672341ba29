/*
 * Checks the movie decoder and the reader that gathers frames from a stream file. A drawn
 * landscape goes through the test encoder; the decoded pixels are compared with the same drawing,
 * so no reference files are needed. For the reader, encoded frames are cut into sectors, mixed
 * with sound sectors and written in three sector layouts, some with parts left out.
 */
#include "psx/disc/movie_stream.h"
#include "psx/disc/video_frame.h"
#include "tests/support/places.h"
#include "tools/testdisc/movie_encoder.h"
#include "tools/testdisc/png_writer.h"
#include <algorithm>
#include <cmath>
#include <fstream>
#include <gtest/gtest.h>
#include <random>

namespace {
constexpr int Width = 200, Height = 104;

// the test's picture: a landscape with smooth areas, sharp edges and strong colours
MovieColour scene(int x, int y) {
    // `hill` lies between 50 and 74, and `road` is looked at only where y is above hill + 6. There
    // y - 50 is positive, so the division by zero in row 50 has no effect.
    const double sun = std::hypot(x - 150, y - 26), hill = 62 + 12 * std::sin(x / 23.0), road = std::abs(x - 100) / (y - 50.0);
    if (y > hill + 6 && road < 0.8) return (y / 8 % 2 && road < 0.06) ? MovieColour{250, 240, 200} : MovieColour{90, 90, 100};
    if (y > hill) return {60 + x / 4.0, 150, 50};
    return sun < 14 ? MovieColour{255, 200, 40} : MovieColour{110.0 + y, 160 + y * 0.8, 240};
}
// Takes 5 bits, red lowest, and returns the middle of the 8 values they stand for: 0 gives 4 and
// 31 gives 252. This keeps the loss of the lower bits to about 4 in the error.
int channel(u16 pixel, int index) { return (pixel >> 5 * index & 31) * 8 + 4; }
// Root of the mean squared difference over the 3 * 200 * 104 = 62400 colour values, in steps of a
// 0 to 255 scale.
double errorOf(const std::vector<u16>& pixels) {
    double sum = 0;
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x) {
            const MovieColour c = scene(x, y);
            const u16 pixel = pixels[std::size_t(y * Width + x)];
            sum += std::pow(channel(pixel, 0) - c.red, 2) + std::pow(channel(pixel, 1) - c.green, 2) + std::pow(channel(pixel, 2) - c.blue, 2);
        }
    return std::sqrt(sum / (3 * Width * Height));
}
void writePng(const char* path, const std::vector<u16>& pixels) {
    std::vector<u32> texels;
    for (const u16 p : pixels) texels.push_back(u32(channel(p, 0) | channel(p, 1) << 8 | channel(p, 2) << 16) | 0xFF000000);
    const std::vector<u8> png = Png_Encode(texels, Width, Height);
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(png.data()), std::streamsize(png.size()));
}
}  // namespace

TEST(VideoFrame, ComesOutAsItWentIn) {
    std::vector<u16> pixels(Width * Height);
    // The coarser scale loses more of the picture, so its limit is higher.
    for (const auto& [scale, most] : {std::pair{1, 12.0}, std::pair{8, 16.0}}) {
        ASSERT_TRUE(VideoFrame_Decode(Encoder_Frame(Width, Height, scale, scene), Width, Height, pixels.data()));
        EXPECT_LT(errorOf(pixels), most);
        if (const char* path = std::getenv("VEK_TEST_MOVIE_PNG")) writePng(path, pixels);
    }
}

TEST(VideoFrame, DamageIsRefusedOrHarmless) {
    const std::vector<u8> frame = Encoder_Frame(Width, Height, 4, scene);
    std::vector<u16> pixels(Width * Height);
    // Every length here is too short for the picture, from no data at all to a frame that lacks
    // its last 40 bytes.
    for (const std::size_t size : {std::size_t(0), std::size_t(7), std::size_t(8), frame.size() / 2, frame.size() - 40})
        EXPECT_FALSE(VideoFrame_Decode(Bytes(frame).first(size), Width, Height, pixels.data())) << size;
    std::mt19937 random(1);
    for (int round = 0; round < 60; ++round) {
        std::vector<u8> damaged = frame;
        // The first 8 bytes stay intact so that the damage gets past them into the data behind.
        // The result is not checked, since changed bytes may still decode; the call only has to
        // return.
        for (int i = 0; i < 4; ++i) damaged[8 + random() % (damaged.size() - 8)] = u8(random());
        VideoFrame_Decode(damaged, Width, Height, pixels.data());
    }
}

TEST(MovieStream, PassesOverTornFramesAndHandsOutTheSound) {
    // A static needs no capture, so the callback below can count without holding a reference.
    static int heard;
    const ScratchFolder folder;
    const std::vector<u8> frame = Encoder_Frame(Width, Height, 2, scene);
    for (const MovieSectors form : {MovieSectors{2352, 24}, MovieSectors{2336, 8}, MovieSectors{2048, 0}}) {
        std::ofstream out(folder / "a.str", std::ios::binary);
        const auto put = [&](std::vector<u8> sector, bool sound = false) {
            constexpr u8 Audio[] = {1, 1, 0x64, 1, 1, 1, 0x64, 1};
            // Puts the sector's payload at the layout's data offset, then fills up to the full
            // sector size.
            sector.insert(sector.begin(), form.dataAt, 0);
            // The sound header takes the 8 bytes directly before the data: from 16 in a sector of
            // 2352 bytes, from 0 in one of 2336. Sectors of 2048 bytes have no room for it.
            if (sound && form.dataAt) std::copy(std::begin(Audio), std::end(Audio), sector.begin() + form.dataAt - std::ssize(Audio));
            sector.resize(form.sectorBytes);
            out.write(reinterpret_cast<const char*>(sector.data()), std::streamsize(sector.size()));
        };
        for (u32 number = 1; number <= 4; ++number) {
            std::vector<std::vector<u8>> sectors = Encoder_Sectors(frame, number, Width, Height);
            // With three or more sectors, frame 2 still has its first and last after losing the
            // second, so the gap lies inside the frame.
            ASSERT_GT(sectors.size(), 2u);
            if (number == 2) sectors.erase(sectors.begin() + 1);
            if (number == 3) sectors.pop_back();
            // A sound sector filled with 7 goes before each picture sector, so the reader has to
            // sort them apart.
            for (const std::vector<u8>& sector : sectors) put(std::vector<u8>(2048, 7), true), put(sector);
        }
        // The file must be closed before it is opened for reading, or its last part could still be
        // in the stream's buffer.
        out.close();
        FileHandle file(std::fopen((folder / "a.str").c_str(), "rb"));
        MovieSectors found{};
        ASSERT_TRUE(StreamFile_DetectLayout(file.get(), &found));
        EXPECT_EQ(found.dataAt, form.dataAt);
        MovieStream movie(std::move(file), found, {});
        MovieFrame read{};
        heard = 0;
        for (const u32 number : {1u, 4u}) {
            // The callback's sector starts at the 8-byte sound header, so the data runs from index
            // 8 to 8 + 2047 = 2055. Checking both ends shows that whole sectors arrive.
            ASSERT_TRUE(movie.readFrame(read, [](const u8* sector) { heard += sector[2] == 0x64 && sector[8] == 7 && sector[2055] == 7; }));
            EXPECT_EQ(read.number, number);
            EXPECT_EQ(read.data, frame);
        }
        EXPECT_FALSE(movie.readFrame(read));
        EXPECT_EQ(heard > 8, form.dataAt > 0) << "cooked files have none";
        // Rewinding also has to work after the end was reached, and starts again at frame 1.
        ASSERT_TRUE(movie.rewind() && movie.readFrame(read));
        EXPECT_EQ(read.number, 1u);
    }
}
