// The updater's part in every frame: it begins with the program, and the log tells what it does.
#pragma once

struct GameState;

void Updater_FrameHook(GameState& game);
const char* Updater_RunningVersion();         // a developer may have the updater take this build for another one
void ApUpdate_Log(const char* whatHappened);  // with the updater's own message behind it
