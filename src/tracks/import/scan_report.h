// What the scan of a disc patch has found.
#pragma once
#include "tracks/import/pack_descriptor.h"
#include "tracks/store/verified_package.h"
#include <optional>
#include <set>

struct PatchIdentity {
    std::string sha256;
    u64 bytes = 0;
    std::string baseDiscSha256, descriptorSha256;  // descriptorSha256: empty if no descriptor was used
};

struct CutLevel {  // place where a level was found; stored in its package
    u32 archiveIndex = 0;
    std::string originalLevSha256 = {};  // digest before the compact pointer map was decoded; empty: the map wasn't compact
    u32 originalLevBytes = 0;
    // number of the archive's file with the textures; 0: they are in the file before the level or, if `discFile` isn't empty, in that file
    u32 vrmArchiveIndex = 0;
    std::string discFile = {}, discFileSha256 = {};   // the disc's file with the level; empty: the level is in the archive
    u32 levOffset = 0, mapOffset = 0, vrmOffset = 0;  // offsets in `discFile`
};

enum class TitleSource { Placeholder, Pack, KnownLevel, Player, KnownPatch, Registry };

struct ImportedPackage {  // a track's package, and what the package is made from besides the level's two files
    CutLevel cut = {};
    std::string title = {}, version = "1.0.0", author = {}, trackKey = {};
    std::optional<PackTrackSettings> settings = {};
    TitleSource titleSource = TitleSource::Placeholder;
    PackageHolder package = {};  // null: the track can't be installed
};

// Replaced: installing the track deletes the older copies. Kept: a room on this computer may need one.
enum class OlderCopies { None, Replaced, Kept };

struct ScanCandidate {
    i32 slot = -1;  // the level's number in the patched archive; from 65536 on: a level in a file of its own; -1: the row isn't about a single level
    std::string label = {}, message = {};
    ImportedPackage track = {};
    std::string trackKey = {}, modes = {}, gapNote = {};
    OlderCopies olderCopies = OlderCopies::None;

    bool isOfferable() const { return track.package != nullptr; }
};

struct ScanReport {
    PatchIdentity patch;
    std::string patchStem, sourceUrl;
    std::string descriptorNote, earlierNote;
    int passes = 0;
    std::vector<ScanCandidate> candidates;
    u32 dropped = 0;  // rows that were left out, since `candidates` was full

    static constexpr std::size_t MostCandidates = 95;  // without the row that shows how many are missing
    bool isFull() const { return candidates.size() >= MostCandidates; }
};

inline constexpr std::size_t MostMessageCharacters = 90, MostLabelCharacters = 160;
// In a text that isn't UTF-8, bytes outside of ASCII become '?'.
std::string Text_CutTo(std::string_view text, std::size_t characters);
ScanCandidate ScanCandidate_MakeRefusal(i32 slot, std::string_view label, std::string_view message);
void ScanReport_AddCandidate(ScanReport& report, ScanCandidate candidate);
std::set<i32> ScanReport_OfferedSlots(const ScanReport& report);
