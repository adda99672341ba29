// Asks which saved adventure shall join the room of a link that the player has clicked in a browser.
#pragma once
#include "ap/link/room_link.h"

bool RoomLinkPrompt_IsDue();
void RoomLinkPrompt_Open(void (*whenDone)());
std::string RoomLinkPrompt_AddressLine(const LaunchRequest& request);  // cut at the front, since the end of an address shows its owner
