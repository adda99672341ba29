/*
 * Works out which files a descriptor stands for and whether they are still there. The lev and vrm
 * pins are read into a pair of digests and sizes, which is then looked up in the package store, in
 * a set of signatures or among the files below assets. SoloTracks_IsStaleEntry builds on these
 * lookups to tell whether an old descriptor is out of date. Nothing is cached here, and the search
 * in assets can read whole files for their digests.
 */
#include "solo/track_pins.h"
#include "core/files.h"
#include "core/text.h"
#include "psx/disc/assets.h"
#include "solo/relic_pairs.h"
#include "solo/runtime_events.h"
#include "solo/solo_folder.h"
#include "tracks/runtime/lev_file.h"
#include "tracks/store/package_finders.h"

#include <algorithm>

using nlohmann::json;

static bool readPin(const json& pin, const char* role, u64 most, std::string& sha256, u32& bytes) {
    constexpr std::size_t DigestLength = 64;
    const json& size = Json_Member(pin, "bytes");
    // The size is compared as u64 before it is narrowed: 4294967301 would otherwise turn into 5
    // and pass.
    if (Json_Text(pin, "role") != role || !size.is_number_unsigned() || size.get<u64>() > most) return false;
    sha256 = Json_Text(pin, "sha256");
    bytes = size.get<u32>();
    // The outputs are filled even if this check fails, so they count only when the result is true.
    return sha256.size() == DigestLength;
}

std::optional<TrackFilePair> SoloTracks_ReadLevVrmPins(const json& descriptor, const char* member) {
    const json& files = Json_Member(descriptor, member);
    TrackFilePair pair;
    // The order is fixed here, lev before vrm, unlike in SoloFolder_BuildText.
    const bool isPair = files.is_array() && files.size() == 2 && readPin(files[0], "lev", MostLevBytes, pair.levSha256, pair.levBytes) &&
                        readPin(files[1], "vrm", MostVrmBytes, pair.vrmSha256, pair.vrmBytes);
    return isPair ? std::optional(pair) : std::nullopt;
}

std::string SoloTracks_PinSignature(const std::string& revision, const TrackFilePair& files) {
    // This text is looked up in the `installed` set, so both sides need exactly the same form.
    return revision + "|lev:" + files.levSha256 + ':' + std::to_string(files.levBytes) + "|vrm:" + files.vrmSha256 + ':' + std::to_string(files.vrmBytes);
}

static bool holdsFile(const std::string& folder, const char* extension, const std::string& sha256, u32 bytes) {
    int left = 4;  // how many more files may be read: the game waits meanwhile
    std::vector<PlatEntry> entries;
    Plat_ListDir(folder, entries);
    return std::ranges::any_of(entries, [&](const PlatEntry& entry) {
        const std::string path = Path_Join(folder, entry.name);
        const bool isOfKind = entry.name.size() > 4 && Str_Lower(entry.name).ends_with(extension);
        // The order of the tests matters: `left` goes down only for files of the right kind and
        // size, so at most four are read for their digest. A fifth candidate is refused unread.
        return isOfKind && File_Size(path) == bytes && --left >= 0 && File_ReadSha256Verified(path, bytes, Str_Lower(sha256));
    });
}

static bool hasAssetFiles(const TrackFilePair& files, const std::string& id, const std::string& revision) {
    return std::ranges::any_of(std::initializer_list<std::string>{id, id + '-' + revision}, [&](const std::string& name) {
        const std::string folder = Path_Join(Assets_GetDir(), "tracks/" + name + "/original");
        // Both files have to be in the same folder; one in each doesn't count.
        return holdsFile(folder, ".lev", files.levSha256, files.levBytes) && holdsFile(folder, ".vrm", files.vrmSha256, files.vrmBytes);
    });
}

bool SoloTracks_IsPinnedPairAvailable(const json& descriptor, const std::string& id, const std::string& revision) {
    const auto files = SoloTracks_ReadLevVrmPins(descriptor);
    if (!files) return false;
    const TrackQuery query = {revision, "", files->levSha256, files->vrmSha256, files->levBytes, files->vrmBytes};
    return PackageStore_FindMatchingPackage(Assets_GetDir(), query) || hasAssetFiles(*files, id, revision);
}

bool SoloTracks_IsPackageDescriptor(const json& descriptor, const std::string& fileName) {
    const std::string id = Json_Text(descriptor, "content_id"), revision = Json_Text(descriptor, "revision");
    const std::string plain = SoloFolder_DescriptorFileName(id, revision);
    // A descriptor that has laps is refused, so callers have to ask before they add them.
    if (plain.empty() || descriptor.contains("laps") || Json_Text(descriptor, "id") != "package/" + id + '/' + revision) return false;
    if (fileName != plain && fileName != SoloFolder_BesideFileName(id, revision, SoloFolder_BuildText(SoloFolder_FilesOf(descriptor)))) return false;
    return !Json_Text(descriptor, "display_name").empty() && !Json_Text(descriptor, "author").empty();
}

bool SoloTracks_IsStaleEntry(const json& old, const json& fresh, const std::string& id, const std::string& revision, const PublicationContext& context) {
    if (SoloTracks_IsRelicPairOf(old, fresh)) return true;
    // Without a set of installed tracks and without a fresh install there is nothing to judge by,
    // so the old entry stays.
    if (!context.installed && !context.isJustInstalled) return false;
    if (SoloFolder_IsHiddenTrack(old)) return true;
    if (context.isJustInstalled) {
        const std::string uuid = Json_Text(old, "uuid");
        // An empty uuid isn't compared, since two descriptors without one would look like the same
        // track.
        return (!uuid.empty() && uuid == Json_Text(fresh, "uuid")) || !SoloTracks_IsPinnedPairAvailable(old, id, revision);
    }
    const auto files = SoloTracks_ReadLevVrmPins(old);
    // The set is asked first, which spares the search on disk for installed tracks.
    return !files || (!context.installed->contains(SoloTracks_PinSignature(revision, *files)) && !hasAssetFiles(*files, id, revision));
}
