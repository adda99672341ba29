// The installed tracks in the track selection.
#pragma once
#include "core/types.h"

void TrackBrowser_Enter();               // call when the track selection opens
bool TrackBrowser_IsShown();             // true on a page of installed tracks
bool TrackBrowser_Steer(u32 tapped);     // false: the track selection handles the buttons
void TrackBrowser_Draw(i32 offset);      // draws a page of installed tracks; offset: shift while the screen slides in or out
void TrackBrowser_DrawHead(i32 offset);  // draws the page's number above the list, if the list has pages
