// Sounds of karts and screens: engines, the motors in the garage, samples for the volume settings, and switches for voice lines. An engine sound plays until it
// is stopped. For its id see ids::EngineSound.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;
struct Thread;

i32 Kart_EngineSoundId(const Driver* driver);
bool Sound_StartEngine(i32 id, u32 word);  // word: volume, pitch, balance and echo, packed by Sound_Word
int Sound_UpdateEngine(i32 id, u32 word);  // the more players, the quieter the engine; returns 0 if the sound is off or `id` is unknown
void Sound_StopEngine(i32 id);
void Sound_ResetEngineMix();
void Kart_StartPlayerEngines();  // call at the start of a level; the engines are silent until the first Kart_UpdateEngineSound

void Kart_UpdateEngineSound(Driver* driver);  // once a frame, for the kart of a player
void Kart_EngineSoundCallback(Thread* thread, Driver* driver);
// Updates one of the four engine sounds for other karts (slot 0-3). closing: change of the distance since the last call; below 0 the pitch rises.
void Kart_UpdateOtherEngineSound(Driver* kart, const Driver* listener, i32 slot, i32 distance, i32 closing, i32 balance);
void EngineSound_UpdateNearest();                       // once a frame, for the two computer karts nearest to the players
i32 Kart_FullSpeed(const Driver& kart);                 // the kart's top speed without fruit, at least 1024
void Kart_EngineRevving(Thread* thread, Driver* kart);  // runs the engine on the start line; call in each frame until the start lights turn green

// The motors of the first eight racers in the garage, a slot for each. The chosen racer's motor is heard from the centre, those of its neighbours from the left
// and right.
void PanSlot_Reset();
void PanSlot_Select(i32 index);    // chooses a racer of the garage: all motors stop, and those of this racer and both neighbours begin from silence
void PanSlot_Reselect(i32 index);  // chooses another racer of the garage; the motors' volumes and sides change gradually
void PanSlot_AllOff();
void PanSlot_Update();                      // once a frame in the garage; fades the motors, also those that PanSlot_AllOff silences
u32 PanSlot_PlayEffect(i32 id, i32 index);  // plays an effect as loud as the slot's motor and from the same side; returns a handle, 0 none. Unused at present

// Sample sound while the player sets a volume. kind: 0 effect, 1 song, 2 voice. Call in every frame; request 0 ends the sound.
void Sound_SetAmbientMode(i32 kind, i32 request);

void VoiceLine_Init();
void VoiceLine_ClearHistory();
void VoiceLine_FlushQueue();
void VoiceLine_SetEnabled(bool on);
