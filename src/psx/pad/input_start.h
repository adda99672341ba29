// Start and end of the input devices.
#pragma once

int Input_Init();
void Input_Shutdown();
