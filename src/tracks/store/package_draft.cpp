/*
 * Builds up a package as two parallel lists: manifest entries with role, path, digest and size,
 * and the bytes themselves under the same roles. LEV and VRM go in first, because the digest
 * getters read entries 0 and 1 and `addRace` copies both digests into its documents. `build` sorts
 * and moves the lists away, so it comes last.
 */
#include "tracks/store/package_draft.h"

#include "core/refusal.h"

#include <algorithm>
#include <nlohmann/json.hpp>

using Json = nlohmann::json;

PackageDraft::PackageDraft(std::vector<u8> lev, std::string levPath, std::vector<u8> vrm, std::string vrmPath) {
    add("lev", std::move(levPath), std::move(lev));
    add("vrm", std::move(vrmPath), std::move(vrm));
}

void PackageDraft::add(std::string role, std::string path, std::vector<u8> data) {
    // Digest and size must be taken here, before the next line moves `data` away.
    m_files.push_back({role, std::move(path), Sha256_Hex(data), static_cast<u32>(data.size())});
    m_inputs.push_back({std::move(role), std::move(data)});
}

void PackageDraft::add(std::string role, std::string path, const Json& document) {
    const std::string text = document.dump();
    add(std::move(role), std::move(path), std::vector<u8>(text.begin(), text.end()));
}

void PackageDraft::addRace(const TrackRaceData& race, bool hasTargets) {
    Json document = {{"schema_version", 1}, {"laps", race.laps}, {"lev_sha256", levSha256()}, {"vrm_sha256", vrmSha256()}};
    add("race_settings", "metadata/race-settings.json", document);
    if (!hasTargets) return;
    document.update({{"ticks_per_second", 960}, {"sapphire", race.sapphire}, {"gold", race.gold}, {"platinum", race.platinum}});
    add("relic_targets", "metadata/relic-targets.json", document);
}

PackageHolder PackageDraft::build(const std::string& uuid, const std::string& version, const std::string& title) {
    // With race data the order becomes lev, race_settings, relic_targets, vrm, so from here on
    // entry 1 is no longer the VRM.
    std::ranges::sort(m_files, {}, &PackageFile::role);  // the pin depends on this order
    const std::string text = CustomPackage_FormatManifest({{}, uuid, CustomPackage_VersionOf(version), title, std::move(m_files)});
    return VerifiedPackage_Build(text, Sha256_Hex(Bytes_Of(text)), std::move(m_inputs));
}
