#include "tracks/store/seed_package.h"

#include "core/files.h"
#include "core/text.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/package_store.h"
#include "tracks/store/package_texts.h"

#include <algorithm>

static constexpr std::size_t MostKeyBytes = 64, MostHintBytes = 159, MostMessageBytes = 255, LongestPath = 1023;

static bool isUsable(const SeedTrack& track) {
    const auto isDigest = [](const std::string& text) { return Hex64_IsLowerDigest(Str_Lower(text)); };
    return Text_IsSlug(track.key) && track.key.size() <= MostKeyBytes && isDigest(track.levSha256) && isDigest(track.vrmSha256) && track.levBytes &&
           track.vrmBytes;
}

static void fill(ManagerPackageState& status, const SeedTrack& track, const std::string& levPath, const std::string& vrmPath) {
    status.levPath = levPath;
    status.vrmPath = vrmPath;
    status.levSha256 = Str_Lower(track.levSha256);
    status.vrmSha256 = Str_Lower(track.vrmSha256);
    status.levBytes = track.levBytes;
    status.vrmBytes = track.vrmBytes;
}

bool SeedPackage_FindInstalled(const std::string& assets, const SeedTrack& track, ManagerPackageState& status) {
    bool found = false;
    const auto holds = [](const PackageFile& file, const std::string& sha256, u32 bytes) {
        return file.bytes == bytes && Sha256Hex_Equals(sha256, file.sha256);
    };
    PackageScan scan;
    scan.filter = [&](const std::string&, const CustomPackageManifest* manifest) {
        return !found && manifest && holds(*manifest->file("lev"), track.levSha256, track.levBytes) &&
               holds(*manifest->file("vrm"), track.vrmSha256, track.vrmBytes);
    };
    scan.visit = [&](const InstalledRevisionRecord& record) {
        if (!record.verified) return;
        const std::string folder = PackageStore_PackageFolder(assets, record.pin);
        fill(status, track, Path_Join(folder, record.manifest.file("lev")->path), Path_Join(folder, record.manifest.file("vrm")->path));
        status.message =
            ((track.title.empty() ? track.key : track.title) + " " + track.version + " is installed from the Mods menu.").substr(0, MostMessageBytes);
        status.state = ManagerState::Ready;
        found = true;
    };
    PackageStore_Scan(PackageStore_Folder(assets), scan);
    return found;
}

static std::string hintFor(const SeedTrack& track) {  // empty if no source for the files is known
    static constexpr std::string_view WebScheme = "https://";
    const KnownFilesMatch known = BuiltinPins_FindByDigest(track.levSha256, track.vrmSha256);
    if (!known.files) return {};
    if (known.files->source == KnownSource::TrackService) return "Download from Project Dedav.";
    std::string_view origin = known.files->origin;
    if (origin.starts_with(WebScheme)) origin.remove_prefix(WebScheme.size());
    std::string hint = "Import " + std::string(known.files->name) + " (slot " + std::to_string(known.files->archiveIndex) + ")";
    hint += origin.empty() ? "." : " from " + std::string(origin) + ".";
    const std::string more = " Also in " + std::string(known.alsoIn) + ".";
    if (!known.alsoIn.empty() && hint.size() + more.size() <= MostHintBytes) hint += more;
    return hint.substr(0, MostHintBytes);
}

static ManagerState tellWhatToDo(const SeedTrack& track, const std::string& title, ManagerPackageState& status) {
    const std::string hint = hintFor(track), original = "assets/tracks/" + track.key + "/original, then Rescan.";
    const std::string own = "ut the LEV and VRM of " + title + " " + track.version + " in " + original;
    status.message = hint.empty() ? "P" + own : hint + " Or p" + own;
    if (!hint.empty() && status.message.size() > MostMessageBytes) status.message = hint + " Then Rescan.";
    status.message.resize(std::min(status.message.size(), MostMessageBytes));
    return status.state = ManagerState::NotInstalled;
}

ManagerState SeedPackage_CheckInstalledFiles(const std::string& assets, const std::string& folder, const SeedTrack& track, ManagerPackageState& status) {
    const auto end = [&status](ManagerState state, const std::string& message) {
        status.message = message.substr(0, MostMessageBytes);
        return status.state = state;
    };
    status = {};
    if (!isUsable(track)) return end(ManagerState::Unsupported, "The seed's package descriptor is unusable.");
    const std::string title = track.title.empty() ? track.key : track.title, name = title + " " + track.version;
    status.folder = folder.empty() ? "" : Path_Join(assets, "tracks/" + folder);
    const std::string original = Path_Join(status.folder, "original"), shown = "assets/tracks/" + track.key + "/original";
    if (original.empty() || original.size() > LongestPath) return end(ManagerState::IoError, "Installed-content path is empty or too long.");

    PinnedFile lev, vrm;
    if (!Folder_FindPinnedFile(original, ".lev", track.levSha256, lev) || !Folder_FindPinnedFile(original, ".vrm", track.vrmSha256, vrm))
        return end(ManagerState::IoError, "Could not scan the original track folder.");
    if (lev.hasUnreadable || vrm.hasUnreadable) return end(ManagerState::IoError, "One or more candidate track files could not be read.");
    if (const std::string refusal = PinnedFiles_RefuseName(lev, vrm); !refusal.empty()) return end(ManagerState::MissingFiles, refusal);
    if (!lev.candidates != !vrm.candidates)
        return end(ManagerState::MissingFiles, std::string("No ") + (lev.candidates ? "VRM" : "LEV") + " file was found in " + shown + ".");
    if (lev.candidates) {
        if (lev.path.empty() || vrm.path.empty() || lev.bytes != track.levBytes || vrm.bytes != track.vrmBytes)
            return end(ManagerState::HashMismatch, "The LEV or VRM in " + shown + " is not " + name + " as this seed pins it.");
        fill(status, track, lev.path, vrm.path);
        return end(ManagerState::Ready, name + " files match the seed.");
    }
    if (SeedPackage_FindInstalled(assets, track, status)) return status.state;
    return tellWhatToDo(track, title, status);
}

ManagerState SeedPackage_ScanNamed(const std::string& assets, const std::string& prefix, const std::string& name, const SeedTrack& track,
                                   ManagerPackageState& status) {
    static constexpr std::string_view Allowed = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789._+-";
    const bool isName = !name.empty() && name.size() <= MostKeyBytes && std::string_view("._+-").find(name[0]) == std::string_view::npos &&
                        name.find_first_not_of(Allowed) == name.npos;
    if (isName) return SeedPackage_CheckInstalledFiles(assets, prefix + "-" + name, track, status);
    status = {};
    status.message = "The seed's package descriptor is unusable.";
    return status.state = ManagerState::Unsupported;
}

bool RelicRace_LocateDownload(const std::string& assets, const SeedTrack& track, DedavProvenance& provenance, ManagerPackageState& status) {
    const bool isKey = !track.key.empty() && track.key.size() <= MostKeyBytes && std::string_view("-.").find(track.key[0]) == std::string_view::npos &&
                       track.key.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789-.") == track.key.npos && track.key.find("..") == track.key.npos;
    const std::string folder = isKey ? Path_Join(assets, "tracks/" + track.key) : "";
    if (!track.isRelicRace || folder.empty() || folder.size() > LongestPath) return false;
    provenance = {};
    const Provenance result = TrackRegistry_FindDedavProvenance(track.levSha256, track.levBytes, track.vrmSha256, track.vrmBytes, provenance);
    if (result != Provenance::Found) {
        const bool mayBeKnown = result == Provenance::NoRegistry || result == Provenance::NotListed;
        if (!mayBeKnown || !BuiltinPins_RetailIdentity(track.levSha256, track.vrmSha256, provenance)) return false;
        provenance.key = track.key;
        provenance.revision = track.version.empty() ? track.title : track.version;
    }
    status = {};
    status.folder = folder;
    return true;
}
