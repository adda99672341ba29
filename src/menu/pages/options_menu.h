// The options: a list of pages, each a list of settings or a screen of its own.
#pragma once

void OptionsMenu_OpenTop(void (*whenLeft)());  // whenLeft: opens the menu from which the options were opened
