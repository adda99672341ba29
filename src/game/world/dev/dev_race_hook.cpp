// Carries out the settings of developers' races.
#include "core/dev_dump.h"
#include "core/dev_race.h"
#include "core/dev_switches.h"
#include "core/dev_tools.h"
#include "core/fatal.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "core/settings.h"
#include "core/version.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/cards/progress.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/race_time.h"
#include "game/world/collision/coll.h"
#include "game/world/dev/dev_pad.h"
#include "game/world/dev/dev_ram_test.h"
#include "game/world/dev/dev_trace.h"
#include "game/world/dev/random_player.h"
#include "game/world/dev/state_hash.h"
#include "game/world/kart/kart_states.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/race/checkpoints.h"
#include "game/world/race/race_laps.h"
#include "game/world/race/track_list.h"
#include "game/world/race/track_names.h"
#include "game/world/weapons/mask.h"
#include "platform/plat.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <numeric>

using namespace ids;

namespace {
using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;
// A null or empty path gives an empty File, just like a file that can't be opened, so callers need
// a single test. The file closes itself at the end of its scope.
File openFile(const char* path, const char* mode) {
    return {path && *path ? Plat_Open(path, mode) : nullptr, [](std::FILE* file) { return file ? std::fclose(file) : 0; }};
}

// Counts the calls of DevRace_Hook, pauses included. The driver dump and the trace get the same
// number, so their rows can be matched.
int s_frame;

bool clockRuns(const GameState& game) {
    return game.startCountdown <= 0 && !(game.gameMode & (GameMode::AnyPause | GameMode::Freeze | GameMode::RaceOver | GameMode::StartIntro));
}

// Adds up ticks while the clock runs and converts the sum, so that rounding errors don't pile up.
// A countdown sets the time back to 0, which tells the autopilots in dev_pad.cpp to begin anew.
// Without a racing driver the time stands still.
void countTime(DevRaceSettings& dev, const GameState& game, const Driver* player) {
    static i32 ticks;
    if (!player) return;
    if (game.startCountdown > 0) ticks = 0;
    if (clockRuns(game)) ticks += game.frameTicks;
    // Multiplied in 64 bits, because a long race would overflow 32.
    dev.raceMs = int(i64(ticks) * 1000 / TicksPerSecond);
}

void noteSample(const DevRaceSettings& dev, const Driver& d) {
    // Positions are cut to whole units, speeds keep their fraction bits. The ground flag is
    // inverted: 1 means in the air.
    DevDump_AddKartSample({dev.raceMs, d.position.x >> 8, d.position.y >> 8, d.position.z >> 8, d.speed, d.velocity.x, d.velocity.y, d.velocity.z, d.reserves,
                           i32(!(d.kartFlags & KartFlag::OnGround)), d.kartState, d.headingYaw & 4095, i32(d.collisionFlags)});
}

struct ProbePlace {
    int lane, node, offset;
    i32 x, y, z;
};
struct ProbeCounts {
    int probes, withoutGround, withoutSphere;
};

// Looks for ground at one place in two ways, with a vertical line and with a sphere, and writes
// both answers in one row. A miss of the line writes 0 for height, flags and terrain, so `hit` is
// needed to tell it from ground at height 0.
void probe(std::FILE* out, const ProbePlace& p, ProbeCounts& counts) {
    constexpr i32 Radius = 25;
    const CollQuery& line = Coll_SearchColumn({p.x, p.y, p.z}, {.above = 128, .below = 256, .excluded = 0});
    const bool hit = line.quadHits;
    const int y = hit ? line.hitPoint.y : 0, flags = hit ? line.hitQuad->quadFlags : 0, terrain = hit ? line.hitQuad->terrain : 0;
    // Raised by 25 units, so that the sphere's lower edge begins at the height of the probe.
    SVec3 ground = {i16(p.x), i16(p.y + Radius), i16(p.z)};
    const bool sphere = Coll_FindGroundBelow(ground);
    std::fprintf(out, "%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d\n", p.lane, p.node, p.offset, p.x, p.y, p.z, hit, y, flags, terrain, sphere);
    ++counts.probes;
    counts.withoutGround += !hit;
    counts.withoutSphere += !sphere;
}

void probeFile(std::FILE* in, std::FILE* out, ProbeCounts& counts) {
    ProbePlace p = {};
    // The node column numbers the points of the file here; lane and offset stay 0. Reading ends at
    // the first incomplete point.
    for (; std::fscanf(in, "%d %d %d", &p.x, &p.y, &p.z) == 3; ++p.node) probe(out, p, counts);
}

void probeLane(const LevelHeader* level, int lane, std::FILE* out, ProbeCounts& counts) {
    // From -1024 to 1024 in steps of 64 makes 33 probes across the lane at each point.
    constexpr int Side = 1024, Step = 64;
    const ConsolePtr<NavPath>* const lanes = Level_Part(level, level->lanes, 3);
    const NavPath* const path = lanes ? Level_Part(level, lanes[lane]) : nullptr;
    if (!path || path->magic != NavMagic || path->frameCount < 1) return;
    const auto* const frames = reinterpret_cast<const NavFrame*>(path + 1);
    // Checks the whole array of points before the first one is read.
    if (!Level_Pointer(level, PsxSpace_ToConsole(frames), std::size_t(path->frameCount) * sizeof *frames)) return;
    for (int node = 0; node < path->frameCount; ++node) {
        // The last point takes its direction from the first, as the lane is a loop.
        const SVec3 &at = frames[node].position, &next = frames[(node + 1) % path->frameCount].position;
        const i32 dx = next.x - at.x, dz = next.z - at.z, length = Math_LengthFixed(dx, 0, dz);
        // Steps sideways along the lane's direction turned by 90 degrees: for a lane that runs
        // along z, an offset of 64 changes x by -64. Two points at the same place have no
        // direction; they are skipped, which also avoids a division by 0.
        for (int offset = -Side; length && offset <= Side; offset += Step)
            probe(out, {lane, node, offset, at.x - dz * offset / length, at.y, at.z + dx * offset / length}, counts);
    }
}

void probeCollision(const GameState& game) {
    static bool done;
    const char* const path = DevEnv_Value("VEK_DEV_COLL_PROBE");
    // Waits until the level, its lanes and its collision mesh are there, even if the places come
    // from a file.
    if (done || !path || (game.gameMode & GameMode::AnyPause) || !game.level || !game.level->lanes || !Coll_LevelMesh()) return;
    // Set before the files are opened, so a path that can't be written isn't tried again in each
    // frame.
    done = true;
    const File out = openFile(path, "w"), in = openFile(DevEnv_Value("VEK_DEV_COLL_PROBE_IN"), "r");
    if (!out) return;
    std::fputs("lane,node,offset,x,y,z,hit,hitY,flags,terrain,sphere\n", out.get());
    ProbeCounts counts = {};
    if (in)
        probeFile(in.get(), out.get(), counts);
    else
        for (int lane = 0; lane < 3; ++lane) probeLane(game.level, lane, out.get(), counts);
    NativeLog_Print("[VEK Dev] collision probe: %d probes, %d without ground under the line search, %d under the sphere sweep, written to %s\n", counts.probes,
                    counts.withoutGround, counts.withoutSphere, path);
}

void dumpModels(const GameState& game) {
    constexpr u32 Slots = 227;
    // Remembers the last level only; coming back to a level after another one adds its models
    // again.
    static i32 dumped = -1;
    const char* const path = DevEnv_Value("VEK_DEV_MODEL_DUMP");
    if (!path || dumped == game.levelId) return;
    dumped = game.levelId;
    const File out = openFile(path, "a");
    if (!out) return;
    std::fprintf(out.get(), "# level %d\n", game.levelId);
    // Empty slots are left out. The format prints 16 characters of a name at most, so a name that
    // fills its field needs no terminator.
    for (u32 slot = 0; slot < Slots; ++slot)
        if (const ModelRecord* const model = game.modelTable[slot]) std::fprintf(out.get(), "%u %.16s\n", slot, model->name);
}

// If the program began with a single race of the adventure, the adventure goes on in the hub with the level's warp pad.
void rememberHub(const DevRaceSettings& dev, const GameState& game) {
    // by level: the hub with the level's warp pad, counted from Prism Hollow; -1: none
    static constexpr i8 HubOfLevel[] = {2, 3, 3, 1, 2, 2, 1, 4, 1, 1, 4, 4, 3, 4, 2, 3, 0, 0, 4, 2, -1, 1, -1, 3, -1};
    const i32 level = game.levelId;
    // true: the program began in a hub, and the way from there into a race sets `hubLevel`
    const bool hasPad = (dev.race & ~ReverseRace) >= Level::PrismHollow;
    // The unsigned comparison also rejects a negative level before it is used as an index.
    if (!dev.adventure || hasPad || dev.cupMode || u32(level) >= std::size(HubOfLevel) || HubOfLevel[level] < 0) return;
    Progress_Adventure().hubLevel = i16(Level::PrismHollow + HubOfLevel[level]);
}

// Puts the kart back in every frame for the first 2000 ms, so it can't roll away. The race time is
// 0 during the countdown, so it is held there as well. The values are whole units and an angle, in
// the form that DevRace_WriteWhereFile writes.
void warp(const DevRaceSettings& dev, Driver& d) {
    constexpr int WarpMs = 2000;
    if (!dev.warp || dev.raceMs >= WarpMs) return;
    const int* const w = dev.warpValues;
    d.position = d.previousPosition = {w[0] * 256, w[1] * 256, w[2] * 256};
    d.rotation.y = i16(w[3] & 4095);
    Kart_StopMotion(d);
}

void boost(const DevRaceSettings& dev, Driver& d) {
    static bool done;
    const char* const value = DevEnv_Value("VEK_DEV_BOOST");
    int at = 0, amount = 0, kind = 0;
    // Nothing happens unless all three numbers are there. %i also reads the kind in hexadecimal,
    // so "5000:960:0x10" gives a kind of 16.
    if (done || !value || std::sscanf(value, "%d:%d:%i", &at, &amount, &kind) != 3 || dev.raceMs < at) return;
    done = true;
    Kart_AddTurbo(&d, amount, TurboFlag::UpToAmount, kind);
}

// Tests the masks' music: gives players a mask at three moments of a battle, and logs when a mask's song begins or ends.
void testMasks(const DevRaceSettings& dev, const GameState& game) {
    static constexpr int At[] = {2000, 5000, 8000};
    static std::size_t given;
    static u32 logged;
    static const bool wanted = DevEnv_Number("VEK_DEV_MASK", 0) != 0;
    if (!wanted || !(game.gameMode & GameMode::Battle) || (game.gameMode & GameMode::RaceOver)) return;
    if (given < std::size(At) && dev.raceMs >= At[given]) {
        // The second of the three masks goes to the second player if there are exactly two; the
        // others go to the first.
        const int player = given == 1 && game.playerCount == 2;
        if (Driver* const driver = game.drivers[player]) Kart_BirthMaskWeapon(driver, true);
        ++given;
    }
    const u32 songs = game.gameMode & (GameMode::SongHelperMask | GameMode::SongVillainMask);
    // Logged on a change only; 00000000 means that the song has ended.
    if (songs != logged) NativeLog_Print("[VEK Dev] mask music %08x at %d ms\n", songs, dev.raceMs);
    logged = songs;
}

void dumpDrivers(const DevRaceSettings& dev, const GameState& game) {
    constexpr std::size_t RecordSize = 1592;
    // Opened at the first call and kept open, so that all frames go into one file.
    static const File out = openFile(dev.driverDumpFile, "wb");
    if (!out) return;
    static constexpr char none[RecordSize] = {};
    std::fwrite(&s_frame, 1, 4, out.get());
    // Missing drivers are written as zeros, so each frame takes the same number of bytes and can
    // be found by its position. Driver must not be smaller than RecordSize.
    for (const Ptr<Driver> driver : game.drivers) std::fwrite(driver ? static_cast<const void*>(driver.get()) : none, 1, RecordSize, out.get());
}

void writeResults(const DevRaceSettings& dev, const GameState& game) {
    static bool done;
    // Writes a single table, in the first frame whose race time reaches resultsAtMs.
    if (done || !dev.resultsFile || dev.raceMs < dev.resultsAtMs) return;
    done = true;
    const File out = openFile(dev.resultsFile, "w");
    if (!out) return;
    std::fputs("driver,raceMS,rank,lap,distanceToFinish,trackLength\n", out.get());
    for (const Ptr<Driver> d : game.drivers)
        if (d)
            std::fprintf(out.get(), "%d,%d,%d,%d,%u,%d\n", d->driverId, dev.raceMs, d->rank, d->lapIndex, u32(d->distanceToFinish),
                         Track_LapLength(game.level));
}

void writeGhost(const DevRaceSettings& dev) {
    static bool done;
    const GhostRecorder& ghost = Ghost_Recorder();
    // Waits for a tape that has content and is no longer being recorded, so that no half-finished
    // ghost is written.
    if (done || !dev.ghostOut || !ghost.tape || ghost.recording || ghost.tape->length == 0) return;
    done = true;
    if (const File out = openFile(dev.ghostOut, "wb")) std::fwrite(ghost.tape.get(), 1, GhostTapeSize, out.get());
}

constexpr int ResultFrames = 60;  // frames that `followList` and `exitAfterRace` wait after a race

// Writes a line with the cup, the index of its race, the seats of the first three (-1: nobody) and the points of all seats.
void writePodium(DevRaceSettings& dev, const GameState& game) {
    // followList calls this in each frame after a cup's last race; the flag makes it one line for
    // each cup. It is cleared before the file is opened, so a failure isn't repeated.
    if (!dev.podiumPending) return;
    dev.podiumPending = false;
    const File out = openFile(dev.podiumFile, "a");
    if (!out) return;
    int seats[8];
    std::iota(std::begin(seats), std::end(seats), 0);
    // Seats with equal points keep their order: 9, 12 and 9 points give the seats 1, 0, 2.
    std::stable_sort(std::begin(seats), std::end(seats), [&](int a, int b) { return game.cupPoints[a] > game.cupPoints[b]; });
    std::fprintf(out.get(), "%d,%d", game.cupId, game.cupRaceIndex);
    for (int place = 0; place < 3; ++place) std::fprintf(out.get(), ",%d", game.drivers[seats[place]] ? seats[place] : -1);
    for (const i32 points : game.cupPoints) std::fprintf(out.get(), ",%d", points);
    std::fputc('\n', out.get());
}

// Takes the next cup without checking that there is one; hasMoreRaces has to be asked first. The
// points and the race index are cleared before the load, or the new cup would begin with the old
// score.
void startNextCup(DevRaceSettings& dev, GameState& game) {
    game.cupId = dev.cups[dev.nextCup++];
    game.cupRaceIndex = 0;
    std::fill(std::begin(game.cupPoints), std::end(game.cupPoints), 0);
    dev.podiumPending = true;
    ApLevel_RequestLoad(TrackList_GemCupLevel(game.cupId, 0));
}

void startNextRace(DevRaceSettings& dev) {
    const int next = dev.races[dev.nextRace++];
    GameGlobals& g = Globals();
    (next & ReverseRace ? g.pendingModeSet : g.pendingModeClear) |= GameMode::Relic;
    // The flag shares the number with the level and has to be removed before loading.
    ApLevel_RequestLoad(next & ~ReverseRace);
}

bool isCupOver(const GameState& game) { return game.cupRaceIndex + 1 >= RacesOfCup; }
// In cup mode there is more to come while the current cup still has races or another cup is in the
// list; otherwise the list of single races decides.
bool hasMoreRaces(const DevRaceSettings& dev, const GameState& game) {
    return dev.cupMode ? !isCupOver(game) || dev.nextCup < dev.cups.size() : dev.adventure && dev.nextRace < dev.races.size();
}

// Starts the next cup or single race. Within a cup, confirming the results starts the next race; the autopilot does that.
void followList(DevRaceSettings& dev, GameState& game) {
    static int waited;
    // Nothing is done while a load is under way, so a race isn't requested twice.
    if (!dev.adventure || !(game.gameMode & GameMode::RaceOver) || Globals().loadStep != LoadStep::None) return;
    if (dev.cupMode && isCupOver(game)) writePodium(dev, game);
    // The order matters: `waited` grows only if the other conditions allow a start, so the 60
    // frames count without the time in which a menu is open.
    if (!hasMoreRaces(dev, game) || (dev.cupMode && !isCupOver(game)) || Globals().activeMenu || ++waited < ResultFrames) return;
    waited = 0;
    game.lapCount = i8(dev.laps > 0 ? dev.laps : 3);
    if (dev.cupMode)
        startNextCup(dev, game);
    else
        startNextRace(dev);
}

void exitAfterRace(const DevRaceSettings& dev, const GameState& game) {
    static int over;
    if (!dev.exitAfterRace || hasMoreRaces(dev, game)) return;
    // Counts frames in a row; a frame in which the race isn't over begins the count again.
    over = game.gameMode & GameMode::RaceOver ? over + 1 : 0;
    if (over < ResultFrames) return;
    for (const Ptr<Driver> d : game.driversByRank)
        if (d) NativeLog_Print("[VEK Dev] place %d: driver %d, %d laps, %s\n", d->rank + 1, d->driverId, d->lapIndex, Time_FormatRaceTime(d->raceTime));
    Dev_EndProgram();
}
}  // namespace

// The exit code is 0 only if each script saw its screens and the random player isn't stuck. The
// scripts are asked first, so their missing screens are logged in either case.
void Dev_EndProgram() {
    ArenaPeaks_Report();
    const bool isFine = DevPad_SawAllScreens() && !RandomPlayer_IsStuck();
    App_End(isFine ? 0 : 1);
}

// Runs once per frame. The kart's sample, the warp and the boost come before countTime and so see
// the race time of the frame before; the steps after it see the new one. Results and dumps are
// written before followList can request another level, and exitAfterRace comes last, so the final
// frame is recorded too.
void DevRace_Hook() {
    DevRaceSettings& dev = DevEnv_RaceSettings();
    GameState& game = Game();
    Driver* const player = DevPad_RacingDriver(0);
    if (player) {
        noteSample(dev, *player);
        probeCollision(game);
        dumpModels(game);
        warp(dev, *player);
        boost(dev, *player);
        rememberHub(dev, game);
    }
    countTime(dev, game, player);
    if (player) testMasks(dev, game);
    if (player && clockRuns(game)) RamTest_Step(dev, game, *player);
    dumpDrivers(dev, game);
    if (player) writeResults(dev, game);
    writeGhost(dev);
    DevTrace_WriteRow(s_frame, dev.raceMs, game, player);
    StateHash_WriteRow();
    followList(dev, game);
    exitAfterRace(dev, game);
    ++s_frame;
}

void DevRace_WriteWhereFile(const char* path) {
    const File out = openFile(path, "w");
    if (!out) return;
    const GameState& game = Game();
    std::fprintf(out.get(), "version=%s\n", NativeVersion);
    std::fprintf(out.get(), "level=%d players=%d gameMode1=0x%08x\n", game.levelId, game.playerCount, game.gameMode);
    if (const char* const pin = game.level ? CustomTrack_Pin() : nullptr)
        std::fprintf(out.get(), "VEK_DEV_CUSTOM=%s\ntrack_title=%s\n", pin, TrackNames_Title(-1));
    // Can be set as it is to return to this place. The fraction bits are dropped, so the kart may
    // come back up to one unit away.
    if (const Driver* const d = game.drivers[0])
        std::fprintf(out.get(), "VEK_DEV_WARP=%d,%d,%d,%d\n", d->position.x >> 8, d->position.y >> 8, d->position.z >> 8, d->headingYaw);
    const CameraView& view = game.viewRecords[0];
    std::fprintf(out.get(), "camera pos=%d,%d,%d rot=%d,%d,%d\n", view.position.x, view.position.y, view.position.z, view.angles.x, view.angles.y,
                 view.angles.z);
    const Settings& s = g_settings;
    std::fprintf(out.get(), "camera_far=%d aspect_ratio=%d increase_draw_distance=%d render_scale=%d pgeo=%d window=%dx%d\n", s.cameraFar, s.aspectRatio,
                 s.increaseDrawDistance, s.renderScale, s.preciseGeometry, s.windowWidth, s.windowHeight);
}
