// Removes the 3D icons of the pause pages.
#pragma once

void Pause_ReleaseIcons();  // also ends the pages' thread
void Pause_ReleaseIconsInHub();
