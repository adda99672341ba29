// The whole running game as one block of bytes: its memory, sound processor, pads and video memory. An image can only be restored by the build that made it,
// with the same disc and the same custom track, if there is one.
#pragma once
#include "core/digest.h"

#include <functional>

inline constexpr u32 SaveStateBytes = 11497600;

bool SaveState_Capture(std::span<u8> image);  // image: at least SaveStateBytes long
bool SaveState_Validate(Bytes image);         // false: this build can't restore the image, or not with this disc; the reason is logged
// For a validated image. While `question` runs, the game's variables are exchanged with those in the image, so functions that describe the game describe the
// image. The level memory isn't exchanged, so `question` must not use it.
void SaveState_Ask(std::span<u8> image, const std::function<void()>& question);
// For a validated image. isSameSession: this run of the program has made the image. Only then can a race be restored for which `ActiveTrack_IsFillRace` is
// true.
bool SaveState_Restore(Bytes image, bool isSameSession);
bool SaveState_ValidateAndRestore(Bytes image, bool isSameSession);

// True if a state was refused because of its custom track: only the state or only the game has one, or the two differ in the track or in the kind of race.
// Returns true only once for each refusal.
bool SaveState_TakeTrackNotice();

void SaveState_FollowUp();  // last step of a restore: checks the restored game, and updates what the image doesn't contain
