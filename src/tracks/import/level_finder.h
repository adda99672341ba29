// Finds the levels that a disc patch has changed or added, with their textures.
#pragma once
#include "tracks/import/archive_pieces.h"
#include "tracks/import/level_cutter.h"

class LevelFinder {
public:
    LevelFinder(ArchivePieces& pieces, LevelCutter& cutter, ScanReport& report) : m_pieces(pieces), m_cutter(cutter), m_report(report) {}
    void find(const CapturedEntry& entry);
    void findPostponed();  // call after the last `find`: examines levels whose textures may be in the file behind them
    // for a level outside of the archive; call after its files were put into `ArchivePieces::added`
    void findInFile(CutLevel place);

    void claim(u32 number) { m_claimed.insert(number); }  // notes that the report already covers this file of the archive
    bool isClaimed(u32 number) const { return m_claimed.contains(number); }
    std::vector<ScanCandidate> refusals;  // rows about what can't be installed, for the end of the report

private:
    enum class Textures { Before, Behind, None, NotYet };
    void examine(CutLevel place);
    bool makePlain(FoundLevel& level);
    Textures findTextures(FoundLevel& level) const;
    void cut(FoundLevel level, Textures textures);
    void refuse(const CutLevel& place, const std::string& message);
    void refuseWithoutTextures(const CutLevel& place);

    ArchivePieces& m_pieces;
    LevelCutter& m_cutter;
    ScanReport& m_report;
    std::set<u32> m_claimed;
    int m_levels = 0;

    struct Postponed {
        u32 number;
        std::size_t place;  // index in `refusals` for this level's row, which keeps the rows in the order of the levels
    };
    std::vector<Postponed> m_postponed;
    std::optional<std::size_t> m_place;  // `Postponed::place` of the level that is being examined; none: the level wasn't postponed
};
