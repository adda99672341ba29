// Lets computer karts follow recorded laps in place of the track's own lanes.
#include "ap/lanes/lap_shape.h"
#include "ap/lanes/lap_store.h"
#include "ap/lanes/lap_track.h"
#include "ap/runtime/features.h"
#include "core/fatal.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/log.h"
#include "core/publisher_settings.h"
#include "core/settings.h"
#include "game/asks/recording.h"
#include "game/draw/hud/sanity_numbers.h"
#include "game/engine/fixed_math.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/random.h"
#include "game/world/hazards/added_objects.h"
#include "game/world/robot/robot.h"
#include "psx/console_space.h"
#include "states/asks.h"
#include "states/replay.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <map>
#include <numeric>
#include <utility>

using namespace ids;

namespace {
constexpr int Lanes = 3;

struct LaneMemory {  // the lanes that karts follow while recorded laps are in use; save states don't contain them
    struct {
        NavPath path;
        NavFrame frames[LapFile::MostNodes];
    } lanes[Lanes];
};

// begin clears all of this, while restore keeps level and seed so that it can repeat the draw. A
// level of -1 and a seed of 0 mean that nothing has been drawn since the last race start.
struct {
    bool isActive = false;
    i32 level = -1;
    u32 seed = 0;
    std::array<std::string, Lanes> names;  // who drove the lane's recorded lap; empty: the track's own lane
} s_lanes;

// Allocated when the first lane is installed and then kept for all later races, so the pointers
// that useRoom puts into the globals stay valid from race to race.
LaneMemory& memory() {
    static auto* const block = static_cast<LaneMemory*>(Arena_Alloc(sizeof(LaneMemory)));
    if (!block) Native_Fatal((std::string(Publisher::GameName) + " - Archipelago").c_str(), "Could not allocate the recorded AI lanes.");
    return *block;
}

// Mixes the clock with a call counter, so that calls within the same clock tick differ too. The
// result is never 0: a xorshift generator can't leave 0, and restore reads 0 as "no seed yet".
u32 newSeed() {
    constexpr u32 Usual = 625341585;
    static u32 calls;
    const auto now = std::chrono::steady_clock::now().time_since_epoch().count();
    const u32 seed = u32(now) ^ u32(now >> 32) * 0x85EBCA77u ^ calls++ * 0x9E3779B9u;
    return seed ? seed : Usual;
}

struct Choice {
    LapFileName file;
    std::string driver, build;
    std::size_t lap = 0, laps = 0, eligible = 0;
    std::vector<NavFrame> nodes;
    SeamResult seam;
};

// Returns the numbers from 0 to count - 1 in random order. One seed is passed by reference through
// all shuffles of a draw, so adding or moving a shuffle changes which laps a given seed picks.
std::vector<std::size_t> shuffled(std::size_t count, u32& seed) {
    std::vector<i32> order(count);
    std::iota(order.begin(), order.end(), 0);
    Shuffle_Xorshift(order, seed);
    return {order.begin(), order.end()};
}

// Picks a closed lap of the file at random, because karts would jump at the end of an open one. Empty: the file has none or is damaged.
std::optional<Choice> readChoice(const LapPool::Entry& entry, u32& seed) {
    LapFile file;
    const std::string path = entry.file.path();
    if (const LapFileResult result = NavRec_LoadFile(path, file); result != LapFileResult::Ok) {
        ApLog_Print("[AP NAVREC] load: rejecting \"%s\": %s\n", path.c_str(), LapFileResult_Text(result));
        return {};
    }
    Choice choice{.file = entry.file, .driver = file.driver, .build = file.build, .lap = 0, .laps = file.laps.size(), .eligible = 0, .nodes = {}, .seam = {}};
    for (const std::size_t lap : shuffled(file.laps.size(), seed)) {
        std::vector<NavFrame>& nodes = file.laps[lap].nodes;
        NavPath_SegmentLengths(nodes);
        // Works on the nodes in place, so the lap that is kept already has its seam closed.
        const SeamResult seam = NavPath_CloseSeam(nodes, true);
        if (!NavPath_IsClosedLoop(nodes) || seam.status != SeamResult::Closed) continue;
        // The first closed lap in the shuffled order wins; the loop goes on only to count the
        // others. With the order 2, 0, 1 and laps 0 and 1 closed, lap 0 is taken and `eligible`
        // ends at 2.
        if (choice.eligible++) continue;
        choice.lap = lap;
        choice.seam = seam;
        choice.nodes = std::move(nodes);
    }
    if (choice.eligible) return choice;
    ApLog_Print("[AP NAVREC] load: \"%s\" holds no closed lap with a smooth finish seam; skipping it\n", path.c_str());
    return {};
}

// Sorts the recordings: first one of each driver, then a second one of each, and so on. So the lanes come from as many drivers as possible.
std::vector<const LapPool::Entry*> inTurns(const LapPool& pool, u32& seed) {
    std::map<std::string, std::vector<const LapPool::Entry*>> byDriver;
    // Shuffling before grouping gives each driver's recordings a random order of their own. The
    // pointers refer to `pool.entries`, so the pool must outlive the result.
    for (const std::size_t i : shuffled(pool.entries.size(), seed)) byDriver[pool.entries[i].driver].push_back(&pool.entries[i]);
    std::vector<std::vector<const LapPool::Entry*>*> drivers;
    for (auto& [name, entries] : byDriver) drivers.push_back(&entries);
    const std::vector<std::size_t> order = shuffled(drivers.size(), seed);
    std::vector<const LapPool::Entry*> turns;
    // Each round takes one more recording from each driver who still has one. With three files by
    // A and one by B, the result is A B A A or B A A A.
    for (std::size_t round = 0; turns.size() < pool.entries.size(); ++round)
        for (const std::size_t driver : order)
            if (round < drivers[driver]->size()) turns.push_back((*drivers[driver])[round]);
    return turns;
}

std::vector<Choice> choose(const LapTrack& track, u32 seed) {
    // Limits how many files are read in full, including those that readChoice rejects.
    constexpr u32 MostReads = 24;
    const std::optional<std::string> name = g_settings.navOnlyMine ? std::optional(NavRec_DriverName()) : std::nullopt;
    ApLog_Print("[AP NAVREC] pool for level %d: Only My Recordings %s\n", track.level, !name ? "off" : name->empty() ? "on (no driver name)" : "on");
    const LapPool pool = NavRec_ScanPool(track, name);
    std::vector<Choice> chosen;
    if (!pool.files) return chosen;
    if (pool.entries.empty()) {
        ApLog_Print("[AP NAVREC] no matching recording on level %d (%u file(s) skipped)\n", track.level, pool.skipped);
        return chosen;
    }
    // The shuffles change `seed`, so the value for the log is kept here. The caller's seed was
    // passed by value and stays the same, which lets restore repeat the draw.
    const u32 first = seed;
    u32 reads = 0;
    std::map<std::string, int> drivers;
    for (const LapPool::Entry& entry : pool.entries) drivers[entry.driver] = 0;
    for (const LapPool::Entry* const entry : inTurns(pool, seed)) {
        if (chosen.size() == Lanes || reads == MostReads) break;
        // Without repeats, a driver gets one lane at most. A rejected file leaves the driver's
        // count at 0, so the next recording of that driver is still tried. Files passed over here
        // don't use up a read.
        if (!g_settings.navRepeatLaps && drivers[entry->driver]) continue;
        ++reads;
        if (auto choice = readChoice(*entry, seed)) {
            ++drivers[entry->driver];
            chosen.push_back(std::move(*choice));
        }
    }
    ApLog_Print("[AP NAVREC] pool for level %d: %u file(s) from %u contributor(s), %u skipped by header; seed %08x picked %u, %u full read(s)\n", track.level,
                pool.files, u32(drivers.size()), pool.skipped, first, u32(chosen.size()), reads);
    if (chosen.empty()) ApLog_Print("[AP NAVREC] no usable recording for level %d\n", track.level);
    return chosen;
}

// Sets how steep the lane is at each node, because computer karts lean and change their speed accordingly.
void setSlopes(std::vector<NavFrame>& nodes) {
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        const NavFrame& next = nodes[(i + 1) % nodes.size()];
        // The lower limit of 1 keeps the second argument positive for a node whose length is 0.
        // Both bytes wrap: a slope of -3 is stored as 253, and the pitch is then 3.
        const i32 slope = Math_Atan2(next.position.y - nodes[i].position.y, std::max<i32>(nodes[i].airLength, 1)) >> 4;
        nodes[i].slope = u8(slope);
        nodes[i].pitch = u8(-slope);
    }
}

// Marks the nodes near crates and other objects, so that computer karts touch these objects.
void markObjects(std::vector<NavFrame>& nodes, std::span<const InstanceDef> objects) {
    // Half the side of a box, not a radius: an object 399 units off on all three axes counts, one
    // 400 off on a single axis doesn't. Bits are only added, so installLane can go through one
    // list after the other.
    constexpr i32 Near = 400;
    for (NavFrame& node : nodes)
        if (std::ranges::any_of(objects, [&](const InstanceDef& object) {
                const SVec3 &a = object.position, &b = node.position;
                return object.model && object.model->id >= 0 && std::abs(a.x - b.x) < Near && std::abs(a.y - b.y) < Near && std::abs(a.z - b.z) < Near;
            }))
            node.extra |= NavExtra::TestInstances;
}

std::span<const InstanceDef> objectsOfLevel() {
    const LevelHeader* const level = Game().level;
    const InstanceDef* const all = level ? Level_Part(level, level->instances, level->instanceCount) : nullptr;
    return {all, all ? level->instanceCount : 0};
}

void useRoom(int lane) {
    auto& room = memory().lanes[lane];
    // The end follows from the frame count, so callers must fill path.frameCount first. Header and
    // first frame are switched together, or they would describe different lanes.
    room.path.end = room.frames + room.path.frameCount;
    Globals().navHeader[lane] = &room.path;
    Globals().navFirstFrame[lane] = room.frames;
}

void installLane(int lane, Choice& choice) {
    setSlopes(choice.nodes);
    markObjects(choice.nodes, objectsOfLevel());
    markObjects(choice.nodes, AddedObjects_All());
    auto& room = memory().lanes[lane];
    room = {};
    room.path.magic = NavMagic;
    room.path.frameCount = i16(choice.nodes.size());
    std::ranges::copy(choice.nodes, room.frames);
    useRoom(lane);
    // An empty name would mean the track's own lane, and drawNames would then draw no label.
    s_lanes.names[std::size_t(lane)] = choice.driver.empty() ? "(anonymous)" : choice.driver;
    const u32 crates = u32(std::ranges::count_if(choice.nodes, [](const NavFrame& node) { return node.extra & NavExtra::TestInstances; }));
    ApLog_Print(
        "[AP NAVREC] lane %d: \"%s\" driver \"%s\" lap %d of %u (%u eligible), client %s; seam closed (sideways %.0f, height %.0f, along %.0f, window %u); "
        "crate bit on %u of %u node(s)\n",
        lane, choice.file.path().c_str(), s_lanes.names[std::size_t(lane)].c_str(), int(choice.lap + 1), u32(choice.laps), u32(choice.eligible),
        choice.build.c_str(), choice.seam.sideways, choice.seam.height, choice.seam.along, u32(choice.seam.blend), crates, u32(choice.nodes.size()));
}

// Keeps the track's own lane with this number, without its branches to the first `recorded` lanes, which now are recorded laps.
void keepOwnLane(int lane, std::size_t recorded) {
    constexpr u16 NoBranch = 0xFFFF;
    // The bits above the lowest ten hold the number of the lane that a branch leads to. With one
    // recorded lane, 0x0005 leads to lane 0 and is closed, while 0x0405 leads to lane 1 and stays.
    // NoBranch gives 63, so it is left alone and not counted.
    constexpr int FrameBits = 10;
    const NavPath* const path = Globals().navHeader[lane];
    if (!path) return ApLog_Print("[AP NAVREC] lane %d: the track has no line here; left as the level set it up\n", lane);
    auto& room = memory().lanes[lane];
    u32 closed = 0;
    // The branches are closed in a copy. It fits into the room because installLanes has already
    // refused levels with longer lanes.
    room.path = *path;
    std::copy_n(Globals().navFirstFrame[lane].get(), path->frameCount, room.frames);
    for (NavFrame& frame : std::span(room.frames, std::size_t(path->frameCount))) {
        if (std::size_t(frame.branch >> FrameBits) >= recorded) continue;
        frame.branch = NoBranch;
        ++closed;
    }
    useRoom(lane);
    ApLog_Print("[AP NAVREC] lane %d: the track's own line, %u node(s), %u lane change(s) onto a recorded lane off\n", lane, u32(room.path.frameCount), closed);
}

bool hasLongLane(i32 level) {
    const auto isLong = [](const auto& path) { return path && path->frameCount > i32(LapFile::MostNodes); };
    if (std::none_of(std::begin(Globals().navHeader), std::end(Globals().navHeader), isLong)) return false;
    ApLog_Print("[AP NAVREC] level %d has a nav lane longer than %d nodes; recorded lanes stay off\n", level, int(LapFile::MostNodes));
    return true;
}

bool mayUse(const GameState& game) {
    constexpr u32 Others = GameMode::NoHudMask | GameMode::Battle | GameMode::Crystal | GameMode::TimeTrial | GameMode::Relic;
    const bool isWanted = g_settings.navUseRecorded && game.aiCount && game.overlayIndex == Overlay::Race && !(game.gameMode & Others) && !game.demoMode;
    if (!isWanted || !Recording_LeavesPads() || Replay_IsActive()) return false;
    // Comes last because a refusal is logged: the line appears only for races that would otherwise
    // have used recorded laps.
    if (LapTrack_HasIdentity()) return true;
    ApLog_WriteLine("[AP NAVREC] recorded lanes disabled for this load: the served custom track supplies no navigation identity; the level's own lanes stay\n");
    return false;
}

bool installLanes(const GameState& game) {
    if (hasLongLane(game.levelId)) return false;
    std::vector<Choice> chosen = choose(LapTrack_OfRace(game), s_lanes.seed);
    if (chosen.empty()) return false;
    s_lanes.isActive = true;
    // Recorded laps fill the lanes from 0 upwards. keepOwnLane relies on this: each lane number
    // below chosen.size() is a recorded lap.
    for (int lane = 0; lane < Lanes; ++lane)
        if (std::size_t(lane) < chosen.size())
            installLane(lane, chosen[std::size_t(lane)]);
        else
            keepOwnLane(lane, chosen.size());
    return true;
}

void begin(GameState& game) {
    s_lanes = {};
    if (!mayUse(game)) return;
    s_lanes.level = game.levelId;
    s_lanes.seed = newSeed();
    // If no laps were found, level and seed stay set, so a later restore on this level draws with
    // the same seed.
    if (!installLanes(game)) return;
    for (const Ptr<Driver> driver : game.drivers)
        if (driver && (driver->kartFlags & KartFlag::ComputerDriven)) Robot_StartOnLane(*driver);
}

// Save states don't contain the lanes, so laps are chosen again. On the level of the last race these are normally the same laps.
void restore(GameState& game) {
    s_lanes.isActive = false;
    s_lanes.names = {};
    if (!mayUse(game)) return;
    // The exchange stands first so that the new level is stored in any case. The seed is 0 if the
    // last race start was not allowed to use recorded laps.
    if (std::exchange(s_lanes.level, game.levelId) != game.levelId || !s_lanes.seed) s_lanes.seed = newSeed();
    if (installLanes(game)) Nav_RestoreBotsToLanes();
}

// For each recorded lap, draws the name of its driver over one kart that follows the lap.
void drawNames(GameState& game) {
    constexpr i32 Above = 75;
    if (!s_lanes.isActive || game.playerCount != 1 || (game.gameMode & (GameMode::AnyPause | GameMode::RaceOver | GameMode::StartIntro))) return;
    bool isNamed[Lanes] = {};
    for (const Ptr<Driver> slot : game.drivers) {
        const Driver* const driver = slot;
        if (!driver || !(driver->kartFlags & KartFlag::ComputerDriven) || driver->navPath >= Lanes) continue;
        const std::string& name = s_lanes.names[driver->navPath];
        // The first kart in slot order gets the label and marks its lane, so a second kart on that
        // lane gets none. The track's own lanes have an empty name and stay without a label.
        if (name.empty() || std::exchange(isNamed[driver->navPath], true)) continue;
        const LVec3& at = driver->position;
        // The height is added after the shift, so it is in the label's units: a kart at y 25600
        // gets its label at 100 + 75 = 175.
        World_DrawLabel(game.viewRecords[0], {at.x >> 8, (at.y >> 8) + Above, at.z >> 8}, name.c_str());
    }
}
}  // namespace

extern const ApFeature ApRecordedLanes{.raceStart = begin, .stateRestored = restore, .draw = drawNames};

// Also true when just one lane is a recorded lap and the others are the track's own.
bool RecordedLanes_AreDriven() { return s_lanes.isActive; }
