// Services of the desktop: clipboard, links, full screen, mouse pointer.
#pragma once

bool Clipboard_SetText(const char* text);  // true: the clipboard has the text
bool Desktop_OpenUrl(const char* url);     // true: the desktop has accepted the address

bool Window_SetFullscreen(bool wanted);
void Window_ToggleFullscreen();
void Window_ShowPointer(bool wanted);  // for full screen, where the pointer is usually hidden
void Window_SavePlacement();           // saves the window's place in the settings, for the next start
