// Memory cards for recorded runs: playback must find the same cards as the recording, and neither may change the player's own.
#pragma once
#include <string>

// The folder `seed` is kept with the recording; the game uses a copy of it. False: a card is busy, so try again later, or a failure was logged.
bool Replay_PrepareMemcardSandbox(const std::string& seed, const std::string& sandbox);
bool Replay_EnterPlaybackSandbox(const std::string& seed, const std::string& sandbox);
void Replay_ReleaseMemcardSandbox();  // uses the real cards again and deletes the copy of a playback
