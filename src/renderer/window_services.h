// Services of the window and the desktop, such as full screen and the clipboard.
#pragma once

bool Clipboard_SetText(const char* text);  // fails while a recorded run is played
bool Desktop_OpenUrl(const char* url);     // fails while a recorded run is played

bool Window_SetFullscreen(bool wanted);
void Window_ToggleFullscreen();
void Window_ShowPointer(bool wanted);  // true: also in full screen, which usually hides the mouse pointer
void Window_UpdatePointer();           // call after the window has entered or left full screen
void Window_SavePlacement();           // writes no file: only changes `g_settings`
