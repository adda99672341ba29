/*
 * Checks the prompt for a room link: the address must show who owns the host, and consent to one
 * link must not count for the next. Links are offered directly to the shared `RoomLink_State`, and
 * `frames` then runs the active menu with chosen taps.
 */
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "game/engine/picture/font.h"
#include "menu/game_menu.h"
#include "menu/pages/room_link_prompt.h"
#include "tests/support/paper.h"

#include <chrono>
#include <gtest/gtest.h>

using namespace ids;

static LaunchRequest requestTo(const std::string& host) {
    LaunchRequest request;
    EXPECT_TRUE(LaunchRequest_FromAddress((host + ":38281").c_str(), "slot", request));
    return request;
}

TEST(RoomLinkPrompt, ShowsWhoOwnsALongAddress) {
    const Paper paper;
    EXPECT_EQ(RoomLinkPrompt_AddressLine(requestTo("example.org")), "example.org:38281,");
    // The start of this name imitates another host, while the owner stands at its end. So the line
    // is shortened from the left until it fits 440 units.
    const std::string line = RoomLinkPrompt_AddressLine(requestTo("archipelago.gg." + std::string(40, 'a') + "." + std::string(30, 'b') + ".evil.example"));
    EXPECT_TRUE(line.starts_with("..") && line.ends_with("b.evil.example:38281,")) << line;
    EXPECT_LE(Font_MeasureAll(line.c_str(), Font::Small), 440);
}

TEST(RoomLinkPrompt, AsksAnewWhenAnotherLinkComes) {
    const Paper paper;
    const auto offer = [](const char* host) {
        const i64 now = std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch()).count();
        RoomLink_OfferRequest(RoomLink_State(), {requestTo(host), 7, now}, now, 0, false);
    };
    const auto frames = [](int count, u32 tapped = 0) {
        for (int i = 0; i < count; ++i) {
            Globals().playerTapped[0] = tapped;
            GameMenu_RunActive();
        }
    };
    offer("good.example");
    // Frames run here without regard to the real clock, so the deadline is moved out of reach.
    // Each offer needs this anew.
    RoomLink_State().deadline = INT64_MAX;
    RoomLinkPrompt_Open([] {});
    frames(30);
    frames(1, PadBit::Cross);
    ASSERT_TRUE(RoomLink_State().isWaiting) << "the second question";
    offer("evil.example");
    RoomLink_State().deadline = INT64_MAX;
    // If the second question had stayed open, the Cross below would accept a host that the player
    // was never asked about.
    frames(30);
    frames(1, PadBit::Cross);
    EXPECT_TRUE(RoomLink_State().isWaiting) << "the first question again";
    frames(1, PadBit::Circle);
    EXPECT_FALSE(RoomLink_State().isWaiting);
}
