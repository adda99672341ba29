/*
 * Reads two small JSON sidecars of a verified package: the relic times and the number of laps.
 * Both readers check the size first, then let `readFlat` parse the text and compare its geometry
 * digests with the package, and only then take the numbers. The exported functions run them under
 * `Refusal_Catch`, so a refusal reaches the caller as an empty result or 0.
 */
#include "tracks/store/race_files.h"

#include "core/refusal.h"
#include "tracks/store/manifest_fields.h"

using Json = nlohmann::json;

static constexpr u32 MostLaps = 127;
static constexpr u32 MostTicks = 21'474'836;
static constexpr u32 TicksPerSecond = 960;
static constexpr std::size_t MostFileBytes = 4096;
static constexpr std::size_t DigestBytes = 64;

static Json readFlat(const VerifiedPackage& package, const char* role, const JsonRules& rules, std::initializer_list<const char*> names,
                     const char* otherGeometry) {
    Json object = Manifest_ParseGuarded(Text_Of(package.file(role)), rules);
    // Must come before the first `object[...]`, because on a non-const Json that operator adds a
    // null for a missing key.
    Manifest_RequireExactKeys(object, names);
    Manifest_GetInteger(object["schema_version"], 1);
    // Ties the numbers to this exact level: digests of another pair are refused with the caller's
    // text. The manifest must have a lev and a vrm entry, since the pointer is used unchecked.
    for (const std::string part : {"lev", "vrm"})
        Refuse_If(Manifest_GetText(object[part + "_sha256"], DigestBytes) != package.manifest.file(part)->sha256, otherGeometry);
    return object;
}

static TrackRaceData readRelicTargets(const VerifiedPackage& package) {
    const std::size_t size = package.file("relic_targets").size();
    // `file` gives empty bytes for an unknown role, so this covers both a missing and an empty
    // sidecar.
    Refuse_If(!size, "Package has no authored relic_targets sidecar");
    Refuse_If(size > MostFileBytes, "Relic target schema 1 exceeds 4096-byte limit");
    Json object = readFlat(package, "relic_targets", {1, "Relic targets must be a flat object", "Duplicate relic target key"},
                           {"schema_version", "ticks_per_second", "lev_sha256", "vrm_sha256", "laps", "sapphire", "gold", "platinum"},
                           "Relic target geometry hashes do not match this package");
    Refuse_If(Manifest_GetInteger(object["ticks_per_second"], TicksPerSecond) != TicksPerSecond, "Unsupported relic target schema or timer unit");
    const auto number = [&](const char* name, u32 largest) { return static_cast<i32>(Manifest_GetInteger(object[name], largest)); };
    const TrackRaceData targets = {number("laps", MostLaps), number("sapphire", MostTicks), number("gold", MostTicks), number("platinum", MostTicks)};
    // Equal times pass: 5000, 5000, 4800 is accepted, but 5000, 5100, 4800 is refused.
    Refuse_If(targets.sapphire < targets.gold || targets.gold < targets.platinum, "Relic targets must descend sapphire to platinum");
    return targets;
}

static i32 readRaceLaps(const VerifiedPackage& package) {
    const std::size_t size = package.file("race_settings").size();
    Refuse_If(!size || size > MostFileBytes, "Package needs authored race_settings within 4096 bytes");
    Json object = readFlat(package, "race_settings", {1, "Race settings must be a flat object", "Duplicate race settings key"},
                           {"schema_version", "lev_sha256", "vrm_sha256", "laps"}, "Race settings geometry does not match package");
    return static_cast<i32>(Manifest_GetInteger(object["laps"], MostLaps));
}

std::optional<TrackRaceData> CustomPackage_GetRelicTargets(const VerifiedPackage& package, std::string* error) {
    return Refusal_Catch(error, [&] { return std::optional(readRelicTargets(package)); });
}

i32 CustomPackage_GetRaceLaps(const VerifiedPackage& package, std::string* error) {
    return Refusal_Catch(error, [&] { return readRaceLaps(package); });
}
