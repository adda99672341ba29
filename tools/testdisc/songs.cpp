#include "songs.h"
#include "game/engine/sound/sound_format.h"
#include "samples.h"
#include <string_view>

namespace {
// In `melody` and `answer` a note has a name, an octave and a length in sixteenths. '-' is a rest, '|' the end of a bar.
struct Score {
    u16 tempo;
    std::string_view chords;  // one letter for each bar; a small letter is a minor chord
    std::string_view bass;    // a sign for each eighth of a bar: 1, 3, 5 the chord's notes, 8 the root an octave higher, '.' holds the previous note
    std::string_view strum;   // a sign for each sixteenth of a bar, with the meanings as in `bass`
    std::string_view drums;   // a sign for each sixteenth of a bar: K kick, S snare, H hat, T tom, '.' none
    std::string_view melody, answer;
};
// clang-format off
constexpr Score Scores[] = {
    {144, "C C F G a F G G C e F C d G C G", "1.18.158", "1.3.5.3.8.5.3.5.", "K.H.S.H.K.K.S.HH",
     "e5:2 g5:2 c6:4 b5:2 g5:2 e5:4 | d5:2 e5:2 g5:4 e5:8 | a5:2 a5:2 f5:2 a5:2 c6:4 a5:4 | b5:2 g5:2 d5:4 g5:8 |"
     "c6:2 b5:2 a5:4 e5:2 a5:2 c6:4 | a5:2 g5:2 f5:4 c5:2 f5:2 a5:4 | g5:3 a5:3 b5:2 d6:4 b5:4 | g5:12 -:4 |"
     "c6:6 b5:2 g5:8 | b5:6 a5:2 g5:4 e5:4 | a5:4 g5:4 f5:4 a5:4 | g5:12 -:4 |"
     "f5:2 a5:2 d6:4 c6:2 a5:2 f5:4 | g5:2 b5:2 d6:4 b5:4 g5:4 | e5:2 g5:2 c6:4 e6:4 d6:4 | d6:4 b5:4 g5:8",
     "-:12 g4:2 a4:2 | c5:8 -:8 | -:12 f4:2 a4:2 | b4:8 -:8 | -:12 a4:2 c5:2 | f4:8 -:8 | b4:4 d5:4 g5:8 | -:16 |"
     "e5:16 | g4:8 b4:8 | c5:16 | e4:8 g4:8 | d5:16 | b4:8 d5:8 | g4:8 c5:8 | b4:8 -:8"},
    {126, "a a G F a a F E d a E a d a F E", "1..15.81", "..5.3.5...8.5.3.", "K..HS.H.K.KHS..T",
     "a4:4 c5:2 d5:2 e5:4 d5:2 c5:2 | a4:4 e5:2 d5:2 c5:4 a4:4 | b4:4 d5:2 g5:2 f5:2 e5:2 d5:4 | c5:4 a4:4 f4:4 a4:4 |"
     "a4:4 c5:2 d5:2 e5:4 a5:4 | g5:2 e5:2 d5:2 e5:2 c5:4 a4:4 | a5:4 g5:2 f5:2 e5:4 f5:4 | e5:4 g#5:4 b5:8 |"
     "d5:4 f5:2 a5:2 d6:4 c6:2 a5:2 | c6:2 a5:2 e5:4 c5:4 e5:4 | b5:2 g#5:2 e5:4 d5:4 b4:4 | a4:12 -:4 |"
     "f5:2 e5:2 d5:4 a5:4 f5:4 | e5:2 d5:2 c5:4 e5:4 a5:4 | f5:2 g5:2 a5:4 c6:4 a5:4 | g#5:4 b5:4 e5:8",
     "-:16 | -:8 e4:8 | -:16 | -:8 f4:8 | -:16 | -:8 c5:8 | c5:8 a4:8 | b4:8 g#4:8 |"
     "a4:16 | e4:16 | g#4:16 | c5:8 a4:8 | d5:16 | c5:16 | a4:16 | b4:8 g#4:8"},
    {118, "e C G D e C G D a C e D a C e D", "11.11.81", "1.5.8.5.3.5.8.5.", "K.H.S.H.K.H.S.KH",
     "b5:6 g5:2 e5:8 | e5:2 g5:2 c6:4 b5:4 g5:4 | d5:6 g5:2 b5:8 | a5:6 f#5:2 d5:8 |"
     "b5:4 e6:4 d6:2 b5:2 g5:4 | c6:4 b5:2 g5:2 e5:8 | g5:2 a5:2 b5:4 d6:4 b5:4 | a5:12 -:4 |"
     "c6:6 b5:2 a5:4 e5:4 | g5:6 e5:2 c5:4 e5:4 | e5:2 f#5:2 g5:4 b5:8 | a5:4 f#5:4 d5:8 |"
     "a5:2 b5:2 c6:4 e6:4 c6:4 | g5:4 c6:4 e6:4 d6:4 | b5:12 a5:2 g5:2 | f#5:8 a5:8",
     "e4:16 | g4:16 | b4:16 | a4:8 f#4:8 | g4:16 | e4:16 | d5:16 | a4:8 d5:8 | a4:16 | c5:16 | b4:16 | f#4:8 a4:8 | e5:16 | c5:16 | g4:16 | a4:8 f#4:8"},
    {120, "G e C D G b C D e C G D C D G G", "1...5.8.", "..1.5.3...5.8.3.", "K...H.S...K.H.S.",
     "d5:4 g5:4 b5:8 | b5:2 a5:2 g5:4 e5:8 | e5:4 g5:4 c6:4 b5:4 | a5:12 -:4 | d5:4 g5:4 b5:4 d6:4 | d6:4 b5:4 f#5:8 | g5:4 e5:4 c5:4 e5:4 | f#5:6 g5:2 a5:8 |"
     "g5:2 a5:2 b5:4 g5:4 e5:4 | e5:2 g5:2 c6:4 g5:8 | b5:2 a5:2 g5:4 d5:8 | f#5:4 a5:4 d5:8 | c6:4 b5:2 a5:2 g5:4 e5:4 | a5:4 f#5:4 d6:4 a5:4 | b5:8 g5:8 | g5:12 -:4",
     "-:16 | e4:16 | -:8 g4:8 | a4:8 f#4:8 | -:16 | b4:16 | -:8 e4:8 | f#4:8 a4:8 | b4:16 | c5:16 | d5:16 | a4:16 | e4:8 g4:8 | f#4:8 a4:8 | d5:16 | b4:8 -:8"},
    {138, "d F C G d F a a", "1.18.158", "1.5.3.5.8.5.3.5.", "K.HSK.HSK.HSKSHH",
     "d5:4 f5:4 a5:6 g5:2 | f5:4 a5:4 c6:8 | e5:4 g5:4 c6:4 e6:4 | d6:6 b5:2 g5:8 | f5:2 a5:2 d6:4 c6:4 a5:4 | c6:4 a5:4 f5:8 | e5:4 a5:4 c6:4 b5:4 | a5:12 -:4",
     "-:16 | a4:8 c5:8 | -:16 | g4:8 b4:8 | d5:16 | f4:8 a4:8 | c5:16 | a4:8 e4:8"}};
constexpr Score HelperMask{160, "C F C G", "18181818", "1.3.5.8.5.3.5.8.", "K.H.K.S.K.H.K.SS",
                           "c6:2 e6:2 g6:4 e6:2 c6:2 g5:4 | a5:2 c6:2 f6:4 c6:4 a5:4 | g5:2 c6:2 e6:4 d6:2 c6:2 g5:4 | b5:4 d6:4 g6:8", "c5:16 | f4:16 | e5:16 | d5:16"};
constexpr Score VillainMask{150, "d d A A", "11.111.8", "1...3...1...5...", "K.K.S..TK.K.S.TT",
                            "d5:2 f5:2 a5:4 g#5:4 a5:4 | f5:2 d5:2 c#5:4 d5:8 | e5:2 c#5:2 a4:4 e5:4 g5:4 | f5:4 e5:4 c#5:8", "d4:16 | a4:16 | c#5:16 | e4:16"};
// clang-format on

enum Opcode : u8 { NoteOff = 1, TrackEnd = 3, NoteOn = 5, Volume = 6, Pan = 7, Instrument = 9 };
constexpr u8 DrumTrack = 1;
constexpr int TicksPerBeat = 24, Sixteenth = TicksPerBeat / 4, BarSteps = 16, Rest = -1;
enum InstrumentId : u8 { Lead, Bass, Guitar, Strings, InstrumentCount };
enum DrumId : u8 { NoDrum, KickDrum, SnareDrum, HatDrum, TomDrum, DrumCount };

struct Note {
    int pitch, steps;
};
struct Part {
    u8 flags, instrument, volume, pan;
    std::vector<Note> notes;
};

int pitchOf(char name) {  // semitones from C up to this note; small and capital letters are the same notes
    constexpr int Steps[] = {9, 11, 0, 2, 4, 5, 7};
    return Steps[(name | 32) - 'a'];
}
std::vector<Note> notesOf(std::string_view text) {
    std::vector<Note> out;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == ' ' || text[i] == '|') continue;
        int pitch = Rest;
        if (text[i] != '-') {
            pitch = pitchOf(text[i]);
            if (text[i + 1] == '#') ++pitch, ++i;
            pitch += 12 * (text[++i] - '0' + 1);  // c5 is note 72
        }
        int steps = 0;
        for (i += 2; i < text.size() && text[i] >= '0' && text[i] <= '9'; ++i) steps = 10 * steps + text[i] - '0';
        out.push_back({pitch, steps});
    }
    return out;
}

// Returns the notes of an accompaniment. For each chord the pattern is used once, with the notes of this chord.
std::vector<Note> accompany(std::string_view chords, std::string_view pattern, int octave) {
    std::vector<Note> out;
    const int steps = BarSteps / int(pattern.size());
    for (char chord : chords) {
        if (chord == ' ') continue;
        const int root = pitchOf(chord) + 12 * octave, third = chord >= 'a' ? 3 : 4;
        for (char sign : pattern) {
            if (sign == '.' && !out.empty())
                out.back().steps += steps;
            else
                out.push_back({sign == '1' ? root : sign == '3' ? root + third : sign == '5' ? root + 7 : sign == '8' ? root + 12 : Rest, steps});
        }
    }
    return out;
}
std::vector<Note> drumsOf(std::string_view chords, std::string_view pattern) {
    constexpr std::string_view Signs = ".KSHT";
    std::vector<Note> out;
    for (char chord : chords)
        for (std::size_t i = 0; chord != ' ' && i < pattern.size(); ++i)
            out.push_back(pattern[i] == '.' ? Note{Rest, 1} : Note{int(Signs.find(pattern[i])), 1});
    return out;
}

void addDelta(Blob& out, int ticks) {  // seven bits in each byte, the highest bits first
    if (ticks > 127) out.push_back(u8(128 | ticks >> 7));
    out.push_back(u8(ticks & 127));
}
Blob trackOf(const Part& part) {
    Blob out{part.flags, 0, 0, Instrument, part.instrument, 0, Volume, 255, 0, Pan, part.pan};
    int waited = 0;
    for (const Note& note : part.notes) {
        const int ticks = note.steps * Sixteenth, held = std::max(ticks - 1, 1);  // one tick shorter, so that the same note can follow
        if (note.pitch == Rest) {
            waited += ticks;
            continue;
        }
        addDelta(out, waited);
        out.insert(out.end(), {NoteOn, u8(note.pitch), part.volume});
        addDelta(out, held);
        out.insert(out.end(), {NoteOff, u8(note.pitch)});
        waited = ticks - held;
    }
    addDelta(out, waited);
    out.push_back(TrackEnd);
    return out;
}

int lengthOf(const Part& part) {
    int steps = 0;
    for (const Note& note : part.notes) steps += note.steps;
    return steps;
}

// The five hubs share a song: each plays the drums and one of the song's five other parts.
Blob songOf(const Score& score) {
    const Part parts[] = {{0, Lead, 92, 128, notesOf(score.melody)},
                          {0, Bass, 112, 128, accompany(score.chords, score.bass, 3)},
                          {0, Guitar, 52, 78, accompany(score.chords, score.strum, 5)},
                          {DrumTrack, 0, 92, 128, drumsOf(score.chords, score.drums)},
                          {0, Guitar, 50, 180, notesOf(score.answer)},
                          {0, Strings, 40, 150, accompany(score.chords, "5", 4)}};
    Blob out, tracks;
    Blob_Add(out, SongHeader{0, u8(std::size(parts)), score.tempo, TicksPerBeat});
    for (const Part& part : parts) {
        if (lengthOf(part) != lengthOf(parts[1])) throw std::logic_error("the parts of a song differ in length");
        Blob_Add(out, u16(tracks.size()));
        Blob_Add(tracks, trackOf(part));
    }
    Blob_Pad(out, 4);
    Blob_Add(out, tracks);
    Blob_Pad(out, 4);
    return out;
}
}  // namespace

Blob Songs_Bank(Tune tune, u16 firstSample) {
    constexpr u32 Plucked = 0xCD2980FF, Held = 0x1FE980FF;
    constexpr u16 Natural = 1361;  // pitch with which note 60 is a C of 261.6 Hz
    const Blob songs[] = {songOf(Scores[int(tune)]), songOf(HelperMask), songOf(VillainMask)};
    Blob out;
    Blob_Add(out, SongBankHeader{0, InstrumentCount, DrumCount, u16(std::size(songs))});
    for (SongInstrument instrument : {SongInstrument{0, 190, 0, Natural, ToneReed, Held}, SongInstrument{0, 255, 0, Natural, ToneBass, Plucked},
                                      SongInstrument{0, 190, 0, Natural, ToneOrgan, Plucked}, SongInstrument{0, 170, 0, Natural, ToneSoft, Held}}) {
        instrument.sample = u16(instrument.sample + firstSample);
        Blob_Add(out, instrument);
    }
    for (SongDrum drum : {SongDrum{0, 0, 2048, Blip, 0}, SongDrum{0, 255, 2048, Kick, 0}, SongDrum{0, 170, 2048, Snare, 0}, SongDrum{0, 110, 3000, Hat, 0},
                          SongDrum{0, 190, 2048, Tom, 0}}) {
        drum.sample = u16(drum.sample + firstSample);
        Blob_Add(out, drum);
    }
    u16 offset = 0;
    for (const Blob& song : songs) Blob_Add(out, offset), offset = u16(offset + song.size());
    Blob_Pad(out, 4);
    for (const Blob& song : songs) Blob_Add(out, song);
    const u32 size = u32(out.size());
    std::memcpy(out.data() + offsetof(SongBankHeader, size), &size, sizeof size);
    return out;
}
