// Makes track packages of the levels that were found in a disc patch.
#pragma once
#include "tracks/import/scan_report.h"
#include "tracks/registry/registry_file.h"

struct FoundLevel {
    CutLevel cut = {};
    std::vector<u8> lev = {}, vrm = {};  // level and textures, without the bytes that follow them in their files
};

class LevelCutter {
public:
    // pack: the patch's descriptor, or null. isReviewed: this descriptor came with the program.
    LevelCutter(const ScanReport& report, const PackDescriptor* pack, bool isReviewed) : m_report(report), m_pack(pack), m_isReviewed(isReviewed) {}
    ScanCandidate cut(FoundLevel level, int number);  // number: for a made-up title
    void offer(const ScanCandidate& candidate);       // call for each offered candidate, so that the same two files aren't offered again

private:
    std::optional<PackTrackSettings> settingsOf(const CutLevel& cut, const TrackFilePair& files) const;
    ImportedPackage describe(const FoundLevel& level, const TrackFilePair& files, int number) const;
    void identify(ImportedPackage& track, Bytes lev, const std::string& levSha256) const;
    std::string madeUpTitle(int number) const;
    std::string refusalOf(const TrackFilePair& files) const;
    std::string build(ImportedPackage& track, const FoundLevel& level) const;  // makes the track's package; returns why that failed, empty if it worked

    const ScanReport& m_report;
    const PackDescriptor* m_pack;
    bool m_isReviewed;
    std::map<std::pair<std::string, std::string>, std::string> m_offered;  // titles of the offered tracks, by the digests of their two files
    u64 m_offeredBytes = 0;
};
