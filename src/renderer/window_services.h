// What the desktop does for the game.
#pragma once

int Clipboard_SetText(const char* text);  // 1 when it is there
int Desktop_OpenUrl(const char* url);     // 1 when the desktop took it

bool Window_SetFullscreen(bool wanted);
void Window_ToggleFullscreen();
void Window_ShowPointer(bool wanted);  // in full screen, where it is hidden else
void Window_SavePlacement();           // into the settings, for the next start
