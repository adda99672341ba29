/*
 * Counts the structures in a level file and derives from them which modes the level supports.
 * `LevelReport_AnalyseLev` parses the container, lets one function after another fill the shared
 * LevelCounts, runs the game's gate, and only then applies the mode rules to the finished counts.
 * A refusal at any step ends the analysis. The readiness functions at the end look only at the
 * stored report, so they need an analysis to have filled it.
 */
#include "tracks/runtime/level_report.h"

#include "core/ids/geometry.h"
#include "core/ids/model.h"
#include "core/refusal.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/level_places.h"
#include "game/engine/mempack.h"
#include "tracks/runtime/lev_file.h"

#include <algorithm>

// With at most 255 checkpoints the highest index is 254, which leaves 255 free to mean that there
// is no link.
static constexpr u32 MostQuads = 65536, MostCheckpoints = 255;
// 3 MB of the level's memory stay free for the race's other data.
static constexpr u32 MostRacedBytes = MemPackSize - (3 << 20);
static constexpr u32 GridSize = 8;
static constexpr u8 NoCheckpoint = 255;
// LaneHeaderBytes includes the frame behind the lane's last one, to which `NavPath::end` points
static constexpr std::size_t SmallestLane = 76, LaneHeaderBytes = 96;

// Fruit and weapon crates are counted twice, under their own kind and in `crates`. Nitro and TNT
// crates count only in `crates`, time crates only in `timeCrates`, and models not named here are
// ignored.
static void countModel(LevelCounts& counts, int model) {
    switch (model) {
    case ids::Model::QuennaFruit: counts.looseFruit++; break;
    case ids::Model::FruitCrate:
        counts.fruitCrates++;
        counts.crates++;
        break;
    case ids::Model::WeaponCrate:
        counts.weaponCrates++;
        counts.crates++;
        break;
    case ids::Model::NitroCrate:
    case ids::Model::TntCrate: counts.crates++; break;
    case ids::Model::OldTimeCrate1:
    case ids::Model::OldTimeCrate2:
    case ids::Model::OldTimeCrate3:
    case ids::Model::TimeCrate1:
    case ids::Model::TimeCrate2:
    case ids::Model::TimeCrate3: counts.timeCrates++; break;
    case ids::Model::LetterV: counts.letters[0]++; break;
    case ids::Model::LetterE: counts.letters[1]++; break;
    case ids::Model::LetterK: counts.letters[2]++; break;
    case ids::Model::Crystal: counts.crystals++; break;
    case ids::Model::Counted21: counts.model21++; break;
    case ids::Model::Counted35: counts.model35++; break;
    default: break;
    }
}

static void countInstances(const LevPayload& lev, LevelCounts& counts) {
    const LevTable instances = Lev_Instances(lev);
    counts.instances = instances.count;
    for (u32 i = 0; i < instances.count; ++i) countModel(counts, Lev_ModelOfInstance(lev, instances.at + i * sizeof(InstanceDef)));
}

static u32 distanceBetween(const SVec3& a, const SVec3& b) {
    // Differences are widened to 64 bits, since the sum of three squares can exceed 32 bits.
    const i64 x = a.x - b.x, y = a.y - b.y, z = a.z - b.z;
    const u64 square = static_cast<u64>(x * x + y * y + z * z);
    u32 distance = 0;
    // Finds the square root, rounded down, one bit at a time from the highest: a bit stays if the
    // square of the sum doesn't exceed `square`. For 25, bit 4 stays (16), bit 2 is dropped (36),
    // and bit 1 stays (25), giving 5. Integers keep the result exact, and 17 bits reach up to
    // 131071.
    for (u32 bit = 1 << 16; bit; bit >>= 1)
        if (static_cast<u64>(distance + bit) * (distance + bit) <= square) distance += bit;
    return distance;
}

// Distance between a lap's last checkpoint and checkpoint 0; NoFinishGap: no closed lap.
static u32 findFinishGap(const std::vector<Checkpoint>& points) {
    // Follows `next` from checkpoint 0 until a checkpoint comes up again, so the walk ends after
    // at most `points.size()` steps. The chain 0, 1, 2, 0 gives the distance from 2 to 0, while 0,
    // 1, 2, 1 never returns to 0 and leaves NoFinishGap. A single checkpoint linked to itself
    // gives 0. Needs at least one point.
    std::vector<bool> visited(points.size());
    u32 gap = LevelCounts::NoFinishGap;
    for (u8 at = 0; !visited[at]; at = points[at].next) {
        visited[at] = true;
        // `readCheckpoints` lets NoCheckpoint pass as a link, but on this walk it would be an
        // index outside the list, so a chain that ends is refused before the loop moves on.
        Refuse_If(points[at].next >= points.size(), "checkpoint chain does not cycle");
        if (points[at].next == 0) gap = std::min(gap, distanceBetween(points[at].position, points[0].position));
    }
    return gap;
}

static void readCheckpoints(const LevPayload& lev, LevelCounts& counts) {
    const u32 count = lev.get<u32>(offsetof(LevelHeader, checkpointCount));
    // A level without checkpoints is not damaged: the count stays 0 and `finishGap` stays
    // NoFinishGap.
    if (count == 0) return;
    Refuse_If(count > MostCheckpoints, "invalid checkpoint table");
    const u64 table = LevPointerMap_ResolveTable(lev, offsetof(LevelHeader, checkpoints), count, sizeof(Checkpoint), "invalid checkpoint table");
    std::vector<Checkpoint> points(count);
    std::memcpy(points.data(), lev.bytes.data() + table, count * sizeof(Checkpoint));
    for (const Checkpoint& point : points)
        for (const u8 link : {point.next, point.otherNext, point.previous, point.otherPrevious})
            Refuse_If(link != NoCheckpoint && link >= count, "checkpoint index out of range");
    counts.finishGap = findFinishGap(points);
    // Set last, so a refused table leaves the checkpoint count at 0.
    counts.checkpoints = count;
}

static void countStartPositions(const LevPayload& lev, LevelCounts& counts) {
    // The grid is part of the header, whose full size `LevPointerMap_Parse` has already required,
    // so no further range check is needed.
    const Bytes grid = lev.bytes.subspan(offsetof(LevelHeader, start), GridSize * sizeof(StartPosition));
    for (u32 i = 0; i < GridSize; ++i) {
        const Bytes position = grid.subspan(i * sizeof(StartPosition), sizeof(StartPosition));
        // A position counts as used if any of its bytes isn't 0. The result can't exceed GridSize,
        // so reaching GridSize means that the whole grid is filled.
        counts.startPositions += std::any_of(position.begin(), position.end(), [](u8 byte) { return byte != 0; });
    }
}

static u32 resolveNavigation(const LevPayload& lev, u64 slot, u64 size) {
    const u32 target = LevPointerMap_Resolve(lev, slot, size);
    // A null pointer is acceptable only if the map doesn't list its slot. `LevPointerMap_Resolve`
    // lets both kinds through, so the listed one is refused here.
    Refuse_If(!target && lev.isListed(slot), "null navigation pointer in relocation map");
    return target;
}

static void countLanes(const LevPayload& lev, LevelCounts& counts) {
    const u64 table = resolveNavigation(lev, offsetof(LevelHeader, lanes), 3 * sizeof(u32));
    // Without a table the loop doesn't run, and the level simply has no lanes.
    for (u64 slot = table; table && slot < table + 3 * sizeof(u32); slot += sizeof(u32)) {
        const u64 lane = resolveNavigation(lev, slot, SmallestLane);
        // An absent lane, or one without the magic number, is skipped and doesn't refuse the
        // level. SmallestLane bytes are known to exist by now, which covers the fields read before
        // the frame count is known.
        if (!lane || lev.get<u16>(lane + offsetof(NavPath, magic)) != NavMagic) continue;
        const i16 frames = lev.get<i16>(lane + offsetof(NavPath, frameCount));
        // Must precede the cast below, which would turn a negative count into a huge unsigned
        // number.
        Refuse_If(frames <= 0, "navigation frame count invalid");
        Refuse_If(!lev.holds(lane, static_cast<u64>(frames) * sizeof(NavFrame) + LaneHeaderBytes), "navigation frame range invalid");
        counts.lanes++;
    }
}

static void countQuad(const LevelBlock& block, LevelCounts& counts) {
    if (block.quadFlags & ids::QuadFlag::Trigger) {
        counts.superTurboPadQuads += (block.terrain & ids::PadByte::SuperTurbo) != 0;
        // Trigger quads are examined for the super turbo bit only, so their terrain never sets
        // `hasTerrainMarker`.
        return;
    }
    const bool isMarker = block.terrain == ids::Terrain::Marker6 || block.terrain == ids::Terrain::Marker8 || block.terrain == ids::Terrain::Marker9;
    // A marker counts only on a quad that karts can meet and that is solid. One such quad is
    // enough, and the flag is never cleared again during the count.
    if (isMarker && block.quadFlags & ids::QueryMask::Kart && !(block.quadFlags & ids::QuadFlag::NotSolid)) counts.hasTerrainMarker = true;
}

static void countQuads(const LevPayload& lev, LevelCounts& counts) {
    static constexpr std::size_t TextureSlots[] = {offsetof(LevelBlock, texture), offsetof(LevelBlock, texture) + 4, offsetof(LevelBlock, texture) + 8,
                                                   offsetof(LevelBlock, texture) + 12, offsetof(LevelBlock, farTexture)};
    // A level without a mesh passes with no quads; any other mesh pointer must be valid.
    if (lev.get<u32>(offsetof(LevelHeader, mesh)) == 0) return;
    const u64 mesh = LevPointerMap_ResolveTable(lev, offsetof(LevelHeader, mesh), 1, sizeof(LevelMesh), "invalid mesh info pointer");
    const u32 count = lev.get<u32>(mesh + offsetof(LevelMesh, blockCount));
    Refuse_If(count > MostQuads, "invalid quad block table");
    const u64 table = LevPointerMap_ResolveTable(lev, mesh + offsetof(LevelMesh, blocks), count, sizeof(LevelBlock), "invalid quad block table");
    counts.quads = count;
    for (u64 at = table; at < table + count * sizeof(LevelBlock); at += sizeof(LevelBlock)) {
        // Testing that the slot is listed is enough to know that the address lies in the payload,
        // because `LevPointerMap_Parse` has checked the target of every listed slot. A null
        // texture pointer needs no entry.
        for (const std::size_t slot : TextureSlots) Refuse_If(lev.get<u32>(at + slot) != 0 && !lev.isListed(at + slot), "quad texture address outside the LEV");
        countQuad(lev.get<LevelBlock>(at), counts);
    }
}

// One rule decides whether a mode's structures are present, and supplies the text for either
// outcome.
struct ModeRule {
    bool (*isMet)(const LevelCounts& counts);
    const char *detected, *notDetected;
};
// Indexed by LevelMode, so the rows must keep the order of that enum. A mode added without a row
// would leave a null `isMet`, which `LevelReport_AnalyseLev` would call.
static const ModeRule s_modeRules[static_cast<int>(LevelMode::Count)] = {
    {[](const LevelCounts& c) { return c.checkpoints > 0; }, "recognized checkpoint graph detected", "recognized checkpoint graph not detected"},
    {[](const LevelCounts& c) { return c.checkpoints > 0 && c.timeCrates > 0; }, "recognized checkpoint graph and relic crates detected",
     "recognized relic-race structure not detected"},
    {[](const LevelCounts& c) { return c.checkpoints > 0 && c.letters[0] > 0 && c.letters[1] > 0 && c.letters[2] > 0; },
     "recognized checkpoint graph and V/E/K instances detected", "recognized VEK structure not detected"},
    {[](const LevelCounts& c) { return c.checkpoints > 0 && c.startPositions >= GridSize && c.lanes > 0; },
     "recognized checkpoint, spawn, and navigation structures detected", "recognized arcade structure not detected"},
    {[](const LevelCounts& c) { return c.startPositions > 0 && c.crystals > 0; }, "recognized spawn and crystals detected",
     "recognized crystal structure not detected"},
};

// The start of a race makes the same check.
static void passGate(Bytes file) {
    // The header is arranged and the gate run on a copy, so the caller's bytes, which may also be
    // digested or stored, stay unchanged.
    auto copy = LevelCopy_Make(file);
    Refuse_If(!copy, "invalid level data");
    Level_ArrangeHeader(copy->data(), g_levelPlaces);
    const GateVerdict verdict = LevelGate_Pass(copy->data());
    Refuse_If(verdict.refusal != nullptr, verdict.refusal);
}

bool LevelReport_AnalyseLev(Bytes file, LevelReport& report, std::string* error) {
    return Refusal_Catch(error, [&] {
        LevelCounts& counts = report.counts = {};
        // Zeroed counts would give a gap of 0, which reads as a closed lap, so the mark for no lap
        // has to be set separately.
        counts.finishGap = LevelCounts::NoFinishGap;
        // Comes before all counting: it proves that the header is complete and builds the list of
        // pointers that the functions below consult.
        const LevPayload lev = LevPointerMap_Parse(file);
        countInstances(lev, counts);
        readCheckpoints(lev, counts);
        countStartPositions(lev, counts);
        countLanes(lev, counts);
        countQuads(lev, counts);
        passGate(file);
        for (int i = 0; i < static_cast<int>(LevelMode::Count); ++i) {
            const ModeRule& rule = s_modeRules[i];
            const bool met = rule.isMet(counts);
            report.detections[i] = {met ? LevelVerdict::Detected : LevelVerdict::NotDetected, met ? rule.detected : rule.notDetected};
        }
        return report.filesPassed = true;
    });
}

static std::string raceRefusal(const LevelReport& report) {
    const LevelCounts& counts = report.counts;
    // A detected Arcade verdict already implies checkpoints, lanes and a full grid. Otherwise the
    // first missing structure becomes the text, for example \"Grid: 5 of 8\" when checkpoints and
    // lanes exist but only five start positions are used.
    if (report.of(LevelMode::Arcade).verdict == LevelVerdict::Detected && counts.startPositions >= GridSize) return {};
    if (counts.checkpoints == 0) return "No lap checkpoints";
    if (counts.lanes == 0) return "No AI paths";
    if (counts.startPositions < GridSize) return "Grid: " + std::to_string(counts.startPositions) + " of 8";
    // Reached when the counts would do but the verdict isn't Detected.
    return "No Arcade structures";
}

static std::string lapRefusal(const LevelReport& report) {
    return report.of(LevelMode::TimeTrial).verdict == LevelVerdict::Detected ? "" : "No lap checkpoints";
}

static bool isReady(const LevelReport* report, LevelMode mode, std::string (*refusalOf)(const LevelReport&), std::string* refusal) {
    // The null test comes first, so a missing report is treated like failed files and nothing
    // reads through the pointer.
    const bool passed = report && report->filesPassed && report->of(mode).verdict != LevelVerdict::Error;
    // The order sets which reason is shown: failed checks, then size, then missing structures. An
    // empty text means ready, so `refusal` is also overwritten, with an empty string, on success.
    const std::string text = !passed ? "Files failed checks" : report->levBytes > MostRacedBytes ? "Too large to race" : refusalOf(*report);
    if (refusal) *refusal = text;
    return text.empty();
}

bool LevelReport_IsRaceReady(const LevelReport* report, std::string* refusal) { return isReady(report, LevelMode::Arcade, raceRefusal, refusal); }
bool LevelReport_IsLapReady(const LevelReport* report, std::string* refusal) { return isReady(report, LevelMode::TimeTrial, lapRefusal, refusal); }

bool LevelReport_HasEnoughFruit(const LevelReport& report) {
    static constexpr u32 Most = 1'000'000, Enough = 10;
    // The limits keep the 32-bit sum from wrapping: at both limits it is 1,000,000 + 5 * 1,000,000
    // = 6,000,000, whereas 858,993,460 crates would wrap round to 4. Two fruit crates alone reach
    // the ten that are needed.
    return report.counts.fruitCrates <= Most && report.counts.looseFruit <= Most && report.counts.guaranteedFruit() >= Enough;
}

const char* LevelReport_ModeName(LevelMode mode) {
    static constexpr const char* Names[] = {"time_trial", "relic_race", "vek_challenge", "arcade", "crystal_challenge"};
    // The names follow the order of LevelMode. `LevelMode::Count` and values outside the enum give
    // \"unknown\"; a negative one becomes a huge index through the cast and fails the same test.
    return std::size_t(mode) < std::size(Names) ? Names[std::size_t(mode)] : "unknown";
}

const char* LevelReport_VerdictName(LevelVerdict verdict) {
    static constexpr const char* Names[] = {"Indeterminate", "Not detected", "Detected", "Error"};
    // A value outside the enum falls back to entry 0, Indeterminate, so the result is never null.
    return Names[std::size_t(verdict) < std::size(Names) ? std::size_t(verdict) : 0];
}
