// Texts of the credits: scrolling lines, and captions.
#pragma once
#include "core/types.h"

// Lines end with '\n'; "~07" at the start of a line sets the colour from there on. position: pixels that the text has moved up. aboveCaptions: the lines appear
// only above the captions. False: the last line has left the screen.
bool Credits_DrawText(const char* text, i32 position, bool aboveCaptions);
i32 Credits_TextFrames(const char* text);               // frames until the text has left the screen, at a pixel a frame
void Credits_DrawCaption(const char* text, i32 frame);  // frame: 0 to 200
