// Files that help the player after a problem: the script that packs a report, and SETUP.md. The program contains both, so that they are also up to date after
// an update.
#pragma once

void SupportBundle_Keep();  // writes both files into the game's folder
