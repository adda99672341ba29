// Rooms in the real program: joining, chatting and leaving.
#include "core/ids/character.h"
#include "core/ids/item.h"
#include "tests/ap/contract/seed_room.h"
#include "tests/support/pad_presses.h"
#include "tests/support/saved_adventure.h"
#include "tests/support/test_disc.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace ids;

namespace {
// Each test plays the real program with scripted pad presses against a scripted room, then judges
// it by its exit status, its messages, the rooms file beside the memory card and the commands that
// the room has heard. The fixture seats a seed, saves an adventure and writes settings without a
// connection. A test then names the room either in the settings or in the save itself, and must do
// so before it starts the program. All starts within one test share the same folder, so a later
// start finds what the earlier one left there.
constexpr const char* Rooms = "memcards/slot0/BASCUS-90817-SLOTS.ap.json";
// Ends with a line break because tellSetUp appends a further section directly behind it.
constexpr const char* Settings = "[Video & QoL]\nskip_intro=1\nfps60=0\nskip_cutscenes=1\n[Archipelago]\nskip_hints=1\n";

class JoinARoom : public testing::Test {
protected:
    PlayFolder play;
    ScriptedRoom room;
    // Stands after `room` because members are built in this order and destroyed in reverse, so the
    // server is gone before the room it answers for. Later changes to `room`, such as a password,
    // still count for programs that connect afterwards.
    ScriptedServer server{room};

    JoinARoom() {
        const seed::Made made = seed::Make(seed::Smallest());
        seed::Seat(room, made, seed::Place(made));
        Adventure_Save(play);
        std::ofstream(play / "config.ini") << Settings;
        play.stage(nlohmann::json::object());  // even an empty stage makes the program wait for the room's answers
    }
    // Opening the file empties it, so the settings are written again in full before the connection
    // is added.
    void tellSetUp(const std::string& player) {
        std::ofstream(play / "config.ini") << Settings << "[Connection]\nuri=" << server.address() << "\nslot=" << player << '\n';
    }
    ProgramEnd run(const PadPresses& pad) { return play.play({pad.variable(), "VEK_DEV_EXIT_AFTER_PAD=1"}); }
    // Reads the file again at each call and so shows what the latest start left. The parser throws
    // on text that isn't JSON, so a test with a broken file must read it as plain text.
    nlohmann::json rooms() const { return nlohmann::json::parse(play.read(Rooms))["slots"]; }
};
}  // namespace

// Chooses the first save. The page "room" then asks whether to continue or overwrite that save.
static PadPresses toTheSave() {
    PadPresses pad;
    return pad.see("title").press("Z").see("menu").press("X").see("saves").press("X").see("room");
}
static const std::string AWhile(40, ' ');  // pauses between presses, long enough for the room's answer

TEST_F(JoinARoom, OnThePageConnection) {
    tellSetUp("Player");
    PadPresses options;
    // Seven steps down in the options open the connection page, and five steps down on that page
    // connect. The pause keeps the page open until the room has answered; T leaves it only then.
    options.see("title").press("Z").see("menu").press("DDDDDDX").see("options").press("DDDDDDDX DDDDDX" + AWhile + "T");
    const ProgramEnd chosen = run(options);
    EXPECT_EQ(chosen.status, 0);
    EXPECT_TRUE(chosen.complained("slot connected")) << chosen.err;
    EXPECT_EQ(rooms()[0]["slot"], "Player");
    EXPECT_NE(rooms()[0]["seed_name"], "") << "room and save belong together now";
}

TEST_F(JoinARoom, WhenASaveWithoutARoomIsLoaded) {
    tellSetUp("Player");
    PadPresses pad = toTheSave();
    // A save that is bound to a room reaches the hub with one X, as later tests show. This one has
    // no room yet, so two more presses are needed to accept the one offered.
    pad.press("X X X").see("hub").press("Z");  // uses the room that the settings name
    const ProgramEnd end = run(pad);
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_TRUE(end.complained("slot connected")) << end.err;
    EXPECT_NE(rooms()[0]["seed_name"], "");
}

TEST_F(JoinARoom, WithTheFirstAdventureAsChosenInTheSetUp) {
    tellSetUp("Player");
    PadPresses pad;
    // The connection page already shows the room that the settings name.
    pad.see("title").press("Z").see("menu").press("X").see("saves").press("RX").see("room").press("X").see("racers").press("T");
    const ProgramEnd end = run(pad);
    EXPECT_EQ(end.status, 0) << end.err;
    // R moves from the first save to the second, which is entry 1 in the file.
    EXPECT_EQ(rooms()[1]["slot"], "Player");
    PadPresses offline;  // clears the room and plays offline
    offline.see("title").press("Z").see("menu").press("X").see("saves").press("DX").see("room").press("T X DXX UX").see("racers").press("T");
    EXPECT_EQ(run(offline).status, 0);
    // The saves stand two in a row, so one step down from the first leads to the third, entry 2.
    // The settings still name the room in this second start, so the null shows that clearing it on
    // the page counts for the new save.
    EXPECT_TRUE(rooms()[2].is_null());
}

TEST_F(JoinARoom, FromTheFirstStartOnWithTheKeyboardAlone) {
    PadPresses pad;
    // enters the room's address and the player's name
    pad.see("title").press("Z").see("setup").press("X X DX DDDX DDDDDDX X");
    pad.see("menu").press("X").see("saves").press("X").see("room").press("X X X").see("hub").press("Z");
    // The text to type holds both entries, separated by a bar, in the order in which the setup
    // asks for them: first the address, then the player.
    const ProgramEnd end = play.play({pad.variable(), "VEK_DEV_EXIT_AFTER_PAD=1", "VEK_DEV_SETUP=1", "VEK_DEV_TYPE=" + server.address() + "|Player"});
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_EQ(rooms()[0]["server"], server.address());
    EXPECT_NE(rooms()[0]["seed_name"], "");
}

TEST_F(JoinARoom, ByALinkWithAGamepadAlone) {
    const std::string link = "vek-ap://connect?host=127.0.0.1&port=" + std::to_string(server.port()) + "&slot=Player&room=r1";
    // The first start goes straight into a race, where the link can't be followed yet. It only has
    // to report that the link waits, and ends at frame 200 without touching the save.
    const ProgramEnd racing = play.run({"--disc", TestDisc_Image(), link}, {"VEK_DEV_FAST=1", "VEK_DEV_RACE=3", "VEK_DEV_EXIT_FRAME=200"});
    EXPECT_TRUE(racing.said("Room link waiting for the main menu")) << racing.out;
    PadPresses pad;
    // With the link the room page follows the title at once, and the save is chosen after the room
    // instead of before it.
    pad.see("title").press("Z").see("room").press("   X X").see("saves").press("X").see("room").press("X").see("hub").press("Z");
    const ProgramEnd end = play.run({"--disc", TestDisc_Image(), link}, {"VEK_DEV_FAST=1", "VEK_DEV_EXIT_AFTER_PAD=1", pad.variable()});
    EXPECT_EQ(end.status, 0) << end.out;
    EXPECT_EQ(rooms()[0]["slot"], "Player");
    EXPECT_NE(rooms()[0]["seed_name"], "");
}

TEST_F(JoinARoom, AWrongNameIsRefusedAndLeadsBackToTheSaves) {
    Adventure_BindRoom(play, server.address(), "Nobody");
    PadPresses pad = toTheSave();
    // opens the connection page after the refusal, then returns to the main menu
    pad.press("X" + AWhile + "DX T" + AWhile + "T").see("saves").press("T").see("menu").press("D");
    const ProgramEnd end = run(pad);
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_TRUE(end.complained("slot refused")) << end.err;
}

TEST_F(JoinARoom, NoOtherServerGetsThePassword) {
    room.password = "swordfish";
    Adventure_BindRoom(play, server.address(), "Player");
    // Replaces one field in the entry of the first save and leaves the rest of the file as the
    // program or the fixture wrote it.
    const auto change = [&](const char* name, const std::string& value) {
        nlohmann::json file = nlohmann::json::parse(play.read(Rooms));
        file["slots"][0][name] = value;
        std::ofstream(play / Rooms) << file;
    };
    change("password", room.password);
    PadPresses pad = toTheSave();
    EXPECT_EQ(run(pad.press("X").see("hub").press("Z")).status, 0);
    // The password was put into the file as plain text above. After a start that reached the hub
    // it must no longer be found there in that form.
    EXPECT_EQ(play.read(Rooms).find(room.password), std::string::npos);

    ScriptedRoom strangers;
    const seed::Made made = seed::Make(seed::Smallest());
    seed::Seat(strangers, made, seed::Place(made));
    strangers.password = "?";
    ScriptedServer stranger(strangers);
    change("server", stranger.address());  // as if somebody else had put another server into the player's save
    PadPresses again = toTheSave();
    EXPECT_EQ(run(again.press("X" + AWhile + "T").see("saves").press("T").see("menu").press("D")).status, 0);
    const auto heard = strangers.commands("Connect");
    // Without this check an empty list would be read out of bounds below. It also proves that the
    // program did ask the other server, so that the empty password in its request means something.
    ASSERT_FALSE(heard.empty());
    EXPECT_EQ(heard[0]["password"], "");
}

TEST_F(JoinARoom, AsksWhenTheRoomHasAnotherSeed) {
    Adventure_BindRoom(play, server.address(), "Player");
    nlohmann::json file = nlohmann::json::parse(play.read(Rooms));
    file["slots"][0]["seed_name"] = "yesterday's";
    std::ofstream(play / Rooms) << file;
    // The refusal has to come first: it leaves the foreign seed name in the file, which the second
    // start needs in order to be asked again. T declines and keeps the name, X accepts and
    // replaces it.
    PadPresses no = toTheSave();
    no.press("X" + AWhile + "T").see("saves").press("T").see("menu").press("D");
    EXPECT_EQ(run(no).status, 0);
    EXPECT_EQ(rooms()[0]["seed_name"], "yesterday's");
    PadPresses yes = toTheSave();
    yes.press("X" + AWhile + "X").see("hub").press("Z");
    EXPECT_EQ(run(yes).status, 0);
    EXPECT_NE(rooms()[0]["seed_name"], "yesterday's");
}

TEST_F(JoinARoom, IsRefusedWhenTheSavedRoomsCannotBeRead) {
    std::ofstream(play / Rooms) << "no rooms";
    PadPresses pad = toTheSave();
    pad.press("X T").see("saves").press("X").see("room").press("X X").see("hub").press("Z");  // chooses the save again, and plays offline
    EXPECT_EQ(run(pad).status, 0);
    // Compares the plain text, since rooms() would throw here. Even playing offline from this save
    // mustn't write a new file over the unreadable one.
    EXPECT_EQ(play.read(Rooms), "no rooms") << "somebody may still mend it";
}

TEST_F(JoinARoom, ASoloSeedIsDeletedWithItsLastSave) {
    const nlohmann::json room = {{"kind", "solo"}, {"room_id", "0123456789abcdef"}, {"ap_slot", "Ann"}};
    // Only the first of the four saves refers to the solo room, by the id that is also the name of
    // its folder. Deleting this save therefore removes the last reference, and the folder has to
    // go with it.
    std::ofstream(play / Rooms) << nlohmann::json{{"protocol", 2}, {"slots", {room, nullptr, nullptr, nullptr}}};
    std::filesystem::create_directories(play / "solo/rooms/0123456789abcdef");
    PadPresses pad;
    // S on a save asks for its deletion and X confirms it; a page with news follows before the
    // saves return.
    pad.see("title").press("Z").see("menu").press("X").see("saves").press("SX").see("news").press("X").see("saves").press("T");
    EXPECT_EQ(run(pad).status, 0);
    EXPECT_FALSE(std::filesystem::exists(play / "solo/rooms/0123456789abcdef"));
    EXPECT_TRUE(rooms()[0].is_null());
}

TEST_F(JoinARoom, ChatsFromAHubDisconnectsAndComesBack) {
    Adventure_BindRoom(play, server.address(), "Player");
    PadPresses pad = toTheSave();
    pad.press("X").see("hub").press("       Z").see("pause").press("DDX X" + AWhile + "T  UUUUX ");  // writes in the chat, then opens the options
    // On the connection page the sixth step down disconnects. One step up from there is the fifth,
    // the row that connects, as in the test of that page above.
    pad.press("DDDDDDDX DDDDDDX UX" + AWhile + "T T T").see("hub").press("Z");                       // disconnects and connects again on the connection page
    const ProgramEnd end = play.play({pad.variable(), "VEK_DEV_EXIT_AFTER_PAD=1", "VEK_DEV_TYPE=Good evening"});
    EXPECT_EQ(end.status, 0) << end.err;
    const auto said = room.commands("Say");
    ASSERT_EQ(said.size(), 1u);
    EXPECT_EQ(said[0]["text"], "Good evening");
    EXPECT_TRUE(end.complained("the line has ended; what is won waits for the room")) << end.err;
    // One for loading the save and one for connecting again by hand.
    EXPECT_EQ(room.commands("Connect").size(), 2u);
}

// Begins a new adventure with the name "A" in place of the saved one, whose name is "AA".
class BeginAnew : public JoinARoom {
protected:
    // `room`: presses that choose a room and confirm that the old adventure is overwritten
    static PadPresses toTheQuestion(const std::string& room) {
        PadPresses pad = toTheSave();
        // D and X choose to overwrite instead of to continue. The result is a copy, so it outlives
        // the local `pad`.
        return pad.press("DX" + room);
    }
    // Adds to the caller's own presses and returns them, so that a test can go on with the chain.
    // One X before Z, R and X enters a single letter, which makes the name "A".
    static PadPresses& create(PadPresses& pad) { return pad.see("racers").press("  RX").see("name").press("XZRX").see("hub"); }
};

TEST_F(BeginAnew, InTheRoomOfTheOldAdventure) {
    Adventure_BindRoom(play, server.address(), "Player");
    PadPresses pad = toTheQuestion(" X X");
    ASSERT_EQ(run(create(pad).press("Z")).status, 0);
    EXPECT_STREQ(Adventure_Read(play).name, "A");
    EXPECT_EQ(rooms()[0]["slot"], "Player");
    EXPECT_NE(rooms()[0]["seed_name"], "");
}

TEST_F(BeginAnew, InAHubWithTheRacerThatTheRoomRemembers) {
    constexpr CharacterId Remembered = CharacterId::Gatorion;
    const seed::Made made = seed::Make({.tracks = 3, .characterUnlocks = true, .startingRacer = 3});
    // Takes away the seat that the fixture prepared, so that the room holds only the seed with
    // racers to unlock.
    room.slots.clear();
    seed::Seat(room, made, seed::Place(made));
    // The player must own the racer as well as have it remembered in the room's storage on the
    // next line.
    room.slot(1).items.push_back({.item = Items::racer(toSlot(Remembered)), .location = -1, .player = 0, .flags = 1});
    room.storage["vek_character_Player"] = num(Remembered);
    Adventure_BindRoom(play, server.address(), "Player");
    PadPresses pad = toTheQuestion(" X X");
    // Doesn't use create(), which waits for the page "racers": here the name must follow directly,
    // with no racer to choose.
    const ProgramEnd end = run(pad.see("name").press("XZRX").see("hub").press("Z"));
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_STREQ(Adventure_Read(play).name, "A");
    EXPECT_EQ(Adventure_Read(play).character, num(Remembered)) << "nobody was chosen in the garage";
    EXPECT_EQ(play.read("vek-ap.log").find("[AP CHARSWAP] request"), std::string::npos) << "the hub was loaded twice";
}

TEST_F(BeginAnew, InAnotherRoomWhileTheOldAdventureKeepsItsOwnUntilTheSave) {
    Adventure_BindRoom(play, "old:1", "Ann");
    tellSetUp("Player");
    // D before the first X turns down the old room, where " X X" in the other tests keeps it. This
    // start must leave both the save and its room untouched, because the second start begins from
    // the same files.
    PadPresses half = toTheQuestion(" DX X X" + AWhile);  // leaves before the new adventure is saved
    half.see("racers").press("T").see("title").press("Z");
    ASSERT_EQ(run(half).status, 0);
    EXPECT_STREQ(Adventure_Read(play).name, "AA");
    EXPECT_EQ(rooms()[0]["slot"], "Ann");
    PadPresses whole = toTheQuestion(" DX X X" + AWhile);
    ASSERT_EQ(run(create(whole).press("Z")).status, 0);
    EXPECT_STREQ(Adventure_Read(play).name, "A");
    EXPECT_EQ(rooms()[0]["slot"], "Player");
}

TEST_F(BeginAnew, OnAFullDiskTheOldAdventureAndItsRoomStay) {
    Adventure_BindRoom(play, server.address(), "Player");
    PadPresses pad = toTheQuestion(" X X" + AWhile);
    create(pad).press(" ").see("pause").press("X   DX").see("hub").press("Z");  // after the failed save: tries again, then goes on without saving
    // Ignoring XFSZ, which lasts through exec, makes a write beyond the limit fail instead of
    // ending the program. Five blocks of 512 bytes are 2560 bytes, and even with blocks of 1024
    // only 5120, while the file with the adventures needs 256 + 5760 = 6016. The program takes the
    // place of the shell, so the exit status is its own; `$0` and `$1` are the two arguments after
    // the script.
    const std::string smallFiles = "trap '' XFSZ; ulimit -f 5; exec \"$0\" --disc \"$1\"";
    const ProgramEnd end =
        play.runCommand({"/bin/sh", "-c", smallFiles, play.program(), TestDisc_Image()}, {pad.variable(), "VEK_DEV_EXIT_AFTER_PAD=1", "VEK_DEV_FAST=1"});
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    EXPECT_STREQ(Adventure_Read(play).name, "AA");
    // `value` treats a missing seed name like an empty one. Binding alone sets none, so a name
    // here would have come from the new adventure that couldn't be saved.
    EXPECT_EQ(rooms()[0].value("seed_name", ""), "") << "the old one never joined it";
}
