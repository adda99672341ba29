/*
 * Decides which song or stream accompanies a level, and quiets the sound around level changes and
 * restarts. Music events pass through handle, which drops one equal to lastAudioEvent, so what
 * other functions leave in that global decides whether the next event counts.
 * LevelSound_SelectBank sends the events of hubs, menus and scenes once the banks are loaded,
 * while LevelSound_OnStart sends those of races and arenas. LevelSound_UpdateStream has to be
 * called repeatedly, since it drives both the song's fade and the stream.
 */
#include "game/engine/sound/level_sound.h"

#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/sound.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/music.h"
#include "game/engine/sound/sequencer.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_load.h"
#include "game/engine/sound/xa.h"
#include "psx/gpu/frame_end.h"
#include "psx/vblank.h"

using namespace ids;

namespace {
constexpr i32 NoEvent = -1;
constexpr i32 CoverStep = 2, QuietStep = 40, FadeStep = 8;
constexpr const char* SoundArchive = "\\sounds\\kart.hwl;1";
enum StreamState : i32 { PlaysFromDrive = 2, Fades = 4 };

// For these two levels, loading fades no effects, and the current song is neither quieted nor
// stopped.
bool hasOwnSound(i32 level) { return level != Level::Garage && level != Level::Logo; }

void handle(i32 event) {
    if (event == NoEvent || event == Globals().lastAudioEvent) return;
    Xa_HandleEvent(event);
    Globals().lastAudioEvent = i16(event);
}

struct Bank {
    i32 event;
    bool evenAgain;  // true: while no song plays, the event starts its song even twice in a row
};
Bank bankOf(const GameState& game) {
    const i32 level = game.levelId;
    if (level >= Level::PrismHollow && level <= Level::IronspireKeep)
        return game.sceneWord ? Bank{AudioEvent::HubScene, false} : Bank{AudioEvent::HubLayers, true};
    switch (level) {
    case Level::Intro30: return {AudioEvent::Level30, false};
    case Level::MainMenu: return {AudioEvent::MenuSong39, true};
    case Level::Logo: return {AudioEvent::Level41, false};
    case Level::Ending42:
    case Level::Ending43: return {AudioEvent::Silence, false};
    case Level::Credits44: return {AudioEvent::MenuSong44, true};
    default: return {NoEvent, false};
    }
}
}  // namespace

void LevelSound_StartUp() {
    Sound_StartUp(SoundArchive);
    Sound_LoadBanksAtBoot();
    Sound_ApplySettings();
}

void LevelSound_PlayIntro() {
    Music_StopAll();
    Music_ResetState();
    Globals().currentSongActive = 1;
    Globals().currentSong = 0;
    Xa_PlayTrack(XaCategory::Extra, XaExtra::BootLogo);
    // Holds the caller until the stream has ended, so the loop must drive the stream itself.
    while (Globals().xaState) {
        VSync_Wait(0);
        Fps_TickHeld();
        LevelSound_UpdateStream();
    }
}

bool LevelSound_PlaysOpening() {
    constexpr u32 OpeningTicks = 4543;
    const SequenceSlot& slot = Sound_State().slots[0];
    // Tests both flags, so a paused sequence fails even with Playing set.
    return (slot.flags & (SlotFlag::Playing | SlotFlag::Paused)) == SlotFlag::Playing && slot.elapsed <= OpeningTicks;
}

void LevelSound_OnVerticalBlank() {
    // An update that falls into a lock is skipped; the next vertical blank tries again.
    if (!Globals().soundLock) Sound_Update();
}

static void fadeWhileScreenIsCovered() {
    const GameGlobals& g = Globals();
    // On the way to the garage or the logo the song isn't faded; a restart fades it in any level.
    const bool leaves = g.loadStep == LoadStep::ChangeRequested && hasOwnSound(g.pendingModeArg);
    if (g.currentSongActive && (leaves || g.loadStep == LoadStep::RestartRequested)) Music_SetSongVolume(g.currentSong, 0, CoverStep);
}

void LevelSound_UpdateStream() {
    const GameGlobals& g = Globals();
    fadeWhileScreenIsCovered();
    // In disc mode only a request to stop is carried out here.
    if (!g.xaDiscMode)
        Xa_UpdateStream();
    else if (g.xaStopRequest)
        Xa_Stop();
}

void LevelSound_OnLeave() {
    Xa_FadeOut();
    Sound_StopAllEx(&Globals(), 0, 0);  // ends neither the song nor menu sounds; sounds that a pause has interrupted don't come back
    VoiceLine_SetEnabled(false);
    Globals().lastAudioEvent = NoEvent;  // otherwise a race right after another race would begin without its fanfare
}

void LevelSound_OnRestart() {
    GameGlobals& g = Globals();
    // This function leaves Silence behind itself, so a second call before the next start does
    // nothing.
    if (g.lastAudioEvent == AudioEvent::Silence) return;
    VoiceLine_SetEnabled(false);
    Sound_State().musicHold = 0;
    Xa_FadeOut();
    if (g.currentSongActive) Music_FadeOutSong(g.currentSong, FadeStep);
    Sound_Lock();
    Sound_StopVoices(1, 1, 2);
    Sound_Unlock();
    g.pausedVoiceCount = 0;
    // Differs from the race and arena events, so handle lets LevelSound_OnStart begin the music
    // again.
    g.lastAudioEvent = AudioEvent::Silence;
}

void LevelSound_OnStart() {
    Globals().soundPaused = 0;
    Sound_ResetEngineMix();  // forgets the handles and volumes of earlier sounds, which have ended
    std::fill(std::begin(Sound_State().levelLoops), std::end(Sound_State().levelLoops), FadeLoop{});
    Kart_StartPlayerEngines();
    const i32 level = Game().levelId;
    Sound_ApplyVenueReverb(CustomTrack_LevelIdOrCustom(), false, 0);
    // Relies on the order of the level numbers: races first, then arenas. Later levels get
    // NoEvent, which handle ignores.
    handle(level <= Level::AfterburnOval ? AudioEvent::RaceMusic : level <= Level::CellarWorks ? AudioEvent::ArenaMusic : NoEvent);
}

void LevelSound_BeginLoad() {
    if (hasOwnSound(Game().levelId)) Sound_BeginFxFadeOut();
    Xa_FadeOut();
}

void LevelSound_EndLoad() {
    if (hasOwnSound(Game().levelId)) Sound_EndFxFadeOut();
}

void LevelSound_QuietSong() {
    const GameGlobals& g = Globals();
    if (hasOwnSound(Game().levelId) && g.currentSongActive) Music_SetSongVolume(g.currentSong, 0, QuietStep);
}

void LevelSound_StopSong() {
    if (!hasOwnSound(Game().levelId)) return;
    Music_ClearCurrent();
    Music_StopAll();
}

void LevelSound_SelectBank(i32 seats) {
    Sound_LoadBanksForLevel(Game().levelId, seats);
    const Bank bank = bankOf(Game());
    // handle would drop a repeated event. If the main menu is loaded twice in a row and its song
    // is no longer active, forgetting the last event starts it again; if it is still active, the
    // repeat is dropped and the song goes on.
    if (bank.evenAgain && !Globals().currentSongActive) Globals().lastAudioEvent = NoEvent;
    handle(bank.event);
}

bool LevelSound_StreamFades() { return Globals().xaState == Fades; }
bool LevelSound_StreamPlaysFromDrive() { return Globals().xaState == PlaysFromDrive; }
