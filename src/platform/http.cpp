/*
 * Performs one blocking HTTPS GET on the calling thread and boils curl's result down to an
 * HttpEnd. Http_Get checks the request, sets up this thread's curl handle and lets `perform` drive
 * it in short ticks. Callbacks and ticks work on one Transfer on Http_Get's stack, which fills the
 * caller's answer and notes why the program itself stopped; `endOf` weighs that note against
 * curl's result and the status. Threads share the host mappings under a lock, and a mapping must
 * exist before the request that needs it.
 */
#include "platform/http.h"
#include "platform/plat.h"

#include <algorithm>
#include <chrono>
#include <curl/curl.h>
#include <map>
#include <mutex>
#include <utility>

using Clock = std::chrono::steady_clock;

namespace {

struct MappedHost {
    std::string address;
    int port;
    std::string authorityFile;
};
std::mutex s_mappedLock;
std::map<std::string, MappedHost> s_mapped;  // hosts that tests have redirected

// curl reports just a general error when a callback refuses to go on. So the checks that break off
// go through `stop`, and `endOf` reads the reason from `stopped`.
struct Transfer {
    const HttpRequest& request;
    HttpAnswer& answer;
    CURL* curl;
    HttpEnd stopped = HttpEnd::Answered;  // why this program has broken off the transfer; Answered: the body isn't needed, or nothing was broken off
    Clock::time_point lastByte = {};      // when the connection became ready or the latest part of the answer came; not set until then

    bool stop(HttpEnd end) {
        stopped = end;
        return false;
    }
    bool tellProgress() {
        const bool goOn = !request.progress || request.progress(answer.body.size(), answer.announced);
        return goOn || stop(HttpEnd::Cancelled);
    }
    // The silence limit starts to count here; until then `connectMs` limits the wait.
    // `beforeSending` is the last chance to cancel before the server gets the request.
    bool onConnected() {
        lastByte = Clock::now();
        return !request.beforeSending || request.beforeSending() || stop(HttpEnd::Cancelled);
    }
    void onHeader() { lastByte = Clock::now(); }
    bool onBody(const u8* data, std::size_t size) {
        lastByte = Clock::now();
        readStatus();
        if (answer.status != 200) return stop(HttpEnd::Answered);  // only status 200 needs the body
        // `announced` is -1 if the server gives no length. The comparison keeps the sign, so such
        // a body passes this test and is limited part by part. The subtraction can't go below
        // zero, since the body never grows past the limit: with a limit of 1000 and 900 bytes
        // stored, a part of 100 fits and one of 101 gives TooLarge.
        const bool fits = std::cmp_less_equal(answer.announced, request.bodyLimit) && size <= request.bodyLimit - answer.body.size();
        if (!fits) return stop(HttpEnd::TooLarge);
        answer.body.insert(answer.body.end(), data, data + size);
        return tellProgress();
    }
    bool onTick() {
        const bool isSilent = lastByte != Clock::time_point() && Clock::now() - lastByte > std::chrono::milliseconds(request.silenceMs);
        return isSilent ? stop(HttpEnd::Silent) : tellProgress();
    }

    void readStatus() {
        long status = 0;
        curl_off_t length = -1;
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        curl_easy_getinfo(curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        answer.status = static_cast<int>(status);
        answer.announced = length;
    }
};

// curl passes the size of an item, which is 1, and then the number of items, so `size` is the
// length in bytes. Returning a different number would break off the transfer.
std::size_t headerArrived(char*, std::size_t, std::size_t size, void* transfer) {
    static_cast<Transfer*>(transfer)->onHeader();
    return size;
}

std::size_t bodyArrived(char* data, std::size_t, std::size_t size, void* transfer) {
    return static_cast<Transfer*>(transfer)->onBody(reinterpret_cast<const u8*>(data), size) ? size : 0;
}

int requestStarts(void* transfer, char*, char*, int, int) {
    return static_cast<Transfer*>(transfer)->onConnected() ? CURL_PREREQFUNC_OK : CURL_PREREQFUNC_ABORT;
}

struct TextList {
    // curl copies the texts, but a list option keeps just this pointer, so the list must outlive
    // the transfer.
    curl_slist* first = nullptr;
    ~TextList() { curl_slist_free_all(first); }
    void add(const std::string& text) { first = curl_slist_append(first, text.c_str()); }
};

// One for each thread. Connections usually stay open for further requests to the same host.
struct Client {
    CURL* curl = nullptr;     // the current request
    CURLM* driver = nullptr;  // executes the request and keeps the connections

    Client() {
        // The static makes the first thread initialize curl for the whole program. If that fails,
        // both handles stay null and `reset` returns false.
        static const bool isReady = curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
        if (isReady) curl = curl_easy_init(), driver = curl_multi_init();
    }
    ~Client() {
        curl_easy_cleanup(curl);
        curl_multi_cleanup(driver);
    }
    bool reset() {
        // Forgets the options of the previous request, whose pointers to its Transfer and lists
        // are no longer valid. Open connections stay.
        if (curl) curl_easy_reset(curl);
        return curl && driver;
    }
};

Client& clientOfThread() {
    thread_local Client client;
    return client;
}

// Replaces curl_easy_perform, which reacts only once a second while a server is silent. That would delay the program's end.
CURLcode perform(const Client& client, Transfer& transfer) {
    constexpr int TickMs = 50;
    // Remains if curl can't run the transfer, but also if `onTick` ends the loop. That's why
    // `endOf` must look at `stopped` before it checks for this value.
    CURLcode result = CURLE_FAILED_INIT;
    if (curl_multi_add_handle(client.driver, client.curl) != CURLM_OK) return result;
    int running = 1, left = 0;
    while (curl_multi_perform(client.driver, &running) == CURLM_OK && running && transfer.onTick()) curl_multi_poll(client.driver, nullptr, 0, TickMs, nullptr);
    // There is a message only if curl itself ended the transfer. Its result must be copied before
    // the handle is removed, which makes the message invalid.
    if (const CURLMsg* message = curl_multi_info_read(client.driver, &left)) result = message->data.result;
    curl_multi_remove_handle(client.driver, client.curl);
    return result;
}

// The host is joined into the URL unescaped, so characters that would end the host name there are
// refused: "example.org:81" doesn't pass.
bool isHostName(const std::string& host) {
    const auto allowed = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '.' || c == '-'; };
    return !host.empty() && std::all_of(host.begin(), host.end(), allowed);
}

// A line break would start a further header, and a zero byte would cut the text off at `c_str()`.
// The explicit length 3 keeps the zero byte in the set.
bool isOneLine(const std::string& text) { return text.find_first_of(std::string_view("\r\n\0", 3)) == text.npos; }

void applyMapping(CURL* curl, const std::string& host, TextList& connectTo) {
    const std::lock_guard lock(s_mappedLock);
    const auto found = s_mapped.find(host);
    if (found == s_mapped.end()) return;
    const MappedHost& mapped = found->second;
    connectTo.add("::" + mapped.address + ":" + std::to_string(mapped.port));
    curl_easy_setopt(curl, CURLOPT_CONNECT_TO, connectTo.first);
    curl_easy_setopt(curl, CURLOPT_PROXY, "");
    curl_easy_setopt(curl, CURLOPT_CAPATH, nullptr);
    curl_easy_setopt(curl, CURLOPT_CAINFO, mapped.authorityFile.c_str());
}

void setUp(Transfer& transfer) {
    CURL* curl = transfer.curl;
    const HttpRequest& request = transfer.request;
    curl_easy_setopt(curl, CURLOPT_URL, ("https://" + request.host + request.path).c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "https");
    curl_easy_setopt(curl, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
    curl_easy_setopt(curl, CURLOPT_PATH_AS_IS, 1L);
    curl_easy_setopt(curl, CURLOPT_SSL_VERIFYPEER, 1L);
    curl_easy_setopt(curl, CURLOPT_SSL_VERIFYHOST, 2L);
    // A redirect could lead to a host that was neither checked nor mapped, so it isn't followed;
    // the caller gets its target in `location`.
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 0L);
    curl_easy_setopt(curl, CURLOPT_USERAGENT, request.userAgent.c_str());
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(request.connectMs));
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, static_cast<long>(request.totalMs));
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // a silent name server must not delay the program's end

    curl_easy_setopt(curl, CURLOPT_PREREQFUNCTION, requestStarts);
    curl_easy_setopt(curl, CURLOPT_PREREQDATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, headerArrived);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, bodyArrived);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
}

std::string headerOf(CURL* curl, const char* name) {
    curl_header* header = nullptr;
    return curl_easy_header(curl, name, 0, CURLH_HEADER, -1, &header) == CURLHE_OK ? header->value : "";
}

int secondsOf(const std::string& text) {  // seconds that a Retry-After header gives; -1: unknown
    // At most 9 digits, so that `stoi` can't overflow: 999999999 still fits into an int. "120"
    // gives 120, while the date form of the header gives -1.
    const bool isNumber = !text.empty() && text.size() < 10 && text.find_first_not_of("0123456789") == text.npos;
    return isNumber ? std::stoi(text) : -1;
}

HttpEnd endOf(const Transfer& transfer, CURLcode result) {
    const HttpRequest& request = transfer.request;
    const int status = transfer.answer.status;
    if (result == CURLE_OK) return HttpEnd::Answered;
    if (transfer.stopped != HttpEnd::Answered) return transfer.stopped;
    if (result == CURLE_URL_MALFORMAT || result == CURLE_FAILED_INIT || result == CURLE_OUT_OF_MEMORY) return HttpEnd::NoClient;
    // Both time limits cause this error. With `totalMs` 5000 and `connectMs` 2000, a timeout
    // without a status after 2 s has 2000000 of 5000000 microseconds elapsed and becomes
    // Unreachable; after 5 s it is TimeUp.
    if (result == CURLE_OPERATION_TIMEDOUT && request.totalMs) {
        curl_off_t elapsed = 0;
        curl_easy_getinfo(transfer.curl, CURLINFO_TOTAL_TIME_T, &elapsed);
        // after a status, only `totalMs` can have run out, not `connectMs`
        if (status || elapsed >= request.totalMs * curl_off_t(1000)) return HttpEnd::TimeUp;
    }
    if (!status) return HttpEnd::Unreachable;
    if (status != 200) return HttpEnd::Answered;  // the body isn't needed, so an incomplete one is no failure
    return result == CURLE_PARTIAL_FILE ? HttpEnd::Short : HttpEnd::Lost;
}

}  // namespace

HttpEnd Http_Get(const HttpRequest& request, HttpAnswer& answer) {
    answer = {};
    if (Plat_IsIsolated()) return HttpEnd::Unreachable;
    const bool isSound = isHostName(request.host) && request.path.starts_with('/') && isOneLine(request.userAgent) &&
                         std::all_of(request.headers.begin(), request.headers.end(), isOneLine);
    Client& client = clientOfThread();
    if (!isSound || !client.reset()) return HttpEnd::NoClient;

    CURL* const curl = client.curl;
    Transfer transfer{request, answer, curl};
    TextList headers, connectTo;
    setUp(transfer);
    for (const std::string& header : request.headers) headers.add(header);
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers.first);
    applyMapping(curl, request.host, connectTo);

    const CURLcode result = perform(client, transfer);
    // An answer without a body never reaches `onBody`, so its status must be read here.
    transfer.readStatus();
    answer.location = headerOf(curl, "Location");
    answer.retryAfter = secondsOf(headerOf(curl, "Retry-After"));
    const HttpEnd end = endOf(transfer, result);
    // An incomplete body is never handed out, but the status, `location` and `retryAfter` stay for
    // the caller.
    if (end != HttpEnd::Answered) answer.body.clear();
    return end;
}

void Http_MapHost(const std::string& host, const std::string& address, int port, const std::string& authorityFile) {
    const std::lock_guard lock(s_mappedLock);
    // The lookup is exact, so a request must spell the host the same way, including upper and
    // lower case. A second call for a host replaces its mapping.
    s_mapped[host] = {address, port, authorityFile};
}
