// Damages files of saved states and recorded runs. The program must refuse each file with a message, or load it without harm. For a longer run:
// VEK_FUZZ_STATES=2000 vek_tests --gtest_filter='DamagedFiles*'. VEK_FUZZ_FIRST sets the number of the first damage.
#include "ap/session/ap_session.h"
#include "platform/plat.h"
#include "states/quick_save.h"
#include "states/replay.h"
#include "states/replay_cards.h"
#include "states/report.h"
#include "tests/support/running_game.h"
#include "tests/support/work_folder.h"

#include <filesystem>
#include <random>

namespace {
// `unset` counts only if the variable is missing. A value without digits is read as 0, so
// VEK_FUZZ_STATES=x would try no damage at all.
int numberOf(const char* variable, int unset) {
    const char* const value = std::getenv(variable);
    return value ? std::atoi(value) : unset;
}

// Most changes hit the first 700 bytes, where lengths and version numbers are.
void damage(const std::string& path, std::mt19937& random) {
    // The file must not be empty, because the position of a change is a remainder by its size.
    const auto size = std::filesystem::file_size(path);
    // One damage in five changes only the length: cut to 0 to `size` bytes, or made 1 to 64 bytes
    // longer, where the new bytes are zeros.
    if (random() % 5 == 0) return std::filesystem::resize_file(path, random() % 2 ? random() % (size + 1) : size + 1 + random() % 64);
    constexpr u32 Words[] = {0, 1, 0xFFFFFFFF, 0x7FFFFFFF, 0x80000000};
    std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
    for (u32 changes = 1 + random() % 3; changes; --changes) {
        const auto at = std::streamoff(random() % std::min<u64>(size, random() % 4 ? 700 : size));
        u32 word = Words[random() % std::size(Words)];
        if (random() % 2) {
            // Half of the changes flip a single bit of the word that is there, which gives values
            // close to sound ones. Near the end of the file the read comes up short and sets the
            // stream's error flags; without clear() the write below would do nothing.
            file.seekg(at).read(reinterpret_cast<char*>(&word), sizeof word);
            file.clear();
            word ^= 1u << random() % 32;
        }
        // Writes no further than the old end, so a change never makes the file longer. With 100
        // bytes and a change at 98, two bytes are written.
        file.seekp(at).write(reinterpret_cast<const char*>(&word), std::streamsize(std::min<u64>(sizeof word, size - u64(at))));
    }
}

class DamagedFiles : public RunningGame {
protected:
    const WorkFolder folder;

    // `attempt` tries to load the damaged file. The output must say that the file was refused or loaded.
    template <class Attempt> void damageEach(const std::vector<std::string>& files, Attempt attempt) {
        // Each number is the seed of one damage and also picks the file, so a failure can be
        // repeated alone with VEK_FUZZ_FIRST set to the printed number and VEK_FUZZ_STATES=1. This
        // holds only while the order of `files` stays the same.
        const int first = numberOf("VEK_FUZZ_FIRST", 0), last = first + numberOf("VEK_FUZZ_STATES", 24);
        for (int number = first; number < last; ++number) {
            std::mt19937 random{u32(number)};
            const std::string &path = files[std::size_t(number) % files.size()], sound = path + ".sound";
            std::filesystem::copy_file(path, sound);
            damage(path, random);
            testing::internal::CaptureStdout();
            attempt();
            const std::string said = testing::internal::GetCapturedStdout();
            const auto wasSaid = [&](const char* text) { return said.find(text) != said.npos; };
            EXPECT_TRUE(wasSaid("refused") || wasSaid("failed") || wasSaid("invalid") || wasSaid("corrupt") || wasSaid("mismatch") || wasSaid("loaded quick") ||
                        wasSaid("finished after"))
                << number << ": " << said;
            // Puts the sound copy back over the damaged file, so that damages don't add up and the
            // next copy_file finds its target name free.
            std::filesystem::rename(sound, path);
        }
    }
    // A failed ASSERT leaves only this function; the calling test goes on with its next line.
    static void pass(int frames) {
        for (int frame = 0; frame < frames; ++frame) ASSERT_TRUE(Game_RunPass());
    }
};
}  // namespace

TEST_F(DamagedFiles, QuickStatesAreRefusedOrLoaded) {
    const std::string path = "debug/states/quick.vekstates";
    go(ids::Level::WyrmQuarry);
    ASSERT_TRUE(QuickState_RequestSave());
    QuickState_RequestLoad();
    do pass(1);
    while (!QuickState_RequestLoad());  // false while the first load waits for the state's file
    // The request that ended the loop was accepted, too. It gets its pass here, before the file is
    // damaged.
    pass(1);
    damageEach({path}, [&] {
        QuickState_RequestLoad();
        pass(1);
    });
    // A load that seemed to go well may still have left something broken behind, so the game has
    // to run on for a while.
    pass(30);
}

TEST_F(DamagedFiles, RecordedRunsAreRefusedOrPlayed) {
    constexpr int Frames = 12;
    go(ids::Level::WyrmQuarry);
    ASSERT_TRUE(ReplayReport_CreateFolder());
    ASSERT_TRUE(Replay_StartReport(false, false));
    pass(Frames);
    Replay_Close();
    Replay_ReleaseMemcardSandbox();
    const ReportPaths report = Report_Paths();
    ASSERT_TRUE(Replay_StartPlayback(report.replay, false));
    EXPECT_FALSE(ap_net_init("ws://127.0.0.1:9")) << "no room is joined while a run plays";
    Replay_Close();
    Replay_ReleaseMemcardSandbox();
    // The replay stands twice in the list to get half of the damages: of the 24 default ones, 12
    // hit it and 6 each of the other two files.
    damageEach({report.replay, report.checkpoints, report.replay, report.settings}, [&] {
        const bool plays = Replay_StartPlayback(report.replay, false);
        // Up to 13 passes for 12 recorded ones, so that playback can come to its end and say so. A
        // refused file gets no pass, but the closing calls below are made for it as well.
        for (int frame = 0; plays && frame <= Frames && Game_RunPass(); ++frame) {}
        Replay_Close();
        Replay_ReleaseMemcardSandbox();
    });
    pass(30);
}
