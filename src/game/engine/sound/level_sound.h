// The sound at changes of level: banks, songs and fades.
#pragma once
#include "core/types.h"

void LevelSound_StartUp();       // at the start of the program, with the player's volumes
void LevelSound_PlayIntro();     // returns when the intro is over
bool LevelSound_PlaysOpening();  // true: the beginning of the song, which goes with the loading picture, still plays
void LevelSound_OnVerticalBlank();
void LevelSound_UpdateStream();  // once a pass of the main loop
void LevelSound_OnLeave();       // called when a level ends
void LevelSound_OnRestart();     // called when a level restarts
void LevelSound_OnStart();       // a level begins
void LevelSound_BeginLoad();     // fades effects out while the next level is loaded
void LevelSound_EndLoad();       // brings the effects back
void LevelSound_QuietSong();
void LevelSound_StopSong();
void LevelSound_SelectBank(i32 seats);  // selects the bank of the loaded level and of its racers
bool LevelSound_StreamFades();          // true: a stream is fading out, and the loader waits for it
bool LevelSound_StreamPlaysFromDrive();
