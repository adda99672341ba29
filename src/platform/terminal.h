// Whether somebody reads what the program prints.
#pragma once

bool Plat_HasTerminal();  // else nobody reads what is printed: the program was started from the desktop or by a link
