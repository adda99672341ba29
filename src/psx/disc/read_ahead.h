// Reads the game's archive in advance, in the background. The operating system then has the data in its file cache, so that loading a level seldom waits for
// the drive.
#pragma once
#include "psx/disc/disc_image.h"
#include <vector>

void Disc_ReadAhead();  // reads the whole archive once, beginning five seconds after the call; does nothing without a disc image
// Reads `parts` of the archive in the background. False until that is done: ask again with the same `parts`.
bool Archive_IsAtHand(const std::vector<DiscExtent>& parts);
