// The system keeps in memory what was read from the disc image. So whatever a race will need is read before, in the background.
#pragma once
#include "psx/disc/disc_image.h"
#include <vector>

void Disc_ReadAhead();                                        // the game's whole archive, once, behind the menus
bool Archive_IsAtHand(const std::vector<DiscExtent>& parts);  // sectors and bytes in it; what is not will be soon
