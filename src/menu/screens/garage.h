// The garage, in which a new adventure begins: its racer is chosen there, and its name.
#pragma once

void Garage_Frame();                        // once a frame of that level
void Garage_AfterCharacters(bool forward);  // of the character select, when it has left the screen
