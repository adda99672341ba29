// Asks which saved adventure shall join the room of a link that the player has clicked in a browser.
#pragma once
#include "ap/link/room_link.h"

bool RoomLinkPrompt_IsDue();
void RoomLinkPrompt_Open(void (*whenDone)());
// the room's address in one line; a long address loses its beginning, since the end shows whose server it is
std::string RoomLinkPrompt_AddressLine(const LaunchRequest& request);
