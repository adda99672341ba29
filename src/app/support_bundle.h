// Files that help the player after a problem: the script that packs a report, and SETUP.md. The program contains both, so that they are also up to date after
// an update.
#pragma once

void SupportBundle_Keep();  // writes support-bundle.sh and SETUP.md into the game's folder, unless they are already there with the right text
