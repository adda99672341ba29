// The sound at changes of level: banks, songs and fades.
#pragma once
#include "core/types.h"

void LevelSound_StartUp();       // at the start of the program, with the player's volumes
void LevelSound_PlayIntro();     // returns when the intro's track is over
bool LevelSound_PlaysOpening();  // true: the song is still at its beginning, during which the last boot picture is shown
void LevelSound_OnVerticalBlank();
void LevelSound_UpdateStream();  // once a frame
void LevelSound_OnLeave();       // called when a level ends
void LevelSound_OnRestart();     // called when a level restarts
void LevelSound_OnStart();       // called when a level starts or restarts
void LevelSound_BeginLoad();     // fades out the effects and the streamed track at the start of a load
void LevelSound_EndLoad();       // brings the effects back
void LevelSound_QuietSong();
void LevelSound_StopSong();
void LevelSound_SelectBank(i32 seats);  // loads the sounds of the level and its racers, and starts the music of hubs, the main menu and the credits
bool LevelSound_StreamFades();          // true: a stream is fading out, and the loader waits for it
bool LevelSound_StreamPlaysFromDrive();
