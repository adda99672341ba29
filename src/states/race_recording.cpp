/*
 * Records the buttons and frame times of a time trial and plays them back for a ghost that the
 * player wants to watch. `Recording_OnRaceStart` either loads the selected recording or arms the
 * recorder. From then on `Replay_FrameTime` is the step of each frame: it replaces the frame's
 * time with the recorded one, or appends a frame. Both directions share the frames in `g_viewer`,
 * so a race is either played or recorded. `Recording_Save` hands the file to `s_file`, and reading
 * or deleting first waits for that job.
 */
#include "states/race_recording.h"

#include "core/files.h"
#include "core/ids/game_mode.h"
#include "core/notice.h"
#include "game/asks/recording.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "game/world/race/cheats.h"
#include "psx/memcard/card_files.h"
#include "states/run_folders.h"
#include "states/viewer.h"
#include "states/write_behind.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <utility>

using namespace ids;

namespace {
// A file consists of this header, `count` frames and the stats of the kart. The header is copied
// as raw bytes, so its layout is the file's format.
struct RecordingHeader {
    char magic[4];
    u16 version, headerSize, level, character;
    u32 count;
    u16 frameSize, flags;
    u32 totalTicks;
    u32 phase;  // lowest three bits of `GameState::frameCount` at the start, on which some effects depend
    u32 spare;
};
static_assert(sizeof(RecordingHeader) == 32);
constexpr char Magic[4] = {'N', 'G', 'R', '1'};
constexpr u16 Version = 1;
constexpr u32 PhaseMask = 7;
namespace Flag {
// GroundKnown: Icy shows whether the race was driven with the cheat "Icy Tracks". Old files lack both.
constexpr u16 Fps60 = 1, Analog = 4, Sticks = 0x10, GroundKnown = 0x20, Icy = 0x40, RateKnown = 0x8000;
}  // namespace Flag

struct {
    RecordingHeader header;  // header of the race that is being recorded, or was recorded last
    KartStats kart;          // the recorded buttons only fit the stats that the kart had then
    std::string selected;
    RecordingHeader selectedHeader;
    bool storesAgain;  // a quick state from the middle of storing a ghost was loaded: the game stores the ghost again, but its recording is only on the disk
} s;
WriteBehind s_file;

// Returns an empty path for a name that can't be used: an empty one, one with a slash or one of
// more than 59 characters, since ".rpl" takes four of the 63. A negative slot counts as slot 0.
std::string pathOf(i32 slot, const std::string& name) {
    constexpr std::size_t LongestName = 63;
    const std::string file = name + ".rpl";
    if (name.empty() || file.size() > LongestName || name.find('/') != name.npos) return {};
    return RunFolder("replays") + "/slot" + std::to_string(slot < 0 ? 0 : slot) + '/' + file;
}

// Also the position of the kart's stats, and the least length of a valid file.
std::size_t framesEnd(const RecordingHeader& header) { return sizeof header + std::size_t(header.count) * sizeof(RaceFrame); }

// Reads and checks a recording. `header` may be overwritten even if the file is refused, so
// callers must look at the result first.
std::optional<std::vector<u8>> readFile(const std::string& name, RecordingHeader& header) {
    // The file may still be on its way to the disk.
    s_file.finish();
    const std::string path = pathOf(0, name);
    const auto data = path.empty() ? std::nullopt : File_ReadWhole(path, sizeof header + MostRaceFrames * sizeof(RaceFrame) + sizeof(KartStats));
    if (!data || data->size() < sizeof header) return std::nullopt;
    std::memcpy(&header, data->data(), sizeof header);
    // The kart's stats aren't required here, because `giveKart` copes without them.
    const bool valid = std::memcmp(header.magic, Magic, sizeof Magic) == 0 && header.version == Version && header.headerSize == sizeof header &&
                       header.frameSize == sizeof(RaceFrame) && header.count >= 1 && header.count <= MostRaceFrames && data->size() >= framesEnd(header);
    return valid ? data : std::nullopt;
}

// A file that doesn't state its rate counts as 30 frames per second.
bool is60(const RecordingHeader& header) { return (header.flags & Flag::RateKnown) && (header.flags & Flag::Fps60); }

bool matches(const RecordingHeader& header, i32 level, i32 character) { return header.level == level && header.character == character; }

// The recorded buttons only fit the stats of the recorded kart. Old files don't contain these stats.
void giveKart(const std::vector<u8>& file, std::size_t at) {
    Driver* const driver = Game().drivers[0];
    if (driver && file.size() >= at + sizeof driver->stats) std::memcpy(&driver->stats, file.data() + at, sizeof driver->stats);
}

bool isRacing() {
    constexpr u32 Race = GameMode::TimeTrial | GameMode::Cutscene | GameMode::MenuScene | GameMode::Freeze;
    static_assert(Race == 0x20022010u);
    // The time trial bit must be set and the other three clear, so a cutscene, a menu or a freeze
    // doesn't count.
    return (Game().gameMode & Race) == GameMode::TimeTrial;
}

void play(i32& frameTicks) {
    ViewerState& v = g_viewer;
    // After the last recorded frame the game keeps its own frame time.
    if (v.frame >= v.frames.size()) return;
    // Replaces just the lowest three bits: a count of 1003 with phase 5 becomes 1005.
    if (v.frame == 0) Game().frameCount = i32((u32(Game().frameCount) & ~PhaseMask) | (s.selectedHeader.phase & PhaseMask));
    frameTicks = v.frames[v.frame++].time;
}

void noteGround() { s.header.flags = u16((s.header.flags & ~Flag::Icy) | (Cheats_IsOn(GameMode2::CheatIcyTracks) ? Flag::Icy : 0)); }

void record(i32 frameTicks) {
    ViewerState& v = g_viewer;
    // Taking the flag back ensures that the same buttons aren't stored twice.
    if (!std::exchange(v.recordPending, false)) return;
    // Stopping keeps the frames recorded so far, which `Recording_Save` still needs after the
    // race.
    if (!isRacing() || v.frames.size() >= MostRaceFrames) return Replay_StopRecorder();
    // Must come before the first frame is added, since the empty list marks the start.
    if (v.frames.empty()) s.header.phase = u32(Game().frameCount) & PhaseMask;
    if (Game().startCountdown > CountdownOver) noteGround();  // the player may change the cheat in a pause before the start
    v.recorded.time = u16(frameTicks);
    v.frames.push_back(v.recorded);
    s.header.totalTicks += u32(frameTicks);
}
}  // namespace

void Recording_OnRaceStart() {
    if (!Recording_Load()) Replay_ArmRecorder();
}

void Recording_OnRaceLeft() {
    // finishes saving the ghost now, since the next level takes over the ghost's memory
    if (Globals().memcardAction == CardAction::StoreGhost) MemCard_FinishAll();
    Globals().ghostSaveRecord = nullptr;
    Replay_StopRecorder();
    Viewer_End();
}

void Replay_ArmRecorder() {
    Viewer_Stop();
    s.storesAgain = false;
    s.header = {};
    std::memcpy(s.header.magic, Magic, sizeof Magic);
    s.header.version = Version;
    s.header.headerSize = sizeof s.header;
    s.header.frameSize = sizeof(RaceFrame);
    s.header.level = u16(Game().levelId);
    s.header.character = u16(Globals().characterIds[0]);
    s.header.flags = u16(Flag::RateKnown | Flag::Sticks | Flag::Analog | Flag::GroundKnown | (fps60Mode ? Flag::Fps60 : 0));
    noteGround();
    // Taken at the start, because these stats belong to the buttons that follow.
    if (const Driver* const driver = Game().drivers[0]) s.kart = driver->stats;
    g_viewer.recordArmed = true;
}

void Replay_StopRecorder() { g_viewer.recordArmed = g_viewer.recordPending = false; }

void Replay_FrameTime(i32& frameTicks) {
    if (g_viewer.active && g_viewer.playing)
        play(frameTicks);
    else if (g_viewer.recordArmed)
        record(frameTicks);
    // `Replay_FrameTicks` has the last word over both branches; a negative value means that it has
    // no time to give.
    if (const i32 recorded = Replay_FrameTicks(); recorded >= 0) frameTicks = recorded;
}

// Brings the viewer in line with a loaded quick state. If no playback is running but the state was
// watching one, the file is loaded again; if that fails, the viewer stops.
void Recording_FollowState(GameState& game) {
    ViewerState& v = g_viewer;
    s.storesAgain = Globals().memcardAction == CardAction::StoreGhost;
    if (!v.playing && !(v.active && Recording_Load())) return Viewer_Stop();
    Viewer_FollowState();  // after `Recording_Load`, which ends a pause
    // Continues at the frame that the level has reached. A count of 5000 with 4200 recorded frames
    // gives 4200, where `play` has nothing left to do.
    v.frame = std::size_t(std::clamp<i64>(game.levelFrameCount, 0, i64(v.frames.size())));
}

// 0 means that there is no readable recording, which `GhostCatalogue_Build` uses as its test.
i32 Recording_ProbeRate(const std::string& name) {
    RecordingHeader header;
    if (!readFile(name, header)) return 0;
    return is60(header) ? 60 : 30;
}

const std::string& Recording_Selected() { return s.selected; }

void Recording_Forget() {
    s.selected.clear();
    Viewer_Stop();
}

bool Recording_Select(const std::string& name, i32 level, i32 character) {
    // Forgetting first means that a refused recording leaves nothing selected, rather than the
    // previous one.
    Recording_Forget();
    if (!readFile(name, s.selectedHeader) || !matches(s.selectedHeader, level, character)) return false;
    s.selected = name;
    return true;
}

// -1 means that no recording decides the rate: none is selected, or a menu is shown. Otherwise 1
// stands for 60 and 0 for 30.
i32 Recording_IsFps60() { return s.selected.empty() || (Game().gameMode & GameMode::MenuScene) ? -1 : is60(s.selectedHeader); }

// -1 unless a recording is playing whose file knows the ground; otherwise 1 or 0.
i32 Recording_IsIcy() {
    const u16 flags = s.selectedHeader.flags;
    return g_viewer.active && g_viewer.playing && (flags & Flag::GroundKnown) ? (flags & Flag::Icy) != 0 : -1;
}

bool Recording_Load() {
    if (s.selected.empty()) return false;
    const u32 mode = Game().gameMode;
    const auto data = readFile(s.selected, s.selectedHeader);
    const RecordingHeader& header = s.selectedHeader;
    // The level and character may have changed since the selection, so they are compared again. A
    // relic race also has the time trial bit and must be excluded.
    if (!data || !matches(header, Game().levelId, Globals().characterIds[0]) || !(mode & GameMode::TimeTrial) || (mode & GameMode::Relic)) return false;
    // Each refusal has returned by now, so a failed load leaves the viewer and the kart as they
    // were.
    Viewer_Stop();
    g_viewer.frames.resize(header.count);
    std::memcpy(g_viewer.frames.data(), data->data() + sizeof header, header.count * sizeof(RaceFrame));
    g_viewer.hasAnalog = header.flags & Flag::Analog;
    g_viewer.playing = true;
    giveKart(*data, framesEnd(header));
    return true;
}

bool Recording_Save(const std::string& name) {
    const std::vector<RaceFrame>& frames = g_viewer.frames;
    const std::string path = pathOf(0, name);
    // There is nothing new to save while a recording plays, without frames, or if the recorder was
    // never armed, which leaves the version at 0.
    if (g_viewer.playing || frames.empty() || !s.header.version) {
        // An old file of this name would not belong to the new ghost, so it is deleted. After a
        // quick state from the middle of storing, the file on the disk is the right one and is
        // kept; that exception holds once.
        if (!std::exchange(s.storesAgain, false)) Recording_Delete(0, name);
        return false;
    }
    s.header.count = u32(frames.size());
    std::vector<u8> file(framesEnd(s.header) + sizeof s.kart);
    std::memcpy(file.data(), &s.header, sizeof s.header);
    std::memcpy(file.data() + sizeof s.header, frames.data(), frames.size() * sizeof(RaceFrame));
    std::memcpy(file.data() + framesEnd(s.header), &s.kart, sizeof s.kart);
    // The job gets its own copies, so the next race can reuse the frames and the header while the
    // file is written.
    return s_file.start([path, file] {
        if (!path.empty() && Dir_CreateParents(path) && File_WriteWhole(path, file) == FileError::None) return true;
        Notice_Print("[VEK] The recording of the race could not be saved to %s\n", path.c_str());
        return false;
    });
}
void Recording_Finish() { s_file.finish(); }

bool Recording_Delete(i32 slot, const std::string& name) {
    // The player's own recordings must not be deleted while a run is recorded or played.
    if (MemCard_HasFolderOverride()) return false;
    // A write that is still running could otherwise create the file again after it was deleted.
    s_file.finish();
    const std::string path = pathOf(slot, name);
    return !path.empty() && File_IsRegular(path) && File_Delete(path);
}
