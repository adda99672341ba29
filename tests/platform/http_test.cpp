/*
 * Runs Http_Get against a local HTTPS server whose answer depends on the path that is asked for.
 * The fixture lets the peer serve the name Host and fills in a request; a test then changes fields
 * of that request, calls get() and compares the returned HttpEnd and the shared answer with what
 * the path is written to cause. Changes to the request last until the end of the test, so the
 * order of the steps within a test matters.
 */
#include "platform/http.h"
#include "tests/support/https_peer.h"
#include "tests/support/wait.h"

#include <atomic>
#include <gtest/gtest.h>

static constexpr const char* Host = "tracks.test.invalid";
static std::atomic<bool> s_isOver;  // true: the server no longer waits at the path /silent

static bool answerByPath(const std::string& request, const HttpsPeer::Send& send) {
    // Skips the four characters of "GET " and stops before the next space: in "GET /body HTTP/1.1"
    // that space is at 9, so five characters are taken.
    const std::string path = request.substr(4, request.find(' ', 4) - 4);
    const std::string body(100000, 'x');
    if (path == "/body") return send(HttpsPeer::ok(body));
    if (path == "/echo") return send(HttpsPeer::ok(request));
    // Without a length, only the end of the connection ends this body, so the path returns false.
    if (path == "/open") return send("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\nuntil the end"), false;
    if (path == "/moved") return send("HTTP/1.1 302 Found\r\nLocation: https://other.invalid/x?y\r\nContent-Length: 4\r\n\r\ngone");
    if (path == "/busy") return send("HTTP/1.1 429 Too Many\r\nRetry-After: 17\r\nContent-Length: 0\r\n\r\n");
    // The announced length is far above the body limit and never arrives, yet the 503 must count
    // as an answer: for such a status the body doesn't matter.
    if (path == "/later") return send("HTTP/1.1 503 Busy\r\nRetry-After: Fri, 31 Dec 1999 23:59:59 GMT\r\nContent-Length: 9999999\r\n\r\nonly this"), false;
    if (path == "/short") return send("HTTP/1.1 200 OK\r\nContent-Length: 100000\r\n\r\nonly this"), false;
    if (path == "/nothing") return false;
    if (path == "/slow")  // sends a byte every 100 ms until the client hangs up
        for (send("HTTP/1.1 200 OK\r\nContent-Length: 100000\r\n\r\n"); send("x");) std::this_thread::sleep_for(std::chrono::milliseconds(100));
    if (path == "/silent") Wait_Until([] { return s_isOver.load(); });
    return false;
}

class HttpTest : public testing::Test {
protected:
    HttpsPeer peer{Host, answerByPath};
    HttpAnswer answer;
    HttpRequest request;

    void SetUp() override {
        // The flag is shared by all tests and the previous TearDown left it true; without the
        // reset, /silent would not wait.
        s_isOver = false;
        peer.serve(Host);
        request.host = Host;
        request.userAgent = "vek/test";
        request.bodyLimit = 100000;
    }
    // Releases a server that still waits at /silent before the peer is destroyed with the fixture.
    void TearDown() override { s_isOver = true; }
    HttpEnd get(const char* path) {
        request.path = path;
        return Http_Get(request, answer);
    }
};

TEST_F(HttpTest, BodyArrivesUpToItsLimitOverOneConnection) {
    i64 announced = 0;
    std::size_t received = 0;
    request.progress = [&](std::size_t size, i64 all) {
        received = size;
        announced = all;
        return true;
    };
    EXPECT_EQ(get("/body"), HttpEnd::Answered);
    EXPECT_EQ(answer.status, 200);
    EXPECT_EQ(answer.body.size(), 100000u);
    EXPECT_EQ(received, 100000u);
    EXPECT_EQ(announced, 100000);
    EXPECT_EQ(get("/body"), HttpEnd::Answered);
    EXPECT_EQ(peer.connections(), 1);
    request.bodyLimit = 99999;
    EXPECT_EQ(get("/body"), HttpEnd::TooLarge);
    EXPECT_TRUE(answer.body.empty());
    request.bodyLimit = 12;
    EXPECT_EQ(get("/open"), HttpEnd::TooLarge);  // the answer has 13 bytes, but announces no length
    request.bodyLimit = 13;
    EXPECT_EQ(get("/open"), HttpEnd::Answered);
    EXPECT_EQ(answer.announced, -1);
}

TEST_F(HttpTest, RequestsCarryTheirHeadersAndRefuseBrokenOnes) {
    request.headers = {"Accept: application/json"};
    EXPECT_EQ(get("/echo"), HttpEnd::Answered);
    const std::string said(answer.body.begin(), answer.body.end());
    EXPECT_TRUE(said.starts_with("GET /echo HTTP/1.1\r\nHost: tracks.test.invalid\r\n")) << said;
    EXPECT_NE(said.find("User-Agent: vek/test\r\n"), said.npos);
    EXPECT_NE(said.find("Accept: application/json\r\n"), said.npos);
    EXPECT_EQ(get("no slash"), HttpEnd::NoClient);
    // The line break would end the request line early and add a header of its own.
    EXPECT_EQ(get("/a\r\nX: y"), HttpEnd::NoClient);
    request.host = "user@tracks.test.invalid";
    EXPECT_EQ(get("/echo"), HttpEnd::NoClient);
}

TEST_F(HttpTest, OtherStatusIsAnAnswerWithoutBody) {
    const struct {
        const char* path;
        int status, retryAfter;
        const char* location;
    } cases[] = {{"/moved", 302, -1, "https://other.invalid/x?y"}, {"/busy", 429, 17, ""}, {"/later", 503, -1, ""}};
    for (const auto& c : cases) {
        EXPECT_EQ(get(c.path), HttpEnd::Answered) << c.path;
        EXPECT_EQ(answer.status, c.status);
        EXPECT_EQ(answer.retryAfter, c.retryAfter) << c.path;
        EXPECT_EQ(answer.location, c.location);
        EXPECT_TRUE(answer.body.empty());
    }
}

TEST_F(HttpTest, OnlyTheRightNameFromATrustedAuthorityIsHeard) {
    peer.serve("wrong.test.invalid");
    request.host = "wrong.test.invalid";
    EXPECT_EQ(get("/body"), HttpEnd::Unreachable);

    // Is made for the same name as the peer but has another authority. The first attempt is
    // checked against the peer's authority file and must fail; after serve() the same server is
    // heard.
    const HttpsPeer stranger(Host, answerByPath);
    request.host = Host;
    Http_MapHost(Host, "127.0.0.1", stranger.port(), peer.authorityFile());
    EXPECT_EQ(get("/body"), HttpEnd::Unreachable);
    EXPECT_EQ(answer.status, 0);
    stranger.serve(Host);
    EXPECT_EQ(get("/body"), HttpEnd::Answered);
}

TEST_F(HttpTest, BrokenAnswersAreToldApart) {
    EXPECT_EQ(get("/short"), HttpEnd::Short);
    EXPECT_TRUE(answer.body.empty());
    EXPECT_EQ(get("/nothing"), HttpEnd::Unreachable);
    Http_MapHost("closed.test.invalid", "127.0.0.1", 1, peer.authorityFile());
    request.host = "closed.test.invalid";
    EXPECT_EQ(get("/body"), HttpEnd::Unreachable);
}

TEST_F(HttpTest, EveryWaitHasItsEnd) {
    // With a byte every 100 ms the server is never silent for long, so only the limit for the
    // whole transfer can end this one.
    request.totalMs = 300;
    EXPECT_EQ(get("/slow"), HttpEnd::TimeUp);
    // Zero must mean no total limit, or the next end would be TimeUp.
    request.totalMs = 0;
    request.silenceMs = 300;
    EXPECT_EQ(get("/silent"), HttpEnd::Silent);
    request.silenceMs = HttpRequest().silenceMs;
    // Goes on after one and two bytes and cancels at the third.
    request.progress = [](std::size_t received, i64) { return received < 3; };
    EXPECT_EQ(get("/slow"), HttpEnd::Cancelled);
    request.progress = [](std::size_t, i64) { return false; };
    EXPECT_EQ(get("/body"), HttpEnd::Cancelled);
}
