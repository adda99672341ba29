/*
 * Checks the lines of news that the game shows while a seed is played: how texts are cleaned,
 * which lines merge or give way, how long they stay, and what is said when the connection is lost.
 * The tests of the Feed fixture push lines directly and need no server. Those of SeededGame join a
 * scripted server, refuse or drop the connection, and look at the lines or the drawn letters. The
 * features' frame and draw functions are called by hand, so time passes only in these loops. All
 * tests share one list of entries.
 */
#include "ap/contract/seed.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/checks.h"
#include "menu/text/message_feed.h"
#include "tests/ap/runtime/seeded_game.h"
#include "tests/support/paper.h"

extern const ApFeature ApHubNotices, ApConnectionNotices, ApMessageFeed;
using namespace ids;

namespace {
constexpr i64 Boost = 35010031, Turn = 35010034;  // ids of two items that improve Dax

// Sets the newest schema because the feed takes no lines without a seed. The list outlives a test,
// so it is emptied before and after each one.
class Feed : public testing::Test {
protected:
    Feed() {
        g_seedStatus.schema = SeedStatus::NewestSchema;
        empty();
    }
    ~Feed() override {
        empty();
        g_seedStatus = {};
    }
    // Marks every line as done, shown or not, and lets the feed remove the done ones as it would
    // after they were shown.
    static void empty() {
        for (FeedEntry& entry : ApFeed_Entries()) entry.isDone = true;
        ApFeed_Compact();
    }
};
}  // namespace

TEST_F(Feed, TextsAreThoseOfTheGamesFont) {
    // The semicolon and the brackets become spaces, several spaces become one, and the letter with
    // two dots loses them. The 120 letters behind it make the text too long, so it must be cut.
    ApFeed_PushText("Key;from Zoë_1 (two)?" + std::string(120, 'x'));
    ASSERT_EQ(ApFeed_Entries().size(), 1u);
    EXPECT_EQ(ApFeed_Entries()[0].text.substr(0, 21), "KEY FROM ZOE_1 TWO ?X");
    EXPECT_LE(ApFeed_Entries()[0].text.size(), MostFeedLine);
    ApFeed_PushText("\u2605 \u3086\u304d 2 failed");
    EXPECT_EQ(ApFeed_Entries().back().text, "?? 2 FAILED") << "nobody could tell which track otherwise";
    // Neither an empty text nor a text without a seed makes a line, so the count stays at the two
    // from above.
    ApFeed_PushText("");
    g_seedStatus.schema = 0;
    ApFeed_PushText("NOBODY PLAYS A SEED");
    EXPECT_EQ(ApFeed_Entries().size(), 2u);
}

TEST_F(Feed, TooManyWaitingLinesPushOutTheOldestOfThem) {
    ApFeed_PushText("SHOWN");
    ApFeed_Entries()[0].isShown = true;
    for (std::size_t i = 0; i <= MostWaitingLines; ++i) ApFeed_PushText("LINE " + std::to_string(i));
    const auto entries = ApFeed_Entries();
    ASSERT_EQ(entries.size(), MostWaitingLines + 1);
    EXPECT_EQ(entries[0].text, "SHOWN");
    EXPECT_EQ(entries[1].text, "LINE 1");
}

TEST_F(Feed, DeathsPushOutNoItem) {
    // The item is the oldest waiting line, so it would be the first to go if only age counted.
    // Notices pushed with `true` are moments: they give way first, and ApFeed_DropMoments removes
    // the rest of them.
    ApFeed_PushReceivedItem(Boost, 1, 1);
    for (std::size_t i = 0; i < MostWaitingLines; ++i) ApFeed_PushNotice("ANN: NOT IN A RACE", true);
    ApFeed_DropMoments();
    EXPECT_EQ(ApFeed_Entries().size(), 1u);
}

TEST_F(Feed, CopiesOfAnItemShareALineAndOwnOnesAreToldOnce) {
    for (int i = 0; i < 2; ++i) ApFeed_PushReceivedItem(Boost, 1, 1);
    ApFeed_PushText("A NOTICE IN BETWEEN");
    // The third copy joins its line although a notice was pushed in between, so two lines remain
    // and the first one counts to 3.
    ApFeed_PushReceivedItem(Boost, 1, 1);
    ApFeed_ExpectEcho(Turn);  // as if the line about a check already showed this item
    ApFeed_PushReceivedItem(Turn, 1, 1);
    ASSERT_EQ(ApFeed_Entries().size(), 2u);
    EXPECT_EQ(ApFeed_Entries()[0].text, "3 DAX BOOST+");
    // The expected echo was used up by the first copy, so this one gets a line.
    ApFeed_PushReceivedItem(Turn, 1, 1);
    EXPECT_EQ(ApFeed_Entries().size(), 3u);
    ApFeed_PushReceivedItem(Turn, 2, 1);
    EXPECT_EQ(ApFeed_Entries().size(), 4u) << "another player sent it";
}

TEST_F(Feed, ANoticeThatStandsThereIsNotRepeated) {
    for (int i = 0; i < 3; ++i) ApFeed_PushText("Track not ready");
    EXPECT_EQ(ApFeed_Entries().size(), 1u);
    // The same text may come again once another one has followed it. All three are new here, which
    // makes four lines with the first.
    for (const char* const text : {"Connection lost", "Connected again", "Connection lost"}) ApFeed_PushText(text);
    EXPECT_EQ(ApFeed_Entries().size(), 4u) << "the last line is what is true";
}

TEST_F(Feed, TrapsOfOneKindShareALine) {
    // Copies are counted in front of the text. INCOMING is another message about the same trap and
    // keeps its own line.
    for (int i = 0; i < 3; ++i) ApFeed_PushTrap("Icy Road ARMED");
    ApFeed_PushTrap("ICY ROAD INCOMING");
    ASSERT_EQ(ApFeed_Entries().size(), 2u);
    EXPECT_EQ(ApFeed_Entries()[0].text, "3 ICY ROAD ARMED");
}

TEST_F(Feed, ALineBeginsAnewWhenAnotherCopyComes) {
    constexpr int Most = 240;  // number of frames for which a line is shown: 8 s at 30 frames per second
    const Paper paper;
    const auto show = [](int frames) {
        while (frames-- > 0) MessageFeed_Draw(104, FeedPlace::Race);
    };
    ApFeed_PushReceivedItem(Boost, 1, 1);
    show(Most - 40);
    // The first copy has been shown for 200 of 240 frames. After 200 more the line would be long
    // gone if this copy didn't start its time again. The last 80 bring it to 280, and it ends.
    ApFeed_PushReceivedItem(Boost, 1, 1);
    show(Most - 40);
    ASSERT_EQ(ApFeed_Entries().size(), 1u);
    EXPECT_EQ(ApFeed_Entries()[0].text, "2 DAX BOOST+");
    show(80);
    EXPECT_TRUE(ApFeed_Entries().empty());
}

TEST_F(Feed, LinesWaitForTheStartLightsOfARaceButNotInAHub) {
    const FreshGame game;
    const Paper paper;
    Globals().loadStep = LoadStep::None;
    Game().startCountdown = 1;  // hubs count down, too
    ApFeed_PushText("A LINE");
    // Thirty frames are far fewer than a line's 240, so entry 0 is still there to be read. The
    // race is asked about before the hub because a line that was shown once would spoil that
    // answer.
    const auto isShownIn = [](u32 place) {
        Game().gameMode = GameMode::Adventure | place;
        for (int frame = 0; frame < 30; ++frame) ApMessageFeed.draw(Game());  // an earlier line may still keep the next one waiting
        return ApFeed_Entries()[0].isShown;
    };
    EXPECT_FALSE(isShownIn(0));
    EXPECT_TRUE(isShownIn(GameMode::Hub));
}

TEST_F(SeededGame, ALostLineMakesNoNews) {
    seat({.tracks = 1, .modes = seed::EveryMode, .shopSlots = 5});
    join();
    ASSERT_TRUE(until(ApSession_IsQuennaShopKnown));
    ApSession_BankQuenna(1'000'000);  // enough for everything in the shop
    const i64 location = made.checks.front().location;
    // Runs one frame of the hub's notices and counts the lines that mention the stock. A lost line
    // must not make the shop look as if it had new goods.
    const auto newsOfStock = [] {
        ApHubNotices.frame(Game());
        return std::ranges::count_if(ApFeed_Entries(), [](const FeedEntry& entry) { return entry.text.find("STOCK") != entry.text.npos; });
    };
    EXPECT_EQ(newsOfStock(), 0);
    // The refusal is set before the connections are dropped. In the other order the client could
    // be back before it takes effect, and the status would not become Failed.
    server->refuseWith("closed");
    server->dropAll();
    ASSERT_TRUE(until([] { return ApSession_GetConnectionStatus() == ApStatus::Failed; }));
    EXPECT_TRUE(ApCheck_ReportLocation(location, "a lap\n"));
    EXPECT_FALSE(ApCheck_ReportLocation(location, "another lap\n")) << "it waits for the room already";
    EXPECT_EQ(newsOfStock(), 0);
    server->refuseWith("");
    server->dropAll();
    // Waits until the shop, the check made without a connection and the items are all known again,
    // as each of them could make false news while it is incomplete.
    ASSERT_TRUE(until([&] { return ApSession_IsQuennaShopKnown() && ApSession_IsLocationChecked(location) && ApItems_AreComplete(); }));
    EXPECT_EQ(newsOfStock(), 0);
}

TEST_F(SeededGame, ALostLineIsShownUntilItIsBackAndWhatWaitsIsCalledSo) {
    seat({.tracks = 1, .modes = seed::EveryMode, .podiumRungs = 31});
    seed::Seat(room, made, seed::Place(made), 2, "Other");
    // Every item belongs to the second slot, so a check of this player finds something for
    // somebody else.
    for (auto& [location, item] : room.placed) item.player = 2;
    join();
    ASSERT_TRUE(until(ApSession_HasScoutInfo));
    const Paper paper;
    Game().gameMode = GameMode::Adventure;
    Globals().loadStep = LoadStep::None;
    // The paper keeps all letters drawn so far, so a notice is recognised by the growth of their
    // number in a single draw.
    const auto isShownAfter = [&](int frames) {
        while (frames-- > 0) ApConnectionNotices.frame(Game());
        const auto before = paper.glyphs().size();
        ApConnectionNotices.draw(Game());
        return paper.glyphs().size() > before;
    };
    server->refuseWith("closed");
    server->dropAll();
    ASSERT_TRUE(until([] { return ApSession_GetConnectionStatus() == ApStatus::Failed; }));
    // Three times 1800 frames are three minutes at 30 frames per second. Unlike a line of the
    // feed, this notice doesn't end by itself.
    for (int minute = 0; minute < 3; ++minute) EXPECT_TRUE(isShownAfter(1800));
    // From here on each state that hides the notice is set, checked and taken back, so that the
    // next one is the only possible reason.
    Game().gameMode |= GameMode::RaceOver;
    EXPECT_FALSE(isShownAfter(1)) << "it would lie across the results";
    Game().gameMode &= ~GameMode::RaceOver;
    Game().race.lapPopupFrames[0] = 1;
    EXPECT_FALSE(isShownAfter(1)) << "it would lie across the final lap's text";
    Game().race.lapPopupFrames[0] = 0;
    Game().startCountdown = 1;
    EXPECT_FALSE(isShownAfter(1)) << "it would lie across the start lights";
    Game().gameMode |= GameMode::Hub;
    EXPECT_TRUE(isShownAfter(1)) << "a hub counts down, too, but has no lights";
    Game().gameMode &= ~GameMode::Hub;
    Game().startCountdown = 0;
    Globals().loadStep = LoadStep::Begin;
    EXPECT_FALSE(isShownAfter(1)) << "the letters of the last level are gone";
    Globals().loadStep = LoadStep::None;
    ApCheck_ReportLocation(made.checks.front().location, "a lap\n");
    EXPECT_TRUE(ApFeed_Entries().back().text.starts_with("WAITING: ")) << ApFeed_Entries().back().text;
    EXPECT_EQ(ApSession_CountWaitingChecks(), 1);
    server->refuseWith("");
    server->dropAll();
    ASSERT_TRUE(until([] { return ApSession_IsSlotConnected(); }));
    EXPECT_FALSE(isShownAfter(1));
    EXPECT_EQ(ApFeed_Entries().back().text, "CONNECTED AGAIN");
}

TEST_F(SeededGame, ARefusalIsNotCalledALostLine) {
    seat(seed::Smallest());
    join();
    Paper paper;
    Game().gameMode = GameMode::Adventure;
    Globals().loadStep = LoadStep::None;
    // The frames give the notice time to appear. The paper is cleared first, so only the text of
    // this draw is searched.
    const auto shows = [&](const char* text) {  // `text`: without spaces
        paper.clear();
        for (int frame = 0; frame < 60; ++frame) ApConnectionNotices.frame(Game());
        ApConnectionNotices.draw(Game());
        return paper.text().find(text) != std::string::npos;
    };
    // The port is kept so that the client finds the second server at the address it keeps trying.
    const int port = server->port();
    server.reset();
    ASSERT_TRUE(until([] { return !ApSession_IsSlotConnected(); }));
    EXPECT_TRUE(shows("NOCONNECTION")) << paper.text();
    // Changed before the new server starts, so that the client's first attempt with its old
    // password is already refused.
    room.password = "new";
    server.emplace(room, port);
    ASSERT_TRUE(until([] { return ApSession_GetConnectionStatus() == ApStatus::Failed; }));
    EXPECT_TRUE(shows("REFUSED:OPTIONS>CONNECTION")) << paper.text();
}

TEST_F(SeededGame, LinesStayWithTheirRoom) {
    seat({.tracks = 1});
    join();
    ASSERT_TRUE(until([] { return ApSession_GetRoomFeedToken().has_value(); }));
    ApFeed_PushText("A LINE");
    // The same room has to come first: its round shows that the line survives, and the next round
    // needs that line to see it go.
    for (const bool isMadeAnew : {false, true}) {  // true: the connection comes back to another room with the same seed; false: to the same room
        server->dropAll();
        ASSERT_TRUE(until([] { return !ApSession_IsSlotConnected(); }));
        if (isMadeAnew) room.storage.clear();
        ASSERT_TRUE(until([] { return ApSession_GetRoomFeedToken().has_value(); }));
        EXPECT_EQ(ApFeed_Entries().empty(), isMadeAnew);
    }
}
