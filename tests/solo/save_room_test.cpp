// Tests the file that stores the rooms of saved adventures.
#include "core/files.h"
#include "core/secret_text.h"
#include "solo/save_room.h"
#include "tests/support/mounts.h"
#include "tests/support/work_folder.h"
#include <cstring>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using json = nlohmann::json;

namespace {

// SaveRoom_Open gets only the folder "cards" and finds this file name itself. The id has 16
// lower-case hexadecimal digits, and the same digits in upper case are refused further below.
constexpr const char *File = "cards/BASCUS-90817-SLOTS.ap.json", *Id = "0123456789abcdef";

// The record begins zeroed, so unused fields are empty texts. The copies do not check any length,
// so each text must fit its field together with its closing zero.
SaveRoomRecord hosted(const char* server, const char* slot, const char* password = "") {
    SaveRoomRecord room{};
    room.kind = SaveRoomKind::Hosted;
    std::strcpy(room.server, server);
    std::strcpy(room.slot, slot);
    std::strcpy(room.password, password);
    return room;
}

class SaveRooms : public testing::Test {
protected:
    // As a member, the folder exists before the constructor's body runs and outlasts the
    // destructor's body, so both can work with relative paths inside it.
    WorkFolder folder;

    SaveRooms() {
        SaveRoom_SetRoomsFolder("rooms");
        std::filesystem::create_directories(std::string("rooms/") + Id);
    }
    // The rooms folder and the opened file are state of the module, not of this object, so they
    // would otherwise carry over into the next test.
    ~SaveRooms() {
        SaveRoom_SetRoomsFolder("");
        SaveRoom_Open("");
    }
    // A slot without a room also counts as read and gives the kind None. Only a closed file or a
    // damaged slot makes the expectation fail, and then the zeroed record is returned and the test
    // goes on.
    static SaveRoomRecord at(u32 slot) {
        SaveRoomRecord room{};
        EXPECT_TRUE(SaveRoom_GetSlotRecord(slot, &room));
        return room;
    }
};

}  // namespace

TEST_F(SaveRooms, BeginEmptyOrWithTheOldSettings) {
    // A null record is allowed and only asks whether the slot can be read. Before anything is
    // opened, it cannot.
    EXPECT_FALSE(SaveRoom_GetSlotRecord(0, nullptr));
    ASSERT_TRUE(SaveRoom_Open("cards"));
    EXPECT_EQ(WorkFolder::read(File), R"({"protocol":2,"show_server":true,"slots":[null,null,null,null]})");
    // The old settings are only taken while a file is being created, so the first one has to go.
    // They end up in slot 0.
    std::filesystem::remove(File);
    ASSERT_TRUE(SaveRoom_Open("cards", "host:1", "ann", "secret"));
    ASSERT_TRUE(SaveRoom_Open("cards", "other", "ben"));  // the file exists by now, so these settings are not used
    EXPECT_STREQ(at(0).server, "host:1");
    EXPECT_STREQ(at(0).password, "secret");
    EXPECT_EQ(at(1).kind, SaveRoomKind::None);
    // Opening again reads the file, which proves that the choice was stored and not just
    // remembered.
    EXPECT_TRUE(SaveRoom_SetShowServer(false) && SaveRoom_Open("cards"));
    EXPECT_FALSE(SaveRoom_GetShowServer());
}

TEST_F(SaveRooms, AFullDiskIsNamedAndMayHaveRoomLater) {
    std::filesystem::create_directory("cards");
    const TestMount disk = TestMount::smallDisk("cards", "size=16k");
    if (!disk) GTEST_SKIP() << "no small disk can be mounted here";
    // 16384 bytes are exactly the 16k of the disk, so not even the new file for the slots fits.
    WorkFolder::write("cards/filler", std::string(16384, 'x'));
    EXPECT_FALSE(SaveRoom_Open("cards", "host:1", "ann"));
    EXPECT_EQ(SaveRoom_DiskTrouble(), "Nothing can be saved: the disk is full.");
    // Trying again repeats the failed opening with its settings. That is why "host:1" is in slot 0
    // once the filler is gone.
    EXPECT_FALSE(SaveRoom_TryAgain());
    std::filesystem::remove("cards/filler");
    EXPECT_TRUE(SaveRoom_TryAgain());
    EXPECT_EQ(SaveRoom_DiskTrouble(), "");
    EXPECT_STREQ(at(0).server, "host:1");

    ASSERT_TRUE(SaveRoom_UpdateSlotRecord(1, hosted("host:1", "ben", "secret")));
    WorkFolder::write("cards/filler", std::string(16384, 'x'));
    // A record equal to the stored one is not written at all, so it succeeds on a full disk. The
    // next line puts a different room into slot 0, which must be written and fails.
    EXPECT_TRUE(SaveRoom_UpdateSlotRecord(0, at(0)) && SaveRoom_UpdateSlotRecord(1, at(1))) << "the same rooms need no space";
    EXPECT_FALSE(SaveRoom_UpdateSlotRecord(0, at(1)));
}

TEST_F(SaveRooms, KeepThePasswordFromOthers) {
    ASSERT_TRUE(SaveRoom_Open("cards"));
    // With the closing zero, this password takes 64 bytes.
    const std::string longest(63, 'p');
    ASSERT_TRUE(SaveRoom_UpdateSlotRecord(2, hosted("host", "ann", longest.c_str())));
    // Three letters in a row are enough to notice even a part of the password in readable form.
    EXPECT_EQ(WorkFolder::read(File).find("ppp"), std::string::npos);
    ASSERT_TRUE(SaveRoom_Open("cards"));
    EXPECT_EQ(at(2).password, longest);

    std::filesystem::remove_all("home");  // as on another computer, the key for the password is missing now
    ASSERT_TRUE(SaveRoom_Open("cards"));
    EXPECT_STREQ(at(2).password, "");
    EXPECT_STREQ(at(2).server, "host");
    // A password that was stored unprotected is read as it stands. The file also lacks
    // "show_server", which then counts as true.
    WorkFolder::write(File, R"({"protocol":2,"slots":[{"kind":"hosted","server":"h","slot":"s","password":"plain"},null,null,null]})");
    ASSERT_TRUE(SaveRoom_Open("cards"));
    EXPECT_STREQ(at(0).password, "plain");
    EXPECT_TRUE(SaveRoom_GetShowServer());
}

// Somebody may have changed the server in the file. That server must not get the password.
TEST_F(SaveRooms, TellAPasswordOnlyToItsOwnServerAndPlayer) {
    ASSERT_TRUE(SaveRoom_Open("cards"));
    ASSERT_TRUE(SaveRoom_UpdateSlotRecord(0, hosted("host:1", "ann", "secret")));
    // This is the file as the program wrote it. The cases below start from it, so a change in one
    // does not reach the next.
    const json own = json::parse(WorkFolder::read(File));
    json ofEarlierVersion = own;
    ofEarlierVersion["slots"][0]["password"] = Secret_Protect("secret", "");
    // The file comes in as a copy, and at most one field of slot 0 is changed before it is written
    // and opened. The result is the password that the program is then willing to use.
    const auto opened = [](json file, const char* name = nullptr, const char* value = nullptr) {
        if (name) file["slots"][0][name] = value;
        WorkFolder::write(File, file.dump());
        EXPECT_TRUE(SaveRoom_Open("cards"));
        return std::string(at(0).password);
    };
    EXPECT_EQ(opened(own), "secret");
    EXPECT_FALSE(SaveRoom_WantsPassword(0));
    EXPECT_EQ(opened(own, "slot", "ben"), "");
    EXPECT_EQ(opened(ofEarlierVersion), "") << "any server could stand beside it";
    EXPECT_EQ(opened(own, "server", "evil:1"), "");
    // The slot still stores a password, but not one for this server, so the player has to be
    // asked.
    EXPECT_TRUE(SaveRoom_WantsPassword(0));

    // The file now names "evil:1" and the record read from it has no password. Saving that record
    // with a new seed name must keep the protected password in the file, or going back to "host:1"
    // could not bring "secret" back.
    SaveRoomRecord room = at(0);
    std::strcpy(room.seed_name, "seed");
    ASSERT_TRUE(SaveRoom_UpdateSlotRecord(0, room));
    EXPECT_EQ(opened(json::parse(WorkFolder::read(File)), "server", "host:1"), "secret") << "it stays as long as none is typed";
    EXPECT_EQ(opened(own, "server", "evil:1"), "");
    // A typed password replaces the stored one and belongs to the new server from then on.
    ASSERT_TRUE(SaveRoom_UpdateSlotRecord(0, hosted("evil:1", "ann", "other")));
    EXPECT_FALSE(SaveRoom_WantsPassword(0));
    EXPECT_EQ(opened(json::parse(WorkFolder::read(File))), "other");
}

TEST_F(SaveRooms, LeaveWhatIsDamagedAsItIs) {
    // Room means that only slot 0 cannot be read, while slot 1 and the rest still work. WholeFile
    // means that opening fails and nothing may be written.
    enum Damage { None, Room, WholeFile };
    const json other{{"kind", "hosted"}, {"server", "other"}, {"slot", "ben"}};
    const auto withRoom = [&](json room) { return json{{"protocol", 2}, {"slots", {std::move(room), other, nullptr, nullptr}}}.dump(); };
    const json solo{{"kind", "solo"}, {"room_id", Id}, {"ap_slot", "ann"}}, server{{"kind", "hosted"}, {"server", "h"}, {"slot", "s"}};
    const auto changed = [](json room, const char* name, json value) {
        room[name] = std::move(value);
        return room;
    };
    // A server of 127 characters fits with its closing zero and one of 128 does not. The slot name
    // with a zero inside would be cut to "a" in a record, so it is refused, too. The last case is
    // one byte longer than 65536.
    const std::pair<std::string, Damage> cases[] = {
        {withRoom(solo), None},
        {withRoom(server), None},
        {withRoom(changed(server, "server", std::string(127, 'x'))), None},
        {withRoom(changed(server, "server", std::string(128, 'x'))), Room},
        {withRoom(changed(server, "slot", std::string("a\0b", 3))), Room},
        {withRoom(changed(server, "kind", "server")), Room},
        {withRoom(changed(server, "password", 5)), Room},
        {withRoom(changed(solo, "room_id", "0123456789ABCDEF")), Room},
        {withRoom(changed(solo, "ap_slot", "")), Room},
        {withRoom(changed(solo, "seed_name", std::string(256, 'x'))), Room},
        {R"({"protocol":3,"slots":[null,null,null,null]})", WholeFile},
        {R"({"protocol":2,"slots":[null,null,null]})", WholeFile},
        {R"({"protocol":2,"slots":{}})", WholeFile},
        {R"({"protocol":2,"show_server":"yes","slots":[null,null,null,null]})", WholeFile},
        {"{", WholeFile},
        {std::string(65537, ' '), WholeFile},
    };
    for (const auto& [text, damage] : cases) {
        SCOPED_TRACE(text.substr(0, 200));
        WorkFolder::write(File, text);
        EXPECT_EQ(SaveRoom_Open("cards"), damage != WholeFile);
        EXPECT_EQ(SaveRoom_GetSlotRecord(0, nullptr), damage == None);
        EXPECT_EQ(SaveRoom_GetSlotRecord(1, nullptr), damage != WholeFile);
        // This rewrites the file if it could be opened. The checks below therefore show that a
        // damaged file stays byte for byte, and that a damaged room survives the rewriting of
        // everything around it.
        EXPECT_EQ(SaveRoom_SetShowServer(false), damage != WholeFile);
        if (damage == WholeFile) { EXPECT_EQ(WorkFolder::read(File), text); }
        if (damage != Room) continue;
        EXPECT_EQ(json::parse(WorkFolder::read(File))["slots"][0], json::parse(text)["slots"][0]);
        // Damage does not block a slot for good: a new room may be put there on purpose.
        EXPECT_TRUE(SaveRoom_UpdateSlotRecord(0, hosted("host", "ann")));
        EXPECT_STREQ(at(0).server, "host");
    }
}

TEST_F(SaveRooms, GiveWayToAnotherCopyOfTheProgram) {
    ASSERT_TRUE(SaveRoom_Open("cards"));
    {
        // The braces limit how long the lock is held. While it is, an update fails, and after them
        // the same room can be bound.
        LockFile other;
        ASSERT_EQ(other.open(std::string(File) + ".lock"), PlatLock::Held);
        EXPECT_FALSE(SaveRoom_UpdateSlotRecord(0, hosted("host", "ann")));
    }
    EXPECT_TRUE(SaveRoom_BindSlotChecked(0, hosted("host", "ann")));
    // The file is no longer what this program last read or wrote. Binding and updating must both
    // refuse then, so that the foreign content stays and slot 1 stays empty in memory, too.
    WorkFolder::write(File, "theirs");
    EXPECT_FALSE(SaveRoom_CanBindSlot(1, hosted("host", "ann")));
    EXPECT_FALSE(SaveRoom_UpdateSlotRecord(1, hosted("host", "ann")));
    EXPECT_EQ(WorkFolder::read(File), "theirs");
    EXPECT_EQ(at(1).kind, SaveRoomKind::None);
}

TEST_F(SaveRooms, BindEachPlayerOfASoloRoomOnce) {
    ASSERT_TRUE(SaveRoom_Open("cards"));
    const auto bind = [](std::initializer_list<SoloSeat> seats, const char* id = Id) { return SaveRoom_BindSoloPlayers({seats.begin(), seats.size()}, id); };
    // A slot may be given only once, a player may sit only once in a room, and slots go from 0 to
    // 3.
    EXPECT_FALSE(bind({{0, "ann"}, {0, "ben"}}));
    EXPECT_FALSE(bind({{0, "ann"}, {1, "ann"}}));
    EXPECT_FALSE(bind({{0, "ann"}, {4, "ben"}}));
    EXPECT_FALSE(bind({{0, "ann"}}, "fedcba9876543210"));  // there is no such room
    EXPECT_TRUE(bind({{0, "ann"}, {3, "ben"}}));
    EXPECT_EQ(SaveRoom_CountSoloSlots(Id), 2);
    EXPECT_EQ(SaveRoom_FindSoloSlot(Id, "ben"), 3);
    // Without a name, the first slot that uses the room is found, whoever plays there.
    EXPECT_EQ(SaveRoom_FindSoloSlot(Id, nullptr), 0);
    // Binding a slot again to what it already holds is fine, but "ben" cannot sit in slot 1 as
    // well while he is in slot 3.
    EXPECT_TRUE(SaveRoom_CanBindSlot(3, at(3)));
    EXPECT_FALSE(SaveRoom_CanBindSlot(1, at(3)));

    EXPECT_FALSE(SaveRoom_DeleteRoomFolder(Id));  // adventures use this room
    // An empty record frees a slot. With all four free, each obstacle that follows is the only one
    // left that can prevent the deletion.
    for (u32 slot = 0; slot < 4; ++slot) EXPECT_TRUE(SaveRoom_UpdateSlotRecord(slot, {}));
    const std::string room = std::string("rooms/") + Id;
    WorkFolder::write(room + "/session.lock", "");
    EXPECT_FALSE(SaveRoom_DeleteRoomFolder(Id));
    std::filesystem::remove(room + "/session.lock");
    std::filesystem::create_directory(room + ".deleting");
    EXPECT_FALSE(SaveRoom_DeleteRoomFolder(Id));
    std::filesystem::remove(room + ".deleting");
    // The slots of another disc are not open here, but a file of theirs that names the room still
    // protects it.
    const std::string onOtherDisc = "test-disc/memcards/slot0/BASCUS-90817-SLOTS.ap.json";
    WorkFolder::write(onOtherDisc, std::string("{\"room_id\": \"") + Id + "\"}");
    EXPECT_FALSE(SaveRoom_DeleteRoomFolder(Id));
    std::filesystem::remove(onOtherDisc);
    std::filesystem::create_directory(onOtherDisc);  // a folder in place of the other disc's file must not prevent the deletion
    EXPECT_TRUE(SaveRoom_DeleteRoomFolder(Id));
    // This also shows that no folder with the ending ".deleting" is left over.
    EXPECT_TRUE(std::filesystem::is_empty("rooms"));
}
