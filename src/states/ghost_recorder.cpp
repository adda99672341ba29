/*
 * Writes the first player's run to a tape as a stream of bytes: places at a fixed interval, and
 * between them changes of animation, water effect and turbo events. A place is either complete or
 * a small step from the place before. `Ghost_Tick` drives this once the countdown is over, and
 * ends the recording when the race does. `GhostRecorder` holds the write position and the last
 * written values, against which the next record is compared. After each group of records
 * `stopWhenFull` checks the space that is left.
 */
#include "states/ghost_recorder.h"
#include "core/ids/game_mode.h"
#include "core/ids/object.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/records.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/mempack.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

using namespace ids;

namespace {
constexpr i32 Steps = 8;          // a place is recorded every 8 frames of 1/30 s
constexpr i32 PlacesInFull = 32;  // at least every 32nd place is written with its full coordinates
// A step must fit in a signed byte and must not look like a code. As bytes, -123 to 123 leave 0x7C
// to 0x84 unused. The time of a block has to fit in two bytes.
constexpr i32 LongestStep = 123, LongestBlock = 65280;
// Must exceed what can be written between two checks. The largest case is the end of a race: up to
// 10 bytes to complete the last place, then 3 for the animation, 2 for the water and 11 for the
// final place.
constexpr i32 Reserve = 64;
constexpr i16 Marker = -4, CustomLevel = 128;

GhostRecorder& recorder() { return Ghost_Recorder(); }
Driver* driver() { return Game().drivers[0]; }

class Writer {  // doesn't check the tape's length: `stopWhenFull` leaves space for the next records
public:
    Writer& byte(i32 value) {
        *recorder().cursor = u8(value);
        recorder().cursor = recorder().cursor + 1;
        return *this;
    }
    // The high byte comes first: 0x1234 becomes 0x12, 0x34.
    Writer& word(i32 value) { return byte(value >> 8).byte(value); }
};

void writeAnimation(const Instance& kart) {
    GhostRecorder& r = recorder();
    // An interpolated animation counts two frames for each stored one, so frames 6 and 7 both give
    // 3 and need one record.
    const i16 frame = Anim_IsInterpolated(&kart) ? i16(kart.animFrame / 2) : kart.animFrame;
    if (kart.animIndex == r.lastAnimation && frame == r.lastFrame) return;
    r.lastAnimation = kart.animIndex;
    r.lastFrame = frame;
    Writer().byte(GhostCode::Animation).byte(kart.animIndex).byte(frame);
}

void writeWaterSplit(const Instance& kart) {
    // Compares with the flags at the last recorded place. They start as 0, so a kart that begins
    // in water gets a record too.
    if ((kart.flags ^ recorder().lastInstanceFlags) & InstanceFlag::WaterSplit)
        Writer().byte(GhostCode::WaterSplit).byte((kart.flags & InstanceFlag::WaterSplit) != 0);
}

bool isShort(i32 step) { return std::abs(step) <= LongestStep; }

void writePlace(const Driver& d, const Instance& kart, bool whole) {
    GhostRecorder& r = recorder();
    // Places are stored in units of 8, so a move of 800 is a step of 100, while a move of 1000
    // gives 125 and needs full coordinates.
    const i16 x = i16(kart.matrix.t.x >> 3), y = i16(kart.matrix.t.y >> 3), z = i16(kart.matrix.t.z >> 3);
    const i32 dx = x - r.lastX, dy = y - r.lastY, dz = z - r.lastZ, time = r.timeAccumulator - r.lastPlaceTime;
    // Reduces an angle from 4096 parts of a turn to 256, so that it fits in one byte: 1024 becomes
    // 64.
    const i32 yaw = (d.yawShown & 4095) >> 4, roll = (d.rotation.z & 4095) >> 4;
    // The first place has the counter 0 and is therefore written in full.
    const bool step = !whole && isShort(dx) && isShort(dy) && isShort(dz) && time <= LongestBlock && r.recordCounter % PlacesInFull;
    const i32 shown = std::min(time, 0xFFFF);
    // Remembers where this record starts and how it looks in full, so that `endBlockAtLastPlace`
    // can exchange it later. This must happen before the cursor moves.
    r.last = {
        r.cursor, r.timeAccumulator, {GhostCode::Place, u8(x >> 8), u8(x), u8(y >> 8), u8(y), u8(z >> 8), u8(z), u8(shown >> 8), u8(shown), u8(yaw), u8(roll)}};
    if (!step) {
        r.cursor = std::copy(std::begin(r.last.whole), std::end(r.last.whole), r.cursor.get());
        r.lastPlaceTime = r.timeAccumulator;
    } else if (dx || dy || dz) {
        Writer().byte(dx).byte(dy).byte(dz).byte(yaw).byte(roll);
    } else {
        // Without movement the angles are left out too; the next longer record brings them.
        Writer().byte(GhostCode::Still);
    }
    r.lastX = x, r.lastY = y, r.lastZ = z;
    ++r.recordCounter;
}

// Playback takes the same time for every step between two places with full coordinates. The last step is usually shorter, so the place before gets full
// coordinates.
void endBlockAtLastPlace() {
    GhostRecorder& r = recorder();
    if (!r.recordCounter || *r.last.record == GhostCode::Place) return;
    u8* const place = r.last.record;
    // Events may have been recorded after the last place, so the bytes behind it have to be kept.
    const u8* const rest = place + (*place == GhostCode::Still ? 1 : 5);
    const std::size_t restSize = std::size_t(r.cursor.get() - rest);
    u8* const end = place + std::size(r.last.whole);
    // The record grows and the ranges may overlap. The bytes behind it must move first, or the
    // full place would overwrite them.
    std::memmove(end, rest, restSize);
    std::copy(std::begin(r.last.whole), std::end(r.last.whole), place);
    r.cursor = end + restSize;
    // The final place then shows the time since this place, not since the start of the old block.
    r.lastPlaceTime = r.last.time;
}

void stopWhenFull() {
    constexpr i32 NoticeFrames = 180;
    GhostRecorder& r = recorder();
    if (r.cursor + Reserve <= r.end.get()) return;
    r.recording = 0;
    r.tape->length = u16(r.cursor.get() - r.start.get());  // `raceTime` stays 0, so `Ghost_IsWhole` refuses this incomplete run
    if (Game().demoMode) return;
    r.full = 1;
    r.messageTimer = frames(NoticeFrames);
}
}  // namespace

void Ghost_AllocAndBegin() {
    GhostRecorder& r = recorder();
    if (!r.tape) {
        r.tape = static_cast<GhostTape*>(AllocMem(GhostTapeSize));
        r.start = r.tape->stream();
        r.end = reinterpret_cast<u8*>(r.tape.get()) + GhostStreamLimit;
    }
    Ghost_BeginRecording();
}

void Ghost_BeginRecording() {
    GhostRecorder& r = recorder();
    // If there is no tape or kart, the return below leaves the recorder switched off.
    r.recording = 0;
    const Driver* const d = driver();
    if (!r.tape || !d || !d->kartInstance) return;
    std::memset(static_cast<void*>(r.tape.get()), 0, sizeof(GhostTape));
    r.tape->marker = Marker;
    r.tape->level = ActiveTrack_IsActiveFor(Game().levelId, GameMode_ClassifyCurrent()) ? CustomLevel : i16(Game().levelId);
    r.tape->character = Globals().characterIds[0];
    r.start = r.cursor = r.tape->stream();
    r.end = reinterpret_cast<u8*>(r.tape.get()) + GhostStreamLimit;
    r.frameCounter = r.recordCounter = r.timeAccumulator = r.lastPlaceTime = 0;
    r.lastX = r.lastY = r.lastZ = r.turboPause = 0;
    // Values that differ from a usual index and frame, so that the first place is preceded by its
    // animation.
    r.lastAnimation = r.lastFrame = -1;
    r.lastInstanceFlags = 0;
    r.full = 0;
    r.messageTimer = 0;
    r.recording = 1;
}

void Ghost_RecordEvent(i32 reserves, u32 kind, i32 power) {
    constexpr u32 Often = 4;
    constexpr i32 Pause = 30;
    GhostRecorder& r = recorder();
    // Events with this bit are written at most once in a pause of 30 frames; others are always
    // written while recording.
    if (!r.recording || ((kind & Often) && r.turboPause > 0)) return;
    if (kind & Often) r.turboPause = i16(frames(Pause));
    Writer().byte(GhostCode::Turbo).word(reserves).byte(i32(kind)).word(power);
    stopWhenFull();
}

void Ghost_RecordFrame(bool force) {
    GhostRecorder& r = recorder();
    const Driver* const d = driver();
    if (!r.recording || !d || !d->kartInstance) return;
    if (r.turboPause > 0) --r.turboPause;
    if (force || r.frameCounter % frames(Steps) == 0) {
        const Instance& kart = *d->kartInstance;
        writeAnimation(kart);
        writeWaterSplit(kart);
        writePlace(*d, kart, force);
        r.lastInstanceFlags = kart.flags;
        stopWhenFull();
    }
    ++r.frameCounter;
    // Added after the place is written, so a place carries the time at which its frame began.
    r.timeAccumulator += Game().frameTicks;
}

void Ghost_Tick(bool force) {
    if (!force) {
        constexpr u32 Stands = GameMode::AnyPause | GameMode::Freeze;
        if (!recorder().recording || (Game().gameMode & Stands) || Game().startCountdown > 0) return;
    }
    Ghost_RecordFrame(force);
    if (!force && (Game().gameMode & GameMode::RaceOver)) Ghost_EndRecording();
}

// Completes the last regular place, then adds a final one and the results of the race. A second
// call does nothing, since `recording` is already 0.
void Ghost_EndRecording() {
    GhostRecorder& r = recorder();
    if (!r.recording) return;
    endBlockAtLastPlace();
    // `Ghost_Tick` has already added this frame's time, but the kart hasn't moved since
    if (r.frameCounter) r.timeAccumulator -= Game().frameTicks;
    Ghost_RecordFrame(true);
    if (!r.recording) return;  // the last place has filled the tape, so the run isn't whole and can't become a ghost
    const Driver& d = *driver();
    r.tape->length = u16(r.cursor.get() - r.start.get());
    r.tape->endSpeed = d.speed;
    r.tape->endVerticalSpeed = d.velocity.y;
    r.tape->raceTime = d.raceTime;
    r.recording = 0;
}
