// What the desktop does for the game, and the window's part of the settings.
#pragma once

int Clipboard_SetText(const char* text);  // 1 when it is there
int Desktop_OpenUrl(const char* url);     // 1 when the desktop took it

void Window_SavePlacement();   // into the settings, for the next start
void Window_FollowSettings();  // the picture's options, and where the window will open
