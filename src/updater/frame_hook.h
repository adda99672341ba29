// The updater's part in the main loop.
#pragma once

struct GameState;

void Updater_FrameHook(GameState& game);
const char* Updater_RunningVersion();         // version of this build; a developer can set another one for tests
void ApUpdate_Log(const char* whatHappened);  // logs the text, followed by the updater's current message
