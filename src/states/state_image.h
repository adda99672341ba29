// The whole running game as one block of bytes, for save states.
#pragma once
#include "core/digest.h"

#include <functional>

inline constexpr u32 SaveStateBytes = 11497600;

bool SaveState_Capture(std::span<u8> image);  // image: at least SaveStateBytes long
bool SaveState_Validate(Bytes image);         // false: the image is from another build or disc, or damaged; the reason is logged
// For a validated image. While `question` runs, the game's variables are those of the image. The level memory isn't exchanged, so `question` must not use it.
void SaveState_Ask(std::span<u8> image, const std::function<void()>& question);
// For a validated image. isSameSession: true only if the image is known to be from this run of the program.
bool SaveState_Restore(Bytes image, bool isSameSession);
bool SaveState_ValidateAndRestore(Bytes image, bool isSameSession);

// True once after a state was refused because of its custom track.
bool SaveState_TakeTrackNotice();

void SaveState_FollowUp();  // last step of a restore: checks the restored game, and updates what the image doesn't contain
