// Makes a row of the report, and a package where it can be one, of each level that was found with its textures.
#pragma once
#include "tracks/import/scan_report.h"
#include "tracks/registry/registry_file.h"

struct FoundLevel {
    CutLevel cut = {};
    std::vector<u8> lev = {}, vrm = {};  // exactly these files
};

class LevelCutter {
public:
    // The pack may be missing. Reviewed: it is the one that comes with the program.
    LevelCutter(const ScanReport& report, const PackDescriptor* pack, bool isReviewed) : m_report(report), m_pack(pack), m_isReviewed(isReviewed) {}
    ScanCandidate cut(FoundLevel level, int number);  // the number goes into the titles that are made up here
    void offer(const ScanCandidate& candidate);       // it is in the report: the same level is not offered again

private:
    std::optional<PackTrackSettings> settingsOf(const CutLevel& cut, const TrackFilePair& files) const;
    ImportedPackage describe(const FoundLevel& level, const TrackFilePair& files, int number) const;
    void identify(ImportedPackage& track, Bytes lev, const std::string& levSha256) const;
    std::string madeUpTitle(int number) const;
    std::string refusalOf(const TrackFilePair& files) const;
    std::string build(ImportedPackage& track, const FoundLevel& level) const;  // what is wrong with it

    const ScanReport& m_report;
    const PackDescriptor* m_pack;
    bool m_isReviewed;
    std::map<std::pair<std::string, std::string>, std::string> m_offered;  // digests of both files -> title
    u64 m_offeredBytes = 0;
};
