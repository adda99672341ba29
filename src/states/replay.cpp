// Records runs of the whole game and plays them back.
#include "states/replay.h"

#include "core/files.h"
#include "core/ids/level.h"
#include "core/job.h"
#include "core/log.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/records.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/cards/memory_card.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/xa.h"
#include "psx/spu/audio.h"
#include "psx/vblank.h"
#include "states/asks.h"
#include "states/chunk_file.h"
#include "states/records.h"
#include "states/replay_cards.h"
#include "states/replay_file.h"
#include "states/report.h"
#include "states/run_folders.h"
#include "states/state_image.h"

#include <SDL3/SDL_timer.h>
#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <utility>

namespace {
// Every frame of a run lies between `Replay_BeginFrame` and `Replay_StepFrame`. Recording stores
// the pads, the blanks of each wait and a snapshot from both ends; playback feeds pads and blanks
// back and compares the live end with the stored one. The shared `s` goes from Idle to Recording
// or Playing, through Armed if a key starts the run, and `Replay_Close` brings it back. A
// recording captures the whole game before its first frame, and playback restores that capture
// before its own. Checkpoints are written by a job, whose result a later frame or the closing
// collects.
enum class State { Idle, Armed, Recording, Playing };
// Rolling checkpoints fall on frames 0, 300, 600 and so on.
constexpr u32 CheckpointInterval = 300, MostCheckpoints = 65536;

// There is one run at a time. Static storage starts as zeros, so the state begins as Idle.
struct {
    State state;
    ReplayFile file;
    ReplayHeader header;
    ReplayFrame frame;
    // During an open frame this is also that frame's number, used for reading the file and for
    // naming loaded states.
    u32 index;    // number of complete frames so far
    bool isOpen;  // true between the beginning and the end of a frame that is recorded or played
    // The keys only set `startAsked` and `stopAsked`; they take effect at the beginning or end of
    // a frame. The `toldOf` flags keep a message from being repeated in every frame.
    bool isManual, startAsked, stopAsked, toldOfWait, toldOfDivergence;
    // A divergence in playback is logged but doesn't count as a failure.
    bool hasFailed;

    std::string folder, checkpointPath;
    ChunkFileWriter checkpoints;
    std::vector<u8> image;  // the game's state for a checkpoint; must not change while `writer` is running
    Job<ChunkInfo> writer;
    u32 nextCheckpoint;
    bool restoresFirst;  // true: playback still has to restore the first checkpoint, with which the recorded run begins
} s;

// Returns false so that callers can log and give up in one statement. `format` must take exactly
// one string; a message without a value is passed as `what` with the format "%s".
bool fail(const char* format, const std::string& what) {
    NativeLog_Print(format, what.c_str());
    return false;
}
bool fail(const char* format, u32 frame) {
    NativeLog_Print(format, frame);
    return false;
}

// The status follows `s.state` at the time of the call, so the state has to be changed first.
// `Replay_Close` is the one caller that passes `isFinalized`, while the state is still Recording.
void writeMetadata(bool isFinalized = false) {
    const char* const status = s.state == State::Armed ? "armed" : s.state == State::Recording ? "recording" : "idle";
    Report_WriteMetadata({status, isFinalized, s.isManual}, s.header);
}

// Leaves the counts in the log; the next `openFrame` clears them.
void closeFrame() {
    s.isOpen = false;
    g_blankLog.pacing = false;
}

// Clears the whole log, so playback must fill in its length and counts after this call.
void openFrame(BlankLogMode mode) {
    g_blankLog = {};
    g_blankLog.mode = mode;
    g_blankLog.pacing = true;
    s.isOpen = true;
}

// ---- checkpoints

// False: the last checkpoint could not be written.
bool finishCheckpoint() {
    while (s.writer.isRunning()) SDL_Delay(1);
    // No result means that no write was pending. That is normal, since `beginRecordedFrame` asks
    // in every frame in which the job isn't running.
    const auto result = s.writer.take();
    if (!result) return true;
    if (!result->value) {
        // `takeCheckpoint` has already moved `nextCheckpoint` on, so the interval is subtracted to
        // name the captured frame: 600 - 300 = 300.
        NativeLog_Print("[VEK State] failed to write checkpoint #%u at replay frame %u\n", s.header.checkpointCount, s.nextCheckpoint - CheckpointInterval);
        return false;
    }
    const ChunkInfo& info = *result->value;
    NativeLog_Print("[VEK State] checkpoint #%u replayFrame=%u checksum=0x%08x\n", info.tag, info.value, info.hash);
    // Counted only once the chunk is written, because playback demands that this count equals the
    // number of chunks. A failed header write is just logged here, as the header is written again
    // at the end of the frame and on closing.
    ++s.header.checkpointCount;
    if (!s.file.writeHeader(s.header)) NativeLog_Print("[VEK Replay] failed to update replay header checkpoint count\n");
    writeMetadata();
    return true;
}

bool isCheckpointDue() {
    // The division rounds down, so this many chunks still fit below 4 GiB. Once the limit is
    // reached, the recording goes on without further checkpoints.
    constexpr u32 Most = 0xFFFFFFFFu / (SaveStateBytes + 64);  // offsets in the file of checkpoints have 32 bits
    if (s.header.checkpointMode == CheckpointMode::OnlyFirst) return s.index == 0;
    if (s.header.checkpointCount >= Most) return false;
    return s.index >= s.nextCheckpoint;
}

// The capture happens on the calling thread between two frames; only the writing is left to the
// job. If the previous write is still running, this waits for it, since both use `s.image`.
bool takeCheckpoint() {
    if (!finishCheckpoint()) return false;
    // Read after `finishCheckpoint`, which may have raised the count; otherwise two chunks would
    // get the same number.
    const u32 number = s.header.checkpointCount, frame = s.index;
    if (!SaveState_Capture(s.image)) {
        NativeLog_Print("[VEK State] failed to capture checkpoint #%u at replay frame %u\n", number, frame);
        return false;
    }
    s.nextCheckpoint = frame + CheckpointInterval;
    // Number and frame are copied into the job because `s.index` moves on while it runs. The
    // exception is how the job reports a failed write: `finishCheckpoint` then finds a result
    // without a value.
    return s.writer.start([number, frame] {
        ChunkInfo info;
        if (!s.checkpoints.append(s.image, number, frame, &info)) throw std::runtime_error("the disk took no checkpoint");
        return info;
    });
}

// Waits for the job before the file is closed and the image freed, as the job uses both. Failures
// are only logged, so that closing a run always gets to its end. In playback there is no job and
// no open checkpoint file.
void releaseCheckpoints() {
    finishCheckpoint();
    if (s.checkpoints.isOpen() && !s.checkpoints.close()) NativeLog_Print("[VEK State] failed to finalize rolling checkpoints\n");
    s.image = {};
    s.checkpointPath.clear();
    s.nextCheckpoint = 0;
}

// ---- recording

bool startRecording() {
    const ReportPaths& report = Report_Paths();
    // Built anew because an armed report may have waited long for its key, and the frame rate may
    // have changed since. Only the checkpoint mode is kept from the earlier header.
    s.header = ReplayHeader_OfThisBuild(s.header.checkpointMode, fps60Mode);
    s.index = 0;
    if (!Replay_PrepareMemcardSandbox(report.cardSeed, report.cards)) return false;
    // Every failure after the card sandbox was prepared goes through here, so the player's own
    // cards are in use again. The state becomes Recording only after the last step that can fail.
    const auto giveUp = [&](const char* format, const std::string& what) {
        s.file.close();
        Replay_ReleaseMemcardSandbox();
        return fail(format, what);
    };
    if (!s.file.open(report.replay, true)) return giveUp("[VEK Replay] failed to open replay for record: %s\n", report.replay);
    if (!s.file.writeHeader(s.header)) return giveUp("[VEK Replay] failed to write replay header: %s\n", report.replay);
    if (!s.checkpoints.create(report.checkpoints)) {
        // Playback refuses a replay without checkpoints, so the replay file isn't left behind
        // alone.
        Plat_Remove(report.replay);
        return giveUp("[VEK State] failed to open rolling checkpoints: %s\n", report.checkpoints);
    }
    Records_Finish();  // the record files are copied next, so they must be complete
    RunFolders_Keep(report.folder);
    if (!ReplaySettings_Write(report.settings)) return giveUp("[VEK Replay] failed to write the settings of the report: %s\n", report.settings);
    s.state = State::Recording;
    // The buffer gets its full size once and is reused for each capture until `releaseCheckpoints`
    // frees it.
    s.image.resize(SaveStateBytes);
    s.folder = report.folder;
    s.checkpointPath = report.checkpoints;
    // Zero makes the very first frame due in rolling mode too, which gives playback the checkpoint
    // it starts from.
    s.nextCheckpoint = 0;
    Audio_SetQueuedMode(true);
    Xa_FinishReading();
    if (s.header.checkpointMode == CheckpointMode::OnlyFirst)
        NativeLog_Print("[VEK State] recording bootstrap checkpoint only: %s\n", report.checkpoints.c_str());
    else
        NativeLog_Print("[VEK State] recording rolling checkpoints: %s interval=%u frames\n", report.checkpoints.c_str(), CheckpointInterval);
    writeMetadata();
    NativeLog_Print("[VEK Replay] recording input replay: %s\n", report.replay.c_str());
    return true;
}

// After F9, starts the recording as soon as the memory cards are idle, except in races that can't be recorded. False: the program must end.
bool waitForStart() {
    if (!s.startAsked) return true;
    const CardState& card = Card_State();
    // Codes up to `Open` count as idle, for the running command as well as the queued one.
    // Otherwise `startAsked` stays set and the next frame tries again.
    if (card.active.code > CardCode::Open || card.queued.code > CardCode::Open) {
        if (!std::exchange(s.toldOfWait, true))
            NativeLog_Print("[VEK Replay] report start waiting for memcard activity to finish (stage=%d frame1=%d frame2=%d)\n", Globals().memcardStage,
                            i32(card.active.code), i32(card.queued.code));
        return true;
    }
    // Cleared before the checks below, so a refusal uses up the key press. The report stays armed
    // and F9 has to be pressed again.
    s.startAsked = s.toldOfWait = false;
    // a recording can't begin on a custom track, since playback starts without one
    const bool isCustom = CustomTrack_LevelIdOrCustom() == ids::ReportedLevelCustom;
    if (isCustom || RecordedLanes_AreDriven()) {
        NativeLog_Print("[VEK Replay] a replay cannot start in an experimental fill race\n");
        return true;
    }
    Menus_LeavePages();
    if (!startRecording()) return fail("%s", "[VEK Replay] report recording not started\n");
    NativeLog_Print("[VEK Replay] report recording started\n");
    return true;
}

bool beginRecordedFrame(const FrameSnapshot& begin) {
    // Collects a finished write in the next frame, so a failed one ends the recording at once and
    // not only when the next checkpoint is due.
    if (!s.writer.isRunning() && !finishCheckpoint()) return false;
    if (!s.index) s.header.fps60 = fps60Mode;  // the frame rate may not be known before the first frame
    // Must come before the frame runs: the captured state is the one to which this frame's pads
    // and blanks apply.
    if (isCheckpointDue() && !takeCheckpoint()) return false;
    s.frame = {};
    s.frame.index = s.index;
    s.frame.begin = begin;
    Pad_GetPortStates(s.frame.pads);
    openFrame(BlankLogMode::Record);
    return true;
}

bool endRecordedFrame(const FrameSnapshot& end) {
    const BlankLog& log = g_blankLog;
    // Without the count of each wait, playback could not repeat the frame's timing, so the
    // recording ends here.
    if (log.overflowed) return fail("[VEK Replay] too many VSync packets in replay frame %u\n", s.index);
    s.frame.end = end;
    // For example, three waits of 1, 2 and 1 blanks give `blanks` 4, `waits` 3 and `blanksOfWait`
    // starting with 1, 2, 1.
    s.frame.blanks = log.total;
    s.frame.waits = u32(log.index);
    std::copy(std::begin(log.counts), std::end(log.counts), s.frame.blanksOfWait);
    if (!s.file.append(s.frame)) return fail("[VEK Replay] failed to write replay frame %u\n", s.index);
    // Raised only after the frame was appended, so the header never counts a frame that the file
    // lacks. Writing the header in each frame keeps the count current even if the run is never
    // closed.
    ++s.header.frameCount;
    if (!s.file.writeHeader(s.header)) return fail("%s", "[VEK Replay] failed to update replay header frame count\n");
    ++s.index;
    closeFrame();
    // A stop waits until here so that the last frame is complete. `Replay_Close` also clears the
    // request.
    if (!s.stopAsked) return true;
    NativeLog_Print("[VEK Replay] report finalized by hotkey: frames=%u\n", s.index);
    Replay_Close();
    return true;
}

// ---- playing, then the functions that other files call

bool restoreFirstCheckpoint() {
    // A local buffer, since `s.image` has its size only during a recording.
    std::vector<u8> image(SaveStateBytes);
    ChunkInfo info;
    if (!ChunkFile_ReadChunk(s.checkpointPath, 0, image, &info)) return fail("[VEK State] failed to read bootstrap checkpoint: %s\n", s.checkpointPath);
    // A checkpoint from another frame is merely reported; the input is still played from frame 0.
    if (info.value) NativeLog_Print("[VEK State] bootstrap checkpoint maps to replay frame %u\n", info.value);
    if (!SaveState_ValidateAndRestore(image, false)) return fail("%s", "[VEK State] failed to restore bootstrap checkpoint\n");
    MemCardFlow_ReadNow();
    NativeLog_Print("[VEK State] restored bootstrap checkpoint #%u replayFrame=%u checksum=0x%08x\n", info.tag, info.value, info.hash);
    return true;
}

bool beginPlayedFrame() {
    // The flag is cleared before the attempt, so the restore is tried just once, and the first
    // frame is read only after it succeeded.
    if (std::exchange(s.restoresFirst, false) && !restoreFirstCheckpoint()) return false;
    const ReplayFile::Read read = s.file.readNext(s.frame, s.index);
    if (read == ReplayFile::Read::Failed) return fail("[VEK Replay] failed to read replay frame %u\n", s.index);
    // `waits` comes from the file and becomes the length of the log below, so it must not exceed
    // the array of counts.
    if (read == ReplayFile::Read::Corrupt || s.frame.waits > std::size(s.frame.blanksOfWait)) return fail("[VEK Replay] corrupt replay frame %u\n", s.index);
    // These pads replace the live ones until `Replay_Close` clears the override.
    Pad_SetPortStates(s.frame.pads);
    openFrame(BlankLogMode::Play);
    // Set after `openFrame`, which would reset it to zero.
    g_blankLog.length = i32(s.frame.waits);
    std::copy(std::begin(s.frame.blanksOfWait), std::end(s.frame.blanksOfWait), g_blankLog.counts);
    return true;
}

void printSnapshot(const char* label, const FrameSnapshot& f) {
    NativeLog_Print("[VEK Replay] %s vsync=%d frameCounter=%d timer=%d levFrames=%d elapsedMS=%d msLEV=%d eventMS=%d state=%d loading=%d level=%d "
                    "rng=(mix=0x%08x audio=0x%08x dead=0x%08x,0x%08x adv=0x%08x,0x%08x)\n",
                    label, f.vsyncCount, f.frameCounter, f.frameCount, f.levelFrameCount, f.frameTicks, f.levelTicks, f.raceClock, f.loadingStage, f.loadStep,
                    f.levelId, f.menuRngValue, f.soundRandom, f.rngState[0], f.rngState[1], f.menuRngState[0], f.menuRngState[1]);
}

void endPlayedFrame(const FrameSnapshot& end) {
    const BlankLog& log = g_blankLog;
    // Read at the end of the frame, because a state loaded during the frame replaces the pads;
    // `Replay_NoteLoad` updates the recorded pads for the same reason.
    PadPortStates pads;
    Pad_GetPortStates(pads);
    const u32 padDigest = ReplayFrame_PadDigest(pads);
    // The snapshots are compared byte by byte. In addition, the game must have used exactly the
    // recorded waits and blanks, and its pads must give the recorded digest.
    const bool isSame = !std::memcmp(&end, &s.frame.end, sizeof end) && !log.ranShort && log.total == s.frame.blanks && u32(log.index) == s.frame.waits &&
                        padDigest == s.frame.padDigest;
    // Only the first divergence is printed, as later ones tend to follow from it. Playback goes
    // on.
    if (!isSame && !std::exchange(s.toldOfDivergence, true)) {
        NativeLog_Print("[VEK Replay] divergence at replay frame %u\n", s.frame.index);
        printSnapshot("expected", s.frame.end);
        printSnapshot("live    ", end);
        NativeLog_Print("[VEK Replay] expected padChecksum=0x%08x live padChecksum=0x%08x\n", s.frame.padDigest, padDigest);
        NativeLog_Print("[VEK Replay] expected vblankPackets=%u vblankSteps=%u live vblankPackets=%d vblankSteps=%u\n", s.frame.waits, s.frame.blanks,
                        log.index, log.total);
    }
    ++s.index;
    closeFrame();
}

// "runs/a/x" gives "runs/a", "x" gives "." and "/x" gives "/", because at least one character is
// kept.
std::string folderOf(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    return slash == path.npos ? "." : path.substr(0, std::max<std::size_t>(slash, 1));
}

// A file that isn't a replay is refused in any case; `acceptsOtherBuild` only lets a valid replay
// of a different build pass.
bool checkHeader(const std::string& path, bool acceptsOtherBuild) {
    ReplayHeader& header = s.header;
    if (!s.file.open(path, false)) return fail("[VEK Replay] failed to open replay for playback: %s\n", path);
    if (!s.file.readHeader(header)) return fail("[VEK Replay] failed to read replay header: %s\n", path);
    if (!ReplayHeader_IsReplay(header)) return fail("[VEK Replay] invalid replay file header: %s\n", path);
    if (ReplayHeader_FitsThisBuild(header)) return true;
    // Takes checkpoint mode and frame rate from the replay, since these are choices of the run and
    // not properties of the build.
    const ReplayHeader own = ReplayHeader_OfThisBuild(header.checkpointMode, header.fps60);
    // The texts are printed with their array sizes as limits, so they need no terminating zero.
    NativeLog_Print("[VEK Replay] replay header mismatch: replay(checkpoint=%u nativeState=%u identity=0x%08x build=%.*s platform=%.*s) "
                    "live(checkpoint=%u nativeState=%u identity=0x%08x build=%.*s platform=%.*s)\n",
                    header.checkpointSize, header.nativeStateSize, header.identity, int(sizeof header.buildId), header.buildId, int(sizeof header.platform),
                    header.platform, own.checkpointSize, own.nativeStateSize, own.identity, int(sizeof own.buildId), own.buildId, int(sizeof own.platform),
                    own.platform);
    if (!acceptsOtherBuild) return fail("[VEK Replay] invalid replay header: %s\n", path);
    NativeLog_Print("[VEK Replay] bypassing replay header identity mismatch: %s\n", path.c_str());
    return true;
}

bool checkCheckpoints(const std::string& path) {
    std::vector<ChunkInfo> chunks;
    if (Plat_Stat(path).kind == PlatKind::Missing) return fail("[VEK State] missing rolling checkpoints for replay: %s\n", path);
    if (!ChunkFile_ReadIndex(path, chunks, MostCheckpoints)) return fail("[VEK State] invalid rolling checkpoints: %s\n", path);
    NativeLog_Print("[VEK State] validated replay checkpoints: %s records=%zu\n", path.c_str(), chunks.size());
    if (chunks.empty()) return fail("[VEK State] replay checkpoints are empty: %s\n", path);
    // The counts must match exactly, as the recording raised its count once for each chunk
    // written.
    if (chunks.size() == s.header.checkpointCount) return true;
    NativeLog_Print("[VEK State] checkpoint count mismatch: replay=%u state=%zu\n", s.header.checkpointCount, chunks.size());
    return false;
}
}  // namespace

bool Replay_StartPlayback(const std::string& path, bool acceptsOtherBuild) {
    const std::string folder = s.folder = folderOf(path), seed = folder + "/memcard.seed";
    s.checkpointPath = folder + "/state.vekstates";
    // Header, checkpoints and card seed are checked before the sandbox is entered, so a replay
    // refused by these checks leaves the player's cards in use.
    if (!checkHeader(path, acceptsOtherBuild) || !checkCheckpoints(s.checkpointPath)) return false;
    if (Plat_Stat(seed).kind != PlatKind::Folder) return fail("[VEK Replay] replay is missing memcard seed: %s\n", seed);
    const std::string cards = folder + "/memcard.playback";
    Plat_Isolate({cards, Path_Join(folder, PlayedFiles), "debug", "debug/states", "debug/captures", "vek-ap-link", "ap-state.json", "SCREENSHOT.BMP"});
    if (!Replay_EnterPlaybackSandbox(seed, cards) || !RunFolders_Enter(folder)) return false;
    // Missing settings don't stop playback.
    if (!ReplaySettings_Use(folder + "/settings.txt")) NativeLog_Print("[VEK Replay] the replay brings no settings; this game's own are used\n");
    s.index = 0;
    // The restore itself is left to the first `Replay_BeginFrame`.
    s.restoresFirst = true;
    s.toldOfDivergence = false;
    s.state = State::Playing;
    Audio_SetQueuedMode(true);
    NativeLog_Print("[VEK Replay] playing input replay: %s frames=%u\n", path.c_str(), s.header.frameCount);
    return true;
}

bool Replay_StartReport(bool isDetailed, bool waitsForKey) {
    // While the report is armed, this header carries the checkpoint mode to `startRecording`.
    s.header = ReplayHeader_OfThisBuild(isDetailed ? CheckpointMode::Rolling : CheckpointMode::OnlyFirst, fps60Mode);
    if (!waitsForKey) return startRecording();
    s.state = State::Armed;
    s.isManual = true;
    writeMetadata();
    NativeLog_Print("[VEK Replay] report armed: press F9 to start recording, F10 to stop\n");
    return true;
}

// 0 lets the frame run, 1 ends the run. The regular end of a replay also returns 1 but doesn't set
// `hasFailed`, so `Replay_HasFailed` tells the two apart.
int Replay_BeginFrame(const FrameSnapshot& frame) {
    if (s.state == State::Playing && s.index >= s.header.frameCount) {
        NativeLog_Print("[VEK Replay] replay finished after %u frames\n", s.index);
        return 1;
    }
    // The order matters: `waitForStart` may turn Armed into Recording, and the next condition then
    // records this same frame as frame 0.
    s.hasFailed = (s.state == State::Armed && !waitForStart()) || (s.state == State::Recording && !beginRecordedFrame(frame)) ||
                  (s.state == State::Playing && !beginPlayedFrame());
    return s.hasFailed;
}

int Replay_StepFrame(const FrameSnapshot& frame) {
    // Nothing to do when idle or armed, since no frame was opened.
    if (!s.isOpen) return 0;
    if (s.state == State::Playing) {
        endPlayedFrame(frame);
        return 0;
    }
    s.hasFailed = !endRecordedFrame(frame);
    return s.hasFailed;
}

bool Replay_HasFailed() { return s.hasFailed; }

bool Replay_IsActive() { return s.state == State::Recording || s.state == State::Playing; }
bool Replay_IsPlaying() { return s.state == State::Playing; }

// The index rises only at the end of a frame, so recording and playback form the same name for the
// same frame: a load in frame 120 gives "loaded-120.vekstates".
static std::string pathOfLoad() { return s.folder + "/loaded-" + std::to_string(s.index) + ".vekstates"; }

std::string Replay_NoteLoad() {
    if (s.state != State::Recording) return {};
    Pad_GetPortStates(s.frame.pads);  // loading has also replaced the state of the pads
    return pathOfLoad();
}

// The existence of the file is the sign that the run loaded a state in this frame.
std::string Replay_NotedLoad() {
    const std::string path = s.state == State::Playing ? pathOfLoad() : "";
    return !path.empty() && Plat_Stat(path).kind == PlatKind::File ? path : "";
}

void Replay_Close() {
    const bool wasRecording = s.state == State::Recording;
    // Comes first, while the replay file is open: collecting the last checkpoint can still raise
    // the count and write the header.
    releaseCheckpoints();
    if (wasRecording) {
        if (!s.file.writeHeader(s.header)) NativeLog_Print("[VEK Replay] failed to finalize replay header\n");
        writeMetadata(true);
        Report_Finalize();
    }
    s.file.close();
    Replay_ReleaseMemcardSandbox();  // from now on the player's own memory cards are used
    GhostCatalogue_Invalidate();
    if (wasRecording && MemCardFlow_StoreSlots()) MemCard_FinishAll();  // until now progress was saved on the report's memory cards
    if (s.state == State::Recording || s.state == State::Playing) Audio_SetQueuedMode(false);
    if (s.state == State::Playing) Pad_ClearOverride();
    g_blankLog = {};
    s.isOpen = s.stopAsked = false;
    s.state = State::Idle;
}

// Known before the frame has run, because its end snapshot was read at its beginning. -1: there is
// no recorded value.
i32 Replay_FrameTicks() { return s.state == State::Playing && s.isOpen ? s.frame.end.frameTicks : -1; }
// While recording, the rate is settled only in the first frame, so -1 is returned until that frame
// is complete.
int Replay_IsFps60() { return s.state == State::Playing || (s.state == State::Recording && s.index) ? s.header.fps60 != 0 : -1; }

// Only notes the request, which `waitForStart` handles in the next frame. Repeated presses also
// return true but print nothing more.
bool ReportRequest_Start() {
    if (s.state == State::Recording) {
        NativeLog_PrintInput("[VEK Replay] report recording is already active\n");
    } else if (Report_IsFinalized()) {
        NativeLog_PrintInput("[VEK Replay] report is already finalized\n");
    } else if (s.state != State::Armed) {
        return false;
    } else if (!std::exchange(s.startAsked, true)) {
        NativeLog_PrintInput("[VEK Replay] report start requested; recording begins next frame\n");
    }
    return true;
}

// The request is carried out by `endRecordedFrame`. In the armed state nothing is noted, so an
// early F10 doesn't stop a later recording.
bool ReportRequest_Stop() {
    if (s.state == State::Armed)
        NativeLog_PrintInput("[VEK Replay] report is armed but not recording; press F9 to start\n");
    else if (s.state != State::Recording)
        return false;
    else if (!std::exchange(s.stopAsked, true))
        NativeLog_PrintInput("[VEK Replay] report stop requested; finalizing after current frame\n");
    return true;
}
