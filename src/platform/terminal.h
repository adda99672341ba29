// Whether anybody can read what the program prints.
#pragma once

bool Plat_HasTerminal();  // false if standard error is no terminal, as after a start from the desktop or by a link
