/*
 * Fetches files over HTTPS from the track service and the registry's host, blocking the caller
 * until the body is there or a Refusal is thrown. Each round of `Fetch` waits out the host's
 * pause, checks consent, makes one attempt and decides whether another is worthwhile. The pauses
 * are shared by all requests, so one busy answer holds back every request to that host. A stopped
 * job ends both waits and transfers.
 */
#include "tracks/service/service_http.h"

#include "core/job.h"
#include "core/log.h"
#include "core/publisher_settings.h"
#include "core/refusal.h"
#include "core/version.h"
#include "platform/http.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <map>
#include <mutex>

using Clock = std::chrono::steady_clock;
using std::chrono::seconds;

namespace {
constexpr int MostWait = 120;  // seconds that one call may wait for a busy host
// further attempts of one call: while the host is busy, and after a broken transfer or HTTP status 502 to 504
constexpr int MostRateLimits = 11, MostTransients = 3;
// All in seconds. A server that asks for 5000 is recorded as 3600, and the delay actually used is
// then cut to 60.
constexpr int ShortestDelay = 1, LongestDelay = 60, LongestRetryAfter = 3600;
// Limits one attempt, not the whole call with its retries and waits.
constexpr int RequestMs = 35000;
constexpr int Busy = 429;

struct Attempt {
    int status = 0;
    // Seconds that the server asked to wait; negative if it named none.
    int retryAfter = -1;
    bool isBroken = false;  // true: the connection ended during the transfer, so another attempt may succeed
    std::string detail;     // why the request failed; empty if it worked
};
}  // namespace

static std::string displayName(std::string_view host) { return host == Publisher::TrackServiceHost ? "Project Dedav" : "the track registry"; }

// The order decides the text: a transfer that breaks off with status 503 is reported as
// unavailable, while one that breaks off with 200 is reported as having stopped.
static std::string failureText(const std::string& name, int status, bool isBroken) {
    const std::string tag = "(HTTP " + std::to_string(status) + ")";
    if (status == Busy) return name + " is busy " + tag + ". Retry in a minute.";
    if (status > 499) return name + " is unavailable " + tag + ". Retry later.";
    if (isBroken) return name + " stopped sending the file " + tag + ". Retry.";
    return name + " refused the file " + tag + ".";
}

// After a busy host's answer, requests to this host are paused.
namespace {
struct HostPause {
    Clock::time_point until;
    int waiting = 0;  // requests that wait for the end of the pause
};
struct HostPauses {
    std::mutex lock;
    std::map<std::string, HostPause, std::less<>> byHost;
};
}  // namespace

static HostPauses& pauses() {
    static HostPauses* const instance = new HostPauses;
    return *instance;
}

// Rounding up keeps a sleeper from waking too early: 0.2 seconds left counts as 1. Only a result
// of 0 lets `waitOutPause` go on.
static int secondsUntil(Clock::time_point time) {  // rounded up; 0 if `time` has passed
    const auto left = std::chrono::ceil<seconds>(time - Clock::now()).count();
    return static_cast<int>(std::max<i64>(left, 0));
}

static int pauseOf(const std::string& host) {
    const std::lock_guard held(pauses().lock);
    return secondsUntil(pauses().byHost[host].until);
}

static void extendPause(const std::string& host, int delay) {
    const std::lock_guard held(pauses().lock);
    Clock::time_point& until = pauses().byHost[host].until;
    // A pause is never shortened: with 40 seconds left, a new delay of 5 changes nothing.
    until = std::max(until, Clock::now() + seconds(delay));
}

// The lock is held only while counting, not during the sleep, so other requests can extend the
// pause and the wait can be displayed meanwhile.
static bool sleepBehindPause(const std::string& host, int pause) {
    const auto count = [&](int change) {
        const std::lock_guard held(pauses().lock);
        pauses().byHost[host].waiting += change;
    };
    count(1);
    const bool goesOn = Job_Sleep(seconds(pause));
    count(-1);
    return goesOn;
}

int TrackService_GetBusyWait(std::string& text) {
    const std::lock_guard held(pauses().lock);
    const auto found = pauses().byHost.find(Publisher::TrackServiceHost);
    const bool waits = found != pauses().byHost.end() && found->second.waiting;
    // Reports a wait only while some request is sleeping, not for every running pause. At least 1
    // is shown, since a sleeper may still be counted just after the pause has ended.
    const int wait = waits ? std::max(secondsUntil(found->second.until), 1) : 0;
    text = waits ? "Project Dedav is busy, waiting " + std::to_string(wait) + "s" : "";
    return wait;
}

// A running total over all requests, including attempts that failed later; it isn't reset between
// downloads.
static std::atomic<u64> s_receivedBytes;
u64 TrackService_GetReceivedBytes() { return s_receivedBytes; }

// Waits while the list of permissions is being fetched.
static bool isAllowed(const ConsentQuery* consent, std::string& error) {
    // Null means that the request needs no permission.
    if (!consent) return true;
    do {
        Consent_AwaitCheck();
        if (Consent_IsDownloadAllowed(*consent) == ConsentDecision::Allowed) return true;
    } while (Consent_GetState().state == ListState::Checking && !Job_IsStopped());
    error = Consent_StatusText();
    return false;
}

// The tests run from specific to general. Without a status the host counts as unreachable, even if
// the attempt ended by timeout.
static std::string endText(HttpEnd end, const std::string& name, const Attempt& attempt) {
    if (end == HttpEnd::NoClient) return "Could not start Windows HTTPS.";
    if (end == HttpEnd::Cancelled) return "Cancelled";
    if (end == HttpEnd::TooLarge) return name + " returned a file larger than this client accepts.";
    if (!attempt.status) return "Could not reach " + name + ".";
    if (end == HttpEnd::Silent || end == HttpEnd::TimeUp) return name + " request timed out; check connection and retry.";
    return failureText(name, attempt.status, attempt.isBroken);
}

static std::string refusalOf(std::string_view host, const std::string& path) {
    if (host != Publisher::TrackServiceHost && host != Publisher::RawFileHost) return "This client does not download from " + std::string(host) + ".";
    // A line break in the path would end the request line early and let the rest pass as headers.
    if (path.find_first_of("\r\n") != path.npos) return displayName(host) + " returned an unsafe download path.";
    return "";
}

// An empty `detail` in the result means success, and only then is `body` filled. `run` relies on
// this.
static Attempt tryOnce(const std::string& host, const std::string& path, std::size_t limit, std::vector<u8>& body, const ConsentQuery* consent) {
    Attempt attempt;
    attempt.detail = refusalOf(host, path);
    if (!attempt.detail.empty()) return attempt;

    HttpRequest request;
    request.host = host;
    request.path = path;
    request.userAgent = std::string(Publisher::GameName) + "/" + ReleaseVersion + " (+" + std::string(Publisher::HomePage) + ")";
    request.headers = {"Accept-Encoding: identity"};
    request.bodyLimit = limit;
    request.totalMs = RequestMs;
    request.progress = [counted = std::size_t(0)](std::size_t received, i64) mutable {
        // `received` is the total of this transfer, so only the growth is added: reports of 1000
        // and then 1500 add 1000 and 500.
        s_receivedBytes += received - std::exchange(counted, received);
        return !Job_IsStopped();
    };
    // Consent is checked again here, as it may have changed since `run` checked it. The reason for
    // a refusal lands in `detail`, which the general text below must not replace.
    request.beforeSending = [&] { return isAllowed(consent, attempt.detail); };

    HttpAnswer answer;
    const HttpEnd end = Http_Get(request, answer);
    attempt.status = answer.status;
    attempt.retryAfter = std::min(answer.retryAfter, LongestRetryAfter);
    attempt.isBroken = end == HttpEnd::Short || end == HttpEnd::Lost;
    // Only status 200 counts; other success codes such as 204 or 206 are treated as failures.
    if (end == HttpEnd::Answered && answer.status == 200)
        body = std::move(answer.body);
    else if (attempt.detail.empty())
        attempt.detail = endText(end, displayName(host), attempt);
    return attempt;
}

namespace {
class Fetch {
public:
    Fetch(std::string_view host, const std::string& path) : m_host(host), m_path(path) {}

    std::vector<u8> run(std::size_t limit, const ConsentQuery* consent) {
        static std::atomic<unsigned> requests = 0;
        for (;; ++m_attempt) {
            // Runs before every attempt, the first included, because another request may have met
            // a busy host.
            waitOutPause();
            std::string refusal;
            if (!isAllowed(consent, refusal)) throw Refusal(refusal);
            m_number = ++requests;
            std::vector<u8> body;
            const Attempt attempt = tryOnce(m_host, m_path, limit, body, consent);
            if (attempt.detail.empty()) return body;
            if (!isWorthAnother(attempt)) throw Refusal(attempt.detail);
        }
    }

private:
    void waitOutPause() {
        // Loops because other requests can extend the pause during the sleep.
        while (const int pause = pauseOf(m_host)) {
            // Gives up before sleeping if the limit would be passed: after 90 seconds, a pause of
            // 30 is still waited out, but one of 40 fails at once.
            if (m_waited + pause > MostWait) {
                const std::string busy = failureText(displayName(m_host), Busy, false);
                ApLog_Print("[Dedav] GET %s%s waited %d s behind the rate limit pause: %s\n", m_host.c_str(), m_path.c_str(), m_waited, busy.c_str());
                throw Refusal(busy);
            }
            Refuse_If(!sleepBehindPause(m_host, pause), "Cancelled");
            m_waited += pause;
        }
    }

    // True: try again. Has already waited, but not for a busy host, since `waitOutPause` does that.
    bool isWorthAnother(const Attempt& attempt) {
        // Without a wait named by the server, the delay grows with the attempts: 2, 4, 6 seconds.
        // A named 0 becomes 1, and 300 becomes 60.
        const int delay = std::clamp(attempt.retryAfter >= 0 ? attempt.retryAfter : 2 * m_attempt, ShortestDelay, LongestDelay);
        const bool isBusy = attempt.status == Busy;
        const bool isTransient = attempt.isBroken || (attempt.status >= 502 && attempt.status <= 504);
        // Happens even if this call gives up, so that other requests still spare the host.
        if (isBusy) extendPause(m_host, delay);
        // Each kind of failure has its own counter. Status 404 is neither kind and ends the call
        // at once, while repeated 502 answers end it at the fourth.
        const bool again = isBusy ? ++m_rateLimits <= MostRateLimits && m_waited + delay <= MostWait : ++m_transients <= MostTransients && isTransient;
        const std::string plan = again ? " Retrying in " + std::to_string(delay) + " s." : "";
        ApLog_Print("[Dedav] request %u failed: GET %s%s http=%d retry_after=%d attempt=%d: %s%s\n", m_number, m_host.c_str(), m_path.c_str(), attempt.status,
                    attempt.retryAfter, m_attempt, attempt.detail.c_str(), plan.c_str());
        // False also if the job is stopped during the sleep; `run` then throws the last attempt's
        // text.
        return again && (isBusy || Job_Sleep(seconds(delay)));
    }

    const std::string m_host, m_path;
    unsigned m_number = 0;  // number of the request in the log
    int m_attempt = 1, m_rateLimits = 0, m_transients = 0, m_waited = 0;
};
}  // namespace

std::vector<u8> TrackService_HttpGet(std::string_view host, const std::string& path, std::size_t limit, const ConsentQuery* consent) {
    return Fetch(host, path).run(limit, consent);
}

std::vector<u8> TrackService_GetFromService(const std::string& path, std::size_t limit, const ConsentQuery* consent) {
    return TrackService_HttpGet(Publisher::TrackServiceHost, path, limit, consent);
}

bool TrackService_PathFromServiceUrl(std::string_view address, std::string& path) {
    const std::string base = "https://" + std::string(Publisher::TrackServiceHost);
    if (!address.starts_with(base)) return false;
    address.remove_prefix(base.size());
    // Requiring the slash rejects a longer host name that merely begins with this one. On failure
    // `path` stays untouched, which `TrackService_SelectDownload` relies on.
    if (!address.starts_with('/') || address.find_first_of("\r\n") != address.npos) return false;
    path = address;
    return true;
}
