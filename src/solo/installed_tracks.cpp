/*
 * Scans the installed packages and builds the `StorePublication` with tracks, notes and the first
 * failure. A full scan may wait briefly for the registry, visits the packages, settles their relic
 * races, chooses between rival installs and finally adds the list of relic-only races. A scan of
 * one package ends after the relic races, as it has no rivals to choose from. Both go through
 * `InstalledPackages`, whose `finish` has to come last because it moves the result out.
 */
#include "solo/installed_tracks.h"
#include "core/job.h"
#include "solo/package_offer.h"
#include "solo/relic_pairs.h"
#include "solo/runtime_events.h"
#include "solo/track_pins.h"
#include "solo/track_publication.h"
#include "solo/track_sources.h"
#include "tracks/registry/track_registry.h"

#include <algorithm>
#include <stdexcept>

using nlohmann::json;
using Kind = StorePublicationEntryKind;

static std::string labelOf(const StorePublicationEntry& entry) {
    constexpr std::size_t ShownOfPin = 12;
    return entry.title + ' ' + entry.revision + " (package " + entry.package.substr(0, ShownOfPin) + ')';
}

namespace {

// Collects what the visited packages offer. `scan` comes first, since `reviewRelicRaces` works on
// the entries and revisions it gathers.
class InstalledPackages {
public:
    InstalledPackages(const std::string& assets, const std::string& package) : m_assets(assets), m_package(package) {
        m_result.isOfOnePackage = !package.empty();
    }

    void scan() {
        std::string error;
        const auto visit = [this](const std::string& pin, const PackageOffer& offer) { take(pin, offer); };
        const bool isComplete = PackageOffers_Visit(m_assets, m_package, visit, error);
        // Asked before `isComplete`, so that a stopped scan throws and is not recorded as a failed
        // one.
        if (Job_IsStopped()) throw std::runtime_error("Track verification cancelled");
        if (!isComplete) fail(error);
        if (!m_package.empty() && !m_hasFound) m_result.firstFailure = "Installed package was not found in the shared store";
    }

    // Adds relic races that are in another revision, and leaves out packages that only contain such a race.
    void reviewRelicRaces(const std::vector<PinnedTrackRevision>& pairs) {
        std::vector<StorePublicationEntry> kept;
        for (StorePublicationEntry& entry : m_result.entries) {
            json descriptor = json::parse(entry.descriptor);
            RelicReview review = SoloTracks_AddRelicFiles(descriptor, pairs);
            if (review.outcome == RelicRace::Added) {
                // Runs after the relic files were added, because `holdersOf` reads them from the
                // descriptor. The changed descriptor is then written back as text; other outcomes
                // keep the old text.
                review.note += SoloTracks_ChooseRelicRevision(descriptor, holdersOf(descriptor), "");
                entry.descriptor = descriptor.dump();
            }
            const bool isLeftOut = review.outcome == RelicRace::IsRelicRace;
            if (isLeftOut) {
                note("left " + labelOf(entry) + " out of Play Solo: " + review.note);
                // Kept apart from the entries until `finish`, or `SoloInstalls_ChooseInstalls`
                // would treat this message as an install.
                m_leftOut.push_back({Kind::RelicLeftOut, entry.trackKey, entry.revision, descriptor["files"].dump(), entry.title, entry.package});
            } else {
                if (review.outcome != RelicRace::None) note(labelOf(entry) + ": " + review.note);
                kept.push_back(std::move(entry));
            }
        }
        m_result.entries = std::move(kept);
    }

    StorePublication& result() { return m_result; }
    StorePublication finish() {
        m_result.entries.insert(m_result.entries.begin(), m_leftOut.begin(), m_leftOut.end());
        return std::move(m_result);
    }

private:
    void note(std::string text) { m_result.notes.push_back(std::move(text)); }
    void fail(const std::string& text) {
        if (m_result.firstFailure.empty()) m_result.firstFailure = text;
    }

    void take(const std::string& pin, const PackageOffer& offer) {
        m_hasFound = true;
        // The files are recorded even if the package has a problem or no entry, so its revision
        // can still count as the holder of a relic race.
        if (offer.files) {
            m_result.installed.insert(SoloTracks_PinSignature(offer.revision, *offer.files));
            m_revisions.push_back({*offer.files, offer.revision});
        }
        if (offer.entry) m_result.entries.push_back(*offer.entry);
        if (offer.problem.empty()) return;
        note("package " + pin + " not published: " + offer.problem);
        // A problem fails the scan of a single package; in a full scan it stays a note.
        if (!m_package.empty()) fail(offer.problem);
    }

    std::set<std::string> holdersOf(const json& descriptor) const {  // revisions that contain the files of the descriptor's relic race
        // A scan of one package has not collected the revisions of the others, so they are looked
        // up through `m_assets` instead.
        if (!m_package.empty()) return SoloInstalls_RelicHolders(m_assets, descriptor);
        std::set<std::string> revisions;
        const auto relic = SoloTracks_ReadLevVrmPins(descriptor, "relic_files");
        for (const auto& [files, revision] : m_revisions)
            if (files == relic) revisions.insert(revision);
        return revisions;
    }

    const std::string m_assets, m_package;
    StorePublication m_result;
    std::vector<StorePublicationEntry> m_leftOut;
    std::vector<std::pair<TrackFilePair, std::string>> m_revisions;
    bool m_hasFound = false;
};

}  // namespace

std::string SoloInstalls_RelicOnlyDocument(const std::vector<PinnedTrackRevision>& pairs) {
    json list = json::array();
    // Without usable pairs the list is empty, but the document is still complete:
    // {"relic_only":[],"schema_version":1}.
    for (const PinnedTrackRevision& pair : pairs) {
        if (!RelicPair_IsUsable(pair)) continue;
        const json lev = {{"role", "lev"}, {"sha256", pair.relic.levSha256}, {"bytes", pair.relic.levBytes}};
        const json vrm = {{"role", "vrm"}, {"sha256", pair.relic.vrmSha256}, {"bytes", pair.relic.vrmBytes}};
        list.push_back({{"files", json::array({lev, vrm})}, {"race_revision", pair.raceRevision}, {"track_key", pair.key}});
    }
    return json{{"relic_only", list}, {"schema_version", 1}}.dump();
}

// Doesn't wait if the registry was still being fetched at the end of the last call.
static void waitForRegistry(const std::string& assets) {
    constexpr std::chrono::seconds Patience(3);
    static std::atomic<bool> isSlow = false;
    // If the state is still `Checking` after 3 seconds, the next full scan skips the wait. The
    // state is read again each time, so waiting resumes once a scan has found the fetch ended.
    if (!isSlow) TrackRegistry_CheckAndWait(TrackRegistry_CachePath(assets), Patience);
    isSlow = TrackRegistry_GetStatus().state == ListState::Checking;
}

// True if no other entry has the same key and revision. Such entries can change the same file.
static bool isAloneUnderItsName(const StorePublication& publication, const StorePublicationEntry& entry) {
    const auto hasItsName = [&](const StorePublicationEntry& other) { return other.trackKey == entry.trackKey && other.revision == entry.revision; };
    return std::ranges::count_if(publication.entries, hasItsName) == 1;
}

StorePublication SoloInstalls_Scan(const std::string& assets, const std::string& package) {
    const bool areAll = package.empty();
    TrackRegistry_StartInFolder(assets);
    if (areAll) waitForRegistry(assets);
    const std::vector<PinnedTrackRevision> pairs = SoloTracks_LoadRelicPairs();
    InstalledPackages packages(assets, package);
    packages.scan();
    packages.reviewRelicRaces(pairs);
    if (!areAll) return packages.finish();
    SoloInstalls_ChooseInstalls(packages.result(), assets);
    StorePublication publication = packages.finish();
    // News count as entries here too. A `ReplacedFiles` message has the key and revision of the
    // install that was kept, which makes the count 2 and `isInPlace` false.
    for (StorePublicationEntry& entry : publication.entries) entry.isInPlace = SoloPublish_IsInPlace(entry) && isAloneUnderItsName(publication, entry);
    // Added after the loop, as it is no track and has no place to check.
    publication.entries.push_back({.kind = Kind::RelicOnlyList, .descriptor = SoloInstalls_RelicOnlyDocument(pairs)});
    return publication;
}

StorePublication SoloTracks_ScanTask(const std::string& assets, bool withSources) {
    StorePublication publication = SoloInstalls_Scan(assets);
    if (withSources) publication.trackSources = SoloTracks_SourceList();
    return publication;
}
