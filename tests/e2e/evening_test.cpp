// The sound of a session must match tests/e2e/runs/evening.txt. VEK_KEEP_RUNS=1 updates that file.
#include "tests/support/play_folder.h"
#include "tests/support/sound.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>

namespace {
struct Second {
    int left, right;  // loudness, in 1/1000 of full volume
    int pitch;        // Hz, of the left channel
    // Loudness is rounded to thousandths, so less than 0.0005 of full volume in both channels
    // counts as silence.
    bool isSilent() const { return !left && !right; }
};
using Evening = std::vector<Second>;

Recording soundOf(const PlayFolder& play) {
    const std::string bytes = play.read("sound");
    // The division drops an incomplete frame at the end, and the copy below takes exactly the
    // bytes of the whole frames.
    Recording sound(bytes.size() / sizeof(AudioFrame));
    std::memcpy(sound.data(), bytes.data(), sound.size() * sizeof(AudioFrame));
    return sound;
}

Evening listen(const Recording& sound) {
    Evening out;
    // Only full seconds are measured: 2.5 seconds of sound give two entries.
    for (std::size_t at = 0; at + AudioRate <= sound.size(); at += AudioRate) {
        const SoundFigures heard = Sound_Measure(sound, at, AudioRate);
        out.push_back({int(std::lround(1000 * heard.left)), int(std::lround(1000 * heard.right)), int(std::lround(heard.pitch))});
    }
    return out;
}

void write(const Evening& evening, const std::filesystem::path& path) {
    std::ofstream file(path);
    file << "second left right pitch\n";
    for (std::size_t i = 0; i < evening.size(); ++i) file << i << ' ' << evening[i].left << ' ' << evening[i].right << ' ' << evening[i].pitch << '\n';
}

Evening read(const std::filesystem::path& path) {
    std::ifstream file(path);
    std::string head;
    std::getline(file, head);
    Evening out;
    Second second{};
    // The number of the second is read to get past it; the position in the list takes its place.
    for (int number; file >> number >> second.left >> second.right >> second.pitch;) out.push_back(second);
    return out;
}

// The margin is 1 plus a fiftieth of the larger value in whole numbers: 200 and 205 are alike (1 +
// 4 = 5), 200 and 206 are not. Thanks to the 1, 0 and 1 are alike too.
bool isLike(int a, int b) { return std::abs(a - b) <= 1 + std::max(a, b) / 50; }  // other machines may round the test disc's samples differently
bool isLike(const Second& a, const Second& b) { return isLike(a.left, b.left) && isLike(a.right, b.right) && isLike(a.pitch, b.pitch); }
}  // namespace

TEST(Evening, SoundsAsItDid) {
    const PlayFolder play;
    std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\nfps60=0\n[Audio]\nvol_fx=200\nvol_music=120\nvol_voice=250\n";
    const ProgramEnd end =
        play.play({"VEK_DEV_RACE=2", "VEK_DEV_LAPS=2", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_NO_PICTURES=1", "VEK_DEV_EXIT_AFTER_PAD=1", "VEK_DEV_AUDIO=sound",
                   "VEK_DEV_PAD=race+150:Z,pause+90:Z,race+90:Z,pause+90:Z,results+150:X,menu+20:D,30:X,tracks+20:D,30:X,60:X,90:X,race+90:Z,pause+30:U,40:X,"
                   "title+150:T"});
    ASSERT_EQ(end.status, 0) << end.out << end.err;
    const Evening evening = listen(soundOf(play));

    constexpr int Pauses = 2;
    auto at = evening.begin();
    // Finds a silent stretch, from at up to on, and compares the loudness around it. The seconds
    // right at its edges may be partly silent, so it takes the one before the last loud second and
    // the one after the first. The two ASSERTs keep these indexes within the list and also catch a
    // missing silence. From 200 before the pause, 150 to 250 is accepted after it.
    for (int pause = 0; pause < Pauses; ++pause) {
        at = std::find_if(at, evening.end(), [](const Second& second) { return second.isSilent(); });
        const auto on = std::find_if_not(at, evening.end(), [](const Second& second) { return second.isSilent(); });
        ASSERT_GT(at - evening.begin(), 2);
        ASSERT_GT(evening.end() - on, 2) << "no silence in pause " << pause;
        EXPECT_NEAR(on[1].left, at[-2].left, at[-2].left / 4) << "it goes on as loud as before pause " << pause;
        at = on;
    }

    const std::filesystem::path path = Places_Source("tests/e2e/runs/evening.txt");
    // The file is written before it is read, so a run that updates it compares the sound with
    // itself.
    if (std::getenv("VEK_KEEP_RUNS")) write(evening, path);
    const Evening was = read(path);
    EXPECT_EQ(evening.size(), was.size());
    // The lambda picks the overload for whole seconds, as the bare name isLike would be ambiguous.
    const auto [is, before] = std::ranges::mismatch(evening, was, [](const Second& a, const Second& b) { return isLike(a, b); });
    // If either list is used up, all the seconds they share are alike, and a difference in length
    // has already been reported above.
    if (is == evening.end() || before == was.end()) return;
    ADD_FAILURE() << "second " << is - evening.begin() << " was " << before->left << ' ' << before->right << ' ' << before->pitch << " and is " << is->left
                  << ' ' << is->right << ' ' << is->pitch;
}
