/*
 * Plays recorded runs by unpacking a byte stream into position keys and moving a kart between
 * them. Ghosts_Setup creates the karts and attaches their tapes, Ghost_StartAll rewinds them, and
 * Ghost_PlaybackUpdate then runs as the update of each ghost's thread. The GhostPlayer holds the
 * state they share: the cursor in the stream, the keys of one block and the span of time which
 * that block covers. When no further block can be read, the kart is handed to the robot code or
 * hidden.
 */
#include "game/world/race/ghost.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/text.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/records.h"
#include "game/engine/cards/progress.h"
#include "game/engine/formats/level_ghosts.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/mempack.h"
#include "game/engine/picture/font.h"
#include "game/engine/transform.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/race/race_births.h"
#include "game/world/robot/robot.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <type_traits>

using namespace ids;

namespace {
constexpr i32 MostKeys = i32(std::extent_v<decltype(GhostPlayer::keys)>);

// Big-endian and signed: the bytes 0xFF 0xFE give -2.
i32 big16(const u8* p) { return i16(p[0] << 8 | p[1]); }

bool isEvent(u8 code) { return code == GhostCode::Animation || code == GhostCode::Turbo || code == GhostCode::WaterSplit; }
// The first test must stay in front, since the size is looked up from the byte at `at`.
bool isWhole(const u8* at, const u8* end) { return at < end && end - at >= GhostCode::size(*at); }

// A place holds absolute coordinates in steps of 8 units. Codes other than a place or a still key
// are themselves the first of three signed differences: after x = 800, a first byte of 0xFE (-2)
// gives x = 784. Angles are stored in steps of 16, so that one byte covers a turn of 4096.
GhostKey readKey(const u8* p, const GhostKey& last) {
    GhostKey key = last;
    if (*p == GhostCode::Place) {
        key.position = {i16(big16(p + 1) * 8), i16(big16(p + 3) * 8), i16(big16(p + 5) * 8)};
        key.angles = {0, i16(p[9] * 16), i16(p[10] * 16)};
    } else if (*p != GhostCode::Still) {
        key.position = {i16(last.position.x + i8(p[0]) * 8), i16(last.position.y + i8(p[1]) * 8), i16(last.position.z + i8(p[2]) * 8)};
        key.angles = {0, i16(p[3] * 16), i16(p[4] * 16)};
    }
    key.events = p + GhostCode::size(*p);
    return key;
}

// Falls back to animation 0 if the model has no frames for `number`. Interpolated animations count
// recorded frames double, and the result stops at the last frame: frame 7 of an interpolated
// animation with 12 frames becomes 14, then 11.
void animate(Instance& kart, i32 number, i32 frame) {
    const i32 animation = Instance_GetAnimFrameCount(&kart, number) ? number : 0, count = Instance_GetAnimFrameCount(&kart, animation);
    kart.animIndex = u8(animation);
    kart.animFrame = i16(std::clamp(Anim_IsInterpolatedAt(&kart, animation) ? 2 * frame : frame, 0, std::max(count - 1, 0)));
}

void perform(Driver& d, const u8* event) {
    Instance& kart = *d.kartInstance;
    if (*event == GhostCode::Animation) return animate(kart, event[1], event[2]);
    if (*event == GhostCode::WaterSplit) {
        kart.flags = event[1] ? kart.flags | InstanceFlag::WaterSplit : kart.flags & ~InstanceFlag::WaterSplit;
        return;
    }
    // A turbo on the tape is skipped during the countdown, during the intro and while sound is
    // disabled.
    const bool races = Game().startCountdown <= 0 && !(Game().gameMode & GameMode::StartIntro) && Globals().soundEnabled;
    if (races) Kart_AddTurbo(&d, big16(event + 1), event[3], big16(event + 4));
}

// Performs the events that follow each key before `key`, once per key, even if a long frame jumps
// over several keys. The cursor remembers how far this has come within the block.
void performUpTo(Driver& d, GhostPlayer& tape, i32 key) {
    if (tape.eventCursor < 0) tape.eventCursor = 0;
    for (; tape.eventCursor < key; ++tape.eventCursor)
        for (const u8* at = tape.keys[tape.eventCursor].events; isWhole(at, tape.end) && isEvent(*at); at += GhostCode::size(*at)) perform(d, at);
}

// A block goes from one GhostCode::Place to the next, which holds the block's duration.
bool readBlock(Driver& d, GhostPlayer& tape) {
    const u8 *at = tape.cursor, *const end = tape.end;
    for (; isWhole(at, end) && isEvent(*at); at += GhostCode::size(*at)) perform(d, at);  // events at the beginning of the tape, before the first position
    i32 keys = 0;
    // A block with more keys than fit, or without a closing place, ends the playback.
    for (; isWhole(at, end) && keys < MostKeys; at += GhostCode::size(*at)) {
        if (isEvent(*at)) continue;
        tape.keys[keys] = readKey(at, keys ? tape.keys[keys - 1] : GhostKey{});
        // The first key is the opening place, so a place closes the block only from the second key
        // on.
        if (++keys < 2 || *at != GhostCode::Place) continue;
        // The cursor stays on the closing place, which is read again as the first key of the next
        // block. Positions therefore join without a jump.
        tape.cursor = at;
        // At least 1, because place() divides by the duration.
        tape.blockDuration = std::max(u16(big16(at + 7)), u16(1));
        // Blocks follow each other without a gap: with durations of 480 and 512 the second one
        // covers the times 480 to 991.
        tape.timeBase = tape.blockEnd;
        tape.blockEnd += tape.blockDuration;
        tape.keyCount = keys - 1;
        tape.eventCursor = -1;
        return true;
    }
    return false;
}

i16 blend(i32 a, i32 b, i32 part) { return i16(a + ((b - a) * part >> 12)); }
// Wraps the result to 0..4095, so that 4098 becomes 2.
i16 blendAngle(i32 a, i32 b, i32 part) {
    const i32 turn = Angle_Signed(b - a);
    return i16((a + (turn * part >> 12)) & 4095);
}

void place(Driver& d, GhostPlayer& tape, i32 time) {
    // Keys are spread evenly over the block's duration. The result is a key number with 12 bits of
    // fraction: with 4 steps in 400 ticks, 150 ticks give 6144, which is key 1 and part 2048,
    // halfway to key 2. The product needs 64 bits.
    const i64 along = i64(tape.keyCount) * (time - tape.timeBase) * 4096 / tape.blockDuration;
    const bool inside = along >> 12 < tape.keyCount;
    const i32 key = inside ? i32(along >> 12) : tape.keyCount - 1, part = inside ? i32(along & 4095) : 0;
    const GhostKey &from = tape.keys[key], &to = tape.keys[key + 1];
    const SVec3 at{blend(from.position.x, to.position.x, part), blend(from.position.y, to.position.y, part), blend(from.position.z, to.position.z, part)};
    d.rotation = {0, blendAngle(from.angles.y, to.angles.y, part), blendAngle(from.angles.z, to.angles.z, part)};
    // Driver positions have 8 bits of fraction, while the matrix takes whole units.
    d.position = {at.x << 8, at.y << 8, at.z << 8};
    Instance& kart = *d.kartInstance;
    Matrix_FromAngles(kart.matrix, d.rotation);
    kart.matrix.t = {at.x, at.y, at.z};
    performUpTo(d, tape, key);
}

void idle(Thread*) {}

// Lets the kart go on after the tape, with the speed at which the recorded run ended.
void driveOn(Thread* thread, Driver& d, const GhostPlayer& tape) {
    d.speed = i16(tape.tape ? tape.tape->endSpeed : 0);
    d.velocity.y = tape.tape ? tape.tape->endVerticalSpeed : 0;
    d.headingYaw = d.rotation.y;
    // Ghosts are born with this flag. It is cleared first, so that finding it set after the
    // conversion shows that the robot code has taken over.
    d.kartFlags &= ~KartFlag::ComputerDriven;
    Robot_ConvertDriver(d);
    const bool drives = d.kartFlags & KartFlag::ComputerDriven;
    d.kartFlags |= KartFlag::Finished;
    thread->flags |= ThreadFlag::NoContact;
    if (drives) return Robot_DriveUpdate(thread);
    d.kartInstance->flags |= InstanceFlag::Hidden;
    d.ghostStarted = 0;
    Thread_SetUpdate(thread, callback<idle>);
}

constexpr u32 SecondTape = 2;  // bit of the track's flags: the player has beaten the first ghost, so the second ghost races

// The cast turns a negative level number into a large one, which fails the same range test. Levels
// outside the table have no flags, and thus no ghost of the track.
u32 trackFlags() {
    const auto& tracks = Progress_Records().track;
    return u32(Game().levelId) < std::size(tracks) ? tracks[Game().levelId].flags : 0;
}

bool mayRace(const Driver& d) {
    const GameState& game = Game();
    if (d.ghostIndex == 0) return Ghost_Recorder().enabled;
    if (d.ghostIndex != 1 || ActiveTrack_IsActiveFor(game.levelId, GameMode_ClassifyCurrent()) || Game_IsTimeTrialRace()) return false;
    return trackFlags() & 1;
}

// Character slot 1 belongs to the saved ghost, slots 2 and 3 to the first and second ghost of the
// track.
i32 characterOf(const Driver& d) {
    if (d.ghostIndex == 0) return Globals().characterIds[1];
    return Globals().characterIds[trackFlags() & SecondTape ? 3 : 2];
}

// Rewinds the tape. With blockEnd at 0, the next playback update begins by reading the first
// block.
void start(Thread* thread, Driver& d, GhostPlayer& tape) {
    tape.cursor = tape.start;
    tape.time = tape.timeBase = tape.blockEnd = tape.startTime = 0;
    Ghost_Recorder().playing = 1;
    d.ghostStarted = 1;
    const i32 character = characterOf(d);
    ModelRecord* const model = Model_FindKart(character & 15);
    if (!model) {
        d.ghostStarted = 0;
        d.kartInstance->flags |= InstanceFlag::Hidden;
        return;
    }
    const i32 racer = Kart_RacerSlotForDriver(d.driverId);
    const bool large = racer >= 0 ? racer < Racers_Count() && Racers_Table()[std::size_t(racer)].keepsSize : character == num(CharacterId::Zyrox);
    d.tireSize = large ? i16(0) : NeutralScale;
    Instance_Init(d.kartInstance, model, d.ghostIndex ? "ghost1" : "ghost0", thread, InstanceFlag::VisibleMask);
    // One update now puts the kart at the start of the tape, so that its first position and angles
    // can be noted below. It needs `playing` and `ghostStarted`, which were set above.
    Ghost_PlaybackUpdate(thread);
    tape.firstPosition = {i16(d.position.x >> 8), i16(d.position.y >> 8), i16(d.position.z >> 8)};
    tape.firstAngles = d.rotation;
}

bool isTimeTrial() { return (Game().gameMode & (GameMode::Cutscene | GameMode::TimeTrial | GameMode::MenuScene)) == GameMode::TimeTrial; }

void showNotice(const Driver& d) {
    constexpr int Middle = 256, Lines[] = {40, 50}, Font = 2;
    GhostRecorder& ghost = Ghost_Recorder();
    // Only the ghost with index 0 draws the notice, or two ghosts would count the timer down twice
    // as fast.
    if (ghost.messageTimer <= 0 || d.ghostIndex != 0) return;
    const u32 colour = Game().frameCount / frames(1) & 1 ? 3 : 4;
    for (int i = 0; i < 2; ++i)
        if (const char* const text = Globals().strings ? Globals().strings[Text::GhostNotice1 + i].get() : nullptr)
            Font_DrawString(text, Middle, Lines[i], Font, colour | TextColour::AlignCentre);
    --ghost.messageTimer;
}
}  // namespace

// The ghosts of a track come one after the other: the first once the target time is beaten, the second once the first ghost is beaten.
static GhostTape* tapeOfTrack() {
    constexpr i32 Laps = 3;
    GameState& game = Game();
    // The level's own tapes are used only for races over three laps.
    const bool own = game.level && game.lapCount == Laps && !ActiveTrack_IsActiveFor(game.levelId, GameMode_ClassifyCurrent());
    return own ? Level_GhostTape(*game.level, trackFlags() & SecondTape ? 1 : 0) : nullptr;
}

static void insert(GhostPlayer& player, GhostTape& tape) {
    constexpr u32 LongestStream = GhostTapeSize - sizeof(GhostTape);
    player.tape = &tape;
    player.start = player.cursor = tape.stream();
    // Caps the stored length at what fits behind the header in GhostTapeSize bytes, so that `end`
    // can't lie beyond that.
    player.end = tape.stream() + std::min<u32>(tape.length, LongestStream);
}

void Ghosts_Setup() {
    // Set in other modes too, because mayRace() asks for it.
    Ghost_Recorder().enabled = Game().savedGhostLoaded != 0;
    if (!isTimeTrial()) return;
    for (i16 index = 0; index < 2; ++index) {
        auto* const player = static_cast<GhostPlayer*>(AllocMem(sizeof(GhostPlayer)));
        // A cleared player has no start and no end, by which Ghost_StartAll and the playback
        // recognise a ghost without a tape.
        std::memset(static_cast<void*>(player), 0, sizeof *player);
        Driver* const ghost = Race_BirthGhostDriver(index + 1);
        if (!ghost) continue;
        ghost->ghostTape = player;
        ghost->ghostIndex = index;
        ghost->kartInstance->flags |= InstanceFlag::Hidden;
        GhostTape* const saved = Game().savedGhostLoaded ? Globals().ghostLoadBuffer.get() : nullptr;
        GhostTape* const tape = index ? tapeOfTrack() : saved;
        if (!tape) continue;
        insert(*player, *tape);
        // Only a ghost of the track that may really race announces its time.
        if (!index || !mayRace(*ghost)) continue;
        Game().race.ghostTime = tape->raceTime;
        Game().race.secondGhost = (trackFlags() & SecondTape) != 0;
    }
}

void Ghost_StartAll() {
    for (Thread* thread = Game().threadBuckets[Bucket::Ghost].first; thread; thread = thread->sibling) {
        Driver* const d = Thread_Object<Driver>(thread);
        GhostPlayer* const tape = d ? d->ghostTape.get() : nullptr;
        if (tape && d->kartInstance && tape->start && tape->end.raw > tape->start.raw && mayRace(*d)) start(thread, *d, *tape);
    }
}

void Ghost_PlaybackUpdate(Thread* thread) {
    constexpr u32 Shown = InstanceFlag::BlendMask | InstanceFlag::Hidden, Translucent = 6u << InstanceFlag::BlendShift;
    constexpr i16 Faint = 2560;
    Driver& d = *Thread_Object<Driver>(thread);
    Instance& kart = *d.kartInstance;
    GhostPlayer* const tape = d.ghostTape;
    if (!tape) kart.flags |= InstanceFlag::Hidden;
    std::fill(std::begin(kart.scale), std::end(kart.scale), NeutralScale);
    showNotice(d);
    const bool plays = tape && Ghost_Recorder().playing && !(Game().gameMode & GameMode::AnyPause) && tape->end.raw > tape->start.raw && d.ghostStarted;
    if (!plays) return;

    const bool waits = Game().startCountdown > 0;
    d.reserves = i16(std::max(d.reserves - Game().frameTicks, 0));
    if (!waits && !d.ghostCountdownSeen) d.ghostCountdownSeen = 1, tape->startTime = -1;
    kart.fade = Faint;
    // Also makes the kart visible again, which Ghosts_Setup had hidden.
    kart.flags = (kart.flags & ~Shown) | Translucent;
    const i32 time = std::max(tape->time, 0);
    // A loop, since one long frame can pass several short blocks.
    while (time >= tape->blockEnd) {
        // Finishes the events of the old block before readBlock() overwrites its keys. At 0 no
        // block has been read yet.
        if (tape->blockEnd) performUpTo(d, *tape, tape->keyCount);
        if (!readBlock(d, *tape)) return driveOn(thread, d, *tape);
    }
    place(d, *tape, time);
    if (waits)
        kart.flags |= InstanceFlag::Hidden;  // until the start the ghost stands in the same place as the player's kart
    else
        tape->time += Game().frameTicks;
}
