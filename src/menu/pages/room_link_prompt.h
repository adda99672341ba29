// Asks which saved adventure joins the room of a clicked link.
#pragma once
#include "ap/link/room_link.h"

bool RoomLinkPrompt_IsDue();
void RoomLinkPrompt_Open(void (*whenDone)());
// A long address loses its beginning, since the end shows the server's owner.
std::string RoomLinkPrompt_AddressLine(const LaunchRequest& request);
