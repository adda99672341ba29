// The options: a list of pages.
#pragma once

void OptionsMenu_OpenTop(void (*whenLeft)());  // whenLeft: opens the menu from which the options were opened
