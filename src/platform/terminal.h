// Whether anybody can read what the program prints.
#pragma once

bool Plat_HasTerminal();  // false if the program was started from the desktop or by a link: then nobody sees its output
