// The player's button bindings, in controls.ini.
#pragma once

void Controls_Load();  // the usual ones where the file names none
