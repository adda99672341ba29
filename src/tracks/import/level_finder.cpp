#include "tracks/import/level_finder.h"

#include "core/job.h"
#include "core/refusal.h"
#include "tracks/import/level_shape.h"
#include "tracks/runtime/lev_file.h"

#include <algorithm>

static constexpr const char *BadCut = "Files failed checks: normalized level cutter", *BadFormat = "Level format not supported: ";

static std::string labelOf(const CutLevel& place) {
    return place.discFile.empty() ? "Level " + std::to_string(place.archiveIndex) : "Level in " + place.discFile;
}

void LevelFinder::refuse(const CutLevel& place, const std::string& message) {
    claim(place.archiveIndex);
    refusals.push_back(ScanCandidate_MakeRefusal(i32(place.archiveIndex), labelOf(place), message));
}

// Many files with a plain pointer map look like a level without being one, so they get no row.
void LevelFinder::refuseWithoutTextures(const CutLevel& place) {
    if (place.originalLevSha256.empty()) return;
    refuse(place, "No valid preceding texture file");
    if (!m_place) return;
    std::rotate(refusals.begin() + std::ptrdiff_t(*m_place), refusals.end() - 1, refusals.end());
    for (Postponed& later : m_postponed) ++later.place;
}

bool LevelFinder::makePlain(FoundLevel& level) {  // makes the pointer map plain; false: no level, or a refused one
    std::vector<u8>& lev = level.lev;
    if (Lev_HasPayload(lev) && LevPointerMap_IsCompact(lev) && Lev_HeaderLooksValid(lev, Lev_WordAt(lev, 0))) {
        level.cut.originalLevSha256 = Sha256_Hex(lev);
        level.cut.originalLevBytes = u32(lev.size());
        std::string refusal;
        const bool isPlain = Refusal_Catch(&refusal, [&] {
            LevPointerMap_Decode(lev, MostLevBytes);
            return true;
        });
        if (!isPlain) refuse(level.cut, BadFormat + refusal);
        if (!isPlain) return false;
    }
    const u64 length = Lev_PlainLength(lev);
    if (!length && !level.cut.originalLevSha256.empty()) refuse(level.cut, BadCut);
    lev.resize(length);  // cuts off the bytes that follow the level
    return length != 0;
}

LevelFinder::Textures LevelFinder::findTextures(FoundLevel& level) const {
    const u32 number = level.cut.archiveIndex;
    level.vrm = m_pieces.read(number - 1);
    level.vrm.resize(Vrm_MeasureLength(level.vrm));
    if (!level.vrm.empty()) return Textures::Before;
    // The file behind the level may have its textures, if the patch changed that file and the file after it isn't a level.
    const bool isNextFree = m_pieces.isChanged(number + 1) && !Lev_IsLevelFile(m_pieces.readListed(number + 2));
    if (!isNextFree) return Textures::None;
    if (!m_place) return Textures::NotYet;
    level.vrm = m_pieces.readListed(number + 1);
    const bool isWhole = !level.vrm.empty() && Vrm_MeasureLength(level.vrm) == level.vrm.size() && !Lev_IsLevelFile(level.vrm);
    if (!isWhole) return Textures::None;
    level.cut.vrmArchiveIndex = number + 1;
    return Textures::Behind;
}

void LevelFinder::cut(FoundLevel level, Textures textures) {
    const u32 number = level.cut.archiveIndex, vrmNumber = textures == Textures::Behind ? number + 1 : number - 1;
    const CutLevel place = level.cut;
    ScanCandidate row = m_cutter.cut(std::move(level), m_levels + 1);
    // Textures from the file behind a level are a guess. If the level is refused with them, it counts as a level without textures.
    if (textures == Textures::Behind && (!row.isOfferable() || m_report.isFull())) return refuseWithoutTextures(place);
    ++m_levels;
    claim(number);
    if (m_pieces.isChanged(vrmNumber)) claim(vrmNumber);
    if (row.isOfferable()) m_cutter.offer(row);
    ScanReport_AddCandidate(m_report, std::move(row));
}

void LevelFinder::examine(CutLevel place) {
    if (Job_IsStopped()) throw Refusal("Cancelled");
    std::vector<u8> lev = m_pieces.read(place.archiveIndex);
    FoundLevel level = {.cut = std::move(place), .lev = std::move(lev)};
    if (level.lev.size() < SmallestLevFile || !makePlain(level)) return;
    if (level.cut.archiveIndex == 0) {
        if (!level.cut.originalLevSha256.empty()) refuse(level.cut, "No preceding texture file");
        return;
    }
    const Textures textures = findTextures(level);
    if (textures == Textures::NotYet)
        m_postponed.push_back({level.cut.archiveIndex, refusals.size()});
    else if (textures == Textures::None)
        refuseWithoutTextures(level.cut);
    else
        cut(std::move(level), textures);
}

void LevelFinder::find(const CapturedEntry& entry) {
    if (entry.offset >= 0) examine({.archiveIndex = entry.number});
}

void LevelFinder::findPostponed() {
    for (std::size_t i = 0; i < m_postponed.size(); ++i) {
        m_place = m_postponed[i].place;
        examine({.archiveIndex = m_postponed[i].number});
    }
    m_place.reset();
    m_postponed.clear();
}

void LevelFinder::findInFile(CutLevel place) { examine(std::move(place)); }
