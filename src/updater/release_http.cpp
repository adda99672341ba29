/*
 * Fetches files over HTTPS from a short list of permitted hosts and paths. Two functions build the
 * addresses from which a download starts, and `Updater_CheckAddress` knows the same shapes.
 * `Updater_FetchRelease` runs this check before each request, also for the target of a redirect,
 * so a redirect to an unlisted host ends the download. The caller gets either the body of an
 * answer with status 200 or an error text.
 */
#include "updater/release_http.h"

#include "core/job.h"
#include "core/publisher_settings.h"
#include "core/text.h"
#include "platform/http.h"
#include "updater/updater_work.h"
#include <algorithm>

using namespace Publisher;

static constexpr std::string_view Scheme = "https://";
// The largest u64 has 20 digits.
static constexpr std::size_t LongestAddress = 4096, MostCountDigits = 20;
static constexpr int MostRedirects = 4;

static std::string join(std::initializer_list<std::string_view> parts) {
    std::string text;
    for (const std::string_view part : parts) text += part;
    return text;
}

static std::string latestPath() { return join({"/repos/", ReleaseOwner, "/", ReleaseRepository, "/releases/latest?vek_check="}); }
static std::string downloadPath() { return join({"/", ReleaseOwner, "/", ReleaseRepository, "/releases/download/"}); }

std::string Updater_LatestReleaseUrl(u64 count) { return join({Scheme, ReleaseApiHost, latestPath(), std::to_string(count)}); }
std::string Updater_AssetUrl(std::string_view tag, std::string_view name) { return join({Scheme, ReleaseWebHost, downloadPath(), tag, "/", name}); }

static bool isLatestPath(std::string_view path) {
    if (!path.starts_with(latestPath())) return false;
    path.remove_prefix(latestPath().size());
    return !path.empty() && path.size() <= MostCountDigits && path.find_first_not_of("0123456789") == path.npos;
}

static bool isDownloadPath(std::string_view path) {
    // A `/../` behind the right prefix could still lead out of the download folder.
    return path.starts_with(downloadPath()) && path.find("/../") == path.npos && path.find("/./") == path.npos;
}

// Splits the address into `host` and `path`, which count only if the result is true. Everything
// between the scheme and the first slash is compared as the host, so an address with a port or a
// user name is refused.
bool Updater_CheckAddress(std::string_view address, bool isRedirect, std::string& host, std::string& path) {
    const auto isPlain = [](char c) { return c > ' ' && c <= '~' && c != '\\'; };
    if (address.size() > LongestAddress || !address.starts_with(Scheme) || !std::all_of(address.begin(), address.end(), isPlain)) return false;
    address.remove_prefix(Scheme.size());
    const std::size_t slash = address.find('/');
    if (slash == address.npos) return false;
    host = Str_Lower(address.substr(0, slash));
    path = address.substr(slash);
    if (path.find('#') != path.npos) return false;

    // The API host is accepted only as a first address, the asset hosts only after a redirect, and
    // the web host in both cases.
    if (host == ReleaseApiHost) return !isRedirect && isLatestPath(path);
    if (host == ReleaseWebHost) return isDownloadPath(path);
    return isRedirect && std::find(std::begin(ReleaseAssetHosts), std::end(ReleaseAssetHosts), host) != std::end(ReleaseAssetHosts);
}

static std::string errorText(HttpEnd end, int status) {
    switch (end) {
    case HttpEnd::Answered: return "HTTP " + std::to_string(status);
    case HttpEnd::NoClient: return "https unavailable";
    case HttpEnd::TooLarge: return "response too large";
    case HttpEnd::Cancelled: return "cancelled";
    case HttpEnd::Short: return "partial download";
    default: return status ? "connection lost" : join({"could not reach ", ReleaseServiceName});
    }
}

static HttpRequest requestOf(const std::string& host, const std::string& path, std::size_t limit) {
    HttpRequest request;
    request.host = host;
    request.path = path;
    request.userAgent = std::string(GameFileName) + "-updater";
    request.headers = {std::string(ReleaseAccept), "Accept-Encoding: identity"};
    if (host == ReleaseApiHost) request.headers.push_back("Cache-Control: no-cache");
    request.bodyLimit = limit;
    request.connectMs = 30000;
    return request;
}

bool Updater_FetchRelease(std::string address, std::size_t limit, u32 generation, const DownloadProgress& progress, std::vector<u8>& body, std::string& error) {
    // Makes at most 5 requests: the first one and 4 redirects.
    for (int redirects = 0; redirects <= MostRedirects; ++redirects) {
        std::string host, path;
        if (!Updater_CheckAddress(address, redirects > 0, host, path)) {
            error = "address outside the release topology refused";
            return false;
        }
        HttpRequest request = requestOf(host, path, limit);
        request.progress = [&](std::size_t received, i64 announced) {
            if (progress && received) progress(generation, received, announced);
            // False once `generation` is no longer current or the job has been stopped, as the
            // sign to give up the transfer.
            return Updater_IsCurrent(generation) && !Job_IsStopped();
        };
        HttpAnswer answer;
        const HttpEnd end = Http_Get(request, answer);
        if (end == HttpEnd::Answered && answer.status == 200) {
            body = std::move(answer.body);
            return true;
        }
        static constexpr int Redirects[] = {301, 302, 303, 307, 308};
        // Any other status ends the attempt, so a 404 gives the text "HTTP 404".
        if (end != HttpEnd::Answered || std::find(std::begin(Redirects), std::end(Redirects), answer.status) == std::end(Redirects)) {
            error = errorText(end, answer.status);
            return false;
        }
        address = answer.location;
    }
    error = "too many redirects";
    return false;
}
