// The player's screenshots: F12 keeps the next picture of the window.
#pragma once

void Screenshot_Request();  // as SCREENSHOT.BMP in the game's folder
void Screenshot_Serve();    // once a frame, when the picture is done
