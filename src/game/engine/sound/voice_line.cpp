// The queue of voice lines, and the sounds that are heard while the player sets a volume.
#include "game/engine/frame_rate.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/music.h"
#include "game/engine/sound/racer_voice.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_voice.h"
#include "game/engine/sound/voice_request.h"

#include <cstring>

void VoiceLine_ClearHistory() { std::memset(Sound_State().voiceLineHistory, 0, sizeof Sound_State().voiceLineHistory); }

// Clears both lists before all lines go to the free one, because a line may be on only one list at
// a time.
void VoiceLine_Init() {
    GameGlobals& g = Globals();
    g.voiceLineEnabled = 0;
    List_Clear(g.voiceLineQueued);
    List_Clear(Sound_State().freeVoiceLines);
    List_PushItems(Sound_State().freeVoiceLines, Sound_State().voiceLines, sizeof(VoiceLine), std::size(Sound_State().voiceLines));
    Sound_State().speakingDriver = -1;
    VoiceLine_ClearHistory();
}

void VoiceLine_FlushQueue() {
    while (VoiceLine* const line = VoiceLine_TakeOldest()) List_PushFront(Sound_State().freeVoiceLines, line);
}

// Turning the lines off also drops those that still wait and returns them to the free list.
void VoiceLine_SetEnabled(bool on) {
    Globals().voiceLineEnabled = on;
    if (on) return;
    Globals().voiceLineBusy = 0;
    VoiceLine_FlushQueue();
}

enum AmbientKind { RollingBomb, OtherSong, RacerVoice };

// Any current song other than HelperMask gives HelperMask.
static i32 otherSong() { return Music_GetCurrent() == ids::Song::HelperMask ? ids::Song::VillainMask : ids::Song::HelperMask; }

static void stopAmbience(i32 kind) {
    if (kind == RollingBomb) Sound_StopById(ids::Sound::BombRoll);
    if (kind == OtherSong) Music_Stop(otherSong());
    if (kind == RacerVoice) Sound_StopHandleSlot(&Sound_State().ambientHandle);
}

static void speak() {  // call in every frame: plays the two voice sounds of the first player's racer in turn, with pauses
    const i32 frame = Globals().frameCounter, every = frames(25);
    if (frame % every != 0) return;
    // If `every` is 25, frames 0 and 50 play the first sound, and frames 25 and 75 the second.
    const bool second = frame % (2 * every) != 0;
    u32& handle = Sound_State().ambientHandle;
    const i32 character = Globals().characterIds[0];
    // The racer's own voice comes first, and the archive's effect is the fallback. Either way the
    // handle is kept, so that `stopAmbience` can end the sound.
    if (RacerVoice_Play(Kart_RacerSlotForDriver(0), second, character, SoundPlain, &handle)) return;
    handle = Sound_PlayEffectDefault(character + (second ? ids::Sound::VoiceB : ids::Sound::VoiceA), SoundPlain);
}

void Sound_SetAmbientMode(i32 kind, i32 request) {
    SoundEngineState& s = Sound_State();
    // Sounds start and stop only on a change, so repeated calls with the same values don't restart
    // them. The old kind must be stopped before the state is overwritten.
    if (s.ambientKind != kind || s.ambientRequest != request) {
        stopAmbience(s.ambientKind);
        if (request && kind == RollingBomb) Sound_PlayEffectDefault(ids::Sound::BombRoll, SoundPlain);
        if (request && kind == OtherSong) Music_StartSong(otherSong(), 0, nullptr, 0, true);
        s.ambientKind = kind;
        s.ambientRequest = request;
    }
    // Stands outside the test for a change because `speak` does its own timing and has to run at
    // every call.
    if (kind == RacerVoice && request) speak();
}
