/*
 * Unpacks compressed sectors into a ring of source frames and converts these to 44,100 Hz, one
 * output frame per call. The sectors come either as a whole track through `XaStream_Play`, or one
 * by one through `XaStream_SubmitSector` after `XaStream_BeginSectors`. The mixer pulls frames
 * with `XaStream_NextFrame`, which unpacks as far as it needs and then moves the clock. Position
 * and rate live in `g_spu.stream`, the data in `s_decoder`, and `install` resets both together.
 * Functions that don't take the audio lock themselves rely on the caller to hold it.
 */
#include "psx/spu/xa_stream.h"

#include "psx/spu/audio.h"
#include "psx/spu/spu_state.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <utility>

using namespace xa_sector;

namespace {
constexpr i32 FullRate = 37800, HalfRate = 18900;
constexpr u32 FedSectors = 64;  // capacity of the ring buffer for sectors that arrive one by one
// Length of a fed stream, whose end isn't known: at 37,800 Hz almost 16 hours.
constexpr i32 OpenEnd = 0x7FFFFFFF;
// Unpacking goes on to the end of a sector, so the ring must hold a whole sector besides the 28
// older frames that the filter still reads.
constexpr i64 RingFrames = 8192;

struct Decoder {
    XaSectors track;
    bool fed;      // true: sectors arrive one by one in a ring buffer, and `track.count` counts all that have arrived
    u8 channel;    // channel that a fed stream plays
    u32 consumed;  // sectors unpacked
    i64 decodedFrames;
    u64 length;         // in output frames
    i32 history[2][2];  // the last two samples of each channel, newer first
    i16 ring[RingFrames][2];
};
Decoder s_decoder;
}  // namespace

i32 XaSectors_Frames(const XaSectors& sectors) { return i32(sectors.count) * (sectors.channels == 2 ? StereoFrames : MonoFrames); }

static constexpr i32 Filters[5][2] = {{0, 0}, {60, 0}, {115, -52}, {98, -55}, {122, -60}};
static constexpr int UnitSamples = 28, Units = 8;

static void decodeUnit(const u8* group, int unit, i32 (&history)[2], i16 (&out)[UnitSamples]) {
    // The headers of units 0 to 3 are bytes 4 to 7, those of units 4 to 7 are bytes 12 to 15. Unit
    // 5 gives 4 + (8 | 1) = 13. Its samples are the high halves of bytes 18, 22, 26 and so on.
    const u8 header = group[4 + ((2 * unit & 8) | (unit & 3))];
    const int shift = header & 15;
    const i32(&filter)[2] = Filters[std::min(header >> 4, 4)];
    const u8* byte = group + 16 + unit / 2;
    for (i16& sample : out) {
        const i32 nibble = i16(u16((unit & 1 ? *byte >> 4 : *byte & 15) << 12)) >> shift;
        const i32 value = std::clamp(nibble + (history[0] * filter[0] >> 6) + (history[1] * filter[1] >> 6), -0x8000, 0x7FFF);
        // Moves the newest value to second place and stores the new one. `history` runs on across
        // units, groups and sectors, so one can't be skipped without spoiling the next.
        history[1] = std::exchange(history[0], value);
        sample = i16(value);
        byte += 4;
    }
}

static void append(const i16 (&left)[UnitSamples], const i16 (&right)[UnitSamples]) {
    for (int i = 0; i < UnitSamples; ++i) {
        i16* const frame = s_decoder.ring[s_decoder.decodedFrames++ % RingFrames];
        frame[0] = left[i], frame[1] = right[i];
    }
}

bool XaStream_DecodeSector() {
    Decoder& d = s_decoder;
    if (d.track.data.empty() || d.consumed >= d.track.count) return false;
    // A whole track is read straight through; a fed one reuses its 64 slots in turn.
    const u32 slot = d.fed ? d.consumed % FedSectors : d.consumed;
    const u8* group = d.track.data.data() + std::size_t(slot) * d.track.sectorBytes + d.track.subheaderOffset + SubheaderBytes;
    ++d.consumed;
    for (u32 i = 0; i < Groups; ++i, group += GroupBytes) {
        i16 left[UnitSamples], right[UnitSamples];
        for (int unit = 0; unit < Units; ++unit) {
            decodeUnit(group, unit, d.history[0], left);
            if (d.track.channels != 2) {
                // One channel: the same samples go to both sides.
                append(left, left);
                continue;
            }
            // With two channels, even units are left and odd ones right, so this step takes two
            // units and the loop runs four times.
            decodeUnit(group, ++unit, d.history[1], right);
            append(left, right);
        }
    }
    return true;
}

static void decodeUpTo(i64 frame) {
    // Stops early if the sectors run out, so callers must compare with `decodedFrames` before they
    // read the ring.
    while (frame >= s_decoder.decodedFrames && XaStream_DecodeSector()) {}
}

i16 XaStream_Sample(int channel, i64 frame) {
    if (frame < 0 || frame >= g_spu.stream.totalFrames) return 0;
    decodeUpTo(frame);
    const Decoder& d = s_decoder;
    // Frames that haven't been unpacked or have left the ring read as silence. With 10,000 frames
    // unpacked, 1808 to 9999 are there.
    return frame < d.decodedFrames && d.decodedFrames - frame <= RingFrames ? d.ring[frame % RingFrames][channel] : i16(0);
}

i32 XaStream_PeakAt(i64 first) {
    static constexpr i64 Window = 128;
    i32 peak = 0;
    for (i64 frame = first; frame < std::min<i64>(first + Window, g_spu.stream.totalFrames); ++frame)
        for (int channel = 0; channel < 2; ++channel) peak = std::max(peak, std::abs(i32(XaStream_Sample(channel, frame))));
    return peak;
}

// ---- playing at 44,100 Hz: six frames of the usual 37,800 Hz become seven
static constexpr int Phases = 7, Taps = 29, Ahead = 5;  // `Ahead`: index of the last frame in a group of six, up to which the filter reads
// A cosine for compile time. Bringing x within half a turn of 0 keeps the short series accurate.
static constexpr double cosine(double x) {
    constexpr double Turn = 6.283185307179586;
    while (x > Turn / 2) x -= Turn;
    while (x < -Turn / 2) x += Turn;
    double term = 1, sum = 1;
    for (int i = 2; i < 30; i += 2) sum += term *= -x * x / (i * (i - 1));
    return sum;
}
// One set of weights for each of the seven places an output frame can have among six source
// frames: a low-pass filter faded out by a cosine window. Each set is scaled to the same sum of
// 0.9, so the level doesn't ripple from frame to frame.
static constexpr std::array<std::array<i16, Taps>, Phases> Lowpass = [] {
    constexpr double Pi = 3.141592653589793, Middle = 11.571, HalfWidth = 11.43, Cutoff = 0.94, Gain = 0.9;
    std::array<std::array<i16, Taps>, Phases> out{};
    for (int phase = 0; phase < Phases; ++phase) {
        double weight[Taps]{}, sum = 0;
        for (int tap = 0; tap < Taps; ++tap) {
            // Distance from the filter's centre, in source frames. Tap 0 is the newest frame,
            // number `Ahead` of the group. `Middle` delays the sound by 11.571 source frames,
            // about 13.5 output frames.
            const double x = 6. * phase / Phases - Ahead + tap - Middle;
            // The cosine a quarter turn back is the sine. At 0 the quotient would be 0 / 0, so its
            // limit stands in.
            const double sinc = x * x < 1e-12 ? Cutoff : cosine(Pi * Cutoff * x - Pi / 2) / (Pi * x);
            sum += weight[tap] = x * x < HalfWidth * HalfWidth ? sinc * (0.5 + 0.5 * cosine(Pi * x / HalfWidth)) : 0;
        }
        for (int tap = 0; tap < Taps; ++tap) {
            const double exact = weight[tap] / sum * Gain * 32768;
            out[std::size_t(phase)][std::size_t(tap)] = i16(exact < 0 ? exact - 0.5 : exact + 0.5);
        }
    }
    return out;
}();

static void resampleSevenSixths(u64 position, int halvings, i16 (&out)[2]) {
    const auto& weights = Lowpass[position % Phases];
    // Output frame 15 is place 1 of group 2, so the newest frame is 2 * 6 + 5 = 17. At half the
    // rate `halvings` is 1 and each source frame serves for two: 17 becomes 8.
    const i64 newest = i64(position / Phases * 6) + Ahead, total = g_spu.stream.totalFrames;
    decodeUpTo(std::min(newest >> halvings, total - 1));
    const i64 known = std::min(s_decoder.decodedFrames, total);
    i32 sum[2] = {};
    // The second condition keeps the filter from reading before the start of the stream.
    for (int tap = 0; tap < Taps && newest >= tap; ++tap) {
        const i64 frame = (newest - tap) >> halvings;
        // Frames past the end, or not yet received, count as silence.
        if (frame >= known) continue;
        const i16* const sample = s_decoder.ring[frame % RingFrames];
        sum[0] += weights[std::size_t(tap)] * sample[0], sum[1] += weights[std::size_t(tap)] * sample[1];
    }
    for (int side = 0; side < 2; ++side) out[side] = i16(std::clamp(sum[side] >> 15, -0x8000, 0x7FFF));
}

static void interpolate(i16 (&out)[2]) {
    const i64 frame = i64(g_spu.stream.sourcePosition >> 16);
    const i32 place = i32(g_spu.stream.sourcePosition & 0xFFFF);
    for (int side = 0; side < 2; ++side) {
        // The last frame has no successor, so it is held.
        const i32 here = XaStream_Sample(side, frame), next = frame + 1 < g_spu.stream.totalFrames ? XaStream_Sample(side, frame + 1) : here;
        out[side] = i16(here + (i64(next - here) * place >> 16));
    }
}

// Computed anew from the output position each time, so rounding doesn't add up as it would with
// the truncated `step`. Seven frames at 37,800 Hz give exactly 6.0.
static u64 sourceAt(u64 outputFrames, i32 rate) { return rate > 0 ? (outputFrames * u64(rate) << 16) / AudioRate : 0; }

static void XaClock_Advance() {
    XaStream& s = g_spu.stream;
    ++s.outputPosition;
    // `length` was set from the same rate and frame count as the stream. Clearing `active` is what
    // stops the mixer.
    if (s.outputPosition >= s_decoder.length) {
        s.outputPosition = s_decoder.length;
        s.active = 0;
    }
    s.sourcePosition = sourceAt(s.outputPosition, s.rate);
}

static bool XaClock_IsDry() {  // true: the stream has to wait for its next sector
    const XaStream& s = g_spu.stream;
    // A whole track never waits, nor does a fed stream with sectors still to unpack.
    if (!s_decoder.fed || s_decoder.consumed < s_decoder.track.count) return false;
    // The frame that must be there before the clock may move. At 37,800 Hz, output frame 700 needs
    // source frame 599, so 599 unpacked frames are too few and 600 suffice. Other rates add one
    // because `interpolate` reads the next frame too.
    const i64 reached = s.rate == FullRate   ? i64(s.outputPosition * 6 / 7) - 1
                        : s.rate == HalfRate ? i64(s.outputPosition * 3 / 7) - 1
                                             : i64(s.sourcePosition >> 16) + 1;
    return reached >= s_decoder.decodedFrames;
}

bool XaStream_NextFrame(i16 (&out)[2]) {
    const XaStream& s = g_spu.stream;
    // The clock stands still meanwhile, so the sound resumes where it stopped.
    if (XaClock_IsDry()) return false;
    if (s.rate == FullRate || s.rate == HalfRate)
        resampleSevenSixths(s.outputPosition, s.rate == HalfRate, out);
    else
        interpolate(out);
    XaClock_Advance();
    return true;
}

// ---- control and state of the stream. Old buffers are usually freed after unlocking, so that the sound device doesn't wait for that.
static void setRate(XaStream& s, i32 rate, i32 totalFrames) {
    s.rate = rate;
    s.totalFrames = totalFrames;
    s.step = (u32(rate) << 16) / AudioRate;
    s.active = 1;
    s_decoder.length = Audio_FramesAt44100(totalFrames, rate);
}

// Hands the old sectors back for the caller to free. It clears the whole stream, volume included,
// so rate and volume must be set afterwards.
static XaSectors install(XaSectors&& sectors) {
    XaSectors old = std::exchange(s_decoder.track, std::move(sectors));
    s_decoder.fed = false;
    s_decoder.consumed = 0;
    s_decoder.decodedFrames = 0;
    s_decoder.length = 0;
    std::memset(s_decoder.history, 0, sizeof s_decoder.history);
    g_spu.stream = {};
    return old;
}

static void setVolume(i16 left, i16 right) {
    for (i16* pair : {g_spu.stream.volume, g_spu.master.cdVolume}) pair[0] = left, pair[1] = right;
    g_spu.master.mask |= SpuMaster::CdVolume;
}

void XaStream_Play(XaSectors&& sectors, XaTrackName name, i16 left, i16 right) {
    // Declared before the lock because locals are destroyed in reverse order: the lock goes first,
    // then the old buffer.
    XaSectors old;
    const AudioLock lock;
    old = install(std::move(sectors));
    XaStream& s = g_spu.stream;
    s.category = name.category;
    s.index = name.index;
    s.tracked = name.tracked;
    // Reads the track from the decoder, as `sectors` has been moved from.
    setRate(s, s_decoder.track.rate, XaSectors_Frames(s_decoder.track));
    setVolume(left, right);
}

void XaStream_Clear() {
    XaSectors old;
    const AudioLock lock;
    old = install({});
}

void XaStream_SeekOutput(u64 outputFrames) {
    const AudioLock lock;
    XaStream& s = g_spu.stream;
    s.outputPosition = outputFrames;
    s.sourcePosition = sourceAt(outputFrames, s.rate);
    // Unpacks everything from the current point up to the target, because each sector builds on
    // the samples before it. It can't go back: an earlier target needs a fresh `XaStream_Play`.
    decodeUpTo(std::min<i64>(i64(s.sourcePosition >> 16), s.totalFrames - 1));
}

bool XaStream_BeginSectors(u8 channel, i16 left, i16 right) {
    XaSectors buffer{std::vector<u8>(std::size_t(FedSectors) * Bytes), Bytes, 0, 0, 0, 0}, old;
    const AudioLock lock;
    old = install(std::move(buffer));
    // The stream stays inactive until the first sector arrives, as that sector determines the rate
    // and channels.
    s_decoder.fed = true;
    s_decoder.channel = channel;
    setVolume(left, right);
    return true;
}

XaSubmit XaStream_SubmitSector(const u8* sector) {
    static constexpr u8 OtherCodings = 0x3A;
    const u8 coding = sector[Coding];
    // The first four bytes are stored twice, and the copies must agree.
    if (sector[File] != FileNumber || !(sector[Submode] & Audio) || coding & OtherCodings || std::memcmp(sector, sector + 4, 4) != 0) return XaSubmit::Refused;
    const i32 rate = coding & CodingSlow ? HalfRate : FullRate, channels = coding & CodingStereo ? 2 : 1;
    const AudioLock lock;
    XaSectors& t = s_decoder.track;
    if (!s_decoder.fed || sector[Channel] != s_decoder.channel) return XaSubmit::Refused;
    // Rate and channels can't change while the stream plays, since its clock and length depend on
    // them.
    if (g_spu.stream.active && (t.rate != rate || t.channels != channels)) return XaSubmit::Refused;
    // Another sector would overwrite one that hasn't been unpacked. `Full` leaves everything
    // unchanged, so the caller can submit the same sector again later.
    if (t.count - s_decoder.consumed >= FedSectors) return XaSubmit::Full;
    std::memcpy(t.data.data() + std::size_t(t.count % FedSectors) * Bytes, sector, Bytes);
    ++t.count;
    if (g_spu.stream.active) return XaSubmit::Taken;
    t.rate = rate, t.channels = channels;
    setRate(g_spu.stream, rate, OpenEnd);
    return XaSubmit::Taken;
}

u32 XaStream_WaitingSectors() {
    const AudioLock lock;
    return s_decoder.fed ? s_decoder.track.count - s_decoder.consumed : 0;
}

bool XaStream_IsActive() {
    const AudioLock lock;
    return g_spu.stream.active;
}

i32 XaStream_LevelAt(u64 position) {
    const AudioLock lock;
    const XaStream& s = g_spu.stream;
    if (!s.active || s_decoder.track.data.empty() || s.rate < 1) return 0;
    // `position` counts steps of 256 output frames: 10 at 37,800 Hz is output frame 2560, or
    // source frame 2194.
    return XaStream_PeakAt(i64(position * 256 * u64(s.rate) / AudioRate));
}
