/*
 * Builds the line of credits in three steps. The track is first looked up in the registry, by its
 * files or its service number, and in the built-in list. A venue track then gets its fixed
 * credits, if there are some. Otherwise the registry's names are used, then the author from the
 * query, and without an author the line names a source.
 */
#include "tracks/registry/track_credits.h"

#include "core/text.h"
#include "tracks/registry/track_registry.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/manifest_fields.h"

#include <algorithm>

static constexpr std::string_view Service = "Project Dedav", VenueKey = "malgrim-vortex";
static constexpr i32 VenueTrackId = 44;

// Blank and unprintable names are left out. Three names become "A and B and C".
static void append(std::string& names, std::string_view name) {
    const bool isName = !Str_Trim(name).empty() && Text_IsPrintable(name);
    if (isName) names += (names.empty() ? "" : " and ") + std::string(name);
}

namespace {
// A track in the registry. key: empty if unknown, or if several tracks claim the files or the number.
struct Listed {
    std::string key;
    bool isFromService = false;
};
}  // namespace

// The service number is used only if a digest is missing. Rows hold lower case digests and are
// compared as they are, so the query's must be in lower case too.
static Listed findListed(const CreditQuery& query) {
    const auto list = TrackRegistry_Current();
    Listed listed;
    if (!list) return listed;
    if (query.levSha256.empty() || query.vrmSha256.empty()) {
        listed.key = TrackRegistry_KeyForDedavTrack(query.serviceTrackId);
        listed.isFromService = !listed.key.empty();
        return listed;
    }
    for (const RegistryRevision& row : list->revisions) {
        if (row.files.levSha256 != query.levSha256 || row.files.vrmSha256 != query.vrmSha256 || row.key.empty()) continue;
        // two tracks claim the same files
        if (!listed.key.empty() && listed.key != row.key) return {"", listed.isFromService};
        listed.key = row.key;
        // One matching row with a service number is enough.
        listed.isFromService |= row.trackId > 0;
    }
    return listed;
}

static std::string_view sourceByFiles(const KnownFilesMatch& known) {
    if (!known.files) return {};
    if (known.files->source == KnownSource::TrackService) return Service;
    // If the files are also known from elsewhere, one patch's name could be the wrong one, so the
    // general title is used.
    return known.alsoIn.empty() ? known.files->name : UnknownPatchTitle;
}

std::string TrackCredits_Format(const CreditQuery& query) {
    const bool hasFiles = !query.levSha256.empty() && !query.vrmSha256.empty();
    const Listed listed = findListed(query);
    const KnownFilesMatch known = hasFiles ? BuiltinPins_FindByDigest(query.levSha256, query.vrmSha256) : KnownFilesMatch();
    const bool isVenue = listed.key == VenueKey || (hasFiles && KnownTracks_IsPairOf(g_knownTracks.venuePairs, query.levSha256, query.vrmSha256)) ||
                         (listed.key.empty() && known.files && known.files->serviceTrackId == VenueTrackId);
    if (isVenue && !g_knownTracks.venueCredits.empty()) return std::string(g_knownTracks.venueCredits);

    std::string authors, musicians;
    if (const auto list = TrackRegistry_Current(); list && !listed.key.empty())
        if (const auto credits = list->credits.find(listed.key); credits != list->credits.end())
            for (const RegistryCredit& credit : credits->second) {
                if (credit.role == "track") append(authors, credit.name);
                if (credit.role == "music") append(musicians, credit.name);
            }
    // These two texts are placeholders, and "Track by Unknown" would hide the source.
    if (authors.empty() && query.author != "Unknown" && query.author != "Unknown author") append(authors, query.author);

    // The first source that isn't empty wins: the caller's, the service, the built-in list, then a
    // general phrase.
    std::string_view source = query.source;
    if (source.empty() && listed.isFromService) source = Service;
    if (source.empty()) source = sourceByFiles(known);
    if (source.empty()) source = "a local custom track package";

    if (!authors.empty() && authors == musicians) return "Track and music by " + authors;
    // The source appears only without an author. With only a musician B the line is "From Project
    // Dedav / Music by B".
    const std::string line = authors.empty() ? "From " + std::string(source) : "Track by " + authors;
    return musicians.empty() ? line : line + " / Music by " + musicians;
}

std::string TrackCredits_FormatForPackage(const PackagePresentation& package, std::string_view author) {
    const i32 serviceId = package.dedavTrackId ? package.dedavTrackId : package.sourceTrackId;
    const bool isAtService = package.isFromService || serviceId > 0;
    // `source` is a local string because the query only holds a view of it, which must last until
    // the call returns.
    const std::string source = package.isFromPatch ? XdeltaPack_TitleForPatch("", package.patchSha256) : std::string(isAtService ? Service : "");
    return TrackCredits_Format({package.levSha256, package.vrmSha256, serviceId, package.author.empty() ? author : package.author, source});
}

// Only rows of disc patches are searched, and a digest that isn't among them gives the general
// title.
std::string XdeltaPack_TitleForPatch(std::string_view title, std::string_view patchSha256) {
    if (!title.empty() || patchSha256.empty()) return std::string(title);
    for (const KnownTrackFiles& row : g_knownTracks.files)
        if (row.source == KnownSource::DiscPatch && Sha256Hex_Equals(row.patchSha256, Str_Lower(patchSha256))) return std::string(row.name);
    return std::string(UnknownPatchTitle);
}
