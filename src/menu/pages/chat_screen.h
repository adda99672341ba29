// The chat of a multiworld room.
#pragma once

void ChatScreen_Open(void (*whenLeft)());  // without a connection to the room the player can read the messages, but not write
