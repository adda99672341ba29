// What the player needs beside the game when something went wrong: the script that packs a report, and SETUP.md. The program brings them along, so that
// they are there after an update, too.
#pragma once

void SupportBundle_Keep();  // in the game's folder
