/*
 * Answers whether a track may be downloaded in the game, from a published permission list and from
 * notes on what the track service said about single tracks. A check fetches the list, installs it
 * and saves it to a cache file. If the fetch fails, the wording of the error decides whether an
 * older list may go on serving or is dropped. Questions may arrive while a check runs; until it
 * ends they are answered as if there were no list.
 */
#include "tracks/registry/consent.h"

#include "core/files.h"
#include "core/log.h"
#include "core/publisher_settings.h"
#include "core/refusal.h"
#include "psx/disc/assets.h"
#include "tracks/registry/consent_list.h"
#include "tracks/registry/track_registry.h"
#include "tracks/service/service_http.h"

#include <algorithm>
#include <cstdio>

namespace {
struct ServiceNote {
    i32 authorId;
    DedavPermission permission;
};
// The lock guards the notes; the published list is used without it.
struct Consent {
    PublishedList<ConsentList> published;
    std::mutex lock;
    std::map<i32, ServiceNote> notes;  // key: the track's number at the track service
};
// Passing keeps an older list, Refused drops it and deletes the cache file, Hard drops it but
// leaves the file.
enum class Failure { Passing, Refused, Hard };
}  // namespace

static Consent& consent() {
    static Consent* const instance = new Consent;  // never destroyed: jobs may still ask while the program ends
    return *instance;
}

ListStatus Consent_GetState() { return consent().published.status(); }
void Consent_AwaitCheck() { consent().published.waitForEnd(std::chrono::minutes(2)); }

std::string Consent_StatusText() {
    const ListStatus status = Consent_GetState();
    // Relies on the order of ListState: the values up to Checking count as a check that hasn't
    // ended.
    if (status.state <= ListState::Checking) return "Checking which authors allow in-game download...";
    // With a list loaded, the text speaks of a refusal, so it suits a track whose download has
    // already been denied.
    return status.source == ListSource::None ? "Permission list not loaded, so download is off." : "The author has not allowed in-game download.";
}

static std::string consentFilePath() { return std::string(Publisher::RegistryPath) + "consent.json"; }

// Works on the words of the message, so the parts must match what the HTTP code writes. Unknown
// wording counts as Hard, which denies downloads. A 404 reported as "refused the file (HTTP 404)"
// is Refused, while "is busy (HTTP 429)" is Passing, although both are 4xx.
static Failure classify(const std::string& text) {
    static constexpr const char* Passing[] = {"Could not reach ",
                                              " request timed out",
                                              " stopped sending the file",
                                              "is unavailable (HTTP 5",
                                              "is busy (HTTP 429)",
                                              "No usable TLS certificate store",
                                              "Could not start Windows HTTPS",
                                              "Could not set up Windows HTTPS"};
    if (text.find("refused the file (HTTP 4") != text.npos) return Failure::Refused;
    const bool isPassing = std::ranges::any_of(Passing, [&](const char* part) { return text.find(part) != text.npos; });
    return isPassing ? Failure::Passing : Failure::Hard;
}

// Returns null if the cache can't be read or parsed, which the caller treats as having no older
// list.
static std::shared_ptr<const ConsentList> readCache(const std::string& path) {
    try {
        return ConsentList_Parse(ListCache_Read(path, MostConsentBytes));
    } catch (const std::exception&) { return nullptr; }
}

// After a failure that may pass, such as a server that can't be reached, the old list stays. After any other failure nothing is allowed.
static void keepOrDrop(const std::string& cachePath, const std::string& text) {
    const Failure failure = classify(text);
    const char* const outcome = failure == Failure::Passing ? "refresh failed" : "missing or unreadable";
    ApLog_Print("[CustomTracks] Permission list %s: %s\n", outcome, text.c_str());
    if (failure == Failure::Passing) {
        // A list in memory takes precedence; the cache file serves when there is none, such as at
        // a first check without a network.
        if (consent().published.list()) return;
        if (const auto cached = readCache(cachePath)) consent().published.install(cached, ListSource::Cached);
        return;
    }
    consent().published.drop();
    // Without the deletion, a later failure of the passing kind would bring the old list back from
    // the file.
    if (failure == Failure::Refused && !cachePath.empty()) File_Delete(cachePath);
}

// Returns an empty text on success, otherwise the reason. Exceptions other than a Refusal from the
// fetch leave this function, and the job in Consent_StartInFolder turns them into a dropped list.
static std::string checkConsent(const std::string& cachePath) {
    std::vector<u8> fetched;
    try {
        fetched = TrackService_HttpGet(Publisher::RawFileHost, consentFilePath(), MostConsentBytes);
    } catch (const Refusal& refusal) {
        keepOrDrop(cachePath, refusal.what());
        return refusal.what();
    }
    try {
        // The new list is parsed before it is installed. If it can't be parsed, the older list
        // goes too, since a reachable but unreadable list is no passing failure.
        consent().published.install(ConsentList_Parse(fetched), ListSource::Fetched);
    } catch (const std::exception& failure) {
        consent().published.drop();
        ApLog_Print("[CustomTracks] Permission list unreadable: %s\n", failure.what());
        return failure.what();
    }
    // The fetched bytes are saved after they have parsed, so a broken download doesn't overwrite a
    // good cache. A failed save is logged, and the check still succeeds.
    if (!ListCache_Save(cachePath, fetched, ListCache_Read(cachePath, MostConsentBytes)))
        ApLog_Print("[CustomTracks] Could not save the permission list cache.\n");
    return "";
}

bool Consent_StartInFolder(const std::string& folder) {
    const std::string cachePath = Path_Join(folder, "track-consent-cache.json");
    // Captures the path by value, because the check may still run after this function has
    // returned.
    const auto check = [cachePath]() -> std::string {
        try {
            return checkConsent(cachePath);
        } catch (const std::exception& failure) {
            consent().published.drop();
            ApLog_Print("[CustomTracks] Permission list refresh failed: %s\n", failure.what());
            return std::string("Permission list: ") + failure.what();
        }
    };
    return consent().published.start(check, "Could not start the permission check: no thread");
}

void CustomTracks_CheckSeedPermissions(bool isForced) {
    static SeedListCheck check({"permission list", "track author permission list", "unavailable, no cached copy: no track is offered for download"});
    check.run(isForced, Consent_GetState(), std::string(Publisher::RawFileHost) + consentFilePath(), [] { return Consent_StartInFolder(Assets_GetDir()); });
}

void Consent_Forget() {
    consent().published.forget();
    const std::lock_guard held(consent().lock);
    consent().notes.clear();
}

// A later note replaces the earlier one for the same track, even if it states no permission.
// Negative author numbers are stored as 0, which stands for unknown.
void Consent_NoteServiceTrack(i32 trackId, i32 authorId, DedavPermission permission) {
    if (trackId <= 0) return;
    const std::lock_guard held(consent().lock);
    consent().notes[trackId] = {std::max(authorId, 0), permission};
}

// Returns a copy, so that nothing refers into the map once the lock is released.
static ServiceNote noteOf(i32 trackId) {
    const std::lock_guard held(consent().lock);
    const auto found = consent().notes.find(trackId);
    return found == consent().notes.end() ? ServiceNote{0, DedavPermission::NotStated} : found->second;
}

i32 Consent_ServiceTrackAuthor(i32 trackId) { return noteOf(trackId).authorId; }

// "/tracks/123/file" gives 123, while "/tracks/12a" and an address without "/tracks/" give 0. The
// limit of 9 digits keeps std::stoi within its range: 999999999 still fits into an i32.
i32 TrackService_TrackIdFromUrl(std::string_view address) {
    static constexpr std::string_view Before = "/tracks/", Digits = "0123456789";
    const std::size_t at = address.find(Before);
    if (at == address.npos) return 0;
    address.remove_prefix(at + Before.size());
    const std::size_t length = std::min(address.find_first_not_of(Digits), address.size());
    const bool isId = length >= 1 && length <= 9 && (length == address.size() || address[length] == '/');
    return isId ? std::stoi(std::string(address.substr(0, length))) : 0;
}

ConsentDecision Consent_IsDownloadAllowed(ConsentQuery query) {
    // The pointer is held to the end of the function, so a check that swaps the list meanwhile
    // can't take it away.
    const auto held = Consent_GetState().state == ListState::Checking ? nullptr : consent().published.list();
    const ServiceNote note = noteOf(query.trackId);
    // What the caller states wins; the note fills the gaps.
    if (query.authorId <= 0) query.authorId = note.authorId;
    if (query.permission == DedavPermission::NotStated) query.permission = note.permission;
    // A refusal by track number comes before the keys, so no permission or other key can outweigh
    // it.
    if (held && held->refusedTracks.contains(query.trackId)) return ConsentDecision::Refused;

    // The track may also be listed under a former key. A refusal under either key counts.
    std::string registryKey = TrackRegistry_KeyForDedavTrack(query.trackId);
    // Each key can stand in for the other: a missing query key comes from the registry, and a
    // missing registry key is derived from the query's.
    if (query.trackKey.empty())
        query.trackKey = registryKey;
    else if (registryKey.empty())
        registryKey = TrackRegistry_CanonicalKey(query.trackKey);
    if (registryKey != query.trackKey) {
        ConsentQuery former = query;
        // The service's permission is left out here, so it can't soften the answer for the former
        // key. Of the possible answers just a refusal counts; after any other, the question is
        // asked again under the registry's key, now with the permission.
        former.permission = DedavPermission::NotStated;
        if (ConsentList_Decide(held.get(), former, TrackRegistry_CreditNames(query.trackKey)) == ConsentDecision::Refused) return ConsentDecision::Refused;
        query.trackKey = registryKey;
    }
    return ConsentList_Decide(held.get(), query, TrackRegistry_CreditNames(query.trackKey));
}
