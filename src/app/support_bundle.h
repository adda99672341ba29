// Files that help the player after a problem: support-bundle.sh, which packs a report, and SETUP.md.
#pragma once

void SupportBundle_Keep();  // writes support-bundle.sh and SETUP.md into the game's folder, unless they are already there with the right text
