/*
 * Plays songs from a bank in memory by reading the events of their tracks as time passes.
 * `Music_BindSequenceTables` finds the bank's tables, and `Music_StartSongInSlot` gives a slot its
 * tempo, volume and tracks. At each update, `Music_Tick` moves the slots' time on, and `runTrack`
 * runs the events that are due through a table of opcodes, which start and change notes. Slots,
 * tracks and the bound bank are shared through `Sound_State()`. Addresses are checked against the
 * size of the bank before song data is used.
 */
#include "game/engine/sound/sequencer.h"

#include "core/ids/level.h"
#include "core/table.h"
#include "game/engine/sound/music.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_voice.h"

#include <algorithm>
#include <cstring>

static constexpr i32 UpdatesPerSecond = 60;
static constexpr u32 LoopPoint = 2;  // behind a track's two header bytes

static u8* alignTo4(u8* at) { return reinterpret_cast<u8*>((reinterpret_cast<std::uintptr_t>(at) + 3) & ~std::uintptr_t(3)); }

// The tables lie directly behind each other: header, instruments, drums, song offsets, and then
// the songs from the next address divisible by 4. The bank itself is set last, because
// `Music_IsBound` takes it as the sign that the other pointers are valid.
void Music_BindSequenceTables(SongBankHeader* bank) {
    SoundEngineState& s = Sound_State();
    s.instruments = reinterpret_cast<SongInstrument*>(bank + 1);
    s.drums = reinterpret_cast<SongDrum*>(s.instruments + bank->instrumentCount);
    s.songOffsets = reinterpret_cast<u16*>(s.drums + bank->drumCount);
    s.songData = alignTo4(reinterpret_cast<u8*>(s.songOffsets + bank->songCount));
    s.songBank = bank;
}
void Music_UnbindSongBank() { Sound_State().songBank = nullptr; }
bool Music_IsBound() { return Globals().soundEnabled && Sound_State().songBank; }

static bool isSongData(const u8* at) {  // true: the address lies in the song bank; a damaged song may lead elsewhere
    const SongBankHeader* const bank = Sound_State().songBank;
    const u8* const start = reinterpret_cast<const u8*>(bank);
    return at >= start && at < start + bank->size;
}

// Offsets count bytes from the start of the song data. The check covers the song's first byte,
// while tracks and events are checked when they are reached.
const u8* Music_SongAt(i32 song) {
    const SoundEngineState& s = Sound_State();
    if (!Music_IsBound() || song < 0 || song >= s.songBank->songCount) return nullptr;
    const u8* const at = s.songData + s.songOffsets[song];
    return isSongData(at) ? at : nullptr;
}

SongHeader Music_HeaderOf(const u8* song) {
    SongHeader header;
    std::memcpy(&header, song, sizeof header);
    return header;
}

// Gives slots and tracks their numbers, which later starts preserve. Notes that still sound aren't
// released here, so stop the songs first.
void Music_ClearTracks() {
    SoundEngineState& s = Sound_State();
    for (u8 i = 0; i < std::size(s.tracks); ++i) s.tracks[i] = {}, s.tracks[i].number = i;
    for (u8 i = 0; i < std::size(s.slots); ++i) s.slots[i] = {}, s.slots[i].number = i;
}

u32 Music_TicksPerUpdate(i32 ticksPerBeat, i32 tempo, i32 updatesPerSecond) {
    // With 480 ticks in a beat and tempo 120, a second has 960 ticks, and 960 * 65536 / 60 =
    // 1048576 stands for 16 whole ticks. The ticks of a second are cut to 16 bits so that the
    // product fits in 32 bits.
    return (u32(ticksPerBeat) * u32(tempo) / 60 & 0xFFFF) * 65536 / u32(updatesPerSecond);
}

// Reads a pause of variable length and leaves the cursor behind it. Each byte adds 7 bits, and a
// set top bit means that another follows: 0x81 0x48 gives 1 * 128 + 72 = 200.
static u32 Music_ReadDelta(SequenceTrack& track) {
    const u8* at = track.cursor;
    u32 delta = 0;
    for (int i = 0; i < 5; ++i) {  // valid numbers have at most five bytes
        delta = delta << 7 | (*at & 0x7F);
        if (!(*at++ & 0x80)) break;
    }
    track.cursor = at;
    return delta;
}

static SequenceTrack* Music_FindFreeTrack() {
    for (SequenceTrack& track : Sound_State().tracks)
        if (!(track.flags & TrackFlag::Active)) return &track;
    return nullptr;
}

static const u8* trackAt(const u8* song, u32 number) {  // null if the track lies outside the bank
    const u8* const offsets = song + sizeof(SongHeader);
    const u8* const tracks = alignTo4(const_cast<u8*>(offsets + 2 * Music_HeaderOf(song).trackCount));
    // The offset is put together from single bytes, since a song may lie at an odd address. It
    // counts from the aligned end of the offset table.
    const u8* const data = tracks + (offsets[2 * number] | offsets[2 * number + 1] << 8);
    return isSongData(data) ? data : nullptr;
}

static bool playsDrums(const u8* track) { return track[0] & 1; }
bool Music_IsDrumTrack(const u8* song, u32 number) {
    const u8* const track = trackAt(song, number);
    return track && playsDrums(track);
}

static void startTrack(SequenceTrack& track, const u8* data, const SequenceSlot& slot, bool loop, bool audible) {
    const u8 number = track.number;
    track = {};
    track.flags = u8(TrackFlag::Active | (loop ? TrackFlag::Loops : 0) | (playsDrums(data) ? TrackFlag::Drums : 0));
    track.number = number;
    track.trackByte = data[1];
    // Has to follow the assignment of the flags, since it sets or clears `Silent` among them. The
    // next line then takes over the target at once, so a new track doesn't fade in.
    Music_FadeTrack(track, audible);
    track.volume = track.targetVolume;
    track.volumeStep = 1;
    track.bend = track.pan = 128;
    track.slot = slot.number;
    // The loop point lies before the first pause, so this pause is read again at every repeat.
    track.loopPoint = track.cursor = data + LoopPoint;
    track.delta = Music_ReadDelta(track);
}

// The offset is added to the tempo in the song's header, not to the present one. Repeated calls
// therefore don't add up: 120 with offset 10 stays 130.
void Music_SlotSetTempo(SequenceSlot& slot, i32 tempoOffset) {
    const u8* const song = Music_SongAt(slot.song);
    if (!song) return;
    const SongHeader header = Music_HeaderOf(song);
    slot.ticksPerBeat = i16(header.ticksPerBeat);
    slot.tempo = i16(header.tempo + tempoOffset);
    slot.ticksPerUpdate = Music_TicksPerUpdate(slot.ticksPerBeat, slot.tempo, UpdatesPerSecond);
}

// The song has to be loaded and the slot free. Clearing the slot also removes a pause or fade left
// from its last song, while its number survives for the tracks to refer to.
void Music_StartSongInSlot(SequenceSlot& slot, i32 number, i32 tempoOffset, const SongLayers* layers, u32 layer, bool loop) {
    const u8* const song = Music_SongAt(number);
    const u32 trackCount = Music_HeaderOf(song).trackCount;
    const u8 slotNumber = slot.number;
    slot = {};
    slot.number = slotNumber;
    slot.flags = SlotFlag::Playing;
    slot.song = u16(number);
    if (layers && layers->trackCount != trackCount) return;
    slot.layers = layer;
    Music_SlotSetTempo(slot, tempoOffset);
    const bool isMaskSong = number == ids::Song::HelperMask || number == ids::Song::VillainMask;
    slot.volume = slot.targetVolume = isMaskSong && Game().levelId != ids::Level::Logo ? LoudestSongVolume : SongVolume;
    slot.volumeStep = 1;

    for (u32 i = 0; i < trackCount; ++i) {
        const u8* const data = trackAt(song, i);
        SequenceTrack* const track = Music_FindFreeTrack();
        // If the tracks run out, the song plays with those it has so far. Stopping at the first
        // gap also keeps `slot.tracks[i]` equal to the song's track `i`, which
        // `Music_SetTrackMask` needs.
        if (!track || !data) return;
        startTrack(*track, data, slot, loop, !layers || layers->tracks[i] & layer);
        slot.tracks[slot.trackCount++] = track;
    }
}

// The flag is needed beside the target volume: it stops volume events in the song from making a
// hidden track audible again.
void Music_FadeTrack(SequenceTrack& track, bool audible) {
    track.targetVolume = audible ? 255 : 0;
    track.flags = u8(audible ? track.flags & ~TrackFlag::Silent : track.flags | TrackFlag::Silent);
}

void Music_StopTrack(SequenceTrack& track) {
    Sound_Lock();
    // Voices know their track by number alone. Any that stayed behind would be changed by the
    // events of the next song that gets this track.
    Sound_EachActiveVoice([&](SoundVoice& voice) {
        if (voice.kind == MusicVoice && voice.id == track.number) Sound_ReleaseVoice(&voice);
    });
    Sound_Unlock();
    track.flags &= u8(~TrackFlag::Active);
}

void Music_StopSlot(SequenceSlot& slot) {
    for (u32 i = 0; i < slot.trackCount; ++i) Music_StopTrack(*slot.tracks[i]);
    slot.trackCount = 0;  // otherwise a second stop would end tracks that the other slot may use by now
    slot.flags &= u8(~(SlotFlag::Playing | SlotFlag::StopsWhenFaded));
}

// A looping track is merely marked, because `runEvent` sets the cursor after the event and would
// overwrite a jump made here. Without looping, the first track to end stops the whole song.
static void Music_EndOfTrack(SequenceTrack& track) {
    if (track.flags & TrackFlag::Loops)
        track.flags |= TrackFlag::JumpsBack;
    else
        Music_StopSlot(Sound_State().slots[track.slot & 1]);
}

// A track outside the present layer stays silent, even if the song's data set a volume.
static void Music_SetTrackVolumeOp(SequenceTrack& track, u8 volume) {
    if (track.flags & TrackFlag::Silent) return;
    // Setting both values ends a fade that may be under way.
    track.volume = track.targetVolume = volume;
    Music_UpdateTrackVolumes(track);
}

namespace {
struct Opcode {
    // Counts the opcode byte and its arguments, so `runEvent` can step over an event, even one
    // that does nothing.
    u8 length;
    void (*run)(SequenceTrack& track, const u8* arguments);
};
constexpr auto Nothing = [](SequenceTrack&, const u8*) {};
// The event's first byte is the index, so the order is part of the song format: 3 ends a track, 5
// starts a note and 1 releases it.
constexpr auto Opcodes = Table_Of<Opcode>({
    {1, Nothing},
    {2, [](SequenceTrack& t, const u8* a) { Music_NoteOff(t, a[0]); }},
    {2, Nothing},
    {1, [](SequenceTrack& t, const u8*) { Music_EndOfTrack(t); }},
    {2, Nothing},
    {3, [](SequenceTrack& t, const u8* a) { Music_NoteOn(t, a[0], a[1]); }},
    {2, [](SequenceTrack& t, const u8* a) { Music_SetTrackVolumeOp(t, a[0]); }},
    {2, [](SequenceTrack& t, const u8* a) { t.pan = a[0], Music_UpdateTrackVolumes(t); }},
    {2, [](SequenceTrack& t, const u8* a) { Music_UpdateTrackEcho(t, a[0]); }},
    {2, [](SequenceTrack& t, const u8* a) { t.instrument = a[0]; }},
    {2, [](SequenceTrack& t, const u8* a) { t.bend = a[0], Music_UpdateTrackPitches(t); }},
});
}  // namespace

// Runs the track's next event. False: the track has stopped, or its data can't be read.
static bool runEvent(SequenceTrack& track) {
    const u8* const event = track.cursor;
    if (!isSongData(event) || *event >= std::size(Opcodes)) return false;
    const Opcode& opcode = Opcodes[*event];
    opcode.run(track, event + 1);
    // The event may have stopped the song, and then the track must not read on.
    if (!(track.flags & TrackFlag::Active)) return false;
    const bool jumps = track.flags & TrackFlag::JumpsBack;
    track.flags &= u8(~TrackFlag::JumpsBack);
    track.cursor = jumps ? track.loopPoint.get() : event + opcode.length;
    track.delta = Music_ReadDelta(track);
    return true;
}

static bool fade(u8& volume, u8 target, u8 step) {
    if (volume == target) return false;
    // Worked out in 32 bits, since 250 + 8 would wrap around in a byte; the limit makes the last
    // step land exactly on the target.
    volume = u8(volume < target ? std::min<i32>(volume + step, target) : std::max<i32>(volume - step, target));
    return true;
}

static void runTrack(SequenceTrack& track, u32 ticks) {
    static constexpr int MostEvents = 4096;  // limit for one update, since a damaged song may have no pauses
    if (!(track.flags & TrackFlag::Active)) return;
    track.ticks += ticks;
    // Time left over counts towards the next pause. With 16 ticks and a pause of 10, the event
    // runs and 6 remain; an event with pause 0 follows in the same update, as in a chord.
    for (int i = 0; i < MostEvents && track.ticks >= track.delta; ++i) {
        track.ticks -= track.delta;
        if (!runEvent(track)) return;
    }
}

static bool runSlot(SequenceSlot& slot) {
    // The fraction is carried on, so slow tempos don't lose time: 98304, or 1.5 ticks, gives 1
    // tick, then 2, then 1 again.
    const u32 sum = slot.ticksPerUpdate + slot.fraction, ticks = sum >> 16;
    slot.fraction = sum & 0xFFFF;
    slot.elapsed += ticks;
    bool changed = fade(slot.volume, slot.targetVolume, slot.volumeStep);
    if (slot.volume == slot.targetVolume && slot.flags & SlotFlag::StopsWhenFaded) {
        Music_StopSlot(slot);
        Music_SongEnded();
        return changed;
    }
    // Both conditions are tested anew for each track, because an event can stop the slot in the
    // middle of the loop.
    for (u32 i = 0; i < slot.trackCount && slot.flags & SlotFlag::Playing; ++i) {
        SequenceTrack& track = *slot.tracks[i];
        changed |= fade(track.volume, track.targetVolume, track.volumeStep);
        runTrack(track, ticks);
    }
    return changed;
}

void Music_Tick() {
    bool changed = false;
    for (SequenceSlot& slot : Sound_State().slots)
        if ((slot.flags & (SlotFlag::Playing | SlotFlag::Paused)) == SlotFlag::Playing) changed |= runSlot(slot);
    // Sounding notes are refreshed once after both slots, and not at all if no volume has moved.
    if (changed) Sound_ApplyMusicVolume();
}
void Music_TickIfBound() {
    if (Music_IsBound()) Music_Tick();
}
