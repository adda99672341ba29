// Memory cards for recorded runs, apart from the player's own.
#pragma once
#include <string>

// seed: the cards as the run finds them; sandbox: the copy that the game uses. False: failed, for example because a card is busy.
bool Replay_PrepareMemcardSandbox(const std::string& seed, const std::string& sandbox);
bool Replay_EnterPlaybackSandbox(const std::string& seed, const std::string& sandbox);
// Call at the program's start: after a crash, adventures that were saved in the recording go to the player's own card, unless the adventures there have
// changed.
void Replay_KeepInterruptedProgress();
void Replay_ReleaseMemcardSandbox();  // uses the player's own cards again and deletes the cards that a playback has used
