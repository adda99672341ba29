// Memory cards for recorded runs: playback must find the same cards as the recording. While a run is recorded or played, the game doesn't use the player's own
// cards.
#pragma once
#include <string>

// `seed` is the folder of cards that stays with the recording, and `sandbox` the copy that the game uses. False: this failed, for example because a card is
// busy.
bool Replay_PrepareMemcardSandbox(const std::string& seed, const std::string& sandbox);
bool Replay_EnterPlaybackSandbox(const std::string& seed, const std::string& sandbox);
// Call at the program's start. If a crash ended the last recording, what was saved in it goes to the player's own cards, unless their adventures have changed
// since.
void Replay_KeepInterruptedProgress();
void Replay_ReleaseMemcardSandbox();  // uses the player's own cards again and deletes the cards that a playback has used
