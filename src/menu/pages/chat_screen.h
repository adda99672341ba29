// The chat of the room: its messages, and a line to answer.
#pragma once

void ChatScreen_Open(void (*whenLeft)());  // also works without a room
