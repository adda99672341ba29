// After a restart, the settings file and the picture must be as the player has left them.
#include "core/settings.h"
#include "menu/pages/options_pages.h"
#include "tests/support/pad_presses.h"
#include "tests/support/shots.h"

#include <algorithm>
#include <filesystem>
#include <gtest/gtest.h>

namespace fs = std::filesystem;

namespace {
// Works through the options menu with pad presses, then starts the program again and compares the
// settings file and the picture. One visit is one run of the program, which leaves a single
// picture under a number chosen by the caller. The expected lines of the file and the presses both
// come from the menu's own layout, so new options are covered without a change here. The visits
// share one folder, so their order matters.
class Options : public testing::Test {
protected:
    const PlayFolder play;

    // Keeps the last picture as frame `picture` for `Shot_Difference`.
    void visit(const std::string& presses, int picture) const {
        const std::string stands(10, ' ');
        const fs::path shots = play / "shots";
        fs::create_directories(shots);
        const PadPresses pad = PadPresses().see("title").press("Z").see("options").press(presses + stands + 'E');
        const ProgramEnd end = play.play(
            {pad.variable(), "VEK_DEV_OPTIONS=1", "VEK_DEV_EXIT_AFTER_PAD=1", "VEK_DEV_SHOT_DIR=shots", "VEK_DEV_SHOT_EVERY=60", "VEK_DEV_SHOT_PRESENTED=1"});
        EXPECT_EQ(end.status, 0) << end.out << end.err;
        fs::path last;
        for (const auto& shot : fs::directory_iterator(shots))
            if (const fs::path name = shot.path().filename(); name < "f9") last = std::max(last, shot.path());
        ASSERT_FALSE(last.empty());
        fs::rename(last, shots / ("f" + std::to_string(picture) + ".bmp"));
        // The remaining pictures must go: a shorter next visit could otherwise take one of them
        // for its own last picture.
        for (const auto& shot : fs::directory_iterator(shots))
            if (shot.path().filename() < "f9") fs::remove(shot.path());
    }
};

std::string lastOf(const ConfigEntry& entry) {
    if (entry.kind == ConfigKind::Switch) return "true";
    // Searches from the end, since the last choices may not be offered. The result is used without
    // a check, so an entry of this kind needs at least one offered choice.
    return std::to_string(std::find_if(entry.choices.rbegin(), entry.choices.rend(), [](const ConfigChoice& choice) { return choice.isOffered; })->code);
}
bool hasLast(const ConfigEntry& entry) { return entry.kind == ConfigKind::Switch || entry.kind == ConfigKind::Choice; }

std::string setAllToTheLast(const std::vector<OptionsPage>& pages) {
    std::string presses;
    for (const OptionsPage& page : pages) {
        if (!page.open) {
            presses += "X ";
            // An entry with four choices gets four R and then D, which is one step more than the
            // way from the first to the last. A switch without listed choices gets one R, and an
            // entry of another kind only D.
            for (const ConfigEntry* const entry : page.items)
                presses += std::string(hasLast(*entry) ? std::max<std::size_t>(entry->choices.size(), 1) : 0, 'R') + 'D';
            presses += "T ";
        }
        presses += 'D';
    }
    return presses;
}
}  // namespace

TEST_F(Options, EveryOptionIsKeptAfterARestart) {
    // The numbers must begin with 9, because visit deletes the pictures whose names sort below
    // "f9".
    constexpr int AtFirst = 900000, Changed = 900001, Again = 900002;
    const std::vector<OptionsPage> pages = OptionsMenu_BuildLayout();
    visit("", AtFirst);
    visit(setAllToTheLast(pages), Changed);
    // Read before the third visit, which could write the file again.
    const std::string left = play.read("config.ini");
    visit("", Again);
    EXPECT_EQ(play.read("config.ini"), left);
    for (const OptionsPage& page : pages)
        for (const ConfigEntry* const entry : page.items)
            if (!page.open && hasLast(*entry)) {
                // The line breaks on both sides make this a whole line, so that a value of 1 is
                // not found in 12, nor a key at the end of a longer one.
                const std::string line = std::string("\n") + entry->key + " = " + lastOf(*entry) + "\n";
                EXPECT_NE(left.find(line), left.npos) << line << left;
            }
    EXPECT_LT(Shot_Difference(play, Changed, play, Again), 1);
    // Asking for "not below 10" is also met by a value that is not a number, where "greater than
    // 10" would fail.
    EXPECT_FALSE(Shot_Difference(play, AtFirst, play, Again) < 10) << "it has another shape, or at least other colours";
}
