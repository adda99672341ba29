// Texts of the endings: lines that scroll, and captions.
#pragma once
#include "core/types.h"

// Lines end with '\n'; "~07" at the start of one sets the colour from there on. position: pixels that the text has moved up.
// With captions below them the lines fade in above those, and out at the top. Answers false once the last line has left the screen.
bool Credits_DrawText(const char* text, i32 position, bool aboveCaptions);
i32 Credits_TextFrames(const char* text);               // until then
void Credits_DrawCaption(const char* text, i32 frame);  // fades in and out within 200 frames
