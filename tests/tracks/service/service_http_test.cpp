/*
 * Checks the download client of the track service against an HTTPS server in this process. The
 * fixture's server chooses its behaviour by the requested path and counts the requests, so a test
 * can check both the sentence a failure gives and how often the client asked. Other tests cover
 * certificates, the pause after a busy answer, and stopping a download that hangs or waits.
 */
#include "core/job.h"
#include "core/publisher_settings.h"
#include "core/refusal.h"
#include "platform/http.h"
#include "tests/support/https_peer.h"
#include "tests/support/wait.h"
#include "tracks/service/service_http.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

namespace {
const std::string Service(Publisher::TrackServiceHost), Files(Publisher::RawFileHost);

// Builds an answer without a body. A header passed in has to bring its own line end, or it would
// run into Content-Length.
std::string refusal(const char* status, const char* header = "") { return std::string("HTTP/1.1 ") + status + "\r\n" + header + "Content-Length: 0\r\n\r\n"; }

class ServiceHttpTest : public testing::Test {
protected:
    // Counted by the server while the test itself waits inside a request, so it has to be atomic.
    std::atomic<int> asked = 0;
    // The path lies between "GET ", which is four characters long, and the next space of the
    // request line.
    HttpsPeer peer{Service,
                   [this](const std::string& request, const HttpsPeer::Send& send) { return answer(request.substr(4, request.find(' ', 4) - 4), send); }};
    std::vector<u8> body;
    std::string error;

    void SetUp() override { peer.serve(Service); }
    // Success is judged by the empty error sentence and not by the body, since an empty file is a
    // valid answer too.
    bool get(const std::string& path, std::size_t limit = 1000, const std::string& host = Service) {
        body = Refusal_Catch(&error, [&] { return TrackService_HttpGet(host, path, limit); });
        return error.empty();
    }

    bool answer(const std::string& path, const HttpsPeer::Send& send) {
        // The number of this request since the test last set asked to 0. The "-once" paths use it
        // to fail on the first request only.
        const int number = ++asked;
        if (path == "/whole") return send(HttpsPeer::ok(std::string(1000, 'x')));
        if (path == "/missing") return send(refusal("404 Not Found"));
        if (path == "/moved") return send(refusal("301 Moved", "Location: https://elsewhere.invalid/\r\n"));
        if (path == "/down") return send(refusal("503 Down", "Retry-After: 0\r\n"));
        if (path == "/away") return send(refusal("503 Away", "Retry-After: 60\r\n"));
        // The first answer promises nine bytes and brings four, then returns false to break off.
        // "the whole" has the nine bytes.
        if (path == "/cut-once") return number == 1 ? (send("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf"), false) : send(HttpsPeer::ok("the whole"));
        if (path == "/busy-once") return send(number == 1 ? refusal("429 Busy", "Retry-After: 2\r\n") : HttpsPeer::ok("free"));
        // There is no Content-Length, so the client can find the file too large only by counting
        // what arrives. The loop ends when a send fails because the client has hung up.
        if (path == "/endless")
            for (send("HTTP/1.1 200 OK\r\n\r\n"); send(std::string(100, 'x'));) {}
        while (path == "/silent" && !isOver) std::this_thread::sleep_for(1ms);
        return false;
    }
    void TearDown() override { isOver = true; }
    // Releases the loop that serves "/silent". TearDown sets it before the fixture's members are
    // destroyed, so the server isn't left with a handler that never returns.
    std::atomic<bool> isOver = false;
};
}  // namespace

TEST_F(ServiceHttpTest, EachFailureHasItsSentence) {
    EXPECT_TRUE(get("/whole"));
    EXPECT_EQ(body.size(), 1000u);
    struct Case {
        const char *path, *sentence;
        int requests;
    };
    // The last number is how many requests may reach the server. A 503 is tried four times in all,
    // a 404 or a redirect once, and a path with a line break is refused before anything is sent.
    static constexpr Case Cases[] = {
        {"/missing", "Project Dedav refused the file (HTTP 404).", 1},
        {"/moved", "Project Dedav refused the file (HTTP 301).", 1},
        {"/down", "Project Dedav is unavailable (HTTP 503). Retry later.", 4},
        {"/endless", "Project Dedav returned a file larger than this client accepts.", 1},
        {"/none\r\nX: y", "Project Dedav returned an unsafe download path.", 0},
    };
    for (const Case& test : Cases) {
        asked = 0;
        EXPECT_FALSE(get(test.path)) << test.path;
        EXPECT_EQ(error, test.sentence);
        EXPECT_EQ(asked, test.requests) << test.path;
    }
    // The file has 1000 bytes: a limit of 1000 let it through above, and 999 is one too few.
    EXPECT_FALSE(get("/whole", 999));
    EXPECT_EQ(error, "Project Dedav returned a file larger than this client accepts.");
    EXPECT_FALSE(get("/", 1, "elsewhere.invalid"));
    EXPECT_EQ(error, "This client does not download from elsewhere.invalid.");
}

TEST_F(ServiceHttpTest, TrustsNobodyButTheHostItself) {
    const HttpsPeer stranger(Service, [](const std::string&, const HttpsPeer::Send& send) { return send(HttpsPeer::ok("x")); });
    // The host name now leads to the stranger's port, but the authority to check against is still
    // that of peer.
    Http_MapHost(Service, "127.0.0.1", stranger.port(), peer.authorityFile());  // the certificate comes from another authority
    EXPECT_FALSE(get("/"));
    EXPECT_EQ(error, "Could not reach Project Dedav.");
    peer.serve(Files);  // the certificate names another host
    EXPECT_FALSE(get("/whole", 1000, Files));
    EXPECT_EQ(error, "Could not reach the track registry.");
    // Both connections fail while the certificate is checked, so no request, and no path, reached
    // the fixture's server.
    EXPECT_EQ(asked, 0);
}

TEST_F(ServiceHttpTest, TriesAgainAfterACutAndWaitsForABusyHost) {
    EXPECT_TRUE(get("/cut-once")) << error;
    EXPECT_EQ(std::string(body.begin(), body.end()), "the whole");
    // "/busy-once" is busy only for request number 1, so the count of the requests before has to
    // go.
    asked = 0;
    Job<bool> busy;
    // The download runs as a job, because this thread has to watch the pause while it lasts.
    ASSERT_TRUE(busy.start([this] { return get("/busy-once"); }));
    std::string line;
    ASSERT_TRUE(Wait_Until([&] { return TrackService_GetBusyWait(line); }));
    EXPECT_EQ(line.substr(0, 31), "Project Dedav is busy, waiting ");
    // This request is for another path, yet it falls into the pause that the job's 429 began, and
    // it has to succeed afterwards.
    EXPECT_EQ(TrackService_GetFromService("/whole", 1000).size(), 1000u) << "the pause is everybody's";
    EXPECT_EQ(Wait_Take([&] { return busy.take(); }).value, true);
    EXPECT_EQ(TrackService_GetBusyWait(line), 0);
    EXPECT_EQ(line, "");
    // The three are the 429, its repetition and "/whole".
    EXPECT_EQ(asked, 3);
}

TEST_F(ServiceHttpTest, NoServerHoldsUpTheEnd) {
    // Two ways to hang: a server that takes the request and never answers, and one that asks for a
    // wait of 60 seconds. Stopping has to end both, so 10 seconds are well below the wait.
    for (const char* path : {"/silent", "/away"}) {
        asked = 0;
        Job<bool> job;
        ASSERT_TRUE(job.start([this, path] { return get(path); }));
        // Stopping sooner could end the job before it has sent anything, and then the test would
        // prove nothing.
        ASSERT_TRUE(Wait_Until([this] { return asked > 0; }));
        const auto before = Clock::now();
        job.stop();
        EXPECT_LT(Clock::now() - before, 10s) << path;
    }
}

TEST_F(ServiceHttpTest, AddressesOfTheServiceBecomePaths) {
    std::string path;
    EXPECT_TRUE(TrackService_PathFromServiceUrl("https://" + Service + "/tracks/7?x", path));
    EXPECT_EQ(path, "/tracks/7?x");
    // Refused are plain http, a host without a path, a longer host that merely begins with the
    // right name, and a line break in the path.
    for (const std::string& other : {"http://" + Service + "/", "https://" + Service, "https://" + Service + ".evil.invalid/", "https://" + Service + "/\n"})
        EXPECT_FALSE(TrackService_PathFromServiceUrl(other, path)) << other;
}
