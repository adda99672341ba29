// Cheat codes: buttons tapped one after another while L1 and R1 are held. The codes unlock things such as racers, or switch cheats on.
#pragma once

bool CheatCodes_Step();  // call once a frame in the main menu; true when a code was entered
