#include "sounds.h"
#include "core/ids/sound.h"
#include "game/engine/sound_format.h"
#include <cmath>
#include <functional>
#include <initializer_list>
#include <numbers>

namespace {
constexpr std::size_t Sector = 2048;

// ---- samples: blocks of 28 values of four bits
constexpr int BlockValues = 28;
enum BlockFlag : u8 { LoopEnd = 1, Repeat = 2, LoopStart = 4 };

Blob sampleOf(int blocks, const std::function<double(int)>& wave) {  // -1 to 1; it goes around for ever
    constexpr u8 Loudness = 4;                                       // shift to the right from the loudest
    Blob out;
    for (int b = 0; b < blocks; ++b) {
        out.push_back(Loudness);
        out.push_back(u8(b == 0 ? LoopStart | Repeat : b == blocks - 1 ? LoopEnd | Repeat : Repeat));
        for (int i = 0; i < BlockValues; i += 2) {
            const auto nibble = [&](int at) { return u8(std::lround(7 * wave(b * BlockValues + at))) & 15; };
            out.push_back(u8(nibble(i) | nibble(i + 1) << 4));
        }
    }
    return out;
}
double sine(double turns) { return std::sin(2 * std::numbers::pi * turns); }

enum Sample : u16 { Soft, Bright, Engine, Noise, SampleCount };
std::vector<Blob> samplesOf() {
    std::vector<Blob> out(SampleCount);
    out[Soft] = sampleOf(2, [](int t) { return sine(t / 56.); });
    out[Bright] = sampleOf(2, [](int t) { return 0.6 * sine(t / 28.) + 0.3 * sine(t / 14.) + 0.1 * sine(t / 7.); });
    out[Engine] = sampleOf(4, [](int t) { return std::fmod(t, 56.) / 28 - 1 + 0.2 * sine(t / 112.); });
    out[Noise] = sampleOf(16, [seed = 1u](int) mutable {
        seed = seed * 1664525u + 1013904223u;
        return double(seed >> 16 & 255) / 128 - 1;
    });
    return out;
}

// ---- songs
enum Opcode : u8 { NoteOff = 1, TrackEnd = 3, NoteOn = 5, Instrument = 9 };
struct Note {
    u8 pitch, ticks;
};
Blob songOf(std::initializer_list<Note> notes, u16 tempo) {
    constexpr u8 Volume = 100;
    constexpr u16 TicksPerBeat = 24;
    Blob out;
    Blob_Add(out, SongHeader{0, 1, tempo, TicksPerBeat});
    Blob_Add(out, u16(0));  // where the only track begins
    Blob_Pad(out, 4);
    out.insert(out.end(), {0, 0, 0, Instrument, 0});
    for (const Note& note : notes) out.insert(out.end(), {0, NoteOn, note.pitch, Volume, note.ticks, NoteOff, note.pitch});
    out.insert(out.end(), {24, TrackEnd});
    Blob_Pad(out, 4);
    return out;
}
Blob songBank() {
    constexpr u32 Envelope = 0x1FC280FF;
    const Blob songs[] = {
        songOf({{60, 12}, {64, 12}, {67, 12}, {72, 24}, {67, 12}, {69, 12}, {65, 12}, {69, 24}, {67, 12}, {64, 12}, {62, 12}, {60, 36}}, 120),
        songOf({{60, 12}, {60, 12}, {67, 12}, {66, 12}, {67, 24}}, 150),
        songOf({{55, 12}, {62, 12}, {61, 12}, {55, 24}}, 150),
    };
    Blob out;
    Blob_Add(out, SongBankHeader{0, 1, 1, u16(std::size(songs))});
    Blob_Add(out, SongInstrument{0, 200, 0, 4096, Bright, Envelope});
    Blob_Add(out, SongDrum{0, 200, 4096, Noise, 0});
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
    for (u32 i = 0; i < header.effectCount; ++i) Blob_Add(tables, SoundEffect{0, 200, u16(2048 + 64 * (i % 32)), u16(i % SampleCount), 30});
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
    for (u32 i = 0; i < manifest.entryCount; ++i) Blob_Add(out, StreamEntry{0, 0, StreamSectors});
    return out;
}

Blob Stream_File() {
    constexpr u8 File = 1, Channel = 0, Audio = 0x64, Coding = 1;
    Blob out;
    for (int i = 0; i < StreamSectors; ++i) {
        for (int twice = 0; twice < 2; ++twice) out.insert(out.end(), {File, Channel, Audio, Coding});
        Blob_Pad(out, StreamSectorBytes);
    }
    return out;
}
