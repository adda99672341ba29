// A new package, put together in memory from a track's files.
#pragma once
#include "tracks/race_data.h"
#include "tracks/store/verified_package.h"
#include <nlohmann/json_fwd.hpp>

class PackageDraft {
public:
    PackageDraft(std::vector<u8> lev, std::string levPath, std::vector<u8> vrm, std::string vrmPath);
    void add(std::string role, std::string path, std::vector<u8> data);
    void add(std::string role, std::string path, const nlohmann::json& document);
    void addRace(const TrackRaceData& race, bool hasTargets);  // adds the laps and, if `hasTargets`, the relic times; valid only for the draft's LEV and VRM

    const std::string& levSha256() const { return m_files[0].sha256; }
    const std::string& vrmSha256() const { return m_files[1].sha256; }
    PackageHolder build(const std::string& uuid, const std::string& version, const std::string& title);  // call once; throws if a check fails

private:
    std::vector<PackageFile> m_files;
    std::vector<PackageInput> m_inputs;
};
