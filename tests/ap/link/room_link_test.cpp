/*
 * Follows a room link from one copy of the program to the player's answer. A request is put into a
 * folder and taken from it once, a table of inputs decides how a start goes on, and an offered
 * link waits in a RoomLinkState until the prompt is stepped to an answer or runs out. Times are
 * passed in as arguments, so the limits can be checked to the millisecond without waiting.
 */
#include "ap/link/room_link.h"
#include "ap/link/steam.h"
#include "tests/support/work_folder.h"

#include <cstring>
#include <gtest/gtest.h>

static constexpr i64 Now = 1'700'000'000'000;

static RoomLinkRequest linkTo(const char* host, i64 createdMs = Now, u64 token = 7) {
    RoomLinkRequest link = {};
    EXPECT_TRUE(LaunchRequest_FromAddress(std::string(host) + ":1", "slot", link.request));
    std::strcpy(link.request.room, "room");
    link.createdMs = createdMs;
    link.token = token;
    return link;
}

TEST(RoomLinkStore, HandsOverTheNewestRequest) {
    const WorkFolder folder;
    StoreDir store{folder.path(), {}, {}};
    RoomLinkRequest taken;
    EXPECT_EQ(LinkStore_TakeRequest(store, taken, Now), LinkStoreStatus::NoneWaiting);
    EXPECT_EQ(LinkStore_PutRequest(store, linkTo("a"), Now), LinkStoreStatus::Handed);
    // Only the case of the host differs, and it counts as the same request. The one already
    // waiting stays.
    EXPECT_EQ(LinkStore_PutRequest(store, linkTo("A"), Now + 1), LinkStoreStatus::AlreadyWaiting);
    // The token has its highest bit set, so it would not come back whole from a file that was read
    // as a signed number.
    EXPECT_EQ(LinkStore_PutRequest(store, linkTo("b", Now, 0xFEDCBA9876543210u), Now), LinkStoreStatus::Replaced);
    EXPECT_EQ(LinkStore_TakeRequest(store, taken, Now), LinkStoreStatus::Received);
    EXPECT_STREQ(taken.request.host, "b");
    EXPECT_EQ(taken.token, 0xFEDCBA9876543210u);
    EXPECT_EQ(taken.createdMs, Now);
    EXPECT_EQ(LinkStore_TakeRequest(store, taken, Now), LinkStoreStatus::NoneWaiting);
    EXPECT_EQ(LinkStore_PutRequest(store, linkTo("a", -1), Now), LinkStoreStatus::Invalid);
}

TEST(RoomLinkStore, AgeAndDamage) {
    const WorkFolder folder;
    StoreDir store{folder.path(), {}, {}};
    RoomLinkRequest taken;
    // Ages are relative to Now in milliseconds. A link from 4 seconds ahead still passes, which
    // allows for clocks that differ a little, but 6 seconds ahead is refused, as is one older than
    // 15 minutes (900,000 ms).
    const struct {
        i64 created;
        LinkStoreStatus expected;
    } ages[] = {{Now + 4000, LinkStoreStatus::Received}, {Now + 6000, LinkStoreStatus::Expired}, {Now - 900'001, LinkStoreStatus::Expired}};
    for (const auto& age : ages) {
        LinkStore_PutRequest(store, linkTo("a", age.created), Now);
        EXPECT_EQ(LinkStore_TakeRequest(store, taken, Now), age.expected) << age.created - Now;
    }
    // The last of the bad texts was created at 1, far too long ago, yet it must be Unreadable and
    // not Expired: the content is judged before the age.
    const std::string good = RoomLinkFile_Format(linkTo("a"));
    for (const std::string& bad :
         {std::string(), good + "x", good.substr(1), std::string(3073, 'x'), std::string("vek-ap-link 1\ntoken 7\ncreated 1\nrequest x\n")}) {
        folder.write("pending.req", bad);
        EXPECT_EQ(LinkStore_TakeRequest(store, taken, Now), LinkStoreStatus::Unreadable) << bad.substr(0, 50);
    }
    folder.write("consuming.req", good);  // as if a copy of the program had ended before it read the request
    EXPECT_EQ(LinkStore_TakeRequest(store, taken, Now), LinkStoreStatus::Received);
    folder.write("consuming.req", good);
    // With both files present the pending one wins over the one left behind.
    LinkStore_PutRequest(store, linkTo("newer"), Now);
    EXPECT_EQ(LinkStore_TakeRequest(store, taken, Now), LinkStoreStatus::Received);
    EXPECT_STREQ(taken.request.host, "newer");
    StoreDir other{folder.path(), {}, {}};
    // Put before the lock is taken, so there is a request to be had and Busy is the only obstacle.
    LinkStore_PutRequest(store, linkTo("a"), Now);
    ASSERT_TRUE(StoreDir_Lock(other, false));
    EXPECT_EQ(LinkStore_TakeRequest(store, taken, Now), LinkStoreStatus::Busy);
}

TEST(RoomLink, StartDecisions) {
    using enum StartDecision;
    // The ThroughSteam row is the one to compare with: changing one of its flags leads to each of
    // the other results except AlreadyRunning, which also needs the first flag of the HandOver row
    // cleared.
    const struct {
        StartInputs inputs;
        StartDecision expected;
    } cases[] = {
        {{true, false, true, true, true, false}, Start},
        {{false, true, true, true, true, false}, Start},
        {{true, true, true, true, true, true}, StartWithRequest},
        {{true, true, true, true, true, false}, ThroughSteam},
        {{true, true, true, true, false, false}, StartWithRequest},
        {{true, true, true, false, true, false}, StartWithRequest},
        {{true, true, false, true, true, false}, HandOver},
        {{false, true, false, true, true, false}, AlreadyRunning},
    };
    for (const auto& row : cases) EXPECT_EQ(RoomLink_DecideStart(row.inputs), row.expected) << &row - cases;
}

TEST(RoomLink, ALinkWaitsUntilThePlayerAnswers) {
    RoomLinkState state = {};
    RoomLinkRequest shown;
    const auto offer = [&](const RoomLinkRequest& link, i64 age = 0) { return RoomLink_OfferRequest(state, link, Now + age, 1000 + age, true); };
    EXPECT_EQ(offer(linkTo("a", Now - 900'001)), LinkOffer::Expired);
    EXPECT_EQ(offer(linkTo("a")), LinkOffer::Waiting);
    EXPECT_EQ(offer(linkTo("a", Now + 1000, 8), 1000), LinkOffer::Repeated);
    EXPECT_EQ(state.waiting.token, 7u);  // token and deadline are those of the earlier link
    // The first offer came at tick 1000, and 1000 + 900,000 = 901,000. Counted from the repeat at
    // tick 2000 it would be 902,000.
    EXPECT_EQ(state.deadline, 901'000);
    EXPECT_EQ(offer(linkTo("b")), LinkOffer::Replaced);

    LinkPromptInputs inputs = {false, true, 2000, true, false};
    EXPECT_EQ(RoomLink_StepPrompt(state, inputs, shown), LinkPrompt::NotNow);
    inputs.atMainMenu = true;
    for (int frame = 0; frame < 20; ++frame) EXPECT_EQ(RoomLink_StepPrompt(state, inputs, shown), LinkPrompt::Shown);  // `confirm` is ignored for 20 frames
    EXPECT_EQ(RoomLink_StepPrompt(state, inputs, shown), LinkPrompt::Accepted);
    EXPECT_STREQ(shown.request.host, "b");
    EXPECT_EQ(offer(linkTo("b")), LinkOffer::IsCurrent);
    EXPECT_EQ(RoomLink_StepPrompt(state, inputs, shown), LinkPrompt::None);

    offer(linkTo("c"));
    inputs.isNeeded = false;
    EXPECT_EQ(RoomLink_StepPrompt(state, inputs, shown), LinkPrompt::AcceptedUnasked);
    // Offered at tick 1000 again, so the deadline is 901,000. Reaching it exactly is already too
    // late, and that goes before accepting unasked.
    offer(linkTo("d"));
    inputs.tickMs = 901'000;
    EXPECT_EQ(RoomLink_StepPrompt(state, inputs, shown), LinkPrompt::Expired);
}

TEST(Steam, ReadsGameIdsAndKeepsTheRoute) {
    const WorkFolder folder;
    const std::string here = folder.path();
    // 0 stands for no id. The row of nines exceeds 64 bits, and the padded 1 has 21 characters
    // where the largest id has 20, so it is refused despite its small value.
    for (const char* bad : {"", "0", "99999999999999999999", "000000000000000000001", "-1", "+1", " 1", "1x"}) EXPECT_EQ(Steam_ParseGameId(bad), 0u) << bad;
    EXPECT_EQ(Steam_ParseGameId("18446744073709551615"), ~u64(0));
    EXPECT_FALSE(SteamRoute_Write(here, 0));
    EXPECT_TRUE(SteamRoute_Write(here, 123456789012));
    EXPECT_EQ(folder.read("steam-route.txt"), "123456789012\n");
    EXPECT_EQ(SteamRoute_Read(here), 123456789012u);
    EXPECT_EQ(SteamRoute_FormatUrl(42), "steam://rungameid/42");
    // A right line end is not enough: 42 is refused here although the URL above is formatted from
    // it.
    for (const char* bad : {"12", "12\r\n", "42\n", "\n", "00000000000000000000000000000012\n"}) {
        folder.write("steam-route.txt", bad);
        EXPECT_EQ(SteamRoute_Read(here), 0u) << bad;
    }
}
