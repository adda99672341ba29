// Tests that what was won in a room stays won, for example if the program is killed or the room returns from an older save.
#include "core/digest.h"
#include "core/ids/item.h"
#include "core/secret_text.h"
#include "tests/ap/session/session_seat.h"
#include "tests/support/full_disk.h"
#include <filesystem>
#include <fstream>

namespace {
constexpr ReceivedItem Fruit{.item = 1001, .location = 7, .index = 3, .player = 2, .flags = 0};

class KeptRoom : public SessionRoom {
protected:
    ScriptedServer server{room};

    KeptRoom() { g_testPlan.rules.banksQuenna = true; }
    bool settled(Seat& seat) {
        return until([&] { return seat.play(ApSession_GetRoomFeedToken) && seat.session().quenna.bank.isKnown && seat.session().checks.unconfirmed.empty(); });
    }
    void setBack(const ScriptedRoom::Save& save) {
        ASSERT_TRUE(until([&] { return server.connections() == 0; })) << "the last program is still being heard";
        room.setBack(save);
    }
    void breakLine(Seat& seat) {
        server.dropAll();
        ASSERT_TRUE(until([&] { return !seat.play(ApSession_IsSlotConnected); }));
    }
};
}  // namespace

TEST_F(KeptRoom, GetsAgainWhatItsOlderSaveLacksAlsoFromTheNextRun) {
    ScriptedRoom::Save early;
    {
        Seat ann;
        ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
        early = room.save();
        ann.play([] {
            for (const i64 location : {102, 103}) ApSession_SendCheck(location);
            ApBoss_RecordWin(4);
            EXPECT_TRUE(ApSession_NoteEffect(Fruit));
            ApSession_BankQuenna(30);
            ApSession_KeepEffects();
        });
        ASSERT_TRUE(until([&] { return isChecked(103); }) && settled(ann));
        seats.clear();  // as if the program was killed
    }
    for (const bool isMadeAnew : {false, true}) {
        setBack(early);
        if (isMadeAnew) room.storage.clear();
        Seat later;
        ASSERT_TRUE(joined(later, server, "ann") && settled(later));
        EXPECT_EQ(until([&] { return isMadeAnew || (isChecked(102) && isChecked(103)); }) && isChecked(103), !isMadeAnew);
        later.play([&] {
            EXPECT_EQ(ApSession_GetBossWonBits() & 4, isMadeAnew ? 0u : 4u);
            EXPECT_EQ(ApSession_GetQuennaBanked(), isMadeAnew ? 0 : 30);
            ReceivedItem sameLater = Fruit, other = Fruit;  // after an older save the items of checks may come in another order
            sameLater.index = 5;
            other.location = 8;
            EXPECT_EQ(ApSession_NoteEffect(sameLater), isMadeAnew);
            EXPECT_TRUE(ApSession_NoteEffect(other));
            for (const i64 number : {6, 7}) EXPECT_TRUE(ApSession_NoteEffect({.item = 1001, .location = -1, .index = number, .player = 0, .flags = 0}));
        });
        seats.clear();
    }
}

// An earlier version included received fruit in the bank's total, and stored unsent data in files of its own.
TEST_F(KeptRoom, GetsWhatAnEarlierVersionHadWrittenDown) {
    bool isWritten = false;  // true: the room's own file already contains what the old files say
    const auto join = [&](i64 bosses, i64 banked) {
        Seat ann;
        ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
        if (ann.play(ApSession_HasUnprovenProgress)) {
            {
                const FullDisk disk(0);
                ann.play(ApSession_SendUnprovenProgress);
            }
            EXPECT_NE(ann.play(ApSession_HasUnprovenProgress), std::exchange(isWritten, true)) << "the old files stay until the room's own file has all";
            ann.play(ApSession_SendUnprovenProgress);
        }
        EXPECT_TRUE(until([&] { return ann.play(ApSession_GetQuennaBanked) == banked; })) << ann.play(ApSession_GetQuennaBanked);
        EXPECT_EQ(i64(ann.play(ApSession_GetBossWonBits) & 0x1F), bosses);
        seats.clear();
    };
    for (int i = 0; i < 4; ++i) room.slot(1).items.push_back({.item = ids::Items::id(ids::Items::Quenna10), .location = -1, .player = 0, .flags = 0});
    join(0, 40);
    setBack(room.save());
    u64 token = 0;
    for (auto& [key, value] : room.storage) {
        if (key.starts_with("vek_feed_room")) token = value;
        if (key.starts_with("vek_quenna_banked")) value = 25;  // total of the earlier version: 15 fruit were collected, and 10 came from an item
    }
    const std::string number = std::to_string(token);
    const auto pending = std::filesystem::path("ap-pending-checks") / std::filesystem::directory_iterator("ap-room-memory")->path().filename();
    std::filesystem::remove_all("ap-room-memory");
    std::filesystem::create_directories(pending);
    const auto writeOldFiles = [&] {
        std::ofstream(pending / ("untold-" + number + "-4-32"));  // 4: bit of a beaten boss; 32: the bank's total, seven fruit more than the room has stored
        // Fruit that was not in the bank yet: a sum of 10, and 10 from each of two items.
        std::ofstream("vek-ap-fruit.txt") << "77\t5\n" << number << "\t10 7 10 1 8 10 2\n";
    };
    writeOldFiles();
    join(4, 62);
    writeOldFiles();  // as if the program was killed before it had removed the old files
    for (int start = 0; start < 2; ++start) join(4, 62);
    EXPECT_EQ(WorkFolder::read("vek-ap-fruit.txt"), "77\t5\n");
    EXPECT_TRUE(std::filesystem::is_empty(pending));
}

// Another room may have the same seed, players and slot numbers, and its server can send anything.
TEST_F(KeptRoom, LosesNothingToAnotherRoomOfItsName) {
    const auto visit = [&](auto play) {
        Seat ann;
        ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
        play(ann);
        seats.clear();
    };
    const auto countFiles = [] { return std::distance(std::filesystem::directory_iterator("ap-room-memory"), {}); };
    const auto win = [&](i64 location) {
        return [&, location](Seat& ann) {
            room.isDeaf = true;
            ann.play([location] {
                ApSession_SendCheck(location);
                ApSession_KeepUsedItems(4);
                ApSession_Poll();
            });
        };
    };
    std::optional<u64> token;
    visit([&](Seat& ann) {
        token = ann.play(ApSession_GetRoomFeedToken);
        ann.play([] { ApSession_SendCheck(101); });
        ASSERT_TRUE(until([&] { return isChecked(101); }));
    });
    visit(win(102));
    ASSERT_TRUE(until([&] { return server.connections() == 0; }));
    const ScriptedRoom::Save honest = room.save();
    room.isDeaf = false;

    const auto makeAnew = [&] {
        const std::lock_guard guard(room.lock);
        room.storage.clear();
        room.slots[0].missing.merge(room.slots[0].checked);
    };
    makeAnew();
    visit([&](Seat& ann) {
        EXPECT_EQ(ann.play(ApSession_GetUsedItems), 0u);
        for (int i = 0; i < 20; ++i) {  // makes the room anew each time: without its stored values the room seems to be another one
            makeAnew();
            server.dropAll();
            ASSERT_TRUE(until([&] { return !ann.play(ApSession_IsSlotConnected); }) && settled(ann));
        }
    });
    EXPECT_FALSE(isChecked(102));
    EXPECT_LE(countFiles(), 6);

    setBack(honest);
    room.storage["vek_feed_room_v1:0_1"] = 77;  // another player has overwritten the room's feed token
    visit([&](Seat& ann) {
        EXPECT_EQ(ann.play(ApSession_GetUsedItems), 4u);
        EXPECT_EQ(ann.play(ApSession_GetRoomFeedToken), token);
    });
    EXPECT_TRUE(isChecked(102));
}

// Every player of the room can change the feed token by which the program recognises the room.
TEST_F(KeptRoom, KeepsItsFirstWinsWhenOthersChangeItsToken) {
    const auto changeToken = [&] {
        const std::lock_guard guard(room.lock);
        room.storage["vek_feed_room_v1:0_1"] = room.storage["vek_feed_room_v1:0_1"].get<u64>() / 2;
    };
    room.isDeaf = true;  // the room ignores the checks, so they wait for the next run of the program
    {
        Seat ann;
        ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
        ann.play([] { ApSession_SendCheck(102); });
        breakLine(ann);
        changeToken();
        ann.play([] { ApSession_SendCheck(103); });
        ASSERT_TRUE(until([&] { return ann.play(ApSession_IsSlotConnected) && ann.play(ApSession_GetRoomFeedToken); }));
        seats.clear();
    }
    ASSERT_TRUE(until([&] { return server.connections() == 0; }));
    changeToken();
    room.isDeaf = false;
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann"));
    EXPECT_TRUE(until([&] { return isChecked(102) && isChecked(103); }));
}

// Somebody may host a copy of the room with the same seed, players and feed token, but with other stored values. These values must not reach the real room.
TEST_F(KeptRoom, LearnsNothingFromACopyOfIt) {
    const std::string suffix = ":6:seed-1:0:1", bosses = "vek_boss_won_v1" + suffix, bank = "vek_quenna_banked_v1" + suffix;
    const auto visit = [&](const ScriptedServer& where, u32 boss) {
        Seat ann;
        ASSERT_TRUE(joined(ann, where, "ann") && settled(ann));
        ann.play([boss] {
            ApBoss_RecordWin(boss);
            ApSession_BankQuenna(10);
            ApSession_Poll();
        });
        ASSERT_TRUE(until([&] { return ann.session().flags.bossesWon.pending == 0 && ann.session().quenna.server >= ann.session().quenna.collected; }));
        seats.clear();
    };
    visit(server, 1);
    ScriptedRoom copy;
    copy.slots = room.slots;
    copy.placed = room.placed;
    copy.packages = room.packages;
    copy.storage = room.storage;
    copy.storage[bosses] = 0x1D;
    copy.storage[bank] = 1'000'000;
    const ScriptedServer elsewhere(copy);
    visit(elsewhere, 4);
    visit(server, 2);
    EXPECT_EQ(room.storage[bosses].get<u32>() & 0x1F, 7u) << "what was beaten in the copy counts, and nothing else of it";
    EXPECT_LE(room.storage[bank], 50);
}

// Two rooms can be open at the same time that were made from the same seed.
TEST_F(KeptRoom, ThatWasMadeAgainGetsNothingThatIsWonInTheFirstLater) {
    ScriptedRoom again;
    again.slots = room.slots;
    again.placed = room.placed;
    again.packages = room.packages;
    const ScriptedServer elsewhere(again);
    Seat ann;
    for (const auto* const where : std::initializer_list<const ScriptedServer*>{&server, &elsewhere, &server})
        ASSERT_TRUE(joined(ann, *where, "ann") && settled(ann));
    ann.play([] { ApSession_SendCheck(102); });
    ASSERT_TRUE(until([&] { return isChecked(102); }));
    ASSERT_TRUE(joined(ann, elsewhere, "ann") && settled(ann));
    EXPECT_FALSE(ann.play([] { return ApSession_IsWon(102) || ApSession_IsLocationChecked(102); }));
}

// Players copy folders with saved games, so the progress in such a folder may be somebody else's.
TEST_F(KeptRoom, IsSentWhatSomebodyElseMayHaveWrittenOnlyWhenThePlayerWants) {
    const std::string known = Sha256_Hex(Bytes_Of("6:seed-13:ann:0:1"));  // name of the room's files, which every player of the room can work out
    WorkFolder::write("ap-pending-checks/" + known + "/102", "");
    WorkFolder::write("ap-room-memory/" + known, "check 103\ncheck 104 0123456789abcdef\nbosses 3\ncollected 500\n");
    for (const bool isWanted : {false, true}) {
        Seat ann;
        ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
        EXPECT_TRUE(ann.play(ApSession_HasUnprovenProgress));
        ann.play([] { ApSession_SendCheck(105); });
        ASSERT_TRUE(until([&] { return isChecked(105); }));
        EXPECT_FALSE(isChecked(102) || isChecked(103) || isChecked(104) || ann.play(ApSession_GetQuennaBanked));
        if (isWanted) ann.play(ApSession_SendUnprovenProgress);
        EXPECT_TRUE(!isWanted || until([&] { return isChecked(102) && isChecked(103) && isChecked(104); }));
        EXPECT_EQ(ann.play(ApSession_GetQuennaBanked), isWanted ? 500 : 0);
        seats.clear();
    }
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
    EXPECT_FALSE(ann.play(ApSession_HasUnprovenProgress));
}

TEST_F(KeptRoom, BelievesNoSealWhileTheUsersKeyCannotBeRead) {
    const std::string known = Sha256_Hex(Bytes_Of("6:seed-13:ann:0:1"));
    const auto sealWith = [](const std::string& key, const std::string& line) { return line + ' ' + Sha256_Hex(Bytes_Of(key + line)).substr(0, 16) + '\n'; };
    WorkFolder::write("file", "");
    setenv("XDG_DATA_HOME", std::filesystem::absolute("file").c_str(), 1);  // the user's data folder is a file here, so no key can be stored there
    WorkFolder::write("ap-room-memory/" + known, "check 102\n" + sealWith("", "check 103") + sealWith(Secret_NameOf(known), "check 104"));
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
    EXPECT_TRUE(ann.play(ApSession_HasUnprovenProgress));
    ann.play([] { ApSession_SendCheck(105); });
    ASSERT_TRUE(until([&] { return isChecked(105); }));
    EXPECT_FALSE(isChecked(102) || isChecked(103) || isChecked(104));
}

// The same check is confirmed before and after the room is made again.
TEST_F(KeptRoom, MadeAgainGetsItsOwnChecks) {
    const auto visit = [&](i64 location, bool arrives) {
        Seat ann;
        ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
        room.isDeaf = !arrives;
        ann.play([location] { ApSession_SendCheck(location); });
        EXPECT_TRUE(!arrives || until([&] { return isChecked(location); }));
        seats.clear();
    };
    visit(101, true);
    ASSERT_TRUE(until([&] { return server.connections() == 0; }));
    {
        const std::lock_guard guard(room.lock);
        room.storage.clear();
        room.slots[0].missing.merge(room.slots[0].checked);
    }
    visit(101, true);
    visit(102, false);
    ASSERT_TRUE(until([&] { return server.connections() == 0; }));
    room.isDeaf = false;
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann"));
    EXPECT_TRUE(until([&] { return isChecked(102); }));
}

// A power cut also ends the server of a room on this computer. The room returns as it was last saved, here before anybody had joined.
TEST_F(KeptRoom, OnThisComputerGetsAgainWhatItHadNotSaved) {
    ApSession_SetReconnectHook(nullptr);  // an earlier test may have left a function that ends rooms on this computer
    const ScriptedRoom::Save early = room.save();
    for (const bool isKilled : {true, false}) {
        if (!isKilled) setBack(early);
        Seat ann;
        ann.play([] { ApSession_SetSoloRoom("checks-1.journal", "seed-1"); });
        ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
        ann.play([isKilled] {
            if (isKilled) {
                ApSession_SendCheck(102);
                ApBoss_RecordWin(4);
                ApSession_BankQuenna(30);
            }
            EXPECT_EQ(ApSession_GetBossWonBits() & 4, 4u);
            EXPECT_EQ(ApSession_GetQuennaBanked(), 30);
        });
        EXPECT_TRUE(until([&] { return isChecked(102); }));
        seats.clear();
    }
}

// If the same file is imported twice, two rooms have the same seed. The second one can also take the folder of the first, after that one was deleted.
TEST_F(KeptRoom, OnThisComputerGetsNothingOfAnotherWithItsSeed) {
    ApSession_SetReconnectHook(nullptr);  // an earlier test may have left a function that ends rooms on this computer
    const ScriptedRoom::Save fresh = room.save();
    Seat ann;
    for (const char* const folder : {"first", "second", "first"}) {
        std::filesystem::remove_all(folder);
        setBack(fresh);
        ann.play([folder] { ApSession_SetSoloRoom(std::string(folder) + "/checks-1.journal", "seed-1"); });
        ASSERT_TRUE(joined(ann, server, "ann") && until([&] { return ann.play(ApSession_IsProgressKnown); }));
        ann.play([] {
            EXPECT_FALSE(ApSession_IsWon(102) || ApSession_IsLocationChecked(102));
            EXPECT_EQ(ApSession_GetBossWonBits() & 4, 0u);
            EXPECT_EQ(ApSession_GetQuennaBanked(), 0);
            EXPECT_TRUE(ApSession_NoteEffect(Fruit));
            ApSession_SendCheck(102);
            ApBoss_RecordWin(4);
            ApSession_BankQuenna(30);
        });
        ASSERT_TRUE(until([&] { return isChecked(102); }));
        ann.play(ApSession_Teardown);
    }
}

TEST_F(KeptRoom, HasEachCheckThatThePlayerHasSeenInTheResults) {
    auto ann = std::make_unique<Seat>();
    ASSERT_TRUE(joined(*ann, server, "ann") && settled(*ann));
    ann->play([] {
        for (const i64 location : {102, 103}) ApSession_HoldCheck(location);
        EXPECT_FALSE(ApSession_IsLocationChecked(102));
    });
    breakLine(*ann);
    ASSERT_TRUE(until([&] { return ann->play(ApSession_IsSlotConnected); }) && settled(*ann));
    EXPECT_FALSE(isChecked(102)) << "the results show it still";
    ann->play([] { ApSession_SendCheck(102); });
    ASSERT_TRUE(until([&] { return isChecked(102); }));
    EXPECT_FALSE(isChecked(103));
    seats.clear();
    ann.reset();  // as if the program was killed
    Seat later;
    ASSERT_TRUE(joined(later, server, "ann"));
    EXPECT_TRUE(until([&] { return isChecked(103); }));
    EXPECT_EQ(room.checkCount[102], 1);
}

TEST_F(KeptRoom, WaitsForNoCheckThatAnotherClientOfTheSlotHasBrought) {
    Seat ann, annElsewhere;
    ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
    ann.play([] { ApSession_HoldCheck(102); });
    ASSERT_TRUE(joined(annElsewhere, server, "ann") && settled(annElsewhere));
    annElsewhere.play([] { ApSession_SendCheck(102); });
    ASSERT_TRUE(until([&] { return ann.play([] { return ApSession_IsLocationChecked(102); }); }));
    ann.play([] {
        ApSession_SendHeldChecks();
        EXPECT_EQ(ApSession_CountWaitingChecks(), 0);
    });
}

TEST_F(KeptRoom, IsAskedForAllItemsAndToldAllChecksWhenAnItemIsMissing) {
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
    room.isDeaf = true;
    ann.play([] { ApSession_SendCheck(102); });
    ASSERT_TRUE(until([&] { return room.commands("LocationChecks").size() == 1; }));
    room.isDeaf = false;
    std::vector<i64> taken;
    const auto take = [&] {
        ann.play([&] {
            for (const ReceivedItem& item : ApSession_TakeReceivedItems(32)) taken.push_back(item.index);
        });
        return taken.size();
    };
    for (const bool isLost : {false, true, false, false}) {
        room.isMute = isLost;
        server.giveItem(1, {ids::Items::id(ids::Items::Quenna10), 101, 2, 1});
    }
    ASSERT_TRUE(until([&] { return take() >= 6; }));
    EXPECT_EQ(taken, (std::vector<i64>{0, 0, 1, 2, 3, 4})) << "the whole list, and what lay at the check";
    EXPECT_EQ(room.commands("Sync").size(), 1u);
    EXPECT_EQ(ann.play(ApSession_GetQuennaBanked), 4 * 10) << "the first item came twice";
    EXPECT_TRUE(isChecked(102)) << "it was lost on its way, too";
}

TEST_F(KeptRoom, GetsChecksThatWereWonAfterDisconnecting) {
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
    ann.play(ApSession_Rest);
    ASSERT_TRUE(until([&] { return server.connections() == 0; }));
    ann.play([] {
        EXPECT_EQ(ApSession_GetConnectionStatus(), ApStatus::Resting);
        EXPECT_TRUE(ApSession_IsSlotLocation(102)) << "its seed is still played";
        EXPECT_TRUE(ApSession_SendCheck(102));
        EXPECT_EQ(ApSession_CountWaitingChecks(), 1);
    });
    int polls = 0;
    ASSERT_TRUE(until([&] { return ++polls > 200; }));
    EXPECT_EQ(server.connections(), 0) << "it does not come back by itself";
    ann.play([] { ApSession_RenewLine(); });
    EXPECT_TRUE(until([&] { return isChecked(102); }));
    EXPECT_EQ(ann.play(ApSession_GetConnectionStatus), ApStatus::Connected);
}

TEST_F(KeptRoom, IsNotJoinedWithAnotherSeedUnasked) {
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
    room.seed = "seed-2";
    server.dropAll();
    ASSERT_TRUE(until([&] { return ann.play(ApSession_IsOtherSeedThere); }));
    EXPECT_FALSE(ann.play(ApSession_IsSlotConnected));
    EXPECT_EQ(room.commands("Connect").size(), 1u);
    room.seed = "seed-1";  // the host corrects the mistake
    server.dropAll();
    EXPECT_TRUE(until([&] { return ann.play(ApSession_IsSlotConnected); }));
    EXPECT_FALSE(ann.play(ApSession_IsOtherSeedThere));
    ann.play([] { ApSession_HoldCheck(102); });
    room.seed = "seed-2";
    ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));  // the player connects anew, and so accepts the room's new seed
    EXPECT_TRUE(ann.session().checks.held.empty()) << "what was won with one seed is no check of the other";
}

TEST_F(KeptRoom, LeavesItsSeedWhenItWasMadeAnewForAnotherProgram) {
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
    const std::set<i64> before = std::exchange(room.slots[0].missing, {201});
    g_testPlan.rejection = "bad options";
    server.dropAll();
    ASSERT_TRUE(until([&] { return ann.play(ApSession_IsLockedOut); }));
    ann.play([] {
        EXPECT_TRUE(ApSession_IsSlotLocation(102));
        EXPECT_TRUE(ApSession_SendCheck(102));
        EXPECT_EQ(ApSession_CountWaitingChecks(), 1);
        EXPECT_NE(ApSession_GetStatusText().find("bad options"), std::string::npos);
    });
    int polls = 0;
    ASSERT_TRUE(until([&] { return ++polls > 200; }));
    EXPECT_EQ(room.commands("Connect").size(), 2u) << "it is asked again only when the player wants it";
    EXPECT_TRUE(room.commands("LocationChecks").empty());

    room.slots[0].missing = before;
    g_testPlan.rejection.clear();
    ann.play([] { ApSession_RenewLine(); });
    EXPECT_TRUE(until([&] { return isChecked(102); }));
    EXPECT_FALSE(ann.play(ApSession_IsLockedOut));
}

TEST_F(KeptRoom, SaysWhenTheDiskTakesNoCheck) {
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
    std::filesystem::remove_all("ap-pending-checks");
    std::filesystem::create_symlink("unplugged/checks", "ap-pending-checks");
    ann.play([] {
        EXPECT_FALSE(ApSession_TakeUnwrittenCheck());
        ApSession_SendCheck(102);
        EXPECT_TRUE(ApSession_TakeUnwrittenCheck());
        EXPECT_FALSE(ApSession_TakeUnwrittenCheck());
        ApSession_HoldCheck(103);
        EXPECT_TRUE(ApSession_TakeUnwrittenCheck());
        ApSession_SendHeldChecks();  // the player has left the results without continuing
    });
    EXPECT_TRUE(until([&] { return isChecked(102) && isChecked(103); }));
}

TEST_F(KeptRoom, GivesNoEndlessEffects) {
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann") && settled(ann));
    ann.play([] {
        ReceivedItem item = Fruit;
        for (item.player = 0; item.player < 1 << 16; ++item.player) ASSERT_TRUE(ApSession_NoteEffect(item));
        EXPECT_FALSE(ApSession_NoteEffect(item));
    });
}
