// Adventures without a room in the real program.
#include "core/ids/level.h"
#include "core/ids/progress.h"
#include "tests/support/saved_adventure.h"

#include <fstream>
#include <gtest/gtest.h>

using namespace ids;

static constexpr const char* NoPictures = "VEK_DEV_NO_PICTURES=1";

TEST(Adventure, AKeyOpensTheRoadToTheNextHubAndASaveKeepsIt) {
    constexpr const char* ThroughTheTitle = "VEK_DEV_PAD=30:X:3,60:X:3,90:X:3,110:X:3";
    const PlayFolder play;
    Adventure_Save(play);

    // Leads through the door to the save point in the next hub.
    const char* const route = "VEK_DEV_ROUTE=-11520,7800,0;-11520,11520,0;-8448,11520,0;-5376,11520,0;-5376,14600,0;-12800,21132,1500;-12000,18432,0";
    // The save is read only after this call returns, when the program has ended.
    const ProgramEnd driven = play.play({ThroughTheTitle, route, NoPictures, "VEK_DEV_EXIT_FRAME=1100"});
    EXPECT_EQ(driven.status, 0) << driven.err;
    EXPECT_TRUE(driven.said("Hub 26: the road goes on to hub 25")) << driven.out;
    const AdventureProfile saved = Adventure_Read(play);
    EXPECT_TRUE(Adventure_Has(saved, RewardBit::DoorBeach5));
    EXPECT_TRUE(Adventure_Has(saved, RewardBit::HubBoss0));
    EXPECT_EQ(saved.hubLevel, Level::PrismHollow);

    // Same folder and same title presses, but no route: only what the first run saved can make
    // this one load level 25.
    const ProgramEnd found = play.play({ThroughTheTitle, NoPictures, "VEK_DEV_EXIT_FRAME=150"});
    EXPECT_TRUE(found.said("Level 25 (hub1), load step 0")) << "it goes on where it was saved\n" << found.out;
}

TEST(Adventure, WhoQuitsWhileTheMaskSpeaksMayComeBack) {
    constexpr const char* Pad = "VEK_DEV_PAD=30:X:3,60:X:3,90:X:3,110:X:3,280:Z:2,310:U:2,320:X:2,440:X:3,470:X:3,500:X:3,530:X:3,700:Z:3";
    const PlayFolder play;
    Adventure_Save(play, false);
    const ProgramEnd end = play.play({Pad, NoPictures, "VEK_DEV_EXIT_FRAME=720"});
    EXPECT_EQ(end.status, 0) << end.err;
    const std::string paused = "pause open lvl=26";
    // Each search starts where the one before ended, so the pause that counts must come after the
    // change to level 39, the main menu. If either of the first two texts is missing, its position
    // is npos, the later searches also give npos, and the single check below fails.
    const std::size_t first = end.err.find(paused), left = end.err.find("levelID 26 -> 39", first);
    EXPECT_NE(end.err.find(paused, left), end.err.npos) << end.err;
}

TEST(Adventure, ANewOneBeginsInTheGarageAndGoesOnFromTheTitle) {
    const PlayFolder play;
    // The temporary stream is closed at the end of this statement, so the file is complete before
    // the program starts.
    std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\nfps60=0\n[Archipelago]\nskip_hints=1\n";  // the mask's hints would take long
    // Begins an adventure, saves in the hub, quits, and loads the adventure again.
    constexpr const char* Pad = "VEK_DEV_PAD=30:Z,50:X,70:X,room+10:D,14:X,racers+30:R,34:X,70:X,76:Z,80:R,84:X,190:X,"
                                "510:X,580:Z,595:D,599:D,603:D,607:X,710:Z,730:X,760:X,780:X";
    const ProgramEnd end = play.play({Pad, "VEK_DEV_ROUTE=-13048,7308,500", NoPictures, "VEK_DEV_EXIT_FRAME=1010"});
    EXPECT_EQ(end.status, 0) << end.err;
    std::size_t at = 0;
    // "screen1" and "hub2" stand here twice, and at + 1 makes the second one match a later load,
    // not the same line again. The ASSERT must stay one: after a miss, npos + 1 is 0, and the next
    // search would begin at the front and lose the order.
    for (const char* const level : {"screen1", "garage", "intro30", "hub2", "screen1", "hub2"}) {
        at = end.out.find("(" + std::string(level) + "), load step 0", at + 1);
        ASSERT_NE(at, end.out.npos) << level << "\n" << end.out;
    }
    const AdventureProfile saved = Adventure_Read(play);
    EXPECT_STREQ(saved.name, "A");
    EXPECT_EQ(saved.character, 1);
    EXPECT_EQ(saved.hubLevel, Level::DriftwoodShore);
}

TEST(Adventure, SavedOnesAreCopiedAndDeletedInTheTitle) {
    const PlayFolder play;
    Adventure_Save(play);
    // Runs the program once and returns the names in the first two slots, with a comma between
    // them. The folder is shared, so every call works on what the call before left behind, and the
    // order of the three checks matters: the copy made first is what remains after the deletion,
    // where ",AA" means an empty first slot.
    const auto namesAfter = [&](const std::string& presses) {
        play.play({"VEK_DEV_PAD=30:Z:3,60:X:3," + presses, NoPictures, "VEK_DEV_EXIT_FRAME=130"});
        return std::string(Adventure_Read(play, 0).name) + ',' + Adventure_Read(play, 1).name;
    };
    EXPECT_EQ(namesAfter("90:H:3,96:R:3,102:X:3,108:X:3"), "AA,AA");
    EXPECT_EQ(namesAfter("90:S:3,96:T:3"), "AA,AA") << "asked, and thought better of it";
    EXPECT_EQ(namesAfter("90:S:3,96:X:3"), ",AA");
}
