// A player joins a room from the menus of the real program.
#include "tests/ap/contract/seed_room.h"
#include "tests/support/pad_presses.h"
#include "tests/support/saved_adventure.h"

#include <fstream>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

namespace {
constexpr const char* Rooms = "memcards/slot0/BASCUS-90817-SLOTS.ap.json";

class JoinARoom : public testing::Test {
protected:
    PlayFolder play;
    ScriptedRoom room;
    ScriptedServer server{room};

    JoinARoom() {
        const seed::Made made = seed::Make(seed::Smallest());
        seed::Seat(room, made, seed::Place(made));
        Adventure_Save(play);
    }
    void tellSetUp(const std::string& player) {
        std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\nfps60=0\n[Connection]\nuri=" << server.address() << "\nslot=" << player << '\n';
    }
    ProgramEnd run(const PadPresses& pad) { return play.play({pad.variable(), "VEK_DEV_EXIT_AFTER_PAD=1"}); }
    nlohmann::json rooms() const { return nlohmann::json::parse(play.read(Rooms))["slots"]; }
};
}  // namespace

TEST_F(JoinARoom, OnThePageConnection) {
    tellSetUp("Player");
    const std::string aWhile(40, ' ');  // for the room's answer
    PadPresses options;
    options.see("title").press("Z").see("menu").press("DDDDDDX").see("options").press("DDDDDDDX DDDDX" + aWhile + "T");
    const ProgramEnd chosen = run(options);
    EXPECT_EQ(chosen.status, 0);
    EXPECT_TRUE(chosen.complained("slot connected")) << chosen.err;
    EXPECT_EQ(rooms()[0]["slot"], "Player");
}

TEST_F(JoinARoom, WhenASaveWithoutOneIsLoaded) {
    tellSetUp("Player");
    PadPresses pad;
    pad.see("title").press("Z").see("menu").press("X").see("saves").press("X").see("room").press("X DDDDX");  // set up, as the set-up was told
    pad.see("hub").press("Z");
    const ProgramEnd end = run(pad);
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_TRUE(end.complained("slot connected")) << end.err;
    EXPECT_NE(rooms()[0]["seed_name"], "");
}

TEST_F(JoinARoom, NotWithAWrongNameAndTheSavesAreThereAgain) {
    Adventure_BindRoom(play, server.address(), "Nobody");
    PadPresses pad;
    pad.see("title").press("Z").see("menu").press("X").see("saves").press("X").see("room").press(std::string(40, ' ') + "DX T");  // edit and back
    pad.press(std::string(40, ' ') + "T").see("saves").press("T").see("menu").press("D");
    const ProgramEnd end = run(pad);
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_TRUE(end.complained("slot refused")) << end.err;
}
