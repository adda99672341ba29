// What a change of level does to the sound.
#pragma once
#include "core/types.h"

void LevelSound_StartUp();       // at boot, with the player's volumes
void LevelSound_PlayIntro();     // returns when it is over
bool LevelSound_PlaysOpening();  // of the song that begins to the loading picture
void LevelSound_OnVerticalBlank();
void LevelSound_UpdateStream();  // once a pass of the main loop
void LevelSound_OnLeave();       // the level is given up
void LevelSound_OnRestart();     // and starts anew
void LevelSound_OnStart();       // a level begins
void LevelSound_BeginLoad();     // effects fade while the next level is loaded
void LevelSound_EndLoad();       // and are back
void LevelSound_QuietSong();
void LevelSound_StopSong();
void LevelSound_SelectBank(i32 seats);  // of the loaded level, and of those who race there
bool LevelSound_StreamFades();          // the loader waits
bool LevelSound_StreamPlaysFromDrive();
