// Whether the program prints to a terminal.
#pragma once

bool Plat_HasTerminal();  // false if standard error is no terminal, as after a start from the desktop or by a link
