// What the options screens must know of the running game.
#pragma once
#include "menu/text/option_text.h"

OptionContext Options_ContextNow();
