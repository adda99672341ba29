// Races must run as in the files in tests/e2e/runs. VEK_KEEP_RUNS=1 updates the files.
#include "tests/support/saved_adventure.h"

#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>
#include <utility>

namespace {
// Drives races on the autopilot and compares a digest of their frame hashes with a kept text file,
// so that a change in how a race runs shows up as a differing line. Run::drive does this for each
// test: it writes fixed settings, plays, shortens the file of hashes and compares the result.
// Presses are timed from the screen they belong to, as in "results+115". Changing the length of a
// span or the way hashes are combined makes the kept files out of date.
constexpr int SpanLines = 100;  // at most this many lines of a `VEK_DEV_HASH` file become one line of a run's file

// The order of the values counts: from hash 0, the values 0 and 1 give 16777619, while 1 and 0
// give 637697129.
u32 mixed(u32 hash, u32 value) { return (hash ^ value) * 16777619u + (hash >> 15); }

// Shortens the text of a `VEK_DEV_HASH` file: combines up to `SpanLines` lines into one.
std::string summaryOf(const std::string& hashes) {
    // Number of hexadecimal values behind the frame number and level on each line. It must match
    // the file, or the values would be read as the next line's number.
    constexpr int Groups = 6;
    std::istringstream lines(hashes);
    std::ostringstream out;
    std::string line;
    std::getline(lines, line);
    out << line << '\n';
    u32 folded[Groups] = {};
    int number = 0, level = 0;
    const auto endSpan = [&] {
        // Rounds down to the start of the span, so 249 becomes 200. Each hash is set back to 0 as
        // it is written, which lets the next span start afresh, and the level is that of the
        // span's last line.
        out << number / SpanLines * SpanLines << ' ' << level << std::hex;
        for (u32& hash : folded) out << ' ' << std::exchange(hash, 0);
        out << std::dec << '\n';
    };
    while (lines >> number >> level) {
        for (u32& hash : folded) {
            u32 value = 0;
            lines >> std::hex >> value >> std::dec;
            hash = mixed(hash, value);
        }
        if (number % SpanLines == SpanLines - 1) endSpan();
    }
    if (number % SpanLines != SpanLines - 1) endSpan();
    return out.str();
}

// A missing file reads as empty text, so a run without a kept file fails as different from its
// first line on.
std::string read(const std::filesystem::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

std::string firstDifference(const std::string& a, const std::string& b) {
    std::istringstream left(a), right(b);
    std::string was, is;
    do {
        // Lets a text that is a mere beginning of the other one still show a difference. The loop
        // also stops when either text has ended.
        if (!std::getline(left, was)) was = "(it ends here)";
        if (!std::getline(right, is)) is = "(it ends here)";
    } while (was == is && left && right);
    return "was " + was + "\nis  " + is;
}

class Run : public testing::Test {
protected:
    const PlayFolder play;

    // The pad waits for the last screen, which proves that the run has ended properly.
    ProgramEnd drive(const char* name, std::vector<std::string> variables) {
        std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\nfps60=0\npgeo=0\n";
        for (const char* const always : {"VEK_DEV_AUTOPILOT=1", "VEK_DEV_LAPS=1", "VEK_DEV_HASH=hashes", "VEK_DEV_EXIT_AFTER_PAD=1", "VEK_DEV_NO_PICTURES=1"})
            variables.push_back(always);
        const ProgramEnd end = play.play(variables);
        EXPECT_EQ(end.status, 0) << end.out << end.err;
        const std::filesystem::path kept = Places_Source("tests/e2e/runs") / (std::string(name) + ".txt");
        const std::string summary = summaryOf(play.read("hashes"));
        // Written before the comparison and closed at the end of this statement, so an updated
        // file is read back complete and matches.
        if (std::getenv("VEK_KEEP_RUNS")) std::ofstream(kept) << summary;
        // Compares inside EXPECT_TRUE so that a failure prints the first differing line instead of
        // both texts.
        EXPECT_TRUE(summary == read(kept)) << name << " differs from " << kept << ", first here:\n"
                                           << firstDifference(read(kept), summary) << "\nVEK_DEV_HASH of both builds shows the frame.";
        return end;
    }
};
}  // namespace

TEST_F(Run, Arcade) { drive("arcade", {"VEK_DEV_RACE=0", "VEK_DEV_PAD=results+115:X,menu+10:X,start+30:T"}); }

TEST_F(Run, TimeTrial) { drive("time-trial", {"VEK_DEV_MODE=tt", "VEK_DEV_RACE=3", "VEK_DEV_PAD=results+115:X,menu+20:T"}); }

TEST_F(Run, Relic) { drive("relic", {"VEK_DEV_MODE=adv", "VEK_DEV_RACES=3r", "VEK_DEV_PAD=results+20:T,hub+20:T"}); }

TEST_F(Run, Boss) { drive("boss", {"VEK_DEV_MODE=boss", "VEK_DEV_RACE=6", "VEK_DEV_BOT_SPEED=45", "VEK_DEV_PAD=results+20:T,scene+100:T"}); }

TEST_F(Run, ArcadeCup) { drive("arcade-cup", {"VEK_DEV_MODE=arcadecup", "VEK_DEV_PAD=results+115:X,175:X,race+100:T"}); }

TEST_F(Run, GemCup) { drive("gem-cup", {"VEK_DEV_MODE=cup", "VEK_DEV_CUPS=0", "VEK_DEV_PAD=results+115:X,race+100:T"}); }

TEST_F(Run, TimedBattle) {
    drive("timed-battle", {"VEK_DEV_MODE=battle", "VEK_DEV_RACE=18", "VEK_DEV_PLAYERS=2", "VEK_DEV_BATTLE=time", "VEK_DEV_LIMIT=20",
                           "VEK_DEV_PAD=results+60:X,190:X,menu+20:T", "VEK_DEV_PAD2=results+60:X"});
}

TEST_F(Run, BattleForLives) {
    drive("battle-for-lives", {"VEK_DEV_MODE=battle", "VEK_DEV_RACE=18", "VEK_DEV_PLAYERS=2", "VEK_DEV_BATTLE=lives", "VEK_DEV_LIMIT=1",
                               "VEK_DEV_PAD=results+60:X,190:X,menu+20:T", "VEK_DEV_PAD2=results+60:X"});
}

TEST_F(Run, Crystals) { drive("crystals", {"VEK_DEV_MODE=crystal", "VEK_DEV_RACE=21", "VEK_DEV_PAD=results+20:T,scene+100:T"}); }

// Drives through a door and back, through a pad into a race, and after the race to the podium.
TEST_F(Run, Hub) {
    Adventure_Save(play);
    drive("hub", {"VEK_DEV_PROFILE=0", "VEK_DEV_ROUTE=-11520,7800,0;-11520,10000,0;-11520,7800,0;-3748,6108,0", "VEK_DEV_BOT_SPEED=45",
                  "VEK_DEV_PAD=results+20:T,scene+30:T,hub+100:T"});
}
