// What the running seed decides in place of the player's settings.
#pragma once
#include "menu/text/option_text.h"

OptionContext Options_ContextNow();
