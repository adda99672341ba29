// Collects what the options screens must know of the running game, such as settings that the seed decides.
#pragma once
#include "menu/text/option_text.h"

OptionContext Options_ContextNow();
