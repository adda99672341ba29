// Discs with parts in other places must look and sound like the usual test disc. VEK_FUZZ_DISCS=200 plays 200 discs.
#include "core/types.h"
#include "tests/support/pad_presses.h"
#include "tests/support/shots.h"
#include "tests/support/test_disc.h"

#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>
#include <random>

namespace {
// Builds test discs from numbered variants, plays the same scripted way through the game on each,
// and compares pictures and loudness with one run on the usual disc. The pad script, the frame
// numbers in Shown and the exit frame belong together: a change to the script moves what can be
// seen at a given frame. The pictures are compared only in areas chosen for each frame, and discs
// with Gaps are only checked for a clean end, the hub's loads and complaints about damage.
constexpr u32 Gaps = 512, Everything = 0x7FFFFF & ~Gaps;  // Gaps: some models and icons are missing; such discs aren't compared with the usual one
namespace Shown {                                         // frame numbers; only every 25th frame has a picture
// A new number must be a multiple of 25 and lie below the exit frame 1755. HubAgain is the last
// one that fits.
constexpr int Menu = 50, Grid = 250, Countdown = 400, Saves = 575, Hub = 1125, HubAgain = 1750;
}
// Left, top, right and bottom, as shares of the picture.
constexpr ShotArea BetweenTexts{0, 0.16, 1, 0.84}, BelowCounters{0, 0.2, 1, 1}, MenuRows{0.32, 0.05, 0.68, 0.95}, SmallMap{0.75, 0.65, 0.97, 0.95},
    BelowSaves{0, 0.75, 1, 0.9};

int numberOf(const char* variable, int unset) {
    const char* const value = std::getenv(variable);
    // The fallback is only for a variable that isn't set. Text that is no number gives 0.
    return value ? std::atoi(value) : unset;
}

std::string presses() {
    PadPresses pad;
    pad.see("title").press("Z").see("menu").press("DDXXXDXX").see("racers").press("X").see("tracks").press("XX");
    pad.see("race").press("Z").see("pause").press("UX").see("title").press("Z");
    pad.see("menu").press("X").see("saves").press("X").see("room").press("DX").see("racers").press("RX").see("name").press("XZRX");
    pad.see("hub").press("X").see("race").press("Z").see("pause").press("UX");
    return pad.whenever("scene", 'X').variable();
}

ProgramEnd playThrough(const PlayFolder& play, const std::string& disc) {
    std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\nfps60=0\n[Archipelago]\nskip_hints=1\n";
    std::filesystem::create_directories(play / "shots");
    return play.run({"--disc", disc}, {"VEK_DEV_FAST=1", "VEK_DEV_AUTOPILOT=2", presses(), "VEK_DEV_ROUTE=-3748,6108,500", "VEK_DEV_EXIT_FRAME=1755",
                                       "VEK_DEV_SHOT_DIR=shots", "VEK_DEV_SHOT_EVERY=25", "VEK_DEV_AUDIO=sound.raw"});
}

double loudnessOf(const PlayFolder& play) {
    const std::string sound = play.read("sound.raw");
    double sum = 0;
    // The low byte of each sample comes first. Without the casts to u8, a byte such as 0x80 could
    // be negative and spoil the other half. The bytes 00 80 make -32768 and add 32768 to the sum.
    for (std::size_t at = 0; at + 2 <= sound.size(); at += 2) sum += std::abs(double(i16(u8(sound[at]) | u8(sound[at + 1]) << 8)));
    // Divides by bytes and not by samples, so this is about half the mean level, which doesn't
    // matter when two such values are compared. The added 1 keeps an empty file from dividing by
    // zero.
    return sum / double(sound.size() + 1);
}

void expectAlike(const PlayFolder& play, const PlayFolder& usual) {
    EXPECT_LT(Shot_Difference(play, Shown::Grid, usual, Shown::Grid, BetweenTexts), 0.1) << "eight karts stand on the grid";
    EXPECT_LT(Shot_Difference(play, Shown::Countdown, usual, Shown::Countdown, SmallMap), 1) << "the karts' marks are at the map's start";
    EXPECT_LT(Shot_Difference(play, Shown::Hub, usual, Shown::Hub, BelowCounters), 1);
    EXPECT_LT(Shot_Difference(play, Shown::HubAgain, usual, Shown::HubAgain, BelowCounters), 1) << "the hub has its own textures again";
    const double rows = Shot_Variety(usual, Shown::Menu, MenuRows);  // the letters may differ: the program has its own for those that the disc lacks
    // A usual variety of 30 allows values from 20 to 40.
    EXPECT_NEAR(Shot_Variety(play, Shown::Menu, MenuRows), rows, rows / 3) << "the menu can be read";
    EXPECT_LT(Shot_Difference(play, Shown::Saves, usual, Shown::Saves, BelowSaves), 1) << "menus have their colour";
    const double loudness = loudnessOf(usual);
    // A fifth in either direction: 500 allows 400 to 600.
    EXPECT_NEAR(loudnessOf(play), loudness, loudness / 5);
}
}  // namespace

TEST(OtherDiscsPlayed, LookAndSoundLikeTheUsualOne) {
    const int discs = numberOf("VEK_FUZZ_DISCS", 3), first = numberOf("VEK_FUZZ_FIRST", 1);
    const PlayFolder usual;
    // Every other disc is measured against this run, so nothing further makes sense if it fails.
    ASSERT_EQ(playThrough(usual, TestDisc_Image()).status, 0);
    for (int number = first; number < first + discs; ++number) {
        // Disc 1 has all variations but the gaps. Any other disc gets its variant from its number
        // alone, so VEK_FUZZ_FIRST=57 with VEK_FUZZ_DISCS=1 plays disc 57 of a long run again.
        const u32 seed = number == 1 ? Everything : std::mt19937(u32(number))();
        SCOPED_TRACE("testdisc --variant " + std::to_string(seed));
        const PlayFolder play;
        const std::string disc = play / "other.bin";
        ASSERT_EQ(std::system((Places_Program("testdisc").string() + " --measured --variant " + std::to_string(seed) + " " + disc).c_str()), 0);
        const ProgramEnd end = playThrough(play, disc);
        EXPECT_EQ(end.status, 0) << end.err;
        // The script reaches the hub, goes into a race and quits it, so the hub is loaded twice.
        EXPECT_EQ(end.loads("hub2"), 2) << end.out;
        EXPECT_FALSE(end.said("damaged") || end.complained("damaged")) << end.out << end.err;
        if (!(seed & Gaps)) expectAlike(play, usual);
        if (discs > 10) std::printf("disc %d: %u\n", number, seed), std::fflush(stdout);
    }
}
