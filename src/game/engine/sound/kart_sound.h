// Sounds of karts, of the garage and of the volume settings, and control of the voice lines.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;
struct Thread;

i32 Kart_EngineOfSeat(i32 seat);
i32 Kart_EngineSoundId(const Driver* driver);
bool Sound_StartEngine(i32 id, u32 word);  // word: from `Sound_Word`
int Sound_UpdateEngine(i32 id, u32 word);  // returns 0 if no sound archive is loaded or `id` is unknown
void Sound_StopEngine(i32 id);
void Sound_ResetEngineMix();
void Kart_StartPlayerEngines();  // call at the start of a level; the engines are silent until the first `Kart_UpdateEngineSound`

void Kart_UpdateEngineSound(Driver* driver);  // once a frame, for a player's kart
void Kart_EngineSoundCallback(Thread* thread, Driver* driver);
// slot: 0-3; closing: change of the distance since the last call
void Kart_UpdateOtherEngineSound(Driver* kart, const Driver* listener, i32 slot, i32 distance, i32 closing, i32 balance);
void EngineSound_UpdateNearest();                       // once a frame, for the two computer karts nearest to the players
i32 Kart_FullSpeed(const Driver& kart);                 // the kart's top speed without fruit, at least 1024
void Kart_EngineRevving(Thread* thread, Driver* kart);  // call in each frame until the start lights turn green

// The motors of the first eight racers in the garage. The chosen racer's motor is heard from the centre.
void PanSlot_Reset();
void PanSlot_Select(i32 index);    // chooses a racer of the garage: all motors stop, and those of this racer and both neighbours begin from silence
void PanSlot_Reselect(i32 index);  // chooses another racer of the garage; the motors' volumes change gradually
void PanSlot_AllOff();
void PanSlot_Update();                      // call once a frame in the garage
u32 PanSlot_PlayEffect(i32 id, i32 index);  // as loud as the slot's motor and from the same side; returns a handle, 0: none. Unused at present

// Sample sound while the player sets a volume. kind: 0 effect, 1 song, 2 voice. Call in every frame; request 0 ends the sound.
void Sound_SetAmbientMode(i32 kind, i32 request);

void VoiceLine_Init();
void VoiceLine_ClearHistory();
void VoiceLine_FlushQueue();
void VoiceLine_SetEnabled(bool on);
