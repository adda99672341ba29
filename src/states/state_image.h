// The whole running game as one block of bytes: the blocks of its memory, sound processor, pads and video memory.
// An image goes back only into the build that made it, and only with its disc.
#pragma once
#include "core/digest.h"

#include <functional>

inline constexpr u32 SaveStateBytes = 11497600;

bool SaveState_Capture(std::span<u8> image);  // of at least SaveStateBytes
bool SaveState_Validate(Bytes image);         // false: refused, and the log tells why
// Of an image that was validated. While the question is asked, its records stand in the place of the running game's: so all functions that tell of the game
// tell of the image, whatever its sender says. Nothing of the level is there.
void SaveState_Ask(std::span<u8> image, const std::function<void()>& question);
// Of an image that was validated. A race on a track of a room's session goes back only into that session.
bool SaveState_Restore(Bytes image, bool isSameSession);
bool SaveState_ValidateAndRestore(Bytes image, bool isSameSession);

bool SaveState_TakeTrackNotice();  // true once after a state was refused for its custom track

void SaveState_FollowUp();  // after a restore: whatever stands outside the image and belongs to the game in it
