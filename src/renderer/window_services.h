// What the desktop does for the game.
#pragma once

bool Clipboard_SetText(const char* text);  // true when it is there
bool Desktop_OpenUrl(const char* url);     // true when the desktop took it

bool Window_SetFullscreen(bool wanted);
void Window_ToggleFullscreen();
void Window_ShowPointer(bool wanted);  // in full screen, where it is hidden else
void Window_SavePlacement();           // into the settings, for the next start
