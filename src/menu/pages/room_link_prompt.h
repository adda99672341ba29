// A link to a room that came from a browser waits until the player says which saved adventure it is for.
#pragma once

bool RoomLinkPrompt_IsDue();  // once a frame of the title
void RoomLinkPrompt_Open(void (*whenDone)());
