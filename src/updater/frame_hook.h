// The updater's part in every frame: starts it with the program, and logs what it does.
#pragma once

struct GameState;

void Updater_FrameHook(GameState& game);
const char* Updater_RunningVersion();         // version of this build; a developer can set another one for tests
void ApUpdate_Log(const char* whatHappened);  // logs the text, followed by the updater's current message
