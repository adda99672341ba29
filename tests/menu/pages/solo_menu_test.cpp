#include "menu/pages/solo_menu.h"

#include "app/input_events.h"
#include "core/ids/pad.h"
#include "core/text_input.h"
#include "menu/page.h"
#include "solo/rooms.h"
#include "tests/solo/solo_place.h"
#include "tests/support/page_presses.h"
#include "tests/support/paper.h"

using namespace ids;

class SoloMenu : public SoloPlace {
protected:
    FreshGame game;
    Paper paper;

    static bool isImported(const std::string& name) { return std::filesystem::exists("solo/yamls/" + name); }
    void press(std::initializer_list<u32> buttons) {
        for (const u32 button : buttons) {
            paper.clear();
            pressOnPage({button});
        }
    }
    void awaitJob() {  // when a job ends, the page may start another job
        EXPECT_TRUE(wait([this] {
            press({0});
            return Solo_GetJobState() == SoloJobState::None;
        }));
    }
};

TEST_F(SoloMenu, AFileMayBeDroppedOnAnyPage) {
    SoloMenu_Open([] {});
    awaitJob();
    const std::initializer_list<u32> ways[] = {{}, {PadBit::Cross}};  // the list of seeds, and the page for a new seed
    for (const auto& way : ways) {
        const std::string name = "own" + std::to_string(way.size()) + ".yaml";
        WorkFolder::write(name, "name: Bob\nVelocity Edge Karts: {race_laps: 2}\n");
        press(way);
        Input_HandleDroppedFile(name.c_str());
        press({0});
        awaitJob();
        EXPECT_TRUE(isImported(name)) << name;
    }
    g_fileDrop = {};
    Pages_Leave();
}

TEST_F(SoloMenu, TheNameThatASinglePlayerTypesIsTheSeeds) {
    SoloMenu_Open([] {});
    awaitJob();
    for (const u32 choice : {PadBit::Cross, PadBit::Cross}) {  // a new seed, from the first preset
        press({choice});
        awaitJob();
    }
    for (int page = 0; page < 2; ++page) {   // the options, and the custom tracks
        press({PadBit::Up, PadBit::Cross});  // "Continue", the last row
        awaitJob();
    }
    press({PadBit::Down, PadBit::Cross});  // opens "Local players"
    press({PadBit::Down, PadBit::Cross});
    TextInput_InsertText("Zoe");
    press({PadBit::Cross, PadBit::Triangle, 0});
    EXPECT_NE(paper.text().find("Zoe"), std::string::npos) << paper.text();
    press({PadBit::Down, PadBit::Down, PadBit::Cross});  // makes the seed
    awaitJob();
    ASSERT_EQ(Solo_GetRooms().size(), 1u);
    EXPECT_EQ(Solo_GetRooms()[0].slot, "PlayerZoe");
    Pages_Leave();
}

TEST_F(SoloMenu, SaysThatThereAreNoSeedsOnlyIfTheyWereListed) {
    const auto shows = [this](const char* text) { return paper.text().find(text) != std::string::npos; };  // `text`: without spaces
    SoloMenu_Open([] {});
    awaitJob();
    press({0});
    EXPECT_TRUE(shows("Nosoloseedsyet.")) << paper.text();
    Pages_Leave();
    misbehave("list:crash");
    SoloMenu_Open([] {});
    awaitJob();
    press({PadBit::Cross, 0});  // closes the message about the failure
    EXPECT_FALSE(shows("Nosoloseedsyet.")) << paper.text();
    EXPECT_TRUE(shows("Newsoloseed")) << paper.text();
    Pages_Leave();
}
