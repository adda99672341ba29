// Screenshots: F12 saves the next picture of the window.
#pragma once

void Screenshot_Request();  // saved as SCREENSHOT.BMP in the game's folder, where it replaces the last one
void Screenshot_Serve();    // call once a frame, when the picture is complete
