// Tests that no fruit is lost or counted twice in a seed.
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/mempack.h"
#include "game/world/kart/kart_fruit.h"
#include "game/world/race/race_end.h"
#include "tests/ap/runtime/seeded_game.h"

#include <filesystem>
#include <random>
#include <utility>

using namespace ids;

extern const ApFeature ApQuenna;

namespace {
class FruitBank : public SeededGame {
protected:
    Driver* const kart = static_cast<Driver*>(AllocMem(sizeof(Driver)));
    i32 taken = 0;  // fruit that was lost by hits

    void SetUp() override {
        std::memset(static_cast<void*>(kart), 0, sizeof(Driver));
        Game().drivers[0] = kart;
        Game().overlayIndex = Overlay::Race;
        Globals().loadStep = LoadStep::None;
        begin();  // uses up fruit that an earlier test has left for the next race
        ApQuenna.raceLeft(Game());
    }
    void frame() { ApQuenna.frame(Game()); }
    void begin() {
        kart->kartFlags = kart->fruitCount = 0;
        ApQuenna.raceLeft(Game());
        Game().startCountdown = 32;
        frame();
        Game().startCountdown = 0;
        frame();
    }
    void finish() {
        kart->kartFlags |= KartFlag::Finished;
        frame();
        frame();
    }
    void leaveForHub() {
        Game().gameMode |= GameMode::Hub;
        frame();
        Game().gameMode &= ~GameMode::Hub;
    }
    void hit(i32 cost) {
        const i32 before = kart->fruitCount;
        Kart_LoseFruit(*kart, cost);
        taken += before - kart->fruitCount;
    }
    bool receive(i64 item, int count = 1) {
        const i32 all = ApItems_Count(item) + count;
        while (count-- > 0) server->giveItem(1, {.item = item, .location = -1, .player = 0, .flags = 0});
        return until([&] { return ApItems_Count(item) == all; });
    }
    bool joinWithBank() {
        join();
        return until(ApSession_IsQuennaShopKnown);
    }
    i64 banked() {
        const std::lock_guard guard(room.lock);
        for (const auto& [key, value] : room.storage)
            if (key.starts_with("vek_quenna_banked") && value.is_number()) return value.get<i64>();
        return 0;
    }
};
}  // namespace

TEST_F(FruitBank, HoldsWhatAHundredRacesHaveBrought) {
    seat({.tracks = 18, .modes = seed::EveryMode, .shopSlots = 5});
    ASSERT_TRUE(joinWithBank());
    std::mt19937 random(7);
    i32 gained = 0;
    for (int race = 0; race < 100; ++race) {
        begin();
        for (int event = 0; event < 20; ++event) {
            const i32 amount = 1 + i32(random() % 8);
            if (random() % 3) {
                Kart_AddFruit(*kart, amount);
                gained += amount;
            } else {
                hit(1 + i32(random() % 3));
            }
            frame();
        }
        switch (random() % 3) {
        case 0: finish(); break;
        case 1: leaveForHub(); break;
        default: break;  // the race is neither finished nor left: the next `begin` restarts the race
        }
    }
    leaveForHub();
    EXPECT_GT(taken, 100);
    EXPECT_EQ(ApSession_GetQuennaBanked(), gained - taken);
    EXPECT_TRUE(until([&] { return banked() == gained - taken; })) << banked();
}

TEST_F(FruitBank, StartFruitIsNoProfitAndWithoutABankTheKartKeepsTen) {
    seat({.tracks = 18, .modes = seed::EveryMode, .shopSlots = 5, .startQuenna = 5});
    give(Items::id(Items::StartQuenna), 5);
    join();
    begin();
    EXPECT_EQ(kart->fruitCount, 5);
    leaveForHub();
    EXPECT_EQ(ApSession_GetQuennaBanked(), 0);

    ApSession_Teardown();
    ApplySlotOptions(nullptr);
    for (int i = 0; i < 2; ++i) ApQuenna.itemEffect({.item = Items::id(Items::Quenna10), .location = 0, .index = 0, .player = 2, .flags = 0});
    begin();
    EXPECT_EQ(kart->fruitCount, 10);
    Kart_AddFruit(*kart, 3);
    EXPECT_EQ(kart->fruitCount, 10);
    leaveForHub();  // ends the race, so that the next test begins without it
}

TEST_F(FruitBank, AWonCrystalChallengeIsAFinish) {
    seat({.tracks = 18, .modes = seed::EveryMode, .shopSlots = 5, .startQuenna = 5});
    give(Items::id(Items::StartQuenna), 5);
    join();
    Game().gameMode |= GameMode::Crystal;
    begin();
    EXPECT_EQ(kart->fruitCount, 5);
    Race_End(Game());  // a won Crystal Challenge ends the race without marking the kart as finished
    frame();
    EXPECT_EQ(ApSession_GetQuennaBanked(), 5);
}

TEST_F(FruitBank, GetsNothingTwiceFromARaceThatIsRestored) {
    seat({.tracks = 18, .modes = seed::EveryMode, .shopSlots = 5});
    ASSERT_TRUE(joinWithBank());
    begin();
    Kart_AddFruit(*kart, 12);
    ASSERT_EQ(ApSession_GetQuennaBanked(), 2);
    Game().gameMode |= GameMode::Paused;
    ASSERT_TRUE(receive(Items::id(Items::Quenna3)));
    Game().gameMode &= ~GameMode::Paused;
    for (int load = 0; load < 3; ++load) {
        kart->fruitCount = 10;  // what the kart carried when the state was saved
        ApQuenna.stateRestored(Game());
        Kart_AddFruit(*kart, 5);
        frame();
    }
    EXPECT_EQ(ApSession_GetQuennaBanked(), 2 + 3) << "only what another player has sent meanwhile";
    finish();
    EXPECT_EQ(ApSession_GetQuennaBanked(), 2 + 3);
    begin();
    Kart_AddFruit(*kart, 4);
    finish();
    EXPECT_EQ(ApSession_GetQuennaBanked(), 2 + 3 + 4) << "the next race counts";
}

TEST_F(FruitBank, WhatWasReceivedInAHubWaitsForTheNextRaceAlsoWhenTheProgramEnds) {
    seat({.tracks = 1});
    join();
    Game().gameMode |= GameMode::Hub;
    ASSERT_TRUE(receive(Items::id(Items::Quenna3)));
    frame();
    ApSession_Teardown();  // as at the end of the program
    frame();
    ApSession_Reconnect(server->address(), "Player", "");
    ASSERT_TRUE(until([] { return ApSession_GetRoomFeedToken().has_value(); }));
    Game().gameMode &= ~GameMode::Hub;
    frame();
    begin();
    EXPECT_EQ(kart->fruitCount, 3);
    for (int next = 0; next < 2; ++next) {
        begin();
        EXPECT_EQ(kart->fruitCount, 0) << "but only for one";
        ApSession_Reconnect(server->address(), "Player", "");
        ASSERT_TRUE(until([] { return ApSession_GetRoomFeedToken().has_value(); }));
    }
}

TEST_F(FruitBank, FruitForTheKartComesOnceAlsoAfterACheat) {
    seat({.tracks = 18, .modes = seed::EveryMode, .shopSlots = 5});
    ASSERT_TRUE(joinWithBank());
    const u32 adventure = std::exchange(Game().gameMode, GameMode::MenuScene);
    Game().gameMode2 |= GameMode2::CheatMaxQuenna;  // closes the bank, but only outside of the adventure
    ASSERT_TRUE(receive(Items::id(Items::Quenna3)));
    frame();
    Game().gameMode = adventure;
    for (const i32 fruit : {3, 0}) {
        begin();
        EXPECT_EQ(kart->fruitCount, fruit);
        ApSession_Teardown();  // as at the end of the program
        frame();
        ApSession_Reconnect(server->address(), "Player", "");
        ASSERT_TRUE(until([] { return ApSession_GetRoomFeedToken().has_value(); }));
    }
}

// The program can be killed at any moment: the note that an item has come must not reach the disk without the item's fruit.
TEST_F(FruitBank, ThatArrivesForTheKartIsWrittenDownTogetherWithItsItem) {
    seat({.tracks = 1});
    join();
    begin();
    ASSERT_TRUE(receive(Items::id(Items::Quenna3)));
    std::string written;
    ASSERT_TRUE(until([&] {
        written = WorkFolder::read(std::filesystem::directory_iterator("ap-room-memory")->path().string());
        return written.find("effect ") != written.npos;
    }));
    EXPECT_NE(written.find("kart 3\n"), written.npos) << written;
    leaveForHub();
}

// In a seed with a bank, received fruit is banked as soon as it arrives. The kart only borrows this fruit, so no end of a race or of the program may count it
// again.
TEST_F(FruitBank, HoldsWhatOthersSendOnceWhateverThePlayerDoesMeanwhile) {
    seat({.tracks = 18, .modes = seed::EveryMode, .shopSlots = 5});
    ASSERT_TRUE(joinWithBank());
    begin();
    Kart_AddFruit(*kart, 2);
    frame();
    ASSERT_TRUE(receive(Items::id(Items::Quenna3)));
    frame();
    EXPECT_EQ(kart->fruitCount, 5);
    finish();
    EXPECT_EQ(ApSession_GetQuennaBanked(), 5);

    begin();
    Game().gameMode |= GameMode::Paused;
    ASSERT_TRUE(receive(Items::id(Items::Quenna10), 200));
    frame();
    ApQuenna.raceLeft(Game());  // as when the window is closed
    Game().gameMode &= ~GameMode::Paused;
    for (int start = 0; start < 2; ++start) {
        EXPECT_EQ(ApSession_GetQuennaBanked(), 2005);
        EXPECT_TRUE(until([&] { return banked() == 2005; })) << banked();
        ApSession_Teardown();
        frame();
        ApSession_Reconnect(server->address(), "Player", "");
        ASSERT_TRUE(until(ApSession_IsQuennaShopKnown));
        frame();
    }
}
