/*
 * Turns the changed entries and files of a patched disc into the rows of the report. `build` looks
 * for levels in the archive first, then in files of their own, then for hubs; what none of them
 * has claimed or used is summed up as game code or other files. The steps share the claims and
 * refusals in `m_levels`, so the counting must come after the searches. Refusals are added near
 * the end, so that levels found earlier get their places in the limited list first.
 */
#include "tracks/import/scan_rows.h"

#include "core/ids/archive.h"
#include "core/job.h"
#include "core/refusal.h"
#include "core/text.h"
#include "tracks/import/level_finder.h"
#include "tracks/import/level_shape.h"

#include <algorithm>

using namespace disc_sector;

// Levels outside of the archive have numbers from here on: an even number for the textures, the next one for the level.
static constexpr u32 FirstAddedNumber = 65536;
static constexpr int CodeModules = 13;

// Rounds up to a multiple of the sector's data size; with 2048, 5008 becomes 6144 and 4096 stays.
static u32 nextSector(u64 at) { return u32((at + DataBytes - 1) / DataBytes * DataBytes); }

namespace {
class RowBuilder {
public:
    RowBuilder(const ScannedDisc& disc, const PackDescriptor* pack, bool isReviewedPack, ScanReport& report)
        : m_disc(disc), m_report(report), m_pieces(disc.retail, disc.scratch, disc.patched.archive()), m_cutter(report, pack, isReviewedPack) {}
    void build();

private:
    void findLevelFiles();
    void cutLevelFile(const std::string& name, Bytes file, u32 number);
    void refuseHubs();
    void countOthers();
    void addGroups();

    const ScannedDisc& m_disc;
    ScanReport& m_report;
    ArchivePieces m_pieces;
    LevelCutter m_cutter;
    // Initialized from `m_pieces` and `m_cutter`, so it must be declared after them.
    LevelFinder m_levels{m_pieces, m_cutter, m_report};
    std::set<std::string> m_usedFiles;
    std::vector<std::string> m_code;  // names of the changed files and archive entries that count as code of the game
    u32 m_others = 0;
};

// A level can lie in a file of its own: there the level, its pointer map and its textures each begin at a new sector.

struct LevelFileParts {
    // Offsets in the file; each end is one past the part's last byte. They are found in this
    // order, since the search for a part starts at the end of the one before.
    u32 levEnd, map, mapEnd, vrm, vrmEnd;
};

// False if the range goes beyond the file; an empty range counts as zero. `from` must not be
// greater than `to`.
bool isZero(Bytes file, u64 from, u64 to) {
    return to <= file.size() && std::ranges::all_of(file.subspan(from, to - from), [](u8 byte) { return byte == 0; });
}

// Finds the compact pointer map and its end. With a first word of 5000, the level ends at 5004,
// the empty map takes up 4 bytes, and the real map is expected at 6144, with zeros between.
bool findMap(Bytes file, LevelFileParts& parts) {
    constexpr u32 KindBits = 0xE0000003, CompactMap = 0x80000000, Escape = 0xFFFF;
    parts.map = nextSector(parts.levEnd + 4ull);  // an empty map follows the level; the real one begins at the next sector
    if (!isZero(file, parts.levEnd + 4ull, parts.map) || file.size() < parts.map + 4ull) return false;
    const u32 kind = Lev_WordAt(file, parts.map);
    if ((kind & KindBits) != CompactMap) return false;
    u64 at = parts.map + 4ull;
    // The word's remaining bits are four times the number of items. An item has 2 bytes, or 6 if
    // it starts with the escape value. 0x8000000C means 3 items; with one escape among them they
    // take 2 + 2 + 6 = 10 bytes.
    for (u32 i = (kind & ~KindBits) / 4; i > 0; --i) {
        if (at + 2 > file.size()) return false;
        at += u32(file[at] | file[at + 1] << 8) == Escape ? 6 : 2;
        // The check before the read covers 2 bytes, so an item of 6 needs this second one.
        if (at > file.size()) return false;
    }
    parts.mapEnd = u32(at);
    return true;
}

bool findVrm(Bytes file, LevelFileParts& parts) {
    parts.vrm = nextSector(parts.mapEnd);
    if (parts.vrm >= file.size() || !isZero(file, parts.mapEnd, parts.vrm)) return false;
    const u32 length = Vrm_MeasureLength(file.subspan(parts.vrm));
    parts.vrmEnd = parts.vrm + length;
    // A length of 0 means that no textures were recognized. Data that is itself a level file is
    // refused too.
    return length && !Lev_IsLevelFile(file.subspan(parts.vrm, length));
}

void RowBuilder::cutLevelFile(const std::string& name, Bytes file, u32 number) {
    LevelFileParts parts = {.levEnd = Lev_WordAt(file, 0) + 4, .map = 0, .mapEnd = 0, .vrm = 0, .vrmEnd = 0};
    const auto refuse = [&](const char* message) { m_levels.refusals.push_back(ScanCandidate_MakeRefusal(i32(number), "Level in " + name, message)); };
    if (!findMap(file, parts)) return refuse("Level format not supported: no pointer map after it");
    if (!findVrm(file, parts)) return refuse("No valid texture file after its map");

    std::vector<u8>& lev = m_pieces.added[number];
    // Joins the level directly to its real map, leaving out the empty map and the padding. The
    // textures get the number before the level's, as in 65536 and 65537.
    lev.assign(file.begin(), file.begin() + parts.levEnd);
    lev.insert(lev.end(), file.begin() + parts.map, file.begin() + parts.mapEnd);
    m_pieces.added[number - 1].assign(file.begin() + parts.vrm, file.begin() + parts.vrmEnd);
    m_levels.findInFile({.archiveIndex = number, .discFile = name, .discFileSha256 = Sha256_Hex(file), .mapOffset = parts.map, .vrmOffset = parts.vrm});
    // The pieces are needed for this one search; the next file brings its own.
    m_pieces.added.clear();
}

void RowBuilder::findLevelFiles() {
    u32 number = FirstAddedNumber + 1;
    for (const auto& [path, file] : m_disc.patched.files()) {
        if (file.offset < 0) continue;
        if (Job_IsStopped()) throw Refusal("Cancelled");
        const std::vector<u8> bytes = m_disc.scratch.read(u64(file.offset), file.extent.size);
        const u32 payload = Lev_WordAt(bytes, 0);
        // The word behind the level's data must be zero, the empty map. Other files are passed
        // over without a row here and are left to `countOthers`.
        if (bytes.size() < payload + 8ull || Lev_WordAt(bytes, payload + 4ull) != 0) continue;
        cutLevelFile(path.substr(1), bytes, number);
        const auto isOffered = [number](const ScanCandidate& row) { return row.slot == i32(number) && row.isOfferable(); };
        // A file whose level was refused isn't marked as used, so it is also counted among the
        // other changed files.
        if (std::ranges::any_of(m_report.candidates, isOffered)) m_usedFiles.insert(path);
        number += 2;
    }
}

void RowBuilder::refuseHubs() {
    constexpr const char* Hubs[] = {"Prism Hollow", "Driftwood Shore", "The Sunken Vaults", "Frostfen Reach", "Ironspire Keep"};
    // A hub has three files: textures, level data and pointer map. MapMark in the data's first word: the map is a file of its own.
    constexpr u32 FilesOfHub = 3, SmallestMap = 8, MapMark = 0x80000000;
    // Number of the first hub's level data; its textures come just before and its map just after.
    // Number `First` + 3 is therefore the level data of the second hub.
    constexpr u32 First = u32(ids::Archive::level(ids::Level::PrismHollow)) + 1;
    for (const CapturedEntry& entry : m_disc.patched.archive().changed()) {
        const u32 hub = (entry.number - First) / FilesOfHub;
        if (entry.number < First || (entry.number - First) % FilesOfHub || hub >= std::size(Hubs) || m_levels.isClaimed(entry.number)) continue;
        const std::vector<u8> data = m_pieces.readListed(entry.number), map = m_pieces.readListed(entry.number + 1);
        if (data.size() < SmallestLevFile || !(Lev_WordAt(data, 0) & MapMark) || map.size() < SmallestMap) continue;
        // The map's first word is the number of bytes after it, so a word of 400 needs a file of
        // 404 bytes.
        if (Lev_WordAt(map, 0) % 4 != 0 || Lev_WordAt(map, 0) + 4ull != map.size()) continue;
        // Claims the changed files of the hub, so that `countOthers` doesn't count them again.
        for (u32 number = entry.number - 1; number <= entry.number + 1; ++number)
            if (m_pieces.isChanged(number)) m_levels.claim(number);
        m_levels.refusals.push_back(ScanCandidate_MakeRefusal(i32(entry.number), std::string(Hubs[hub]) + " hub", "Adventure hub: not a race track"));
    }
}

bool isCode(const std::string& path) {
    const std::string name = Str_Lower(path);
    return name.find("scus_") != name.npos || name.ends_with(".bin") || name.ends_with(".exe") || name.ends_with(".cnf");
}

void RowBuilder::countOthers() {
    const auto& files = m_disc.patched.files();
    for (const auto& [path, file] : files) {
        if (!file.isChanged || path == ArchivePath || m_usedFiles.contains(path)) continue;
        if (isCode(path))
            m_code.push_back(path.substr(1));
        else
            ++m_others;
    }
    // Files that the patched disc no longer has count as changed too.
    for (const auto& [path, extent] : m_disc.retail.layout.files) m_others += !files.contains(path);
    for (const CapturedEntry& entry : m_disc.patched.archive().changed()) {
        if (m_levels.isClaimed(entry.number)) continue;
        // Signed, so that entries before the first code module give a negative number and fail the
        // range test.
        const int module = int(entry.number) - ids::Archive::CodeModule0;
        if (module >= 0 && module < CodeModules)
            m_code.push_back("overlay " + std::to_string(module));
        else
            ++m_others;
    }
}

void RowBuilder::addGroups() {
    constexpr std::size_t MostNames = 4;
    const auto add = [this](const std::string& label, const char* message) {
        ScanReport_AddCandidate(m_report, ScanCandidate_MakeRefusal(-1, label, message));
    };
    std::string names;
    for (std::size_t i = 0; i < std::min(m_code.size(), MostNames); ++i) names += (i ? ", " : "") + m_code[i];
    // Six names are shown as the first four and ", +2".
    if (m_code.size() > MostNames) names += ", +" + std::to_string(m_code.size() - MostNames);
    if (!m_code.empty()) add("Game code (" + names + ")", "Code does not run in this client");
    if (m_others) add("Other changed files (" + std::to_string(m_others) + ")", "Not track content");
}

void RowBuilder::build() {
    for (const CapturedEntry& entry : m_disc.patched.archive().changed()) m_levels.find(entry);
    m_levels.findPostponed();
    findLevelFiles();
    refuseHubs();
    countOthers();
    addGroups();
    for (ScanCandidate& refusal : m_levels.refusals) ScanReport_AddCandidate(m_report, std::move(refusal));
    // Added directly, since `ScanReport_AddCandidate` would drop this row too when the list is
    // full. It may therefore be one more than `MostCandidates`.
    if (m_report.dropped)
        m_report.candidates.push_back(ScanCandidate_MakeRefusal(-1, std::to_string(m_report.dropped) + " more items", "Too many items for one list"));
}
}  // namespace

void XdeltaImport_BuildScanRows(const ScannedDisc& disc, const PackDescriptor* pack, bool isReviewedPack, ScanReport& report) {
    RowBuilder(disc, pack, isReviewedPack, report).build();
}
