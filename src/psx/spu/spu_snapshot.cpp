/*
 * Saves the sound processor's state in a block of fixed layout and puts it back. Both directions
 * share `copyFields`, but the stream goes separately because its compressed data isn't stored: a
 * restore reads the track again by its category and index and seeks to the saved position.
 * Restoring checks the snapshot and reads the track before it replaces any state, so a refusal
 * leaves the playing sound alone.
 */
#include "psx/spu/spu_snapshot.h"

#include "psx/disc/xa_track.h"
#include "psx/spu/audio.h"
#include "psx/spu/spu.h"
#include "psx/spu/spu_audit.h"
#include "psx/spu/xa_stream.h"

#include <cstring>

// Copies the fields that the state and its snapshot share, except the stream, in either direction.
template <class To, class From> static void copyFields(To& to, const From& from) {
    to.initialised = from.initialised;
    to.muted = from.muted;
    to.reservedAddress = from.reservedAddress;
    to.reverbOn = from.reverbOn;
    to.cdMix = from.cdMix;
    to.cdReverb = from.cdReverb;
    to.reservedWord = from.reservedWord;
    to.transferAddress = from.transferAddress;
    std::memcpy(to.mainVolume, from.mainVolume, sizeof to.mainVolume);
    to.reverbVoices = from.reverbVoices;
    to.reverb = from.reverb;
    to.reverbUnit = from.reverbUnit;
    to.master = from.master;
    std::memcpy(to.voices, from.voices, sizeof to.voices);
    // Covers the lower half of the memory; a restore leaves the upper half as it is.
    std::memcpy(to.ram, from.ram, SpuSnapshot::RamBytes);
}

void Spu_SnapshotState(SpuSnapshot* out) {
    const AudioLock lock;
    out->magic = SpuSnapshot::Magic;
    out->version = SpuSnapshot::Version;
    out->size = sizeof *out;
    out->zero = 0;
    copyFields(*out, g_spu);
    out->stream = g_spu.stream;
}

static bool headIsSound(const SpuSnapshot& s) {
    // Both addresses may equal the end of the memory. The cast turns a negative `transferAddress`
    // into a huge number, which is refused.
    return s.magic == SpuSnapshot::Magic && s.version == SpuSnapshot::Version && s.size == sizeof s && s.reservedAddress <= SpuRamBytes &&
           u32(s.transferAddress) <= SpuRamBytes;
}

static bool voiceIsSound(const SpuVoice& v) {
    const bool addresses = v.loopAddress < SpuRamBytes && v.currentAddress < SpuRamBytes && v.repeatAddress < SpuRamBytes;
    // `startAddress` matters here for a playing voice alone. The limit on `pitchCounter` keeps the
    // mixer inside its window of 31 samples.
    return addresses && (!v.playing || v.startAddress < SpuRamBytes) && v.pitchCounter < spu_block::PositionEnd && v.envelopePhase <= EnvelopePhase::Release &&
           v.envelopeLevel >= -0x8000 && v.envelopeLevel <= 0x7FFF;
}

static bool isFlag(i32 value) { return value == 0 || value == 1; }

static bool streamIsSound(const XaStream& s) {
    // The flags are checked for every stream, the track's name if it is active or tracked, and the
    // positions if it is active.
    if (!isFlag(s.active) || !isFlag(s.tracked) || s.totalFrames < 0 || s.rate < 0) return false;
    if ((s.active || s.tracked) && (s.category < 0 || s.category >= 3 || s.index < 0)) return false;
    return !s.active ||
           (s.rate && s.totalFrames && s.outputPosition < Audio_FramesAt44100(s.totalFrames, s.rate) && s.sourcePosition >> 16 < u64(s.totalFrames));
}

static bool reverbIsSound(const ReverbUnit& r) {
    const auto within = [](i32 value, i32 end) { return value >= 0 && value < end; };
    // The preset decides where the reverb reads and writes, so a damaged state with another size could lead outside the work area.
    return within(r.preset, ReverbPresetCount) && (r.size == Reverb_PresetSamples(u32(r.preset)) || (r.preset == 0 && r.size == 0)) &&
           (r.size ? within(r.offset, r.size) : r.offset == 0) && within(r.inputPosition, ReverbTaps) && within(r.outputPosition, ReverbTaps) &&
           isFlag(r.phase);
}

bool Spu_RestoreState(const SpuSnapshot* s, u32 size) {
    if (!s || size < sizeof *s || !headIsSound(*s) || !streamIsSound(s->stream) || !reverbIsSound(s->reverbUnit)) return false;
    for (const SpuVoice& voice : s->voices)
        if (!voiceIsSound(voice)) return false;
    // Without a device nothing would play the stream, and the game would wait for its end.
    const bool hasDevice = (s->initialised && Audio_OpenStream()) || g_spu.initialised;
    const XaStream stream = hasDevice ? s->stream : XaStream{};
    const bool readsTrack = stream.active && stream.tracked;
    XaSectors track{};
    // Comes before the lock and the first change, so a track that can't be read leaves the state
    // intact.
    if (readsTrack && !Xa_ReadTrack(stream.category, stream.index, track)) return false;

    const AudioLock lock;
    if (readsTrack) {
        // These calls take the audio lock again while it is held here, so `AudioLock` has to allow
        // nesting.
        XaStream_Play(std::move(track), {stream.category, stream.index, true}, stream.volume[0], stream.volume[1]);
        XaStream_SeekOutput(stream.outputPosition);
    } else {
        XaStream_Clear();
        // An active stream without a track meets an empty decoder of length 0, so it ends after
        // one silent frame.
        g_spu.stream = stream;
    }
    // Has to follow `XaStream_Play`, which writes its volume into `master`; the saved settings
    // then replace that.
    copyFields(g_spu, *s);
    g_spu.initialised = hasDevice;
    // The write is noted first and the voices are then marked as keyed after it. In the other
    // order they would be logged as "overwritten".
    SpuAudit_NoteWrite(0, SpuSnapshot::RamBytes);
    SpuAudit_ForgetVoices();
    Audio_ClearQueue();
    return true;
}
