// Reads the game's archive in advance, so that loading a level seldom waits for the drive.
#pragma once
#include "psx/disc/disc_image.h"
#include <vector>

void Disc_ReadAhead();  // reads the whole archive in the background, beginning five seconds after the call; does nothing without a disc image
// Reads `parts` of the archive in the background. False: the reading isn't done, so ask again with the same `parts`.
bool Archive_IsAtHand(const std::vector<DiscExtent>& parts);
