// The chat of the room: what its players were told, and a line to write back.
#pragma once

void ChatScreen_Open(void (*whenLeft)());  // of a menu of the game; it also opens without a room and tells so
