/*
 * Plays one streamed track at a time and keeps its state: `Xa_PlayTrack` notes the track as
 * playing, a job reads its sectors, and `Xa_UpdateStream` hands them to the stream, measures the
 * level, fades, and notices the end. Volume, position and track number are in the sound state, so
 * that a restored state can go on with the track. On top of this, voice lines are turned into
 * track numbers, and game events into changes of the music or of the voice lines.
 */
#include "game/engine/sound/xa.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/job.h"
#include "core/table.h"
#include "game/engine/frame_rate.h"
#include "game/engine/random.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/music.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_voice.h"
#include "psx/disc/voices.h"
#include "psx/disc/xa_track.h"
#include "psx/spu/audio.h"
#include "psx/spu/spu.h"
#include "psx/spu/spu_state.h"
#include "psx/spu/xa_stream.h"

#include <algorithm>

using namespace ids;

enum XaState : i32 { Idle, FromDrive = 2, Playing = 3, Fading = 4 };  // values of GameGlobals::xaState; nothing sets FromDrive
static constexpr i32 FadeStep = 1024;

// A track may have many megabytes, and the drive may be asleep, so a job usually reads the track.
static Job<XaSectors> s_reading;

static void play(XaSectors&& track) {
    const SoundEngineState& s = Sound_State();
    XaStream_Play(std::move(track), {s.xaCategory, s.xaIndex, true}, i16(s.xaVolume), i16(s.xaVolume));
}

static bool startReading(i32 category, i32 index) {
    XaTrackFile track;
    const auto source = std::make_shared<XaFileSource>();
    // Lookup and opening come before anything is stopped, so an unknown track or a missing file
    // leaves the current track playing.
    if (!Xa_LookupTrack(category, index, track) || !XaFile_Open(Xa_FormatPath(category, track), *source)) return false;
    s_reading.stop();
    XaStream_Clear();
    // The job shares ownership of the file source, which therefore outlives this function. The
    // result is fetched by `playWhatWasRead`.
    return s_reading.start([source, entry = track.entry] {
        XaSectors sectors{};
        Xa_CollectChannel(*source, entry.channel, u32(entry.length), sectors);
        return sectors;
    });
}

// The shift turns the player's setting into a stream volume: 255 becomes 32640, which still fits
// the i16 that the stream takes; 256 would not.
static i32 volumeOf(i32 category) { return (category == XaCategory::Music ? Globals().musicVolume : Globals().voiceVolume) << 7; }

bool Xa_PlayTrack(i32 category, i32 index) {
    GameGlobals& g = Globals();
    const bool waits = Audio_IsQueuedMode();
    XaSectors track{};
    if (!Spu_Init() || !(waits ? Xa_ReadTrack(category, index, track) : startReading(category, index))) return false;
    g.xaState = Playing;
    g.xaStopRequest = 0;
    g.voiceLevelPeak = 0;
    SoundEngineState& s = Sound_State();
    // These fields have to be set before `play`, which reads the category, index and volume from
    // them. The position 0 also tells `Xa_OnStateRestored` that nothing of the track has been
    // heard yet.
    s.xaCategory = category;
    s.xaIndex = index;
    s.xaVolume = volumeOf(category);
    s.voiceLevel = s.voiceLevelSlot = s.voiceLevelCount = s.xaLastPosition = 0;
    std::fill(std::begin(s.voiceLevelHistory), std::end(s.voiceLevelHistory), 0);
    if (waits) play(std::move(track));
    return true;
}

i32 Xa_TrackLength(i32 category, i32 index) {
    XaTrackFile file;
    return Xa_LookupTrack(category, index, file) ? file.entry.length : 0;
}

bool Xa_BeginSectorStream(u32 channel, i16 left, i16 right) {
    s_reading.stop();
    return Spu_Init() && channel < 256 && XaStream_BeginSectors(u8(channel), left, right);
}

i32 Xa_OutputPosition() {
    const AudioLock lock;
    const XaStream& s = g_spu.stream;
    if (!s.tracked || s.rate < 1) return 0;
    const u64 length = Audio_FramesAt44100(s.totalFrames, s.rate);
    // The position stops at the track's length if that is known, and is then counted in units of
    // 256 frames: one second, 44100 frames, gives 172.
    return i32(std::min<u64>(std::min(s.outputPosition, length ? length : s.outputPosition) >> 8, 0x7FFFFFFF));
}

static void XaLevel_Push(i32 level) {
    SoundEngineState& s = Sound_State();
    static constexpr i32 Kept = 3;
    // A ring of the last three levels; the peak is the highest of those filled so far. After 5, 9,
    // 2 and 4 the ring holds 4, 9, 2 and the peak is 9; a further 1 replaces the 9, and the peak
    // falls to 4.
    s.voiceLevel = s.voiceLevelHistory[s.voiceLevelSlot % Kept] = level;
    s.voiceLevelSlot = (s.voiceLevelSlot + 1) % Kept;
    s.voiceLevelCount = std::min(s.voiceLevelCount + 1, Kept);
    Globals().voiceLevelPeak = *std::max_element(s.voiceLevelHistory, s.voiceLevelHistory + s.voiceLevelCount);
}

static void measure(i32 before, i32 now) {
    if (!Sound_State().voiceLevelCount) return XaLevel_Push(XaStream_LevelAt(u64(now)));
    // Catches up on the positions since the last call, but on no more than the ring can keep: from
    // 10 to 12 it pushes 11 and 12, from 10 to 20 only 18, 19 and 20. If the position hasn't
    // moved, nothing is pushed.
    for (i32 at = std::max({before + 1, now - 2, 0}); at <= now && now > before; ++at) XaLevel_Push(XaStream_LevelAt(u64(at)));
}

static void noteStop() {
    GameGlobals& g = Globals();
    g.xaStopRequest = 0;
    g.xaState = Idle;
    Sound_State().xaStopTime = i32(Game().frameClock);
}
static void silenceMeter() { Sound_State().voiceLevel = Globals().voiceLevelPeak = 0; }

static void fade(i32 steps) {
    SoundEngineState& s = Sound_State();
    // The division rounds up, so the volume stays above 0 while the fade goes on. At volume 2500
    // and step 1024 the limit is 3: two steps leave 452, three end the track. A step of 0 ends it
    // at once instead of dividing by zero.
    if (s.xaFadeStep > 0 && steps < (s.xaVolume + s.xaFadeStep - 1) / s.xaFadeStep) {
        s.xaVolume -= steps * s.xaFadeStep;
        return Spu_SetCdVolume(i16(s.xaVolume), i16(s.xaVolume));
    }
    s.xaVolume = 0;
    XaStream_Clear();
    noteStop();
    silenceMeter();
}

static void playWhatWasRead() {
    if (auto read = s_reading.take(); read && read->value && read->value->count) play(std::move(*read->value));
}

void Xa_FinishReading() {
    if (Globals().xaState != Playing) return;
    s_reading.wait();
    playWhatWasRead();
}

void Xa_UpdateStream() {
    GameGlobals& g = Globals();
    if (g.xaState == Fading) s_reading.stop();  // the track that is being read was never heard, so there is nothing to fade
    // While the job runs, the stream is still inactive; going on would take that for the end of
    // the track and set the state to idle. After a failed reading the job no longer runs, and then
    // the same check rightly ends the track.
    if (s_reading.isRunning()) return;
    playWhatWasRead();
    if (!XaStream_IsActive()) {
        if (g.xaState == Fading) return fade(1);
        if (g.xaState != Idle) noteStop();
        return silenceMeter();
    }
    const i32 before = Sound_State().xaLastPosition, now = Xa_OutputPosition();
    measure(before, now);
    Sound_State().xaLastPosition = now;
    // The fade follows the played audio rather than the number of calls. At least one step is
    // taken, so it also ends when the position stands still.
    if (g.xaState == Fading) fade(std::max(now - before, 1));
}

void Xa_OnStateRestored() {
    s_reading.stop();
    SoundEngineState& s = Sound_State();
    if (Globals().xaState != Playing) return;
    // a track that was still being read when the state was saved has to be read anew
    if (!s.xaLastPosition && !XaStream_IsActive()) return void(Xa_PlayTrack(s.xaCategory, s.xaIndex));
    s.xaVolume = volumeOf(s.xaCategory);  // the player may have changed the volume since
    Spu_SetCdVolume(i16(s.xaVolume), i16(s.xaVolume));
}

void Xa_FadeOut() {
    if (Globals().xaState != FromDrive && Globals().xaState != Playing) return;
    Globals().xaState = Fading;
    Sound_State().xaFadeStep = FadeStep;
}

void Xa_Stop() {
    s_reading.stop();
    XaStream_Clear();
    noteStop();
}

// A row is the group of tracks that a speaker has for some kinds of line. The first CommonRows rows exist in every language, the others only in the disc's own
// language.
static constexpr i32 SpeakerRows = 11, CommonRows = 8;
// By kind of ids::VoiceLine: the row of tracks for `trackOf`.
static constexpr auto RowOfKind = Table_Of<u8>({
    4, 1, 5, 2,  1,  1,  1, 3,  6,  6,   // 0-9: for example hits, spins, bumps and long jumps
    7, 7, 7, 7,  7,  4,  0, 0,  0,  0,   // 10-19: weapons, boosts, time crates
    0, 8, 8, 8,  31, 23, 8, 31, 16, 31,  // 20-29: not used
    1, 8, 1, 16, 1,  31, 4, 4,  2,  31,  // 30-39: not used
});

i32 Xa_VoiceRow(i32 kind) { return u32(kind) < std::size(RowOfKind) ? RowOfKind[kind] : 0; }

// Chooses the row of tracks for a line. In a boss race, a boss's lines about weapons use a random
// row from 4 to 7. Rows from 8 to 10 need the language number 0, and whatever can't be used, such
// as 31 in the table, falls back to row 0.
static i32 rowOf(const ::VoiceLine& line) {
    constexpr u32 FirstTaunt = 4, Taunts = 4;  // the first row of taunts, and the number of such rows
    const bool isBoss = std::ranges::any_of(CharacterOfBoss, [&](CharacterId boss) { return num(boss) == line.character; });
    if (Game().gameMode & GameMode::BossRace && line.kind >= ids::VoiceLine::UsesBomb && line.kind <= ids::VoiceLine::DropsWeapon && isBoss)
        return i32(FirstTaunt + SoundRng_Next() % Taunts);
    const i32 row = Xa_VoiceRow(line.kind);
    return row < CommonRows || (row < SpeakerRows && Voices_ActiveLanguage(line.character) == 0) ? row : 0;
}

// A speaker has two tracks for each common row, and one for each other row.
static i32 trackOf(i32 speaker, i32 row) {
    static constexpr i32 TracksASpeaker = 2 * CommonRows + SpeakerRows - CommonRows;
    // A speaker has 19 tracks: 16 for the common rows and 3 for the others. Speaker 2 starts at
    // 38, so row 3 gives 44 or 45 by chance, and row 9 gives 38 + 8 + 9 = 55.
    const i32 first = speaker * TracksASpeaker;
    return row < CommonRows ? first + 2 * row + i32(SoundRng_Next() % 2) : first + CommonRows + row;
}

void Xa_Speak(i32 category, i32 track) {
    static constexpr i32 Pause = 30, UnitsAFrame = 5;  // Pause: in 1/30 s; UnitsAFrame: sectors that are played in 1/30 s
    const i32 length = Xa_PlayTrack(category, track) ? Xa_TrackLength(category, track) : 0;
    // A track of 300 sectors gives 60 + 30 = 90, or three seconds. If the track can't play, the
    // length is 0 and the pause alone remains, so waiting lines don't follow each other at once.
    Globals().voiceLineBusy = i16(frames(length / UnitsAFrame + Pause));
}

void Xa_PlayVoiceLine(const ::VoiceLine* line) {
    // `isSpeaking` compares against this copy to tell whose voice the stream carries.
    Sound_State().lastVoiceEvent = *line;
    Xa_Speak(XaCategory::Voice, trackOf(line->character & 15, rowOf(*line)));
}

static void silenceAll() {
    GameGlobals& g = Globals();
    Sound_State().musicHold = 0;
    Xa_FadeOut();
    Music_FadeOutCurrent();
    Sound_StopVoices(1, 1, MusicVoice);
    g.pausedVoiceCount = 0;
}

static void playSong() {
    Music_StopAll();
    Sound_State().musicMode = 0;
    Music_Play(Song::Level, 0, nullptr, 0);
}

static void playHubSong() {
    Music_StopAll();
    Sound_State().musicMode = AudioEvent::HubLayers;
    const i32 hub = Game().levelId - Level::PrismHollow;
    // The mask has one bit for the hub: the third of the five levels gives 1 << 2 = 4. In a level
    // outside the five, the old music has been stopped and no new song starts.
    if (hub >= 0 && hub < 5) Music_Play(Song::Level, 0, Music_HubLayers(), 1u << hub);
}

static void voiceLines(bool on) {
    if (on) {
        // Clearing the flag and the timer allows `greet` to speak again. This also happens on
        // `AudioEvent::FullVolume`, which passes through here too.
        Sound_State().voiceQueueFlag = 0;
        Sound_State().voiceQueueTimer = 0;
    } else {
        Sound_State().musicHold = 1;
    }
    VoiceLine_SetEnabled(on);
}

void Xa_HandleEvent(i32 kind) {
    SoundEngineState& s = Sound_State();
    switch (kind) {
    case AudioEvent::Silence: return silenceAll();
    case AudioEvent::MenuSong44:
    case AudioEvent::MenuSong39: return playSong();
    case AudioEvent::HubLayers: return playHubSong();
    case AudioEvent::RaceMusic:
        Xa_PlayTrack(XaCategory::Music, XaMusic::Race0 + s.xaCycleIndex);
        // Goes through four race tracks in turn, 0, 1, 2, 3 and then 0 again, and moves on even if
        // the track couldn't play.
        s.xaCycleIndex = i16((s.xaCycleIndex + 1) % 4);
        return;
    case AudioEvent::ArenaMusic: Music_StopCurrent(); return Music_StopAll();
    case AudioEvent::VoicesOn: return voiceLines(true);
    case AudioEvent::VoicesOff:
    case AudioEvent::RaceEnd: return voiceLines(false);
    case AudioEvent::FinalLap:
        s.musicHold = 0;
        Music_SetQuietVolume();
        Xa_PlayTrack(XaCategory::Music, XaMusic::FinalLap);
        return;
    case AudioEvent::FullVolume: Music_SetFullVolume(); return voiceLines(true);
    case AudioEvent::ResultTrack:
        s.musicHold = 0;
        Music_FadeOutCurrent();
        // `xaEventTrack` has to be set before the event arrives. Its number also decides the
        // category: from `ResultFirst` on it is an extra track, below that it is music.
        Xa_PlayTrack(s.xaEventTrack >= XaExtra::ResultFirst ? XaCategory::Extra : XaCategory::Music, s.xaEventTrack);
        return;
    default: return;
    }
}
