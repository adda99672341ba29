/*
 * Keeps the one custom track that stands in for a level of the game, and fits the level to it as
 * it loads. A race chosen by the player and a race of a seed enter through different setters, but
 * both go through `activate`, which fills the shared `s_active`. While the game is on the replaced
 * level, `CustomTrack_LevelFile` hands out the package's files; the load functions then adjust the
 * loaded level and copy the laps into the game. A second track is refused until
 * `ActiveTrack_Clear` has run, and the load of another level clears the track too.
 */
#include "tracks/runtime/active_track.h"

#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/level.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "core/suspect.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/fixed_math.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/world/race/checkpoints.h"
#include "game/world/race/recording_identity.h"
#include "tracks/runtime/package_modes.h"
#include "tracks/runtime/race_clock.h"
#include "tracks/store/builtin_packages.h"

#include <algorithm>
#include <utility>

using namespace ids;

namespace {
constexpr i32 LastRaceLevel = 17, MostLaps = 7, FilesOfLevel = 8;

// `package` decides whether a track is active; without one, the level is -1 and the laps are 0. A
// package with `ModeKind::None` belongs to a seed, which `ofSeed` records.
struct ActiveTrack {
    PackageHolder package;
    i32 level = -1, modeKind = ModeKind::None, laps = 0;
    bool ofSeed = false;
    // Survives `ActiveTrack_Clear`, so two activations can be told apart even if they use the same
    // package and level.
    u64 activations = 0;
    std::optional<TrackMusicKey> musicKey = {};
    i32 musicLevel = -1;
    TrackLabel label = {};

    bool isOn(i32 where) const { return package && level == where; }
} s_active;

bool refuse(std::string* refusal, const char* why) {
    if (refusal) *refusal = why;
    return false;
}

// All refusals come before the first change, so a failed call leaves `s_active` as it was. The
// laps are read while `package` still holds the package, as it is moved away afterwards; 0 laps
// means failure, with the reason left to `VerifiedPackage_ReadLaps`.
bool activate(PackageHolder package, i32 level, i32 modeKind, std::string* refusal) {
    if (!package || s_active.package) return refuse(refusal, package ? "Another track is being raced" : "No structurally verified offline package");
    if (level < 0 || level > LastRaceLevel) return refuse(refusal, "No track of the game to take the place of");
    const i32 laps = VerifiedPackage_ReadLaps(*package, refusal);
    if (!laps) return false;
    // Replaces the whole state: music key, music level and label fall back to their defaults.
    // Their setters therefore have to be called after the activation, not before.
    s_active = {std::move(package), level, modeKind, laps, modeKind == ModeKind::None, s_active.activations + 1};
    RaceClock_Begin();
    return true;
}
}  // namespace

// The file check comes first, since the other answers are read from the same report. An arcade
// race has to pass `LevelReport_IsRaceReady`; time trials and relic races have to pass
// `LevelReport_IsLapReady`, and a relic race also needs a level file without time crates of its
// own.
bool VerifiedPackage_CheckModeKind(const VerifiedPackage& package, i32 modeKind, std::string* refusal) {
    if (!package.report.filesPassed) return refuse(refusal, "No structurally verified offline package");
    if (modeKind == ModeKind::RelicRace && package.report.counts.timeCrates) return refuse(refusal, "Track fill requires a LEV without time crates");
    return modeKind == ModeKind::Arcade ? LevelReport_IsRaceReady(&package.report, refusal) : LevelReport_IsLapReady(&package.report, refusal);
}

bool ActiveTrack_Set(PackageHolder package, i32 level, i32 modeKind, std::string* refusal) {
    // Keeps out `ModeKind::None`, which `activate` would take as the sign of a seed's track. A
    // null package passes the next line and is refused by `activate`.
    if (modeKind < ModeKind::Arcade || modeKind > ModeKind::RelicRace) return refuse(refusal, "Custom tracks have no such race");
    if (package && !VerifiedPackage_CheckModeKind(*package, modeKind, refusal)) return false;
    return activate(std::move(package), level, modeKind, refusal);
}

// Notes the identity of the seed's track, under which the recorded lanes of its boss races are stored.
static void tellOfSeedTrack() {
    RestoredRaceRequest& request = RestoredRequest();
    // Resets the whole request first. `copy` writes no terminating zero, so the texts end properly
    // only because the arrays were just zeroed and their last byte is left out of the copy.
    request = {s_active.level, RestoredRace::Recorded, {}, {}, 0, 0};
    s_active.package->manifest.uuid.copy(request.uuid, sizeof request.uuid - 1);
    s_active.package->report.levSha256.copy(request.revision, sizeof request.revision - 1);
}

// The request is filled only after `activate` has succeeded, because `tellOfSeedTrack` reads the
// level and the package from `s_active`.
bool ActiveTrack_SetForSeed(PackageHolder package, i32 level, std::string* refusal) {
    if (!activate(std::move(package), level, ModeKind::None, refusal)) return false;
    tellOfSeedTrack();
    return true;
}

void ActiveTrack_SetMusicKey(const std::string& trackKey, u32 seed) { s_active.musicKey = {trackKey, seed}; }
TrackMusicKey ActiveTrack_MusicKey() {
    constexpr u32 UsualSeed = 0x9BE17165;
    // Without a chosen key, the pin and a fixed seed are used, so the same package gives the same
    // result at each activation.
    return s_active.musicKey.value_or(TrackMusicKey{s_active.package ? s_active.package->manifest.pin : "", UsualSeed});
}

// Without an active track even a valid level is stored as -1.
void ActiveTrack_SetMusicLevel(i32 level) { s_active.musicLevel = s_active.package && level >= 0 && level <= LastRaceLevel ? level : -1; }
i32 ActiveTrack_ChosenMusicLevel() { return s_active.musicLevel; }

void ActiveTrack_SetLabel(TrackLabel label) { s_active.label = std::move(label); }
const TrackLabel& ActiveTrack_Label() { return s_active.label; }

// `ofSeed` has to be read before the state is reset: only a seed's track has filled the restored
// request, so only then is it cleared. The package is let go here, so a pointer from
// `ActiveTrack_Package` must not be kept beyond this call.
void ActiveTrack_Clear() {
    if (s_active.ofSeed) RestoredRequest_Clear();
    RaceClock_Clear();
    s_active = {{}, -1, ModeKind::None, 0, false, s_active.activations};
}
void ActiveTrack_ClearUnlessLevel(i32 level) {
    if (s_active.package && s_active.level != level) ActiveTrack_Clear();
}

bool ActiveTrack_IsSet() { return s_active.package != nullptr; }
const VerifiedPackage* ActiveTrack_Package() { return s_active.package.get(); }
i32 ActiveTrack_Laps() { return s_active.laps; }
u64 ActiveTrack_ActivationCount() { return s_active.activations; }
// Takes effect at the next load, because `CustomLoad_OnLevelLoaded` copies the number into the
// game.
bool ActiveTrack_SetLaps(i32 laps) {
    if (!s_active.package || laps < 1 || laps > MostLaps) return false;
    s_active.laps = laps;
    return true;
}

i32 ActiveTrack_ModeKind() { return s_active.modeKind; }
// A seed's track has the kind None, so without the first test a question about None would be
// answered with true.
bool ActiveTrack_IsActiveFor(i32 level, i32 modeKind) { return modeKind != ModeKind::None && s_active.isOn(level) && s_active.modeKind == modeKind; }
bool CustomTrack_AppliesToLevel(i32 level) { return s_active.ofSeed && s_active.isOn(level); }
bool CustomTrack_IsVortexServed() {
    const LevelReport* const files = s_active.ofSeed && s_active.isOn(Game().levelId) ? &s_active.package->report : nullptr;
    return files && TrackPins_MatchKnownPair(files->levSha256, files->vrmSha256);
}
i32 CustomTrack_LevelIdOrCustom() { return s_active.isOn(Game().levelId) ? ReportedLevelCustom : Game().levelId; }

// The archive has 8 entries in a row for each level, and the package's two files serve them all:
// even entries get the VRM, odd ones the LEV. For a track on level 6 these are entries 48 to 55,
// so 48 gives "vrm" and 49 gives "lev". Negative entries are refused first, as -1 / 8 is 0 and
// would pass for level 0. An empty result means that the track does not replace this entry.
std::optional<std::span<const u8>> CustomTrack_LevelFile(i32 archiveEntry) {
    if (!s_active.isOn(Game().levelId) || archiveEntry < 0 || archiveEntry / FilesOfLevel != s_active.level) return {};
    return s_active.package->file(archiveEntry % 2 ? "lev" : "vrm");
}

static i32 kindOfNextRace() { return GameMode_Classify(Game().gameMode, Game().gameMode2, Game().playerCount2); }

// Returns true only if the track was dropped. A seed's track stays whatever the mode is, since it
// was activated without one. The log line and the change of the game mode both need
// `s_active.modeKind`, so they come before `ActiveTrack_Clear`.
bool CustomLoad_DropUnfitTrack(i32 level) {
    static constexpr const char* Names[] = {"another mode", "Arcade", "Time Trial", "Relic Race"};
    char race[160];
    const i32 kind = kindOfNextRace();
    if (!s_active.isOn(level) || s_active.ofSeed || kind == s_active.modeKind) return false;
    LoadTrace_FormatStart(race);
    ApLog_Print("[CustomTracks] custom %s refused: the track was started for %s but the race is %s; back to the track list (%s)\n",
                s_active.modeKind == ModeKind::TimeTrial ? "Time Trial" : "Arcade race", Names[s_active.modeKind], Names[kind], race);
    if (s_active.modeKind == ModeKind::RelicRace) Game().gameMode = (Game().gameMode & ~GameMode::Relic) | GameMode::Arcade;
    ActiveTrack_Clear();
    Globals().mainMenuScreen = MenuPage::TrackSelect;
    return true;
}

// Some tools for tracks set `CameraProbe` nowhere, and the camera could sink into the road.
static void showGroundToCamera(const LevelMesh& mesh) {
    const std::span<LevelBlock> blocks(mesh.blocks.get(), mesh.blockCount);
    // One block with the flag is enough to leave the whole mesh as it is.
    if (std::ranges::any_of(blocks, [](const LevelBlock& block) { return block.quadFlags & QuadFlag::CameraProbe; })) return;
    i32 count = 0;
    for (LevelBlock& block : blocks)
        if (block.quadFlags & QuadFlag::Floor) block.quadFlags |= QuadFlag::CameraProbe, ++count;
    if (count) ApLog_Print("[CustomTracks] no camera-search quadblocks; added the flag to %d ground quadblock%s\n", count, count == 1 ? "" : "s");
}

// A time trial only needs checkpoints. On a track without start positions the kart would stand somewhere beside the road.
static void startAtFirstCheckpoint(LevelHeader& level) {
    constexpr i32 QuarterTurn = 1024;  // a start position's yaw is a quarter turn less than the kart's
    const std::span<const Checkpoint> points = Track_Checkpoints(&level);
    // Keeps the level's own start if the report counts start positions. The check of `next` also
    // guards the index in the following line.
    if (s_active.package->report.counts.startPositions || points.empty() || points[0].next >= points.size()) return;
    const SVec3 &at = points[0].position, &next = points[points[0].next].position;
    // Sets only the first start position, facing the second checkpoint of the route. If the
    // direction to it is 2048, the stored yaw is 2048 - 1024 = 1024.
    level.start[0] = {at, {0, i16(Math_Atan2(next.x - at.x, next.z - at.z) - QuarterTurn), 0}};
    ApLog_Print("[CustomTracks] no start positions; the race starts at the first checkpoint\n");
}

// Runs once the level's data is in memory, as it changes the mesh and the start in place. The old
// suspect is cleared before the early return; otherwise a level of the game would still be linked
// to the track raced before it.
void CustomLoad_OnLevelLoaded(i32 level) {
    ActiveTrack_ClearUnlessLevel(level);
    Suspect_Clear(SuspectKind::Track);
    if (!s_active.package) return;
    Suspect_Set({SuspectKind::Track, s_active.package->manifest.title, s_active.package->manifest.uuid});
    showGroundToCamera(*Game().level->mesh);
    startAtFirstCheckpoint(*Game().level);
    Game().lapCount = i8(s_active.laps);
}

void CustomLoad_Finish() {
    if (!s_active.isOn(Game().levelId)) return;
    const CustomPackageManifest& track = s_active.package->manifest;
    char race[160];
    LoadTrace_FormatStart(race);
    CustomTrack_Map();  // examines the map's picture now, so that the race's first frame isn't late
    RaceClock_MarkLine();
    ApLog_Print("[CustomTracks] custom load of \"%s\" %.12s finished; %s\n", track.title.c_str(), track.pin.c_str(), race);
}
