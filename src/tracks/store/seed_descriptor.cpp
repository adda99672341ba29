/*
 * Builds the JSON that describes an installed package to seed makers. `SeedDescriptor_Of` settles
 * the key, fills the part that each description has, and then adds a locator, laps and relic
 * targets where the package supports them. Missing extras only shorten the description, while a
 * bad key, an id that is too long or too much JSON is refused.
 */
#include "tracks/store/seed_descriptor.h"

#include "core/json_bounded.h"
#include "core/refusal.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/package_store.h"
#include "tracks/store/race_files.h"
#include "tracks/store/track_title.h"

#include <algorithm>
#include <nlohmann/json.hpp>

using Json = nlohmann::json;

static constexpr std::size_t MostIdBytes = 64, MostNameBytes = 128, MostSourceBytes = 4096, MostJsonBytes = 16383;
static constexpr i32 MostLaps = 7, MostArchiveIndex = 4095;

static std::string wellFormedKey(std::string key, bool isOfSeed, const CustomPackageManifest& manifest) {
    const std::string ending = "-" + manifest.version;
    // Takes the version off the end of a seed's key, but only if the key is malformed as it
    // stands. With version 1.2, "maple-circuit-1.2" becomes "maple-circuit" because of the dot;
    // with version 3, "maple-3" is well formed and stays whole. The size check keeps at least one
    // character.
    if (!TrackKey_IsWellFormed(key) && isOfSeed && key.size() > ending.size() && key.ends_with(ending)) key.resize(key.size() - ending.size());
    // A key that is still malformed is treated like a title, which gives a well-formed one in any
    // case.
    return TrackKey_IsWellFormed(key) ? key : TrackKey_FromTitle(key);
}

static std::string keyOf(const VerifiedPackage& package) {
    static constexpr std::string_view Paths[] = {"metadata/xdelta-source.json", "metadata/seed-source.json", "metadata/zantro-source.json"};
    static constexpr std::string_view Providers[] = {"xdelta", "vek-seed", "zantro"};
    const PackageFile* source = package.manifest.file("presentation");
    const Bytes data = package.file("presentation");
    // The key inside the file counts only if the file has one of these paths and names one of the
    // providers. Otherwise the key is made from the package's title.
    if (source && std::ranges::find(Paths, source->path) != std::end(Paths)) {
        const auto file = Json_ParseBounded(Text_Of(data), MostSourceBytes);
        const auto text = [&](const char* name) { return file ? Json_Text(*file, name) : std::string(); };
        const std::string key = text("track_key"), provider = text("provider");
        if (!key.empty() && std::ranges::find(Providers, provider) != std::end(Providers)) return wellFormedKey(key, provider == "vek-seed", package.manifest);
    }
    return TrackKey_FromTitle(package.manifest.title);
}

static Json capabilitiesOf(const VerifiedPackage& package, const InstalledRevisionRecord& record) {
    const LevelCounts& counts = package.report.counts;
    Json capabilities = {{"time_trial", LevelReport_IsLapReady(&package.report)},
                         {"arcade", LevelReport_IsRaceReady(&package.report)},
                         {"relic", false},
                         {"vek_tokens", record.lettersReady},
                         {"quenna", LevelReport_HasEnoughFruit(package.report)},
                         {"super_turbo_pads", counts.superTurboPadQuads != 0},
                         {"weapon_crates", counts.weaponCrates},
                         {"fruit_crates", counts.fruitCrates},
                         {"loose_fruit", counts.looseFruit},
                         {"ai_nav", counts.lanes != 0}};
    // The field is left out, not set to 0, if there are no checkpoints.
    if (counts.checkpoints) capabilities["checkpoints"] = counts.checkpoints;
    return capabilities;
}

static Json fileOf(const CustomPackageManifest& manifest, const char* role) {
    const PackageFile& file = *manifest.file(role);
    // nlohmann::json makes an object of this list because each element is a pair that starts with
    // a string. The manifest must have a file for `role`.
    return {{"role", role}, {"sha256", file.sha256}, {"bytes", file.bytes}, {"format", std::string("vek-") + role}, {"format_version", 1}};
}

static Json locatorOf(const InstalledRevisionRecord& record) {
    Json locator = {{"kind", "xdelta"}, {"patch_sha256", record.patchSha256}, {"bigfile_index", record.archiveIndex}};
    if (!record.sourceUrl.empty()) locator["source_url"] = record.sourceUrl;
    return locator;
}

static void addRelicRace(Json& document, const InstalledRevisionRecord& record) {
    // Stricter than `readRelicTargets`, which lets equal times pass: 5000, 5000, 4800 gives no
    // relic race here.
    const bool descends = record.relicPlatinum < record.relicGold && record.relicGold < record.relicSapphire;
    if (!record.relicReady || !descends) return;
    document["relic_targets"] = {{"sapphire", record.relicSapphire}, {"gold", record.relicGold}, {"platinum", record.relicPlatinum}};
    // Needs "capabilities" to be in the document already, so this runs after the main object is
    // built.
    document["capabilities"]["relic"] = true;
}

SeedDescriptor SeedDescriptor_Of(const VerifiedPackage& package, const std::string& wantedKey) {
    const InstalledRevisionRecord record = PackagePresentation_Read(package);
    const CustomPackageManifest& manifest = record.manifest;
    const std::string key = wantedKey.empty() ? keyOf(package) : wantedKey, id = "package/" + key + "/" + manifest.version;
    // The id limit is tighter than the key's own limit of 64: "package/" and the second slash take
    // 9 bytes, which leaves 55 for key and revision together. A key passed in by the caller is not
    // repaired, only checked.
    Refuse_If(!TrackKey_IsWellFormed(key) || id.size() > MostIdBytes, "Installed track key and revision do not fit a seed descriptor");

    Json document = {{"id", id},
                     {"content_id", key},
                     {"uuid", manifest.uuid},
                     {"revision", manifest.version},
                     {"display_name", Utf8_Cut(record.title(), MostNameBytes)},
                     {"author", record.author.empty() ? "Unknown" : record.author},
                     {"capabilities", capabilitiesOf(package, record)},
                     {"files", Json::array({fileOf(manifest, "lev"), fileOf(manifest, "vrm")})},
                     {"evidence", Json::array()}};
    // An index above the limit costs the description its locator, but doesn't refuse the track.
    if (record.isFromPatch && record.archiveIndex <= MostArchiveIndex) document["locator"] = locatorOf(record);
    const bool hasOneLap = KnownTracks_IsPairOf(g_knownTracks.lapTerrainPairs, record.levSha256, record.vrmSha256);
    // A pair listed as lap terrain has one lap, whatever its race settings say. For other
    // packages, 0 stands for settings that are missing or refused.
    const i32 laps = hasOneLap ? 1 : CustomPackage_GetRaceLaps(package);
    const bool hasLaps = laps >= 1 && laps <= MostLaps;
    // Packages may state up to 127 laps, so 8 or more ends here like 0: neither laps nor relic
    // targets are written.
    if (hasLaps) {
        document["laps"] = laps;
        addRelicRace(document, record);
    }
    // `dump` throws if a string is not valid UTF-8.
    const std::string json = document.dump();
    Refuse_If(json.size() > MostJsonBytes, "Installed descriptor output is too small");
    return {key, manifest.version, json, hasLaps};
}
