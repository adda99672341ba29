#include "sounds.h"
#include "core/ids/sound.h"
#include "game/engine/sound_format.h"
#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

namespace {
constexpr std::size_t Sector = 2048;
constexpr double Tau = 2 * std::numbers::pi;

// ---- samples: blocks of 28 values of four bits
constexpr int BlockValues = 28;
enum BlockFlag : u8 { LoopEnd = 1, Repeat = 2, LoopStart = 4 };
using Wave = std::function<double(int)>;  // -1 to 1

// The quieter a block, the finer its values.
int shiftOf(const Wave& wave, int first) {
    double peak = 0;
    for (int i = 0; i < BlockValues; ++i) peak = std::max(peak, std::abs(wave(first + i)));
    int shift = 0;
    while (shift < 12 && peak * (2 << shift) <= 1) ++shift;
    return shift;
}
u8 nibbleOf(double value, int shift) { return u8(std::lround(7 * value * (1 << shift))) & 15; }

Blob sampleOf(int blocks, bool loops, const Wave& wave) {
    Blob out;
    for (int b = 0; b < blocks; ++b) {
        const int shift = shiftOf(wave, b * BlockValues);
        const u8 end = b == blocks - 1 ? LoopEnd : 0, start = b == 0 && loops ? LoopStart : 0;
        out.insert(out.end(), {u8(shift), u8(start | end | (loops ? Repeat : 0))});
        for (int i = b * BlockValues; i < (b + 1) * BlockValues; i += 2) out.push_back(u8(nibbleOf(wave(i), shift) | nibbleOf(wave(i + 1), shift) << 4));
    }
    return out;
}
double sine(double turns) { return std::sin(Tau * turns); }
Wave noise(double decay) {  // decay: of the loudness, for each value
    return [=](int t) { return (double(u32(t + 1) * 2654435761u >> 16 & 255) / 128 - 1) * std::exp(-decay * t); };
}

// Looped tones are 787.5 Hz at their natural pitch, a C for the songs' instruments below.
enum Sample : u16 { Soft, Bright, Engine, Noise, Blip, Sweep, Snare, Kick, SampleCount };
std::vector<Blob> samplesOf() {
    std::vector<Blob> out(SampleCount);
    out[Soft] = sampleOf(2, true, [](int t) { return 0.9 * sine(t / 56.); });
    out[Bright] = sampleOf(2, true, [](int t) { return 0.55 * sine(t / 56.) + 0.25 * sine(t / 28.) + 0.12 * sine(t / 14.); });
    out[Engine] = sampleOf(4, true, [](int t) { return 0.4 * (std::fmod(t, 56.) / 28 - 1) + 0.3 * sine(t / 112.); });
    out[Noise] = sampleOf(16, true, noise(0));
    out[Blip] = sampleOf(100, false, [](int t) { return 0.8 * sine(t / 40.) * std::exp(-t / 900.); });
    out[Sweep] = sampleOf(250, false, [](int t) { return 0.8 * sine(t / 90. + t * double(t) / 900000) * (1 - t / 7000.); });
    out[Snare] = sampleOf(120, false, noise(1 / 700.));
    out[Kick] = sampleOf(120, false, [](int t) { return sine(14 * (1 - std::exp(-t / 900.))) * std::exp(-t / 1100.); });
    return out;
}

// ---- effects. All volumes leave room for what sounds together in a race.
constexpr u8 GoesOn = 2, Speech = 4;
constexpr int Loops[] = {ids::Sound::TurboFlame,   ids::Sound::Burn,        ids::Sound::TyreSkid,    ids::Sound::SoftGround,  ids::Sound::ShallowWater,
                         ids::Sound::BombRoll,     ids::Sound::MissileFly,  ids::Sound::WarpBallFly, ids::Sound::MineCart,    ids::Sound::Snowball,
                         ids::Sound::Barrel,       ids::Sound::Rolling,     ids::Sound::Ambience133, ids::Sound::Ambience134, ids::Sound::Ambience135,
                         ids::Sound::Ambience136,  ids::Sound::Ambience137, ids::Sound::Ambience139, ids::Sound::PrizeLoop1,  ids::Sound::PrizeLoop2,
                         ids::Sound::MapProximity, ids::Sound::SaveObject};
SoundEffect effectOf(int id) {
    constexpr i16 Life = 100;  // a third of a second
    const u16 pitch = u16(2048 + 160 * (id * 7 % 16));
    if (std::find(std::begin(Loops), std::end(Loops), id) != std::end(Loops)) return {GoesOn, 90, pitch, u16(id % 2 ? Noise : Engine), 0};
    if (id >= ids::Sound::VoiceA && id < ids::Sound::CrateBreak) return {Speech, 100, pitch, Sweep, Life};
    constexpr u16 Shots[] = {Blip, Sweep, Snare};
    return {0, 130, pitch, id <= ids::Sound::MenuRefuse ? u16(Blip) : Shots[id % 3], Life};
}

// ---- songs
enum Opcode : u8 { NoteOff = 1, TrackEnd = 3, NoteOn = 5, Pan = 7, Instrument = 9 };
constexpr u8 Drums = 1;  // flag of a track
struct Note {
    u8 pitch, ticks;  // pitch 0: a rest
};
struct Part {
    u8 flags, instrument, volume, pan;
    std::vector<Note> notes;
};
enum InstrumentId : u8 { Lead, Bass, Pad, InstrumentCount };
enum DrumId : u8 { KickDrum = 1, SnareDrum, HatDrum, DrumCount };  // 0 is the rest

Blob trackOf(const Part& part) {
    Blob out{part.flags, 0, 0, Instrument, part.instrument, 0, Pan, part.pan};
    u8 delta = 0;
    for (const Note& note : part.notes) {
        if (!note.pitch) {
            delta = u8(delta + note.ticks);
            continue;
        }
        out.insert(out.end(), {delta, NoteOn, note.pitch, part.volume, note.ticks, NoteOff, note.pitch});
        delta = 0;
    }
    out.insert(out.end(), {delta, TrackEnd});
    return out;
}

Blob songOf(u16 tempo, const std::vector<Part>& parts) {
    constexpr u16 TicksPerBeat = 24;
    Blob out, tracks;
    Blob_Add(out, SongHeader{0, u8(parts.size()), tempo, TicksPerBeat});
    for (const Part& part : parts) {
        Blob_Add(out, u16(tracks.size()));
        Blob_Add(tracks, trackOf(part));
    }
    Blob_Pad(out, 4);
    Blob_Add(out, tracks);
    Blob_Pad(out, 4);
    return out;
}

// C, A minor, F, G: a bar each. In the hubs only the melody and one other part play.
std::vector<Part> levelSong() {
    constexpr u8 Roots[] = {48, 45, 41, 43}, Thirds[] = {4, 3, 4, 4};
    Part bass{0, Bass, 110, 128, {}}, chords{0, Pad, 60, 70, {}}, drums{Drums, 0, 90, 128, {}}, high{0, Lead, 45, 190, {}}, pad{0, Pad, 55, 150, {}};
    for (int bar = 0; bar < 4; ++bar) {
        const u8 root = Roots[bar], third = u8(root + 12 + Thirds[bar]), fifth = u8(root + 19);
        for (const Note& note : {Note{root, 36}, Note{root, 12}, Note{u8(root + 7), 24}, Note{root, 24}}) bass.notes.push_back(note);
        for (int i = 0; i < 2; ++i)
            for (const Note& note : {Note{u8(root + 12), 12}, Note{third, 12}, Note{fifth, 12}, Note{third, 12}}) chords.notes.push_back(note);
        for (int i = 0; i < 2; ++i)
            for (const Note& note : {Note{KickDrum, 12}, Note{HatDrum, 12}, Note{SnareDrum, 12}, Note{HatDrum, 12}}) drums.notes.push_back(note);
        for (const Note& note : {Note{0, 12}, Note{u8(fifth + 12), 12}, Note{0, 24}, Note{u8(third + 12), 12}, Note{0, 36}}) high.notes.push_back(note);
        pad.notes.push_back({fifth, 96});
    }
    const Part melody{0,
                      Lead,
                      100,
                      128,
                      {{64, 24},
                       {67, 24},
                       {72, 36},
                       {67, 12},
                       {69, 24},
                       {72, 24},
                       {76, 36},
                       {72, 12},
                       {69, 24},
                       {65, 24},
                       {69, 24},
                       {72, 24},
                       {71, 24},
                       {67, 24},
                       {74, 36},
                       {71, 12}}};
    return {melody, bass, chords, drums, high, pad};
}

Blob songBank() {
    constexpr u32 Plucked = 0xCD2980FF, Held = 0x1FE980FF;
    const Blob songs[] = {
        songOf(120, levelSong()),
        songOf(150, {{0, Lead, 100, 128, {{60, 12}, {60, 12}, {67, 12}, {66, 12}, {67, 24}, {0, 24}}}, {0, Bass, 110, 128, {{48, 48}, {43, 48}}}}),
        songOf(150, {{0, Lead, 100, 128, {{55, 12}, {62, 12}, {61, 12}, {55, 24}, {0, 36}}}, {0, Bass, 110, 128, {{43, 48}, {42, 48}}}}),
    };
    constexpr u16 Natural = 1361;  // note 60 is a C of 261.6 Hz
    Blob out;
    Blob_Add(out, SongBankHeader{0, InstrumentCount, DrumCount, u16(std::size(songs))});
    Blob_Add(out, SongInstrument{0, 130, 0, Natural, Bright, Plucked});
    Blob_Add(out, SongInstrument{0, 150, 0, Natural, Bright, Plucked});
    Blob_Add(out, SongInstrument{0, 100, 0, Natural, Soft, Held});
    for (const SongDrum& drum :
         {SongDrum{0, 0, 4096, Blip, 0}, SongDrum{0, 170, 4096, Kick, 0}, SongDrum{0, 110, 3000, Snare, 0}, SongDrum{0, 60, 9000, Snare, 0}})
        Blob_Add(out, drum);
    u16 offset = 0;
    for (const Blob& song : songs) Blob_Add(out, offset), offset = u16(offset + song.size());
    Blob_Pad(out, 4);
    for (const Blob& song : songs) Blob_Add(out, song);
    const u32 size = u32(out.size());
    std::memcpy(out.data() + offsetof(SongBankHeader, size), &size, sizeof size);
    return out;
}

Blob sampleBank(const std::vector<Blob>& samples) {
    Blob out;
    Blob_Add(out, u16(samples.size()));
    for (u16 i = 0; i < samples.size(); ++i) Blob_Add(out, i);
    Blob_Pad(out, Sector);
    for (const Blob& sample : samples) Blob_Add(out, sample);
    Blob_Pad(out, Sector);
    return out;
}
}  // namespace

Blob Sound_Archive() {  // every bank number leads to the same bank
    constexpr u32 Version = 128;
    const std::vector<Blob> samples = samplesOf();
    const Blob bank = sampleBank(samples);
    SoundArchiveHeader header{ids::SoundArchiveMagic, Version, {}, SampleCount, ids::SoundCountMin, ids::EngineSound::DiscEntries, ids::SampleBank::Count,
                              ids::SongBank::Count,   0};
    Blob tables;
    for (const Blob& sample : samples) Blob_Add(tables, SoundSample{0, u16(sample.size() / 8)});
    for (u32 i = 0; i < header.effectCount; ++i) Blob_Add(tables, effectOf(int(i)));
    for (u32 i = 0; i < header.engineCount; ++i) Blob_Add(tables, EngineSoundEntry{0, 160, 2048, 0, Engine});
    header.tableBytes = u32(tables.size() + 2 * (header.sampleBankCount + header.songBankCount));
    const u16 bankSector = u16((sizeof header + header.tableBytes + Sector - 1) / Sector), songSector = u16(bankSector + bank.size() / Sector);
    for (u32 i = 0; i < header.sampleBankCount; ++i) Blob_Add(tables, bankSector);
    for (u32 i = 0; i < header.songBankCount; ++i) Blob_Add(tables, songSector);

    Blob out;
    Blob_Add(out, header);
    for (const Blob& part : {tables, bank, songBank()}) {
        Blob_Add(out, part);
        Blob_Pad(out, Sector);
    }
    return out;
}

Blob Stream_Manifest() {
    constexpr u32 Groups = 3, Version = 102, Entries[Groups] = {96, 96, 320};
    StreamManifest manifest{{'X', 'I', 'N', 'F'}, Version, Groups, Groups, 0, {}, {}, {}, {}};
    for (u32 i = 0; i < Groups; ++i) {
        manifest.fileCount[i] = 1;
        manifest.firstPosition[i] = i;
        manifest.groupEntryCount[i] = Entries[i];
        manifest.firstEntry[i] = manifest.entryCount;
        manifest.entryCount += Entries[i];
    }
    Blob out;
    Blob_Add(out, manifest);
    for (u32 i = 0; i < manifest.positionCount; ++i) Blob_Add(out, u32(0));
    for (u32 group = 0; group < Groups; ++group) {
        const i16 sectors = group == ids::XaCategory::Voice ? VoiceSectors : StreamSectors;
        for (u32 i = 0; i < Entries[group]; ++i) Blob_Add(out, StreamEntry{0, 0, sectors});
    }
    return out;
}

// Music is a slow chord, a voice a murmur with pauses. The values of a sector lie in 18 groups of eight units, those of left and right in turn.
static double streamAt(StreamKind kind, int frame, int side) {
    constexpr double Rate = 37800;
    const double t = frame / Rate;
    if (kind == StreamKind::Voice) return 0.7 * sine(170 * t + 0.3 * sine(3 * t)) * (0.6 + 0.4 * sine(510 * t)) * std::max(0., sine(2.5 * t));
    constexpr double Notes[] = {220, 277.2, 329.6, 440};
    const double bell = Notes[std::size_t(t * 2) % std::size(Notes)] * (side ? 2 : 1);
    return 0.4 * sine(bell * t) * std::exp(-3 * std::fmod(t, 0.5)) + 0.25 * sine(110 * t);
}

static void addGroup(Blob& out, StreamKind kind, int first) {
    constexpr int Units = 8, GroupBytes = 128, FirstValue = 16;
    u8 group[GroupBytes] = {};
    for (int unit = 0; unit < Units; ++unit) {
        const int start = first + unit / 2 * BlockValues;
        const Wave wave = [=](int i) { return streamAt(kind, start + i, unit & 1); };
        const int shift = shiftOf(wave, 0), header = unit < 4 ? unit : 4 + unit;
        group[header] = group[header + 4] = u8(shift);
        for (int i = 0; i < BlockValues; ++i) group[FirstValue + 4 * i + unit / 2] |= u8(nibbleOf(wave(i), shift) << (unit & 1) * 4);
    }
    out.insert(out.end(), std::begin(group), std::end(group));
}

Blob Stream_File(StreamKind kind) {
    constexpr u8 File = 1, Channel = 0, Audio = 0x64, Stereo = 1;
    constexpr int Groups = 18, GroupFrames = 4 * BlockValues;
    Blob out;
    for (int i = 0; i < StreamSectors; ++i) {
        for (int twice = 0; twice < 2; ++twice) out.insert(out.end(), {File, Channel, Audio, Stereo});
        for (int group = 0; group < Groups; ++group) addGroup(out, kind, (i * Groups + group) * GroupFrames);
        Blob_Pad(out, StreamSectorBytes);
    }
    return out;
}
