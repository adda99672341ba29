// Screenshots of the window.
#pragma once

void Screenshot_Request();  // saved as SCREENSHOT.BMP in the game's folder, where it replaces the last one
void Screenshot_Serve();    // saves the picture if a screenshot was requested; call at the end of each frame
