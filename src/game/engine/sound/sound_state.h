// What the sound engine keeps between two frames: voices, banks, songs, voice lines and streams.
#pragma once
#include "game/engine/pool.h"
#include "game/engine/sound/sound_format.h"
#include "game/engine/static_rooms.h"

struct SoundVoice {
    Ptr<SoundVoice> next, prev;
    u8 flags;                             // 1 in use, 4 sustained
    u8 voiceIndex;                        // of the sound processor, 0-23
    u8 trackByte;                         // music: from the track's header
    u8 kind;                              // 0 engine, 1 effect, 2 music note
    u8 racerSlot;                         // voice of a custom racer: its slot + 1
    u8 note;                              // music
    u8 echo, volume, pitchByte, balance;  // as asked for last; 128 natural pitch and centre
    u16 envelope[2];
    i16 life;        // left of a one-shot effect
    u32 id;          // handle of an effect, number of an engine, track of a note
    u32 startFrame;  // GameGlobals::frameCounter
};
static_assert(sizeof(SoundVoice) == 32);

struct VoiceParams {
    u32 sampleAddress, envelope;  // bytes in the sound memory; attack to release
    u16 pitch, echo;              // 4096 natural; 0 or 1
    i16 volumeLeft, volumeRight;  // 0-0x3FFF
};
static_assert(sizeof(VoiceParams) == 16);

struct FadeLoop {
    u32 spare, target, volume, handle;  // handle 0: silent
};

struct PanSlot {             // loops to the left and right of the chosen one
    u8 state, settledState;  // 0 centre, 1 left, 2 right, 3 off
    i16 volume, balance;
    u32 handle;
};

struct SequenceTrack {
    u8 flags;              // 1 active, 2 loops, 4 drums, 8 jumps to its loop point next
    u8 number, trackByte;  // 0-23; copied to the voices
    u8 instrument, echo;
    u8 volume, targetVolume, volumeStep;  // fades by the step
    u8 bend, pan;                         // 128 centre
    u8 noteCount, slot;
    u32 delta, ticks;  // to the next event; gone by
    Ptr<const u8> loopPoint, cursor;
};

struct SequenceSlot {
    u8 flags, number;  // 1 plays, 2 paused, 4 stops when the fade ends
    u16 song;
    u32 layers;                             // tracks that sound, of a song in layers
    i16 ticksPerBeat, tempo;                // beats a minute
    u32 ticksPerUpdate, fraction, elapsed;  // the first two 16.16
    u8 volume, targetVolume, volumeStep, trackCount;
    Ptr<SequenceTrack> tracks[24];
};

struct BankStackEntry {
    i16 bank;
    u16 flags, address, size;  // flags: 1 keep, 2 busy; in the sound memory / 16
};

struct VoiceLine {  // what a character wants to say
    Ptr<VoiceLine> next, prev;
    u8 kind, character;
    i16 value;
    u32 frame;
};
static_assert(sizeof(VoiceLine) == 16);

struct SoundEngineState {
    SoundVoice voices[24], savedVoices[24];  // saved while all sound is paused
    VoiceParams pending[24];                 // by voiceIndex, until the next flush
    GameList freeVoices;
    u16 soundHandleSerial;  // upper half of the last handle, never 0
    u16 soundRamNext;       // first free place in the sound memory / 16
    i32 optionsApplied;

    // sound archive
    Ptr<SoundArchiveHeader> archiveHeader;
    Ptr<SoundSample> samples;
    Ptr<SoundEffect> effects;
    Ptr<EngineSoundEntry> engineSounds;
    Ptr<u16> sampleBanks, songBanks;  // first sectors
    Ptr<void> archiveEnd;
    u32 archivePosition, archiveSize;  // of the file on the disc
    BankStackEntry bankStack[8];
    u8 bankDepth, bankLoadState, songBankLoadState;  // entries in use; states: 4 idle, 0 started
    u16 reverbPreset;                                // 5 off
    Ptr<BankStackEntry> loadingBank;
    Ptr<void> bankBuffer;  // where the bank is read to, on its way to the sound memory
    i32 bankSector, songBankSector, bankKeeps;

    // loops of level objects and of the karts of others
    u32 loopHandles[8];
    i32 otherKartVolumes[4];
    i32 nearBalance[2], nearDistance[2];  // the two karts next to the players; balance 128 at the start
    PanSlot panSlots[8];
    FadeLoop levelLoops[2];
    i32 levelCountdown[2];
    i32 ambientRequest, ambientKind;
    u32 ambientHandle;

    // songs
    Ptr<SongBankHeader> songBank;
    Ptr<SongInstrument> instruments;
    Ptr<SongDrum> drums;
    Ptr<u16> songOffsets;
    Ptr<u8> songData;
    SequenceSlot slots[2];
    SequenceTrack tracks[24];
    i32 currentSongTempo, musicMode;  // added to the song's own tempo; mode 5: layers of the hub
    u8 duckedVolumes[3], fxFading;    // volumes to go back to
    i16 fxFadeLevel, fxFadeSaved;
    i32 isDucked;  // by a voice: duckedVolumes are what the player has chosen

    // voice lines
    VoiceLine voiceLines[8];  // on voiceLineQueued or freeVoiceLines
    GameList freeVoiceLines;
    u8 voiceLineHistory[128];
    VoiceLine lastVoiceEvent;
    i32 speakingDriver;  // -1 none

    // streams
    i32 xaCategory, xaIndex;                                                // the track
    i32 xaVolume, xaFadeStep;                                               // 0-32640; taken off at each step of a fade
    i32 xaLastPosition, xaStopTime;                                         // position measured last; GameState::frameClock at the end of the last track
    i32 voiceLevel, voiceLevelHistory[3], voiceLevelSlot, voiceLevelCount;  // meter of the voice: talking heads follow it
    i32 voiceQueueTimer;
    i16 recordTune;                  // the next of those for new records
    i16 xaCycleIndex, xaEventTrack;  // next of the tracks that take turns; track of the last audio event
    u8 musicHold, voiceQueueFlag;
};

inline SoundEngineState& Sound_State() { return StaticRoom_As<SoundEngineState, static_rooms::Sound>(); }
