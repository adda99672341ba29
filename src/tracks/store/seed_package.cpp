/*
 * Finds out whether the files that a seed pins are present, and words the answer for the player.
 * `SeedPackage_CheckInstalledFiles` looks in the track's own folder, then among installed
 * packages, and at last has `tellWhatToDo` explain where to get the files. Results go into
 * `status`, which the checks reset at their start. `RelicRace_LocateDownload` is a separate path
 * that only looks up where a relic race can be downloaded.
 */
#include "tracks/store/seed_package.h"

#include "core/files.h"
#include "core/text.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/package_finders.h"
#include "tracks/store/package_texts.h"

static constexpr std::size_t MostKeyBytes = 64, MostHintBytes = 159, MostMessageBytes = 255, LongestPath = 1023;

static bool isUsable(const SeedTrack& track) {
    // Digests may have capital letters here, since `SeedPackage_FindInstalled` makes them lower
    // case for its query.
    const auto isDigest = [](const std::string& text) { return Hex64_IsLowerDigest(Str_Lower(text)); };
    return Text_IsSlug(track.key) && track.key.size() <= MostKeyBytes && isDigest(track.levSha256) && isDigest(track.vrmSha256) && track.levBytes &&
           track.vrmBytes;
}

// Returns a reference into `track`, not a copy. `SeedPackage_CheckInstalledFiles` keeps the
// `c_str()` of the result over several statements, which would dangle with a copy.
static const std::string& titleOf(const SeedTrack& track) { return track.title.empty() ? track.key : track.title; }

bool SeedPackage_FindInstalled(const std::string& assets, const SeedTrack& track, ManagerPackageState& status) {
    const TrackQuery query = {"", "", Str_Lower(track.levSha256), Str_Lower(track.vrmSha256), track.levBytes, track.vrmBytes};
    const auto installed = PackageStore_FindMatchingPackage(assets, query);
    if (!installed) return false;
    // `status.folder` is not assigned here, so it still names the seed's folder while the two
    // paths lead to the installed package.
    status.levPath = installed->levPath;
    status.vrmPath = installed->vrmPath;
    status.levSha256 = query.levSha256;
    status.vrmSha256 = query.vrmSha256;
    status.levBytes = query.levBytes;
    status.vrmBytes = query.vrmBytes;
    StatusMsg_Set(status, ManagerState::Ready, "%s %s is installed from the Mods menu.", titleOf(track).c_str(), track.version.c_str());
    return true;
}

static std::string hintFor(const SeedTrack& track) {  // sentence for the player about where the track's files can be had; empty if no source is known
    static constexpr std::string_view WebScheme = "https://";
    const KnownFilesMatch known = BuiltinPins_FindByDigest(track.levSha256, track.vrmSha256);
    if (!known.files) return {};
    if (known.files->source == KnownSource::TrackService) return "Download from Project Dedav.";
    std::string_view origin = known.files->origin;
    if (origin.starts_with(WebScheme)) origin.remove_prefix(WebScheme.size());
    std::string hint = "Import " + std::string(known.files->name) + " (slot " + std::to_string(known.files->archiveIndex) + ")";
    hint += origin.empty() ? "." : " from " + std::string(origin) + ".";
    const std::string more = " Also in " + std::string(known.alsoIn) + ".";
    // The second source is added only as a whole sentence. A first sentence that is too long by
    // itself is cut at the limit below.
    if (!known.alsoIn.empty() && hint.size() + more.size() <= MostHintBytes) hint += more;
    return hint.substr(0, MostHintBytes);
}

static ManagerState tellWhatToDo(const SeedTrack& track, const std::string& original, ManagerPackageState& status) {
    const std::string hint = hintFor(track);
    // The first letter is missing on purpose: the text starts with "Put the LEV" when it stands
    // alone and goes on with "Or put the LEV" after a hint.
    const std::string own = "ut the LEV and VRM of " + titleOf(track) + " " + track.version + " in " + original + ", then Rescan.";
    const std::string message = hint.empty() ? "P" + own : hint + " Or p" + own;
    // The short form always fits: at most 159 bytes of hint and 13 of " Then Rescan." make 172 of
    // the 255 allowed. Without a hint there is no shorter form.
    const bool isTooLong = !hint.empty() && message.size() > MostMessageBytes;
    // The text goes through "%s" because a title may contain a percent sign.
    return StatusMsg_Set(status, ManagerState::NotInstalled, "%s", isTooLong ? (hint + " Then Rescan.").c_str() : message.c_str());
}

ManagerState SeedPackage_CheckInstalledFiles(const std::string& assets, const std::string& folder, const SeedTrack& track, ManagerPackageState& status) {
    status = {};
    if (!isUsable(track)) return StatusMsg_Set(status, ManagerState::Unsupported, "The seed's package descriptor is unusable.");
    status.folder = folder.empty() ? "" : Path_Join(assets, "tracks/" + folder);
    const std::string original = Path_Join(status.folder, "original"), shown = "assets/tracks/" + folder + "/original";
    if (original.empty() || original.size() > LongestPath) return StatusMsg_Set(status, ManagerState::IoError, "Installed-content path is empty or too long.");

    const ManagerState found = PinnedFiles_Find(original, track.levSha256, track.vrmSha256, shown, status);
    const char *const title = titleOf(track).c_str(), *const version = track.version.c_str();
    // `PinnedFiles_Find` gets only the digests, so the sizes from the seed are compared here.
    // Files with the right digests and another size end up as a mismatch below.
    if (found == ManagerState::Ready && status.levBytes == track.levBytes && status.vrmBytes == track.vrmBytes)
        return StatusMsg_Set(status, found, "%s %s files match the seed.", title, version);
    if (found == ManagerState::Ready || found == ManagerState::HashMismatch)
        return StatusMsg_Set(status, ManagerState::HashMismatch, "The LEV or VRM in %s is not %s %s as this seed pins it.", shown.c_str(), title, version);
    // Installed packages are tried only if the folder has neither file. Wrong or unreadable files
    // there are reported, even if an installed package would match.
    if (found != ManagerState::NotInstalled || SeedPackage_FindInstalled(assets, track, status)) return status.state;
    return tellWhatToDo(track, shown, status);
}

ManagerState SeedPackage_ScanNamed(const std::string& assets, const std::string& prefix, const std::string& name, const SeedTrack& track,
                                   ManagerPackageState& status) {
    // `name` must pass this check before it becomes part of a path.
    if (Text_IsRevision(name)) return SeedPackage_CheckInstalledFiles(assets, prefix + "-" + name, track, status);
    // Clears what an earlier scan may have left, as the other branch does.
    status = {};
    return StatusMsg_Set(status, ManagerState::Unsupported, "The seed's package descriptor is unusable.");
}

bool RelicRace_LocateDownload(const std::string& assets, const SeedTrack& track, DedavProvenance& provenance, ManagerPackageState& status) {
    // The key becomes a folder name. It can't start with a hyphen or dot and can't contain "..",
    // so "maple.v2" is accepted, while ".maple" and "a..b" are refused.
    const bool isKey = !track.key.empty() && track.key.size() <= MostKeyBytes && std::string_view("-.").find(track.key[0]) == std::string_view::npos &&
                       track.key.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789-.") == track.key.npos && track.key.find("..") == track.key.npos;
    const std::string folder = isKey ? Path_Join(assets, "tracks/" + track.key) : "";
    if (!track.isRelicRace || folder.empty() || folder.size() > LongestPath) return false;
    // From here on `provenance` is overwritten even if the result is false, while `status` changes
    // only on success.
    provenance = {};
    const Provenance result = TrackRegistry_FindDedavProvenance(track.levSha256, track.levBytes, track.vrmSha256, track.vrmBytes, provenance);
    if (result != Provenance::Found) {
        // The built-in list steps in only if there is no registry or the track is not in it. Any
        // other failed lookup ends the search.
        const bool mayBeKnown = result == Provenance::NoRegistry || result == Provenance::NotListed;
        if (!mayBeKnown || !BuiltinPins_RetailIdentity(track.levSha256, track.vrmSha256, provenance)) return false;
        // After a match in the built-in list, key and revision come from the seed, with the title
        // as revision if the version is empty.
        provenance.key = track.key;
        provenance.revision = track.version.empty() ? track.title : track.version;
    }
    status = {};
    status.folder = folder;
    return true;
}
