// Sounds of karts and screens: engines, the loops around a chosen place, ambience, the queue of voice lines.
// An engine plays until it is stopped, and is named by its id: ids::EngineSound.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;
struct Thread;

i32 Kart_EngineSoundId(const Driver* driver);
bool Sound_StartEngine(i32 id, u32 word);  // word: as of Sound_PlayEffect
int Sound_UpdateEngine(i32 id, u32 word);  // quieter with more players; 0 when there is no such engine
void Sound_StopEngine(i32 id);
void Sound_ResetEngineMix();
void Kart_StartPlayerEngines();  // at the start of a race, silent yet

void Kart_UpdateEngineSound(Driver* driver);  // once a frame, of the player's own kart
void Kart_EngineSoundCallback(Thread* thread, Driver* driver);
// One of the four engines of other karts as a player hears it. closing: change of the distance, higher pitch when below 0.
void Kart_UpdateOtherEngineSound(Driver* kart, const Driver* listener, i32 slot, i32 distance, i32 closing, i32 balance);
void EngineSound_UpdateNearest();                       // once a frame: the two computer karts next to the players
i32 Kart_FullSpeed(const Driver& kart);                 // at which its engine sounds full
void Kart_EngineRevving(Thread* thread, Driver* kart);  // every frame before the start lights

// Eight places, of which the chosen one sounds from the centre, its neighbours from left and right.
void PanSlot_Reset();
void PanSlot_Select(i32 index);    // anew, from silence
void PanSlot_Reselect(i32 index);  // glides there
void PanSlot_AllOff();
void PanSlot_Update();                      // once a frame
u32 PanSlot_PlayEffect(i32 id, i32 index);  // once, from that place; a handle, 0 none

// What a volume sounds like, while it is being set: kind 0 an effect, 1 a song, 2 a voice. Every frame; request 0 ends it.
void Sound_SetAmbientMode(i32 kind, i32 request);

void VoiceLine_Init();
void VoiceLine_ClearHistory();
void VoiceLine_FlushQueue();
void VoiceLine_SetEnabled(bool on);
