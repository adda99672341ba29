#include "sounds.h"
#include "core/ids/sound.h"
#include "effects.h"
#include "samples.h"
#include "songs.h"
#include <cmath>
#include <numbers>

namespace {
constexpr std::size_t Sector = 2048;

Blob sampleBank(const std::vector<Blob>& samples) {
    Blob out;
    Blob_Add(out, u16(samples.size()));
    for (u16 i = 0; i < samples.size(); ++i) Blob_Add(out, i);
    Blob_Pad(out, Sector);
    for (const Blob& sample : samples) Blob_Add(out, sample);
    Blob_Pad(out, Sector);
    return out;
}

Tune tuneOf(u32 bank) {
    const bool quiet = bank < ids::SongBank::Level0 || bank >= ids::SongBank::Hubs;
    return quiet ? Tune::Islands : Tune((bank - ids::SongBank::Level0) % 3);
}
}  // namespace

Blob Sound_Archive() {  // every sample bank number leads to the one bank with all samples
    constexpr u32 Version = 128;
    const std::vector<Blob>& samples = Samples_All();
    std::vector<Blob> banks{sampleBank(samples)};
    for (int tune = 0; tune < int(Tune::Count); ++tune) {
        banks.push_back(Songs_Bank(Tune(tune)));
        Blob_Pad(banks.back(), Sector);
    }
    SoundArchiveHeader header{
        ids::SoundArchiveMagic, Version, {}, SampleCount + SpareSamples, ids::SoundCountMin, ids::EngineSound::DiscEntries, ids::SampleBank::Count,
        ids::SongBank::Count,   0};
    Blob tables;
    for (const Blob& sample : samples) Blob_Add(tables, SoundSample{0, u16(sample.size() / 8)});
    for (u32 i = 0; i < SpareSamples; ++i) Blob_Add(tables, SoundSample{0, 2});
    for (u32 i = 0; i < header.effectCount; ++i) Blob_Add(tables, Effect_Entry(int(i)));
    for (u32 i = 0; i < header.engineCount; ++i) Blob_Add(tables, Effect_Engine(int(i)));
    header.tableBytes = u32(tables.size() + 2 * (header.sampleBankCount + header.songBankCount));

    std::vector<u16> sectors;
    std::size_t end = (sizeof header + header.tableBytes + Sector - 1) / Sector;
    for (const Blob& bank : banks) sectors.push_back(u16(end)), end += bank.size() / Sector;
    for (u32 i = 0; i < header.sampleBankCount; ++i) Blob_Add(tables, sectors.front());
    for (u32 i = 0; i < header.songBankCount; ++i) Blob_Add(tables, sectors[1 + std::size_t(tuneOf(i))]);

    Blob out;
    Blob_Add(out, header);
    Blob_Add(out, tables);
    Blob_Pad(out, Sector);
    for (const Blob& bank : banks) Blob_Add(out, bank);
    return out;
}

Blob Stream_Manifest() {
    constexpr u32 Groups = 3, Version = 102, Entries[Groups] = {96, 96, 320}, Files[Groups] = {1, 2, 1};
    StreamManifest manifest{{'X', 'I', 'N', 'F'}, Version, Groups, 0, 0, {}, {}, {}, {}};
    for (u32 i = 0; i < Groups; ++i) {
        manifest.fileCount[i] = Files[i];
        manifest.firstPosition[i] = manifest.positionCount;
        manifest.positionCount += Files[i];
        manifest.groupEntryCount[i] = Entries[i];
        manifest.firstEntry[i] = manifest.entryCount;
        manifest.entryCount += Entries[i];
    }
    Blob out;
    Blob_Add(out, manifest);
    for (u32 i = 0; i < manifest.positionCount; ++i) Blob_Add(out, u32(0));
    for (u32 group = 0; group < Groups; ++group) {
        const i16 sectors = group == ids::XaCategory::Voice ? VoiceSectors : StreamSectors;
        for (u32 i = 0; i < Entries[group]; ++i) {
            const bool isTune = group == ids::XaCategory::Extra && i >= ids::XaExtra::ResultFirst;  // the earlier entries of this group are spoken by the masks
            Blob_Add(out, StreamEntry{0, isTune, sectors});
        }
    }
    return out;
}

// Returns the value at `t` seconds of two sentences of hummed vowels, without words.
static double murmur(double t) {
    constexpr struct {
        double seconds, pitch, lower, upper;  // `pitch`: in Hz, 0: silence; `lower`, `upper`: frequencies in Hz that the mouth amplifies
    } Syllables[] = {{0.15, 186, 650, 1100}, {0.11, 208, 350, 2000}, {0.19, 172, 500, 900},  {0.06, 0, 0, 0},        {0.13, 196, 700, 1300},
                     {0.24, 150, 400, 800},  {0.5, 0, 0, 0},         {0.12, 176, 350, 2000}, {0.12, 200, 650, 1100}, {0.14, 222, 450, 1700},
                     {0.05, 0, 0, 0},        {0.16, 190, 700, 1200}, {0.3, 140, 500, 900}};
    constexpr int Overtones = 14;
    for (const auto& [seconds, pitch, lower, upper] : Syllables) {
        if (t >= seconds) {
            t -= seconds;
            continue;
        }
        double sum = 0;
        for (int i = 1; i <= Overtones && pitch > 0; ++i) {
            const double low = (i * pitch - lower) / 130, high = (i * pitch - upper) / 200;
            sum += (0.1 / i + 1 / (1 + low * low) + 0.5 / (1 + high * high)) * std::sin(2 * std::numbers::pi * i * pitch * t * (1 - 0.15 * t));
        }
        return 0.11 * sum * std::sqrt(std::sin(std::numbers::pi * t / seconds));
    }
    return 0;
}

// `frame`: the value's number, with 37,800 values a second
static double streamAt(StreamKind kind, int frame) {
    constexpr double Rate = 37800, Length = 3.9, StepsASecond = 7;
    const double t = frame / Rate;
    const auto sine = [](double turns) { return std::sin(2 * std::numbers::pi * turns); };
    if (kind == StreamKind::Voice) return murmur(t);
    if (kind == StreamKind::Film) {
        constexpr double Chords[4][4] = {{261.6, 329.6, 392, 523.3}, {220, 261.6, 329.6, 440}, {174.6, 261.6, 349.2, 440}, {196, 246.9, 392, 493.9}};
        constexpr double NotesASecond = 4, End = 12;
        const int note = int(t * NotesASecond);
        const double pitch = Chords[note / 8 % 4][note % 4], since = t - note / NotesASecond, fade = std::clamp((End - t) / 2, 0., 1.);
        return fade * std::min(1., since * 40) * std::exp(-2 * since) * (0.28 * sine(pitch * t) + 0.1 * sine(2 * pitch * t) + 0.12 * sine(pitch / 2 * t));
    }
    constexpr double Notes[] = {392, 392, 392, 523.3, 0, 392, 523.3, 659.3, 0, 523.3, 659.3, 784};  // Hz; 0: a pause; the last note is held until the end
    const std::size_t step = std::min(std::size_t(t * StepsASecond), std::size(Notes) - 1);
    const double note = Notes[step], since = t - double(step) / StepsASecond, end = std::clamp((Length - t) * 1.2, 0., 1.);
    return end * std::min(1., since * 60) * std::exp(-1.5 * since) *
           (0.3 * sine(note * t) + 0.14 * sine(2 * note * t) + 0.08 * sine(3 * note * t) + 0.12 * sine(note / 2 * t));
}

// Four blocks of sound, each for the left and the right side. `first`: number of the first value.
static void addGroup(Blob& out, BlockEncoder& encoder, StreamKind kind, int first) {
    constexpr int Pairs = 4, GroupBytes = 128, FirstValue = 16;
    u8 group[GroupBytes] = {};
    for (int pair = 0; pair < Pairs; ++pair) {
        const BlockEncoder::Block block = encoder.encode([=](int i) { return streamAt(kind, i); }, first + pair * BlockValues);
        for (int unit : {2 * pair, 2 * pair + 1}) {
            const int header = unit < 4 ? unit : 4 + unit;
            group[header] = group[header + 4] = block.header;
        }
        for (int i = 0; i < BlockValues; ++i)
            // one half of the byte is for the left side, the other half for the right
            group[FirstValue + 4 * i + pair] = u8(block.values[std::size_t(i)] * 17);
    }
    out.insert(out.end(), std::begin(group), std::end(group));
}

Blob Stream_File(StreamKind kind) {
    constexpr u8 File = 1, Channel = 0, Audio = 0x64, Stereo = 1;
    constexpr int Groups = 18, GroupFrames = 4 * BlockValues, Predictions = 4;
    BlockEncoder encoder(Predictions);
    Blob out;
    for (int i = 0; i < (kind == StreamKind::Film ? FilmSectors : StreamSectors); ++i) {
        for (int twice = 0; twice < 2; ++twice) out.insert(out.end(), {File, Channel, Audio, Stereo});
        for (int group = 0; group < Groups; ++group) addGroup(out, encoder, kind, (i * Groups + group) * GroupFrames);
        Blob_Pad(out, StreamSectorBytes);
    }
    return out;
}
