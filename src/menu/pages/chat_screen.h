// The chat of the room: its messages, and a line to answer.
#pragma once

void ChatScreen_Open(void (*whenLeft)());  // opened from a menu of the game; also works without a room, and says so
