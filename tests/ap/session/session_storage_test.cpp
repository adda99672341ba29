// Tests data that a room stores for all clients of a slot, for example progress, the Quenna bank and settings.
#include "ap/session/ws.h"
#include "core/ids/item.h"
#include "tests/ap/session/session_seat.h"

using json = nlohmann::json;

namespace {

class Storage : public SessionRoom {
protected:
    ScriptedServer server{room};

    Storage() {
        g_testPlan.rules.banksQuenna = true;
        g_testPlan.rules.shop = {{101, 60}, {102, 70}, {103, 10}};
        g_testPlan.rules.hintsPads = true;
    }
    json stored(const std::string& key) {
        const std::lock_guard guard(room.lock);
        const auto found = room.storage.find(key);
        return found == room.storage.end() ? json() : found->second;
    }
    void store(const std::string& key, json value) {
        const std::lock_guard guard(room.lock);
        room.storage[key] = std::move(value);
    }
    bool ready(Seat& seat) {
        return joined(seat, server, "ann") && until([&] { return seat.play(ApSession_IsQuennaShopKnown) && seat.play(ApSession_IsPadHintLatchKnown); });
    }
    std::size_t writes(const std::string& key) {
        std::size_t count = 0;
        for (const json& command : room.commands("Set")) count += command["key"] == key;
        return count;
    }
};

const std::string Suffix = ":6:seed-1:0:1", Doors = "vek_doors_v1" + Suffix, Bosses = "vek_boss_won_v1" + Suffix,
                  FinalScene = "vek_zyrox_final_scene_v1" + Suffix, Bank = "vek_quenna_banked_v1" + Suffix, Shop = "vek_quenna_shop_v1" + Suffix,
                  PadHints = "vek_pad_hints_v1" + Suffix;

}  // namespace

TEST_F(Storage, ProgressIsSharedAndSurvivesTheLine) {
    Seat one, two;
    ASSERT_TRUE(ready(one));
    ASSERT_TRUE(ready(two));
    one.play([] {
        ApSession_MarkDoorCompleted(1);  // ignored before `ApSession_TakeDoorBarrier`
        EXPECT_EQ(ApSession_GetOpenedDoorBits(), 0u);
        EXPECT_TRUE(ApSession_TakeDoorBarrier());
        EXPECT_FALSE(ApSession_TakeDoorBarrier());
        EXPECT_TRUE(ApSession_IsDoorStateSynced());
        ApSession_MarkDoorCompleted(0x12);
        EXPECT_EQ(ApSession_GetDoorSessionBits(), 2u);
        ApSession_MarkBossDoorScenePlayed(4);
        ApSession_MarkBossDoorScenePlayed(3);
    });
    two.play([] {
        ApSession_TakeDoorBarrier();
        ApSession_MarkDoorCompleted(8);
        ApSession_MarkFinalScenePlayed();
        ApBoss_RecordWin(16);
    });
    const auto agree = [&] {
        return one.play([] { return ApSession_GetOpenedDoorBits() == 10 && (ApSession_GetBossWonBits() & 16); }) &&
               two.play([] { return ApSession_GetOpenedDoorBits() == 10 && ApSession_IsBossDoorScenePlayed(3); });
    };
    EXPECT_TRUE(until(agree));
    EXPECT_EQ(stored(Doors), 10);

    server.dropAll();
    ASSERT_TRUE(until([&] { return !one.play(ApSession_IsSlotConnected); }));
    one.play([] { ApSession_MarkFinalOpenMessageShown(); });  // the connection is broken at this moment
    EXPECT_TRUE(until([&] { return stored(FinalScene) == 3 && two.play(ApSession_IsFinalOpenMessageShown); }));
}

TEST_F(Storage, ChangesThatWereNotSentSurviveTheProgram) {
    for (const bool isMadeAnew : {false, true}) {
        room.storage.clear();
        store(Bank, 100);
        {
            Seat one;
            ASSERT_TRUE(ready(one));
            server.refuseWith("closed");
            server.dropAll();
            ASSERT_TRUE(until([&] { return one.play(ApSession_GetConnectionStatus) == ApStatus::Failed; }));
            one.play([] {
                ApBoss_RecordWin(16);
                ApSession_BankQuenna(30);
                ApSession_Poll();  // after this call the session ends without `ApSession_Teardown`, as if the program was killed
            });
            seats.clear();
        }
        server.refuseWith("");
        if (isMadeAnew) room.storage.clear();  // an empty storage stands for a new room with the same seed
        Seat two;
        ASSERT_TRUE(ready(two));
        EXPECT_EQ(two.play(ApSession_GetBossWonBits) & 16, isMadeAnew ? 0u : 16u);
        EXPECT_EQ(two.play(ApSession_GetQuennaBanked), isMadeAnew ? 0 : 130);
        EXPECT_TRUE(until([&] { return stored(Bosses) == (isMadeAnew ? 32 : 48) && stored(Bank) == (isMadeAnew ? json() : json(130)); }));
        seats.clear();
    }
}

// The room loses progress that the program still knows: first by returning to an older save, then by being made again.
TEST_F(Storage, ARoomIsToldWhatItHasForgottenUnlessItWasMadeAnew) {
    Seat ann;
    ASSERT_TRUE(ready(ann));
    ann.play([] {
        ApBoss_RecordWin(1);
        ApSession_BankQuenna(50);
        ApSession_SendCheck(104);
    });
    for (const bool isMadeAnew : {false, true}) {
        ASSERT_TRUE(until([&] { return isChecked(104) && stored(Bosses) == 33 && stored(Bank) == 50 && ann.session().checks.unconfirmed.empty(); }));
        {
            const std::lock_guard guard(room.lock);
            room.slots[0].checked.clear();
            room.slots[0].missing.insert(104);
            for (const std::string& key : {Bosses, Bank}) room.storage.erase(key);
            if (isMadeAnew) room.storage.clear();
        }
        server.dropAll();
        ASSERT_TRUE(until([&] { return !ann.play(ApSession_IsSlotConnected); }));
        const i64 held = isMadeAnew ? 103 : 102;
        ann.play([held] { ApSession_SendCheck(held); });
        ASSERT_TRUE(until([&] { return ann.play(ApSession_IsQuennaShopKnown); }));
        EXPECT_TRUE(isMadeAnew || until([&] { return isChecked(held); }));
    }
    EXPECT_TRUE(until([&] { return stored(Bosses) == 32; }));
    EXPECT_EQ(ann.play(ApSession_GetBossWonBits), 32u);
    EXPECT_EQ(ann.play(ApSession_GetQuennaBanked), 0);
    EXPECT_FALSE(isChecked(104) || isChecked(103));
}

// In a room that began with an older version of the program, beaten bosses are known only from their checked locations. In a new room such checks prove
// nothing, since other players may have collected the items there.
TEST_F(Storage, OldRoomsLearnTheirBossesOnce) {
    struct Case {
        bool isNew, zyroxIsGoal;
        int bosses;
        bool breaks = false;  // true: the first connection breaks before the room has answered with its new feed token
    };
    for (const auto& [isNew, zyroxIsGoal, bosses, breaks] :
         {Case{false, false, 53}, Case{false, true, 37}, Case{true, false, 32}, Case{true, false, 32, true}}) {
        server.beforeCommand = [this, isDue = breaks](int line, const json& command) mutable {
            if (command["cmd"] == "Get" && std::exchange(isDue, false)) server.peer().cut(line);
        };
        g_testPlan.rules.zyroxIsGoal = zyroxIsGoal;
        for (const i64 boss : {35011100, 35011102, 35011104}) {
            room.slots[0].checked.insert(boss);
            room.placed[boss] = {1, boss, 2};
        }
        room.storage.clear();
        if (!isNew) store("vek_feed_room_v1:0_1", bosses);  // an old room already has a feed token; each case needs a different one
        Seat ann;
        ASSERT_TRUE(ready(ann));
        EXPECT_TRUE(until([&] { return stored(Bosses) == bosses; })) << stored(Bosses);
        seats.clear();
    }
}

// A closed connection doesn't prove that a stored value is harmful: servers also close connections for other reasons.
TEST_F(Storage, ASoundValueStaysWhenTheServerClosesTheLineInsteadOfAnAnswer) {
    for (const std::string& key : {Doors, std::string("vek_feed_room_v1:0_1")}) {
        store(key, 15);
        int closed = 0;
        server.beforeCommand = [&](int line, const json& command) {
            if (command["cmd"] == "Get" && command["keys"] == json({key}) && closed < 2) server.peer().close(line, 1000, ""), ++closed;
        };
        Seat ann;
        ASSERT_TRUE(ready(ann));
        ASSERT_TRUE(until([&] { return closed == 2 && ann.play(ApSession_IsQuennaShopKnown); }));
        ann.play([] {
            ApSession_TakeDoorBarrier();
            ApSession_MarkDoorCompleted(1);
            EXPECT_TRUE(ApSession_IsDoorStateSynced());
        });
        EXPECT_EQ(stored(key), 15);
        server.dropAll();
        ASSERT_TRUE(until([&] { return !ann.play(ApSession_IsSlotConnected); }));
        EXPECT_TRUE(until([&] { return ann.play(ApSession_GetOpenedDoorBits) == 15u; }));
        server.beforeCommand = nullptr;
        seats.clear();
    }
}

TEST_F(Storage, ValuesThatBreakEachLineKeepNobodyOut) {
    const std::string token = "vek_feed_room_v1:0_1";
    const std::vector<std::string> keys{token, Doors, Bosses, Bank, Shop};
    // not valid UTF-8: the server can't send this value, and closes the connection of everybody who asks for it
    for (const std::string& key : keys) store(key, "\xff");
    Seat ann;
    seats = {&ann};
    ann.join(server.address(), "ann");
    ann.session().storage.suspicions = {{token, 2}};       // as if the server had already closed two connections after requests for this value
    ann.session().line.client->clock = [] { return 0u; };  // the clock stands still, so a wait before the next connection would never end
    ASSERT_TRUE(until([&] { return ann.play(ApSession_IsQuennaShopKnown); }));
    ann.play([] {
        ApSession_BankQuenna(10);
        EXPECT_EQ(ApSession_BuyShopSlot(103, 10, 0), ShopBuy::Sent);
    });
    EXPECT_TRUE(until([&] { return isChecked(103) && stored(Shop) == json({{"103", 10}}); }));
    room.isDeaf = true;
    ann.play([] { ApSession_SendCheck(104); });
    ASSERT_TRUE(until([&] { return !room.commands("LocationChecks").empty(); }));
    seats.clear();
    for (const std::string& key : {token, Doors, Bosses, Bank}) store(key, 15);
    room.isDeaf = false;
    Seat later;
    ASSERT_TRUE(ready(later));
    EXPECT_TRUE(until([&] { return isChecked(104); }));
}

// Any player of the room can overwrite the values that the program stores there.
TEST_F(Storage, AForeignValueSpoilsNothingAndIsReplaced) {
    json deep = 1;
    for (int i = 0; i < 200; ++i) deep = json::array({std::move(deep)});
    const json nothing;  // clients can't distinguish null from a missing key, but the server can't increase a null
    const std::string tooLong(33'000'000, 'x');
    const ScriptedRoom::Save fresh = room.save();
    for (const json& value : {json("x"), json(-7), deep, json(std::vector<int>(20'000)), nothing, json(tooLong)}) {
        SCOPED_TRACE(value.dump().substr(0, 50));
        room.setBack(fresh);
        std::filesystem::remove_all("ap-room-memory");
        const std::string feed = "vek_feed_room_v1:0_1", fruit = "vek_fx_0_1";
        for (const std::string& key : {feed, Doors, Bosses, Bank, Shop, PadHints, fruit}) {
            if (value != tooLong || key == Bank) store(key, value);
        }
        Seat ann;
        ASSERT_TRUE(ready(ann));
        ann.play([] {
            ApSession_TakeDoorBarrier();
            EXPECT_TRUE(ApSession_IsDoorStateSynced());
            EXPECT_NE(ApSession_GetFxStoreEntry(FxStore::ItemIndex).state, FxState::Unknown);
            ApSession_MarkDoorCompleted(1);
            ApBoss_RecordWin(1);
            ApSession_BankQuenna(100);
        });
        EXPECT_TRUE(until([&] { return stored(Doors) == 1 && stored(Bosses).is_number() && (stored(Bosses).get<int>() & 1) && stored(Bank) == 100; }));
        EXPECT_TRUE(until([&] { return ann.play(ApSession_IsQuennaShopKnown); }));
        EXPECT_TRUE(until([&] {  // a stored null makes the first attempt fail
            ann.play([] {
                ApSession_BuyShopSlot(103, 10, 0);
                pad_approach_hint(7, std::array<i64, 1>{105});
            });
            return stored(Shop) == json({{"103", 10}}) && stored(PadHints) == json({{"105", 1}});
        }));

        store(Doors, "y");  // this time the value is overwritten while the slot is joined
        server.sendAll(json::array({{{"cmd", "SetReply"}, {"key", Doors}, {"value", "y"}, {"original_value", 1}}}).dump());
        EXPECT_TRUE(until([&] { return stored(Doors) == 1; }));
        seats.clear();
    }
}

// The program asks for each value separately, so each of these values breaks one connection.
TEST_F(Storage, ValuesThatAreTooLongCostNoWaiting) {
    const std::vector<std::string> keys{Bank, PadHints};
    for (const std::string& key : keys) store(key, std::string(33'000'000, 'x'));
    Seat ann;
    seats = {&ann};
    ann.join(server.address(), "ann");
    ann.session().line.client->clock = [] { return 0u; };  // the clock stands still, so a wait before the next connection would never end
    EXPECT_TRUE(until([&] { return ann.play(ApSession_IsQuennaShopKnown) && ann.play(ApSession_IsPadHintLatchKnown); }));
    for (const std::string& key : keys) EXPECT_LT(stored(key).dump().size(), 10u) << key;
}

TEST_F(Storage, OtherProgramsMayAddToSharedRecords) {
    store(Bank, 100);
    store(Shop, {{"abc", 1}, {"101", 60}, {"102", "x"}});
    store(PadHints, {{"x", 1}, {"105", {1, 2}}});
    Seat ann;
    ASSERT_TRUE(ready(ann));
    ann.play([] {
        EXPECT_EQ(ApSession_GetQuennaSpendable(), 40);
        EXPECT_TRUE(ApSession_IsShopSlotBought(101) && !ApSession_IsShopSlotBought(102));
        EXPECT_TRUE(ApSession_IsLocationPadHinted(105));
    });
    EXPECT_TRUE(stored(Shop).contains("abc"));
}

TEST_F(Storage, TwoClientsBankAndBuyAtTheSameMomentAndAgree) {
    store(Bank, 100);
    Seat one, two;
    ASSERT_TRUE(ready(one));
    ASSERT_TRUE(ready(two));
    for (Seat* seat : {&one, &two}) EXPECT_EQ(seat->play(ApSession_GetQuennaSpendable), 100);
    one.play([] { ApSession_BankQuenna(5); });
    two.play([] { ApSession_BankQuenna(9); });
    EXPECT_TRUE(until([&] { return one.play(ApSession_GetQuennaBanked) == 109 && two.play(ApSession_GetQuennaBanked) == 109; }));

    // Together the two purchases cost more than the bank has. Only the one that reaches the room first counts.
    EXPECT_EQ(one.play([] { return ApSession_BuyShopSlot(101, 60, 0); }), ShopBuy::Sent);
    EXPECT_EQ(two.play([] { return ApSession_BuyShopSlot(102, 70, 0); }), ShopBuy::Sent);
    const auto settled = [&] {
        const auto isDone = [](Seat& seat) { return seat.play([] { return !ApSession_IsShopBuyPending() && ApSession_GetQuennaSpendable() >= 0; }); };
        return stored(Shop).size() == 1 && isDone(one) && isDone(two) && isChecked(101) != isChecked(102);
    };
    ASSERT_TRUE(until(settled));
    EXPECT_EQ(one.play(ApSession_GetQuennaSpendable), two.play(ApSession_GetQuennaSpendable));
    const i64 sold = isChecked(101) ? 101 : 102;
    EXPECT_TRUE(stored(Shop).contains(std::to_string(sold)));
    EXPECT_TRUE(one.play([&] { return ApSession_IsShopSlotBought(sold); }) && two.play([&] { return ApSession_IsShopSlotBought(sold); }));
    EXPECT_EQ(room.checkCount[203 - sold], 0);  // 203 - sold is the shop slot (101 or 102) whose purchase came too late; its check was never sent

    one.play([&] {
        EXPECT_EQ(ApSession_BuyShopSlot(sold, 60, 0), ShopBuy::AlreadyBought);
        EXPECT_EQ(ApSession_BuyShopSlot(103, 10, 1000), ShopBuy::NotOnSale);
        EXPECT_EQ(ApSession_BuyShopSlot(203 - sold, 60 + 10 * (sold == 101), 0), ShopBuy::TooDear);
        EXPECT_EQ(ApSession_BuyShopSlot(999, 1, 0), ShopBuy::NotPossible);
        const i64 left = ApSession_GetQuennaSpendable();
        EXPECT_EQ(ApSession_BuyShopSlot(103, left + 1, 0), ShopBuy::TooDear);
        EXPECT_EQ(ApSession_BuyShopSlot(103, left, 0), ShopBuy::Sent) << "with his last fruit";
        EXPECT_EQ(ApSession_BuyShopSlot(104, 1, 0), ShopBuy::Busy);
    });
    EXPECT_TRUE(until([&] { return isChecked(103); }));
}

// Both clients of the slot receive the same items with fruit, and both write the bank's total. Each item must count once, even if connections break.
TEST_F(Storage, FruitThatOthersSendIsThereOnceForAllClients) {
    constexpr int Items = 200;
    store(Bank, 100);
    Seat one, two;
    ASSERT_TRUE(ready(one));
    ASSERT_TRUE(ready(two));
    for (int i = 0; i < Items; ++i) {
        server.giveItem(1, {ids::Items::id(ids::Items::Quenna3), -1, 0});
        if (i % 50 == 0) one.play([] { ApSession_BankQuenna(1); });
        if (i % 90 == 0) server.dropAll();
        for (Seat* seat : seats) seat->play(ApSession_Poll);
    }
    constexpr i64 Sum = 100 + 3 * Items + 4;
    EXPECT_TRUE(until([&] { return one.play(ApSession_GetQuennaBanked) == Sum && two.play(ApSession_GetQuennaBanked) == Sum && stored(Bank) == Sum; }))
        << stored(Bank);
}

// The connection breaks before the program has read the answer to its purchase.
TEST_F(Storage, APurchaseIsNotLostWithTheLine) {
    store(Bank, 100);
    Seat ann;
    ASSERT_TRUE(ready(ann));
    ann.play([] { ApSession_BankQuenna(7); });
    EXPECT_EQ(ann.play([] { return ApSession_BuyShopSlot(103, 10, 0); }), ShopBuy::Sent);
    // unlike `until`, this wait doesn't poll the session, so the room's answer isn't read
    ASSERT_TRUE(Wait_Until([&] { return stored(Shop).contains("103"); }));
    server.dropAll();
    ann.session().quenna.purchase = {};
    store(Shop, {{"103", 10}, {"104", 0}});  // 104 is not in the shop, so another program must have written it
    EXPECT_TRUE(until([&] { return isChecked(103) && stored(Bank) == 107; }));
    EXPECT_FALSE(isChecked(104));
}

// Any player of the room can write the shop's record and the bank.
TEST_F(Storage, PurchasesThatNobodyMadeSendNoChecksAndSpendNothing) {
    const json all{{"101", 60}, {"102", 70}, {"103", 10}};
    store(Bank, 100);
    store(Shop, {{"101", 60}});  // already there when the slot is joined
    Seat ann;
    ASSERT_TRUE(ready(ann));
    EXPECT_EQ(ann.play(ApSession_GetQuennaSpendable), 40) << "another client of the slot may be sending the check now";
    const auto write = [&](const std::string& key, const json& value) {
        server.sendAll(json::array({{{"cmd", "SetReply"}, {"key", key}, {"value", value}, {"original_value", stored(key)}}}).dump());
        store(key, value);
    };
    write(Shop, all);
    write(Bank, 120);
    write(Bank, 1000);
    ASSERT_TRUE(until([&] { return ann.play(ApSession_GetQuennaSpendable) == 1000; }));
    EXPECT_EQ(ann.play([] { return ApSession_BuyShopSlot(102, 70, 0); }), ShopBuy::Sent) << "the slot is for sale again";
    EXPECT_TRUE(until([&] { return isChecked(102) && ann.play(ApSession_GetQuennaSpendable) == 930; }));
    Seat annElsewhere;  // another client of the slot: a purchase counts no matter which client sends the check
    ASSERT_TRUE(ready(annElsewhere));
    annElsewhere.play([] { ApSession_SendCheck(103); });
    EXPECT_TRUE(until([&] { return ann.play(ApSession_GetQuennaSpendable) == 920; }));
    EXPECT_FALSE(isChecked(101));
}

TEST_F(Storage, CountersAndHintsHappenOnce) {
    Seat one, two;
    ASSERT_TRUE(ready(one));
    ASSERT_TRUE(ready(two));
    const auto turbo = [](Seat& seat) { return seat.play([] { return ApSession_GetFxStoreEntry(FxStore::TurboFired); }); };
    ASSERT_TRUE(until([&] { return turbo(one).state == FxState::Absent; }));
    const u32 revision = turbo(one).revision;
    for (int i = 0; i <= 12; ++i) server.giveItem(1, {1001, -1, 0});
    one.play([] {
        fx_store_set(FxStore::TurboFired, 3, "max");
        fx_store_set(FxStore::ItemIndex, 12, "replace");
    });
    ASSERT_TRUE(until([&] { return turbo(two).state == FxState::Known && turbo(two).value == 3; }));
    EXPECT_TRUE(until([&] { return turbo(one).revision > revision; })) << "who has set it hears of it, too";
    EXPECT_TRUE(until([&] { return stored("vek_fx_0_1") == 12; }));

    const std::vector<i64> near{105, 105, 0, 106};
    EXPECT_EQ(one.play([&] { return pad_approach_hint(7, near); }), 2);
    EXPECT_EQ(one.play([&] { return pad_approach_hint(7, near); }), 0);
    ASSERT_TRUE(until([&] { return two.play([] { return ApSession_IsLocationPadHinted(106); }); }));
    EXPECT_EQ(two.play([&] { return pad_approach_hint(7, near); }), 0);
    EXPECT_EQ(stored(PadHints), json({{"105", 1}, {"106", 1}}));
}

TEST_F(Storage, SettingsFollowTheSlot) {
    Seat one, two;
    ASSERT_TRUE(ready(one));
    ASSERT_TRUE(ready(two));
    for (Seat* seat : {&one, &two}) {
        seat->play([] {
            difficulty_subscribe(-1);
            character_subscribe(5);
            editstats_subscribe();
            statselect_subscribe();
            EXPECT_FALSE(ApSession_GetStoredDifficulty());
            EXPECT_EQ(ApSession_GetStoredCharacter(), 5);
            EXPECT_EQ(ApSession_GetEditStats(), nullptr);
        });
    }
    SlotValues stats{}, ranks{};
    stats[67] = -32767;
    ranks[0] = 4;
    SlotValues bad = ranks;
    bad[9] = 5;
    one.play([&] {
        difficulty_set(200);
        character_set(16);
        character_set(9);
        editstats_set(stats);
        statselect_set(bad);
        EXPECT_EQ(ApSession_GetRankSelection(), nullptr);
        statselect_set(ranks);
    });
    const auto arrived = [&] {
        return two.play([&] {
            const SlotValues *const s = ApSession_GetEditStats(), *const r = ApSession_GetRankSelection();
            return ApSession_GetStoredDifficulty() == 200 && ApSession_GetStoredCharacter() == 9 && s && *s == stats && r && *r == ranks;
        });
    };
    ASSERT_TRUE(until(arrived));
    ASSERT_TRUE(until([&] { return one.session().settings.rankEchoes.empty(); }));
    EXPECT_EQ(one.play(ApSession_GetRankSelectionRevision), 0u);  // what `one` itself has set doesn't count as a change
    // The revision is 2 if the new ranks arrive both as a change and in the room's answer to the first request, otherwise 1.
    EXPECT_GT(two.play(ApSession_GetRankSelectionRevision), 0u);
    two.play([&] { statselect_set(SlotValues{}); });
    EXPECT_TRUE(until([&] { return one.play(ApSession_GetRankSelectionRevision) == 1; }));

    server.dropAll();
    ASSERT_TRUE(until([&] { return !one.play(ApSession_IsSlotConnected); }));
    one.play([] { difficulty_set(80); });  // the connection is broken at this moment
    ASSERT_TRUE(until([&] { return one.play(ApSession_IsSlotConnected); }));
    one.play([] { difficulty_subscribe(-1); });
    EXPECT_TRUE(until([&] { return stored("vek_difficulty_ann") == 80; }));
    ASSERT_TRUE(joined(one, server, "ben"));
    EXPECT_FALSE(one.play(ApSession_GetStoredDifficulty) || one.play(ApSession_GetStoredCharacter)) << "those were the other slot's";
}
