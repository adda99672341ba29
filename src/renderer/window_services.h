// Copies text to the clipboard, opens web pages, switches full screen and the mouse pointer, and stores the window's place.
#pragma once

bool Clipboard_SetText(const char* text);  // false also for an empty text and while a recorded run is played
bool Desktop_OpenUrl(const char* url);     // lets the desktop open the address, usually in a browser; false also while a recorded run is played

bool Window_SetFullscreen(bool wanted);
void Window_ToggleFullscreen();
void Window_ShowPointer(bool wanted);  // does nothing outside full screen
void Window_SavePlacement();           // puts the window's place into `g_settings`, for the next start; writes no file
