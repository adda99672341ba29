// Imports patches of the test disc, and races a track from one of them.
#include "core/digest.h"
#include "tests/support/night_patch.h"
#include "tests/support/pad_presses.h"
#include "tests/support/play_folder.h"
#include "tests/support/publisher_peers.h"
#include "tests/support/test_disc.h"
#include "tests/tools/disc_reader.h"
#include "tests/tracks/import/small_disc.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

namespace fs = std::filesystem;

namespace {
// Drives the program's patches page with scripted pad presses and checks what an import leaves on
// disk. The fixture writes a prepared patch into the import folder, and run() stages the simulated
// hosts and the disc hash before it starts the program. The tests then read the folder and
// import-record.json. Runs of one test share the play folder, so a later run starts with what an
// earlier one left there.
class Import : public testing::Test {
protected:
    Import() {
        patch = NightPatch_Make();
        fs::create_directories(play / "assets/tracks/import");
        SmallDisc_Write(play / "assets/tracks/import/By_night.xdelta", patch);
    }
    // The second argument decides whether the test disc counts as the retail one. The SHA-256 of
    // the disc's own bytes makes it so, while any other text has the program refuse a patch
    // because of the disc.
    ProgramEnd run(const PadPresses& pad, const std::string& retailDisc) const {
        play.stage({{"hosts", peers.hosts()}, {"known", {{"retailDiscSha256", retailDisc}}}});
        return play.play({pad.variable(), "VEK_DEV_MODS=1", "VEK_DEV_EXIT_AFTER_PAD=1"});
    }
    static PadPresses openPage() { return PadPresses().see("title").press("Z").see("modtracks").press("E"); }  // SELECT on the page "Mods" opens the patches

    const PublisherPeers peers;  // simulated hosts of the publisher, which offer no files
    const PlayFolder play;
    const ByteString disc = Reader_File(TestDisc_Image());
    ByteString patch;
};

// The names are sorted because a directory iterator returns entries in no particular order, and
// the callers compare them with fixed lists.
std::vector<std::string> namesIn(const fs::path& folder) {
    std::vector<std::string> names;
    for (const auto& entry : fs::directory_iterator(folder)) names.push_back(entry.path().filename());
    std::ranges::sort(names);
    return names;
}
}  // namespace

TEST_F(Import, TrackOfAPatchIsFoundInstalledAndRaced) {
    PadPresses pad = openPage();
    pad.see("patches").press("DX").see("reading").press("T");  // opens a patch, then cancels the search for its tracks
    pad.see("patches").press("X").see("found").press("X").see("imported").press("X");
    const ProgramEnd import = run(pad, Sha256_Hex(disc));
    EXPECT_EQ(import.status, 0) << import.out << import.err;
    EXPECT_EQ(namesIn(play / "assets/tracks"), (std::vector<std::string>{"import", "import-record.json", "packages", "packages.lock"}));
    const std::vector<std::string> pins = namesIn(play / "assets/tracks/packages");
    // This one stops the test on failure, because pins[0] is used from here on.
    ASSERT_EQ(pins.size(), 1u) << import.out;
    EXPECT_NE(play.read("assets/tracks/packages/" + pins[0] + "/manifest.json").find("By night track 1"), std::string::npos);

    // A second program in the same folder starts the race directly by the package's folder name,
    // so the installed files must suffice without another import.
    const ProgramEnd race =
        play.play({"VEK_DEV_CUSTOM=" + pins[0], "VEK_DEV_AUTOPILOT=1", "VEK_DEV_LAPS=1", "VEK_DEV_EXIT_AFTER_RACE=1", "VEK_DEV_RESULTS=results.csv"});
    EXPECT_EQ(race.status, 0) << race.out << race.err;
    EXPECT_TRUE(race.said("custom track " + pins[0] + ", 1 laps")) << race.out;
    EXPECT_FALSE(play.read("results.csv").empty()) << race.out;
}

TEST_F(Import, PatchThatCannotBeUsedIsRememberedWithItsReason) {
    // Half of the bytes make a patch that begins properly and ends too early.
    SmallDisc_Write(play / "assets/tracks/import/Cut.xdelta", {patch.begin(), patch.begin() + std::ptrdiff_t(patch.size() / 2)});
    PadPresses pad = openPage();
    pad.see("patches").press("DX").see("reading").press("J").see("patches").press("DX").see("reading").press("J").see("patches").press("J");
    const ProgramEnd end = run(pad, "of another disc");
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    // This run names the right disc, so the refusal because of the disc can only stem from the run
    // before. The record is read after both runs and must hold both reasons, so the second run may
    // not drop what the first one wrote.
    const ProgramEnd again = run(openPage().see("patches").press("DDX").see("reading").press("J").see("patches").press("J"), Sha256_Hex(disc));
    EXPECT_EQ(again.status, 0) << again.out << again.err;
    const std::string record = play.read("assets/tracks/import-record.json");
    EXPECT_NE(record.find("Your disc is not the retail NTSC-U image this patch needs"), record.npos) << record;
    EXPECT_NE(record.find("Damaged patch (truncated)"), record.npos) << record;
    // The missing packages folder shows that neither patch installed anything.
    EXPECT_EQ(namesIn(play / "assets/tracks"), (std::vector<std::string>{"import", "import-record.json"}));
}
