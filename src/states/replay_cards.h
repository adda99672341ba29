// The memory cards of a recorded run: it must find what the recording found, and neither may change the player's own.
#pragma once
#include <string>

// Seed: kept with the recording. The game goes on with a copy of it. False: a card is busy, try again later; or it failed, which the log tells.
bool Replay_PrepareMemcardSandbox(const std::string& seed, const std::string& sandbox);
bool Replay_EnterPlaybackSandbox(const std::string& seed, const std::string& sandbox);
void Replay_ReleaseMemcardSandbox();  // the real cards again; removes the copy of a playback
