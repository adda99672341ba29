/*
 * Tests the playing of XA sound with sectors built here from a sine, so that pitch, level and
 * length are known beforehand. sineSector packs one sector and sineTrack joins several into a
 * track. A track is either handed over whole with XaStream_Play or sent sector by sector after
 * XaStream_BeginSectors. Recording drives the stream forward, and the results are read from the
 * recorded sound and from g_spu.stream.
 */
#include "psx/spu/spu.h"
#include "psx/spu/spu_state.h"
#include "psx/spu/xa_stream.h"
#include "tests/support/sound.h"

#include <cmath>
#include <cstring>
#include <gtest/gtest.h>
#include <numbers>

using namespace xa_sector;

// Each sample is stored in four bits.
static std::vector<u8> sineSector(int number, bool stereo, bool slow, double hz) {
    // Starts as zeros. The loops below only OR bits in, and the untouched headers of the sound
    // groups select no filter and no shift.
    std::vector<u8> out(Bytes);
    // The four bytes of the subheader are stored twice in a row, and both copies must agree.
    for (int twice = 0; twice < 2; ++twice)
        out[twice * 4u + File] = FileNumber, out[twice * 4u + Submode] = 0x64, out[twice * 4u + Coding] = u8(stereo | slow << 2);
    const int frames = stereo ? StereoFrames : MonoFrames;
    for (int unit = 0; unit < 18 * 8; ++unit)
        for (int i = 0; i < 28; ++i) {
            // Counts on from sector to sector, so the sine has no jump at the seams. In stereo,
            // units 2k and 2k + 1 are left and right of the same frames: unit 5, sample 3 is frame
            // 2 * 28 + 3 = 59 of the sector.
            const int frame = number * frames + (stereo ? unit / 2 : unit) * 28 + i;
            const double value = std::sin(2 * std::numbers::pi * hz * frame / (slow ? 18900 : 37800));
            // A group has 16 header bytes and then rows of 4 bytes, each row with one sample from
            // each of its 8 units. Unit 13, sample 2 lies in group 1 at byte 16 + 8 + 2 = 26, in
            // the high half.
            u8& byte = out[SubheaderBytes + unsigned(unit / 8) * GroupBytes + 16 + 4u * unsigned(i) + unsigned(unit % 8) / 2];
            byte |= u8((std::lround(7 * value) & 15) << (unit & 1) * 4);
        }
    return out;
}

static XaSectors sineTrack(int count, bool stereo, bool slow, double hz) {
    XaSectors out{{}, Bytes, 0, u32(count), slow ? 18900 : 37800, stereo ? 2 : 1};
    for (int i = 0; i < count; ++i) {
        const std::vector<u8> sector = sineSector(i, stereo, slow, hz);
        out.data.insert(out.data.end(), sector.begin(), sector.end());
    }
    return out;
}

TEST(XaStream, PlaysAtItsPitchAndEnds) {
    for (const bool stereo : {false, true})
        for (const bool slow : {false, true}) {
            SCOPED_TRACE(testing::Message() << "stereo " << stereo << " slow " << slow);
            const FreshSpu fresh;
            XaSectors track = sineTrack(12, stereo, slow, 440);
            // Worked out before the track is moved away. 12 mono sectors at 37800 Hz have 48384
            // frames, which last 56448 frames at 44100 Hz.
            const int length = int(Audio_FramesAt44100(XaSectors_Frames(track), track.rate));
            XaStream_Play(std::move(track), {0, 0, false}, 0x7FFF, 0x3FFF);
            // Stops one frame before the end, where the stream must still be active; the single
            // frame recorded later ends it.
            const Recording sound = Sound_Record(length - 1);
            EXPECT_TRUE(XaStream_IsActive());
            const SoundFigures figures = Sound_Measure(sound, 100);
            EXPECT_NEAR(figures.pitch, 440, 1);
            // The largest sample is 7 out of 8, and dividing by the root of 2 turns the peak of a
            // sine into its effective level, here about 0.557. The right volume is half the left
            // one.
            EXPECT_NEAR(figures.left, 0.9 * 7 / 8 / std::sqrt(2.), 0.03);
            EXPECT_NEAR(figures.right, figures.left / 2, 0.01);
            Sound_Record(1);
            EXPECT_FALSE(XaStream_IsActive());
            EXPECT_EQ(Sound_Measure(Sound_Record(1000)).peak, 0);

            XaSectors silence = sineTrack(1, stereo, slow, 0);
            // Header 0x10 chooses the filter that adds 60/64 of the previous value. The data is
            // all zeros, so only values kept from the last track could make a sound.
            for (int group = 0; group < 18; ++group) std::fill_n(&silence.data[SubheaderBytes + std::size_t(group) * GroupBytes], 16, u8(0x10));
            XaStream_Play(std::move(silence), {0, 0, false}, 0x7FFF, 0x7FFF);
            EXPECT_EQ(Sound_Measure(Sound_Record(100)).peak, 0) << "nothing is left of the last track";
        }
}

TEST(XaStream, SevenFramesTakeSix) {
    const FreshSpu fresh;
    XaStream_Play(sineTrack(2, true, false, 440), {0, 0, false}, 0, 0);
    Sound_Record(7);
    // The position has 16 fractional bits. Adding a truncated step of 56173 seven times would give
    // 393211, just short of 6 * 65536 = 393216, and read as 5.
    EXPECT_EQ(g_spu.stream.sourcePosition >> 16, 6u);
    EXPECT_EQ(g_spu.stream.outputPosition, 7u);
}

TEST(XaStream, RemembersWhatWasJustPlayed) {
    const FreshSpu fresh;
    XaStream_Play(sineTrack(6, true, false, 440), {0, 0, false}, 0, 0);
    // Frame 10080 - 8192 + 20 = 1908, still in the first sector. It must survive until frame 10079
    // is unpacked, while frame 1887, one too old, then reads as 0.
    const i16 early = XaStream_Sample(0, 5 * StereoFrames - 8192 + 20);
    EXPECT_NE(early, 0);
    XaStream_Sample(0, 5 * StereoFrames - 1);  // unpacks four more sectors; the last 8,192 frames must still be there
    EXPECT_EQ(XaStream_Sample(0, 5 * StereoFrames - 8192 + 20), early);
    EXPECT_EQ(XaStream_Sample(0, 5 * StereoFrames - 8193), 0);
    EXPECT_EQ(XaStream_Sample(0, 6 * StereoFrames), 0);
    EXPECT_NEAR(XaStream_LevelAt(20), 0x7000, 0x1000);
}

TEST(XaStream, TakesSectorsOneByOne) {
    const FreshSpu fresh;
    ASSERT_TRUE(XaStream_BeginSectors(0, 0x7FFF, 0x7FFF));
    EXPECT_FALSE(XaStream_IsActive());
    std::vector<u8> other = sineSector(0, true, false, 440);
    // The channel is changed in both copies of the subheader, so the sector is refused for its
    // channel and not because the copies differ.
    other[Channel] = other[4 + Channel] = 3;
    EXPECT_EQ(XaStream_SubmitSector(other.data()), XaSubmit::Refused);
    int sent = 0;
    while (XaStream_SubmitSector(sineSector(sent, true, false, 440).data()) == XaSubmit::Taken) ++sent;
    // The queue takes 64 sectors while nothing is played.
    EXPECT_EQ(sent, 64);
    // A mono sector doesn't fit the stereo track already begun, so it is refused for good, even
    // though the queue is full as well.
    EXPECT_EQ(XaStream_SubmitSector(sineSector(0, false, false, 440).data()), XaSubmit::Refused);

    Recording sound;
    // 100 sectors last 235200 frames or 320 blanks, so the remaining 80 blanks show what happens
    // when no more sectors come. Playing makes room in the queue, and the loop refills it after
    // each blank.
    for (int blank = 0; blank < 400; ++blank) {
        const Recording piece = Sound_Record(AudioFramesPerBlank);
        sound.insert(sound.end(), piece.begin(), piece.end());
        while (sent < 100 && XaStream_SubmitSector(sineSector(sent, true, false, 440).data()) == XaSubmit::Taken) ++sent;
    }
    const std::size_t played = std::size_t(Audio_FramesAt44100(100 * StereoFrames, 37800));
    EXPECT_NEAR(Sound_Measure(sound, 100, played - 200).pitch, 440, 0.5) << "no sector is lost or heard twice";
    EXPECT_EQ(Sound_Measure(sound, played + 10).peak, 0);
    EXPECT_TRUE(XaStream_IsActive()) << "it waits for more";
    // The stream would go on waiting for sectors, so it is ended by hand.
    XaStream_Clear();
}
