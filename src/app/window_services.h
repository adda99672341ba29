// What the desktop does for the game.
#pragma once

void Platform_Initialise(const char* title, int width, int height);  // window, picture and devices; ends the program when there is no picture

int Clipboard_SetText(const char* text);  // 1 when it is there
int Desktop_OpenUrl(const char* url);     // 1 when the desktop took it

void Window_ToggleFullscreen();
void Window_SavePlacement();  // into the settings, for the next start
