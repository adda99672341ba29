// Texts of the endings: scrolling lines, and captions.
#pragma once
#include "core/types.h"

// Lines end with '\n'; "~07" at the start of a line sets the colour from there on. position: pixels that the text has moved up.
// aboveCaptions: the lines fade in above the captions and out at the top. Returns false once the last line has left the screen.
bool Credits_DrawText(const char* text, i32 position, bool aboveCaptions);
i32 Credits_TextFrames(const char* text);               // number of frames until the text has left the screen
void Credits_DrawCaption(const char* text, i32 frame);  // fades in and out within 200 frames
