// A link to a room that came from a browser waits until the player says which saved adventure it is for.
#pragma once
#include "ap/link/room_link.h"

bool RoomLinkPrompt_IsDue();  // once a frame of the title
void RoomLinkPrompt_Open(void (*whenDone)());
std::string RoomLinkPrompt_AddressLine(const LaunchRequest& request);  // cut at the front: who owns an address stands at its end
