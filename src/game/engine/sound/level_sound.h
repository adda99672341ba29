// The sound at the program's start, at changes of level, and in every frame.
#pragma once
#include "core/types.h"

void LevelSound_StartUp();
void LevelSound_PlayIntro();     // returns when the sound of the boot picture is over
bool LevelSound_PlaysOpening();  // true: the song is still in its first part, and the last boot picture has to stay
void LevelSound_OnVerticalBlank();
void LevelSound_UpdateStream();  // call once a frame
void LevelSound_OnLeave();       // when a level ends: ends all sounds except the song and those of menus
void LevelSound_OnRestart();     // when a level restarts: ends its sounds and its song
void LevelSound_OnStart();       // when a level starts or restarts: starts the players' engines, the level's echo and a race's fanfare
void LevelSound_BeginLoad();     // at the start of a load: fades out the streamed track, and usually the effects
void LevelSound_EndLoad();       // gives the effects their volume back after `LevelSound_BeginLoad`
void LevelSound_QuietSong();
void LevelSound_StopSong();
void LevelSound_SelectBank(i32 seats);  // loads the sounds of the level and its racers, and starts the music of hubs, the main menu and the credits
bool LevelSound_StreamFades();          // true: a stream is fading out, and the loader waits for it
bool LevelSound_StreamPlaysFromDrive();
