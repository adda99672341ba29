// Pictures of real moments must match those in tests/e2e/moments. VEK_KEEP_RUNS=1 updates the stored pictures.
#include "tests/support/pad_presses.h"
#include "tests/support/shots.h"
#include "tools/testdisc/png_writer.h"

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <memory>
#include <stb/stb_image.h>

namespace {
// Each test names a moment, and expectMoment plays the program up to it, shrinks the picture of
// that frame and compares it with the stored PNG texel by texel. The play folder, the settings and
// the variables must be complete before the program starts, because everything is judged from what
// that one run leaves behind. Small colour differences are tolerated, and a single texel beyond
// the limit fails the test.
int apart(u32 a, u32 b) {  // largest difference between the two colours in red, green or blue
    int most = 0;
    // The shifts are 0, 8 and 16, so the top byte is not compared. For 0x102030 and 0x10204F the
    // differences are 31, 0 and 0, and the result is 31.
    for (int shift = 0; shift < 24; shift += 8) most = std::max(most, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
    return most;
}

void keep(const SmallShot& shot, const std::filesystem::path& path) {
    const std::vector<u8> file = Png_Encode(shot.texels, u32(shot.width), u32(shot.height));
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(file.data()), std::streamsize(file.size()));
}

SmallShot kept(const std::filesystem::path& path) {
    int width = 0, height = 0, channels = 0;
    // The last argument asks for four channels whatever the file has, so that each texel fills one
    // u32. If the file is missing, the pointer is null and the sizes stay 0, which gives a picture
    // without texels.
    const std::unique_ptr<stbi_uc, void (*)(void*)> texels(stbi_load(path.c_str(), &width, &height, &channels, 4), stbi_image_free);
    SmallShot out{width, height, std::vector<u32>(std::size_t(width) * std::size_t(height))};
    if (texels) std::memcpy(out.texels.data(), texels.get(), out.texels.size() * sizeof(u32));
    return out;
}

void expectMoment(const char* name, int frame, std::vector<std::string> variables, const char* settings = nullptr) {
    constexpr int Times = 4, Rounding = 28;
    const PlayFolder play;
    // The temporary stream closes at the end of this statement, so the settings are on the disk
    // before the program starts.
    if (settings) std::ofstream(play / "config.ini") << settings;
    std::filesystem::create_directories(play / "shots");
    // The program ends two frames after the wanted one, for example at 472 for frame 470, so that
    // it still runs when the picture is due.
    for (const std::string& more : {std::string("VEK_DEV_SHOT_DIR=shots"), std::string("VEK_DEV_SHOT_EVERY=100000"),
                                    "VEK_DEV_SHOT_FROM=" + std::to_string(frame), "VEK_DEV_EXIT_FRAME=" + std::to_string(frame + 2)})
        variables.push_back(more);
    const ProgramEnd end = play.play(variables);
    ASSERT_EQ(end.status, 0) << end.out << end.err;

    const SmallShot is = Shot_Shrink(play, frame, Times);
    // Without this check, an empty picture and a stored one that can't be read would have equal
    // sizes and count as a match.
    ASSERT_FALSE(is.texels.empty());
    const std::filesystem::path path = Places_Source("tests/e2e/moments") / (std::string(name) + ".png");
    // This must come before the stored picture is read: with the variable set, the comparison
    // below then uses what has just been written.
    if (std::getenv("VEK_KEEP_RUNS")) keep(is, path);
    const SmallShot was = kept(path);
    // The loop indexes both pictures with the same number, so unequal sizes must end the test
    // here. A missing stored picture has no texels and ends it too.
    ASSERT_EQ(is.texels.size(), was.texels.size()) << path;
    int others = 0, x = 0, y = 0;
    for (std::size_t i = 0; i < is.texels.size(); ++i) {
        // A difference of 28 still passes, and 29 counts.
        if (apart(is.texels[i], was.texels[i]) <= Rounding) continue;
        // Only the first differing texel sets the place. In a picture 128 wide, number 300 is at x
        // 44, y 2.
        if (!others++) x = int(i) % is.width, y = int(i) / is.width;
    }
    EXPECT_EQ(others, 0) << "differ from " << path << ", the first at " << x << ", " << y;
    if (others) keep(is, Places_Program((std::string(name) + "-is.png").c_str()));
}
}  // namespace

TEST(Moments, OnePlayerInTheFirstLap) { expectMoment("one-player", 470, {"VEK_DEV_RACE=0", "VEK_DEV_AUTOPILOT=1"}); }

TEST(Moments, TheSameWithAPictureOfHisOwn) {
    expectMoment("own-picture", 470, {"VEK_DEV_RACE=0", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_SHOT_PRESENTED=1"},
                 "[Video & QoL]\nskip_intro=1\nfps60=0\naspect_ratio=1\nrender_scale=2\ntexture_filtering=1\ndithering=0\npgeo=2\nscreen_filter=5\n"
                 "[Extras]\ncolour_filter=2\n[State]\ncamera_far=1\nwindow_w=640\nwindow_h=400\n");
}

TEST(Moments, TwoPlayersInTheFirstLap) { expectMoment("two-players", 440, {"VEK_DEV_RACE=0", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_PLAYERS=2", "VEK_DEV_ARCADE=1"}); }

TEST(Moments, FourPlayersInABattle) {
    expectMoment("battle", 650,
                 {"VEK_DEV_MODE=battle", "VEK_DEV_RACE=18", "VEK_DEV_PLAYERS=4", "VEK_DEV_BATTLE=lives", "VEK_DEV_LIMIT=3", "VEK_DEV_AUTOPILOT=1"});
}

TEST(Moments, AHubOfTheAdventure) { expectMoment("hub", 400, {"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26", "VEK_DEV_AUTOPILOT=1"}); }

TEST(Moments, TwoLeadACupWithEqualPoints) {  // shows the points after the cup's second race
    expectMoment("cup-tie", 3080,
                 {"VEK_DEV_MODE=arcadecup", "VEK_DEV_SEED=2", "VEK_DEV_LAPS=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_PAD=results+115:X,275:X,results+115:X"});
}

TEST(Moments, AGhostLeadsTheTrialThatWasBegunAgain) {
    expectMoment("restarted-trial", 2020,
                 {"VEK_DEV_MODE=tt", "VEK_DEV_RACE=0", "VEK_DEV_LAPS=3", "VEK_DEV_AUTOPILOT=1",
                  "VEK_DEV_PAD=results+115:X,name+20:Z,30:X,menu+20:X,start+130:S:90"});  // S: the player brakes, so that the ghost leads
}

TEST(Moments, TheTitleBehindARaceThatWasQuit) {
    expectMoment("title", 640, {"VEK_DEV_RACE=0", "VEK_DEV_AUTOPILOT=1", PadPresses().see("race").press("     Z").see("pause").press("UX").variable()});
}

TEST(Moments, TheEndOfTheTrackList) {
    expectMoment("last-tracks", 160,
                 {PadPresses().see("title").press("Z").see("menu").press(" DX DX").see("racers").press("X").see("tracks").press("U").variable()});
}
