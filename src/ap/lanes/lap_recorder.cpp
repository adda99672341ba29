// Records the player's laps for computer karts to follow, if the player wants that. When a race ends, its fastest undisturbed laps after the first one are
// written to a file, three at most.
#include "ap/lanes/lap_shape.h"
#include "ap/lanes/lap_store.h"
#include "ap/lanes/lap_track.h"
#include "ap/runtime/features.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/log.h"
#include "core/settings.h"
#include "core/version.h"
#include "game/asks/checks.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/recording.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/world/kart/kart_queries.h"
#include "states/replay.h"

#include <algorithm>
#include <memory>
#include <utility>

using namespace ids;

namespace {
// At one sample per 1/30 s, 4000 samples are about 133 s, the longest lap that can be written.
constexpr std::size_t MostSamples = 4000, FewestSamples = 16, BankedLaps = 3;

// The number of samples doubles as the lap's duration in 1/30 s, so clean laps are compared and
// sorted by it alone.
struct Lap {
    std::vector<LapSample> samples;
    u16 turbos = 0, masks = 0;
    bool isDirty = false;  // true: the lap won't be written, because it took too long or the kart was disturbed
};

struct Recorder {
    std::string driver;
    std::vector<Lap> bank;
    Lap lap;                 // the present lap; a completed lap usually moves to `bank`
    bool isOpen = false;     // true: the present lap is recorded, from its start on
    bool isWritten = false;  // true: the race has ended, and nothing more is recorded
    // `isOddFrame` alternates at 60 fps to leave out every second frame; `isTold` keeps the
    // message about a missing track identity to one per race.
    bool isOddFrame = false, isTold = false;
    i32 lapIndex = 0;
    i32 corridorLevel = -1;
    LapCorridor corridor;
};
std::unique_ptr<Recorder> s_recorder;  // null: the player's setting or the kind of race rules out recording

// Custom tracks are recorded only in time trials, the disc's tracks in every mode that `isLapRace`
// lets through.
bool isWanted(const GameState& game) {
    const bool isCustom = ActiveTrack_IsActiveFor(game.levelId, GameMode_ClassifyCurrent());
    return g_settings.navRecord && (!isCustom || ActiveTrack_ModeKind() == ModeKind::TimeTrial);
}

i32 currentLap(const GameState& game) { return game.drivers[0] ? game.drivers[0]->lapIndex : 0; }

void arm(const GameState& game) {
    s_recorder = std::make_unique<Recorder>();
    s_recorder->lapIndex = currentLap(game);  // a lap that has already begun isn't recorded
    s_recorder->driver = NavRec_DriverName();
    ApLog_Print("[AP NAVREC] recording armed. driver \"%s\", up to %d laps kept per race, files under %s/\n",
                s_recorder->driver.empty() ? "(anonymous)" : s_recorder->driver.c_str(), int(BankedLaps), LapFolder().c_str());
}

void disarm() {
    s_recorder.reset();
    ApLog_WriteLine("[AP NAVREC] recording disarmed; banked laps discarded\n");
}

// Ends the present lap and keeps it if it is among the best so far. `std::exchange` leaves `r.lap`
// empty even when the lap is then dropped.
void bankLap(Recorder& r) {
    Lap lap = std::exchange(r.lap, {});
    if (lap.samples.size() < FewestSamples) return;
    const auto isWorse = [](const Lap& a, const Lap& b) {  // a dirty lap is worse than any clean one; otherwise the slower lap is worse
        return a.isDirty != b.isDirty ? a.isDirty : a.samples.size() > b.samples.size();
    };
    if (r.bank.size() == BankedLaps) {
        // "Less" means worse here, so the minimum is the worst lap. With clean laps of 1500, 1550
        // and 1600 samples in the bank, a clean lap of 1580 replaces the one of 1600, while a lap
        // of 1600 or more, or a dirty one, is dropped. If the worst lap is dirty, any new lap
        // replaces it, which costs nothing because dirty laps aren't written.
        const auto worst = std::ranges::min_element(r.bank, isWorse);
        if (!worst->isDirty && !isWorse(*worst, lap)) return ApLog_WriteLine("[AP NAVREC] lap bank full and this lap is not an improvement, dropping it\n");
        r.bank.erase(worst);
    }
    ApLog_Print("[AP NAVREC] banked lap: %u sample(s), %u frame(s), mask %u turbo %u, %s\n", u32(lap.samples.size()), u32(lap.samples.size()), lap.masks,
                lap.turbos, lap.isDirty ? "DIRTY, will not be written" : "clean");
    r.bank.push_back(std::move(lap));
}

void dropLap(Recorder& r, const char* line) {
    if (!r.lap.samples.empty()) ApLog_WriteLine(line);
    r.lap = {};
    r.isOpen = false;
}

std::optional<RecordedLap> shapeLap(const Recorder& r, const Lap& lap, u32 number) {
    auto shape = Lap_Decimate(lap.samples);
    if (!shape) {
        ApLog_Print("[AP NAVREC] lap %u could not be decimated, skipping it\n", number);
        return {};
    }
    // The loop test and the closing of the seam both average the `airLength` values set here.
    // Closing the seam moves nodes, so the corridor is tested only afterwards, on the places that
    // the file will hold.
    NavPath_SegmentLengths(shape->nodes);
    if (!NavPath_IsClosedLoop(shape->nodes) || NavPath_CloseSeam(shape->nodes, true).status != SeamResult::Closed) {
        ApLog_Print("[AP NAVREC] lap %u is not a closed loop, skipping it\n", number);
        return {};
    }
    const Shortcut shortcut = r.corridor.isEmpty() ? Shortcut::Unknown : r.corridor.isLeftBy(shape->nodes) ? Shortcut::Taken : Shortcut::None;
    // the file has zeros here; the lengths are computed with `NavPath_SegmentLengths` when the lap is loaded
    for (NavFrame& node : shape->nodes) node.groundLength = node.airLength = 0;
    const u32 frames = u32(lap.samples.size());
    return RecordedLap{frames, frames, shortcut, lap.masks, lap.turbos, std::move(shape->nodes), std::move(shape->times)};
}

void logFile(const std::string& path, const LapFile& file, std::size_t bytes) {
    static constexpr const char* Shortcuts[] = {"no shortcut", "shortcut", "shortcut unknown"};
    ApLog_Print("[AP NAVREC] wrote \"%s\": %u lap(s), %u bytes, driver \"%s\"\n", path.c_str(), u32(file.laps.size()), u32(bytes),
                file.driver.empty() ? "(anonymous)" : file.driver.c_str());
    for (std::size_t i = 0; i < file.laps.size(); ++i) {
        const RecordedLap& lap = file.laps[i];
        ApLog_Print("[AP NAVREC]   lap %u: %u nodes, %u frames, mask %u, turbo %u, %s\n", u32(i), u32(lap.nodes.size()), lap.frames, lap.masks, lap.turbos,
                    Shortcuts[int(lap.shortcut)]);
    }
}

void writeRace(Recorder& r, const GameState& game) {
    std::erase_if(r.bank, [](const Lap& lap) { return lap.isDirty; });
    // Puts the fastest lap first in the file; laps of equal length stay in the order in which they
    // were driven.
    std::ranges::stable_sort(r.bank, {}, [](const Lap& lap) { return lap.samples.size(); });
    if (r.bank.empty()) return ApLog_WriteLine("[AP NAVREC] no clean lap to write; nothing saved\n");
    LapFile file{.track = LapTrack_OfRace(game),
                 .build = ReleaseVersion,
                 .driver = r.driver,
                 .settings = {u16(game.lapCount), game.difficulty},
                 .mode = game.gameMode,
                 .laps = {}};
    // A skipped lap moves the later ones up: if lap 0 can't be shaped, lap 1 of the bank becomes
    // lap 0 of the file and of the lines from `logFile`.
    for (std::size_t i = 0; i < r.bank.size(); ++i)
        if (auto lap = shapeLap(r, r.bank[i], u32(i))) file.laps.push_back(std::move(*lap));
    r.bank.clear();
    if (file.laps.empty()) return ApLog_WriteLine("[AP NAVREC] every clean lap failed decimation; nothing saved\n");
    std::vector<u8> data;
    if (const LapFileResult result = LapFile_Write(file, data); result != LapFileResult::Ok)
        return ApLog_Print("[AP NAVREC] serialise failed: %s\n", LapFileResult_Text(result));
    if (const std::string path = NavRec_StoreFile(game.levelId, data); !path.empty()) logFile(path, file, data.size());
}

// While this is false, `recordFrame` leaves the laps untouched, so a pause neither adds samples
// nor ends the present lap.
bool isLapRace(const GameState& game) {
    constexpr u32 Others = GameMode::NoHudMask | GameMode::Battle | GameMode::Crystal | GameMode::StartIntro | GameMode::AnyPause;
    if (Viewer_IsActive() || Replay_IsPlaying()) return false;  // the kart is driven by a recording, not by the player
    return Globals().loadStep == LoadStep::None && game.overlayIndex == Overlay::Race && !(game.gameMode & Others) && !game.demoMode && game.playerCount == 1;
}

bool isDisturbed(const Driver& kart) {  // true: the player isn't driving freely, for example because of a wall, a weapon or the mask
    return (!Kart_IsFree(kart) && kart.kartState != KartState::Revving) || kart.pendingHitKind || kart.effectTimerA || kart.effectTimerB || kart.clockTicks ||
           (kart.kartFlags & KartFlag::MaskOn);
}

void takeSample(Recorder& r, const Driver& kart) {
    // At 60 fps the flag flips with each call: the first call returns, the second takes a sample,
    // and so on. That keeps samples 1/30 s apart, on which lap durations and node times rest.
    if (fps60Mode && (r.isOddFrame = !r.isOddFrame)) return;
    // A full lap stops growing and turns dirty, so `writeRace` removes it instead of writing a lap
    // without its end.
    if (r.lap.samples.size() == MostSamples) {
        r.lap.isDirty = true;
        return;
    }
    const LevelBlock* const ground = kart.quadUnder;
    const bool isTrigger = ground && (ground->quadFlags & QuadFlag::Trigger);  // on a trigger block, `terrain` describes the trigger, not the ground
    // The shift binds tighter than `&`, so the terrain is moved into place first and then cut to
    // its own bits.
    const u32 terrain = ground && !isTrigger ? u32(ground->terrain) << NavFlag::TerrainShift & NavFlag::TerrainMask : 0;
    const u32 jump = kart.kartFlags & KartFlag::OnGround ? 0 : NavFlag::Jump;
    r.lap.samples.push_back({kart.position, kart.headingYaw, u16(terrain | jump), kart.zoneByte});
}

// Follows the lap index. The change from 0 to 1 finds no open lap, so it banks nothing but opens
// the recording; the change from 1 to 2 banks that lap and opens the next. A jump of more than one
// drops the samples and opens a new lap, and a fall drops them and leaves the recording closed
// until the index rises again.
void watchLap(Recorder& r, const Driver& kart) {
    // Leaves `r.lapIndex` as it is: if the kart returns over the line with the same index, the
    // rest of that lap isn't recorded.
    if (kart.kartFlags & KartFlag::BehindLine) {
        if (r.isOpen) dropLap(r, "[AP NAVREC] crossed the start line backwards; dropping the samples\n");
        return;
    }
    if (kart.lapIndex == r.lapIndex) return;
    if (r.isOpen && kart.lapIndex == r.lapIndex + 1)
        bankLap(r);
    else
        dropLap(r, "[AP NAVREC] lap boundary without a closed lap behind it (standing start or reversal); dropping the samples\n");
    r.isOpen = kart.lapIndex > r.lapIndex;
    r.lapIndex = kart.lapIndex;
    r.lap = {};
    r.lap.samples.reserve(MostSamples);
}

void buildCorridor(Recorder& r, const GameState& game) {
    // Set even if the level turns out to have no lanes; otherwise they would be searched for again
    // on each frame.
    r.corridorLevel = game.levelId;
    r.corridor.build(game.level);
    if (r.corridor.isEmpty()) return ApLog_WriteLine("[AP NAVREC] this level ships no nav table, so laps record with shortcut=unknown\n");
    ApLog_Print("[AP NAVREC] corridor for level %d (identity %s): %u node(s), grid %dx%d cell %d\n", game.levelId,
                NavRec_FormatTrackIdentity(LapTrack_OfRace(game)).c_str(), u32(r.corridor.pointCount()), r.corridor.columns(), r.corridor.rows(),
                LapCorridor::Cell);
}

void recordFrame(GameState& game) {
    // Checked on each frame, so a change of the setting works during a race: switching off
    // discards the banked laps, and switching on waits for the next start of a lap.
    if (const bool wanted = isWanted(game); wanted != (s_recorder != nullptr)) wanted ? arm(game) : disarm();
    if (!s_recorder || !isLapRace(game)) return;
    Recorder& r = *s_recorder;
    const Driver* const kart = game.drivers[0];
    if (!kart || r.isWritten) return;
    if (!LapTrack_HasIdentity()) {
        if (!std::exchange(r.isTold, true))
            ApLog_WriteLine("[AP NAVREC] recording disabled for this load: the served custom track supplies no navigation identity\n");
        return;
    }
    if (r.corridorLevel != game.levelId) buildCorridor(r, game);
    // Has to run before the check for the end of the race, so that a last lap whose index rises in
    // the finishing frame is banked before `writeRace` empties the bank.
    watchLap(r, *kart);
    if (game.gameMode & GameMode::RaceOver || (kart->kartFlags & KartFlag::Finished)) {
        r.isWritten = true;
        return writeRace(r, game);
    }
    if (!r.isOpen) return;
    // A dirty lap stays dirty to its end. One counted mask is enough, even when the kart is free
    // again, while turbos are only counted.
    r.lap.isDirty |= isDisturbed(*kart) || r.lap.masks;
    takeSample(r, *kart);
}

// Also used when a state is restored: the kart may then be elsewhere, so the samples can't be
// continued. The corridor stays, since it depends on the level and not on the race.
void resetRace(GameState& game) {
    if (!s_recorder) return;
    Recorder& r = *s_recorder;
    r.bank.clear();
    r.lap = {};
    r.isOpen = r.isWritten = r.isTold = false;
    r.lapIndex = currentLap(game);
}

// After each load the track's own lanes are read again: a new custom track can have the same level number as the track before.
void forgetCorridor(GameState&) {
    if (s_recorder) s_recorder->corridorLevel = -1;
}
}  // namespace

extern const ApFeature ApLapRecorder{.frame = recordFrame, .levelLoaded = forgetCorridor, .raceStart = resetRace, .stateRestored = resetRace};

void NavRec_CountPlayerHit(const Driver* driver, i32 weapon) {
    // Driver 0 is the player. Hits are counted even while no lap is open, but `watchLap` empties
    // the lap at the next boundary, so they don't reach the lap after it.
    if (!s_recorder || !driver || driver->driverId) return;
    if (weapon == Weapon::Turbo) ++s_recorder->lap.turbos;
    if (weapon == Weapon::Mask) ++s_recorder->lap.masks;
}
