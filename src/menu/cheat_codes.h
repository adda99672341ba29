// Buttons that are tapped one after another while L1 and R1 are held open tracks and racers and switch cheats on.
#pragma once

bool CheatCodes_Step();  // once a frame, in the main menu; true when a code was entered
