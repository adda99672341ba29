// A link to a room from a browser waits until the player has chosen a saved adventure for it.
#pragma once
#include "ap/link/room_link.h"

bool RoomLinkPrompt_IsDue();
void RoomLinkPrompt_Open(void (*whenDone)());
std::string RoomLinkPrompt_AddressLine(const LaunchRequest& request);  // cut at the front, since the end of an address shows its owner
