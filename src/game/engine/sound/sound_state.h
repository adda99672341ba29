// What the sound engine keeps from frame to frame.
#pragma once
#include "game/engine/pool.h"
#include "game/engine/sound/sound_format.h"
#include "game/engine/static_blocks.h"

struct SoundVoice {
    Ptr<SoundVoice> next, prev;
    u8 flags;       // bits of VoiceFlag
    u8 voiceIndex;  // voice of the sound processor, 0-23
    u8 trackByte;   // has no effect
    u8 kind;        // VoiceKind
    u8 racerSlot;   // for a custom racer's voice: number of the racer + 1
    u8 note;
    u8 echo, volume, pitchByte, balance;  // pitch 128 is natural, balance 128 is the centre
    u16 envelope[2];
    i16 life;        // for an effect that plays once: time left, in 300ths of a second
    u32 id;          // handle of an effect, number of an engine, track of a note
    u32 startFrame;  // for an effect: GameGlobals::frameCounter at the effect's start
};
static_assert(sizeof(SoundVoice) == 32);

struct VoiceParams {
    u32 sampleAddress, envelope;  // envelope: two registers, the first in the lower half
    u16 pitch, echo;              // pitch: 4096 natural; echo: 0 off
    i16 volumeLeft, volumeRight;  // 0-0x3FFF
};
static_assert(sizeof(VoiceParams) == 16);

struct FadeLoop {
    u32 spare, target, volume, handle;  // volume moves towards `target`; handle 0: the loop is silent
};

struct NearEngine {         // voice for one of the two computer-driven karts nearest to the players
    i32 seat;               // number of the kart's driver, -1 none
    i32 distance, balance;  // balance: 128 is the centre
};

struct PanSlot {             // motor of one of the first eight racers in the garage
    u8 state, settledState;  // 0 centre, 1 left, 2 right, 3 off; settledState: the last state that the motor's sound has fully reached
    i16 volume, balance;
    u32 handle;
};

struct SequenceTrack {
    u8 flags;              // bits of TrackFlag
    u8 number, trackByte;  // number: 0-23; trackByte: has no effect
    u8 instrument, echo;
    u8 volume, targetVolume, volumeStep;  // in each update `volume` moves by `volumeStep` towards `targetVolume`
    u8 bend, pan;                         // bend: 128 leaves the pitch unchanged; pan: 128 is the centre
    u8 noteCount, slot;
    u32 delta, ticks;  // delta: ticks from the last event to the next; ticks: how many have passed
    Ptr<const u8> loopPoint, cursor;
};

struct SequenceSlot {
    u8 flags, number;  // flags: bits of SlotFlag
    u16 song;
    u32 layers;                             // for a song with SongLayers: a bit for each layer that is heard
    i16 ticksPerBeat, tempo;                // tempo: beats in a minute
    u32 ticksPerUpdate, fraction, elapsed;  // elapsed: in ticks; ticksPerUpdate, fraction: in 65536ths of a tick
    u8 volume, targetVolume, volumeStep, trackCount;
    Ptr<SequenceTrack> tracks[24];
};

struct BankStackEntry {
    i16 bank;
    u16 flags, address, size;  // flags: 1 keeps its memory when released (never set), 2 in use; address and size in units of 16 bytes
};

struct VoiceLine {  // a line that a character wants to say
    Ptr<VoiceLine> next, prev;
    u8 kind, character;
    i16 value;
    u32 frame;
};
static_assert(sizeof(VoiceLine) == 16);

struct SoundEngineState {
    SoundVoice voices[24], savedVoices[24];  // savedVoices: voices that a pause has interrupted
    VoiceParams pending[24];                 // by voiceIndex: the values that `Sound_FlushVoiceChanges` sends to the sound processor
    GameList freeVoices;
    u16 soundHandleSerial;  // upper half of the last handle, 0 none yet
    u16 soundRamNext;       // first free address in the sound memory / 16
    i32 optionsApplied;

    // null: no sound archive is loaded
    Ptr<SoundArchiveHeader> archiveHeader;
    Ptr<SoundSample> samples;
    Ptr<SoundEffect> effects;
    Ptr<EngineSoundEntry> engineSounds;
    Ptr<u16> sampleBanks, songBanks;  // by bank: first sector in the archive
    Ptr<void> archiveEnd;
    u32 archivePosition, archiveSize;  // archivePosition: as in CdFileRecord::position; archiveSize: bytes
    BankStackEntry bankStack[8];
    u8 bankDepth, bankLoadState, songBankLoadState;  // bankLoadState: 0 loading, 4 idle; songBankLoadState: 0 loading, 3 idle
    u16 reverbPreset;                                // 5: no echo
    Ptr<BankStackEntry> loadingBank;
    i32 bankSector, songBankSector, bankKeeps;

    u32 loopHandles[8];
    i32 otherKartVolumes[4], otherKartPitches[4];
    NearEngine nearEngines[2];
    PanSlot panSlots[8];
    FadeLoop levelLoops[2];
    i32 levelCountdown[2];
    i32 ambientRequest, ambientKind;
    u32 ambientHandle;

    // null: no songs are loaded, and the next four pointers are out of date
    Ptr<SongBankHeader> songBank;
    Ptr<SongInstrument> instruments;
    Ptr<SongDrum> drums;
    Ptr<u16> songOffsets;
    Ptr<u8> songData;
    SequenceSlot slots[2];
    SequenceTrack tracks[24];
    i32 currentSongTempo, musicMode;  // currentSongTempo: added to the song's own tempo; musicMode: AudioEvent::HubLayers or 0
    u8 duckedVolumes[3], fxFading;    // duckedVolumes: the player's volumes by SoundChannel, while isDucked is 1
    i16 fxFadeLevel, fxFadeSaved;
    i32 isDucked;  // 1: a spoken hint or a scene controls the volumes; duckedVolumes holds the player's own

    // Voice lines of the racers. At most eight wait, and a ninth takes the place of the oldest.
    VoiceLine voiceLines[8];  // each is on the list GameGlobals::voiceLineQueued or on freeVoiceLines
    GameList freeVoiceLines;
    u8 voiceLineHistory[128];
    VoiceLine lastVoiceEvent;
    i32 speakingDriver;  // driver for whom a line is being requested, -1 none

    // Streamed music and speech. One track plays at a time.
    i32 xaCategory, xaIndex;   // current or last track: XaCategory and index
    i32 xaVolume, xaFadeStep;  // xaVolume: 0-32640; xaFadeStep: taken off at each step of a fade
    // xaLastPosition: position in the track at the last update; xaStopTime: GameState::frameClock at the end of the last track, never read
    i32 xaLastPosition, xaStopTime;
    // voiceLevel, voiceLevelHistory: last measured volumes of the track; talking masks follow the highest
    i32 voiceLevel, voiceLevelHistory[3], voiceLevelSlot, voiceLevelCount;
    i32 voiceQueueTimer;
    i16 recordTune;                  // how many tunes for new records were played; the tunes take turns
    i16 xaCycleIndex, xaEventTrack;  // xaCycleIndex: next track for AudioEvent::RaceMusic, 0-3; xaEventTrack: track for AudioEvent::ResultTrack
    u8 musicHold, voiceQueueFlag;
};

inline SoundEngineState& Sound_State() { return StaticBlock_As<SoundEngineState, static_blocks::Sound>(); }
