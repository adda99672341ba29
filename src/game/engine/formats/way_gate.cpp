/*
 * Checks parts of a level that its header points to, from paths and movers to cameras and the map,
 * and takes out those that are damaged. WayGate::pass() goes through them one by one: claim()
 * tests that a list lies in the level and claims its words, and keep() clears the pointer to a bad
 * part and notes its name in the caller's list. Inner lists are followed only once the outer one
 * has been found, and often a bad inner list is dropped alone.
 */
#include "game/engine/formats/way_gate.h"

#include "game/engine/formats/camera_format.h"
#include "game/engine/formats/mover_format.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {
constexpr u32 MostPoints = 0x7FFF, MostZones = 256, MostMoverPoints = 4096, MostEntries = 65536;

class WayGate {
public:
    WayGate(const LevelData& level, WordRoles& roles, std::vector<std::string>& leftOut) : m_level(level), m_roles(roles), m_leftOut(leftOut) {}
    void pass();

private:
    // A count of 0 gives null, so callers pass 0 for a count above their limit, and an empty list
    // is dropped like a damaged one.
    template <class T> T* claim(ConsolePtr<T> part, u64 count = 1) {
        T* const found = count ? m_level.find(part, count) : nullptr;
        return found && m_roles.claim(m_level.offsetOf(part.raw), count * sizeof(T), WordRole::Checked) ? found : nullptr;
    }
    // A pointer that was null from the start isn't reported. The name is compared with the last
    // entry only, so three bad places of scenes in a row give one entry.
    template <class T> void keep(ConsolePtr<T>& part, bool isSound, const char* what) {
        if (!part.raw || isSound) return;
        part = nullptr;
        if (m_leftOut.empty() || m_leftOut.back() != what) m_leftOut.push_back(what);
    }
    void passPaths(ConsolePtr<LevelPath>& paths, u32& count, u32 width);
    void passMovers(ConsolePtr<void>& movers);
    void passZones(ConsolePtr<ZoneTable>& table);
    void passCameraZones(ConsolePtr<void>& zones);
    bool isObjectTable(ConsolePtr<i16> table);
    bool isMap(ConsolePtr<SpawnRecords> spawns);
    bool isFlight(ConsolePtr<FlightPath> flight);
    bool isFlyIn(ConsolePtr<FlyInPath> path);

    const LevelData& m_level;
    WordRoles& m_roles;
    std::vector<std::string>& m_leftOut;
};

// Here width is the number of stored values for each point: 100 points take 300 values at width 3
// and 600 at width 6.
void WayGate::passPaths(ConsolePtr<LevelPath>& paths, u32& count, u32 width) {
    LevelPath* const all = claim(paths, count <= MostEntries ? count : 0);
    keep(paths, all, "paths");
    if (!all) count = 0;
    for (u32 i = 0; i < count; ++i) {
        const u32 points = all[i].pointCount;
        keep(all[i].points, claim(all[i].points, points <= MostPoints ? u64(points) * width : 0), "paths");
        // The path stays in the list without points, so the numbers of the paths after it don't
        // change.
        if (!all[i].points.raw) all[i].pointCount = 0;
    }
}

void WayGate::passMovers(ConsolePtr<void>& movers) {
    MoverTable* const table = claim(reinterpret_cast<ConsolePtr<MoverTable>&>(movers));
    MoverEntry* const entries = table ? claim(table->entries, table->count <= MostEntries ? table->count : 0) : nullptr;
    keep(movers, entries, "movers");
    // Damaged entries are emptied and not removed, because a mover is found by its number in this
    // table.
    for (u32 i = 0; entries && i < table->count; ++i) {
        keep(entries[i].description, claim(entries[i].description), "movers");
        MoverParameters* const parameters = claim(entries[i].parameters);
        keep(entries[i].parameters, parameters, "movers");
        if (!parameters) continue;
        const MoverPath* const path = claim(parameters->path);
        keep(parameters->path, path && path->count <= MostMoverPoints && claim(path->points, path->count), "paths of movers");
    }
}

void WayGate::passZones(ConsolePtr<ZoneTable>& pointer) {
    ZoneTable* const table = claim(pointer);
    LevelZone* const zones = table ? claim(table->zones, table->count <= MostZones ? table->count : 0) : nullptr;
    keep(pointer, zones, "zones");
    for (u32 i = 0; zones && i < table->count; ++i) {
        keep(zones[i].points, claim(zones[i].points, zones[i].pointCount), "zones");
        if (!zones[i].points.raw) zones[i].pointCount = 0;
    }
}

// The list ends before the first damaged record.
void WayGate::passCameraZones(ConsolePtr<void>& zones) {
    const u64 start = m_level.offsetOf(zones.raw);
    i16* const count = m_level.at<i16>(start);
    keep(zones, count, "cameras of zones");
    if (!zones.raw) return;
    u64 at = start + sizeof *count;
    i16 sound = 0;
    for (; sound < *count; ++sound) {
        CameraZoneHead head;
        i16 first = 0;
        if (!m_level.at<u8>(at, sizeof head)) break;
        // Records differ in length and follow each other without gaps, so a head may begin at an
        // address that doesn't suit its type; hence the copy.
        std::memcpy(&head, m_level.at<u8>(at), sizeof head);
        // The sign doesn't affect the length: rule -3 takes as many bytes as rule 3.
        const u32 rule = u32(std::abs(head.rule));
        if (rule >= std::size(CameraRuleBytes) || CameraRuleBytes[rule] == NoCameraRule) break;
        const u64 bytes = sizeof head + u64(CameraRuleBytes[rule]);
        if (!m_level.at<u8>(at, bytes)) break;
        if (CameraRuleBytes[rule]) std::memcpy(&first, m_level.at<u8>(at + sizeof head), sizeof first);
        // For these rules the data after the head begins with the number of a checkpoint. As u32,
        // -1 becomes 4294967295 and fails the same test.
        if ((rule == CameraRulePath || rule == CameraRulePathWatch) && u32(first) >= m_level.header()->checkpointCount) break;
        at += bytes;
    }
    // If the third of 5 records is damaged, the count becomes 2. A negative count skips the loop
    // and becomes 0.
    if (sound < *count) m_leftOut.push_back("cameras of zones");
    *count = sound;
    keep(zones, m_roles.claim(start, at - start, WordRole::Checked), "cameras of zones");
}

// The first value tells how many follow, so it is read before the whole table can be claimed: a
// count of 10 claims 11 values.
bool WayGate::isObjectTable(ConsolePtr<i16> table) {
    const i16* const count = m_level.find(table);
    return count && *count >= 0 && claim(table, u64(*count) + 1);
}

bool WayGate::isMap(ConsolePtr<SpawnRecords> spawns) {
    const SpawnRecords* const records = claim(spawns);
    const MapRecord* const map = records && records->count ? claim(records->map) : nullptr;
    return map && map->maxX > map->minX && map->maxZ > map->minZ && map->width > 0 && map->height > 0;
}

// Each segment is followed by its points, and a segment without points ends the list and is
// claimed with it. The position grows with each step, so a list without such an end fails where
// the level stops.
bool WayGate::isFlight(ConsolePtr<FlightPath> flight) {
    const FlightPath* const path = claim(flight);
    const u64 start = path ? m_level.offsetOf(path->segments.raw) : LevelData::Nowhere;
    for (u64 at = start; const FlightSegment* const segment = m_level.at<FlightSegment>(at);) {
        if (segment->pointCount <= 0) return m_roles.claim(start, at + sizeof *segment - start, WordRole::Checked);
        at += sizeof *segment + sizeof(FlightPoint) * u64(segment->pointCount);
    }
    return false;
}

// Both lists need at least one point, since claim() gives null for a count of 0.
bool WayGate::isFlyIn(ConsolePtr<FlyInPath> pointer) {
    const FlyInPath* const path = claim(pointer);
    return path && path->eyeCount <= MostPoints && path->targetCount <= MostPoints && claim(path->eyes, path->eyeCount) &&
           claim(path->targets, path->targetCount);
}

void WayGate::pass() {
    LevelHeader& header = *m_level.header();
    passPaths(header.paths, header.pathCount, 3);
    passPaths(header.anglePaths, header.anglePathCount, 6);
    keep(header.objectTable, isObjectTable(header.objectTable), "table of objects");
    keep(header.spawns, isMap(header.spawns), "map");
    keep(header.flight, isFlight(header.flight), "flight");
    keep(header.flyIn, isFlyIn(reinterpret_cast<ConsolePtr<FlyInPath>&>(header.flyIn)), "flight to the start");
    for (ConsolePtr<void>* const place : {&header.podiumPlace, &header.bossMarker, &header.podiumSpawn})
        keep(*place, claim(reinterpret_cast<ConsolePtr<StartPosition>&>(*place)), "places of scenes");
    passCameraZones(header.cameraZones);
    passMovers(header.movers);
    passZones(header.zones);
    passZones(header.gates);
}
}  // namespace

void WayGate_Pass(const LevelData& level, WordRoles& roles, std::vector<std::string>& leftOut) { WayGate(level, roles, leftOut).pass(); }
