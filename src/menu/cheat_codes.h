// Cheat codes: buttons tapped while L1 and R1 are held.
#pragma once

bool CheatCodes_Step();  // call once a frame in the main menu; true: a code was entered
