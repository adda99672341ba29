// Reads data for races in advance, in the background. The system keeps in memory what was read from the disc image.
#pragma once
#include "psx/disc/disc_image.h"
#include <vector>

void Disc_ReadAhead();                                        // reads the game's whole archive once, beginning five seconds after the call
bool Archive_IsAtHand(const std::vector<DiscExtent>& parts);  // parts: places in the archive. False: a job is still reading, ask again
