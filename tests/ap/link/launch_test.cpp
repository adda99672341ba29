/*
 * Checks how a launch link or a typed server address becomes a LaunchRequest, and which status
 * each fault gives. Most links are put together from a valid head and tail around one changed
 * value, so that a refusal has a single cause. Requests also go through LaunchRequest_Format and
 * back, and are compared with one made from an address by LaunchRequest_FromAddress.
 */
#include "ap/link/launch.h"

#include <cstring>
#include <gtest/gtest.h>

using enum LaunchStatus;

static LaunchStatus parse(const std::string& link) {
    LaunchRequest request = {};
    return LaunchRequest_Parse(link.c_str(), request);
}

TEST(LaunchRequest, EveryRefusalHasItsReason) {
    // The lambdas each open one value and keep the other three valid.
    const std::string head = "vek-ap://connect?", tail = "&port=1&slot=s&room=r", good = head + "host=a" + tail;
    const auto host = [&](const std::string& text) { return parse(head + "host=" + text + tail); };
    const auto port = [&](const std::string& text) { return parse(head + "host=a&port=" + text + "&slot=s&room=r"); };
    const auto slot = [&](const std::string& text) { return parse(head + "host=a&port=1&slot=" + text + "&room=r"); };
    const auto room = [&](const std::string& text) { return parse(head + "host=a&port=1&slot=s&room=" + text); };
    // Some cases also fix the order of the checks: the link of 2049 bytes is filled up with '#'
    // and must be TooLong, not HasFragment. Values are judged after decoding, so "%20s" fails for
    // its leading space. A host of digits and dots must be a full IPv4 address, hence "1.2.3" is
    // refused. Ports may have leading zeros up to five digits, and "%C3%28" fails because 0x28
    // can't follow 0xC3 in UTF-8.
    const struct {
        LaunchStatus result, expected;
    } cases[] = {
        {parse(good), Accepted},
        {parse("vek-ap://connect/?host=a" + tail), Accepted},
        {parse("vek-ap://Connect?host=a" + tail), BadAuthority},
        {parse("VEK-AP://connect?host=a" + tail), BadScheme},
        {parse(""), Empty},
        {parse(good + std::string(2049 - good.size(), '#')), TooLong},
        {parse(good + "#x"), HasFragment},
        {parse("vek-ap://connect"), BadQuery},
        {parse("vek-ap://connect?"), MissingKey},
        {parse(good + "&"), BadQuery},
        {parse(good + "&host=b"), DuplicateKey},
        {parse(head + "Host=a" + tail), UnknownKey},
        {parse(head + "host=a&port=1&slot=s"), MissingKey},
        {host("[::1]"), Accepted},
        {host("a-b_c.d"), Accepted},
        {host("10.0.0.255"), Accepted},
        {host("%41"), Accepted},
        {host("[1]"), BadHost},
        {host("1.2.3"), BadHost},
        {host("256.1.1.1"), BadHost},
        {host("a..b"), BadHost},
        {host("a."), BadHost},
        {host("a/b"), BadHost},
        {host(""), Empty},
        {host(std::string(117, 'a')), TooLong},
        {host("a%4"), BadEscape},
        {host("%0A"), ControlCharacter},
        {host("%C3%28"), BadUtf8},
        {port("00080"), Accepted},
        {port("0"), BadPort},
        {port("65536"), BadPort},
        {port("+1"), BadPort},
        {port("000001"), BadPort},
        {slot(std::string(63, 's')), Accepted},
        {slot(std::string(64, 's')), TooLong},
        {slot("%20s"), BadSlot},
        {slot("s "), BadSlot},
        {room(std::string(65, 'r')), TooLong},
        {room("a@b"), BadRoom},
    };
    for (std::size_t i = 0; i < std::size(cases); ++i) EXPECT_EQ(cases[i].result, cases[i].expected) << "case " << i;
    LaunchRequest request;
    EXPECT_EQ(LaunchRequest_Parse(nullptr, request), NoRequest);
    EXPECT_STREQ(LaunchRequest_StatusText(BadRoom), "invalid room");
    // A number without a text of its own still gets a general word.
    EXPECT_STREQ(LaunchRequest_StatusText(static_cast<LaunchStatus>(18)), "rejected");
}

TEST(LaunchRequest, SurvivesItsOwnLink) {
    LaunchRequest request, again;
    // The keys may come in any order. "+" stays a plus and isn't read as a space, as the expected
    // slot shows.
    ASSERT_EQ(LaunchRequest_Parse("vek-ap://connect?room=R%201&slot=J%C3%B6rg%26Co+%25&port=38281&host=Example.org", request), Accepted);
    EXPECT_STREQ(request.slot, "J\xC3\xB6rg&Co+%");
    ASSERT_EQ(LaunchRequest_Parse(LaunchRequest_Format(request).c_str(), again), Accepted);
    // Compares all bytes, also those behind the ends of the texts. `request` was not initialised,
    // so parsing has to set them too.
    EXPECT_EQ(std::memcmp(&request, &again, sizeof request), 0);

    LaunchRequest address;
    // The scheme and the last slash are dropped, and the host matches whatever its case.
    ASSERT_TRUE(LaunchRequest_FromAddress("wss://EXAMPLE.org:38281/", "J\xC3\xB6rg&Co+%", address));
    EXPECT_TRUE(LaunchRequest_Equals(request, address));  // `address` names no room, so the rooms aren't compared
    // Once both name a room, the rooms must agree, and the link's is "R 1".
    std::strcpy(address.room, "other");
    EXPECT_FALSE(LaunchRequest_Equals(request, address));
}

TEST(LaunchRequest, AddressesOfServers) {
    LaunchRequest request;
    for (const char* good : {"h:1", "ws://h:65535", "[::1]:38281", "h:1/", "h:00080"}) EXPECT_TRUE(LaunchRequest_FromAddress(good, "s", request)) << good;
    // The port has no default, so "h" and "[::1]" fail; the colons inside the brackets don't
    // introduce one.
    for (const char* bad : {"h", "h:", "h:0", "h:65536", "h:1/x", "http://h:1", ":1", "[::1]", "[::1", ""})
        EXPECT_FALSE(LaunchRequest_FromAddress(bad, "s", request)) << bad;
    // The limit of 63 bytes for a slot holds here as it does in a link.
    EXPECT_FALSE(LaunchRequest_FromAddress("h:1", std::string(64, 's'), request));
}
