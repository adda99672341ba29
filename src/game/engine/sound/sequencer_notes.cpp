// Notes of the songs: pitch, volume, and changes while they sound.
#include "core/table.h"
#include "game/engine/sound/sequencer.h"
#include "game/engine/sound/sound_voice.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

// pitch 4096, that of note 60, plays a sample unchanged
static constexpr i32 NaturalNote = 60, Notes = 108;
// A bend of 128 therefore means two semitones, which `Music_NotePitch` takes off again, so 128 is
// the neutral value.
static constexpr i32 BendSteps = 64;  // steps in a semitone
// Twelve notes double the pitch, so note 72 has 8192. Note 107 is the last that fits: note 108
// would need 65536, one more than 16 bits can hold.
static const std::array<u16, Notes> NoteTable = [] {
    std::array<u16, Notes> out;
    for (int i = 0; i < Notes; ++i) out[std::size_t(i)] = u16(4096 * std::exp2((i - NaturalNote) / 12.));
    return out;
}();
// Holds what each step adds to a factor of 1, in units of 1 / 2^20. Step 32, half a semitone, adds
// about 2.9 percent.
static const std::array<u32, BendSteps> FineTable = [] {
    std::array<u32, BendSteps> out;
    for (int i = 0; i < BendSteps; ++i) out[std::size_t(i)] = u32((1 << 20) * (std::exp2(i / (12. * BendSteps)) - 1));
    return out;
}();

// Whole semitones come from one table and the rest of the bend from the other. Base pitch 4096,
// note 72 and bend 160 give 8192 for the semitone, and the remaining 32 steps raise it to 8432.
// Bend 0 lies two semitones below the note. Notes outside the table return 0.
u16 Music_NotePitch(u16 basePitch, i32 note, i32 bend) {
    const i32 semitone = bend / BendSteps + note - 2;
    if (semitone < 0 || semitone >= Notes) return 0;
    const u16 pitch = u16(u32(basePitch) * NoteTable[std::size_t(semitone)] >> 12);
    // The product needs 64 bits, since the factor alone takes up 21.
    return u16(u64(pitch) * (Table_At(FineTable, bend % BendSteps) + (1u << 20)) >> 20);
}

namespace {
struct NoteEntry {
    u32 sample, envelope;
    u16 pitch;
    u8 volume;
};
}  // namespace

// For drums the note number chooses the drum and doesn't affect its pitch; for other tracks it
// sets the pitch of the track's instrument. Numbers beyond the bank's tables give no entry, and
// the callers then leave the note alone.
static std::optional<NoteEntry> entryOf(const SequenceTrack& track, u8 note) {
    const SoundEngineState& s = Sound_State();
    if (!s.songBank) return std::nullopt;
    if (track.flags & TrackFlag::Drums) {
        if (note >= s.songBank->drumCount) return std::nullopt;
        const SongDrum& drum = s.drums[note];
        return NoteEntry{drum.sample, PlainEnvelope, track.bend == 128 ? drum.pitch : Sound_BendOctave(drum.pitch, track.bend), drum.volume};
    }
    if (track.instrument >= s.songBank->instrumentCount) return std::nullopt;
    const SongInstrument& instrument = s.instruments[track.instrument];
    return NoteEntry{instrument.sample, instrument.envelope, Music_NotePitch(instrument.pitch, note, track.bend), instrument.volume};
}

static i32 noteVolume(const SequenceTrack& track, u8 velocity, u8 entryVolume) {
    static constexpr u32 Loudest = 0x1FFFFFFF;
    // Shifting in two stages keeps the product within 32 bits. With slot volume 190 and both music
    // and track at 255 this is 12065; velocity 100 and entry volume 128 then give 4712. The limit
    // below caps the result at 16383.
    const u32 master = u32(Sound_State().slots[track.slot & 1].volume) * Globals().musicVolume * track.volume >> 10;
    return i32(std::min(u32(velocity) * entryVolume * master, Loudest) >> 15);
}

static VoiceParams paramsOf(const SequenceTrack& track, const NoteEntry& entry, u8 velocity, u8 echo) {
    VoiceParams out{Sound_SampleAddress(entry.sample), entry.envelope, entry.pitch, echo, 0, 0};
    Sound_PanVolume(out, noteVolume(track, velocity, entry.volume), track.pan);
    return out;
}

// Works out a sounding note's parameters again from its track's present state. The voice's own
// volume serves as the velocity here. Without an entry, `params` stays as it was.
void Music_VoiceParams(const SoundVoice& voice, VoiceParams& params) {
    const SequenceTrack& track = Sound_State().tracks[voice.id % std::size(Sound_State().tracks)];
    if (const auto entry = entryOf(track, voice.note)) params = paramsOf(track, *entry, voice.volume, voice.echo);
}

void Music_NoteOn(SequenceTrack& track, u8 note, u8 velocity) {
    // A note that would be silent doesn't take up a voice. It also won't appear later if the
    // volume rises while it should be sounding.
    if (!Globals().musicVolume || !track.volume || !Sound_State().slots[track.slot & 1].volume) return;
    const auto entry = entryOf(track, note);
    if (!entry) return;
    const VoiceParams params = paramsOf(track, *entry, velocity, track.echo);
    SoundVoice* const voice = params.sampleAddress ? Sound_AllocVoice(VoiceDirty::All, params) : nullptr;
    if (!voice) return;
    voice->flags = VoiceFlag::Music;
    voice->kind = MusicVoice;
    voice->trackByte = track.trackByte;
    voice->note = note;
    // From the highest byte down, the word holds echo, velocity, bend and balance.
    Sound_SetWord(*voice, u32(track.echo) << 24 | u32(velocity) << 16 | u32(track.bend) << 8 | track.pan);
    voice->life = 0;
    // This number, together with the kind, is how `eachNote` and `Music_StopTrack` find the voice
    // again.
    voice->id = track.number;
    ++track.noteCount;
}

template <class F> static void eachNote(const SequenceTrack& track, F&& visit) {
    Sound_EachActiveVoice([&](SoundVoice& voice) {
        if (voice.kind == MusicVoice && voice.id == track.number) visit(voice);
    });
}

void Music_NoteOff(const SequenceTrack& track, u8 note) {
    eachNote(track, [=](SoundVoice& voice) {
        if (voice.note == note) Sound_ReleaseVoice(&voice);
    });
}

// A change takes two steps: the new value goes into the voice's pending parameters, and a bit here
// tells which of them has changed.
static void mark(const SoundVoice& voice, u32 dirty) { Globals().voiceDirty[voice.voiceIndex] |= dirty; }
static VoiceParams& pendingOf(const SoundVoice& voice) { return Sound_State().pending[voice.voiceIndex]; }

// Leaves out the instrument's own volume, unlike `Music_NoteOn`.
void Music_UpdateTrackVolumes(const SequenceTrack& track) {
    const i32 master = track.volume * Globals().musicVolume * Sound_State().slots[track.slot & 1].volume;
    eachNote(track, [&](const SoundVoice& voice) {
        // The full product of four volumes fits in 32 bits without a sign, but from 2^31 on it
        // turns negative here, and the next line then uses the full volume. Otherwise the shift
        // gives the same scale as `noteVolume` with an entry volume of 128: 190 * 255 * 255 * 100
        // becomes 4712.
        const i32 volume = i32(u32(master) * voice.volume);
        Sound_PanVolume(pendingOf(voice), volume < 0 ? FullVoiceVolume : volume >> 18, track.pan);
        mark(voice, VoiceDirty::Volume);
    });
}

// Expects the new bend in the track already, since `entryOf` works the pitch out from it.
void Music_UpdateTrackPitches(const SequenceTrack& track) {
    eachNote(track, [&](SoundVoice& voice) {
        const auto entry = entryOf(track, voice.note);
        if (!entry) return;
        voice.pitchByte = track.bend;
        pendingOf(voice).pitch = entry->pitch;
        mark(voice, VoiceDirty::Pitch);
    });
}

void Music_UpdateTrackEcho(const SequenceTrack& track, u8 echo) {
    eachNote(track, [=](SoundVoice& voice) {
        // Stored in the voice as well, because `Music_VoiceParams` takes the echo from there when
        // it builds the parameters again.
        voice.echo = echo;
        pendingOf(voice).echo = echo;
        mark(voice, VoiceDirty::Echo);
    });
}
