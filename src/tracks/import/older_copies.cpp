/*
 * Searches the installed packages for earlier imports of one track from one patch. The filter
 * given to the package scan does the whole search with the manifest and the package's source note:
 * it collects matches as a side effect and then turns the package down. Each match becomes a
 * record that also says whether the old copy has to stay.
 */
#include "tracks/import/older_copies.h"

#include "core/json_bounded.h"
#include "core/refusal.h"
#include "tracks/asks.h"
#include "tracks/store/package_files.h"
#include "tracks/store/package_store.h"
#include "tracks/store/track_title.h"

#include <nlohmann/json.hpp>

using Json = nlohmann::json;

// For the patch stem "cove" and slot 7, the made-up titles are "Imported track slot 7" and "cove
// slot 7"; a stem of over 100 characters also counts in its shortened form. Another title is taken
// as the player's own, and that copy isn't listed.
static bool isMadeUp(const std::string& title, const std::string& patchStem, i32 slot) {
    constexpr std::size_t MostCharacters = 100;
    const std::string ending = " slot " + std::to_string(slot);
    return title == "Imported track" + ending || title == patchStem + ending || title == Text_CutTo(patchStem, MostCharacters) + ending;
}

// returns the package's xdelta-source.json, in which the import has noted patch, level and track key; null if the file is missing or damaged
static Json readSource(const std::string& store, const std::string& pin) {
    constexpr u64 MostBytes = 1 << 20;
    const auto text = Refusal_Catch(nullptr, [&] { return PackageFile_ReadBounded(store, pin + "/metadata/xdelta-source.json", MostBytes); });
    return Json_ParseBounded({reinterpret_cast<const char*>(text.data()), text.size()}, MostBytes).value_or(Json());
}

static OlderCopy copyOf(const CustomPackageManifest& manifest, const Json& source, const CustomPackageManifest& fresh, const std::string& freshKey) {
    OlderCopy copy = {.pin = manifest.pin, .trackKey = Json_Text(source, "track_key"), .version = manifest.version};
    // Without a well-formed key in the source note, the key is derived from the package's title.
    if (!TrackKey_IsWellFormed(copy.trackKey)) copy.trackKey = TrackKey_FromTitle(manifest.title);
    const auto isSameFile = [&](const char* role) { return manifest.file(role)->sha256 == fresh.file(role)->sha256; };
    // If key, version and both files agree with the new package, the copy isn't kept, and the solo
    // rooms aren't even asked.
    const bool isSameTrack = copy.trackKey == freshKey && copy.version == fresh.version && isSameFile("lev") && isSameFile("vrm");
    copy.isKept = !isSameTrack && SoloRoom_UsesTrack(manifest.uuid, copy.trackKey);
    return copy;
}

std::vector<OlderCopy> XdeltaImport_FindOlderCopies(const std::string& assets, const ScanReport& report, const ScanCandidate& candidate) {
    const CustomPackageManifest& fresh = candidate.track.package->manifest;
    const std::string store = PackageStore_Folder(assets);
    std::vector<OlderCopy> copies;
    PackageScan scan = {.visit = [](const InstalledRevisionRecord&) {}};
    scan.filter = [&](const std::string& pin, const CustomPackageManifest* manifest) {
        if (!manifest || pin == fresh.pin || manifest->uuid != fresh.uuid || !isMadeUp(manifest->title, report.patchStem, candidate.slot)) return false;
        const Json source = readSource(store, pin);
        // The object test has to come first, because `value` throws on other JSON, such as the
        // null of a damaged note. A missing edited_title reads as null, which isn't `true`, so the
        // copy still counts.
        const bool isOfPatch = source.is_object() && source.value("edited_title", Json()) != true &&
                               source.value("patch_sha256", Json()) == report.patch.sha256 && source.value("bigfile_index", Json()) == candidate.slot;
        if (isOfPatch) copies.push_back(copyOf(*manifest, source, fresh, candidate.trackKey));
        return false;  // no package has to be read as a whole
    };
    PackageStore_Scan(store, scan);
    return copies;
}
