#include "tracks/store/race_files.h"

#include "core/refusal.h"
#include "tracks/store/manifest_fields.h"

using Json = nlohmann::json;

static constexpr u32 MostLaps = 127;
static constexpr u32 MostTicks = 21'474'836;
static constexpr u32 TicksPerSecond = 960;
static constexpr std::size_t MostFileBytes = 4096;
static constexpr std::size_t DigestBytes = 64;

static Json parseFlat(Bytes file, const JsonRules& rules) { return Manifest_ParseGuarded(Text_Of(file), rules); }

static void requireGeometry(const Json& object, const CustomPackageManifest& manifest, const char* refusal) {
    Refuse_If(Manifest_GetText(object["lev_sha256"], DigestBytes) != manifest.file("lev")->sha256, refusal);
    Refuse_If(Manifest_GetText(object["vrm_sha256"], DigestBytes) != manifest.file("vrm")->sha256, refusal);
}

static TrackRaceData readRelicTargets(const VerifiedPackage& package) {
    const Bytes file = package.file("relic_targets");
    Refuse_If(file.empty(), "Package has no authored relic_targets sidecar");
    Refuse_If(file.size() > MostFileBytes, "Relic target schema 1 exceeds 4096-byte limit");
    Json object = parseFlat(file, {1, "Relic targets must be a flat object", "Duplicate relic target key"});
    Manifest_RequireExactKeys(object, {"schema_version", "ticks_per_second", "lev_sha256", "vrm_sha256", "laps", "sapphire", "gold", "platinum"});
    Manifest_GetInteger(object["schema_version"], 1);
    Refuse_If(Manifest_GetInteger(object["ticks_per_second"], TicksPerSecond) != TicksPerSecond, "Unsupported relic target schema or timer unit");
    requireGeometry(object, package.manifest, "Relic target geometry hashes do not match this package");
    const auto number = [&](const char* name, u32 largest) { return static_cast<i32>(Manifest_GetInteger(object[name], largest)); };
    const TrackRaceData targets = {number("laps", MostLaps), number("sapphire", MostTicks), number("gold", MostTicks), number("platinum", MostTicks)};
    Refuse_If(targets.sapphire < targets.gold || targets.gold < targets.platinum, "Relic targets must descend sapphire to platinum");
    return targets;
}

static i32 readRaceLaps(const VerifiedPackage& package) {
    const Bytes file = package.file("race_settings");
    Refuse_If(file.empty() || file.size() > MostFileBytes, "Package needs authored race_settings within 4096 bytes");
    Json object = parseFlat(file, {1, "Race settings must be a flat object", "Duplicate race settings key"});
    Manifest_RequireExactKeys(object, {"schema_version", "lev_sha256", "vrm_sha256", "laps"});
    Manifest_GetInteger(object["schema_version"], 1);
    requireGeometry(object, package.manifest, "Race settings geometry does not match package");
    return static_cast<i32>(Manifest_GetInteger(object["laps"], MostLaps));
}

std::optional<TrackRaceData> CustomPackage_GetRelicTargets(const VerifiedPackage& package, std::string* error) {
    return Refusal_Catch(error, [&] { return std::optional(readRelicTargets(package)); });
}

i32 CustomPackage_GetRaceLaps(const VerifiedPackage& package, std::string* error) {
    return Refusal_Catch(error, [&] { return readRaceLaps(package); });
}
